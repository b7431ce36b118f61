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

#define FILL(T)                                                                                                        \
    extern "C" void zelSetElements##T##C(T* dst, u32 width, u32 height, u32 dstStride, T value, const u8* mask,        \
                                         u32 maskStride)                                                               \
    {                                                                                                                  \
        fill<T, 1>(dst, width, height, dstStride, {value}, mask, maskStride);                                          \
    }                                                                                                                  \
    extern "C" void zelSetElementsc3##T##C(T* dst, u32 width, u32 height, u32 dstStride, T value0, T value1, T value2, \
                                           const u8* mask, u32 maskStride)                                             \
    {                                                                                                                  \
        fill<T, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);                         \
    }                                                                                                                  \
    extern "C" void zelSetElementsc4##T##C(T* dst, u32 width, u32 height, u32 dstStride, T value0, T value1, T value2, \
                                           T value3, const u8* mask, u32 maskStride)                                   \
    {                                                                                                                  \
        fill<T, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);                 \
    }                                                                                                                  \
    ZEL_SAME(zelSetElements##T##C, zelSetElements##T##V)                                                               \
    ZEL_NEON(zelSetElementsc3##T##C, zelSetElementsc3##T##V)                                                           \
    ZEL_NEON(zelSetElementsc4##T##C, zelSetElementsc4##T##V)

FILL(u8)
FILL(s32)
FILL(f32)
