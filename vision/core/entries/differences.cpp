// Absolute differences: of two images, and of an image and a value for each channel. The DSP wants more than so many
// elements, with addresses and strides that are multiples of k.
#include "vision/core/dispatch.h"

using namespace zel::core;

#define ABS_DIFF(number, name, T, elements, k, minWidth)                                                                   \
    ZEL_API void name(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)           \
    {                                                                                                                      \
        packedIfZero<T>(width, srcStride, dstStride);                                                                      \
        return CALL_ROW(number,                                                                                            \
                        DSP_IF(area(width, height) > elements && width >= minWidth && multiple<k>(srcStride, dstStride) && \
                               aligned<k>(src1, src2, dst)))(src1, src2, width, height, srcStride, dst, dstStride);        \
    }
ABS_DIFF(3, zelAbsDifff32, f32, qcif / 8, 4, 1)
ABS_DIFF(4, zelAbsDiffs32, s32, qcif, 8, 1)
ABS_DIFF(5, zelAbsDiffu8, u8, qcif, 8, 32)

// With a type these are parameters, without one arguments.
#define VALUES1(T) T value
#define VALUES3(T) T value0, T value1, T value2
#define VALUES4(T) VALUES3(T), T value3

#define ABS_DIFF_VALUES(number, name, T, channels, elements, k)                                                          \
    ZEL_API void name(const T* src, VALUES##channels(T), u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)    \
    {                                                                                                                    \
        packedIfZero<T>(channels * width, srcStride, dstStride);                                                         \
        return CALL_ROW(number, DSP_IF(channels * area(width, height) > elements && multiple<k>(srcStride, dstStride) && \
                                       aligned<k>(src, dst)))(src, VALUES##channels(), width, height, srcStride, dst,    \
                                                              dstStride);                                                \
    }
ABS_DIFF_VALUES(6, zelAbsDiffVc3f32, f32, 3, qcif / 4, 4)
ABS_DIFF_VALUES(7, zelAbsDiffVc3s32, s32, 3, qcif / 4, 4)
ABS_DIFF_VALUES(8, zelAbsDiffVc3u8, u8, 3, qcif, 8)
ABS_DIFF_VALUES(9, zelAbsDiffVc4f32, f32, 4, qcif / 4, 4)
ABS_DIFF_VALUES(10, zelAbsDiffVc4s32, s32, 4, qcif / 4, 4)
ABS_DIFF_VALUES(11, zelAbsDiffVc4u8, u8, 4, qcif, 8)
ABS_DIFF_VALUES(12, zelAbsDiffVf32, f32, 1, qcif / 4, 4)
ABS_DIFF_VALUES(13, zelAbsDiffVs32, s32, 1, qcif / 4, 4)
ABS_DIFF_VALUES(14, zelAbsDiffVu8, u8, 1, qcif, 8)

// ---- Signed differences ----------------------------------------------------------------------

// After the types the condition of the DSP.
#define ALIGNED (multiple<8>(srcStride, dstStride) && aligned<8>(src1, src2, dst))
#define DIFF(number, name, S, D, ...)                                                                                     \
    ZEL_API void name(const S* src1, const S* src2, u32 width, u32 height, u32 srcStride, D* dst, u32 dstStride)          \
    {                                                                                                                     \
        packedIfZero<S>(width, srcStride);                                                                                \
        packedIfZero<D>(width, dstStride);                                                                                \
        return CALL_ROW(number, DSP_IF(__VA_ARGS__),                                                                      \
                        GPU_IF(aligned<16>(src1, src2) && srcStride >= width && dstStride >= width &&                     \
                               multiple<8>(srcStride, dstStride)))(src1, src2, width, height, srcStride, dst, dstStride); \
    }
DIFF(265, zelImageDifff32, f32, f32, area(width, height) > qcif / 8 && ALIGNED)
DIFF(266, zelImageDiffs16, s16, s16, area(width, height) > qcif && width >= 8 && ALIGNED)
DIFF(267, zelImageDiffu8_v2, u8, u8, area(srcStride, height) > qcif && multiple<8>(width) && ALIGNED)
DIFF(268, zelImageDiffu8f32, u8, f32, area(width, height) > qcif)
DIFF(269, zelImageDiffu8s8, u8, s8, area(srcStride, height) > qcif && multiple<8>(width) && ALIGNED)

ZEL_API void zelImageDiffu8(const u8* src1, const u8* src2, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(267, DSP_IF(area(width, height) > qcif && multiple<8>(width) && aligned<8>(src1, src2, dst)),
                    GPU_IF(aligned<16>(src1, src2)))(src1, src2, width, height, width, dst, width);
}

// ---- Sums of absolute differences ------------------------------------------------------------

ZEL_API void zelSumOfAbsoluteDiffs8x8u8(const u8* patch, const u8* src, u32 width, u32 height, u32 srcStride, u16* dst)
{
    packedIfZero<u8>(width, srcStride);
    return CALL_ROW(368, DSP_IF(area(width, height) > qcif && multiple<8>(srcStride) && aligned<8>(src, dst)),
                    GPU_IF(patch && src && dst && aligned<16>(src, dst)))(patch, 8, src, width, height, srcStride, dst,
                                                                          2 * width);
}

ZEL_API void zelSumOfAbsoluteDiffs8x8u8_v2(const u8* patch, u32 patchStride, const u8* src, u32 width, u32 height,
                                           u32 srcStride, u16* dst, u32 dstStride)
{
    packedIfZero<u8>(8, patchStride);
    packedIfZero<u8>(width, srcStride);
    packedIfZero<u16>(width, dstStride);
    return CALL_ROW(368, DSP_IF(area(width, height) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(patch && src && dst && aligned<16>(src, dst) && srcStride >= width && patchStride >= 8 &&
                           dstStride >= 2 * u64{width}))(patch, patchStride, src, width, height, srcStride, dst, dstStride);
}
