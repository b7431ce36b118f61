// Averages, histograms and extremes of images.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// The DSP wants more than `dspPixels` pixels, in rows of at least `dspWidth`.
#define DEFINE_AVERAGE_ENTRY(row, name, T, dspPixels, dspWidth)                                                               \
    ZEL_API void name(const T* src, u32 width, u32 height, u32 srcStride, f32* avgValue)                                      \
    {                                                                                                                         \
        packedIfZero<T>(width, srcStride);                                                                                    \
        return CALL_ROW(                                                                                                      \
            row,                                                                                                              \
            DSP_IF(area(width, height) > dspPixels && multiple<8>(width, srcStride) && width >= dspWidth && aligned<8>(src)), \
            GPU_IF(aligned<16>(src) && multiple<8>(srcStride) && srcStride >= sizeof(T) * width))(src, width, height,         \
                                                                                                  srcStride, avgValue);       \
    }
DEFINE_AVERAGE_ENTRY(ZEL_API_Averages32, zelAverages32, s32, qcif / 4, 8)
DEFINE_AVERAGE_ENTRY(ZEL_API_Averageu8, zelAverageu8, u8, qcif, 16)

// ---- A rectangle in an image -----------------------------------------------------------------

ZEL_API void zelImageIntensityStats(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin, u32 recWidth, u32 recHeight, f32* mean,
                                    f32* variance)
{
    REFUSE_UNLESS(area(recWidth, recHeight) >= 2);
    return CALL_ROW(ZEL_API_ImageIntensityStats, DSP_IF(area(recWidth, recHeight) > qcif && multiple<8>(srcWidth)),
                    GPU_IF(multiple<8>(srcWidth) && aligned<16>(src)))(src, srcWidth, xBegin, yBegin, recWidth, recHeight, mean,
                                                                       variance);
}

ZEL_API zelStatus zelImageIntensityStats_v2(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin, u32 recWidth, u32 recHeight,
                                            f32* mean, f32* variance, zelVarianceEstimator varianceEstimator)
{
    return CALL_ROW(ZEL_API_ImageIntensityStats_v2, DSP_IF(area(recWidth, recHeight) > qcif && multiple<8>(srcWidth)),
                    GPU_IF(multiple<8>(srcWidth) && aligned<16>(src)))(src, srcWidth, xBegin, yBegin, recWidth, recHeight, mean,
                                                                       variance, varianceEstimator);
}

ZEL_API void zelImageIntensityHistogram(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin, u32 recWidth, u32 recHeight,
                                        s32* histogram)
{
    return CALL_ROW(ZEL_API_ImageIntensityHistogram,
                    DSP_IF(area(srcWidth, recHeight) > qcif && multiple<8>(srcWidth) && recWidth >= 24 && aligned<8>(src) &&
                           aligned<16>(histogram)),
                    GPU_IF(multiple<8>(srcWidth) && aligned<16>(src, histogram)))(src, srcWidth, xBegin, yBegin, recWidth,
                                                                                  recHeight, histogram);
}

// ---- Histograms of a whole image -------------------------------------------------------------

ZEL_API void zelImageHistogramEqualizeu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_ImageHistogramEqualizeu8,
                    DSP_IF(area(width, height) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(src, width, height, srcStride, dst,
                                                                                        dstStride);
}

ZEL_API void zelImageSpatialHistogramu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 numPattern, u32 gridX,
                                        u32 gridY, f32* histogram)
{
    packedIfZero<u8>(width, srcStride);
    return CALL_ROW(ZEL_API_ImageSpatialHistogramu8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src)))(src, width, height, srcStride, numPattern, gridX, gridY,
                                                                        histogram);
}

ZEL_API zelStatus zelImageSpatialHistogramu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u32 numPattern, u32 gridX,
                                                u32 gridY, f32* histogram, f32 normalizeFactor)
{
    packedIfZero<u8>(width, srcStride);
    return CALL_ROW(ZEL_API_ImageSpatialHistogramu8_v2)(src, width, height, srcStride, numPattern, gridX, gridY, histogram,
                                                        normalizeFactor);
}

// ---- Extremes, the first place of each and all places ----------------------------------------

#define DEFINE_MIN_MAX_ENTRIES(row, name, number_v2, name_v2, T)                                                         \
    ZEL_API zelStatus name(const T* src, u32 width, u32 height, u32 srcStride, T* minVal, T* maxVal, u32* minLocX,       \
                           u32* minLocY, u32* maxLocX, u32* maxLocY)                                                     \
    {                                                                                                                    \
        packedIfZero<T>(width, srcStride);                                                                               \
        return CALL_ROW(row, DSP_STRICTLY_IF(startsWithNumber(src, width, height)))(                                     \
            src, width, height, srcStride, minVal, maxVal, minLocX, minLocY, maxLocX, maxLocY);                          \
    }                                                                                                                    \
    ZEL_API zelStatus name_v2(const T* src, u32 width, u32 height, u32 srcStride, T* minVal, T* maxVal, u32* minLocX,    \
                              u32* minLocY, u32* maxLocX, u32* maxLocY, u32* numMinLoc, u32* numMaxLoc, u32 nMinLocSize, \
                              u32 nMaxLocSize)                                                                           \
    {                                                                                                                    \
        packedIfZero<T>(width, srcStride);                                                                               \
        return CALL_ROW(number_v2, DSP_STRICTLY_IF(startsWithNumber(src, width, height)))(                               \
            src, width, height, srcStride, minVal, maxVal, minLocX, minLocY, maxLocX, maxLocY, numMinLoc, numMaxLoc,     \
            nMinLocSize, nMaxLocSize);                                                                                   \
    }
DEFINE_MIN_MAX_ENTRIES(ZEL_API_MinMaxLocf32, zelMinMaxLocf32, 489, zelMinMaxLocf32_v2, f32)
DEFINE_MIN_MAX_ENTRIES(ZEL_API_MinMaxLocs16, zelMinMaxLocs16, 490, zelMinMaxLocs16_v2, s16)
DEFINE_MIN_MAX_ENTRIES(ZEL_API_MinMaxLocs32, zelMinMaxLocs32, 491, zelMinMaxLocs32_v2, s32)
DEFINE_MIN_MAX_ENTRIES(ZEL_API_MinMaxLocu16, zelMinMaxLocu16, 492, zelMinMaxLocu16_v2, u16)
DEFINE_MIN_MAX_ENTRIES(ZEL_API_MinMaxLocu32, zelMinMaxLocu32, 493, zelMinMaxLocu32_v2, u32)
DEFINE_MIN_MAX_ENTRIES(ZEL_API_MinMaxLocu8, zelMinMaxLocu8, 494, zelMinMaxLocu8_v2, u8)
