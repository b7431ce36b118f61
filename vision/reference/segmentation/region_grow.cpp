// Divides an image into regions that grow from pixel to similar pixel.
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include "vision/reference/segmentation/regions.h"
#include <cstdlib>
#include <cstring>
#include <span>

using namespace zel;

extern "C" int min1(int a, int b) { return std::min(a, b); }
extern "C" int max1(int a, int b) { return std::max(a, b); }

using Place = Point2<u32>;

/// Visits the pixels that belong together, from a first one on. join(from, to) decides about each neighbour, by place in the
/// image, and remembers the answer. Returns how many there are; `list` has room for all pixels.
template <class Join> static u32 grow(Place first, u32 width, u32 height, Place* list, Join join)
{
    Place* end = list;
    *end++ = first;
    for (const Place* next = list; next != end; ++next) {
        const auto [x, y] = *next;
        const std::size_t here = std::size_t(y) * width + x;
        if (x > 0 && join(here, here - 1)) *end++ = {x - 1, y};
        if (x + 1 < width && join(here, here + 1)) *end++ = {x + 1, y};
        if (y > 0 && join(here, here - width)) *end++ = {x, y - 1};
        if (y + 1 < height && join(here, here + width)) *end++ = {x, y + 1};
    }
    return u32(end - list);
}

/// How much two colours differ: for one channel the distance, for more its square.
template <class Sum, std::size_t channels, class T> static Sum difference(const T* a, const T* b)
{
    if (channels == 1) return Sum(std::abs(*a - *b));
    Sum sum = 0;
    for (std::size_t i = 0; i < channels; ++i) sum += Sum(a[i] - b[i]) * Sum(a[i] - b[i]);
    return sum;
}

/// Between memory with and without gaps between the rows.
template <class T> static void copyRows(Plane<const T> from, std::size_t width, u32 height, Plane<T> to)
{
    for (std::size_t y = 0; y < height; ++y) std::copy_n(from.row(y), width, to.row(y));
}

// ---- The whole image -------------------------------------------------------------------------

namespace {
template <std::size_t channels> struct GrownRegion {
    u8 mean[channels];
    bool small, close; // reasons to merge it with `nearest`
    u32 nearest;       // the label of a region beside it
};
} // namespace

/// Looks along the borders of each region for a neighbour of a similar colour.
template <std::size_t channels>
static void findNearest(const u32* labels, u32 width, u32 height, s32 threshold, GrownRegion<channels>* regions)
{
    constexpr s32 tooDifferent = 2000;
    for (std::size_t y = 1; y + 1 < height; ++y)
        for (std::size_t x = 1; x + 1 < width; ++x) {
            const u32* const label = labels + y * width + x;
            GrownRegion<channels>& own = regions[*label];
            s32 least = tooDifferent;
            for (const u32* other : {label - width, label + width, label - 1, label + 1}) {
                if (*other == *label || *other == own.nearest) continue;
                const s32 d = difference<s32, channels>(own.mean, regions[*other].mean);
                if (d < least) {
                    own.nearest = *other;
                    least = d;
                }
            }
            if (least < threshold) own.close = true;
        }
}

/// Numbers the regions of similar neighbours. Then merges the small ones, and those with a similar one beside them, until a
/// round leaves more than 95 % of them. Neither the pixels nor the labels have a gap between rows.
template <std::size_t channels>
static zelStatus segment(const u8* pixels, u32 width, u32 height, s32 threshold, u32 leastSize, u32* labels)
{
    using Region = GrownRegion<channels>;
    const std::size_t size = std::size_t(width) * height;
    Scratch<u32> numbers(size);
    Scratch<Place> places(size);
    Scratch<Region> known(size + 1); // the first number is 1
    if (!numbers || !places || !known) return ZELVI_ERROR_NO_MEMORY;
    const auto pixel = [=](std::size_t place) { return pixels + place * channels; };
    u32* const fresh = numbers.data();
    Place* const list = places.data();
    Region* const regions = known.data();

    /// Numbers anew what join(place, place) connects. A region never gets a higher number than it had.
    const auto number = [&](auto join) {
        std::fill_n(fresh, size, 0);
        u32 count = 0;
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                u32& first = fresh[std::size_t(y) * width + x];
                if (first) continue;
                first = ++count;
                const u32 members = grow({x, y}, width, height, list, [&](std::size_t from, std::size_t to) {
                    if (fresh[to] || !join(from, to)) return false;
                    fresh[to] = count;
                    return true;
                });
                Region region{{}, members < leastSize, false, 0};
                for (std::size_t i = 0; i < channels; ++i) {
                    u64 sum = 0;
                    for (u32 k = 0; k < members; ++k) sum += pixel(std::size_t(list[k].y) * width + list[k].x)[i];
                    region.mean[i] = u8(sum / members);
                }
                regions[count] = region;
            }
        std::copy_n(fresh, size, labels);
        return count;
    };
    u32 before =
        number([&](std::size_t a, std::size_t b) { return difference<s32, channels>(pixel(a), pixel(b)) < threshold; });
    for (;;) {
        findNearest(labels, width, height, threshold, regions);
        const auto into = [&](u32 label, u32 other) {
            const Region& region = regions[label];
            return region.nearest == other && (region.small || region.close);
        };
        const u32 after = number([&](std::size_t a, std::size_t b) {
            return labels[a] == labels[b] || into(labels[b], labels[a]) || into(labels[a], labels[b]);
        });
        if (f32(before) * 0.05 > f32(before - after)) return ZELVI_SUCCESS;
        before = after;
    }
}

