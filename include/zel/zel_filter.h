#ifndef ZEL_FILTER_H
#define ZEL_FILTER_H

#include "zel/zel_types.h"

ZEL_API void zelBilateralFilter5x5u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelBilateralFilter7x7u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelBilateralFilter9x9u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelBoxFilter11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                 uint32_t dstStride);
ZEL_API void zelBoxFilter3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                               uint32_t dstStride);
ZEL_API void zelBoxFilter5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                               uint32_t dstStride);
ZEL_API void zelBoxFilterNxNf32(const float* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t N, float* dst,
                                uint32_t dstStride);
ZEL_API void zelFilterDilate3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelFilterDilate3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelFilterErode3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelFilterErode3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride);
ZEL_API void zelFilterGaussian11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian11x11u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                         uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                       uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s16(const int16_t* src, uint32_t width, uint32_t height, int16_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s16_v2(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                        uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s32(const int32_t* src, uint32_t width, uint32_t height, int32_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s32_v2(const int32_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int32_t* dst,
                                        uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                       uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterMedian3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelFilterMedian3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API zelStatus zelFilterDilateNxNu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t N,
                                       uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterErodeNxNu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t N,
                                      uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelBilateralFilter5x5u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
ZEL_API zelStatus zelBilateralFilter7x7u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
ZEL_API zelStatus zelBilateralFilter9x9u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
ZEL_API zelStatus zelBilateralFilterRecursiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
ZEL_API zelStatus zelFilterMedianMxNs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t M,
                                        uint32_t N, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelBoxFilter3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                       uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterDilate3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterErode3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                         uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterGaussian3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                            uint8_t* dst, uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterMedian3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API void zelEdgeWeightings16(int16_t* data, uint32_t width, uint32_t height, uint32_t stride, uint32_t offset,
                                 uint32_t maxGradient, uint32_t threshold, uint32_t thresholdHH, uint32_t scale);
ZEL_API void zelFilterCanny3x3u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, int32_t lowThresh,
                                 int32_t highThresh);
ZEL_API void zelFilterCanny3x3u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride, int32_t lowThresh, int32_t highThresh);
ZEL_API void zelFilterCanny3x3u8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride, int16_t* gx, int16_t* gy, uint32_t gradStride, int32_t lowThresh,
                                    int32_t highThresh);
ZEL_API void zelFilterSobel3x3u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelFilterSobel3x3u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride);
ZEL_API void zelImageGradientInterleavedf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            float* gradients);
ZEL_API void zelImageGradientInterleavedf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               float* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientInterleaveds16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            int16_t* gradients);
ZEL_API void zelImageGradientInterleaveds16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               int16_t* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientPlanarf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* dx,
                                       float* dy);
ZEL_API void zelImageGradientPlanarf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          float* dx, float* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientPlanars16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       int16_t* dx, int16_t* dy);
ZEL_API void zelImageGradientPlanars16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          int16_t* dx, int16_t* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelInterleavedf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 float* gradients);
ZEL_API void zelImageGradientSobelInterleavedf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                    uint32_t srcStride, float* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientSobelInterleaveds16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 int16_t* gradients);
ZEL_API void zelImageGradientSobelInterleaveds16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                    uint32_t srcStride, int16_t* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientSobelInterleaveds16_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                    uint32_t srcStride, int16_t* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientSobelPlanarf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            float* dx, float* dy);
ZEL_API void zelImageGradientSobelPlanarf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               float* dx, float* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelPlanarf32f32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               float* dx, float* dy);
ZEL_API void zelImageGradientSobelPlanarf32f32_v2(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                  float* dx, float* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelPlanars16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            int16_t* dx, int16_t* dy);
ZEL_API void zelImageGradientSobelPlanars16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               int16_t* dx, int16_t* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelPlanars16_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               int16_t* dx, int16_t* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelPlanars8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           int8_t* dx, int8_t* dy);
ZEL_API void zelImageGradientSobelPlanars8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              int8_t* dx, int8_t* dy, uint32_t dxyStride);
ZEL_API zelStatus zelFilterSobel3x3u8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int16_t* dx, int16_t* dy, uint32_t dxyStride, zelBorderType borderType,
                                         uint8_t borderValue);
