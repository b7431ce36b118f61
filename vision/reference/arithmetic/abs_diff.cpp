// Absolute differences of images, or of an image and a value.
#include "vision/core/pixels.h"
#include <array>
#include <cmath>

using namespace zel;

template <class T> static T absDiff(T a, T b)
{
    const T more = a > b ? a : b, less = a > b ? b : a;
    return more - less;
}
template <> f32 absDiff(f32 a, f32 b) { return std::abs(a - b); }

extern "C" void zelAbsDiffu8C(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto distance = [](u8 a, u8 b) { return absDiff(a, b); };
    eachPixel(width, height, Plane{dst, dstStride}, distance, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelAbsDiffu8C, zelAbsDiffu8V)

extern "C" void zelAbsDiffs32C(const s32* src1, const s32* src2, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride)
{
    const auto distance = [](s32 a, s32 b) { return absDiff(a, b); };
    eachPixel(width, height, Plane{dst, dstStride}, distance, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelAbsDiffs32C, zelAbsDiffs32V)

extern "C" void zelAbsDifff32C(const f32* src1, const f32* src2, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    const auto distance = [](f32 a, f32 b) { return absDiff(a, b); };
    eachPixel(width, height, Plane{dst, dstStride}, distance, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelAbsDifff32C, zelAbsDifff32V)

extern "C" void zelAbsDiffVu8C(const u8* src, u8 value, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto distance = [=](u8 a) { return absDiff(a, value); };
    eachPixel(width, height, Plane{dst, dstStride}, distance, Plane{src, srcStride});
}
ZEL_NEON(zelAbsDiffVu8C, zelAbsDiffVu8V)

extern "C" void zelAbsDiffVs32C(const s32* src, s32 value, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride)
{
    const auto distance = [=](s32 a) { return absDiff(a, value); };
    eachPixel(width, height, Plane{dst, dstStride}, distance, Plane{src, srcStride});
}
ZEL_NEON(zelAbsDiffVs32C, zelAbsDiffVs32V)

extern "C" void zelAbsDiffVf32C(const f32* src, f32 value, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    const auto distance = [=](f32 a) { return absDiff(a, value); };
    eachPixel(width, height, Plane{dst, dstStride}, distance, Plane{src, srcStride});
}
ZEL_NEON(zelAbsDiffVf32C, zelAbsDiffVf32V)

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

extern "C" void zelAbsDiffVc3u8C(const u8* src, u8 value0, u8 value1, u8 value2, u32 width, u32 height, u32 srcStride, u8* dst,
                                 u32 dstStride)
{
    absDiff<u8, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);
}
ZEL_NEON(zelAbsDiffVc3u8C, zelAbsDiffVc3u8V)

extern "C" void zelAbsDiffVc3s32C(const s32* src, s32 value0, s32 value1, s32 value2, u32 width, u32 height, u32 srcStride,
                                  s32* dst, u32 dstStride)
{
    absDiff<s32, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);
}
ZEL_NEON(zelAbsDiffVc3s32C, zelAbsDiffVc3s32V)

extern "C" void zelAbsDiffVc3f32C(const f32* src, f32 value0, f32 value1, f32 value2, u32 width, u32 height, u32 srcStride,
                                  f32* dst, u32 dstStride)
{
    absDiff<f32, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);
}
ZEL_NEON(zelAbsDiffVc3f32C, zelAbsDiffVc3f32V)

extern "C" void zelAbsDiffVc4u8C(const u8* src, u8 value0, u8 value1, u8 value2, u8 value3, u32 width, u32 height,
                                 u32 srcStride, u8* dst, u32 dstStride)
{
    absDiff<u8, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);
}
ZEL_NEON(zelAbsDiffVc4u8C, zelAbsDiffVc4u8V)

extern "C" void zelAbsDiffVc4s32C(const s32* src, s32 value0, s32 value1, s32 value2, s32 value3, u32 width, u32 height,
                                  u32 srcStride, s32* dst, u32 dstStride)
{
    absDiff<s32, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);
}
ZEL_NEON(zelAbsDiffVc4s32C, zelAbsDiffVc4s32V)

extern "C" void zelAbsDiffVc4f32C(const f32* src, f32 value0, f32 value1, f32 value2, f32 value3, u32 width, u32 height,
                                  u32 srcStride, f32* dst, u32 dstStride)
{
    absDiff<f32, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);
}
ZEL_NEON(zelAbsDiffVc4f32C, zelAbsDiffVc4f32V)
