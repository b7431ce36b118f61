// The names of the number types, the same in the whole library, and what its two compilers spell differently.
#pragma once
#include <cstddef>
#include <cstdint>
#include <limits>

using u8 = std::uint8_t;
using s8 = std::int8_t;
using u16 = std::uint16_t;
using s16 = std::int16_t;
using u32 = std::uint32_t;
using s32 = std::int32_t;
using u64 = std::uint64_t;
using s64 = std::int64_t;
using f32 = float;
using f64 = double;

/// Stands before a loop in which no iteration reads what another one writes, so that it may become vector code even though
/// its pointers could overlap. It is a hint: the build doesn't warn where Clang can't follow it.
#ifdef __clang__
#define ZEL_INDEPENDENT_ITERATIONS _Pragma("clang loop vectorize(assume_safety)")
#else
#define ZEL_INDEPENDENT_ITERATIONS _Pragma("GCC ivdep")
#endif

/// Truncates, and keeps to the range of the type. Not a number becomes 0.
template <class Integer = s32, class Real> constexpr Integer toInt(Real value)
{
    using Limits = std::numeric_limits<Integer>;
    if (value >= Real(Limits::max())) return Limits::max();
    if (value <= Real(Limits::min())) return Limits::min();
    return value == value ? Integer(value) : 0;
}
