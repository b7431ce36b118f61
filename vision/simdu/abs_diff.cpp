// Absolute differences of images, or of an image and a value.
#include "vision/simdu/vectors.h"

using namespace zel;

extern "C" void zelAbsDiffu8V(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto distance = [](auto a, auto b) { return vabdq_u8(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, distance, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" void zelAbsDiffs32V(const s32* src1, const s32* src2, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride)
{
    const auto distance = [](auto a, auto b) { return vabdq_s32(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, distance, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" void zelAbsDifff32V(const f32* src1, const f32* src2, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    const auto distance = [](auto a, auto b) { return vabdq_f32(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, distance, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" void zelAbsDiffVu8V(const u8* src, u8 value, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto distance = [=](auto a) { return vabdq_u8(a, vdupq_n_u8(value)); };
    eachVector(width, height, Plane{dst, dstStride}, distance, Plane{src, srcStride});
}

extern "C" void zelAbsDiffVs32V(const s32* src, s32 value, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride)
{
    const auto distance = [=](auto a) { return vabdq_s32(a, vdupq_n_s32(value)); };
    eachVector(width, height, Plane{dst, dstStride}, distance, Plane{src, srcStride});
}

extern "C" void zelAbsDiffVf32V(const f32* src, f32 value, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    const auto distance = [=](auto a) { return vabdq_f32(a, vdupq_n_f32(value)); };
    eachVector(width, height, Plane{dst, dstStride}, distance, Plane{src, srcStride});
}

// ---- Pixels of several channels, each with a value of its own --------------------------------

static uint8x16_t absDiff(uint8x16_t a, uint8x16_t b) { return vabdq_u8(a, b); }
static int32x4_t absDiff(int32x4_t a, int32x4_t b) { return vabdq_s32(a, b); }
static float32x4_t absDiff(float32x4_t a, float32x4_t b) { return vabdq_f32(a, b); }

template <class T, int count>
static void absDiff(const T* src, Channels<T, count> pixel, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)
{
    const auto distances = [values = everywhere(pixel)](auto channels) {
        for (int c = 0; c < count; ++c) channels.val[c] = absDiff(channels.val[c], values.val[c]);
        return channels;
    };
    eachVector<Pace{1}>(width, height, pixelsOf<count>(dst, dstStride), distances, pixelsOf<count>(src, srcStride));
}

extern "C" void zelAbsDiffVc3u8V(const u8* src, u8 value0, u8 value1, u8 value2, u32 width, u32 height, u32 srcStride, u8* dst,
                                 u32 dstStride)
{
    absDiff<u8, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);
}

extern "C" void zelAbsDiffVc3s32V(const s32* src, s32 value0, s32 value1, s32 value2, u32 width, u32 height, u32 srcStride,
                                  s32* dst, u32 dstStride)
{
    absDiff<s32, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);
}

extern "C" void zelAbsDiffVc3f32V(const f32* src, f32 value0, f32 value1, f32 value2, u32 width, u32 height, u32 srcStride,
                                  f32* dst, u32 dstStride)
{
    absDiff<f32, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);
}

extern "C" void zelAbsDiffVc4u8V(const u8* src, u8 value0, u8 value1, u8 value2, u8 value3, u32 width, u32 height,
                                 u32 srcStride, u8* dst, u32 dstStride)
{
    absDiff<u8, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);
}

extern "C" void zelAbsDiffVc4s32V(const s32* src, s32 value0, s32 value1, s32 value2, s32 value3, u32 width, u32 height,
                                  u32 srcStride, s32* dst, u32 dstStride)
{
    absDiff<s32, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);
}

extern "C" void zelAbsDiffVc4f32V(const f32* src, f32 value0, f32 value1, f32 value2, f32 value3, u32 width, u32 height,
                                  u32 srcStride, f32* dst, u32 dstStride)
{
    absDiff<f32, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);
}
