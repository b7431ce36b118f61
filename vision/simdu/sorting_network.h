// Sorts the pixels of windows, for a vector of windows at a time.
#pragma once
#include "vision/simdu/steps.h"
#include "vision/simdu/vectors.h"
#include <array>
#include <bit>

namespace zel {

// Batcher's odd-even merge sort, for vectors in registers. It is that of the next power of two, without the steps for the
// places that don't exist. The compiler drops what the middle place doesn't depend on.
namespace network {

inline uint8x16_t smaller(uint8x16_t a, uint8x16_t b) { return vminq_u8(a, b); }
inline uint8x16_t larger(uint8x16_t a, uint8x16_t b) { return vmaxq_u8(a, b); }
inline int16x8_t smaller(int16x8_t a, int16x8_t b) { return vminq_s16(a, b); }
inline int16x8_t larger(int16x8_t a, int16x8_t b) { return vmaxq_s16(a, b); }

/// Puts the pairs (i, i + distance) in order, for every 2 * distance places from `first` on and before `end`.
template <std::size_t first, std::size_t end, std::size_t distance, class Vector, std::size_t size>
[[gnu::always_inline]] inline void orderPairs(Vector (&v)[size])
{
    if constexpr (first + distance < std::min(end, size)) {
        const Vector a = v[first], b = v[first + distance];
        v[first] = smaller(a, b);
        v[first + distance] = larger(a, b);
        orderPairs<first + 2 * distance, end, distance>(v);
    }
}

/// Merges the two sorted halves of the places first, first + step, ... before first + length.
template <std::size_t first, std::size_t length, std::size_t step, class Vector, std::size_t size>
[[gnu::always_inline]] inline void mergeHalves(Vector (&v)[size])
{
    if constexpr (2 * step < length) {
        mergeHalves<first, length, 2 * step>(v);
        mergeHalves<first + step, length, 2 * step>(v);
        orderPairs<first + step, first + length, step>(v);
    } else {
        orderPairs<first, first + length, step>(v);
    }
}

/// Loads and sorts the places from `first` on. Loading late leaves more registers.
template <std::size_t first, std::size_t length, class T, class Vector, std::size_t size>
[[gnu::always_inline]] inline void loadSorted(const T* const* rows, std::size_t x, Vector (&v)[size])
{
    if constexpr (length == 1) {
        v[first] = VectorOf<T, 16 / sizeof(T)>::load(rows[first] + x);
    } else {
        constexpr std::size_t half = length / 2;
        loadSorted<first, half>(rows, x, v);
        if constexpr (first + half < size) {
            loadSorted<first + half, half>(rows, x, v);
            mergeHalves<first, length, 1>(v);
        }
    }
}

/// dst[x] is the middle one of rows[0][x] to rows[size - 1][x].
template <class T, std::size_t size> void findMiddle(const T* const* rows, std::size_t count, T* __restrict dst)
{
    using Vector = VectorOf<T, 16 / sizeof(T)>;
    inSteps<16 / sizeof(T)>(count, [=](std::size_t x) __attribute__((always_inline)) {
        typename Vector::Type v[size];
        loadSorted<0, std::bit_ceil(size)>(rows, x, v);
        Vector::store(dst + x, v[size / 2]);
    });
}

template <class T> struct Network {
    std::size_t size;
    void (*findMiddle)(const T* const* rows, std::size_t count, T* dst);
};
template <class T, std::size_t... size>
inline constexpr std::array<Network<T>, sizeof...(size)> networksFor = {{{size, findMiddle<T, size>}...}};

} // namespace network

/// Finds the pixel of a given rank in each of many windows side by side. Windows take the next larger network. Its spare places
/// get the lowest and highest pixels, so many of each that the wanted one lies in the middle.
template <class T> class RankedPixels {
public:
    static constexpr std::size_t mostPixels = 81;        // of a window
    static constexpr std::size_t lanes = 16 / sizeof(T); // windows that a call of find() takes at least
    static constexpr std::size_t strip = 2048;           // and at most

    /// For windows of `count` pixels. The lowest one has rank 0; the rank is one in the middle.
    RankedPixels(std::size_t count, std::size_t rank)
        : network_(*std::ranges::find_if(networks, [=](const auto& n) { return n.size >= count; }))
    {
        std::fill_n(lowest_, strip, std::numeric_limits<T>::min());
        std::fill_n(highest_, strip, std::numeric_limits<T>::max());
        std::fill_n(pixels, network_.size, highest_);
        std::fill_n(pixels + count, network_.size / 2 - rank, lowest_);
    }

    void find(std::size_t windows, T* dst) const { network_.findMiddle(pixels, windows, dst); }

    /// Where each of the first window's pixels lies. Those of the next ones follow it.
    const T* pixels[mostPixels];

private:
    // Of the sizes that windows with odd sides have, up to 9 x 9, but not of all: each network is a lot of code.
    static constexpr auto networks = network::networksFor<T, 3, 5, 9, 15, 21, 25, 35, 49, 63, mostPixels>;

    const network::Network<T>& network_;
    T lowest_[strip], highest_[strip];
};

} // namespace zel
