// Converts YCbCr images to RGB, block by block.
#pragma once
#include "vision/reference/color/yuv_to_rgb.h"
#include "vision/simdu/rgb.h"

namespace zel {

// ---- What chroma adds to luma ----------------------------------------------------------------

/// For eight pixels. An Offset is int16x8_t or int32x4x2_t.
template <class Offset> struct ColorOffsets {
    // The scale belongs to the model: whole levels for WholeOffsets, otherwise still multiplied by
    // the model's power of two. Only the sum of the same model can use them.
    Offset red, green, blue;
};
/// For the two halves of a block.
template <class Offset> struct BlockOffsets {
    // Left serves pixels 0 to 7 and right pixels 8 to 15.
    ColorOffsets<Offset> left, right;
};

// Lanes 0 to 3 become 0 0 1 1 2 2 3 3, and rightDoubled does the same with lanes 4 to 7.
inline int16x8_t leftDoubled(int16x8_t a) { return vzip1q_s16(a, a); }
inline int16x8_t rightDoubled(int16x8_t a) { return vzip2q_s16(a, a); }
// val[0] already holds lanes 0 to 3, so zipping it with itself gives the pair of vectors for eight
// pixels.
inline int32x4x2_t leftDoubled(int32x4x2_t a) { return vzipq_s32(a.val[0], a.val[0]); }
inline int32x4x2_t rightDoubled(int32x4x2_t a) { return vzipq_s32(a.val[1], a.val[1]); }

/// Each offset for two pixels.
template <class Offset> BlockOffsets<Offset> doubled(ColorOffsets<Offset> o)
{
    // Doubling the finished offsets rather than the samples means the multiplications run once for
    // eight samples, not for sixteen pixels.
    return {{leftDoubled(o.red), leftDoubled(o.green), leftDoubled(o.blue)},
            {rightDoubled(o.red), rightDoubled(o.green), rightDoubled(o.blue)}};
}

// Maps 0..255 to -128..127, so that neutral chroma of 128 adds nothing.
inline int16x8_t centered(uint8x8_t chroma) { return signedDifference(chroma, vdup_n_u8(128)); }

/// The part of a model whose offsets are whole levels.
struct WholeOffsets {
    using Offset = int16x8_t;
    static uint8x16_t sum(uint8x16_t luma, int16x8_t left, int16x8_t right)
    {
        // The unsigned addition may wrap, yet its bits are right when read as signed, since the
        // true sum fits in 16 bits. An offset of -179 and luma of 100 give -79, which the
        // saturating narrowing makes 0; 140 and 200 give 340, which becomes 255.
        const uint16x8_t low = vaddw_u8(vreinterpretq_u16_s16(left), vget_low_u8(luma));
        const uint16x8_t high = vaddw_high_u8(vreinterpretq_u16_s16(right), luma);
        return vqmovun_high_s16(vqmovun_s16(vreinterpretq_s16_u16(low)), vreinterpretq_s16_u16(high));
    }
};

template <class Model>
[[gnu::always_inline]] inline Colors colorsOf(uint8x16_t luma, const BlockOffsets<typename Model::Offset>& o)
{
    return {Model::sum(luma, o.left.red, o.right.red), Model::sum(luma, o.left.green, o.right.green),
            Model::sum(luma, o.left.blue, o.right.blue)};
}

// ---- Samples ---------------------------------------------------------------------------------
// From the sources of the portable version. Where all samples are there, their copies become plain loads.

template <class Source> uint8x16_t loadLuma(const Source& source, u32 x, u32 y, u32 count)
{
    // The zeros give the lanes beyond count a defined value, as the load always takes the whole
    // buffer.
    u8 buffer[colorBlock] = {};
    source.read(x, y, count, buffer);
    return vld1q_u8(buffer);
}
inline uint8x16_t loadLuma(const Luma& source, std::size_t x, u32 y, u32 count)
{
    const u8* const samples = source.plane.row(y) + x;
    // A whole load is right only for a full block; at the end of a row it could run past the
    // samples.
    return count == colorBlock ? vld1q_u8(samples) : walk::loadPadded<colorBlock>(samples, count);
}

template <class Source> Chroma loadChroma(const Source& source, u32 x, u32 y, u32 count)
{
    // Takes at most eight samples. Lanes beyond count stay 0, and their colors are dropped when
    // the block is stored.
    u8 cb[8] = {}, cr[8] = {};
    source.read(x, y, count, cb, cr);
    return {vld1_u8(cb), vld1_u8(cr)};
}
template <bool crFirst> Chroma loadChroma(const ChromaPairs<crFirst>& source, std::size_t x, u32 y, u32 count)
{
    // x counts samples, and each is a pair of two bytes.
    const u8* pairs = source.plane.row(y) + 2 * x;
    u8 copy[16] = {};
    // vld2_u8 reads 16 bytes whatever the count, so fewer than eight pairs are first copied to a
    // buffer of that size.
    if (count < 8) pairs = static_cast<const u8*>(std::memcpy(copy, pairs, 2 * count));
    const uint8x8x2_t bytes = vld2_u8(pairs);
    // The flag serves as an index: with crFirst, Cb is in val[1] and Cr in val[0]; without it, the
    // other way round.
    return {bytes.val[crFirst], bytes.val[!crFirst]};
}

// ---- Conversion ------------------------------------------------------------------------------

/// The offsets for so many pixels of a block, from the sample x of the chroma on.
template <class Model, bool halfWidth, class Source>
[[gnu::always_inline]] inline auto offsetsAt(const Source& chroma, std::size_t x, u32 y, u32 count)
{
    if constexpr (halfWidth) {
        // Rounds up, as an odd last pixel still has a sample of its own: 5 pixels need 3 samples.
        return doubled(Model::offsets(loadChroma(chroma, x, y, (count + 1) / 2)));
    } else {
        const auto left = Model::offsets(loadChroma(chroma, x, y, std::min(count, 8u)));
        // With at most eight pixels there is nothing to read for the right half, so left merely
        // fills it; those lanes are never stored. For 11 pixels the loads take 8 and 3 samples.
        const auto right = count > 8 ? Model::offsets(loadChroma(chroma, x + 8, y, count - 8)) : left;
        return BlockOffsets<typename Model::Offset>{left, right};
    }
}

template <class Out> [[gnu::always_inline]] inline void storeColors(u8* to, Colors colors, u32 count)
{
    if (count == colorBlock) return storeColors<Out>(to, colors);
    // The store for whole blocks writes all pixels, so a partial block goes through a buffer and
    // the bytes after the row's last pixel stay untouched.
    u8 copy[Out::size * colorBlock];
    storeColors<Out>(copy, colors);
    std::memcpy(to, copy, Out::size * count);
}

/// One row, or two that share their chroma.
template <class Model, class Out, bool halfWidth, u32 rows, class LumaSource, class ChromaSource>
[[gnu::flatten]] void rowsToRgb(u32 width, u32 top, u32 chromaRow, LumaSource luma, ChromaSource chroma, Plane<u8> dst)
{
    const auto convert = [&](std::size_t block, u32 count) __attribute__((always_inline)) {
        const std::size_t x = block * colorBlock;
        // Computed once per block and used for each of the rows. With halfWidth a block advances
        // the chroma by half as many samples as pixels: block 3 starts at pixel 48 and sample 24.
        const auto offsets = offsetsAt<Model, halfWidth>(chroma, block * (colorBlock >> halfWidth), chromaRow, count);
#pragma GCC unroll 2
        for (u32 i = 0; i < rows; ++i) {
            const Colors colors = colorsOf<Model>(loadLuma(luma, x, top + i, count), offsets);
            storeColors<Out>(dst.row(top + i) + Out::size * x, colors, count);
        }
    };
    const std::size_t blocks = width / colorBlock;
    for (std::size_t block = 0; block < blocks; ++block) convert(block, colorBlock);
    // The remainder is a shorter block: a width of 37 gives two full blocks and one of 5 pixels.
    if (width % colorBlock) convert(blocks, width % colorBlock);
}

/// Like the portable toRgb, for a model whose offsets are vectors.
template <class Model, class Out, bool halfWidth, class LumaSource, class ChromaSource>
    requires(!std::is_integral_v<typename Model::Offset>)
void toRgb(u32 width, u32 height, bool halfHeight, const LumaSource& luma, const ChromaSource& chroma, Plane<u8> dst)
{
    u32 y = 0;
    // Comparing y + 1 with height leaves an odd last row to the next loop, and also copes with a
    // height of 0.
    for (; halfHeight && y + 1 < height; y += 2) rowsToRgb<Model, Out, halfWidth, 2>(width, y, y / 2, luma, chroma, dst);
    // Handles every row if chroma has full height, else just the odd last one. For a height of 5,
    // rows 0 to 3 go in pairs with chroma rows 0 and 1, and row 4 uses chroma row 2.
    for (; y < height; ++y) rowsToRgb<Model, Out, halfWidth, 1>(width, y, y >> halfHeight, luma, chroma, dst);
}

} // namespace zel
