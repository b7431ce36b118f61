// Stable regions: connected pixels up to a grey level that hardly grow while the level rises, or the same with falling levels.
#pragma once
#include "platform/types.h"
#include <algorithm>
#include <utility>
#include <vector>

namespace zel {

/// The orders in which a search goes through the levels: rising ones find dark regions, falling ones bright regions.
inline constexpr s32 risingLevels = 1, fallingLevels = -1;

struct Stability {
    /// Whether any region could be stable.
    bool isPossible() const
    {
        const bool hasAreas = u64{leastArea} + 1 < mostArea, hasLevels = delta >= 1 && delta <= 255;
        return hasAreas && hasLevels && mostVariation > 0 && leastDiversity < 256;
    }

    s32 delta;
    u32 leastArea, mostArea;
    f32 mostVariation, leastDiversity;
};

/// The sides of the largest image that can be searched.
inline constexpr u32 mostStableWidth = 8160, mostStableHeight = 65535;

/// The first `size` pixels of a list. The nodes tell its place in the tree of all regions.
struct StableRegion {
    u32 size, first;
    f32 variation;
    u32 node, nodes;
};

/// The levels of an image, rows without a gap, and how many pixels that are not at its edges have each level.
struct Levels {
    const u8* data;
    u32 width, height, counts[256];
};

/// A search, with memory for any number of images up to a size.
class StableRegions {
public:
    explicit StableRegions(std::size_t mostPixels)
        : next_(mostPixels), waiting_(mostPixels + 256), pixels_(mostPixels), records_(mostPixels)
    {
    }
    /// False when there are more regions than reserved. Pixels at the edges belong to none.
    template <s32 order, int neighbours> bool find(const Levels& image, const Stability& limits);
    void reserve(std::size_t regions) { regions_.reserve(most_ = std::min(regions, pixels_.size())); }

    const std::vector<StableRegion>& regions() const { return regions_; }
    u32 nodes() const { return nodes_; }
    /// Calls f(place) for the pixels of a region.
    template <class F> void eachPixel(const StableRegion& region, F f) const
    {
        const Pixel* pixel = &pixels_[region.first];
        for (u32 i = 0; i < region.size; ++i, pixel = &pixels_[pixel->next]) f(pixel->place);
    }

private:
    struct Pixel {
        u32 place, next;
    };
    struct Record {
        s32 level;
        u32 area, older; // the number of the record before, 0 for none
    };
    struct Component {
        s32 level;
        u32 node, area = 0, first = 0, last = 0, record = 0, reported = 0;
        f32 variation = 0;
        bool rising = true;
    };
    template <s32 order> static bool isBefore(s32 a, s32 b) { return order * a < order * b; }
    template <s32 order> bool isStable(Component& c, const Stability& limits) const;
    void merge(Component& below, const Component& top);
    u32 record(const Component& c)
    {
        records_[++recorded_] = {c.level, c.area, c.record};
        return recorded_;
    }

