// From RGB to pixels of Y, Cr and Cb. Red comes first in memory.
#include "vision/core/pixels.h"

using namespace zel;

extern "C" void zelColorRGB888toYCrCbu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    constexpr s32 half = 1 << 14;
    for (u32 y = 0; y < srcHeight; ++y)
        [srcWidth](const u8* __restrict s, u8* __restrict d) {
            for (std::size_t x = 0; x < srcWidth; ++x) {
                const s32 red = s[3 * x], green = s[3 * x + 1], blue = s[3 * x + 2];
                d[3 * x] = (9798 * red + 19235 * green + 3736 * blue + half) >> 15;
                d[3 * x + 1] = std::min(((16384 * red - 13720 * green - 2664 * blue + half) >> 15) + 128, 255);
                d[3 * x + 2] = std::min(((-5529 * red - 10855 * green + 16384 * blue + half) >> 15) + 128, 255);
            }
        }(Plane<const u8>{src, srcStride}.row(y), Plane<u8>{dst, dstStride}.row(y));
}
ZEL_NEON(zelColorRGB888toYCrCbu8C, zelColorRGB888toYCrCbu8V)
