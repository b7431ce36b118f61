// Sums over windows of an image, of a term of each pixel and the pixel of a template at the same place.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// With w and t for the pixels of the window and of the template.
enum class Term {
    differingBits,   // w ^ t
    distance,        // |w - t|
    squaredDistance, // (w - t)^2
    product,         // w * t
    square,          // w * w
};

/// Writes the sums, modulo 2^32, of `count` windows that begin side by side. The template has no gaps between its rows.
using WindowSums = void(Term term, const u8* temp, Size size, const u8* windows, std::size_t stride, std::size_t count,
                        u32* sums);

} // namespace zel

extern "C" zel::WindowSums addUpWindowsC, addUpWindowsV;
