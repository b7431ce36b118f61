// Pixels compared with the window around them. The versions for bytes round differently.
#pragma once
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "vision/reference/math.h"

namespace zel {

// Tables of sums and of sums of squares, behind a row and a column that hold zeros already.

template <bool deviation> void integrate(Plane<const u8> src, u32 width, u32 height, Plane<u32> sums, Plane<u64> squares)
{
    if constexpr (!deviation) return zelIntegrateImageu8_v2V(src.data, width, height, src.stride, sums.data, sums.stride);
    zelIntegrateImageu8u64V(src.data, width, height, src.stride, sums.row(1) + 1, squares.row(1) + 1, sums.stride,
                            squares.stride);
}
template <bool deviation> void integrate(Plane<const f32> src, u32 width, u32 height, Plane<f32> sums, Plane<f32> squares)
{
    for (u32 y = 0; y < height; ++y) {
        f64 sum = 0, square = 0;
        for (std::size_t x = 0; x < width; ++x) {
            const f32 pixel = src.row(y)[x];
            sums.row(y + 1)[x + 1] = sums.row(y)[x + 1] + f32(sum += pixel);
            if constexpr (deviation) squares.row(y + 1)[x + 1] = squares.row(y)[x + 1] + f32(square += pixel * pixel);
        }
    }
}

/// n - 1 times the squared distances of n pixels from their mean. Where whole pixels are equal it is exactly 0, since both products
/// stand for the same number.
inline f32 spread(u32 sum, u64 squares, f32, u32 n) { return f32(f64(n) * squares - f64(sum) * sum) / f32(n) * f32(n - 1); }
inline f32 spread(f32 sum, f32 squares, f32 mean, u32 n) { return (squares - sum * mean) * f32(n - 1); }

/// dst = finish(pixel - mean of its window), or that divided by the window's standard deviation; 0 where all pixels are equal.
/// At the edges a window is what of it lies in the image.
template <bool deviation, class Pixel, class D, class Finish>
zelStatus normalize(Plane<const Pixel> src, u32 width, u32 height, u32 patchWidth, u32 patchHeight, Plane<D> dst, Finish finish)
{
    constexpr bool whole = std::is_integral_v<Pixel>;
    using Sum = std::conditional_t<whole, u32, f32>;
    using Square = std::conditional_t<whole, u64, f32>;
    const std::size_t columns = std::size_t{width} + 1, size = columns * (std::size_t{height} + 1);
    Scratch<Sum> sumTable(size);
    Scratch<Square> squareTable(deviation ? size : 0);
    if (!sumTable || !squareTable) return ZELVI_ERROR_NO_MEMORY;
    const auto beginWithZeros = [=](auto* table) {
        std::fill_n(table, columns, 0);
        for (std::size_t i = columns; i < size; i += columns) table[i] = 0;
    };
    beginWithZeros(sumTable.data());
    if (deviation) beginWithZeros(squareTable.data());
    const Plane<Sum> sums{sumTable.data(), u32(columns * sizeof(Sum))};
    const Plane<Square> squares{squareTable.data(), u32(columns * sizeof(Square))};
    integrate<deviation>(src, width, height, sums, squares);

    // The window goes from `left` pixels before its own up to `right` behind it.
    const std::size_t left = patchWidth / 2, right = patchWidth - left, up = patchHeight / 2, down = patchHeight - up;
    for (std::size_t y = 0; y < height; ++y) {
        const std::size_t top = y - std::min(y, up), bottom = std::min<std::size_t>(y + down, height), rows = bottom - top;
        const auto put = [=, pixels = src.row(y), out = dst.row(y)](std::size_t x, std::size_t first, std::size_t last) {
            const auto inside = [=](auto table) {
                const auto *const above = table.row(top), *const below = table.row(bottom);
                return below[last] + above[first] - above[last] - below[first];
            };
            const Sum sum = inside(sums);
            const f32 mean = 1 / f32(rows) * f32(sum) * (1 / f32(last - first)), distance = f32(pixels[x]) - mean;
            if constexpr (deviation) {
                const u32 n = rows * (last - first);
                const f32 v = spread(sum, inside(squares), mean, n);
                const f32 scaled = inverseRoot(v) * f32(n - 1) * distance;
                out[x] = finish(v > 0 ? scaled : 0);
            } else out[x] = finish(distance);
        };
        const std::size_t whole = std::min<std::size_t>(left, width), end = std::max(whole, columns - std::min(columns, right));
        const auto putAtEdge = [=](std::size_t x) { put(x, x - std::min(x, left), std::min<std::size_t>(x + right, width)); };
        for (std::size_t x = 0; x < whole; ++x) putAtEdge(x);
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t x = whole; x < end; ++x) put(x, x - left, x + right);
        for (std::size_t x = end; x < width; ++x) putAtEdge(x);
    }
    return ZELVI_SUCCESS;
}

template <class Pixel, class D, class Finish>
zelStatus normalizeLocalBox(Plane<const Pixel> src, u32 width, u32 height, u32 patchWidth, u32 patchHeight, u32 useStdDev,
                            Plane<D> dst, Finish finish)
{
    if (!patchWidth || !patchHeight) return ZELVI_ERROR_BAD_PARAMETER;
    return (useStdDev ? normalize<true, Pixel, D, Finish> : normalize<false, Pixel, D, Finish>)(src, width, height, patchWidth,
                                                                                                patchHeight, dst, finish);
}

} // namespace zel
