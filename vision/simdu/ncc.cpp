// The products of a patch with windows beside each other, eight windows at a time.
#include "vision/core/helpers.h"
#include "vision/simdu/dot.h"

using namespace zel;

/// The patch is at least 8 pixels wide.
template <std::size_t windows>
static void multiplyWindows(const u8* patch, std::size_t width, std::size_t height, const u8* first, std::size_t stride,
                            u32* out)
{
    // Each window keeps four partial sums until its last row. Modulo 2^32 they give the right
    // total, and 66051 pixels of 255 * 255 still fit.
    uint32x4_t sums[windows] = {};
    const auto addColumns = [&](std::size_t x, auto weightsAt, auto pixelsAt) {
        for (std::size_t y = 0; y < height; ++y) {
            const auto weights = weightsAt(patch + y * width + x);
#pragma GCC unroll 8
            for (std::size_t k = 0; k < windows; ++k)
                sums[k] = simd::addProducts(sums[k], weights, pixelsAt(first + y * stride + x + k));
        }
    };
    const auto sixteen = [](const u8* from) { return vld1q_u8(from); };
    const auto eight = [](const u8* from) { return vld1_u8(from); };
    std::size_t x = 0;
    for (; x + 16 <= width; x += 16) addColumns(x, sixteen, sixteen);
    if (x + 8 <= width) addColumns(x, eight, eight);
    // The last 8 columns overlap some already added, so the weights pass through lastOf with the
    // number of new ones. Width 21: columns 0 to 15 are done, this step reads 13 to 20, and 5 are
    // new. Below width 8 the start would wrap.
    if (width % 8) addColumns(width - 8, [=](const u8* from) { return lastOf(from + 8, width % 8); }, eight);
    for (std::size_t k = 0; k < windows; ++k) out[k] = vaddvq_u32(sums[k]);
}

extern "C" void dotProductNV(const u8* patch, u32 patchWidth, s32 patchHeight, const u8* image, u32 imageStride, u32 x, u32 y,
                             u32 count, u32* dst)
{
    if (patchWidth < 8 || patchHeight < 1)
        return dotProductNC(patch, patchWidth, patchHeight, image, imageStride, x, y, count, dst);
    const u32 height = u32(patchHeight);
    // Unsigned differences, so x and y must be at least half the patch. A 9 by 9 patch at (20, 10)
    // begins at column 16, row 6.
    const u8* const first = image + (y - height / 2) * std::size_t(imageStride) + (x - patchWidth / 2);
    std::size_t i = 0;
    // 19 windows take two rounds of eight, then three single ones.
    for (; i + 8 <= count; i += 8) multiplyWindows<8>(patch, patchWidth, height, first + i, imageStride, dst + i);
    for (; i < count; ++i) multiplyWindows<1>(patch, patchWidth, height, first + i, imageStride, dst + i);
}
