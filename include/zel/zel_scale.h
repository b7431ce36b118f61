#ifndef ZEL_SCALE_H
#define ZEL_SCALE_H

#include "zel/zel_types.h"

ZEL_API int32_t zelPyramidAllocate(zelPyramidLevel* pyramid, uint32_t baseWidth, uint32_t baseHeight, uint32_t bytesPerPixel,
                                   uint32_t numLevels, int32_t allocateBase);
ZEL_API int32_t zelPyramidAllocate_v2(zelPyramidLevel_v2* pyramid, uint32_t baseWidth, uint32_t baseHeight, uint32_t baseStride,
                                      uint32_t bytesPerPixel, uint32_t numLevels, int32_t allocateBase);
ZEL_API int32_t zelPyramidCreatef32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t numLevels,
                                    zelPyramidLevel* pyramid);
ZEL_API int32_t zelPyramidCreatef32_v2(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint32_t numLevels, zelPyramidLevel_v2* pyramid);
ZEL_API int32_t zelPyramidCreateu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t numLevels,
                                   zelPyramidLevel* pyramid);
ZEL_API int32_t zelPyramidCreateu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                      uint32_t numLevels, zelPyramidLevel_v2* pyramid);
ZEL_API void zelPyramidDelete(zelPyramidLevel* pyramid, uint32_t numLevels, uint32_t startLevel);
ZEL_API void zelPyramidDelete_v2(zelPyramidLevel_v2* pyramid, uint32_t numLevels, uint32_t startLevel);
ZEL_API int32_t zelPyramidSobelGradientCreatef32(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 uint32_t numLevels);
ZEL_API int32_t zelPyramidSobelGradientCreatei16(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 uint32_t numLevels);
ZEL_API int32_t zelPyramidSobelGradientCreatei8(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                uint32_t numLevels);
ZEL_API int32_t zelScaleDown3To2u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstStride);
ZEL_API void zelScaleDownBLu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                              uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleDownBy2Gaussian5x5u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelScaleDownBy2Gaussian5x5u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride);
ZEL_API int32_t zelScaleDownBy2u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API int32_t zelScaleDownBy2u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API int32_t zelScaleDownBy4u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API int32_t zelScaleDownBy4u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelScaleDownMNInterleaveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleDownMNu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                              uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API int32_t zelScaleDownNNu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                 uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleDownu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, uint32_t dstWidth,
                            uint32_t dstHeight);
ZEL_API void zelScaleDownu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                               uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleUpBy2Gaussian5x5u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelScaleUpBy2Gaussian5x5u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           uint8_t* dst, uint32_t dstStride);
ZEL_API void zelScaleUpPolyInterleaveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleUpPolyu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                              uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelUpsample2DInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsample2Du8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                             uint32_t dstStride);
ZEL_API void zelUpsampleHorizontalInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsampleHorizontalu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsampleVerticalInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsampleVerticalu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstStride);
ZEL_API zelStatus zelScaleu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                             uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, zelInterpolationType interpolation);
ZEL_API zelStatus zelScaleDownBy2Gaussian3x3u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelPyramidAllocate_v3(zelPyramidLevel_v2* pyramid, uint32_t baseWidth, uint32_t baseHeight,
                                        uint32_t baseStride, uint32_t bytesPerPixel, uint32_t alignment, uint32_t numLevels,
                                        zelPyramidScale scale, int32_t allocateBase);
ZEL_API zelStatus zelPyramidCreateu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint32_t numLevels, zelPyramidScale scale, zelPyramidLevel_v2* pyramid);
ZEL_API zelStatus zelScaleu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, zelInterpolationType interpolation,
                                zelBorderType borderType, uint8_t borderValue);
ZEL_API void zel3ChannelTransformAffineClippedBCu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                   uint32_t srcStride, const float* affineMatrix, uint8_t* dst,
                                                   uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                                   uint32_t* dstBorder);
ZEL_API void zel3ChannelWarpPerspectiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst,
                                          uint32_t dstWidth, uint32_t dstHeight, const float* projectionMatrix);
ZEL_API void zel3ChannelWarpPerspectiveu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                             const float* projectionMatrix);
ZEL_API void zelCopyRotated17x17u8(const uint8_t* src, uint8_t* dst, int32_t orientation);
ZEL_API void zelRemapRGBA8888BLu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX,
                                  const float* mapY, uint32_t mapStride);
ZEL_API void zelRemapRGBA8888NNu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX,
                                  const float* mapY, uint32_t mapStride);
ZEL_API int32_t zelTrackBMOpticalFlow16x16u8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                             uint32_t srcStride, uint32_t roiLeft, uint32_t roiTop, uint32_t roiRight,
                                             uint32_t roiBottom, uint32_t shiftSize, uint32_t searchWidth,
                                             uint32_t searchHeight, uint32_t searchStep, uint32_t usePrevious, uint32_t* numMv,
                                             uint32_t* locX, uint32_t* locY, uint32_t* mvX, uint32_t* mvY);
