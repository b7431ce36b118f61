// Bitwise operations on images.
#include "vision/simdu/vectors.h"

using namespace zel;

// Combines images of bytes bit by bit, with the operation passed to eachVector as a lambda on
// vectors. And, exclusive or, and not return success whatever their arguments, while or returns
// nothing and takes an optional mask. Each plane carries its own stride, but the two sources of or
// share one.
extern "C" zelStatus zelBitwiseAndu8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                      u8* dst, u32 dstStride)
{
    const auto both = [](auto a, auto b) { return a & b; };
    eachVector(width, height, Plane{dst, dstStride}, both, Plane{src1, src1Stride}, Plane{src2, src2Stride});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelBitwiseXoru8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                      u8* dst, u32 dstStride)
{
    const auto either = [](auto a, auto b) { return a ^ b; };
    eachVector(width, height, Plane{dst, dstStride}, either, Plane{src1, src1Stride}, Plane{src2, src2Stride});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelBitwiseNotu8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    eachVector(width, height, Plane<u8>{dst, dstStride}, [](uint8x16_t a) { return ~a; }, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}

extern "C" void zelBitwiseOru8V(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                u8* mask, u32 maskStride)
{
    const Plane<const u8> a{src1, srcStride}, b{src2, srcStride}, m{mask, maskStride};
    const Plane<u8> d{dst, dstStride};
    // vtstq_u8(m, m) gives 255 where the mask byte is not 0, so a mask of 1 selects a pixel as
    // fully as 255 does. Where the mask is 0, dst becomes 0 and does not keep its old value. The
    // plane made from a null mask is not used.
    if (mask) eachVector(width, height, d, [](auto a, auto b, auto m) { return (a | b) & vtstq_u8(m, m); }, a, b, m);
    else eachVector(width, height, d, [](auto a, auto b) { return a | b; }, a, b);
}
