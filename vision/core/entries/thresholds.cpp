// Thresholds for whole images and for each pixel's neighbourhood, normalisation with that neighbourhood. In the log, calls that
// work in place show twice.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- One threshold for all pixels ------------------------------------------------------------

ZEL_API void zelFilterThresholdu8(const u8* src, u32 width, u32 height, u8* dst, u32 threshold)
{
    // Passes the width as both strides, since packed u8 rows are width bytes long, and so uses the
    // same row as zelFilterThresholdu8_v2. A 640 x 480 image goes on with strides 640 and 640, and
    // the two conditions judge those same numbers. The argument order of the row is that of _v2,
    // so both functions must change together.
    return CALL_ROW(ZEL_API_FilterThresholdu8, DSP_IF(suitsDsp<8>(src, width, height, width, dst, width)),
                    GPU_IF(alignedRows(src, width, width, dst, width)))(src, width, height, width, dst, width, threshold);
}

ZEL_API void zelFilterThresholdu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, u32 threshold)
{
    // This must come before the conditions and the call, because both read the strides. A stride
    // of 0 stands for packed rows and becomes width * sizeof(u8), so 0 turns into 640 for a width
    // of 640, while a stride of 704 stays 704.
    packedIfZero<u8>(width, srcStride, dstStride);
    // The test for work in place compares the two start addresses and nothing else. Buffers that
    // overlap but start at different addresses, such as dst == src + 1, do not count as in place.
    return CALL_ROW(ZEL_API_FilterThresholdu8, DSP_IF(suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))
        .traceTwiceIf(src == dst)(src, width, height, srcStride, dst, dstStride, threshold);
}

// The caller chooses both output values here, so this needs a row of its own with two more
// arguments than _v2. It also hands the row's zelStatus back, where the two functions above return
// nothing.
ZEL_API zelStatus zelFilterThresholdu8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                          u32 threshold, u8 trueValue, u8 falseValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    // No DSP or GPU condition is stated for this row, so pointer alignment and stride multiples
    // play no part in this function.
    return CALL_ROW(ZEL_API_FilterThresholdu8_v3)
        .traceTwiceIf(src == dst)(src, width, height, srcStride, dst, dstStride, threshold, trueValue, falseValue);
}

// The bounds go low first, then high. Both are u8, so a call with the two swapped still compiles,
// and they are passed on in the order given.
ZEL_API zelStatus zelFilterThresholdRangeu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                            u8 lowThresh, u8 highThresh)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterThresholdRangeu8)
        .traceTwiceIf(src == dst)(src, width, height, srcStride, dst, dstStride, lowThresh, highThresh);
}

ZEL_API zelStatus zelFilterThresholdRangeu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                               u8 lowThresh, u8 highThresh, u8 trueValue, u8 falseValue)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    // Four u8 values stand side by side here: low, high, true, false. The compiler cannot tell
    // them apart, so their order has to match the row's by hand.
    return CALL_ROW(ZEL_API_FilterThresholdRangeu8_v2)
        .traceTwiceIf(src == dst)(src, width, height, srcStride, dst, dstStride, lowThresh, highThresh, trueValue, falseValue);
}

// No threshold comes in from the caller, just the type of thresholding. The conditions are those
// of zelFilterThresholdu8_v2.
ZEL_API void zelFilterThresholdOtsuu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                      zelThreshType thresholdType)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterThresholdOtsuu8, DSP_IF(suitsDsp<8>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(alignedRows(src, width, srcStride, dst, dstStride)))
        .traceTwiceIf(src == dst)(src, width, height, srcStride, dst, dstStride, thresholdType);
}

// ---- A threshold for each pixel --------------------------------------------------------------

ZEL_API void zelAdaptiveThresholdGaussian11x11u8(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                                 zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    // Strides are settled first because the DSP condition below tests them for multiples of 4.
    packedIfZero<u8>(width, srcStride, dstStride);
    // Aligned start addresses and strides that are multiples of 4 together put the start of every
    // row on a multiple of 4. Unlike in the filters above, dst follows the threshold arguments,
    // and value is signed, so it may be negative.
    return CALL_ROW(ZEL_API_AdaptiveThresholdGaussian11x11u8,
                    DSP_IF(area(width, height) > qcif && multiple<4>(width, srcStride, dstStride) && aligned<4>(src, dst)))(
        src, width, height, srcStride, maxValue, thresholdType, value, dst, dstStride);
}

