// Smaller images whose pixels are means of blocks.
#include "vision/reference/block_means.h"
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/reference/resize.h"
#include <numeric>

using namespace zel;

/// Where a block begins, when `size` pixels make so many blocks.
static std::size_t startOf(u64 block, u64 size, u64 blocks) { return (block * size + blocks - 1) / blocks; }

// Sizes may only shrink or stay, and not to nothing. So each block has at least one pixel, and no
// mean divides by 0.
static bool fits(Size from, Size to)
{
    return to.width > 0 && to.width <= from.width && to.height > 0 && to.height <= from.height;
}

// Expects sizes that pass `fits`. Adds up the rows of a block row by column, then the columns of
// each block.
zelStatus zel::blockMeans(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    Scratch<u32> sums(from.width), starts(to.width + 1);
    if (!sums || !starts) return ZELVI_ERROR_NO_MEMORY;
    // One entry more than blocks, so that each block ends where the next begins and the last at
    // the width. For 10 pixels in 4 blocks these are 0, 3, 5, 8 and 10: the blocks differ by at
    // most one pixel.
    for (std::size_t x = 0; x <= to.width; ++x) starts[x] = u32(startOf(x, from.width, to.width));
    for (std::size_t y = 0; y < to.height; ++y) {
        const std::size_t top = startOf(y, from.height, to.height), bottom = startOf(y + 1, from.height, to.height);
        addRows(src, top, bottom, from.width, sums.data());
        for (std::size_t x = 0; x < to.width; ++x) {
            const u64 sum = std::accumulate(&sums[starts[x]], &sums[starts[x + 1]], u64{0});
            // Rounded down, unlike the means of pairs below: a sum of 7 over 4 pixels gives 1.
            dst.row(y)[x] = u8(sum / ((starts[x + 1] - starts[x]) * (bottom - top)));
        }
    }
    return ZELVI_SUCCESS;
}

// ---- Grey ------------------------------------------------------------------------------------

/// The sums and counts of columns that a caller may lend are too small for large blocks, so they are not used.
extern "C" void ScaleDownMNu8CoreC(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u16*, u8* dst, u32 dstWidth,
                                   u32 dstHeight, u32 dstStride, const u8*)
{
    const Size from{srcWidth, srcHeight}, to{dstWidth, dstHeight};
    // Sizes that don't fit leave `dst` untouched without a message; only a failure of blockMeans
    // is logged.
    if (fits(from, to) && blockMeans(Plane{src, srcStride}, from, Plane{dst, dstStride}, to)) logNoMemory("zelScaleDownMNu8C");
}
ZEL_SAME(ScaleDownMNu8CoreC, ScaleDownMNu8CoreV)

extern "C" void zelScaleDownMNu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    // A stride of 0 means rows without gaps. The null pointers stand in the places of the lent
    // sums and counts.
    core::word(ScaleDownMNu8Core_)(src, srcWidth, srcHeight, srcStride ? srcStride : srcWidth, nullptr, dst, dstWidth,
                                   dstHeight, dstStride ? dstStride : dstWidth, nullptr);
}

// ---- Pairs -----------------------------------------------------------------------------------

/// The mean of n pixels, mostly rounded up. Small blocks use a reciprocal of 10 bits.
static u32 meanRoundedUp(u64 sum, u64 n)
{
    // Adding n - 1 makes the integer division round up exactly.
    if (n > 16) return u32((sum + n - 1) / n);
    // For n = 3 the factor is 341, and a sum of 10 gives (3410 + 1023) >> 10 = 4. The factor
    // itself is rounded and may be too large: for n = 6 it is 171, and six white pixels, 1530 in
    // total, would give 256. Hence the limit of 255.
    return u32(std::min<u64>((sum * ((1024 + n / 2) / n) + 1023) >> 10, 255));
}

/// Means along the rows first, then means of these.
extern "C" void zelScaleDownMNInterleaveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                            u32 dstHeight, u32 dstStride)
{
    if (!fits({srcWidth, srcHeight}, {dstWidth, dstHeight})) return;
    const Plane from{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane to{dst, dstStride ? dstStride : 2 * dstWidth};
    const std::size_t count = 2 * std::size_t{dstWidth};
    Scratch<u32> sums(count);
    if (!sums) return logNoMemory(__func__);

    for (std::size_t y = 0; y < dstHeight; ++y) {
        const std::size_t top = startOf(y, srcHeight, dstHeight), bottom = startOf(y + 1, srcHeight, dstHeight);
        // The sums belong to one row of blocks and have to start from 0 for each.
        std::fill_n(sums.data(), count, 0);
        for (std::size_t row = top; row < bottom; ++row)
            for (std::size_t x = 0, start = 0, end; x < dstWidth; ++x, start = end) {
                // The end of a block is the start of the next, so no pair is skipped or counted
                // twice.
                end = startOf(x + 1, srcWidth, dstWidth);
                u64 first = 0, second = 0;
                const u8* const pairs = from.row(row);
                for (std::size_t i = start; i < end; ++i) first += pairs[2 * i], second += pairs[2 * i + 1];
                // Each row of a block is rounded up before the rows are averaged, which is rounded
                // up again. Rows of 0, 1 and 1, 2 have the means 1 and 2 and give 2, though the
                // mean of all four is 1. Adding the columns first, as blockMeans does, would
                // change results.
                sums[2 * x] += meanRoundedUp(first, end - start), sums[2 * x + 1] += meanRoundedUp(second, end - start);
            }
        for (std::size_t i = 0; i < count; ++i) to.row(y)[i] = u8(meanRoundedUp(sums[i], bottom - top));
    }
}
