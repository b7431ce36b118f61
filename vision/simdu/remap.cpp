// Remaps of four channels, four pixels side by side.
#include "vision/reference/scaling/sampling.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>

using namespace zel;

// Remaps an image of four-byte pixels by looking up a source position for each target pixel and
// blending the four pixels around it. For each strip of coordinates, findCorners fills the places
// with weights and an inside mask, fetch gathers the corner pixels, and blendFour mixes four
// results at once. Both later steps rely on the places, so findCorners comes first. Strips of
// fewer than four pixels take the scalar path instead.
constexpr std::size_t channels = 4, lanes = 4;

/// One channel of four pixels.
static float32x4_t channelOf(uint32x4_t pixels, u32 channel)
{
    constexpr uint32x4_t firstBytes = {0xFFFFFF00, 0xFFFFFF04, 0xFFFFFF08, 0xFFFFFF0C}; // the other indices give 0
    // The sum changes just the lowest byte of each index: channel 2 gives 0xFFFFFF02 in the first
    // lane, which is byte 2 of the first pixel, widened to 32 bits.
    const uint8x16_t indices = vreinterpretq_u8_u32(firstBytes + channel);
    return vcvtq_f32_u32(vreinterpretq_u32_u8(vqtbl1q_u8(vreinterpretq_u8_u32(pixels), indices)));
}

/// `weighted` for the four pixels of a strip from `first` on. Those that are not inside become 0.
static uint8x16_t blendFour(const Corners<channels>& corners, const Places<f32>& places, std::size_t first)
{
    // The left and the right corner of a pixel lie side by side, so this load parts them: val[0]
    // has the left ones, val[1] the right ones.
    const uint32x4x2_t top = vld2q_u32(reinterpret_cast<const u32*>(corners.top[first]));
    const uint32x4x2_t bottom = vld2q_u32(reinterpret_cast<const u32*>(corners.bottom[first]));
    const float32x4_t right = vld1q_f32(places.right + first), left = 1.0f - right;
    const float32x4_t down = vld1q_f32(places.down + first), up = 1.0f - down;
    int32x4_t pixels = vdupq_n_s32(0);
#pragma GCC unroll 4
    // Goes from the last channel to the first, because each insertion moves the earlier ones up by
    // 8 bits. Channel 0 ends in the lowest byte, which is first in memory.
    for (u32 channel = channels; channel-- > 0;) {
        const float32x4_t above = left * up * channelOf(top.val[0], channel) + right * up * channelOf(top.val[1], channel);
        const float32x4_t all =
            above + left * down * channelOf(bottom.val[0], channel) + right * down * channelOf(bottom.val[1], channel);
        // The conversion cuts off the fraction, so the addition before it makes it round.
        pixels = vsliq_n_s32(vcvtq_s32_f32(all + nearlyHalf), pixels, 8);
    }
    return vreinterpretq_u8_s32(pixels & vld1q_s32(places.inside + first));
}

extern "C" void zelRemapRGBA8888BLu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                      u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    const Source source{.data = src, .width = srcWidth, .height = srcHeight, .stride = srcStride, .margin = 1};
    const auto makeStrip = [&](const f32* x, const f32* y, std::size_t count, u8* out) {
        Places<f32> places;
        findCorners(x, y, count, source, places);
        // blendFour reads four places at once, which a shorter strip does not have.
        if (count < lanes) return sampleCorners<channels, weighted>(source, places, count, out);
        alignas(u32) Corners<channels> corners;
        fetch<channels>(source, places, count, corners);
        inSteps<lanes>(count, [&](std::size_t i) { vst1q_u8(out + i * channels, blendFour(corners, places, i)); });
    };
    eachStrip<channels>(source, mapped(Plane{mapX, mapStride}, Plane{mapY, mapStride}), {dstWidth, dstHeight}, makeStrip,
                        Plane{dst, dstStride});
}
