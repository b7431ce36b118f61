// Images filled with a value for each of several channels, where a mask allows it.
#include "vision/simdu/vectors.h"

using namespace zel;

static uint8x16_t whereAllowed(uint8x16_t mask, u8 value, uint8x16_t old)
{
    return vbslq_u8(vceqzq_u8(mask), old, vdupq_n_u8(value));
}
static int32x4_t whereAllowed(uint32x4_t mask, s32 value, int32x4_t old)
{
    return vbslq_s32(vceqzq_u32(mask), old, vdupq_n_s32(value));
}
static float32x4_t whereAllowed(uint32x4_t mask, f32 value, float32x4_t old)
{
    return vbslq_f32(vceqzq_u32(mask), old, vdupq_n_f32(value));
}

/// Without a mask every pixel is set, with one those whose byte is not 0. The stride 0 stands for rows without gaps.
template <class T, int count>
static void fill(T* dst, u32 width, u32 height, u32 dstStride, Channels<T, count> pixel, const u8* mask, u32 maskStride)
{
    if (!dstStride) dstStride = sizeof pixel * width;
    const auto pixels = pixelsOf<count>(dst, dstStride);
    if (mask) {
        const auto masked = [=](auto channels, auto allowed) {
            for (int c = 0; c < count; ++c) channels.val[c] = whereAllowed(allowed, pixel.values[c], channels.val[c]);
            return channels;
        };
        eachVector<Pace{2}>(width, height, pixels, masked, pixelsOf<count>(static_cast<const T*>(dst), dstStride),
                            Plane<const u8>{mask, maskStride});
    } else {
        eachVector<Pace{4}>(width, height, pixels, [all = everywhere(pixel)] { return all; });
    }
}

#define FILL(T, threeChannels, fourChannels)                                                                                  \
    extern "C" void threeChannels(T* dst, u32 width, u32 height, u32 dstStride, T value0, T value1, T value2, const u8* mask, \
                                  u32 maskStride)                                                                             \
    {                                                                                                                         \
        fill<T, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);                                \
    }                                                                                                                         \
    extern "C" void fourChannels(T* dst, u32 width, u32 height, u32 dstStride, T value0, T value1, T value2, T value3,        \
                                 const u8* mask, u32 maskStride)                                                              \
    {                                                                                                                         \
        fill<T, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);                        \
    }
FILL(u8, zelSetElementsc3u8V, zelSetElementsc4u8V)
FILL(s32, zelSetElementsc3s32V, zelSetElementsc4s32V)
FILL(f32, zelSetElementsc3f32V, zelSetElementsc4f32V)
