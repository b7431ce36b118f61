// Images of other sizes. The columns that a step needs lie close together, unless the image gets much narrower: it picks them
// from one window of the row. No window reaches beyond the last column in use.
#include "vision/reference/scaling/resize.h"
#include "vision/simdu/row_window.h"
#include "vision/simdu/steps.h"

using namespace zel;

/// So many columns, at most, are prepared for all rows at once.
constexpr std::size_t longestPart = 512;

// ---- Nearest pixels --------------------------------------------------------------------------

constexpr std::size_t copies = 16; // in a step

namespace {
struct alignas(16) CopyStep {
    u8 places[copies]; // in the window
    u32 start, column; // of the window, and in the result
};
} // namespace

template <int vectors>
static void copyByWindows(Plane<const u8> src, std::size_t end, std::span<const u32> columns, std::span<const u32> rows,
                          Plane<u8> dst)
{
    CopyStep steps[longestPart / copies];
    std::size_t count = 0;
    inSteps<copies>(columns.size(), [&](std::size_t column) {
        const auto picks = columns.subspan(column, copies);
        CopyStep& step = steps[count++];
        step.start = u32(std::min<std::size_t>(std::ranges::min(picks), end - 16 * vectors));
        step.column = u32(column);
        for (std::size_t i = 0; i < copies; ++i) step.places[i] = u8(picks[i] - step.start);
    });
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const u8* const row = src.row(rows[y]);
        u8* const out = dst.row(y);
#pragma GCC unroll 4
        for (const CopyStep& step : std::span(steps, count))
            vst1q_u8(out + step.column, RowWindow<vectors>(row + step.start).at(vld1q_u8(step.places)));
    }
}

void zel::copyPickedV(Plane<const u8> src, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst)
{
    if (columns.size() < copies) return copyPickedC(src, columns, rows, dst);
    const std::size_t end = std::ranges::max(columns) + std::size_t{1};
    inParts<longestPart>(columns.size(), [&](std::size_t first, std::size_t count) {
        const auto part = columns.subspan(first, count);
        const Plane<u8> out{dst.data + first, dst.stride};
        std::size_t widest = 0;
        inSteps<copies>(count, [&](std::size_t column) {
            const auto [least, most] = std::ranges::minmax(part.subspan(column, copies));
            widest = std::max<std::size_t>(widest, most - least + 1);
        });
        const auto copy = [&](auto vectors) { copyByWindows<vectors>(src, end, part, rows, out); };
        if (!withWindowFor(widest, end, copy)) copyPickedC(src, part, rows, out);
    });
}

// ---- Blends ----------------------------------------------------------------------------------

constexpr std::size_t blends = 8; // in a step

namespace {
struct alignas(16) BlendStep {
    u16 left[blends], right[blends]; // places in the window
    u16 leftWeight[blends], rightWeight[blends];
    u32 start, column; // of the window, and in the result
};
} // namespace

constexpr u16 zeroAbove = 0xFF00; // a place outside the window picks 0, which widens a byte

template <int vectors>
static void blendByWindows(Plane<const u8> src, std::size_t end, std::span<const Tap<s32>> columns,
                           std::span<const Tap<s32>> rows, Plane<u8> dst)
{
    BlendStep steps[longestPart / blends];
    std::size_t count = 0;
    inSteps<blends>(columns.size(), [&](std::size_t column) {
        BlendStep& step = steps[count++];
        step.start = u32(std::min<std::size_t>(columns[column].first, end - 16 * vectors));
        step.column = u32(column);
        for (std::size_t i = 0; i < blends; ++i) {
            const Tap<s32>& tap = columns[column + i];
            step.left[i] = u16(zeroAbove | (u32(tap.first) - step.start));
            step.right[i] = u16(zeroAbove | (u32(tap.last) - step.start));
            step.leftWeight[i] = u16(tap.firstWeight);
            step.rightWeight[i] = u16(tap.lastWeight);
        }
    });

    struct Sums {
        uint32x4_t low, high;
    };
    const auto across = [](const u8* row, const BlendStep& step) -> Sums {
        const RowWindow<vectors> window(row + step.start);
        const auto pick = [&](const u16* places) {
            return vreinterpretq_u16_u8(window.at(vreinterpretq_u8_u16(vld1q_u16(places))));
        };
        const uint16x8_t left = pick(step.left), right = pick(step.right);
        const uint16x8_t leftWeight = vld1q_u16(step.leftWeight), rightWeight = vld1q_u16(step.rightWeight);
        return {
            vmlal_u16(vmull_u16(vget_low_u16(left), vget_low_u16(leftWeight)), vget_low_u16(right), vget_low_u16(rightWeight)),
            vmlal_high_u16(vmull_high_u16(left, leftWeight), right, rightWeight)};
    };
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const Tap<s32>& tap = rows[y];
        const u8 *const above = src.row(tap.first), *const below = src.row(tap.last);
        const u32 aboveWeight = u32(tap.firstWeight), belowWeight = u32(tap.lastWeight);
        const auto down = [=](uint32x4_t a, uint32x4_t b) {
            return vaddhn_u32(vmlaq_n_u32(vmulq_n_u32(a, aboveWeight), b, belowWeight), vdupq_n_u32(1 << 21));
        };
        u8* const out = dst.row(y);
#pragma GCC unroll 2
        for (const BlendStep& step : std::span(steps, count)) {
            const Sums a = across(above, step), b = across(below, step);
            vst1_u8(out + step.column, vshrn_n_u16(vcombine_u16(down(a.low, b.low), down(a.high, b.high)), 6));
        }
    }
}

zelStatus zel::blendTapsV(Plane<const u8> src, std::span<const Tap<s32>> columns, std::span<const Tap<s32>> rows, Plane<u8> dst)
{
    if (columns.size() < blends) return blendTapsC(src, columns, rows, dst);
    const std::size_t end = std::size_t(columns.back().last) + 1;
    zelStatus status = ZELVI_SUCCESS;
    inParts<longestPart>(columns.size(), [&](std::size_t first, std::size_t count) {
        const auto part = columns.subspan(first, count);
        const Plane<u8> out{dst.data + first, dst.stride};
        std::size_t widest = 0;
        inSteps<blends>(count, [&](std::size_t column) {
            widest = std::max<std::size_t>(widest, part[column + blends - 1].last - part[column].first + 1);
        });
        const auto blend = [&](auto vectors) { blendByWindows<vectors>(src, end, part, rows, out); };
        if (!withWindowFor(widest, end, blend)) status = std::max(status, blendTapsC(src, part, rows, out));
    });
    return status;
}
