// Scaling of images.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- By a fixed factor -----------------------------------------------------------------------

// The DSP wants results that begin at multiples of `dspAlignment`.
#define DEFINE_FIXED_SCALE_DOWN_ENTRIES(row, name, name_v2, factor, dspAlignment)                                              \
    ZEL_API s32 name(const u8* src, u32 width, u32 height, u8* dst)                                                            \
    {                                                                                                                          \
        return CALL_ROW(row, DSP_IF(area(width, height) > qcif && multiple<8>(width) && aligned<dspAlignment>(src, dst)),      \
                        GPU_IF(aligned<16>(src, dst)))(src, width, height, width, dst, width / factor);                        \
    }                                                                                                                          \
    ZEL_API s32 name_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)                           \
    {                                                                                                                          \
        packedIfZero<u8>(width, srcStride);                                                                                    \
        packedIfZero<u8>(width / factor, dstStride);                                                                           \
        return CALL_ROW(row,                                                                                                   \
                        DSP_IF(area(width, height) > qcif && multiple<8>(srcStride) && multiple<dspAlignment>(dstStride) &&    \
                               aligned<dspAlignment>(src, dst)),                                                               \
                        GPU_IF(srcStride >= width && dstStride >= width / factor &&                                            \
                               multiple<8>(width, srcStride, dstStride) && aligned<16>(src, dst)))(src, width, height,         \
                                                                                                   srcStride, dst, dstStride); \
    }
DEFINE_FIXED_SCALE_DOWN_ENTRIES(ZEL_API_ScaleDownBy2u8, zelScaleDownBy2u8, zelScaleDownBy2u8_v2, 2, 4)
DEFINE_FIXED_SCALE_DOWN_ENTRIES(ZEL_API_ScaleDownBy4u8, zelScaleDownBy4u8, zelScaleDownBy4u8_v2, 4, 8)

ZEL_API s32 zelScaleDown3To2u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(
        ZEL_API_ScaleDown3To2u8,
        DSP_IF(area(srcStride, height) > qcif && multiple<8>(srcStride) && multiple<2>(dstStride) && aligned<8>(src, dst)),
        GPU_IF(aligned<16>(src, dst)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelScaleDownBy2Gaussian5x5u8(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    REFUSE_UNLESS(multiple<2>(srcWidth, srcHeight));
    return CALL_ROW(ZEL_API_ScaleDownBy2Gaussian5x5u8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && srcHeight >= 5 && multiple<4>(srcWidth) && aligned<4>(src)),
                    GPU_IF(aligned<16>(src, dst)))(src, srcWidth, srcHeight, dst);
}

ZEL_API void zelScaleDownBy2Gaussian5x5u8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(srcWidth / 2 + srcWidth % 2, dstStride);
    return CALL_ROW(
        ZEL_API_ScaleDownBy2Gaussian5x5u8_v2,
        DSP_IF(area(srcWidth, srcHeight) > qcif && srcHeight >= 5 && multiple<4>(srcWidth, srcStride) && aligned<4>(src)),
        GPU_IF(srcStride >= srcWidth && dstStride >= srcWidth / 2 && multiple<8>(srcStride, dstStride) &&
               multiple<2>(srcHeight) && aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride, dst, dstStride);
}

ZEL_API zelStatus zelScaleDownBy2Gaussian3x3u8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                               u32 dstStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(srcWidth / 2 + srcWidth % 2, dstStride);
    return CALL_ROW(ZEL_API_ScaleDownBy2Gaussian3x3u8)(src, srcWidth, srcHeight, srcStride, dst, dstStride);
}

ZEL_API void zelScaleUpBy2Gaussian5x5u8(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    return CALL_ROW(ZEL_API_ScaleUpBy2Gaussian5x5u8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcWidth) && aligned<4>(src) && aligned<8>(dst)),
                    GPU_IF(multiple<2>(srcWidth)))(src, srcWidth, srcHeight, srcWidth, dst, 2 * srcWidth);
}

ZEL_API void zelScaleUpBy2Gaussian5x5u8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(2 * srcWidth, dstStride);
    return CALL_ROW(ZEL_API_ScaleUpBy2Gaussian5x5u8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<4>(srcStride) && multiple<8>(srcWidth, dstStride) &&
                           aligned<4>(src) && aligned<8>(dst)),
                    GPU_IF(multiple<2>(srcWidth)))(src, srcWidth, srcHeight, srcStride, dst, dstStride);
}

// ---- To a given size -------------------------------------------------------------------------

