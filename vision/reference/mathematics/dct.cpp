// The cosine transform of blocks of 8x8 pixels, and back.
#include "vision/reference/mathematics/dct.h"
#include <array>
#include <cstring>

using namespace zel;

/// Four numbers beside each other, from as many columns.
using Quad = s32 __attribute__((vector_size(16)));
using Column8 = std::array<Quad, 8>;
using Block = std::array<std::array<s32, 8>, 8>;

/// Replaces the columns of a block by f(column).
template <class F> static void mapColumns(Block& block, F f)
{
    // Two rounds of four columns each: column[y] holds elements x to x + 3 of row y. The copies go
    // through memcpy because a row of s32 needn't have the alignment of a Quad.
    for (std::size_t x = 0; x < 8; x += 4) {
        Column8 column;
        for (std::size_t y = 0; y < 8; ++y) std::memcpy(&column[y], &block[y][x], sizeof(Quad));
        column = f(column);
        for (std::size_t y = 0; y < 8; ++y) std::memcpy(&block[y][x], &column[y], sizeof(Quad));
    }
}

// The factors below are sums of cosines, times 2^13: the factorisation of Loeffler, Ligtenberg and Moschytz.

/// The odd frequencies of four differences, or the other way round.
static std::array<Quad, 4> oddTerms(Quad a, Quad b, Quad c, Quad d)
{
    // Sharing these products takes nine multiplications instead of sixteen. The resulting 4x4
    // matrix is symmetric, which is why the same function serves both directions.
    const Quad ad = (a + d) * -7373, bc = (b + c) * -20995, all = (a + b + c + d) * 9633;
    const Quad ac = (a + c) * -16069 + all, bd = (b + d) * -3196 + all;
    return {a * 2446 + ad + ac, b * 16819 + bc + bd, c * 25172 + bc + ac, d * 12299 + ad + bd};
}
// Adding half before the shift rounds halves up: by 5 bits, 16 becomes 1 and -16 becomes 0.
// Negative counts shift left. A count of 0 isn't allowed, as it would shift 1 by -1.
static Quad shiftedBy(Quad value, s32 bits) { return bits < 0 ? value << -bits : (value + (1 << (bits - 1))) >> bits; }

/// The sums that need no factor have their own shift.
static Column8 frequencies(const Column8& x, s32 bits, s32 plainBits)
{
    // Sums of mirrored samples hold the even frequencies, their differences the odd ones.
    const Quad a = x[0] + x[7], b = x[1] + x[6], c = x[2] + x[5], d = x[3] + x[4];
    const Quad even = (b - c + a - d) * 4433;
    // The differences go in from the middle outwards, so the results come back highest first:
    // odd[3] is frequency 1, odd[0] is frequency 7.
    const auto odd = oddTerms(x[3] - x[4], x[2] - x[5], x[1] - x[6], x[0] - x[7]);
    const auto scaled = [=](Quad value) { return shiftedBy(value, bits); };
    // Keep bits - plainBits at 13. Entries 0 and 4 lack the factor 2^13 that the others carry, and
    // would otherwise end on a different scale.
    return {shiftedBy(a + d + b + c, plainBits), scaled(odd[3]), scaled(even + (a - d) * 6270),  scaled(odd[2]),
            shiftedBy(a + d - b - c, plainBits), scaled(odd[1]), scaled(even - (b - c) * 15137), scaled(odd[0])};
}
static Column8 samples(const Column8& x, s32 bits)
{
    const Quad even = (x[2] + x[6]) * 4433, low = even + x[2] * 6270, high = even - x[6] * 15137;
    // Times 2^13, to match the terms that went through a factor.
    const Quad sum = (x[0] + x[4]) * 8192, difference = (x[0] - x[4]) * 8192;
    const std::array<Quad, 4> inner{sum + low, difference + high, difference - high, sum - low};
    const auto odd = oddTerms(x[7], x[5], x[3], x[1]);
    Column8 all;
    for (std::size_t i = 0; i < 4; ++i) {
        // Samples i and 7 - i share their even part and differ in the sign of the odd one.
        all[i] = shiftedBy(inner[i] + odd[3 - i], bits);
        all[7 - i] = shiftedBy(inner[i] - odd[3 - i], bits);
    }
    return all;
}

