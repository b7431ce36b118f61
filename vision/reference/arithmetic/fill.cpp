// Images filled with a value for each channel, where a mask allows it.
#include "vision/core/pixels.h"
#include <array>

using namespace zel;

/// Without a mask every pixel is set, with one those whose byte is not 0. The stride 0 stands for rows without gaps.
template <class T, std::size_t channels>
static void fill(T* dst, u32 width, u32 height, u32 dstStride, std::array<T, channels> values, const u8* mask, u32 maskStride)
{
    if (!dstStride) dstStride = channels * sizeof(T) * width;
    for (u32 y = 0; y < height; ++y) {
        T* const d = Plane<T>{dst, dstStride}.row(y);
        const auto set = [=](auto allowed) {
            ZEL_INDEPENDENT_ITERATIONS
            for (std::size_t x = 0; x < width; ++x)
                for (std::size_t c = 0; c < channels; ++c) d[channels * x + c] = allowed(x) ? values[c] : d[channels * x + c];
        };
        if (mask) set([m = Plane<const u8>{mask, maskStride}.row(y)](std::size_t x) { return m[x] != 0; });
        else set([](std::size_t) { return true; });
    }
}

extern "C" void zelSetElementsu8C(u8* dst, u32 width, u32 height, u32 dstStride, u8 value, const u8* mask, u32 maskStride)
{
    fill<u8, 1>(dst, width, height, dstStride, {value}, mask, maskStride);
}
ZEL_SAME(zelSetElementsu8C, zelSetElementsu8V)

extern "C" void zelSetElementss32C(s32* dst, u32 width, u32 height, u32 dstStride, s32 value, const u8* mask, u32 maskStride)
{
    fill<s32, 1>(dst, width, height, dstStride, {value}, mask, maskStride);
}
ZEL_SAME(zelSetElementss32C, zelSetElementss32V)

extern "C" void zelSetElementsf32C(f32* dst, u32 width, u32 height, u32 dstStride, f32 value, const u8* mask, u32 maskStride)
{
    fill<f32, 1>(dst, width, height, dstStride, {value}, mask, maskStride);
}
ZEL_SAME(zelSetElementsf32C, zelSetElementsf32V)

extern "C" void zelSetElementsc3u8C(u8* dst, u32 width, u32 height, u32 dstStride, u8 value0, u8 value1, u8 value2,
                                    const u8* mask, u32 maskStride)
{
    fill<u8, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);
}
ZEL_NEON(zelSetElementsc3u8C, zelSetElementsc3u8V)

extern "C" void zelSetElementsc3s32C(s32* dst, u32 width, u32 height, u32 dstStride, s32 value0, s32 value1, s32 value2,
                                     const u8* mask, u32 maskStride)
{
    fill<s32, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);
}
ZEL_NEON(zelSetElementsc3s32C, zelSetElementsc3s32V)

extern "C" void zelSetElementsc3f32C(f32* dst, u32 width, u32 height, u32 dstStride, f32 value0, f32 value1, f32 value2,
                                     const u8* mask, u32 maskStride)
{
    fill<f32, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);
}
ZEL_NEON(zelSetElementsc3f32C, zelSetElementsc3f32V)

extern "C" void zelSetElementsc4u8C(u8* dst, u32 width, u32 height, u32 dstStride, u8 value0, u8 value1, u8 value2, u8 value3,
                                    const u8* mask, u32 maskStride)
{
    fill<u8, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);
}
ZEL_NEON(zelSetElementsc4u8C, zelSetElementsc4u8V)

extern "C" void zelSetElementsc4s32C(s32* dst, u32 width, u32 height, u32 dstStride, s32 value0, s32 value1, s32 value2,
                                     s32 value3, const u8* mask, u32 maskStride)
{
    fill<s32, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);
}
ZEL_NEON(zelSetElementsc4s32C, zelSetElementsc4s32V)

extern "C" void zelSetElementsc4f32C(f32* dst, u32 width, u32 height, u32 dstStride, f32 value0, f32 value1, f32 value2,
                                     f32 value3, const u8* mask, u32 maskStride)
{
    fill<f32, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);
}
ZEL_NEON(zelSetElementsc4f32C, zelSetElementsc4f32V)
