// FAST corners: pixels that are darker, or brighter, than 9 or 10 neighbours in a row on a circle of sixteen.
#pragma once
#include "vision/reference/features/corners.h"
#include "vision/reference/filters/filters.h"

// Where the circle's pixels lie, seen from its centre.
ZEL_API void make_offsets(s32* offsets, s32 stride);
// Keeps the corners that are stronger than each of their eight neighbours. All lists are in raster order. rowIndex is not used.
ZEL_API void nms_processing(const u32* corners, const u32* strengths, u32* rowIndex, u32 count, u32* keptCorners,
                            u32* keptStrengths, u32* keptCount);
// Writes 0 for each pixel of `blocks` times 16 that may be a corner, and 255 for the others.
ZEL_API void zelIsPixelACorner(const u8* pixels, u32 stride, s32 threshold, u8* flags, u32 blocks);

namespace zel {

/// The largest threshold at which the pixel is a corner. Below 0 it is none.
template <std::size_t run> s32 cornerStrength(const u8* centre, const s32* offsets)
{
    u8 ring[32];
    for (std::size_t i = 0; i < 16; ++i) ring[i] = ring[i + 16] = centre[offsets[i]];
    struct Extremes {
        u8 low[32], high[32];
    } pairs, fours, eights; // of as many neighbours
    const auto join = [](const u8* low, const u8* high, std::size_t ahead, std::size_t count, Extremes& joined) {
        for (std::size_t i = 0; i < count; ++i) joined.low[i] = smaller(low[i], low[i + ahead]);
        for (std::size_t i = 0; i < count; ++i) joined.high[i] = larger(high[i], high[i + ahead]);
    };
    join(ring, ring, 1, 24, pairs);
    join(pairs.low, pairs.high, 2, 20, fours);
    join(fours.low, fours.high, 4, 16, eights);
    u8 brightest = 0, darkest = 255;
    for (std::size_t i = 0; i < 16; ++i) {
        brightest = larger(brightest, smaller(smaller(eights.low[i], ring[i + 8]), ring[i + run - 1]));
        darkest = smaller(darkest, larger(larger(eights.high[i], ring[i + 8]), ring[i + run - 1]));
    }
    return std::max(brightest - *centre, *centre - darkest) - 1;
}

/// Marks the pixels that may be corners: nine in a row on the circle include two of its four outermost points, side by side.
inline void markPossible(const u8* above, const u8* here, const u8* below, std::size_t count, u8 threshold,
                         u8* __restrict marks)
{
    forEach(count, [=](std::size_t i) {
        const u8 centre = here[i];
        const u8 bright = smaller(larger(above[i], below[i]), larger(here[i - 3], here[i + 3]));
        const u8 dark = larger(smaller(above[i], below[i]), smaller(here[i - 3], here[i + 3]));
        const u8 brighter = u8(larger(bright, centre) - centre), darker = u8(centre - smaller(dark, centre));
        marks[i] = larger(brighter, darker) > threshold ? possibleCorner : 0;
    });
}

/// Calls found(x, y, strength) for each corner in raster order, until it returns false.
template <std::size_t run, class Found>
void findCorners(Plane<const u8> src, std::size_t width, std::size_t height, s32 threshold, std::size_t border, Found found)
{
    constexpr std::size_t strip = 1024;
    border = std::max<std::size_t>(border, 3);
    if (width <= 2 * border || height <= 2 * border || threshold > 254) return;
    s32 offsets[16];
    make_offsets(offsets, s32(src.stride));
    u8 marks[strip];
    bool more = true;
    for (std::size_t y = border; more && y < height - border; ++y)
        for (std::size_t x = border; more && x < width - border; x += strip) {
            const std::size_t count = std::min(strip, width - border - x);
            if (threshold < 0) std::memset(marks, possibleCorner, count);
            else markPossible(src.row(y - 3) + x, src.row(y) + x, src.row(y + 3) + x, count, u8(threshold), marks);
            forMarked(marks, count, [&](std::size_t i) {
                if (!more) return;
                const s32 strength = cornerStrength<run>(src.row(y) + x + i, offsets);
                if (strength >= threshold) more = found(x + i, y, strength);
            });
        }
}

} // namespace zel
