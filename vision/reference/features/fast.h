// FAST corners: pixels that are darker, or brighter, than 9 or 10 neighbours in a row on a circle of sixteen.
#pragma once
#include "vision/reference/features/corners.h"
#include <array>

// Where the circle's pixels lie, seen from its centre.
ZEL_API void make_offsets(s32* offsets, s32 stride);
// Keeps the corners that are stronger than each of their eight neighbours. All lists are in raster order. rowIndex is not used.
ZEL_API void nms_processing(const u32* corners, const u32* strengths, u32* rowIndex, u32 count, u32* keptCorners,
                            u32* keptStrengths, u32* keptCount);
// Writes 0 for each pixel of `blocks` times 16 that may be a corner, and 255 for the others.
ZEL_API void zelIsPixelACorner(const u8* pixels, u32 stride, s32 threshold, u8* flags, u32 blocks);

namespace zel {

/// Pixels side by side. What is done with one pixel can be done with sixteen.
using Sixteen [[gnu::vector_size(16)]] = u8;

template <class T> T pixelsAt(const u8* from)
{
    T pixels;
    std::memcpy(&pixels, from, sizeof pixels);
    return pixels;
}
inline bool hasAny(u8 pixel) { return pixel; }
inline bool hasAny(Sixteen pixels)
{
    const auto halves = std::bit_cast<std::array<u64, 2>>(pixels);
    return halves[0] | halves[1];
}

/// What runs of neighbours on a circle reach: none of the brightest run is below `bright`, none of the darkest above `dark`.
template <class T> struct Runs {
    T bright, dark;

    /// Runs that have the neighbours of both.
    friend Runs joined(Runs a, Runs b) { return {lower(a.bright, b.bright), higher(a.dark, b.dark)}; }
    /// The better ones of two.
    friend Runs best(Runs a, Runs b) { return {higher(a.bright, b.bright), lower(a.dark, b.dark)}; }
    /// By how much the centre differs at least from a run. It is a corner at all thresholds below that.
    T contrastTo(T centre) const { return higher(T(higher(bright, centre) - centre), T(centre - lower(dark, centre))); }

private:
    static T lower(T a, T b) { return a < b ? a : b; }
    static T higher(T a, T b) { return a < b ? b : a; }
};

/// The best runs of 9 or 10 neighbours. Two runs at a time differ in their ends only.
template <std::size_t length, class T> [[gnu::always_inline]] inline Runs<T> runsAround(const u8* centre, const s32* offsets)
{
    constexpr std::size_t pairs = 8;
    Runs<T> circle[2 * pairs], twos[pairs], fours[pairs], found;
    for (std::size_t i = 0; i < 2 * pairs; ++i) {
        const T pixels = pixelsAt<T>(centre + offsets[i]);
        circle[i] = {pixels, pixels};
    }
    const auto at = [&](std::size_t i) { return circle[i % (2 * pairs)]; };
    for (std::size_t i = 0; i < pairs; ++i) twos[i] = joined(at(2 * i + 1), at(2 * i + 2));
    for (std::size_t i = 0; i < pairs; ++i) fours[i] = joined(twos[i], twos[(i + 1) % pairs]);
    for (std::size_t i = 0; i < pairs; ++i) {
        Runs<T> inner = joined(fours[i], fours[(i + 2) % pairs]); // from 2 * i + 1 on
        if (length == 10) inner = joined(inner, at(2 * i + 9));
        const Runs<T> both = joined(inner, best(at(2 * i), at(2 * i + length)));
        found = i ? best(found, both) : both;
    }
    return found;
}

/// The largest threshold at which the pixel is a corner. Below 0 it is none.
template <std::size_t run> s32 cornerStrength(const u8* centre, const s32* offsets)
{
    const Runs<u8> runs = runsAround<run, u8>(centre, offsets);
    return std::max(runs.bright - *centre, *centre - runs.dark) - 1;
}

/// Writes the contrasts of pixels to their circles, and 0 where they are no corners.
template <std::size_t run, class T>
[[gnu::always_inline]] inline void findContrasts(const u8* pixels, const s32* offsets, u8 threshold, u8* __restrict contrasts)
{
    const T centre = pixelsAt<T>(pixels);
    const auto cornersOnly = [=](T contrast) { return contrast > threshold ? contrast : T{}; };
    const auto at = [=](std::size_t i) {
        const T p = pixelsAt<T>(pixels + offsets[i]);
        return Runs<T>{p, p};
    };
    // Nine in a row include two of the circle's four outermost points, side by side.
    T found = cornersOnly(joined(best(at(0), at(8)), best(at(4), at(12))).contrastTo(centre));
    if (hasAny(found)) found = cornersOnly(runsAround<run, T>(pixels, offsets).contrastTo(centre));
    std::memcpy(contrasts, &found, sizeof found);
}

/// The same for a row of them.
template <std::size_t run>
void findContrasts(const u8* pixels, std::size_t count, const s32* offsets, u8 threshold, u8* __restrict contrasts)
{
    constexpr std::size_t step = sizeof(Sixteen);
    if (count < step)
        for (std::size_t x = 0; x < count; ++x) findContrasts<run, u8>(pixels + x, offsets, threshold, contrasts + x);
    else
        for (std::size_t i = 0; i < count; i += step) {
            const std::size_t x = std::min(i, count - step); // the last ones overlap those before
            findContrasts<run, Sixteen>(pixels + x, offsets, threshold, contrasts + x);
        }
}

/// Calls found(x, y, strength) for each corner in raster order, until it returns false.
template <std::size_t run, class Found>
void findCorners(Plane<const u8> src, std::size_t width, std::size_t height, s32 threshold, std::size_t border, Found found)
{
    constexpr std::size_t strip = 1024, step = sizeof(Sixteen);
    border = std::max<std::size_t>(border, 3);
    if (width <= 2 * border || height <= 2 * border || threshold > 254) return;
    s32 offsets[16];
    make_offsets(offsets, s32(src.stride));
    u8 contrasts[strip + step];
    bool more = true;
    for (std::size_t y = border; more && y < height - border; ++y)
        for (std::size_t x = border, count; more && x < width - border; x += count) {
            const std::size_t rest = width - border - x;
            count = rest < strip + step ? rest : strip; // so that the last strip has whole steps, too
            const u8* const pixels = src.row(y) + x;
            const auto report = [&](std::size_t i, s32 strength) { more = more && found(x + i, y, strength); };
            if (threshold < 0) { // then pixels that are like their neighbours are corners, too
                for (std::size_t i = 0; i < count; ++i)
                    if (const s32 strength = cornerStrength<run>(pixels + i, offsets); strength >= threshold)
                        report(i, strength);
                continue;
            }
            findContrasts<run>(pixels, count, offsets, u8(threshold), contrasts);
            forMarked(contrasts, count, [&](std::size_t i) { report(i, contrasts[i] - 1); });
        }
}

} // namespace zel
