// Halves of images with an odd width or height, which programs round up or down.
#pragma once
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"

namespace zel {

/// call(to) writes an image of the size `half`, which is rounded up. An output with less room gets what fits.
template <class Call> u32 writeHalf(Size half, Plane<u8> out, Size room, Call call)
{
    if (room.width >= half.width && room.height >= half.height) return call(out);
    const Scratch<u8> memory(half.width * half.height);
    if (!memory) return ZELVI_ERROR_NO_MEMORY;
    const Plane<u8> all{memory.data(), u32(half.width)};
    const u32 status = call(all);
    if (status != ZELVI_SUCCESS) return status;
    const std::size_t width = std::min(room.width, half.width), height = std::min(room.height, half.height);
    for (std::size_t y = 0; y < height; ++y) std::copy_n(all.row(y), width, out.row(y));
    return ZELVI_SUCCESS;
}

} // namespace zel
