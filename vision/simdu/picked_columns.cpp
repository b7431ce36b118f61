// Images of other sizes. The columns of the source that a step needs lie close together, unless the image gets much narrower:
// it picks them from one window of the row. No window reaches beyond the last column in use.
#include "vision/reference/scaling/resize.h"
#include "vision/simdu/row_window.h"
#include "vision/simdu/steps.h"

using namespace zel;

namespace {

// ---- Windows ---------------------------------------------------------------------------------

/// The columns of the source from `first` to `end` - 1.
struct Stretch {
    std::size_t first, end;
};
Stretch stretchOf(std::span<const u32> columns)
{
    const auto [first, last] = std::ranges::minmax(columns);
    return {first, last + std::size_t{1}};
}
template <class Number> Stretch stretchOf(std::span<const Tap<Number>> taps)
{
    const s32 first = std::ranges::min(taps, {}, &Tap<Number>::first).first;
    return {std::size_t(first), std::size_t(std::ranges::max(taps, {}, &Tap<Number>::last).last) + 1};
}

/// Where the window of a step begins, which lies before `end`.
template <int vectors> u32 startOf(Stretch stretch, std::size_t end)
{
    return u32(std::min(stretch.first, end - 16 * vectors));
}

/// So many columns of the result, at most, are prepared for all rows at once.
constexpr std::size_t longestPart = 512;

/// Calls make(vectors, end, columns, dst) for parts of an image. Its steps of so many columns find theirs in windows of so many
/// vectors, before `end`. Where even the largest window is too small it calls portable(columns, dst).
template <std::size_t step, class Column>
zelStatus eachPart(std::span<const Column> columns, Plane<u8> dst, auto make, auto portable)
{
    if (columns.size() < step) return portable(columns, dst);
    const std::size_t end = stretchOf(columns).end;
    zelStatus status = ZELVI_SUCCESS;
    inParts<longestPart>(columns.size(), [&](std::size_t first, std::size_t count) {
        const auto part = columns.subspan(first, count);
        const Plane<u8> out{dst.data + first, dst.stride};
        std::size_t widest = 0;
        inSteps<step>(count, [&](std::size_t column) {
            const Stretch stretch = stretchOf(part.subspan(column, step));
            widest = std::max(widest, stretch.end - stretch.first);
        });
        const auto makePart = [&](auto vectors) { make(vectors, end, part, out); };
        if (!withWindowFor(widest, end, makePart)) status = std::max(status, portable(part, out));
    });
    return status;
}

// ---- Nearest pixels --------------------------------------------------------------------------

struct alignas(16) CopyStep {
    static constexpr std::size_t size = 16;

    u8 places[size];   // in the window
    u32 start, column; // of the window, and in the result
};

template <int vectors>
void copyByWindows(Plane<const u8> src, std::size_t end, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst)
{
    CopyStep steps[longestPart / CopyStep::size];
    std::size_t count = 0;
    inSteps<CopyStep::size>(columns.size(), [&](std::size_t column) {
        const auto picks = columns.subspan(column, CopyStep::size);
        CopyStep& step = steps[count++];
        step.start = startOf<vectors>(stretchOf(picks), end);
        step.column = u32(column);
        for (std::size_t i = 0; i < CopyStep::size; ++i) step.places[i] = u8(picks[i] - step.start);
    });
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const u8* const row = src.row(rows[y]);
        u8* const out = dst.row(y);
#pragma GCC unroll 4
        for (const CopyStep& step : std::span(steps, count))
            vst1q_u8(out + step.column, RowWindow<vectors>(row + step.start).at(vld1q_u8(step.places)));
    }
}

// ---- Two columns for each --------------------------------------------------------------------

