// Affine warps in fixed point. Each row of the result has one run of pixels that come from the source.
#include "vision/reference/scaling/affine.h"
#include <cmath>

using namespace zel;

constexpr s64 wholePixel = 65536;

static s64 fractionOf(s64 position) { return position & (wholePixel - 1); }
static s64 fixedPoint(f32 value) { return toInt<s64>(std::clamp(value * wholePixel, -0x1p40f, 0x1p40f)); }

/// Source positions of the pixels of the result, by a 2x3 matrix.
struct Grid {
    Grid(const f32* m, std::size_t width)
        : origin{fixedPoint(m[2]), fixedPoint(m[5])}, column{fixedPoint(m[0]), fixedPoint(m[3])},
          row{fixedPoint(m[1]), fixedPoint(m[4])}, toLast{fixedPoint(m[0] * f32(width - 1)), fixedPoint(m[3] * f32(width - 1))}
    {
    }

    Fixed origin, column, row, toLast;
};

/// The positions between two corners, these among them.
struct Frame {
    Fixed first, last;
};

/// The pixels `first` to `end` - 1 of a row.
struct Run {
    std::size_t first, end;
};

/// Which of the positions from, from + step, and so on, `count` in all, lie between two others.
static Run stepsBetween(s64 from, s64 step, s64 first, s64 last, std::size_t count)
{
    if (step < 0) return stepsBetween(-from, -step, -last, -first, count);
    if (last < from || (step == 0 && first > from)) return {count, count};
    if (step == 0) return {0, count};
    const u64 before = first > from ? u64(first - from + step - 1) / u64(step) : 0;
    return {std::min(before, u64{count}), std::min(u64(last - from) / u64(step) + 1, u64{count})};
}

/// How many positions of a line come before the first one in the frame; all if none lies there.
static std::size_t stepsInto(const Frame& frame, Fixed from, Fixed step, std::size_t count)
{
    const Run x = stepsBetween(from.x, step.x, frame.first.x, frame.last.x, count);
    const Run y = stepsBetween(from.y, step.y, frame.first.y, frame.last.y, count);
    const std::size_t first = std::max(x.first, y.first);
    return first < std::min(x.end, y.end) ? first : count;
}

/// Looks for the first pixel from the left, then from the right. Rounding may place the two ends a little differently.
static Run findRun(Fixed start, const Grid& grid, std::size_t width, const Frame& fromLeft, const Frame& fromRight)
{
    const std::size_t first = stepsInto(fromLeft, start, grid.column, width);
    if (first == width) return {width, width};
    return {first, width - stepsInto(fromRight, start + grid.toLast, grid.column * -1, width - first - 1)};
}

/// Blends with a single rounding across or down, with two for both. Distances count 1/65536.
static u8 between(s32 a, s32 b, s32 distance) { return u8(a + ((distance * (b - a) + 32768) >> 16)); }
static u8 across(s32 a, s32 b, s32, s32, s32 right, s32) { return between(a, b, right); }
static u8 down(s32 a, s32, s32 c, s32, s32, s32 down) { return between(a, c, down); }
static u8 both(s32 a, s32 b, s32 c, s32 d, s32 right, s32 down)
{
    const s32 top = 128 * a + ((right * (b - a) + 256) >> 9), bottom = 128 * c + ((right * (d - c) + 256) >> 9);
    return u8((top + ((down * (bottom - top) + 32768) >> 16) + 64) >> 7);
}

/// Makes the pixels of a run whose positions begin at `from`.
template <auto blend> static void sampleRun(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    Places<s32> places;
    std::fill_n(places.inside, strip, -1);
    for (std::size_t x = 0; x < count; x += strip) {
        const std::size_t part = std::min(strip, count - x);
        for (std::size_t i = 0; i < part; ++i, from = from + step) {
            places.x[i] = s32(from.x >> 16);
            places.y[i] = s32(from.y >> 16);
            places.right[i] = s32(fractionOf(from.x));
            places.down[i] = s32(fractionOf(from.y));
        }
        sampleCorners<1, blend>(src, places, part, dst + x);
    }
}

