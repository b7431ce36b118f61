// Motion of blocks from one image to the next.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include <cmath>
#include <gtest/gtest.h>

constexpr u32 width = 64, height = 48;

namespace {
/// Waves with a dark corner, and the same moved by 3 pixels to the right and 2 up.
struct Images {
    Images()
    {
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                first[y * width + x] = u8(128 + 70 * std::sin(0.3 * x + 0.1 * y) + 55 * std::cos(0.13 * x - 0.35 * y));
        for (u32 y = 0; y < 16; ++y) std::fill_n(&first[y * width], 16, 19);
        for (u32 y = 0; y < height - 2; ++y) std::copy_n(&first[(y + 2) * width], width - 3, &second[y * width + 3]);
    }
    std::vector<u8> first = std::vector<u8>(width * height), second = first;
};
} // namespace

/// Calls with a region, a step of the grid and one of the search.
struct Flow {
    Flow(const Images& images, u32 right, u32 step, u32 searchStep)
        : status(tested(zelTrackBMOpticalFlow16x16u8C)(images.first.data(), images.second.data(), width, height, width, 0, 0,
                                                       right, height, step, 6, 6, searchStep, 0, &count, x, y, toX, toY))
    {
    }
    u32 count = 99, x[200], y[200], toX[200], toY[200];
    s32 status;
};

TEST_HERE_AND_ON_DSP(BlockFlow, FindsWhereBlocksWent)
{
    const Images images;
    for (const u32 searchStep : {1, 2}) {
        const Flow flow(images, width, 16, searchStep);
        EXPECT_EQ(flow.status, 0);
        u32 moved = 0;
        for (u32 i = 0; i < flow.count; ++i) {
            EXPECT_TRUE(flow.x[i] || flow.y[i]) << "dark";
            moved += flow.toX[i] == flow.x[i] + 3 && flow.toY[i] == flow.y[i] - 2;
        }
        EXPECT_GE(moved, 5u); // all but the first row and the last column
    }
}

/// Between the places of large steps, too.
TEST_HERE_AND_ON_DSP(BlockFlow, FindsEveryMovement)
{
    constexpr u32 side = 96;
    const auto hills = [](s32 moveX, s32 moveY) {
        std::vector<u8> image;
        for (s32 y = 0; y < s32(side); ++y)
            for (s32 x = 0; x < s32(side); ++x)
                image.push_back(u8(128 + 55 * std::sin((x - moveX) * 0.15) + 55 * std::sin((y - moveY) * 0.15)));
        return image;
    };
    const std::vector<u8> before = hills(0, 0);
    for (const u32 searchStep : {1, 2, 4, 5, 6, 8}) {
        u32 all = 0, right = 0;
        for (const s32 moveX : {-7, -2, 3, 5})
            for (const s32 moveY : {-6, 0, 1, 7}) {
                const std::vector<u8> after = hills(moveX, moveY);
                u32 count, x[36], y[36], toX[36], toY[36];
                EXPECT_EQ(tested(zelTrackBMOpticalFlow16x16u8C)(before.data(), after.data(), side, side, side, 16, 16, 64, 64,
                                                                16, 10, 10, searchStep, 0, &count, x, y, toX, toY),
                          0);
                for (u32 i = 0; i < count; ++i) right += toX[i] == x[i] + u32(moveX) && toY[i] == y[i] + u32(moveY);
                all += count;
            }
        EXPECT_GE(all, 100u);
        EXPECT_GE(10 * right, 8 * all) << "in steps of " << searchStep << ": " << right << " of " << all;
    }
}

/// Along the side of a plain thing all places look alike.
TEST_HERE_AND_ON_DSP(BlockFlow, TakesTheNearestOfEqualMatches)
{
    std::vector<u8> images[2];
    for (const u32 move : {0u, 3u})
        for (u32 i = 0; i < width * height; ++i) images[move > 0].push_back(i % width < 24 + move ? 200 : 60);
    u32 count, x[20], y[20], toX[20], toY[20];
    tested(zelTrackBMOpticalFlow16x16u8C)(images[0].data(), images[1].data(), width, height, width, 0, 0, width, height, 16, 8,
                                          8, 1, 0, &count, x, y, toX, toY);
    EXPECT_EQ(count, 3u);
    for (u32 i = 0; i < count; ++i) EXPECT_EQ(std::pair(toX[i], toY[i]), std::pair(x[i] + 3, y[i]));
}

TEST_HERE_AND_ON_DSP(BlockFlow, SkipsBlocksThatDoNotMove)
{
    Images images;
    images.second = images.first;
    for (u8& pixel : images.second) pixel = u8(pixel / 2 + 60);
    for (u8& pixel : images.first) pixel = u8(pixel / 2 + 40); // the light changes
    EXPECT_EQ(Flow(images, width, 4, 1).count, 0u);
    EXPECT_EQ(calculateBlockSum16x16C(std::vector<u8>(256, 255).data(), 16), 255u * 256);
}

TEST(BlockFlow, RefusesNonsense)
{
    const Images images;
    const struct {
        u32 right, step, searchStep;
    } cases[] = {{width + 1, 16, 1}, {15, 16, 1}, {width, 0, 1}, {width, 16, 0}};
    for (const auto& [right, step, searchStep] : cases) {
        const Flow flow(images, right, step, searchStep);
        EXPECT_EQ(flow.status, 2);
        EXPECT_EQ(flow.count, 99u);
    }
    const Flow far(images, width, ~0u, ~0u); // one block, and one place to look
    EXPECT_EQ(far.status, 0);
    EXPECT_EQ(far.count, 0u);
}
