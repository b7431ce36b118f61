// What the code of vision functions is made of: the rows of an image, a loop for element-wise formulas, and the names of
// SIMD versions.
#pragma once
#include "vision/core/rows.h"
#include <algorithm>
#include <type_traits>

namespace zel {

/// The rows of an image. The stride is in bytes; what does not make a whole element is dropped.
template <class T> struct Plane {
    T* data;
    u32 stride;
    T* row(std::size_t y) const { return data + y * (stride / sizeof(T)); }
};

/// Of an image, in pixels.
struct Size {
    std::size_t width, height;
};

/// Whether two images may share memory. Regions of one image that lie side by side count as well.
template <class A, class B> bool mayOverlap(Plane<A> a, Size sizeOfA, Plane<B> b, Size sizeOfB)
{
    const auto addressOf = [](const auto* pixel) { return reinterpret_cast<std::uintptr_t>(pixel); };
    const auto endOf = [=](auto image, Size size) {
        return addressOf(size.height ? image.row(size.height - 1) + size.width : image.data);
    };
    return addressOf(a.data) < endOf(b, sizeOfB) && addressOf(b.data) < endOf(a, sizeOfA);
}

/// dst = formula(src...) for every element. The destination may be one of the sources.
template <class D, class Formula, class... S>
void eachPixel(u32 width, u32 height, Plane<D> dst, Formula formula, Plane<const S>... src)
{
    for (u32 y = 0; y < height; ++y)
        [&](D* d, const S*... s) {
            ZEL_INDEPENDENT_ITERATIONS
            for (std::size_t x = 0; x < width; ++x) d[x] = formula(s[x]...);
        }(dst.row(y), src.row(y)...);
}

/// An exact result in the type of the destination, clamped to its range.
template <class D, class V> constexpr D clampTo(V v)
{
    using Limits = std::numeric_limits<D>;
    return D(std::clamp<V>(v, std::is_unsigned_v<V> ? 0 : V(Limits::min()), V(Limits::max())));
}

/// Any shift, as one that does the same to results of up to 16 bits.
constexpr int shiftFor16Bits(int shift) { return std::clamp(shift, -16, 31); }

/// value / 2^shift with halves rounded up, or value * 2^-shift.
template <class V> constexpr V shiftRight(V value, int shift)
{
    return shift > 0 ? ((value >> (shift - 1)) + 1) >> 1 : value << -shift;
}

/// The same in the range of D, which has up to 16 bits.
template <class D, class V> constexpr D shiftRightClamped(V value, int shift)
{
    return clampTo<D>(shiftRight<V>(shift > 0 ? value : clampTo<D>(value), shift));
}

/// Runs the formula for a policy: for results that keep their low bits, or for results in the range of their type.
template <class Run, class Wrapped, class Saturated>
zelStatus withPolicy(zelConvertPolicy policy, Run run, Wrapped wrapped, Saturated saturated)
{
    if (policy == ZELVI_CONVERT_POLICY_WRAP) run(wrapped);
    else if (policy == ZELVI_CONVERT_POLICY_SATURATE) run(saturated);
    else return ZELVI_ERROR_BAD_PARAMETER;
    return ZELVI_SUCCESS;
}

} // namespace zel

/// The SIMD version of a function is the function itself.
#define ZEL_SAME(portable, simd) extern "C" decltype(portable) simd __attribute__((alias(#portable)));
/// The same where there is no NEON. Elsewhere vision/simdu holds it.
#ifdef __aarch64__
#define ZEL_NEON(portable, simd)
#else
#define ZEL_NEON ZEL_SAME
#endif