static s64 nearest(s64 position) { return (position + wholePixel / 2) >> 16; }

namespace zel {
void sampleNearestLineC(const Source& src, Fixed from, Fixed step, std::size_t count, u8* __restrict dst)
{
    const s64 lastX = s64(src.width) - 1, lastY = s64(src.height) - 1;
    for (std::size_t x = 0; x < count; ++x, from = from + step) {
        const s64 column = std::clamp<s64>(nearest(from.x), 0, lastX), row = std::clamp<s64>(nearest(from.y), 0, lastY);
        dst[x] = src.data[std::size_t(row) * src.stride + std::size_t(column)];
    }
}
void sampleAcrossLineC(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    sampleRun<across>(src, from, step, count, dst);
}
void sampleBilinearLineC(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    sampleRun<both>(src, from, step, count, dst);
}
ZEL_NEON(sampleNearestLineC, sampleNearestLineV)
ZEL_NEON(sampleAcrossLineC, sampleAcrossLineV)
ZEL_NEON(sampleBilinearLineC, sampleBilinearLineV)
} // namespace zel

/// Leaves the stretch of a line whose positions are `safe` to the SIMD version, and its ends to the portable one.
template <std::size_t channels = 1>
static void sampleSafely(SampleLine* portable, SampleLine* simd, const Frame& safe, const Source& src, Fixed from, Fixed step,
                         std::size_t count, u8* dst)
{
    const std::size_t first = stepsInto(safe, from, step, count);
    const std::size_t end = count - stepsInto(safe, from + step * (s64(count) - 1), step * -1, count - first);
    if (first > 0) portable(src, from, step, first, dst);
    simd(src, from + step * s64(first), step, end - first, dst + channels * first);
    if (end < count) portable(src, from + step * s64(end), step, count - end, dst + channels * end);
}

/// What a caller is told about a run of nothing but the last pixel of a row.
enum class LoneLastPixel { reportedAsEmpty, reported };

/// Fills each row, then has its run made: makeRun(position, step, run, row). `runs` receives the runs, unless it is null.
template <std::size_t channels, LoneLastPixel lonePixel = LoneLastPixel::reportedAsEmpty>
static void warpRows(const Source& src, const f32* matrix, Plane<u8> dst, Size size, u32* runs, const Frame& fromLeft,
                     const Frame& fromRight, auto makeRun)
{
    const auto [width, height] = size;
    const Grid grid(matrix, width);
    for (std::size_t y = 0; y < height; ++y) {
        const Fixed start = grid.origin + grid.row * s64(y);
        const Run run = findRun(start, grid, width, fromLeft, fromRight);
        std::fill_n(dst.row(y), width * channels, src.fill);
        if (run.first < width) makeRun(start + grid.column * s64(run.first), grid.column, run, dst.row(y));
        if (!runs) continue;
        const bool isReported = lonePixel == LoneLastPixel::reported || run.first + 1 < width;
        runs[2 * y] = u32(isReported ? run.first : width);
        runs[2 * y + 1] = u32(run.end);
    }
}

/// The positions from the first pixel of an image up to its last column and row, and only before these.
static Frame upToLastPixel(const Source& src)
{
    return {{0, 0}, {(s64(src.width) - 1) * wholePixel, (s64(src.height) - 1) * wholePixel}};
}
static Frame beforeLastPixel(const Source& src)
{
    const Fixed last = upToLastPixel(src).last;
    return {{0, 0}, {last.x - 1, last.y - 1}};
}

/// The first pixel of a run is blended only in the directions in which it lies between pixels. That decides its rounding.
static SampleLine* samplerOfFirst(Fixed position)
{
    if (fractionOf(position.y) == 0) return sampleRun<across>;
    if (fractionOf(position.x) == 0) return sampleRun<down>;
    return sampleRun<both>;
}

enum class Version { portable, simd };

