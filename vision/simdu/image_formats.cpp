#include "vision/simdu/image_formats.h"
#include "vision/simdu/yuv_to_rgb.h"
#include <cmath>

namespace zel {
namespace {

// ---- Formats ---------------------------------------------------------------------------------
// They read and write the samples for a block of 16 pixels, given the number of the block and the row of the pixels.

template <u32 size> struct Rgb {
    using Layout = Packed<size, true>;
    Plane<u8> pixels;

    /// Alpha is not read.
    Colors colors(std::size_t block, u32 y) const
    {
        const Colors c = loadColors<Layout>(pixels.row(y) + size * colorBlock * block);
        return {c.red, c.green, c.blue};
    }
    void putColors(std::size_t block, u32 y, Colors c) const
    {
        storeColors<Layout>(pixels.row(y) + size * colorBlock * block, c);
    }
};

struct LumaPlane {
    Plane<u8> lumas;
    uint8x16_t luma(std::size_t block, u32 y) const { return vld1q_u8(lumas.row(y) + colorBlock * block); }
    void putLuma(std::size_t block, u32 y, uint8x16_t luma) const { vst1q_u8(lumas.row(y) + colorBlock * block, luma); }
};

/// NV12 and NV21.
template <bool vFirst> struct SemiPlanar : LumaPlane {
    static constexpr bool halfHeight = true;
    Plane<u8> pairs;

    Chroma chroma(std::size_t block, u32 y) const
    {
        const uint8x8x2_t bytes = vld2_u8(pairs.row(y / 2) + colorBlock * block);
        return {bytes.val[vFirst], bytes.val[!vFirst]};
    }
    void putChroma(std::size_t block, u32 y, Chroma c) const
    {
        const uint8x8x2_t bytes{vFirst ? c.cr : c.cb, vFirst ? c.cb : c.cr};
        vst2_u8(pairs.row(y / 2) + colorBlock * block, bytes);
    }
};

struct Iyuv : LumaPlane {
    static constexpr bool halfHeight = true;
    Plane<u8> u, v;

    Chroma chroma(std::size_t block, u32 y) const
    {
        return {vld1_u8(u.row(y / 2) + 8 * block), vld1_u8(v.row(y / 2) + 8 * block)};
    }
    void putChroma(std::size_t block, u32 y, Chroma c) const
    {
        vst1_u8(u.row(y / 2) + 8 * block, c.cb);
        vst1_u8(v.row(y / 2) + 8 * block, c.cr);
    }
};

/// Is only written.
struct Yuv4 : LumaPlane {
    static constexpr bool halfHeight = false;
    Plane<u8> u, v;

