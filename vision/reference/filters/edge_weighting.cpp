// Damps the detail of an image in subbands, less so at edges.
#include "vision/reference/filters/edge_weighting.h"
#include "vision/core/pixels.h"

using namespace zel;

/// The image holds a small copy of itself at the top left, and to the right, below and diagonally what that lacks of the
/// vertical, horizontal and diagonal detail. The steeper the small copy at a place, the more of its detail remains: a part of
/// offset + gradient * scale, in 1/32768. No value loses more than the threshold.
void ipp_edge_weighting(s16* data, u32 width, u32 height, u32 stride, u32 offset, u32 maxGradient, u32 threshold,
                        u32 thresholdHH, u32 scale)
{
    if (!maxGradient || width < 3 || height < 3) return;
    const std::size_t columns = (width + 1) / 2, rows = (height + 1) / 2;

    const auto damp = [=](s16& value, s32 gradient, u32 limit) {
        const u32 weight = std::min(gradient, s32(maxGradient)) * scale + offset, size = std::abs(value);
        const s32 left = std::max(s32((weight * size + 16384) >> 15), s32(size - limit));
        value = s16(value > 0 ? left : -left);
    };
    for (std::size_t y = 0; y < height / 2; ++y) {
        s16* const here = data + y * stride;
        const s16 *const above = y ? here - stride : here + stride, *const below = y + 1 < rows ? here + stride : here;
        s16* const lower = data + (rows + y) * stride;
        const auto visit = [=](std::size_t x, std::size_t before, std::size_t after) {
            const auto across = [=](const s16* row) { return row[before] + 2 * row[x] + row[after]; };
            const auto along = [=](std::size_t column) { return above[column] + 2 * here[column] + below[column]; };
            const s32 dy = std::abs(across(here) - across(below)), dx = std::abs(along(x) - along(after));
            damp(lower[x], dy, threshold);
            damp(here[columns + x], dx, threshold);
            damp(lower[columns + x], (dx + dy) >> 1, thresholdHH);
        };
        const std::size_t inner = std::min<std::size_t>(width / 2, columns - 1);
        visit(0, 1, 1);
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t x = 1; x < inner; ++x) visit(x, x - 1, x + 1);
        if (inner < width / 2) visit(inner, inner - 1, inner);
    }
}
ZEL_SAME(ipp_edge_weighting, edgeWeightings16CoreV)

extern "C" void zelEdgeWeightings16C(s16* data, u32 width, u32 height, u32 stride, u32 offset, u32 maxGradient, u32 threshold,
                                     u32 thresholdHH, u32 scale)
{
    if (!stride) stride = 2 * width;
    ipp_edge_weighting(data, width, height, stride / 2, offset, maxGradient, threshold, thresholdHH, scale);
}
ZEL_SAME(zelEdgeWeightings16C, zelEdgeWeightings16V)
