// No NEON here: built only for Arm because it rounds in its own way, while elsewhere the V name is the portable function.
// Pixels less the mean of the window around them, and divided by its standard deviation if wanted.
#include "vision/reference/filters/local_box.h"

using namespace zel;

/// Rounds halves away from zero.
extern "C" zelStatus zelNormalizeLocalBoxu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 patchWidth,
                                             u32 patchHeight, u32 useStdDev, s8* dst, u32 dstStride)
{
    if (!patchWidth || !patchHeight) return ZELVI_ERROR_BAD_PARAMETER;
    if (!srcWidth || !srcHeight) return ZELVI_SUCCESS;
    const SumTable<u32> sums(srcWidth, srcHeight);
    const SumTable<u64> squares(srcWidth, useStdDev ? srcHeight : 0);
    if (!sums || !squares) return ZELVI_ERROR_NO_MEMORY;
    sums.writeZeros();
    squares.writeZeros();
    if (useStdDev)
        zelIntegrateImageu8u64V(src, srcWidth, srcHeight, srcStride, sums.behindZeros(), squares.behindZeros(), sums.stride(),
                                squares.stride());
    else zelIntegrateImageu8_v2V(src, srcWidth, srcHeight, srcStride, sums.row(0), sums.stride());
    normalizeBytes({src, srcStride}, {patchWidth, srcWidth}, {patchHeight, srcHeight}, sums, useStdDev ? &squares : nullptr,
                   {dst, dstStride}, [](f32 v) { return clampTo<s8>(s32(v + (v < 0 ? -0.5f : 0.5f))); });
    return ZELVI_SUCCESS;
}
