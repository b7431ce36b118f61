// Dot products of vectors: the portable function for any length, and what the versions share for fixed lengths.
#pragma once
#include "vision/core/pixels.h"
#include <type_traits>

namespace zel {

template <class T> using DotProduct = std::conditional_t<std::is_same_v<T, u8>, u32, decltype(T() * T())>;

/// From 2^24 on a float loses small summands. So a sum of floats goes into a double after this many, and begins again.
inline constexpr std::size_t longestFloatSum = 65536;

/// The dot product of longer vectors. dot(a, b, n) is that of the version, for shorter ones.
template <class Dot> f32 dotInParts(const f32* a, const f32* b, std::size_t n, Dot dot)
{
    f64 sum = 0;
    for (std::size_t i = 0; i < n; i += longestFloatSum) sum += dot(a + i, b + i, std::min(longestFloatSum, n - i));
    return f32(sum);
}

/// The sum of the products of n elements: modulo 2^32 for bytes, in their order for floats.
template <class T> DotProduct<T> dot(const T* a, const T* b, std::size_t n)
{
    if constexpr (std::is_same_v<T, f32>)
        if (n > longestFloatSum) return dotInParts(a, b, n, dot<f32>);
    DotProduct<T> sum = 0;
    for (std::size_t i = 0; i < n; ++i) sum += a[i] * b[i];
    return sum;
}

/// The same for blocks. dot(width, height, a, b) is that of the version, for smaller ones.
template <class Dot> f32 dotOfBlocksInParts(u32 width, u32 height, Plane<const f32> a, Plane<const f32> b, Dot dot)
{
    if (u64{width} * height <= longestFloatSum) return dot(width, height, a, b);
    const std::size_t columns = std::min<std::size_t>(width, longestFloatSum), rows = longestFloatSum / columns;
    f64 sum = 0;
    for (std::size_t y = 0; y < height; y += rows)
        for (std::size_t x = 0; x < width; x += columns)
            sum += dot(u32(std::min(columns, width - x)), u32(std::min(rows, height - y)),
                       Plane<const f32>{a.row(y) + x, a.stride}, Plane<const f32>{b.row(y) + x, b.stride});
    return f32(sum);
}

} // namespace zel

/// Three functions: of one vector with one other, with four, and with four and scaled by the inverse lengths of the vectors.
/// dot(a, b, n) is the dot product of the version.
#define DEFINE_DOT_PRODUCTS(withOne, withFour, scaledWithFour, T, length, dot)                                     \
    extern "C" ::zel::DotProduct<T> withOne(const T* a, const T* b) { return dot(a, b, length); }                  \
    extern "C" void withFour(const T* a, const T* b0, const T* b1, const T* b2, const T* b3,                       \
                             ::zel::DotProduct<T>* dotProducts)                                                    \
    {                                                                                                              \
        const ::zel::DotProduct<T> result[] = {dot(a, b0, length), dot(a, b1, length), dot(a, b2, length),         \
                                               dot(a, b3, length)};                                                \
        std::copy_n(result, 4, dotProducts);                                                                       \
    }                                                                                                              \
    extern "C" void scaledWithFour(const T* a, f32 invLengthA, const T* b0, const T* b1, const T* b2, const T* b3, \
                                   const f32* invLengthsB, f32* dotProducts)                                       \
    {                                                                                                              \
        ::zel::DotProduct<T> exact[4];                                                                             \
        withFour(a, b0, b1, b2, b3, exact);                                                                        \
        for (int i = 0; i < 4; ++i) dotProducts[i] = f32(exact[i]) * invLengthA * invLengthsB[i];                  \
    }
