// Means of the square around each pixel. Mostly, what lies beyond the image counts as 0.
#include "vision/reference/filters/box.h"
#include "vision/core/log.h"
#include "vision/reference/filters/column_sums.h"
#include "vision/reference/filters/filters.h"
#include <bit>
#include <iterator>

using namespace zel;

static u8 nearestMean11(u16 sum) { return u8((sum + 60) / 121); }
using ExactBox11 = Weighted<ones11, ones11, u16, nearestMean11>;

extern "C" zelStatus zelBoxFilter3x3u8_v2C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                           zelBorderType borderType, u8 borderValue)
{
    const bool replicate = borderType == ZELVI_BORDER_REPLICATE;
    filter<Box3>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, replicate ? borderType : ZELVI_BORDER_CONSTANT,
                 borderType == ZELVI_BORDER_CONSTANT ? borderValue : u8(0));
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelBoxFilter3x3u8_v2C, zelBoxFilter3x3u8_v2V)

#define DEFINE_BOX_FILTER(name, Filter)                                                                     \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)       \
    {                                                                                                       \
        filter<Filter>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, ZELVI_BORDER_CONSTANT); \
    }
DEFINE_BOX_FILTER(zelBoxFilter3x3u8C, Box3)
DEFINE_BOX_FILTER(zelBoxFilter5x5u8C, Box5)
DEFINE_BOX_FILTER(zelBoxFilter11x11u8C, Box11)
DEFINE_BOX_FILTER(zelBoxFilter11x11u8V2, ExactBox11)
ZEL_NEON(zelBoxFilter3x3u8C, zelBoxFilter3x3u8V)
ZEL_SAME(zelBoxFilter5x5u8C, zelBoxFilter5x5u8V)
ZEL_SAME(zelBoxFilter11x11u8C, zelBoxFilter11x11u8V)

// ---- Squares of any size ---------------------------------------------------------------------

namespace {

/// For ColumnSums.
struct Sum {
    static Sum of(f32 pixel) { return {pixel}; }
    friend Sum operator+(Sum a, Sum b) { return {a.value + b.value}; }

    f32 value;
};

/// The sums of all windows of `length` columns that lie wholly in the row, by their first column. They grow from single
/// columns: each step doubles the windows, and adds one more column where the next binary digit of `length` is 1. So the number
/// 11, 1011, goes by 1, 2 and 5. The result is in `columns` or in `spare`, which has room for two rows.
const Sum* sumAcross(const Sum* columns, std::size_t width, std::size_t length, Sum* spare)
{
    const Sum* sums = columns;
    std::size_t summed = 1;
    for (std::size_t digit = std::bit_floor(length) / 2; digit; digit /= 2) {
        const std::size_t twice = 2 * summed;
        Sum* const longer = sums == spare ? spare + width : spare;
        if (length & digit)
            forEach(width - twice, [=](std::size_t x) { longer[x] = sums[x] + sums[x + summed] + columns[x + twice]; });
        else forEach(width - twice + 1, [=](std::size_t x) { longer[x] = sums[x] + sums[x + summed]; });
        sums = longer;
        summed = length & digit ? twice + 1 : twice;
    }
    return sums;
}

/// The means around the first `count` pixels, whose windows begin with the first column and have `onwards` columns from their
/// own pixel on. In doubles, since these sums have up to a row of columns, one after the other.
template <class Columns, class Means>
void averageCutWindows(Columns columns, std::size_t width, std::size_t onwards, std::size_t count, f32 part, Means means)
{
    const std::size_t atOnce = std::min(onwards - 1, width), growing = std::min(count, width - atOnce);
    f64 sum = 0;
    for (std::size_t x = 0; x < atOnce; ++x) sum += columns[x].value;
    for (std::size_t x = 0; x < growing; ++x) {
        sum += columns[atOnce + x].value;
        means[x] = part * f32(sum);
    }
    std::fill(means + growing, means + count, part * f32(sum));
}

/// `columns` are the sums over the rows of the windows.
void averageRow(const Sum* columns, WindowSide side, f32 part, f32* means, Sum* spare)
{
    const std::size_t width = side.size, length = side.before + side.onwards;
    if (length <= width) {
        const Sum* const sums = sumAcross(columns, width, length, spare);
        forEach(width - length + 1, [=, whole = means + side.before](std::size_t x) { whole[x] = part * sums[x].value; });
    }
    const std::size_t cutRight = std::min(side.onwards - 1, width - side.before);
    averageCutWindows(columns, width, side.onwards, side.before, part, means);
    averageCutWindows(std::reverse_iterator(columns + width), width, side.before + 1, cutRight, part,
                      std::reverse_iterator(means + width));
}

} // namespace

/// The window goes from N / 2 pixels before its own to N - 1 - N / 2 behind it.
extern "C" void zelBoxFilterNxNf32C(const f32* src, u32 width, u32 height, u32 srcStride, u32 N, f32* dst, u32 dstStride)
{
    if (!width || !height) return;
    N = std::max(N, 1u);
    const WindowSide columns(N, width), rows(N, height);
    const Size size{width, height};
    Plane from{src, srcStride};
    const Plane to{dst, dstStride};
    // A result may take the place of its own pixel. Others may still have to be read, so then the filter works on a copy.
    const bool inPlace = src == dst && srcStride == dstStride, copies = !inPlace && mayOverlap(from, size, to, size);

    ColumnSums<Sum> down(rows, width);
    const Scratch<Sum> lines(3 * size.width);
    const Scratch<f32> copy(copies ? size.width * size.height : 0);
    if (!down || !lines || !copy) {
        ZEL_LOG(ERROR, "%s - scratch buffer allocation failed", __func__);
        return;
    }
    if (copies) {
        for (std::size_t y = 0; y < height; ++y) std::copy_n(from.row(y), width, &copy[y * width]);
        from = {copy.data(), u32(sizeof(f32) * width)};
    }

    const f32 part = 1 / f32(u64{N} * N);
    Sum *const columnSums = lines.data(), *const spare = columnSums + width;
    down.forEachRow(from, columnSums, [&](std::size_t y) { averageRow(columnSums, columns, part, to.row(y), spare); });
}
ZEL_SAME(zelBoxFilterNxNf32C, zelBoxFilterNxNf32V)
