// Images of half and of double size, as pyramids need them.
#pragma once
#include "vision/reference/filters/filters.h"
#include <numeric>

namespace zel {

template <class T> T same(T value) { return value; }

/// At the edges the sum is divided by the weights that lie inside. Halves go up, but down where these add up to 12 or 110.
/// The last argument only tells the type of the pixels.
inline u8 overWeight(u32 sum, u32 weight, u8)
{
    return u8((2 * sum + weight - (weight == 12 || weight == 110)) / (2 * weight));
}
inline f32 overWeight(f32 sum, u32 weight, f32) { return f32(double(sum) / weight); }

/// The size of an image that keeps every other column and row, the first ones among them.
inline Size halfOf(std::size_t width, std::size_t height) { return {(width + 1) / 2, (height + 1) / 2}; }

/// A Gaussian of 5x5 pixels around every other pixel: out[i] comes from columns 2i to 2i + 4 of five rows. `rounding` is added
/// to the sum, in which a pixel counts 256.
using SmoothEveryOther = void(const std::array<const u8*, 5>& rows, std::size_t count, u16 rounding, u8* out);
extern "C" SmoothEveryOther smoothEveryOtherC, smoothEveryOtherV;

/// Smooths an image with `weight` down and across, and keeps every other pixel of every other row. Bytes under 5x5 weights
/// have `inner` for the pixels whose window lies inside the image.
template <auto weight, class Sum, class T>
void halve(Plane<const T> src, Size from, Plane<T> dst, Size to, SmoothEveryOther* inner = smoothEveryOtherC)
{
    constexpr bool hasInner = sizeof(T) == 1 && weight.size() == 5;
    constexpr std::size_t size = weight.size(), radius = size / 2, strip = 1024;
    constexpr u32 line = sumOf<size>([](auto i) { return u32(weight[i]); });
    constexpr Sum whole = line * line, half = std::is_integral_v<T> ? whole / 2 : 0;
    using Filter = Weighted<weight, weight, Sum, same<Sum>>;
    static constexpr T outside[2 * strip + size] = {};
    Columns<Sum, 2 * strip + size> columns;

    for (std::size_t y = 0; y < to.height; ++y) {
        T* const out = dst.row(y);
        std::size_t firstRow = 0, lastRow = size; // of the window, inside the image
        while (2 * y + firstRow < radius) ++firstRow;
        while (2 * y + lastRow > from.height + radius) --lastRow;
        const u32 down = std::accumulate(weight.begin() + firstRow, weight.begin() + lastRow, 0u);

        for (std::size_t x = 1; x + 1 < to.width; x += strip) {
            const std::size_t count = std::min(strip, to.width - 1 - x);
            std::array<const T*, size> rows;
            for (std::size_t i = 0; i < size; ++i)
                rows[i] = i >= firstRow && i < lastRow ? src.row(2 * y + i - radius) + 2 * x - radius : outside;
            if constexpr (hasInner) {
                if (down == line) {
                    inner(rows, count, half, out + x);
                    continue;
                }
            }
            forEach(2 * count + size - 2, [&](std::size_t i) { columns.set(i, Filter::column(rows, i)); });
            const auto sum = [&](std::size_t i) { return Filter::pixel(columns, 2 * i); };
            if (down == line) forEach(count, [&](std::size_t i) { out[x + i] = T(Sum(sum(i) + half) / whole); });
            else
                for (std::size_t i = 0; i < count; ++i) out[x + i] = overWeight(sum(i), line * down, T());
        }
        for (std::size_t x = 0; x < to.width; x += std::max<std::size_t>(to.width - 1, 1)) { // columns with weights outside
            Sum sum = 0;
            u32 total = 0;
            for (std::size_t i = firstRow; i < lastRow; ++i)
                for (std::size_t j = 0; j < size; ++j) {
                    const std::size_t column = 2 * x + j - radius; // before 0 it wraps around
                    const s32 share = column < from.width ? weight[i] * weight[j] : 0;
                    if (share) {
                        sum += Sum(share) * src.row(2 * y + i - radius)[column];
                        total += u32(share);
                    }
                }
            out[x] = overWeight(sum, total, T());
        }
    }
}

/// Doubles an image: zeros between its pixels, then a 5x5 Gaussian. Beyond the last pixel lies the last one, before the first
/// one lies the second.
inline void enlarge(Plane<const u8> src, Size from, Plane<u8> dst)
{
    const auto [width, height] = from;
    constexpr std::size_t strip = 1024;
    u16 columns[strip + 2];
    const auto before = [](std::size_t i, std::size_t count) { return i ? i - 1 : std::min<std::size_t>(1, count - 1); };
    for (std::size_t y = 0; y < 2 * height; ++y) {
        const u8* const here = src.row(y / 2);
        const u8 *const above = src.row(before(y / 2, height)), *const below = src.row(std::min(y / 2 + 1, height - 1));
        const auto fold = [=](std::size_t x) {
            return y % 2 ? u16(4 * (here[x] + below[x])) : u16(above[x] + 6 * here[x] + below[x]);
        };
        for (std::size_t x = 0; x < width; x += strip) {
            const std::size_t count = std::min(strip, width - x);
            u8* const out = dst.row(y) + 2 * x;
            columns[0] = fold(before(x, width));
            columns[count + 1] = fold(std::min(x + count, width - 1));
            forEach(count, [=, &columns](std::size_t i) { columns[i + 1] = fold(x + i); });
            forEach(count, [=, &columns](std::size_t i) {
                const u16 left = columns[i], middle = columns[i + 1], right = columns[i + 2];
                out[2 * i] = u8(u16(left + 6 * middle + right + 32) >> 6);
                out[2 * i + 1] = u8(u16(4 * (middle + right) + 32) >> 6);
            });
        }
    }
}

} // namespace zel
