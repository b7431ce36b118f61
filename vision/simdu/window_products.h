// Two ways to multiply a template with all windows of an image. Each says how many instructions it would take, about;
// infinitely many where it can't do it. The template has no gaps between its rows, and sums[y * windows.width + x], modulo
// 2^32, belongs to the window that begins at (x, y). False without working memory; then nothing is written.
#pragma once
#include "vision/core/pixels.h"
#include <limits>

namespace zel::simd {

inline constexpr f64 impossible = std::numeric_limits<f64>::infinity();

/// By the dot-product instructions, which not all processors have. The work grows with the template.
f64 stepsOfDots(Size temp, Size windows);
bool multiplyByDots(const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums);

/// By Fourier transforms of tiles, which overlap so that each window lies in one of them. The size of the template hardly
/// matters.
struct Tiling {
    Size tile{};
    f64 steps = impossible;
};
Tiling cheapestTiling(Size temp, Size windows);
bool multiplyInTiles(Size tile, const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums);

} // namespace zel::simd
