// What the versions of the descriptor of 17x17 pixels share.
#pragma once
#include "vision/core/pixels.h"
#include <array>

namespace zel {

/// The patch's inner pixels count the more the nearer they are to its middle. The sixteenth of a row does not count.
inline constexpr auto descriptorWeights = [] {
    constexpr u8 quarter[8][8] = {{4, 4, 6, 6, 8, 8, 8, 8},        {4, 9, 12, 12, 10, 10, 15, 15},
                                  {6, 12, 16, 15, 12, 12, 18, 24}, {6, 12, 15, 18, 12, 14, 21, 21},
                                  {8, 10, 12, 12, 14, 18, 18, 18}, {8, 10, 12, 14, 18, 20, 20, 20},
                                  {8, 15, 18, 21, 18, 20, 30, 30}, {8, 15, 24, 21, 18, 20, 30, 44}};
    std::array<std::array<s16, 16>, 15> all{};
    for (std::size_t y = 0; y < 15; ++y)
        for (std::size_t x = 0; x < 15; ++x) all[y][x] = quarter[std::min(y, 14 - y)][std::min(x, 14 - x)];
    return all;
}();

/// For each inner column of a band of five rows, four sums: of the weighted differences across and down, then of their
/// absolute values.
using BandColumns = s32[4][16];

/// Adds up band 0, 1 or 2 of a patch. The sums of differences stay within 16 bits, row after row.
using SumBand = void(const u8* patch, std::size_t band, BandColumns& columns);
extern "C" SumBand sumBandSaturatedC, sumBandSaturatedV;

} // namespace zel
