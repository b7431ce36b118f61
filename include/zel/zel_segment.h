#ifndef ZEL_SEGMENT_H
#define ZEL_SEGMENT_H

#include "zel/zel_types.h"

ZEL_API void zelDrawContourInterleavedu8(uint8_t* dst, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         uint32_t nContours, const uint32_t* holeFlag, const uint32_t* numContourPoints,
                                         uint32_t* const* contourStartPoints, uint32_t pointBufferSize,
                                         const uint32_t* pointBuffer, const int32_t* hierarchy, uint32_t max_level,
                                         int32_t thickness, uint8_t colorR, uint8_t colorG, uint8_t colorB, uint8_t hole_colorR,
                                         uint8_t hole_colorG, uint8_t hole_colorB);
ZEL_API void zelDrawContourPlanaru8(uint8_t* dst, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t nContours,
                                    const uint32_t* holeFlag, const uint32_t* numContourPoints,
                                    uint32_t* const* contourStartPoints, uint32_t pointBufferSize, const uint32_t* pointBuffer,
                                    const int32_t* hierarchy, uint32_t max_level, int32_t thickness, uint8_t colorR,
                                    uint8_t colorG, uint8_t colorB, uint8_t hole_colorR, uint8_t hole_colorG,
                                    uint8_t hole_colorB);
ZEL_API void zelDrawContouru8(uint8_t* dst, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t nContours,
                              const uint32_t* holeFlag, const uint32_t* numContourPoints, uint32_t* const* contourStartPoints,
                              uint32_t pointBufferSize, const uint32_t* pointBuffer, const int32_t* hierarchy,
                              uint32_t max_level, int32_t thickness, uint8_t color, uint8_t hole_color);
ZEL_API void* zelFindContoursAllocate(uint32_t srcStride);
ZEL_API void zelFindContoursCcompu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint32_t maxNumContours, uint32_t* numContours, uint32_t* holeFlag,
                                    uint32_t* numContourPoints, uint32_t** contourStartPoints, uint32_t* pointBuffer,
                                    uint32_t pointBufferSize, int32_t* hierarchy, void* contourHandle);
ZEL_API void zelFindContoursDelete(void* contourHandle);
ZEL_API void zelFindContoursExternalu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint32_t maxNumContours, uint32_t* numContours, uint32_t* numContourPoints,
                                       uint32_t** contourStartPoints, uint32_t* pointBuffer, uint32_t pointBufferSize,
                                       int32_t* hierarchy, void* contourHandle);
ZEL_API void zelFindContoursListu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   uint32_t maxNumContours, uint32_t* numContours, uint32_t* numContourPoints,
                                   uint32_t** contourStartPoints, uint32_t* pointBuffer, uint32_t pointBufferSize,
                                   void* contourHandle);
ZEL_API void zelFindContoursTreeu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   uint32_t maxNumContours, uint32_t* numContours, uint32_t* holeFlag,
                                   uint32_t* numContourPoints, uint32_t** contourStartPoints, uint32_t* pointBuffer,
                                   uint32_t pointBufferSize, int32_t* hierarchy, void* contourHandle);
ZEL_API void zelFloodfillSimpleu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride, uint32_t xBegin, uint32_t yBegin, uint8_t newVal,
                                  zelConnectedComponent* cc, uint8_t connectivity, void* lineBuffer);
ZEL_API int32_t zelImageSegmentationRegionGrow(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride,
                                               uint32_t channels, int32_t threshold, uint32_t minRegionSize, uint32_t* labels,
                                               uint32_t labelStride, uint8_t* workBuffer);
ZEL_API int32_t zelMserExtNN8u8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight,
                                uint32_t srcStride, uint32_t maxContours, uint32_t* numContours, uint16_t* recArray,
                                uint32_t* numPointsInContour, uint32_t pointsArraySize, uint16_t* pointsArray,
                                uint32_t* contourVariation, int8_t* contourPolarity, uint32_t* contourNodeId,
                                uint32_t* contourNodeCounter);
