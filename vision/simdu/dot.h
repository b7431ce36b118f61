// Dot products of vectors in NEON.
#pragma once
#include "vision/reference/features/dot.h"
#include "vision/simdu/vectors.h"

namespace zel::simd {

// Products are widened to 32 bits in pairs at once, because 16 bits hold one product of 255 * 255
// = 65025 but not two.
inline uint32x4_t addProducts(uint32x4_t sums, uint8x8_t a, uint8x8_t b) { return vpadalq_u16(sums, vmull_u8(a, b)); }
inline int32x4_t addProducts(int32x4_t sums, int8x8_t a, int8x8_t b) { return vpadalq_s16(sums, vmull_s8(a, b)); }
inline uint32x4_t addProducts(uint32x4_t sums, uint8x16_t a, uint8x16_t b)
{
    // Both halves go to the same four sums, so each sum takes four products.
    return vpadalq_u16(addProducts(sums, vget_low_u8(a), vget_low_u8(b)), vmull_high_u8(a, b));
}
inline int32x4_t addProducts(int32x4_t sums, int8x16_t a, int8x16_t b)
{
    return vpadalq_s16(addProducts(sums, vget_low_s8(a), vget_low_s8(b)), vmull_high_s8(a, b));
}

/// Adds the products of n bytes to four sums, modulo 2^32. Reads nothing beyond them.
template <class T, class Sums> Sums addProducts(Sums sums, const T* a, const T* b, std::size_t n)
{
    using Half = VectorOf<T, 8>;
    using Whole = VectorOf<T, 16>;
    std::size_t i = 0;
    for (; i + 16 <= n; i += 16) sums = addProducts(sums, Whole::load(a + i), Whole::load(b + i));
    if (n % 16 >= 8) sums = addProducts(sums, Half::load(a + i), Half::load(b + i));
    if (n % 8 == 0) return sums;
    // The last eight bytes of b overlap those already counted, so the vector from a must be zero
    // there. For n = 36 the load covers bytes 28 to 35, of which 28 to 31 are done. Below 8 bytes
    // it would start before b.
    if (n > 8) return addProducts(sums, lastOf(a + n, n % 8), Half::load(b + n - 8));
    // The portable result goes into the first lane, the others get zero.
    return sums + Sums{zel::dot(a, b, n)};
}

inline u32 dot(const u8* a, const u8* b, std::size_t n) { return vaddvq_u32(addProducts(uint32x4_t{}, a, b, n)); }
inline s32 dot(const s8* a, const s8* b, std::size_t n) { return vaddvq_s32(addProducts(int32x4_t{}, a, b, n)); }

/// For floats the whole groups of four have four sums.
inline f32 dot(const f32* a, const f32* b, std::size_t n)
{
    // The parts come back to this function, so they must not exceed the limit, or the recursion
    // would not end.
    if (n > longestFloatSum) return dotInParts(a, b, n, [](auto... part) { return dot(part...); });
    float32x4_t sums{};
    std::size_t i = 0;
#pragma GCC unroll 4
    for (; i + 4 <= n; i += 4) sums += vld1q_f32(a + i) * vld1q_f32(b + i);
    f32 sum = vaddvq_f32(sums);
    for (; i < n; ++i) sum += a[i] * b[i];
    return sum;
}

} // namespace zel::simd
