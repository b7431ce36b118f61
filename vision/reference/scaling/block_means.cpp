// Smaller images whose pixels are means of blocks.
#include "vision/reference/scaling/block_means.h"
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/reference/scaling/resize.h"
#include <array>
#include <numeric>

using namespace zel;

/// Where a block begins, when `size` pixels make so many blocks.
static std::size_t startOf(u64 block, u64 size, u64 blocks) { return (block * size + blocks - 1) / blocks; }

/// How many of `size` pixels each block has.
static void findWidths(std::size_t size, std::span<u32> widths)
{
    for (std::size_t i = 0; i < widths.size(); ++i)
        widths[i] = u32(startOf(i + 1, size, widths.size()) - startOf(i, size, widths.size()));
}

static bool fits(Size from, Size to)
{
    return to.width > 0 && to.width <= from.width && to.height > 0 && to.height <= from.height;
}

namespace {
/// Divides a sum of bytes by their number, without a division.
class Divisor {
public:
    explicit Divisor(u64 count) : count_(count), reciprocal_((u64{1} << bits) / count + 1) {}
    u8 meanOf(u64 sum) const
    {
        const u64 mean = sum * reciprocal_ >> bits; // 1 too large at most, and only for millions of bytes
        return u8(mean - (mean * count_ > sum));
    }

private:
    static constexpr int bits = 55; // the product has 9 more at most
    u64 count_, reciprocal_;
};
} // namespace

/// Small blocks that are all `across` x `down` pixels. A reciprocal of 24 bits divides their sums exactly.
template <std::size_t across> static zelStatus meansOfEqualBlocks(Plane<const u8> src, std::size_t down, Plane<u8> dst, Size to)
{
    const u32 reciprocal = u32((1 << 24) / (across * down) + 1);
    return foldSmallBlocks<across>(src, down, dst, to, [=](u16 sum) { return u8(sum * reciprocal >> 24); });
}

static zelStatus meansOfAnyBlocks(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    const Scratch<u32> sums(from.width), widths(to.width);
    const Scratch<u64> totals(from.width + 1); // of all columns before each
    if (!sums || !widths || !totals) return ZELVI_ERROR_NO_MEMORY;
    totals[0] = 0;
    findWidths(from.width, {widths.data(), to.width});
    const std::size_t narrow = from.width / to.width;
    for (std::size_t y = 0; y < to.height; ++y) {
        const std::size_t top = startOf(y, from.height, to.height), bottom = startOf(y + 1, from.height, to.height);
        addRows(src, top, bottom, from.width, sums.data());
        const Divisor divisors[] = {Divisor(narrow * (bottom - top)), Divisor((narrow + 1) * (bottom - top))};
        std::inclusive_scan(sums.data(), sums.data() + from.width, totals.data() + 1, std::plus<u64>(), u64{0});
        const u64* total = totals.data();
        u8* out = dst.row(y);
        for (const u32 width : std::span(widths.data(), to.width)) {
            *out++ = divisors[width - narrow].meanOf(total[width] - total[0]);
            total += width;
        }
    }
    return ZELVI_SUCCESS;
}

zelStatus zel::blockMeans(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    const std::size_t across = from.width / to.width, down = from.height / to.height;
    const bool areEqual = across * to.width == from.width && down * to.height == from.height;
    if (!areEqual || across * down > largestSmallBlock) return meansOfAnyBlocks(src, from, dst, to);
    if (across == 2 && down == 2)
        return zelStatus(zelScaleDownBy2u8V(src.data, u32(from.width), u32(from.height), src.stride, dst.data, dst.stride));
    switch (across) {
    case 1: return meansOfEqualBlocks<1>(src, down, dst, to);
    case 2: return meansOfEqualBlocks<2>(src, down, dst, to);
    case 3: return meansOfEqualBlocks<3>(src, down, dst, to);
    case 4: return meansOfEqualBlocks<4>(src, down, dst, to);
    case 8: return meansOfEqualBlocks<8>(src, down, dst, to);
    default: return meansOfAnyBlocks(src, from, dst, to);
    }
}

// ---- Grey ------------------------------------------------------------------------------------

/// The sums and counts of columns that a caller may lend are too small for large blocks, so they are not used.
extern "C" void ScaleDownMNu8CoreC(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u16*, u8* dst, u32 dstWidth,
                                   u32 dstHeight, u32 dstStride, const u8*)
{
    const Size from{srcWidth, srcHeight}, to{dstWidth, dstHeight};
    if (fits(from, to) && blockMeans(Plane{src, srcStride}, from, Plane{dst, dstStride}, to)) logNoMemory("zelScaleDownMNu8C");
}
ZEL_SAME(ScaleDownMNu8CoreC, ScaleDownMNu8CoreV)

extern "C" void zelScaleDownMNu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    core::word(ScaleDownMNu8Core_)(src, srcWidth, srcHeight, srcStride ? srcStride : srcWidth, nullptr, dst, dstWidth,
                                   dstHeight, dstStride ? dstStride : dstWidth, nullptr);
}

// ---- Pairs -----------------------------------------------------------------------------------

/// The mean of n pixels, mostly rounded up. Small blocks use a reciprocal of 10 bits, unless that is too large: the means of
/// plain blocks would grow.
static u32 meanRoundedUp(u64 sum, u64 n)
{
    static constexpr auto reciprocals = [] {
        std::array<u16, 17> all{};
        for (std::size_t count = 1; count < all.size(); ++count) all[count] = u16((1024 + count / 2) / count);
        return all;
    }();
    if (n >= reciprocals.size() || reciprocals[n] * n > 1024) return u32((sum + n - 1) / n);
    return u32((sum * reciprocals[n] + 1023) >> 10);
}

/// Means along the rows first, then means of these.
extern "C" void zelScaleDownMNInterleaveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                            u32 dstHeight, u32 dstStride)
{
    if (!fits({srcWidth, srcHeight}, {dstWidth, dstHeight})) return;
    const Plane from{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane to{dst, dstStride ? dstStride : 2 * dstWidth};
    const std::size_t count = 2 * std::size_t{dstWidth};
    Scratch<u32> sums(count + dstWidth);
    if (!sums) return logNoMemory(__func__);
    const std::span<u32> widths(sums.data() + count, dstWidth);
    findWidths(srcWidth, widths);

    for (std::size_t y = 0; y < dstHeight; ++y) {
        const std::size_t top = startOf(y, srcHeight, dstHeight), bottom = startOf(y + 1, srcHeight, dstHeight);
        std::fill_n(sums.data(), count, 0);
        for (std::size_t row = top; row < bottom; ++row)
            for (std::size_t x = 0, start = 0, end; x < dstWidth; ++x, start = end) {
                end = start + widths[x];
                u64 first = 0, second = 0;
                const u8* const pairs = from.row(row);
                for (std::size_t i = start; i < end; ++i) {
                    first += pairs[2 * i];
                    second += pairs[2 * i + 1];
                }
                sums[2 * x] += meanRoundedUp(first, end - start);
                sums[2 * x + 1] += meanRoundedUp(second, end - start);
            }
        u8* const out = to.row(y);
        for (std::size_t i = 0; i < count; ++i) out[i] = u8(meanRoundedUp(sums[i], bottom - top));
    }
}
