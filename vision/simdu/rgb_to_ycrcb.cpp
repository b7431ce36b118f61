// From RGB to pixels of Y, Cr and Cb. Red comes first in memory.
#include "vision/simdu/rgb.h"

using namespace zel;

/// The weights of a row add up to 0, so that two differences stand for the three channels.
static Chroma chromaOf(uint8x8_t red, uint8x8_t green, uint8x8_t blue)
{
    const int16x8_t r = signedDifference(red, green), b = signedDifference(blue, green);
    const auto centered = [](int16x8_t value) { return vreinterpret_u8_s8(vqmovn_s16(value)) ^ 128; };
    return {centered(roundedSum(b, 16384, r, -5529)), centered(roundedSum(r, 16384, b, -2664))};
}

/// (9798 R + 19235 G + 3736 B + 16384) >> 15, with the low 7 bits of the weights apart.
static uint8x16_t lumaOf(Colors colors)
{
    const uint16x8x2_t high = weighted(colors, 76, 150, 29), low = weighted(colors, 70, 35, 24);
    const uint16x8_t first = vsraq_n_u16(high.val[0], low.val[0], 7), second = vsraq_n_u16(high.val[1], low.val[1], 7);
    return vrshrn_high_n_u16(vrshrn_n_u16(first, 8), second, 8);
}

extern "C" void zelColorRGB888toYCrCbu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto toYCrCb = [](uint8x16x3_t bytes) __attribute__((always_inline)) {
        const Colors c = unpack(RedFirst888(), bytes);
        const Chroma low = chromaOf(vget_low_u8(c.red), vget_low_u8(c.green), vget_low_u8(c.blue));
        const Chroma high = chromaOf(vget_high_u8(c.red), vget_high_u8(c.green), vget_high_u8(c.blue));
        return uint8x16x3_t{lumaOf(c), vcombine_u8(low.cr, high.cr), vcombine_u8(low.cb, high.cb)};
    };
    eachVector<Pace{1}>(srcWidth, srcHeight, pixelsOf<3>(dst, dstStride), toYCrCb, pixelsOf<3>(src, srcStride));
}
