// Stable regions, in all forms of their results.
#include "tests/support/on_dsp.h"
#include "vision/core/scratch.h"
#include "vision/reference/segmentation/mser.h"
#include "zel/zel.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <memory>
#include <numeric>

using Bytes = std::vector<u8>;
using Handle = std::unique_ptr<void, void (*)(void*)>;

static Handle newHandle(u32 width, u32 height, u32 delta, u32 minArea, u32 maxArea, f32 maxVariation, f32 minDiversity,
                        bool corners = false)
{
    void* handle = nullptr;
    const auto init = tested(corners ? zelMserNN8InitC : zelMserInitFxpC);
    const s32 works = init(width, height, delta, minArea, maxArea, maxVariation, minDiversity, &handle);
    EXPECT_EQ(works, handle != nullptr);
    return {handle, tested(zelMserReleaseFxpC)};
}

/// Results with room for so many regions and points.
struct Regions {
    explicit Regions(u32 most = 1000, u32 room = 4 * 200 * 150)
        : most(most), room(room), lengths(most), variations(most), nodes(most), counters(most), starts(most), boxes(4 * most),
          points(2 * room), polarities(most)
    {
    }
    bool operator==(const Regions&) const = default;

    u32 most, room, count = 77;
    std::vector<u32> lengths, variations, nodes, counters, starts;
    std::vector<u16> boxes, points;
    std::vector<s8> polarities;
};
static s32 find(auto* function, const Handle& handle, const Bytes& image, u32 width, Regions& r)
{
    return tested(function)(handle.get(), image.data(), width, u32(image.size() / width), width, r.most, &r.count,
                            r.boxes.data(), r.lengths.data(), r.room, r.points.data(), r.variations.data(), r.polarities.data(),
                            r.nodes.data(), r.counters.data());
}

/// A box that gets brighter downwards, on a plain ground.
static Bytes boxImage()
{
    Bytes image(64 * 50, 100);
    const u32 ends[] = {5, 15, 16, 17, 18, 35, 36}; // of rows with the levels 50 to 56
    for (u32 y = 0; y < 36; ++y)
        for (u32 x = 0; x < 20; ++x) image[(y + 10) * 64 + x + 10] = u8(50 + (std::ranges::upper_bound(ends, y) - ends));
    return image;
}

/// Blocks of different brightness under a little noise.
static Bytes blocksImage()
{
    Bytes image;
    u32 random = 12345;
    for (u32 y = 0; y < 150; ++y)
        for (u32 x = 0; x < 200; ++x) {
            random = random * 1664525 + 1013904223;
            image.push_back(u8((x / 24 * 37 + y / 20 * 91) % 160 + 40 + (x + y) / 48 + (random >> 29)));
        }
    return image;
}

TEST_HERE_AND_ON_DSP(StableRegions, HardlyGrow)
{
    const Handle handle = newHandle(64, 50, 1, 50, 1500, 1, 0.1f);
    Regions found;
    EXPECT_EQ(find(zelMserExtu8_v2STC, handle, boxImage(), 64, found), 1);
    ASSERT_EQ(found.count, 1u);
    EXPECT_EQ(found.lengths[0], 360u);
    EXPECT_EQ(found.variations[0], 10588u);
    EXPECT_EQ(found.polarities[0], 1);
    EXPECT_EQ(std::vector(found.boxes.begin(), found.boxes.begin() + 4), (std::vector<u16>{10, 29, 27, 10}));

    const Handle touching = newHandle(64, 50, 1, 50, 1500, 1, 0.1f, true);
    EXPECT_EQ(find(zelMserExtNN8u8STC, touching, boxImage(), 64, found), 1);
    EXPECT_EQ(found.count, 0u);
    found.count = 77;
    EXPECT_EQ(find(zelMserExtu8_v2STC, touching, boxImage(), 64, found), 0);
    EXPECT_EQ(found.count, untouched(77u));
}