/// So many columns of the result, each made of two of the source.
template <class Place, class Weight, std::size_t count> struct alignas(16) TapStep {
    static constexpr std::size_t size = count;

    void set(std::size_t i, const auto& tap)
    {
        constexpr u32 zerosAbove = 0xFFFFFF00; // a place outside the window picks 0, which widens a byte
        left[i] = Place(zerosAbove | (u32(tap.first) - start));
        right[i] = Place(zerosAbove | (u32(tap.last) - start));
        leftWeight[i] = Weight(tap.firstWeight);
        rightWeight[i] = Weight(tap.lastWeight);
    }

    Place left[size], right[size]; // in the window
    Weight leftWeight[size], rightWeight[size];
    u32 start, column; // of the window, and in the result
};

/// Fills as many steps as the columns need.
template <int vectors, class Step, std::size_t most, class Number>
std::span<const Step> prepare(Step (&steps)[most], std::span<const Tap<Number>> columns, std::size_t end)
{
    std::size_t count = 0;
    inSteps<Step::size>(columns.size(), [&](std::size_t column) {
        const auto taps = columns.subspan(column, Step::size);
        Step& step = steps[count++];
        step.start = startOf<vectors>(stretchOf(taps), end);
        step.column = u32(column);
        for (std::size_t i = 0; i < Step::size; ++i) step.set(i, taps[i]);
    });
    return {steps, count};
}

using BlendStep = TapStep<u16, u16, 8>;

struct Blends {
    uint32x4_t low, high;
};
template <int vectors> Blends blendAcross(const u8* row, const BlendStep& step)
{
    const RowWindow<vectors> window(row + step.start);
    const auto pick = [&](const u16* places) {
        return vreinterpretq_u16_u8(window.at(vreinterpretq_u8_u16(vld1q_u16(places))));
    };
    const uint16x8_t left = pick(step.left), leftWeight = vld1q_u16(step.leftWeight);
    const uint16x8_t right = pick(step.right), rightWeight = vld1q_u16(step.rightWeight);
    const uint32x4_t low = vmull_u16(vget_low_u16(left), vget_low_u16(leftWeight));
    return {vmlal_u16(low, vget_low_u16(right), vget_low_u16(rightWeight)),
            vmlal_high_u16(vmull_high_u16(left, leftWeight), right, rightWeight)};
}

template <int vectors>
void blendByWindows(Plane<const u8> src, std::size_t end, std::span<const Tap<s32>> columns, std::span<const Tap<s32>> rows,
                    Plane<u8> dst)
{
    BlendStep memory[longestPart / BlendStep::size];
    const auto steps = prepare<vectors>(memory, columns, end);
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const Tap<s32>& tap = rows[y];
        const u8 *const above = src.row(tap.first), *const below = src.row(tap.last);
        const auto blendDown = [a = u32(tap.firstWeight), b = u32(tap.lastWeight)](uint32x4_t above, uint32x4_t below) {
            return vaddhn_u32(vmlaq_n_u32(vmulq_n_u32(above, a), below, b), vdupq_n_u32(1 << 21));
        };
        u8* const out = dst.row(y);
#pragma GCC unroll 2
        for (const BlendStep& step : steps) {
            const Blends a = blendAcross<vectors>(above, step), b = blendAcross<vectors>(below, step);
            vst1_u8(out + step.column, vshrn_n_u16(vcombine_u16(blendDown(a.low, b.low), blendDown(a.high, b.high)), 6));
        }
    }
}

// ---- Areas -----------------------------------------------------------------------------------

using AreaStep = TapStep<u32, f32, 4>;

/// Of a row. No area has more than `mostBetween` columns between its first and its last one.
template <int vectors> AreaSums<uint32x4_t> sumsOf(const u8* row, const AreaStep& step, auto mostBetween)
{
    const RowWindow<vectors> window(row + step.start);
    const auto pick = [&](uint32x4_t places) { return vreinterpretq_u32_u8(window.at(vreinterpretq_u8_u32(places))); };
    const uint32x4_t left = vld1q_u32(step.left), right = vld1q_u32(step.right);
    uint32x4_t middle{}, place = left;
    for (s32 i = 0; i < mostBetween; ++i) {
        place += 1;
        middle += pick(place | vcgeq_u32(place, right));
    }
    return {pick(left), middle, pick(right)};
}