ZEL_API s32 zelScaleDownNNu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                             u32 dstStride)
{
    return CALL_ROW(ZEL_API_ScaleDownNNu8, DSP_IF(area(srcStride, srcHeight) > qcif),
                    GPU_IF(aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride);
}

// These two need sizes that are whole parts of the old ones.
ZEL_API void zelScaleDownu8(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight)
{
    REFUSE_UNLESS(divides(dstWidth, srcWidth) && divides(dstHeight, srcHeight));
    return CALL_ROW(ZEL_API_ScaleDownu8, DSP_IF(area(srcWidth, srcHeight) > qcif && aligned<8>(src, dst)),
                    GPU_IF(multiple<8>(srcWidth) && aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcWidth, dst, dstWidth,
                                                                            dstHeight, dstWidth);
}

ZEL_API void zelScaleDownu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                               u32 dstStride)
{
    REFUSE_UNLESS(divides(dstWidth, srcWidth) && divides(dstHeight, srcHeight));
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_ScaleDownu8,
                    DSP_IF(area(srcStride, srcHeight) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(srcStride >= srcWidth && dstStride >= dstWidth && multiple<8>(srcWidth, srcStride, dstStride) &&
                           aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride);
}

ZEL_API void zelScaleDownBLu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                              u32 dstStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_ScaleDownBLu8, DSP_IF(area(srcWidth, srcHeight) > qcif && area(dstWidth, dstHeight) > qcif),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride,
                                                                                        dst, dstWidth, dstHeight, dstStride);
}

ZEL_API void zelScaleDownMNInterleaveu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                        u32 dstHeight, u32 dstStride)
{
    return CALL_ROW(ZEL_API_ScaleDownMNInterleaveu8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst) &&
                           srcWidth <= area(20, dstWidth) && srcHeight <= area(20, dstHeight)),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride,
                                                                                        dst, dstWidth, dstHeight, dstStride);
}

ZEL_API void zelScaleDownMNu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                              u32 dstStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_ScaleDownMNu8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride,
                                                                                        dst, dstWidth, dstHeight, dstStride);
}

ZEL_API void zelScaleUpPolyInterleaveu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                        u32 dstHeight, u32 dstStride)
{
    return CALL_ROW(ZEL_API_ScaleUpPolyInterleaveu8, GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(
        src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride);
}

ZEL_API void zelScaleUpPolyu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                              u32 dstStride)
{
    return CALL_ROW(ZEL_API_ScaleUpPolyu8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst) &&
                           multiple<8>(srcWidth, dstWidth) && srcWidth <= dstWidth && dstWidth <= area(254, srcWidth) &&
                           srcHeight <= dstHeight),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(src, srcWidth, srcHeight, srcStride,
                                                                                        dst, dstWidth, dstHeight, dstStride);
}

ZEL_API zelStatus zelScaleu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                             u32 dstStride, zelInterpolationType interpolation)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_Scaleu8)(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation);
}

ZEL_API zelStatus zelScaleu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                                u32 dstStride, zelInterpolationType interpolation, zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_Scaleu8_v2)(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation,
                                        borderType, borderValue);
}

// ---- Twice the pixels ------------------------------------------------------------------------

// A column of the source takes `srcBytes` bytes of a row there, and becomes `dstBytes` bytes of a row in the destination.
#define DEFINE_UPSAMPLING_ENTRY(row, name, srcBytes, dstBytes)                                           \
    ZEL_API void name(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride) \
    {                                                                                                    \
        packedIfZero<u8>(srcBytes * srcWidth, srcStride);                                                \
        packedIfZero<u8>(dstBytes * srcWidth, dstStride);                                                \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))( \
            src, srcWidth, srcHeight, srcStride, dst, dstStride);                                        \
    }
DEFINE_UPSAMPLING_ENTRY(ZEL_API_Upsample2DInterleavedu8, zelUpsample2DInterleavedu8, 2, 4)
DEFINE_UPSAMPLING_ENTRY(ZEL_API_Upsample2Du8, zelUpsample2Du8, 1, 2)
DEFINE_UPSAMPLING_ENTRY(ZEL_API_UpsampleHorizontalInterleavedu8, zelUpsampleHorizontalInterleavedu8, 2, 4)
DEFINE_UPSAMPLING_ENTRY(ZEL_API_UpsampleHorizontalu8, zelUpsampleHorizontalu8, 1, 2)
DEFINE_UPSAMPLING_ENTRY(ZEL_API_UpsampleVerticalInterleavedu8, zelUpsampleVerticalInterleavedu8, 2, 2)
DEFINE_UPSAMPLING_ENTRY(ZEL_API_UpsampleVerticalu8, zelUpsampleVerticalu8, 1, 1)
