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

/// Writes the sums, modulo 2^32, for the windows that begin at the first `windows` pixels of an image: windows.width for each
/// row. The template has no gaps between its rows. Only a MemoryWatch tells when working memory was missing; then the sums are
/// wrong.
using WindowSums = void(Term term, const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums);

} // namespace zel

extern "C" zel::WindowSums addUpWindowsC, addUpWindowsV;
