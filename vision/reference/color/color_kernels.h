// Exported routines of color conversion for callers outside the library. Those that the library itself calls are in
// vision/core/helpers.def. Most convert one row.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

// From YCbCr with full range to RGB with red first in memory. Two pixels share their chroma where a name begins with two y.
using PlanarRow = void(const u8* y, const u8* cb, const u8* cr, u8* dst, s32 width);
using HalvedPlanarRow = void(const u8* y, const u8* cb, const u8* cr, u8* dst, u32 width);
using PairedRow = void(const u8* y, const u8* cbcr, u8* dst, u32 width);
ZEL_API PlanarRow yuvp2bgr565, yuvp2bgr888, yuvp2bgra;
ZEL_API HalvedPlanarRow yyuvp2bgr565, yyuvp2bgr888, yyuvp2bgra;
ZEL_API PairedRow yuv2bgr565, yuv2bgr888, yuv2bgra, yyuv2bgr565, yyuv2bgr888, yyuv2bgra;

// Their SIMD versions, in the same order.
ZEL_API PlanarRow ycbcr444PlanarRowToRGB888V, ycbcr444PlanarRowToRGBA8888V;
ZEL_API HalvedPlanarRow ycbcrPlanarRowToRGB888V, ycbcrPlanarRowToRGBA8888V;
ZEL_API PairedRow ycbcr444PseudoPlanarRowToRGB888V, ycbcr444PseudoPlanarRowToRGBA8888V;
ZEL_API PairedRow ycbcrPseudoPlanarRowToRGB888V, ycbcrPseudoPlanarRowToRGBA8888V;

// From pixels of Y, Cb, Cr and A. The second takes the chroma of each first of two pixels.
ZEL_API void yuva_to_yC(const u8* src, u8* dstY, u32 width);
ZEL_API void yuva_to_yyuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width);

// From pixels of R, G, B. The second pair reads pixels from right to left, from the last byte of the last one.
ZEL_API void rgb8882hsv(const u8* src, u8* dst, u32 width);
ZEL_API void rgb8882hsvV(const u8* src, u8* dst, u32 width);
ZEL_API void rgb888_to_rgb565_srcFromRight_dstFromLeft(const u8* src, u8* dst, u32 count);
ZEL_API void rgb888_to_rgb565_srcFromRight_dstFromLeftV(const u8* src, u8* dst, u32 count);

// Copy a channel out of an image with a plane for each.
using PlanarExtract = void(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride,
                           const u8* src3, u32 src3Stride, zelChannelType srcChannel, u8* dst, u32 dstStride);
ZEL_API PlanarExtract izelChannelExtractFromIYUV, izelChannelExtractFromYUV4;
