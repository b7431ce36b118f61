// Halving, and the steps of other resizing by blends of two rows and columns.
#include "vision/reference/scaling/resize.h"
#include "vision/simdu/row_window.h"
#include <arm_neon.h>

using namespace zel;

/// Makes 16 pixels.
template <bool rounds>
static uint8x16_t meansOf(uint8x16_t aboveLeft, uint8x16_t aboveRight, uint8x16_t belowLeft, uint8x16_t belowRight)
{
    // Each word gets the sum of a 2 by 2 block: neighbors are added in the upper row, then those
    // below join them. The most is 4 * 255 = 1020, so nothing overflows.
    const uint16x8_t left = vpadalq_u8(vpaddlq_u8(aboveLeft), belowLeft);
    const uint16x8_t right = vpadalq_u8(vpaddlq_u8(aboveRight), belowRight);
    // For the pixels 1, 2, 2 and 2 the sum is 7, which gives (7 + 2) >> 2 = 2 with rounding and 7
    // >> 2 = 1 without.
    return rounds ? vrshrn_high_n_u16(vrshrn_n_u16(left, 2), right, 2) : vshrn_high_n_u16(vshrn_n_u16(left, 2), right, 2);
}

/// Each pixel is the mean of four.
template <bool rounds> static void halveByMeans(Plane<const u8> src, Plane<u8> dst, Size to)
{
    for (std::size_t y = 0; y < to.height; ++y) {
        // Each target row uses up two source rows, so the source must have at least twice the
        // height and width of `to`.
        const u8 *above = src.row(2 * y), *below = src.row(2 * y + 1);
        u8* out = dst.row(y);
        std::size_t left = to.width;
        // The three loops share `left` and the pointers, and each goes on where the one before
        // stopped. A width of 90 takes one step of 64, one of 16 and ten single pixels.
        for (; left >= 64; left -= 64, above += 128, below += 128, out += 64) {
            const uint8x16x4_t a = vld1q_u8_x4(above), b = vld1q_u8_x4(below);
            const uint8x16x4_t c = vld1q_u8_x4(above + 64), d = vld1q_u8_x4(below + 64);
            const uint8x16x4_t means{{meansOf<rounds>(a.val[0], a.val[1], b.val[0], b.val[1]),
                                      meansOf<rounds>(a.val[2], a.val[3], b.val[2], b.val[3]),
                                      meansOf<rounds>(c.val[0], c.val[1], d.val[0], d.val[1]),
                                      meansOf<rounds>(c.val[2], c.val[3], d.val[2], d.val[3])}};
            vst1q_u8_x4(out, means);
        }
        for (; left >= 16; left -= 16, above += 32, below += 32, out += 16)
            vst1q_u8(out, meansOf<rounds>(vld1q_u8(above), vld1q_u8(above + 16), vld1q_u8(below), vld1q_u8(below + 16)));
        // The same integer formula as in meansOf, so a pixel's value does not depend on the loop
        // that makes it.
        for (; left > 0; --left, above += 2, below += 2)
            *out++ = u8((above[0] + above[1] + below[0] + below[1] + (rounds ? 2 : 0)) >> 2);
    }
}

namespace {
/// Folds four columns at a time, whose pixels it picks from a window of the row. Where the columns lie too far apart for the
/// largest window, in an image of about a twentieth of the width, they are folded one by one.
class WindowFold {
public:
    // The columns must not be empty and have to run from left to right, because the first and the
    // last one bound the pixels in use. The constructor measures the widest group first, since one
    // window size has to serve all groups, and then prepares the groups for that size. Ten columns
    // give two groups, and the last two columns are left to the plain fold.
    explicit WindowFold(std::span<const Tap<f32>> columns) : columns_(columns), groups_(columns.size() / lanes)
    {
        const s32 end = columns.back().last + 1; // of the pixels in use. No window reaches beyond
        available_ = std::size_t(end - columns.front().first);
        // Without memory no group is prepared, and the operator below tells the caller.
        const std::size_t count = groups_ ? columns.size() / lanes : 0;
        for (std::size_t i = 0; i < count; ++i) {
            const Tap<f32>* const taps = &columns[lanes * i];
            // A group whose first column starts at pixel 10 and whose last one ends at pixel 16
            // needs 7 pixels.
            widest_ = std::max(widest_, std::size_t(taps[lanes - 1].last + 1 - taps[0].first));
        }
        // If no window is wide enough for the lambda to run, groupCount_ stays 0 and operator()
        // folds all columns one by one.
        withWindowFor(widest_, available_, [&](auto vectors) {
            // The last start keeps the load within the pixels in use. With an end of 100 and two
            // vectors it is 68, so a group that begins at pixel 80 loads from 68 and finds its
            // first pixel at place 12.
            for (; groupCount_ < count; ++groupCount_)
                groups_[groupCount_] = Group(&columns[lanes * groupCount_], end - 16 * vectors);
        });
    }
    explicit operator bool() const { return bool(groups_); }

