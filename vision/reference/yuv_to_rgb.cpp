// From images of Y, Cb and Cr to RGB. Red comes first in memory, and has the low bits of RGB565.
#include "vision/reference/color_kernels.h"
#include "vision/reference/yuv_to_rgb.h"

using namespace zel;

using Red565 = Packed565<true>;
using Red888 = Packed<3, true>;
using Red8888 = Packed<4, true>;

template <class Model, class Out, bool halfWidth, bool crFirst = false>
static void pairsToRgb(u32 width, u32 height, bool halfHeight, Plane<const u8> luma, Plane<const u8> pairs, Plane<u8> dst)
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

// ---- Full range ------------------------------------------------------------------------------

namespace {

/// (256 Y + 359 cr + 128) >> 8 is Y + cr + ((103 cr + 128) >> 8), and so on. This fits 16 bits.
struct FullRange {
    using Offset = s16;
    static std::array<s16, 3> offsets(u8 cb, u8 cr)
    {
        const s16 u = cb - 128, v = cr - 128, red = 103 * v + 128, green = 73 * v - 88 * u + 128, blue = 128 - 58 * u;
        return {s16(v + (red >> 8)), s16((green >> 8) - v), s16(2 * u + (blue >> 8))};
    }
    static u8 sum(u8 luma, s16 offset) { return clampTo<u8>(s16(luma + offset)); }
};

} // namespace

