// Straight pieces of edges, and the edges that a line crosses.
#include "tests/support/on_dsp.h"
#include "vision/core/rows.h"
#include "vision/reference/segmentation/line_segments.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <random>

struct EdgePicture {
    EdgePicture(u32 width, u32 height, const std::function<f32(f32, f32)>& brightness, int noise = 0)
        : width(width), height(height)
    {
        std::minstd_rand random(7);
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                pixels.push_back(
                    u8(brightness(f32(x), f32(y)) + (noise ? f32(int(random() >> 8) % (2 * noise + 1) - noise) : 0)));
    }
    zelPyramidLevel_v2 level() { return {pixels.data(), width, height, width}; }
    std::vector<zelLineSegment> segments(u32 minLength, u32 most = 100, u32* indices = nullptr, u32 doBlur = 0)
    {
        const zelPyramidLevel_v2 own = level();
        return segmentsIn(&own, 1, minLength, most, indices, doBlur);
    }
    static std::vector<zelLineSegment> segmentsIn(const zelPyramidLevel_v2* levels, u32 count, u32 minLength, u32 most = 100,
                                                  u32* indices = nullptr, u32 doBlur = 0)
    {
        std::vector<zelLineSegment> found(most);
        u32 number = 77;
        EXPECT_EQ(tested(zelImageDetectLineSegmentsu8C)(levels, count, doBlur, minLength, 10, most, indices, found.data(),
                                                        &number, 0.9f),
                  0);
        found.resize(number);
        return found;
    }
    u32 width, height;
    std::vector<u8> pixels;
};
static f32 lengthOf(const zelLineSegment& s) { return std::hypot(s.endX - s.startX, s.endY - s.startY); }

/// Whichever side is bright, and also with noise, where angles lie on both sides of half a turn.
TEST_HERE_AND_ON_DSP(LineSegments, FollowEdges)
{
    for (const bool isLeft : {false, true})
        for (const int noise : {0, 4}) {
            EdgePicture picture(64, 64, [=](f32 x, f32) { return (x < 32) == isLeft ? 150 : 50; }, noise);
            std::vector<u32> indices(100 * 128, 9);
            const auto found = picture.segments(30, 100, indices.data());
            ASSERT_EQ(found.size(), 1u) << isLeft << noise;
            EXPECT_GT(lengthOf(found[0]), 50);
            EXPECT_NEAR(found[0].startX, 31, 1);
            EXPECT_NEAR(found[0].endX, 31, 1);
            EXPECT_NEAR(std::abs(found[0].cos), 1, 0.02);
            EXPECT_EQ(found[0].index, 0);
            for (u32 i = 0; i < found[0].count; ++i) EXPECT_NEAR(indices[i] % 64, 31, 1);
            EXPECT_EQ(indices[found[0].count], 0u);
        }
}

TEST_HERE_AND_ON_DSP(LineSegments, RunBetweenThePixelsOfSoftEdges)
{
    for (const bool isUpright : {true, false})
        for (const u32 doBlur : {0, 1}) {
            EdgePicture picture(64, 64, [=](f32 x, f32 y) { return 50 * std::clamp((isUpright ? x : y) - 31, 0.f, 2.f); });
            const auto found = picture.segments(10, 100, nullptr, doBlur);
            ASSERT_FALSE(found.empty()) << isUpright << doBlur;
            EXPECT_EQ(isUpright ? found[0].startX : found[0].startY, 31.5f);
            EXPECT_EQ(isUpright ? found[0].endX : found[0].endY, 31.5f);
        }

    // On the larger image the points of this one lie in rows that are two apart.
    EdgePicture fine(64, 64, [](f32, f32 y) { return 40 * std::clamp(y - 29, 0.f, 4.f); });
    EdgePicture coarse(32, 32, [](f32, f32 y) { return 40 * std::clamp(2 * y + 0.5f - 29, 0.f, 4.f); });
    const zelPyramidLevel_v2 levels[] = {fine.level(), coarse.level()};
    const auto found = EdgePicture::segmentsIn(levels, 2, 10);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_NEAR(found[0].startY, 31, 0.5);
}

