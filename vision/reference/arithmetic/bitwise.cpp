// Bitwise operations on images.
#include "vision/core/pixels.h"

using namespace zel;

extern "C" zelStatus zelBitwiseAndu8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                      u8* dst, u32 dstStride)
{
    const auto both = [](u8 a, u8 b) { return a & b; };
    eachPixel(width, height, Plane{dst, dstStride}, both, Plane{src1, src1Stride}, Plane{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelBitwiseAndu8C, zelBitwiseAndu8V)

extern "C" zelStatus zelBitwiseXoru8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                      u8* dst, u32 dstStride)
{
    const auto either = [](u8 a, u8 b) { return a ^ b; };
    eachPixel(width, height, Plane{dst, dstStride}, either, Plane{src1, src1Stride}, Plane{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelBitwiseXoru8C, zelBitwiseXoru8V)

extern "C" zelStatus zelBitwiseNotu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    eachPixel(width, height, Plane<u8>{dst, dstStride}, [](u8 a) { return ~a; }, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelBitwiseNotu8C, zelBitwiseNotu8V)

/// Where a mask is given and 0, the result is 0.
template <class T>
static void bitwiseOr(Plane<const T> src1, Plane<const T> src2, u32 width, u32 height, Plane<T> dst, Plane<const u8> mask)
{
    if (mask.data) eachPixel(width, height, dst, [](T a, T b, u8 m) { return m ? a | b : 0; }, src1, src2, mask);
    else eachPixel(width, height, dst, [](T a, T b) { return a | b; }, src1, src2);
}

extern "C" void zelBitwiseOru8C(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                u8* mask, u32 maskStride)
{
    bitwiseOr<u8>({src1, srcStride}, {src2, srcStride}, width, height, {dst, dstStride}, {mask, maskStride});
}
ZEL_NEON(zelBitwiseOru8C, zelBitwiseOru8V)

extern "C" void zelBitwiseOrs32C(const s32* src1, const s32* src2, u32 width, u32 height, u32 srcStride, s32* dst,
                                 u32 dstStride, u8* mask, u32 maskStride)
{
    bitwiseOr<s32>({src1, srcStride}, {src2, srcStride}, width, height, {dst, dstStride}, {mask, maskStride});
}
ZEL_SAME(zelBitwiseOrs32C, zelBitwiseOrs32V)
