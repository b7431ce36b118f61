// Averages, variances and histograms, and what is made from them.
#include "vision/core/log.h"
#include "vision/core/pixels.h"

using namespace zel;

// Adds up in 64 bits, so that only the conversions to f32 and the division round. Without pixels
// the result is 0 / 0, a NaN.
extern "C" void zelAverages32C(const s32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* avgValue)
{
    s64 sum = 0;
    for (u32 y = 0; y < srcHeight; ++y) {
        const s32* const row = Plane<const s32>{src, srcStride}.row(y);
        for (std::size_t x = 0; x < srcWidth; ++x) sum += row[x];
    }
    *avgValue = f32(sum) / f32(u64{srcWidth} * srcHeight);
}
ZEL_SAME(zelAverages32C, zelAverages32V)

namespace {
// Totals in 64 bits, as the squares of 66,052 white pixels no longer fit into 32.
struct Sums {
    u64 values, squares;
};
} // namespace

/// Inlined, because callers who ignore the squares don't have them computed.
[[gnu::always_inline]] static inline Sums sumsOf(Plane<const u8> src, u32 width, u32 height)
{
    // At worst 65536 * 255 * 255 = 4,261,478,400, just below 2^32 = 4,294,967,296. A longer strip
    // could wrap `squares` without notice.
    constexpr std::size_t strip = 65536; // the sums of so many pixels fit into 32 bits
    Sums sums{};
    for (u32 y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; x += strip) {
            const u8* const pixels = src.row(y) + x;
            u32 values = 0, squares = 0;
            // The last strip of a row may be shorter: a width of 70000 makes strips of 65536 and
            // 4464 pixels.
            for (std::size_t i = 0; i < std::min(strip, width - x); ++i) {
                values += pixels[i];
                squares += pixels[i] * pixels[i];
            }
            // The narrow sums move to the wide ones after each strip, before they can overflow.
            sums.values += values;
            sums.squares += squares;
        }
    return sums;
}

// Takes only the values from sumsOf. An image without pixels gives NaN.
extern "C" void zelAverageu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* avgValue)
{
    *avgValue = f32(sumsOf({src, srcStride}, srcWidth, srcHeight).values) / f32(u64{srcWidth} * srcHeight);
}
ZEL_SAME(zelAverageu8C, zelAverageu8V)

// ---- A rectangle of an image whose rows have no gaps -----------------------------------------

static Plane<const u8> partOf(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin)
{
    // The row is widened before the multiplication, so large images don't overflow 32 bits. With a
    // width of 640, the place (10, 2) is 2 * 640 + 10 = 1290 bytes from the start. The caller has
    // to keep the rectangle inside the image.
    return {src + std::size_t(u32(yBegin)) * srcWidth + xBegin, srcWidth};
}

extern "C" zelStatus zelImageIntensityStats_v2C(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin, u32 recWidth,
                                                u32 recHeight, f32* mean, f32* variance, zelVarianceEstimator varianceEstimator)
{
    // Checked before anything is written: on this error `mean` and `variance` keep what they held.
    if (varianceEstimator > ZELVI_VARIANCE_BIASED) {
        ZEL_LOG(ERROR, "zelImageIntensityStats_v2 error invalid varianceEstimator %d", int(varianceEstimator));
        return ZELVI_ERROR_BAD_PARAMETER;
    }
    const auto [sum, squares] = sumsOf(partOf(src, srcWidth, xBegin, yBegin), recWidth, recHeight);
    const u64 count = u64{recWidth} * recHeight;
    // The squared deviations add up to the sum of squares minus mean times sum. Pixels 1, 2 and 3
    // have the sum 6 and the squares 14, so 14 - 2 * 6 = 2. That makes a variance of 2 / 2 = 1 if
    // unbiased and of 2 / 3 if biased.
    const f32 average = f32(sum) / f32(count), deviations = f32(squares) - average * f32(sum);
    // Exact in integers: n pixels of value v have the sum n * v and the squares v * sum, and
    // pixels that differ have larger squares. A single pixel is flat as well, which spares the
    // unbiased variance a division by 0. Testing `count` first avoids an integer division by 0;
    // mean and variance of an empty rectangle are then NaN.
    const bool flat = count && squares == sum / count * sum; // rounding would give these a variance, too
    *mean = average;
    *variance = flat || deviations < 0 ? 0 : deviations / f32(count - (varianceEstimator == ZELVI_VARIANCE_UNBIASED));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelImageIntensityStats_v2C, zelImageIntensityStats_v2V)

