// Smoothing that keeps edges, 16 pixels at a time. Each lane does the operations of the portable version in their order.
#include "vision/reference/filters/bilateral.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>

using namespace zel;

static constexpr std::size_t lanes = 16;

static float32x4x4_t floatsOf(uint8x16_t bytes)
{
    const uint16x8_t low = vmovl_u8(vget_low_u8(bytes)), high = vmovl_high_u8(bytes);
    return {vcvtq_f32_u32(vmovl_u16(vget_low_u16(low))), vcvtq_f32_u32(vmovl_high_u16(low)),
            vcvtq_f32_u32(vmovl_u16(vget_low_u16(high))), vcvtq_f32_u32(vmovl_high_u16(high))};
}

/// The entries for four indices, which are the bytes of a word.
static float32x4_t lookUp(const DifferenceWeights& table, u32 indices)
{
    return float32x4_t{table[indices & 255], table[indices >> 8 & 255], table[indices >> 16 & 255], table[indices >> 24]};
}
static float32x4x4_t lookUp(const DifferenceWeights& table, uint8x16_t indices)
{
    const uint32x4_t words = vreinterpretq_u32_u8(indices);
    return {lookUp(table, words[0]), lookUp(table, words[1]), lookUp(table, words[2]), lookUp(table, words[3])};
}

/// The lowest bytes of 16 words.
static uint8x16_t bytesOf(const int32x4x4_t& words)
{
    const auto halves = [](int32x4_t a, int32x4_t b) { return vreinterpretq_u16_s16(vmovn_high_s32(vmovn_s32(a), b)); };
    return vmovn_high_u16(vmovn_u16(halves(words.val[0], words.val[1])), halves(words.val[2], words.val[3]));
}

template <s32 radius>
static uint8x16_t meansOfDisks(const u8* centres, std::ptrdiff_t pitch, const DistanceWeights<radius>& distances,
                               const DifferenceWeights& differences)
{
    const uint8x16_t own = vld1q_u8(centres);
    float32x4_t sums[4] = {}, totals[4] = {};
    for (std::size_t i = 0; i < distances.size(); ++i) {
        const uint8x16_t others = vld1q_u8(centres + disk<radius>[i].y * pitch + disk<radius>[i].x);
        const float32x4x4_t likeness = lookUp(differences, vabdq_u8(others, own)), pixels = floatsOf(others);
        for (int k = 0; k < 4; ++k) {
            const float32x4_t weights = likeness.val[k] * distances[i];
            sums[k] += weights * pixels.val[k];
            totals[k] += weights;
        }
    }
    int32x4x4_t means, hasWeight;
    for (int k = 0; k < 4; ++k) {
        means.val[k] = vcvtq_s32_f32(sums[k] / totals[k] + 0.5f);
        hasWeight.val[k] = vreinterpretq_s32_u32(vcgtzq_f32(totals[k]));
    }
    return vbslq_u8(bytesOf(hasWeight), bytesOf(means), own);
}

template <s32 radius>
zelStatus zel::smoothByVectors(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst,
                               const DistanceWeights<radius>& distances, const DifferenceWeights& differences)
{
    if (width < lanes) return smooth<radius>(src, width, height, dst, distances, differences);
    const std::size_t pitch = std::size_t(width) + 2 * radius;
    const Scratch<u8> framed(pitch * (std::size_t(height) + 2 * radius));
    if (!framed) return ZELVI_ERROR_NO_MEMORY;
    copyFramed<1>(src, width, height, framed.data(), radius, radius, ZELVI_BORDER_CONSTANT, u8(0));
    for (std::size_t y = 0; y < height; ++y) {
        const u8* const centres = &framed[(y + radius) * pitch + radius];
        inSteps<lanes>(width, [&](std::size_t x) {
            vst1q_u8(dst.row(y) + x, meansOfDisks<radius>(centres + x, std::ptrdiff_t(pitch), distances, differences));
        });
    }
    return ZELVI_SUCCESS;
}
template Smoothing<2> zel::smoothByVectors<2>;
template Smoothing<3> zel::smoothByVectors<3>;
template Smoothing<4> zel::smoothByVectors<4>;
