// Pixels less the mean of the window around them, and divided by its standard deviation if wanted.
#include "vision/reference/local_box.h"

using namespace zel;

/// Rounds halves away from zero.
extern "C" zelStatus zelNormalizeLocalBoxu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 patchWidth,
                                             u32 patchHeight, u32 useStdDev, s8* dst, u32 dstStride)
{
    return normalizeLocalBox(Plane<const u8>{src, srcStride}, srcWidth, srcHeight, patchWidth, patchHeight, useStdDev,
                             Plane<s8>{dst, dstStride}, [](f32 v) { return clampTo<s8>(s32(v + (v < 0 ? -0.5f : 0.5f))); });
}
