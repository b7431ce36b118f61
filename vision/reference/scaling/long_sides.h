// Positions in another image grow by addition in single precision, from pixel to pixel. Over many pixels the errors add up to
// whole pixels. So images with a side longer than these get each position, or each strip of them, from double precision.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// `to` is the size of the result: steps are added over its pixels.
constexpr bool isLongWarp(Size to) { return std::max(to.width, to.height) > 2048; }
constexpr bool isLongResize(std::size_t from, std::size_t to) { return std::max(from, to) > 4096; }

} // namespace zel