/// Leaves the labels in the work buffer, too, there without gaps between rows.
extern "C" s32 zelImageSegmentationRegionGrowC(const u8* src, u32 width, u32 height, u32 stride, u32 channels, s32 threshold,
                                               u32 minRegionSize, u32* labels, u32 labelStride, u8* workBuffer)
{
    if ((channels != 1 && channels != 3) || !width || !height) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t size = std::size_t(width) * height;
    Scratch<u8> pixels(size * channels);
    Scratch<u32> found(size);
    if (!pixels || !found) return ZELVI_ERROR_NO_MEMORY;
    copyRows<u8>({src, stride}, std::size_t(width) * channels, height, {pixels.data(), width * channels});
    const auto segmentImage = channels == 1 ? segment<1> : segment<3>;
    if (const zelStatus status = segmentImage(pixels.data(), width, height, threshold, minRegionSize, found.data()))
        return status;
    copyRows<u32>({found.data(), width * 4}, width, height, {labels, labelStride});
    std::memcpy(workBuffer, found.data(), size * sizeof(u32));
    return ZELVI_SUCCESS;
}

// ---- Around seeds ----------------------------------------------------------------------------

/// Every seed opens up to nine regions, one for each pixel around it that has no label yet.
template <std::size_t channels>
static void growSeeds(const s16* pixels, u32 width, u32 height, u32 threshold, std::span<const Place> seeds,
                      bool compareWithSeed, Place* list, u32* labels)
{
    const auto pixel = [=](std::size_t place) { return pixels + place * channels; };
    u32 count = 0;
    for (const auto [seedX, seedY] : seeds) {
        if (seedX >= width || seedY >= height) continue;
        const s16* const seed = pixel(std::size_t(seedY) * width + seedX);
        for (u32 y = seedY - (seedY > 0); y <= seedY + 1 && y < height; ++y)
            for (u32 x = seedX - (seedX > 0); x <= seedX + 1 && x < width; ++x) {
                u32& first = labels[std::size_t(y) * width + x];
                if (first) continue;
                first = ++count;
                grow({x, y}, width, height, list, [&](std::size_t from, std::size_t to) {
                    const s16* const reference = compareWithSeed ? seed : pixel(from);
                    if (labels[to] || difference<s64, channels>(pixel(to), reference) >= threshold) return false;
                    labels[to] = count;
                    return true;
                });
            }
    }
}

extern "C" zelStatus zelImageSegmentationSeedRegionGrows16C(const s16* src, u32 width, u32 height, u32 stride, u32 channels,
                                                            u32 threshold, const u32* seeds, u32 seedCount, u8 compareWithSeed,
                                                            u32* labels, u32 labelStride)
{
    const Plane<u32> result{labels, labelStride};
    for (u32 y = 0; y < height; ++y) std::fill_n(result.row(y), width, 0);
    if ((channels != 1 && channels != 3) || !width || !height) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t size = std::size_t(width) * height;
    Scratch<s16> pixels(size * channels);
    Scratch<u32> found(size);
    Scratch<Place> places(size);
    if (!pixels || !found || !places) return ZELVI_ERROR_NO_MEMORY;
    copyRows<s16>({src, stride}, std::size_t(width) * channels, height, {pixels.data(), width * channels * 2});
    std::fill_n(found.data(), size, 0);
    const auto growAll = channels == 1 ? growSeeds<1> : growSeeds<3>;
    growAll(pixels.data(), width, height, threshold, {reinterpret_cast<const Place*>(seeds), seedCount}, compareWithSeed,
            places.data(), found.data());
    copyRows<u32>({found.data(), width * 4}, width, height, result);
    return ZELVI_SUCCESS;
}