TEST_HERE_AND_ON_DSP(LineSegments, AreExactOnTheLargerImage)
{
    for (const f32 slope : {0.5f, -0.5f}) {
        const auto edge = [=](f32 scale) {
            return [=](f32 x, f32 y) {
                const f32 side = (x + 0.5f) * scale - 100 - slope * ((y + 0.5f) * scale - 100); // in pixels of the larger image
                return 50 + 150 * std::clamp(0.5f + side / scale, 0.0f, 1.0f);
            };
        };
        EdgePicture fine(200, 200, edge(1)), coarse(100, 100, edge(2));
        const zelPyramidLevel_v2 levels[] = {fine.level(), coarse.level()};
        const auto found = EdgePicture::segmentsIn(levels, 2, 50);
        ASSERT_EQ(found.size(), 1u) << slope;
        for (const auto& [x, y] : {std::pair{found[0].startX, found[0].startY}, {found[0].endX, found[0].endY}})
            EXPECT_NEAR(x, 100 + slope * (y - 100), 1.5) << slope;
    }
}

/// At the corner where the search begins, the brightness rises in another direction than along the sides.
TEST_HERE_AND_ON_DSP(LineSegments, FollowAllSidesOfARectangle)
{
    const struct {
        f32 degrees, centreX, centreY, halfWidth, halfHeight;
    } cases[] = {{0, 115.125f, 100, 45.125f, 30}, {0, 115.25f, 100.25f, 44.75f, 29.75f},
                 {-0.7f, 120, 100, 45, 35},       {0.4f, 120, 100, 45, 35},
                 {33, 120, 100, 40, 25},          {89.5f, 120, 100, 35, 45}};
    for (const auto& [degrees, centreX, centreY, halfWidth, halfHeight] : cases) {
        const f32 cos = std::cos(degrees * 0.01745329f), sin = std::sin(degrees * 0.01745329f);
        const auto box = [=](f32 scale) {
            return [=](f32 x, f32 y) {
                const f32 u = (x + 0.5f) * scale - centreX, v = (y + 0.5f) * scale - centreY;
                const auto covered = [=](f32 inside) { return std::clamp(0.5f + inside / scale, 0.0f, 1.0f); };
                return 50 + 100 * covered(halfWidth - std::abs(u * cos + v * sin)) *
                                covered(halfHeight - std::abs(v * cos - u * sin));
            };
        };
        EdgePicture fine(240, 200, box(1)), coarse(120, 100, box(2));
        const zelPyramidLevel_v2 levels[] = {fine.level(), coarse.level()};
        for (const u32 count : {1, 2})
            for (const u32 doBlur : {0, 1}) {
                const auto found = EdgePicture::segmentsIn(levels, count, 10, 100, nullptr, doBlur);
                f32 length = 0;
                for (const zelLineSegment& segment : found) length += lengthOf(segment);
                EXPECT_EQ(found.size(), 4u) << degrees << ", " << centreX << ": " << count << doBlur;
                EXPECT_NEAR(length, 4 * (halfWidth + halfHeight), 0.1f * length)
                    << degrees << ", " << centreX << ": " << count << doBlur;
            }
    }
}

TEST_HERE_AND_ON_DSP(LineSegments, AreFoundInRowsWithoutGaps)
{
    EdgePicture picture(64, 64, [](f32, f32 y) { return y < 32 ? 50 : 150; }),
        half(32, 32, [](f32, f32 y) { return y < 16 ? 50 : 150; });
    const zelPyramidLevel_v2 levels[] = {picture.level(), half.level()};
    zelPyramidLevel_v2 packed[] = {levels[0], levels[1]};
    packed[0].stride = packed[1].stride = 0;
    for (const u32 count : {1, 2})
        for (const u32 doBlur : {0, 1}) {
            const auto found = EdgePicture::segmentsIn(packed, count, 10, 100, nullptr, doBlur);
            EXPECT_FALSE(found.empty());
            EXPECT_EQ(found.size(), EdgePicture::segmentsIn(levels, count, 10, 100, nullptr, doBlur).size());
        }
}

