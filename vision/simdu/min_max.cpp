// No NEON, but only for Arm: the smallest and the largest element of an image, and where they are. Here the columns up to the
// last multiple of 16 bytes come first: the others win only when they are strictly better.
#include "vision/reference/arithmetic/min_max.h"

using namespace zel;

/// A single row needs no stride.
template <class T> static Plane<const T> rowsOf(const T* src, u32 width, u32 height, u32 stride)
{
    return {src, height == 1 ? u32(sizeof(T)) * width : stride};
}

#define DEFINE_SIMD_MIN_MAX(T, name)                                                                                        \
    extern "C" zelStatus name(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal, T* maxVal, u32* minLocX, \
                              u32* minLocY, u32* maxLocX, u32* maxLocY)                                                     \
    {                                                                                                                       \
        constexpr u32 lanes = 16 / sizeof(T);                                                                               \
        return findExtremes<T>(rowsOf(src, srcWidth, srcHeight, srcStride), srcWidth, srcHeight, srcWidth / lanes * lanes,  \
                               {minVal, minLocX, minLocY}, {maxVal, maxLocX, maxLocY});                                     \
    }
DEFINE_SIMD_MIN_MAX(u8, zelMinMaxLocu8V)
DEFINE_SIMD_MIN_MAX(u16, zelMinMaxLocu16V)
DEFINE_SIMD_MIN_MAX(s16, zelMinMaxLocs16V)
DEFINE_SIMD_MIN_MAX(u32, zelMinMaxLocu32V)
DEFINE_SIMD_MIN_MAX(s32, zelMinMaxLocs32V)
DEFINE_SIMD_MIN_MAX(f32, zelMinMaxLocf32V)
