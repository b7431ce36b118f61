// Changes how YCbCr images store their chroma, doubles and halves it, and splits and merges images of pairs.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include <cstring>

using namespace zel;
using core::word;

// ---- Kernels for one row ---------------------------------------------------------------------
// Where they halve, every second sample is dropped.

extern "C" void downsample_horizontalC(const u8* __restrict src, u8* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) dst[i] = src[2 * i];
}
ZEL_NEON(downsample_horizontalC, downsample_horizontalV)

extern "C" void downsample_horizontal_iC(const u8* __restrict src, u8* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) dst[2 * i] = src[4 * i], dst[2 * i + 1] = src[4 * i + 1];
}
ZEL_SAME(downsample_horizontal_iC, downsample_horizontal_iV)

extern "C" void downsample_and_interleave_horizontalC(const u8* __restrict cb, const u8* __restrict cr, u8* __restrict dst,
                                                      u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) dst[2 * i] = cb[2 * i], dst[2 * i + 1] = cr[2 * i];
}
ZEL_NEON(downsample_and_interleave_horizontalC, downsample_and_interleave_horizontalV)

extern "C" void downsample_and_deinterleave_horizontalC(const u8* __restrict src, u8* __restrict cb, u8* __restrict cr, u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) cb[i] = src[4 * i], cr[i] = src[4 * i + 1];
}
ZEL_NEON(downsample_and_deinterleave_horizontalC, downsample_and_deinterleave_horizontalV)

extern "C" void upsample_and_interleave_horizontalC(const u8* __restrict cb, const u8* __restrict cr, u8* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < n; ++i) {
        const u8 u = cb[i], v = cr[i];
        dst[4 * i] = u, dst[4 * i + 1] = v, dst[4 * i + 2] = u, dst[4 * i + 3] = v;
    }
}
ZEL_SAME(upsample_and_interleave_horizontalC, upsample_and_interleave_horizontalV)

extern "C" void upsample_and_deinterleave_horizontalC(const u8* __restrict src, u8* __restrict cb, u8* __restrict cr, u32 n)
{
    for (std::size_t i = 0; i < n; ++i) {
        const u8 u = src[2 * i], v = src[2 * i + 1];
        cb[2 * i] = u, cb[2 * i + 1] = u, cr[2 * i] = v, cr[2 * i + 1] = v;
    }
}
ZEL_SAME(upsample_and_deinterleave_horizontalC, upsample_and_deinterleave_horizontalV)

extern "C" void izel_yuv_deinterleave_cbcrC(const u8* __restrict src, u32 n, u8* __restrict cb, u8* __restrict cr, u8*)
{
    for (std::size_t i = 0; i < n; ++i) cb[i] = src[2 * i], cr[i] = src[2 * i + 1];
}
ZEL_SAME(izel_yuv_deinterleave_cbcrC, izel_yuv_deinterleave_cbcrV)

template <class T> static void interleave(const T* __restrict a, const T* __restrict b, T* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < n; ++i) dst[2 * i] = a[i], dst[2 * i + 1] = b[i];
}
extern "C" void izel_yuv_interleave_chromaC(u8* dst, u32 n, const u8* cb, const u8* cr) { interleave(cb, cr, dst, n); }
ZEL_SAME(izel_yuv_interleave_chromaC, izel_yuv_interleave_chromaV)
extern "C" void interleaves16C(const s16* a, const s16* b, u32 n, s16* dst) { interleave(a, b, dst, n); }
ZEL_SAME(interleaves16C, interleaves16V)

