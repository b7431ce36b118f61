// The spectrum of an image, and back: rows, then columns, of each as many at a time as a Number has lanes.
#pragma once
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/fft.h"

namespace zel {

template <class F> One collect(One, F f) { return {f(0)}; } // f of each lane
inline void transpose(Complex<One> (&)[1]) {}
inline void storeSpectrum(f32* to, Complex<One> x, f32 scale)
{
    to[0] = f32(x.re.value) * scale;
    to[1] = f32(x.im.value) * scale;
}
template <class T> void storePixels(T* to, One x, u32) { *to = clampTo<T>(x.value); }

inline bool isLength(u32 count, u32 least) { return std::has_single_bit(count) && count >= least && count <= longest; }

/// How many bits the sum of a whole image leaves free.
template <class T> s32 spareBits(u32 width, u32 height)
{
    return (sizeof(T) == 1 ? 23 : 15) - std::countr_zero(width) - std::countr_zero(height);
}

/// Moves rows that lie side by side into columns that do. place(i) is the height at which row i goes.
template <class Number, class Place>
void storeRows(const Complex<Number>* rows, u32 count, Complex<Number>* columns, u32 blocks, std::size_t height, s32 bits,
               Place place)
{
    for (u32 block = 0; block < blocks; ++block) {
        Complex<Number> square[Number::lanes];
        std::copy_n(rows + block * Number::lanes, Number::lanes, square);
        transpose(square);
        for (u32 i = 0; i < std::min(count, Number::lanes); ++i) columns[block * height + place(i)] = shifted(square[i], bits);
    }
}

/// The right half of a real image's spectrum is the left one, turned by half a turn and conjugated.
inline void mirrorSpectrum(Plane<f32> dst, u32 width, u32 height)
{
    for (u32 y = 0; y < height; ++y) {
        const f32* const from = dst.row(y);
        f32* const to = dst.row(y ? height - y : 0) + 2 * width;
        for (std::ptrdiff_t x = 1; x < width / 2; ++x) {
            to[-2 * x] = from[2 * x];
            to[-2 * x + 1] = -from[2 * x + 1];
        }
    }
}

/// Writes `width` complex numbers a row.
template <class Number, class T> zelStatus forward(Plane<const T> src, u32 width, u32 height, Plane<f32> dst)
{
    constexpr u32 lanes = Number::lanes;
    if (!isLength(width, 4) || !isLength(height, 1)) return ZELVI_ERROR_BAD_PARAMETER;
    const u32 blocks = width / 2 / lanes + 1; // half of the columns and one. The others mirror them
    Scratch<Complex<Number>> work(blocks * lanes), columns(std::size_t(blocks) * height);
    if (!work || !columns) return ZELVI_ERROR_NO_MEMORY;
    Complex<Number>* const row = work.data();
    std::fill_n(row, blocks * lanes, Complex<Number>{});

    // Pixels get as many low bits as there is room for. In a large image there is room in the rows only.
    const s32 spare = spareBits<T>(width, height), bits = spare < 0 ? spareBits<T>(width, 1) : std::min(spare, 15);
    const auto across = reversedOrder(width / 2), down = reversedOrder(height);
    for (u32 y = 0; y < height; y += lanes) {
        const T* rows[lanes];
        for (u32 i = 0; i < lanes; ++i) rows[i] = src.row(std::min(y + i, height - 1));
        const auto pixels = [&](u32 x) { return collect(Number(), [&](u32 lane) { return s32(rows[lane][x]) << bits; }); };
        for (u32 i = 0; i < width / 2; ++i) row[across[i]] = {pixels(2 * i), pixels(2 * i + 1)};
        transform(row, width / 2);
        split(row, width);
        storeRows(row, height - y, columns.data(), blocks, height, spare < 0 ? bits - spare : 0,
                  [&](u32 i) { return down[y + i]; });
    }
    const f32 scale = std::ldexp(1.0f, std::max(-spare, 0));
    for (u32 block = 0; block < blocks; ++block) {
        Complex<Number>* const column = columns.data() + std::size_t(block) * height;
        transform(column, height);
        for (u32 y = 0; y < height; ++y)
            storeSpectrum(dst.row(y) + 2 * block * lanes, shifted(column[y], spare < 0 ? 0 : bits), scale);
    }
    mirrorSpectrum(dst, width, height);
    return ZELVI_SUCCESS;
}

/// Takes the spectrum of a real image, and of that the upper half.
template <class Number, class T> zelStatus inverse(Plane<const f32> src, u32 width, u32 height, Plane<T> dst)
{
    constexpr u32 lanes = Number::lanes;
    if (height == 1 && width > 1) // a row is a column too
        return inverse<Number, T>({src.data, 2 * sizeof(f32)}, 1, width, {dst.data, sizeof(T)});
    if (!isLength(width, 1) || !isLength(height, 4)) return ZELVI_ERROR_BAD_PARAMETER;
    const u32 blocks = (width + lanes - 1) / lanes, half = height / 2;
    Scratch<Complex<Number>> work(std::max(blocks * lanes, half)), columns(std::size_t(blocks) * (half + 1));
    if (!work || !columns) return ZELVI_ERROR_NO_MEMORY;
    Complex<Number>* const row = work.data();
    std::fill_n(row, blocks * lanes, Complex<Number>{});

    const s32 spare = spareBits<T>(width, height), bits = std::max(spare, 0);
    const f32 scale = std::ldexp(1.0f, std::min(spare, 0));
    const auto across = reversedOrder(width), down = reversedOrder(half);
    for (u32 y = 0; y <= half; y += lanes) {
        const f32* rows[lanes];
        for (u32 i = 0; i < lanes; ++i) rows[i] = src.row(std::min(y + i, half));
        const auto parts = [&](u32 x) {
            return collect(Number(), [&](u32 lane) { return s32(u32(toInt(rows[lane][x] * scale)) << bits); });
        };
        for (u32 x = 0; x < width; ++x) row[across[x]] = {parts(2 * x + 1), parts(2 * x)}; // exchanged, see merge
        transform(row, width);
        storeRows(row, half + 1 - y, columns.data(), blocks, half + 1, 0, [&](u32 i) { return y + i; });
    }
    for (u32 block = 0; block < blocks; ++block) {
        Complex<Number>* const column = columns.data() + std::size_t(block) * (half + 1);
        merge(column, height);
        for (u32 y = 0; y < half; ++y) row[down[y]] = column[y];
        transform(row, half);
        const u32 x = block * lanes, count = std::min(lanes, width - x);
        for (u32 y = 0; y < half; ++y) {
            const Complex<Number> pixels = shifted(row[y], sizeof(T) == 1 ? 22 : 14);
            storePixels(dst.row(2 * y) + x, pixels.im, count);
            storePixels(dst.row(2 * y + 1) + x, pixels.re, count);
        }
    }
    return ZELVI_SUCCESS;
}

} // namespace zel
