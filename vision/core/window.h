// Filters that make a pixel from the window around it. They work in two steps: the first folds the rows of the window into one
// value for each column, the second folds the columns. Both are plain loops, which the compiler turns into vector code.
#pragma once
#include "vision/core/loops.h"
#include <algorithm>
#include <array>

namespace zel {

/// A value for each column. Values of several parts are kept part by part.
template <class Value, std::size_t count> struct Columns {
    Value operator[](std::size_t x) const { return values[x]; }
    void set(std::size_t x, Value value) { values[x] = value; }

    Value values[count];
};
template <class Part, std::size_t parts, std::size_t count> struct Columns<std::array<Part, parts>, count> {
    std::array<Part, parts> operator[](std::size_t x) const
    {
        std::array<Part, parts> value;
        for (std::size_t i = 0; i < parts; ++i) value[i] = values[i][x];
        return value;
    }
    void set(std::size_t x, const std::array<Part, parts>& value)
    {
        for (std::size_t i = 0; i < parts; ++i) values[i][x] = value[i];
    }

    Part values[parts][count];
};

/// A part of an image, without the column `right` and the row `bottom`.
struct Area {
    std::size_t left, top, right, bottom;
};

/// So many columns and rows at the edges of an image, without overlap.
inline std::array<Area, 4> frameOf(std::size_t width, std::size_t height, std::size_t columns, std::size_t rows)
{
    const std::size_t top = std::min(rows, height), bottom = std::max(top, height - top);
    const std::size_t left = std::min(columns, width), right = std::max(left, width - left);
    return {{{0, 0, width, top}, {0, bottom, width, height}, {0, top, left, bottom}, {right, top, width, bottom}}};
}

/// Writes the pixels of an area. The Filter says how:
///     size                the pixels of its window across, and down
///     column(rows, x)     folds the pixels at x of `size` rows
///     pixel(columns, x)   folds `size` columns from x on
/// Beyond the image lies `value` when the border is constant, else the nearest pixel.
template <class Filter, class T, class D>
void filterArea(Area area, Plane<const T> src, std::size_t width, std::size_t height, Plane<D> dst, zelBorderType border,
                T value)
{
    constexpr std::size_t size = Filter::size, radius = size / 2, strip = 2048;
    using Rows = std::array<const T*, size>;
    const bool constant = border == ZELVI_BORDER_CONSTANT;
    T beyond[strip + size];
    if (constant) std::fill(std::begin(beyond), std::end(beyond), value);
    Columns<decltype(Filter::column(Rows(), 0)), strip + size> columns; // from `radius` left of x on

    for (std::size_t y = area.top; y < area.bottom; ++y)
        for (std::size_t x = area.left; x < area.right; x += strip) {
            const std::size_t count = std::min(strip, area.right - x);
            const std::size_t first = std::max(x, radius) - radius, last = std::min(x + count + radius, width) - 1;
            Rows rows;
            for (std::size_t i = 0; i < size; ++i) {
                const std::size_t nearest = std::min(std::max(y + i, radius) - radius, height - 1);
                rows[i] = constant && nearest + radius != y + i ? beyond : src.row(nearest) + first;
            }
            const std::size_t left = first + radius - x, right = last + radius - x;
            forEach(last + 1 - first, [&](std::size_t i) { columns.set(left + i, Filter::column(rows, i)); });

            if (constant) rows.fill(beyond);
            const auto outside = [&](std::size_t nearest) { return constant ? Filter::column(rows, 0) : columns[nearest]; };
            for (std::size_t i = 0; i < left; ++i) columns.set(i, outside(left));
            for (std::size_t i = right + 1; i < count + size - 1; ++i) columns.set(i, outside(right));

            D* const out = dst.row(y) + x;
            forEach(count, [&](std::size_t i) { out[i] = Filter::pixel(columns, i); });
        }
}

/// Writes all pixels; with an undefined border only those whose window lies inside the image.
template <class Filter, class T, class D>
void filter(Plane<const T> src, std::size_t width, std::size_t height, Plane<D> dst, zelBorderType border, T value = 0)
{
    const std::size_t margin = border == ZELVI_BORDER_UNDEFINED ? Filter::size / 2 : 0;
    if (width > 2 * margin && height > 2 * margin)
        filterArea<Filter>({margin, margin, width - margin, height - margin}, src, width, height, dst, border, value);
}

} // namespace zel
