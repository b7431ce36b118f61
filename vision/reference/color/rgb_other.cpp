// From RGB to gray, HSV, YCrCb, and to RGB565 turned by 180 degrees. Here red comes first in memory, and has the low bits of
// RGB565. Also two functions for bytes of other images.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/rgb.h"
#include <array>
#include <cstring>

using namespace zel;

using RGB888 = Packed<3, true>;
using RGB565 = Packed565<true>;

// ---- Gray ------------------------------------------------------------------------------------

/// (19595 R + 38469 G + 7471 B + 32768) >> 16, in parts of 16 bits.
static u8 gray(Pixel p)
{
    // Each weight is split into its high and low byte, as in 19595 = 76 * 256 + 139. Both sets of
    // bytes add up to 255, so neither sum exceeds 255 * 255 = 65025 and u16 holds them.
    const u16 high = 76 * p.red + 150 * p.green + 29 * p.blue, low = 139 * p.red + 69 * p.green + 47 * p.blue;
    // The low 8 bits of `low` can't carry into the result, so dropping them keeps it exact. Red
    // 255 alone gives 19380 + 138 + 128 = 19646, and 19646 >> 8 = 76.
    return u16(high + (low >> 8) + 128) >> 8;
}

extern "C" void zelColorRGB888ToGrayu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 3 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : srcWidth};
    for (u32 y = 0; y < srcHeight; ++y)
        [srcWidth](const u8* __restrict s, u8* __restrict d) {
            for (std::size_t x = 0; x < srcWidth; ++x) d[x] = gray(RGB888::get(s + 3 * x));
        }(from.row(y), to.row(y));
}
ZEL_NEON(zelColorRGB888ToGrayu8C, zelColorRGB888ToGrayu8V)

// ---- HSV -------------------------------------------------------------------------------------

/// 65536 / n, rounded.
static constexpr auto reciprocals = [] {
    // Entry 0 stays 0. Gray pixels have a range of 0 and black has a value of 0, so this entry
    // makes their hue or saturation 0 without a branch.
    std::array<s32, 256> table{};
    // Adding n / 2 before the division rounds to nearest. The entry for 1 is 65536, which is too
    // large for u16.
    for (s32 n = 1; n < 256; ++n) table[n] = (65536 + n / 2) / n;
    return table;
}();

void rgb8882hsv(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) {
        const s32 red = src[3 * x], green = src[3 * x + 1], blue = src[3 * x + 2];
        const s32 value = std::max({red, green, blue}), range = value - std::min({red, green, blue});
        const s32 scale = reciprocals[range];
        // The hue in sectors of 65536. Six make a circle.
        const s32 nearRed = (green - blue) * scale + (green < blue ? 6 << 16 : 0);
        // Green lies two sectors after red and blue four. The difference can be negative, but
        // scaled it is about one sector at most, so these hues stay positive.
        const s32 nearGreen = (blue - red) * scale + (2 << 16), nearBlue = (red - green) * scale + (4 << 16);
        // The order settles ties: red wins over green, and green over blue. For gray all three are
        // equal, so nearRed is taken and the hue is 0.
        const s32 hue = red == value ? nearRed : green == value ? nearGreen : nearBlue;
        // A sector is 42.5 steps, so the circle has 255. Pure green has the hue 2 << 16, which
        // gives 85, and pure blue gives 170.
        dst[3 * x] = (hue * 85 / 2 + 32768) >> 16;
        // If range equals value the result is 255 at most, even with a reciprocal that was rounded
        // up, so no clamp is needed.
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
    // No path fails: an empty image gives success as well.
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelColorRGB888ToHSV888u8C, zelColorRGB888ToHSV888u8V)

// ---- YCrCb -----------------------------------------------------------------------------------

