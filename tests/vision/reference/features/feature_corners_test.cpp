// FAST and Harris corners, and good features to track.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include "vision/reference/features/fast.h"
#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <random>

/// An image with nothing behind its last pixel.
struct Photo {
    u32 width, height, stride;
    std::vector<u8> pixels;

    Photo(u32 width, u32 height, u32 gap = 0) : width(width), height(height), stride(width + gap), pixels(stride * height - gap)
    {
    }
    u8& at(s64 x, s64 y) { return pixels[y * stride + x]; }
    const u8* data() const { return pixels.data(); }
};

/// A square on black.
static Photo square(u32 size, u32 first, u32 last, u8 brightness)
{
    Photo photo(size, size);
    for (u32 y = first; y <= last; ++y)
        for (u32 x = first; x <= last; ++x) photo.at(x, y) = brightness;
    return photo;
}

static void forPhotos(const std::function<void(Photo&)>& check)
{
    constexpr struct {
        u32 width, height;
    } sizes[] = {{1, 1}, {6, 6}, {11, 11}, {12, 40}, {47, 13}, {2120, 12}};
    std::minstd_rand random;
    for (const auto [width, height] : sizes)
        for (u32 gap : {0, 13}) {
            SCOPED_TRACE(testing::Message() << width << " x " << height << ", gap " << gap);
            Photo photo(width, height, gap);
            for (u8& pixel : photo.pixels) pixel = random() % 4 ? 100 + random() % 8 : random() >> 8;
            check(photo);
        }
}

struct Corner {
    u32 x, y, score = 0;
    bool operator==(const Corner&) const = default;
};
static std::ostream& operator<<(std::ostream& out, Corner c) { return out << c.x << ' ' << c.y << ' ' << c.score; }

using Detector = std::function<void(u32* xy, u32* scores, u32 capacity, u32* count)>;

/// Lists of any length hold the first corners, and nothing behind them changes.
static void expectCorners(const std::vector<Corner>& expected, const Detector& detect)
{
    hereAndOnDsp([&] {
        for (std::size_t capacity : {0, 3, 9999}) {
            std::vector<u32> xy(2 * capacity + 2, 77), scores(capacity + 1);
            u32 count = 99;
            detect(xy.data(), scores.data(), capacity, &count);
            std::vector<Corner> found;
            for (u32 i = 0; i < count; ++i) found.push_back({xy[2 * i], xy[2 * i + 1], scores[i]});
            EXPECT_EQ(found, std::vector(expected.begin(), expected.begin() + std::min(capacity, expected.size())));
            EXPECT_EQ(xy[2 * count], 77);
        }
    });
}

// ---- FAST ------------------------------------------------------------------------------------

static bool isCorner(const u8* centre, const s32* offsets, s32 run, s32 threshold)
{
    for (s32 first = 0; first < 16; ++first) {
        s32 brighter = 0, darker = 0;
        for (s32 i = 0; i < run; ++i) {
            const s32 value = centre[offsets[(first + i) % 16]];
            brighter += value > *centre + threshold;
            darker += value < *centre - threshold;
        }
        if (brighter == run || darker == run) return true;
    }
    return false;
}