ZEL_API void zelAdaptiveThresholdGaussian3x3u8(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                               zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    // The height test does work that the area test cannot: a very wide image of 2 rows may have
    // area enough, yet has fewer rows than a 3 x 3 neighbourhood. The multiples are 8 here,
    // against 4 for 5x5 and 11x11.
    return CALL_ROW(ZEL_API_AdaptiveThresholdGaussian3x3u8,
                    DSP_IF(area(width, height) > qcif && width >= 8 && height >= 3 &&
                           multiple<8>(width, srcStride, dstStride) && aligned<8>(src, dst)))(
        src, width, height, srcStride, maxValue, thresholdType, value, dst, dstStride);
}

ZEL_API void zelAdaptiveThresholdGaussian5x5u8(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                               zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    // Multiples of 4 alone would let widths of 4, 8 and 12 through in a tall image, so the minimum
    // of 16 is a separate test.
    return CALL_ROW(ZEL_API_AdaptiveThresholdGaussian5x5u8,
                    DSP_IF(area(width, height) > qcif && width >= 16 && multiple<4>(width, srcStride, dstStride) &&
                           aligned<4>(src, dst)))(src, width, height, srcStride, maxValue, thresholdType, value, dst,
                                                  dstStride);
}

ZEL_API void zelAdaptiveThresholdMean11x11u8(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                             zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    // The GPU condition looks at the width alone: 640 passes and 641 does not, whatever the
    // strides and addresses are. The 3x3 and 5x5 versions repeat this condition, so a change meant
    // for all three has to be made three times.
    return CALL_ROW(ZEL_API_AdaptiveThresholdMean11x11u8, GPU_IF(multiple<2>(width)))(src, width, height, srcStride, maxValue,
                                                                                      thresholdType, value, dst, dstStride);
}

ZEL_API void zelAdaptiveThresholdMean3x3u8(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                           zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_AdaptiveThresholdMean3x3u8, GPU_IF(multiple<2>(width)))(src, width, height, srcStride, maxValue,
                                                                                    thresholdType, value, dst, dstStride);
}

ZEL_API void zelAdaptiveThresholdMean5x5u8(const u8* src, u32 width, u32 height, u32 srcStride, u8 maxValue,
                                           zelThreshType thresholdType, s32 value, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_AdaptiveThresholdMean5x5u8, GPU_IF(multiple<2>(width)))(src, width, height, srcStride, maxValue,
                                                                                    thresholdType, value, dst, dstStride);
}

// ---- Normalisation ---------------------------------------------------------------------------

#define DEFINE_LOCAL_NORMALIZATION_ENTRY(row, name, T, D)                                                                      \
    ZEL_API zelStatus name(const T* src, u32 width, u32 height, u32 srcStride, u32 patchWidth, u32 patchHeight, u32 useStdDev, \
                           D* dst, u32 dstStride)                                                                              \
    {                                                                                                                          \
        packedIfZero<T>(width, srcStride, dstStride);                                                                          \
        return CALL_ROW(row)(src, width, height, srcStride, patchWidth, patchHeight, useStdDev, dst, dstStride);               \
    }
// The macro fills in both strides from the source type T, which works because T and D have the
// same size in both uses: 4 bytes for f32 and f32, 1 byte for u8 and s8. With a width of 320, zero
// strides become 1280 or 320. A new pair such as u8 to f32 would get 320 for dstStride where
// packed rows need 1280, so it would need a second packedIfZero with D.
DEFINE_LOCAL_NORMALIZATION_ENTRY(ZEL_API_NormalizeLocalBoxf32, zelNormalizeLocalBoxf32, f32, f32)
DEFINE_LOCAL_NORMALIZATION_ENTRY(ZEL_API_NormalizeLocalBoxu8, zelNormalizeLocalBoxu8, u8, s8)
