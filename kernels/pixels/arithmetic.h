// Element-wise functions that only kernels call. Strides are in bytes. The destination may be one of the sources.
#pragma once
#include "vision/core/pixels.h"

// |a - b|, at most 32767.
ZEL_API void zelAbsDiffs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, u32 reserved, s16* dst,
                            u32 dstStride);
ZEL_API void zelAbsDiffu8s16V(const u8* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                              u32 dstStride);

// Add bytes, or their squares shifted to the right by 0 to 15, to a sum that stops at 32767.
ZEL_API void zelAccumulateV(const u8* src, u32 width, u32 height, u32 srcStride, s16* accum, u32 accumStride);
ZEL_API void zelAccumulateSquareV(const u8* src, u32 width, u32 height, u32 srcStride, s8 shift, s16* accum, u32 accumStride);

// a + b and a - b. Results beyond 16 bits lose their upper bits with ZELVI_CONVERT_POLICY_WRAP, else they are clamped.
namespace zel {
template <class A, class B>
using MixedSum = void(const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride,
                      zelConvertPolicy policy, s16* dst, u32 dstStride);
}
ZEL_API zel::MixedSum<u8, u8> zelAddu8u8s16V;
ZEL_API zel::MixedSum<u8, s16> zelAddu8s16V, zelSubtractu8s16s16V;
ZEL_API zel::MixedSum<s16, u8> zelAdds16u8V, zelSubtracts16u8s16V;

ZEL_API void zelMins16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                        u32 dstStride);
ZEL_API void zelMaxs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                        u32 dstStride);

// Marks the pixels above a threshold, or from a lower to an upper bound.
ZEL_API void zelThresholds16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16 threshold,
                              u8 trueValue, u8 falseValue);
ZEL_API void zelThresholdRanges16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16 lower,
                                   s16 upper, u8 trueValue, u8 falseValue);
