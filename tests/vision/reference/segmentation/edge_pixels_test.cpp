// Edge pixels on the rows and columns of a grid.
#include "tests/support/on_dsp.h"
#include "vision/core/rows.h"
#include <gtest/gtest.h>

using Pixels = std::vector<std::pair<u32, u32>>;
constexpr u32 stride = 40, height = 30;

/// Slopes across, or down where `down` says so, and their strength.
struct Field {
    Pixels search(u32 x, u32 y, u32 w, u32 h, u32 grid, f32 threshold = 1, u32 most = 1000) const
    {
        std::vector<u32> found(2 * 256 + 2, 77);
        u32 count = 77;
        tested(zelImageDetectEdgePixelsu8C)(slopes.data(), strength.data(), stride, x, y, w, h, grid, threshold, most, &count,
                                            found.data());
        EXPECT_EQ(found[2 * count], 77u);
        Pixels pixels;
        for (u32 i = 0; i < count; ++i) pixels.push_back({found[2 * i], found[2 * i + 1]});
        return pixels;
    }
    void set(u32 x, u32 y, u32 value, bool down = false)
    {
        strength[y * stride + x] = value;
        slopes[2 * (y * stride + x) + down] = -32768;
    }
    std::vector<s16> slopes = std::vector<s16>(2 * stride * height);
    std::vector<u32> strength = std::vector<u32>(stride * height);
};

TEST_HERE_AND_ON_DSP(EdgePixels, LieOnTheGrid)
{
    Field field;
    for (const u32 x : {5, 8, 10, 14}) field.set(x, 2, 10); // on the first row
    field.set(6, 6, 10, true);
    field.set(7, 7, 10);
    // 8 and 14 are too near to others. Crossings are found twice, but not behind another.
    EXPECT_EQ(field.search(0, 0, 20, 20, 4), (Pixels{{5, 2}, {10, 2}, {6, 6}, {6, 6}, {10, 2}}));
    EXPECT_EQ(field.search(0, 0, 20, 20, 4, 10.5f), Pixels());
    EXPECT_EQ(field.search(0, 0, 20, 20, 4, 10, 1), (Pixels{{5, 2}}));
    EXPECT_EQ(field.search(0, 0, 20, 20, 0), Pixels());
    EXPECT_EQ(field.search(0, 0, 0, 20, 4), Pixels());
    field.set(6, 2, 12); // stronger than its neighbour
    EXPECT_EQ(field.search(0, 0, 6, 1, 4), (Pixels{{6, 2}, {6, 2}}));
}

TEST_HERE_AND_ON_DSP(EdgePixels, AreTheFirstOfEquals)
{
    Field step, shoulder;
    for (const u32 x : {6, 7}) step.set(x, 2, 10);
    for (const u32 x : {6, 7}) shoulder.set(x, 2, 10);
    shoulder.set(8, 2, 12);
    EXPECT_EQ(step.search(0, 0, 12, 1, 5), (Pixels{{6, 2}}));
    EXPECT_EQ(shoulder.search(0, 0, 12, 1, 5), (Pixels{{8, 2}}));
}

TEST_HERE_AND_ON_DSP(EdgePixels, AreFewEnough)
{
    Field field;
    for (u32 y = 0; y < height; ++y)
        for (u32 x = y % 2; x < stride; x += 2) field.set(x, y, 5);
    EXPECT_EQ(field.search(0, 0, stride - 3, height - 3, 1).size(), 256u);
}