TEST(FeatureCorners, FastFindsRunsOnTheCircle)
{
    forPhotos([](Photo& photo) {
        s32 offsets[16];
        make_offsets(offsets, photo.stride);
        std::vector<u8> mask((photo.width + 7) / 8 * photo.height);
        for (std::size_t i = 0; i < mask.size(); ++i) mask[i] = i;
        const auto excludes = [&](u32 x, u32 y) { return mask[y * ((photo.width + 7) / 8) + x / 8] >> (7 - x % 8) & 1; };
        std::vector<u8> bytes; // one for each pixel, of which only the highest bit counts
        for (u32 y = 0; y < photo.height; ++y)
            for (u32 x = 0; x < photo.width; ++x) bytes.push_back(excludes(x, y) ? 0x80 : 0x7F);
        for (const s32 run : {9, 10})
            for (const s32 threshold : {-1, 0, 60, 254, 255}) {
                const u32 border = threshold ? 0 : 5;
                std::vector<Corner> corners, scored, left, leftWithoutScores;
                for (u32 y = std::max(border, 3u); y + std::max(border, 3u) < photo.height; ++y)
                    for (u32 x = std::max(border, 3u); x + std::max(border, 3u) < photo.width; ++x) {
                        const u8* const centre = &photo.at(x, y);
                        if (!isCorner(centre, offsets, run, threshold)) continue;
                        s32 score = threshold;
                        while (score < 254 && isCorner(centre, offsets, run, score + 1)) ++score;
                        corners.push_back({x, y});
                        scored.push_back({x, y, u32(score)});
                        if (!excludes(x, y)) {
                            left.push_back(scored.back());
                            leftWithoutScores.push_back({x, y});
                        }
                        EXPECT_EQ((run == 9 ? fast9_corner_scoreV : fast10_corner_scoreV)(centre, offsets, threshold), score);
                    }
                const auto expectPlaces = [&](const std::vector<Corner>& expected, auto detect, auto... rest) {
                    expectCorners(expected, [&](u32* xy, u32*, u32 capacity, u32* count) {
                        tested(detect)(photo.data(), photo.width, photo.height, photo.stride, threshold, border, xy, capacity,
                                       count, rest...);
                    });
                };
                const auto expectScores = [&](const std::vector<Corner>& expected, auto detect, auto... rest) {
                    expectCorners(expected, [&](u32* xy, u32* scores, u32 capacity, u32* count) {
                        tested(detect)(photo.data(), photo.width, photo.height, photo.stride, threshold, border, xy, scores,
                                       capacity, count, rest...);
                    });
                };
                if (run == 9) {
                    expectPlaces(corners, zelCornerFast9u8V);
                    expectScores(scored, zelCornerFast9Scoreu8C);
                    expectScores(scored, zelCornerFast9Scoreu8_v2C, 0, nullptr);
                } else {
                    expectPlaces(corners, zelCornerFast10u8V);
                    expectScores(scored, zelCornerFast10Scoreu8C, 0, nullptr);
                }
                const u32 h = photo.height;
                for (const auto& [bits, w] : {std::pair(mask.data(), photo.width), {bytes.data(), 8 * photo.width}})
                    if (run == 9) {
                        expectPlaces(leftWithoutScores, zelCornerFast9InMasku8V, bits, w, h);
                        expectScores(left, zelCornerFast9InMaskScoreu8C, bits, w, h);
                        expectScores(left, zelCornerFast9InMaskScoreu8_v2C, bits, w, h, 0, nullptr);
                    } else {
                        expectPlaces(leftWithoutScores, zelCornerFast10InMasku8V, bits, w, h);
                        expectScores(left, zelCornerFast10InMaskScoreu8C, bits, w, h, 0, nullptr);
                    }
            }
    });
}

/// Lists of any length hold the first of those that stay.
TEST(FeatureCorners, FastSuppressesWhileItSearches)
{
    forPhotos([](Photo& photo) {
        const u32 w = photo.width, h = photo.height;
        const std::vector<u8> mask((w + 7) / 8 * h, 0xEE); // leaves each fourth column
        const auto check = [&](auto detect, auto... bits) {
            constexpr u32 most = 9999;
            std::vector<u32> xy(2 * most), scores(most), keptXy(2 * most), keptScores(most);
            u32 count = 0;
            detect(photo.data(), w, h, photo.stride, 3, 0, xy.data(), scores.data(), most, &count, bits..., 0, nullptr);
            nms_processing(xy.data(), scores.data(), nullptr, count, keptXy.data(), keptScores.data(), &count);
            std::vector<Corner> kept;
            for (u32 i = 0; i < count; ++i) kept.push_back({keptXy[2 * i], keptXy[2 * i + 1], keptScores[i]});
            EXPECT_TRUE(count > 3 || w < 12);
            expectCorners(kept, [&](u32* xy, u32* scores, u32 capacity, u32* count) {
                detect(photo.data(), w, h, photo.stride, 3, 0, xy, scores, capacity, count, bits..., 1, nullptr);
            });
        };
        check(zelCornerFast9Scoreu8_v2C);
        check(zelCornerFast10Scoreu8C);
        check(zelCornerFast9InMaskScoreu8_v2C, mask.data(), w, h);
        check(zelCornerFast10InMaskScoreu8C, mask.data(), w, h);
    });
}

