// Element-wise functions that only kernels call. Strides are in bytes. The destination may be one of the sources.
#pragma once
#include "vision/core/pixels.h"

// |a - b|, at most 32767.
ZEL_API void zelAbsDiffs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, u32 reserved, s16* dst,
                            u32 dstStride);
ZEL_API void zelAbsDiffu8s16V(const u8* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                              u32 dstStride);
