// From RGB to gray, HSV, YCrCb, and to RGB565 turned by 180 degrees. Here red comes first in memory, and has the low bits of
// RGB565.
#include "vision/reference/color/color_kernels.h"
#include "vision/simdu/rgb.h"
#include "vision/simdu/word_table.h"

using namespace zel;

using RGB888 = Packed<3, true>;
using RGB565 = Packed565<true>;

// ---- Gray ------------------------------------------------------------------------------------

/// (19595 R + 38469 G + 7471 B + 32768) >> 16, with the high and the low bytes of the weights apart.
static uint8x16_t gray(Colors colors)
{
    // Each weight is split as high * 256 + low: 19595 = 76 * 256 + 139, 38469 = 150 * 256 + 69 and
    // 7471 = 29 * 256 + 47. Both sets add up to 255, so no sum exceeds 65025 and words suffice.
    const uint16x8x2_t high = weighted(colors, 76, 150, 29), low = weighted(colors, 139, 69, 47);
    // Cutting off the low byte of the low sum does not change the result, because the rounding
    // term 32768 is a multiple of 256. White gives 65025 + 254 = 65279, which rounds to 255.
    const uint16x8_t first = vsraq_n_u16(high.val[0], low.val[0], 8), second = vsraq_n_u16(high.val[1], low.val[1], 8);
    return vrshrn_high_n_u16(vrshrn_n_u16(first, 8), second, 8);
}

extern "C" void zelColorRGB888ToGrayu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    eachVector<Pace{2}>(
        srcWidth, srcHeight, Plane<u8>{dst, dstStride ? dstStride : srcWidth},
        [](uint8x16x3_t bytes) { return gray(unpack(RGB888(), bytes)); },
        pixelsOf<3>(src, srcStride ? srcStride : 3 * srcWidth));
}

// ---- HSV -------------------------------------------------------------------------------------

/// 65536 / n, rounded. For 1 that is no word, so there it is half as much, and what is divided has to be doubled.
static constexpr WordTable reciprocals = [] {
    WordTable table{};
    table.set(1, 32768);
    // The entry for 3 is 65537 / 3 = 21845, for 255 it is 257. Entry 0 needs no value of its own,
    // since a range or value of 0 comes with a dividend of 0.
    for (u32 n = 2; n < 256; ++n) table.set(n, (65536 + n / 2) / n);
    return table;
}();

/// (a * b) >> 16
static int16x8_t highProduct(int16x8_t a, uint16x8_t b)
{
    // A word above 32767 is 65536 too small as a signed one.
    const int16x8_t signedB = vreinterpretq_s16_u16(b);
    const int32x4_t low = vmull_s16(vget_low_s16(a), vget_low_s16(signedB)), high = vmull_high_s16(a, signedB);
    // Where b was taken as negative the high word is too small by a, so a is added back. For a =
    // 170 and b = 32768 the signed product gives -85, and -85 + 170 = 85.
    return vuzp2q_s16(vreinterpretq_s16_s32(low), vreinterpretq_s16_s32(high)) + (a & (signedB >> 15));
}

/// A sixth of the circle has 85 halves of a code.
[[gnu::always_inline]] static inline uint8x16_t hues(Colors c, uint8x16_t value, uint8x16_t range, uint16x8x2_t byRange)
{
    // On a tie red goes before green and green before blue, through the nesting in choose.
    const uint8x16_t isRed = vceqq_u8(c.red, value), isGreen = vceqq_u8(c.green, value);
    const auto choose = [=](uint8x16_t ifRed, uint8x16_t ifGreen, uint8x16_t ifBlue) {
        return vbslq_u8(isRed, ifRed, vbslq_u8(isGreen, ifGreen, ifBlue));
    };
    // For red the comparison itself is the start: 255 where green is below blue, so that the
    // negative offset counts down from the top of the circle.
    const uint8x16_t start = choose(vcltq_u8(c.green, c.blue), vdupq_n_u8(85), vdupq_n_u8(170)); // red: 0 or 255
    const uint8x16_t ahead = choose(c.green, c.blue, c.red), behind = choose(c.blue, c.red, c.green);
    // For a range of 1 the reciprocal is only half as large, so the weight is doubled to make up
    // for it.
    const uint8x16_t weight = vbslq_u8(vceqq_u8(range, vdupq_n_u8(1)), vdupq_n_u8(2 * 85), vdupq_n_u8(85));
    const uint8x8_t lowWeight = vget_low_u8(weight);
    // The difference may wrap below 0, but it lies within 255 * 85 = 21675 either way, so it is
    // right when read as signed.
    const uint16x8_t low = vmlsl_u8(vmull_u8(vget_low_u8(ahead), lowWeight), vget_low_u8(behind), lowWeight);
    const uint16x8_t high = vmlsl_high_u8(vmull_high_u8(ahead, weight), behind, weight);
    const int16x8_t lowHalves = highProduct(vreinterpretq_s16_u16(low), byRange.val[0]);
    const int16x8_t highHalves = highProduct(vreinterpretq_s16_u16(high), byRange.val[1]);
    // Halves become codes with rounding, and the byte sum may wrap. Red 255, green 128, blue 0
    // gives 128 * 85 = 10880, times 257 >> 16 = 42 halves, so a hue of 21.
    return start + vreinterpretq_u8_s8(vrshrn_high_n_s16(vrshrn_n_s16(lowHalves, 1), highHalves, 1));
}

/// (a * b + 32768) >> 16
static int16x8_t roundedHighProduct(uint16x8_t a, uint16x8_t b)
{
    const uint32x4_t low = vmull_u16(vget_low_u16(a), vget_low_u16(b)), high = vmull_high_u16(a, b);
    return vreinterpretq_s16_u16(vrshrn_high_n_u32(vrshrn_n_u32(low, 16), high, 16));
}

