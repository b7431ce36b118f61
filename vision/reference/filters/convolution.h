// The frame around images that lets every window be complete.
#pragma once
#include "vision/core/pixels.h"

// Copies an image with M / 2 columns and N / 2 rows around it on each side: the nearest pixels, the value of a constant border,
// or else 0. The rows of dst have no gaps.
ZEL_API void PadImageu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 M, u32 N,
                        zelBorderType borderType, u8 borderValue);

/// As zelFilterConvolveMxNu8 with the nearest pixels as its border, but it rounds down. The shift is 0 to 31.
using ConvolutionRoundingDown = zelStatus(const s16* kernel, u32 M, u32 N, s8 shift, zel::Plane<const u8> src, u32 width,
                                          u32 height, zel::Plane<u8> dst);
extern "C" ConvolutionRoundingDown convolveRoundingDownC, convolveRoundingDownV;

namespace zel {

/// The same for pixels of any kind, with so many columns and rows on each side.
template <std::size_t channels, class T>
void copyFramed(Plane<const T> src, std::size_t width, std::size_t height, T* dst, std::size_t columns, std::size_t rows,
                zelBorderType border, T value)
{
    if (!width || !height) return;
    const bool replicate = border == ZELVI_BORDER_REPLICATE;
    if (border != ZELVI_BORDER_CONSTANT) value = 0;
    const auto fill = [&](const T* pixel, std::size_t count) { // null: with the value
        for (std::size_t i = 0; i < count * channels; ++i) *dst++ = pixel ? pixel[i % channels] : value;
    };
    for (std::size_t y = 0; y < height + 2 * rows; ++y) {
        const std::size_t nearest = std::min(std::max(y, rows) - rows, height - 1);
        const T* const row = src.row(nearest);
        if (!replicate && nearest + rows != y) {
            fill(nullptr, width + 2 * columns);
            continue;
        }
        fill(replicate ? row : nullptr, columns);
        dst = std::copy_n(row, width * channels, dst);
        fill(replicate ? row + (width - 1) * channels : nullptr, columns);
    }
}

} // namespace zel
