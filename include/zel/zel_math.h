/* Transforms, matrices, linear equations. */
#ifndef ZEL_MATH_H
#define ZEL_MATH_H

#include "zel/zel_types.h"

/* ---- Transforms --------------------------------------------------------------------------- */

/* The cosine transform of blocks of 8 x 8 pixels, and back. Coefficients lie where the pixels of their block are. The first
   function works on whole blocks: both images have memory for a width and height rounded up to multiples of 8. The second does
   nothing for sizes that are not such multiples. 128 is taken from each pixel first, so the first coefficient of a block is 8
   times its mean less 1024. The vector unit rounds coefficients down: there and back, the first pixel of each block gets some 4
   levels darker. Coefficients that were amplified beyond those of any picture wrap around there, and white may become black. */
ZEL_API void zelDCTu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                      uint32_t dstStride);
ZEL_API void zelIDCTs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                        uint32_t dstStride);

/* One step of a wavelet transform, and back, which may be off by up to 4. The coarse image is in the upper left quarter, which
   is the larger one for odd sizes. Width and height are those of the source, at least 4 for Haar's and 8 for the 5/3 wavelet.
   Transpose: rows and columns of the result are exchanged, so on the way back the width is the height of the image.

   The coarse image is twice as bright as the source, and what exceeds 16 bits wraps. So there is room for one step with pixels
   of 13 bits, for two with 12 bits and for three with 11 bits. */
ZEL_API void zelDWTHaaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                          uint32_t dstStride);
ZEL_API void zelIDWTHaars16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                            uint32_t dstStride);
ZEL_API void zelDWTHaarTransposeu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                   uint32_t dstStride);
ZEL_API void zelIDWTHaarTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelDWT53Tabs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                            uint32_t dstStride);
ZEL_API void zelIDWT53Tabs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                             uint32_t dstStride);
ZEL_API void zelDWT53TabTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelIDWT53TabTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                      uint32_t dstStride);
/* Other names for zelDWTHaarTransposeu8 and zelIDWTHaarTransposes16. */
ZEL_API void zelDWTHarrTransposeu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                   uint32_t dstStride);
ZEL_API void zelIDWTHarrTransposes16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);

/* The Fourier transform, as pairs of a real and an imaginary part, and back. Widths and heights are powers of 2 up to 4096;
   images are at least 4 pixels wide, and 1 or at least 4 pixels high. In the second function srcWidth counts single values, so
   it is twice the width of the image. They return a zelStatus.

   Frequency 0 comes first, and the highest ones are in the middle of rows and columns: x and width - x belong together. The way
   back divides by the number of pixels, and ends at 0 and 255.

   The parts are whole numbers. They may be off by 1, and in large images by up to a 30000th of the sum of a white image. */
ZEL_API int32_t zelFFTu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* dst,
                         uint32_t dstStride);
ZEL_API int32_t zelIFFTf32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                           uint32_t dstStride);

/* ---- Matrices ----------------------------------------------------------------------------- */

/* Matrices are stored row by row. Only in products do they have strides, which are in bytes. */

/* The second source has src1Width rows. The product may take the place of a source. */
ZEL_API void zelMatrixMultiplys8s32(const int8_t* src1, uint32_t src1Width, uint32_t src1Height, uint32_t src1Stride,
                                    const int8_t* src2, uint32_t src2Width, uint32_t src2Stride, int32_t* dst,
                                    uint32_t dstStride);
ZEL_API void zelMatrixMultiplyf32(const float* src1, uint32_t src1Width, uint32_t src1Height, uint32_t src1Stride,
                                  const float* src2, uint32_t src2Width, uint32_t src2Stride, float* dst, uint32_t dstStride);

/* Cross products of N pairs of vectors with three elements. */
ZEL_API zelStatus zelCrossProduct3x1f32(const float* a, const float* b, float* c, uint32_t N);

/* Singular values of a matrix with m rows and n columns: A = U * diag(w) * Vt. Only the portable version puts the largest
   first; in other operating modes they may have any order. With p the smaller of m and n, w has p elements, U is m x p, Vt is
   p x n. tmpU and tmpV are working memory for m * n and n * n elements. If U or Vt is null, only w is written. */
