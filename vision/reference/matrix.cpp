// Products of matrices.
#include "vision/core/pixels.h"

using namespace zel;

/// Adds up whole rows of the second matrix, so that each element gets its products in their order.
template <class T, class D>
static void multiply(Plane<const T> a, u32 aWidth, u32 aHeight, Plane<const T> b, u32 bWidth, Plane<D> dst)
{
    for (u32 y = 0; y < aHeight; ++y) {
        D* const sums = dst.row(y);
        const auto add = [&](auto... k) {
            eachPixel(bWidth, 1, Plane<D>{sums, 0},
                      [... factors = a.row(y)[k]](D sum, auto... elements) { return (sum + ... + (factors * elements)); },
                      Plane<const D>{sums, 0}, Plane<const T>{b.row(k), 0}...);
        };
        std::fill_n(sums, bWidth, 0);
        u32 k = 0;
        for (; k + 4 <= aWidth; k += 4) add(k, k + 1, k + 2, k + 3);
        for (; k < aWidth; ++k) add(k);
    }
}

#define MULTIPLY(name, T, D)                                                                                               \
    extern "C" void name##C(const T* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const T* src2, u32 src2Width,    \
                            u32 src2Stride, D* dst, u32 dstStride)                                                         \
    {                                                                                                                      \
        multiply<T, D>({src1, src1Stride}, src1Width, src1Height, {src2, src2Stride}, src2Width, {dst, dstStride});        \
    }                                                                                                                      \
    ZEL_SAME(name##C, name##V)

MULTIPLY(zelMatrixMultiplyf32, f32, f32)
MULTIPLY(zelMatrixMultiplys8s32, s8, s32)
