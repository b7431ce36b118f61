// Pixels from eight places of an image at a time.
#pragma once
#include "platform/types.h"
#include <arm_neon.h>
#include <cstring>

namespace zel::simd {

/// Eight numbers of 32 bits.
struct Eight {
    uint32x4_t low, high;
};

/// The pixel at each place, and the one to its right.
struct Neighbours {
    int16x8_t left, right;
};

inline Neighbours neighboursAt(const u8* image, const u32* offsets)
{
    uint16x8_t pairs{};
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i) {
        u16 pair;
        std::memcpy(&pair, image + offsets[i], sizeof pair);
        pairs[i] = pair;
    }
    return {vreinterpretq_s16_u16(pairs & 255), vreinterpretq_s16_u16(pairs >> 8)};
}

/// a + (b - a) * share, rounded down. Shares count 1/32768.
inline int16x8_t between(int16x8_t a, int16x8_t b, int16x8_t share) { return a + vqdmulhq_s16(b - a, share); }

/// Blends the four pixels at each place, across and then down. Both steps round down.
inline uint8x8_t blendAt(const u8* image, std::size_t stride, const u32* offsets, int16x8_t right, int16x8_t down)
{
    const Neighbours above = neighboursAt(image, offsets), below = neighboursAt(image + stride, offsets);
    return vqmovun_s16(between(between(above.left, above.right, right), between(below.left, below.right, right), down));
}

/// Positions along a line, in 1/65536 of a pixel.
struct EightPositions {
    EightPositions(u32 fromX, u32 fromY, u32 stepX, u32 stepY) : x(ramp(fromX, stepX)), y(ramp(fromY, stepY)) {}

    void move(u32 across, u32 down)
    {
        x = {x.low + across, x.high + across};
        y = {y.low + down, y.high + down};
    }
    /// Of the pixels that they lie in, which have so many channels.
    template <u32 channels = 1> void storeOffsets(u32 stride, u32* offsets) const
    {
        vst1q_u32(offsets, vmlaq_n_u32((x.low >> 16) * channels, y.low >> 16, stride));
        vst1q_u32(offsets + 4, vmlaq_n_u32((x.high >> 16) * channels, y.high >> 16, stride));
    }
    uint16x8_t right() const { return fractions(x); }
    uint16x8_t down() const { return fractions(y); }

    Eight x, y;

private:
    static Eight ramp(u32 from, u32 step)
    {
        return {from + step * uint32x4_t{0, 1, 2, 3}, from + step * uint32x4_t{4, 5, 6, 7}};
    }
    static uint16x8_t fractions(Eight v) { return vuzp1q_u16(vreinterpretq_u16_u32(v.low), vreinterpretq_u16_u32(v.high)); }
};

/// Whether EightPositions reach every pixel of an image.
inline bool fitsPositions(std::size_t width, std::size_t height, std::size_t stride)
{
    return width <= 65536 && height <= 65536 && stride * height + width <= 0xFFFFFFFF;
}

} // namespace zel::simd
