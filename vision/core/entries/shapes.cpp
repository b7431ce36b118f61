// Circles, lines, moments and edges.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Circles and lines -----------------------------------------------------------------------

ZEL_API void zelHoughCircleu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, zelCircle* circles, u32* numCircles,
                              u32 maxCircles, u32 minDist, u32 cannyThreshold, u32 accThreshold, u32 minRadius, u32 maxRadius,
                              void* data)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_HoughCircleu8, GPU_IF(srcStride >= srcWidth && multiple<8>(srcWidth, srcStride) &&
                                                  aligned<16>(src, data)))(src, srcWidth, srcHeight, srcStride, circles,
                                                                           numCircles, maxCircles, minDist, cannyThreshold,
                                                                           accThreshold, minRadius, maxRadius, data);
}

ZEL_API void zelHoughLineu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32 threshold, u32 maxLines,
                            u32* pNumLines, zelLine* pLines)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_HoughLineu8, DSP_IF(area(srcWidth, srcHeight) > qcif),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src)))(src, srcWidth, srcHeight, srcStride, threshold,
                                                                        maxLines, pNumLines, pLines);
}

ZEL_API zelStatus zelImageDetectLineSegmentsu8(const zelPyramidLevel_v2* srcPyr, u32 numLevels, u32 doBlur, u32 minLineLength,
                                               u32 minMagnitude, u32 maxLines, u32* indexBuffer, zelLineSegment* lineSegments,
                                               u32* numLineSegments, f32 maxAngleCos)
{
    return CALL_ROW(ZEL_API_ImageDetectLineSegmentsu8)(srcPyr, numLevels, doBlur, minLineLength, minMagnitude, maxLines,
                                                       indexBuffer, lineSegments, numLineSegments, maxAngleCos);
}

// ---- Moments, edges and maxima ---------------------------------------------------------------

ZEL_API void zelImageMomentsf32(const f32* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    packedIfZero<f32>(width, stride);
    return CALL_ROW(ZEL_API_ImageMomentsf32, GPU_IF(suitsGpuRows(src, width, stride)))(src, width, height, stride, moments,
                                                                                       binary);
}

ZEL_API void zelImageMomentss32(const s32* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    packedIfZero<s32>(width, stride);
    return CALL_ROW(ZEL_API_ImageMomentss32, GPU_IF(suitsGpuRows(src, width, stride)))(src, width, height, stride, moments,
                                                                                       binary);
}

ZEL_API void zelImageMomentsu8(const u8* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    packedIfZero<u8>(width, stride);
    return CALL_ROW(ZEL_API_ImageMomentsu8, GPU_IF(suitsGpuRows(src, width, stride)))(src, width, height, stride, moments,
                                                                                      binary);
}

ZEL_API void zelImageDetectEdgePixelsu8(const s16* gxgy, const u32* mag, u32 gradStride, u32 topLeftX, u32 topLeftY, u32 width,
                                        u32 height, u32 gridSize, f32 threshold, u32 nEdgePixelsMax, u32* nEdgePixels,
                                        u32* coordEdgePixels)
{
    return CALL_ROW(ZEL_API_ImageDetectEdgePixelsu8,
                    GPU_IF(multiple<8>(gradStride)))(gxgy, mag, gradStride, topLeftX, topLeftY, width, height, gridSize,
                                                     threshold, nEdgePixelsMax, nEdgePixels, coordEdgePixels);
}

ZEL_API zelStatus zelFindMultipleMaximau8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* pos,
                                          const f32* dir, u32 N, u32 maxNumMaxima, s32 threshold, f32* maxima, u32* numMaxima,
                                          f32 minCos2)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_FindMultipleMaximau8)(src, srcWidth, srcHeight, srcStride, pos, dir, N, maxNumMaxima, threshold,
                                                  maxima, numMaxima, minCos2);
}
