// Mirrored images, for other functions of the library.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// As zelFlipu16C, for pairs of bytes at any address.
zelStatus flipPairs(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, zelFlipDir dir);

} // namespace zel
