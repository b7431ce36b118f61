// From images of Y, Cb and Cr to RGB. Red comes first in memory, and has the low bits of RGB565.
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/yuv_converters.h"

using namespace zel;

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

DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr444PlanarToRGB565u8C, FullRange, chroma444, RedLow565)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr444PseudoPlanarToRGB565u8C, FullRange, chroma444, RedLow565)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr422PlanarToRGB565u8C, FullRange, chroma422, RedLow565)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr422PseudoPlanarToRGB565u8C, FullRange, chroma422, RedLow565)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr420PlanarToRGB565u8C, FullRange, chroma420, RedLow565)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr420PseudoPlanarToRGB565u8C, FullRange, chroma420, RedLow565)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr444PlanarToRGB888u8C, FullRange, chroma444, RedFirst888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr444PseudoPlanarToRGB888u8C, FullRange, chroma444, RedFirst888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr422PlanarToRGB888u8C, FullRange, chroma422, RedFirst888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr422PseudoPlanarToRGB888u8C, FullRange, chroma422, RedFirst888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr420PlanarToRGB888u8C, FullRange, chroma420, RedFirst888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr420PseudoPlanarToRGB888u8C, FullRange, chroma420, RedFirst888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr444PlanarToRGBA8888u8C, FullRange, chroma444, RedFirst8888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr444PseudoPlanarToRGBA8888u8C, FullRange, chroma444, RedFirst8888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr422PlanarToRGBA8888u8C, FullRange, chroma422, RedFirst8888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr422PseudoPlanarToRGBA8888u8C, FullRange, chroma422, RedFirst8888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr420PlanarToRGBA8888u8C, FullRange, chroma420, RedFirst8888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr420PseudoPlanarToRGBA8888u8C, FullRange, chroma420, RedFirst8888)

ZEL_NEON(zelColorYCbCr444PlanarToRGB565u8C, zelColorYCbCr444PlanarToRGB565u8V)
ZEL_NEON(zelColorYCbCr444PseudoPlanarToRGB565u8C, zelColorYCbCr444PseudoPlanarToRGB565u8V)
ZEL_NEON(zelColorYCbCr422PlanarToRGB565u8C, zelColorYCbCr422PlanarToRGB565u8V)
ZEL_NEON(zelColorYCbCr422PseudoPlanarToRGB565u8C, zelColorYCbCr422PseudoPlanarToRGB565u8V)
ZEL_NEON(zelColorYCbCr420PlanarToRGB565u8C, zelColorYCbCr420PlanarToRGB565u8V)
ZEL_NEON(zelColorYCbCr420PseudoPlanarToRGB565u8C, zelColorYCbCr420PseudoPlanarToRGB565u8V)
ZEL_NEON(zelColorYCbCr444PlanarToRGB888u8C, zelColorYCbCr444PlanarToRGB888u8V)
ZEL_NEON(zelColorYCbCr444PseudoPlanarToRGB888u8C, zelColorYCbCr444PseudoPlanarToRGB888u8V)
ZEL_NEON(zelColorYCbCr422PlanarToRGB888u8C, zelColorYCbCr422PlanarToRGB888u8V)
ZEL_NEON(zelColorYCbCr422PseudoPlanarToRGB888u8C, zelColorYCbCr422PseudoPlanarToRGB888u8V)
ZEL_NEON(zelColorYCbCr420PlanarToRGB888u8C, zelColorYCbCr420PlanarToRGB888u8V)
ZEL_NEON(zelColorYCbCr420PseudoPlanarToRGB888u8C, zelColorYCbCr420PseudoPlanarToRGB888u8V)
ZEL_NEON(zelColorYCbCr444PlanarToRGBA8888u8C, zelColorYCbCr444PlanarToRGBA8888u8V)
ZEL_NEON(zelColorYCbCr444PseudoPlanarToRGBA8888u8C, zelColorYCbCr444PseudoPlanarToRGBA8888u8V)
ZEL_NEON(zelColorYCbCr422PlanarToRGBA8888u8C, zelColorYCbCr422PlanarToRGBA8888u8V)
ZEL_NEON(zelColorYCbCr422PseudoPlanarToRGBA8888u8C, zelColorYCbCr422PseudoPlanarToRGBA8888u8V)
ZEL_NEON(zelColorYCbCr420PlanarToRGBA8888u8C, zelColorYCbCr420PlanarToRGBA8888u8V)
ZEL_NEON(zelColorYCbCr420PseudoPlanarToRGBA8888u8C, zelColorYCbCr420PseudoPlanarToRGBA8888u8V)

DEFINE_YCBCR_ROWS_TO_RGB(yuvp2bgr565, yyuvp2bgr565, yuv2bgr565, yyuv2bgr565, FullRange, RedLow565)
DEFINE_YCBCR_ROWS_TO_RGB(yuvp2bgr888, yyuvp2bgr888, yuv2bgr888, yyuv2bgr888, FullRange, RedFirst888)
DEFINE_YCBCR_ROWS_TO_RGB(yuvp2bgra, yyuvp2bgra, yuv2bgra, yyuv2bgra, FullRange, RedFirst8888)

ZEL_NEON(yuvp2bgr888, ycbcr444PlanarRowToRGB888V)
ZEL_NEON(yuvp2bgra, ycbcr444PlanarRowToRGBA8888V)
ZEL_NEON(yyuvp2bgr888, ycbcrPlanarRowToRGB888V)
ZEL_NEON(yyuvp2bgra, ycbcrPlanarRowToRGBA8888V)
ZEL_NEON(yuv2bgr888, ycbcr444PseudoPlanarRowToRGB888V)
ZEL_NEON(yuv2bgra, ycbcr444PseudoPlanarRowToRGBA8888V)
ZEL_NEON(yyuv2bgr888, ycbcrPseudoPlanarRowToRGB888V)
ZEL_NEON(yyuv2bgra, ycbcrPseudoPlanarRowToRGBA8888V)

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
    constexpr bool crFirst = true;
    pairsToRgb<FineVideoRange, RedFirst8888, chroma420, crFirst>(srcWidth, srcHeight, luma, crcb,
                                                                 {reinterpret_cast<u8*>(dst), dstStride});
}
ZEL_NEON(zelColorYCrCb420PseudoPlanarToRGB8888u8C, zelColorYCrCb420PseudoPlanarToRGB8888u8V)

extern "C" void zelColorYUV420toRGB565u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32* dst)
{
    const Plane<const u8> luma{src, srcWidth}, cbcr{luma.row(srcHeight), srcWidth};
    pairsToRgb<VideoRange, RedLow565, chroma420>(srcWidth, srcHeight, luma, cbcr, {reinterpret_cast<u8*>(dst), 2 * srcWidth});
}
ZEL_NEON(zelColorYUV420toRGB565u8C, zelColorYUV420toRGB565u8V)

extern "C" void zelColorYUV420toRGB565u8Rotate180C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    zelColorYUV420toRGB565u8C(src, srcWidth, srcHeight, reinterpret_cast<u32*>(dst));
    const auto pixels = reinterpret_cast<std::array<u8, 2>*>(dst);
    std::reverse(pixels, pixels + std::size_t{srcWidth} * srcHeight);
}
ZEL_NEON(zelColorYUV420toRGB565u8Rotate180C, zelColorYUV420toRGB565u8Rotate180V)
