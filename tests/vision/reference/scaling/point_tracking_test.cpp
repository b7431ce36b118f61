// Points followed through the pyramids of two images.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/reference/features/refine.h"
#include "vision/reference/scaling/point_tracking.h"
#include <array>
#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <random>

/// A pyramid of soft waves, moved by any distance. Its rows have gaps of 3 bytes.
struct Waves {
    static constexpr u32 width = 160, height = 120, levels = 3;
    explicit Waves(f32 moveX = 0, f32 moveY = 0)
    {
        u32 w = width, h = height;
        for (u32 i = 0; i < levels; ++i, w /= 2, h /= 2) {
            pixels[i].resize((w + 3) * h);
            pyramid[i] = {pixels[i].data(), w, h, w + 3};
            if (i) zelScaleDownBy2Gaussian5x5u8_v2C(pixels[i - 1].data(), 2 * w, 2 * h, 2 * w + 3, pixels[i].data(), w + 3);
            else
                for (u32 y = 0; y < h; ++y)
                    for (u32 x = 0; x < w; ++x) {
                        const f32 u = f32(x) - moveX, v = f32(y) - moveY;
                        pixels[0][y * (w + 3) + x] =
                            u8(128.5f + 50 * std::sin(u * 0.19f + 1) * std::cos(v * 0.23f) +
                               40 * std::sin((u + 2 * v) * 0.11f) + 20 * std::cos((2 * u - v) * 0.31f));
                    }
        }
    }
    const u8* image() const { return pixels[0].data(); }

    std::vector<u8> pixels[levels];
    zelPyramidLevel_v2 pyramid[levels];
};

struct Track {
    f32 x, y;
    s32 status = 7;
    zelStatus result;

    struct How {
        s32 window = 11, levels = Waves::levels;
        const f32* estimate = nullptr;
        zelTerminationCriteria until = ZELVI_TERM_BOTH;
        s32 iterations = 30;
    };
    Track(const Waves& first, const Waves& second, f32 fromX, f32 fromY, const How& how)
    {
        const f32 from[] = {fromX, fromY};
        f32 to[2] = {};
        result = zelTrackLKOpticalFlowu8_v3C(first.image(), second.image(), 0, 0, 0, first.pyramid, second.pyramid, from,
                                             how.estimate, to, &status, 1, how.window, how.window, how.levels, how.until,
                                             how.iterations, 0.0001f, how.estimate != nullptr);
        x = to[0];
        y = to[1];
    }
};

TEST(PointTracking, FollowsPoints)
{
    const Waves first, second(2.3f, -2.3f);
    for (f32 y = 8; y < 112; y += 8)
        for (f32 x = 8; x < 152; x += 8)
            for (const s32 window : {4, 11}) {
                const Track track(first, second, x, y, {.window = window});
                EXPECT_EQ(track.status, 1);
                const f32 error = window < 5 ? 0.5f : 0.25f;
                EXPECT_NEAR(track.x, x + 2.3f, error);
                EXPECT_NEAR(track.y, y - 2.3f, error);
            }
    Waves withoutSizes = second;
    for (u32 i = 0; i < Waves::levels; ++i) withoutSizes.pyramid[i] = {withoutSizes.pixels[i].data(), 0, 0, 0};
    EXPECT_EQ(Track(first, withoutSizes, 80, 60, {}).x, Track(first, second, 80, 60, {}).x);

    const f32 estimate[] = {82, 57.8f};
    const Track::How estimated{.levels = 1, .estimate = estimate, .until = ZELVI_TERM_EPSILON, .iterations = 0};
    EXPECT_NEAR(Track(first, second, 80, 60, estimated).x, 82.3f, 0.1f);
    const Track inPlace(first, second, 80, 60, {.levels = 0});
    EXPECT_EQ(inPlace.status, 1);
    EXPECT_EQ(inPlace.x, 80);
}