ZEL_API void zelTrackLKOpticalFlowf32(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                      const zelPyramidLevel* src1Pyr, const zelPyramidLevel* src2Pyr,
                                      const zelPyramidLevel* dxPyr, const zelPyramidLevel* dyPyr, const float* featureXY,
                                      float* featureXY_out, int32_t* featureStatus, int32_t featureLen, int32_t windowWidth,
                                      int32_t windowHeight, int32_t maxIterations, int32_t nPyramidLevels, float reserved1,
                                      float reserved2, float reserved3, int32_t reserved4);
ZEL_API void zelTrackLKOpticalFlowu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                     const zelPyramidLevel* src1Pyr, const zelPyramidLevel* src2Pyr,
                                     const zelPyramidLevel* dxPyr, const zelPyramidLevel* dyPyr, const float* featureXY,
                                     float* featureXY_out, int32_t* featureStatus, int32_t featureLen, int32_t windowWidth,
                                     int32_t windowHeight, int32_t maxIterations, int32_t nPyramidLevels, float reserved1,
                                     float reserved2, float reserved3, int32_t reserved4);
ZEL_API void zelTrackLKOpticalFlowu8_v2(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                        uint32_t srcStride, const zelPyramidLevel_v2* src1Pyr,
                                        const zelPyramidLevel_v2* src2Pyr, const float* featureXY, float* featureXY_out,
                                        int32_t* featureStatus, int32_t featureLen, int32_t windowWidth, int32_t windowHeight,
                                        int32_t maxIterations, int32_t nPyramidLevels);
ZEL_API zelStatus zelTransformAffine8x8u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, const int32_t* nPos,
                                          const int32_t* nAffine, uint8_t* patch);
ZEL_API zelStatus zelTransformAffine8x8u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             const int32_t* nPos, const int32_t* nAffine, uint8_t* patch, uint32_t patchStride);
ZEL_API void zelTransformAffineClippedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         const float* affineMatrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                         uint32_t dstStride, uint32_t* dstBorder);
ZEL_API zelStatus zelTransformAffineu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, const float* position,
                                       const float* affine, uint8_t* patch, int32_t patchWidth, int32_t patchHeight);
ZEL_API zelStatus zelTransformAffineu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          const float* position, const float* affine, uint8_t* patch, int32_t patchWidth,
                                          int32_t patchHeight, uint32_t patchStride);
ZEL_API void zelWarpPerspectiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, uint32_t dstWidth,
                                  uint32_t dstHeight, const float* projectionMatrix);
ZEL_API void zelWarpPerspectiveu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                     const float* projectionMatrix);
ZEL_API zelStatus zelRemapu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                             uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX, const float* mapY,
                             uint32_t mapStride, zelInterpolationType interpolation);
ZEL_API zelStatus zelWarpPerspectiveu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                          const float* projectionMatrix, zelInterpolationType interpolation);
ZEL_API zelStatus zelTransformAffineClippedu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 const float* affineMatrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                                 uint32_t dstStride, uint32_t* dstBorder, zelInterpolationType interpolation);
ZEL_API zelStatus zel2PlaneWarpPerspectiveu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                             uint32_t src1Stride, uint32_t src2Stride, uint8_t* dst1, uint8_t* dst2,
                                             uint32_t dstWidth, uint32_t dstHeight, uint32_t dst1Stride, uint32_t dst2Stride,
                                             const float* projectionMatrix);
ZEL_API zelStatus zelRemapu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX, const float* mapY,
                                uint32_t mapStride, zelInterpolationType interpolation, zelBorderType borderType,
                                uint8_t borderValue);
ZEL_API zelStatus zelTransformAffineClippedu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 const float* affineMatrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                                 uint32_t dstStride, uint32_t* dstBorder, zelInterpolationType interpolation,
                                                 zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelTrackLKOpticalFlowu8_v3(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                             uint32_t srcStride, const zelPyramidLevel_v2* src1Pyr,
                                             const zelPyramidLevel_v2* src2Pyr, const float* featureXY,
                                             const float* featureXY_estimate, float* featureXY_out, int32_t* featureStatus,
                                             int32_t featureLen, int32_t windowWidth, int32_t windowHeight,
                                             int32_t nPyramidLevels, zelTerminationCriteria termCriteria, int32_t maxIterations,
                                             float maxEpsilon, int32_t use_initial_estimate);
ZEL_API zelStatus zelWarpPerspectiveu8_v4(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                          const float* projectionMatrix, zelInterpolationType interpolation,
                                          zelBorderType borderType, uint8_t borderValue);

#endif
