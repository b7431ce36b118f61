// The steps of convolutions by Fourier transforms, for programs that build their own.
#pragma once
#include "vision/core/rows.h"

/// Copies an image, or a kernel with N rows of M weights, into a plane for a transform. With W = srcWidth + M / 2, or
/// srcWidth + M - 1 for a replicated border, it has powerof2(max(W, M)) columns, but at least 4. So it is with rows.
ZEL_API void PadImageConvu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 M, u32 N,
                            zelBorderType borderType, u8 borderValue);
ZEL_API void PadKernelConvs16(const s16* kernel, u32 srcWidth, u32 srcHeight, s16* dst, u32 M, u32 N, zelBorderType borderType);

/// out = scale * a * b for complex numbers, each in two floats.
ZEL_API void MultiplyComplex(const f32* a, const f32* b, u32 width, u32 height, f32* out, f32 scale);
/// A power of two that holds n samples. From 4 on that is the next one; 2 and 3 get 8. The logarithm is that of the largest one
/// up to n, or of 4. True if n is such a power itself.
ZEL_API bool powerof2(s32 n, u32* logarithm, u32* size);

// How many of the first bits of a 16-bit number are 0, or equal to the first one.
ZEL_API u32 CL0(u32 value);
ZEL_API u32 CLb(u32 value);
