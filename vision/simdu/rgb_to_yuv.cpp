// Rows of RGB to Y, Cb and Cr with full range. Here blue comes first in memory, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/reference/color/subsampling.h"
#include "vision/simdu/rgb.h"

using namespace zel;

namespace {

uint8x16_t luma(Colors colors)
{
    // The weights add up to 256, so white stays 255, and 255 * 256 still fits the 16 bits of a
    // sum.
    const uint16x8x2_t sums = weighted(colors, 77, 150, 29);
    return vrshrn_high_n_u16(vrshrn_n_u16(sums.val[0], 8), sums.val[1], 8);
}

/// (128 * own - greenWeight * green - otherWeight * other) / 256 + 128, rounded, and at most 255.
uint8x8_t colorDifference(uint8x8_t own, uint8x8_t green, u8 greenWeight, uint8x8_t other, u8 otherWeight)
{
    // The sum may wrap around below 0, but own has the weight 128 and the other two have 128
    // together, so as a signed word it is right: it stays within 255 * 128 = 32640.
    const uint16x8_t sum = vmlsl_u8(vmlsl_u8(vshll_n_u8(own, 7), green, vdup_n_u8(greenWeight)), other, vdup_n_u8(otherWeight));
    // Saturation matters at the upper end: 32640 / 256 rounds to 128, which becomes 127. Flipping
    // the top bit then adds 128, so pure blue has a Cb of 255, and grays give 128.
    return vreinterpret_u8_s8(vqrshrn_n_s16(vreinterpretq_s16_u16(sum), 8)) ^ 128;
}

Chroma chroma(uint8x8_t red, uint8x8_t green, uint8x8_t blue)
{
    return {colorDifference(blue, green, 85, red, 43), colorDifference(red, green, 107, blue, 21)};
}

// Narrowing keeps the low byte of each pair of lanes, which is the even one.
uint8x8_t evenLanes(uint8x16_t bytes) { return vmovn_u16(vreinterpretq_u16_u8(bytes)); }

// Where the chroma goes: blockToYuv calls put() for 8 samples at a time. The position counts
// samples, not pixels.
struct ToPlanes {
    u8 *cb, *cr;
    void put(std::size_t sample, Chroma chroma) const
    {
        vst1_u8(cb + sample, chroma.cb);
        vst1_u8(cr + sample, chroma.cr);
    }
};

// Like ToPlanes, but Cb and Cr alternate in one plane, so sample 8 begins at byte 16.
struct ToPairs {
    u8* pairs;
    void put(std::size_t sample, Chroma chroma) const
    {
        const uint8x8x2_t both{chroma.cb, chroma.cr};
        vst2_u8(pairs + 2 * sample, both);
    }
};

// A row counts as an image of height 1. There is no portable kernel to turn to here, so eachVector
// gets rows of any width.
template <class S> void toLuma(const u8* src, u8* dst, u32 width)
{
    eachVector<Pace{2}>(
        width, 1, Plane<u8>{dst, 0}, [](auto bytes) { return luma(unpack(S(), bytes)); }, pixelsOf<S::size>(src, 0));
}

/// With halved, the chroma of each two pixels is that of the first.
template <class S, bool halved, class Target>
[[gnu::always_inline]] inline void blockToYuv(const u8* src, u8* dstY, Target target, std::size_t x)
{
    const Colors c = loadColors<S>(src + S::size * x);
    vst1q_u8(dstY + x, luma(c));
    if constexpr (halved) {
        // x has to be even here, or the chroma would come from the second pixel of each pair.
        // toYuv sees to that by refusing odd widths.
        target.put(x / 2, chroma(evenLanes(c.red), evenLanes(c.green), evenLanes(c.blue)));
    } else {
        target.put(x, chroma(vget_low_u8(c.red), vget_low_u8(c.green), vget_low_u8(c.blue)));
        target.put(x + 8, chroma(vget_high_u8(c.red), vget_high_u8(c.green), vget_high_u8(c.blue)));
    }
}

/// Returns false for a row that is left to the portable kernel. The last block may overlap the one before.
template <class S, bool halved, class Target> bool toYuv(const u8* src, u8* dstY, Target target, u32 width)
{
    // Nothing has been written when this returns false, so the portable kernel can do the whole
    // row.
    if (width < colorBlock || (halved && width % 2)) return false;
    for (std::size_t i = 0; i < width / colorBlock; ++i) blockToYuv<S, halved>(src, dstY, target, i * colorBlock);
    // A row of 40 pixels has blocks at 0 and 16 and a last one at 24, which makes pixels 24 to 31
    // again from the source. So the output must not overwrite the source.
    if (width % colorBlock) blockToYuv<S, halved>(src, dstY, target, width - colorBlock);
    return true;
}

} // namespace

