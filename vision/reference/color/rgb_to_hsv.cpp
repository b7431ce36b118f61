// From RGB to hue, saturation and value. Red comes first in memory.
#include "vision/core/pixels.h"
#include "vision/reference/color/color_kernels.h"
#include <array>

using namespace zel;

/// 65536 / n, rounded.
static constexpr auto reciprocals = [] {
    // Entry 0 stays 0 and stands in for a division by zero when a pixel is gray or black.
    std::array<s32, 256> table{};
    for (s32 n = 1; n < 256; ++n) table[n] = (65536 + n / 2) / n;
    return table;
}();

void rgb8882hsv(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) {
        const s32 red = src[3 * x], green = src[3 * x + 1], blue = src[3 * x + 2];
        const s32 value = std::max({red, green, blue}), range = value - std::min({red, green, blue});
        // Differences of channels times this are fractions of the range with 16 fractional bits.
        const s32 scale = reciprocals[range];
        // The hue in sectors of 65536. Six make a circle.
        const s32 nearRed = (green - blue) * scale + (green < blue ? 6 << 16 : 0);
        const s32 nearGreen = (blue - red) * scale + (2 << 16), nearBlue = (red - green) * scale + (4 << 16);
        // Yellow ties red with green and takes nearRed: 255 * 257 = 65535, about one sector.
        const s32 hue = red == value ? nearRed : green == value ? nearGreen : nearBlue;
        // Times 42.5 for each sector, rounded: the yellow above gives 42.
        dst[3 * x] = (hue * 85 / 2 + 32768) >> 16;
        // For 200, 100, 50 the range is 150 and the reciprocal of 200 is 328, so this gives 191.
        // The product stays below 2^24, well within s32.
        dst[3 * x + 1] = (range * 255 * reciprocals[value] + 32768) >> 16;
        dst[3 * x + 2] = value;
    }
}
ZEL_NEON(rgb8882hsv, rgb8882hsvV)

extern "C" zelStatus zelColorRGB888ToHSV888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                               u32 dstStride)
{
    for (u32 y = 0; y < srcHeight; ++y)
        rgb8882hsv(Plane<const u8>{src, srcStride}.row(y), Plane<u8>{dst, dstStride}.row(y), srcWidth);
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelColorRGB888ToHSV888u8C, zelColorRGB888ToHSV888u8V)
