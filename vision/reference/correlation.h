// Filters whose weights come from the caller.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// Makes each pixel from the `across` x `down` pixels that begin at its place in src, with weight(row, column) for each. The
/// products are added row by row.
template <class Sum, class Weight, class T, class D, class Finish>
void correlate(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width, std::size_t height,
               Plane<D> dst, Finish finish)
{
    constexpr std::size_t block = 64;   // sums that fit in registers
    for (std::size_t y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; x += block) {
            const std::size_t count = std::min(block, width - x);
            Sum sums[block] = {};
            const auto addRows = [&](std::size_t n) {
                for (std::size_t i = 0; i < down; ++i)
                    for (std::size_t j = 0; j < across; ++j) {
                        const T* const pixels = src.row(y + i) + x + j;
                        const Sum factor = Sum(weight(i, j));
                        for (std::size_t k = 0; k < n; ++k) sums[k] += factor * Sum(pixels[k]);
                    }
            };
            if (count == block) addRows(block);
            else addRows(count);
            for (std::size_t k = 0; k < count; ++k) dst.row(y)[x + k] = finish(sums[k]);
        }
}

/// Scales sums of 32 bits. Any shift does what its number says.
template <class D> auto scaledBy(int shift)
{
    return [shift = std::clamp(shift, -16, 32)](s32 sum) { return shiftRightClamped<D>(sum, shift); };
}

} // namespace zel