ZEL_API zelStatus zelFilterSobel5x5u8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int16_t* dx, int16_t* dy, uint32_t dxyStride, zelBorderType borderType,
                                         uint8_t borderValue);
ZEL_API zelStatus zelFilterSobel7x7u8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int16_t* dx, int16_t* dy, uint32_t dxyStride, zelBorderType borderType,
                                         uint8_t borderValue);
ZEL_API zelStatus zelFilterCannyu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   uint8_t kernelSize, int32_t lowThresh, int32_t highThresh, zelNormType normType,
                                   uint8_t* dst, uint32_t dstStride, int16_t* gx, int16_t* gy, uint32_t gradStride);
ZEL_API void zelAdaptiveThresholdGaussian11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                 uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                                 uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdGaussian3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                               uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                               uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdGaussian5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                               uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                               uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdMean11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                             uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                             uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdMean3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                           uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                           uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdMean5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                           uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                           uint32_t dstStride);
ZEL_API void zelConvValids16(const int16_t* src1, uint32_t src1Width, uint32_t src1Height, uint32_t src1Stride,
                             const int16_t* src2, uint32_t src2Width, uint32_t src2Height, uint32_t src2Stride, int32_t* dst,
                             uint32_t dstStride);
ZEL_API void zelFilterCorr3x3s8(const int8_t* kernel, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelFilterCorr3x3s8_v2(const int8_t* kernel, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                   uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep11x11s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep11x11s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep13x13s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep13x13s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep15x15s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep15x15s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep17x17s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep17x17s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep9x9s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                    int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep9x9s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                       uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSepNxNs16(const int16_t* kernel, uint32_t N, const int16_t* src, uint32_t srcWidth,
                                    uint32_t srcHeight, uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterThresholdOtsuu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride, zelThreshType thresholdType);
ZEL_API void zelFilterThresholdu8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, uint32_t threshold);
ZEL_API void zelFilterThresholdu8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride, uint32_t threshold);
ZEL_API zelStatus zelFilterCorrNxNu8f32(const float* kernel, uint32_t N, const uint8_t* src, uint32_t srcWidth,
                                        uint32_t srcHeight, uint32_t srcStride, float* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterCorrNxNu8s16(const int8_t* kernel, uint32_t N, int8_t shift, const uint8_t* src, uint32_t srcWidth,
                                        uint32_t srcHeight, uint32_t srcStride, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterCorrNxNu8(const int8_t* kernel, uint32_t N, int8_t shift, const uint8_t* src, uint32_t srcWidth,
                                     uint32_t srcHeight, uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterCorrSepMxNu8(const int8_t* kernelX, uint32_t knlSizeX, const int8_t* kernelY, uint32_t knlSizeY,
                                        int8_t shift, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                        uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterThresholdRangeu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                            uint8_t* dst, uint32_t dstStride, uint8_t lowThresh, uint8_t highThresh);
ZEL_API zelStatus zelNormalizeLocalBoxf32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          uint32_t patchWidth, uint32_t patchHeight, uint32_t useStdDev, float* dst,
                                          uint32_t dstStride);
ZEL_API zelStatus zelNormalizeLocalBoxu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         uint32_t patchWidth, uint32_t patchHeight, uint32_t useStdDev, int8_t* dst,
                                         uint32_t dstStride);
ZEL_API zelStatus zelFilterConvolveMxNu8s16(const int16_t* kernel, uint32_t M, uint32_t N, int8_t shift, const uint8_t* src,
                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int16_t* dst,
                                            uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterConvolveMxNu8(const int16_t* kernel, uint32_t M, uint32_t N, int8_t shift, const uint8_t* src,
                                         uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                         uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterThresholdRangeu8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                               uint8_t* dst, uint32_t dstStride, uint8_t lowThresh, uint8_t highThresh,
                                               uint8_t trueValue, uint8_t falseValue);
ZEL_API zelStatus zelFilterThresholdu8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride, uint32_t threshold, uint8_t trueValue, uint8_t falseValue);

#endif
