// Gaussian, median and bilateral filters, dilation and erosion, means over boxes.
#include "vision/core/entries/filters.h"

using namespace zel::core;

// ---- Median, dilation, erosion ---------------------------------------------------------------

FILTER(209, zelFilterDilate3x3u8, zelFilterDilate3x3u8_v2,
       DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)), GPU_IF(multiple<2>(width, height)))
FILTER(210, zelFilterErode3x3u8, zelFilterErode3x3u8_v2,
       DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
       GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))
FILTER(216, zelFilterMedian3x3u8, zelFilterMedian3x3u8_v2,
       DSP_IF(height >= 4 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
       GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))

#define MORPHOLOGY_NXN(number, name)                                                                           \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride) \
    {                                                                                                          \
        packedIfZero<u8>(width, srcStride, dstStride);                                                         \
        return CALL_ROW(number)(src, width, height, srcStride, N, dst, dstStride);                             \
    }
MORPHOLOGY_NXN(407, zelFilterDilateNxNu8)
MORPHOLOGY_NXN(408, zelFilterErodeNxNu8)

ZEL_API zelStatus zelFilterMedianMxNs16(const s16* src, u32 width, u32 height, u32 srcStride, u32 M, u32 N, s16* dst,
                                        u32 dstStride)
{
    return CALL_ROW(467)(src, width, height, srcStride, M, N, dst, dstStride);
}

// ---- Filters that take a border --------------------------------------------------------------

#define BORDERED(number, name, ...)                                                                                   \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,               \
                           zelBorderType borderType, u8 borderValue)                                                  \
    {                                                                                                                 \
        packedIfZero<u8>(width, srcStride, dstStride);                                                                \
        return CALL_ROW(number, __VA_ARGS__)(src, width, height, srcStride, dst, dstStride, borderType, borderValue); \
    }
BORDERED(471, zelBoxFilter3x3u8_v2)
BORDERED(472, zelFilterDilate3x3u8_v3, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)))
BORDERED(473, zelFilterErode3x3u8_v3, DSP_IF(height >= 3 && suitsDsp<8>(src, width, height, srcStride, dst, dstStride)))
BORDERED(474, zelFilterGaussian3x3u8_v3)
BORDERED(475, zelFilterMedian3x3u8_v3)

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

// The revisions differ in what they ask of the GPU's images.
#define GAUSSIAN(number, first, second, T, dsp, firstGpu, secondGpu)                                               \
    ZEL_API void first(const T* src, u32 width, u32 height, T* dst, s32 blurBorder)                                \
    {                                                                                                              \
        const u32 srcStride = sizeof(T) * width, dstStride = srcStride;                                            \
        return CALL_ROW(number, dsp, firstGpu)(src, width, height, srcStride, dst, dstStride, blurBorder);         \
    }                                                                                                              \
    ZEL_API void second(const T* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, s32 blurBorder) \
    {                                                                                                              \
        packedIfZero<T>(width, srcStride, dstStride);                                                              \
        return CALL_ROW(number, dsp, secondGpu)(src, width, height, srcStride, dst, dstStride, blurBorder);        \
    }
GAUSSIAN(211, zelFilterGaussian11x11u8, zelFilterGaussian11x11u8_v2, u8,
         DSP_IF(height >= 11 && suitsDsp<4>(src, width, height, srcStride, dst, dstStride)),
         GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)), GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))
GAUSSIAN(213, zelFilterGaussian5x5s16, zelFilterGaussian5x5s16_v2, s16,
         DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride) && multiple<4>(dstStride) && aligned<8>(src) &&
                aligned<4>(dst)),
         GPU_IF(aligned<16>(src, dst)), GPU_IF(aligned<16>(src, dst) && multiple<8>(srcStride, dstStride)))
GAUSSIAN(214, zelFilterGaussian5x5s32, zelFilterGaussian5x5s32_v2, s32,
         DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src, dst)),
         GPU_IF(aligned<16>(src, dst) && multiple<8>(width)),
         GPU_IF(aligned<16>(src, dst) && multiple<8>(srcStride, dstStride)))
GAUSSIAN(215, zelFilterGaussian5x5u8, zelFilterGaussian5x5u8_v2, u8,
         DSP_STRICTLY_IF(alignedRows(src, width, srcStride, dst, dstStride)), GPU_IF(multiple<4>(width) && multiple<2>(height)),
         GPU_IF(multiple<4>(width) && multiple<2>(height)))

// ---- Means over boxes ------------------------------------------------------------------------

#define BOX_FILTER(number, name, ...)                                                                                    \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)                       \
    {                                                                                                                    \
        return CALL_ROW(number, __VA_ARGS__, GPU_IF(multiple<2>(width)))(src, width, height, srcStride, dst, dstStride); \
    }
BOX_FILTER(43, zelBoxFilter11x11u8,
           DSP_IF(width >= 16 && height >= 11 && suitsDspBoxes<4>(src, width, srcStride, dst, dstStride)))
BOX_FILTER(44, zelBoxFilter3x3u8, DSP_IF(width >= 24 && height >= 3 && suitsDspBoxes<8>(src, width, srcStride, dst, dstStride)))
BOX_FILTER(45, zelBoxFilter5x5u8, DSP_IF(width >= 12 && height >= 5 && suitsDspBoxes<4>(src, width, srcStride, dst, dstStride)))

ZEL_API void zelBoxFilterNxNf32(const f32* src, u32 width, u32 height, u32 srcStride, u32 N, f32* dst, u32 dstStride)
{
    packedIfZero<f32>(width, srcStride, dstStride);
    return CALL_ROW(46, DSP_IF(area(width, height) > qcif / 4 && multiple<8>(srcStride) && aligned<8>(src)))(
        src, width, height, srcStride, N, dst, dstStride);
}

// ---- Bilateral filters: with built-in deviations, and with the caller's ----------------------

#define BILATERAL(number, name)                                                                                     \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)                  \
    {                                                                                                               \
        packedIfZero<u8>(width, srcStride, dstStride);                                                              \
        return CALL_ROW(number, DSP_IF(area(width, height) > qcif))(src, width, height, srcStride, dst, dstStride); \
    }
BILATERAL(29, zelBilateralFilter5x5u8)
BILATERAL(30, zelBilateralFilter7x7u8)
BILATERAL(31, zelBilateralFilter9x9u8)

#define BILATERAL_SIGMAS(number, name)                                                                                  \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, f32 sigmaColor, \
                           f32 sigmaSpace)                                                                              \
    {                                                                                                                   \
        packedIfZero<u8>(width, srcStride, dstStride);                                                                  \
        return CALL_ROW(number)(src, width, height, srcStride, dst, dstStride, sigmaColor, sigmaSpace);                 \
    }
BILATERAL_SIGMAS(435, zelBilateralFilter5x5u8_v2)
BILATERAL_SIGMAS(436, zelBilateralFilter7x7u8_v2)
BILATERAL_SIGMAS(437, zelBilateralFilter9x9u8_v2)
BILATERAL_SIGMAS(438, zelBilateralFilterRecursiveu8)
