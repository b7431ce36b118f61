// The extremes of an image with their first places, or with lists of all places.
#include "vision/reference/arithmetic/min_max.h"
#include <cstring>
#include <functional>

using namespace zel;

namespace {

/// An extreme so far and its places in raster order, of which the lists take the first ones.
template <class T, class Better> struct Extreme {
    T value;
    u32 capacity, *xs, *ys; // room in the lists, and the lists
    u32 count = 0;          // of all places, also those that the lists have no room for

    Extreme(T first, u32 capacity, u32* xs, u32* ys) : value(first), capacity(capacity), xs(xs), ys(ys)
    {
        if (capacity) *xs = *ys = 0;
    }
    /// `best` is the row's own extreme. Until the search comes to it, take() may still find a better value and begin the lists
    /// anew. From then on, places are only added, and once the lists are full, only counted.
    void searchRow(const T* row, u32 width, u32 y, T best)
    {
        if (!reaches(best)) return;
        for (u32 x = 0; x < width; ++x) {
            const bool isFinal = value == best;
            if (isFinal && count >= capacity) return countEqual(row + x, width - x);
            if (!reaches(row[x])) x = u32(next(row + x, row + width, isFinal) - row);
            if (x < width) take(row[x], x, y);
        }
    }

private:
    bool reaches(T element) const { return Better()(element, value) || element == value; }

    /// The first element that is as good as the extreme, or the end.
    const T* next(const T* from, const T* end, bool isFinal) const
    {
        if (sizeof(T) == 1 && isFinal) {
            const void* const found = std::memchr(from, int(value), std::size_t(end - from));
            return found ? static_cast<const T*>(found) : end;
        }
        constexpr std::ptrdiff_t section = 32;
        for (; end - from >= section; from += section) {
            T best = from[0];
            for (std::ptrdiff_t i = 0; i < section; ++i) best = Better()(from[i], best) ? from[i] : best;
            if (reaches(best) || best != best) break; // not a number hides the others
        }
        return std::find_if(from, end, [this](T element) { return reaches(element); });
    }
    /// Adds a place. An element that isn't equal to the value is better.
    void take(T element, u32 x, u32 y)
    {
        if (element != value) {
            value = element;
            count = 0;
        }
        if (count < capacity) {
            xs[count] = x;
            ys[count] = y;
        }
        ++count;
    }
    void countEqual(const T* elements, std::size_t length)
    {
        u32 equal = 0;
        for (std::size_t i = 0; i < length; ++i) equal += elements[i] == value;
        count += equal;
    }
};

} // namespace

/// Finds all places of each extreme.
template <class T>
static zelStatus listExtremes(Plane<const T> src, u32 width, u32 height, Found<T> min, Found<T> max, u32* minCount,
                              u32* maxCount, u32 minCapacity, u32 maxCapacity)
{
    if (!width || !height) return ZELVI_ERROR_BAD_PARAMETER;
    using Limits = std::numeric_limits<T>;
    constexpr Range<T> empty =
        Limits::has_infinity ? Range<T>{Limits::infinity(), T(-Limits::infinity())} : Range<T>{Limits::max(), Limits::min()};
    const Point2<u32> start = firstNumber(src, width, height, width);
    const T first = src.row(start.y)[start.x];
    Extreme<T, std::less<>> low(first, minCapacity, min.x, min.y);
    Extreme<T, std::greater<>> high(first, maxCapacity, max.x, max.y);
    for (u32 y = 0; y < height; ++y) {
        const Range<T> range = widened(empty, src.row(y), width);
        low.searchRow(src.row(y), width, y, range.low);
        high.searchRow(src.row(y), width, y, range.high);
    }
    *min.value = low.value;
    *max.value = high.value;
    *minCount = low.count;
    *maxCount = high.count;
    return ZELVI_SUCCESS;
}

/// `portable` and `simd` find the first place of each extreme, `listing` finds all.
#define DEFINE_PORTABLE_MIN_MAX(T, portable, simd, listing)                                                                    \
    extern "C" zelStatus portable(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal, T* maxVal,              \
                                  u32* minLocX, u32* minLocY, u32* maxLocX, u32* maxLocY)                                      \
    {                                                                                                                          \
        return findExtremes<T>({src, srcStride}, srcWidth, srcHeight, srcWidth, {minVal, minLocX, minLocY},                    \
                               {maxVal, maxLocX, maxLocY});                                                                    \
    }                                                                                                                          \
    ZEL_NEON(portable, simd)                                                                                                   \
    extern "C" zelStatus listing(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal, T* maxVal, u32* minLocX, \
                                 u32* minLocY, u32* maxLocX, u32* maxLocY, u32* numMinLoc, u32* numMaxLoc, u32 nMinLocSize,    \
                                 u32 nMaxLocSize)                                                                              \
    {                                                                                                                          \
        return listExtremes<T>({src, srcStride}, srcWidth, srcHeight, {minVal, minLocX, minLocY}, {maxVal, maxLocX, maxLocY},  \
                               numMinLoc, numMaxLoc, nMinLocSize, nMaxLocSize);                                                \
    }
DEFINE_PORTABLE_MIN_MAX(u8, zelMinMaxLocu8C, zelMinMaxLocu8V, zelMinMaxLocu8_v2C)
DEFINE_PORTABLE_MIN_MAX(u16, zelMinMaxLocu16C, zelMinMaxLocu16V, zelMinMaxLocu16_v2C)
DEFINE_PORTABLE_MIN_MAX(s16, zelMinMaxLocs16C, zelMinMaxLocs16V, zelMinMaxLocs16_v2C)
DEFINE_PORTABLE_MIN_MAX(u32, zelMinMaxLocu32C, zelMinMaxLocu32V, zelMinMaxLocu32_v2C)
DEFINE_PORTABLE_MIN_MAX(s32, zelMinMaxLocs32C, zelMinMaxLocs32V, zelMinMaxLocs32_v2C)
DEFINE_PORTABLE_MIN_MAX(f32, zelMinMaxLocf32C, zelMinMaxLocf32V, zelMinMaxLocf32_v2C)
