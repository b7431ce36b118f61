// Patches of images around any position.
#pragma once
#include "vision/core/loops.h"
#include "vision/core/point.h"
#include <algorithm>
#include <cmath>

/// The same as sampleAround() below. -1: the patch or the image has no pixels.
ZEL_API s32 getRectSubPix(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* patch, u32 patchWidth,
                          u32 patchHeight, f32 x, f32 y);

namespace zel {

using Position = Point2<f32>;

/// Four numbers beside each other.
using Quad [[gnu::vector_size(16)]] = f32;

/// One number (T = f32), or four.
template <class T> T valuesAt(const f32* from)
{
    T values;
    std::memcpy(&values, from, sizeof values);
    return values;
}

struct Patch {
    f32* pixels;
    std::size_t width, height, pitch; // from row to row, in floats
};

/// Fills a patch with the image from a position on, also between its pixels. Beyond the image lies the nearest pixel.
void sampleFrom(Position corner, Plane<const u8> src, s64 width, s64 height, const Patch& patch);

/// The same, with the position in the middle.
inline void sampleAround(Plane<const u8> src, s64 width, s64 height, Position centre, const Patch& patch)
{
    const Position corner{centre.x - f32(patch.width - 1) * 0.5f, centre.y - f32(patch.height - 1) * 0.5f};
    sampleFrom(corner, src, width, height, patch);
}

} // namespace zel