/// All functions see the same regions; on one thread, on several, and in a handle for larger images.
TEST_HERE_AND_ON_DSP(StableRegions, AreTheSameInAllForms)
{
    const Bytes image = blocksImage();
    const Handle handle = newHandle(200, 150, 5, 60, 5000, 0.25f, 0.2f), large = newHandle(400, 150, 5, 60, 10000, 0.25f, 0.2f);
    Regions one, several, part;
    EXPECT_EQ(find(zelMserExtu8_v2STC, handle, image, 200, one), 1);
    EXPECT_EQ(find(zelMserExtu8_v2MTC, handle, image, 200, several), 1);
    EXPECT_EQ(find(zelMserExtu8_v2STC, large, image, 200, part), 1);
    EXPECT_TRUE(one == several && one == part);
    const u32 bright = u32(std::ranges::count(one.polarities, -1)), count = one.count;
    ASSERT_GT(bright, 10u);
    ASSERT_GT(count, bright + 10);
    EXPECT_LT(*std::max_element(one.nodes.begin(), one.nodes.begin() + bright), one.nodes[bright]);

    // The wide forms, and boxes from points.
    std::vector<u32> points(2 * one.room), lengths(one.most), variations = lengths, nodes = lengths, counters = lengths;
    std::vector<s32> polarities(one.most);
    const auto expectWide = [&](auto* function, auto... tree) {
        u32 number = 0;
        const auto find = [&](auto... rest) {
            tested(function)(handle.get(), image.data(), 200, 150, 200, one.most, &number, lengths.data(), rest...);
        };
        if constexpr (sizeof...(tree)) find(points.data(), one.room, tree...);
        else find(one.room, points.data());
        EXPECT_EQ(number, count);
        EXPECT_TRUE(lengths == one.lengths && std::ranges::equal(points, one.points));
    };
    expectWide(zelMseru8FxpSTC);
    expectWide(zelMserExtu8FxpSTC, variations.data(), polarities.data(), nodes.data(), counters.data());
    EXPECT_TRUE(variations == one.variations && nodes == one.nodes && counters == one.counters);
    EXPECT_TRUE(std::ranges::equal(polarities, one.polarities));
    std::vector<u16> boxes(one.boxes.size());
    MSER_boundBoxC(one.points.data(), count, one.lengths.data(), boxes.data());
    EXPECT_EQ(boxes, one.boxes);

    // Without their tree.
    const Handle touching = newHandle(200, 150, 5, 60, 5000, 0.25f, 0.2f, true);
    Regions touchingOnes;
    EXPECT_EQ(find(zelMserExtNN8u8STC, touching, image, 200, touchingOnes), 1);
    EXPECT_GT(touchingOnes.count, 0u);
    const auto expectPlain = [&](auto* function, const Handle& own, const Regions& expected) {
        Regions plain;
        EXPECT_EQ(tested(function)(own.get(), image.data(), 200, 150, 200, plain.most, &plain.count, plain.boxes.data(),
                                   plain.lengths.data(), plain.room, plain.points.data()),
                  1);
        EXPECT_TRUE(plain.count == expected.count && plain.boxes == expected.boxes && plain.points == expected.points);
    };
    expectPlain(zelMseru8_v2STC, handle, one);
    expectPlain(zelMserNN8u8STC, touching, touchingOnes);

    // Paths hold the same points, once for regions in each other.
    Regions path(1000, 2 * 200 * 150);
    EXPECT_EQ(tested(zelMserExtu8_v3STC)(handle.get(), image.data(), 200, 150, 200, 1000, &path.count, path.boxes.data(),
                                         path.starts.data(), path.lengths.data(), 4 * 200 * 150, path.points.data(),
                                         path.variations.data(), path.polarities.data(), path.nodes.data(),
                                         path.counters.data()),
              1);
    EXPECT_TRUE(path.count == count && path.lengths == one.lengths && path.nodes == one.nodes && path.boxes == one.boxes);
    const u16* region = one.points.data();
    for (u32 i = 0; i < count; region += 2 * one.lengths[i++])
        EXPECT_TRUE(std::equal(region, region + 2 * one.lengths[i], &path.points[path.starts[i]])) << i;

    Regions minus, plus;
    EXPECT_EQ(tested(zelMserSplitExtu8STC)(handle.get(), image.data(), 200, 150, 200, one.room, minus.points.data(),
                                           plus.points.data(), 1000, &minus.count, minus.lengths.data(), minus.boxes.data(),
                                           minus.variations.data(), minus.nodes.data(), minus.counters.data(), &plus.count,
                                           plus.lengths.data(), plus.boxes.data(), plus.variations.data(), plus.nodes.data(),
                                           plus.counters.data()),
              1);
    EXPECT_EQ(minus.count, bright);
    EXPECT_EQ(plus.count, count - bright);
    EXPECT_TRUE(std::equal(plus.nodes.begin(), plus.nodes.begin() + plus.count, one.nodes.begin() + bright));
}

