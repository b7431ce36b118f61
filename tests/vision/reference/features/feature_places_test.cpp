// Places between pixels: refined corners, and the search for patches.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include "vision/reference/features/refine.h"
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace zel;
using Pixels = std::vector<u8>;

static std::minstd_rand randomBits;
static Pixels noise(std::size_t count, u32 darkest = 0, u32 brightest = 255)
{
    Pixels pixels(count);
    for (u8& pixel : pixels) pixel = u8(darkest + (randomBits() >> 8) % (brightest - darkest + 1));
    return pixels;
}

// ---- Refinement ------------------------------------------------------------------------------

static f64 between(const Pixels& image, s64 width, s64 height, f64 x, f64 y)
{
    const s64 left = s64(std::floor(x)), top = s64(std::floor(y));
    const auto at = [&](s64 x, s64 y) -> f64 {
        return image[std::clamp<s64>(y, 0, height - 1) * width + std::clamp<s64>(x, 0, width - 1)];
    };
    const f64 right = x - f64(left), down = y - f64(top);
    return (1 - down) * ((1 - right) * at(left, top) + right * at(left + 1, top)) +
           down * ((1 - right) * at(left, top + 1) + right * at(left + 1, top + 1));
}

TEST(FeaturePlaces, PatchesLieBetweenPixels)
{
    for (const auto& [width, height] : {std::pair(1, 1), {6, 6}, {47, 13}}) {
        const Pixels image = noise(std::size_t(width * height));
        for (const auto& [x, y] : {std::pair(3.25f, 2.5f), {0, 0}, {-20.3f, 2}, {46.9f, 12.75f}, {1e9f, -1e9f}}) {
            f32 patch[5 * 4 + 1] = {};
            EXPECT_EQ(getRectSubPix(image.data(), width, height, width, patch, 5, 4, x, y), 0);
            for (s32 i = 0; i < 20; ++i)
                EXPECT_NEAR(patch[i], between(image, width, height, f64(x) - 2 + i % 5, f64(y) - 1.5 + i / 5), 0.03)
                    << width << " x " << height << " at " << x << ", " << y << ", pixel " << i;
            EXPECT_EQ(patch[20], 0);
        }
    }
    const u8 corners[] = {10, 20, 30, 40};
    f32 patch[5 * 4];
    EXPECT_EQ(getRectSubPix(corners, 2, 2, 2, patch, 5, 4, INFINITY, -INFINITY), 0);
    EXPECT_NEAR(patch[19], 20, 0.01);
    EXPECT_EQ(getRectSubPix(corners, 2, 2, 2, patch, 5, 4, -1e30f, 1e30f), 0);
    EXPECT_NEAR(patch[0], 30, 0.01);
    EXPECT_EQ(getRectSubPix(nullptr, 9, 9, 9, nullptr, 0, 4, 0, 0), -1);
}

/// Bit for bit, whatever their size and wherever they lie.
TEST(FeaturePlaces, PatchesMixFourPixels)
{
    constexpr s64 width = 70, height = 9;
    constexpr f32 right = 0.3125f, down = 0.75f;
    const Pixels image = noise(width * height);
    const auto at = [&](s64 x, s64 y) {
        return image[std::size_t(std::clamp<s64>(y, 0, height - 1) * width + std::clamp<s64>(x, 0, width - 1))];
    };
    const auto column = [&](s64 x, s64 y) { return (1 - down) * at(x, y) + down * at(x, y + 1); };
    for (const std::size_t columns : {1, 4, 9, 15, 16, 37})
        for (const s64 left : {-3, 0, 20, 66})
            for (const s64 top : {-2, 1, 5}) {
                constexpr std::size_t rows = 4;
                const std::size_t pitch = columns + 2;
                std::vector<f32> patch(pitch * rows, 77);
                sampleFrom({f32(left) + right, f32(top) + down}, {image.data(), width}, width, height,
                           {patch.data(), columns, rows, pitch});
                for (std::size_t i = 0; i < patch.size(); ++i) {
                    const s64 x = left + s64(i % pitch), y = top + s64(i / pitch);
                    const f32 mixed = (1 - right) * column(x, y) + right * column(x + 1, y);
                    ASSERT_EQ(patch[i], i % pitch < columns ? mixed : 77) << columns << " columns from " << left << ", " << top;
                }
            }
}

