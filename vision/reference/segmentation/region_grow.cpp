// Divides an image into regions that grow from pixel to similar pixel.
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include "vision/reference/segmentation/regions.h"
#include <cstdlib>
#include <cstring>
#include <numeric>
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
/// Things that are united step by step. Each has an owner: itself, or an earlier thing that it belongs with.
struct Unions {
    u32* owners;

    u32 firstOf(u32 thing) const
    {
        while (owners[thing] != thing) thing = owners[thing] = owners[owners[thing]];
        return thing;
    }
    /// Returns false if the two belonged together already.
    bool unite(u32 a, u32 b) const
    {
        a = firstOf(a);
        b = firstOf(b);
        owners[std::max(a, b)] = std::min(a, b);
        return a != b;
    }
    /// Replaces each owner by the number of its union, from 0 on in the order of their first things. Returns how many there
    /// are.
    u32 number(std::size_t size) const
    {
        u32 count = 0;
        for (std::size_t i = 0; i < size; ++i) owners[i] = owners[i] == i ? count++ : owners[owners[i]];
        return count;
    }
};

constexpr u32 noRegion = ~0u;

template <std::size_t channels> struct GrownRegion {
    u32 nearest; // a region beside it, or noRegion
    u8 mean[channels];
    bool small, close; // reasons to merge it with `nearest`
};

/// What the pixels of a region add up to.
template <std::size_t channels> struct Contents {
    u64 sums[channels];
    u32 members;

    void add(const u8* pixel)
    {
        for (std::size_t i = 0; i < channels; ++i) sums[i] += pixel[i];
        ++members;
    }
    void add(const Contents& other)
    {
        for (std::size_t i = 0; i < channels; ++i) sums[i] += other.sums[i];
        members += other.members;
    }
    GrownRegion<channels> region(u32 leastSize) const
    {
        GrownRegion<channels> region{noRegion, {}, members < leastSize, false};
        for (std::size_t i = 0; i < channels; ++i) region.mean[i] = u8(sums[i] / members);
        return region;
    }
};
} // namespace

/// Numbers the regions of similar neighbours, from 0 on. Returns how many there are.
template <std::size_t channels> static u32 labelSimilar(const u8* pixels, u32 width, u32 height, s32 threshold, u32* labels)
{
    const auto areSimilar = [=](std::size_t a, std::size_t b) {
        return difference<s32, channels>(pixels + a * channels, pixels + b * channels) < threshold;
    };
    const Unions unions{labels};
    u32 here = 0;
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) {
            const bool joinsLeft = x > 0 && areSimilar(here, here - 1), joinsAbove = y > 0 && areSimilar(here, here - width);
            labels[here] = joinsAbove ? labels[here - width] : joinsLeft ? labels[here - 1] : here;
            if (joinsAbove && joinsLeft && labels[here - 1] != labels[here]) unions.unite(labels[here - 1], labels[here]);
            ++here;
        }
    return unions.number(here);
}

/// Lists the pixels that have another region beside them, except those at the edge of the image. Returns how many there are.
static std::size_t findBorders(const u32* labels, u32 width, u32 height, u32* places)
{
    std::size_t count = 0;
    for (std::size_t y = 1; y + 1 < height; ++y)
        for (std::size_t x = 1; x + 1 < width; ++x) {
            const std::size_t place = y * width + x;
            const u32* const label = labels + place;
            const bool isInside =
                *label == label[-1] && *label == label[1] && *label == *(label - width) && *label == label[width];
            places[count] = u32(place);
            count += !isInside;
        }
    return count;
}