/// For one layout of chroma and one of RGB. A stride of 0 stands for packed rows.
#define CONVERTERS(layout, halfWidth, halfHeight, rgb, Out)                                                                 \
    extern "C" void zelColorYCbCr##layout##PlanarTo##rgb##u8C(                                                              \
        const u8* srcY, const u8* srcCb, const u8* srcCr, u32 srcWidth, u32 srcHeight, u32 srcYStride, u32 srcCbStride,     \
        u32 srcCrStride, u8* dst, u32 dstStride)                                                                            \
    {                                                                                                                       \
        const u32 chromaWidth = (srcWidth + halfWidth) >> halfWidth;                                                        \
        toRgb<FullRange, Out, halfWidth>(srcWidth, srcHeight, halfHeight, Luma{{srcY, srcYStride ? srcYStride : srcWidth}}, \
                                         ChromaPlanes{{srcCb, srcCbStride ? srcCbStride : chromaWidth},                     \
                                                      {srcCr, srcCrStride ? srcCrStride : chromaWidth}},                    \
                                         {dst, dstStride ? dstStride : Out::size * srcWidth});                              \
    }                                                                                                                       \
    extern "C" void zelColorYCbCr##layout##PseudoPlanarTo##rgb##u8C(const u8* srcY, const u8* srcC, u32 srcWidth,           \
                                                                    u32 srcHeight, u32 srcYStride, u32 srcCStride,          \
                                                                    u8* dst, u32 dstStride)                                 \
    {                                                                                                                       \
        pairsToRgb<FullRange, Out, halfWidth>(srcWidth, srcHeight, halfHeight, {srcY, srcYStride ? srcYStride : srcWidth},  \
                                              {srcC, srcCStride ? srcCStride : 2 * srcWidth >> halfWidth},                  \
                                              {dst, dstStride ? dstStride : Out::size * srcWidth});                         \
    }                                                                                                                       \
    ZEL_SAME(zelColorYCbCr##layout##PlanarTo##rgb##u8C, zelColorYCbCr##layout##PlanarTo##rgb##u8V)                          \
    ZEL_SAME(zelColorYCbCr##layout##PseudoPlanarTo##rgb##u8C, zelColorYCbCr##layout##PseudoPlanarTo##rgb##u8V)

template <class Out, bool halfWidth, class Chroma>
static void rowToRgb(const u8* luma, const Chroma& chroma, u8* dst, u32 width)
{
    toRgb<FullRange, Out, halfWidth>(width, 1, false, Luma{{luma, 0}}, chroma, {dst, 0});
}

#define ROW_KERNELS(bgr, Out)                                                             \
    void yuvp2##bgr(const u8* y, const u8* cb, const u8* cr, u8* dst, s32 width)          \
    {                                                                                     \
        rowToRgb<Out, false>(y, ChromaPlanes{{cb, 0}, {cr, 0}}, dst, std::max(width, 0)); \
    }                                                                                     \
    void yyuvp2##bgr(const u8* y, const u8* cb, const u8* cr, u8* dst, u32 width)         \
    {                                                                                     \
        rowToRgb<Out, true>(y, ChromaPlanes{{cb, 0}, {cr, 0}}, dst, width);               \
    }                                                                                     \
    void yuv2##bgr(const u8* y, const u8* cbcr, u8* dst, u32 width)                       \
    {                                                                                     \
        rowToRgb<Out, false>(y, ChromaPairs<>{{cbcr, 0}}, dst, width);                    \
    }                                                                                     \
    void yyuv2##bgr(const u8* y, const u8* cbcr, u8* dst, u32 width)                      \
    {                                                                                     \
        rowToRgb<Out, true>(y, ChromaPairs<>{{cbcr, 0}}, dst, width);                     \
    }

#define FORMAT(rgb, bgr, Out)               \
    CONVERTERS(444, false, false, rgb, Out) \
    CONVERTERS(422, true, false, rgb, Out)  \
    CONVERTERS(420, true, true, rgb, Out)   \
    ROW_KERNELS(bgr, Out)
FORMAT(RGB565, bgr565, Red565)
FORMAT(RGB888, bgr888, Red888)
FORMAT(RGBA8888, bgra, Red8888)

ZEL_SAME(yuvp2bgr888, ycbcr444PlanarRowToRGB888V)
ZEL_SAME(yuvp2bgra, ycbcr444PlanarRowToRGBA8888V)
ZEL_SAME(yyuvp2bgr888, ycbcrPlanarRowToRGB888V)
ZEL_SAME(yyuvp2bgra, ycbcrPlanarRowToRGBA8888V)
ZEL_SAME(yuv2bgr888, ycbcr444PseudoPlanarRowToRGB888V)
ZEL_SAME(yuv2bgra, ycbcr444PseudoPlanarRowToRGBA8888V)
ZEL_SAME(yyuv2bgr888, ycbcrPseudoPlanarRowToRGB888V)
ZEL_SAME(yyuv2bgra, ycbcrPseudoPlanarRowToRGBA8888V)

// ---- The range of video: Y from 16 to 235 ----------------------------------------------------

namespace {

/// With 10 fractional bits. Y below 16 counts as 16.
struct FineVideoRange {
    using Offset = s32;
    static std::array<s32, 3> offsets(u8 cb, u8 cr)
    {
        const s32 u = cb - 128, v = cr - 128;
        return {1634 * v, -833 * v - 400 * u, 2066 * u};
    }
    static u8 sum(u8 luma, s32 offset)
    {
        return std::clamp(1192 * (std::max<s32>(luma, 16) - 16) + offset, 0, (256 << 10) - 1) >> 10;
    }
};

/// With 8 fractional bits.
struct VideoRange {
    using Offset = s32;
    static std::array<s32, 3> offsets(u8 cb, u8 cr)
    {
        const s32 u = cb - 128, v = cr - 128;
        return {409 * v, -100 * u - 208 * v, 517 * u};
    }
    static u8 sum(u8 luma, s32 offset) { return clampTo<u8>((298 * (luma - 16) + offset) >> 8); }
};

} // namespace

extern "C" void zelColorYCrCb420PseudoPlanarToRGB8888u8C(const u8* srcY, u32 srcWidth, u32 srcHeight, u32 srcYStride,
                                                         u32 srcCStride, u32* dst, u32 dstStride)
{
    const Plane<const u8> luma{srcY, srcYStride}, crcb{luma.row(srcHeight), srcCStride};
    pairsToRgb<FineVideoRange, Red8888, true, true>(srcWidth, srcHeight, true, luma, crcb,
                                                    {reinterpret_cast<u8*>(dst), dstStride & ~3u});
}
ZEL_SAME(zelColorYCrCb420PseudoPlanarToRGB8888u8C, zelColorYCrCb420PseudoPlanarToRGB8888u8V)

extern "C" void zelColorYUV420toRGB565u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32* dst)
{
    const Plane<const u8> luma{src, srcWidth}, cbcr{luma.row(srcHeight), srcWidth};
    pairsToRgb<VideoRange, Red565, true>(srcWidth, srcHeight, true, luma, cbcr, {reinterpret_cast<u8*>(dst), 2 * srcWidth});
}
ZEL_SAME(zelColorYUV420toRGB565u8C, zelColorYUV420toRGB565u8V)

extern "C" void zelColorYUV420toRGB565u8Rotate180C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    zelColorYUV420toRGB565u8C(src, srcWidth, srcHeight, reinterpret_cast<u32*>(dst));
    const auto pixels = reinterpret_cast<std::array<u8, 2>*>(dst);
    std::reverse(pixels, pixels + std::size_t{srcWidth} * srcHeight);
}
ZEL_SAME(zelColorYUV420toRGB565u8Rotate180C, zelColorYUV420toRGB565u8Rotate180V)
