// What the corner detectors share: the caller's list and the caller's mask.
#pragma once
#include "vision/core/loops.h"
#include <optional>

namespace zel {

/// Marks a pixel that may be a corner, for forMarked.
inline constexpr u8 possibleCorner = 128;

/// The caller's list of corners: an x and a y for each.
struct CornerList {
    CornerList(u32* xy, u32 capacity, u32* count) : xy(xy), capacity(capacity), count(count) { *count = 0; }
    /// False once the list is full.
    bool add(std::size_t x, std::size_t y)
    {
        if (*count < capacity) {
            xy[2 * std::size_t(*count)] = u32(x);
            xy[2 * std::size_t(*count) + 1] = u32(y);
            ++*count;
        }
        return *count < capacity;
    }

    u32* xy;
    u32 capacity;
    u32* count;
};

/// Bits that exclude pixels. A bit may stand for a block of 2, 4 or 8 pixels a side. A pixel may also have 2, 4 or 8 bits a
/// side, or the 8 bits of a byte. Of those the first counts.
class Mask {
public:
    static std::optional<Mask> fit(const u8* bits, u64 maskWidth, u64 maskHeight, u64 width, u64 height)
    {
        for (u32 shift = 0; shift < 4; ++shift) {
            if (maskWidth == width << shift && maskHeight == height << shift) return Mask(bits, maskWidth, shift, shift, 0);
            if (maskWidth << shift == width && maskHeight << shift == height) return Mask(bits, maskWidth, 0, 0, shift);
        }
        if (maskWidth == 8 * width && maskHeight == height) return Mask(bits, maskWidth, 3, 0, 0);
        return {};
    }
    bool excludes(std::size_t x, std::size_t y) const
    {
        const std::size_t column = x << wider_ >> smaller_, row = y << higher_ >> smaller_;
        return bits_[row * pitch_ + column / 8] >> (7 - column % 8) & 1;
    }

private:
    /// Powers of two: by which the mask is wider and higher than the image, or smaller.
    Mask(const u8* bits, u64 width, u32 wider, u32 higher, u32 smaller)
        : bits_(bits), pitch_((width + 7) / 8), wider_(wider), higher_(higher), smaller_(smaller)
    {
    }

    const u8* bits_;
    std::size_t pitch_;
    u32 wider_, higher_, smaller_;
};

} // namespace zel