TEST_HERE_AND_ON_DSP(FeatureCorners, FastKeepsTheStrongest)
{
    // Two equal neighbours remove each other. The third and the fourth touch at their corners.
    const u32 corners[] = {5, 3, 6, 3, 9, 3, 10, 4, 5, 5, 7, 5}, strengths[] = {40, 40, 10, 11, 9, 9};
    u32 kept[12], keptStrengths[6], count;
    nms_processing(corners, strengths, nullptr, 6, kept, keptStrengths, &count);
    EXPECT_EQ(std::vector(kept, kept + 2 * count), (std::vector<u32>{10, 4, 5, 5, 7, 5}));
    EXPECT_EQ(std::vector(keptStrengths, keptStrengths + count), (std::vector<u32>{11, 9, 9}));

    const Photo photo = square(24, 8, 15, 255);
    std::vector<u32> all(3 * 100 + 24 + 1), xy(200), scores(100);
    tested(zelCornerFast9Scoreu8_v2C)(photo.data(), 24, 24, 24, 20, 3, xy.data(), scores.data(), 100, &count, 0, nullptr);
    EXPECT_GT(count, 12);
    tested(zelCornerFast9Scoreu8_v2C)(photo.data(), 24, 24, 24, 20, 3, xy.data(), scores.data(), 100, &count, 1, all.data());
    EXPECT_EQ(count, 0); // all have 254

    Photo dot(9, 9);
    dot.at(4, 4) = 31;
    tested(zelCornerFast9Scoreu8_v2C)(dot.data(), 9, 9, 9, 20, 3, xy.data(), scores.data(), 100, &count, 1, all.data());
    EXPECT_EQ((std::array{count, xy[0], xy[1], scores[0]}), (std::array<u32, 4>{1, 4, 4, 30}));
}

TEST(FeatureCorners, FlagPixelsThatMayBeCorners)
{
    Photo photo = square(40, 8, 15, 255);
    s32 offsets[16];
    make_offsets(offsets, 40);
    u8 flags[32];
    zelIsPixelACorner(&photo.at(3, 8), 40, 20, flags, 2);
    for (u32 x = 0; x < 32; ++x) EXPECT_FALSE(flags[x] && isCorner(&photo.at(3 + x, 8), offsets, 9, 20));
    EXPECT_EQ((std::array{flags[0], flags[5], flags[31]}), (std::array<u8, 3>{255, 0, 255}));
}

// ---- Gradients -------------------------------------------------------------------------------

/// The means of the gradients' products around a pixel, and what a detector makes of them.
template <class Response> static auto responseAt(Photo& photo, u32 x, u32 y, Response response)
{
    constexpr s32 weights[] = {1, 4, 6, 4, 1};
    s32 xx = 0, yy = 0, xy = 0;
    for (s32 i = 0; i < 25; ++i) {
        const s64 u = x + i % 5 - 2, v = y + i / 5 - 2;
        const s32 dx = (photo.at(u + 1, v) - photo.at(u - 1, v)) >> 1, dy = (photo.at(u, v + 1) - photo.at(u, v - 1)) >> 1;
        const s32 weight = weights[i % 5] * weights[i / 5];
        xx += weight * dx * dx;
        yy += weight * dy * dy;
        xy += weight * dx * dy;
    }
    return response(xx >> 8, yy >> 8, xy >> 8);
}

template <class Response> static std::vector<Corner> peaksOf(Photo& photo, u32 border, f32 threshold, Response response)
{
    std::vector<Corner> peaks;
    for (u32 y = border; y + border < photo.height; ++y)
        for (u32 x = border; x + border < photo.width; ++x) {
            const auto here = responseAt(photo, x, y, response);
            bool peak = here > threshold;
            for (s32 i = 0; peak && i < 25; ++i) {
                const auto other = responseAt(photo, x + i % 5 - 2, y + i / 5 - 2, response);
                peak = i == 12 || other < here || (i > 12 && other == here); // the first one of equals
            }
            if (peak) peaks.push_back({x, y});
        }
    return peaks;
}

