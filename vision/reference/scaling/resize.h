// What images of other sizes are made with: blends of two rows and columns, sums of rows, picked pixels.
#pragma once
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include "vision/reference/scaling/long_sides.h"
#include <span>

namespace zel {

/// What a column or row of the result is made of: two of the source, with their weights.
template <class Number> struct Tap {
    s32 first, last;
    Number firstWeight, lastWeight;
};

/// Blends two pixels of a source row for each column of the result.
template <class Number> struct PlainFold {
    explicit operator bool() const { return true; } // other folds may lack memory
    void operator()(const u8* row, Number* __restrict values) const
    {
        for (const Tap<Number>& tap : columns) *values++ = tap.firstWeight * row[tap.first] + tap.lastWeight * row[tap.last];
    }
    std::span<const Tap<Number>> columns;
};

/// Blends two rows and two columns for each pixel. A source row is folded once for as long as it is in use.
template <class Number, class Fold = PlainFold<Number>>
zelStatus blend(auto rowOf, std::span<const Tap<Number>> columns, std::span<const Tap<Number>> rows, Plane<u8> dst, auto finish)
{
    struct Line {
        s32 row;
        Number* values;
    };
    Scratch<Number> memory(2 * columns.size());
    const Fold fold{columns};
    if (!memory || !fold) return ZELVI_ERROR_NO_MEMORY;
    Line lines[2] = {{-2, memory.data()}, {-2, memory.data() + columns.size()}};

    const auto folded = [&](s32 row, s32 other) {
        for (const Line& line : lines)
            if (line.row == row) return line.values;
        Line& line = lines[lines[0].row == other];
        line.row = row;
        fold(rowOf(row), line.values);
        return line.values;
    };
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const Tap<Number>& tap = rows[y];
        const Number *const above = folded(tap.first, tap.last), *const below = folded(tap.last, tap.first);
        u8* const out = dst.row(y);
        forEach(columns.size(),
                [=](std::size_t x) { out[x] = finish(tap.firstWeight * above[x] + tap.lastWeight * below[x]); });
    }
    return ZELVI_SUCCESS;
}

/// The two neighbours of the middle of each pixel. They may lie one pixel beyond either end of the source.
void bilinearTaps(std::size_t from, std::span<Tap<f32>> taps);

/// Such a result consists of rounded means, also where a bilinear one is asked for.
inline bool isHalved(Size from, Size to) { return 2 * to.width == from.width && 2 * to.height == from.height; }

template <class Fold>
zelStatus resizeBilinear(Plane<const u8> src, Size from, Plane<u8> dst, Size to, zelBorderType border, u8 value)
{
    Scratch<Tap<f32>> taps(to.width + to.height);
    Scratch<u8> framed(from.width + 2);
    if (!taps || !framed) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(taps.data(), to.width), rows(taps.data() + to.width, to.height);
    bilinearTaps(from.width, columns);
    bilinearTaps(from.height, rows);

    const bool replicates = border == ZELVI_BORDER_REPLICATE;
    const u8 beyond = border == ZELVI_BORDER_UNDEFINED ? 0 : value;
    const auto rowOf = [=, out = framed.data()](s32 y) { // with a pixel more at either end
        const s32 nearest = std::clamp(y, 0, s32(from.height) - 1);
        const u8* const row = src.row(nearest);
        std::memcpy(out + 1, row, from.width);
        out[0] = replicates ? row[0] : beyond;
        out[from.width + 1] = replicates ? row[from.width - 1] : beyond;
        if (nearest != y && !replicates) std::fill_n(out, from.width + 2, beyond);
        return out + 1;
    };
    return blend<f32, Fold>(rowOf, columns, rows, dst, [](f32 sum) { return u8(s32(sum)); });
}

/// Adds up some rows, column by column.
template <class Sum>
void addRows(Plane<const u8> src, std::size_t first, std::size_t end, std::size_t width, Sum* __restrict sums)
{
    std::fill_n(sums, width, 0);
    for (std::size_t y = first; y < end; ++y) forEach(width, [=, row = src.row(y)](std::size_t x) { sums[x] += row[x]; });
}

/// The sum of so many bytes fits into 16 bits.
inline constexpr std::size_t largestSmallBlock = 257;

/// Makes each pixel by finish(sum) from a small block of `across` x `down` pixels.
template <std::size_t across>
zelStatus foldSmallBlocks(Plane<const u8> src, std::size_t down, Plane<u8> dst, Size to, auto finish)
{
    const Scratch<u16> sums(across * to.width);
    if (!sums) return ZELVI_ERROR_NO_MEMORY;
    for (std::size_t y = 0; y < to.height; ++y) {
        addRows(src, y * down, (y + 1) * down, across * to.width, sums.data());
        forEach(to.width, [=, columns = sums.data(), out = dst.row(y)](std::size_t x) {
            u16 sum = 0;
            for (std::size_t i = 0; i < across; ++i) sum += columns[across * x + i];
            out[x] = finish(sum);
        });
    }
    return ZELVI_SUCCESS;
}

