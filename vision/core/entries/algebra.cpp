// Linear algebra.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Equations -------------------------------------------------------------------------------

ZEL_API void zelSolvef32(const f32* A, s32 numCols, s32 numRows, const f32* b, f32* x)
{
    return CALL_ROW(ZEL_API_Solvef32)(A, numCols, numRows, b, x);
}

#define DEFINE_SYMMETRIC_SOLVER_ENTRY(row, name)                                                        \
    ZEL_API s32 name(f32* A, const f32* b, f32* tmp, u32 n, f32* x)                                     \
    {                                                                                                   \
        return CALL_ROW(row, GPU_IF(A && b && tmp && x && aligned<16>(A, b, tmp, x)))(A, b, tmp, n, x); \
    }
DEFINE_SYMMETRIC_SOLVER_ENTRY(ZEL_API_SolveCholeskyf32, zelSolveCholeskyf32)
DEFINE_SYMMETRIC_SOLVER_ENTRY(ZEL_API_SolveLDLf32, zelSolveLDLf32)

// For few unknowns the portable function is faster.
ZEL_API s32 zelSolveLUf32(f32* A, f32* b, u32 n, u8* pivot, f32* x)
{
    return CALL_ROW(ZEL_API_SolveLUf32, SLOTS_IF(simdSlots, ZEL_IMPL_CPU, n >= 5))(A, b, n, pivot, x);
}

ZEL_API void zelSVDf32(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV)
{
    return CALL_ROW(ZEL_API_SVDf32, DSP_IF(area(m, n) > qcif / 4),
                    GPU_IF(aligned<16>(A, w, U, Vt, tmpU, tmpV)))(A, m, n, w, U, Vt, tmpU, tmpV);
}

// ---- Vectors and matrices --------------------------------------------------------------------

ZEL_API zelStatus zelSVMPredict2Classf32(u32 kernelType, s32 degree, f32 gamma, f32 coef0, const f32* sv, u32 svLen, u32 svNum,
                                         u32 svStride, const f32* svCoef, f32 rho, const f32* vec, u32 vecNum, u32 vecStride,
                                         f32* confidence)
{
    packedIfZero<f32>(svLen, svStride, vecStride);
    return CALL_ROW(ZEL_API_SVMPredict2Classf32, DSP_STRICTLY_IF(isWithoutExponential(kernelType)))
        .traceTwiceIf(kernelType >= ZELVI_SVM_POLYNOMIAL && kernelType <= ZELVI_SVM_SIGMOID)(
            kernelType, degree, gamma, coef0, sv, svLen, svNum, svStride, svCoef, rho, vec, vecNum, vecStride, confidence);
}

// The DSP wants more than `dspElements` elements in one of the matrices.
#define DEFINE_MATRIX_PRODUCT_ENTRY(row, name, T, D, dspElements)                                                           \
    ZEL_API void name(const T* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const T* src2, u32 src2Width,           \
                      u32 src2Stride, D* dst, u32 dstStride)                                                                \
    {                                                                                                                       \
        packedIfZero<T>(src1Width, src1Stride);                                                                             \
        packedIfZero<T>(src2Width, src2Stride);                                                                             \
        packedIfZero<D>(src2Width, dstStride);                                                                              \
        return CALL_ROW(row, DSP_IF(area(src1Width, src1Height) > dspElements || area(src2Width, src1Width) > dspElements), \
                        DSP_STRICTLY_IF(std::is_integral_v<T> || isShortSum(src1Width)),                                    \
                        GPU_IF(aligned<16>(src1, src2, dst)))(src1, src1Width, src1Height, src1Stride, src2, src2Width,     \
                                                              src2Stride, dst, dstStride);                                  \
    }
DEFINE_MATRIX_PRODUCT_ENTRY(ZEL_API_MatrixMultiplyf32, zelMatrixMultiplyf32, f32, f32, qcif / 4)
DEFINE_MATRIX_PRODUCT_ENTRY(ZEL_API_MatrixMultiplys8s32, zelMatrixMultiplys8s32, s8, s32, qcif)

ZEL_API zelStatus zelCrossProduct3x1f32(const f32* a, const f32* b, f32* c, u32 N)
{
    return CALL_ROW(ZEL_API_CrossProduct3x1f32)(a, b, c, N);
}