    void putChroma(std::size_t block, u32 y, uint8x16_t us, uint8x16_t vs) const
    {
        vst1q_u8(u.row(y) + colorBlock * block, us);
        vst1q_u8(v.row(y) + colorBlock * block, vs);
    }
    void putChroma(std::size_t block, u32 y, Chroma c) const { putChroma(block, y, repeated(c.cb), repeated(c.cr)); }

private:
    static uint8x16_t repeated(uint8x8_t samples)
    {
        const uint8x16_t both = vcombine_u8(samples, samples);
        return vzip1q_u8(both, both);
    }
};

/// YUYV and UYVY. Are only read.
template <bool lumaFirst> struct Interleaved {
    static constexpr bool halfHeight = false;
    Plane<u8> pixels;

    uint8x16_t luma(std::size_t block, u32 y) const { return bytes(block, y).val[!lumaFirst]; }
    Chroma chroma(std::size_t block, u32 y) const
    {
        const uint16x8_t pairs = vreinterpretq_u16_u8(bytes(block, y).val[lumaFirst]);
        return {vmovn_u16(pairs), vshrn_n_u16(pairs, 8)};
    }

private:
    uint8x16x2_t bytes(std::size_t block, u32 y) const { return vld2q_u8(pixels.row(y) + 2 * colorBlock * block); }
};

template <class Format>
concept IsRgb = requires { typename Format::Layout; };

/// Blocks side by side, in two rows. The last row of an odd number is both of them.
struct Band {
    std::size_t blocks;
    u32 top, bottom;
};

// ---- Floats ----------------------------------------------------------------------------------

/// The lanes from 4 * quarter on.
float32x4_t floatsOf(uint8x16_t bytes, u32 quarter)
{
    constexpr u32 zeros = 0xFFFFFF00; // indices outside the table
    const uint32x4_t indices = uint32x4_t{0, 1, 2, 3} + (zeros + 4 * quarter);
    return vcvtq_f32_u32(vreinterpretq_u32_u8(vqtbl1q_u8(bytes, vreinterpretq_u8_u32(indices))));
}

/// Truncates values that fit 16 bits.
int16x8_t wordsOf(float32x4_t first, float32x4_t second)
{
    return vuzp1q_s16(vreinterpretq_s16_s32(vcvtq_s32_f32(first)), vreinterpretq_s16_s32(vcvtq_s32_f32(second)));
}

// ---- From YUV to RGB -------------------------------------------------------------------------

/// Gives the results of floats, nearly always without them. As luma is whole, a channel is luma plus the floor of what chroma
/// adds, unless the floats' errors reach a whole number. As the factors have four decimal places, what chroma adds exactly is a
/// multiple of 0.0001. The errors stay below that, as all numbers are below 512. So they only matter where the products for
/// green add up to a whole number exactly: a tie. Gray is exact; of the other pairs of chroma, 1 in 500 is one with BT.601, and
/// 1 in 10,000 with BT.709.
///
/// A changed factor has to have four decimal places, and fit fraction(): red and blue from 0 to below 2, the others from 0
/// to 1. Whether 15 bits are still enough is what the test KernelColors.AreRoundedAlikeForEveryChroma finds out, which repeats
/// the factors for green.
class YuvToRgb {
public:
    explicit YuvToRgb(const ChromaMatrix& matrix)
        : matrix_(matrix), red_(fraction(matrix.red - 1)), blue_(fraction(matrix.blue - 1)), greenU_(fraction(-matrix.greenU)),
          greenV_(fraction(-matrix.greenV)), exactU_(decimals(-matrix.greenU)), exactV_(decimals(-matrix.greenV))
    {
    }

    struct Tint {
        Chroma chroma;
        BlockOffsets<int16x8_t> offsets;
        bool hasTie;
    };

    [[gnu::always_inline]] Tint tintOf(Chroma chroma) const
    {
        const int16x8_t u = centered(chroma.cb), v = centered(chroma.cr);
        const int16x8_t red = v + vqdmulhq_n_s16(v, red_), blue = u + vqdmulhq_n_s16(u, blue_);
        // The nearest whole number, and how far the exact offset lies above it, in units of 0.0001. The products wrap around,
        // but their sum is right: it lies between -5100 and 5100, as `nearest` is off by little more than a half.
        const int16x8_t nearest = vrshrq_n_s16(vqdmulhq_n_s16(u << 7, greenU_) + vqdmulhq_n_s16(v << 7, greenV_), 7);
        const int16x8_t excess = vmlsq_n_s16(vmlaq_n_s16(vmulq_n_s16(u, exactU_), v, exactV_), nearest, decimalUnit);
        const int16x8_t green = nearest + (excess >> 15);
        const uint16x8_t ties = vceqzq_s16(excess) & vreinterpretq_u16_s16(u | v);
        return {chroma, doubled(ColorOffsets<int16x8_t>{red, green, blue}), vmaxvq_u16(ties) != 0};
    }

    [[gnu::always_inline]] Colors colors(uint8x16_t luma, const Tint& tint) const
    {
        Colors result = colorsOf<WholeOffsets>(luma, tint.offsets);
        if (tint.hasTie) [[unlikely]]
            result.green = greenOfFloats(luma, tint.chroma);
        return result;
    }

private:
    static constexpr s16 decimalUnit = 10000;
    static s16 decimals(f32 factor) { return s16(std::lround(factor * decimalUnit)); }
    /// With 15 fractional bits, which is enough for the floor of its product with any chroma.
    static s16 fraction(f32 factor) { return s16(std::lround(factor * 32768)); }