/// Halves an image. `rounding` is added to the sum of four pixels.
template <u32 rounding> void meansOfFour(Plane<const u8> src, Plane<u8> dst, Size to)
{
    for (std::size_t y = 0; y < to.height; ++y)
        forEach(to.width, [above = src.row(2 * y), below = src.row(2 * y + 1), out = dst.row(y)](std::size_t x) {
            out[x] = u8((above[2 * x] + above[2 * x + 1] + below[2 * x] + below[2 * x + 1] + rounding) >> 2);
        });
}

/// The source pixel for each pixel of a row or column. Positions grow by addition, so the last ones may lie behind the image.
inline void pickNearest(std::size_t size, std::span<u32> picks)
{
    if (isLongResize(size, picks.size())) {
        for (std::size_t i = 0; i < picks.size(); ++i) picks[i] = u32((2 * i + 1) * size / (2 * picks.size()));
        return;
    }
    const f32 step = f32(size) / f32(picks.size());
    f32 position = step * 0.5f;
    for (u32& pick : picks) {
        pick = u32(std::min(std::size_t(position), size - 1));
        position += step;
    }
}

/// Makes an image of the given columns and rows of another.
using CopyPicked = void(Plane<const u8> src, std::span<const u32> columns, std::span<const u32> rows, Plane<u8> dst);
extern "C" CopyPicked copyPickedC, copyPickedV;

/// Blends two rows and two columns for each pixel. Weights count 1/2048.
using BlendTaps = zelStatus(Plane<const u8> src, std::span<const Tap<s32>> columns, std::span<const Tap<s32>> rows,
                            Plane<u8> dst);
extern "C" BlendTaps blendTapsC, blendTapsV;

/// The nearest pixel for each.
inline zelStatus resizeNearest(Plane<const u8> src, Size from, Plane<u8> dst, Size to, CopyPicked* copy)
{
    Scratch<u32> picks(to.width + to.height);
    if (!picks) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(picks.data(), to.width), rows(picks.data() + to.width, to.height);
    pickNearest(from.width, columns);
    pickNearest(from.height, rows);
    copy(src, columns, rows, dst);
    return ZELVI_SUCCESS;
}

// ---- Areas -----------------------------------------------------------------------------------

/// Sums of pixels in the first column that a pixel of the result covers, in the last one, and in those between.
template <class Number> struct AreaSums {
    Number left, middle, right;
};

/// The weights of whole columns and rows.
struct WholeWeights {
    f32 column, row;
};

/// The mean of an area, from sums of its first row, of its last one, and of those between. Numbers may be vectors.
template <class Number>
Number meanOfArea(const AreaSums<Number>& above, const AreaSums<Number>& inner, const AreaSums<Number>& below,
                  Number leftWeight, Number rightWeight, const Tap<f32>& row, WholeWeights whole)
{
    Number sum = row.firstWeight * leftWeight * above.left;
    sum += whole.column * (row.firstWeight * above.middle);
    sum += row.firstWeight * rightWeight * above.right;
    const Number sides = leftWeight * inner.left + rightWeight * inner.right;
    sum += whole.column * whole.row * inner.middle + whole.row * sides;
    sum += row.lastWeight * leftWeight * below.left;
    sum += whole.column * (row.lastWeight * below.middle);
    sum += row.lastWeight * rightWeight * below.right;
    return sum;
}

/// Makes an image whose pixels cover the given columns and rows of another, the first and the last ones in part.
using CoverAreas = zelStatus(Plane<const u8> src, std::span<const Tap<f32>> columns, std::span<const Tap<f32>> rows,
                             WholeWeights whole, Plane<u8> dst);
extern "C" CoverAreas coverAreasC, coverAreasV;

/// The columns and rows that each pixel covers.
void findAreaTaps(Size from, std::span<Tap<f32>> columns, std::span<Tap<f32>> rows);

/// Whole ratios: the mean of each block of the source fills a block of the result.
zelStatus resizeBlocks(Plane<const u8> src, Size from, Plane<u8> dst, Size to, CopyPicked* copy);

/// Each pixel is the mean of the area that it covers.
template <class Fold>
zelStatus resizeArea(Plane<const u8> src, Size from, Plane<u8> dst, Size to, CopyPicked* copy, CoverAreas* cover)
{
    const auto whole = [](std::size_t a, std::size_t b) { return a % b == 0 || b % a == 0; };
    if (whole(from.width, to.width) && whole(from.height, to.height)) return resizeBlocks(src, from, dst, to, copy);

    Scratch<Tap<f32>> taps(to.width + to.height);
    if (!taps) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(taps.data(), to.width), rows(taps.data() + to.width, to.height);
    findAreaTaps(from, columns, rows);
    if (from.width <= to.width && from.height <= to.height)
        return blend<f32, Fold>([=](s32 y) { return src.row(y); }, columns, rows, dst,
                                [](f32 sum) { return u8(s32(sum + 0.5f)); });
    const auto weight = [](std::size_t size, std::size_t newSize) { return std::min(f32(newSize) / f32(size), 1.0f); };
    return cover(src, columns, rows, {weight(from.width, to.width), weight(from.height, to.height)}, dst);
}

} // namespace zel
