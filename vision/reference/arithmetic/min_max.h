// The smallest and the largest element of an image, and where they are. Not a number compares false with everything, so it
// never replaces an extreme, and is never replaced where it is the first element.
#pragma once
#include "vision/core/pixels.h"
#include "vision/core/point.h"

namespace zel {

template <class T> struct Range {
    T low, high;
};

/// The range that also holds the elements.
template <class T> Range<T> widened(Range<T> range, const T* elements, std::size_t count)
{
    T low = range.low, high = range.high;
    for (std::size_t i = 0; i < count; ++i) {
        const T element = elements[i];
        low = element < low ? element : low;
        high = element > high ? element : high;
    }
    return {low, high};
}

/// Where a function writes an extreme and its place.
template <class T> struct Found {
    T* value;
    u32 *x, *y;

    bool isComplete() const { return value && x && y; }
};

/// Finds the first place of each extreme. `widen` is `widened` for the first `leading` columns, which come first in all rows:
/// the other columns win only when they are strictly better.
template <class T, class Widen>
zelStatus findExtremes(Plane<const T> src, u32 width, u32 height, u32 leading, Widen widen, Found<T> min, Found<T> max)
{
    if (!src.data || !width || !height || src.stride < sizeof(T) * width || !min.isComplete() || !max.isComplete())
        return ZELVI_ERROR_BAD_PARAMETER;
    using Section = Point2<u32>; // of row y, from x on
    Section lowIn = {0, 0}, highIn = {0, 0};
    Range<T> range = {*src.data, *src.data};
    const auto search = [&](u32 left, u32 right, auto widenColumns) {
        for (u32 y = 0; y < height && left < right; ++y) {
            const Range<T> wider = widenColumns(range, src.row(y) + left, right - left);
            if (wider.low < range.low) lowIn = {left, y};
            if (wider.high > range.high) highIn = {left, y};
            range = wider;
        }
    };
    search(0, leading, widen);
    search(leading, width, widened<T>);

    const auto write = [&](T extreme, Section section, Found<T> found) {
        const T* const row = src.row(section.y);
        const bool isNumber = extreme == extreme;
        const T* const place = isNumber ? std::find(row + section.x, row + width, extreme) : row;
        *found.value = *place; // with its own sign if it is a zero
        *found.x = u32(place - row);
        *found.y = section.y;
    };
    write(range.low, lowIn, min);
    write(range.high, highIn, max);
    return ZELVI_SUCCESS;
}

} // namespace zel