ZEL_API void zelSVDf32(const float* A, uint32_t m, uint32_t n, float* w, float* U, float* Vt, float* tmpU, float* tmpV);

/* Solutions of A * x = b. */

/* The best one for a matrix of any shape, and the shortest where columns depend on each other but for rounding. Far from 0,
   t^2, t and 1 nearly do, as for 15 frames of a film from number 4000 on: there, count t from its middle. Note that the number
   of columns comes first. NaN in A gives NaN. A column of mere rounding noise gets a large element of x. With as many equations
   as unknowns nothing tells noise from a small singular value. So where something may stay open, as in the sums J^T * J of a
   camera before a wall, pass the rows of J themselves. x may be b. */
ZEL_API void zelSolvef32(const float* A, int32_t numCols, int32_t numRows, const float* b, float* x);
/* For symmetric matrices with n rows; the first needs a positive definite one and reads the upper half, the other the lower
   half. A is overwritten. diag and tmp are working memory for n elements. They return 1, or 0 when there is no solution. The
   first also returns 0 if one element of the diagonal is more than 10^8 times another: then take the second, or other units. */
ZEL_API int32_t zelSolveCholeskyf32(float* A, const float* b, float* diag, uint32_t n, float* x);
ZEL_API int32_t zelSolveLDLf32(float* A, const float* b, float* tmp, uint32_t n, float* x);
/* For any square matrix of up to 256 rows. A is overwritten. pivot is working memory for n elements. Returns 0, or 1 when there
   is no solution. */
ZEL_API int32_t zelSolveLUf32(float* A, float* b, uint32_t n, uint8_t* pivot, float* x);

/* Matrices of fixed-point numbers: an integer, and how many of its bits are a fraction, in an array of their own. */

/* Singular values of a matrix with m rows and n columns, the largest first. w has n elements, U m * n, and Vt n * n. With fewer
   rows than columns only m values are found: U then has m columns, without gaps between its rows, Vt has m rows, and the rest
   is 0. If a factor is null, only w is written. */
ZEL_API void zelSVDs32C(const int32_t* srcMant, const int16_t* srcQ, uint32_t m, uint32_t n, int32_t* wMant, int16_t* wQ,
                        int32_t* uMant, int16_t* uQ, int32_t* vtMant, int16_t* vtQ);
/* Solutions X of A * X = B for nb columns of B, from the singular values of A; without B the pseudo-inverse of A, which has m
   columns. U and V hold singular vectors as columns, or as rows if they are transposed. All strides are in elements. buf is
   working memory for a row of X. Bring the columns of A to similar lengths first: with x^2, x and 1 side by side, small
   singular values count as 0. */
ZEL_API void zelSVBkSb_32s(int32_t m, int32_t n, const int32_t* wMant, const int16_t* wQ, int32_t wStep, const int32_t* uMant,
                           const int16_t* uQ, int32_t uStride, int32_t uTransposed, const int32_t* vMant, const int16_t* vQ,
                           int32_t vStride, int32_t vTransposed, const int32_t* bMant, const int16_t* bQ, int32_t bStride,
                           int32_t nb, int32_t* xMant, int16_t* xQ, int32_t xStride, int32_t* bufMant, int16_t* bufQ);

/* ---- Support vector machines -------------------------------------------------------------- */

/* Which side of a trained border each vector lies on, and how far: the sign and size of confidence. It is the sum of the kernel
   for each support vector, times its element of svCoef, less rho. kernelType is a zelSVMKernelType. All vectors have svLen
   elements. Returns ZELVI_ERROR_BAD_PARAMETER for an unknown kernel. */
ZEL_API zelStatus zelSVMPredict2Classf32(uint32_t kernelType, int32_t degree, float gamma, float coef0, const float* sv,
                                         uint32_t svLen, uint32_t svNum, uint32_t svStride, const float* svCoef, float rho,
                                         const float* vec, uint32_t vecNum, uint32_t vecStride, float* confidence);

#endif
