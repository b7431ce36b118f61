// The length and the direction of vectors. Floats are rounded at the same places as in the portable versions.
#include "vision/simdu/vectors.h"

using namespace zel;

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
