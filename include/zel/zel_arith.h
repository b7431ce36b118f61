/* Arithmetic on whole images, statistics, sums, and images rearranged. */
#ifndef ZEL_ARITH_H
#define ZEL_ARITH_H

#include "zel/zel_types.h"

/* ---- Pixel by pixel ----------------------------------------------------------------------- */

/* The destination of these functions may be a source of the same type. A policy says what happens to results that the type
   cannot hold. The functions with a policy return ZELVI_ERROR_BAD_PARAMETER for an unknown one. */

/* The absolute difference of two images, of an image and a value, and of an image with 3 or 4 channels and a value for each.
   Both sources have the same stride. Those of s32 images wrap beyond 2147483647. */
ZEL_API void zelAbsDiffu8(const uint8_t* src1, const uint8_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                          uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffs32(const int32_t* src1, const int32_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                           int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDifff32(const float* src1, const float* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                           float* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVu8(const uint8_t* src, uint8_t value, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                           uint32_t dstStride);
ZEL_API void zelAbsDiffVs32(const int32_t* src, int32_t value, uint32_t width, uint32_t height, uint32_t srcStride,
                            int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVf32(const float* src, float value, uint32_t width, uint32_t height, uint32_t srcStride, float* dst,
                            uint32_t dstStride);
ZEL_API void zelAbsDiffVc3u8(const uint8_t* src, uint8_t value0, uint8_t value1, uint8_t value2, uint32_t width,
                             uint32_t height, uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc3s32(const int32_t* src, int32_t value0, int32_t value1, int32_t value2, uint32_t width,
                              uint32_t height, uint32_t srcStride, int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc3f32(const float* src, float value0, float value1, float value2, uint32_t width, uint32_t height,
                              uint32_t srcStride, float* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc4u8(const uint8_t* src, uint8_t value0, uint8_t value1, uint8_t value2, uint8_t value3, uint32_t width,
                             uint32_t height, uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc4s32(const int32_t* src, int32_t value0, int32_t value1, int32_t value2, int32_t value3,
                              uint32_t width, uint32_t height, uint32_t srcStride, int32_t* dst, uint32_t dstStride);
ZEL_API void zelAbsDiffVc4f32(const float* src, float value0, float value1, float value2, float value3, uint32_t width,
                              uint32_t height, uint32_t srcStride, float* dst, uint32_t dstStride);

/* The first less the second image, saturated. The last function takes halves of the pixels. */
ZEL_API void zelImageDiffu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelImageDiffu8_v2(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                               uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelImageDiffs16(const int16_t* src1, const int16_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                             uint32_t srcStride, int16_t* dst, uint32_t dstStride);
ZEL_API void zelImageDifff32(const float* src1, const float* src2, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                             float* dst, uint32_t dstStride);
ZEL_API void zelImageDiffu8f32(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                               uint32_t srcStride, float* dst, uint32_t dstStride);
ZEL_API void zelImageDiffu8s8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                              uint32_t srcStride, int8_t* dst, uint32_t dstStride);

/* Sums. zelAdds16 saturates. */
ZEL_API zelStatus zelAddu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const uint8_t* src2,
                           uint32_t src2Stride, zelConvertPolicy policy, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelAddu8u16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const uint8_t* src2,
                         uint32_t src2Stride, uint16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddu16u8u16(const uint16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                 const uint8_t* src2, uint32_t src2Stride, zelConvertPolicy policy, uint16_t* dst,
                                 uint32_t dstStride);
ZEL_API void zelAdds16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                       uint32_t src2Stride, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAdds16_v2(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                               uint32_t src2Stride, zelConvertPolicy policy, int16_t* dst, uint32_t dstStride);
ZEL_API void zelAddf32(const float* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const float* src2,
                       uint32_t src2Stride, float* dst, uint32_t dstStride);
ZEL_API zelStatus zelSubtractu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const uint8_t* src2,
                                uint32_t src2Stride, zelConvertPolicy policy, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelSubtractu8s16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                   const uint8_t* src2, uint32_t src2Stride, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelSubtracts16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                                 uint32_t src2Stride, zelConvertPolicy policy, int16_t* dst, uint32_t dstStride);
/* alpha and beta are rounded to 256ths. They lie between -128 and 128. */
ZEL_API zelStatus zelAddWeightedu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                   const uint8_t* src2, uint32_t src2Stride, float alpha, float beta, uint8_t* dst,
                                   uint32_t dstStride);
/* The square of the first, divided by 2 to the power of scaleFactor, plus the second. Saturates. */
ZEL_API zelStatus zelAddSquaredu8u16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                     const uint16_t* src2, uint32_t src2Stride, int8_t scaleFactor, uint16_t* dst,
                                     uint32_t dstStride);

/* Products, divided by 2 to the power of scaleFactor and rounded. It may be negative, from -16 to 30. */
ZEL_API zelStatus zelElementMultiplyu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                       const uint8_t* src2, uint32_t src2Stride, int8_t scaleFactor, zelConvertPolicy policy,
                                       uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelElementMultiplyu8s16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                          const uint8_t* src2, uint32_t src2Stride, int8_t scaleFactor, zelConvertPolicy policy,
                                          int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelElementMultiplys16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                        const int16_t* src2, uint32_t src2Stride, int8_t scaleFactor, zelConvertPolicy policy,
                                        int16_t* dst, uint32_t dstStride);
/* Products without a scale. */
ZEL_API void zelElementMultiplyu8u16(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                     const uint8_t* src2, uint32_t src2Stride, uint16_t* dst, uint32_t dstStride);
ZEL_API void zelElementMultiplyf32(const float* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const float* src2,
                                   uint32_t src2Stride, float* dst, uint32_t dstStride);

/* The same value for all pixels. The s16 functions saturate. The product is divided by 2 to the power of shift, which may be
   negative. */
ZEL_API zelStatus zelAddScalars16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t scalar,
                                  int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelAddScalarf32(const float* src, uint32_t width, uint32_t height, uint32_t srcStride, float scalar,
                                  float* dst, uint32_t dstStride);
ZEL_API zelStatus zelMultiplyScalars16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int8_t scalar,
                                       int8_t shift, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelMultiplyScalarf32(const float* src, uint32_t width, uint32_t height, uint32_t srcStride, float scalar,
                                       float* dst, uint32_t dstStride);

/* The length of a gradient whose horizontal part is src1, at most 32767. It may be 1 or 2 too small. */
ZEL_API zelStatus zelMagnitudes16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                  const int16_t* src2, uint32_t src2Stride, int16_t* dst, uint32_t dstStride);
/* Its direction in 256ths of a full turn: 0 points to the right, 64 down. */
ZEL_API zelStatus zelPhases16(const int16_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride, const int16_t* src2,
                              uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);

/* Pixels where the mask is 0 become 0. The mask may be null. Strides are never 0. */
ZEL_API void zelBitwiseOru8(const uint8_t* src1, const uint8_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                            uint8_t* dst, uint32_t dstStride, uint8_t* mask, uint32_t maskStride);
ZEL_API void zelBitwiseOrs32(const int32_t* src1, const int32_t* src2, uint32_t width, uint32_t height, uint32_t srcStride,
                             int32_t* dst, uint32_t dstStride, uint8_t* mask, uint32_t maskStride);

ZEL_API zelStatus zelBitwiseAndu8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                  const uint8_t* src2, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelBitwiseXoru8(const uint8_t* src1, uint32_t width, uint32_t height, uint32_t src1Stride,
                                  const uint8_t* src2, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelBitwiseNotu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride);

/* Replaces each pixel by what the table of 256 values has for it. */
ZEL_API zelStatus zelTableLookupu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   const uint8_t* lut, uint8_t* dst, uint32_t dstStride);
/* Multiplies or divides by 2 to the power of shift, which is below 32. */
ZEL_API zelStatus zelConvertDepthu8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t shift, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelConvertDepths16u8(const int16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t shift, zelConvertPolicy policy, uint8_t* dst, uint32_t dstStride);

/* Sets all pixels, or those where the mask is not 0. The mask may be null. c3 and c4 are images with 3 and 4 channels.
   maskStride is never 0. */
ZEL_API void zelSetElementsu8(uint8_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, uint8_t value,
                              const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementss32(int32_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, int32_t value,
                               const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsf32(float* dst, uint32_t width, uint32_t height, uint32_t dstStride, float value,
                               const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc3u8(uint8_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, uint8_t value0,
                                uint8_t value1, uint8_t value2, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc3s32(int32_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, int32_t value0,
                                 int32_t value1, int32_t value2, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc3f32(float* dst, uint32_t width, uint32_t height, uint32_t dstStride, float value0, float value1,
                                 float value2, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc4u8(uint8_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, uint8_t value0,
                                uint8_t value1, uint8_t value2, uint8_t value3, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc4s32(int32_t* dst, uint32_t width, uint32_t height, uint32_t dstStride, int32_t value0,
                                 int32_t value1, int32_t value2, int32_t value3, const uint8_t* mask, uint32_t maskStride);
ZEL_API void zelSetElementsc4f32(float* dst, uint32_t width, uint32_t height, uint32_t dstStride, float value0, float value1,
                                 float value2, float value3, const uint8_t* mask, uint32_t maskStride);

/* ---- Statistics --------------------------------------------------------------------------- */

/* The mean of all pixels. u8 images have at most 16843009 of them. */
ZEL_API void zelAverageu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* avgValue);
ZEL_API void zelAverages32(const int32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* avgValue);

/* The smallest and the largest pixel, and a place of each. Where one occurs more than once, that need not be the first. NaN is
   left out, unless there is nothing else. */
ZEL_API zelStatus zelMinMaxLocu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* minVal,
                                 uint8_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX, uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocu16(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  uint16_t* minVal, uint16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocs16(const int16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  int16_t* minVal, int16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocu32(const uint32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  uint32_t* minVal, uint32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocs32(const int32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                  int32_t* minVal, int32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                  uint32_t* maxLocY);
ZEL_API zelStatus zelMinMaxLocf32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* minVal,
                                  float* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX, uint32_t* maxLocY);
/* With the first nMinLocSize and nMaxLocSize places of each, so the last four pointers before the counts lead to lists,
   which may be missing where the size is 0. The counts tell how many there are in the image. */
ZEL_API zelStatus zelMinMaxLocu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint8_t* minVal, uint8_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                    uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize,
                                    uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocu16_v2(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint16_t* minVal, uint16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY,
                                     uint32_t* maxLocX, uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc,
                                     uint32_t nMinLocSize, uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocs16_v2(const int16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     int16_t* minVal, int16_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                     uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize,
                                     uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocu32_v2(const uint32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint32_t* minVal, uint32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY,
                                     uint32_t* maxLocX, uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc,
                                     uint32_t nMinLocSize, uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocs32_v2(const int32_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     int32_t* minVal, int32_t* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX,
                                     uint32_t* maxLocY, uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize,
                                     uint32_t nMaxLocSize);
ZEL_API zelStatus zelMinMaxLocf32_v2(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* minVal,
                                     float* maxVal, uint32_t* minLocX, uint32_t* minLocY, uint32_t* maxLocX, uint32_t* maxLocY,
                                     uint32_t* numMinLoc, uint32_t* numMaxLoc, uint32_t nMinLocSize, uint32_t nMaxLocSize);

/* These look at a rectangle inside the image, whose rows have no gaps. */

/* Mean and variance. The first revision divides by one less than the number of pixels. */
ZEL_API void zelImageIntensityStats(const uint8_t* src, uint32_t srcWidth, int32_t xBegin, int32_t yBegin, uint32_t recWidth,
                                    uint32_t recHeight, float* mean, float* variance);
ZEL_API zelStatus zelImageIntensityStats_v2(const uint8_t* src, uint32_t srcWidth, int32_t xBegin, int32_t yBegin,
                                            uint32_t recWidth, uint32_t recHeight, float* mean, float* variance,
                                            zelVarianceEstimator varianceEstimator);
/* How often each of the 256 values occurs. */
ZEL_API void zelImageIntensityHistogram(const uint8_t* src, uint32_t srcWidth, int32_t xBegin, int32_t yBegin,
                                        uint32_t recWidth, uint32_t recHeight, int32_t* histogram);

/* Spreads the gray values over the whole range: each becomes 255 times the share of pixels that are not brighter. So a large
   dark area becomes gray, and a plain image white. vxuEqualizeHist keeps the darkest value at 0. */
ZEL_API void zelImageHistogramEqualizeu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         uint8_t* dst, uint32_t dstStride);

/* A histogram of the values below numPattern for each cell of a grid: gridX * gridY * numPattern results, row by row. Counts
   are divided by the number of pixels in a cell, in the second revision by normalizeFactor unless it is 0. Pixels that are left
   over on the right and below belong to no cell. */
ZEL_API void zelImageSpatialHistogramu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint32_t numPattern, uint32_t gridX, uint32_t gridY, float* histogram);
ZEL_API zelStatus zelImageSpatialHistogramu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                uint32_t numPattern, uint32_t gridX, uint32_t gridY, float* histogram,
                                                float normalizeFactor);

/* Compares an 8x8 patch with all places of the image. The sum of absolute differences for the block at (x, y) goes to (x + 4, y
   + 4) of the result, which has the size of the image. The remaining pixels are not written. */
ZEL_API void zelSumOfAbsoluteDiffs8x8u8(const uint8_t* patch, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                        uint32_t srcStride, uint16_t* dst);
ZEL_API void zelSumOfAbsoluteDiffs8x8u8_v2(const uint8_t* patch, uint32_t patchStride, const uint8_t* src, uint32_t srcWidth,
                                           uint32_t srcHeight, uint32_t srcStride, uint16_t* dst, uint32_t dstStride);

/* ---- Integral images ---------------------------------------------------------------------- */

/* The sum of all pixels above and to the left. The result has one row and one column more than the source, and begins with
   zeros.

   Sums of 32 bits wrap: those of pixels beyond 16843009 white ones, those of squares beyond 66051. The sum for a rectangle, as
   a difference of unsigned numbers, stays right as long as it fits itself. */
ZEL_API void zelIntegrateImageu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t* dst);
ZEL_API void zelIntegrateImageu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint32_t* dst, uint32_t dstStride);
/* The same for each channel of a YCbCr image of even size. srcC has pairs (Cb, Cr). By default the rows of the results have 8
   elements more than those of the channel. */
ZEL_API void zelIntegrateImageYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                     uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                     uint32_t* integralY, uint32_t* integralCb, uint32_t* integralCr,
                                                     uint32_t integralYStride, uint32_t integralCbStride,
                                                     uint32_t integralCrStride);
/* Here the pixel itself, its row and its column count too, and the results have the size of the source. The second has the sums
   of squares. */
ZEL_API void zelIntegrateImageu8u64(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint32_t* dstIntgrl, uint64_t* dstIntgrlSqrd, uint32_t dstIntgrlStride,
                                    uint32_t dstIntgrlSqrdStride);
/* The sum of the pixels in the triangle above, with one pixel more on each side in each row upwards. One row and one column
   more than the source. Beyond 8421504 white pixels sums wrap and become negative; their differences stay right. */
ZEL_API void zelTiltedIntegralu8s32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int32_t* dst,
                                    uint32_t dstStride);

/* The sums, and the sums of squares, for a patch inside the image, with one row and one column of zeros before them. Without
   strides for the results, their rows have no gaps. For 12 x 12 and 18 x 18 pixels the caller has to put these zeros there: the
   SIMD versions on Arm leave that row and column as they are. */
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
ZEL_API zelStatus zelIntegratePatchu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int32_t patchX, int32_t patchY, uint32_t patchW, uint32_t patchH, uint32_t* intgrl,
                                         uint32_t intgrlStride, uint32_t* intgrlSqrd, uint32_t intgrlSqrdStride);

/* The sum and the sum of squares of the pixels in a line. The first function takes 64 pixels. */
ZEL_API void zelIntegrateImageLine64u8(const uint8_t* src, uint16_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);
ZEL_API void zelIntegrateImageLineu8(const uint8_t* src, uint16_t width, uint32_t* intgrlImgOut, uint32_t* intgrlSqrdImgOut);

/* ---- Rearranged --------------------------------------------------------------------------- */

/* Rows become columns. */
ZEL_API void zelTransposeu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                            uint32_t dstStride);
ZEL_API void zelTransposeu16(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint16_t* dst,
                             uint32_t dstStride);
ZEL_API void zelTransposef32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* dst,
                             uint32_t dstStride);
ZEL_API zelStatus zelTransposeRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t* dst, uint32_t dstStride);
/* The destination may be the source, with the same stride. */
ZEL_API void zelFlipu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                       uint32_t dstStride, zelFlipDir dir);
ZEL_API void zelFlipu16(const uint16_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint16_t* dst,
                        uint32_t dstStride, zelFlipDir dir);
ZEL_API zelStatus zelFlipRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride, zelFlipDir dir);
/* Clockwise. Interleaved images have two channels; their widths count pairs, and odd strides are refused. */
ZEL_API zelStatus zelRotateImageu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstStride, zelRotateDegree degree);
ZEL_API zelStatus zelRotateImageInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              uint8_t* dst, uint32_t dstStride, zelRotateDegree degree);
/* Splits an image with two channels. srcWidth counts pairs. */
ZEL_API void zelDeinterleaveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst1,
                               uint32_t dst1Stride, uint8_t* dst2, uint32_t dst2Stride);

#endif
