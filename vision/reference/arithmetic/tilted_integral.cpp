// Sums over triangles, from which the sums of rectangles turned by 45 degrees follow.
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"

using namespace zel;

/// dst[y][x] is the sum over the triangle whose lowest pixel is (x - 1, y - 1), and which gains a pixel on each side with every
/// row above.
extern "C" void zelTiltedIntegralu8s32C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s32* dst, u32 dstStride)
{
    if (!srcWidth || !srcHeight) return;
    const std::size_t columns = std::size_t{srcWidth} + 1;
    Scratch<s32> scratch(columns);
    if (!scratch) {
        ZEL_LOG(ERROR, "%s - scratch buffer allocation failed", __func__);
        return;
    }
    s32* const diagonals = scratch.data(); // the sums from the last row to the upper right
    std::fill_n(diagonals, columns, 0);

    const Plane<s32> table{dst, dstStride ? dstStride : u32(4 * columns)};
    std::fill_n(table.data, columns, 0);
    for (u32 y = 0; y < srcHeight; ++y) {
        const u8* const pixels = src + std::size_t{y} * (srcStride ? srcStride : srcWidth);
        const s32* const above = table.row(y);
        s32* const out = table.row(y + 1);
        out[0] = above[1];
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t x = 0; x < srcWidth; ++x) out[x + 1] = above[x] + pixels[x] + diagonals[x] + diagonals[x + 1];
        for (std::size_t x = 0; x < srcWidth; ++x) diagonals[x] = diagonals[x + 1] + pixels[x];
    }
}
