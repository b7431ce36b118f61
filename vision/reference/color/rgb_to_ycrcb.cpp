// From RGB to pixels of Y, Cr and Cb. Red comes first in memory.
#include "vision/core/pixels.h"

using namespace zel;

/// The weights have 15 fractional bits.
static void toYCrCb(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    constexpr s32 half = 1 << 14;
    for (std::size_t x = 0; x < width; ++x) {
        const s32 red = src[3 * x], green = src[3 * x + 1], blue = src[3 * x + 2];
        dst[3 * x] = (9798 * red + 19235 * green + 3736 * blue + half) >> 15;
        dst[3 * x + 1] = std::min(((16384 * red - 13720 * green - 2664 * blue + half) >> 15) + 128, 255);
        dst[3 * x + 2] = std::min(((-5529 * red - 10855 * green + 16384 * blue + half) >> 15) + 128, 255);
    }
}

extern "C" void zelColorRGB888toYCrCbu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    for (u32 y = 0; y < srcHeight; ++y) toYCrCb(Plane{src, srcStride}.row(y), Plane{dst, dstStride}.row(y), srcWidth);
}
ZEL_NEON(zelColorRGB888toYCrCbu8C, zelColorRGB888toYCrCbu8V)
