// Pixels less the mean of the window around them, and divided by its standard deviation if wanted.
#include "vision/reference/local_box.h"

using namespace zel;

/// Rounds halves up.
extern "C" zelStatus zelNormalizeLocalBoxu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 patchWidth,
                                             u32 patchHeight, u32 useStdDev, s8* dst, u32 dstStride)
{
    // The last argument is the final step for each pixel, applied after the optional division.
    // With it -2.5 becomes -2, not -3, and a difference of 155 ends as 127 instead of wrapping
    // around. A patch side of 0 returns an error before dst is touched.
    return normalizeLocalBox(Plane<const u8>{src, srcStride}, srcWidth, srcHeight, patchWidth, patchHeight, useStdDev,
                             Plane<s8>{dst, dstStride}, [](f32 v) { return clampTo<s8>(s32(std::floor(v + 0.5f))); });
}
ZEL_NEON(zelNormalizeLocalBoxu8C, zelNormalizeLocalBoxu8V)

extern "C" zelStatus zelNormalizeLocalBoxf32C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 patchWidth,
                                              u32 patchHeight, u32 useStdDev, f32* dst, u32 dstStride)
{
    // Results stay unrounded, so the final step hands its value through. The pixel type also picks
    // tables of f32 sums, where bytes use whole numbers.
    return normalizeLocalBox(Plane<const f32>{src, srcStride}, srcWidth, srcHeight, patchWidth, patchHeight, useStdDev,
                             Plane<f32>{dst, dstStride}, [](f32 v) { return v; });
}
ZEL_SAME(zelNormalizeLocalBoxf32C, zelNormalizeLocalBoxf32V)
