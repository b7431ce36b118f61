#ifndef ZEL_MATH_H
#define ZEL_MATH_H

#include "zel/zel_types.h"

ZEL_API void zelDCTu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                      uint32_t dstStride);
ZEL_API void zelDWT53Tabs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                            uint32_t dstStride);
ZEL_API void zelDWT53TabTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelDWTHarrTransposeu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                   uint32_t dstStride);
ZEL_API void zelDWTHaarTransposeu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                   uint32_t dstStride);
ZEL_API void zelDWTHaaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                          uint32_t dstStride);
ZEL_API void zelIDCTs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                        uint32_t dstStride);
ZEL_API void zelIDWT53Tabs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                             uint32_t dstStride);
ZEL_API void zelIDWT53TabTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelIDWTHaars16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                            uint32_t dstStride);
ZEL_API void zelIDWTHarrTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelIDWTHaarTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelMatrixMultiplyf32(const float* src1, uint32_t src1Width, uint32_t src1Height, uint32_t src1Stride,
                                  const float* src2, uint32_t src2Width, uint32_t src2Stride, float* dst, uint32_t dstStride);
ZEL_API void zelMatrixMultiplys8s32(const int8_t* src1, uint32_t src1Width, uint32_t src1Height, uint32_t src1Stride,
                                    const int8_t* src2, uint32_t src2Width, uint32_t src2Stride, int32_t* dst,
                                    uint32_t dstStride);
ZEL_API int32_t zelSolveCholeskyf32(float* A, const float* b, float* diag, uint32_t n, float* x);
ZEL_API void zelSolvef32(const float* A, int32_t numCols, int32_t numRows, const float* b, float* x);
ZEL_API int32_t zelSolveLDLf32(float* A, const float* b, float* tmp, uint32_t n, float* x);
ZEL_API void zelSVDf32(const float* A, uint32_t m, uint32_t n, float* w, float* U, float* Vt, float* tmpU, float* tmpV);
ZEL_API zelStatus zelCrossProduct3x1f32(const float* a, const float* b, float* c, uint32_t N);
ZEL_API int32_t zelFFTu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* dst,
                         uint32_t dstStride);
ZEL_API int32_t zelIFFTf32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                           uint32_t dstStride);
ZEL_API int32_t zelSolveLUf32(float* A, float* b, uint32_t n, uint8_t* pivot, float* x);
ZEL_API zelStatus zelSVMPredict2Classf32(uint32_t kernelType, int32_t degree, float gamma, float coef0, const float* sv,
                                         uint32_t svLen, uint32_t svNum, uint32_t svStride, const float* svCoef, float rho,
                                         const float* vec, uint32_t vecNum, uint32_t vecStride, float* confidence);

#endif