/// One step towards the place to which all gradients are at right angles.
static std::pair<f64, f64> refined(const Pixels& image, s64 width, s64 height, f64 x, f64 y, s32 halfWidth, s32 halfHeight)
{
    f64 xx = 0, xy = 0, yy = 0, toX = 0, toY = 0;
    for (s32 v = -halfHeight; v <= halfHeight; ++v)
        for (s32 u = -halfWidth; u <= halfWidth; ++u) {
            const auto at = [&](s32 dx, s32 dy) { return between(image, width, height, x + u + dx, y + v + dy); };
            const f64 weight = std::exp(-f64(u * u) / (halfWidth * halfWidth) - f64(v * v) / (halfHeight * halfHeight));
            const f64 dx = at(1, 0) - at(-1, 0), dy = at(0, 1) - at(0, -1);
            xx += weight * dx * dx;
            xy += weight * dx * dy;
            yy += weight * dy * dy;
            toX += weight * (u * dx * dx + v * dx * dy);
            toY += weight * (u * dx * dy + v * dy * dy);
        }
    const f64 determinant = xx * yy - xy * xy;
    return {x + (toX * yy - toY * xy) / determinant, y + (toY * xx - toX * xy) / determinant};
}

TEST_HERE_AND_ON_DSP(FeaturePlaces, CornersMoveToWhereTheyAre)
{
    for (const auto& [width, height] : {std::pair(1u, 1u), {6, 6}, {11, 11}, {12, 40}, {47, 13}, {2120, 12}}) {
        const Pixels image = noise(width * height);
        const u32 corners[] = {5, 5, width - 1, 0, width / 2, height}, stride = width + 13;
        Pixels wide(stride * height - 13);
        for (u32 y = 0; y < height; ++y) std::copy_n(&image[y * width], width, &wide[y * stride]);
        f32 places[7] = {0, 0, 0, 0, 0, 0, 77}, same[6];
        EXPECT_EQ(tested(zelCornerRefineSubPixu8V)(image.data(), width, height, width, 3, 2, 1, 0, corners, 3, places), 0);
        EXPECT_EQ(tested(zelCornerRefineSubPixu8V)(wide.data(), width, height, stride, 3, 2, 1, 0, corners, 3, same), 0);
        EXPECT_TRUE(std::equal(same, same + 6, places));
        for (u32 i = 0; i < 3; ++i) {
            const f64 startX = corners[2 * i], startY = corners[2 * i + 1];
            auto [x, y] = refined(image, width, height, startX, startY, 3, 2);
            if (!(std::abs(x - startX) <= 3 && std::abs(y - startY) <= 2)) { // also where all is flat
                x = startX;
                y = startY;
            }
            EXPECT_NEAR(places[2 * i], x, 0.001) << width << " x " << height;
            EXPECT_NEAR(places[2 * i + 1], y, 0.001) << width << " x " << height;
        }
        EXPECT_EQ(places[6], 77);
    }

    Pixels square(40 * 40);
    for (u32 i = 0; i < 1600; ++i) square[i] = i % 40 >= 10 && i % 40 < 30 && i / 40 >= 10 && i / 40 < 30 ? 200 : 0;
    const u32 corners[] = {10, 10, 20, 20, 28, 30, ~0u, 1u << 31};
    f32 places[8];
    for (const u32 steps : {20u, ~0u}) {
        tested(zelCornerRefineSubPixu8V)(square.data(), 40, 40, 40, 4, 4, steps, 0, corners, 4, places);
        const f32 expected[] = {9.5702f, 9.5702f, 20, 20, 29.4298f, 29.4298f, 4294967295.f, 2147483648.f};
        for (u32 i = 0; i < 8; ++i) EXPECT_NEAR(places[i], expected[i], 0.001);
    }

    // Windows without a size, larger than the image, and larger than any memory.
    for (const u32 half : {0u, 99u, ~0u}) {
        const s32 status = half == ~0u ? ZELVI_ERROR_NO_MEMORY : ZELVI_SUCCESS;
        EXPECT_EQ(tested(zelCornerRefineSubPixu8V)(square.data(), 40, 40, 40, half, half, 2, NAN, corners, 2, places), status);
        EXPECT_NEAR(places[0], 10, 10) << half;
    }
}