extern "C" void rgb5652yV(const u8* src, u8* dstY, u32 width) { toLuma<RedHigh565>(src, dstY, width); }
extern "C" void rgb8882yV(const u8* src, u8* dstY, u32 width) { toLuma<BlueFirst888>(src, dstY, width); }
extern "C" void rgba88882yV(const u8* src, u8* dstY, u32 width) { toLuma<BlueFirst8888>(src, dstY, width); }

// The flag for half width is a template argument, so subsampling has to be a constant.
#define DEFINE_SIMD_RGB_ROW_TO_PLANES(simd, portable, S, subsampling)                   \
    extern "C" void simd(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)      \
    {                                                                                   \
        if (!toYuv<S, subsampling.halfWidth>(src, dstY, ToPlanes{dstCb, dstCr}, width)) \
            portable(src, dstY, dstCb, dstCr, width);                                   \
    }
DEFINE_SIMD_RGB_ROW_TO_PLANES(rgb5652yuvpV, rgb5652yuvpC, RedHigh565, chroma444)
DEFINE_SIMD_RGB_ROW_TO_PLANES(rgb8882yuvpV, rgb8882yuvpC, BlueFirst888, chroma444)
DEFINE_SIMD_RGB_ROW_TO_PLANES(rgba88882yuvpV, rgba88882yuvpC, BlueFirst8888, chroma444)
DEFINE_SIMD_RGB_ROW_TO_PLANES(rgb5652yyuvpV, rgb5652yyuvpC, RedHigh565, chroma422)
DEFINE_SIMD_RGB_ROW_TO_PLANES(rgb8882yyuvpV, rgb8882yyuvpC, BlueFirst888, chroma422)
DEFINE_SIMD_RGB_ROW_TO_PLANES(rgba88882yyuvpV, rgba88882yyuvpC, BlueFirst8888, chroma422)

#define DEFINE_SIMD_RGB_ROW_TO_PAIRS(simd, portable, S, subsampling)                                                   \
    extern "C" void simd(const u8* src, u8* dstY, u8* dstCbCr, u32 width)                                              \
    {                                                                                                                  \
        if (!toYuv<S, subsampling.halfWidth>(src, dstY, ToPairs{dstCbCr}, width)) portable(src, dstY, dstCbCr, width); \
    }
DEFINE_SIMD_RGB_ROW_TO_PAIRS(rgb5652yuvV, rgb5652yuvC, RedHigh565, chroma444)
DEFINE_SIMD_RGB_ROW_TO_PAIRS(rgb8882yuvV, rgb8882yuvC, BlueFirst888, chroma444)
DEFINE_SIMD_RGB_ROW_TO_PAIRS(rgba88882yuvV, rgba88882yuvC, BlueFirst8888, chroma444)
DEFINE_SIMD_RGB_ROW_TO_PAIRS(rgb5652yyuvV, rgb5652yyuvC, RedHigh565, chroma422)
DEFINE_SIMD_RGB_ROW_TO_PAIRS(rgb8882yyuvV, rgb8882yyuvC, BlueFirst888, chroma422)
DEFINE_SIMD_RGB_ROW_TO_PAIRS(rgba88882yyuvV, rgba88882yyuvC, BlueFirst8888, chroma422)
