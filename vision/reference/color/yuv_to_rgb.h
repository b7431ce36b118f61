// Converts YCbCr images to RGB, strip by strip.
#pragma once
#include "vision/core/pixels.h"
#include "vision/reference/color/rgb.h"
#include <array>
#include <cstring>

namespace zel {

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
        std::memcpy(u, cb.row(y) + x, count);
        std::memcpy(v, cr.row(y) + x, count);
    }
};

template <bool crFirst = false> struct ChromaPairs {
    Plane<const u8> plane;
    void read(u32 x, u32 y, u32 count, u8* __restrict u, u8* __restrict v) const
    {
        const u8* const pairs = plane.row(y) + 2 * x;
        for (std::size_t i = 0; i < count; ++i) {
            u[i] = pairs[2 * i + crFirst];
            v[i] = pairs[2 * i + !crFirst];
        }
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
                values[0][x] = red;
                values[1][x] = green;
                values[2][x] = blue;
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
    requires std::is_integral_v<typename Model::Offset>
void toRgb(u32 width, u32 height, bool halfHeight, const LumaSource& luma, const ChromaSource& chroma, Plane<u8> dst)
{
    for (u32 top = 0; top < height; top += 1 + halfHeight)
        forStrips(width, [&](u32 x, auto count) __attribute__((always_inline)) {
            u8 cb[strip] = {}, cr[strip] = {}, buffer[strip] = {};
            chroma.read(x >> halfWidth, top >> halfHeight, (count + halfWidth) >> halfWidth, cb, cr);
            const Offsets<Model, halfWidth> offsets(cb, cr);
            for (u32 y = top; y < std::min(top + 1 + halfHeight, height); ++y)
                addLuma<Model, Out>(luma.read(x, y, count, buffer), offsets, dst.row(y) + Out::size * x, count);
        });
}

} // namespace zel
