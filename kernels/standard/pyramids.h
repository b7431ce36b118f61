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

/// Smooths the rows that are kept, some at a time, and picks their columns. False without memory.
inline bool shrinkByPicks(Plane<const u8> src, Size from, std::span<const u32> columns, std::span<const u32> rows,
                          Plane<u8> dst)
{
    static constexpr u32 together[] = {0, 1, 2, 3, 4, 5, 6, 7};
    const Scratch<u8> memory(std::size(together) * from.width);
    if (!memory) return false;
    const Plane<u8> smooth{memory.data(), u32(from.width)};
    for (std::size_t top = 0; top < rows.size(); top += std::size(together)) {
        const std::size_t count = std::min(std::size(together), rows.size() - top);
        for (std::size_t i = 0; i < count; ++i) {
            const Area row{0, rows[top + i], from.width, rows[top + i] + 1};
            filterArea<Gaussian5>(row, src, from.width, from.height, Plane<u8>{smooth.row(i), 0}, ZELVI_BORDER_REPLICATE,
                                  u8(0));
        }
        copyPickedV({smooth.data, smooth.stride}, columns, std::span(together, count), {dst.row(top), dst.stride});
    }
    return true;
}

/// Smooths an image and keeps as many of its columns and rows as the result has. Rows that aren't kept aren't smoothed. False
/// without memory.
inline bool shrink(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    const Scratch<u32> picks(to.width + to.height);
    if (!picks) return false;
    const std::span columns(picks.data(), to.width), rows(picks.data() + to.width, to.height);
    pickNearest(from.width, columns);
    pickNearest(from.height, rows);
    const bool isHalved = to.width == from.width / 2 || to.width == (from.width + 1) / 2;
    return (isHalved ? shrinkByHalf : shrinkByPicks)(src, from, columns, rows, dst);
}

/// Images of words can only be halved. They keep every other pixel, where pickNearest, whose steps add up their errors, may
/// pick a neighbour.
inline bool shrink(Plane<const s16> src, Size from, Plane<s16> dst, Size to)
{
    const std::size_t left = from.width % 2 == 0, top = from.height % 2 == 0; // the first pixel that is kept
    const Scratch<s16> line(from.width);
    if (!line) return false;
    for (std::size_t y = 0; y < to.height; ++y) {
        const Area row{0, 2 * y + top, from.width, 2 * y + top + 1};
        filterArea<Gaussian5Signed>(row, src, from.width, from.height, Plane<s16>{line.data(), 0}, ZELVI_BORDER_REPLICATE,
                                    s16(0));
        forEach(to.width, [smooth = line.data() + left, out = dst.row(y)](std::size_t x) { out[x] = smooth[2 * x]; });
    }
    return true;
}

// ---- Details ---------------------------------------------------------------------------------

// What a level should be, judged by the next smaller one. A pixel of that one lies where shrink() took it: at 2i + 1 along an
// even side, at 2i along an odd one. All weights together are 8.
constexpr s32 atPixel(s32 before, s32 here, s32 after) { return before + 6 * here + after; }
constexpr s32 halfway(s32 before, s32 after) { return 4 * (before + after); }

/// dst = combine(src, expected) for each pixel of a level, where `expected` is what the next smaller level says of it. Beyond
/// the edges of that level lies the nearest pixel. False without memory.
template <class T, class S, class D, class Combine>
bool combineWithExpected(Plane<const T> smaller, Size size, Plane<const S> src, Plane<D> dst, Combine combine)
{
    using Sum = std::conditional_t<sizeof(T) == 1, u16, s32>;
    const auto [halfWidth, halfHeight] = halfOf(size.width, size.height);
    const std::size_t isOddWidth = size.width % 2, isOddHeight = size.height % 2;
    const Scratch<Sum> columns(halfWidth + 2); // of the smaller level, with one more at each end
    if (!columns) return false;

    for (std::size_t y = 0; y < size.height; ++y) {
        const std::size_t next = (y + isOddHeight) / 2; // the smaller level's row that lies here or follows
        const T* const above = smaller.row(std::max<std::size_t>(next, 1) - 1);
        const T* const here = smaller.row(next);
        const T* const below = smaller.row(std::min(next + 1, halfHeight - 1));
        Sum* const inside = columns.data() + 1;
        if (y % 2 == isOddHeight) forEach(halfWidth, [=](std::size_t x) { inside[x] = Sum(halfway(above[x], here[x])); });
        else forEach(halfWidth, [=](std::size_t x) { inside[x] = Sum(atPixel(above[x], here[x], below[x])); });
        columns[0] = columns[1];
        columns[halfWidth + 1] = columns[halfWidth];

        // An odd side begins at a pixel of the smaller level. Then come pairs: halfway to the next one, and there.
        const auto rounded = [](Sum sum) { return s16(Sum(sum + 32) >> 6); };
        const S* const from = src.row(y);
        D* const to = dst.row(y);
        if (isOddWidth) to[0] = combine(from[0], rounded(Sum(atPixel(columns[0], columns[1], columns[2]))));
        forEach(size.width / 2,
                [=, sums = columns.data() + isOddWidth, from = from + isOddWidth, to = to + isOddWidth](std::size_t i) {
                    to[2 * i] = combine(from[2 * i], rounded(Sum(halfway(sums[i], sums[i + 1]))));
                    to[2 * i + 1] = combine(from[2 * i + 1], rounded(Sum(atPixel(sums[i], sums[i + 1], sums[i + 2]))));
                });
    }
    return true;
}

/// Keeps the difference between a level and what the smaller one says of it.
template <class T> bool takeDetail(Plane<const T> level, Plane<const T> smaller, Size size, Plane<s16> detail)
{
    return combineWithExpected(smaller, size, level, detail, [](T pixel, s16 expected) { return saturated(pixel - expected); });
}

/// Makes a level from the smaller one and the difference.
template <class T> bool addDetail(Plane<const s16> detail, Plane<const T> smaller, Size size, Plane<T> level)
{
    return combineWithExpected(smaller, size, detail, level,
                               [](s16 difference, s16 expected) { return clampTo<T>(saturated(expected + difference)); });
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
