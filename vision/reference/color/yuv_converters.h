// What the portable and the SIMD converters from YCbCr to RGB have in common: their arguments, and where the samples lie. Each
// version brings its own models, which choose the toRgb that suits them.
#pragma once
#include "vision/reference/color/subsampling.h"
#include "vision/reference/color/yuv_to_rgb.h"

namespace zel {

template <class Model, class Out, Subsampling subsampling, bool crFirst = false>
void pairsToRgb(u32 width, u32 height, Plane<const u8> luma, Plane<const u8> pairs, Plane<u8> dst)
{
    const auto convert = [&](u32 x, u32 columns, Plane<const u8> chroma) {
        toRgb<Model, Out, subsampling.halfWidth>(columns, height, subsampling.halfHeight, Luma{{luma.data + x, luma.stride}},
                                                 ChromaPairs<crFirst>{chroma}, {dst.data + Out::size * x, dst.stride});
    };
    if (!subsampling.halfWidth || width % 2 == 0 || pairs.stride > width) return convert(0, width, pairs);
    // The rows end within their last pair of chroma. The last column shares the pair to its left.
    static constexpr u8 gray[] = {128, 128};
    const u32 last = width - 1;
    convert(0, last, pairs);
    convert(last, 1, last ? Plane<const u8>{pairs.data + last - 2, pairs.stride} : Plane<const u8>{gray, 0});
}

template <class Model, class Out, Subsampling subsampling, class Chroma>
void rowToRgb(const u8* luma, const Chroma& chroma, u8* dst, u32 width)
{
    toRgb<Model, Out, subsampling.halfWidth>(width, 1, false, Luma{{luma, 0}}, chroma, {dst, 0});
}

} // namespace zel

/// For an image with a plane for Cb and one for Cr. A stride of 0 stands for packed rows.
#define DEFINE_PLANAR_YCBCR_TO_RGB(name, Model, subsampling, Out)                                                         \
    extern "C" void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 srcWidth, u32 srcHeight, u32 srcYStride,   \
                         u32 srcCbStride, u32 srcCrStride, u8* dst, u32 dstStride)                                        \
    {                                                                                                                     \
        const u32 chromaWidth = subsampling.halfWidth ? (srcWidth + 1) / 2 : srcWidth;                                    \
        const Luma luma{{srcY, srcYStride ? srcYStride : srcWidth}};                                                      \
        const Plane<const u8> cb{srcCb, srcCbStride ? srcCbStride : chromaWidth};                                         \
        const Plane<const u8> cr{srcCr, srcCrStride ? srcCrStride : chromaWidth};                                         \
        const Plane<u8> rgb{dst, dstStride ? dstStride : Out::size * srcWidth};                                           \
        toRgb<Model, Out, subsampling.halfWidth>(srcWidth, srcHeight, subsampling.halfHeight, luma, ChromaPlanes{cb, cr}, \
                                                 rgb);                                                                    \
    }

/// The same with one plane of pairs.
#define DEFINE_PAIRED_YCBCR_TO_RGB(name, Model, subsampling, Out)                                                              \
    extern "C" void name(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCStride, u8* dst, \
                         u32 dstStride)                                                                                        \
    {                                                                                                                          \
        const Plane<const u8> luma{srcY, srcYStride ? srcYStride : srcWidth};                                                  \
        const Plane<const u8> pairs{srcC, srcCStride ? srcCStride : 2 * srcWidth >> subsampling.halfWidth};                    \
        const Plane<u8> rgb{dst, dstStride ? dstStride : Out::size * srcWidth};                                                \
        pairsToRgb<Model, Out, subsampling>(srcWidth, srcHeight, luma, pairs, rgb);                                            \
    }

/// Four kernels for one row: with chroma in planes and in pairs, each with all samples and with half as many.
#define DEFINE_YCBCR_ROWS_TO_RGB(planes, halvedPlanes, pairs, halvedPairs, Model, Out)               \
    void planes(const u8* y, const u8* cb, const u8* cr, u8* dst, s32 width)                         \
    {                                                                                                \
        rowToRgb<Model, Out, chroma444>(y, ChromaPlanes{{cb, 0}, {cr, 0}}, dst, std::max(width, 0)); \
    }                                                                                                \
    void halvedPlanes(const u8* y, const u8* cb, const u8* cr, u8* dst, u32 width)                   \
    {                                                                                                \
        rowToRgb<Model, Out, chroma422>(y, ChromaPlanes{{cb, 0}, {cr, 0}}, dst, width);              \
    }                                                                                                \
    void pairs(const u8* y, const u8* cbcr, u8* dst, u32 width)                                      \
    {                                                                                                \
        rowToRgb<Model, Out, chroma444>(y, ChromaPairs<>{{cbcr, 0}}, dst, width);                    \
    }                                                                                                \
    void halvedPairs(const u8* y, const u8* cbcr, u8* dst, u32 width)                                \
    {                                                                                                \
        rowToRgb<Model, Out, chroma422>(y, ChromaPairs<>{{cbcr, 0}}, dst, width);                    \
    }
