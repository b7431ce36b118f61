// Sums of absolute differences between square blocks.
#include "vision/reference/arithmetic/block_match.h"
#include <cstdlib>

using namespace zel;

template <u32 size> static u16 difference(Plane<const u8> a, Plane<const u8> b)
{
    u16 sum = 0;
    for (u32 y = 0; y < size; ++y)
        for (u32 x = 0; x < size; ++x) sum += std::abs(a.row(y)[x] - b.row(y)[x]);
    return sum;
}

extern "C" u16 zelSumOfAbsoluteDiff8x8u8C(const u8* a, u32 aStride, const u8* b, u32 bStride)
{
    return difference<8>({a, aStride}, {b, bStride});
}
ZEL_NEON(zelSumOfAbsoluteDiff8x8u8C, zelSumOfAbsoluteDiff8x8u8V)

extern "C" void zelSumOfAbsoluteDiffs8x8u8C(const u8* patch, u32 patchStride, const u8* src, u32 srcWidth, u32 srcHeight,
                                            u32 srcStride, u16* dst, u32 dstStride)
{
    matchEverywhere<8, difference<8>>({patch, patchStride}, {src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}
ZEL_NEON(zelSumOfAbsoluteDiffs8x8u8C, zelSumOfAbsoluteDiffs8x8u8V)

extern "C" u16 zelSumOfAbsoluteDiff16x16u8C(const u8* a, u32 aStride, const u8* b, u32 bStride)
{
    return difference<16>({a, aStride}, {b, bStride});
}
ZEL_NEON(zelSumOfAbsoluteDiff16x16u8C, zelSumOfAbsoluteDiff16x16u8V)

extern "C" void zelSumOfAbsoluteDiffs16x16u8C(const u8* patch, u32 patchStride, const u8* src, u32 srcWidth, u32 srcHeight,
                                              u32 srcStride, u16* dst, u32 dstStride)
{
    matchEverywhere<16, difference<16>>({patch, patchStride}, {src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}
ZEL_NEON(zelSumOfAbsoluteDiffs16x16u8C, zelSumOfAbsoluteDiffs16x16u8V)
