// Means of the square around each pixel. Mostly, what lies beyond the image counts as 0.
#include "vision/reference/filters/box.h"
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/filters.h"
#include <numeric>

using namespace zel;

static u8 nearestMean11(u16 sum) { return u8((sum + 60) / 121); }
using ExactBox11 = Weighted<ones11, ones11, u16, nearestMean11>;

extern "C" zelStatus zelBoxFilter3x3u8_v2C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                           zelBorderType borderType, u8 borderValue)
{
    const bool replicate = borderType == ZELVI_BORDER_REPLICATE;
    filter<Box3>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, replicate ? borderType : ZELVI_BORDER_CONSTANT,
                 borderType == ZELVI_BORDER_CONSTANT ? borderValue : u8(0));
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelBoxFilter3x3u8_v2C, zelBoxFilter3x3u8_v2V)

#define DEFINE_BOX_FILTER(name, Filter)                                                                     \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)       \
    {                                                                                                       \
        filter<Filter>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, ZELVI_BORDER_CONSTANT); \
    }
DEFINE_BOX_FILTER(zelBoxFilter3x3u8C, Box3)
DEFINE_BOX_FILTER(zelBoxFilter5x5u8C, Box5)
DEFINE_BOX_FILTER(zelBoxFilter11x11u8C, Box11)
DEFINE_BOX_FILTER(zelBoxFilter11x11u8V2, ExactBox11)
ZEL_NEON(zelBoxFilter3x3u8C, zelBoxFilter3x3u8V)
ZEL_SAME(zelBoxFilter5x5u8C, zelBoxFilter5x5u8V)
ZEL_SAME(zelBoxFilter11x11u8C, zelBoxFilter11x11u8V)

// ---- Squares of any size ---------------------------------------------------------------------

/// The window goes from N / 2 pixels before its own to N - 1 - N / 2 behind it. Each sum follows from the one before.
extern "C" void zelBoxFilterNxNf32C(const f32* src, u32 width, u32 height, u32 srcStride, u32 N, f32* dst, u32 dstStride)
{
    N = std::max(N, 1u);
    const std::size_t before = N / 2, behind = N - 1 - before, w = width, h = height;
    const std::size_t left = std::min(before, w) + 1, right = std::min(behind, w);
    Scratch<f32> line(left + w + right), planes(w * (h + 2));
    if (!line || !planes) {
        ZEL_LOG(ERROR, "%s - scratch buffer allocation failed", __func__);
        return;
    }
    std::fill_n(line.data(), left + w + right, 0);
    f32 *const across = planes.data(), *const zeros = across + w * h, *const sums = zeros + w;
    for (std::size_t y = 0; y < h; ++y) {
        std::copy_n(Plane{src, srcStride}.row(y), w, &line[left]);
        f32 sum = std::accumulate(&line[left], &line[left + right], 0.0f);
        for (std::size_t x = 0; x < w; ++x) {
            sum += line[left + x + right] - line[x];
            across[w * y + x] = sum;
        }
    }

    std::fill_n(zeros, 2 * w, 0);
    for (std::size_t y = 0; y < std::min(behind, h); ++y)
        forEach(w, [sums, row = across + w * y](std::size_t x) { sums[x] += row[x]; });
    for (std::size_t y = 0; y < h; ++y) {
        const f32* const entering = y + behind < h ? across + w * (y + behind) : zeros;
        const f32* const leaving = y > before ? across + w * (y - before - 1) : zeros;
        forEach(w, [=, part = 1 / f32(u64{N} * N), out = Plane{dst, dstStride}.row(y)](std::size_t x) {
            sums[x] += entering[x] - leaving[x];
            out[x] = part * sums[x];
        });
    }
}
ZEL_SAME(zelBoxFilterNxNf32C, zelBoxFilterNxNf32V)
