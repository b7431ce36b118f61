// The sums for a step by a turn and a shift, 8 columns at a time.
#include "vision/reference/geometry/jacobian.h"
#include <arm_neon.h>

static void addProducts(int64x2_t& sums, int32x4_t a, int32x4_t b)
{
    sums = vmlal_high_s32(vmlal_s32(sums, vget_low_s32(a), vget_low_s32(b)), a, b);
}
static int16x8_t minus(const u8* a, const u8* b) { return vreinterpretq_s16_u16(vsubl_u8(vld1_u8(a), vld1_u8(b))); }

void zel::addJacobianColumnsV(const JacobianRow& row, s32 first, s32 end, JacobianSums& sums)
{
    int64x2_t xx{}, xy{}, xt{}, yy{}, yt{}, tt{}, ex{}, ey{}, et{};
    int32x4_t errors{}; // a row has 65535 columns at most
    int32x4_t columns = int32x4_t{0, 1, 2, 3} + (first - row.centre);
    const auto addFour = [&](int32x4_t gx, int32x4_t gy, int32x4_t difference) {
        const int32x4_t turn = columns * gy - row.y * gx;
        addProducts(xx, gx, gx);
        addProducts(xy, gx, gy);
        addProducts(xt, gx, turn);
        addProducts(yy, gy, gy);
        addProducts(yt, gy, turn);
        addProducts(tt, turn, turn);
        addProducts(ex, difference, gx);
        addProducts(ey, difference, gy);
        addProducts(et, difference, turn);
        columns += 4;
    };
    std::ptrdiff_t x = first;
    for (; x + 8 <= end; x += 8) {
        const int16x8_t across = minus(row.image + x + 1, row.image + x - 1), down = minus(row.below + x, row.above + x);
        const int16x8_t dx = vld1q_s16(row.dx + x), dy = vld1q_s16(row.dy + x);
        const int16x8_t difference = minus(row.image + x, row.target + x);
        addFour(vaddl_s16(vget_low_s16(across), vget_low_s16(dx)), vaddl_s16(vget_low_s16(down), vget_low_s16(dy)),
                vmovl_s16(vget_low_s16(difference)));
        addFour(vaddl_high_s16(across, dx), vaddl_high_s16(down, dy), vmovl_high_s16(difference));
        errors = vpadalq_s16(errors, vabsq_s16(difference));
    }
    sums = {sums.xx + vaddvq_s64(xx), sums.xy + vaddvq_s64(xy),       sums.xt + vaddvq_s64(xt), sums.yy + vaddvq_s64(yy),
            sums.yt + vaddvq_s64(yt), sums.tt + vaddvq_s64(tt),       sums.ex + vaddvq_s64(ex), sums.ey + vaddvq_s64(ey),
            sums.et + vaddvq_s64(et), sums.error + vaddvq_s32(errors)};
    addJacobianColumnsC(row, s32(x), end, sums);
}
