// Lines, convex polygons, hulls and rectangles around points.
#include "tests/support/versions.h"
#include "vision/reference/geometry/polygon.h"
#include <array>
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <set>

using Pixels = std::set<Pixel>;

/// What a function draws into a white image, which lies in the middle of memory that must stay as it is.
static Pixels drawn(auto draw, u32 width = 10, u32 height = 10)
{
    constexpr u32 channels = 3;
    const u32 stride = width + 6;
    std::vector<u8> memory(3 * height * stride * channels, 255), before = memory;
    u8* const image = memory.data() + height * stride * channels;
    draw(image, stride * channels);
    Pixels pixels;
    const u8 colour[channels] = {7, 8, 9};
    for (s32 y = 0; y < s32(height); ++y)
        for (s32 x = 0; x < s32(width); ++x) {
            u8* const pixel = image + (y * stride + x) * channels;
            if (std::memcmp(pixel, colour, channels) == 0) {
                pixels.insert({x, y});
                std::memset(pixel, 255, channels);
            }
        }
    EXPECT_EQ(memory, before);
    return pixels;
}
static const u8 colour[] = {7, 8, 9};

static Pixels line(Pixel from, Pixel to)
{
    return drawn([=](u8* image, u32 stride) { zelPolyLine(from, to, 3, colour, image, 10, 10, s32(stride)); });
}
static Pixels polygon(const std::vector<Pixel>& corners, u32 width = 10, u32 height = 10)
{
    const auto values = reinterpret_cast<const u32*>(corners.data());
    return drawn(
        [&](u8* image, u32 stride) {
            tested(zelFillConvexPolyu8C)(u32(corners.size()), values, 3, colour, image, width, height, stride);
        },
        width, height);
}

namespace {
/// The distance from the contour, and the result with and without it.
struct Place {
    f32 distance;
    s16 result;
};
} // namespace
static Place placeOf(Pixel p, const std::vector<Pixel>& corners)
{
    f32 distance;
    u16 result, same;
    const auto values = reinterpret_cast<const u32*>(corners.data());
    tested(zelPointPolygonTestC)(u32(2 * corners.size()), values, u32(p.x), u32(p.y), &distance, &result);
    tested(zelPointPolygonTestC)(u32(2 * corners.size()), values, u32(p.x), u32(p.y), nullptr, &same);
    EXPECT_EQ(result, same) << p.x << ", " << p.y;
    return {distance, s16(result)};
}

static std::vector<Pixel> hullOf(const std::vector<Pixel>& contour)
{
    std::vector<Pixel> hull(contour.size() + 1);
    u32 count = 2; // of the contour before
    const auto values = reinterpret_cast<const u32*>(contour.data());
    tested(zelFindConvexHullC)(values, u32(2 * contour.size()), reinterpret_cast<u32*>(hull.data()), &count, nullptr);
    hull.resize(count / 2);
    return hull;
}

TEST(Polygons, HaveLines)
{
    EXPECT_EQ(line({0, 0}, {4, 2}), (Pixels{{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2}}));
    EXPECT_EQ(line({4, 2}, {0, 0}), line({0, 0}, {4, 2}));
    EXPECT_EQ(line({3, 8}, {2, 5}), (Pixels{{2, 5}, {2, 6}, {3, 7}, {3, 8}}));
    EXPECT_EQ(line({5, 5}, {5, 5}), (Pixels{{5, 5}}));
    EXPECT_EQ(line({-5, 3}, {20, 3}).size(), 10u);
    EXPECT_EQ(line({-5, 3}, {-1, 20}), Pixels());
    EXPECT_EQ(line({-3, 4}, {4, -3}), (Pixels{{0, 1}, {1, 0}}));
    const Pixels flat = line({-2000000000, 9}, {2000000000, 0});
    EXPECT_EQ(flat.size(), 10u);
    for (const Pixel p : flat) EXPECT_TRUE(p.y == 4 || p.y == 5);
}

