// Rows in steps of whole vectors, for filters: they don't write what they read, so a pixel may be made twice.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// Calls work(x) for runs of `step` pixels that cover `count`, which is at least as much. The last one overlaps the one before.
template <std::size_t step, class Work> [[gnu::always_inline]] inline void inSteps(std::size_t count, Work work)
{
    const std::size_t last = count - step;
    for (std::size_t x = 0;; x = x + step < last ? x + step : last) {
        work(x);
        if (x == last) return;
    }
}

/// The same for at least 16 pixels, with work(x, groups) for runs of 16 * groups pixels: the given number of groups where they
/// fit, else one. `groups` is a constant.
template <std::size_t groups, class Work> [[gnu::always_inline]] inline void inGroupsOf16(std::size_t count, Work work)
{
    std::size_t x = 0;
    for (; x + 16 * groups <= count; x += 16 * groups) work(x, std::integral_constant<std::size_t, groups>());
    for (; x < count; x += 16) work(x + 16 <= count ? x : count - 16, std::integral_constant<std::size_t, 1>());
}

/// Calls work(first, count) for parts of a row, of nearly the same length and none longer than `longest`.
template <std::size_t longest, class Work> void inParts(std::size_t count, Work work)
{
    const std::size_t parts = (count + longest - 1) / longest;
    for (std::size_t i = 0; i < parts; ++i) {
        const std::size_t first = count * i / parts;
        work(first, count * (i + 1) / parts - first);
    }
}

/// Calls work(src, count, dst) for parts of all rows, of `least` to `most` pixels. Rows have at least `least`.
template <std::size_t least, std::size_t most, class T, class Work>
void inStrips(Plane<const T> src, Size size, Plane<T> dst, Work work)
{
    for (std::size_t y = 0; y < size.height; ++y)
        for (std::size_t x = 0; x < size.width; x += most) {
            const std::size_t left = std::min(x, size.width - least);
            work(src.row(y) + left, std::min(most, size.width - left), dst.row(y) + left);
        }
}

} // namespace zel
