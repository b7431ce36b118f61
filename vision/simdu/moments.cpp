// Raw moments of tiles.
#include "vision/reference/moments.h"
#include <arm_neon.h>

using namespace zel;

/// A row of 32 pixels, four by four. So the sums are rounded in another order.
static std::array<f32, 4> sumsOfFullRow(const f32* row, u32)
{
    float32x4_t p[8], s1{}, s2{}, s3{}, x{0, 1, 2, 3};
    for (int i = 0; i < 8; ++i, x += 4) {
        p[i] = vld1q_f32(row + 4 * i);
        s1 += p[i] * x, s2 += p[i] * (x * x), s3 += p[i] * (x * x * x);
    }
    const float32x4_t s0 = ((p[0] + p[1]) + (p[2] + p[3])) + ((p[4] + p[5]) + (p[6] + p[7]));
    return {vaddvq_f32(s0), vaddvq_f32(s1), vaddvq_f32(s2), vaddvq_f32(s3)};
}

extern "C" void zelMomentsInTilef32V(const f32* src, u32 width, u32 height, u32 stride, f32* moments)
{
    momentsOf<f32>(Plane<const f32>{src, stride}, width, height, moments, width == 32 ? sumsOfFullRow : sumsOfRow<f32, f32>);
}