/// Looks along the borders of each region for a neighbour of a similar colour. `owners` leads from labels to regions. Borders
/// within a region are dropped from the list. Returns how many are left.
template <std::size_t channels>
static std::size_t findNearest(const u32* labels, const u32* owners, u32 width, s32 threshold, u32* borders, std::size_t count,
                               GrownRegion<channels>* regions)
{
    // Not even a small region joins one that is as far away: for three channels the square of some 45 levels. A single channel
    // never is.
    constexpr s32 tooDifferent = 2000;
    std::size_t left = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const u32 place = borders[i];
        const u32* const label = labels + place;
        const u32 region = owners[*label];
        GrownRegion<channels>& own = regions[region];
        s32 least = tooDifferent;
        bool isBorder = false;
        for (const u32* beside : {label - width, label + width, label - 1, label + 1}) {
            const u32 other = owners[*beside];
            if (other == region) continue;
            isBorder = true;
            if (other == own.nearest) continue;
            const s32 d = difference<s32, channels>(own.mean, regions[other].mean);
            if (d < least) {
                own.nearest = other;
                least = d;
            }
        }
        if (least < threshold) own.close = true;
        borders[left] = place;
        left += isBorder;
    }
    return left;
}

/// Merges regions with their nearest one, where they have a reason to. There were `labelCount` at first, and `count` are left.
/// Returns how many are left now.
template <std::size_t channels>
static u32 mergeNearest(const GrownRegion<channels>* regions, u32 labelCount, Unions unions, Contents<channels>* contents,
                        u32 count)
{
    for (u32 i = 0; i < labelCount; ++i) {
        const GrownRegion<channels>& region = regions[i];
        if (region.nearest == noRegion || !(region.small || region.close)) continue;
        const u32 a = unions.firstOf(i), b = unions.firstOf(region.nearest);
        if (!unions.unite(a, b)) continue;
        contents[std::min(a, b)].add(contents[std::max(a, b)]);
        --count;
    }
    for (u32 i = 0; i < labelCount; ++i) unions.owners[i] = unions.owners[unions.owners[i]]; // now each knows its first one
    return count;
}

/// Numbers the regions of similar neighbours. Then merges the small ones, and those with a similar one beside them, until a
/// round leaves more than 95 % of them. Neither the pixels nor the labels have a gap between rows.
template <std::size_t channels>
static zelStatus segment(const u8* pixels, u32 width, u32 height, s32 threshold, u32 leastSize, u32* labels)
{
    const std::size_t size = std::size_t(width) * height;
    const u32 labelCount = labelSimilar<channels>(pixels, width, height, threshold, labels);
    Scratch<u32> borders(size), owners(labelCount);
    Scratch<GrownRegion<channels>> regions(labelCount);
    Scratch<Contents<channels>> contents(labelCount);
    if (!borders || !owners || !regions || !contents) return ZELVI_ERROR_NO_MEMORY;
    const Unions unions{owners.data()};
    std::iota(owners.data(), owners.data() + labelCount, 0);
    std::fill_n(contents.data(), labelCount, Contents<channels>{});
    for (std::size_t i = 0; i < size; ++i) contents[labels[i]].add(pixels + i * channels);

    std::size_t borderCount = findBorders(labels, width, height, borders.data());
    u32 before, after = labelCount;
    do {
        before = after;
        for (u32 i = 0; i < labelCount; ++i) {
            const bool wasMerged = owners[i] != i;
            if (wasMerged) regions[i].nearest = noRegion;
            else regions[i] = contents[i].region(leastSize);
        }
        borderCount =
            findNearest<channels>(labels, owners.data(), width, threshold, borders.data(), borderCount, regions.data());
        after = mergeNearest<channels>(regions.data(), labelCount, unions, contents.data(), before);
    } while (!(f32(before) * 0.05 > f32(before - after)));
    unions.number(labelCount);
    for (std::size_t i = 0; i < size; ++i) labels[i] = owners[labels[i]] + 1;
    return ZELVI_SUCCESS;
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

/// Every seed opens a region, and so does each pixel around it that resembles it, unless another region has reached them.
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
                const std::size_t start = std::size_t(y) * width + x;
                const bool isSeed = x == seedX && y == seedY;
                const bool belongs = isSeed || difference<s64, channels>(pixel(start), seed) < threshold;
                if (labels[start] || !belongs) continue;
                labels[start] = ++count;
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
