// Element-wise functions in NEON: one operation on vectors, and one loop for all.
#pragma once
#include <arm_neon.h>
#include <array>
#include <cstring>
#define ZEL_VECTORS
#include "vision/core/elementwise.h"

namespace zel {

/// Names the vector type for so many elements, and loads and stores it.
template <class T, int lanes> struct VectorOf;
#define VECTOR(T, lanes, Vector, suffix)                             \
    template <> struct VectorOf<T, lanes> {                          \
        using Type = Vector;                                         \
        static Type load(const T* from) { return vld1##suffix(from); } \
        static void store(T* to, Type v) { vst1##suffix(to, v); }    \
    };
VECTOR(u8, 16, uint8x16_t, q_u8)
VECTOR(u8, 8, uint8x8_t, _u8)
VECTOR(s8, 16, int8x16_t, q_s8)
VECTOR(s8, 8, int8x8_t, _s8)
VECTOR(u16, 8, uint16x8_t, q_u16)
VECTOR(s16, 8, int16x8_t, q_s16)
VECTOR(u32, 4, uint32x4_t, q_u32)
VECTOR(s32, 4, int32x4_t, q_s32)
VECTOR(f32, 4, float32x4_t, q_f32)
#undef VECTOR

/// The last 8 bytes before the end, with zeros in front of the last so many.
template <class T> typename VectorOf<T, 8>::Type lastOf(const T* end, std::size_t count)
{
    static constexpr u8 mask[16] = {0, 0, 0, 0, 0, 0, 0, 0, 255, 255, 255, 255, 255, 255, 255, 255};
    using Type = typename VectorOf<T, 8>::Type;
    return VectorOf<T, 8>::load(end - 8) & Type(vld1_u8(mask + count));
}

/// dst = operation(src...) for every element, 8 vectors a step. The rest of a row passes through padded copies.
template <class D, class Operation, class... S>
void eachVector(u32 width, u32 height, Plane<D> dst, Operation operation, Plane<const S>... src)
{
    constexpr int lanes = 16 / std::max({sizeof(D), sizeof(S)...});
    constexpr u32 step = 8 * lanes;
    const auto work = [=](D* d, const S*... s) __attribute__((always_inline)) {
        typename VectorOf<D, lanes>::Type result[8];
        for (int i = 0; i < 8; ++i) result[i] = operation(VectorOf<S, lanes>::load(s + i * lanes)...);
        for (int i = 0; i < 8; ++i) VectorOf<D, lanes>::store(d + i * lanes, result[i]);
    };
    for (u32 y = 0; y < height; ++y)
        [=](D* d, const S*... s) __attribute__((always_inline)) {
            u32 left = width;
            for (; left >= step; left -= step, d += step, ((s += step), ...)) work(d, s...);
            if (!left) return;
            D end[step];
            const auto padded = [=]<class T>(const T* from, std::array<T, step> copy) {
                std::memcpy(copy.data(), from, left * sizeof(T));
                return copy;
            };
            work(end, padded(s, std::array<S, step>{}).data()...);
            std::memcpy(d, end, left * sizeof(D));
        }(dst.row(y), src.row(y)...);
}

} // namespace zel
