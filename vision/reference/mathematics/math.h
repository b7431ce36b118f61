// Fast approximations, and random numbers.
#pragma once
#include "vision/core/rows.h"
#include <algorithm>
#include <bit>
#include <cmath>

ZEL_API f32 zelIsqrt(f32 x);
ZEL_API f32 zelAtan2(f32 y, f32 x);
/// A seed from 1 on starts the sequence anew and gives 0, any other argument gives the next number. All threads share it.
ZEL_API s32 randValue(s32 seed);

namespace zel {

/// About 1 / sqrt(x): a guess from the bits of x, and two of Newton's steps. Slightly too small.
inline f32 inverseRoot(f32 x)
{
    const f32 guess = std::bit_cast<f32>(0x5F3759DF - (std::bit_cast<s32>(x) >> 1));
    const f32 half = 0.5f * x, closer = (1.5f - (half * guess) * guess) * guess;
    return closer * (1.5f - closer * (half * closer));
}

/// About sqrt(x), with a third step. Never 0.
inline f32 root(f32 x)
{
    const f32 inverse = inverseRoot(x), half = 0.5f * x;
    return 1 / (inverse * (1.5f - inverse * (half * inverse)));
}

/// Roughly 2^x: the bits of a float are nearly its logarithm. Off by up to 4 %. Not a number gives 0.
inline f32 roughPowerOfTwo(f32 x)
{
    const f32 bits = ((x < -126 ? -126 : x) + 126.942696f) * 0x1p23f;
    return std::bit_cast<f32>(u32(bits > 0 ? std::min(bits, 0xFFFFFF00p0f) : 0));
}

/// 2^x, with a relative error of at most 2e-7. Below 2^-126 it stays there, and so does what is not a number.
inline f32 powerOfTwo(f32 x)
{
    constexpr f32 least = -126, infinite = 128;
    const f32 exponent = x > least ? std::min(x, infinite) : least;
    const s32 whole = s32(exponent - least) + s32(least);
    const f32 part = exponent - f32(whole); // from 0 to 1
    f32 power = 0.00186713f;
    for (const f32 factor : {0.00901703f, 0.055799913f, 0.24016444f, 0.6931513f, 1.0f}) power = power * part + factor;
    constexpr s32 bias = 127, digits = 23; // of a float's exponent, and behind it
    return power * std::bit_cast<f32>((whole + bias) << digits);
}

/// The direction of (x, y) in quarter turns, from 0 to 4.
inline f32 quarterTurns(f32 y, f32 x)
{
    const f32 product = (x * 0.596227f) * y, bend = y * x > 0 ? product : -product;
    const f32 numerator = y * y + bend, turn = numerator / ((x * x + bend) + numerator);
    const bool left = std::signbit(x), down = std::signbit(y);
    const f32 start = left ? 2 : down ? 4 : 0, sum = left == down ? start + turn : start - turn;
    return x == 0 && y == 0 ? 0 : sum;
}

} // namespace zel
