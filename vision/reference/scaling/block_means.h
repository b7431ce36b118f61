// Smaller images whose pixels are means of blocks.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// Means without their fractions. Blocks differ by at most a column and a row in size. `to` is not larger than `from`.
zelStatus blockMeans(Plane<const u8> src, Size from, Plane<u8> dst, Size to);

} // namespace zel
