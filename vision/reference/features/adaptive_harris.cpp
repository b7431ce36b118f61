// Harris corners whose responses are set against the contrast around them, so that one threshold suits bright and dark places.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/convolution.h"
#include "vision/reference/filters/filters.h"

using namespace zel;

static s16 slope(s32 sum) { return s16((sum + 4096) >> 13); }
static constexpr auto smoothing = weights(39, 255, 437, 255, 39), difference = weights(112, 283, 0, -283, -112);
using SlopeAcross = Weighted<smoothing, difference, s32, slope>;
using SlopeDown = Weighted<difference, smoothing, s32, slope>;

/// Weights in 1/32768. Both steps round.
template <auto taps> struct Smooth {
    static constexpr std::size_t size = taps.size();
    static s16 column(const auto& rows, std::size_t x)
    {
        return rounded(sumOf<size>([&](auto i) { return taps[i] * rows[i][x]; }));
    }
    static s16 pixel(const auto& columns, std::size_t x)
    {
        return rounded(sumOf<size>([&](auto i) { return taps[i] * columns[x + i]; }));
    }
    static s16 rounded(s32 sum) { return s16((sum + 16384) >> 15); }
};
using Gaussian13 = Smooth<weights(73, 287, 885, 2124, 3969, 5774, 6543, 5774, 3969, 2124, 885, 287, 73)>;
using Gaussian25 = Smooth<weights(36, 75, 144, 260, 443, 708, 1063, 1499, 1986, 2471, 2889, 3173, 3274, 3173, 2889, 2471, 1986,
                                  1499, 1063, 708, 443, 260, 144, 75, 36)>;

struct Largest5 {
    static constexpr std::size_t size = 5;
    static s32 column(const auto& rows, std::size_t x)
    {
        return of([&](auto i) { return rows[i][x]; });
    }
    static s32 pixel(const auto& columns, std::size_t x)
    {
        return of([&](auto i) { return columns[x + i]; });
    }
    static s32 of(auto value)
    {
        const auto larger = [](s32 a, s32 b) { return a > b ? a : b; };
        return larger(larger(larger(value(0), value(1)), larger(value(2), value(3))), value(4));
    }
};

static constexpr s32 stepsPerPixel = 128;

/// The top of a parabola through three values, in steps from the middle one.
static s32 peakOf(s32 before, s32 here, s32 after)
{
    constexpr s32 steepest = 1 << 22; // keeps the product below within 32 bits
    const s32 slope = std::clamp((after - before) >> 1, -steepest, steepest), curvature = ((before + after) >> 1) - here;
    return -stepsPerPixel * slope / (curvature ? 2 * curvature : 2);
}

/// Black pixels around the image, as many as the largest window reaches over its edges.
static constexpr std::size_t frame = Gaussian25::size / 2;

/// An image in its frame, and the part of it that is the image.
struct Framed {
    Plane<const u8> image;
    std::size_t width, height;

    Area inside() const { return {frame, frame, width - frame, height - frame}; }
};

/// The means of the gradients' products around each pixel: those that make the response, and from twice as far those that tell
/// the contrast.
struct Means {
    Plane<s16> xx, yy, xy, farXx, farYy;
};

/// `slopeX`, `slopeY` and `product` are work areas.
static void findMeans(const Framed& from, Plane<s16> slopeX, Plane<s16> slopeY, Plane<s16> product, const Means& to)
{
    const std::size_t width = from.width, height = from.height;
    filter<SlopeAcross>(from.image, width, height, slopeX, ZELVI_BORDER_CONSTANT);
    filter<SlopeDown>(from.image, width, height, slopeY, ZELVI_BORDER_CONSTANT);

    const auto multiply = [&](Plane<s16> a, Plane<s16> b) {
        forEach(width * height,
                [a = a.data, b = b.data, p = product.data](std::size_t i) { p[i] = s16((a[i] * b[i] + 8192) >> 14); });
    };
    const auto smooth = [&]<class Filter>(Filter, Plane<s16> mean) {
        filterArea<Filter>(from.inside(), Plane<const s16>{product.data, product.stride}, width, height, mean,
                           ZELVI_BORDER_CONSTANT, s16(0));
    };
    multiply(slopeX, slopeY);
    smooth(Gaussian13(), to.xy);
    multiply(slopeX, slopeX);
    smooth(Gaussian13(), to.xx);
    smooth(Gaussian25(), to.farXx);
    multiply(slopeY, slopeY);
    smooth(Gaussian13(), to.yy);
    smooth(Gaussian25(), to.farYy);
}

