// Images of two values: one for the pixels above a threshold or within a range, and one for all others.
#include "vision/core/helpers.h"
#include "vision/simdu/vectors.h"

using namespace zel;

// Larger thresholds count as 255; cut to a byte, 256 would become 0.
static uint8x16_t levelOf(u32 threshold) { return vdupq_n_u8(std::min(threshold, 255u)); }

extern "C" void zelFilterThresholdu8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                      u32 threshold)
{
    // The mask of the comparison is the output itself, 255 or 0. A pixel equal to the threshold
    // gets 255.
    const auto marks = [level = levelOf(threshold)](uint8x16_t p) { return vcgeq_u8(p, level); };
    eachVector(width, height, Plane<u8>{dst, dstStride}, marks, Plane<const u8>{src, srcStride});
}

extern "C" void filterThresholdInvu8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                      u32 threshold)
{
    // Pixels equal to the threshold get 0, so the result is the inverse of zelFilterThresholdu8V
    // for every pixel.
    const auto marks = [level = levelOf(threshold)](uint8x16_t p) { return vcltq_u8(p, level); };
    eachVector(width, height, Plane<u8>{dst, dstStride}, marks, Plane<const u8>{src, srcStride});
}

extern "C" zelStatus zelFilterThresholdu8_v3V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              u32 threshold, u8 trueValue, u8 falseValue)
{
    const uint8x16_t level = levelOf(threshold), yes = vdupq_n_u8(trueValue), no = vdupq_n_u8(falseValue);
    // Here the comparison is strict: a pixel equal to the threshold gets falseValue.
    const auto marks = [=](uint8x16_t p) { return vbslq_u8(vcgtq_u8(p, level), yes, no); };
    eachVector(width, height, Plane<u8>{dst, dstStride}, marks, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelFilterThresholdRangeu8_v2V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                   u8 lowThresh, u8 highThresh, u8 trueValue, u8 falseValue)
{
    // For 200 to 100 the span would wrap around to 156 and let in 200 to 255 and 0 to 100, so an
    // empty range writes falseValue for both outcomes.
    const bool isEmpty = lowThresh > highThresh;
    const uint8x16_t low = vdupq_n_u8(lowThresh), span = vdupq_n_u8(highThresh - lowThresh);
    const uint8x16_t yes = vdupq_n_u8(isEmpty ? falseValue : trueValue), no = vdupq_n_u8(falseValue);
    // One comparison tests both ends, which belong to the range. For 100 to 150 the span is 50:
    // 150 gives 50 and passes, 99 gives 255 and fails.
    const auto marks = [=](uint8x16_t p) { return vbslq_u8(vcleq_u8(p - low, span), yes, no); }; // lower pixels wrap around
    eachVector(width, height, Plane<u8>{dst, dstStride}, marks, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelFilterThresholdRangeu8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                u8 lowThresh, u8 highThresh)
{
    return zelFilterThresholdRangeu8_v2V(src, width, height, srcStride, dst, dstStride, lowThresh, highThresh, 255, 0);
}
