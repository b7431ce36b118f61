// Merges two images into one of pairs, splits such an image, and swaps its channels.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"

using namespace zel;
using core::word;

extern "C" void zelInterleaveu8C(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 src1Stride, u32 src2Stride,
                                 u8* dst, u32 dstStride)
{
    // The three strides are used as given. The packed default for 0, as in the two functions
    // below, does not apply here.
    const Plane<const u8> first{src1, src1Stride}, second{src2, src2Stride};
    const Plane<u8> pairs{dst, dstStride};
    for (u32 y = 0; y < srcHeight; ++y) word(izel_yuv_interleave_chroma_)(pairs.row(y), srcWidth, first.row(y), second.row(y));
}

extern "C" void zelDeinterleaveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst1, u32 dst1Stride,
                                   u8* dst2, u32 dst2Stride)
{
    // The width counts pairs, not bytes. With packed rows and srcWidth = 4, a source row has 8
    // bytes and a row of each target has 4.
    const Plane<const u8> pairs{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane<u8> first{dst1, dst1Stride ? dst1Stride : srcWidth}, second{dst2, dst2Stride ? dst2Stride : srcWidth};
    for (u32 y = 0; y < srcHeight; ++y)
        word(izel_yuv_deinterleave_cbcr_)(pairs.row(y), srcWidth, first.row(y), second.row(y), nullptr);
}

static void swapRow(const u8* __restrict src, u8* __restrict dst, u32 pairs)
{
    for (std::size_t x = 0; x < pairs; ++x) {
        // Both bytes are read from src after dst may have changed, so the rows must not be the
        // same: in place, the second line would read the byte just stored and double it. Otherwise
        // 10, 20, 30, 40 becomes 20, 10, 40, 30.
        dst[2 * x] = src[2 * x + 1];
        dst[2 * x + 1] = src[2 * x];
    }
}

extern "C" void zelColorCbCrSwapu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    // Both sides hold pairs, so both defaults are two bytes for each pair.
    const Plane<const u8> from{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : 2 * srcWidth};
    for (u32 y = 0; y < srcHeight; ++y) swapRow(from.row(y), to.row(y), srcWidth);
}
ZEL_SAME(zelColorCbCrSwapu8C, zelColorCbCrSwapu8V)
