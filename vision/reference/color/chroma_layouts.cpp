// Changes how YCbCr images store their chroma: at which resolution, and in two planes or in one of pairs.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/subsampling.h"
#include <cstring>

using namespace zel;
using core::word;

namespace {

/// How an image stores its chroma.
struct Layout : Subsampling {
    bool paired;

    // Where chroma is halved, both shifts round down, so the last column or row of an odd size has
    // no chroma of its own: a width of 5 gives 2 columns. In a paired layout a column is one pair.
    u32 columns(u32 width) const { return width >> halfWidth; }
    u32 rows(u32 height) const { return height >> halfHeight; }
    // The shifts apply from left to right, doubling for pairs before halving. A width of 6 gives 6
    // bytes for halved pairs and 3 for a halved plane.
    u32 packedStride(u32 width) const { return width << paired >> halfWidth; }
};
constexpr Layout inPlanes(Subsampling subsampling) { return {subsampling, false}; }
constexpr Layout inPairs(Subsampling subsampling) { return {subsampling, true}; }

/// A row of chroma. Pairs are in cb.
template <class T> struct Row {
    Layout layout;
    T *cb, *cr;
};

bool bothPlanar(Layout a, Layout b) { return !a.paired && !b.paired; }
bool bothPaired(Layout a, Layout b) { return a.paired && b.paired; }

// For rows with equal horizontal resolution. columns counts the samples of one channel, so pairs
// take twice as many bytes.
void copyRow(Row<const u8> src, Row<u8> dst, u32 columns)
{
    if (bothPlanar(src.layout, dst.layout)) {
        std::memcpy(dst.cb, src.cb, columns);
        std::memcpy(dst.cr, src.cr, columns);
    } else if (bothPaired(src.layout, dst.layout)) {
        std::memcpy(dst.cb, src.cb, 2 * columns);
    } else if (dst.layout.paired) {
        // This kernel takes the destination first, unlike the others called here.
        word(izel_yuv_interleave_chroma_)(dst.cb, columns, src.cb, src.cr);
    } else {
        word(izel_yuv_deinterleave_cbcr_)(src.cb, columns, dst.cb, dst.cr, nullptr);
    }
}

void halveRow(Row<const u8> src, Row<u8> dst, u32 width)
{
    // The C kernels round an odd count up. With a width of 5 they would write 3 samples, while
    // Layout::columns gives the row 2, so the odd last pixel is left out and they get 4.
    const u32 even = width / 2 * 2;
    if (bothPlanar(src.layout, dst.layout)) {
        word(downsample_horizontal_)(src.cb, dst.cb, even);
        word(downsample_horizontal_)(src.cr, dst.cr, even);
    } else if (bothPaired(src.layout, dst.layout)) {
        // The count is in pairs here, not in bytes: a count of 4 reads pairs 0 and 2 and writes 4
        // bytes.
        word(downsample_horizontal_i_)(src.cb, dst.cb, even);
    } else if (dst.layout.paired) {
        word(downsample_and_interleave_horizontal_)(src.cb, src.cr, dst.cb, even);
    } else {
        word(downsample_and_deinterleave_horizontal_)(src.cb, dst.cb, dst.cr, even);
    }
}

// Needs x > 0, which doubleRow ensures by returning early when the row has fewer than two columns.
void repeatColumnBefore(Row<u8> row, u32 x)
{
    if (row.layout.paired) {
        std::memcpy(row.cb + 2 * x, row.cb + 2 * x - 2, 2);
    } else {
        row.cb[x] = row.cb[x - 1];
        row.cr[x] = row.cr[x - 1];
    }
}

/// Interpolates from planes to planes and from pairs to pairs, and otherwise repeats each sample.
void doubleRow(Row<const u8> src, Row<u8> dst, u32 width)
{
    const u32 half = width / 2, even = 2 * half;
    // A width below 2 has no source sample, so the row is left unwritten. Without this,
    // repeatColumnBefore would read in front of the row for a width of 1.
    if (!half) return;
    if (bothPlanar(src.layout, dst.layout)) {
        word(chroma_up_hori_planar_)(src.cb, dst.cb, half);
        word(chroma_up_hori_planar_)(src.cr, dst.cr, half);
    } else if (bothPaired(src.layout, dst.layout)) {
        // The kernel for pairs counts source bytes and divides by two itself, so it gets even,
        // which is twice half. The planar one above counts samples.
        word(chroma_up_hori_)(src.cb, dst.cb, even);
    } else if (dst.layout.paired) {
        word(upsample_and_interleave_horizontal_)(src.cb, src.cr, dst.cb, half);
    } else {
        word(upsample_and_deinterleave_horizontal_)(src.cb, dst.cb, dst.cr, half);
    }
    // An odd width leaves one column without a source sample. For a width of 5, column 4 becomes a
    // copy of column 3.
    if (even < width) repeatColumnBefore(dst, even);
}

/// The width is that of the image.
void convertRow(Row<const u8> src, Row<u8> dst, u32 width)
{
    // Decides the horizontal step alone; convert chooses the rows. Equal resolution comes first,
    // so that the next test of dst can mean that src is full and dst is halved.
    if (src.layout.halfWidth == dst.layout.halfWidth) copyRow(src, dst, dst.layout.columns(width));
    else if (dst.layout.halfWidth) halveRow(src, dst, width);
    else doubleRow(src, dst, width);
}

/// The planes of an image. A stride of 0 stands for packed rows.
template <class T> struct Image {
    Layout layout;
    // The initializer belongs to cr alone, so images with pairs can leave that plane out.
    Plane<T> y, cb, cr = {nullptr, 0};

    void setStrides(u32 width)
    {
        if (!y.stride) y.stride = width;
        for (u32* stride : {&cb.stride, &cr.stride})
            if (!*stride) *stride = layout.packedStride(width);
    }
    Row<T> chroma(u32 row) const { return {layout, cb.row(row), layout.paired ? nullptr : cr.row(row)}; }
};

// Copies the luma, then builds each row of destination chroma from one source row or from the
// destination row above it. The images are taken by value, so filling in strides does not reach
// the caller's objects. Vertically nothing is interpolated: rows are dropped or repeated.
void convert(u32 width, u32 height, Image<const u8> src, Image<u8> dst)
{
    src.setStrides(width);
    dst.setStrides(width);
    // When both images share the luma plane it is already in place, and std::memcpy does not allow
    // overlapping memory.
    if (dst.y.data != src.y.data)
        for (u32 row = 0; row < height; ++row) std::memcpy(dst.y.row(row), src.y.row(row), width);

    const u32 srcRows = src.layout.rows(height), dstRows = dst.layout.rows(height);
    // At most one of the two flags is set; with equal vertical resolution both are false and rows
    // map one to one.
    const bool doubled = src.layout.halfHeight && !dst.layout.halfHeight;
    const bool halved = dst.layout.halfHeight && !src.layout.halfHeight;
    // This is so for a height of 0, or of 1 with halved source rows. The luma has been copied by
    // then. Going on with halved source rows would treat row 0 as repeated and ask for the row
    // before it.
    if (!srcRows) return;
    for (u32 row = 0; row < dstRows; ++row) {
        // From 2 source rows to a height of 5, rows 0 and 2 come from source rows 0 and 1, rows 1
        // and 3 repeat the row above, and so does row 4, for which row / 2 is 2, the number of
        // source rows.
        const bool repeated = doubled && (row % 2 || row / 2 == srcRows); // also when an odd height leaves no other
        if (repeated) {
            // The row above is finished, since rows are written from top to bottom, and it has the
            // destination's layout. convertRow therefore ends in a plain copy, without resampling
            // the source row again.
            const Row<u8> above = dst.chroma(row - 1);
            convertRow({above.layout, above.cb, above.cr}, dst.chroma(row), width);
        } else {
            // When halving, row << halved takes source rows 0, 2, 4 and so on. A height of 5 gives
            // 2 destination rows, from source rows 0 and 2.
            convertRow(src.chroma(doubled ? row / 2 : row << halved), dst.chroma(row), width);
        }
    }
}

} // namespace

