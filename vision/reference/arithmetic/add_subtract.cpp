// Sums and differences of images, or of an image and a value.
#include "vision/core/elementwise.h"
#include <array>
#include <cmath>

using namespace zel;

template <class T> static T absDiff(T a, T b)
{
    const T more = a > b ? a : b, less = a > b ? b : a;
    return more - less;
}
template <> f32 absDiff(f32 a, f32 b) { return std::abs(a - b); }

LIKE_IMAGES(zelAbsDiffu8, u8, u8, absDiff(a, b))
LIKE_IMAGES(zelAbsDiffs32, s32, s32, absDiff(a, b))
LIKE_IMAGES(zelAbsDifff32, f32, f32, absDiff(a, b))
IMAGE_AND_VALUE(zelAbsDiffVu8, u8, absDiff(a, b))
IMAGE_AND_VALUE(zelAbsDiffVs32, s32, absDiff(a, b))
IMAGE_AND_VALUE(zelAbsDiffVf32, f32, absDiff(a, b))

LIKE_IMAGES(zelImageDiffu8, u8, u8, std::max(a - b, 0))
LIKE_IMAGES(zelImageDiffs16, s16, s16, clampTo<s16>(a - b))
LIKE_IMAGES(zelImageDifff32, f32, f32, a - b)
LIKE_IMAGES(zelImageDiffu8s8, u8, s8, (a >> 1) - (b >> 1))

IMAGES_AND_POLICY(zelAddu8, u8, u8, u8, a + b, clampTo<u8>(a + b))
IMAGES_AND_POLICY(zelAdds16_v2, s16, s16, s16, a + b, clampTo<s16>(a + b))
IMAGES_AND_POLICY(zelAddu16u8u16, u16, u8, u16, a + b, clampTo<u16>(a + b))
IMAGES_AND_POLICY(zelSubtractu8, u8, u8, u8, a - b, clampTo<u8>(a - b))
IMAGES_AND_POLICY(zelSubtracts16, s16, s16, s16, a - b, clampTo<s16>(a - b))
IMAGES(zelStatus, zelSubtractu8s16, u8, u8, s16, a - b)
IMAGES(void, zelAddf32, f32, f32, f32, a + b)
IMAGES(void, zelAdds16, s16, s16, s16, clampTo<s16>(a + b))
IMAGES(void, zelAddu8u16, u8, u8, u16, a + b)

IMAGE_AND_SCALAR(zelAddScalarf32, f32, a + b)
IMAGE_AND_SCALAR(zelAddScalars16, s16, clampTo<s16>(a + b))

extern "C" void zelImageDiffu8f32C(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* dst,
                                   u32 dstStride)
{
    eachPixel(
        srcWidth, srcHeight, Plane<f32>{dst, dstStride}, [](u8 a, u8 b) { return f32(a - b); },
        Plane<const u8>{src1, srcStride}, Plane<const u8>{src2, srcStride});
}
ZEL_SAME(zelImageDiffu8f32C, zelImageDiffu8f32V)

// ---- Pixels of several channels, each with a value of its own --------------------------------

template <class T, std::size_t channels>
static void absDiff(const T* src, std::array<T, channels> values, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)
{
    for (u32 y = 0; y < height; ++y) {
        const T* const s = Plane<const T>{src, srcStride}.row(y);
        T* const d = Plane<T>{dst, dstStride}.row(y);
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t x = 0; x < width; ++x)
            for (std::size_t c = 0; c < channels; ++c) d[channels * x + c] = absDiff(s[channels * x + c], values[c]);
    }
}

#define IMAGE_AND_VALUES(T)                                                                                               \
    extern "C" void zelAbsDiffVc3##T##C(const T* src, T value0, T value1, T value2, u32 width, u32 height, u32 srcStride, \
                                        T* dst, u32 dstStride)                                                            \
    {                                                                                                                     \
        absDiff<T, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);                           \
    }                                                                                                                     \
    extern "C" void zelAbsDiffVc4##T##C(const T* src, T value0, T value1, T value2, T value3, u32 width, u32 height,      \
                                        u32 srcStride, T* dst, u32 dstStride)                                             \
    {                                                                                                                     \
        absDiff<T, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);                   \
    }                                                                                                                     \
    ZEL_NEON(zelAbsDiffVc3##T##C, zelAbsDiffVc3##T##V)                                                                    \
    ZEL_NEON(zelAbsDiffVc4##T##C, zelAbsDiffVc4##T##V)

IMAGE_AND_VALUES(u8)
IMAGE_AND_VALUES(s32)
IMAGE_AND_VALUES(f32)
