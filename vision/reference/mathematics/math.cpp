/*
 * Wraps two inline approximations as exported functions, and draws random numbers from one atomic
 * state.
 */
#include "vision/reference/mathematics/math.h"
#include <atomic>

f32 zelIsqrt(f32 x) { return zel::inverseRoot(x); }
f32 zelAtan2(f32 y, f32 x) { return zel::quarterTurns(y, x); }

s32 randValue(s32 seed)
{
    constexpr s32 modulus = 2147483647, multiplier = 16807; // the minimal standard generator
    static std::atomic<s32> state = 0;
    if (seed > 0) {
        state = seed;
        return 0;
    }
    s32 last = state, next;
    do next = last % modulus ? s32(s64{last} * multiplier % modulus) : 1; // from 0 no other number would follow
    while (!state.compare_exchange_weak(last, next));
    // State 0, as at the start, gives 2147483647 and stores 1; the next call gives 16807.
    return last % modulus ? next : modulus;
}
