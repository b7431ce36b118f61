// The smallest and the largest element of an image, and where they are. Columns up to the last multiple of 16 bytes come first:
// the others win only when they are strictly better.
#include "vision/reference/arithmetic/min_max.h"
#include <arm_neon.h>

using namespace zel;

/// For whole vectors of elements. Compilers make good vector code of the portable loop for integers, but none for floats.
template <class T> static Range<T> widenedByVectors(Range<T> range, const T* elements, std::size_t count)
{
    return widened(range, elements, count);
}
template <> Range<f32> widenedByVectors(Range<f32> range, const f32* elements, std::size_t count)
{
    float32x4_t low = vdupq_n_f32(range.low), high = vdupq_n_f32(range.high);
    const auto take = [&](std::size_t i) { // not by minimum and maximum: all of these let a signalling NaN through
        const float32x4_t next = vld1q_f32(elements + i);
        low = vbslq_f32(vcltq_f32(next, low), next, low);
        high = vbslq_f32(vcgtq_f32(next, high), next, high);
    };
    std::size_t i = 0;
    for (; i + 16 <= count; i += 16)
        for (std::size_t k = 0; k < 16; k += 4) take(i + k);
    for (; i < count; i += 4) take(i);
    return {vminvq_f32(low), vmaxvq_f32(high)};
}

#define DEFINE_SIMD_MIN_MAX(T, name)                                                                                        \
    extern "C" zelStatus name(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal, T* maxVal, u32* minLocX, \
                              u32* minLocY, u32* maxLocX, u32* maxLocY)                                                     \
    {                                                                                                                       \
        constexpr u32 lanes = 16 / sizeof(T);                                                                               \
        return findExtremes<T>({src, srcStride}, srcWidth, srcHeight, srcWidth / lanes * lanes, widenedByVectors<T>,        \
                               {minVal, minLocX, minLocY}, {maxVal, maxLocX, maxLocY});                                     \
    }
DEFINE_SIMD_MIN_MAX(u8, zelMinMaxLocu8V)
DEFINE_SIMD_MIN_MAX(u16, zelMinMaxLocu16V)
DEFINE_SIMD_MIN_MAX(s16, zelMinMaxLocs16V)
DEFINE_SIMD_MIN_MAX(u32, zelMinMaxLocu32V)
DEFINE_SIMD_MIN_MAX(s32, zelMinMaxLocs32V)
DEFINE_SIMD_MIN_MAX(f32, zelMinMaxLocf32V)
