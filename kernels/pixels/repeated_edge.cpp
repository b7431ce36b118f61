#include "kernels/pixels/repeated_edge.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/convolution.h"
#include "vision/reference/filters/filters.h"
#include <numeric>

using namespace zel;

// ---- Means -----------------------------------------------------------------------------------

namespace {

/// How far a window reaches from its pixel along a line.
struct Reach {
    std::size_t before, behind;
};

/// The part of a line that lies in the window around a place. The first and the last pixel of the line also stand for those
/// that the window has beyond them.
struct Overlap {
    Overlap(std::size_t place, Reach reach, std::size_t length)
        : first(std::max(place, reach.before) - reach.before), end(std::min(place + reach.behind + 1, length)),
          beyondFirst(std::max(place, reach.before) - place), beyondLast(place + reach.behind + 1 - end)
    {
    }
    const std::size_t first, end, beyondFirst, beyondLast;
};

/// The sum of equal values. None are 0 also if the value isn't a number.
template <class Sum> Sum sumOfEqual(Sum value, std::size_t count) { return count ? Sum(Sum(count) * value) : Sum(0); }

/// In several sums, which needn't wait for each other.
template <class Sum> Sum sumOfAll(const Sum* values, std::size_t count)
{
    constexpr std::size_t lanes = 8;
    Sum sums[lanes] = {};
    for (; count >= lanes; count -= lanes, values += lanes)
        for (std::size_t i = 0; i < lanes; ++i) sums[i] = Sum(sums[i] + values[i]);
    return std::accumulate(values, values + count, std::accumulate(sums, sums + lanes, Sum(0)));
}

/// Makes each pixel of an area from the sum of its window. A sum follows from the one before, first down the columns and then
/// along the row.
template <class Sum, class T, class Mean>
zelStatus averageArea(Area area, Plane<const T> src, std::size_t width, std::size_t height, Reach reach, Plane<T> dst,
                      Mean mean)
{
    // The sums of the columns have their edge repeated around them. More than the width of it is never needed.
    const std::size_t before = std::min(reach.before, width), behind = std::min(reach.behind, width) + 1;
    const Scratch<Sum> line(before + width + behind);
    if (!line) return ZELVI_ERROR_NO_MEMORY;
    Sum* const columns = line.data() + before;
    std::fill_n(columns, width, Sum(0));

    const Overlap rows(area.top, reach, height), pixels(area.left, reach, width); // of the first window
    // The columns that the windows reach, and the one behind
    const std::size_t first = pixels.first, count = std::min(area.right + reach.behind + 1, width) - first;
    const auto addRow = [&](std::size_t y, std::size_t times) {
        forEach(count, [=, to = columns + first, row = src.row(y) + first](std::size_t x) {
            to[x] = Sum(to[x] + Sum(times) * Sum(row[x]));
        });
    };
    for (std::size_t y = rows.first; y < rows.end; ++y) addRow(y, 1);
    if (rows.beyondFirst) addRow(0, rows.beyondFirst);
    if (rows.beyondLast) addRow(height - 1, rows.beyondLast);

    for (std::size_t y = area.top; y < area.bottom; ++y) {
        std::fill_n(line.data(), before, columns[0]);
        std::fill_n(columns + width, behind, columns[width - 1]);
        Sum sum = Sum(sumOfAll(columns + first, pixels.end - first) + sumOfEqual(columns[0], pixels.beyondFirst) +
                      sumOfEqual(columns[width - 1], pixels.beyondLast));
        T* const out = dst.row(y);
        for (std::size_t x = area.left; x < area.right; ++x) {
            out[x] = mean(sum);
            sum = Sum(sum + (columns[x + behind] - *(columns + x - before)));
        }
        const T* const entering = src.row(std::min(y + reach.behind + 1, height - 1)) + first;
        const T* const leaving = src.row(std::max(y, reach.before) - reach.before) + first;
        forEach(count, [=, to = columns + first](std::size_t x) { to[x] = Sum(to[x] + Sum(entering[x]) - Sum(leaving[x])); });
    }
    return ZELVI_SUCCESS;
}

template <class Sum, class T, class Mean>
zelStatus averageSides(Plane<const T> src, std::size_t width, std::size_t height, std::size_t size, Plane<T> dst, Mean mean)
{
    const std::size_t before = size / 2, extra = size % 2 == 0;
    // An even window reaches one pixel less to the right and down, as in an image that is larger by one.
    for (Area side : frameOf(width + extra, height + extra, before, before)) {
        side.right = std::min(side.right, width);
        side.bottom = std::min(side.bottom, height);
        if (side.left >= side.right || side.top >= side.bottom) continue;
        const zelStatus status = averageArea<Sum>(side, src, width, height, {before, before - extra}, dst, mean);
        if (status != ZELVI_SUCCESS) return status;
    }
    return ZELVI_SUCCESS;
}

} // namespace

