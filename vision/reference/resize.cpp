// Images of any size from images of any other.
#include "vision/reference/resize.h"
#include <cmath>
#include <numeric>

using namespace zel;

// Maps the centre of each result pixel into the source. From 4 to 8 pixels the first place is
// -0.25, which gives the tap {-1, 0, 0.25, 0.75}. Indices run from -1 to `from`, so the reader of
// these taps must provide one pixel beyond either end.
static void bilinearTaps(std::size_t from, std::span<Tap<f32>> taps)
{
    const f32 scale = f32(from) / f32(taps.size());
    f32 position = scale * 0.5f;
    for (Tap<f32>& tap : taps) {
        const f32 place = position - 0.5f, whole = std::min(std::floor(place), f32(from) - 1);
        tap = {s32(whole), s32(whole) + 1, 1 - (place - whole), place - whole};
        position += scale;
    }
}

/// A row of the result covers source rows from `first` to `last`, these two in part.
static void areaTaps(std::size_t from, std::span<Tap<f32>> taps, bool endsEarly)
{
    const f32 scale = f32(from) / f32(taps.size()), inverse = f32(taps.size()) / f32(from);
    const s32 end = s32(from) - 1;
    f32 edge = 0;
    for (Tap<f32>& tap : taps) {
        // The weight is the covered part of the first pixel, divided by the length of the whole
        // stretch. From 3 to 2, the second tap starts at 1.5 and takes half of pixel 1, with
        // weight 1/3.
        tap.first = s32(edge), tap.firstWeight = inverse * (f32(tap.first) - edge + 1);
        edge += scale;
        tap.last = s32(edge), tap.lastWeight = inverse * (edge - f32(tap.last));
        // An edge right between two rows would name a next row of which nothing is covered. From 6
        // to 4, the second tap ends at 3, so it steps back to row 2 with the full weight 2/3.
        if (endsEarly && tap.lastWeight == 0) --tap.last, tap.lastWeight = inverse;
        // The last edge lies at the end of the source, or near it after rounding, so the index is
        // pulled back inside. When enlarging, `inverse` exceeds 1, hence the limit.
        if (tap.last > end) tap.last = end, tap.lastWeight = std::min(inverse, 1.0f);
        // A stretch within a single pixel names it twice with half the weight each, so that code
        // which adds both ends still gets the pixel itself.
        if (tap.first >= tap.last) tap = {tap.last, tap.last, 0.5f, 0.5f};
    }
}

/// Whole ratios: the mean of each block of the source fills a block of the result.
static zelStatus resizeBlocks(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    // In each direction at least one of the two ratios is 1: from 2 to 6 columns, `across` is 1
    // and `copies` is 3.
    const auto ratio = [](std::size_t a, std::size_t b) { return std::max<std::size_t>(a / b, 1); };
    const std::size_t across = ratio(from.width, to.width), copies = ratio(to.width, from.width);
    const std::size_t down = ratio(from.height, to.height), rows = ratio(to.height, from.height);
    // Halving both ways is done in integers and needs no memory. The 2 makes the division by 4
    // round to nearest.
    if (across == 2 && down == 2) return meansOfFour<2>(src, dst, to), ZELVI_SUCCESS;
    const f32 inverse = 1 / f32(across * down);
    Scratch<u32> sums(from.width);
    if (!sums) return ZELVI_ERROR_NO_MEMORY;
    for (std::size_t y = 0, top = 0; y < to.height; y += rows, top += down) {
        addRows(src, top, top + down, from.width, sums.data());
        u8* out = dst.row(y);
        for (const u32* block = sums.data(); block != sums.data() + from.width; block += across, out += copies)
            std::fill_n(out, copies, u8(inverse * f32(std::accumulate(block, block + across, u64{0})) + 0.5f));
        // Enlarged rows are alike, so only the first of each block is computed.
        for (std::size_t i = 1; i < rows; ++i) std::memcpy(dst.row(y + i), dst.row(y), to.width);
    }
    return ZELVI_SUCCESS;
}

