// Affine warps in fixed point, 8 pixels a step.
#include "vision/reference/scaling/affine.h"
#include "vision/simdu/gather.h"

using namespace zel;
using namespace zel::simd;

/// Calls make(offsets, right, down, dst) for each 8 pixels of a line, and leaves the rest to `portable`. All offsets of a strip
/// are found first, so that they reach the loads through memory: that takes fewer instructions than lane by lane. `shift` is
/// added to the positions.
template <u32 channels = 1>
static void eachEight(SampleLine* portable, u32 shift, const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst,
                      auto make)
{
    const std::size_t whole = fitsPositions(src.width, src.height, src.stride) ? count / 8 * 8 : 0;
    EightPositions positions(u32(from.x) + shift, u32(from.y) + shift, u32(step.x), u32(step.y));
    for (std::size_t x = 0; x < whole; x += strip) {
        const std::size_t part = std::min(strip, whole - x);
        u32 offsets[strip];
        uint16x8_t right[strip / 8], down[strip / 8];
        for (std::size_t i = 0; i < part / 8; ++i) {
            positions.storeOffsets<channels>(u32(src.stride), offsets + 8 * i);
            right[i] = positions.right();
            down[i] = positions.down();
            positions.move(8 * u32(step.x), 8 * u32(step.y));
        }
        for (std::size_t i = 0; i < part / 8; ++i) make(offsets + 8 * i, right[i], down[i], dst + channels * (x + 8 * i));
    }
    if (whole < count) portable(src, from + step * s64(whole), step, count - whole, dst + channels * whole);
}

/// (b - a) * distance, rounded after a shift. Distances count 1/65536.
template <int shift> static int16x8_t partOfWay(int16x8_t a, int16x8_t b, uint16x8_t distance)
{
    // 32768 less, a distance is a signed factor. The sums begin with what that takes away.
    const int16x8_t way = b - a, less = vreinterpretq_s16_u16(distance ^ 0x8000);
    const int32x4_t low = vmlal_s16(vshll_n_s16(vget_low_s16(way), 15), vget_low_s16(way), vget_low_s16(less));
    const int32x4_t high = vmlal_high_s16(vshll_high_n_s16(way, 15), way, less);
    return vrshrn_high_n_s32(vrshrn_n_s32(low, shift), high, shift);
}

void zel::sampleNearestLineV(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    constexpr u32 half = 32768;
    eachEight(sampleNearestLineC, half, src, from, step, count, dst,
              [image = src.data](const u32* offsets, uint16x8_t, uint16x8_t, u8* out) {
                  for (std::size_t i = 0; i < 8; ++i) out[i] = image[offsets[i]];
              });
}

void zel::sampleAcrossLineV(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    eachEight(sampleAcrossLineC, 0, src, from, step, count, dst,
              [image = src.data](const u32* offsets, uint16x8_t right, uint16x8_t, u8* out) {
                  const Neighbours pixels = neighboursAt(image, offsets);
                  vst1_u8(out, vqmovun_s16(pixels.left + partOfWay<16>(pixels.left, pixels.right, right)));
              });
}

void zel::sampleBilinearLineV(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    eachEight(sampleBilinearLineC, 0, src, from, step, count, dst,
              [image = src.data, stride = src.stride](const u32* offsets, uint16x8_t right, uint16x8_t down, u8* out) {
                  const auto across = [=](Neighbours p) { return (p.left << 7) + partOfWay<9>(p.left, p.right, right); };
                  const int16x8_t top = across(neighboursAt(image, offsets));
                  const int16x8_t bottom = across(neighboursAt(image + stride, offsets));
                  vst1_u8(out, vqrshrun_n_s16(top + partOfWay<16>(top, bottom, down), 7));
              });
}

// ---- Three channels --------------------------------------------------------------------------

/// The weights of the pixels before, at and behind each position, in one direction.
struct CubicWeights {
    explicit CubicWeights(uint16x4_t fraction)
    {
        const float32x4_t t = vcvtq_n_f32_u32(vmovl_u16(fraction), 16);
        of[0] = farWeight(1.0f + t);
        of[1] = nearWeight(t);
        of[2] = nearWeight(1.0f - t);
    }
    float32x4_t of[3];
};

/// Each channel of four pixels, from 3x3 around each. `offsets` lead to the first ones of these. Sums add up in the order of
/// the portable version.
static int32x4x3_t cubicMeans(const u8* image, std::size_t stride, const u32* offsets, CubicWeights across, CubicWeights down)
{
    constexpr uint32x4_t firstBytes = {0xFFFFFF00, 0xFFFFFF10, 0xFFFFFF20, 0xFFFFFF30}; // the other indices give 0
    float32x4_t total{}, sums[3]{};
#pragma GCC unroll 3
    for (std::size_t j = 0; j < 3; ++j, image += stride) {
        const uint8x16x4_t pixels = {vld1q_u8(image + offsets[0]), vld1q_u8(image + offsets[1]), vld1q_u8(image + offsets[2]),
                                     vld1q_u8(image + offsets[3])};
#pragma GCC unroll 3
        for (u32 i = 0; i < 3; ++i) {
            const float32x4_t weight = across.of[i] * down.of[j];
            total += weight;
#pragma GCC unroll 3
            for (u32 c = 0; c < 3; ++c) {
                const uint8x16_t places = vreinterpretq_u8_u32(firstBytes + (3 * i + c));
                const float32x4_t values = vcvtq_f32_u32(vreinterpretq_u32_u8(vqtbl4q_u8(pixels, places)));
                sums[c] += weight * values;
            }
        }
    }
    const auto mean = [=](float32x4_t sum) { return vcvtq_s32_f32(sum / total + 0.5f); };
    return {mean(sums[0]), mean(sums[1]), mean(sums[2])};
}

void zel::sampleCubicLineV(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    const u8* const upAndLeft = src.data - src.stride - 3; // where the first pixel for the position (0, 0) would lie
    eachEight<3>(sampleCubicLineC, 0, src, from, step, count, dst,
                 [image = upAndLeft, stride = src.stride](const u32* offsets, uint16x8_t right, uint16x8_t down, u8* out) {
                     const int32x4x3_t first = cubicMeans(image, stride, offsets, CubicWeights(vget_low_u16(right)),
                                                          CubicWeights(vget_low_u16(down)));
                     const int32x4x3_t second = cubicMeans(image, stride, offsets + 4, CubicWeights(vget_high_u16(right)),
                                                           CubicWeights(vget_high_u16(down)));
                     uint8x8x3_t pixels;
                     for (int c = 0; c < 3; ++c)
                         pixels.val[c] = vqmovun_s16(vqmovn_high_s32(vqmovn_s32(first.val[c]), second.val[c]));
                     vst3_u8(out, pixels);
                 });
}
