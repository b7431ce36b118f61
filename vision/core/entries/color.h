// One form for the conversions between color layouts. An accelerator takes aligned planes with whole groups of 8 pixels.
#pragma once
#include "vision/core/dispatch.h"

// The planes of a layout, and their strides. With a type these are parameters, without one arguments.
#define PACKED_PLANES(T, side) T side
#define PACKED_STRIDES(T, side) T side##Stride
#define PLANAR_PLANES(T, side) T side##Y, T side##Cb, T side##Cr
#define PLANAR_STRIDES(T, side) T side##YStride, T side##CbStride, T side##CrStride
#define PSEUDO_PLANAR_PLANES(T, side) T side##Y, T side##C
#define PSEUDO_PLANAR_STRIDES(T, side) T side##YStride, T side##CStride

#define CONVERSION(number, name, from, to)                                                                                   \
    ZEL_API void name(from##_PLANES(const u8*, src), u32 width, u32 height, from##_STRIDES(u32, src), to##_PLANES(u8*, dst), \
                      to##_STRIDES(u32, dst))                                                                                \
    {                                                                                                                        \
        return CALL_ROW(number, DSP_OR_GPU_IF(multiple<8>(width, from##_STRIDES(, src), to##_STRIDES(, dst)) &&              \
                                              aligned<16>(from##_PLANES(, src), to##_PLANES(, dst))))(                       \
            from##_PLANES(, src), width, height, from##_STRIDES(, src), to##_PLANES(, dst), to##_STRIDES(, dst));            \
    }
