// Numbers from integers alone: a mantissa and how many of its bits are a fraction. Arrays keep the two apart.
#pragma once
#include "vision/core/pixels.h"
#include <bit>
#include <cmath>

namespace zel {

/// How far an integer can be shifted left before the sign changes. A negative power of two goes one further.
inline int headroom(s32 value) { return value == 0 ? 0 : std::countl_zero(u32(value ^ value >> 31)) - 1; }

/// About 2^(61 - shift) / value, in so many of Newton's steps. 0 gives 0 and leaves the shift alone.
inline s32 invert_newton_64(s32 value, s16 iterations, u16* shift)
{
    if (value == 0) return 0;
    *shift = u16(headroom(value));
    const s64 m = std::min(std::abs(s64{value}) << *shift, s64{std::numeric_limits<s32>::max()});
    const auto high = [](s64 v) { return v >> 16; };
    const auto low = [](s64 v) { return v & 0xFFFF; };
    s64 r = 0x55555555;
    for (; iterations > 0; --iterations) {
        const s64 error = high(m) * high(r) + high(high(r) * low(m) + low(r) * high(m) + 0x8000) - (1 << 30);
        r = -8 * high(r) * high(error) + high(-(8 * (low(error) * high(r) + high(error) * low(r)) + 0x8000));
        r = std::clamp<s64>(r, -std::numeric_limits<s32>::max(), std::numeric_limits<s32>::max());
    }
    return s32(value < 0 ? -r : r);
}

/// m / 2^q
struct Fix {
    s32 m;
    s16 q;
};
inline constexpr Fix fixedOne{1 << 30, 30}, fixedZero{0, 30};

/// The same number with as many bits as possible.
inline Fix normalised(Fix a) { return {s32(u32(a.m) << headroom(a.m)), s16(a.q + headroom(a.m))}; }

/// Loses the lower half of its bits, and is not normalised.
inline Fix operator*(Fix a, Fix b) { return {s32(s64{a.m} * b.m >> 32), s16(a.q + b.q - 32)}; }

/// A number with 32 more bits of fraction than the other one vanishes.
inline Fix operator+(Fix a, Fix b)
{
    if (a.m == 0) std::swap(a, b);
    if (b.m == 0) b.q = a.q;
    const s16 finer = s16(a.q - b.q);
    if (finer > 0) std::swap(a, b); // now b has the finer fraction
    const int shift = std::abs(int{finer});
    const s64 sum = s64{a.m} + (shift < 32 ? b.m >> shift : 0);
    if (sum != s32(sum)) return {s32(sum >> 1), s16(a.q - 1)};
    return sum == 0 ? Fix{0, 127} : normalised({s32(sum), a.q});
}

inline Fix operator-(Fix a) { return {a.m == std::numeric_limits<s32>::min() ? std::numeric_limits<s32>::max() : -a.m, a.q}; }
inline Fix magnitude(Fix a) { return a.m < 0 ? -a : a; }

inline Fix reciprocal(Fix a)
{
    u16 shift;
    const s32 m = invert_newton_64(a.m, 5, &shift);
    return m == 0 ? fixedZero : normalised({m, s16(61 - a.q - shift)});
}

/// Of a number from 0 on. With 24 bits.
inline Fix squareRoot(Fix a)
{
    if (a.m == 0) return {0, 198}; // finer than any other
    if (a.q % 2) {
        a.m >>= 1;
        --a.q;
    }
    const int half = headroom(a.m) / 2;
    const s32 root = s32(std::sqrt(std::ldexp(f64(a.m), 2 * half + 16)) + 0.5);
    return normalised({root, s16(a.q / 2 + half + 8)});
}

/// The mantissa with fewer bits of fraction.
inline s32 mantissaAt(Fix a, s32 q) { return a.m >> std::min(a.q - q, 31); }

/// Compared with the precision of the coarser number.
inline bool operator>(Fix a, Fix b)
{
    const s16 q = std::min(a.q, b.q);
    return mantissaAt(a, q) > mantissaAt(b, q);
}

} // namespace zel
