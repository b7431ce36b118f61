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
