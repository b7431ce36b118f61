/*
 * Keeps pixels that are the largest in their square window and replaces the others with the lowest
 * value of their type. `suppress` walks the rows in parts of up to 1024 pixels, `compete` clears
 * flags in `kept` for one window offset at a time, and a last pass writes dst from the flags.
 * Later rows still compare against the original pixels of earlier ones, so dst must not overlap
 * src.
 */
#include "kernels/neon/suppression.h"
#include "vision/core/loops.h"

using namespace zel;

/// `kept` falls to 0 where the other pixel is larger, or equal and later. Masked pixels do not count.
template <class T>
static void compete(const T* pixels, const T* others, const u8* masked, bool later, std::size_t count, u8* __restrict kept)
{
    // Among equal pixels the last in row order wins: of two neighbouring 7s the left one falls and
    // the right one stays.
    const u8 tie = later ? 0 : 1;
    forEach(count, [=](std::size_t x) {
        kept[x] &= u8(masked[x] != 0) | u8(pixels[x] > others[x]) | u8(u8(pixels[x] == others[x]) & tie);
    });
}

/// Compares a whole part of a row with one place of its window at a time.
template <class T>
static u32 suppress(const T* src, std::size_t width, std::size_t height, std::size_t srcStride, const u8* mask,
                    std::size_t maskStride, T* dst, std::size_t dstStride, s32 window, T suppressed)
{
    static constexpr std::size_t block = 1024;
    // Stands in for an absent mask at whatever position is asked for, so it needs at least as many
    // zeros as a part has pixels.
    static constexpr u8 unmasked[block] = {};
    // An even size acts like the next odd one: 4 and 5 both give 2. Sizes below 2 give 0, and then
    // no pixel has a rival.
    const std::size_t radius = std::size_t(std::max(window, 0)) / 2;
    const auto maskAt = [=](std::size_t x, std::size_t y) { return mask ? mask + y * maskStride + x : unmasked; };
    // Adding the radius to y, instead of subtracting it from height, avoids unsigned wrap-around
    // when the image is smaller than the window. The outermost `radius` rows and columns of dst
    // are not written.
    for (std::size_t y = radius; y + radius < height; ++y)
        for (std::size_t x = radius; x + radius < width; x += block) {
            // With width 2000 and radius 1 the parts start at 1 and 1025 and hold 1024 and 974
            // pixels.
            const std::size_t count = std::min(block, width - radius - x);
            const T* const pixels = src + y * srcStride + x;
            u8 kept[block];
            std::fill_n(kept, count, 1);
            for (std::size_t v = y - radius; v <= y + radius; ++v)
                for (std::size_t u = x - radius; u <= x + radius; ++u)
                    if (u != x || v != y)
                        compete(pixels, src + v * srcStride + u, maskAt(u, v), v > y || (v == y && u > x), count, kept);
            forEach(count, [=, &kept, out = dst + y * dstStride + x, masked = maskAt(x, y)](std::size_t i) {
                const T pixel = pixels[i];
                // A masked pixel is copied even if it lost, since the mask only takes it out of
                // the contest.
                out[i] = (kept[i] | masked[i]) != 0 ? pixel : suppressed;
            });
        }
    return ZELVI_SUCCESS;
}

u32 zelNonMaxSuppressionu8V(const u8* src, u32 width, u32 height, u32 srcStride, const u8* mask, u32 maskStride, u8* dst,
                            u32 dstStride, s32 windowSize)
{
    return suppress<u8>(src, width, height, srcStride, mask, maskStride, dst, dstStride, windowSize, 0);
}

u32 zelNonMaxSuppressions16V(const s16* src, u32 width, u32 height, u32 srcStride, const u8* mask, u32 maskStride, s16* dst,
                             u32 dstStride, s32 windowSize)
{
    return suppress<s16>(src, width, height, srcStride, mask, maskStride, dst, dstStride, windowSize, -32768);
}
