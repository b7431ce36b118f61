// Images with rows and columns exchanged.
#include "vision/core/pixels.h"

/// Nothing to do is a success here.
extern "C" zelStatus zelTransposeRGB888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    if (!srcWidth || !srcHeight) return ZELVI_SUCCESS;
    return zelTransposeRGB888u8C(src, srcWidth, srcHeight, srcStride, dst, dstStride);
}
