// Images of any size from images of any other.
#include "vision/reference/scaling/resize.h"
#include <cmath>
#include <numeric>

using namespace zel;

/// Each position by itself, in double precision. It is rounded so far that single precision holds both weights exactly: their
/// sum is 1, and plain images stay plain.
static void exactBilinearTaps(std::size_t from, std::span<Tap<f32>> taps)
{
    constexpr f64 stepsPerPixel = 4096;
    for (std::size_t i = 0; i < taps.size(); ++i) {
        const f64 middle = (f64(i) + 0.5) * f64(from) / f64(taps.size()) - 0.5;
        const f64 place = std::round(middle * stepsPerPixel) / stepsPerPixel, whole = std::floor(place);
        taps[i] = {s32(whole), s32(whole) + 1, f32(1 - (place - whole)), f32(place - whole)};
    }
}

void zel::bilinearTaps(std::size_t from, std::span<Tap<f32>> taps)
{
    if (isLongResize(from, taps.size())) return exactBilinearTaps(from, taps);
    const f32 scale = f32(from) / f32(taps.size());
    // The sum of the steps may pass the frame of the image, which a smaller image doesn't even touch.
    const f32 farthest = taps.size() <= from ? f32(from) - 1 : f32(from);
    f32 position = scale * 0.5f;
    for (Tap<f32>& tap : taps) {
        const f32 place = std::min(position - 0.5f, farthest);
        const f32 whole = std::min(std::floor(place), f32(from) - 1);
        tap = {s32(whole), s32(whole) + 1, 1 - (place - whole), place - whole};
        position += scale;
    }
}

/// The source rows between two edges, the first and the last one in part. `inverse` is the weight of a whole row.
///
/// Where an area ends exactly between two rows, the one behind has no weight. With `endsEarly` the one before is the last,
/// which saves a pass over the whole row. Columns don't end early: that would save a single pixel, and sums that add up in
/// another order round differently.
template <class Real> static Tap<f32> tapBetween(Real start, Real stop, Real inverse, s32 lastRow, bool endsEarly)
{
    Tap<f32> tap{s32(start), s32(stop), 0, 0};
    tap.firstWeight = f32(inverse * (Real(tap.first) - start + 1));
    tap.lastWeight = f32(inverse * (stop - Real(tap.last)));
    if (endsEarly && tap.lastWeight == 0) {
        --tap.last;
        tap.lastWeight = f32(inverse);
    }
    if (tap.last > lastRow) {
        tap.last = lastRow;
        tap.lastWeight = std::min(f32(inverse), 1.0f);
    }
    return tap.first < tap.last ? tap : Tap<f32>{tap.last, tap.last, 0.5f, 0.5f};
}

namespace {
/// As factors.
struct Brightness {
    f32 least = 1, most = 1;
};
} // namespace

/// Each edge by itself, in double precision.
static void exactAreaTaps(std::size_t from, std::span<Tap<f32>> taps, bool endsEarly)
{
    const auto edge = [=](std::size_t i) { return f64(i * from) / f64(taps.size()); };
    const f64 inverse = f64(taps.size()) / f64(from);
    for (std::size_t i = 0; i < taps.size(); ++i) taps[i] = tapBetween(edge(i), edge(i + 1), inverse, s32(from) - 1, endsEarly);
}

/// Edges grow by addition in single precision. So the last ones may lie behind the image, and large ones are coarse. A tap
/// whose weights miss 1 by more than `tolerance` gets its exact height instead, inside the image. Returns the extreme sums of
/// the weights.
static Brightness areaTaps(std::size_t from, std::span<Tap<f32>> taps, bool endsEarly, f32 tolerance)
{
    if (isLongResize(from, taps.size())) {
        exactAreaTaps(from, taps, endsEarly);
        return {};
    }
    const f32 scale = f32(from) / f32(taps.size()), inverse = f32(taps.size()) / f32(from);
    const f64 exactScale = f64(from) / f64(taps.size());
    const s32 lastRow = s32(from) - 1;
    const auto sumOfWeights = [=](const Tap<f32>& tap) {
        return tap.firstWeight + inverse * f32(std::max(tap.last - tap.first - 1, 0)) + tap.lastWeight;
    };
    Brightness brightness;
    f32 edge = 0;
    for (Tap<f32>& tap : taps) {
        tap = tapBetween(edge, edge + scale, inverse, lastRow, endsEarly);
        if (std::abs(sumOfWeights(tap) - 1) > tolerance) {
            const f64 start = std::min(f64(edge), f64(from) - exactScale);
            tap = tapBetween(start, start + exactScale, 1 / exactScale, lastRow, endsEarly);
        }
        brightness = {std::min(brightness.least, sumOfWeights(tap)), std::max(brightness.most, sumOfWeights(tap))};
        edge += scale;
    }
    return brightness;
}

/// The taps stay as addition makes them, unless a plain image would show their errors.
void zel::findAreaTaps(Size from, std::span<Tap<f32>> columns, std::span<Tap<f32>> rows)
{
    constexpr f32 invisible = 0.499f / 255, any = std::numeric_limits<f32>::infinity();
    const Brightness across = areaTaps(from.width, columns, false, any), down = areaTaps(from.height, rows, true, any);
    if (across.least * down.least > 1 - invisible && across.most * down.most < 1 + invisible) return;
    areaTaps(from.width, columns, false, invisible / 2);
    areaTaps(from.height, rows, true, invisible / 2);
}

