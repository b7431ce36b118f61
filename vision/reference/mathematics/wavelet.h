// The filters of wavelet transforms.
#pragma once
#include "platform/types.h"
#include <type_traits>

namespace zel {

/// Filters for the samples around one, which is x[0]. Even samples become low() frequencies and odd ones high() ones;
/// even() and odd() make the samples again. The factors count 1/32768, or 1/16384 where the shift is 14.
struct Haar {
    template <class X> static s32 low(X x) { return ((x[0] + x[1]) * 23170 + 16384) >> 15; }
    template <class X> static s32 high(X x) { return ((x[-1] - x[0]) * 23170 + 16384) >> 15; }
    template <class X> static s32 even(X x) { return low(x); }
    template <class X> static s32 odd(X x) { return high(x); }
};
struct LeGall {
    template <class X> static s32 low(X x)
    {
        return ((x[-1] + x[1]) * 5793 - (x[-2] + x[2]) * 2896 + x[0] * 17378 + 8192) >> 14;
    }
    template <class X> static s32 high(X x) { return (x[0] * 23170 - (x[-1] + x[1]) * 11585 + 16384) >> 15; }
    template <class X> static s32 even(X x) { return high(x); }
    template <class X> static s32 odd(X x) { return low(x); }
};

/// Which of `count` samples stands for sample i, which may lie beyond the ends. The answer `count` means a sample of value 0.
template <class Wavelet, bool back> std::ptrdiff_t inside(std::ptrdiff_t i, std::ptrdiff_t count)
{
    if (i >= 0 && i < count) return i;
    if (count == 1 || std::is_same_v<Wavelet, Haar>) return back ? count : count - 1;
    while (i < 0 || i >= count) i = i < 0 ? -i : 2 * count - 2 - i;
    return i;
}

} // namespace zel
