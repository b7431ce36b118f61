// Converts YCbCr images to RGB in strips of pixels, one short loop after the other: so the compiler makes SIMD code of each.
#pragma once
#include "vision/core/pixels.h"
#include "vision/reference/rgb.h"
#include <array>
#include <cstring>

namespace zel {

constexpr u32 strip = 64;   // pixels

// ---- Where the samples of a strip come from --------------------------------------------------

struct Luma {
    Plane<const u8> plane;
    /// May return the samples where they are. The buffer takes a strip.
    const u8* read(u32 x, u32 y, u32 count, u8* buffer) const
    {
        const u8* const samples = plane.row(y) + x;
        return count == strip ? samples : static_cast<const u8*>(std::memcpy(buffer, samples, count));
    }
};

struct ChromaPlanes {
    Plane<const u8> cb, cr;
    void read(u32 x, u32 y, u32 count, u8* u, u8* v) const
    {
        std::memcpy(u, cb.row(y) + x, count), std::memcpy(v, cr.row(y) + x, count);
    }
};

template <bool crFirst = false> struct ChromaPairs {
    Plane<const u8> plane;
    void read(u32 x, u32 y, u32 count, u8* __restrict u, u8* __restrict v) const
    {
        const u8* const pairs = plane.row(y) + 2 * x;
        for (std::size_t i = 0; i < count; ++i) u[i] = pairs[2 * i + crFirst], v[i] = pairs[2 * i + !crFirst];
    }
};

// ---- Conversion ------------------------------------------------------------------------------

/// What the chroma of a strip adds to the red, green and blue of its pixels.
template <class Model, bool halfWidth> struct Offsets {
    typename Model::Offset values[3][strip];

    Offsets(const u8* __restrict cb, const u8* __restrict cr)
    {
        for (u32 i = 0; i < strip >> halfWidth; ++i) {
            const auto [red, green, blue] = Model::offsets(cb[i], cr[i]);
            for (u32 k = 0; k <= halfWidth; ++k) {
                const u32 x = (i << halfWidth) + k;
                values[0][x] = red, values[1][x] = green, values[2][x] = blue;
            }
        }
    }
};

template <class Model, class Out, bool halfWidth>
void addLuma(const u8* luma, const Offsets<Model, halfWidth>& offsets, u8* __restrict dst, u32 count)
{
    u8 sums[3][strip];
    for (u32 channel = 0; channel < 3; ++channel)
        for (u32 i = 0; i < strip; ++i) sums[channel][i] = Model::sum(luma[i], offsets.values[channel][i]);
    for (std::size_t i = 0; i < count; ++i) Out::put(dst + Out::size * i, {sums[0][i], sums[1][i], sums[2][i]});
}

/// A model has the type Offset, the offsets for a pair of chroma, and the sum of luma and an offset. Chroma is shared by two
/// columns with halfWidth, and by two rows with halfHeight.
template <class Model, class Out, bool halfWidth, class LumaSource, class ChromaSource>
void toRgb(u32 width, u32 height, bool halfHeight, const LumaSource& luma, const ChromaSource& chroma, Plane<u8> dst)
{
    const auto convert = [&](u32 x, u32 top, auto count) __attribute__((always_inline)) {
        u8 cb[strip] = {}, cr[strip] = {}, buffer[strip] = {};
        chroma.read(x >> halfWidth, top >> halfHeight, (count + halfWidth) >> halfWidth, cb, cr);
        const Offsets<Model, halfWidth> offsets(cb, cr);
        for (u32 y = top; y < std::min(top + 1 + halfHeight, height); ++y)
            addLuma<Model, Out>(luma.read(x, y, count, buffer), offsets, dst.row(y) + Out::size * x, count);
    };
    for (u32 y = 0; y < height; y += 1 + halfHeight) {
        u32 x = 0;
        for (; x + strip <= width; x += strip) convert(x, y, std::integral_constant<u32, strip>());
        if (x < width) convert(x, y, width - x);
    }
}

} // namespace zel

// ---- Kernels for one row ---------------------------------------------------------------------

// Full range, with red first in memory. Two pixels share their chroma where a name begins with two y.
using PlanarRow = void(const u8* y, const u8* cb, const u8* cr, u8* dst, s32 width);
using HalfPlanarRow = void(const u8* y, const u8* cb, const u8* cr, u8* dst, u32 width);
using PseudoPlanarRow = void(const u8* y, const u8* cbcr, u8* dst, u32 width);
ZEL_API PlanarRow yuvp2bgr565, yuvp2bgr888, yuvp2bgra;
ZEL_API HalfPlanarRow yyuvp2bgr565, yyuvp2bgr888, yyuvp2bgra;
ZEL_API PseudoPlanarRow yuv2bgr565, yuv2bgr888, yuv2bgra, yyuv2bgr565, yyuv2bgr888, yyuv2bgra;

// Their SIMD versions.
ZEL_API PlanarRow ycbcr444PlanarRowToRGB888V, ycbcr444PlanarRowToRGBA8888V;
ZEL_API HalfPlanarRow ycbcrPlanarRowToRGB888V, ycbcrPlanarRowToRGBA8888V;
ZEL_API PseudoPlanarRow ycbcr444PseudoPlanarRowToRGB888V, ycbcr444PseudoPlanarRowToRGBA8888V;
ZEL_API PseudoPlanarRow ycbcrPseudoPlanarRowToRGB888V, ycbcrPseudoPlanarRowToRGBA8888V;
