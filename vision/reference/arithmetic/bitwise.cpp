// Bitwise operations on images.
#include "vision/core/elementwise.h"

using namespace zel;

IMAGES(zelStatus, zelBitwiseAndu8, u8, u8, u8, a& b)
IMAGES(zelStatus, zelBitwiseXoru8, u8, u8, u8, a ^ b)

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

#define BITWISE_OR(T)                                                                                              \
    extern "C" void zelBitwiseOr##T##C(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, T* dst, \
                                       u32 dstStride, u8* mask, u32 maskStride)                                    \
    {                                                                                                              \
        bitwiseOr<T>({src1, srcStride}, {src2, srcStride}, width, height, {dst, dstStride}, {mask, maskStride});   \
    }

BITWISE_OR(u8)
BITWISE_OR(s32)
ZEL_NEON(zelBitwiseOru8C, zelBitwiseOru8V)
ZEL_SAME(zelBitwiseOrs32C, zelBitwiseOrs32V)