    u32 recorded_ = 0, nodes_ = 0;
    std::size_t most_ = 0;
    std::vector<u8> next_;     // the neighbour to look at next; 0 for pixels that have not been reached
    std::vector<u32> waiting_; // pixels that have been reached, a stack for each level
    std::vector<Pixel> pixels_;
    std::vector<Record> records_;
    std::vector<StableRegion> regions_;
};

template <s32 order, int neighbours> bool StableRegions::find(const Levels& image, const Stability& limits)
{
    constexpr s32 stepX[8] = {1, 1, 0, -1, -1, -1, 0, 1}, stepY[8] = {0, 1, 1, 1, 0, -1, -1, -1};
    const u8* const levels = image.data;
    const std::size_t width = image.width;
    s64 steps[neighbours];
    for (int i = 0; i < neighbours; ++i) steps[i] = stepY[i * 8 / neighbours] * s64(width) + stepX[i * 8 / neighbours];

    u8* const next = next_.data(); // locals, because writing bytes could change any member
    u32* const waiting = waiting_.data();
    Pixel* const pixels = pixels_.data();
    u32 tops[256];
    std::fill_n(next, width * image.height, neighbours + 1);
    for (std::size_t y = 1; y + 1 < image.height; ++y) std::fill_n(next + y * width + 1, width - 2, 0);
    for (u32 level = 0, start = 0; level < 256; ++level) {
        tops[level] = start;
        waiting[start] = 0; // marks the bottom of the stack
        start += image.counts[level] + 1;
    }
    const auto pop = [&](s32 level) {
        const u32 place = waiting[tops[level]];
        tops[level] -= place != 0;
        return place;
    };

    regions_.clear();
    recorded_ = 0;
    nodes_ = 1;
    u32 here = u32(width) + 1, used = 0;
    next[here] = 1;
    Component components[256], *top = components; // one for each level at most
    *top = {.level = levels[here], .node = 0};
    for (;;) {
        s32 level = levels[here];
        for (u32 i = next[here]; i <= neighbours; ++i) { // down to where all neighbours have been reached
            const u32 other = u32(here + steps[i - 1]);
            if (next[other]) continue;
            next[other] = 1;
            const s32 found = levels[other];
            if (!isBefore<order>(found, level)) {
                waiting[++tops[found]] = other;
                continue;
            }
            next[here] = u8(i + 1);
            waiting[++tops[level]] = here;
            *++top = {.level = found, .node = nodes_++};
            here = other;
            level = found;
            i = 0;
        }
        pixels[++used] = {here, 0};
        (top->area++ ? pixels[top->last].next : top->first) = used;
        top->last = used;
        if ((here = pop(level))) continue;

        while (!here && (level += order) >= 0 && level < 256) here = pop(level);
        if (!here) return true;
        if (top > components && !isBefore<order>(level, top[-1].level)) {
            merge(top[-1], *top);
            --top;
            continue;
        }
        if (isStable<order>(*top, limits)) {
            if (regions_.size() == most_) return false;
            regions_.push_back({top->reported, top->first, top->variation, top->node, nodes_});
        }
        top->record = record(*top);
        top->level = level;
    }
}

/// To be asked each time before a component goes on to its next level: whether it was stable at the last one. Its variation is
/// how much it has grown over `delta` levels, relative to its size, and a region is stable where that has a minimum: it had
/// stopped rising, and now rises again. Only pixels of several successive levels can show this, such as the noise of a camera
/// makes. A plain dark square has a single level, so it is never found.
template <s32 order> bool StableRegions::isStable(Component& c, const Stability& limits) const
{
    const Record& last = records_[c.record];
    if (!c.record || last.area <= limits.leastArea || last.area >= limits.mostArea) return false;
    const s32 target = c.level - order * limits.delta;
    const Record* before = &last;
    if (!isBefore<order>(target, last.level) && last.older) before = &records_[last.older];
    else
        while (before->older && isBefore<order>(target, before->level)) {
            const Record* const older = &records_[before->older];
            if (isBefore<order>(before->level, older->level)) return false;
            before = older;
        }
    if (c.area == before->area) return false;

    const f32 variation = f32(c.area - before->area) / f32(before->area);
    const f32 previous = std::exchange(c.variation, variation);
    const bool rises = previous < variation || isBefore<order>(last.level + order, c.level);
    const bool rose = std::exchange(c.rising, rises);
    if (!rises || rose || !(previous < limits.mostVariation)) return false;
    if (!(f32(last.area - c.reported) / f32(last.area) > limits.leastDiversity)) return false;
    c.reported = last.area;
    return true;
}

/// The larger one goes on: its pixels come first.
inline void StableRegions::merge(Component& below, const Component& top)
{
    const bool topWins = below.area <= top.area;
    const Component &winner = topWins ? top : below, &other = topWins ? below : top;
    Component merged = winner;
    merged.level = below.level;
    merged.node = below.node;
    merged.record = record(winner);
    if (other.area) {
        if (winner.area) pixels_[winner.last].next = other.first;
        else merged.first = other.first;
        merged.last = other.last;
    }
    merged.area = below.area + top.area;
    merged.reported = std::max(below.reported, top.reported);
    below = merged;
}

} // namespace zel