// ---- Search ----------------------------------------------------------------------------------

struct Found {
    s32 status, x, y, score;
    bool operator==(const Found&) const = default;
};
static std::ostream& operator<<(std::ostream& out, const Found& f)
{
    return out << "status " << f.status << ", score " << f.score << " at " << f.x << ", " << f.y;
}

constexpr s32 size = 60;
static Pixels cut(const Pixels& image, s32 x, s32 y, s32 width, s32 height)
{
    Pixels patch;
    for (s32 i = 0; i < width * height; ++i)
        patch.push_back(image[std::size_t((y - height / 2 + i / width) * size + x - width / 2 + i % width)]);
    return patch;
}

static Found onCircle(const Pixels& patch, const Pixels& image, s32 x, s32 y, s32 radius, s32 leastVariance = 0)
{
    u16 bestX = 7, bestY = 7;
    s32 score = 7;
    const s32 status = tested(zelNCCPatchOnCircle8x8u8V)(patch.data(), image.data(), size, size, u16(x), u16(y), u16(radius),
                                                         leastVariance, &bestX, &bestY, &score, 0, nullptr, nullptr);
    return {status, bestX, bestY, score};
}
static Found onSquare(const Pixels& patch, const Pixels& image, s32 x, s32 y, s32 side, s32 leastVariance = 0)
{
    u16 bestX = 7, bestY = 7;
    s32 score = 7;
    const s32 status = tested(zelNCCPatchOnSquare8x8u8V)(patch.data(), image.data(), size, size, u16(x), u16(y), s16(side),
                                                         leastVariance, &bestX, &bestY, &score, 0, nullptr, nullptr);
    return {status, bestX, bestY, score};
}
static Found onRectangle(const Pixels& patch, u32 width, u32 height, const Pixels& image, u32 x, u32 y, u32 searchWidth,
                         u32 searchHeight, s32 leastVariance = 0)
{
    u32 bestX = 7, bestY = 7;
    s32 score = 7;
    const s32 status =
        tested(zelNCCPatchesOnRectu8C)(patch.data(), width, height, image.data(), size, size, size, &x, &y, searchWidth,
                                       searchHeight, leastVariance, &bestX, &bestY, &score, 0, nullptr, nullptr, 1);
    return {status, s32(bestX), s32(bestY), score};
}

/// The best score of all places, in floats.
static Found searchSlowly(const Pixels& patch, s32 width, s32 height, const Pixels& image, s32 x, s32 y, s32 halfX, s32 halfY)
{
    const auto spread = [&](const Pixels& a, const Pixels& b) {
        f64 sumA = 0, sumB = 0, products = 0;
        for (std::size_t i = 0; i < a.size(); ++i) {
            sumA += a[i];
            sumB += b[i];
            products += a[i] * b[i];
        }
        return products - sumA * sumB / f64(a.size());
    };
    Found best{0, 0, 0, 0};
    f64 most = 0;
    for (s32 v = y - halfY; v <= y + halfY; ++v)
        for (s32 u = x - halfX; u <= x + halfX; ++u) {
            const Pixels window = cut(image, u, v, width, height);
            const f64 score = 128 * spread(patch, window) / std::sqrt(spread(patch, patch) * spread(window, window));
            if (score > most) {
                most = score;
                best = {0, u, v, s32(score + 0.5)};
            }
        }
    return best;
}

