#ifndef ZEL_ARITH_H
#define ZEL_ARITH_H

#include "zel/zel_types.h"

ZEL_API void zelAbsDifff32(const float* src1, const float* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                           float* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffs32(const int32_t* src1, const int32_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                           int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffu8(const uint8_t* src1, const uint8_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                          uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc3f32(const float* src, float value0, float value1, float value2, uint32_t width, uint32_t height,
                              uint32_t srcStride, float* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc3s32(const int32_t* src, int32_t value0, int32_t value1, int32_t value2, uint32_t width,
                              uint32_t height, uint32_t srcStride, int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc3u8(const uint8_t* src, uint8_t value0, uint8_t value1, uint8_t value2, uint32_t width,
                             uint32_t height, uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc4f32(const float* src, float value0, float value1, float value2, float value3, uint32_t width,
                              uint32_t height, uint32_t srcStride, float* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc4s32(const int32_t* src, int32_t value0, int32_t value1, int32_t value2, int32_t value3,
                              uint32_t width, uint32_t height, uint32_t srcStride, int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc4u8(const uint8_t* src, uint8_t value0, uint8_t value1, uint8_t value2, uint8_t value3, uint32_t width,
                             uint32_t height, uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVf32(const float* src, float value, uint32_t width, uint32_t height, uint32_t srcStride, float* dst,
                            uint32_t dstStride);
ZEL_API void zelAbsDiffVs32(const int32_t* src, int32_t value, uint32_t width, uint32_t height, uint32_t srcStride,
                            int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVu8(const uint8_t* src, uint8_t value, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                           uint32_t dstStride);
ZEL_API void zelAddf32(const float* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const float* src2,
                       uint32_t src2Stride, float* dst, uint32_t dstStride);
ZEL_API void zelAdds16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                       uint32_t src2Stride, int16_t* dst, uint32_t dstStride);
ZEL_API void zelAddu8u16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const uint8_t* src2,
                         uint32_t src2Stride, uint16_t* dst, uint32_t dstStride);
ZEL_API void zelElementMultiplyf32(const float* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const float* src2,
                                   uint32_t src2Stride, float* dst, uint32_t dstStride);
ZEL_API void zelElementMultiplyu8u16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                     const uint8_t* src2, uint32_t src2Stride, uint16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddScalarf32(const float* src, uint32_t width, uint32_t height, uint32_t srcStride, float scalar,
                                  float* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddScalars16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t scalar,
                                  int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelMultiplyScalarf32(const float* src, uint32_t width, uint32_t height, uint32_t srcStride, float scalar,
                                       float* dst, uint32_t dstStride);
ZEL_API zelStatus zelMultiplyScalars16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int8_t scalar,
                                       int8_t shift, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const uint8_t* src2,
                           uint32_t src2Stride, zelConvertPolicy policy, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAdds16_v2(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                               uint32_t src2Stride, zelConvertPolicy policy, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddu16u8u16(const uint16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                 const uint8_t* src2, uint32_t src2Stride, zelConvertPolicy policy, uint16_t* dst,
                                 uint32_t dstStride);
ZEL_API zelStatus zelSubtractu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const uint8_t* src2,
                                uint32_t src2Stride, zelConvertPolicy policy, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelSubtracts16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                                 uint32_t src2Stride, zelConvertPolicy policy, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelSubtractu8s16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                   const uint8_t* src2, uint32_t src2Stride, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelElementMultiplys16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                        const int16_t* src2, uint32_t src2Stride, int8_t scaleFactor, zelConvertPolicy policy,
                                        int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelElementMultiplyu8s16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                          const uint8_t* src2, uint32_t src2Stride, int8_t scaleFactor, zelConvertPolicy policy,
                                          int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelElementMultiplyu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                       const uint8_t* src2, uint32_t src2Stride, int8_t scaleFactor, zelConvertPolicy policy,
                                       uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddWeightedu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                   const uint8_t* src2, uint32_t src2Stride, float alpha, float beta, uint8_t* dst,
                                   uint32_t dstStride);
ZEL_API zelStatus zelAddSquaredu8u16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                     const uint16_t* src2, uint32_t src2Stride, int8_t scaleFactor, uint16_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelAverages32(const int32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* avgValue);
ZEL_API void zelAverageu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* avgValue);
ZEL_API void zelBitwiseOrs32(const int32_t* src1, const int32_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                             int32_t* dst, uint32_t dstStride, uint8_t* mask, uint32_t maskStride);
ZEL_API void zelBitwiseOru8(const uint8_t* src1, const uint8_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                            uint8_t* dst, uint32_t dstStride, uint8_t* mask, uint32_t maskStride);
ZEL_API void zelDeinterleaveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst1,
                               uint32_t dst1Stride, uint8_t* dst2, uint32_t dst2Stride);
ZEL_API void zelImageDifff32(const float* src1, const float* src2, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                             float* dst, uint32_t dstStride);
ZEL_API void zelImageDiffs16(const int16_t* src1, const int16_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                             uint32_t srcStride, int16_t* dst, uint32_t dstStride);
ZEL_API void zelImageDiffu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelImageDiffu8_v2(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                               uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelImageDiffu8f32(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                               uint32_t srcStride, float* dst, uint32_t dstStride);
ZEL_API void zelImageDiffu8s8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                              uint32_t srcStride, int8_t* dst, uint32_t dstStride);
ZEL_API void zelSetElementsc3f32(float* dst, uint32_t width, uint32_t height, uint32_t dstStride, float value0, float value1,
                                 float value2, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc3s32(int32_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, int32_t value0,
                                 int32_t value1, int32_t value2, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc3u8(uint8_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, uint8_t value0,
                                uint8_t value1, uint8_t value2, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc4f32(float* dst, uint32_t width, uint32_t height, uint32_t dstStride, float value0, float value1,
                                 float value2, float value3, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc4s32(int32_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, int32_t value0,
                                 int32_t value1, int32_t value2, int32_t value3, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc4u8(uint8_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, uint8_t value0,
                                uint8_t value1, uint8_t value2, uint8_t value3, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsf32(float* dst, uint32_t width, uint32_t height, uint32_t dstStride, float value,
                               const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementss32(int32_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, int32_t value,
                               const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsu8(uint8_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, uint8_t value,
                              const uint8_t* mask, uint32_t maskStride);
ZEL_API zelStatus zelBitwiseAndu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                  const uint8_t* src2, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelBitwiseXoru8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                  const uint8_t* src2, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelBitwiseNotu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride);
ZEL_API zelStatus zelTableLookupu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   const uint8_t* lut, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelConvertDepthu8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t shift, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelConvertDepths16u8(const int16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t shift, zelConvertPolicy policy, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelMagnitudes16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                  const int16_t* src2, uint32_t src2Stride, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelPhases16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                              uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelImageHistogramEqualizeu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         uint8_t* dst, uint32_t dstStride);
ZEL_API void zelImageIntensityHistogram(const uint8_t* src, uint32_t srcWidth, int32_t xBegin, int32_t yBegin,
                                        uint32_t recWidth, uint32_t recHeight, int32_t* histogram);
ZEL_API void zelImageIntensityStats(const uint8_t* src, uint32_t srcWidth, int32_t xBegin, int32_t yBegin, uint32_t recWidth,
                                    uint32_t recHeight, float* mean, float* variance);
ZEL_API void zelImageSpatialHistogramu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint32_t numPattern, uint32_t gridX, uint32_t gridY, float* histogram);
ZEL_API void zelIntegrateImageLine64u8(const uint8_t* src, uint16_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegrateImageLineu8(const uint8_t* src, uint16_t width, uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegrateImageu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t* dst);
ZEL_API void zelIntegrateImageu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint32_t* dst, uint32_t dstStride);
ZEL_API void zelIntegrateImageu8u64(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint32_t* dstIntgrl, uint64_t* dstIntgrlSqrd, uint32_t dstIntgrlStride,
                                    uint32_t dstIntgrlSqrdStride);
ZEL_API void zelIntegrateImageYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                     uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                     uint32_t* integralY, uint32_t* integralCb, uint32_t* integralCr,
                                                     uint32_t integralYStride, uint32_t integralCbStride,
                                                     uint32_t integralCrStride);
ZEL_API void zelIntegratePatch12x12u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, int32_t patchX, int32_t patchY,
                                      uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegratePatch12x12u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int32_t patchX, int32_t patchY, uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegratePatch18x18u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, int32_t patchX, int32_t patchY,
                                      uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegratePatch18x18u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int32_t patchX, int32_t patchY, uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegratePatchu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, int32_t patchX, int32_t patchY,
                                 uint32_t patchW, uint32_t patchH, uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegratePatchu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    int32_t patchX, int32_t patchY, uint32_t patchW, uint32_t patchH, uint32_t* intgrlImgOut,
                                    uint32_t* intgrlSqrdImgOut);
ZEL_API void zelSumOfAbsoluteDiffs8x8u8(const uint8_t* patch, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                        uint32_t srcStride, uint16_t* dst);
ZEL_API void zelSumOfAbsoluteDiffs8x8u8_v2(const uint8_t* patch, uint32_t patchStride, const uint8_t* src, uint32_t srcWidth,
                                           uint32_t srcHeight, uint32_t srcStride, uint16_t* dst, uint32_t dstStride);
ZEL_API void zelTiltedIntegralu8s32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int32_t* dst,
                                    uint32_t dstStride);
ZEL_API zelStatus zelIntegratePatchu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int32_t patchX, int32_t patchY, uint32_t patchW, uint32_t patchH, uint32_t* intgrl,
                                         uint32_t intgrlStride, uint32_t* intgrlSqrd, uint32_t intgrlSqrdStride);
ZEL_API zelStatus zelImageSpatialHistogramu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                uint32_t numPattern, uint32_t gridX, uint32_t gridY, float* histogram,
                                                float normalizeFactor);
ZEL_API zelStatus zelImageIntensityStats_v2(const uint8_t* src, uint32_t srcWidth, int32_t xBegin, int32_t yBegin,
                                            uint32_t recWidth, uint32_t recHeight, float* mean, float* variance,
                                            zelVarianceEstimator varianceEstimator);
ZEL_API void zelFlipu16(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint16_t* dst,
                        uint32_t dstStride, zelFlipDir dir);
ZEL_API void zelFlipu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                       uint32_t dstStride, zelFlipDir dir);
ZEL_API void zelTransposef32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* dst,
                             uint32_t dstStride);
ZEL_API void zelTransposeu16(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint16_t* dst,
                             uint32_t dstStride);
ZEL_API void zelTransposeu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                            uint32_t dstStride);
ZEL_API zelStatus zelFlipRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride, zelFlipDir dir);
ZEL_API zelStatus zelMinMaxLocf32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* minVal,
                                  float* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX, uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocs16(const int16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  int16_t* minVal, int16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocs32(const int32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  int32_t* minVal, int32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocu16(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  uint16_t* minVal, uint16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocu32(const uint32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  uint32_t* minVal, uint32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* minVal,
                                 uint8_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX, uint32_t* maxLocY);
ZEL_API zelStatus zelTransposeRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelMinMaxLocf32_v2(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* minVal,
                                     float* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX, uint32_t* maxLocY,
                                     uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize, uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocs16_v2(const int16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     int16_t* minVal, int16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                     uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize,
                                     uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocs32_v2(const int32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     int32_t* minVal, int32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                     uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize,
                                     uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocu16_v2(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint16_t* minVal, uint16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY,
                                     uint32_t* maxLocX, uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc,
                                     uint32_t nMinLocSize, uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocu32_v2(const uint32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint32_t* minVal, uint32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY,
                                     uint32_t* maxLocX, uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc,
                                     uint32_t nMinLocSize, uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint8_t* minVal, uint8_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                    uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize,
                                    uint32_t nMaxLocSize);
ZEL_API zelStatus zelRotateImageu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstStride, zelRotateDegree degree);
ZEL_API zelStatus zelRotateImageInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              uint8_t* dst, uint32_t dstStride, zelRotateDegree degree);

#endif
