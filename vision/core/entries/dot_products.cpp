// Dot products of vectors, patches and blocks.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Vectors of any length -------------------------------------------------------------------

ZEL_API s32 zelDotProducts8(const s8* a, const s8* b, u32 n)
{
    // Two vectors of n bytes are read, so qcif / 2 elements in each make qcif bytes in total. This
    // s8 entry asks for 4 byte alignment, the u8 entry below for 8.
    return CALL_ROW(ZEL_API_DotProducts8, DSP_IF(n > qcif / 2 && aligned<4>(a, b)))(a, b, n);
}

ZEL_API u32 zelDotProductu8(const u8* a, const u8* b, u32 n)
{
    return CALL_ROW(ZEL_API_DotProductu8, DSP_IF(n > qcif / 2 && aligned<8>(a, b)))(a, b, n);
}

ZEL_API f32 zelDotProductf32(const f32* a, const f32* b, u32 n)
{
    // The length does not enter the plain DSP condition, only the strict one. Adding f32 products
    // rounds at each step, so a result depends on the order of the additions and can drift with
    // the length; the integer entries above have no such condition. The null checks are needed
    // since address zero would count as aligned.
    return CALL_ROW(ZEL_API_DotProductf32, DSP_IF(aligned<8>(a, b)), DSP_STRICTLY_IF(isShortSum(n)),
                    GPU_IF(a && b && aligned<16>(a, b)))(a, b, n);
}

// ---- Vectors of 36, 64 and 128 elements ------------------------------------------------------

#define DEFINE_DOT_PRODUCT_ENTRY(row, name, T, R) \
    ZEL_API R name(const T* a, const T* b) { return CALL_ROW(row, DSP_IF(false))(a, b); }
// The constant false rules out the DSP for these short vectors. The results fit their types: 128
// products of -128 by -128 make 2097152 in s32, and 128 products of 255 by 255 make 8323200 in
// u32. The s8 pair of 36 elements is missing here because it has its own entry below.
DEFINE_DOT_PRODUCT_ENTRY(ZEL_API_DotProduct128x1s8, zelDotProduct128x1s8, s8, s32)
DEFINE_DOT_PRODUCT_ENTRY(ZEL_API_DotProduct128x1u8, zelDotProduct128x1u8, u8, u32)
DEFINE_DOT_PRODUCT_ENTRY(ZEL_API_DotProduct36x1u8, zelDotProduct36x1u8, u8, u32)
DEFINE_DOT_PRODUCT_ENTRY(ZEL_API_DotProduct64x1s8, zelDotProduct64x1s8, s8, s32)
DEFINE_DOT_PRODUCT_ENTRY(ZEL_API_DotProduct64x1u8, zelDotProduct64x1u8, u8, u32)

ZEL_API s32 zelDotProduct36x1s8(const s8* a, const s8* b) { return CALL_SIMD_OF_ROW(ZEL_API_DotProduct36x1s8)(a, b); }

// One vector a is multiplied with four others, and the four results go to dotProducts in one
// block. Its address alone decides about the GPU; the five input vectors are not examined, so
// kernels must accept them at any address. The normed variant further down adds invLengthsB to the
// test, since that is read as a block of four too.
#define DEFINE_FOUR_DOT_PRODUCTS_ENTRY(row, name, T, R)                                                        \
    ZEL_API void name(const T* a, const T* b0, const T* b1, const T* b2, const T* b3, R* dotProducts)          \
    {                                                                                                          \
        return CALL_ROW(row, DSP_IF(false), GPU_IF(aligned<16>(dotProducts)))(a, b0, b1, b2, b3, dotProducts); \
    }
DEFINE_FOUR_DOT_PRODUCTS_ENTRY(ZEL_API_DotProduct128x4s8, zelDotProduct128x4s8, s8, s32)
DEFINE_FOUR_DOT_PRODUCTS_ENTRY(ZEL_API_DotProduct128x4u8, zelDotProduct128x4u8, u8, u32)
DEFINE_FOUR_DOT_PRODUCTS_ENTRY(ZEL_API_DotProduct36x4s8, zelDotProduct36x4s8, s8, s32)
DEFINE_FOUR_DOT_PRODUCTS_ENTRY(ZEL_API_DotProduct36x4u8, zelDotProduct36x4u8, u8, u32)
DEFINE_FOUR_DOT_PRODUCTS_ENTRY(ZEL_API_DotProduct64x4s8, zelDotProduct64x4s8, s8, s32)
DEFINE_FOUR_DOT_PRODUCTS_ENTRY(ZEL_API_DotProduct64x4u8, zelDotProduct64x4u8, u8, u32)

