// Sums, differences and products of two images, and of an image and a number.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Functions without a status --------------------------------------------------------------

// The DSP wants more than `dspPixels` pixels, in rows of at least `dspWidth`.
#define DEFINE_PLAIN_ARITHMETIC_ENTRY(row, name, T, D, dspPixels, dspWidth)                                        \
    ZEL_API void name(const T* src1, u32 width, u32 height, u32 src1Stride, const T* src2, u32 src2Stride, D* dst, \
                      u32 dstStride)                                                                               \
    {                                                                                                              \
        packedIfZero<T>(width, src1Stride, src2Stride);                                                            \
        packedIfZero<D>(width, dstStride);                                                                         \
        return CALL_ROW(row,                                                                                       \
                        DSP_IF(area(width, height) > dspPixels && width >= dspWidth &&                             \
                               multiple<8>(src1Stride, src2Stride, dstStride) && aligned<8>(src1, src2, dst)),     \
                        GPU_IF(multiple<8>(src1Stride, src2Stride, dstStride) && aligned<16>(src1, src2, dst)))(   \
            src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);                                    \
    }
DEFINE_PLAIN_ARITHMETIC_ENTRY(ZEL_API_Addf32, zelAddf32, f32, f32, qcif / 4, 4)
DEFINE_PLAIN_ARITHMETIC_ENTRY(ZEL_API_Adds16, zelAdds16, s16, s16, qcif / 2, 8)
DEFINE_PLAIN_ARITHMETIC_ENTRY(ZEL_API_Addu8u16, zelAddu8u16, u8, u16, qcif, 8)
DEFINE_PLAIN_ARITHMETIC_ENTRY(ZEL_API_ElementMultiplyf32, zelElementMultiplyf32, f32, f32, qcif / 4, 4)
DEFINE_PLAIN_ARITHMETIC_ENTRY(ZEL_API_ElementMultiplyu8u16, zelElementMultiplyu8u16, u8, u16, qcif, 16)

// ---- Functions with a status, for all sizes --------------------------------------------------

#define DEFINE_POLICY_ARITHMETIC_ENTRY(row, name, S1, S2, D)                                                      \
    ZEL_API zelStatus name(const S1* src1, u32 width, u32 height, u32 src1Stride, const S2* src2, u32 src2Stride, \
                           zelConvertPolicy policy, D* dst, u32 dstStride)                                        \
    {                                                                                                             \
        packedIfZero<S1>(width, src1Stride);                                                                      \
        packedIfZero<S2>(width, src2Stride);                                                                      \
        packedIfZero<D>(width, dstStride);                                                                        \
        return CALL_ROW(row)(src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride);          \
    }
DEFINE_POLICY_ARITHMETIC_ENTRY(ZEL_API_Addu8, zelAddu8, u8, u8, u8)
DEFINE_POLICY_ARITHMETIC_ENTRY(ZEL_API_Adds16_v2, zelAdds16_v2, s16, s16, s16)
DEFINE_POLICY_ARITHMETIC_ENTRY(ZEL_API_Addu16u8u16, zelAddu16u8u16, u16, u8, u16)
DEFINE_POLICY_ARITHMETIC_ENTRY(ZEL_API_Subtractu8, zelSubtractu8, u8, u8, u8)
DEFINE_POLICY_ARITHMETIC_ENTRY(ZEL_API_Subtracts16, zelSubtracts16, s16, s16, s16)

#define DEFINE_SCALED_PRODUCT_ENTRY(row, name, T, D)                                                                  \
    ZEL_API zelStatus name(const T* src1, u32 width, u32 height, u32 src1Stride, const T* src2, u32 src2Stride,       \
                           s8 scaleFactor, zelConvertPolicy policy, D* dst, u32 dstStride)                            \
    {                                                                                                                 \
        packedIfZero<T>(width, src1Stride, src2Stride);                                                               \
        packedIfZero<D>(width, dstStride);                                                                            \
        return CALL_ROW(row)(src1, width, height, src1Stride, src2, src2Stride, scaleFactor, policy, dst, dstStride); \
    }
DEFINE_SCALED_PRODUCT_ENTRY(ZEL_API_ElementMultiplys16, zelElementMultiplys16, s16, s16)
DEFINE_SCALED_PRODUCT_ENTRY(ZEL_API_ElementMultiplyu8s16, zelElementMultiplyu8s16, u8, s16)
DEFINE_SCALED_PRODUCT_ENTRY(ZEL_API_ElementMultiplyu8, zelElementMultiplyu8, u8, u8)

ZEL_API zelStatus zelSubtractu8s16(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                   s16* dst, u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride, src2Stride);
    packedIfZero<s16>(width, dstStride);
    return CALL_ROW(ZEL_API_Subtractu8s16)(src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

ZEL_API zelStatus zelAddWeightedu8(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                   f32 alpha, f32 beta, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride, src2Stride, dstStride);
    return CALL_ROW(ZEL_API_AddWeightedu8)(src1, width, height, src1Stride, src2, src2Stride, alpha, beta, dst, dstStride);
}

ZEL_API zelStatus zelAddSquaredu8u16(const u8* src1, u32 width, u32 height, u32 src1Stride, const u16* src2, u32 src2Stride,
                                     s8 scaleFactor, u16* dst, u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride);
    packedIfZero<u16>(width, src2Stride, dstStride);
    return CALL_ROW(ZEL_API_AddSquaredu8u16)(src1, width, height, src1Stride, src2, src2Stride, scaleFactor, dst, dstStride);
}

#define DEFINE_SCALAR_ARITHMETIC_ENTRY(row, name, T)                                                            \
    ZEL_API zelStatus name(const T* src, u32 width, u32 height, u32 srcStride, T scalar, T* dst, u32 dstStride) \
    {                                                                                                           \
        packedIfZero<T>(width, srcStride, dstStride);                                                           \
        return CALL_ROW(row)(src, width, height, srcStride, scalar, dst, dstStride);                            \
    }
DEFINE_SCALAR_ARITHMETIC_ENTRY(ZEL_API_AddScalarf32, zelAddScalarf32, f32)
DEFINE_SCALAR_ARITHMETIC_ENTRY(ZEL_API_AddScalars16, zelAddScalars16, s16)
DEFINE_SCALAR_ARITHMETIC_ENTRY(ZEL_API_MultiplyScalarf32, zelMultiplyScalarf32, f32)

ZEL_API zelStatus zelMultiplyScalars16(const s16* src, u32 width, u32 height, u32 srcStride, s8 scalar, s8 shift, s16* dst,
                                       u32 dstStride)
{
    packedIfZero<s16>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_MultiplyScalars16)(src, width, height, srcStride, scalar, shift, dst, dstStride);
}
