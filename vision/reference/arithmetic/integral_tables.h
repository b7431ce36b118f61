// Tables of sums: each element is the sum over all pixels above and to the left of it, so that four elements give the sum of
// any rectangle. The portable and the SIMD version differ only in how they make one row.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// What is added up: all bytes, their squares, or the first or second byte of each pair.
enum class Summand { pixels, squares, firsts, seconds };

template <Summand term> u32 termAt(const u8* src, std::size_t x)
{
    if constexpr (term == Summand::pixels) return src[x];
    else if constexpr (term == Summand::squares) return src[x] * src[x];
    else return src[2 * x + (term == Summand::seconds)];
}

/// Makes a row from column `first` on: out[x] = above[x] + term 0 + ... + term x. `sum` is that of the terms before `first`.
/// Both rows may be the same.
template <Summand term, class T>
void addTerms(const u8* src, std::size_t first, std::size_t count, T sum, const T* above, T* out)
{
    for (std::size_t x = first; x < count; ++x) {
        sum += termAt<term>(src, x);
        out[x] = above[x] + sum;
    }
}

/// Version::addRow<term>(src, count, above, out) does as addTerms for a whole row.
template <class Version> struct IntegralTables {
    /// Each sum includes its own pixel.
    template <Summand term, class T> static void plain(Plane<const u8> src, u32 width, u32 height, Plane<T> sums)
    {
        if (height) std::fill_n(sums.data, width, 0);
        for (u32 y = 0; y < height; ++y)
            Version::template addRow<term>(src.row(y), width, sums.row(y ? y - 1 : 0), sums.row(y));
    }

    /// The same behind a row and a column of zeros.
    template <Summand term> static void behindZeros(Plane<const u8> src, u32 width, u32 height, Plane<u32> table)
    {
        std::fill_n(table.data, std::size_t{width} + 1, 0);
        for (u32 y = 1; y <= height; ++y) *table.row(y) = 0;
        plain<term>(src, width, height, Plane<u32>{table.row(1) + 1, table.stride});
    }

    /// Of Y and of pairs of chroma at half the resolution. Tables whose rows are too short for the image get their zeros only.
    static void ofYCbCr420(Plane<const u8> luma, Plane<const u8> chroma, u32 width, u32 height, Plane<u32> y, Plane<u32> cb,
                           Plane<u32> cr)
    {
        const u32 chromaWidth = width / 2, chromaBytes = 4 * (chromaWidth + 1);
        const u32 lumaRows = y.stride >= 4 * (width + 1) ? height : 0;
        const u32 chromaRows = cb.stride >= chromaBytes && cr.stride >= chromaBytes ? lumaRows / 2 : 0;
        behindZeros<Summand::pixels>(luma, width, lumaRows, y);
        behindZeros<Summand::firsts>(chroma, chromaWidth, chromaRows, cb);
        behindZeros<Summand::seconds>(chroma, chromaWidth, chromaRows, cr);
    }

    static void ofPatch(Plane<const u8> patch, u32 width, u32 height, Plane<u32> sums, Plane<u32> squares)
    {
        behindZeros<Summand::pixels>(patch, width, height, sums);
        behindZeros<Summand::squares>(patch, width, height, squares);
    }
};

inline Plane<const u8> patchAt(const u8* src, u32 stride, s32 x, s32 y)
{
    return {src + std::ptrdiff_t{y} * stride + x, stride};
}

} // namespace zel
