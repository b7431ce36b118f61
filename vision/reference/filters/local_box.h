// Pixels compared with the window around them: what the two versions for bytes share. They round differently.
#pragma once
#include "vision/core/pixels.h"
#include "vision/reference/filters/column_sums.h"
#include "vision/reference/mathematics/math.h"

namespace zel {

/// Element (x, y) is a sum over the pixels left of column x and above row y. So the first row and column are zeros.
template <class Sum> class SumTable {
public:
    SumTable(u32 width, u32 height) : columns_(std::size_t{width} + 1), rows_(std::size_t{height} + 1), sums_(columns_ * rows_)
    {
    }
    explicit operator bool() const { return bool(sums_); }

    Sum* row(std::size_t y) const { return &sums_[y * columns_]; }
    u32 stride() const { return u32(columns_ * sizeof(Sum)); }
    /// Where the sums that include their own pixel begin.
    Sum* behindZeros() const { return row(1) + 1; }
    void writeZeros() const
    {
        std::fill_n(row(0), columns_, 0);
        for (std::size_t y = 1; y < rows_; ++y) row(y)[0] = 0;
    }

private:
    std::size_t columns_, rows_;
    Scratch<Sum> sums_;
};

/// The two rows of a table between which the windows of a row of pixels lie.
template <class Sum> struct SumBand {
    Sum between(std::size_t first, std::size_t end) const { return below[end] + above[first] - above[end] - below[first]; }
    const Sum *above, *below;
};

/// A distance from the mean of n pixels, in their standard deviations; 0 where all are equal.
inline f32 inDeviations(f32 distance, u32 sum, u64 squares, u32 n)
{
    // n - 1 times the squared distances from the mean. Equal pixels give exactly 0: both products stand for the same number.
    const f32 spread = f32(f64(n) * squares - f64(sum) * sum) / f32(n) * f32(n - 1);
    const f32 scaled = inverseRoot(spread) * f32(n - 1) * distance;
    return spread > 0 ? scaled : 0;
}

/// Calls put(x, first, end) for each pixel of a row, with the columns of its window. Whole windows get a loop of their own,
/// which becomes vector code.
template <class Put> void forEachWindow(WindowSide columns, Put put)
{
    const std::size_t wholeBegin = columns.before, wholeEnd = std::max(wholeBegin, columns.size - columns.onwards);
    for (std::size_t x = 0; x < wholeBegin; ++x) put(x, columns.first(x), columns.end(x));
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = wholeBegin; x < wholeEnd; ++x) put(x, x - columns.before, x + columns.onwards);
    for (std::size_t x = wholeEnd; x < columns.size; ++x) put(x, columns.first(x), columns.end(x));
}

/// dst = round(pixel - mean of its window). With a table of squares, that is first divided by the window's standard deviation.
template <class Round>
void normalizeBytes(Plane<const u8> src, WindowSide columns, WindowSide rows, const SumTable<u32>& sums,
                    const SumTable<u64>* squares, Plane<s8> dst, Round round)
{
    for (std::size_t y = 0; y < rows.size; ++y) {
        const std::size_t top = rows.first(y), bottom = rows.end(y), height = bottom - top;
        const SumBand<u32> sumBand{sums.row(top), sums.row(bottom)};
        const u8* const pixels = src.row(y);
        s8* const out = dst.row(y);
        const auto fromMean = [=](std::size_t x, u32 sum, std::size_t width) {
            return f32(pixels[x]) - 1 / f32(height) * f32(sum) * (1 / f32(width));
        };
        if (squares) {
            const SumBand<u64> squareBand{squares->row(top), squares->row(bottom)};
            forEachWindow(columns, [=](std::size_t x, std::size_t first, std::size_t end) {
                const u32 sum = sumBand.between(first, end), n = u32(height * (end - first));
                out[x] = round(inDeviations(fromMean(x, sum, end - first), sum, squareBand.between(first, end), n));
            });
        } else {
            forEachWindow(columns, [=](std::size_t x, std::size_t first, std::size_t end) {
                out[x] = round(fromMean(x, sumBand.between(first, end), end - first));
            });
        }
    }
}

} // namespace zel
