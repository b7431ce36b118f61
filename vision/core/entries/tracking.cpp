// Windows that follow an object, models of the background, lines, circles, moments and edges.
#include "vision/core/dispatch.h"

using namespace zel::core;

/// Rows that do not overlap and begin at aligned addresses.
template <class T> static bool suitsGpuRows(const T* src, u32 width, u32 stride)
{
    return stride >= area(width, sizeof(T)) && multiple<8>(stride) && aligned<16>(src);
}

// ---- Windows that follow an object -----------------------------------------------------------

ZEL_API u32 zelMeanShiftf32(const f32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                            zelTrackCriteria criteria)
{
    packedIfZero<f32>(width, stride);
    return CALL_ROW(309, DSP_IF(area(width, height) >= qcif),
                    GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride, window, criteria);
}

ZEL_API u32 zelMeanShifts32(const s32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                            zelTrackCriteria criteria)
{
    packedIfZero<s32>(width, stride);
    return CALL_ROW(310, DSP_IF(area(width, height) >= qcif),
                    GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride, window, criteria);
}

ZEL_API u32 zelMeanShiftu8(const u8* src, u32 width, u32 height, u32 stride, zelTrackWindow* window, zelTrackCriteria criteria)
{
    packedIfZero<u8>(width, stride);
    return CALL_ROW(311, DSP_IF(area(width, height) >= qcif && multiple<4>(stride)),
                    GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride, window, criteria);
}

ZEL_API s32 zelConAdaTrackf32(const f32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                              zelTrackCriteria criteria, zelTrackBox* box)
{
    packedIfZero<f32>(width, stride);
    return CALL_ROW(142, DSP_IF(area(width, height) >= qcif), GPU_IF(src && window && suitsGpuRows(src, width, stride)))(
        src, width, height, stride, window, criteria, box);
}

ZEL_API s32 zelConAdaTracks32(const s32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                              zelTrackCriteria criteria, zelTrackBox* box)
{
    packedIfZero<s32>(width, stride);
    return CALL_ROW(143, DSP_IF(area(width, height) >= qcif), GPU_IF(src && window && suitsGpuRows(src, width, stride)))(
        src, width, height, stride, window, criteria, box);
}

ZEL_API s32 zelConAdaTracku8(const u8* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                             zelTrackCriteria criteria, zelTrackBox* box)
{
    packedIfZero<u8>(width, stride);
    return CALL_ROW(144, DSP_IF(area(width, height) >= qcif && multiple<4>(stride)),
                    GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride, window, criteria,
                                                                               box);
}

// ---- Models of the background ----------------------------------------------------------------

ZEL_API void* zelCreateBGCodeBookModel(u32 width, u32 height, zelBGCodeBookModel** model)
{
    return CALL_ROW(161, DSP_OR_GPU_IF(multiple<8>(width)))(width, height, model);
}

ZEL_API void zelReleaseBGCodeBookModel(zelBGCodeBookModel** model) { return CALL_ROW(336)(model); }

ZEL_API void zelConfigBGCodeBookModel(zelBGCodeBookModel* model, const u8* cbBounds, const u8* modMin, const u8* modMax)
{
    return CALL_ROW(145)(model, cbBounds, modMin, modMax);
}

#define DEFINE_CODE_BOOK_ENTRY(number, name, Mask)                                                                           \
    ZEL_API void name(zelBGCodeBookModel* model, const u8* image, u32 width, u32 height, u32 stride, Mask* mask,             \
                      u32 maskStride, void* cbMap, u32* count)                                                               \
    {                                                                                                                        \
        packedIfZero<u8>(3 * width, stride);                                                                                 \
        packedIfZero<u8>(width, maskStride);                                                                                 \
        return CALL_ROW(number, DSP_OR_GPU_IF(stride >= area(3, width) && maskStride >= width && aligned<16>(image, mask) && \
                                              multiple<8>(width, stride, maskStride)))(model, image, width, height, stride,  \
                                                                                       mask, maskStride, cbMap, count);      \
    }
DEFINE_CODE_BOOK_ENTRY(27, zelBGCodeBookDiffu8, u8)
DEFINE_CODE_BOOK_ENTRY(28, zelBGCodeBookUpdateu8, const u8)

ZEL_API void zelBGCodeBookClearStaleu8(zelBGCodeBookModel* model, s32 staleThresh, const u8* mask, s32 width, s32 height,
                                       u32 maskStride, void* cbMap)
{
    packedIfZero<u8>(width, maskStride);
    return CALL_ROW(26, DSP_OR_GPU_IF(maskStride >= u32(width) && multiple<8>(u32(width), maskStride) && aligned<16>(mask)))(
        model, staleThresh, mask, width, height, maskStride, cbMap);
}

ZEL_API void zelSegmentFGMasku8(u8* mask, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 reserved, u32 minPoints)
{
    return CALL_ROW(352)(mask, srcWidth, srcHeight, srcStride, reserved, minPoints);
}

