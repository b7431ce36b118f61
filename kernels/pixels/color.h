// Conversions between image formats of RGB and YUV.
#pragma once
#include "framework/data/image_format.h"
#include "zel/zel_types.h"

namespace tvk::openvx {

/// An image as vision functions get it. Planes that the format lacks are null, with strides 0.
struct ColorImage {
    u32 format;
    struct {
        u8* data;
        u32 strideX, strideY;
    } planes[3];
};

/// Whether there is a conversion. From a format to itself it is a copy.
bool convertsColor(u32 from, u32 to);

/// Converts in the precision of Real, f32 or f64. A pair without a conversion changes nothing. Where samples belong to two
/// columns or rows, the size has to be even.
template <class Real> void convertColor(s32 space, u32 width, u32 height, const ColorImage& from, const ColorImage& to);

} // namespace tvk::openvx

/// The planes of an image as parameters of exported functions, and an image made of these.
#define COLOR_PLANES(i)                                                                                                \
    u8 *i##0, u8 *i##1, u8 *i##2, u32 i##StrideX0, u32 i##StrideX1, u32 i##StrideX2, u32 i##StrideY0, u32 i##StrideY1, \
        u32 i##StrideY2
#define COLOR_IMAGE(i)                                                                                             \
    {                                                                                                              \
        i##Format,                                                                                                 \
        {                                                                                                          \
            {i##0, i##StrideX0, i##StrideY0}, {i##1, i##StrideX1, i##StrideY1}, { i##2, i##StrideX2, i##StrideY2 } \
        }                                                                                                          \
    }

// In single and in double precision.
ZEL_API void colorConvertV(s32 space, u32 srcFormat, u32 dstFormat, u32 width, u32 height, COLOR_PLANES(src),
                           COLOR_PLANES(dst));
ZEL_API void colorConvertC(s32 space, u32 srcFormat, u32 dstFormat, u32 width, u32 height, COLOR_PLANES(src),
                           COLOR_PLANES(dst));

ZEL_API void rgb2yuvTobt709(u8 red, u8 green, u8 blue, u8* y, u8* u, u8* v);
