// Products of matrices.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/features/dot.h"

using namespace zel;

/// A row of the product: whole rows of the second matrix are added up, so that each element gets its products in their order.
template <class T, class D> static void multiplyRow(const T* factors, u32 count, Plane<const T> b, u32 width, D* row)
{
    // Both views cover the same row, so each pass reads the sums of the one before and overwrites
    // them. Only one line is processed, so a stride of 0 will do.
    const Plane<D> sums{row, 0};
    const Plane<const D> sumsSoFar{row, 0};
    const auto rowOfB = [&](u32 k) { return Plane<const T>{b.row(k), 0}; };
    std::fill_n(row, width, 0);
    u32 k = 0;
    // With count 6, one pass takes rows 0 to 3 of b, and the loop below takes 4 and 5.
    for (; k + 4 <= count; k += 4) {
        const T f0 = factors[k], f1 = factors[k + 1], f2 = factors[k + 2], f3 = factors[k + 3];
        // The sum stands first, so the additions run from left to right, just as the loop for the
        // remaining rows makes them. Adding up the products first would round floats differently.
        const auto addFour = [=](D sum, T b0, T b1, T b2, T b3) { return sum + f0 * b0 + f1 * b1 + f2 * b2 + f3 * b3; };
        eachPixel(width, 1, sums, addFour, sumsSoFar, rowOfB(k), rowOfB(k + 1), rowOfB(k + 2), rowOfB(k + 3));
    }
    for (; k < count; ++k) {
        const auto addOne = [factor = factors[k]](D sum, T element) { return sum + factor * element; };
        eachPixel(width, 1, sums, addOne, sumsSoFar, rowOfB(k));
    }
}

/// The same for more floats than one sum takes.
static void multiplyLongRow(const f32* factors, u32 count, Plane<const f32> b, u32 width, f32* row)
{
    constexpr u32 most = 64; // columns at a time
    for (u32 left = 0; left < width; left += most) {
        const u32 columns = std::min(most, width - left);
        // The sums of the parts are floats, but they are gathered in f64 and rounded to f32 just
        // once, at the end.
        f64 totals[most] = {};
        for (u32 k = 0, part; k < count; k += part) {
            part = std::min(u32(longestFloatSum), count - k);
            // The result row serves as work area: multiplyRow clears these columns for each part,
            // so their sums must be taken up before the next one.
            multiplyRow(factors + k, part, {b.row(k) + left, b.stride}, columns, row + left);
            for (u32 x = 0; x < columns; ++x) totals[x] += row[left + x];
        }
        std::copy_n(totals, columns, row + left);
    }
}

// dst must not overlap a or b, because a row of it is cleared before the factors for it are read.
template <class T, class D>
static void multiplyApart(Plane<const T> a, u32 aWidth, u32 aHeight, Plane<const T> b, u32 bWidth, Plane<D> dst)
{
    for (u32 y = 0; y < aHeight; ++y) {
        // For s8 this branch isn't compiled, since multiplyLongRow takes only floats.
        if constexpr (std::is_same_v<T, f32>)
            if (aWidth > longestFloatSum) {
                multiplyLongRow(a.row(y), aWidth, b, bWidth, dst.row(y));
                continue;
            }
        multiplyRow(a.row(y), aWidth, b, bWidth, dst.row(y));
    }
}

/// A product may take the place of a factor.
template <class T, class D>
static void multiply(Plane<const T> a, u32 aWidth, u32 aHeight, Plane<const T> b, u32 bWidth, Plane<D> dst)
{
    const Size size{bWidth, aHeight};
    if (!mayOverlap(dst, size, a, {aWidth, aHeight}) && !mayOverlap(dst, size, b, {bWidth, aWidth}))
        return multiplyApart(a, aWidth, aHeight, b, bWidth, dst);
    const Scratch<D> memory(size.width * size.height);
    // Without memory dst keeps its old content, and only the log tells of it.
    if (!memory) {
        ZEL_LOG(ERROR, "NULL storage pointer\n");
        return;
    }
    // Strides count bytes: 3 columns of s32 make 12.
    const Plane<D> product{memory.data(), u32(bWidth * sizeof(D))};
    multiplyApart(a, aWidth, aHeight, b, bWidth, product);
    for (u32 y = 0; y < aHeight; ++y) std::copy_n(product.row(y), bWidth, dst.row(y));
}

// The height of src2 is no parameter, because it has to equal src1Width.
#define DEFINE_MATRIX_PRODUCT(portable, simd, T, D)                                                                      \
    extern "C" void portable(const T* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const T* src2, u32 src2Width, \
                             u32 src2Stride, D* dst, u32 dstStride)                                                      \
    {                                                                                                                    \
        multiply<T, D>({src1, src1Stride}, src1Width, src1Height, {src2, src2Stride}, src2Width, {dst, dstStride});      \
    }                                                                                                                    \
    ZEL_SAME(portable, simd)

DEFINE_MATRIX_PRODUCT(zelMatrixMultiplyf32C, zelMatrixMultiplyf32V, f32, f32)
DEFINE_MATRIX_PRODUCT(zelMatrixMultiplys8s32C, zelMatrixMultiplys8s32V, s8, s32)
