// Dot products of vectors, of blocks of images, and of a patch with its surroundings; cross products.
#include "vision/reference/features/dot.h"

using namespace zel;

DEFINE_DOT_PRODUCTS(zelDotProduct36x1s8C, zelDotProduct36x4s8C, zelDotProductNorm36x4s8C, s8, 36, dot)
DEFINE_DOT_PRODUCTS(zelDotProduct64x1s8C, zelDotProduct64x4s8C, zelDotProductNorm64x4s8C, s8, 64, dot)
DEFINE_DOT_PRODUCTS(zelDotProduct128x1s8C, zelDotProduct128x4s8C, zelDotProductNorm128x4s8C, s8, 128, dot)
DEFINE_DOT_PRODUCTS(zelDotProduct36x1u8C, zelDotProduct36x4u8C, zelDotProductNorm36x4u8C, u8, 36, dot)
DEFINE_DOT_PRODUCTS(zelDotProduct64x1u8C, zelDotProduct64x4u8C, zelDotProductNorm64x4u8C, u8, 64, dot)
DEFINE_DOT_PRODUCTS(zelDotProduct128x1u8C, zelDotProduct128x4u8C, zelDotProductNorm128x4u8C, u8, 128, dot)
ZEL_NEON(zelDotProduct36x1s8C, zelDotProduct36x1s8V)
ZEL_NEON(zelDotProduct36x4s8C, zelDotProduct36x4s8V)
ZEL_NEON(zelDotProductNorm36x4s8C, zelDotProductNorm36x4s8V)
ZEL_NEON(zelDotProduct64x1s8C, zelDotProduct64x1s8V)
ZEL_NEON(zelDotProduct64x4s8C, zelDotProduct64x4s8V)
ZEL_NEON(zelDotProductNorm64x4s8C, zelDotProductNorm64x4s8V)
ZEL_NEON(zelDotProduct128x1s8C, zelDotProduct128x1s8V)
ZEL_NEON(zelDotProduct128x4s8C, zelDotProduct128x4s8V)
ZEL_NEON(zelDotProductNorm128x4s8C, zelDotProductNorm128x4s8V)
ZEL_NEON(zelDotProduct36x1u8C, zelDotProduct36x1u8V)
ZEL_NEON(zelDotProduct36x4u8C, zelDotProduct36x4u8V)
ZEL_NEON(zelDotProductNorm36x4u8C, zelDotProductNorm36x4u8V)
ZEL_NEON(zelDotProduct64x1u8C, zelDotProduct64x1u8V)
ZEL_NEON(zelDotProduct64x4u8C, zelDotProduct64x4u8V)
ZEL_NEON(zelDotProductNorm64x4u8C, zelDotProductNorm64x4u8V)
ZEL_NEON(zelDotProduct128x1u8C, zelDotProduct128x1u8V)
ZEL_NEON(zelDotProduct128x4u8C, zelDotProduct128x4u8V)
ZEL_NEON(zelDotProductNorm128x4u8C, zelDotProductNorm128x4u8V)

extern "C" s32 zelDotProducts8C(const s8* a, const s8* b, u32 n) { return dot(a, b, n); }
extern "C" u32 zelDotProductu8C(const u8* a, const u8* b, u32 n) { return dot(a, b, n); }
extern "C" f32 zelDotProductf32C(const f32* a, const f32* b, u32 n) { return dot(a, b, n); }
ZEL_NEON(zelDotProducts8C, zelDotProducts8V)
ZEL_NEON(zelDotProductu8C, zelDotProductu8V)
ZEL_NEON(zelDotProductf32C, zelDotProductf32V)

template <class T> static DotProduct<T> dotOfBlocks(u32 width, u32 height, Plane<const T> a, Plane<const T> b)
{
    DotProduct<T> sum = 0;
    for (u32 y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; ++x) sum += a.row(y)[x] * b.row(y)[x];
    return sum;
}

extern "C" u32 zelBlockDotProductu8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride)
{
    return dotOfBlocks<u8>(width, height, {src1, src1Stride}, {src2, src2Stride});
}
ZEL_NEON(zelBlockDotProductu8C, zelBlockDotProductu8V)

extern "C" f32 zelBlockDotProductf32C(const f32* src1, u32 width, u32 height, u32 src1Stride, const f32* src2, u32 src2Stride)
{
    return dotOfBlocksInParts(width, height, {src1, src1Stride}, {src2, src2Stride}, dotOfBlocks<f32>);
}
ZEL_NEON(zelBlockDotProductf32C, zelBlockDotProductf32V)

/// The products of an 8 x 8 patch with the pixels around so many positions in a row. A position is the fifth pixel of its
/// window in both directions.
extern "C" void zelDotProduct8x8u8C(const u8* patch, const u8* image, u16 width, u16, s32 x, s32 y, u32 count, u32* dotProducts)
{
    const u8* const window = image + std::ptrdiff_t(y - 4) * width + x - 4;
    std::fill_n(dotProducts, count, 0);
    for (u32 row = 0; row < 8; ++row)
        for (u32 column = 0; column < 8; ++column) {
            const u8 *const pixels = window + row * width + column, weight = patch[8 * row + column];
            for (std::size_t i = 0; i < count; ++i) dotProducts[i] += weight * pixels[i];
        }
}
ZEL_NEON(zelDotProduct8x8u8C, zelDotProduct8x8u8V)

extern "C" void zelDotProduct11x12u8C(const u8* patch, const u8* image, u16 width, u16 height, s32 x, s32 y, u32* dotProducts)
{
    for (u32 row = 0; row < 11; ++row) zelDotProduct8x8u8C(patch, image, width, height, x, y + row, 12, dotProducts + 12 * row);
}
ZEL_NEON(zelDotProduct11x12u8C, zelDotProduct11x12u8V)

extern "C" zelStatus zelCrossProduct3x1f32C(const f32* a, const f32* b, f32* c, u32 N)
{
    if (!a || !b || !c || !N) return ZELVI_ERROR_BAD_PARAMETER;
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t i = 0; i < 3 * std::size_t{N}; i += 3) {
        const f32 x = a[i + 1] * b[i + 2] - a[i + 2] * b[i + 1];
        const f32 y = a[i + 2] * b[i] - a[i] * b[i + 2];
        const f32 z = a[i] * b[i + 1] - a[i + 1] * b[i];
        c[i] = x;
        c[i + 1] = y;
        c[i + 2] = z;
    }
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelCrossProduct3x1f32C, zelCrossProduct3x1f32V)
