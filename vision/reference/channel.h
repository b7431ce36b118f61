// Workers that copy one channel out of an image. One that has no such channel writes nothing.
#pragma once
#include "vision/core/rows.h"

/// The image is one plane.
using PackedExtract = void(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, zelChannelType srcChannel, u8* dst,
                           u32 dstStride);
/// Y, and pairs of chroma.
using SemiPlanarExtract = void(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride,
                               zelChannelType srcChannel, u8* dst, u32 dstStride);
/// A plane for each channel.
using PlanarExtract = void(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride,
                           const u8* src3, u32 src3Stride, zelChannelType srcChannel, u8* dst, u32 dstStride);

extern "C" {
PackedExtract izelChannelExtractFromRGB_C, izelChannelExtractFromRGBA_C;
PackedExtract izelChannelExtractFromUYVY_C, izelChannelExtractFromYUYV_C;
PackedExtract izelChannelExtractFromUYVYV, izelChannelExtractFromYUYVV;
SemiPlanarExtract izelChannelExtractFromNV12_C, izelChannelExtractFromNV21_C;
SemiPlanarExtract izelChannelExtractFromNV12V, izelChannelExtractFromNV21V;
}
ZEL_API PlanarExtract izelChannelExtractFromIYUV, izelChannelExtractFromYUV4;
