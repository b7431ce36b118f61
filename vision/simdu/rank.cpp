// The smallest, the largest or the middle one of the pixels that a mask selects.
#include "vision/reference/filters/rank.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>
#include <array>
#include <bit>

using namespace zel;

static constexpr std::size_t lanes = 16;
static constexpr std::size_t strip = 2048; // windows that are worked on together

/// Calls work(src, count, dst) for parts of all rows, of `lanes` to `strip` pixels.
template <class Work> static void inStrips(Plane<const u8> src, Size size, Plane<u8> dst, Work work)
{
    for (std::size_t y = 0; y < size.height; ++y)
        for (std::size_t x = 0; x < size.width; x += strip) {
            const std::size_t left = std::min(x, size.width - lanes);
            work(src.row(y) + left, std::min(strip, size.width - left), dst.row(y) + left);
        }
}

// ---- Extremes --------------------------------------------------------------------------------

template <Rank rank> static void findExtreme(const u8* src, const Selection& selection, std::size_t count, u8* dst)
{
    inGroupsOf16<8>(count, [&](std::size_t x, auto groups) {
        uint8x16_t found[groups];
        const u8* const first = src + x + selection.offsets[0];
        for (std::size_t i = 0; i < groups; ++i) found[i] = vld1q_u8(first + lanes * i);
        for (const std::size_t* offset = selection.begin() + 1; offset != selection.end(); ++offset)
            for (std::size_t i = 0; i < groups; ++i) {
                const uint8x16_t pixels = vld1q_u8(src + x + *offset + lanes * i);
                found[i] = rank == Rank::smallest ? vminq_u8(found[i], pixels) : vmaxq_u8(found[i], pixels);
            }
        for (std::size_t i = 0; i < groups; ++i) vst1q_u8(dst + x + lanes * i, found[i]);
    });
}

/// The extreme of a box is the extreme of those of its columns.
template <Rank rank> static void filterExtremes(const RankMask& mask, Plane<const u8> src, Size size, Plane<u8> dst)
{
    const Selection all(mask, src.stride);
    const bool isBox = all.count == mask.columns * mask.rows && mask.columns > 1 && mask.rows > 1;
    const auto atOnce = [&](const u8* from, std::size_t count, u8* to) { findExtreme<rank>(from, all, count, to); };
    if (!isBox) return inStrips(src, size, dst, atOnce);

    const Selection down({mask.entries, 1, mask.rows}, src.stride), across({mask.entries, mask.columns, 1}, 0);
    u8 columns[strip + RankMask::mostEntries];
    inStrips(src, size, dst, [&](const u8* from, std::size_t count, u8* to) {
        findExtreme<rank>(from, down, count + mask.columns - 1, columns);
        findExtreme<rank>(columns, across, count, to);
    });
}

// ---- The middle ------------------------------------------------------------------------------

// A sorting network, Batcher's odd-even merge sort, for vectors in registers. It is that of the next power of two, without the
// steps for the places that don't exist. The compiler drops what the middle place doesn't depend on.

/// Puts the pairs (i, i + distance) in order, for every 2 * distance places from `first` on and before `end`.
template <std::size_t first, std::size_t end, std::size_t distance, std::size_t size>
[[gnu::always_inline]] static inline void orderPairs(uint8x16_t (&v)[size])
{
    if constexpr (first + distance < std::min(end, size)) {
        const uint8x16_t a = v[first], b = v[first + distance];
        v[first] = vminq_u8(a, b);
        v[first + distance] = vmaxq_u8(a, b);
        orderPairs<first + 2 * distance, end, distance>(v);
    }
}

/// Merges the two sorted halves of the places first, first + step, ... before first + length.
template <std::size_t first, std::size_t length, std::size_t step, std::size_t size>
[[gnu::always_inline]] static inline void mergeHalves(uint8x16_t (&v)[size])
{
    if constexpr (2 * step < length) {
        mergeHalves<first, length, 2 * step>(v);
        mergeHalves<first + step, length, 2 * step>(v);
        orderPairs<first + step, first + length, step>(v);
    } else {
        orderPairs<first, first + length, step>(v);
    }
}

/// Loads and sorts the places from `first` on. Loading late leaves more registers.
template <std::size_t first, std::size_t length, std::size_t size>
[[gnu::always_inline]] static inline void loadSorted(const u8* const* rows, std::size_t x, uint8x16_t (&v)[size])
{
    if constexpr (length == 1) {
        v[first] = vld1q_u8(rows[first] + x);
    } else {
        constexpr std::size_t half = length / 2;
        loadSorted<first, half>(rows, x, v);
        if constexpr (first + half < size) {
            loadSorted<first + half, half>(rows, x, v);
            mergeHalves<first, length, 1>(v);
        }
    }
}

/// dst[x] is the middle one of rows[0][x] to rows[size - 1][x].
template <std::size_t size> static void findMiddle(const u8* const* rows, std::size_t count, u8* __restrict dst)
{
    inSteps<lanes>(count, [=](std::size_t x) __attribute__((always_inline)) {
        uint8x16_t v[size];
        loadSorted<0, std::bit_ceil(size)>(rows, x, v);
        vst1q_u8(dst + x, v[size / 2]);
    });
}

namespace {
struct Network {
    std::size_t size;
    void (*findMiddle)(const u8* const* rows, std::size_t count, u8* dst);
};
} // namespace

template <std::size_t... size>
static constexpr std::array<Network, sizeof...(size)> networksFor = {{{size, findMiddle<size>}...}};
static constexpr auto networks = networksFor<3, 5, 9, 15, 21, 25, 35, 49, 63, RankMask::mostEntries>;

/// A mask takes the next larger network. Its spare places get black and white pixels, so many of each that the middle stays.
static void filterMiddles(const RankMask& mask, Plane<const u8> src, Size size, Plane<u8> dst)
{
    const Selection selection(mask, src.stride);
    const Network& network = *std::ranges::find_if(networks, [&](const Network& n) { return n.size >= selection.count; });
    u8 black[strip], white[strip];
    std::fill_n(black, std::min(strip, size.width), 0);
    std::fill_n(white, std::min(strip, size.width), 255);
    const u8* rows[RankMask::mostEntries];
    std::fill_n(rows, network.size, white);
    std::fill_n(rows + selection.count, network.size / 2 - selection.count / 2, black);

    inStrips(src, size, dst, [&](const u8* from, std::size_t count, u8* to) {
        for (std::size_t i = 0; i < selection.count; ++i) rows[i] = from + selection.offsets[i];
        network.findMiddle(rows, count, to);
    });
}

extern "C" void filterByRankV(Rank rank, const RankMask& mask, Plane<const u8> src, Size size, Plane<u8> dst)
{
    if (size.width < lanes) return filterByRankC(rank, mask, src, size, dst);
    switch (rank) {
    case Rank::smallest: return filterExtremes<Rank::smallest>(mask, src, size, dst);
    case Rank::largest: return filterExtremes<Rank::largest>(mask, src, size, dst);
    case Rank::middle: return filterMiddles(mask, src, size, dst);
    }
}
