// For vision functions that take 0 for the pixels outside an image, which makes the frame dark.
#pragma once
#include "vision/core/scratch.h"
#include "vision/reference/filters/convolution.h"
#include "vision/reference/filters/filters.h"
#include <algorithm>

namespace zel {

/// Makes the frame of a filtered image again, as if its edge went on outside. The window has `size` x `size` pixels. `src` is
/// the image before the filter. filter(image, columns, rows) filters an image in place.
template <class T, class Filter>
zelStatus filterFrame(Plane<const T> src, u32 width, u32 height, u32 size, Plane<T> dst, Filter filter)
{
    const std::size_t radius = size / 2;
    // An even window reaches one pixel less to the right and down, as in an image that is larger by one.
    const u32 extra = size % 2 == 0;
    for (Area side : frameOf(width + extra, height + extra, radius, radius)) {
        side.right = std::min<std::size_t>(side.right, width);
        side.bottom = std::min<std::size_t>(side.bottom, height);
        if (side.left >= side.right || side.top >= side.bottom) continue;
        // With all pixels that the windows reach
        const std::size_t left = std::max(side.left, radius) - radius,
                          right = std::min<std::size_t>(side.right + radius, width);
        const std::size_t top = std::max(side.top, radius) - radius,
                          bottom = std::min<std::size_t>(side.bottom + radius, height);
        const std::size_t columns = right - left + 2 * radius, rows = bottom - top + 2 * radius;
        if (columns > UINT32_MAX / sizeof(T)) return ZELVI_ERROR_NO_MEMORY;
        const Scratch<T> memory(columns * rows);
        if (!memory) return ZELVI_ERROR_NO_MEMORY;
        copyFramed<1>(Plane<const T>{src.row(top) + left, src.stride}, right - left, bottom - top, memory.data(), radius,
                      radius, ZELVI_BORDER_REPLICATE, T(0));
        const Plane<T> framed{memory.data(), u32(columns * sizeof(T))};
        filter(framed, u32(columns), u32(rows));
        for (std::size_t y = side.top; y < side.bottom; ++y)
            std::copy_n(framed.row(y - top + radius) + side.left - left + radius, side.right - side.left,
                        dst.row(y) + side.left);
    }
    return ZELVI_SUCCESS;
}

/// For the bilateral filters of grey images. The window has 5, 7 or 9 pixels a side.
zelStatus smoothFrame(Plane<const u8> src, u32 width, u32 height, u32 size, Plane<u8> dst, f32 sigmaColor, f32 sigmaSpace);

} // namespace zel