/// Doubles a row of pixels with so many channels. A result lies a quarter of the way from the nearer pixel to the next one, in
/// a row that lies a quarter of the way from near to far. The outermost results are those of the outermost pixels.
template <u32 channels>
static void doubleRow(const u8* __restrict near, const u8* __restrict far, u8* __restrict dst, u32 pixels)
{
    if (!pixels) return;
    const auto between = [=](std::size_t i) { return 3 * near[i] + far[i]; }; // four times the value
    const std::size_t last = std::size_t{channels} * (pixels - 1);
    for (u32 c = 0; c < channels; ++c)
        dst[c] = (between(c) + 2) >> 2, dst[2 * last + channels + c] = (between(last + c) + 2) >> 2;
    for (std::size_t i = 0; i < last; i += channels)
        for (u32 c = 0; c < channels; ++c) {
            const u16 left = between(i + c), right = between(i + channels + c);
            dst[2 * i + channels + c] = u16(3 * left + right + 8) >> 4;
            dst[2 * i + 2 * channels + c] = u16(left + 3 * right + 8) >> 4;
        }
}
extern "C" void chroma_up_hori_planarC(const u8* src, u8* dst, u32 n) { doubleRow<1>(src, src, dst, n); }
ZEL_SAME(chroma_up_hori_planarC, chroma_up_hori_planarV)
extern "C" void chroma_up_horiC(const u8* src, u8* dst, u32 n) { doubleRow<2>(src, src, dst, n / 2); }
ZEL_SAME(chroma_up_horiC, chroma_up_horiV)
extern "C" void chroma_up_2d_planarC(const u8* near, const u8* far, u8* dst, u32 n) { doubleRow<1>(near, far, dst, n); }
ZEL_SAME(chroma_up_2d_planarC, chroma_up_2d_planarV)
extern "C" void chroma_up_2dC(const u8* near, const u8* far, u8* dst, u32 n) { doubleRow<2>(near, far, dst, n / 2); }
ZEL_SAME(chroma_up_2dC, chroma_up_2dV)
extern "C" void chroma_up_vertC(const u8* __restrict near, const u8* __restrict far, u8* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < std::size_t{2} * n; ++i) dst[i] = u16(3 * near[i] + far[i] + 2) >> 2;
}
ZEL_SAME(chroma_up_vertC, chroma_up_vertV)

// ---- Conversions between the layouts ---------------------------------------------------------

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

// ---- Twice as many rows or columns -----------------------------------------------------------

/// Calls kernel(row, other row, result) for each row of an image. With doubled, two results lie around each row, and the other
/// row is the next one on that side.
template <class Kernel> static void eachRow(u32 height, Plane<const u8> src, Plane<u8> dst, bool doubled, Kernel kernel)
{
    for (u32 y = 0; y < height; ++y) {
        const u8* const row = src.row(y);
        if (doubled) {
            kernel(row, src.row(y ? y - 1 : 0), dst.row(2 * y));
            kernel(row, src.row(std::min(y + 1, height - 1)), dst.row(2 * y + 1));
        } else {
            kernel(row, row, dst.row(y));
        }
    }
}

static void blendRow(const u8* near, const u8* far, u8* dst, u32 width)
{
    word(chroma_up_vert_)(near, far, dst, width / 2); // pairs
    if (width % 2) dst[width - 1] = (3 * near[width - 1] + far[width - 1] + 2) >> 2;
}

#define UPSAMPLE(name, doubled, ...)                                                                           \
    extern "C" void name##C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride) \
    {                                                                                                          \
        eachRow(srcHeight, {src, srcStride}, {dst, dstStride}, doubled,                                        \
                [=](const u8* near, [[maybe_unused]] const u8* far, u8* to) { __VA_ARGS__; });                 \
    }
UPSAMPLE(zelUpsampleHorizontalu8, false, word(chroma_up_hori_planar_)(near, to, srcWidth))
UPSAMPLE(zelUpsampleHorizontalInterleavedu8, false, word(chroma_up_hori_)(near, to, 2 * srcWidth))
UPSAMPLE(zelUpsampleVerticalu8, true, blendRow(near, far, to, srcWidth))
UPSAMPLE(zelUpsampleVerticalInterleavedu8, true, word(chroma_up_vert_)(near, far, to, srcWidth))
UPSAMPLE(zelUpsample2Du8, true, word(chroma_up_2d_planar_)(near, far, to, srcWidth))
UPSAMPLE(zelUpsample2DInterleavedu8, true, word(chroma_up_2d_)(near, far, to, 2 * srcWidth))

// ---- Images of pairs -------------------------------------------------------------------------

extern "C" void zelInterleaveu8C(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 src1Stride, u32 src2Stride,
                                 u8* dst, u32 dstStride)
{
    const Plane<const u8> first{src1, src1Stride}, second{src2, src2Stride};
    const Plane<u8> pairs{dst, dstStride};
    for (u32 y = 0; y < srcHeight; ++y) word(izel_yuv_interleave_chroma_)(pairs.row(y), srcWidth, first.row(y), second.row(y));
}

extern "C" void zelDeinterleaveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst1, u32 dst1Stride,
                                   u8* dst2, u32 dst2Stride)
{
    const Plane<const u8> pairs{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane<u8> first{dst1, dst1Stride ? dst1Stride : srcWidth}, second{dst2, dst2Stride ? dst2Stride : srcWidth};
    for (u32 y = 0; y < srcHeight; ++y)
        word(izel_yuv_deinterleave_cbcr_)(pairs.row(y), srcWidth, first.row(y), second.row(y), nullptr);
}
