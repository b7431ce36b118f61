// Smoothing that keeps edges: pixels count less the further away they are, and the more they differ.
#pragma once
#include "vision/core/rows.h"
#include <algorithm>
#include <array>
#include <bit>

namespace zel {

/// The places of a disk, row by row.
struct Offset { s32 x, y; };
template <s32 radius> inline constexpr std::size_t placeCount = radius == 2 ? 13 : radius == 3 ? 29 : 49;
template <s32 radius> inline constexpr std::array<Offset, placeCount<radius>> disk = [] {
    std::array<Offset, placeCount<radius>> places{};
    std::size_t count = 0;
    for (s32 y = -radius; y <= radius; ++y)
        for (s32 x = -radius; x <= radius; ++x)
            if (x * x + y * y <= radius * radius) places[count++] = {x, y};
    return places;
}();

template <s32 radius> using DistanceWeights = std::array<f32, placeCount<radius>>;
using DifferenceWeights = std::array<f32, 256>;

/// About e to the power of x.
inline f32 fastExp(f32 x)
{
    const f32 power = std::max(x * 1.442695f, -126.0f) + 126.942696f;
    return std::bit_cast<f32>(toInt<u32>(power * 8388608.0f));
}

} // namespace zel

// For deviations of radius / 2 pixels and of 50 grey levels.
ZEL_API const zel::DistanceWeights<2> spaceWeight55;
ZEL_API const zel::DistanceWeights<3> spaceWeight77;
ZEL_API const zel::DistanceWeights<4> spaceWeight99;
ZEL_API const zel::DifferenceWeights colorWeight;
