// What has to be true of the numbers that come back from the DSP. Whoever gets them reads his memory by them, so an answer with
// an impossible one is a failed attempt, and the CPU takes over. Rows of functions.def that state no condition only bring
// pixels and values, by which nobody finds memory: a wrong one is a wrong result, but does no harm.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"
#include <algorithm>
#include <utility>

namespace zel::dsp {

/// How many items were found. Who doesn't ask for their number can't read them.
constexpr u64 countIn(const u32* found) { return found ? *found : 0; }
template <class T> constexpr bool isAtMost(const T* found, auto most) { return !found || std::cmp_less_equal(*found, most); }

/// Whether the first numbers of each array are below a limit: indexes, or coordinates in an image. An array may be missing.
template <class... T> bool areBelow(u64 limit, u64 count, const T*... arrays)
{
    const auto isBelow = [=](auto number) { return std::cmp_less(number, limit) && std::cmp_greater_equal(number, 0); };
    return ((!arrays || std::all_of(arrays, arrays + count, isBelow)) && ...);
}
/// Whether places lie in an image: their x in one array, their y in another.
template <class T> bool areInside(u32 width, u32 height, u64 count, const T* xs, const T* ys)
{
    return areBelow(width, count, xs) && areBelow(height, count, ys);
}
/// ... or as pairs of x and y.
template <class T> bool areInside(u32 width, u32 height, u64 count, const T* points)
{
    for (u64 i = 0; points && i < count; ++i)
        if (points[2 * i] >= width || points[2 * i + 1] >= height) return false;
    return true;
}

/// The sum of some lengths. It counts points, for arrays whose size is given in points as well; areListsWithin() is for those
/// whose size is given in numbers.
inline u64 sumOf(const u32* lengths, u64 count)
{
    u64 sum = 0;
    for (u64 i = 0; lengths && i < count; ++i) sum += lengths[i];
    return sum;
}
/// Whether lists of points lie in an array of so many numbers. A list has two numbers for each point.
inline bool areListsWithin(u64 size, u64 count, const u32* starts, const u32* lengths)
{
    for (u64 i = 0; i < count; ++i)
        if (starts[i] >= size || starts[i] + u64{2} * lengths[i] > size) return false;
    return true;
}
/// Whether line segments name pixels in the index buffer, if there is one.
inline bool arePixelsWithin(u64 size, u64 count, const zelLineSegment* segments, const u32* indexBuffer)
{
    const auto isWithin = [=](const zelLineSegment& s) { return s.index >= 0 && u64(s.index) + s.count <= size; };
    return !indexBuffer || std::all_of(segments, segments + count, isWithin);
}

} // namespace zel::dsp
