// Images of two values: one for the pixels above a threshold or within a range, and one for all others.
#include "vision/core/helpers.h"
#include "vision/core/loops.h"
#include <cfloat>

using namespace zel;

/// What the rule makes of each pixel.
template <class Rule> static void decide(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, Rule rule)
{
    // With `y` as std::size_t the offsets don't wrap at 2^32 on a 64-bit platform.
    for (std::size_t y = 0; y < height; ++y)
        forEach(width, [=, in = src + y * srcStride, out = dst + y * dstStride](std::size_t x) { out[x] = rule(in[x]); });
}

extern "C" void zelFilterThresholdu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                      u32 threshold)
{
    // As a u8, 256 would become 0 and let every pixel pass. Capped to 255, it still admits pixels
    // of 255.
    const u8 level = std::min(threshold, 255u);
    decide(src, width, height, srcStride, dst, dstStride, [=](u8 p) { return p >= level ? 255 : 0; });
}
ZEL_NEON(zelFilterThresholdu8C, zelFilterThresholdu8V)

extern "C" void filterThresholdInvu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                      u32 threshold)
{
    // The cap is that of zelFilterThresholdu8C, so for the same threshold the two images are exact
    // opposites.
    const u8 level = std::min(threshold, 255u);
    decide(src, width, height, srcStride, dst, dstStride, [=](u8 p) { return p < level ? 255 : 0; });
}
ZEL_NEON(filterThresholdInvu8C, filterThresholdInvu8V)

/// Pixels have to be above the threshold here, not at it.
extern "C" zelStatus zelFilterThresholdu8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              u32 threshold, u8 trueValue, u8 falseValue)
{
    // The cap changes no result here: no u8 lies above 255, so from 255 on everything becomes
    // falseValue.
    const u8 level = std::min(threshold, 255u);
    decide(src, width, height, srcStride, dst, dstStride, [=](u8 p) { return p > level ? trueValue : falseValue; });
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelFilterThresholdu8_v3C, zelFilterThresholdu8_v3V)

extern "C" zelStatus zelFilterThresholdRangeu8_v2C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                   u8 lowThresh, u8 highThresh, u8 trueValue, u8 falseValue)
{
    // Both ends belong to the range. With lowThresh above highThresh no pixel is in it.
    decide(src, width, height, srcStride, dst, dstStride,
           [=](u8 p) { return ((p >= lowThresh) & (p <= highThresh)) ? trueValue : falseValue; });
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelFilterThresholdRangeu8_v2C, zelFilterThresholdRangeu8_v2V)

extern "C" zelStatus zelFilterThresholdRangeu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                u8 lowThresh, u8 highThresh)
{
    return zelFilterThresholdRangeu8_v2C(src, width, height, srcStride, dst, dstStride, lowThresh, highThresh, 255, 0);
}
ZEL_NEON(zelFilterThresholdRangeu8C, zelFilterThresholdRangeu8V)

// ---- A threshold that the image gives --------------------------------------------------------

/// The level up to which pixels are dark, so that dark and bright ones differ most (Otsu's method).
static u32 levelBetween(const u8* src, u32 width, u32 height, u32 srcStride)
{
    s32 histogram[256];
    zelImageIntensityHistogramC(src, srcStride, 0, 0, width, height, histogram);
    f64 total = 0;
    for (s32 i = 0; i < 256; ++i) total += f64(i) * histogram[i];
    const f64 part = 1 / (f64(width) * height), mean = total * part;

    f64 dark = 0, darkMean = 0, best = 0; // `dark` is the share of pixels up to a level
    u32 level = 0;
    for (u32 i = 0; i < 256; ++i) {
        const f64 share = histogram[i] * part;
        // Turns the mean back into a sum over the share of dark pixels. This has to happen while
        // `dark` still lacks level i.
        darkMean *= dark;
        dark += share;
        const f64 bright = 1 - dark;
        // With nearly all pixels on one side, a division below would be by about zero. An image of
        // a single value skips each level this way and gets level 0.
        if (std::min(dark, bright) < FLT_EPSILON || std::max(dark, bright) > 1 - FLT_EPSILON) continue;
        darkMean = (darkMean + share * i) / dark;
        // The mean of the bright pixels follows from the whole: mean = dark * darkMean + bright *
        // brightMean.
        const f64 difference = darkMean - (mean - dark * darkMean) / bright;
        const f64 variance = difference * (dark * bright * difference);
        // Of equal variances the lowest level wins. Two pixels of 10 and 200 give 0.25 * 190^2 =
        // 9025 at each level from 10 to 199, so the result is 10.
        if (variance > best) {
            best = variance;
            level = i;
        }
    }
    return level;
}

extern "C" void zelFilterThresholdOtsuu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                          zelThreshType thresholdType)
{
    const auto threshold = thresholdType == ZELVI_THRESH_BINARY_INV ? core::word(filterThresholdInvu8_) : zelFilterThresholdu8V;
    // The level is the last dark one, but the threshold admits pixels at its own value, hence 1
    // more: level 10 becomes threshold 11. Level 255 can't win, as nothing is brighter, so the sum
    // stays within a u8.
    threshold(src, width, height, srcStride, dst, dstStride, levelBetween(src, width, height, srcStride) + 1);
}
