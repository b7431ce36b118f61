// What color conversions have in common: blocks of 16 pixels, and the layouts of RGB for them.
#pragma once
#include "vision/reference/color/rgb.h"
#include "vision/simdu/vectors.h"

namespace zel {

/// The pixels of a vector.
constexpr u32 colorBlock = 16;

// The default alpha makes pixels opaque when they come from a layout without alpha and go to one
// with it.
struct Colors {
    uint8x16_t red, green, blue, alpha = vdupq_n_u8(255);
};

/// Eight samples of each.
struct Chroma {
    uint8x8_t cb, cr;
};

// ---- Layouts ---------------------------------------------------------------------------------

template <class Layout> using BytesOf = VectorOf<Channels<u8, Layout::size>, colorBlock>;

// Green is in the middle in both orders, so only the outer two channels trade places.
template <u32 size, bool redFirst, class Bytes> Colors unpack(Packed<size, redFirst>, Bytes bytes)
{
    Colors colors{bytes.val[redFirst ? 0 : 2], bytes.val[1], bytes.val[redFirst ? 2 : 0]};
    if constexpr (size == 4) colors.alpha = bytes.val[3];
    return colors;
}

// With three channels alpha is dropped.
template <u32 size, bool redFirst> auto pack(Packed<size, redFirst>, Colors c)
{
    const uint8x16_t first = redFirst ? c.red : c.blue, third = redFirst ? c.blue : c.red;
    if constexpr (size == 4) return uint8x16x4_t{first, c.green, third, c.alpha};
    else return uint8x16x3_t{first, c.green, third};
}

template <bool redLow> Colors unpack(Packed565<redLow>, uint8x16x2_t bytes)
{
    // The 5 bits move to the top and the lower 3 stay 0, so the largest value, 31, becomes 248 and
    // not 255.
    const uint8x16_t low = bytes.val[0] << 3, high = bytes.val[1] & 0xF8;
    // The upper 3 bits of green come from the high byte and the lower 3 from the low byte. The
    // mask removes what came along from the low color. The word 0x07E0 gives 0xE0 | 0x1C = 0xFC.
    const uint8x16_t green = vsriq_n_u8(bytes.val[1] << 5, bytes.val[0], 3) & 0xFC;
    return {redLow ? low : high, green, redLow ? high : low};
}

template <bool redLow> uint8x16x2_t pack(Packed565<redLow>, Colors c)
{
    const uint8x16_t high = redLow ? c.blue : c.red, low = redLow ? c.red : c.blue;
    const uint8x16_t lowGreen = c.green << 3;
    // Each insertion keeps the upper bits of its first operand: 3 bits of green above the low
    // color, and 5 bits of the high color above the rest of green. The lower bits of each channel
    // are cut off, not rounded, so a word that was unpacked comes back unchanged.
    return {vsriq_n_u8(lowGreen, low, 3), vsriq_n_u8(high, c.green, 5)};
}

template <class Layout> Colors loadColors(const u8* from) { return unpack(Layout(), BytesOf<Layout>::load(from)); }
template <class Layout> void storeColors(u8* to, Colors colors) { BytesOf<Layout>::store(to, pack(Layout(), colors)); }

/// Copies a row from one layout to another.
template <class S, class D> void reorderRow(const u8* src, u8* dst, u32 width)
{
    const auto reordered = [](auto bytes) { return pack(D(), unpack(S(), bytes)); };
    // A single row, so the strides are 0.
    eachVector<Pace{1}>(width, 1, pixelsOf<D::size>(dst, 0), reordered, pixelsOf<S::size>(src, 0));
}

/// Puts pixels of two bytes into the opposite order.
inline void reverseWords(u8* pixels, std::size_t count)
{
    // Reverses eight pixels but keeps the two bytes of each in order.
    const uint8x16_t backwards = {14, 15, 12, 13, 10, 11, 8, 9, 6, 7, 4, 5, 2, 3, 0, 1};
    u8 *front = pixels, *back = pixels + 2 * count;
    // Each step swaps eight pixels at the front with eight at the back. At least 16 remain then,
    // so the two never overlap. Of 20 pixels, one step leaves 4 in the middle for std::reverse.
    for (std::size_t steps = count / 16; steps; --steps) {
        back -= 16;
        // Both ends must be loaded before either is stored, as each overwrites the other's source.
        const uint8x16_t first = vld1q_u8(front), last = vld1q_u8(back);
        vst1q_u8(front, vqtbl1q_u8(last, backwards));
        vst1q_u8(back, vqtbl1q_u8(first, backwards));
        front += 16;
    }
    std::reverse(reinterpret_cast<Channels<u8, 2>*>(front), reinterpret_cast<Channels<u8, 2>*>(back));
}

// ---- Arithmetic ------------------------------------------------------------------------------

/// The sums of weighted channels, modulo 2^16, for the first and the second half of a block.
inline uint16x8x2_t weighted(Colors c, u8 red, u8 green, u8 blue)
{
    // With weights that add up to at most 257 no sum wraps, because 257 * 255 = 65535.
    uint16x8_t low = vmull_u8(vget_low_u8(c.red), vdup_n_u8(red));
    low = vmlal_u8(low, vget_low_u8(c.green), vdup_n_u8(green));
    low = vmlal_u8(low, vget_low_u8(c.blue), vdup_n_u8(blue));
    uint16x8_t high = vmull_high_u8(c.red, vdupq_n_u8(red));
    high = vmlal_high_u8(high, c.green, vdupq_n_u8(green));
    high = vmlal_high_u8(high, c.blue, vdupq_n_u8(blue));
    return {low, high};
}

/// a - b
inline int16x8_t signedDifference(uint8x8_t a, uint8x8_t b) { return vreinterpretq_s16_u16(vsubl_u8(a, b)); }

/// (a * aWeight + b * bWeight + 16384) >> 15
inline int16x8_t roundedSum(int16x8_t a, s16 aWeight, int16x8_t b, s16 bWeight)
{
    const int32x4_t low = vmlal_n_s16(vmull_n_s16(vget_low_s16(a), aWeight), vget_low_s16(b), bWeight);
    const int32x4_t high = vmlal_high_n_s16(vmull_high_n_s16(a, aWeight), b, bWeight);
    // Narrows without saturation, so the caller has to keep the result within 16 bits.
    return vrshrn_high_n_s32(vrshrn_n_s32(low, 15), high, 15);
}

/// The low byte of each word.
inline uint8x16_t lowBytes(int16x8_t first, int16x8_t second)
{
    // Drops the high bytes without saturation, so the words should already be within a byte.
    return vuzp1q_u8(vreinterpretq_u8_s16(first), vreinterpretq_u8_s16(second));
}

} // namespace zel