/// The slopes inside a patch, pixel by pixel.
static void findSlopes(const std::vector<f32>& patch, s32 width, s32 height, std::vector<f32>& across, std::vector<f32>& down)
{
    constexpr f32 outer = 0.09375f, inner = 0.3125f;
    for (s32 y = 1; y < height - 1; ++y)
        for (s32 x = 1; x < width - 1; ++x) {
            const auto at = [&](s32 dx, s32 dy) { return patch[std::size_t((y + dy) * width + x + dx)]; };
            const auto smooth = [&](s32 dx) { return (at(dx, 1) + at(dx, -1)) * outer + at(dx, 0) * inner; };
            const auto slope = [&](s32 dx) { return at(dx, 1) - at(dx, -1); };
            across.push_back(smooth(1) - smooth(-1));
            down.push_back((slope(-1) + slope(1)) * outer + slope(0) * inner);
        }
}

TEST(PointTracking, SlopesAreThoseOfTheirDefinition)
{
    std::minstd_rand random;
    for (const s32 width : {3, 5, 7, 11, 23}) {
        constexpr s32 height = 6;
        std::vector<f32> patch(std::size_t(width * height)), work(std::size_t(2 * width)), expected[2], found[2];
        for (f32& pixel : patch) pixel = f32(random() % 65536) / 257;
        findSlopes(patch, width, height, expected[0], expected[1]);
        for (std::vector<f32>& slopes : found) slopes.resize(expected[0].size());
        calcIxIy_32fV(patch.data(), found[0].data(), found[1].data(), work.data(), width, height);
        EXPECT_EQ(found[0], expected[0]) << width;
        EXPECT_EQ(found[1], expected[1]) << width;
    }
}

/// Where one step leads from a point whose window lies inside both images. The sums grow pixel by pixel.
static std::array<f32, 2> stepFrom(const Waves& first, const Waves& second, f32 x, f32 y, s32 window)
{
    const auto patchOf = [&](const Waves& waves, s32 size) {
        std::vector<f32> patch(std::size_t(size * size));
        getRectSubPix(waves.image(), Waves::width, Waves::height, Waves::width + 3, patch.data(), u32(size), u32(size),
                      x - 0.5f, y - 0.5f);
        return patch;
    };
    const std::vector<f32> known = patchOf(first, window + 2), seen = patchOf(second, window);
    std::vector<f32> across, down;
    findSlopes(known, window + 2, window + 2, across, down);
    f32 xx = 0, xy = 0, yy = 0, toX = 0, toY = 0;
    for (s32 i = 0; i < window * window; ++i) {
        const f32 difference = known[std::size_t((i / window + 1) * (window + 2) + i % window + 1)] - seen[std::size_t(i)];
        const f32 dx = across[std::size_t(i)], dy = down[std::size_t(i)];
        xx += dx * dx;
        xy += dx * dy;
        yy += dy * dy;
        toX += difference * dx;
        toY += difference * dy;
    }
    const f32 inverse = 1 / (xx * yy - xy * xy);
    return {x + (yy * toX - xy * toY) * inverse, y + (xx * toY - xy * toX) * inverse};
}

/// Bit for bit: other sums would lead to places a little beside these.
TEST(PointTracking, TakesTheStepsOfItsDefinition)
{
    const Waves first, second(0.4f, -0.3f);
    for (const s32 window : {5, 7, 9, 11, 15, 21})
        for (f32 y = 15; y < 100; y += 9.3f)
            for (f32 x = 15; x < 140; x += 11.7f) {
                const Track track(first, second, x, y, {.window = window, .levels = 1, .iterations = 1});
                EXPECT_EQ((std::array{track.x, track.y}), stepFrom(first, second, x, y, window)) << "window " << window;
            }
}