/// Determinant less 4 % of the squared trace, in units of the contrast: the square of the trace's 200th part from further away.
/// The divisions round to zero. `contrasts` has room for a row.
static void findResponses(const Means& means, std::size_t width, std::size_t height, s32* responses, s32* contrasts)
{
    for (std::size_t y = 0; y < height; ++y, responses += width) {
        const auto row = [=](Plane<s16> plane) { return plane.row(frame + y) + frame; };
        const auto measure = [=, xx = row(means.xx), yy = row(means.yy), xy = row(means.xy), farXx = row(means.farXx),
                              farYy = row(means.farYy)](std::size_t x) {
            const s32 trace = xx[x] + yy[x], farTrace = farXx[x] + farYy[x];
            responses[x] = xx[x] * yy[x] - xy[x] * xy[x] - 4 * (trace * trace) / 100;
            contrasts[x] = farTrace * farTrace / (200 * 200);
        };
        forEach(width, measure);
        for (std::size_t x = 0; x < width; ++x) responses[x] /= std::max(contrasts[x], 1);
    }
}

/// Pixels nearer to an edge are no corners: their windows of 5 x 5 reach over it.
static constexpr std::size_t edge = Largest5::size / 2;

/// Marks the pixels above the threshold that none in their window exceeds: row by row from the first one that can be a corner.
static void markPeaks(Plane<const s32> responses, std::size_t width, std::size_t height, s32 threshold, Plane<s32> largest,
                      Plane<u8> marks)
{
    filter<Largest5>(responses, width, height, largest, ZELVI_BORDER_UNDEFINED);
    for (std::size_t y = edge; y < height - edge; ++y)
        forEach(width - 2 * edge, [=, r = responses.row(y) + edge, most = largest.row(y) + edge, out = marks.row(y - edge)](
                                      std::size_t x) { out[x] = (r[x] == most[x]) & (f32(r[x]) > f32(threshold)); });
}

/// Calls found(x, y) column by column, until it returns false.
template <class Found>
static zelStatus findAdaptiveCorners(Plane<const u8> src, std::size_t width, std::size_t height, s32 threshold, Found found)
{
    if (width <= 2 * edge || height <= 2 * edge) return ZELVI_SUCCESS;
    const std::size_t wide = width + 2 * frame, high = height + 2 * frame;
    Scratch<u8> framed(wide * high);
    Scratch<s16> planes(8 * wide * high);
    Scratch<s32> responses(width * height), largest(width * height);
    if (!framed || !planes || !responses || !largest) return ZELVI_ERROR_NO_MEMORY;
    const auto plane = [&](std::size_t i) { return Plane<s16>{planes.data() + i * wide * high, u32(2 * wide)}; };
    PadImageu8(src.data, u32(width), u32(height), src.stride, framed.data(), 2 * frame, 2 * frame, ZELVI_BORDER_CONSTANT, 0);
    const Means means{plane(3), plane(4), plane(5), plane(6), plane(7)};
    findMeans({{framed.data(), u32(wide)}, wide, high}, plane(0), plane(1), plane(2), means);
    findResponses(means, width, height, responses.data(), largest.data());

    // The marks are transposed to be read column by column. Both reuse memory from above.
    const std::size_t innerWidth = width - 2 * edge, innerHeight = height - 2 * edge;
    const Plane<const s32> peaks{responses.data(), u32(4 * width)};
    const Plane<u8> marks{framed.data(), u32(innerWidth)}, columns{reinterpret_cast<u8*>(planes.data()), u32(innerHeight)};
    markPeaks(peaks, width, height, threshold, {largest.data(), u32(4 * width)}, marks);
    zelTransposeu8V(marks.data, u32(innerWidth), u32(innerHeight), marks.stride, columns.data, columns.stride);

    bool goesOn = true;
    for (std::size_t x = edge; goesOn && x < width - edge; ++x)
        forMarked(columns.row(x - edge), innerHeight, [&](std::size_t i) {
            const std::size_t y = i + edge;
            const s32* const r = peaks.row(y) + x;
            const auto position = [](std::size_t at, s32 offset) {
                return f32(stepsPerPixel * s32(at) + offset) / stepsPerPixel;
            };
            const f32 column = position(x, peakOf(r[-1], r[0], r[1])), row = position(y, peakOf(*(r - width), r[0], r[width]));
            goesOn = goesOn && found(column, row);
        });
    return ZELVI_SUCCESS;
}

extern "C" void zelCornerHarrisAdaptiveu8C(const u8* src, u32 width, u32 height, u32 srcStride, u32, f32* corners, u32 capacity,
                                           u32* count, s32 threshold)
{
    u32 found = 0;
    const auto add = [&](f32 x, f32 y) {
        corners[2 * std::size_t(found)] = x;
        corners[2 * std::size_t(found) + 1] = y;
        return ++found < capacity;
    };
    if (capacity && findAdaptiveCorners({src, srcStride}, width, height, threshold, add) != ZELVI_SUCCESS)
        ZEL_LOG(ERROR, "zelCornerHarrisAdaptiveu8: no memory");
    *count = found;
}
ZEL_SAME(zelCornerHarrisAdaptiveu8C, zelCornerHarrisAdaptiveu8V)