ZEL_API void zelMserExtu8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                          uint32_t maxContours, uint32_t* numContours, uint32_t* numPointsInContour, uint32_t* pointsArray,
                          uint32_t pointsArraySize, uint32_t* contourVariation, int32_t* contourPolarity,
                          uint32_t* contourNodeId, uint32_t* contourNodeCounter);
ZEL_API int32_t zelMserExtu8_v2(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight,
                                uint32_t srcStride, uint32_t maxContours, uint32_t* numContours, uint16_t* recArray,
                                uint32_t* numPointsInContour, uint32_t pointsArraySize, uint16_t* pointsArray,
                                uint32_t* contourVariation, int8_t* contourPolarity, uint32_t* contourNodeId,
                                uint32_t* contourNodeCounter);
ZEL_API int32_t zelMserExtu8_v3(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight,
                                uint32_t srcStride, uint32_t maxContours, uint32_t* numContours, uint16_t* recArray,
                                uint32_t* staPointsInPath, uint32_t* numPointsInContour, uint32_t pathArraySize,
                                uint16_t* pathArray, uint32_t* contourVariation, int8_t* contourPolarity,
                                uint32_t* contourNodeId, uint32_t* contourNodeCounter);
ZEL_API int32_t zelMserInit(uint32_t width, uint32_t height, uint32_t delta, uint32_t minArea, uint32_t maxArea,
                            float maxVariation, float minDiversity, void** mserHandle);
ZEL_API int32_t zelMserNN8Init(uint32_t width, uint32_t height, uint32_t delta, uint32_t minArea, uint32_t maxArea,
                               float maxVariation, float minDiversity, void** mserHandle);
ZEL_API int32_t zelMserNN8u8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                             uint32_t maxContours, uint32_t* numContours, uint16_t* recArray, uint32_t* numPointsInContour,
                             uint32_t pointsArraySize, uint16_t* pointsArray);
ZEL_API void zelMserRelease(void* mserHandle);
ZEL_API void zelMseru8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                       uint32_t maxContours, uint32_t* numContours, uint32_t* numPointsInContour, uint32_t pointsArraySize,
                       uint32_t* pointsArray);
ZEL_API int32_t zelMseru8_v2(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                             uint32_t maxContours, uint32_t* numContours, uint16_t* recArray, uint32_t* numPointsInContour,
                             uint32_t pointsArraySize, uint16_t* pointsArray);
ZEL_API zelStatus zelFloodfillMergedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t* dst, uint32_t dstStride, uint32_t xBegin, uint32_t yBegin, uint8_t newVal,
                                       zelConnectedComponent* cc, uint8_t connectivity);
ZEL_API zelStatus zelImageSegmentationSeedRegionGrows16(const int16_t* src, uint32_t width, uint32_t height, uint32_t stride,
                                                        uint32_t channels, uint32_t threshold, const uint32_t* seeds,
                                                        uint32_t seedCount, uint8_t compareWithSeed, uint32_t* labels,
                                                        uint32_t labelStride);
ZEL_API void zelBGCodeBookClearStaleu8(zelBGCodeBookModel* model, int32_t staleThresh, const uint8_t* mask, int32_t width,
                                       int32_t height, uint32_t maskStride, void* cbMap);
ZEL_API void zelBGCodeBookDiffu8(zelBGCodeBookModel* model, const uint8_t* image, uint32_t width, uint32_t height,
                                 uint32_t stride, uint8_t* fgMask, uint32_t fgMaskStride, void* cbMap, uint32_t* numForeground);
ZEL_API void zelBGCodeBookUpdateu8(zelBGCodeBookModel* model, const uint8_t* image, uint32_t width, uint32_t height,
                                   uint32_t stride, const uint8_t* mask, uint32_t maskStride, void* cbMap,
                                   uint32_t* updateCount);