TEST(PointTracking, LosesPoints)
{
    const Waves waves;
    Waves grey, incomplete;
    for (auto& level : grey.pixels) std::fill(level.begin(), level.end(), 90);
    incomplete.pyramid[1].ptr = nullptr;
    // Wherever they are lost, they stay near their place.
    const struct {
        const Waves& image;
        f32 x, y;
        s32 window, status;
    } cases[] = {{grey, 50, 50, 11, -2},    {waves, -50, 3, 11, -4},      {waves, 3, std::nanf(""), 11, -4},
                 {waves, 1e30f, 3, 11, -4}, {incomplete, 50, 50, 11, -4}, {waves, 50, 50, 3, 7}};
    for (const auto& [image, x, y, window, status] : cases) {
        const Track track(image, waves, x, y, {.window = window});
        EXPECT_EQ(track.result, ZELVI_SUCCESS);
        EXPECT_EQ(track.status, status) << x << ", " << y;
        EXPECT_TRUE(std::isnan(y) || std::hypot(track.x - x, track.y - y) < 1) << x << ", " << y << ": " << track.x;
    }
    EXPECT_EQ(Track(waves, waves, 50, 50, {.window = s32(0x7FFFFFFF)}).result, ZELVI_ERROR_NO_MEMORY);
}

/// The older functions give the same points. One of them has no strides.
TEST(PointTracking, IsTheSameInAllFunctions)
{
    const Waves first, second(2.3f, -2.3f);
    std::vector<u8> packed[2];
    for (const Waves* waves : {&first, &second})
        for (u32 y = 0; y < Waves::height; ++y) {
            const u8* const row = &waves->pixels[0][y * (Waves::width + 3)];
            packed[waves == &second].insert(packed[waves == &second].end(), row, row + Waves::width);
        }
    const zelPyramidLevel level{nullptr, Waves::width, Waves::height};
    const f32 from[] = {40, 50, 90, 70};
    f32 to[3][4];
    s32 status[2];
    constexpr u32 w = Waves::width, h = Waves::height;
    hereAndOnDsp(
        [&](auto* withStrides, auto* withEstimates) {
            for (int row = 377; row <= 378; ++row) // here both have the same function
                tested(zelTrackLKOpticalFlowf32C)(packed[0].data(), packed[1].data(), w, h, &level, &level, nullptr, nullptr,
                                                  from, to[0], status, 2, 9, 9, 20, 1, 0, 0, 0, 0);
            withStrides(first.image(), second.image(), w, h, w + 3, first.pyramid, second.pyramid, from, to[1], status, 2, 9, 9,
                        20, 1);
            withEstimates(first.image(), second.image(), w, h, w + 3, first.pyramid, second.pyramid, from, from, to[2], status,
                          2, 9, 9, 1, ZELVI_TERM_ITERATIONS, 20, 9, 0);
            EXPECT_NEAR(to[0][2], 92.3f, 0.25f);
            EXPECT_EQ(std::memcmp(to[0], to[1], sizeof to[0]), 0);
            EXPECT_EQ(std::memcmp(to[0], to[2], sizeof to[0]), 0);
        },
        zelTrackLKOpticalFlowu8_v2C, zelTrackLKOpticalFlowu8_v3C);
}