zelStatus zel::averageFrame(Plane<const u8> src, u32 width, u32 height, u32 size, Plane<u8> dst)
{
    const auto average = [&](auto mean) { return averageSides<u16>(src, width, height, size, dst, mean); };
    return size == 5 ? average(mean<2621>) : average(mean<542>);
}

// ---- Copies of the sides ---------------------------------------------------------------------

/// Applies a filter, with windows that reach `radius` pixels far, to copies of the frame's sides. They have the edge repeated
/// around them.
template <class T, class Filter>
static zelStatus filterSides(Plane<const T> src, std::size_t width, std::size_t height, std::size_t radius, Plane<T> dst,
                             Filter filter)
{
    for (const Area& side : frameOf(width, height, radius, radius)) {
        if (side.left >= side.right || side.top >= side.bottom) continue;
        // With all pixels that the windows reach
        const std::size_t left = std::max(side.left, radius) - radius, right = std::min(side.right + radius, width);
        const std::size_t top = std::max(side.top, radius) - radius, bottom = std::min(side.bottom + radius, height);
        const std::size_t columns = right - left + 2 * radius, rows = bottom - top + 2 * radius;
        const Scratch<T> framed(columns * rows);
        if (!framed) return ZELVI_ERROR_NO_MEMORY;
        copyFramed<1>(Plane{src.row(top) + left, src.stride}, right - left, bottom - top, framed.data(), radius, radius,
                      ZELVI_BORDER_REPLICATE, T(0));
        const Plane<T> image{framed.data(), u32(sizeof(T) * columns)};
        const zelStatus status = filter(image, u32(columns), u32(rows));
        if (status != ZELVI_SUCCESS) return status;
        for (std::size_t y = side.top; y < side.bottom; ++y)
            std::copy_n(image.row(y - top + radius) + side.left - left + radius, side.right - side.left,
                        dst.row(y) + side.left);
    }
    return ZELVI_SUCCESS;
}

zelStatus zel::averageFrame(Plane<const f32> src, u32 width, u32 height, u32 size, Plane<f32> dst)
{
    constexpr u32 largestInCopies = 63; // copies for larger windows soon take longer than the filter itself
    if (size <= std::min({largestInCopies, width, height}))
        return filterSides(src, width, height, size / 2, dst, [=](Plane<f32> image, u32 columns, u32 rows) {
            const MemoryWatch memory;
            zelBoxFilterNxNf32V(image.data, columns, rows, image.stride, size, image.data, image.stride);
            return memory.sawRefusal() ? ZELVI_ERROR_NO_MEMORY : ZELVI_SUCCESS;
        });
    // Sums that slide along. In doubles, because a bright pixel in a corner counts for up to a quarter of the window, and has
    // to leave the sum again. What is infinite or not a number can't, but few windows of this size are without such a pixel.
    const f32 part = 1 / f32(u64{size} * size);
    return averageSides<f64>(src, width, height, size, dst, [=](f64 sum) { return part * f32(sum); });
}

zelStatus zel::smoothFrame(Plane<const u8> src, u32 width, u32 height, u32 size, Plane<u8> dst, f32 sigmaColor, f32 sigmaSpace)
{
    auto* const smooth = size == 5   ? zelBilateralFilter5x5u8_v2V
                         : size == 7 ? zelBilateralFilter7x7u8_v2V
                                     : zelBilateralFilter9x9u8_v2V;
    return filterSides(src, width, height, size / 2, dst, [=](Plane<u8> image, u32 columns, u32 rows) {
        return smooth(image.data, columns, rows, image.stride, image.data, image.stride, sigmaColor, sigmaSpace);
    });
}