TEST_HERE_AND_ON_DSP(FeaturePlaces, PatchesAreFoundWhereTheyWereCut)
{
    for (const auto& [darkest, brightest] : {std::pair(0, 255), {180, 219}}) { // many bright pixels have large sums
        const Pixels image = noise(size * size, u32(darkest), u32(brightest));
        for (const auto& [width, height] : {std::pair(7, 7), {8, 8}, {20, 20}, {3, 12}, {1, 9}}) {
            const Pixels patch = cut(image, 32, 29, width, height);
            EXPECT_EQ(onRectangle(patch, u32(width), u32(height), image, 30, 30, 10, 7), (Found{0, 32, 29, 128}));
            Pixels dirty = patch;
            for (u8& pixel : dirty) pixel = u8((pixel + randomBits() % 128) / 2);
            const Found expected = searchSlowly(dirty, width, height, image, 30, 30, 5, 3);
            const Found found = onRectangle(dirty, u32(width), u32(height), image, 30, 30, 10, 7);
            EXPECT_EQ((std::array{found.status, found.x, found.y}), (std::array{0, expected.x, expected.y}));
            EXPECT_NEAR(found.score, expected.score, 1);
        }
        const Pixels patch = cut(image, 32, 29, 8, 8);
        EXPECT_EQ(onCircle(patch, image, 30, 30, 3), (Found{0, 32, 29, 128}));
        EXPECT_NE(onCircle(patch, image, 30, 30, 2), (Found{0, 32, 29, 128})); // in the corner of the square only
        EXPECT_EQ(onSquare(patch, image, 30, 30, 5), (Found{0, 32, 29, 128}));
    }
}

TEST_HERE_AND_ON_DSP(FeaturePlaces, SearchesSayWhyTheyFail)
{
    const Pixels image = noise(size * size), flat(size * size, 200), patch = cut(image, 30, 30, 8, 8), flatPatch(64, 7);
    const auto fails = [](s32 status, s32 score = 0) { return Found{status, 0, 0, score}; };
    EXPECT_EQ(onCircle(patch, flat, 30, 30, 3), fails(3));
    EXPECT_EQ(onSquare(patch, flat, 30, 30, 7), fails(3));
    EXPECT_EQ(onRectangle(patch, 8, 8, flat, 30, 30, 7, 7), fails(1));
    EXPECT_EQ(onCircle(flatPatch, image, 30, 30, 3, 1), fails(4, -127));
    EXPECT_EQ(onRectangle(flatPatch, 8, 8, image, 30, 30, 7, 7, 1), fails(3, -127));
    EXPECT_EQ(onSquare(patch, image, 30, 30, 3, 0x7FFFFFFF), fails(4, -127));
    Pixels faint = flat;
    faint[30 * size + 30] = 201;
    Pixels dot(64);
    dot[36] = 255;
    EXPECT_EQ(onCircle(dot, faint, 30, 30, 3, 9), (Found{5, 30, 30, -127}));
    EXPECT_EQ(onRectangle(dot, 8, 8, faint, 30, 30, 7, 7, 9), (Found{1, 30, 30, -127}));

    for (const s32 radius : {10, 65535}) EXPECT_EQ(onCircle(patch, image, 30, 30, radius), fails(1));
    for (const s32 side : {-1, 20}) EXPECT_EQ(onSquare(patch, image, 30, 30, side), fails(1));
    EXPECT_EQ(onCircle(patch, image, 30, 30, 6), fails(-1));
    EXPECT_EQ(onSquare(patch, image, 30, 30, 12), fails(-1));
    for (const auto& [x, y] : {std::pair(6, 30), {30, 6}, {53, 30}, {30, 65535}})
        EXPECT_EQ(onCircle(patch, image, x, y, 3), fails(2));
    for (const u32 far : {6u, 53u, 1u << 31, ~0u}) EXPECT_EQ(onRectangle(patch, 8, 8, image, far, 30, 7, 7), fails(3));
    EXPECT_EQ(onRectangle(patch, 8, 8, image, 30, 30, ~0u, 7), fails(3));
    EXPECT_EQ(onRectangle(patch, 8, 0, image, 30, 30, 7, 7).status, 3);
    EXPECT_EQ(onRectangle(patch, ~0u, ~0u, image, 30, 30, 7, 7).status, 3);
}

