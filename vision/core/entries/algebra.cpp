// Transforms of images, and linear algebra.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Transforms ------------------------------------------------------------------------------

// After the types the condition of the DSP.
#define TRANSFORM(number, name, S, D, ...)                                                                              \
    ZEL_API void name(const S* src, u32 width, u32 height, u32 srcStride, D* dst, u32 dstStride)                        \
    {                                                                                                                   \
        return CALL_ROW(number, DSP_IF(__VA_ARGS__),                                                                    \
                        GPU_IF(aligned<16>(src, dst) && (!width || multiple<8>(srcStride)) && multiple<8>(dstStride)))( \
            src, width, height, srcStride, dst, dstStride);                                                             \
    }
#define LARGE (area(width, height) > qcif)
TRANSFORM(162, zelDCTu8, u8, s16, area(width, height) >= qcif && multiple<8>(width, height, srcStride) && aligned<8>(src))
TRANSFORM(192, zelDWT53Tabs16, s16, s16, LARGE&& multiple<8>(srcStride))
TRANSFORM(193, zelDWT53TabTransposes16, s16, s16, LARGE)
TRANSFORM(194, zelDWTHaarTransposeu8, u8, s16, LARGE)
TRANSFORM(194, zelDWTHarrTransposeu8, u8, s16, LARGE)
TRANSFORM(195, zelDWTHaaru8, u8, s16, LARGE&& multiple<4>(height) && aligned<4>(src))
TRANSFORM(259, zelIDCTs16, s16, u8, LARGE&& multiple<4>(srcStride) && aligned<4>(src))
TRANSFORM(260, zelIDWT53Tabs16, s16, s16, LARGE&& multiple<4>(height) && multiple<8>(width, srcStride) && aligned<8>(src))
TRANSFORM(261, zelIDWT53TabTransposes16, s16, s16, LARGE)
TRANSFORM(262, zelIDWTHaars16, s16, u8, LARGE&& multiple<8>(width, srcStride) && aligned<8>(src))
TRANSFORM(263, zelIDWTHaarTransposes16, s16, u8, LARGE)
TRANSFORM(263, zelIDWTHarrTransposes16, s16, u8, LARGE)

ZEL_API s32 zelFFTu8(const u8* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<f32>(2 * width, dstStride);
    return CALL_ROW(402)(src, width, height, srcStride, dst, dstStride);
}

// The source has two numbers for each pixel.
ZEL_API s32 zelIFFTf32(const f32* src, u32 srcWidth, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<f32>(srcWidth, srcStride);
    packedIfZero<u8>(srcWidth / 2, dstStride);
    return CALL_ROW(415)(src, srcWidth, height, srcStride, dst, dstStride);
}

// ---- Equations -------------------------------------------------------------------------------

ZEL_API void zelSolvef32(const f32* A, s32 numCols, s32 numRows, const f32* b, f32* x)
{
    return CALL_ROW(365)(A, numCols, numRows, b, x);
}

#define SOLVE(number, name)                                                                                \
    ZEL_API s32 name(f32* A, const f32* b, f32* tmp, u32 n, f32* x)                                        \
    {                                                                                                      \
        return CALL_ROW(number, GPU_IF(A && b && tmp && x && aligned<16>(A, b, tmp, x)))(A, b, tmp, n, x); \
    }
SOLVE(364, zelSolveCholeskyf32)
SOLVE(366, zelSolveLDLf32)

// For few unknowns the portable function is faster.
ZEL_API s32 zelSolveLUf32(f32* A, f32* b, u32 n, u8* pivot, f32* x)
{
    return CALL_ROW(429, SLOTS_IF(simdSlots, ZEL_IMPL_CPU, n >= 5))(A, b, n, pivot, x);
}

ZEL_API void zelSVDf32(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV)
{
    return CALL_ROW(374, DSP_IF(area(m, n) > qcif / 4), GPU_IF(aligned<16>(A, w, U, Vt, tmpU, tmpV)))(A, m, n, w, U, Vt, tmpU,
                                                                                                      tmpV);
}

// ---- Vectors and matrices --------------------------------------------------------------------

ZEL_API zelStatus zelSVMPredict2Classf32(u32 kernelType, s32 degree, f32 gamma, f32 coef0, const f32* sv, u32 svLen, u32 svNum,
                                         u32 svStride, const f32* svCoef, f32 rho, const f32* vec, u32 vecNum, u32 vecStride,
                                         f32* confidence)
{
    packedIfZero<f32>(svLen, svStride, vecStride);
    return CALL_ROW(448).traceTwiceIf(kernelType >= ZELVI_SVM_POLYNOMIAL && kernelType <= ZELVI_SVM_SIGMOID)(
        kernelType, degree, gamma, coef0, sv, svLen, svNum, svStride, svCoef, rho, vec, vecNum, vecStride, confidence);
}

// The DSP wants more than so many elements in one of the matrices.
#define MULTIPLY(number, name, T, D, elements)                                                                           \
    ZEL_API void name(const T* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const T* src2, u32 src2Width,        \
                      u32 src2Stride, D* dst, u32 dstStride)                                                             \
    {                                                                                                                    \
        packedIfZero<T>(src1Width, src1Stride);                                                                          \
        packedIfZero<T>(src2Width, src2Stride);                                                                          \
        packedIfZero<D>(src2Width, dstStride);                                                                           \
        return CALL_ROW(number, DSP_IF(area(src1Width, src1Height) > elements || area(src2Width, src1Width) > elements), \
                        GPU_IF(aligned<16>(src1, src2, dst)))(src1, src1Width, src1Height, src1Stride, src2, src2Width,  \
                                                              src2Stride, dst, dstStride);                               \
    }
MULTIPLY(307, zelMatrixMultiplyf32, f32, f32, qcif / 4)
MULTIPLY(308, zelMatrixMultiplys8s32, s8, s32, qcif)

ZEL_API zelStatus zelCrossProduct3x1f32(const f32* a, const f32* b, f32* c, u32 N) { return CALL_ROW(401)(a, b, c, N); }
