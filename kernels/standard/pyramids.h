// Pyramids: ever smaller images, and the details that get lost from one to the next.
#pragma once
#include "framework/data/pyramid.h"
#include "kernels/kernel_frame.h"
#include "vision/reference/scaling/halving.h"
#include "vision/reference/scaling/resize.h"

namespace zel {

// ---- Smaller images --------------------------------------------------------------------------

inline s16 wholePart(s32 sum) { return s16(sum / 256); }
using Gaussian5Signed = Weighted<smooth5, smooth5, s32, wholePart>;

/// The pixels of a row or column that an image of words keeps at half the size. Images of bytes take pickNearest, whose
/// steps add up their errors, so that it may pick a neighbour.
inline void pickHalf(std::size_t size, std::span<u32> picks)
{
    for (std::size_t i = 0; i < picks.size(); ++i) picks[i] = u32(2 * i + (size % 2 == 0));
}

/// The Gaussian of 5x5 pixels around a pixel of the middle row. Beyond the ends of the rows lies the nearest pixel.
inline u8 smoothAt(const std::array<const u8*, 5>& rows, std::size_t width, std::size_t x)
{
    u16 columns[5];
    for (std::size_t i = 0; i < 5; ++i) columns[i] = Gaussian5::column(rows, std::clamp<std::size_t>(x + i, 2, width + 1) - 2);
    return Gaussian5::pixel(columns, 0);
}

/// Smooths only around the pixels that are kept, where most of these lie two columns apart. False without memory.
inline bool shrinkByHalf(Plane<const u8> src, Size from, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst)
{
    // From each column on, how many lie two apart with their windows inside the image.
    const Scratch<u32> runs(columns.size());
    if (!runs) return false;
    for (std::size_t x = columns.size(); x-- > 0;) {
        const bool isInside = columns[x] >= 2 && columns[x] + 2 < from.width;
        const bool goesOn = x + 1 < columns.size() && columns[x + 1] == columns[x] + 2;
        runs[x] = isInside ? 1 + (goesOn ? runs[x + 1] : 0) : 0;
    }
    for (std::size_t y = 0; y < rows.size(); ++y) {
        std::array<const u8*, 5> around;
        for (std::size_t i = 0; i < 5; ++i) around[i] = src.row(std::clamp<std::size_t>(rows[y] + i, 2, from.height + 1) - 2);
        u8* const out = dst.row(y);
        for (std::size_t x = 0; x < columns.size(); x += std::max(runs[x], 1u)) {
            if (runs[x] == 0) {
                out[x] = smoothAt(around, from.width, columns[x]);
                continue;
            }
            std::array<const u8*, 5> window = around;
            for (const u8*& row : window) row += columns[x] - 2;
            smoothEveryOtherV(window, runs[x], 0, out + x);
        }
    }
    return true;
}

/// Smooths an image and keeps some of its columns and rows. Rows that aren't kept aren't smoothed. Images of words can only be
/// halved. False without memory.
template <class T> bool shrink(Plane<const T> src, Size from, Plane<T> dst, Size to)
{
    constexpr bool isBytes = sizeof(T) == 1;
    using Filter = std::conditional_t<isBytes, Gaussian5, Gaussian5Signed>;
    const Scratch<T> line(from.width);
    const Scratch<u32> picks(to.width + to.height);
    if (!line || !picks) return false;
    const std::span columns(picks.data(), to.width), rows(picks.data() + to.width, to.height);
    const auto pick = isBytes ? pickNearest : pickHalf;
    pick(from.width, columns);
    pick(from.height, rows);
    if constexpr (isBytes) {
        if (to.width == from.width / 2 || to.width == (from.width + 1) / 2) return shrinkByHalf(src, from, columns, rows, dst);
    }

    const T* const smooth = line.data();
    for (std::size_t y = 0; y < to.height; ++y) {
        const Area row{0, rows[y], from.width, rows[y] + 1};
        filterArea<Filter>(row, src, from.width, from.height, Plane<T>{line.data(), 0}, ZELVI_BORDER_REPLICATE, T(0));
        T* const out = dst.row(y);
        if (2 * to.width == from.width) forEach(to.width, [=](std::size_t x) { out[x] = smooth[2 * x + 1]; });
        else
            for (std::size_t x = 0; x < to.width; ++x) out[x] = smooth[columns[x]];
    }
    return true;
}

// ---- Details ---------------------------------------------------------------------------------

inline s16 fourfold(u16 sum) { return s16((sum >> 8) * 4); }
inline s16 fourfoldSaturated(s32 sum) { return saturated(sum / 256 * 4); }
template <class T>
using Expanding = std::conditional_t<sizeof(T) == 1, Weighted<smooth5, smooth5, u16, fourfold>,
                                     Weighted<smooth5, smooth5, s32, fourfoldSaturated>>;

/// What a level of this size would be, judged by the next smaller one, whose pixels are spread out and smoothed. False
/// without memory.
template <class T> bool expand(Plane<const T> smaller, Size size, Plane<s16> dst)
{
    const auto [width, height] = size;
    const Scratch<T> spread(width * height);
    if (!spread) return false;
    const Plane<T> apart{spread.data(), u32(width * sizeof(T))};
    for (std::size_t y = 0; y < height; ++y) {
        T* const row = apart.row(y);
        const T* const from = smaller.row(y / 2);
        if (y % 2) std::fill_n(row, width, T(0));
        else
            forEach(width / 2, [=](std::size_t x) {
                row[2 * x] = from[x];
                row[2 * x + 1] = 0;
            });
        if (y % 2 == 0 && width % 2) row[width - 1] = from[width / 2];
    }
    filter<Expanding<T>>(Plane<const T>{apart.data, apart.stride}, width, height, dst, ZELVI_BORDER_REPLICATE);
    return true;
}

/// Keeps the difference between a level and what the smaller one says of it.
template <class T> bool takeDetail(Plane<const T> level, Plane<const T> smaller, Size size, Plane<s16> detail)
{
    if (!expand(smaller, size, detail)) return false;
    for (std::size_t y = 0; y < size.height; ++y)
        forEach(size.width, [from = level.row(y), to = detail.row(y)](std::size_t x) { to[x] = saturated(from[x] - to[x]); });
    return true;
}

/// Makes a level from the smaller one and the difference.
template <class T> bool addDetail(Plane<const s16> detail, Plane<const T> smaller, Size size, Plane<T> level)
{
    const Scratch<s16> expected(size.width * size.height);
    const Plane<s16> rows{expected.data(), u32(size.width * 2)};
    if (!expected || !expand(smaller, size, rows)) return false;
    for (std::size_t y = 0; y < size.height; ++y)
        forEach(size.width, [from = detail.row(y), guess = rows.row(y), to = level.row(y)](std::size_t x) {
            to[x] = clampTo<T>(guess[x] + from[x]);
        });
    return true;
}

} // namespace zel

namespace tvk::openvx {

/// The levels of a pyramid of bytes or of words, as the vision library takes them.
template <class T> std::vector<zelPyramidLevel_v2> levelsOf(const Pyramid& pyramid)
{
    require(holds(pyramid, sizeof(T) == 1 ? U008 : S016));
    std::vector<zelPyramidLevel_v2> table;
    for (Image* level : pyramid.levelImages) {
        const auto rows = view<T>(*level, level->width, level->height);
        table.push_back({rows.data, level->width, level->height, rows.stride});
    }
    return table;
}

/// Whether an image is half as large as a level, rounded up.
inline bool isHalf(u32 width, u32 height, const zelPyramidLevel_v2& level)
{
    const auto [halfWidth, halfHeight] = zel::halfOf(level.width, level.height);
    return width == halfWidth && height == halfHeight;
}
inline bool isHalving(std::span<const zelPyramidLevel_v2> levels)
{
    for (std::size_t i = 1; i < levels.size(); ++i)
        if (!isHalf(levels[i].width, levels[i].height, levels[i - 1])) return false;
    return !levels.empty();
}

} // namespace tvk::openvx
