// The smallest and the largest element of an image, and where they are.
#include "vision/core/pixels.h"
#include <cmath>
#include <functional>

using namespace zel;

/// An extreme so far and its places in raster order, of which the lists take the first ones. Not a number is never better.
template <class T, class Better> struct Extreme {
    T value;
    u32 capacity, *xs, *ys, count = 0;

    Extreme(T first, u32 capacity, u32* xs, u32* ys) : value(first), capacity(capacity), xs(xs), ys(ys)
    {
        if (capacity) *xs = *ys = 0;
    }
    void search(const T* row, u32 x, u32 end, u32 y)
    {
        for (; x < end; ++x) {
            if (Better()(row[x], value)) value = row[x], count = 0;
            else if (row[x] != value) continue;
            if (count < capacity) xs[count] = x, ys[count] = y;
            ++count;
        }
    }
};

template <class T> struct Range { T low, high; };

template <class T> static Range<T> rangeOf(const T* elements, u32 count)
{
    Range<T> range{elements[0], elements[0]};
#pragma GCC unroll 4
    for (std::size_t i = 1; i < count; ++i)
        if constexpr (std::is_floating_point_v<T>)
            range = {std::fmin(range.low, elements[i]), std::fmax(range.high, elements[i])};
        else range = {std::min(range.low, elements[i]), std::max(range.high, elements[i])};
    return range;
}

/// Looks closer at sections with a better element, and for all places also at those with one that is as good.
template <class T, class Min, class Max>
static void search(Plane<const T> src, u32 width, u32 height, bool allPlaces, Min& min, Max& max)
{
    const u32 section = allPlaces ? 64 : width;
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0, next; x < width; x = next) {
            const T* const row = src.row(y);
            next = x + std::min(section, width - x);
            const Range<T> range = rangeOf(row + x, next - x);
            if (range.low < min.value || (allPlaces && range.low == min.value)) min.search(row, x, next, y);
            if (range.high > max.value || (allPlaces && range.high == max.value)) max.search(row, x, next, y);
        }
}

#define MIN_MAX(T)                                                                                                         \
    extern "C" zelStatus zelMinMaxLoc##T##C(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal,           \
                                            T* maxVal, u32* minLocX, u32* minLocY, u32* maxLocX, u32* maxLocY)             \
    {                                                                                                                      \
        if (!src || !srcWidth || !srcHeight || srcStride < sizeof(T) * srcWidth || !minVal || !maxVal || !minLocX          \
            || !minLocY || !maxLocX || !maxLocY)                                                                           \
            return ZELVI_ERROR_BAD_PARAMETER;                                                                              \
        Extreme<T, std::less<>> min(*src, 1, minLocX, minLocY);                                                            \
        Extreme<T, std::greater<>> max(*src, 1, maxLocX, maxLocY);                                                         \
        search<T>({src, srcStride}, srcWidth, srcHeight, false, min, max);                                                 \
        *minVal = min.value, *maxVal = max.value;                                                                          \
        return ZELVI_SUCCESS;                                                                                              \
    }                                                                                                                      \
    ZEL_NEON(zelMinMaxLoc##T##C, zelMinMaxLoc##T##V)                                                                       \
    extern "C" zelStatus zelMinMaxLoc##T##_v2C(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal,        \
                                               T* maxVal, u32* minLocX, u32* minLocY, u32* maxLocX, u32* maxLocY,          \
                                               u32* numMinLoc, u32* numMaxLoc, u32 nMinLocSize, u32 nMaxLocSize)           \
    {                                                                                                                      \
        if (!srcWidth || !srcHeight) return ZELVI_ERROR_BAD_PARAMETER;                                                     \
        Extreme<T, std::less<>> min(*src, nMinLocSize, minLocX, minLocY);                                                  \
        Extreme<T, std::greater<>> max(*src, nMaxLocSize, maxLocX, maxLocY);                                               \
        search<T>({src, srcStride}, srcWidth, srcHeight, true, min, max);                                                  \
        *minVal = min.value, *maxVal = max.value, *numMinLoc = min.count, *numMaxLoc = max.count;                          \
        return ZELVI_SUCCESS;                                                                                              \
    }
MIN_MAX(u8)
MIN_MAX(u16)
MIN_MAX(s16)
MIN_MAX(u32)
MIN_MAX(s32)
MIN_MAX(f32)
