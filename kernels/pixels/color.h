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

/// Whether a colour space of images is one of BT.601's. All others count as BT.709.
bool isBt601(s32 space);

/// Converts in the precision of Real, f32 or f64. A pair without a conversion changes nothing. Where samples belong to two
/// columns or rows, the size has to be even.
template <class Real> void convertColor(s32 space, u32 width, u32 height, const ColorImage& from, const ColorImage& to);

/// The same as exported functions take it, with the fields of both images one by one.
using ColorConversion = void(s32 space, u32 srcFormat, u32 dstFormat, u32 width, u32 height, u8* src0, u8* src1, u8* src2,
                             u32 srcStrideX0, u32 srcStrideX1, u32 srcStrideX2, u32 srcStrideY0, u32 srcStrideY1,
                             u32 srcStrideY2, u8* dst0, u8* dst1, u8* dst2, u32 dstStrideX0, u32 dstStrideX1, u32 dstStrideX2,
                             u32 dstStrideY0, u32 dstStrideY1, u32 dstStrideY2);

} // namespace tvk::openvx

ZEL_API tvk::openvx::ColorConversion colorConvertV, colorConvertC; // in single and in double precision

ZEL_API void rgb2yuvTobt709(u8 red, u8 green, u8 blue, u8* y, u8* u, u8* v);
