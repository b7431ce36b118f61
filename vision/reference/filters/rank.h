// Each pixel becomes the smallest, the largest or the middle one of those that a mask selects in its window.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// Of an even number of pixels, the middle one is the larger of two.
enum class Rank { smallest, largest, middle };

/// Rows without gaps. Entries that aren't 0 select their pixel.
struct RankMask {
    static constexpr std::size_t mostEntries = 81;

    const u8* entries;
    std::size_t columns, rows;

    std::size_t selectedCount() const { return columns * rows - std::size_t(std::count(entries, entries + columns * rows, 0)); }
};

/// The pixels that a mask selects, as distances from the upper left corner of a window.
struct Selection {
    Selection(const RankMask& mask, std::size_t stride)
    {
        for (std::size_t i = 0; i < mask.columns * mask.rows; ++i)
            if (mask.entries[i]) offsets[count++] = i / mask.columns * stride + i % mask.columns;
    }
    const std::size_t* begin() const { return offsets; }
    const std::size_t* end() const { return offsets + count; }

    std::size_t offsets[RankMask::mostEntries], count = 0;
};

/// Makes `size` pixels, each from the window that begins at its place in src. The mask selects at least one pixel.
using RankFilter = void(Rank rank, const RankMask& mask, Plane<const u8> src, Size size, Plane<u8> dst);

} // namespace zel

extern "C" zel::RankFilter filterByRankC, filterByRankV;