extern "C" void zelImageIntensityStatsC(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin, u32 recWidth, u32 recHeight,
                                        f32* mean, f32* variance)
{
    zelImageIntensityStats_v2C(src, srcWidth, xBegin, yBegin, recWidth, recHeight, mean, variance, ZELVI_VARIANCE_UNBIASED);
}
ZEL_SAME(zelImageIntensityStatsC, zelImageIntensityStatsV)

// ---- Histograms ------------------------------------------------------------------------------

/// How often each value occurs.
template <class Count> static void count(Plane<const u8> src, u32 width, u32 height, Count* histogram)
{
    // Clears all 256 entries first, so the caller's array needs room for them but no preparation,
    // and nothing adds up across calls.
    std::fill_n(histogram, 256, 0);
    for (u32 y = 0; y < height; ++y) {
        const u8* const row = src.row(y);
#pragma GCC unroll 8
        for (std::size_t x = 0; x < width; ++x) ++histogram[row[x]];
    }
}

extern "C" void zelImageIntensityHistogramC(const u8* src, u32 srcWidth, s32 xBegin, s32 yBegin, u32 recWidth, u32 recHeight,
                                            s32* histogram)
{
    count(partOf(src, srcWidth, xBegin, yBegin), recWidth, recHeight, histogram);
}

extern "C" void zelImageHistogramEqualizeu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    // Leaves `dst` as it is, and keeps the scale below from dividing by 0.
    if (!srcWidth || !srcHeight) return;
    u32 counts[256];
    count({src, srcStride}, srcWidth, srcHeight, counts);
    const f32 scale = 255 / f32(u64{srcWidth} * srcHeight);
    u8 table[256];
    u64 sum = 0;
    for (int i = 0; i < 256; ++i) {
        sum += counts[i];
        // Each value maps to the share of pixels that are not brighter, stretched to 255. For the
        // pixels 10, 10, 20 and 30 the scale is 63.75, so 10 becomes 128, 20 becomes 191 and 30
        // becomes 255. As `sum` never falls, the order of grey levels is kept.
        table[i] = u8(f64(scale * f32(sum)) + 0.5);
    }
    zelTableLookupu8V(src, srcWidth, srcHeight, srcStride, table, dst, dstStride);
}
ZEL_SAME(zelImageHistogramEqualizeu8C, zelImageHistogramEqualizeu8V)

/// One histogram for each cell of a grid. By default the values of each add up to 1.
extern "C" zelStatus zelImageSpatialHistogramu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numPattern,
                                                    u32 gridX, u32 gridY, f32* histogram, f32 normalizeFactor)
{
    // Without cells there is nothing to write, and the divisions below need both numbers.
    if (!gridX || !gridY) return ZELVI_SUCCESS;
    // Rounded down: columns and rows left over at the right and at the bottom belong to no cell.
    // With 10 columns and a grid of 4, cells are 2 wide and columns 8 and 9 are not counted.
    const u32 width = srcWidth / gridX, height = srcHeight / gridY;
    const f32 scale = 1 / (normalizeFactor != 0 ? normalizeFactor : f32(width * height));
    for (std::size_t y = 0; y < gridY; ++y)
        for (std::size_t x = 0; x < gridX; ++x) {
            u32 counts[256];
            count({src + y * height * srcStride + x * width, srcStride}, width, height, counts);
            // Bytes have just 256 values. With a `numPattern` of 300 each cell gets 256 counts and
            // 44 zeros; with a smaller one than 256 the upper values are dropped, and the cell may
            // then add up to less than 1.
            const u32 counted = std::min(numPattern, 256u);
            // `histogram` moves on to the end of what was written, so the cells follow each other
            // row by row, `numPattern` values each.
            histogram = std::transform(counts, counts + counted, histogram, [=](u32 n) { return f32(n) * scale; });
            histogram = std::fill_n(histogram, numPattern - counted, 0.0f);
        }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelImageSpatialHistogramu8_v2C, zelImageSpatialHistogramu8_v2V)

extern "C" void zelImageSpatialHistogramu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numPattern,
                                            u32 gridX, u32 gridY, f32* histogram)
{
    // A factor of 0 selects the number of pixels in a cell as the divisor.
    zelImageSpatialHistogramu8_v2C(src, srcWidth, srcHeight, srcStride, numPattern, gridX, gridY, histogram, 0);
}
ZEL_SAME(zelImageSpatialHistogramu8C, zelImageSpatialHistogramu8V)
