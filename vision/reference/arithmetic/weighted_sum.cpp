// Weighted and squared sums of images.
#include "vision/reference/arithmetic/weighted_sum.h"
#include "vision/core/pixels.h"

using namespace zel;

extern "C" zelStatus zelAddWeightedu8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                       f32 alpha, f32 beta, u8* dst, u32 dstStride)
{
    // Weights are converted once, to 1/256. Adding 128 before the shift rounds to the nearest:
    // with both weights 0.5, pixels 101 and 50 give (128 * 101 + 128 * 50 + 128) >> 8 = 76.
    // Negative weights, or ones above 1 in total, can leave the range of a byte, hence the clamp.
    eachPixel(
        width, height, Plane<u8>{dst, dstStride},
        [a = fixedWeight(alpha), b = fixedWeight(beta)](u8 p, u8 q) { return clampTo<u8>((a * p + b * q + 128) >> 8); },
        Plane<const u8>{src1, src1Stride}, Plane<const u8>{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelAddWeightedu8C, zelAddWeightedu8V)

extern "C" zelStatus zelAddSquaredu8u16C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u16* src2, u32 src2Stride,
                                         s8 scaleFactor, u16* dst, u32 dstStride)
{
    eachPixel(
        width, height, Plane<u16>{dst, dstStride},
        [shift = shiftFor16Bits(scaleFactor)](u8 p, u16 sum) {
            // Both terms fit 16 bits but their sum may not, so it is formed in a wider type and
            // clamped again: 65025 + 1000 becomes 65535.
            return clampTo<u16>(sum + shiftRightClamped<u16>(u32(p * p), shift));
        },
        Plane<const u8>{src1, src1Stride}, Plane<const u16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelAddSquaredu8u16C, zelAddSquaredu8u16V)