/// Grey, with four pixels for each. `src` replicates its edges.
template <Version version> static void warpBilinear(const Source& src, const f32* matrix, Plane<u8> dst, Size size, u32* runs)
{
    const Frame inside = upToLastPixel(src), safe = beforeLastPixel(src);
    warpRows<1>(src, matrix, dst, size, runs, inside, inside, [&](Fixed first, Fixed step, Run run, u8* out) {
        samplerOfFirst(first)(src, first, step, 1, out + run.first);

        const Fixed second = first + step;
        const bool staysOnRows = fractionOf(second.y | step.y) == 0;
        SampleLine* const portable = staysOnRows ? sampleAcrossLineC : sampleBilinearLineC;
        SampleLine* const simd = staysOnRows ? sampleAcrossLineV : sampleBilinearLineV;
        const std::size_t rest = run.end - run.first - 1;
        if (version == Version::simd) sampleSafely(portable, simd, safe, src, second, step, rest, out + run.first + 1);
        else portable(src, second, step, rest, out + run.first + 1);
    });
}

/// Grey, with the nearest pixel for each.
template <Version version> static void warpNearest(const Source& src, const f32* matrix, Plane<u8> dst, Size size, u32* runs)
{
    constexpr bool simd = version == Version::simd;
    constexpr LoneLastPixel lonePixel = simd ? LoneLastPixel::reported : LoneLastPixel::reportedAsEmpty;
    constexpr s64 half = wholePixel / 2;
    const Frame inside{{-half, -half}, {s64(src.width) * wholePixel - half - 1, s64(src.height) * wholePixel - half - 1}};
    warpRows<1, lonePixel>(src, matrix, dst, size, runs, inside, inside, [&](Fixed from, Fixed step, Run run, u8* out) {
        const std::size_t count = run.end - run.first;
        if (simd) sampleSafely(sampleNearestLineC, sampleNearestLineV, inside, src, from, step, count, out + run.first);
        else sampleNearestLineC(src, from, step, count, out + run.first);
    });
}

// ---- Three channels --------------------------------------------------------------------------

static f32 cubicWeight(f32 t)
{
    if (t < 1) return nearWeight(t);
    return t < 2 ? farWeight(t) : 0;
}

/// A pixel of three channels, from the pixels around it: one to the left and above, `last` to the right and below.
static void sampleCubic(const Source& src, Fixed from, s64 last, u8* dst)
{
    const s64 lastX = s64(src.width) - 1, lastY = s64(src.height) - 1;
    const s64 x = std::clamp<s64>(from.x >> 16, 0, lastX), y = std::clamp<s64>(from.y >> 16, 0, lastY);
    const f32 right = f32(fractionOf(from.x)) * 0x1p-16f, below = f32(fractionOf(from.y)) * 0x1p-16f;
    const s64 endX = std::min(last, lastX - x), endY = std::min(last, lastY - y);
    f32 total = 0, sums[3] = {};
    for (s64 j = y ? -1 : 0; j <= endY; ++j) {
        const f32 weightY = cubicWeight(std::abs(f32(j) - below));
        const u8* pixel = src.data + std::size_t(y + j) * src.stride + 3 * x;
        for (s64 i = x ? -1 : 0; i <= endX; ++i) {
            const f32 weight = cubicWeight(std::abs(f32(i) - right)) * weightY;
            total += weight;
            for (s64 c = 0; c < 3; ++c) sums[c] += weight * pixel[3 * i + c];
        }
    }
    for (s64 c = 0; c < 3; ++c) dst[c] = u8(std::clamp(s32(sums[c] / total + 0.5f), 0, 255));
}

namespace zel {
void sampleCubicLineC(const Source& src, Fixed from, Fixed step, std::size_t count, u8* dst)
{
    for (std::size_t x = 0; x < count; ++x, from = from + step) sampleCubic(src, from, 1, dst + 3 * x);
}
ZEL_NEON(sampleCubicLineC, sampleCubicLineV)
} // namespace zel