// One macro for each list of parameters. `from` and `to` are the subsampling of the source and of the destination.

#define DEFINE_CHROMA_PLANES_TO_PLANES(name, from, to)                                                                      \
    extern "C" void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 srcWidth, u32 srcHeight, u32 srcYStride,     \
                         u32 srcCbStride, u32 srcCrStride, u8* dstY, u8* dstCb, u8* dstCr, u32 dstYStride, u32 dstCbStride, \
                         u32 dstCrStride)                                                                                   \
    {                                                                                                                       \
        const Image<const u8> src{inPlanes(from), {srcY, srcYStride}, {srcCb, srcCbStride}, {srcCr, srcCrStride}};          \
        const Image<u8> dst{inPlanes(to), {dstY, dstYStride}, {dstCb, dstCbStride}, {dstCr, dstCrStride}};                  \
        convert(srcWidth, srcHeight, src, dst);                                                                             \
    }
// An image of 6 by 4 goes through here with its 4 rows of luma copied and each chroma row of 6
// samples cut to 3.
DEFINE_CHROMA_PLANES_TO_PLANES(zelColorYCbCr444PlanarToYCbCr422Planaru8C, chroma444, chroma422)
DEFINE_CHROMA_PLANES_TO_PLANES(zelColorYCbCr444PlanarToYCbCr420Planaru8C, chroma444, chroma420)
DEFINE_CHROMA_PLANES_TO_PLANES(zelColorYCbCr422PlanarToYCbCr444Planaru8C, chroma422, chroma444)
DEFINE_CHROMA_PLANES_TO_PLANES(zelColorYCbCr422PlanarToYCbCr420Planaru8C, chroma422, chroma420)
DEFINE_CHROMA_PLANES_TO_PLANES(zelColorYCbCr420PlanarToYCbCr444Planaru8C, chroma420, chroma444)
DEFINE_CHROMA_PLANES_TO_PLANES(zelColorYCbCr420PlanarToYCbCr422Planaru8C, chroma420, chroma422)