TEST_HERE_AND_ON_DSP(Polygons, KnowTheWayAround)
{
    EXPECT_TRUE(v_cross_sgn(0, 0, 0, 9, 9, 9));
    EXPECT_FALSE(v_cross_sgn(0, 0, 9, 0, 9, 9));
    EXPECT_TRUE(v_collinear(-2000000000, -2000000000, 0, 0, 2000000000, 2000000000));
    EXPECT_FALSE(v_collinear(-2000000000, -2000000000, 0, 0, 2000000000, 1999999999));

    const std::vector<Pixel> square = {{-5, -5}, {5, -5}, {5, 5}, {-5, 5}};
    const struct {
        Pixel p;
        f32 distance;
        s16 result;
    } cases[] = {{{0, 0}, 5, 1},   {{5, 5}, 0, 0},   {{-5, 2}, 0, 0}, {{3, -5}, 0, 0},
                 {{8, 2}, -3, -1}, {{8, 9}, -5, -1}, {{-4, 4}, 1, 1}};
    for (const auto& [p, distance, result] : cases) {
        const Place place = placeOf(p, square);
        EXPECT_EQ(place.distance, distance) << p.x << ", " << p.y;
        EXPECT_EQ(place.result, result) << p.x << ", " << p.y;
    }
}

TEST_HERE_AND_ON_DSP(Polygons, HaveHulls)
{
    EXPECT_EQ(hullOf({{0, 0}, {2, 0}, {2, -3}, {2, 0}, {4, 0}, {4, 4}, {0, 4}}),
              (std::vector<Pixel>{{0, 4}, {4, 4}, {4, 0}, {2, -3}, {0, 0}, {0, 4}}));
    EXPECT_EQ(hullOf({{0, 0}, {1, 1}, {2, 2}, {3, 3}}).size(), 0u);
    EXPECT_EQ(hullOf({{0, 0}, {1, 1}}).size(), 0u);
}

TEST_HERE_AND_ON_DSP(Polygons, HaveAnyShape)
{
    EXPECT_EQ(polygon({{2, 2}, {5, 2}}), (Pixels{{2, 2}, {3, 2}, {4, 2}, {5, 2}}));
    EXPECT_EQ(polygon({{-30, -30}, {40, -30}, {40, -10}}), Pixels());
    EXPECT_EQ(polygon({{0, -5}, {3, -1}, {0, 5}, {-3, -1}}, 10, 0), Pixels());
    EXPECT_EQ(polygon({{-2000000000, -2000000000}, {2000000000, -2000000000}, {0, 2000000000}}).size(), 100u);
}

/// Pixels well inside are filled, those well outside are not, and those on the contour are.
TEST(Polygons, AreFilled)
{
    std::minstd_rand random;
    for (int turn = 0; turn < 200; ++turn) {
        std::vector<Pixel> points(3 + turn % 9);
        for (Pixel& p : points) p = {s32(random() % 60) - 10, s32(random() % 40) - 10};
        const std::vector<Pixel> hull = hullOf(points);
        if (hull.empty()) continue;
        for (const Pixel p : points) ASSERT_GE(placeOf(p, hull).result, 0);
        const Pixels filled = polygon({hull.begin(), hull.end() - 1}, 40, 20);
        for (s32 y = 0; y < 20; ++y)
            for (s32 x = 0; x < 40; ++x) {
                const Place place = placeOf({x, y}, hull);
                const bool isFilled = filled.contains({x, y});
                ASSERT_TRUE(place.distance >= 0 ? isFilled : place.distance > -1.5f || !isFilled)
                    << turn << ": " << x << ", " << y << " lies " << place.distance << " inside";
            }
    }
}

using PolygonsInTwoVersions = Versions;
TEST_F(PolygonsInTwoVersions, HaveTheSameRectangle)
{
    SAME(zelBoundingRectangle, a(2 * w, 1), w, d(1, 1), nullptr, e(1, 1), f(1, 1));
}

TEST(Polygons, HaveARectangleAroundThem)
{
    const u32 points[] = {3, 7, 10, 2, 4, 4, 0, ~0u};
    u32 x = 9, y = 9, width = 9, height = 9;
    zelBoundingRectangleC(points, 3, &x, &y, &width, &height);
    EXPECT_EQ((std::array{x, y, width, height}), (std::array{3u, 2u, 7u, 5u}));
    zelBoundingRectangleC(points, 4, nullptr, nullptr, nullptr, &height);
    EXPECT_EQ(height, ~0u - 2);
    zelBoundingRectangleC(points, 0, &x, &y, &width, &height);
    EXPECT_EQ((std::array{x, y, width, height}), (std::array{0u, 0u, 0u, 0u}));
}
