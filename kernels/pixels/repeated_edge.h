// For vision functions that take 0 for the pixels outside an image, which makes the frame dark. These make the frame of a
// filtered image again, as if its edge went on outside. `src` is the image before the filter.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// For box filters. The window has `size` x `size` pixels: 5 or 11 for bytes, any number for floats. An even one reaches a
/// pixel less to the right and down.
zelStatus averageFrame(Plane<const u8> src, u32 width, u32 height, u32 size, Plane<u8> dst);
zelStatus averageFrame(Plane<const f32> src, u32 width, u32 height, u32 size, Plane<f32> dst);

/// For the bilateral filters of grey images. The window has 5, 7 or 9 pixels a side.
zelStatus smoothFrame(Plane<const u8> src, u32 width, u32 height, u32 size, Plane<u8> dst, f32 sigmaColor, f32 sigmaSpace);

} // namespace zel
