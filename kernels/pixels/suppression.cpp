// Small windows are compared for whole rows at a time. With large ones, most pixels have already lost inside a block that is a
// quarter of a window, and only its winner is looked at: the cost of a pixel doesn't grow with the window.
#include "kernels/pixels/suppression.h"
#include "vision/core/point.h"
#include "vision/core/window.h"
#include <cstring>

using namespace zel;

namespace {

/// What suppressed pixels become. Masked ones count as such for their neighbours: whatever they suppress has this value anyway.
template <class T> constexpr T lowest = std::numeric_limits<T>::min();

constexpr std::size_t strip = 2048; // columns that are worked on together

template <class T> struct Suppression {
    const T* src;
    std::size_t srcStride;
    const u8* mask; // may be null
    std::size_t maskStride;
    T* dst;
    std::size_t dstStride;
    std::size_t radius;

    const T* pixelsAt(std::size_t x, std::size_t y) const { return src + y * srcStride + x; }
    const u8* maskAt(std::size_t x, std::size_t y) const { return mask ? mask + y * maskStride + x : nullptr; }
    T* resultsAt(std::size_t x, std::size_t y) const { return dst + y * dstStride + x; }
    bool isMasked(std::size_t x, std::size_t y) const { return mask && *maskAt(x, y); }
};

// ---- Loops over a row ------------------------------------------------------------------------

template <class T> T larger(T a, T b) { return a < b ? b : a; }
template <class T> T unlessMasked(T pixel, u8 mask) { return mask ? lowest<T> : pixel; }

template <class T> T largestOf(const T* pixels, const u8* mask, std::size_t count)
{
    T largest = lowest<T>;
    if (mask)
        for (std::size_t x = 0; x < count; ++x) largest = larger(largest, unlessMasked(pixels[x], mask[x]));
    else
        for (std::size_t x = 0; x < count; ++x) largest = larger(largest, pixels[x]);
    return largest;
}

/// The largest of `others` and the pixels, column by column. `others` may be `largest`.
template <class T> void keepLarger(const T* others, const T* pixels, const u8* mask, std::size_t count, T* largest)
{
    if (mask) {
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t x = 0; x < count; ++x) largest[x] = larger(others[x], unlessMasked(pixels[x], mask[x]));
    } else {
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t x = 0; x < count; ++x) largest[x] = larger(others[x], pixels[x]);
    }
}

template <class T> void hideMasked(const T* pixels, const u8* mask, std::size_t count, T* __restrict visible)
{
    for (std::size_t x = 0; x < count; ++x) visible[x] = unlessMasked(pixels[x], mask[x]);
}

template <class T> void restoreMasked(const T* pixels, const u8* mask, std::size_t count, T* __restrict results)
{
    for (std::size_t x = 0; x < count; ++x) {
        const T pixel = pixels[x], result = results[x];
        results[x] = mask[x] ? pixel : result;
    }
}

/// The largest pixel that counts in each column of an area. They are in the buffer, or else in the image.
template <class T> const T* columnMaxima(const Suppression<T>& s, Area area, T* buffer)
{
    const std::size_t count = area.right - area.left;
    const T* largest = s.pixelsAt(area.left, area.top);
    if (s.mask) {
        hideMasked(largest, s.maskAt(area.left, area.top), count, buffer);
        largest = buffer;
    }
    for (std::size_t y = area.top + 1; y < area.bottom; ++y) {
        keepLarger(largest, s.pixelsAt(area.left, y), s.maskAt(area.left, y), count, buffer);
        largest = buffer;
    }
    return largest;
}

// ---- Pixel by pixel --------------------------------------------------------------------------

template <class T> bool stays(const Suppression<T>& s, std::size_t x, std::size_t y)
{
    if (s.isMasked(x, y)) return true;
    const T pixel = *s.pixelsAt(x, y);
    for (std::size_t v = y - s.radius; v <= y + s.radius; ++v)
        for (std::size_t u = x - s.radius; u <= x + s.radius; ++u) {
            const T other = *s.pixelsAt(u, v);
            if (other < pixel || s.isMasked(u, v)) continue;
            const bool isLater = v > y || (v == y && u > x);
            if (other > pixel || isLater) return false;
        }
    return true;
}

template <class T> void suppressPixels(const Suppression<T> s, Area area)
{
    for (std::size_t y = area.top; y < area.bottom; ++y)
        for (std::size_t x = area.left; x < area.right; ++x)
            *s.resultsAt(x, y) = stays(s, x, y) ? *s.pixelsAt(x, y) : lowest<T>;
}