TEST(StableRegions, AreLeftOutWhenThereIsNoRoom)
{
    const Bytes image = blocksImage();
    const Handle handle = newHandle(200, 150, 5, 60, 5000, 0.25f, 0.2f);
    Regions all;
    find(zelMserExtu8_v2, handle, image, 200, all);
    for (const u32 most : {0u, 1u, 9u, all.count - 1, all.count}) {
        Regions some(most);
        EXPECT_EQ(find(zelMserExtu8_v2, handle, image, 200, some), most == all.count) << most;
        EXPECT_EQ(some.count, most);
    }
    const u32 points = std::accumulate(all.lengths.begin(), all.lengths.end(), 0u);
    Regions exact(1000, points), tooSmall(1000, points - 1);
    EXPECT_EQ(find(zelMserExtu8_v2, handle, image, 200, exact), 1);
    EXPECT_EQ(find(zelMserExtu8_v2, handle, image, 200, tooSmall), 0);
    EXPECT_EQ(tooSmall.count, 0u);
}

TEST(StableRegions, WantSoundSettings)
{
    const struct {
        u32 width, height, delta, minArea, maxArea;
        f32 maxVariation, minDiversity;
        bool works;
    } cases[] = {
        {51, 6, 1, 10, 12, 1, 0.1f, true},      {50, 6, 1, 10, 12, 1, 0.1f, false},  {51, 5, 1, 10, 12, 1, 0.1f, false},
        {51, 6, 1, 10, 11, 1, 0.1f, false},     {51, 6, 0, 10, 12, 1, 0.1f, false},  {51, 6, 255, 10, 12, 1, 0.1f, true},
        {51, 6, 256, 10, 12, 1, 0.1f, false},   {8160, 6, 1, 10, 12, 1, 0.1f, true}, {8161, 6, 1, 10, 12, 1, 0.1f, false},
        {51, 65542, 1, 10, 12, 1, 0.1f, false}, {51, 6, 1, ~0u, 12, 1, 0.1f, false}, {51, 6, 1, 10, 12, 0, 0.1f, false},
        {51, 6, 1, 10, 12, NAN, 0.1f, false},   {51, 6, 1, 10, 12, 1, 255.9f, true}, {51, 6, 1, 10, 12, 1, 256, false}};
    for (const auto& c : cases)
        EXPECT_EQ(newHandle(c.width, c.height, c.delta, c.minArea, c.maxArea, c.maxVariation, c.minDiversity) != nullptr,
                  c.works)
            << &c - cases;
    zelMserRelease(nullptr);

    const Handle handle = newHandle(64, 50, 1, 50, 1500, 1, 0.1f);
    for (const u32 width : {0, 1, 2, 3, 65}) {
        Regions found;
        EXPECT_EQ(find(zelMserExtu8_v2, handle, Bytes(3 * std::max(width, 1u)), std::max(width, 1u), found), width == 3);
        EXPECT_EQ(found.count, width == 65 ? 77u : 0u) << width;
    }
}

/// Handles that are alive hold no working memory of other functions.
TEST(StableRegions, LeaveTheScratchMemoryAlone)
{
    std::vector<Handle> handles;
    for (int i = 0; i < 8; ++i) {
        handles.push_back(newHandle(64, 50, 1, 50, 1500, 1, 0.1f));
        Regions found;
        find(zelMserExtu8_v2, handles.back(), boxImage(), 64, found);
    }
    void* buffers[32];
    for (void*& buffer : buffers) EXPECT_TRUE(buffer = zelGetScratchBufferAligned_(100, 16));
    for (void* buffer : buffers) zelReleaseScratchBuffer_(buffer);
}