/// One patch that can't be found doesn't hide the others.
TEST_HERE_AND_ON_DSP(FeaturePlaces, SearchesGoOnBehindAFailure)
{
    const Pixels image = noise(size * size);
    Pixels patches;
    for (const s32 x : {20, 25, 30, 35}) {
        const Pixels patch = x == 25 ? Pixels(64, 7) : cut(image, x, 30, 8, 8);
        patches.insert(patches.end(), patch.begin(), patch.end());
    }
    const u32 xs[] = {21, 25, 3, 35}, ys[] = {30, 30, 30, 31}; // the second patch is flat, the third too near the edge
    u32 bestX[4], bestY[4];
    s32 scores[4];
    f32 subX[4], subY[4];
    EXPECT_EQ(tested(zelNCCPatchesOnRectu8C)(patches.data(), 8, 8, image.data(), size, size, size, xs, ys, 7, 7, 1, bestX,
                                             bestY, scores, 1, subX, subY, 4),
              3);
    EXPECT_EQ(std::to_array(bestX), (std::array<u32, 4>{20, 0, 0, 35}));
    EXPECT_EQ(std::to_array(bestY), (std::array<u32, 4>{30, 0, 0, 30}));
    EXPECT_EQ(std::to_array(scores), (std::array{128, -127, 0, 128}));
    EXPECT_EQ(subX[1], 0);
}

/// All places along an edge look alike.
TEST_HERE_AND_ON_DSP(FeaturePlaces, PatchesStayOnAPlainEdge)
{
    Pixels image(size * size);
    for (s32 i = 0; i < size * size; ++i) image[std::size_t(i)] = i % size < 31 ? 200 : 60;
    const Pixels patch = cut(image, 30, 30, 8, 8);
    EXPECT_EQ(onRectangle(patch, 8, 8, image, 30, 30, 9, 9), (Found{0, 30, 30, 128}));
    EXPECT_EQ(onSquare(patch, image, 29, 30, 9), (Found{0, 30, 30, 128}));
    EXPECT_EQ(onCircle(patch, image, 30, 30, 4), (Found{0, 30, 30, 128}));
}

TEST_HERE_AND_ON_DSP(FeaturePlaces, PeaksLieBetweenPixels)
{
    // Soft waves, cut a third of a pixel to the right.
    Pixels image(size * size), patch(64);
    const auto wave = [](f64 x, f64 y) { return u8(std::lround(128 + 60 * std::sin(x) + 60 * std::cos(y))); };
    for (s32 i = 0; i < size * size; ++i) image[std::size_t(i)] = wave(i % size, i / size);
    for (s32 i = 0; i < 64; ++i) patch[std::size_t(i)] = wave(26.33 + i % 8, 26 + i / 8);
    u16 x, y;
    s32 score;
    f32 subX, subY;
    EXPECT_EQ(tested(zelNCCPatchOnSquare8x8u8V)(patch.data(), image.data(), size, size, 30, 30, 9, 0, &x, &y, &score, 1, &subX,
                                                &subY),
              0);
    EXPECT_EQ((std::array{x, y}), (std::array<u16, 2>{30, 30}));
    EXPECT_NEAR(subX, 0.33, 0.1);
    EXPECT_NEAR(subY, 0, 0.1);
    EXPECT_EQ(tested(zelNCCPatchOnCircle8x8u8V)(patch.data(), image.data(), size, size, 30, 30, 1, 0, &x, &y, &score, 1, &subX,
                                                &subY),
              0);
    EXPECT_EQ((std::array{subX, subY}), (std::array{0.f, 0.f})); // too near the edge of the search
}

TEST(FeaturePlaces, InnerFunctionsKeepTheirNumbers)
{
    const Pixels white(400, 255);
    u16 sum;
    u32 squares, products[3];
    integrateImageLineV(white.data(), 400, &sum, &squares);
    EXPECT_EQ(sum, u16(400 * 255));
    EXPECT_EQ(squares, 400 * 255 * 255);
    dotProductNV(white.data(), 5, 4, white.data(), 20, 2, 2, 3, products);
    EXPECT_EQ((std::array{products[0], products[2]}), (std::array<u32, 2>{20 * 255 * 255, 20 * 255 * 255}));
}
