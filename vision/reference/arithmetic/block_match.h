// What the versions of the sums of absolute differences between square blocks have in common.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// Compares a patch with the block at every place in an image. Each sum lies behind the middle of its block.
/// difference(a, b) is the sum for two blocks.
template <u32 size, auto difference>
void matchEverywhere(Plane<const u8> patch, Plane<const u8> src, u32 width, u32 height, Plane<u16> dst)
{
    u8 copy[size * size]; // stays in registers
    for (u32 y = 0; y < size; ++y) std::copy_n(patch.row(y), size, copy + size * y);
    for (std::size_t y = 0; y + size <= height; ++y)
        for (std::size_t x = 0; x + size <= width; ++x)
            dst.row(y + size / 2)[x + size / 2] = difference({copy, size}, {src.row(y) + x, src.stride});
}

} // namespace zel
