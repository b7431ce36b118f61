// The length and the direction of vectors, from an image of x and one of y.
#include "vision/core/pixels.h"
#include "vision/reference/mathematics/math.h"

using namespace zel;

/// Because inverseRoot is a little too small, whole roots lose one: (3, 4) has the length 4.
extern "C" zelStatus zelMagnitudes16C(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                      s16* dst, u32 dstStride)
{
    eachPixel(
        width, height, Plane<s16>{dst, dstStride},
        [](s16 x, s16 y) {
            const f32 square = u32(x * x) + u32(y * y);
            return std::min(s32(inverseRoot(square) * square), 32767);
        },
        Plane<const s16>{src1, src1Stride}, Plane<const s16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelMagnitudes16C, zelMagnitudes16V)

/// 256 codes for a full turn, rounded.
extern "C" zelStatus zelPhases16C(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                  u8* dst, u32 dstStride)
{
    eachPixel(
        width, height, Plane<u8>{dst, dstStride}, [](s16 x, s16 y) { return (s32(quarterTurns(y, x) * 128) + 1) >> 1; },
        Plane<const s16>{src1, src1Stride}, Plane<const s16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelPhases16C, zelPhases16V)