AreaSums<float32x4_t> asFloats(const AreaSums<uint32x4_t>& sums)
{
    return {vcvtq_f32_u32(sums.left), vcvtq_f32_u32(sums.middle), vcvtq_f32_u32(sums.right)};
}

template <int vectors>
void coverRow(Plane<const u8> src, std::span<const AreaStep> steps, auto mostBetween, const Tap<f32>& row, WholeWeights whole,
              u8* out)
{
    const u8 *const above = src.row(std::size_t(row.first)), *const below = src.row(std::size_t(row.last));
    for (const AreaStep& step : steps) {
        AreaSums<uint32x4_t> inner{};
        for (s32 y = row.first + 1; y < row.last; ++y) {
            const auto sums = sumsOf<vectors>(src.row(std::size_t(y)), step, mostBetween);
            inner = {inner.left + sums.left, inner.middle + sums.middle, inner.right + sums.right};
        }
        const float32x4_t mean = meanOfArea(asFloats(sumsOf<vectors>(above, step, mostBetween)), asFloats(inner),
                                            asFloats(sumsOf<vectors>(below, step, mostBetween)), vld1q_f32(step.leftWeight),
                                            vld1q_f32(step.rightWeight), row, whole);
        const uint16x4_t words = vmovn_u32(vcvtq_u32_f32(mean + 0.5f));
        const u32 pixels = vget_lane_u32(vreinterpret_u32_u8(vmovn_u16(vcombine_u16(words, words))), 0);
        std::memcpy(out + step.column, &pixels, sizeof pixels);
    }
}

template <int vectors>
void coverByWindows(Plane<const u8> src, std::size_t end, std::span<const Tap<f32>> columns, std::span<const Tap<f32>> rows,
                    WholeWeights whole, Plane<u8> dst)
{
    AreaStep memory[longestPart / AreaStep::size];
    const auto steps = prepare<vectors>(memory, columns, end);
    s32 mostBetween = 0;
    for (const Tap<f32>& tap : columns) mostBetween = std::max(mostBetween, tap.last - tap.first - 1);
    for (std::size_t y = 0; y < rows.size(); ++y) {
        constexpr std::integral_constant<s32, 1> one; // saves the loop, for all images of more than half the size
        if (mostBetween <= one) coverRow<vectors>(src, steps, one, rows[y], whole, dst.row(y));
        else coverRow<vectors>(src, steps, mostBetween, rows[y], whole, dst.row(y));
    }
}

} // namespace

// ---- The steps of resizing -------------------------------------------------------------------

void zel::copyPickedV(Plane<const u8> src, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst)
{
    const auto portable = [=](std::span<const u32> part, Plane<u8> out) {
        copyPickedC(src, part, rows, out);
        return ZELVI_SUCCESS;
    };
    eachPart<CopyStep::size>(
        columns, dst, [=](auto vectors, auto end, auto part, auto out) { copyByWindows<vectors>(src, end, part, rows, out); },
        portable);
}

zelStatus zel::blendTapsV(Plane<const u8> src, std::span<const Tap<s32>> columns, std::span<const Tap<s32>> rows, Plane<u8> dst)
{
    return eachPart<BlendStep::size>(
        columns, dst, [=](auto vectors, auto end, auto part, auto out) { blendByWindows<vectors>(src, end, part, rows, out); },
        [=](auto part, auto out) { return blendTapsC(src, part, rows, out); });
}

zelStatus zel::coverAreasV(Plane<const u8> src, std::span<const Tap<f32>> columns, std::span<const Tap<f32>> rows,
                           WholeWeights whole, Plane<u8> dst)
{
    return eachPart<AreaStep::size>(
        columns, dst,
        [=](auto vectors, auto end, auto part, auto out) { coverByWindows<vectors>(src, end, part, rows, whole, out); },
        [=](auto part, auto out) { return coverAreasC(src, part, rows, whole, out); });
}