#define DEFINE_CHROMA_PLANES_TO_PAIRS(name, from, to)                                                                   \
    extern "C" void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 srcWidth, u32 srcHeight, u32 srcYStride, \
                         u32 srcCbStride, u32 srcCrStride, u8* dstY, u8* dstC, u32 dstYStride, u32 dstCStride)          \
    {                                                                                                                   \
        const Image<const u8> src{inPlanes(from), {srcY, srcYStride}, {srcCb, srcCbStride}, {srcCr, srcCrStride}};      \
        const Image<u8> dst{inPairs(to), {dstY, dstYStride}, {dstC, dstCStride}};                                       \
        convert(srcWidth, srcHeight, src, dst);                                                                         \
    }
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr444PlanarToYCbCr444PseudoPlanaru8C, chroma444, chroma444)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr444PlanarToYCbCr422PseudoPlanaru8C, chroma444, chroma422)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr444PlanarToYCbCr420PseudoPlanaru8C, chroma444, chroma420)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr422PlanarToYCbCr444PseudoPlanaru8C, chroma422, chroma444)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8C, chroma422, chroma422)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr422PlanarToYCbCr420PseudoPlanaru8C, chroma422, chroma420)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr420PlanarToYCbCr444PseudoPlanaru8C, chroma420, chroma444)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8C, chroma420, chroma422)
DEFINE_CHROMA_PLANES_TO_PAIRS(zelColorYCbCr420PlanarToYCbCr420PseudoPlanaru8C, chroma420, chroma420)

#define DEFINE_CHROMA_PAIRS_TO_PLANES(name, from, to)                                                                 \
    extern "C" void name(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCStride, \
                         u8* dstY, u8* dstCb, u8* dstCr, u32 dstYStride, u32 dstCbStride, u32 dstCrStride)            \
    {                                                                                                                 \
        const Image<const u8> src{inPairs(from), {srcY, srcYStride}, {srcC, srcCStride}};                             \
        const Image<u8> dst{inPlanes(to), {dstY, dstYStride}, {dstCb, dstCbStride}, {dstCr, dstCrStride}};            \
        convert(srcWidth, srcHeight, src, dst);                                                                       \
    }
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr444PseudoPlanarToYCbCr444Planaru8C, chroma444, chroma444)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr444PseudoPlanarToYCbCr422Planaru8C, chroma444, chroma422)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr444PseudoPlanarToYCbCr420Planaru8C, chroma444, chroma420)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr422PseudoPlanarToYCbCr444Planaru8C, chroma422, chroma444)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr422PseudoPlanarToYCbCr422Planaru8C, chroma422, chroma422)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr422PseudoPlanarToYCbCr420Planaru8C, chroma422, chroma420)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8C, chroma420, chroma444)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr420PseudoPlanarToYCbCr422Planaru8C, chroma420, chroma422)
DEFINE_CHROMA_PAIRS_TO_PLANES(zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8C, chroma420, chroma420)

#define DEFINE_CHROMA_PAIRS_TO_PAIRS(name, from, to)                                                                  \
    extern "C" void name(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCStride, \
                         u8* dstY, u8* dstC, u32 dstYStride, u32 dstCStride)                                          \
    {                                                                                                                 \
        const Image<const u8> src{inPairs(from), {srcY, srcYStride}, {srcC, srcCStride}};                             \
        const Image<u8> dst{inPairs(to), {dstY, dstYStride}, {dstC, dstCStride}};                                     \
        convert(srcWidth, srcHeight, src, dst);                                                                       \
    }
DEFINE_CHROMA_PAIRS_TO_PAIRS(zelColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8C, chroma444, chroma422)
DEFINE_CHROMA_PAIRS_TO_PAIRS(zelColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8C, chroma444, chroma420)
DEFINE_CHROMA_PAIRS_TO_PAIRS(zelColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8C, chroma422, chroma444)
DEFINE_CHROMA_PAIRS_TO_PAIRS(zelColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8C, chroma422, chroma420)
DEFINE_CHROMA_PAIRS_TO_PAIRS(zelColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8C, chroma420, chroma444)
DEFINE_CHROMA_PAIRS_TO_PAIRS(zelColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8C, chroma420, chroma422)