/// Each pixel is the mean of the area that it covers.
static zelStatus resizeArea(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    const auto whole = [](std::size_t a, std::size_t b) { return a % b == 0 || b % a == 0; };
    if (whole(from.width, to.width) && whole(from.height, to.height)) return resizeBlocks(src, from, dst, to);

    Scratch<Tap<f32>> taps(to.width + to.height);
    Scratch<u32> sums(from.width);
    if (!taps || !sums) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(taps.data(), to.width), rows(taps.data() + to.width, to.height);
    areaTaps(from.width, columns, false), areaTaps(from.height, rows, true);
    // When neither direction shrinks, a result pixel touches at most two columns and two rows, so
    // the blend of two by two covers its whole area. These taps stay inside the image, so rows
    // need no frame.
    if (from.width <= to.width && from.height <= to.height)
        return blend<f32>([=](s32 y) { return src.row(y); }, columns, rows, dst, [](f32 sum) { return u8(s32(sum + 0.5f)); });

    // The weights of source pixels that are covered completely in that direction, at most 1
    // because an enlarged direction has no such pixels.
    const f32 middleX = std::min(f32(to.width) / f32(from.width), 1.0f);
    const f32 middleY = std::min(f32(to.height) / f32(from.height), 1.0f);
    for (std::size_t y = 0; y < to.height; ++y) {
        const Tap<f32>& row = rows[y];
        const u8 *const above = src.row(row.first), *const below = src.row(row.last);
        // Sums only the rows strictly between the two edge rows. If there are none, the sums are
        // zero and the middle terms vanish.
        addRows(src, row.first + 1, row.last, from.width, sums.data());
        for (std::size_t x = 0; x < to.width; ++x) {
            const auto [left, right, leftWeight, rightWeight] = columns[x];
            const u32* const inner = sums.data();
            u64 top = 0, middle = 0, bottom = 0;
            for (s32 i = left + 1; i < right; ++i) top += above[i], middle += inner[i], bottom += below[i];
            // The area splits into nine parts: four corners, four sides and the middle. The order
            // of these float additions matters, since another one can round differently and change
            // a pixel.
            f32 sum = row.firstWeight * leftWeight * above[left];
            sum += middleX * (row.firstWeight * f32(top));
            sum += row.firstWeight * rightWeight * above[right];
            const f32 sides = leftWeight * f32(inner[left]) + rightWeight * f32(inner[right]);
            sum += middleX * middleY * f32(middle) + middleY * sides;
            sum += row.lastWeight * leftWeight * below[left];
            sum += middleX * (row.lastWeight * f32(bottom));
            sum += row.lastWeight * rightWeight * below[right];
            dst.row(y)[x] = u8(s32(sum + 0.5f));
        }
    }
    return ZELVI_SUCCESS;
}

static zelStatus resizeBilinear(Plane<const u8> src, Size from, Plane<u8> dst, Size to, zelBorderType border, u8 value)
{
    // Here every result pixel lies in the middle of four source pixels, so no border is needed.
    // The mean is rounded, unlike the blend below: 10, 11, 11, 11 gives 11, not 10.
    if (2 * to.width == from.width && 2 * to.height == from.height) return resizeArea(src, from, dst, to);
    Scratch<Tap<f32>> taps(to.width + to.height);
    Scratch<u8> framed(from.width + 2);
    if (!taps || !framed) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(taps.data(), to.width), rows(taps.data() + to.width, to.height);
    bilinearTaps(from.width, columns), bilinearTaps(from.height, rows);

    const bool replicates = border == ZELVI_BORDER_REPLICATE;
    const u8 beyond = border == ZELVI_BORDER_UNDEFINED ? 0 : value;
    // One buffer serves all rows, because `blend` folds a row into its own memory before it asks
    // for another. The returned pointer skips the left border pixel, which makes index -1 valid.
    const auto rowOf = [=, out = framed.data()](s32 y) {   // with a pixel more at either end
        const s32 nearest = std::clamp(y, 0, s32(from.height) - 1);
        const u8* const row = src.row(nearest);
        std::memcpy(out + 1, row, from.width);
        out[0] = replicates ? row[0] : beyond, out[from.width + 1] = replicates ? row[from.width - 1] : beyond;
        // A row above or below the image consists of border only, so this overwrites the copied
        // pixels as well.
        if (nearest != y && !replicates) std::fill_n(out, from.width + 2, beyond);
        return out + 1;
    };
    // Cuts off the fraction, where the area filter rounds: 99.75 becomes 99.
    return blend<f32>(rowOf, columns, rows, dst, [](f32 sum) { return u8(s32(sum)); });
}

static zelStatus resizeNearest(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    Scratch<u32> picks(to.width + to.height);
    if (!picks) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(picks.data(), to.width), rows(picks.data() + to.width, to.height);
    pickNearest(from.width, columns), pickNearest(from.height, rows);
    copyPicked(src, columns, rows, dst);
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelScaleu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, zelInterpolationType interpolation, zelBorderType border,
                                    u8 value)
{
    // Checked before the sizes, so a bad interpolation is reported even for empty images. The
    // return after it keeps zero sizes away from the divisions.
    if (interpolation > ZELVI_INTERP_AREA) return ZELVI_ERROR_BAD_PARAMETER;
    if (!srcWidth || !srcHeight || !dstWidth || !dstHeight) return ZELVI_SUCCESS;
    const Plane from{src, srcStride};
    const Plane to{dst, dstStride};
    const Size size{srcWidth, srcHeight}, newSize{dstWidth, dstHeight};
    if (interpolation == ZELVI_INTERP_NEAREST) return resizeNearest(from, size, to, newSize);
    if (interpolation == ZELVI_INTERP_AREA) return resizeArea(from, size, to, newSize);
    return resizeBilinear(from, size, to, newSize, border, value);
}
ZEL_NEON(zelScaleu8_v2C, zelScaleu8_v2V)

extern "C" zelStatus zelScaleu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride, zelInterpolationType interpolation)
{
    // With this border, bilinear results blend with 0 beyond the edges, so edges can darken when
    // enlarging.
    return zelScaleu8_v2C(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation,
                          ZELVI_BORDER_UNDEFINED, 0);
}
ZEL_NEON(zelScaleu8C, zelScaleu8V)
