#include "vision/reference/filters/rank.h"
#include "vision/core/loops.h"

using namespace zel;

/// From here on, `src` is the upper left corner of the first of `count` windows side by side.
template <class Choose>
static void findExtreme(const u8* src, const Selection& selection, std::size_t count, u8* __restrict dst, Choose choose)
{
    std::copy_n(src + selection.offsets[0], count, dst);
    for (const std::size_t offset : selection) forEach(count, [=](std::size_t x) { dst[x] = choose(dst[x], src[x + offset]); });
}

/// Bit by bit: the middle one has a bit if at most half of the pixels are smaller than what is known of it, with that bit.
static void findMiddle(const u8* src, const Selection& selection, std::size_t count, u8* __restrict dst)
{
    constexpr std::size_t strip = 512;
    const u8 half = u8(selection.count / 2);
    std::fill_n(dst, count, 0);
    for (u8 bit = 128; bit; bit >>= 1)
        for (std::size_t start = 0; start < count; start += strip) {
            const std::size_t length = std::min(count - start, strip);
            u8 smaller[strip] = {};
            u8 *const counts = smaller, *const known = dst + start;
            for (const std::size_t offset : selection) {
                const u8* const pixels = src + start + offset;
                forEach(length, [=](std::size_t x) { counts[x] += pixels[x] < u8(known[x] | bit); });
            }
            forEach(length, [=](std::size_t x) { known[x] |= counts[x] <= half ? bit : u8(0); });
        }
}

extern "C" void filterByRankC(Rank rank, const RankMask& mask, Plane<const u8> src, Size size, Plane<u8> dst)
{
    const Selection selection(mask, src.stride);
    const auto smaller = [](u8 a, u8 b) { return std::min(a, b); };
    const auto larger = [](u8 a, u8 b) { return std::max(a, b); };
    for (std::size_t y = 0; y < size.height; ++y) {
        switch (rank) {
        case Rank::smallest: findExtreme(src.row(y), selection, size.width, dst.row(y), smaller); break;
        case Rank::largest: findExtreme(src.row(y), selection, size.width, dst.row(y), larger); break;
        case Rank::middle: findMiddle(src.row(y), selection, size.width, dst.row(y)); break;
        }
    }
}
ZEL_NEON(filterByRankC, filterByRankV)
