// The smallest, the largest or the middle one of the pixels that a mask selects.
#include "vision/reference/filters/rank.h"
#include "vision/simdu/sorting_network.h"

using namespace zel;

// Gives each pixel the smallest, largest or middle value of those that the mask selects around it.
// filterByRankV leaves narrow images to the plain routine and otherwise picks a path by rank, and
// each path goes through the image in strips. Extremes come from running minima or maxima over the
// selected offsets, in two passes for a full box. The middle comes from RankedPixels, which gets
// one source pointer for each selected offset.
static constexpr std::size_t lanes = 16;
static constexpr std::size_t strip = 2048; // windows that are worked on together

// ---- Extremes --------------------------------------------------------------------------------

template <Rank rank> static void findExtreme(const u8* src, const Selection& selection, std::size_t count, u8* dst)
{
    inGroupsOf16<8>(count, [&](std::size_t x, auto groups) {
        uint8x16_t found[groups];
        // The first offset seeds the result and the loop starts at the second, so a selection
        // needs at least one offset.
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
    // Splitting pays only with several rows and columns: a full 5 by 5 box then takes 5 + 5 loads
    // for a vector instead of 25.
    const bool isBox = all.count == mask.columns * mask.rows && mask.columns > 1 && mask.rows > 1;
    const auto atOnce = [&](const u8* from, std::size_t count, u8* to) { findExtreme<rank>(from, all, count, to); };
    if (!isBox) return inStrips<lanes, strip>(src, size, dst, atOnce);

    // In a full box all entries are alike, so the leading ones serve as a mask for one column or
    // one row. The row needs no stride.
    const Selection down({mask.entries, 1, mask.rows}, src.stride), across({mask.entries, mask.columns, 1}, 0);
    // A strip needs one column result more for each further column of the mask: 2048 windows of 5
    // columns read 2052.
    u8 columns[strip + RankMask::mostEntries];
    inStrips<lanes, strip>(src, size, dst, [&](const u8* from, std::size_t count, u8* to) {
        findExtreme<rank>(from, down, count + mask.columns - 1, columns);
        findExtreme<rank>(columns, across, count, to);
    });
}

// ---- The middle ------------------------------------------------------------------------------

static void filterMiddles(const RankMask& mask, Plane<const u8> src, Size size, Plane<u8> dst)
{
    static_assert(RankedPixels<u8>::mostPixels == RankMask::mostEntries);
    const Selection selection(mask, src.stride);
    // The rank asked for is 4 for 8 as well as for 9 pixels.
    RankedPixels<u8> middles(selection.count, selection.count / 2);
    inStrips<middles.lanes, middles.strip>(src, size, dst, [&](const u8* from, std::size_t count, u8* to) {
        // The pointers belong to the current strip, so they have to be set anew before each find.
        for (std::size_t i = 0; i < selection.count; ++i) middles.pixels[i] = from + selection.offsets[i];
        middles.find(count, to);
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
