// The smallest and the largest element of an image, and where they are. What is not a number doesn't count, unless there is
// nothing else.
#pragma once
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include <cstring>

namespace zel {

template <class T> struct Range {
    T low, high;
};

/// `Value` is a number, or a vector of numbers that have a range each.
template <class Value> void include(Value value, Value& low, Value& high)
{
    low = value < low ? value : low;
    high = value > high ? value : high;
}

/// Widens the range by the first floats, in whole blocks, and returns how many they are. Compilers don't make vectors of a
/// plain loop here, because of zeros with a sign and of NaN.
template <class T> std::size_t widenByBlocks(Range<T>& range, const T* elements, std::size_t count)
{
    constexpr std::size_t lanes = 16 / sizeof(T), vectors = 4, block = vectors * lanes;
    if (count < block) return 0;
    typedef T Vector __attribute__((vector_size(16)));
    Vector lows[vectors], highs[vectors];
    for (std::size_t k = 0; k < vectors; ++k) {
        lows[k] = range.low - Vector{};
        highs[k] = range.high - Vector{};
    }
    std::size_t i = 0;
    for (; i + block <= count; i += block)
        for (std::size_t k = 0; k < vectors; ++k) {
            Vector next;
            std::memcpy(&next, elements + i + k * lanes, sizeof next);
            include(next, lows[k], highs[k]);
        }
    for (std::size_t k = 1; k < vectors; ++k) {
        include(lows[k], lows[0], highs[0]);
        include(highs[k], lows[0], highs[0]);
    }
    for (std::size_t lane = 0; lane < lanes; ++lane) {
        include(T(lows[0][lane]), range.low, range.high);
        include(T(highs[0][lane]), range.low, range.high);
    }
    return i;
}

/// The range that also holds the elements.
template <class T> Range<T> widened(Range<T> range, const T* elements, std::size_t count)
{
    std::size_t i = 0;
    if constexpr (std::is_floating_point_v<T>) i = widenByBlocks(range, elements, count);
    for (; i < count; ++i) include(elements[i], range.low, range.high);
    return range;
}

/// Where a function writes an extreme and its place.
template <class T> struct Found {
    T* value;
    u32 *x, *y;

    bool isComplete() const { return value && x && y; }
};

/// Where the first number is, row by row, in the first `leading` columns or else in the others. The first element if there is
/// none.
template <class T> Point2<u32> firstNumber(Plane<const T> src, u32 width, u32 height, u32 leading)
{
    const Range<u32> parts[] = {{0, leading}, {leading, width}};
    for (const auto [left, right] : parts)
        for (u32 y = 0; y < height; ++y)
            for (u32 x = left; x < right; ++x)
                if (const T element = src.row(y)[x]; element == element) return {x, y};
    return {0, 0};
}

/// Finds the first place of each extreme. The first `leading` columns come first in all rows: the others win only when they are
/// strictly better.
template <class T> zelStatus findExtremes(Plane<const T> src, u32 width, u32 height, u32 leading, Found<T> min, Found<T> max)
{
    if (!src.data || !width || !height || src.stride < sizeof(T) * width || !min.isComplete() || !max.isComplete())
        return ZELVI_ERROR_BAD_PARAMETER;
    using Section = Point2<u32>; // of row y, from x on
    const Section start = firstNumber(src, width, height, leading);
    Section lowIn = start, highIn = start;
    Range<T> range = {src.row(start.y)[start.x], src.row(start.y)[start.x]};
    const auto search = [&](u32 left, u32 right) {
        for (u32 y = 0; y < height && left < right; ++y) {
            const Range<T> wider = widened(range, src.row(y) + left, right - left);
            if (wider.low < range.low) lowIn = {left, y};
            if (wider.high > range.high) highIn = {left, y};
            range = wider;
        }
    };
    search(0, leading);
    search(leading, width);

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