// ---- Small windows ---------------------------------------------------------------------------

template <class T> void copyPixels(const Suppression<T>& s, Area area)
{
    for (std::size_t y = area.top; y < area.bottom; ++y)
        std::copy(s.pixelsAt(area.left, y), s.pixelsAt(area.right, y), s.resultsAt(area.left, y));
}

/// `columns` begins with those of the first window.
template <std::size_t radius, class T> void joinColumns(const T* columns, std::size_t count, T* __restrict largest)
{
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = 0; x < count; ++x) {
        T found = columns[x];
        for (std::size_t i = 1; i <= 2 * radius; ++i) found = larger(found, columns[x + i]);
        largest[x] = found;
    }
}

/// The largest pixel in `radius` rows of each window. They lie below one pixel and later above another, so each is kept until
/// then.
template <std::size_t radius, class T> class BandMaxima {
public:
    /// For the windows around these columns.
    BandMaxima(const Suppression<T>& s, std::size_t left, std::size_t right) : s_(s), left_(left), right_(right)
    {
        std::ranges::fill(tops_, noRow);
    }

    /// Those of the rows from `top` on.
    const T* from(std::size_t top)
    {
        const std::size_t place = top % kept;
        if (tops_[place] != top) {
            T buffer[strip + 2 * radius];
            const T* const columns = columnMaxima(s_, {left_ - radius, top, right_ + radius, top + radius}, buffer);
            joinColumns<radius>(columns, right_ - left_, maxima_[place]);
            tops_[place] = top;
        }
        return maxima_[place];
    }

private:
    static constexpr std::size_t kept = radius + 2, noRow = ~std::size_t{0};

    const Suppression<T>& s_;
    const std::size_t left_, right_;
    std::size_t tops_[kept];
    T maxima_[kept][strip];
};

/// `here` begins with the first window. `above` and `below` are the largest pixels of its rows there.
template <std::size_t radius, class T>
void compareWithWindows(const T* above, const T* here, const T* below, std::size_t count, T* __restrict results)
{
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = 0; x < count; ++x) {
        T earlier = above[x], later = below[x];
        for (std::size_t i = 0; i < radius; ++i) {
            earlier = larger(earlier, here[x + i]);
            later = larger(later, here[x + radius + 1 + i]);
        }
        const T pixel = here[x + radius];
        const bool isLargest = (pixel >= earlier) & (pixel > later);
        results[x] = isLargest ? pixel : lowest<T>;
    }
}

/// Masked pixels need no comparison, so a row with few others is done sooner pixel by pixel.
bool isMostlyMasked(const u8* mask, std::size_t count)
{
    u16 unmasked = 0; // holds those of a strip
    for (std::size_t x = 0; x < count; ++x) unmasked += mask[x] == 0;
    return unmasked < count / 8;
}

template <class T> void suppressUnmasked(const Suppression<T>& s, Area row)
{
    copyPixels(s, row);
    const u8 *const mask = s.maskAt(0, row.top), *const end = mask + row.right;
    for (const u8* at = mask + row.left; at != end; ++at) {
        if (*at) at = static_cast<const u8*>(std::memchr(at, 0, std::size_t(end - at)));
        if (!at) return;
        const std::size_t x = std::size_t(at - mask);
        if (!stays(s, x, row.top)) *s.resultsAt(x, row.top) = lowest<T>;
    }
}

template <std::size_t radius, class T> void suppressRows(const Suppression<T>& s, Area area)
{
    const std::size_t count = area.right - area.left;
    BandMaxima<radius, T> bands(s, area.left, area.right);
    T buffer[strip + 2 * radius];
    for (std::size_t y = area.top; y < area.bottom; ++y) {
        if (s.mask && isMostlyMasked(s.maskAt(area.left, y), count)) {
            suppressUnmasked(s, {area.left, y, area.right, y + 1});
            continue;
        }
        const T* const here = columnMaxima(s, {area.left - radius, y, area.right + radius, y + 1}, buffer);
        T* const results = s.resultsAt(area.left, y);
        compareWithWindows<radius>(bands.from(y - radius), here, bands.from(y + 1), count, results);
        if (s.mask) restoreMasked(s.pixelsAt(area.left, y), s.maskAt(area.left, y), count, results);
    }
}

// ---- Large windows ---------------------------------------------------------------------------

using Place = Point2<std::size_t>;

