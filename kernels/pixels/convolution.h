// A convolution that only kernels call.
#pragma once
#include "vision/core/rows.h"

// Divides by 2^shift and rounds down. The border has to be ZELVI_BORDER_REPLICATE, the shift 1 to 31. The destination may be
// the source.
ZEL_API zelStatus zelFilterConvolve5x5NoRoundingu8V(const s16* kernel, u32 kernelWidth, u32 kernelHeight, s8 shift,
                                                    const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                    u32 dstStride, zelBorderType border, u8 borderValue);