TEST_HERE_AND_ON_DSP(LineSegments, AreWithinLimits)
{
    EdgePicture step(220, 220, [](f32 x, f32) { return x < 110 ? 50 : 150; });
    EXPECT_EQ(step.segments(200).size(), 1u);
    EXPECT_EQ(step.segments(300).size(), 0u);
    EXPECT_EQ(step.segments(100, 2, nullptr, 1).size(), 1u);
    for (const u32 most : {0, 1}) EXPECT_EQ(step.segments(200, most).size(), 0u);
    for (const u32 size : {0, 1, 8})
        EXPECT_EQ(EdgePicture(size, size, [](f32 x, f32) { return 30 * x; }).segments(0).size(), 0u);

    s32 x = 0, y = 0;
    EXPECT_EQ(getMaximaCoordinatesNxN(step.pixels.data(), 220, 220, 2, 1, 0, &x, &y, nullptr), 3);
    x = 108;
    y = 50;
    EXPECT_EQ(getMaximaCoordinatesNxN(step.pixels.data(), 220, 220, 2, 1, 0, &x, &y, nullptr), 0);
    EXPECT_EQ(x, 109);
    EXPECT_EQ(getMaximaCoordinatesNxN(step.pixels.data(), 220, 220, 2, 0, 1, &x, &y, nullptr), 1);
    for (const auto& [cos, sin] : {std::pair(1.f, NAN), {NAN, 1.f}, {INFINITY, 1.f}, {0.f, 0.f}})
        EXPECT_EQ(getMaximaCoordinatesNxN(step.pixels.data(), 220, 220, 2, cos, sin, &x, &y, nullptr), 1);
}

TEST_HERE_AND_ON_DSP(LineSegments, AreCrossed)
{
    EdgePicture step(64, 64, [](f32 x, f32) { return x < 32 ? 0 : 100; }), ramp(64, 64, [](f32 x, f32) { return 4 * x; });
    f32 maxima[5];
    u32 count = 77;
    const auto search = [&](const EdgePicture& picture, f32 x, f32 dirX, f32 dirY, u32 N = 10, u32 most = 5) {
        const f32 pos[] = {x, 30}, dir[] = {dirX, dirY};
        return tested(zelFindMultipleMaximau8C)(picture.pixels.data(), 64, 64, 0, pos, dir, N, most, 10, maxima, &count, 0.5f);
    };
    EXPECT_EQ(search(step, 30, 1, 0), 0);
    EXPECT_TRUE(count == 1 && maxima[0] == 2);
    EXPECT_EQ(search(ramp, 30, 1, 0), 0);
    EXPECT_EQ(count, 0u);
    for (const f32 x : {12.0f, 52.0f}) EXPECT_EQ(search(step, x, 1, 0), 0) << x; // as near to the border as can be
    count = 77;
    for (const f32 x : {11.0f, 53.0f, -1e9f, std::nanf("")}) EXPECT_EQ(search(step, x, 1, 0), 1);
    EXPECT_EQ(search(step, 30, 1, 0, ~0u), 1);
    EXPECT_EQ(search(step, 30, 0, 0, 64 + 64 + 1), 1);
    EXPECT_EQ(count, 77u);
    EXPECT_EQ(search(step, 30, 0, 0, 64 + 64), 0);
    EXPECT_EQ(search(step, 30, 1, 0, 0), 0);
    EXPECT_EQ(search(step, 30, 1, 0, 10, 0), 0);
    EXPECT_EQ(count, 0u);
}

/// Soft bars that are 10 pixels apart, whichever way they are turned.
TEST_HERE_AND_ON_DSP(LineSegments, AreCrossedOnceOnTheSlant)
{
    for (int degrees = 0; degrees < 360; degrees += 15) {
        const f32 angle = f32(degrees) * f32(M_PI) / 180, cos = std::cos(angle), sin = std::sin(angle);
        EdgePicture bars(100, 100, [=](f32 x, f32 y) {
            const f32 along = (x - 50) * cos + (y - 50) * sin;
            return 120 + 100 * std::clamp(3 * std::sin(along * f32(M_PI) / 5), -1.f, 1.f);
        });
        const f32 centre[] = {50, 50}, direction[] = {cos, sin};
        f32 places[50];
        u32 count = 0;
        EXPECT_EQ(tested(zelFindMultipleMaximau8C)(bars.pixels.data(), 100, 100, 100, centre, direction, 45, 50, 20, places,
                                                   &count, 0.5f),
                  0);
        EXPECT_EQ(count, 9u) << degrees;
        for (u32 i = 0; i < std::min(count, 9u); ++i) EXPECT_NEAR(places[i], 10 * f32(i) - 40, 1) << degrees;
    }
}

TEST(LineSegments, HaveAngles)
{
    const struct {
        std::size_t i, j;
        u16 angle;
    } cases[] = {{0, 0, 0}, {5, 0, 0}, {0, 9, 6433}, {1, 1, 3216}, {1, 2, 4534}, {2, 1, 1899}, {127, 1, 32}, {3, 127, 6337}};
    for (const auto& [i, j, angle] : cases) EXPECT_EQ(atan2fInt16[i][j], angle) << i << ", " << j;
}
