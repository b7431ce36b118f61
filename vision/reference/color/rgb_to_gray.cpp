// From RGB to gray. Red comes first in memory.
#include "vision/core/pixels.h"
#include "vision/reference/color/rgb.h"

using namespace zel;

/// (19595 R + 38469 G + 7471 B + 32768) >> 16, in parts of 16 bits.
static u8 gray(Pixel p)
{
    // The high and low bytes of the weights are summed apart, so that 16 bits are enough: either
    // sum is 65025 at most.
    const u16 high = 76 * p.red + 150 * p.green + 29 * p.blue, low = 139 * p.red + 69 * p.green + 47 * p.blue;
    // The 128 rounds to nearest. White gives 65025 + 254 + 128 = 65407, which still fits u16, and
    // becomes 255.
    return u16(high + (low >> 8) + 128) >> 8;
}

static void grayRow(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) dst[x] = gray(RedFirst888::get(src + 3 * x));
}

extern "C" void zelColorRGB888ToGrayu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 3 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : srcWidth};
    for (u32 y = 0; y < srcHeight; ++y) grayRow(from.row(y), to.row(y), srcWidth);
}
ZEL_NEON(zelColorRGB888ToGrayu8C, zelColorRGB888ToGrayu8V)
