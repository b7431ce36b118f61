// Images of chroma with twice as many rows, columns, or both.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"

using namespace zel;
using core::word;

/// Calls kernel(row, other row, result) for each row of an image. With doubled, two results lie around each row, and the other
/// row is the next one on that side.
template <class Kernel> static void eachRow(u32 height, Plane<const u8> src, Plane<u8> dst, bool doubled, Kernel kernel)
{
    for (u32 y = 0; y < height; ++y) {
        const u8* const row = src.row(y);
        if (doubled) {
            kernel(row, src.row(y ? y - 1 : 0), dst.row(2 * y));
            kernel(row, src.row(std::min(y + 1, height - 1)), dst.row(2 * y + 1));
        } else {
            kernel(row, row, dst.row(y));
        }
    }
}

static void blendRow(const u8* near, const u8* far, u8* dst, u32 width)
{
    word(chroma_up_vert_)(near, far, dst, width / 2); // pairs
    if (width % 2) dst[width - 1] = (3 * near[width - 1] + far[width - 1] + 2) >> 2;
}

#define UPSAMPLE(name, doubled, ...)                                                                           \
    extern "C" void name##C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride) \
    {                                                                                                          \
        eachRow(srcHeight, {src, srcStride}, {dst, dstStride}, doubled,                                        \
                [=](const u8* near, [[maybe_unused]] const u8* far, u8* to) { __VA_ARGS__; });                 \
    }
UPSAMPLE(zelUpsampleHorizontalu8, false, word(chroma_up_hori_planar_)(near, to, srcWidth))
UPSAMPLE(zelUpsampleHorizontalInterleavedu8, false, word(chroma_up_hori_)(near, to, 2 * srcWidth))
UPSAMPLE(zelUpsampleVerticalu8, true, blendRow(near, far, to, srcWidth))
UPSAMPLE(zelUpsampleVerticalInterleavedu8, true, word(chroma_up_vert_)(near, far, to, srcWidth))
UPSAMPLE(zelUpsample2Du8, true, word(chroma_up_2d_planar_)(near, far, to, srcWidth))
UPSAMPLE(zelUpsample2DInterleavedu8, true, word(chroma_up_2d_)(near, far, to, 2 * srcWidth))