/// The last pixel in raster order that has the largest value of a block. `maxima` are those of its columns.
template <class T> Place lastPlaceOf(const Suppression<T>& s, Area block, const T* maxima, T largest)
{
    Place last = {block.left, block.top};
    std::size_t top = block.top; // of the rows that could still hold a later one
    for (std::size_t x = block.right; x-- > block.left && top < block.bottom;) {
        if (maxima[x - block.left] != largest) continue;
        for (std::size_t y = block.bottom; y-- > top;)
            if (*s.pixelsAt(x, y) == largest && !s.isMasked(x, y)) {
                last = {x, y};
                top = y + 1;
                break;
            }
    }
    return last;
}

/// As `stays`, for a pixel that isn't masked, by whole rows of its window.
template <class T> bool beatsWindow(const Suppression<T>& s, Place place, T pixel)
{
    const auto largest = [&](std::size_t x, std::size_t y, std::size_t count) {
        return largestOf(s.pixelsAt(x, y), s.maskAt(x, y), count);
    };
    const std::size_t left = place.x - s.radius, size = 2 * s.radius + 1;
    for (std::size_t y = place.y - s.radius; y <= place.y; ++y)
        if (largest(left, y, size) > pixel) return false;
    if (largest(place.x + 1, place.y, s.radius) >= pixel) return false;
    for (std::size_t y = place.y + 1; y <= place.y + s.radius; ++y)
        if (largest(left, y, size) >= pixel) return false;
    return true;
}

/// In a block of radius + 1 pixels each way, every pixel is in the window of every other one.
template <class T> void suppressBlocks(const Suppression<T> s, Area area)
{
    const std::size_t side = s.radius + 1, count = area.right - area.left;
    T buffer[strip];
    for (std::size_t top = area.top; top < area.bottom; top += side) {
        const std::size_t bottom = std::min(top + side, area.bottom);
        for (std::size_t y = top; y < bottom; ++y) {
            std::fill_n(s.resultsAt(area.left, y), count, lowest<T>);
            if (s.mask) restoreMasked(s.pixelsAt(area.left, y), s.maskAt(area.left, y), count, s.resultsAt(area.left, y));
        }
        const T* maxima = columnMaxima(s, {area.left, top, area.right, bottom}, buffer);
        for (std::size_t left = area.left; left < area.right; left += side) {
            const Area block = {left, top, std::min(left + side, area.right), bottom};
            const T* const own = maxima + (left - area.left);
            const T largest = largestOf(own, nullptr, block.right - left);
            if (largest == lowest<T>) continue;
            const Place winner = lastPlaceOf(s, block, own, largest);
            if (beatsWindow(s, winner, largest)) *s.resultsAt(winner.x, winner.y) = largest;
        }
    }
}

template <class T> u32 suppress(const Suppression<T>& s, std::size_t width, std::size_t height)
{
    constexpr std::size_t narrow = 16; // columns that don't fill a vector
    if (width <= 2 * s.radius || height <= 2 * s.radius) return ZELVI_SUCCESS;
    const Area inside = {s.radius, s.radius, width - s.radius, height - s.radius};
    if (inside.right - inside.left < narrow || s.src == s.dst) {
        suppressPixels(s, inside);
        return ZELVI_SUCCESS;
    }
    for (std::size_t left = inside.left; left < inside.right; left += strip) {
        const Area area = {left, inside.top, std::min(left + strip, inside.right), inside.bottom};
        switch (s.radius) {
        case 0: copyPixels(s, area); break;
        case 1: suppressRows<1>(s, area); break;
        case 2: suppressRows<2>(s, area); break;
        case 3: suppressRows<3>(s, area); break;
        case 4: suppressRows<4>(s, area); break;
        default: suppressBlocks(s, area);
        }
    }
    return ZELVI_SUCCESS;
}

std::size_t radiusOf(s32 windowSize) { return std::size_t(std::max(windowSize, 0)) / 2; }

} // namespace

u32 zelNonMaxSuppressionu8V(const u8* src, u32 width, u32 height, u32 srcStride, const u8* mask, u32 maskStride, u8* dst,
                            u32 dstStride, s32 windowSize)
{
    return suppress<u8>({src, srcStride, mask, maskStride, dst, dstStride, radiusOf(windowSize)}, width, height);
}

u32 zelNonMaxSuppressions16V(const s16* src, u32 width, u32 height, u32 srcStride, const u8* mask, u32 maskStride, s16* dst,
                             u32 dstStride, s32 windowSize)
{
    return suppress<s16>({src, srcStride, mask, maskStride, dst, dstStride, radiusOf(windowSize)}, width, height);
}
