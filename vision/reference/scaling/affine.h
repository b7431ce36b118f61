// What the versions of affine warps in fixed point share.
#pragma once
#include "vision/core/point.h"
#include "vision/reference/scaling/sampling.h"

namespace zel {

/// In 1/65536 of a pixel, but wide enough for any matrix.
using Fixed = Point2<s64>;
inline Fixed operator+(Fixed a, Fixed b) { return {a.x + b.x, a.y + b.y}; }
inline Fixed operator*(Fixed a, s64 factor) { return {a.x * factor, a.y * factor}; }

/// Makes `count` pixels from the positions along a line.
using SampleLine = void(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst);

// From the nearest pixel, from two beside each other, and from four. The portable versions take any position. The SIMD
// versions need all these pixels inside the image, also those without weight.
extern "C" SampleLine sampleNearestLineC, sampleAcrossLineC, sampleBilinearLineC;
extern "C" SampleLine sampleNearestLineV, sampleAcrossLineV, sampleBilinearLineV;

/// The same with three channels, from 3x3 pixels. The SIMD version loads 16 bytes of each row.
extern "C" SampleLine sampleCubicLineC, sampleCubicLineV;

/// The cubic weight of a pixel at the distance t: up to 1, and from 1 to 2. Numbers may be vectors.
template <class Number> Number nearWeight(Number t) { return t * (t * (1.25f * t - 2.25f)) + 1.0f; }
template <class Number> Number farWeight(Number t) { return t * (t * (-0.75f * t + 3.75f) - 6.0f) + 3.0f; }

} // namespace zel