/// Each pixel fills a block.
static zelStatus repeatPixels(Plane<const u8> src, Size from, Plane<u8> dst, Size to, CopyPicked* copy)
{
    const Scratch<u32> picks(to.width + to.height);
    if (!picks) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(picks.data(), to.width), rows(picks.data() + to.width, to.height);
    for (std::size_t x = 0; x < to.width; ++x) columns[x] = u32(x / (to.width / from.width));
    for (std::size_t y = 0; y < to.height; ++y) rows[y] = u32(y / (to.height / from.height));
    copy(src, columns, rows, dst);
    return ZELVI_SUCCESS;
}

zelStatus zel::resizeBlocks(Plane<const u8> src, Size from, Plane<u8> dst, Size to, CopyPicked* copy)
{
    const auto ratio = [](std::size_t a, std::size_t b) { return std::max<std::size_t>(a / b, 1); };
    const std::size_t across = ratio(from.width, to.width), copies = ratio(to.width, from.width);
    const std::size_t down = ratio(from.height, to.height), rows = ratio(to.height, from.height);
    if (across == 1 && down == 1) return repeatPixels(src, from, dst, to, copy);
    if (across == 2 && down == 2) {
        meansOfFour<2>(src, dst, to);
        return ZELVI_SUCCESS;
    }
    const f32 inverse = 1 / f32(across * down);
    const auto mean = [=](auto sum) { return u8(s32(inverse * f32(sum) + 0.5f)); };
    if (copies == 1 && rows == 1 && across * down <= largestSmallBlock) {
        switch (across) { // each of these is vector code
        case 1: return foldSmallBlocks<1>(src, down, dst, to, mean);
        case 2: return foldSmallBlocks<2>(src, down, dst, to, mean);
        case 3: return foldSmallBlocks<3>(src, down, dst, to, mean);
        case 4: return foldSmallBlocks<4>(src, down, dst, to, mean);
        case 8: return foldSmallBlocks<8>(src, down, dst, to, mean);
        }
    }
    Scratch<u32> sums(from.width);
    if (!sums) return ZELVI_ERROR_NO_MEMORY;
    for (std::size_t y = 0, top = 0; y < to.height; y += rows, top += down) {
        addRows(src, top, top + down, from.width, sums.data());
        u8* out = dst.row(y);
        for (const u32* block = sums.data(); block != sums.data() + from.width; block += across, out += copies)
            std::fill_n(out, copies, mean(std::accumulate(block, block + across, u64{0})));
        for (std::size_t i = 1; i < rows; ++i) std::memcpy(dst.row(y + i), dst.row(y), to.width);
    }
    return ZELVI_SUCCESS;
}

namespace zel {
zelStatus coverAreasC(Plane<const u8> src, std::span<const Tap<f32>> columns, std::span<const Tap<f32>> rows,
                      WholeWeights whole, Plane<u8> dst)
{
    const std::size_t width = std::size_t(std::ranges::max(columns, {}, &Tap<f32>::last).last) + 1;
    Scratch<u32> inner(width);
    if (!inner) return ZELVI_ERROR_NO_MEMORY;
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const Tap<f32>& row = rows[y];
        addRows(src, row.first + 1, row.last, width, inner.data());
        u8* out = dst.row(y);
        for (const auto& [left, right, leftWeight, rightWeight] : columns) {
            const auto sumsOf = [=](const auto* line) -> AreaSums<f32> {
                return {f32(line[left]), f32(std::accumulate(line + left + 1, line + std::max(left + 1, right), u64{0})),
                        f32(line[right])};
            };
            const f32 mean = meanOfArea(sumsOf(src.row(row.first)), sumsOf(inner.data()), sumsOf(src.row(row.last)), leftWeight,
                                        rightWeight, row, whole);
            *out++ = u8(s32(mean + 0.5f));
        }
    }
    return ZELVI_SUCCESS;
}
ZEL_NEON(coverAreasC, coverAreasV)

void copyPickedC(Plane<const u8> src, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst)
{
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const u8* const row = src.row(rows[y]);
        u8* __restrict out = dst.row(y);
        for (const u32 column : columns) *out++ = row[column];
    }
}
ZEL_NEON(copyPickedC, copyPickedV)
} // namespace zel

extern "C" zelStatus zelScaleu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, zelInterpolationType interpolation, zelBorderType border,
                                    u8 value)
{
    if (interpolation > ZELVI_INTERP_AREA) return ZELVI_ERROR_BAD_PARAMETER;
    if (!srcWidth || !srcHeight || !dstWidth || !dstHeight) return ZELVI_SUCCESS;
    const Plane from{src, srcStride};
    const Plane to{dst, dstStride};
    const Size size{srcWidth, srcHeight}, newSize{dstWidth, dstHeight};
    if (interpolation == ZELVI_INTERP_NEAREST) return resizeNearest(from, size, to, newSize, copyPickedC);
    if (interpolation == ZELVI_INTERP_AREA || isHalved(size, newSize))
        return resizeArea<PlainFold<f32>>(from, size, to, newSize, copyPickedC, coverAreasC);
    return resizeBilinear<PlainFold<f32>>(from, size, to, newSize, border, value);
}
ZEL_NEON(zelScaleu8_v2C, zelScaleu8_v2V)

extern "C" zelStatus zelScaleu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride, zelInterpolationType interpolation)
{
    return zelScaleu8_v2C(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation,
                          ZELVI_BORDER_UNDEFINED, 0);
}
ZEL_NEON(zelScaleu8C, zelScaleu8V)
