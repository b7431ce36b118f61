// The middle value of the pixels around each one.
#include "vision/reference/filters/median.h"
#include "vision/reference/filters/filters.h"
#include <functional>

using namespace zel;

extern "C" zelStatus zelFilterMedian3x3u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              zelBorderType borderType, u8 borderValue)
{
    filter<Median3>(Plane{src, srcStride}, width, height, Plane{dst, dstStride},
                    borderType > ZELVI_BORDER_REPLICATE ? ZELVI_BORDER_UNDEFINED : borderType, borderValue);
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelFilterMedian3x3u8_v3C, zelFilterMedian3x3u8_v3V)

extern "C" void zelFilterMedian3x3u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelFilterMedian3x3u8_v3C(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_UNDEFINED, 0);
}
ZEL_NEON(zelFilterMedian3x3u8C, zelFilterMedian3x3u8V)

void sortColumeWiseInWindow3x3(u8* window, s32 firstColumn, s32 lastColumn)
{
    for (s32 x = firstColumn; x <= lastColumn; ++x) {
        u8 column[] = {window[x], window[x + 3], window[x + 6]};
        std::sort(column, column + 3, std::greater());
        for (s32 y = 0; y < 3; ++y) window[x + 3 * y] = column[y];
    }
}
ZEL_SAME(sortColumeWiseInWindow3x3, sortColumeWiseInWindow3x3V)

u32 findMedianInSortedWindow3x3(const u8* window)
{
    return middle(smaller(smaller(window[0], window[1]), window[2]), middle(window[3], window[4], window[5]),
                  larger(larger(window[6], window[7]), window[8]));
}
ZEL_SAME(findMedianInSortedWindow3x3, findMedianInSortedWindow3x3V)

// ---- Windows of any size ---------------------------------------------------------------------

/// For a row of windows, bit by bit: a median is at least some number if no more than half of the window's pixels are below
/// that.
template <class Count> static void medians(Plane<const s16> windows, std::size_t count, u32 M, u32 N, s16* out)
{
    constexpr std::size_t strip = 128;
    for (std::size_t x = 0; x < count; x += strip) {
        const std::size_t n = std::min(strip, count - x);
        s16 found[strip], tried[strip];
        std::fill_n(found, n, -32768);
        for (u32 bit = 32768; bit; bit /= 2) {
            Count below[strip] = {};
            forEach(n, [&](std::size_t i) { tried[i] = s16(found[i] + bit); });
            for (std::size_t v = 0; v < N; ++v)
                for (std::size_t u = 0; u < M; ++u)
                    forEach(n, [&, row = windows.row(v) + x + u](std::size_t i) { below[i] += row[i] < tried[i]; });
            const Count half = Count((std::size_t{M} * N - 1) / 2);
            forEach(n, [&](std::size_t i) { found[i] = below[i] <= half ? tried[i] : found[i]; });
        }
        std::copy_n(found, n, out + x);
    }
}

extern "C" void findMediansOfWordsC(Plane<const s16> src, Size size, u32 M, u32 N, Plane<s16> dst)
{
    const auto findInRow = u64{M} * N < 65536 ? medians<u16> : medians<u32>;
    for (std::size_t y = 0; y < size.height; ++y) findInRow({src.row(y), src.stride}, size.width, M, N, dst.row(y));
}
ZEL_NEON(findMediansOfWordsC, findMediansOfWordsV)

/// The only version of this function, so it uses vectors itself. Pixels whose window isn't in the image stay as they are.
extern "C" zelStatus zelFilterMedianMxNs16C(const s16* src, u32 width, u32 height, u32 srcStride, u32 M, u32 N, s16* dst,
                                            u32 dstStride)
{
    if (!M || !N) return ZELVI_ERROR_BAD_PARAMETER;
    const Plane from{src, srcStride};
    const Plane to{dst, dstStride};
    for (std::size_t y = 0; y < height; ++y) std::copy_n(from.row(y), width, to.row(y));
    const std::size_t left = M / 2, top = N / 2;
    if (width <= 2 * left || height <= 2 * top) return ZELVI_SUCCESS;
    findMediansOfWordsV(from, {width - 2 * left, height - 2 * top}, M, N, {to.row(top) + left, dstStride});
    return ZELVI_SUCCESS;
}