/// The last column and row of the source only help their neighbours.
template <Version version> static void warpCubic(const Source& src, const f32* matrix, Plane<u8> dst, Size size, u32* runs)
{
    // The SIMD version needs 3x3 pixels, and loads 16 bytes of each row, which begin with the first of them.
    const Fixed last = beforeLastPixel(src).last;
    const Frame safe{{wholePixel, wholePixel}, {last.x - 3 * wholePixel, last.y}};
    const auto makeRun = [&](Fixed first, Fixed step, Run run, u8* out) {
        sampleCubic(src, first, 2, out + 3 * run.first);

        const Fixed second = first + step;
        const std::size_t rest = run.end - run.first - 1;
        u8* const restOut = out + 3 * (run.first + 1);
        if (version == Version::simd)
            sampleSafely<3>(sampleCubicLineC, sampleCubicLineV, safe, src, second, step, rest, restOut);
        else sampleCubicLineC(src, second, step, rest, restOut);
    };
    warpRows<3>(src, matrix, dst, size, runs, upToLastPixel(src), beforeLastPixel(src), makeRun);
}

// ---- Exported functions ----------------------------------------------------------------------

extern "C" void zel3ChannelTransformAffineClippedBCu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                       const f32* matrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                       u32* dstBorder)
{
    warpCubic<Version::portable>({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight},
                                 dstBorder);
}
extern "C" void zel3ChannelTransformAffineClippedBCu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                       const f32* matrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                       u32* dstBorder)
{
    warpCubic<Version::simd>({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight}, dstBorder);
}

#define DEFINE_CLIPPED_AFFINE_WARP(name, version)                                                                             \
    extern "C" zelStatus name(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix, u8* dst,          \
                              u32 dstWidth, u32 dstHeight, u32 dstStride, u32* dstBorder, zelInterpolationType interpolation, \
                              zelBorderType border, u8 value)                                                                 \
    {                                                                                                                         \
        if (interpolation > ZELVI_INTERP_AREA) return ZELVI_ERROR_BAD_PARAMETER;                                              \
        const Source source{.data = src,                                                                                      \
                            .width = srcWidth,                                                                                \
                            .height = srcHeight,                                                                              \
                            .stride = srcStride,                                                                              \
                            .replicates = true,                                                                               \
                            .fill = border == ZELVI_BORDER_CONSTANT ? value : u8(0)};                                         \
        const auto warp = interpolation == ZELVI_INTERP_NEAREST ? warpNearest<version> : warpBilinear<version>;               \
        warp(source, matrix, {dst, dstStride}, {dstWidth, dstHeight}, dstBorder);                                             \
        return ZELVI_SUCCESS;                                                                                                 \
    }
DEFINE_CLIPPED_AFFINE_WARP(zelTransformAffineClippedu8_v3C, Version::portable)
DEFINE_CLIPPED_AFFINE_WARP(zelTransformAffineClippedu8_v3V, Version::simd)

#define DEFINE_CLIPPED_AFFINE_WARP_ON_BLACK(name, whole)                                                                      \
    extern "C" zelStatus name(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix, u8* dst,          \
                              u32 dstWidth, u32 dstHeight, u32 dstStride, u32* dstBorder, zelInterpolationType interpolation) \
    {                                                                                                                         \
        return whole(src, srcWidth, srcHeight, srcStride, matrix, dst, dstWidth, dstHeight, dstStride, dstBorder,             \
                     interpolation, ZELVI_BORDER_UNDEFINED, 0);                                                               \
    }
DEFINE_CLIPPED_AFFINE_WARP_ON_BLACK(zelTransformAffineClippedu8_v2C, zelTransformAffineClippedu8_v3C)
DEFINE_CLIPPED_AFFINE_WARP_ON_BLACK(zelTransformAffineClippedu8_v2V, zelTransformAffineClippedu8_v3V)

extern "C" void zelTransformAffineClippedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix,
                                             u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* dstBorder)
{
    zelTransformAffineClippedu8_v2C(src, srcWidth, srcHeight, srcStride, matrix, dst, dstWidth, dstHeight, dstStride, dstBorder,
                                    ZELVI_INTERP_BILINEAR);
}
extern "C" void zelTransformAffineClippedu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix,
                                             u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* dstBorder)
{
    zelTransformAffineClippedu8_v2V(src, srcWidth, srcHeight, srcStride, matrix, dst, dstWidth, dstHeight, dstStride, dstBorder,
                                    ZELVI_INTERP_BILINEAR);
}
