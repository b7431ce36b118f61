// Dot products of vectors: the portable function for any length, and the exported functions for vectors of 36, 64 and 128 bytes
// for both versions.
#pragma once
#include "vision/core/elementwise.h"
#include <type_traits>

namespace zel {

template <class T> using DotProduct = std::conditional_t<std::is_same_v<T, u8>, u32, decltype(T() * T())>;

/// The sum of the products of n elements: modulo 2^32 for bytes, in their order for floats.
template <class T> DotProduct<T> dot(const T* a, const T* b, std::size_t n)
{
    DotProduct<T> sum = 0;
    for (std::size_t i = 0; i < n; ++i) sum += a[i] * b[i];
    return sum;
}

} // namespace zel

/// One vector with one other or with four, also scaled by the inverse lengths of the vectors.
#define DOT_PRODUCTS(dot, length, T)                                                                                      \
    extern "C" ::zel::DotProduct<T> VERSION(zelDotProduct##length##x1##T)(const T* a, const T* b)                         \
    {                                                                                                                     \
        return dot(a, b, length);                                                                                         \
    }                                                                                                                     \
    OTHER_VERSION(zelDotProduct##length##x1##T)                                                                           \
    extern "C" void VERSION(zelDotProduct##length##x4##T)(const T* a, const T* b0, const T* b1, const T* b2, const T* b3, \
                                                          ::zel::DotProduct<T>* dotProducts)                              \
    {                                                                                                                     \
        const auto p0 = dot(a, b0, length), p1 = dot(a, b1, length), p2 = dot(a, b2, length), p3 = dot(a, b3, length);    \
        dotProducts[0] = p0, dotProducts[1] = p1, dotProducts[2] = p2, dotProducts[3] = p3;                               \
    }                                                                                                                     \
    OTHER_VERSION(zelDotProduct##length##x4##T)                                                                           \
    extern "C" void VERSION(zelDotProductNorm##length##x4##T)(const T* a, f32 invLengthA, const T* b0, const T* b1,       \
                                                              const T* b2, const T* b3, const f32* invLengthsB,           \
                                                              f32* dotProducts)                                           \
    {                                                                                                                     \
        ::zel::DotProduct<T> exact[4];                                                                                    \
        VERSION(zelDotProduct##length##x4##T)(a, b0, b1, b2, b3, exact);                                                  \
        for (int i = 0; i < 4; ++i) dotProducts[i] = f32(exact[i]) * invLengthA * invLengthsB[i];                         \
    }                                                                                                                     \
    OTHER_VERSION(zelDotProductNorm##length##x4##T)

#define DOT_PRODUCTS_OF_FIXED_LENGTH(dot) \
    DOT_PRODUCTS(dot, 36, s8)             \
    DOT_PRODUCTS(dot, 64, s8)             \
    DOT_PRODUCTS(dot, 128, s8) DOT_PRODUCTS(dot, 36, u8) DOT_PRODUCTS(dot, 64, u8) DOT_PRODUCTS(dot, 128, u8)
