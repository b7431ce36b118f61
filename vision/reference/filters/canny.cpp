// Edges: the ridges of the gradient's length that are high somewhere.
#include "vision/core/scratch.h"
#include "vision/reference/filters/filters.h"
#include <cstdlib>

using namespace zel;

// The marks of pixels that may become edges, and of those that are. Others have 0.
static constexpr u8 weak = 128, edge = 255;

/// Holds the sum of two squared slopes.
template <class Slope> using LengthFor = std::conditional_t<sizeof(Slope) == sizeof(s16), u32, u64>;

/// The gradients' lengths, squared for the L2 norm, and a mark for each that is above the threshold.
template <bool squares, class Slope>
static void measure(const Slope* dx, const Slope* dy, std::size_t width, u32 threshold, LengthFor<Slope>* __restrict lengths,
                    u8* __restrict marks)
{
    using Length = LengthFor<Slope>;
    forEach(width, [=](std::size_t x) {
        const std::make_signed_t<Length> a = dx[x], b = dy[x];
        lengths[x] = squares ? Length(a * a) + Length(b * b) : Length(std::abs(a) + std::abs(b));
        marks[x] = lengths[x] > threshold ? weak : 0;
    });
}

/// Whether a gradient is longer than its two neighbours in its own direction, which is taken as one of four.
template <class Length> static bool isPeak(const Length* above, const Length* here, const Length* below, s32 dx, s32 dy)
{
    constexpr u32 one = 32768, flatSlope = 13573, steepSlope = 79109; // the tangents of 45, 22.5 and 67.5 degrees
    const Length length = *here, x = Length(std::abs(dx)), y = Length(std::abs(dy));
    if (x * flatSlope > y * one) return length > here[-1] && length >= here[1];
    if (x * steepSlope < y * one) return length > *above && length >= *below;
    if ((dx ^ dy) < 0) return length > above[1] && length > below[-1];
    return length > above[-1] && length > below[1];
}

/// Writes 255 for edges and 0 for all other pixels.
template <bool squares, class Slope>
static zelStatus traceEdges(Plane<Slope> dx, Plane<Slope> dy, std::size_t width, std::size_t height, u32 low, u32 high,
                            Plane<u8> dst)
{
    using Length = LengthFor<Slope>;
    if (width == 0 || height == 0) return ZELVI_SUCCESS;
    const std::size_t pitch = width + 2; // a column more on each side, and a row
    Scratch<u8> map(pitch * (height + 2));
    Scratch<Length> lengths(3 * pitch);
    Scratch<std::size_t> pending(width * height);
    if (!map || !lengths || !pending) return ZELVI_ERROR_NO_MEMORY;
    std::memset(map.data(), 0, pitch * (height + 2));
    std::fill_n(lengths.data(), 3 * pitch, 0);

    Length *above = lengths.data() + 1, *here = above + pitch, *below = here + pitch;
    std::size_t* top = pending.data();
    const auto marksOf = [&](std::size_t y) { return map.data() + (y + 1) * pitch + 1; };
    measure<squares>(dx.row(0), dy.row(0), width, low, here, marksOf(0));
    for (std::size_t y = 0; y < height; ++y) {
        if (y + 1 < height) measure<squares>(dx.row(y + 1), dy.row(y + 1), width, low, below, marksOf(y + 1));
        else std::fill_n(below, width, 0);
        u8* const marks = marksOf(y);
        forMarked(marks, width, [&](std::size_t x) {
            if (!isPeak(above + x, here + x, below + x, dx.row(y)[x], dy.row(y)[x])) {
                marks[x] = 0;
            } else if (here[x] > high) {
                marks[x] = edge;
                *top++ = std::size_t(marks + x - map.data());
            }
        });
        std::swap(above, here);
        std::swap(here, below);
    }

    while (top != pending.data()) { // weak pixels become edges where they touch one
        const std::size_t at = *--top, above = at - pitch, below = at + pitch;
        for (std::size_t next : {above - 1, above, above + 1, at - 1, at + 1, below - 1, below, below + 1})
            if (map.data()[next] == weak) {
                map.data()[next] = edge;
                *top++ = next;
            }
    }
    for (std::size_t y = 0; y < height; ++y)
        forEach(width, [marks = marksOf(y), out = dst.row(y)](std::size_t x) { out[x] = marks[x] == edge ? 255 : 0; });
    return ZELVI_SUCCESS;
}

namespace {
struct Thresholds {
    u32 low, high;
    zelNormType norm;
};
} // namespace

template <class Slope>
static zelStatus traceEdges(Plane<Slope> dx, Plane<Slope> dy, std::size_t width, std::size_t height, Thresholds t,
                            Plane<u8> dst)
{
    if (t.norm == ZELVI_NORM_L2) return traceEdges<true>(dx, dy, width, height, t.low * t.low, t.high * t.high, dst);
    return traceEdges<false>(dx, dy, width, height, t.low, t.high, dst);
}

/// The slopes of 7 x 7 pixels exceed 16 bits at sharp edges. If they were cut before they are compared, neighbours would be
/// equally steep, and the sharpest edges would get lost.
static zelStatus traceWideSlopes(Plane<const u8> src, u32 width, u32 height, Thresholds thresholds, Plane<u8> dst,
                                 Plane<s16> gx, Plane<s16> gy)
{
    const std::size_t size = std::size_t(width) * height;
    const Scratch<s32> slopes(2 * size);
    if (!slopes) return ZELVI_ERROR_NO_MEMORY;
    const Plane dx{slopes.data(), u32(sizeof(s32) * width)}, dy{slopes.data() + size, dx.stride};
    filter<WideSobelX7>(src, width, height, dx, ZELVI_BORDER_REPLICATE);
    filter<WideSobelY7>(src, width, height, dy, ZELVI_BORDER_REPLICATE);
    eachPixel(width, height, gx, saturated, Plane<const s32>{dx.data, dx.stride});
    eachPixel(width, height, gy, saturated, Plane<const s32>{dy.data, dy.stride});
    return traceEdges(dx, dy, width, height, thresholds, dst);
}

/// Leaves the gradients in dx and dy.
extern "C" zelStatus zelFilterCannyu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 kernelSize, s32 lowThresh,
                                       s32 highThresh, zelNormType normType, u8* dst, u32 dstStride, s16* gx, s16* gy,
                                       u32 gradStride)
{
    const auto threshold = [](s32 value) { return u32(std::min<s64>(std::abs(s64{value}), 32767)); };
    const Thresholds thresholds{threshold(lowThresh), threshold(highThresh), normType};
    const Plane dx{gx, gradStride}, dy{gy, gradStride};
    const Plane edges{dst, dstStride};
    if (!gx != !gy) return ZELVI_ERROR_BAD_PARAMETER;
    if (kernelSize == 7) {
        if (!gx) return ZELVI_ERROR_FAILURE;
        return traceWideSlopes({src, srcStride}, srcWidth, srcHeight, thresholds, edges, dx, dy);
    }

    // This is the only version of the function, so it takes the fastest slopes.
    const auto sobel = kernelSize == 3 ? zelFilterSobel3x3u8s16V : kernelSize == 5 ? zelFilterSobel5x5u8s16C : nullptr;
    if (!sobel) return ZELVI_ERROR_BAD_PARAMETER;
    const zelStatus status = sobel(src, srcWidth, srcHeight, srcStride, gx, gy, gradStride, ZELVI_BORDER_REPLICATE, 0);
    return status ? status : traceEdges(dx, dy, srcWidth, srcHeight, thresholds, edges);
}
ZEL_SAME(zelFilterCannyu8C, zelFilterCannyu8V)