    [[gnu::always_inline]] uint8x16_t greenOfFloats(uint8x16_t luma, Chroma chroma) const
    {
        const uint8x16_t both = vcombine_u8(chroma.cb, chroma.cr);
        const auto half = [&](u32 i) {
            const float32x4_t u = (floatsOf(both, i) - 128) * matrix_.greenU;
            const float32x4_t v = (floatsOf(both, 2 + i) - 128) * matrix_.greenV;
            return vqmovun_s16(wordsOf((floatsOf(luma, 2 * i) - vzip1q_f32(u, u)) - vzip1q_f32(v, v),
                                       (floatsOf(luma, 2 * i + 1) - vzip2q_f32(u, u)) - vzip2q_f32(v, v)));
        };
        return vcombine_u8(half(0), half(1));
    }

    ChromaMatrix matrix_;
    s16 red_, blue_, greenU_, greenV_, exactU_, exactV_;
};

struct Converter {
    YuvWeights toYuv;
    YuvToRgb toRgb;
};

template <class From, IsRgb To> [[gnu::flatten]] void convertBand(const Converter& converter, Band band, From from, To to)
{
    const YuvToRgb toRgb = converter.toRgb;
    for (std::size_t block = 0; block < band.blocks; ++block) {
        const uint8x16_t above = from.luma(block, band.top);
        auto tint = toRgb.tintOf(from.chroma(block, band.top));
        to.putColors(block, band.top, toRgb.colors(above, tint));
        const uint8x16_t below = from.luma(block, band.bottom);
        if constexpr (!From::halfHeight) tint = toRgb.tintOf(from.chroma(block, band.bottom));
        to.putColors(block, band.bottom, toRgb.colors(below, tint));
    }
}

// ---- From RGB to YUV -------------------------------------------------------------------------

/// U and V lack their 128.
template <class Vector> struct Yuv {
    Vector y, u, v;
};

/// Ties are common here, as in every gray, so all is done in floats. Halves are exact, so they may be fused.
[[gnu::always_inline]] inline Yuv<float32x4_t> yuvOfQuarter(const YuvWeights& w, Colors colors, u32 i)
{
    const float32x4_t red = floatsOf(colors.red, i), green = floatsOf(colors.green, i), blue = floatsOf(colors.blue, i);
    return {(red * w.yRed + green * w.yGreen) + blue * w.yBlue, vfmaq_n_f32(red * w.uRed + green * w.uGreen, blue, 0.5f),
            vfmaq_n_f32(green * w.vGreen, red, 0.5f) + blue * w.vBlue};
}

[[gnu::always_inline]] inline Yuv<int16x8_t> yuvOfHalf(const YuvWeights& weights, Colors colors, u32 i)
{
    const Yuv left = yuvOfQuarter(weights, colors, 2 * i), right = yuvOfQuarter(weights, colors, 2 * i + 1);
    return {wordsOf(left.y, right.y), wordsOf(left.u, right.u), wordsOf(left.v, right.v)};
}

[[gnu::always_inline]] inline Yuv<uint8x16_t> yuvOf(const YuvWeights& weights, Colors colors)
{
    const Yuv left = yuvOfHalf(weights, colors, 0), right = yuvOfHalf(weights, colors, 1);
    return {lowBytes(left.y, right.y), lowBytes(left.u, right.u), lowBytes(left.v, right.v)};
}

/// Of each 2 x 2 signed samples, rounded down, plus 128.
uint8x8_t means(uint8x16_t above, uint8x16_t below)
{
    const int16x8_t sums = vpadalq_s8(vpaddlq_s8(vreinterpretq_s8_u8(above)), vreinterpretq_s8_u8(below));
    return vreinterpret_u8_s8(vshrn_n_s16(sums, 2)) + 128;
}

template <IsRgb From, class To> [[gnu::flatten]] void convertBand(const Converter& converter, Band band, From from, To to)
{
    const YuvWeights weights = converter.toYuv;
    for (std::size_t block = 0; block < band.blocks; ++block) {
        const Yuv above = yuvOf(weights, from.colors(block, band.top));
        to.putLuma(block, band.top, above.y);
        const Yuv below = yuvOf(weights, from.colors(block, band.bottom));
        to.putLuma(block, band.bottom, below.y);
        if constexpr (To::halfHeight) {
            to.putChroma(block, band.top, {means(above.u, below.u), means(above.v, below.v)});
        } else {
            to.putChroma(block, band.top, above.u + 128, above.v + 128);
            to.putChroma(block, band.bottom, below.u + 128, below.v + 128);
        }
    }
}

// ---- Other layouts of the same colors --------------------------------------------------------

template <IsRgb From, IsRgb To> [[gnu::flatten]] void convertBand(const Converter&, Band band, From from, To to)
{
    for (std::size_t block = 0; block < band.blocks; ++block) {
        const Colors above = from.colors(block, band.top), below = from.colors(block, band.bottom);
        to.putColors(block, band.top, above);
        to.putColors(block, band.bottom, below);
    }
}

template <class From, class To> [[gnu::flatten]] void convertBand(const Converter&, Band band, From from, To to)
{
    for (std::size_t block = 0; block < band.blocks; ++block) {
        const uint8x16_t lumaAbove = from.luma(block, band.top), lumaBelow = from.luma(block, band.bottom);
        const Chroma above = from.chroma(block, band.top), below = From::halfHeight ? above : from.chroma(block, band.bottom);
        to.putLuma(block, band.top, lumaAbove);
        to.putLuma(block, band.bottom, lumaBelow);
        if constexpr (To::halfHeight && !From::halfHeight) {
            to.putChroma(block, band.top, {vhadd_u8(above.cb, below.cb), vhadd_u8(above.cr, below.cr)});
        } else {
            to.putChroma(block, band.top, above);
            if constexpr (!To::halfHeight) to.putChroma(block, band.bottom, below);
        }
    }
}

// ---- Images ----------------------------------------------------------------------------------

/// Returns use(the image in the type of its format), or false for a format that is not read.
template <class Use> bool asSource(const FormattedImage& image, Use use)
{
    const auto& [first, second, third] = image.planes;
    switch (image.format) {
    case ZELVI_FORMAT_RGB: return use(Rgb<3>{first});
    case ZELVI_FORMAT_RGBA: return use(Rgb<4>{first});
    case ZELVI_FORMAT_NV12: return use(SemiPlanar<false>{{first}, second});
    case ZELVI_FORMAT_NV21: return use(SemiPlanar<true>{{first}, second});
    case ZELVI_FORMAT_IYUV: return use(Iyuv{{first}, second, third});
    case ZELVI_FORMAT_YUYV: return use(Interleaved<true>{first});
    case ZELVI_FORMAT_UYVY: return use(Interleaved<false>{first});
    default: return false;
    }
}

/// The same for formats that are written.
template <class Use> bool asDestination(const FormattedImage& image, Use use)
{
    const auto& [first, second, third] = image.planes;
    switch (image.format) {
    case ZELVI_FORMAT_RGB: return use(Rgb<3>{first});
    case ZELVI_FORMAT_RGBA: return use(Rgb<4>{first});
    case ZELVI_FORMAT_NV12: return use(SemiPlanar<false>{{first}, second});
    case ZELVI_FORMAT_NV21: return use(SemiPlanar<true>{{first}, second});
    case ZELVI_FORMAT_IYUV: return use(Iyuv{{first}, second, third});
    case ZELVI_FORMAT_YUV4: return use(Yuv4{{first}, second, third});
    default: return false;
    }
}

bool hasHalfHeight(zelImageFormat format)
{
    return format == ZELVI_FORMAT_NV12 || format == ZELVI_FORMAT_NV21 || format == ZELVI_FORMAT_IYUV;
}

} // namespace

u32 convertBlocks(const ColorSpace& space, u32 width, u32 height, const FormattedImage& from, const FormattedImage& to)
{
    if (height % 2 && (hasHalfHeight(from.format) || hasHalfHeight(to.format))) return 0;
    const Converter converter{space.toYuv, YuvToRgb(space.toRgb)};
    const u32 blocks = width / colorBlock;
    const auto convertAll = [&](auto source, auto destination) {
        for (u32 y = 0; y < height; y += 2)
            convertBand(converter, {blocks, y, std::min(y + 1, height - 1)}, source, destination);
        return true;
    };
    const bool isServed = asSource(from, [&](auto source) {
        return asDestination(to, [&](auto destination) { return convertAll(source, destination); });
    });
    return isServed ? blocks * colorBlock : 0;
}

} // namespace zel
