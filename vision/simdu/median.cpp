// The middle value of the 3 x 3 pixels around each one.
#include "vision/reference/filters.h"
#include <arm_neon.h>

using namespace zel;

/// The pixels of 16 columns of three, sorted within each column.
struct SortedColumns { uint8x16_t low, middle, high; };

static SortedColumns sortColumns(const u8* above, const u8* here, const u8* below)
{
    const uint8x16_t a = vld1q_u8(above), b = vld1q_u8(here), c = vld1q_u8(below);
    const uint8x16_t low = vminq_u8(a, b), high = vmaxq_u8(a, b), other = vminq_u8(high, c);
    return {vminq_u8(low, other), vmaxq_u8(low, other), vmaxq_u8(high, c)};
}

/// The 16 columns that begin n columns after those of `a`, which `b` continues.
template <int n> static SortedColumns from(const SortedColumns& a, const SortedColumns& b)
{
    return {vextq_u8(a.low, b.low, n), vextq_u8(a.middle, b.middle, n), vextq_u8(a.high, b.high, n)};
}

static uint8x16_t middle(uint8x16_t a, uint8x16_t b, uint8x16_t c)
{
    return vmaxq_u8(vminq_u8(a, b), vminq_u8(vmaxq_u8(a, b), c));
}

static uint8x16_t median(const SortedColumns& a, const SortedColumns& b, const SortedColumns& c)
{
    return middle(vmaxq_u8(vmaxq_u8(a.low, b.low), c.low), middle(a.middle, b.middle, c.middle),
                  vminq_u8(vminq_u8(a.high, b.high), c.high));
}

static void medianOf9(Plane<const u8> src, std::size_t width, std::size_t height, Plane<u8> dst, zelBorderType border, u8 value)
{
    if (width < 18 || height < 3) return filter<Median3>(src, width, height, dst, border, value);
    const uint8x16_t values = vdupq_n_u8(value);
    const SortedColumns beyond{values, values, values};
    for (std::size_t y = 1; y + 1 < height; ++y) {
        const auto columns = [above = src.row(y - 1), here = src.row(y), below = src.row(y + 1)](std::size_t x) {
            return sortColumns(above + x, here + x, below + x);
        };
        u8* const out = dst.row(y);
        const auto write = [out](std::size_t x, const SortedColumns& a, const SortedColumns& b) {   // 16 pixels from x + 1 on
            vst1q_u8(out + x + 1, median(a, from<1>(a, b), from<2>(a, b)));
        };
        const auto writeAlone = [&](std::size_t x) {
            vst1q_u8(out + x + 1, median(columns(x), columns(x + 1), columns(x + 2)));
        };
        std::size_t x = 0;
        SortedColumns a = columns(0);
#pragma GCC unroll 8
        for (; x + 48 <= width; x += 32) {
            const SortedColumns b = columns(x + 16), c = columns(x + 32);
            write(x, a, b), write(x + 16, b, c);
            a = c;
        }
        if (x + 32 <= width) write(x, a, columns(x + 16)), x += 16;
        if (x + 18 < width) writeAlone(x);
        writeAlone(width - 18);

        if (border == ZELVI_BORDER_UNDEFINED) continue;
        const SortedColumns first = columns(0), last = columns(width - 16);
        const bool constant = border == ZELVI_BORDER_CONSTANT;
        vst1q_lane_u8(out, median(constant ? beyond : first, first, columns(1)), 0);
        vst1q_lane_u8(out + width - 1, median(columns(width - 17), last, constant ? beyond : last), 15);
    }
    if (border == ZELVI_BORDER_UNDEFINED) return;
    for (std::size_t y : {std::size_t{0}, height - 1})
        filterArea<Median3>({0, y, width, y + 1}, src, width, height, dst, border, value);
}

extern "C" zelStatus zelFilterMedian3x3u8_v3V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              zelBorderType borderType, u8 borderValue)
{
    medianOf9({src, srcStride}, width, height, {dst, dstStride},
              borderType > ZELVI_BORDER_REPLICATE ? ZELVI_BORDER_UNDEFINED : borderType, borderValue);
    return ZELVI_SUCCESS;
}

extern "C" void zelFilterMedian3x3u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelFilterMedian3x3u8_v3V(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_UNDEFINED, 0);
}
