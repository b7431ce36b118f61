// Gaussian, median and bilateral filters, dilation and erosion, means over boxes.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Median, dilation, erosion ---------------------------------------------------------------

ZEL_API void zelFilterDilate3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(ZEL_API_FilterDilate3x3u8, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(multiple<2>(width, height)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterDilate3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterDilate3x3u8,
                    DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width, height)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelFilterErode3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(ZEL_API_FilterErode3x3u8, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(alignedRows(src, width, width, dst, width)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterErode3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterErode3x3u8, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelFilterMedian3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(ZEL_API_FilterMedian3x3u8, DSP_IF(height >= 4 && suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(alignedRows(src, width, width, dst, width)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterMedian3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterMedian3x3u8,
                    DSP_IF(height >= 4 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride);
}

#define DEFINE_MORPHOLOGY_ENTRY(row, name)                                                                     \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride) \
    {                                                                                                          \
        packedIfZero<u8>(width, srcStride, dstStride);                                                         \
        return CALL_ROW(row)(src, width, height, srcStride, N, dst, dstStride);                                \
    }
DEFINE_MORPHOLOGY_ENTRY(ZEL_API_FilterDilateNxNu8, zelFilterDilateNxNu8)
DEFINE_MORPHOLOGY_ENTRY(ZEL_API_FilterErodeNxNu8, zelFilterErodeNxNu8)

ZEL_API zelStatus zelFilterMedianMxNs16(const s16* src, u32 width, u32 height, u32 srcStride, u32 M, u32 N, s16* dst,
                                        u32 dstStride)
{
    return CALL_ROW(ZEL_API_FilterMedianMxNs16)(src, width, height, srcStride, M, N, dst, dstStride);
}

// ---- Filters that take a border --------------------------------------------------------------

ZEL_API zelStatus zelBoxFilter3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                       zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_BoxFilter3x3u8_v2)(src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterDilate3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                          zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterDilate3x3u8_v3,
                    DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)))(
        src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterErode3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                         zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterErode3x3u8_v3,
                    DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)))(
        src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterGaussian3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                            zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterGaussian3x3u8_v3)(src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterMedian3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                          zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterMedian3x3u8_v3)(src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

// ---- Gaussian filters ------------------------------------------------------------------------

ZEL_API void zelFilterGaussian3x3u8(const u8* src, u32 width, u32 height, u8* dst, s32 blurBorder)
{
    REFUSE_UNLESS(width >= 7);
    return CALL_ROW(ZEL_API_FilterGaussian3x3u8, DSP_STRICTLY_IF(multiple<4>(width) && aligned<4>(src, dst)),
                    GPU_IF(multiple<2>(width, height)))(src, width, height, width, dst, width, blurBorder);
}

ZEL_API void zelFilterGaussian3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                       s32 blurBorder)
{
    REFUSE_UNLESS(width >= 7);
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(
        ZEL_API_FilterGaussian3x3u8,
        DSP_IF(area(width, height) > qcif && height >= 3 && multiple<4>(srcStride, dstStride) && aligned<4>(src, dst)),
        GPU_IF(multiple<2>(width, height)))(src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian11x11u8(const u8* src, u32 width, u32 height, u8* dst, s32 blurBorder)
{
    const u32 srcStride = width, dstStride = width;
    return CALL_ROW(
        ZEL_API_FilterGaussian11x11u8, DSP_IF(height >= 11 && suitsDsp<4>(src, width, height, srcStride, dst, dstStride)),
        GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian11x11u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                         s32 blurBorder)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(
        ZEL_API_FilterGaussian11x11u8, DSP_IF(height >= 11 && suitsDsp<4>(src, width, height, srcStride, dst, dstStride)),
        GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5s16(const s16* src, u32 width, u32 height, s16* dst, s32 blurBorder)
{
    const u32 srcStride = sizeof(s16) * width, dstStride = srcStride;
    return CALL_ROW(ZEL_API_FilterGaussian5x5s16,
                    DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride) && multiple<4>(dstStride) &&
                           aligned<8>(src) && aligned<4>(dst)),
                    GPU_IF(aligned<16>(src, dst)))(src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5s16_v2(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride,
                                        s32 blurBorder)
{
    packedIfZero<s16>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterGaussian5x5s16,
                    DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride) && multiple<4>(dstStride) &&
                           aligned<8>(src) && aligned<4>(dst)),
                    GPU_IF(aligned<16>(src, dst) && multiple<8>(srcStride, dstStride)))(src, width, height, srcStride, dst,
                                                                                        dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5s32(const s32* src, u32 width, u32 height, s32* dst, s32 blurBorder)
{
    const u32 srcStride = sizeof(s32) * width, dstStride = srcStride;
    return CALL_ROW(ZEL_API_FilterGaussian5x5s32, GPU_IF(aligned<16>(src, dst) && multiple<8>(width)))(
        src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5s32_v2(const s32* src, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride,
                                        s32 blurBorder)
{
    packedIfZero<s32>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterGaussian5x5s32, GPU_IF(aligned<16>(src, dst) && multiple<8>(srcStride, dstStride)))(
        src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5u8(const u8* src, u32 width, u32 height, u8* dst, s32 blurBorder)
{
    const u32 srcStride = width, dstStride = width;
    return CALL_ROW(ZEL_API_FilterGaussian5x5u8, DSP_STRICTLY_IF(alignedRows(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<4>(width) && multiple<2>(height)))(src, width, height, srcStride, dst, dstStride,
                                                                       blurBorder);
}

ZEL_API void zelFilterGaussian5x5u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                       s32 blurBorder)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterGaussian5x5u8, DSP_STRICTLY_IF(alignedRows(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<4>(width) && multiple<2>(height)))(src, width, height, srcStride, dst, dstStride,
                                                                       blurBorder);
}

// ---- Means over boxes ------------------------------------------------------------------------

ZEL_API void zelBoxFilter11x11u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_BoxFilter11x11u8,
                    DSP_IF(width >= 16 && height >= 11 && suitsDspBoxes<4>(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter3x3u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_BoxFilter3x3u8,
                    DSP_IF(width >= 24 && height >= 3 && suitsDspBoxes<8>(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter5x5u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_BoxFilter5x5u8,
                    DSP_IF(width >= 12 && height >= 5 && suitsDspBoxes<4>(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilterNxNf32(const f32* src, u32 width, u32 height, u32 srcStride, u32 N, f32* dst, u32 dstStride)
{
    packedIfZero<f32>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_BoxFilterNxNf32, DSP_IF(area(width, height) > qcif / 4 && multiple<8>(srcStride) &&
                                                    aligned<8>(src)))(src, width, height, srcStride, N, dst, dstStride);
}

// ---- Bilateral filters: with built-in deviations, and with the caller's ----------------------

#define DEFINE_BILATERAL_ENTRY(row, name)                                                                        \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)               \
    {                                                                                                            \
        packedIfZero<u8>(width, srcStride, dstStride);                                                           \
        return CALL_ROW(row, DSP_IF(area(width, height) > qcif))(src, width, height, srcStride, dst, dstStride); \
    }
DEFINE_BILATERAL_ENTRY(ZEL_API_BilateralFilter5x5u8, zelBilateralFilter5x5u8)
DEFINE_BILATERAL_ENTRY(ZEL_API_BilateralFilter7x7u8, zelBilateralFilter7x7u8)
DEFINE_BILATERAL_ENTRY(ZEL_API_BilateralFilter9x9u8, zelBilateralFilter9x9u8)

#define DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(row, name)                                                                   \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, f32 sigmaColor, \
                           f32 sigmaSpace)                                                                              \
    {                                                                                                                   \
        packedIfZero<u8>(width, srcStride, dstStride);                                                                  \
        return CALL_ROW(row)(src, width, height, srcStride, dst, dstStride, sigmaColor, sigmaSpace);                    \
    }
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(ZEL_API_BilateralFilter5x5u8_v2, zelBilateralFilter5x5u8_v2)
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(ZEL_API_BilateralFilter7x7u8_v2, zelBilateralFilter7x7u8_v2)
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(ZEL_API_BilateralFilter9x9u8_v2, zelBilateralFilter9x9u8_v2)
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(ZEL_API_BilateralFilterRecursiveu8, zelBilateralFilterRecursiveu8)
