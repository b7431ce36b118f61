// The middle value of the pixels around each one.
#include "vision/reference/filters/median.h"
#include "vision/core/scratch.h"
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

namespace {

/// The pixels of a window, counted by their value and in larger and larger ranges of values, and the pixel of a given rank.
class CountedPixels {
public:
    /// The lowest pixel has rank 0.
    explicit CountedPixels(std::size_t rank) : rank_(rank), counts_(values + values / small + values / large)
    {
        if (counts_) std::fill_n(counts_.data(), values + values / small + values / large, 0);
    }
    explicit operator bool() const { return bool(counts_); }

    /// Counts pixels at equal distances, or takes them back.
    template <s32 count> void add(const s16* pixels, std::size_t length, std::size_t distance)
    {
        s32 *const singles = single(), *const smalls = smallRanges(), *const larges = largeRanges();
        s32 below = 0;
        for (std::size_t i = 0; i < length; ++i) {
            const std::size_t value = std::size_t(pixels[i * distance] + 32768);
            singles[value] += count;
            smalls[value / small] += count;
            larges[value / large] += count;
            below += value / large < range_;
        }
        below_ += count * below;
    }

    s16 find()
    {
        // Neighbours have much the same pixels, so the search begins in the same large range.
        while (below_ > rank_) below_ -= largeRanges()[--range_];
        while (below_ + largeRanges()[range_] <= rank_) below_ += largeRanges()[range_++];
        s32 below = below_;
        const auto skip = [&](const s32* counts, std::size_t first) {
            while (below + counts[first] <= rank_) below += counts[first++];
            return first;
        };
        const std::size_t range = skip(smallRanges(), range_ * (large / small));
        return s16(s32(skip(single(), range * small)) - 32768);
    }

private:
    static constexpr std::size_t values = 65536, small = 16, large = 256;

    s32* single() const { return counts_.data(); }
    s32* smallRanges() const { return single() + values; }
    s32* largeRanges() const { return smallRanges() + values / small; }

    const s32 rank_;
    const Scratch<s32> counts_;
    std::size_t range_ = 0; // the large one of the last result
    s32 below_ = 0;         // the pixels before that
};

} // namespace

/// A window slides along rows or down columns, so that few pixels leave it and enter it.
extern "C" zelStatus findMediansOfWordsC(Plane<const s16> src, Size size, u32 M, u32 N, Plane<s16> dst)
{
    CountedPixels window((std::size_t{M} * N - 1) / 2);
    if (!window) return ZELVI_ERROR_NO_MEMORY;
    const std::size_t srcPitch = src.stride / sizeof(s16), dstPitch = dst.stride / sizeof(s16);
    struct Direction {
        std::size_t srcStep, dstStep, places, length; // from pixel to pixel; those of the image, and of the window
    };
    const Direction right{1, 1, size.width, M}, down{srcPitch, dstPitch, size.height, N};
    const auto [along, across] = M < N ? std::pair(down, right) : std::pair(right, down);

    for (std::size_t line = 0; line < across.places; ++line) {
        const auto side = [&](std::size_t place) { return src.data + line * across.srcStep + place * along.srcStep; };
        const auto enter = [&](std::size_t place) { window.add<1>(side(place), across.length, across.srcStep); };
        const auto leave = [&](std::size_t place) { window.add<-1>(side(place), across.length, across.srcStep); };
        for (std::size_t i = 0; i + 1 < along.length; ++i) enter(i);
        for (std::size_t place = 0; place < along.places; ++place) {
            enter(place + along.length - 1);
            dst.data[line * across.dstStep + place * along.dstStep] = window.find();
            leave(place);
        }
        for (std::size_t i = 0; i + 1 < along.length; ++i) leave(along.places + i);
    }
    return ZELVI_SUCCESS;
}
ZEL_NEON(findMediansOfWordsC, findMediansOfWordsV)

/// The only version of this function, so it uses vectors itself. Pixels whose window isn't in the image stay as they are.
extern "C" zelStatus zelFilterMedianMxNs16C(const s16* src, u32 width, u32 height, u32 srcStride, u32 M, u32 N, s16* dst,
                                            u32 dstStride)
{
    if (!M || !N) return ZELVI_ERROR_BAD_PARAMETER;
    const Plane from{src, srcStride};
    const Plane to{dst, dstStride};
    const std::size_t left = M / 2, top = N / 2;
    if (width > 2 * left && height > 2 * top) {
        const Size inside{width - 2 * left, height - 2 * top};
        const zelStatus status = findMediansOfWordsV(from, inside, M, N, {to.row(top) + left, dstStride});
        if (status) return status;
    }
    for (const Area& side : frameOf(width, height, left, top))
        for (std::size_t y = side.top; y < side.bottom; ++y)
            std::copy(from.row(y) + side.left, from.row(y) + side.right, to.row(y) + side.left);
    return ZELVI_SUCCESS;
}
