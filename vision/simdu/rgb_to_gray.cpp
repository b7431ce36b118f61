// From RGB to gray. Red comes first in memory.
#include "vision/simdu/rgb.h"

using namespace zel;

/// (19595 R + 38469 G + 7471 B + 32768) >> 16, with the high and the low bytes of the weights apart.
static uint8x16_t gray(Colors colors)
{
    const uint16x8x2_t high = weighted(colors, 76, 150, 29), low = weighted(colors, 139, 69, 47);
    const uint16x8_t first = vsraq_n_u16(high.val[0], low.val[0], 8), second = vsraq_n_u16(high.val[1], low.val[1], 8);
    return vrshrn_high_n_u16(vrshrn_n_u16(first, 8), second, 8);
}

extern "C" void zelColorRGB888ToGrayu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    eachVector<Pace{2}>(
        srcWidth, srcHeight, Plane<u8>{dst, dstStride ? dstStride : srcWidth},
        [](uint8x16x3_t bytes) { return gray(unpack(RedFirst888(), bytes)); },
        pixelsOf<3>(src, srcStride ? srcStride : 3 * srcWidth));
}
