// What the code of vision functions is made of: the rows of an image, a loop for element-wise formulas, and the names of
// SIMD versions.
#pragma once
#include "vision/core/rows.h"
#include <algorithm>

namespace zel {

/// The rows of an image. The stride is in bytes; what does not make a whole element is dropped.
template <class T> struct Plane {
    T* data;
    u32 stride;
    T* row(std::size_t y) const { return data + y * (stride / sizeof(T)); }
};

/// dst = formula(src...) for every element. The destination may be one of the sources.
template <class D, class Formula, class... S>
void eachPixel(u32 width, u32 height, Plane<D> dst, Formula formula, Plane<const S>... src)
{
    for (u32 y = 0; y < height; ++y)
        [&](D* d, const S*... s) {
#pragma GCC ivdep
            for (std::size_t x = 0; x < width; ++x) d[x] = formula(s[x]...);
        }(dst.row(y), src.row(y)...);
}

/// An exact result in the type of the destination, clamped to its range.
template <class D, class V> constexpr D clampTo(V v)
{
    using Limits = std::numeric_limits<D>;
    return D(std::clamp<V>(v, V(Limits::min()), V(Limits::max())));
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
