// Absolute differences: of two images, and of an image and a value for each channel. The DSP wants more than so many
// elements, with addresses and strides that are multiples of k.
#include "vision/core/dispatch.h"

using namespace zel::core;

#define ABS_DIFF(number, name, T, elements, k, minWidth)                                                               \
    ZEL_API void name(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)       \
    {                                                                                                                  \
        packedIfZero<T>(width, srcStride, dstStride);                                                                  \
        return ROW(number, DSP(area(width, height) > elements && width >= minWidth                                     \
                               && multiple<k>(srcStride, dstStride) && aligned<k>(src1, src2, dst)))(                  \
            src1, src2, width, height, srcStride, dst, dstStride);                                                     \
    }
ABS_DIFF(3, zelAbsDifff32, f32, qcif / 8, 4, 1)
ABS_DIFF(4, zelAbsDiffs32, s32, qcif, 8, 1)
ABS_DIFF(5, zelAbsDiffu8, u8, qcif, 8, 32)

// With a type these are parameters, without one arguments.
#define VALUES1(T) T value
#define VALUES3(T) T value0, T value1, T value2
#define VALUES4(T) VALUES3(T), T value3

#define ABS_DIFF_VALUES(number, name, T, channels, elements, k)                                                        \
    ZEL_API void name(const T* src, VALUES##channels(T), u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)  \
    {                                                                                                                  \
        packedIfZero<T>(channels * width, srcStride, dstStride);                                                       \
        return ROW(number, DSP(channels * area(width, height) > elements                                               \
                               && multiple<k>(srcStride, dstStride) && aligned<k>(src, dst)))(                         \
            src, VALUES##channels(), width, height, srcStride, dst, dstStride);                                        \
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
