// What the portable and the SIMD converters from YCbCr to RGB have in common: their arguments, and where the samples lie. Each
// version brings its own models, which choose the toRgb that suits them. The macros use the model called FullRange.
#pragma once
#include "vision/reference/color/yuv_to_rgb.h"

namespace zel {

using Red565 = Packed565<true>;
using Red888 = Packed<3, true>;
using Red8888 = Packed<4, true>;

template <class Model, class Out, bool halfWidth, bool crFirst = false>
void pairsToRgb(u32 width, u32 height, bool halfHeight, Plane<const u8> luma, Plane<const u8> pairs, Plane<u8> dst)
{
    const auto convert = [&](u32 x, u32 columns, Plane<const u8> chroma) {
        toRgb<Model, Out, halfWidth>(columns, height, halfHeight, Luma{{luma.data + x, luma.stride}},
                                     ChromaPairs<crFirst>{chroma}, {dst.data + Out::size * x, dst.stride});
    };
    if (!halfWidth || width % 2 == 0 || pairs.stride > width) return convert(0, width, pairs);
    // The rows end within their last pair of chroma. The last column shares the pair to its left.
    static constexpr u8 gray[] = {128, 128};
    const u32 last = width - 1;
    convert(0, last, pairs);
    convert(last, 1, last ? Plane<const u8>{pairs.data + last - 2, pairs.stride} : Plane<const u8>{gray, 0});
}

template <class Model, class Out, bool halfWidth, class Chroma>
void rowToRgb(const u8* luma, const Chroma& chroma, u8* dst, u32 width)
{
    toRgb<Model, Out, halfWidth>(width, 1, false, Luma{{luma, 0}}, chroma, {dst, 0});
}

} // namespace zel

/// For an image with a plane for Cb and one for Cr. A stride of 0 stands for packed rows.
#define PLANES_TO_RGB(name, Out, halfWidth, halfHeight)                                                                       \
    extern "C" void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 srcWidth, u32 srcHeight, u32 srcYStride,       \
                         u32 srcCbStride, u32 srcCrStride, u8* dst, u32 dstStride)                                            \
    {                                                                                                                         \
        const u32 chromaWidth = (srcWidth + halfWidth) >> halfWidth;                                                          \
        toRgb<FullRange, Out, halfWidth>(                                                                                     \
            srcWidth, srcHeight, halfHeight, Luma{{srcY, srcYStride ? srcYStride : srcWidth}},                                \
            ChromaPlanes{{srcCb, srcCbStride ? srcCbStride : chromaWidth}, {srcCr, srcCrStride ? srcCrStride : chromaWidth}}, \
            {dst, dstStride ? dstStride : Out::size * srcWidth});                                                             \
    }

/// The same with one plane of pairs.
#define PAIRS_TO_RGB(name, Out, halfWidth, halfHeight)                                                                         \
    extern "C" void name(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCStride, u8* dst, \
                         u32 dstStride)                                                                                        \
    {                                                                                                                          \
        pairsToRgb<FullRange, Out, halfWidth>(srcWidth, srcHeight, halfHeight, {srcY, srcYStride ? srcYStride : srcWidth},     \
                                              {srcC, srcCStride ? srcCStride : 2 * srcWidth >> halfWidth},                     \
                                              {dst, dstStride ? dstStride : Out::size * srcWidth});                            \
    }

/// For one row, with each of the four layouts of chroma.
#define ROW_KERNELS(Out, planes, halvedPlanes, pairs, halvedPairs)                                   \
    void planes(const u8* y, const u8* cb, const u8* cr, u8* dst, s32 width)                         \
    {                                                                                                \
        rowToRgb<FullRange, Out, false>(y, ChromaPlanes{{cb, 0}, {cr, 0}}, dst, std::max(width, 0)); \
    }                                                                                                \
    void halvedPlanes(const u8* y, const u8* cb, const u8* cr, u8* dst, u32 width)                   \
    {                                                                                                \
        rowToRgb<FullRange, Out, true>(y, ChromaPlanes{{cb, 0}, {cr, 0}}, dst, width);               \
    }                                                                                                \
    void pairs(const u8* y, const u8* cbcr, u8* dst, u32 width)                                      \
    {                                                                                                \
        rowToRgb<FullRange, Out, false>(y, ChromaPairs<>{{cbcr, 0}}, dst, width);                    \
    }                                                                                                \
    void halvedPairs(const u8* y, const u8* cbcr, u8* dst, u32 width)                                \
    {                                                                                                \
        rowToRgb<FullRange, Out, true>(y, ChromaPairs<>{{cbcr, 0}}, dst, width);                     \
    }
