// Pixels that are brighter than their surroundings.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/filters/filters.h"

using namespace zel;

/// Tells pixels above mean - value from the others. dst holds the means before.
extern "C" void adaptiveThresholdC(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                   zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    const s16 offset = s16(std::clamp(value, -256, 256));
    const bool inverse = thresholdType == ZELVI_THRESH_BINARY_INV;
    const u8 above = inverse ? 0 : maxValue, below = inverse ? maxValue : 0;
    eachPixel(
        width, height, Plane<u8>{dst, dstStride}, [=](u8 p, u8 mean) { return s16(p + offset) > mean ? above : below; },
        Plane<const u8>{src, srcStride}, Plane<const u8>{dst, dstStride});
}
ZEL_SAME(adaptiveThresholdC, adaptiveThresholdV)

using MeanFilter = void(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride);

/// A Gaussian filter that also writes the pixels at the edges.
template <auto gaussian> static void withEdges(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    constexpr s32 blurBorder = 1;
    gaussian(src, width, height, srcStride, dst, dstStride, blurBorder);
}

/// The means of the window around each pixel. The pixels at the edges repeat beyond them, so that an even image is even there.
template <class Box> static void boxMeans(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    filter<Box>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, ZELVI_BORDER_REPLICATE);
}
template <> void boxMeans<Box3>(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelBoxFilter3x3u8_v2V(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_REPLICATE, 0);
}

/// An unknown type clears all pixels.
static void thresholdByMeans(MeanFilter* writeMeans, const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                             zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    if (thresholdType > ZELVI_THRESH_BINARY_INV) {
        for (std::size_t y = 0; y < height; ++y) std::fill_n(dst + y * dstStride, width, 0);
        return;
    }
    writeMeans(src, width, height, srcStride, dst, dstStride);
    core::word(adaptiveThreshold_)(src, width, height, srcStride, maxValue, thresholdType, value, dst, dstStride);
}

#define DEFINE_ADAPTIVE_THRESHOLD(name, writeMeans)                                                                     \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue, zelThreshType thresholdType, \
                         s32 value, u8* dst, u32 dstStride)                                                             \
    {                                                                                                                   \
        thresholdByMeans(writeMeans, src, width, height, srcStride, maxValue, thresholdType, value, dst, dstStride);    \
    }

DEFINE_ADAPTIVE_THRESHOLD(zelAdaptiveThresholdGaussian3x3u8C, withEdges<zelFilterGaussian3x3u8V>)
DEFINE_ADAPTIVE_THRESHOLD(zelAdaptiveThresholdGaussian5x5u8C, withEdges<zelFilterGaussian5x5u8V>)
DEFINE_ADAPTIVE_THRESHOLD(zelAdaptiveThresholdGaussian11x11u8C, withEdges<zelFilterGaussian11x11u8V>)
DEFINE_ADAPTIVE_THRESHOLD(zelAdaptiveThresholdMean3x3u8C, boxMeans<Box3>)
DEFINE_ADAPTIVE_THRESHOLD(zelAdaptiveThresholdMean5x5u8C, boxMeans<Box5>)
DEFINE_ADAPTIVE_THRESHOLD(zelAdaptiveThresholdMean11x11u8C, boxMeans<Box11>)
