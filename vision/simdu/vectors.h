// Element-wise functions in NEON: one operation on vectors, and one loop for all.
#pragma once
#include "vision/core/pixels.h"
#include <arm_neon.h>
#include <array>
#include <cstring>

namespace zel {

/// A pixel as an element of an image. Its vector type has a vector for each channel.
template <class T, int count> struct Channels {
    T values[count];
};

/// Names the vector type for so many elements, and loads and stores it.
template <class T, int lanes> struct VectorOf;
#define DEFINE_VECTOR_OF(T, lanes, Vector, loadAll, storeAll)     \
    template <> struct VectorOf<T, lanes> {                       \
        using Type = Vector;                                      \
        static Type load(const T* from) { return loadAll(from); } \
        static void store(T* to, Type v) { storeAll(to, v); }     \
    };
DEFINE_VECTOR_OF(u8, 16, uint8x16_t, vld1q_u8, vst1q_u8)
DEFINE_VECTOR_OF(u8, 8, uint8x8_t, vld1_u8, vst1_u8)
DEFINE_VECTOR_OF(s8, 16, int8x16_t, vld1q_s8, vst1q_s8)
DEFINE_VECTOR_OF(s8, 8, int8x8_t, vld1_s8, vst1_s8)
DEFINE_VECTOR_OF(u16, 8, uint16x8_t, vld1q_u16, vst1q_u16)
DEFINE_VECTOR_OF(s16, 8, int16x8_t, vld1q_s16, vst1q_s16)
DEFINE_VECTOR_OF(u32, 4, uint32x4_t, vld1q_u32, vst1q_u32)
DEFINE_VECTOR_OF(s32, 4, int32x4_t, vld1q_s32, vst1q_s32)
DEFINE_VECTOR_OF(f32, 4, float32x4_t, vld1q_f32, vst1q_f32)

#define DEFINE_VECTOR_OF_CHANNELS(T, count, Vectors, loadAll, storeAll)                     \
    template <> struct VectorOf<Channels<T, count>, 16 / sizeof(T)> {                       \
        using Type = Vectors;                                                               \
        static Type load(const void* from) { return loadAll(static_cast<const T*>(from)); } \
        static void store(void* to, Type v) { storeAll(static_cast<T*>(to), v); }           \
    };
DEFINE_VECTOR_OF_CHANNELS(u8, 2, uint8x16x2_t, vld2q_u8, vst2q_u8)
DEFINE_VECTOR_OF_CHANNELS(u8, 3, uint8x16x3_t, vld3q_u8, vst3q_u8)
DEFINE_VECTOR_OF_CHANNELS(u8, 4, uint8x16x4_t, vld4q_u8, vst4q_u8)
DEFINE_VECTOR_OF_CHANNELS(s32, 3, int32x4x3_t, vld3q_s32, vst3q_s32)
DEFINE_VECTOR_OF_CHANNELS(s32, 4, int32x4x4_t, vld4q_s32, vst4q_s32)
DEFINE_VECTOR_OF_CHANNELS(f32, 3, float32x4x3_t, vld3q_f32, vst3q_f32)
DEFINE_VECTOR_OF_CHANNELS(f32, 4, float32x4x4_t, vld4q_f32, vst4q_f32)

/// The same pixel in all lanes.
template <class T, int count> auto everywhere(Channels<T, count> pixel)
{
    std::array<Channels<T, count>, 16 / sizeof(T)> pixels;
    pixels.fill(pixel);
    return VectorOf<Channels<T, count>, 16 / sizeof(T)>::load(pixels.data());
}

/// Words that become a whole vector of bytes.
template <> struct VectorOf<s16, 16> {
    using Type = int16x8x2_t;
    static Type load(const s16* from) { return {vld1q_s16(from), vld1q_s16(from + 8)}; }
};

/// The bytes of a mask for elements of 32 bits, each in a lane of that size.
template <> struct VectorOf<u8, 4> {
    using Type = uint32x4_t;
    static Type load(const u8* from)
    {
        u32 bytes;
        std::memcpy(&bytes, from, sizeof bytes);
        return vmovl_u16(vget_low_u16(vmovl_u8(vcreate_u8(bytes))));
    }
};

/// The last 8 bytes before the end, with zeros in front of the last so many.
template <class T> typename VectorOf<T, 8>::Type lastOf(const T* end, std::size_t count)
{
    static constexpr u8 mask[16] = {0, 0, 0, 0, 0, 0, 0, 0, 255, 255, 255, 255, 255, 255, 255, 255};
    using Type = typename VectorOf<T, 8>::Type;
    return VectorOf<T, 8>::load(end - 8) & Type(vld1_u8(mask + count));
}

// ---- The loop --------------------------------------------------------------------------------

namespace walk {

/// Like Plane::row, also for pixels of several channels: their rows may begin at any channel's size.
template <class T> T* row(Plane<T> plane, std::size_t y)
{
    using Byte = std::conditional_t<std::is_const_v<T>, const u8, u8>;
    return reinterpret_cast<T*>(reinterpret_cast<Byte*>(plane.data) + y * (plane.stride / alignof(T) * alignof(T)));
}

/// Works on so many vectors, and moves the pointers behind them.
template <int lanes, int vectors, class Operation, class D, class... S>
[[gnu::always_inline]] inline void step(const Operation& operation, D*& d, const S*&... s)
{
    typename VectorOf<D, lanes>::Type results[vectors];
#pragma GCC unroll 16
    for (int i = 0; i < vectors; ++i) results[i] = operation(VectorOf<S, lanes>::load(s + i * lanes)...);
#pragma GCC unroll 16
    for (int i = 0; i < vectors; ++i) VectorOf<D, lanes>::store(d + i * lanes, results[i]);
    d += vectors * lanes;
    ((s += vectors * lanes), ...);
}

/// The last vector ends with the row, so it may overlap the one before. It is computed first and stored last, because the
/// destination may be a source.
template <int lanes, int stepVectors, class Operation, class D, class... S>
[[gnu::always_inline]] inline void wholeRow(std::size_t width, const Operation& operation, D* d, const S*... s)
{
    D* const lastPlace = d + (width - lanes);
    const auto last = operation(VectorOf<S, lanes>::load(s + (width - lanes))...);
    const std::size_t others = (width - 1) / lanes, rest = others % stepVectors;
    if constexpr (stepVectors > 1)
        if (rest & 1) step<lanes, 1>(operation, d, s...);
    if constexpr (stepVectors > 2)
        if (rest & 2) step<lanes, 2>(operation, d, s...);
    if constexpr (stepVectors > 4)
        if (rest & 4) step<lanes, 4>(operation, d, s...);
    if constexpr (stepVectors > 8)
        if (rest & 8) step<lanes, 8>(operation, d, s...);
    for (std::size_t steps = others / stepVectors; steps; --steps) step<lanes, stepVectors>(operation, d, s...);
    VectorOf<D, lanes>::store(lastPlace, last);
}

template <int lanes, class T> auto loadPadded(const T* from, std::size_t count)
{
    T copy[lanes] = {};
    std::memcpy(copy, from, count * sizeof(T));
    return VectorOf<T, lanes>::load(copy);
}

/// A row that is shorter than a vector.
template <int lanes, class Operation, class D, class... S>
[[gnu::always_inline]] inline void shortRow(std::size_t width, const Operation& operation, D* d, const S*... s)
{
    D copy[lanes];
    VectorOf<D, lanes>::store(copy, operation(loadPadded<lanes>(s, width)...));
    std::memcpy(d, copy, width * sizeof(D));
}

} // namespace walk

/// How eachVector goes along a row.
struct Pace {
    int vectors = 0; // in a step, a power of two up to 16; 0: 128 bytes of the narrowest source. Long operations need fewer
    int lanes = 0;   // elements in a vector; 0: as many as fit into 16 bytes, of the widest type
};

/// dst = operation(src...) for every element. The destination may be one of the sources.
template <Pace pace = Pace{}, class D, class Operation, class... S>
[[gnu::flatten]] void eachVector(u32 width, u32 height, Plane<D> dst, Operation operation, Plane<const S>... src)
{
    constexpr int lanes = pace.lanes ? pace.lanes : 16 / std::max({alignof(D), alignof(S)...});
    constexpr int vectors = pace.vectors ? pace.vectors : 128 / lanes / std::min({sizeof(u64), alignof(S)...});
    if (width == 0) return;
    if (width < lanes) {
        for (u32 y = 0; y < height; ++y) walk::shortRow<lanes>(width, operation, walk::row(dst, y), walk::row(src, y)...);
        return;
    }
    for (u32 y = 0; y < height; ++y) walk::wholeRow<lanes, vectors>(width, operation, walk::row(dst, y), walk::row(src, y)...);
}

/// As eachVector, with the operation that the policy chooses for results that the destination cannot hold.
template <class D, class Wrapped, class Saturated, class... S>
zelStatus eachVectorByPolicy(zelConvertPolicy policy, u32 width, u32 height, Plane<D> dst, Wrapped wrapped, Saturated saturated,
                             Plane<const S>... src)
{
    const auto run = [&](auto operation) { eachVector(width, height, dst, operation, src...); };
    return withPolicy(policy, run, wrapped, saturated);
}

/// The rows of an image as pixels of so many channels.
template <int count, class T> Plane<Channels<T, count>> pixelsOf(T* data, u32 stride)
{
    return {reinterpret_cast<Channels<T, count>*>(data), stride};
}
template <int count, class T> Plane<const Channels<T, count>> pixelsOf(const T* data, u32 stride)
{
    return {reinterpret_cast<const Channels<T, count>*>(data), stride};
}

} // namespace zel
