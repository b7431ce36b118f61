// What images of other sizes are made with: blends of two rows and columns, sums of rows, picked pixels.
#pragma once
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include <span>

namespace zel {

/// What a column or row of the result is made of: two of the source, with their weights.
template <class Number> struct Tap { s32 first, last; Number firstWeight, lastWeight; };

/// Blends two rows and two columns for each pixel. A source row is folded once for as long as it is in use.
template <class Number>
zelStatus blend(auto rowOf, std::span<const Tap<Number>> columns, std::span<const Tap<Number>> rows, Plane<u8> dst, auto finish)
{
    struct Line { s32 row; Number* values; };
    Scratch<Number> memory(2 * columns.size());
    if (!memory) return ZELVI_ERROR_NO_MEMORY;
    Line lines[2] = {{-2, memory.data()}, {-2, memory.data() + columns.size()}};

    const auto folded = [&](s32 row, s32 other) {
        for (const Line& line : lines)
            if (line.row == row) return line.values;
        Line& line = lines[lines[0].row == other];
        line.row = row;
        const u8* const src = rowOf(row);
        Number* __restrict values = line.values;
        for (const Tap<Number>& tap : columns) *values++ = tap.firstWeight * src[tap.first] + tap.lastWeight * src[tap.last];
        return line.values;
    };
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const Tap<Number>& tap = rows[y];
        const Number *const above = folded(tap.first, tap.last), *const below = folded(tap.last, tap.first);
        u8* const out = dst.row(y);
        forEach(columns.size(), [=](std::size_t x) {
            out[x] = finish(tap.firstWeight * above[x] + tap.lastWeight * below[x]);
        });
    }
    return ZELVI_SUCCESS;
}

/// Adds up some rows, column by column.
inline void addRows(Plane<const u8> src, std::size_t first, std::size_t end, std::size_t width, u32* __restrict sums)
{
    std::fill_n(sums, width, 0);
    for (std::size_t y = first; y < end; ++y) forEach(width, [=, row = src.row(y)](std::size_t x) { sums[x] += row[x]; });
}

/// Halves an image. `rounding` is added to the sum of four pixels.
template <u32 rounding> void meansOfFour(Plane<const u8> src, Plane<u8> dst, Size to)
{
    for (std::size_t y = 0; y < to.height; ++y)
        forEach(to.width, [above = src.row(2 * y), below = src.row(2 * y + 1), out = dst.row(y)](std::size_t x) {
            out[x] = u8((above[2 * x] + above[2 * x + 1] + below[2 * x] + below[2 * x + 1] + rounding) >> 2);
        });
}

/// The source pixel for each pixel of a row or column. Positions grow by addition, so the last ones may lie behind the image.
inline void pickNearest(std::size_t size, std::span<u32> picks)
{
    const f32 step = f32(size) / f32(picks.size());
    f32 position = step * 0.5f;
    for (u32& pick : picks) pick = u32(std::min(std::size_t(position), size - 1)), position += step;
}

/// Makes an image of the given columns and rows of another.
inline void copyPicked(Plane<const u8> src, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst)
{
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const u8* const row = src.row(rows[y]);
        u8* __restrict out = dst.row(y);
        for (const u32 column : columns) *out++ = row[column];
    }
}

} // namespace zel
