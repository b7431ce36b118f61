// Convolutions that only kernels call.
#pragma once
#include "vision/core/pixels.h"
#include "vision/core/rows.h"

namespace zel {

/// As zelFilterConvolveMxNu8 and zelFilterConvolveMxNu8s16, but divides by any number from 1 on.
template <class T>
zelStatus convolveAndDivide(const s16* kernel, u32 M, u32 N, u32 divisor, Plane<const u8> src, u32 width, u32 height,
                            Plane<T> dst, zelBorderType border, u8 borderValue);

} // namespace zel

// Divides by 2^shift and rounds down. The border has to be ZELVI_BORDER_REPLICATE, the shift 1 to 31. The destination may be
// the source.
ZEL_API zelStatus zelFilterConvolve5x5NoRoundingu8V(const s16* kernel, u32 kernelWidth, u32 kernelHeight, s8 shift,
                                                    const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                    u32 dstStride, zelBorderType border, u8 borderValue);