#define DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(row, name, T)                                                                   \
    ZEL_API void name(const T* a, f32 invLengthA, const T* b0, const T* b1, const T* b2, const T* b3, const f32* invLengthsB, \
                      f32* dotProducts)                                                                                       \
    {                                                                                                                         \
        return CALL_ROW(row, DSP_IF(false), GPU_IF(aligned<16>(invLengthsB, dotProducts)))(a, invLengthA, b0, b1, b2, b3,     \
                                                                                           invLengthsB, dotProducts);         \
    }
DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(ZEL_API_DotProductNorm128x4s8, zelDotProductNorm128x4s8, s8)
DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(ZEL_API_DotProductNorm128x4u8, zelDotProductNorm128x4u8, u8)
DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(ZEL_API_DotProductNorm36x4s8, zelDotProductNorm36x4s8, s8)
DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(ZEL_API_DotProductNorm36x4u8, zelDotProductNorm36x4u8, u8)
DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(ZEL_API_DotProductNorm64x4s8, zelDotProductNorm64x4s8, s8)
DEFINE_FOUR_NORMED_DOT_PRODUCTS_ENTRY(ZEL_API_DotProductNorm64x4u8, zelDotProductNorm64x4u8, u8)

// ---- Patches and blocks ----------------------------------------------------------------------

ZEL_API void zelDotProduct8x8u8(const u8* patch, const u8* image, u16 width, u16 height, s32 x, s32 y, u32 count,
                                u32* dotProducts)
{
    // The 16 byte alignment of the results binds DSP and GPU alike, while size and width concern
    // the DSP alone. The image has no stride parameter. x, y and count are passed on without a
    // check.
    return CALL_ROW(ZEL_API_DotProduct8x8u8, DSP_IF(area(width, height) > qcif && multiple<8>(width)),
                    DSP_OR_GPU_IF(aligned<16>(dotProducts)))(patch, image, width, height, x, y, count, dotProducts);
}

ZEL_API void zelDotProduct11x12u8(const u8* patch, const u8* image, u16 width, u16 height, s32 x, s32 y, u32* dotProducts)
{
    // Here the alignment of the results matters for the GPU only, and the DSP asks for an aligned
    // patch instead of a width that is a multiple of 8. There is no count.
    return CALL_ROW(ZEL_API_DotProduct11x12u8, DSP_IF(area(width, height) > qcif && aligned<4>(patch)),
                    GPU_IF(aligned<16>(dotProducts)))(patch, image, width, height, x, y, dotProducts);
}

// For integer types the strict condition is true at once, as their sums do not round; for f32 it
// depends on the number of elements added. Strides are filled in before the GPU test reads them: a
// packed f32 row of 25 elements has 100 bytes and fails, one of 26 has 104 and passes.
#define DEFINE_BLOCK_DOT_PRODUCT_ENTRY(row, name, T, R)                                                                  \
    ZEL_API R name(const T* src1, u32 width, u32 height, u32 src1Stride, const T* src2, u32 src2Stride)                  \
    {                                                                                                                    \
        packedIfZero<T>(width, src1Stride, src2Stride);                                                                  \
        return CALL_ROW(row, DSP_STRICTLY_IF(std::is_integral_v<T> || isShortSum(area(width, height))),                  \
                        GPU_IF(multiple<8>(src1Stride, src2Stride)))(src1, width, height, src1Stride, src2, src2Stride); \
    }
// The last argument is the type of the sum. A u32 holds the products of 66051 pairs of u8 at their
// maximum of 255 by 255, while f32 trades exactness for range.
DEFINE_BLOCK_DOT_PRODUCT_ENTRY(ZEL_API_BlockDotProductf32, zelBlockDotProductf32, f32, f32)
DEFINE_BLOCK_DOT_PRODUCT_ENTRY(ZEL_API_BlockDotProductu8, zelBlockDotProductu8, u8, u32)
