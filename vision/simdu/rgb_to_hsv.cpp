// From RGB to hue, saturation and value. Red comes first in memory.
#include "vision/reference/color/color_kernels.h"
#include "vision/simdu/rgb.h"
#include "vision/simdu/word_table.h"

using namespace zel;

/// 65536 / n, rounded. For 1 that is no word, so there it is half as much, and what is divided has to be doubled.
static constexpr WordTable reciprocals = [] {
    // Entry 0 is left unset, and nothing depends on it: a range or value of 0 comes with a
    // dividend of 0, so hue and saturation are 0 whatever the table holds.
    WordTable table{};
    table.set(1, 32768);
    // Adding n / 2 rounds to the nearest: 200 gives 65636 / 200 = 328.
    for (u32 n = 2; n < 256; ++n) table.set(n, (65536 + n / 2) / n);
    return table;
}();

/// (a * b) >> 16
static int16x8_t highProduct(int16x8_t a, uint16x8_t b)
{
    // A word above 32767 is 65536 too small as a signed one.
    const int16x8_t signedB = vreinterpretq_s16_u16(b);
    const int32x4_t low = vmull_s16(vget_low_s16(a), vget_low_s16(signedB)), high = vmull_high_s16(a, signedB);
    // The odd words are the high halves of the products. Where b counted as negative, a is missing
    // once: 170 * 32768 first comes out as -85, and adding 170 makes it 85.
    return vuzp2q_s16(vreinterpretq_s16_s32(low), vreinterpretq_s16_s32(high)) + (a & (signedB >> 15));
}

/// A sixth of the circle has 85 halves of a code.
[[gnu::always_inline]] static inline uint8x16_t hues(Colors c, uint8x16_t value, uint8x16_t range, uint16x8x2_t byRange)
{
    // Where channels tie for the largest, red wins over green, and green over blue.
    const uint8x16_t isRed = vceqq_u8(c.red, value), isGreen = vceqq_u8(c.green, value);
    const auto choose = [=](uint8x16_t ifRed, uint8x16_t ifGreen, uint8x16_t ifBlue) {
        return vbslq_u8(isRed, ifRed, vbslq_u8(isGreen, ifGreen, ifBlue));
    };
    const uint8x16_t start = choose(vcltq_u8(c.green, c.blue), vdupq_n_u8(85), vdupq_n_u8(170)); // red: 0 or 255
    const uint8x16_t ahead = choose(c.green, c.blue, c.red), behind = choose(c.blue, c.red, c.green);
    const uint8x16_t weight = vbslq_u8(vceqq_u8(range, vdupq_n_u8(1)), vdupq_n_u8(2 * 85), vdupq_n_u8(85));
    const uint8x8_t lowWeight = vget_low_u8(weight);
    // The subtraction may wrap around, but read as signed it is right: ahead and behind differ by
    // at most the range, so the result stays within 85 * 255 = 21675.
    const uint16x8_t low = vmlsl_u8(vmull_u8(vget_low_u8(ahead), lowWeight), vget_low_u8(behind), lowWeight);
    const uint16x8_t high = vmlsl_high_u8(vmull_high_u8(ahead, weight), behind, weight);
    const int16x8_t lowHalves = highProduct(vreinterpretq_s16_u16(low), byRange.val[0]);
    const int16x8_t highHalves = highProduct(vreinterpretq_s16_u16(high), byRange.val[1]);
    // Halves become whole codes, and the byte addition wraps around. For (200, 0, 100), -100 * 85
    // * 328 >> 16 gives -43 halves, so -21 codes, and 255 - 21 = 234.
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
    // Value 1 has the halved reciprocal, so the range, at most 1 there, is doubled.
    const uint8x16_t dividend = range + (range & vceqq_u8(value, vdupq_n_u8(1)));
    // This is 255 * range / value: for 100 and 200, 25500 * 328 >> 16 rounds to 128.
    return lowBytes(roundedHighProduct(vmull_u8(vget_low_u8(dividend), vdup_n_u8(255)), byValue.val[0]),
                    roundedHighProduct(vmull_high_u8(dividend, vdupq_n_u8(255)), byValue.val[1]));
}

extern "C" zelStatus zelColorRGB888ToHSV888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                               u32 dstStride)
{
    const auto toHsv = [](uint8x16x3_t bytes) __attribute__((always_inline)) {
        const Colors c = unpack(RedFirst888(), bytes);
        const uint8x16_t value = vmaxq_u8(vmaxq_u8(c.red, c.green), c.blue);
        const uint8x16_t range = value - vminq_u8(vminq_u8(c.red, c.green), c.blue);
        const auto [byRange, byValue] = reciprocals.at(range, value);
        return uint8x16x3_t{hues(c, value, range, byRange), saturations(value, range, byValue), value};
    };
    eachVector<Pace{1}>(srcWidth, srcHeight, pixelsOf<3>(dst, dstStride), toHsv, pixelsOf<3>(src, srcStride));
    return ZELVI_SUCCESS;
}

void rgb8882hsvV(const u8* src, u8* dst, u32 width) { zelColorRGB888ToHSV888u8V(src, width, 1, 0, dst, 0); }