[[gnu::always_inline]] static inline uint8x16_t saturations(uint8x16_t value, uint8x16_t range, uint16x8x2_t byValue)
{
    // Doubles the range where value is 1, to match the halved reciprocal. The range is at most 1
    // there, so the byte cannot overflow: 2 * 255 * 32768 >> 16 = 255.
    const uint8x16_t dividend = range + (range & vceqq_u8(value, vdupq_n_u8(1)));
    // The range never exceeds the value, so the quotients stay within 255 and taking the low bytes
    // loses nothing.
    return lowBytes(roundedHighProduct(vmull_u8(vget_low_u8(dividend), vdup_n_u8(255)), byValue.val[0]),
                    roundedHighProduct(vmull_high_u8(dividend, vdupq_n_u8(255)), byValue.val[1]));
}

extern "C" zelStatus zelColorRGB888ToHSV888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                               u32 dstStride)
{
    const auto toHsv = [](uint8x16x3_t bytes) __attribute__((always_inline)) {
        const Colors c = unpack(RGB888(), bytes);
        const uint8x16_t value = vmaxq_u8(vmaxq_u8(c.red, c.green), c.blue);
        // Cannot wrap, as value is the largest channel. For gray pixels it is 0, which makes hue
        // and saturation 0.
        const uint8x16_t range = value - vminq_u8(vminq_u8(c.red, c.green), c.blue);
        const auto [byRange, byValue] = reciprocals.at(range, value);
        return uint8x16x3_t{hues(c, value, range, byRange), saturations(value, range, byValue), value};
    };
    eachVector<Pace{1}>(srcWidth, srcHeight, pixelsOf<3>(dst, dstStride), toHsv, pixelsOf<3>(src, srcStride));
    return ZELVI_SUCCESS;
}

// With a height of 1 there is no second row to reach, so the strides can be 0.
void rgb8882hsvV(const u8* src, u8* dst, u32 width) { zelColorRGB888ToHSV888u8V(src, width, 1, 0, dst, 0); }

// ---- YCrCb -----------------------------------------------------------------------------------

/// The weights of a row add up to 0, so that two differences stand for the three channels.
static Chroma chromaOf(uint8x8_t red, uint8x8_t green, uint8x8_t blue)
{
    // Green gets its weight through the differences: in cb it is -(16384 - 5529) = -10855, in cr
    // -(16384 - 2664) = -13720.
    const int16x8_t r = signedDifference(red, green), b = signedDifference(blue, green);
    // The saturation matters for full colors: pure blue gives a cb of 128, which is held at 127
    // and becomes 255. Without it, 128 would wrap and end as 0. The XOR adds 128 to the signed
    // byte.
    const auto centered = [](int16x8_t value) { return vreinterpret_u8_s8(vqmovn_s16(value)) ^ 128; };
    return {centered(roundedSum(b, 16384, r, -5529)), centered(roundedSum(r, 16384, b, -2664))};
}

/// (9798 R + 19235 G + 3736 B + 16384) >> 15, with the low 7 bits of the weights apart.
static uint8x16_t lumaOf(Colors colors)
{
    // Here the weights are high * 128 + low: 9798 = 76 * 128 + 70, 19235 = 150 * 128 + 35 and 3736
    // = 29 * 128 + 24. The low sums are therefore shifted by 7 before they are added, and the
    // total is at most 65025 + 256, which still fits a word.
    const uint16x8x2_t high = weighted(colors, 76, 150, 29), low = weighted(colors, 70, 35, 24);
    const uint16x8_t first = vsraq_n_u16(high.val[0], low.val[0], 7), second = vsraq_n_u16(high.val[1], low.val[1], 7);
    return vrshrn_high_n_u16(vrshrn_n_u16(first, 8), second, 8);
}

extern "C" void zelColorRGB888toYCrCbu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto toYCrCb = [](uint8x16x3_t bytes) __attribute__((always_inline)) {
        const Colors c = unpack(RGB888(), bytes);
        const Chroma low = chromaOf(vget_low_u8(c.red), vget_low_u8(c.green), vget_low_u8(c.blue));
        const Chroma high = chromaOf(vget_high_u8(c.red), vget_high_u8(c.green), vget_high_u8(c.blue));
        // Cr goes before Cb in memory, the reverse of their order in Chroma.
        return uint8x16x3_t{lumaOf(c), vcombine_u8(low.cr, high.cr), vcombine_u8(low.cb, high.cb)};
    };
    eachVector<Pace{1}>(srcWidth, srcHeight, pixelsOf<3>(dst, dstStride), toYCrCb, pixelsOf<3>(src, srcStride));
}

// ---- RGB565, turned by 180 degrees -----------------------------------------------------------

static void turnRow(const u8* src, u8* dst, u32 width)
{
    reorderRow<RGB888, RGB565>(src, dst, width);
    // Works in place on the converted row, so it has to follow the conversion.
    reverseWords(dst, width);
}

void rgb888_to_rgb565_srcFromRight_dstFromLeftV(const u8* src, u8* dst, u32 count)
{
    // src points to the last byte of the last pixel, and the row starts 3 * count - 1 bytes before
    // it: 11 bytes for four pixels. The product is taken in std::size_t, so it does not wrap at 32
    // bits.
    turnRow(src + 1 - std::size_t{3} * count, dst, count);
}

extern "C" void zelColorRGB888ToRGB565Rotate180u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                   u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 3 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : 2 * srcWidth};
    // The last source row becomes the first target row. Together with the reversal inside each
    // row, this makes the half turn.
    for (u32 y = 0; y < srcHeight; ++y) turnRow(from.row(srcHeight - 1 - y), to.row(y), srcWidth);
}
