// Gaussian, median and bilateral filters, dilation and erosion, means over boxes.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Median, dilation, erosion ---------------------------------------------------------------

ZEL_API void zelFilterDilate3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(209, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(multiple<2>(width, height)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterDilate3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(209, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width, height)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelFilterErode3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(210, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(alignedRows(src, width, width, dst, width)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterErode3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(210, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelFilterMedian3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(216, DSP_IF(height >= 4 && suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(alignedRows(src, width, width, dst, width)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterMedian3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(216, DSP_IF(height >= 4 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride);
}

#define DEFINE_MORPHOLOGY_ENTRY(number, name)                                                                  \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride) \
    {                                                                                                          \
        packedIfZero<u8>(width, srcStride, dstStride);                                                         \
        return CALL_ROW(number)(src, width, height, srcStride, N, dst, dstStride);                             \
    }
DEFINE_MORPHOLOGY_ENTRY(407, zelFilterDilateNxNu8)
DEFINE_MORPHOLOGY_ENTRY(408, zelFilterErodeNxNu8)

ZEL_API zelStatus zelFilterMedianMxNs16(const s16* src, u32 width, u32 height, u32 srcStride, u32 M, u32 N, s16* dst,
                                        u32 dstStride)
{
    return CALL_ROW(467)(src, width, height, srcStride, M, N, dst, dstStride);
}

// ---- Filters that take a border --------------------------------------------------------------

ZEL_API zelStatus zelBoxFilter3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                       zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(471)(src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterDilate3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                          zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(472, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)))(
        src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterErode3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                         zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(473, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)))(
        src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterGaussian3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                            zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(474)(src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

ZEL_API zelStatus zelFilterMedian3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                          zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(475)(src, width, height, srcStride, dst, dstStride, borderType, borderValue);
}

// ---- Gaussian filters ------------------------------------------------------------------------

ZEL_API void zelFilterGaussian3x3u8(const u8* src, u32 width, u32 height, u8* dst, s32 blurBorder)
{
    REFUSE_UNLESS(width >= 7);
    return CALL_ROW(212, DSP_STRICTLY_IF(multiple<4>(width) && aligned<4>(src, dst)),
                    GPU_IF(multiple<2>(width, height)))(src, width, height, width, dst, width, blurBorder);
}

ZEL_API void zelFilterGaussian3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                       s32 blurBorder)
{
    REFUSE_UNLESS(width >= 7);
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(
        212, DSP_IF(area(width, height) > qcif && height >= 3 && multiple<4>(srcStride, dstStride) && aligned<4>(src, dst)),
        GPU_IF(multiple<2>(width, height)))(src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian11x11u8(const u8* src, u32 width, u32 height, u8* dst, s32 blurBorder)
{
    const u32 srcStride = width, dstStride = width;
    return CALL_ROW(211, DSP_IF(height >= 11 && suitsDsp<4>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride,
                                                                                blurBorder);
}

ZEL_API void zelFilterGaussian11x11u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                         s32 blurBorder)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(211, DSP_IF(height >= 11 && suitsDsp<4>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride,
                                                                                blurBorder);
}

ZEL_API void zelFilterGaussian5x5s16(const s16* src, u32 width, u32 height, s16* dst, s32 blurBorder)
{
    const u32 srcStride = sizeof(s16) * width, dstStride = srcStride;
    return CALL_ROW(213,
                    DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride) && multiple<4>(dstStride) &&
                           aligned<8>(src) && aligned<4>(dst)),
                    GPU_IF(aligned<16>(src, dst)))(src, width, height, srcStride, dst, dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5s16_v2(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride,
                                        s32 blurBorder)
{
    packedIfZero<s16>(width, srcStride, dstStride);
    return CALL_ROW(213,
                    DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride) && multiple<4>(dstStride) &&
                           aligned<8>(src) && aligned<4>(dst)),
                    GPU_IF(aligned<16>(src, dst) && multiple<8>(srcStride, dstStride)))(src, width, height, srcStride, dst,
                                                                                        dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5s32(const s32* src, u32 width, u32 height, s32* dst, s32 blurBorder)
{
    const u32 srcStride = sizeof(s32) * width, dstStride = srcStride;
    return CALL_ROW(214, DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(aligned<16>(src, dst) && multiple<8>(width)))(src, width, height, srcStride, dst, dstStride,
                                                                         blurBorder);
}

ZEL_API void zelFilterGaussian5x5s32_v2(const s32* src, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride,
                                        s32 blurBorder)
{
    packedIfZero<s32>(width, srcStride, dstStride);
    return CALL_ROW(214, DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(aligned<16>(src, dst) && multiple<8>(srcStride, dstStride)))(src, width, height, srcStride, dst,
                                                                                        dstStride, blurBorder);
}

ZEL_API void zelFilterGaussian5x5u8(const u8* src, u32 width, u32 height, u8* dst, s32 blurBorder)
{
    const u32 srcStride = width, dstStride = width;
    return CALL_ROW(215, DSP_STRICTLY_IF(alignedRows(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<4>(width) && multiple<2>(height)))(src, width, height, srcStride, dst, dstStride,
                                                                       blurBorder);
}

ZEL_API void zelFilterGaussian5x5u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                       s32 blurBorder)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(215, DSP_STRICTLY_IF(alignedRows(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<4>(width) && multiple<2>(height)))(src, width, height, srcStride, dst, dstStride,
                                                                       blurBorder);
}

// ---- Means over boxes ------------------------------------------------------------------------

ZEL_API void zelBoxFilter11x11u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(43, DSP_IF(width >= 16 && height >= 11 && suitsDspBoxes<4>(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter3x3u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(44, DSP_IF(width >= 24 && height >= 3 && suitsDspBoxes<8>(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter5x5u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(45, DSP_IF(width >= 12 && height >= 5 && suitsDspBoxes<4>(src, width, srcStride, dst, dstStride)),
                    GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilterNxNf32(const f32* src, u32 width, u32 height, u32 srcStride, u32 N, f32* dst, u32 dstStride)
{
    packedIfZero<f32>(width, srcStride, dstStride);
    return CALL_ROW(46, DSP_IF(area(width, height) > qcif / 4 && multiple<8>(srcStride) && aligned<8>(src)))(
        src, width, height, srcStride, N, dst, dstStride);
}

// ---- Bilateral filters: with built-in deviations, and with the caller's ----------------------

#define DEFINE_BILATERAL_ENTRY(number, name)                                                                        \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)                  \
    {                                                                                                               \
        packedIfZero<u8>(width, srcStride, dstStride);                                                              \
        return CALL_ROW(number, DSP_IF(area(width, height) > qcif))(src, width, height, srcStride, dst, dstStride); \
    }
DEFINE_BILATERAL_ENTRY(29, zelBilateralFilter5x5u8)
DEFINE_BILATERAL_ENTRY(30, zelBilateralFilter7x7u8)
DEFINE_BILATERAL_ENTRY(31, zelBilateralFilter9x9u8)

#define DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(number, name)                                                                \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, f32 sigmaColor, \
                           f32 sigmaSpace)                                                                              \
    {                                                                                                                   \
        packedIfZero<u8>(width, srcStride, dstStride);                                                                  \
        return CALL_ROW(number)(src, width, height, srcStride, dst, dstStride, sigmaColor, sigmaSpace);                 \
    }
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(435, zelBilateralFilter5x5u8_v2)
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(436, zelBilateralFilter7x7u8_v2)
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(437, zelBilateralFilter9x9u8_v2)
DEFINE_BILATERAL_WITH_SIGMAS_ENTRY(438, zelBilateralFilterRecursiveu8)
