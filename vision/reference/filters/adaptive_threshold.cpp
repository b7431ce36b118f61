// Pixels that are brighter than their surroundings.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"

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

/// The filter writes the means. An unknown type clears all pixels.
#define ADAPTIVE_THRESHOLD(name, filter, ...)                                                                          \
    extern "C" void zelAdaptiveThreshold##name##u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,  \
                                                    zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)    \
    {                                                                                                                  \
        if (thresholdType > ZELVI_THRESH_BINARY_INV) {                                                                 \
            for (std::size_t y = 0; y < height; ++y) std::fill_n(dst + y * dstStride, width, 0);                       \
            return;                                                                                                    \
        }                                                                                                              \
        filter(src, width, height, srcStride, dst, dstStride __VA_OPT__(, ) __VA_ARGS__);                              \
        core::word(adaptiveThreshold_)(src, width, height, srcStride, maxValue, thresholdType, value, dst, dstStride); \
    }

ADAPTIVE_THRESHOLD(Gaussian3x3, zelFilterGaussian3x3u8V, 1)
ADAPTIVE_THRESHOLD(Gaussian5x5, zelFilterGaussian5x5u8V, 1)
ADAPTIVE_THRESHOLD(Gaussian11x11, zelFilterGaussian11x11u8V, 1)
ADAPTIVE_THRESHOLD(Mean3x3, zelBoxFilter3x3u8V)
ADAPTIVE_THRESHOLD(Mean5x5, zelBoxFilter5x5u8V)
ADAPTIVE_THRESHOLD(Mean11x11, zelBoxFilter11x11u8V)
