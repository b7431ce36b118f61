// Images whose pixels come from any position of another: warps and remaps. A row is made in strips, by three plain loops: the
// first finds the source pixels, the second fetches them, the third blends them. Only the second one is not vector code.
#pragma once
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include "vision/reference/scaling/long_sides.h"
#include <concepts>
#include <optional>
#include <utility>

namespace zel {

inline constexpr std::size_t strip = 128;

/// An image to sample from, and what lies around it.
struct Source {
    const u8* data;
    std::size_t width, height, stride;
    s32 margin = 0;          // how far outside a position may lie: not at all, or by less than a pixel
    u8 beyond = 0;           // the pixels there,
    bool replicates = false; // or the nearest ones of the image
    u8 fill = 0;             // the result for positions further out
};

/// Where the pixels of a strip come from. Those from too far out, or from no number, are not `inside` and count as (0, 0).
template <class Distance> struct Places {
    s32 x[strip], y[strip];             // the pixel, or the first of four
    Distance right[strip], down[strip]; // from there
    s32 inside[strip];
};

/// Added before a conversion to an integer, it rounds halves up and nothing else.
inline constexpr f32 nearlyHalf = 0x1.fffffep-2f;

/// The four pixels around each position.
inline void findCorners(const f32* x, const f32* y, std::size_t count, const Source& src, Places<f32>& places)
{
    const f32 first = f32(-src.margin);
    const f32 endX = f32(s64(src.width) - 1 + src.margin), endY = f32(s64(src.height) - 1 + src.margin);
    forEach(count, [=, &places](std::size_t i) {
        const f32 px = x[i], py = y[i];
        const bool inside = (px >= first) & (px < endX) & (py >= first) & (py < endY);
        const f32 u = inside ? px : 0, v = inside ? py : 0;
        const s32 column = s32(u) - (u < f32(s32(u))), row = s32(v) - (v < f32(s32(v)));
        places.x[i] = column;
        places.y[i] = row;
        places.right[i] = u - f32(column);
        places.down[i] = v - f32(row);
        places.inside[i] = inside ? -1 : 0;
    });
}

/// The pixel nearest to each position. `first` is the first position that still belongs to pixel 0.
inline void findNearest(const f32* x, const f32* y, std::size_t count, const Source& src, f32 first, Places<f32>& places)
{
    const f32 endX = f32(src.width), endY = f32(src.height);
    const s32 width = s32(src.width), height = s32(src.height);
    forEach(count, [=, &places](std::size_t i) {
        const f32 px = x[i], py = y[i];
        const bool close = (px >= first) & (px < endX) & (py >= first) & (py < endY);
        const s32 column = s32((close ? px : 0) + nearlyHalf), row = s32((close ? py : 0) + nearlyHalf);
        const bool inside = close & (column < width) & (row < height);
        places.x[i] = inside ? column : 0;
        places.y[i] = inside ? row : 0;
        places.inside[i] = inside ? -1 : 0;
    });
}

/// The four pixels at each place, two and two as they lie in the image.
template <std::size_t channels> struct Corners {
    static constexpr std::size_t pair = 2 * channels;
    u8 top[strip][std::bit_ceil(pair)], bottom[strip][std::bit_ceil(pair)];
};

/// Whether all four pixels at each place lie in the image.
inline bool areInside(const Source& src, const auto& places, std::size_t count)
{
    const u32 endX = u32(src.width) - 1, endY = u32(src.height) - 1;
    u32 outside = 0;
    for (std::size_t i = 0; i < count; ++i) outside |= u32(u32(places.x[i]) >= endX) | u32(u32(places.y[i]) >= endY);
    return outside == 0;
}

template <std::size_t channels> void fetch(const Source& src, const auto& places, std::size_t count, Corners<channels>& corners)
{
    const u8* const data = src.data;
    const std::size_t width = src.width, height = src.height, stride = src.stride;
    const auto copyPairs = [=, &places, &corners](std::size_t i) {
        const u8* const p = data + std::size_t(places.y[i]) * stride + std::size_t(places.x[i]) * channels;
        std::memcpy(corners.top[i], p, 2 * channels);
        std::memcpy(corners.bottom[i], p + stride, 2 * channels);
    };
    if (areInside(src, places, count)) {
#pragma GCC unroll 4
        for (std::size_t i = 0; i < count; ++i) copyPairs(i);
        return;
    }
    const auto copy = [=, &src](s64 x, s64 y, u8* to) {
        const s64 column = std::clamp<s64>(x, 0, s64(width) - 1), row = std::clamp<s64>(y, 0, s64(height) - 1);
        if ((column == x && row == y) || src.replicates)
            std::memcpy(to, data + std::size_t(row) * stride + std::size_t(column) * channels, channels);
        else std::memset(to, src.beyond, channels);
    };
    for (std::size_t i = 0; i < count; ++i) {
        const s64 x = places.x[i], y = places.y[i];
        if ((std::size_t(x) < width - 1) & (std::size_t(y) < height - 1)) copyPairs(i);
        else {
            copy(x, y, corners.top[i]);
            copy(x + 1, y, corners.top[i] + channels);
            copy(x, y + 1, corners.bottom[i]);
            copy(x + 1, y + 1, corners.bottom[i] + channels);
        }
    }
}

/// Ways to blend four pixels: two above, two below. `right` and `down` are the distances from the first.
inline f32 blended(s32 a, s32 b, s32 c, s32 d, f32 right, f32 down)
{
    const f32 top = right * f32(b - a) + f32(a), bottom = right * f32(d - c) + f32(c);
    return top + down * (bottom - top);
}
inline u8 truncated(s32 a, s32 b, s32 c, s32 d, f32 right, f32 down) { return u8(s32(blended(a, b, c, d, right, down))); }
inline u8 rounded(s32 a, s32 b, s32 c, s32 d, f32 right, f32 down)
{
    return u8(s32(blended(a, b, c, d, right, down) + nearlyHalf));
}
inline u8 weighted(s32 a, s32 b, s32 c, s32 d, f32 right, f32 down)
{
    const f32 above = (1 - right) * (1 - down) * f32(a) + right * (1 - down) * f32(b);
    return u8(s32(above + (1 - right) * down * f32(c) + right * down * f32(d) + nearlyHalf));
}

template <std::size_t channels, auto blend>
void sampleCorners(const Source& src, const auto& places, std::size_t count, u8* __restrict dst)
{
    Corners<channels> corners;
    fetch<channels>(src, places, count, corners);
    forEach(count, [&, fill = src.fill](std::size_t i) {
        const u8 *top = corners.top[i], *bottom = corners.bottom[i];
        for (std::size_t c = 0; c < channels; ++c) {
            const u8 pixel = blend(top[c], top[channels + c], bottom[c], bottom[channels + c], places.right[i], places.down[i]);
            dst[i * channels + c] = places.inside[i] ? pixel : fill;
        }
    });
}

/// Three channels, `truncated`. What is not inside becomes 0.
using SampleThreeChannels = void(const Source& src, const Places<f32>& places, std::size_t count, u8* dst);
extern "C" SampleThreeChannels sampleThreeChannelsC, sampleThreeChannelsV;

template <std::size_t channels> void sampleNearest(const Source& src, const auto& places, std::size_t count, u8* __restrict dst)
{
    u8 fill[channels];
    std::fill_n(fill, channels, src.fill);
    for (std::size_t i = 0; i < count; ++i) {
        const u8* const p = src.data + std::size_t(places.y[i]) * src.stride + std::size_t(places.x[i]) * channels;
        std::memcpy(dst + i * channels, places.inside[i] ? p : fill, channels);
    }
}

/// Makes images of `channels` bytes a pixel: make(u, v, count, out...) gets the source positions of a strip and its place in
/// each image. positionsOf(x, y, count) gives two arrays, the positions from there on. It is called in order.
template <std::size_t channels>
void eachStrip(const Source& src, auto&& positionsOf, Size size, auto make, std::same_as<Plane<u8>> auto... dst)
{
    for (std::size_t y = 0; y < size.height; ++y)
        for (std::size_t x = 0; x < size.width; x += strip) {
            const std::size_t count = std::min(strip, size.width - x);
            if (src.width == 0 || src.height == 0) {
                (std::fill_n(dst.row(y) + x * channels, count * channels, src.fill), ...);
                continue;
            }
            const auto [u, v] = positionsOf(x, y, count);
            make(u, v, count, dst.row(y) + x * channels...);
        }
}

template <std::size_t channels, auto blend> void resample(const Source& src, auto&& positionsOf, Plane<u8> dst, Size size)
{
    Places<f32> places;
    const auto make = [&](const f32* u, const f32* v, std::size_t count, u8* out) {
        findCorners(u, v, count, src, places);
        sampleCorners<channels, blend>(src, places, count, out);
    };
    eachStrip<channels>(src, positionsOf, size, make, dst);
}

/// The same for one channel. A source with a margin is sampled from a copy where the result takes its place. Without a margin
/// this never fails: some functions have no status.
template <auto blend> zelStatus resampleGrey(Source src, auto&& positionsOf, Plane<u8> dst, Size size)
{
    const Plane<const u8> pixels{src.data, u32(src.stride)};
    std::optional<Scratch<u8>> copy;
    if (src.margin && mayOverlap(pixels, {src.width, src.height}, dst, size)) {
        copy.emplace(src.width * src.height);
        if (!*copy) return ZELVI_ERROR_NO_MEMORY;
        for (std::size_t y = 0; y < src.height; ++y) std::memcpy(copy->data() + y * src.width, pixels.row(y), src.width);
        src.data = copy->data();
        src.stride = src.width;
    }
    resample<1, blend>(src, positionsOf, dst, size);
    return ZELVI_SUCCESS;
}

/// Two images from two of the same size, at the same positions.
template <auto blend>
void resampleTwo(const Source& src1, const Source& src2, auto&& positionsOf, Plane<u8> dst1, Plane<u8> dst2, Size size)
{
    Places<f32> places;
    const auto make = [&](const f32* u, const f32* v, std::size_t count, u8* out1, u8* out2) {
        findCorners(u, v, count, src1, places);
        sampleCorners<1, blend>(src1, places, count, out1);
        sampleCorners<1, blend>(src2, places, count, out2);
    };
    eachStrip<1>(src1, positionsOf, size, make, dst1, dst2);
}

template <std::size_t channels> void resampleNearest(const Source& src, f32 first, auto&& positionsOf, Plane<u8> dst, Size size)
{
    Places<f32> places;
    const auto make = [&](const f32* u, const f32* v, std::size_t count, u8* out) {
        findNearest(u, v, count, src, first, places);
        sampleNearest<channels>(src, places, count, out);
    };
    eachStrip<channels>(src, positionsOf, size, make, dst);
}

// ---- Positions -------------------------------------------------------------------------------

inline auto mapped(Plane<const f32> mapX, Plane<const f32> mapY)
{
    return [=](std::size_t x, std::size_t y, std::size_t) { return std::pair(mapX.row(y) + x, mapY.row(y) + x); };
}

template <std::size_t count> struct Lanes {
    using Type [[gnu::vector_size(4 * count)]] = f32;
};
template <> struct Lanes<1> {
    using Type = f32;
};

/// A value that grows by addition, from pixel to pixel and from row to row. `lanes` sums run side by side.
template <std::size_t lanes> class Ramp {
public:
    Ramp(f32 start, f32 step, f32 nextRow) : start_(start), row_(start), step_(step), nextRow_(nextRow) { beginRow(); }

    /// The values from the pixel (x, y) on, without those before.
    void evaluate(std::size_t x, std::size_t y, f32* values, std::size_t count) const
    {
        const f32 first = f32(start_ + f64(x) * step_ + f64(y) * nextRow_);
        forEach(count, [=, step = step_](std::size_t i) { values[i] = first + f32(s32(i)) * step; });
    }

    void down()
    {
        row_ += nextRow_;
        beginRow();
    }
    void next(f32* values, std::size_t count) // those of a strip, in whole blocks
    {
        const f32 step = f32(lanes) * step_;
        auto now = now_;
        for (const f32* const end = values + count; values < end; values += block)
            for (std::size_t i = 0; i < block; i += lanes, now += step) std::memcpy(values + i, &now, sizeof now);
        now_ = now;
    }

private:
    static constexpr std::size_t block = 16;
    static_assert(strip % block == 0);

    void beginRow()
    {
        f32 first[lanes] = {row_};
        for (std::size_t lane = 1; lane < lanes; ++lane) first[lane] = row_ + f32(lane) * step_;
        std::memcpy(&now_, first, sizeof now_);
    }
    f32 start_, row_, step_, nextRow_;
    typename Lanes<lanes>::Type now_;
};

/// Positions by a 3x3 matrix, for a result of the given size.
template <std::size_t lanes> class Perspective {
public:
    Perspective(const f32* m, Size size)
        : x_(m[2], m[0], m[1]), y_(m[5], m[3], m[4]), w_(m[8], m[6], m[7]), isLong_(isLongWarp(size))
    {
    }

    std::pair<const f32*, const f32*> operator()(std::size_t x, std::size_t y, std::size_t count)
    {
        f32 w[strip];
        if (isLong_) {
            x_.evaluate(x, y, u_, count);
            y_.evaluate(x, y, v_, count);
            w_.evaluate(x, y, w, count);
        } else {
            if (x == 0 && y > 0) {
                x_.down();
                y_.down();
                w_.down();
            }
            x_.next(u_, count);
            y_.next(v_, count);
            w_.next(w, count);
        }
        forEach(count, [&](std::size_t i) {
            const f32 reciprocal = 1 / w[i];
            u_[i] *= reciprocal;
            v_[i] *= reciprocal;
        });
        return {u_, v_};
    }

private:
    Ramp<lanes> x_, y_, w_;
    bool isLong_;
    f32 u_[strip], v_[strip];
};

} // namespace zel
