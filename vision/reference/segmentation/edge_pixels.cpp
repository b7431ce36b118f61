// Edge pixels on the rows and columns of a grid.
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include <cstdlib>
#include <cstring>

using namespace zel;

/// Searches the rows of the grid first, then its columns. An edge ends the search for the next `gridSize` pixels.
extern "C" void zelImageDetectEdgePixelsu8C(const s16* gxgy, const u32* mag, u32 gradStride, u32 topLeftX, u32 topLeftY,
                                            u32 width, u32 height, u32 gridSize, f32 threshold, u32 nEdgePixelsMax,
                                            u32* nEdgePixels, u32* coordEdgePixels)
{
    *nEdgePixels = 0;
    if (!gridSize || !width || !height) return;
    constexpr u32 mostEver = 256;
    const u32 most = std::min(nEdgePixelsMax, mostEver);
    const std::size_t step = gridSize, left = std::max(topLeftX, 2u), top = std::max(topLeftY, 2u);
    const std::size_t right = left + width, bottom = top + height, columns = (width - 1) / step + 2;
    Scratch<u8> passed(columns * ((height - 1) / step + 1)); // crossings behind an edge of their row
    if (!passed) return logNoMemory(__func__);
    std::memset(passed.data(), 0, columns * ((height - 1) / step + 1));
    const auto crossing = [&](std::size_t x, std::size_t y) -> u8& {
        return passed[(y - top) / step * columns + (x - left) / step];
    };

    /// The strongest pixel across the edge, or the first of several: a sharp step has two.
    const auto isEdge = [=](std::size_t x, std::size_t y) {
        const std::size_t i = y * gradStride + x;
        const bool isUpright = std::abs(gxgy[2 * i]) > std::abs(gxgy[2 * i + 1]);
        const std::size_t across = isUpright ? 1 : gradStride;
        if (f32(mag[i]) < threshold || mag[i] <= mag[i - across]) return false;
        const u32* next = &mag[i + across];
        for (std::size_t left = isUpright ? right - x : bottom - y; left > 1 && *next == mag[i]; --left) next += across;
        return *next <= mag[i];
    };
    const auto report = [=](std::size_t x, std::size_t y) {
        u32* const pixel = coordEdgePixels + 2 * (*nEdgePixels)++;
        pixel[0] = u32(x);
        pixel[1] = u32(y);
    };
    for (std::size_t y = top; y < bottom; y += step)
        for (std::size_t x = left; x < right && *nEdgePixels < most; ++x) {
            if (!isEdge(x, y)) continue;
            report(x, y);
            if ((x - left) % step == 0) crossing(x + step, y) = 1;
            x += step;
        }
    for (std::size_t x = left; x < right; x += step)
        for (std::size_t y = top; y < bottom && *nEdgePixels < most; ++y) {
            if (!isEdge(x, y) || ((y - top) % step == 0 && crossing(x, y))) continue;
            report(x, y);
            y += step;
        }
}
