// Pixels of three channels between those of a source, four side by side.
#include "vision/reference/scaling/sampling.h"
#include "vision/simdu/row_window.h"
#include "vision/simdu/steps.h"

using namespace zel;

constexpr std::size_t channels = 3, lanes = 4;

/// One channel of four pixels: the left one of each pair, and the right one less that.
struct Slope {
    float32x4_t start, rise;
};
static Slope slopeOf(const RowWindow<2>& pairs, u32 channel)
{
    constexpr uint32x4_t firstBytes = {0xFFFFFF00, 0xFFFFFF08, 0xFFFFFF10, 0xFFFFFF18}; // the other indices give 0
    const auto pick = [&](u32 byte) { return vreinterpretq_s32_u8(pairs.at(vreinterpretq_u8_u32(firstBytes + byte))); };
    const int32x4_t left = pick(channel), right = pick(channels + channel);
    return {vcvtq_f32_s32(left), vcvtq_f32_s32(right - left)};
}

/// `truncated` for the four pixels of a strip from `first` on, in the low 24 bits of each lane.
static uint32x4_t blendFour(const Corners<channels>& corners, const Places<f32>& places, std::size_t first)
{
    const RowWindow<2> top(corners.top[first]), bottom(corners.bottom[first]);
    const float32x4_t right = vld1q_f32(places.right + first), down = vld1q_f32(places.down + first);
    int32x4_t pixels{};
#pragma GCC unroll 3
    for (u32 channel = channels; channel-- > 0;) {
        const Slope a = slopeOf(top, channel), b = slopeOf(bottom, channel);
        const float32x4_t above = right * a.rise + a.start, below = right * b.rise + b.start;
        pixels = vsliq_n_s32(vcvtq_s32_f32(above + down * (below - above)), pixels, 8);
    }
    return vreinterpretq_u32_s32(pixels & vld1q_s32(places.inside + first));
}

void zel::sampleThreeChannelsV(const Source& src, const Places<f32>& places, std::size_t count, u8* dst)
{
    if (count < lanes) return sampleThreeChannelsC(src, places, count, dst);
    Corners<channels> corners;
    fetch<channels>(src, places, count, corners);
    inSteps<lanes>(count, [&](std::size_t i) {
        constexpr uint8x16_t packed = {0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14, 255, 255, 255, 255};
        const uint8x16_t bytes = vqtbl1q_u8(vreinterpretq_u8_u32(blendFour(corners, places, i)), packed);
        vst1_u8(dst + i * channels, vget_low_u8(bytes));
        const u32 last = vgetq_lane_u32(vreinterpretq_u32_u8(bytes), 2);
        std::memcpy(dst + i * channels + 8, &last, sizeof last);
    });
}