TEST(FeatureCorners, HarrisAndGoodFeaturesArePeaks)
{
    const auto harris = [](s32 xx, s32 yy, s32 xy) { return xx * yy - xy * xy - ((xx + yy) * (xx + yy) >> 4); };
    const auto smallerEigenvalue = [](f32 xx, f32 yy, f32 xy) {
        const f32 x = 0.5f * xx, y = 0.5f * yy;
        return (x + y) - std::sqrt((x - y) * (x - y) + xy * xy);
    };
    forPhotos([&](Photo& photo) {
        const auto peaks = peaksOf(photo, 5, 20000, harris);
        expectCorners(peaks, [&](u32* xy, u32*, u32 capacity, u32* count) {
            tested(zelCornerHarrisu8V)(photo.data(), photo.width, photo.height, photo.stride, 0, xy, capacity, count, 20000);
        });
        std::vector<u8> mask((photo.width / 2 + 7) / 8 * (photo.height / 2), 0xAA); // leaves every second pair of columns
        std::vector<Corner> left;
        for (const Corner& peak : peaks)
            if (photo.width % 2 == 0 && photo.height % 2 == 0 && peak.x / 2 % 2) left.push_back(peak);
        expectCorners(left, [&](u32* xy, u32*, u32 capacity, u32* count) {
            tested(zelCornerHarrisInMasku8V)(photo.data(), photo.width, photo.height, photo.stride, 5, xy, capacity, count,
                                             20000, mask.data(), photo.width / 2, photo.height / 2);
        });

        std::vector<Corner> apart;
        for (const Corner& peak : peaksOf(photo, 6, 50, smallerEigenvalue))
            if (std::ranges::all_of(apart, [&](Corner c) { return std::hypot(f32(c.x) - peak.x, f32(c.y) - peak.y) >= 5; }))
                apart.push_back(peak);
        expectCorners(apart, [&](u32* xy, u32*, u32 capacity, u32* count) {
            EXPECT_EQ(tested(zelGoodFeatureToTracku8V)(photo.data(), photo.width, photo.height, photo.stride, 5, 6, 50, xy,
                                                       capacity, count),
                      ZELVI_SUCCESS);
        });
    });
}

/// Without noise the pixels around each corner respond alike.
TEST_HERE_AND_ON_DSP(FeatureCorners, ADrawnChessboardHasAllItsCorners)
{
    constexpr u32 field = 16, side = 8 * field;
    Photo board(side, side);
    for (u32 i = 0; i < side * side; ++i) board.pixels[i] = (i / side / field + i % side / field) % 2 ? 200 : 40;
    const auto expectAll = [](const u32* xy, u32 count) {
        EXPECT_EQ(count, 49);
        for (u32 i = 0; i < std::min(count, 49u); ++i) {
            EXPECT_NEAR(xy[2 * i], field * (1 + i % 7), 2);
            EXPECT_NEAR(xy[2 * i + 1], field * (1 + i / 7), 2);
        }
    };
    u32 xy[200], count;
    tested(zelCornerHarrisu8V)(board.data(), side, side, side, 0, xy, 100, &count, 100);
    expectAll(xy, count);
    EXPECT_EQ(tested(zelGoodFeatureToTracku8V)(board.data(), side, side, side, 5, 0, 100, xy, 100, &count), ZELVI_SUCCESS);
    expectAll(xy, count);

    const Photo even(40, 40);
    tested(zelCornerHarrisu8V)(even.data(), 40, 40, 40, 0, xy, 100, &count, -1);
    EXPECT_EQ(count, 0);
}

TEST_HERE_AND_ON_DSP(FeatureCorners, HarrisRoundsGradientsDown)
{
    const Photo photo = square(21, 8, 12, 255);
    const auto corners = [&](s32 threshold) {
        u32 xy[8], count;
        tested(zelCornerHarrisu8V)(photo.data(), 21, 21, 21, 0, xy, 4, &count, threshold);
        return std::vector(xy, xy + 2 * count);
    };
    EXPECT_EQ(corners(0), (std::vector<u32>{8, 8, 12, 8, 8, 12, 12, 12}));
    EXPECT_EQ(corners(31862783), (std::vector<u32>{12, 12}));
    EXPECT_EQ(corners(31862784), std::vector<u32>());

    u32 x = 0, y = 0;
    s32 response;
    EXPECT_EQ(tested(zelLocalHarrisMaxu8V)(photo.data(), 21, 21, 21, 10, 10, &x, &y, &response), 1);
    EXPECT_EQ((std::array{s32(x), s32(y), response}), (std::array{8, 8, 31862784}));
    const Photo flat(11, 11);
    EXPECT_EQ(tested(zelLocalHarrisMaxu8V)(flat.data(), 11, 11, 11, 5, 5, &x, &y, &response), 1);
    EXPECT_EQ((std::array{s32(x), s32(y), response}), (std::array{3, 3, 0}));
    for (const auto& [column, row] : {std::pair(4u, 5u), {5, 6}, {~0u, 5}, {5, ~0u - 4}})
        EXPECT_EQ(tested(zelLocalHarrisMaxu8V)(flat.data(), 11, 11, 11, column, row, &x, &y, &response), 0);
    Photo edge(21, 21);
    for (u32 i = 0; i < 441; ++i) edge.pixels[i] = i % 21 < 10 ? 0 : 255;
    EXPECT_EQ(tested(zelLocalHarrisMaxu8V)(edge.data(), 21, 21, 21, 10, 10, &x, &y, &response), 0);
}

