// Weighted and squared sums of images, and the length and direction of gradients. Floats are rounded at the same places as in
// the portable versions.
#include "vision/reference/arithmetic/weighted_sum.h"
#include "vision/simdu/vectors.h"

using namespace zel;

// ---- Sums ------------------------------------------------------------------------------------

/// For weights that keep the sum within 16 bits, as those of a mean do.
static uint8x16_t smallWeightedSum(uint8x16_t p, uint8x16_t a, uint8x16_t q, uint8x16_t b)
{
    const uint16x8_t low = vmlal_u8(vmull_u8(vget_low_u8(p), vget_low_u8(a)), vget_low_u8(q), vget_low_u8(b));
    const uint16x8_t high = vmlal_high_u8(vmull_high_u8(p, a), q, b);
    return vqrshrn_high_n_u16(vqrshrn_n_u16(low, 8), high, 8);
}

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
    const int16x8_t left = vdupq_n_s16(-shiftFor16Bits(scaleFactor));
    const auto added = [=](uint8x8_t p, uint16x8_t sum) { return vqaddq_u16(sum, vqrshlq_u16(vmull_u8(p, p), left)); };
    eachVector(width, height, Plane<u16>{dst, dstStride}, added, Plane<const u8>{src1, src1Stride},
               Plane<const u16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}

// ---- Gradients -------------------------------------------------------------------------------

/// inverseRoot(square) * square, truncated. A true root would not do: of the whole roots most lose one, but not all.
static int32x4_t lengths(int32x4_t squares)
{
    const float32x4_t square = vcvtq_f32_u32(vreinterpretq_u32_s32(squares));
    const auto newtonFactor = [](float32x4_t t) { return vrsqrtsq_f32(t, vdupq_n_f32(1)); }; // 1.5 - t / 2
    const uint32x4_t guessBits = vhsubq_u32(vdupq_n_u32(2u * 0x5F3759DF + 1), vreinterpretq_u32_f32(square));
    const float32x4_t guess = vreinterpretq_f32_u32(guessBits);
    const float32x4_t closer = newtonFactor((square * guess) * guess) * guess;
    const float32x4_t inverse = closer * newtonFactor(closer * (square * closer));
    return vcvtq_s32_f32(inverse * square);
}

extern "C" zelStatus zelMagnitudes16V(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                      s16* dst, u32 dstStride)
{
    const auto magnitudes = [](int16x8_t x, int16x8_t y) {
        const int32x4_t low = vmlal_s16(vmull_s16(vget_low_s16(x), vget_low_s16(x)), vget_low_s16(y), vget_low_s16(y));
        const int32x4_t high = vmlal_high_s16(vmull_high_s16(x, x), y, y);
        return vqmovn_high_s32(vqmovn_s32(lengths(low)), lengths(high));
    };
    eachVector<Pace{4}>(width, height, Plane<s16>{dst, dstStride}, magnitudes, Plane<const s16>{src1, src1Stride},
                        Plane<const s16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}

/// quarterTurns(y, x) * 128, truncated. For (0, 0) the quotient is not a number, which becomes 0.
static int32x4_t halfCodes(int32x4_t wholeX, int32x4_t wholeY)
{
    const float32x4_t x = vcvtq_f32_s32(wholeX), y = vcvtq_f32_s32(wholeY);
    const float32x4_t product = (x * 0.596227f) * y, bend = vabsq_f32(product);
    const float32x4_t numerator = y * y + bend, turn = numerator / ((x * x + bend) + numerator);
    const float32x4_t signedTurn = vbslq_f32(vdupq_n_u32(1u << 31), product, turn);
    const float32x4_t startAtRight = vbslq_f32(vcltzq_s32(wholeY), vdupq_n_f32(4), vdupq_n_f32(0));
    const float32x4_t start = vbslq_f32(vcltzq_s32(wholeX), vdupq_n_f32(2), startAtRight);
    return vcvtq_n_s32_f32(start + signedTurn, 7);
}

extern "C" zelStatus zelPhases16V(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                  u8* dst, u32 dstStride)
{
    const auto codes = [](int16x8_t x, int16x8_t y) {
        const int32x4_t low = halfCodes(vmovl_s16(vget_low_s16(x)), vmovl_s16(vget_low_s16(y)));
        const int32x4_t high = halfCodes(vmovl_high_s16(x), vmovl_high_s16(y));
        return vrshrn_n_u16(vuzp1q_u16(vreinterpretq_u16_s32(low), vreinterpretq_u16_s32(high)), 1);
    };
    eachVector<Pace{2}>(width, height, Plane<u8>{dst, dstStride}, codes, Plane<const s16>{src1, src1Stride},
                        Plane<const s16>{src2, src2Stride});
    return ZELVI_SUCCESS;
}
