// Enlarges images with a cubic filter, 8 bytes a step.
#include "vision/reference/scaling/polyphase.h"
#include "vision/core/log.h"
#include <arm_neon.h>
#include <span>

using namespace zel;

namespace {
/// Picks the pixels for each step from one window of the line. That is wide enough unless the image gets much narrower.
template <std::size_t channels> class WindowAcross {
public:
    WindowAcross(s64 start, s64 step, std::size_t width) : rest_{start, step, width}, groups_(width / pixels)
    {
        while (groups_ && rest_.width >= pixels && prepare(groups_[groupCount_], rest_.start, step)) {
            ++groupCount_;
            rest_.start += s64(pixels) * step;
            rest_.width -= pixels;
        }
    }
    explicit operator bool() const { return bool(groups_); }

    void operator()(const u8* line, u8* out) const
    {
        for (const Group& group : std::span(groups_.data(), groupCount_)) {
            const uint8x16_t window = vld1q_u8(line + group.start);
            uint16x8_t places = vld1q_u16(group.places);
            int32x4_t low{}, high{};
            for (std::size_t i = 0; i < 4; ++i, places += vdupq_n_u16(channels)) {
                const int16x8_t values = vreinterpretq_s16_u8(vqtbl1q_u8(window, vreinterpretq_u8_u16(places)));
                const int16x8_t weights = vld1q_s16(group.weights[i]);
                low = vmlal_s16(low, vget_low_s16(values), vget_low_s16(weights));
                high = vmlal_high_s16(high, values, weights);
            }
            vst1_u8(out, vqmovn_u16(vqrshrun_high_n_s32(vqrshrun_n_s32(low, 9), high, 9)));
            out += lanes;
        }
        rest_(line, out);
    }

private:
    static constexpr std::size_t lanes = 8, pixels = lanes / channels;
    static constexpr u16 zeroAbove = 0xFF00; // a place outside the window picks 0, which widens a byte
    struct alignas(16) Group {
        u16 places[lanes]; // of the first of four bytes, in the window
        s16 weights[4][lanes];
        s64 start; // of the window in the line
    };

    /// False if the window is too small.
    static bool prepare(Group& group, s64 position, s64 step)
    {
        group.start = Taps(position).first * s64(channels);
        for (std::size_t lane = 0; lane < lanes; ++lane) {
            const Taps taps(position + s64(lane / channels) * step);
            const std::size_t place = std::size_t(taps.first * s64(channels) - group.start) + lane % channels;
            if (place + 3 * channels >= lineWindow) return false;
            group.places[lane] = u16(zeroAbove | place);
            for (std::size_t i = 0; i < 4; ++i) group.weights[i][lane] = taps.weights[i];
        }
        return true;
    }

    PlainAcross<channels> rest_; // for the pixels behind the groups
    Scratch<Group> groups_;
    std::size_t groupCount_ = 0;
};
} // namespace

extern "C" void zelScaleUpPolyu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    if (!enlargeSmoothly<1, WindowAcross>({src, srcStride}, {srcWidth, srcHeight}, {dst, dstStride}, {dstWidth, dstHeight}))
        logNoMemory(__func__);
}

extern "C" void zelScaleUpPolyInterleaveu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                            u32 dstHeight, u32 dstStride)
{
    if (!enlargeSmoothly<2, WindowAcross>({src, srcStride}, {srcWidth, srcHeight}, {dst, dstStride}, {dstWidth, dstHeight}))
        logNoMemory(__func__);
}
