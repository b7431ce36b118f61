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

/// Fills a patch with the image from a position on, also between its pixels. Beyond the image lies the nearest pixel.
inline void sampleFrom(Position corner, Plane<const u8> src, s64 width, s64 height, std::size_t patchWidth,
                       std::size_t patchHeight, f32* patch)
{
    constexpr f32 far = 0x1p40f; // beyond every image, yet a patch further still fits into 64 bits
    corner = {std::clamp(corner.x, -far, far), std::clamp(corner.y, -far, far)};
    const s64 left = toInt<s64>(std::floor(corner.x)), top = toInt<s64>(std::floor(corner.y));
    const f32 right = std::max(corner.x - f32(left), 0.0001f), down = corner.y - f32(top);
    const auto rowAt = [&](s64 row) { return src.row(std::size_t(std::clamp<s64>(row, 0, height - 1))); };
    const auto columnAt = [&](std::size_t j) { return std::clamp<s64>(left + s64(j), 0, width - 1); };
    const bool inside = left >= 0 && left + s64(patchWidth) < width;
    for (std::size_t i = 0; i < patchHeight; ++i, patch += patchWidth) {
        const u8 *const above = rowAt(top + s64(i)), *const below = rowAt(top + s64(i) + 1);
        const auto mixed = [=](s64 a, s64 b) {
            const f32 first = (1 - down) * above[a] + down * below[a], second = (1 - down) * above[b] + down * below[b];
            return (1 - right) * first + right * second;
        };
        if (inside) forEach(patchWidth, [=](std::size_t j) { patch[j] = mixed(left + s64(j), left + s64(j) + 1); });
        else
            for (std::size_t j = 0; j < patchWidth; ++j) patch[j] = mixed(columnAt(j), columnAt(j + 1));
    }
}
/// The same, with the position in the middle.
inline void sampleAround(Plane<const u8> src, s64 width, s64 height, Position centre, std::size_t patchWidth,
                         std::size_t patchHeight, f32* patch)
{
    const Position corner{centre.x - f32(patchWidth - 1) * 0.5f, centre.y - f32(patchHeight - 1) * 0.5f};
    sampleFrom(corner, src, width, height, patchWidth, patchHeight, patch);
}

} // namespace zel
