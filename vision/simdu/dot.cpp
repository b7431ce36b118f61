// Dot products of vectors, of blocks of images, and of a patch with its surroundings; cross products.
#include "vision/simdu/dot.h"

using namespace zel;

DEFINE_DOT_PRODUCTS(zelDotProduct36x1s8V, zelDotProduct36x4s8V, zelDotProductNorm36x4s8V, s8, 36, simd::dot)
DEFINE_DOT_PRODUCTS(zelDotProduct64x1s8V, zelDotProduct64x4s8V, zelDotProductNorm64x4s8V, s8, 64, simd::dot)
DEFINE_DOT_PRODUCTS(zelDotProduct128x1s8V, zelDotProduct128x4s8V, zelDotProductNorm128x4s8V, s8, 128, simd::dot)
DEFINE_DOT_PRODUCTS(zelDotProduct36x1u8V, zelDotProduct36x4u8V, zelDotProductNorm36x4u8V, u8, 36, simd::dot)
DEFINE_DOT_PRODUCTS(zelDotProduct64x1u8V, zelDotProduct64x4u8V, zelDotProductNorm64x4u8V, u8, 64, simd::dot)
DEFINE_DOT_PRODUCTS(zelDotProduct128x1u8V, zelDotProduct128x4u8V, zelDotProductNorm128x4u8V, u8, 128, simd::dot)

extern "C" s32 zelDotProducts8V(const s8* a, const s8* b, u32 n) { return simd::dot(a, b, n); }
extern "C" u32 zelDotProductu8V(const u8* a, const u8* b, u32 n) { return simd::dot(a, b, n); }
extern "C" f32 zelDotProductf32V(const f32* a, const f32* b, u32 n) { return simd::dot(a, b, n); }

// The sum is modulo 2^32, which 66052 products of 255 * 255 already exceed. The strides count
// bytes, and without rows the result is 0.
extern "C" u32 zelBlockDotProductu8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride)
{
    uint32x4_t sums{};
    // A 64-bit y keeps the offsets of rows from wrapping at 32 bits.
    for (std::size_t y = 0; y < height; ++y)
        sums = simd::addProducts(sums, src1 + y * src1Stride, src2 + y * src2Stride, width);
    return vaddvq_u32(sums);
}

/// The columns of whole groups of four have four sums, the others one of their own.
static f32 dotOfBlocks(u32 width, u32 height, Plane<const f32> first, Plane<const f32> second)
{
    // These four sums run on through all rows and are joined once at the end. Float addition
    // depends on its order, so joining them per row could change the last bits.
    float32x4_t sums{};
    f32 sum = 0;
    for (u32 y = 0; y < height; ++y) {
        const f32 *const a = first.row(y), *const b = second.row(y);
        const auto addProducts = [&](std::size_t x) { sums += vld1q_f32(a + x) * vld1q_f32(b + x); };
        constexpr std::size_t block = 128;
        // Shared by the three loops, each going on where the last one stopped: a width of 135
        // takes one block of 128, one group of four and three single columns.
        std::size_t x = 0;
        for (; x + block <= width; x += block)
#pragma GCC unroll 32
            for (std::size_t i = 0; i < block; i += 4) addProducts(x + i);
        for (; x + 4 <= width; x += 4) addProducts(x);
        for (; x < width; ++x) sum += a[x] * b[x];
    }
    return sum + vaddvq_f32(sums);
}

extern "C" f32 zelBlockDotProductf32V(const f32* src1, u32 width, u32 height, u32 src1Stride, const f32* src2, u32 src2Stride)
{
    return dotOfBlocksInParts(width, height, {src1, src1Stride}, {src2, src2Stride}, dotOfBlocks);
}

// Result i belongs to the window whose pixel in column 4 and row 4 is (x + i, y). Nothing is
// clipped: columns x - 4 to x + count + 2 and rows y - 4 to y + 3 must lie in the image, whose
// rows are `width` bytes apart.
extern "C" void zelDotProduct8x8u8V(const u8* patch, const u8* image, u16 width, u16, s32 x, s32 y, u32 count, u32* dotProducts)
{
    const u8* window = image + std::ptrdiff_t(y - 4) * width + x - 4;
    uint8x8_t rows[8];
    // The patch is loaded once and serves all windows.
    for (int row = 0; row < 8; ++row) rows[row] = vld1_u8(patch + 8 * row);
    for (u32 i = 0; i < count; ++i, ++window) {
        uint32x4_t sum{};
        for (int row = 0; row < 8; ++row) sum = simd::addProducts(sum, rows[row], vld1_u8(window + row * width));
        dotProducts[i] = vaddvq_u32(sum);
    }
}

extern "C" void zelDotProduct11x12u8V(const u8* patch, const u8* image, u16 width, u16 height, s32 x, s32 y, u32* dotProducts)
{
    // The results lie row by row, 12 to a row: the one for (x + 3, y + 2) is at 2 * 12 + 3 = 27.
    for (u32 row = 0; row < 11; ++row) zelDotProduct8x8u8V(patch, image, width, height, x, y + row, 12, dotProducts + 12 * row);
}

/// As the portable version, but N = 0 is no error.
extern "C" zelStatus zelCrossProduct3x1f32V(const f32* a, const f32* b, f32* c, u32 N)
{
    // A null pointer goes to the portable version even when N is 0, so that version decides the
    // status.
    return a && b && c && !N ? ZELVI_SUCCESS : zelCrossProduct3x1f32C(a, b, c, N);
}