TEST_HERE_AND_ON_DSP(FeatureCorners, AdaptiveHarrisFitsParabolas)
{
    const auto corners = [](const Photo& photo, s32 threshold, u32 capacity) {
        std::vector<f32> xy(2 * capacity + 1, 77);
        u32 count;
        tested(zelCornerHarrisAdaptiveu8V)(photo.data(), photo.width, photo.height, photo.stride, 99, xy.data(), capacity,
                                           &count, threshold);
        EXPECT_EQ(xy[2 * count], 77);
        return std::vector(xy.begin(), xy.begin() + 2 * count);
    };
    const Photo photo = square(48, 16, 31, 200);
    constexpr f32 near = 16.40625f, far = 30.59375f;
    EXPECT_EQ(corners(photo, 27176, 9), (std::vector<f32>{near, near, near, far, far, near, far, far}));
    EXPECT_EQ(corners(photo, 27177, 9), std::vector<f32>());
    EXPECT_EQ(corners(Photo(7, 6), -1, 9), (std::vector<f32>{2, 2, 2, 3, 3, 2, 3, 3, 4, 2, 4, 3})); // all pixels are equal
    EXPECT_EQ(corners(Photo(7, 6), -1, 0), std::vector<f32>());
    forPhotos([&](Photo& photo) {
        const std::vector<f32> found = corners(photo, 0, 9999);
        for (std::size_t i = 0; i < found.size(); ++i)
            EXPECT_TRUE(found[i] >= 1 && found[i] <= (i % 2 ? photo.height : photo.width) - 2);
    });
}

TEST(FeatureCorners, NothingLiesInsideHugeBordersEmptyImagesAndForeignMasks)
{
    const Photo photo = square(24, 8, 15, 255);
    const u8 mask[72] = {};
    for (const u32 border : {12u, 1u << 31, ~0u}) {
        u32 xy[2], found[3] = {99, 99, 99};
        tested(zelCornerFast9u8V)(photo.data(), 24, 24, 24, 20, border, xy, 1, &found[0]);
        tested(zelCornerHarrisu8V)(photo.data(), 24, 24, 24, border, xy, 1, &found[1], 0);
        tested(zelGoodFeatureToTracku8V)(photo.data(), 24, 24, 24, 0, border, 0, xy, 1, &found[2]);
        EXPECT_EQ(found[0] + found[1] + found[2], 0);
    }
    for (const auto& [width, height] : {std::pair(0u, 0u), {0, 9}, {9, 0}}) { // images without pixels
        u32 xy[2], scores[1], found[5] = {99, 99, 99, 99, 99};
        f32 places[2];
        zelCornerFast9u8V(nullptr, width, height, width, 20, 0, xy, 1, &found[0]);
        zelCornerFast9Scoreu8C(nullptr, width, height, width, 20, 0, xy, scores, 1, &found[1]);
        zelCornerHarrisu8V(nullptr, width, height, width, 0, xy, 1, &found[2], 0);
        zelGoodFeatureToTracku8V(nullptr, width, height, width, 0, 0, 0, xy, 1, &found[3]);
        zelCornerHarrisAdaptiveu8V(nullptr, width, height, width, 0, places, 1, &found[4], -1);
        EXPECT_EQ(std::vector(found, found + 5), std::vector<u32>(5)) << width << " x " << height;
    }
    for (const auto& [width, height] : {std::pair(5u, 5u), {24, 192}, {24, 12}, {0, 0}, {~0u, ~0u}}) {
        u32 xy[2], found[2] = {99, 99};
        tested(zelCornerFast10InMasku8V)(photo.data(), 24, 24, 24, 20, 3, xy, 1, &found[0], mask, width, height);
        tested(zelCornerHarrisInMasku8V)(photo.data(), 24, 24, 24, 0, xy, 1, &found[1], 0, mask, width, height);
        EXPECT_EQ(found[0] + found[1], 0) << width << " x " << height;
    }
}

