// Lines that edge pixels vote for, tile by tile.
#include "tests/support/on_dsp.h"
#include "vision/core/rows.h"
#include "vision/reference/segmentation/hough_line.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

struct Canvas {
    Canvas(u32 width, u32 height) : width(width), height(height), pixels(width * height) {}
    Canvas& line(f32 x0, f32 y0, f32 x1, f32 y1)
    {
        const int steps = int(std::max(std::abs(x1 - x0), std::abs(y1 - y0)));
        for (int i = 0; i <= steps; ++i) {
            const f32 part = f32(i) / f32(steps);
            pixels[u32(std::lround(y0 + part * (y1 - y0))) * width + u32(std::lround(x0 + part * (x1 - x0)))] = 255;
        }
        return *this;
    }
    std::vector<zelLine> lines(u32 most = 100, f32 threshold = 1) const
    {
        std::vector<zelLine> found(most);
        u32 count = 77;
        tested(zelHoughLineu8C)(pixels.data(), width, height, width, threshold, most, &count, found.data());
        found.resize(count);
        return found;
    }
    u32 width, height;
    std::vector<u8> pixels;
};

/// Lines in all directions, through whole and cut tiles, are found in one piece.
TEST_HERE_AND_ON_DSP(HoughLines, GoThroughTiles)
{
    const f32 cases[][4] = {{40, 0, 40, 149}, {0, 40, 199, 40}, {0, 0, 149, 149},  {149, 0, 0, 149},  {10, 5, 190, 60},
                            {190, 5, 10, 60}, {20, 0, 90, 149}, {120, 0, 60, 149}, {0, 147, 199, 147}};
    for (const auto& [x0, y0, x1, y1] : cases) {
        const auto lines = Canvas(200, 150).line(x0, y0, x1, y1).lines();
        ASSERT_EQ(lines.size(), 1u) << x0 << ", " << y0 << " to " << x1 << ", " << y1;
        const f32 line[] = {x0, y0, x1, y1}, length = std::hypot(x1 - x0, y1 - y0);
        const f32 first[] = {lines[0].startY, lines[0].startX}, last[] = {lines[0].endY, lines[0].endX};
        EXPECT_LT(calcDistOfPointFromLine(first, line), 2) << x0 << ", " << y0;
        EXPECT_LT(calcDistOfPointFromLine(last, line), 2) << x0 << ", " << y0;
        EXPECT_GT(std::hypot(first[0] - last[0], first[1] - last[1]), length * 0.8f) << x0 << ", " << y0;
    }
}

TEST_HERE_AND_ON_DSP(HoughLines, AreWithinLimits)
{
    Canvas canvas(200, 150);
    for (f32 y = 10; y < 150; y += 30) canvas.line(0, y, 199, y);
    EXPECT_EQ(canvas.lines().size(), 5u);
    EXPECT_EQ(canvas.lines(2).size(), 2u);
    EXPECT_EQ(canvas.lines(0).size(), 0u);
    EXPECT_EQ(canvas.lines(100, 3.1f).size(), 0u); // more votes than a row of a tile has
    for (const f32 threshold : {1e30f, -1e30f, std::nanf("")}) canvas.lines(5, threshold);
    for (const u32 size : {0, 1, 2, 33}) EXPECT_EQ(Canvas(size, size).lines().size(), 0u);
    Canvas full(33, 65);
    std::ranges::fill(full.pixels, 1);
    full.lines(3, -1);
}

/// The ends of a chord lie on the line and on the edges of the tile.
TEST(HoughLines, CrossTheEdgesOfTiles)
{
    const u16 sizes[][2] = {{32, 32}, {1, 32}, {32, 5}};
    for (const auto& size : sizes)
        for (int i = 0; i < 64; ++i)
            for (f32 distance = 0; distance < 45; ++distance) {
                const f32 angle = f32(i) * 0.049087387f, corner = i < 32 ? 0 : size[0];
                f32 ends[2][2];
                const auto findEnds = i < 32 ? getLineCoordsInTileFromUpperLeft : getLineCoordsInTileFromUpperRight;
                findEnds(size, ends[0], ends[1], angle, distance);
                if (ends[0][0] == -1) continue;
                for (const auto& [y, x] : ends)
                    EXPECT_NEAR((x - corner) * std::cos(angle) + y * std::sin(angle), distance, 0.01) << i << ", " << distance;
            }
    const f32 y[] = {0, 1, 2}, x[] = {5, 7, 9};
    f32 slope, intercept;
    linearRegression(x, y, 3, &slope, &intercept);
    EXPECT_TRUE(slope == 2 && intercept == 5);
    u32 list[3] = {};
    for (const u32 votes : {5, 9, 7, 8}) addLineIdxToList(votes, 1, list);
    EXPECT_TRUE(list[0] == (9 << 16) + 1 && list[2] == (7 << 16) + 1);
}
