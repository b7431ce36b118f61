// Weighted and squared sums of images.
#include "vision/reference/arithmetic/weighted_sum.h"
#include "vision/simdu/vectors.h"

using namespace zel;

/// For weights that keep the sum within 16 bits, as those of a mean do.
static uint8x16_t smallWeightedSum(uint8x16_t p, uint8x16_t a, uint8x16_t q, uint8x16_t b)
{
    // The caller has checked that a + b is at most 257, so both products fit into 16 bits
    // together: 257 * 255 = 65535.
    const uint16x8_t low = vmlal_u8(vmull_u8(vget_low_u8(p), vget_low_u8(a)), vget_low_u8(q), vget_low_u8(b));
    const uint16x8_t high = vmlal_high_u8(vmull_high_u8(p, a), q, b);
    // Divides by 256 with rounding. 65535 would round to 256, which saturation turns into 255.
    return vqrshrn_high_n_u16(vqrshrn_n_u16(low, 8), high, 8);
}

// For the other weights, also negative ones. The sums take 32 bits, and the narrowing clamps them
// at both ends: 200 and 100 with weights -256 and 256 give -25600, then 0.
static uint8x8_t weightedSum(uint8x8_t pBytes, s16 a, uint8x8_t qBytes, s16 b)
{
    const int16x8_t p = vreinterpretq_s16_u16(vmovl_u8(pBytes)), q = vreinterpretq_s16_u16(vmovl_u8(qBytes));
    const int32x4_t low = vmlal_n_s16(vmull_n_s16(vget_low_s16(p), a), vget_low_s16(q), b);
    const int32x4_t high = vmlal_high_n_s16(vmull_high_n_s16(p, a), q, b);
    return vqmovn_u16(vqrshrun_high_n_s32(vqrshrun_n_s32(low, 8), high, 8));
}

extern "C" zelStatus zelAddWeightedu8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                       f32 alpha, f32 beta, u8* dst, u32 dstStride)
{
    const s16 a = fixedWeight(alpha), b = fixedWeight(beta);
    const Plane<const u8> first{src1, src1Stride}, second{src2, src2Stride};
    const Plane<u8> sums{dst, dstStride};
    // A weight below 0 or above 255 changes in the cast to u8 and so takes the other branch.
    // Weights of 128 and 128 pass, 200 and 100 don't.
    if (a == u8(a) && b == u8(b) && 255 * (a + b) <= 65535) {
        const auto sum = [a = vdupq_n_u8(a), b = vdupq_n_u8(b)](auto p, auto q) { return smallWeightedSum(p, a, q, b); };
        eachVector<Pace{4}>(width, height, sums, sum, first, second);
    } else {
        const auto sum = [=](uint8x8_t p, uint8x8_t q) { return weightedSum(p, a, q, b); };
        eachVector<Pace{.vectors = 4, .lanes = 8}>(width, height, sums, sum, first, second);
    }
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelAddSquaredu8u16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u16* src2, u32 src2Stride,
                                         s8 scaleFactor, u16* dst, u32 dstStride)
{
    // Negated, because vqrshlq shifts to the right, with rounding, where the count is negative.
    const int16x8_t left = vdupq_n_s16(-shiftFor16Bits(scaleFactor));
    // With left = -2, a pixel of 20 adds 400 / 4 = 100. A sum beyond 65535 stays there.
    const auto added = [=](uint8x8_t p, uint16x8_t sum) { return vqaddq_u16(sum, vqrshlq_u16(vmull_u8(p, p), left)); };
    eachVector(width, height, Plane<u16>{dst, dstStride}, added, Plane<const u8>{src1, src1Stride},
               Plane<const u16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}
