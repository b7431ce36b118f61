// Circles that edge pixels vote for.
#include "tests/support/on_dsp.h"
#include "vision/reference/segmentation/hough_circle.h"
#include <algorithm>
#include <cmath>
#include <ctime>
#include <gtest/gtest.h>
#include <numeric>
#include <random>

/// A bright disk with a soft edge. Its centre may lie so far below the middle of the image.
static std::vector<u8> disk(f32 middle, f32 radius, f32 below = 0)
{
    std::vector<u8> image(100 * 100);
    for (u32 i = 0; i < image.size(); ++i) {
        const f32 distance = std::hypot(f32(i % 100) - middle, f32(i / 100) - middle - below);
        image[i] = u8(50 + 150 * std::clamp(radius + 0.5f - distance, 0.0f, 1.0f));
    }
    return image;
}
static std::vector<zelCircle> circlesIn(const std::vector<u8>& image, u32 width, u32 most, u32 minRadius, u32 maxRadius)
{
    std::vector<zelCircle> found(most);
    u32 count = 77;
    tested(zelHoughCircleu8C)(image.data(), width, width ? u32(image.size() / width) : 0, width, found.data(), &count, most, 10,
                              100, 12, minRadius, maxRadius, nullptr);
    found.resize(count);
    return found;
}

TEST_HERE_AND_ON_DSP(HoughCircles, SurroundDisks)
{
    for (u32 diameter = 14; diameter <= 60; ++diameter) {
        const f32 middle = diameter % 2 ? 50 : 49.5f, radius = f32(diameter) / 2;
        const auto found = circlesIn(disk(middle, radius), 100, 100, 5, 40);
        ASSERT_FALSE(found.empty()) << diameter;
        EXPECT_LE(std::abs(f32(found[0].x) - middle), 1.5f) << diameter;
        EXPECT_LE(std::abs(f32(found[0].y) - middle), 1.5f) << diameter;
        EXPECT_LE(std::abs(f32(found[0].radius) - radius), 1.5f) << diameter;
    }
}

/// Then two places may have equally many votes.
TEST_HERE_AND_ON_DSP(HoughCircles, MayHaveCentresBetweenPixels)
{
    for (f32 below = 0; below < 1; below += 0.1f)
        for (f32 radius = 7; radius <= 20; ++radius) {
            const auto found = circlesIn(disk(49, radius, below), 100, 100, 5, 40);
            ASSERT_FALSE(found.empty()) << below << ", " << radius;
            EXPECT_NEAR(found[0].radius, radius, 2.5) << below;
        }
}

TEST_HERE_AND_ON_DSP(HoughCircles, AreWithinLimits)
{
    const std::vector<u8> image = disk(50, 20);
    EXPECT_EQ(circlesIn(image, 100, 1, 5, 0).size(), 1u);
    for (const u32 radius : {25u, 99u, ~0u - 2, ~0u}) EXPECT_EQ(circlesIn(image, 100, 9, radius, radius).size(), 0u) << radius;
    EXPECT_EQ(circlesIn(image, 100, 0, 5, 40).size(), 0u);
    EXPECT_EQ(circlesIn(std::vector<u8>(10000, 9), 100, 9, 0, 0).size(), 0u);
    for (const u32 width : {0, 1, 2, 3, 4, 5}) EXPECT_EQ(circlesIn(std::vector<u8>(5 * width), width, 9, 0, 40).size(), 0u);
}

/// A long chequered cloth takes hardly longer than its parts: no centre is compared with edges out of its reach.
TEST(HoughCircles, TakeTimeByThePixel)
{
    constexpr u32 width = 64, partHeight = 256, parts = 32;
    std::vector<u8> cloth(width * partHeight * parts);
    for (u32 i = 0; i < cloth.size(); ++i) cloth[i] = (i % width / 8 + i / width / 8) % 2 ? 220 : 20;
    const auto timeOf = [&](u32 height, u32 times) { // of the processor
        const std::clock_t start = std::clock();
        zelCircle circle;
        u32 count;
        for (u32 i = 0; i < times; ++i)
            zelHoughCircleu8C(cloth.data(), width, height, width, &circle, &count, 1, 10, 100, 30, 5, 40, nullptr);
        return f64(std::clock() - start);
    };
    // Other programs can still disturb a measurement. A search that looks at all edges takes 32 times as long in each.
    const auto takesHardlyLonger = [&] { return timeOf(partHeight * parts, 1) < 4 * timeOf(partHeight, parts); };
    bool isFast = false;
    for (u32 attempt = 0; attempt < 10 && !isFast; ++attempt) isFast = takesHardlyLonger();
    EXPECT_TRUE(isFast);
}

TEST(HoughCircles, ComeFromVotes)
{
    std::vector<s32> votes(12 * 12);
    calc_accumDataC(1024, 0, 5 << 10, 5 << 10, 1, 3, 12, votes.data(), 10, 10);
    for (s32 x = 0; x < 12; ++x) EXPECT_EQ(votes[std::size_t(5 * 12 + x)], x >= 2 && x <= 8 && x != 5) << x;
    EXPECT_EQ(std::accumulate(votes.begin(), votes.end(), 0), 6);

    std::minstd_rand random;
    for (const u32 count : {0, 1, 7, 8, 41, 1000}) {
        std::vector<s32> keys(count), order(count);
        for (s32& key : keys) key = s32(random() >> 4) % 50;
        std::iota(order.begin(), order.end(), 0);
        _houghSortDescent32s(order.data(), count, keys.data());
        EXPECT_TRUE(std::ranges::is_sorted(order, std::greater(), [&](s32 i) { return keys[std::size_t(i)]; }));
        std::ranges::sort(order);
        for (u32 i = 0; i < count; ++i) EXPECT_EQ(order[i], s32(i));
    }

    // Equal keys decide which circles an image has, so their order has to stay.
    const s32 equalKeys[] = {5, 9, 5, 7, 5, 9, 7, 5, 9, 5, 7, 5};
    std::vector<s32> order(std::size(equalKeys));
    std::iota(order.begin(), order.end(), 0);
    _houghSortDescent32s(order.data(), u32(order.size()), equalKeys);
    EXPECT_EQ(order, (std::vector<s32>{8, 1, 5, 6, 3, 10, 11, 2, 4, 7, 9, 0}));
}
