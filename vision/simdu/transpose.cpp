// No NEON, but only for Arm: there the SIMD transposition of RGB has a status of its own. Elsewhere it is the portable one.
#include "vision/core/pixels.h"

/// Nothing to do is a success here, and an error in the portable version.
extern "C" zelStatus zelTransposeRGB888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    if (!srcWidth || !srcHeight) return ZELVI_SUCCESS;
    return zelTransposeRGB888u8C(src, srcWidth, srcHeight, srcStride, dst, dstStride);
}