ZEL_API int32_t zelConAdaTrackf32(const float* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                  zelTrackCriteria criteria, zelTrackBox* box);
ZEL_API int32_t zelConAdaTracks32(const int32_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                  zelTrackCriteria criteria, zelTrackBox* box);
ZEL_API int32_t zelConAdaTracku8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria, zelTrackBox* box);
ZEL_API void zelConfigBGCodeBookModel(zelBGCodeBookModel* model, const uint8_t* cbBounds, const uint8_t* modMin,
                                      const uint8_t* modMax);
ZEL_API void* zelCreateBGCodeBookModel(uint32_t width, uint32_t height, zelBGCodeBookModel** model);
ZEL_API void zelFindForegroundIntegrateImageYCbCr420u32(const uint32_t* bgIntegralY, const uint32_t* bgIntegralCb,
                                                        const uint32_t* bgIntegralCr, const uint32_t* fgIntegralY,
                                                        const uint32_t* fgIntegralCb, const uint32_t* fgIntegralCr,
                                                        uint32_t srcWidth, uint32_t srcHeight, uint32_t integralYStride,
                                                        uint32_t integralCbStride, uint32_t integralCrStride,
                                                        uint8_t* outputMask, uint32_t outputWidth, uint32_t outputHeight,
                                                        uint32_t outputMaskStride, float threshold);
ZEL_API void zelHoughCircleu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, zelCircle* circles,
                              uint32_t* numCircles, uint32_t maxCircles, uint32_t minDist, uint32_t cannyThreshold,
                              uint32_t accThreshold, uint32_t minRadius, uint32_t maxRadius, void* data);
ZEL_API void zelHoughLineu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float threshold,
                            uint32_t maxLines, uint32_t* pNumLines, zelLine* pLines);
ZEL_API void zelImageDetectEdgePixelsu8(const int16_t* gxgy, const uint32_t* mag, uint32_t gradStride, uint32_t topLeftX,
                                        uint32_t topLeftY, uint32_t width, uint32_t height, uint32_t gridSize, float threshold,
                                        uint32_t nEdgePixelsMax, uint32_t* nEdgePixels, uint32_t* coordEdgePixels);
ZEL_API void zelImageMomentsf32(const float* src, uint32_t width, uint32_t height, uint32_t stride, zelMoments* moments,
                                uint8_t binary);
ZEL_API void zelImageMomentss32(const int32_t* src, uint32_t width, uint32_t height, uint32_t stride, zelMoments* moments,
                                uint8_t binary);
ZEL_API void zelImageMomentsu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride, zelMoments* moments,
                               uint8_t binary);
ZEL_API uint32_t zelMeanShiftf32(const float* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria);
ZEL_API uint32_t zelMeanShifts32(const int32_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria);
ZEL_API uint32_t zelMeanShiftu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                zelTrackCriteria criteria);
ZEL_API void zelReleaseBGCodeBookModel(zelBGCodeBookModel** model);
ZEL_API void zelSegmentFGMasku8(uint8_t* mask, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t reserved,
                                uint32_t minPoints);
ZEL_API void zelUpdateMotionHistoryu8s32(const uint8_t* mask, uint32_t width, uint32_t height, uint32_t maskStride,
                                         int32_t* history, uint32_t historyStride, int32_t timestamp, int32_t duration);
ZEL_API zelStatus zelFindMultipleMaximau8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          const float* pos, const float* dir, uint32_t N, uint32_t maxNumMaxima,
                                          int32_t threshold, float* maxima, uint32_t* numMaxima, float minCos2);
ZEL_API zelStatus zelImageDetectLineSegmentsu8(const zelPyramidLevel_v2* srcPyr, uint32_t numLevels, uint32_t doBlur,
                                               uint32_t minLineLength, uint32_t minMagnitude, uint32_t maxLines,
                                               uint32_t* indexBuffer, zelLineSegment* lineSegments, uint32_t* numLineSegments,
                                               float maxAngleCos);

#endif
