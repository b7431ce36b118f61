// Changes how YCbCr images store their chroma: at which resolution, and in two planes or in one of pairs.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include <cstring>

using namespace zel;
using core::word;

namespace {

/// How an image stores its chroma: with half as many columns and rows as Y has, and in pairs.
struct Layout {
    bool halfWidth, halfHeight, paired;

    u32 columns(u32 width) const { return width >> halfWidth; }
    u32 rows(u32 height) const { return height >> halfHeight; }
    u32 packedStride(u32 width) const { return width << paired >> halfWidth; }
};

/// A row of chroma. Pairs are in cb.
template <class T> struct Row {
    Layout layout;
    T *cb, *cr;
};

void convertRow(Row<const u8> src, Row<u8> dst, u32 width)
{
    const bool planar = !src.layout.paired && !dst.layout.paired, paired = src.layout.paired && dst.layout.paired;
    const u32 half = width / 2, even = 2 * half;
    if (src.layout.halfWidth == dst.layout.halfWidth) {
        const u32 columns = dst.layout.columns(width);
        if (planar) std::memcpy(dst.cb, src.cb, columns), std::memcpy(dst.cr, src.cr, columns);
        else if (paired) std::memcpy(dst.cb, src.cb, 2 * columns);
        else if (dst.layout.paired) word(izel_yuv_interleave_chroma_)(dst.cb, columns, src.cb, src.cr);
        else word(izel_yuv_deinterleave_cbcr_)(src.cb, columns, dst.cb, dst.cr, nullptr);
    } else if (dst.layout.halfWidth) {
        if (planar) word(downsample_horizontal_)(src.cb, dst.cb, even), word(downsample_horizontal_)(src.cr, dst.cr, even);
        else if (paired) word(downsample_horizontal_i_)(src.cb, dst.cb, even);
        else if (dst.layout.paired) word(downsample_and_interleave_horizontal_)(src.cb, src.cr, dst.cb, even);
        else word(downsample_and_deinterleave_horizontal_)(src.cb, dst.cb, dst.cr, even);
    } else if (half) {
        if (planar) word(chroma_up_hori_planar_)(src.cb, dst.cb, half), word(chroma_up_hori_planar_)(src.cr, dst.cr, half);
        else if (paired) word(chroma_up_hori_)(src.cb, dst.cb, even);
        else if (dst.layout.paired) word(upsample_and_interleave_horizontal_)(src.cb, src.cr, dst.cb, half);
        else word(upsample_and_deinterleave_horizontal_)(src.cb, dst.cb, dst.cr, half);
        if (even == width) return;
        // The last column repeats its neighbor.
        if (dst.layout.paired) std::memcpy(dst.cb + 2 * even, dst.cb + 2 * even - 2, 2);
        else dst.cb[even] = dst.cb[even - 1], dst.cr[even] = dst.cr[even - 1];
    }
}

/// The planes of an image. A stride of 0 stands for packed rows.
template <class T> struct Image {
    Layout layout;
    Plane<T> y, cb, cr = {nullptr, 0};

    void setStrides(u32 width)
    {
        if (!y.stride) y.stride = width;
        for (u32* stride : {&cb.stride, &cr.stride})
            if (!*stride) *stride = layout.packedStride(width);
    }
    Row<T> chroma(u32 row) const { return {layout, cb.row(row), layout.paired ? nullptr : cr.row(row)}; }
};

void convert(u32 width, u32 height, Image<const u8> src, Image<u8> dst)
{
    src.setStrides(width), dst.setStrides(width);
    if (dst.y.data != src.y.data)
        for (u32 row = 0; row < height; ++row) std::memcpy(dst.y.row(row), src.y.row(row), width);

    const u32 srcRows = src.layout.rows(height), dstRows = dst.layout.rows(height);
    const bool doubled = src.layout.halfHeight && !dst.layout.halfHeight;
    const bool halved = dst.layout.halfHeight && !src.layout.halfHeight;
    if (!srcRows) return;
    for (u32 row = 0; row < dstRows; ++row) {
        const bool repeated = doubled && (row % 2 || row / 2 == srcRows); // also when an odd height leaves no other
        if (repeated) {
            const Row<u8> above = dst.chroma(row - 1);
            convertRow({above.layout, above.cb, above.cr}, dst.chroma(row), width);
        } else {
            convertRow(src.chroma(doubled ? row / 2 : row << halved), dst.chroma(row), width);
        }
    }
}

constexpr bool Planar = false, PseudoPlanar = true; // whether the chroma is in pairs

} // namespace

// The parameters that describe an image, and the planes made of them.
#define SOURCE_Planar                                                                                               \
    const u8 *srcY, const u8 *srcCb, const u8 *srcCr, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCbStride, \
        u32 srcCrStride
#define SOURCE_PseudoPlanar const u8 *srcY, const u8 *srcC, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCStride
#define TARGET_Planar u8 *dstY, u8 *dstCb, u8 *dstCr, u32 dstYStride, u32 dstCbStride, u32 dstCrStride
#define TARGET_PseudoPlanar u8 *dstY, u8 *dstC, u32 dstYStride, u32 dstCStride

#define FROM_Planar \
    {srcY, srcYStride}, {srcCb, srcCbStride}, { srcCr, srcCrStride }
#define FROM_PseudoPlanar \
    {srcY, srcYStride}, { srcC, srcCStride }
#define TO_Planar \
    {dstY, dstYStride}, {dstCb, dstCbStride}, { dstCr, dstCrStride }
#define TO_PseudoPlanar \
    {dstY, dstYStride}, { dstC, dstCStride }

#define CONVERTER(from, S, to, D)                                                                                     \
    extern "C" void zelColorYCbCr##from##S##ToYCbCr##to##D##u8C(SOURCE_##S, TARGET_##D)                               \
    {                                                                                                                 \
        convert(srcWidth, srcHeight, {{from != 444, from == 420, S}, FROM_##S}, {{to != 444, to == 420, D}, TO_##D}); \
    }
#define OTHER_ARRANGEMENT(resolution)                       \
    CONVERTER(resolution, Planar, resolution, PseudoPlanar) \
    CONVERTER(resolution, PseudoPlanar, resolution, Planar)
#define OTHER_RESOLUTION(from, to)            \
    CONVERTER(from, Planar, to, Planar)       \
    CONVERTER(from, Planar, to, PseudoPlanar) \
    CONVERTER(from, PseudoPlanar, to, Planar) \
    CONVERTER(from, PseudoPlanar, to, PseudoPlanar)
OTHER_ARRANGEMENT(444)
OTHER_ARRANGEMENT(422)
OTHER_ARRANGEMENT(420)
OTHER_RESOLUTION(444, 422)
OTHER_RESOLUTION(444, 420)
OTHER_RESOLUTION(422, 444)
OTHER_RESOLUTION(422, 420)
OTHER_RESOLUTION(420, 444)
OTHER_RESOLUTION(420, 422)
