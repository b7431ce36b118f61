// The filters whose weights are known beforehand: a line each.
#pragma once
#include "vision/core/window.h"
#include <utility>

namespace zel {

// ---- Weighted sums ---------------------------------------------------------------------------

/// f(0) + ... + f(count - 1), without a loop.
template <std::size_t count> constexpr auto sumOf(auto f)
{
    return [&]<std::size_t... i>(std::index_sequence<i...>) {
        return (f(std::integral_constant<std::size_t, i>()) + ...);
    }(std::make_index_sequence<count>());
}

/// Weights for the rows of the window and for its columns. `finish` makes the pixel from the sum.
template <auto down, auto across, class Sum, auto finish> struct Weighted {
    static constexpr std::size_t size = down.size();

    static Sum column(const auto& rows, std::size_t x)
    {
        return Sum(sumOf<size>([&](auto i) { return Sum(down[i]) * rows[i][x]; }));
    }
    static auto pixel(const auto& columns, std::size_t x)
    {
        return finish(Sum(sumOf<size>([&](auto i) { return Sum(across[i]) * columns[x + i]; })));
    }
};

template <class... Weight> constexpr std::array<s32, sizeof...(Weight)> weights(Weight... weight) { return {weight...}; }
inline constexpr auto ones3 = weights(1, 1, 1), smooth3 = weights(1, 2, 1), slope3 = weights(-1, 0, 1);
inline constexpr auto ones5 = weights(1, 1, 1, 1, 1), smooth5 = weights(1, 4, 6, 4, 1), slope5 = weights(-1, -2, 0, 2, 1);
inline constexpr auto smooth7 = weights(1, 6, 15, 20, 15, 6, 1), slope7 = weights(-1, -4, -5, 0, 5, 4, 1);
inline constexpr auto ones11 = weights(1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1);
inline constexpr auto smooth11 = weights(1, 10, 45, 120, 210, 252, 210, 120, 45, 10, 1);

template <class T, s32 bits> T shifted(auto sum) { return T(sum >> bits); }
/// The reciprocal of the number of pixels counts 1/65536.
template <u32 reciprocal> u8 mean(u16 sum) { return u8((sum * reciprocal + 32768) >> 16); }
inline u8 ninth(u16 sum) { return u8(u16(sum + 4) * 7282u >> 16); } // as mean<7282>, but cheaper
inline s16 unchanged(s16 sum) { return sum; }
inline s16 saturated(s32 sum) { return s16(std::clamp(sum, -32768, 32767)); }

using Gaussian3 = Weighted<smooth3, smooth3, u16, shifted<u8, 4, u16>>;
using Gaussian5 = Weighted<smooth5, smooth5, u16, shifted<u8, 8, u16>>;
using Gaussian5s16 = Weighted<smooth5, smooth5, s32, shifted<s16, 8, s32>>;
using Gaussian11 = Weighted<smooth11, smooth11, u32, shifted<u8, 20, u32>>;
using Box3 = Weighted<ones3, ones3, u16, ninth>;
using Box5 = Weighted<ones5, ones5, u16, mean<2621>>;
using Box11 = Weighted<ones11, ones11, u16, mean<542>>;
using SobelX3 = Weighted<smooth3, slope3, s16, unchanged>;
using SobelY3 = Weighted<slope3, smooth3, s16, unchanged>;
using SobelX5 = Weighted<smooth5, slope5, s16, unchanged>;
using SobelY5 = Weighted<slope5, smooth5, s16, unchanged>;
using SobelX7 = Weighted<smooth7, slope7, s32, saturated>;
using SobelY7 = Weighted<slope7, smooth7, s32, saturated>;
inline s32 whole32(s32 sum) { return sum; }
using WideSobelX7 = Weighted<smooth7, slope7, s32, whole32>; // up to 163200
using WideSobelY7 = Weighted<slope7, smooth7, s32, whole32>;

/// The edges of an image after a Gaussian: each pixel is the mean of the pixels that its window has inside the image.
template <auto weight, class T> void blurFrame(Plane<const T> src, std::size_t width, std::size_t height, Plane<T> dst)
{
    constexpr std::size_t size = weight.size(), radius = size / 2;
    struct Column {
        s64 sum, total; // of its weighted pixels inside the image, and of their weights
    };
    for (const Area& side : frameOf(width, height, radius, radius))
        for (std::size_t y = side.top; y < side.bottom; ++y) {
            std::array<const T*, size> rows;
            std::array<s64, size> down;
            for (std::size_t i = 0; i < size; ++i) {
                const bool inside = y + i - radius < height; // before the image the row wraps around
                down[i] = inside ? weight[i] : 0;
                rows[i] = src.row(inside ? y + i - radius : y);
            }
            const s64 total = sumOf<size>([&](auto i) { return down[i]; });
            const auto columnAt = [&](std::size_t x) -> Column {
                if (x >= width) return {};
                return {sumOf<size>([&](auto i) { return down[i] * rows[i][x]; }), total};
            };
            std::array<Column, size> columns{};
            for (std::size_t j = 1; j < size; ++j) columns[j] = columnAt(side.left + j - 1 - radius);
            for (std::size_t x = side.left; x < side.right; ++x) {
                std::copy(columns.begin() + 1, columns.end(), columns.begin());
                columns[size - 1] = columnAt(x + radius);
                dst.row(y)[x] = T(sumOf<size>([&](auto j) { return weight[j] * columns[j].sum; }) /
                                  sumOf<size>([&](auto j) { return weight[j] * columns[j].total; }));
            }
        }
}

// ---- Order -----------------------------------------------------------------------------------

inline u8 smaller(u8 a, u8 b) { return a < b ? a : b; }
inline u8 larger(u8 a, u8 b) { return a < b ? b : a; }
inline u8 middle(u8 a, u8 b, u8 c) { return larger(smaller(a, b), smaller(larger(a, b), c)); }

template <auto pick, std::size_t length> struct Extreme {
    static constexpr std::size_t size = length;

    static u8 column(const auto& rows, std::size_t x)
    {
        return extremeOf([&](std::size_t i) { return rows[i][x]; });
    }
    static u8 pixel(const auto& columns, std::size_t x)
    {
        return extremeOf([&](std::size_t i) { return columns[x + i]; });
    }

private:
    static u8 extremeOf(auto pixel)
    {
        u8 found = pixel(0);
        for (std::size_t i = 1; i < size; ++i) found = pick(found, pixel(i));
        return found;
    }
};

/// Sorts each column. The median of the nine is the middle one of the largest small, the middle middle and the smallest large.
struct Median3 {
    static constexpr std::size_t size = 3;
    static std::array<u8, 3> column(const auto& rows, std::size_t x)
    {
        const u8 a = rows[0][x], b = rows[1][x], c = rows[2][x];
        const u8 low = smaller(a, b), high = larger(a, b), other = smaller(high, c);
        return {smaller(low, other), larger(low, other), larger(high, c)};
    }
    static u8 pixel(const auto& columns, std::size_t x)
    {
        const auto a = columns[x], b = columns[x + 1], c = columns[x + 2];
        return middle(larger(larger(a[0], b[0]), c[0]), middle(a[1], b[1], c[1]), smaller(smaller(a[2], b[2]), c[2]));
    }
};

} // namespace zel
