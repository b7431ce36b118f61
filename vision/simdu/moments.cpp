// Raw moments of tiles.
#include "vision/reference/segmentation/moments.h"
#include <arm_neon.h>

using namespace zel;

/// A row of 32 pixels, four by four. So the sums are rounded in another order.
static std::array<f32, 4> sumsOfFullRow(const f32* row, u32)
{
    float32x4_t p[8], s1{}, s2{}, s3{}, x{0, 1, 2, 3};
    for (int i = 0; i < 8; ++i, x += 4) {
        p[i] = vld1q_f32(row + 4 * i);
        s1 += p[i] * x;
        s2 += p[i] * (x * x);
        s3 += p[i] * (x * x * x);
    }
    const float32x4_t s0 = ((p[0] + p[1]) + (p[2] + p[3])) + ((p[4] + p[5]) + (p[6] + p[7]));
    return {vaddvq_f32(s0), vaddvq_f32(s1), vaddvq_f32(s2), vaddvq_f32(s3)};
}

extern "C" void zelMomentsInTilef32V(const f32* src, u32 width, u32 height, u32 stride, f32* moments)
{
    momentsOf<f32>(Plane<const f32>{src, stride}, width, height, moments, width == 32 ? sumsOfFullRow : sumsOfRow<f32, f32>);
}

/// The sums of pixel, x * pixel, x^2 * pixel and x^3 * pixel over a row of 32 bytes.
static uint32x4_t sumsOfBytes(const u8* row)
{
    uint16x8_t s0{}, s1{};
    uint32x4_t s2{}, s3{};
    for (std::size_t x = 0; x < tileSize; x += 8) {
        const uint16x8_t pixels = vmovl_u8(vld1_u8(row + x));
        const auto addTimes = [=](uint32x4_t sums, uint16x8_t factors) {
            return vmlal_high_u16(vmlal_u16(sums, vget_low_u16(pixels), vget_low_u16(factors)), pixels, factors);
        };
        s0 += pixels;
        s1 += pixels * vld1q_u16(&powers[1][x]);
        s2 = addTimes(s2, vld1q_u16(&powers[2][x]));
        s3 = addTimes(s3, vld1q_u16(&powers[3][x]));
    }
    return vpaddq_u32(vpaddq_u32(vpaddlq_u16(s0), vpaddlq_u16(s1)), vpaddq_u32(s2, s3));
}

extern "C" void zelMomentsInTileu8V(const u8* src, u32 width, u32 height, u32 stride, f32* moments)
{
    if (width != tileSize) return zelMomentsInTileu8C(src, width, height, stride, moments);
    float32x4_t m[4] = {}; // m[q][p] is the sum of x^p * y^q * pixel, where p + q is up to 3
    for (u32 y = 0; y < height; ++y) {
        uint32x4_t terms = sumsOfBytes(Plane{src, stride}.row(y));
        for (float32x4_t& sums : m) {
            sums += vcvtq_f32_s32(vreinterpretq_s32_u32(terms));
            terms *= y;
        }
    }
    const f32 ordered[] = {m[0][0], m[0][1], m[1][0], m[0][2], m[1][1], m[2][0], m[0][3], m[1][2], m[2][1], m[3][0]};
    std::ranges::copy(ordered, moments);
}

/// The same sums over a row of 32 integers.
static std::array<s64, 4> sumsOfIntegers(const s32* row, u32)
{
    int64x2_t sums[4] = {};
#pragma GCC unroll 8
    for (s32 left = 0; left < s32(tileSize); left += 4) {
        const int32x4_t pixels = vld1q_s32(row + left), x = int32x4_t{0, 1, 2, 3} + left;
        const auto addTimes = [=](int64x2_t& to, int32x4_t factors) {
            to = vmlal_high_s32(vmlal_s32(to, vget_low_s32(pixels), vget_low_s32(factors)), pixels, factors);
        };
        sums[0] = vpadalq_s32(sums[0], pixels);
        addTimes(sums[1], x);
        addTimes(sums[2], x * x);
        addTimes(sums[3], x * x * x);
    }
    return {vaddvq_s64(sums[0]), vaddvq_s64(sums[1]), vaddvq_s64(sums[2]), vaddvq_s64(sums[3])};
}

extern "C" void zelMomentsInTiles32V(const s32* src, u32 width, u32 height, u32 stride, f32* moments)
{
    if (width != tileSize) return zelMomentsInTiles32C(src, width, height, stride, moments);
    momentsOf<s64>(Plane{src, stride}, width, height, moments, sumsOfIntegers);
}
