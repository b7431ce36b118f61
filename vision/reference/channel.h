// Workers that copy one channel out of an image. One that has no such channel writes nothing. Those for formats without a plane
// for each channel are in helpers.def.
#pragma once
#include "vision/core/helpers.h"
#include "vision/core/rows.h"

using PlanarExtract = void(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride,
                           const u8* src3, u32 src3Stride, zelChannelType srcChannel, u8* dst, u32 dstStride);
ZEL_API PlanarExtract izelChannelExtractFromIYUV, izelChannelExtractFromYUV4;
