// The Gaussian of pyramids, for 16 pixels of the smaller image a step.
#include "vision/reference/scaling/halving.h"
#include <arm_neon.h>

using namespace zel;

namespace {
/// Eight columns, each after the Gaussian down five rows.
uint16x8_t smoothDown(uint8x8_t a, uint8x8_t b, uint8x8_t c, uint8x8_t d, uint8x8_t e)
{
    return vmlaq_n_u16(vmlal_u8(vaddl_u8(a, e), c, vdup_n_u8(6)), vaddl_u8(b, d), 4);
}

/// For each of eight results the last two columns of its window, after the Gaussian down. The three columns before them are
/// the last ones of the two results before.
struct Ends {
    uint16x8_t fourth, fifth;
};

uint16x8_t smoothAcross(Ends before, Ends here)
{
    const uint16x8_t first = vextq_u16(before.fifth, here.fifth, 6), second = vextq_u16(before.fourth, here.fourth, 7);
    const uint16x8_t third = vextq_u16(before.fifth, here.fifth, 7);
    return vmlaq_n_u16(vmlaq_n_u16(first + here.fifth, third, 6), second + here.fourth, 4);
}

constexpr std::size_t step = 16;

/// Makes so many steps, from result `x` on.
void smoothSteps(std::array<const u8*, 5> rows, std::size_t x, std::size_t steps, uint16x8_t rounding, u8* out)
{
    uint8x8x2_t start[5];
    for (std::size_t i = 0; i < 5; ++i) {
        start[i] = vld2_u8(rows[i] + 2 * x);
        rows[i] += 2 * x + 3;
    }
    const auto smoothStart = [&](int k) {
        return smoothDown(start[0].val[k], start[1].val[k], start[2].val[k], start[3].val[k], start[4].val[k]);
    };
    const uint16x8_t even = smoothStart(0), odd = smoothStart(1);
    Ends before{vextq_u16(odd, odd, 1), vextq_u16(even, even, 2)};

    for (out += x; steps > 0; --steps, out += step) {
        const uint8x16x2_t a = vld2q_u8(rows[0]), b = vld2q_u8(rows[1]), c = vld2q_u8(rows[2]);
        const uint8x16x2_t d = vld2q_u8(rows[3]), e = vld2q_u8(rows[4]);
        for (const u8*& row : rows) row += 2 * step;
        const auto low = [&](int k) {
            return smoothDown(vget_low_u8(a.val[k]), vget_low_u8(b.val[k]), vget_low_u8(c.val[k]), vget_low_u8(d.val[k]),
                              vget_low_u8(e.val[k]));
        };
        const auto high = [&](int k) {
            return smoothDown(vget_high_u8(a.val[k]), vget_high_u8(b.val[k]), vget_high_u8(c.val[k]), vget_high_u8(d.val[k]),
                              vget_high_u8(e.val[k]));
        };
        const Ends left{low(0), low(1)}, right{high(0), high(1)};
        const uint8x8_t firstHalf = vaddhn_u16(smoothAcross(before, left), rounding);
        vst1q_u8(out, vaddhn_high_u16(firstHalf, smoothAcross(left, right), rounding));
        before = right;
    }
}
} // namespace

void zel::smoothEveryOtherV(const std::array<const u8*, 5>& rows, std::size_t count, u16 rounding, u8* out)
{
    if (count < step) return smoothEveryOtherC(rows, count, rounding, out);
    smoothSteps(rows, 0, count / step, vdupq_n_u16(rounding), out);
    if (count % step) smoothSteps(rows, count - step, 1, vdupq_n_u16(rounding), out);
}