ZEL_API void zelFindForegroundIntegrateImageYCbCr420u32(const u32* bgIntegralY, const u32* bgIntegralCb,
                                                        const u32* bgIntegralCr, const u32* fgIntegralY,
                                                        const u32* fgIntegralCb, const u32* fgIntegralCr, u32 srcWidth,
                                                        u32 srcHeight, u32 integralYStride, u32 integralCbStride,
                                                        u32 integralCrStride, u8* outputMask, u32 outputWidth, u32 outputHeight,
                                                        u32 outputMaskStride, f32 threshold)
{
    packedIfZero<u32>(srcWidth + 8, integralYStride);
    packedIfZero<u32>((2 * srcWidth + 32) / 4, integralCbStride, integralCrStride);
    packedIfZero<u8>(outputWidth, outputMaskStride);
    return CALL_ROW(
        227, DSP_IF((u64{srcWidth} + 1) * (u64{srcHeight} + 1) > qcif || area(outputWidth, outputHeight) > qcif),
        GPU_IF(multiple<16>(srcWidth) && integralYStride >= area(4, srcWidth) && integralCbStride >= srcWidth / 16 &&
               integralCrStride >= srcWidth / 16 && outputMaskStride >= outputWidth &&
               multiple<8>(integralYStride, integralCbStride, integralCrStride, outputMaskStride) &&
               aligned<16>(bgIntegralY, bgIntegralCb, bgIntegralCr, fgIntegralY, fgIntegralCb, fgIntegralCr, outputMask)))(
        bgIntegralY, bgIntegralCb, bgIntegralCr, fgIntegralY, fgIntegralCb, fgIntegralCr, srcWidth, srcHeight, integralYStride,
        integralCbStride, integralCrStride, outputMask, outputWidth, outputHeight, outputMaskStride, threshold);
}

ZEL_API void zelUpdateMotionHistoryu8s32(const u8* mask, u32 width, u32 height, u32 maskStride, s32* history, u32 historyStride,
                                         s32 timestamp, s32 duration)
{
    packedIfZero<u8>(width, maskStride);
    packedIfZero<s32>(width, historyStride);
    return CALL_ROW(
        386, DSP_IF(area(maskStride, height) > qcif / 4 && multiple<8>(width, maskStride) && aligned<8>(mask, history)),
        GPU_IF(maskStride >= width && historyStride >= area(4, width) && multiple<8>(width, maskStride, historyStride) &&
               aligned<16>(mask, history)))(mask, width, height, maskStride, history, historyStride, timestamp, duration);
}

// ---- Circles and lines -----------------------------------------------------------------------

ZEL_API void zelHoughCircleu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, zelCircle* circles, u32* numCircles,
                              u32 maxCircles, u32 minDist, u32 cannyThreshold, u32 accThreshold, u32 minRadius, u32 maxRadius,
                              void* data)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(
        257, DSP_IF(area(srcWidth, srcHeight) >= qcif && multiple<4>(srcWidth) && multiple<8>(srcStride) && aligned<8>(src)),
        GPU_IF(srcStride >= srcWidth && multiple<8>(srcWidth, srcStride) && aligned<16>(src, data)))(
        src, srcWidth, srcHeight, srcStride, circles, numCircles, maxCircles, minDist, cannyThreshold, accThreshold, minRadius,
        maxRadius, data);
}

ZEL_API void zelHoughLineu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32 threshold, u32 maxLines,
                            u32* pNumLines, zelLine* pLines)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(258, DSP_IF(area(srcWidth, srcHeight) > qcif), GPU_IF(multiple<8>(srcStride) && aligned<16>(src)))(
        src, srcWidth, srcHeight, srcStride, threshold, maxLines, pNumLines, pLines);
}

ZEL_API zelStatus zelImageDetectLineSegmentsu8(const zelPyramidLevel_v2* srcPyr, u32 numLevels, u32 doBlur, u32 minLineLength,
                                               u32 minMagnitude, u32 maxLines, u32* indexBuffer, zelLineSegment* lineSegments,
                                               u32* numLineSegments, f32 maxAngleCos)
{
    return CALL_ROW(482)(srcPyr, numLevels, doBlur, minLineLength, minMagnitude, maxLines, indexBuffer, lineSegments,
                         numLineSegments, maxAngleCos);
}

// ---- Moments, edges and maxima ---------------------------------------------------------------

ZEL_API void zelImageMomentsf32(const f32* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    packedIfZero<f32>(width, stride);
    return CALL_ROW(285, DSP_IF(area(width, height) >= qcif),
                    GPU_IF(suitsGpuRows(src, width, stride)))(src, width, height, stride, moments, binary);
}

ZEL_API void zelImageMomentss32(const s32* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    packedIfZero<s32>(width, stride);
    return CALL_ROW(286, DSP_IF(area(width, height) >= qcif),
                    GPU_IF(suitsGpuRows(src, width, stride)))(src, width, height, stride, moments, binary);
}

ZEL_API void zelImageMomentsu8(const u8* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    packedIfZero<u8>(width, stride);
    return CALL_ROW(287, DSP_IF(area(width, height) >= qcif && multiple<4>(stride) && aligned<4>(src)),
                    GPU_IF(suitsGpuRows(src, width, stride)))(src, width, height, stride, moments, binary);
}

ZEL_API void zelImageDetectEdgePixelsu8(const s16* gxgy, const u32* mag, u32 gradStride, u32 topLeftX, u32 topLeftY, u32 width,
                                        u32 height, u32 gridSize, f32 threshold, u32 nEdgePixelsMax, u32* nEdgePixels,
                                        u32* coordEdgePixels)
{
    return CALL_ROW(
        264,
        DSP_IF(area(width, height) > qcif && multiple<8>(gradStride) && aligned<4>(gxgy, mag) && aligned<8>(coordEdgePixels)),
        GPU_IF(multiple<8>(gradStride)))(gxgy, mag, gradStride, topLeftX, topLeftY, width, height, gridSize, threshold,
                                         nEdgePixelsMax, nEdgePixels, coordEdgePixels);
}

ZEL_API zelStatus zelFindMultipleMaximau8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* pos,
                                          const f32* dir, u32 N, u32 maxNumMaxima, s32 threshold, f32* maxima, u32* numMaxima,
                                          f32 minCos2)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(478)(src, srcWidth, srcHeight, srcStride, pos, dir, N, maxNumMaxima, threshold, maxima, numMaxima, minCos2);
}
