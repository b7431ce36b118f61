// Raw moments of tiles of up to 32 x 32 pixels.
#pragma once
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include <array>

// Functions beside those for moments, for other programs. They exchange values.
ZEL_API void zelSwap_int(s32* a, s32* b);
ZEL_API void zelSwap_fixed(u32* valueA, u16* partA, u32* valueB, u16* partB);
ZEL_API decltype(zelSwap_fixed) zelSwap_fixed32;

namespace zel {

inline constexpr u32 tileSize = 32;

/// powers[p][x] is x^p.
inline constexpr auto powers = [] {
    std::array<std::array<u16, tileSize>, 4> all{};
    for (std::size_t p = 0; p < all.size(); ++p)
        for (std::size_t x = 0; x < tileSize; ++x) all[p][x] = u16(p ? all[p - 1][x] * x : 1);
    return all;
}();

/// The sums of pixel, x * pixel, x^2 * pixel and x^3 * pixel, in a type that also holds y^3 times the first.
template <class Sum, class T> std::array<Sum, 4> sumsOfRow(const T* row, u32 width)
{
    Sum s0 = 0, s1 = 0, s2 = 0, s3 = 0;
    for (std::size_t i = 0; i < width; ++i) {
        const Sum pixel = Sum(row[i]), x = Sum(i);
        s0 += pixel;
        s1 += pixel * x;
        s2 += pixel * x * x;
        s3 += pixel * x * x * x;
    }
    return {s0, s1, s2, s3};
}

/// The sums of x^p * y^q * pixel, in the order m00 m10 m01 m20 m11 m02 m30 m21 m12 m03.
template <class Sum, class T>
void momentsOf(Plane<const T> tile, u32 width, u32 height, f32* moments, std::array<Sum, 4> (*sumsOf)(const T*, u32))
{
    std::fill_n(moments, 10, 0);
    for (u32 row = 0; row < height; ++row) {
        const auto [s0, s1, s2, s3] = sumsOf(tile.row(row), width);
        const Sum y = Sum(row);
        const Sum terms[] = {s0, s1, s0 * y, s2, s1 * y, s0 * y * y, s3, s2 * y, s1 * y * y, s0 * y * y * y};
        for (int i = 0; i < 10; ++i) moments[i] += f32(terms[i]);
    }
}

} // namespace zel