/// The inner routines work in the caller's memory, and begin where the result goes.
TEST(PointTracking, IsTheSameInTheInnerRoutines)
{
    const Waves first, second(2.3f, -2.3f);
    const f32 from[] = {80, 60}, estimate[] = {81, 59};
    constexpr s32 levels = Waves::levels, bytes = 20 * levels + 4 * (13 * 13 + 3 * 11 * 11);
    std::vector<f32> scratch(bytes / 4);
    using Found = std::tuple<f32, f32, s32>;
    const auto found = [&](auto function) {
        f32 to[] = {estimate[0], estimate[1]};
        s32 status = 7;
        function(to, &status);
        return Found(to[0], to[1], status);
    };
    const auto expected = [&](zelTerminationCriteria until) {
        const Track track(first, second, from[0], from[1], {.estimate = estimate, .until = until, .iterations = 1});
        return Found(track.x, track.y, 1);
    };
    const auto third = [&](s32 until, s32 half, void* memory, s32 size) {
        return found([&](f32* to, s32* status) {
            lkOpticalFlow_v3(first.image(), second.image(), 0, 0, 0, first.pyramid, second.pyramid, from, 0.0001f, to, status,
                             1, half, 5, 1, levels, memory, size, until);
        });
    };
    EXPECT_NE(expected(ZELVI_TERM_EPSILON), expected(ZELVI_TERM_ITERATIONS));
    for (const auto until : {ZELVI_TERM_ITERATIONS, ZELVI_TERM_EPSILON, ZELVI_TERM_BOTH})
        EXPECT_EQ(third(until, 5, scratch.data(), bytes), expected(until));
    const Found unwritten(estimate[0], estimate[1], 7);
    EXPECT_EQ(third(0, 5, scratch.data(), bytes - 1), unwritten);
    EXPECT_EQ(third(0, 5, nullptr, bytes), unwritten);
    EXPECT_EQ(third(0, 1, scratch.data(), bytes), unwritten);
    EXPECT_EQ(third(0, INT32_MAX, scratch.data(), bytes), unwritten);

    EXPECT_EQ(found([&](f32* to, s32* status) {
                  lkOpticalFlow_v2(first.image(), second.image(), 0, 0, 0, first.pyramid, second.pyramid, from, to, status, 1,
                                   5, 5, 1, levels, scratch.data(), bytes);
              }),
              expected(ZELVI_TERM_ITERATIONS));

    zelPyramidLevel packed[2][levels]; // the gaps count as pixels; no window reaches them
    for (s32 i = 0; i < levels; ++i) {
        packed[0][i] = {first.pyramid[i].ptr, first.pyramid[i].stride, first.pyramid[i].height};
        packed[1][i] = {second.pyramid[i].ptr, second.pyramid[i].stride, second.pyramid[i].height};
    }
    EXPECT_EQ(found([&](f32* to, s32* status) {
                  lkOpticalFlow(first.image(), second.image(), 0, 0, packed[0], packed[1], from, to, status, 1, 5, 5, 1, levels,
                                scratch.data(), bytes);
              }),
              expected(ZELVI_TERM_ITERATIONS));
}

TEST(PointTracking, CutsWindowsAndPatchesToTheImage)
{
    using Sides = std::array<s32, 4>; // left, top, right, bottom
    const struct {
        f32 x, y;
        Sides inside;
    } windows[] = {{10.5f, 5, {0, 0, 7, 5}},
                   {-0.5f, 1.9f, {4, 1, 7, 5}},
                   {18, 9.2f, {0, 0, 5, 3}},
                   {30, -9, {0, 11, -7, 5}},
                   {NAN, 5, {}}};
    for (const auto& [x, y, inside] : windows) {
        Sides s;
        intersect(x, y, 3, 2, 20, 10, &s[0], &s[1], &s[2], &s[3]);
        EXPECT_EQ(s, inside) << x << ", " << y;
    }

    const u8 memory[8 + 24 * 10] = {}, *const image = memory + 8;
    const struct {
        s32 x, y;
        Sides inside;
        s32 offset;
    } patches[] = {{3, 2, {0, 0, 5, 4}, 2 * 24 + 3},
                   {-2, -1, {2, 1, 5, 4}, -2},
                   {-9, -9, {5, 9, 5, 4}, -5},
                   {15, 6, {0, 0, 4, 3}, 6 * 24 + 15},
                   {25, 30, {0, 0, 0, 0}, 9 * 24 + 19}};
    for (const auto& [x, y, inside, offset] : patches) {
        Sides s;
        EXPECT_EQ(adjustRect(image, &s[0], &s[1], &s[2], &s[3], 20, 10, 24, 5, 4, x, y) - image, offset);
        EXPECT_EQ(s, inside) << x << ", " << y;
    }
}