// ---- Responses -------------------------------------------------------------------------------

/// All that zelCornerHarrisScoreu8 gives.
struct Scored {
    Scored(const Photo& photo, f32 threshold, bool suppress, f32 window = 3, u32 aperture = 3, u32 block = 3,
           bool normalize = true)
        : responses(photo.width * photo.height, 77)
    {
        u32 list[800];
        status = tested(zelCornerHarrisScoreu8V)(photo.data(), photo.width, photo.height, photo.stride, responses.data(),
                                                 4 * photo.width, list, 400, &count, threshold, 0.04f, aperture, block,
                                                 suppress, window, normalize);
        if (status == ZELVI_SUCCESS) corners.assign(list, list + 2 * count);
    }
    std::vector<f32> responses;
    std::vector<u32> corners;
    u32 count = 99;
    zelStatus status;
};

TEST(FeatureCorners, ResponsesFollowTheirFormula)
{
    forPhotos([](Photo& photo) {
        const s64 width = photo.width, height = photo.height;
        const auto at = [&](s64 x, s64 y) {
            return photo.at(std::clamp<s64>(x, 0, width - 1), std::clamp<s64>(y, 0, height - 1));
        };
        const Scored scored(photo, 0, false, 0, 3, 3, false);
        for (s64 y = 1; y < height - 1; ++y)
            for (s64 x = 1; x < width - 1; ++x) {
                f64 xx = 0, yy = 0, xy = 0;
                for (s64 i = 0; i < 9; ++i) {
                    const s64 u = x + i % 3 - 1, v = y + i / 3 - 1;
                    f64 dx = 0, dy = 0;
                    for (const s64 k : {-1, 0, 1}) {
                        dx += (k ? 1 : 2) * (at(u + 1, v + k) - at(u - 1, v + k));
                        dy += (k ? 1 : 2) * (at(u + k, v + 1) - at(u + k, v - 1));
                    }
                    xx += dx * dx;
                    yy += dy * dy;
                    xy += dx * dy;
                }
                const f64 scale = 1 / (4. * 3 * 255) / 9, trace = (xx + yy) * scale;
                const f64 expected = (xx * yy - xy * xy) * scale * scale - 0.04 * trace * trace;
                const f32 response = scored.responses[std::size_t(y * width + x)];
                EXPECT_NEAR(response, expected, 0.001 + std::abs(expected) / 1000) << x << ", " << y;
            }
    });
}

/// Responses grow with the fourth power of the contrast, also where slopes exceed 16 bits.
TEST_HERE_AND_ON_DSP(FeatureCorners, TheStrongerCornerHasTheLargerResponse)
{
    for (const u32 aperture : {3, 5, 7}) {
        const auto strongest = [=](u8 brightness) {
            return std::ranges::max(Scored(square(48, 16, 31, brightness), 0, false, 0, aperture, 3, false).responses);
        };
        EXPECT_NEAR(strongest(240) / strongest(120), 16, 0.01) << aperture;
    }
}

TEST_HERE_AND_ON_DSP(FeatureCorners, ResponsesHavePeaks)
{
    const Photo photo = square(48, 16, 31, 200);
    EXPECT_EQ(Scored(photo, 250, true).corners, (std::vector<u32>{16, 16, 31, 16, 16, 31, 31, 31}));
    EXPECT_EQ(Scored(photo, 256, true).count, 0);
    EXPECT_EQ(Scored(photo, 250, true, 9, 5).corners, (std::vector<u32>{16, 16, 31, 16, 16, 31, 31, 31}));

    // All pixels of a flat image are equal.
    EXPECT_EQ(Scored(Photo(9, 7), -1, true, 1e20f).count, 63);
    EXPECT_EQ(Scored(Photo(9, 7), -1, false).count, 63);
    EXPECT_EQ(Scored(Photo(9, 7), 0, true).count, 0);
    EXPECT_EQ(Scored(Photo(40, 40), -1, false).count, 400);

    for (const auto& [image, aperture, block] :
         {std::tuple(photo, 4u, 3u), {photo, 3, 0}, {photo, 3, 49}, {Photo(2, 9), 3, 3}}) {
        const Scored refused(image, 0, true, 3, aperture, block);
        EXPECT_EQ(refused.status, ZELVI_ERROR_BAD_PARAMETER);
        EXPECT_EQ(refused.count, untouched(99));
        EXPECT_EQ(refused.responses[0], 77);
    }
}