    void operator()(const u8* row, f32* __restrict values) const
    {
        // Has to pass the same two numbers as the constructor, because the stored places and
        // starts hold only for the window size chosen there.
        withWindowFor(widest_, available_, [&](auto vectors) { foldGroups<vectors>(row, values); });
        const std::size_t done = lanes * groupCount_;
        // Takes the columns behind the last full group, or all of them if there are no groups.
        PlainFold<f32>{columns_.subspan(done)}(row, values + done);
    }

private:
    static constexpr std::size_t lanes = 4;
    struct alignas(16) Group {
        Group(const Tap<f32>* taps, s32 lastStart) : start(std::min(taps[0].first, lastStart))
        {
            constexpr u32 zerosAbove = 0xFFFFFF00; // places outside the window pick 0, which widens a byte
            for (std::size_t i = 0; i < lanes; ++i) {
                // Never negative, as start is at most the first tap of the group. Place 3 becomes
                // 0xFFFFFF03: one byte of the window, then three zeros, which make a 32-bit number
                // of it.
                first[i] = zerosAbove | u32(taps[i].first - start);
                last[i] = zerosAbove | u32(taps[i].last - start);
                firstWeight[i] = taps[i].firstWeight;
                lastWeight[i] = taps[i].lastWeight;
            }
        }
        u32 first[lanes], last[lanes]; // places in the window
        f32 firstWeight[lanes], lastWeight[lanes];
        s32 start; // of the window in the row
    };

    template <int vectors> void foldGroups(const u8* row, f32* __restrict values) const
    {
#pragma GCC unroll 4
        for (const Group& group : std::span(groups_.data(), groupCount_)) {
            const RowWindow<vectors> window(row + group.start);
            const auto pick = [&](const u32* places) {
                return vcvtq_f32_u32(vreinterpretq_u32_u8(window.at(vreinterpretq_u8_u32(vld1q_u32(places)))));
            };
            // Each value is the weighted sum of the two pixels of its column. Both lookups use the
            // window loaded once above.
            vst1q_f32(values,
                      vld1q_f32(group.firstWeight) * pick(group.first) + vld1q_f32(group.lastWeight) * pick(group.last));
            values += lanes;
        }
    }

    // Only a view, so the taps must outlive this object.
    std::span<const Tap<f32>> columns_;
    Scratch<Group> groups_;
    std::size_t groupCount_ = 0;
    std::size_t widest_ = 0, available_; // pixels that a group needs, and that all have
};
} // namespace

// Refuses odd sizes, and cuts the fraction of the means off, whereas zelScaleu8_v2V rounds them
// when it halves.
extern "C" s32 zelScaleDownBy2u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    if (width % 2 || height % 2) return ZELVI_ERROR_FAILURE;
    halveByMeans<false>(Plane{src, srcStride}, Plane{dst, dstStride}, {width / 2, height / 2});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelScaleu8_v2V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, zelInterpolationType interpolation, zelBorderType border,
                                    u8 value)
{
    const Plane from{src, srcStride};
    const Plane to{dst, dstStride};
    const Size size{srcWidth, srcHeight}, newSize{dstWidth, dstHeight};
    const bool blends = interpolation == ZELVI_INTERP_BILINEAR || interpolation == ZELVI_INTERP_AREA;
    // Comes before the other checks. Each mean uses only four pixels inside the source, so border
    // and value play no part here.
    if (blends && isHalved(size, newSize)) {
        halveByMeans<true>(from, to, newSize);
        return ZELVI_SUCCESS;
    }
    // Relies on the order of the enumeration. After this check, whatever is neither nearest nor
    // area is resized bilinearly.
    if (interpolation > ZELVI_INTERP_AREA) return ZELVI_ERROR_BAD_PARAMETER;
    // An empty image is a success with nothing written. WindowFold depends on this, since it reads
    // the first and the last column.
    if (!srcWidth || !srcHeight || !dstWidth || !dstHeight) return ZELVI_SUCCESS;
    if (interpolation == ZELVI_INTERP_NEAREST) return resizeNearest(from, size, to, newSize, copyPickedV);
    if (interpolation == ZELVI_INTERP_AREA) return resizeArea<WindowFold>(from, size, to, newSize, copyPickedV, coverAreasV);
    return resizeBilinear<WindowFold>(from, size, to, newSize, border, value);
}

extern "C" zelStatus zelScaleu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride, zelInterpolationType interpolation)
{
    return zelScaleu8_v2V(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation,
                          ZELVI_BORDER_UNDEFINED, 0);
}