extern "C" void zelColorRGB888toYCrCbu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    constexpr s32 half = 1 << 14;
    for (u32 y = 0; y < srcHeight; ++y)
        [srcWidth](const u8* __restrict s, u8* __restrict d) {
            for (std::size_t x = 0; x < srcWidth; ++x) {
                const s32 red = s[3 * x], green = s[3 * x + 1], blue = s[3 * x + 2];
                // These weights add up to 32769, one more than 1.0, yet white still gives 255
                // after the shift.
                d[3 * x] = (9798 * red + 19235 * green + 3736 * blue + half) >> 15;
                // The weights add up to 0, so gray gives 128. Pure red reaches 128 + 128 = 256 and
                // needs the cap. The other end is 1, so no lower clamp is needed.
                d[3 * x + 1] = std::min(((16384 * red - 13720 * green - 2664 * blue + half) >> 15) + 128, 255);
                d[3 * x + 2] = std::min(((-5529 * red - 10855 * green + 16384 * blue + half) >> 15) + 128, 255);
            }
        }(Plane<const u8>{src, srcStride}.row(y), Plane<u8>{dst, dstStride}.row(y));
}
ZEL_NEON(zelColorRGB888toYCrCbu8C, zelColorRGB888toYCrCbu8V)

// ---- RGB565, turned by 180 degrees -----------------------------------------------------------

static void turnRow(const u8* src, u8* dst, u32 width)
{
    // Converts from left to right first, then turns the finished row in place, so convertRow
    // serves here too.
    convertRow<RGB888, RGB565>(src, dst, width);
    // Elements of two bytes keep each word whole. Reversing single bytes would also swap the
    // halves of each RGB565 word.
    const auto pixels = reinterpret_cast<std::array<u8, 2>*>(dst);
    std::reverse(pixels, pixels + width);
}

void rgb888_to_rgb565_srcFromRight_dstFromLeft(const u8* src, u8* dst, u32 count)
{
    // src points to the last byte of the rightmost pixel, not to its first. With count = 2 it is
    // at offset 5 of the run, and 5 + 1 - 6 = 0 is where the run begins.
    turnRow(src + 1 - std::size_t{3} * count, dst, count);
}
ZEL_NEON(rgb888_to_rgb565_srcFromRight_dstFromLeft, rgb888_to_rgb565_srcFromRight_dstFromLeftV)

extern "C" void zelColorRGB888ToRGB565Rotate180u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                   u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 3 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : 2 * srcWidth};
    // Rows are taken from the bottom up and each one is turned, which together make 180 degrees.
    // Of three rows, row 2 goes to row 0.
    for (u32 y = 0; y < srcHeight; ++y) turnRow(from.row(srcHeight - 1 - y), to.row(y), srcWidth);
}
ZEL_NEON(zelColorRGB888ToRGB565Rotate180u8C, zelColorRGB888ToRGB565Rotate180u8V)

// ---- Bytes -----------------------------------------------------------------------------------

extern "C" void zelColorCbCrSwapu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : 2 * srcWidth};
    for (u32 y = 0; y < srcHeight; ++y)
        [srcWidth](const u8* __restrict s, u8* __restrict d) {
            for (std::size_t x = 0; x < srcWidth; ++x) d[2 * x] = s[2 * x + 1], d[2 * x + 1] = s[2 * x];
        }(from.row(y), to.row(y));
}
ZEL_SAME(zelColorCbCrSwapu8C, zelColorCbCrSwapu8V)

extern "C" void zelPreProcessu8C(u8* image, u32 width, u32 height, u32 stride)
{
    // Without this return, width - 1 would wrap around and the last store would land far outside
    // the row.
    if (!width) return;
    for (u32 y = 0; y < height; ++y) {
        u8* const row = Plane<u8>{image, stride}.row(y);
        // The first and last rows are cleared before the loop below, which then keeps them 0. With
        // a height of 1 both are the same row.
        if (y == 0 || y == height - 1) std::memset(row, 0, width);
        for (std::size_t x = 0; x < width; ++x) row[x] = row[x] != 0;
        // The outer columns are cleared last, since the loop may have set them to 1. What remains
        // is 0 or 1 with a border of 0: in an image of 3 x 3 only the center can be 1.
        row[0] = row[width - 1] = 0;
    }
}
ZEL_SAME(zelPreProcessu8C, zelPreProcessu8V)
