// Sums of absolute differences between square blocks.
#include "vision/reference/arithmetic/block_match.h"
#include "vision/simdu/vectors.h"

using namespace zel;

// Adds up absolute differences of 8x8 or 16x16 blocks row by row in eight lanes of 16 bits, which
// are joined at the end. The type of a loaded row, 8 or 16 bytes, picks the overload of
// addDifferences. The functions for a whole image pass the same difference to matchEverywhere as a
// template argument.
static uint16x8_t addDifferences(uint16x8_t sum, uint8x8_t a, uint8x8_t b) { return vabal_u8(sum, a, b); }
static uint16x8_t addDifferences(uint16x8_t sum, uint8x16_t a, uint8x16_t b)
{
    // Both halves of the row go into the same eight lanes.
    return vabal_high_u8(vabal_u8(sum, vget_low_u8(a), vget_low_u8(b)), a, b);
}

template <u32 size> static inline u16 difference(Plane<const u8> a, Plane<const u8> b)
{
    using Row = VectorOf<u8, size>;
    // Sixteen bits are enough: a lane gets at most 32 * 255 = 8160, and the whole 16x16 block at
    // most 256 * 255 = 65280.
    uint16x8_t sum{};
    for (u32 y = 0; y < size; ++y) sum = addDifferences(sum, Row::load(a.row(y)), Row::load(b.row(y)));
    return vaddvq_u16(sum);
}

extern "C" u16 zelSumOfAbsoluteDiff8x8u8V(const u8* a, u32 aStride, const u8* b, u32 bStride)
{
    return difference<8>({a, aStride}, {b, bStride});
}

extern "C" void zelSumOfAbsoluteDiffs8x8u8V(const u8* patch, u32 patchStride, const u8* src, u32 srcWidth, u32 srcHeight,
                                            u32 srcStride, u16* dst, u32 dstStride)
{
    matchEverywhere<8, difference<8>>({patch, patchStride}, {src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}

extern "C" u16 zelSumOfAbsoluteDiff16x16u8V(const u8* a, u32 aStride, const u8* b, u32 bStride)
{
    return difference<16>({a, aStride}, {b, bStride});
}

extern "C" void zelSumOfAbsoluteDiffs16x16u8V(const u8* patch, u32 patchStride, const u8* src, u32 srcWidth, u32 srcHeight,
                                              u32 srcStride, u16* dst, u32 dstStride)
{
    matchEverywhere<16, difference<16>>({patch, patchStride}, {src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}