/// Across, then down. All values on the way fit into 16 bits.
static void forwardBlock(Plane<const u8> src, Plane<s16> dst)
{
    Block block, turned;
    for (std::size_t y = 0; y < 8; ++y)
        for (std::size_t x = 0; x < 8; ++x) turned[x][y] = src.row(y)[x];
    // The rows stand as columns here. This pass keeps two extra bits, which the second one
    // removes: eight pixels of 200 give 1600 * 4 = 6400.
    mapColumns(turned, [](const Column8& x) { return frequencies(x, 11, -2); });
    for (std::size_t y = 0; y < 8; ++y)
        for (std::size_t x = 0; x < 8; ++x) block[y][x] = turned[x][y];
    mapColumns(block, [](const Column8& x) { return frequencies(x, 18, 5); });
    for (std::size_t y = 0; y < 8; ++y)
        for (std::size_t x = 0; x < 8; ++x) dst.row(y)[x] = s16(block[y][x]);
    // A flat block of 200 arrives as (8 * 6400 + 16) >> 5 = 1600 and leaves as 576 = 8 * (200 -
    // 128). A constant shift of the pixels touches no other frequency.
    dst.data[0] -= blockMeanOffset;
}
/// Down, then across.
static void inverseBlock(Plane<const s16> src, Plane<u8> dst)
{
    Block block, turned;
    for (std::size_t y = 0; y < 8; ++y)
        for (std::size_t x = 0; x < 8; ++x) block[y][x] = src.row(y)[x];
    mapColumns(block, [](const Column8& x) { return samples(x, 11); });
    for (std::size_t y = 0; y < 8; ++y)
        for (std::size_t x = 0; x < 8; ++x) turned[x][y] = block[y][x];
    // The shifts add up to 29: 26 for two factors of 2^13, and 3 for a division by 8. A lone first
    // frequency of 576 becomes 2304, then 72, and with 128 added 200 again.
    mapColumns(turned, [](const Column8& x) { return samples(x, 18); });
    for (std::size_t y = 0; y < 8; ++y)
        for (std::size_t x = 0; x < 8; ++x) dst.row(y)[x] = u8(std::clamp(turned[x][y] + 128, 0, 255));
}

void jpege_engine_sw_fdct_u8(const u8* src, s16* dst, u32 srcStride, u32 dstStride)
{
    forwardBlock({src, srcStride}, {dst, dstStride});
}
ZEL_NEON(jpege_engine_sw_fdct_u8, jpege_engine_sw_fdct_u8V)

void jpegd_engine_sw_idct_8x8_s16(const s16* src, u8* dst, u32 srcStride, u32 dstStride)
{
    inverseBlock({src, srcStride}, {dst, dstStride});
}
ZEL_NEON(jpegd_engine_sw_idct_8x8_s16, jpegd_engine_sw_idct_8x8_s16V)

extern "C" void zelDCTu8C(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // A width of 20 makes three blocks, so dst needs rows of 48 bytes; a smaller stride other than
    // 0 leaves dst untouched. Blocks are read whole, so src must be readable up to the rounded
    // size.
    imageToCosines<forwardBlock>({src, srcStride}, width, height, {dst, dstStride});
}
ZEL_NEON(zelDCTu8C, zelDCTu8V)

extern "C" void zelIDCTs16C(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Sizes aren't rounded up on this way: a width of 20 returns without writing dst or telling
    // the caller.
    cosinesToImage<inverseBlock>({src, srcStride}, width, height, {dst, dstStride});
}
ZEL_NEON(zelIDCTs16C, zelIDCTs16V)
