// Correlation and convolution.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Correlation with a small kernel ---------------------------------------------------------

ZEL_API void zelFilterCorr3x3s8(const s8* kernel, const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(ZEL_API_FilterCorr3x3s8,
                    DSP_IF(area(width, height) > qcif && width >= 4 && multiple<4>(width) && aligned<4>(src)),
                    GPU_IF(multiple<2>(width, height) && aligned<16>(src, dst)))(kernel, src, width, height, width, dst, width);
}

ZEL_API void zelFilterCorr3x3s8_v2(const s8* kernel, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst,
                                   u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(
        ZEL_API_FilterCorr3x3s8,
        DSP_IF(area(width, height) > qcif && width >= 4 && multiple<2>(width) && multiple<4>(srcStride) && aligned<4>(src)),
        GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(kernel, src, width, height, srcStride, dst, dstStride);
}

ZEL_API zelStatus zelFilterCorrNxNu8f32(const f32* kernel, u32 N, const u8* src, u32 width, u32 height, u32 srcStride, f32* dst,
                                        u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<f32>(width, dstStride);
    return CALL_ROW(ZEL_API_FilterCorrNxNu8f32)(kernel, N, src, width, height, srcStride, dst, dstStride);
}

#define DEFINE_CORRELATION_ENTRY(row, name, D)                                                                             \
    ZEL_API zelStatus name(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height, u32 srcStride, D* dst, \
                           u32 dstStride)                                                                                  \
    {                                                                                                                      \
        packedIfZero<u8>(width, srcStride);                                                                                \
        packedIfZero<D>(width, dstStride);                                                                                 \
        return CALL_ROW(row)(kernel, N, shift, src, width, height, srcStride, dst, dstStride);                             \
    }
DEFINE_CORRELATION_ENTRY(ZEL_API_FilterCorrNxNu8s16, zelFilterCorrNxNu8s16, s16)
DEFINE_CORRELATION_ENTRY(ZEL_API_FilterCorrNxNu8, zelFilterCorrNxNu8, u8)

// ---- Separable kernels -----------------------------------------------------------------------

// The revisions differ in what they ask of the GPU's images.
#define DEFINE_SEPARABLE_CORRELATION_ENTRIES(row, name, name_v2, size)                                                         \
    ZEL_API void name(const s16* kernel, const s16* src, u32 width, u32 height, s16* tmp, s16* dst)                            \
    {                                                                                                                          \
        REFUSE_UNLESS(width >= 8);                                                                                             \
        return CALL_ROW(row, DSP_IF(area(width, height) > qcif / 2 && width >= size && height >= size && multiple<4>(width)),  \
                        GPU_IF(multiple<8>(width) && aligned<16>(kernel, src, tmp, dst)))(                                     \
            kernel, src, width, height, sizeof(s16) * width, tmp, dst, sizeof(s16) * width);                                   \
    }                                                                                                                          \
    ZEL_API void name_v2(const s16* kernel, const s16* src, u32 width, u32 height, u32 srcStride, s16* tmp, s16* dst,          \
                         u32 dstStride)                                                                                        \
    {                                                                                                                          \
        REFUSE_UNLESS(width >= 8);                                                                                             \
        packedIfZero<s16>(width, srcStride, dstStride);                                                                        \
        return CALL_ROW(row,                                                                                                   \
                        DSP_IF(area(width, height) > qcif / 2 && width >= size && height >= size && multiple<8>(srcStride)),   \
                        GPU_IF(multiple<8>(srcStride) && aligned<16>(kernel, src, tmp, dst)))(kernel, src, width, height,      \
                                                                                              srcStride, tmp, dst, dstStride); \
    }
DEFINE_SEPARABLE_CORRELATION_ENTRIES(ZEL_API_FilterCorrSep11x11s16, zelFilterCorrSep11x11s16, zelFilterCorrSep11x11s16_v2, 11)
DEFINE_SEPARABLE_CORRELATION_ENTRIES(ZEL_API_FilterCorrSep13x13s16, zelFilterCorrSep13x13s16, zelFilterCorrSep13x13s16_v2, 13)
DEFINE_SEPARABLE_CORRELATION_ENTRIES(ZEL_API_FilterCorrSep15x15s16, zelFilterCorrSep15x15s16, zelFilterCorrSep15x15s16_v2, 15)
DEFINE_SEPARABLE_CORRELATION_ENTRIES(ZEL_API_FilterCorrSep17x17s16, zelFilterCorrSep17x17s16, zelFilterCorrSep17x17s16_v2, 17)
DEFINE_SEPARABLE_CORRELATION_ENTRIES(ZEL_API_FilterCorrSep9x9s16, zelFilterCorrSep9x9s16, zelFilterCorrSep9x9s16_v2, 9)

ZEL_API void zelFilterCorrSepNxNs16(const s16* kernel, u32 N, const s16* src, u32 width, u32 height, u32 srcStride, s16* tmp,
                                    s16* dst, u32 dstStride)
{
    REFUSE_UNLESS(width >= 8);
    packedIfZero<s16>(width, srcStride, dstStride);
    return CALL_ROW(
        ZEL_API_FilterCorrSepNxNs16,
        DSP_IF(area(width, height) > qcif / 2 && N >= 7 && N % 2 && N <= width && N <= height && multiple<8>(srcStride)),
        GPU_IF(aligned<16>(kernel, src, tmp, dst)))(kernel, N, src, width, height, srcStride, tmp, dst, dstStride);
}

ZEL_API zelStatus zelFilterCorrSepMxNu8(const s8* kernelX, u32 knlSizeX, const s8* kernelY, u32 knlSizeY, s8 shift,
                                        const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterCorrSepMxNu8)(kernelX, knlSizeX, kernelY, knlSizeY, shift, src, width, height, srcStride, dst,
                                                dstStride);
}

// ---- Convolution -----------------------------------------------------------------------------

#define DEFINE_CONVOLUTION_ENTRY(row, name, D)                                                                             \
    ZEL_API zelStatus name(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height, u32 srcStride, \
                           D* dst, u32 dstStride, zelBorderType borderType, u8 borderValue)                                \
    {                                                                                                                      \
        packedIfZero<u8>(width, srcStride);                                                                                \
        packedIfZero<D>(width, dstStride);                                                                                 \
        return CALL_ROW(row)(kernel, M, N, shift, src, width, height, srcStride, dst, dstStride, borderType, borderValue); \
    }
DEFINE_CONVOLUTION_ENTRY(ZEL_API_FilterConvolveMxNu8s16, zelFilterConvolveMxNu8s16, s16)
DEFINE_CONVOLUTION_ENTRY(ZEL_API_FilterConvolveMxNu8, zelFilterConvolveMxNu8, u8)

ZEL_API void zelConvValids16(const s16* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const s16* src2, u32 src2Width,
                             u32 src2Height, u32 src2Stride, s32* dst, u32 dstStride)
{
    packedIfZero<s16>(src1Width, src1Stride);
    packedIfZero<s16>(src2Width, src2Stride);
    packedIfZero<s32>(src1Width - src2Width + 1, dstStride);
    return CALL_ROW(ZEL_API_ConvValids16,
                    DSP_IF(area(src1Width, src1Height) > qcif / 2 || area(src2Width, src2Height) > qcif / 2))(
        src1, src1Width, src1Height, src1Stride, src2, src2Width, src2Height, src2Stride, dst, dstStride);
}
