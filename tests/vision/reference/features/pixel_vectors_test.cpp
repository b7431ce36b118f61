// Dot products, bit counts, distances and extremes.
#include "tests/support/versions.h"
#include <array>
#include <cmath>
#include <gmock/gmock.h>

using PixelVectors = Versions;

/// A function for distances to several vectors, with one of them.
template <auto function, class T> static void distance(const T* a, const T* b, u32 length, f32* result)
{
    const f32 inverse = 0.01f;
    function(a, 0.03f, length, &b, &inverse, 1, result);
}

TEST_F(PixelVectors, KeepGuardBytesAndAgreeInAllVersions)
{
    const std::array<f32, 4> lengths{0.37f, -0.1f, 1e-6f, 3};
    SAME(zelDotProducts8, a, b, w);
    SAME(zelDotProductu8, a, b, w);
    SAME(zelDotProduct36x1s8, a(36, 1), b(36, 1));
    SAME(zelDotProduct36x4s8, a(36, 1), b(36, 1), c(36, 1), a(36, 1), b(36, 1), d(4, 1));
    SAME(zelDotProductNorm36x4s8, a(36, 1), 0.7f, b(36, 1), c(36, 1), a(36, 1), b(36, 1), lengths.data(), d(4, 1));
    SAME(zelDotProduct64x1s8, a(64, 1), b(64, 1));
    SAME(zelDotProduct64x4s8, a(64, 1), b(64, 1), c(64, 1), a(64, 1), b(64, 1), d(4, 1));
    SAME(zelDotProductNorm64x4s8, a(64, 1), 0.7f, b(64, 1), c(64, 1), a(64, 1), b(64, 1), lengths.data(), d(4, 1));
    SAME(zelDotProduct128x1s8, a(128, 1), b(128, 1));
    SAME(zelDotProduct128x4s8, a(128, 1), b(128, 1), c(128, 1), a(128, 1), b(128, 1), d(4, 1));
    SAME(zelDotProductNorm128x4s8, a(128, 1), 0.7f, b(128, 1), c(128, 1), a(128, 1), b(128, 1), lengths.data(), d(4, 1));
    SAME(zelDotProduct36x1u8, a(36, 1), b(36, 1));
    SAME(zelDotProduct36x4u8, a(36, 1), b(36, 1), c(36, 1), a(36, 1), b(36, 1), d(4, 1));
    SAME(zelDotProductNorm36x4u8, a(36, 1), 0.7f, b(36, 1), c(36, 1), a(36, 1), b(36, 1), lengths.data(), d(4, 1));
    SAME(zelDotProduct64x1u8, a(64, 1), b(64, 1));
    SAME(zelDotProduct64x4u8, a(64, 1), b(64, 1), c(64, 1), a(64, 1), b(64, 1), d(4, 1));
    SAME(zelDotProductNorm64x4u8, a(64, 1), 0.7f, b(64, 1), c(64, 1), a(64, 1), b(64, 1), lengths.data(), d(4, 1));
    SAME(zelDotProduct128x1u8, a(128, 1), b(128, 1));
    SAME(zelDotProduct128x4u8, a(128, 1), b(128, 1), c(128, 1), a(128, 1), b(128, 1), d(4, 1));
    SAME(zelDotProductNorm128x4u8, a(128, 1), 0.7f, b(128, 1), c(128, 1), a(128, 1), b(128, 1), lengths.data(), d(4, 1));

    SAME(zelBlockDotProductu8, a, w, h, stride(a), b, stride(b));
    SAME(zelDotProduct8x8u8, a(64, 1), b(w + 7, 9), stride(b), 8, 4, 4, w, d(w, 1));
    SAME(zelDotProduct11x12u8, a(64, 1), b(19, 19), stride(b), 18, 4, 4, d(132, 1));
    SAME(zelCrossProduct3x1f32, a(3 * w + 3, 1), b(3 * w + 3, 1), d(3 * w + 3, 1), w + 1);

    SAME(zelBitCountu8, a(9 * w, 1), 9 * w);
    SAME(zelBitCountu32, a, w);
    SAME(zelBitCount32x1u8, a(32, 1));
    SAME(zelBitCount64x1u8, a(64, 1));
    SAME(zelBitCount32x4u8, a(32, 1), b(32, 1), c(32, 1), a(32, 1), d(4, 1));
    SAME(zelBitCount64x4u8, a(64, 1), b(64, 1), c(64, 1), a(64, 1), d(4, 1));
    SAME(zelHammingDistanceu8, a(9 * w, 1), b(9 * w, 1), 9 * w);
    SAME(zelHammingDistance32x1u8, a(32, 1), b(32, 1));
    SAME(zelHammingDistance64x1u8, a(64, 1), b(64, 1));
    SAME(zelHammingDistance32x4u8a4, a(32, 1), b(32, 1), c(32, 1), a(32, 1), b(32, 1), d(4, 1));
    SAME(zelHammingDistance64x4u8, a(64, 1), b(64, 1), c(64, 1), a(64, 1), b(64, 1), d(4, 1));

    // So small an inverse length leaves no distance below 0, where the SIMD version keeps the sign.
    SAME(zelSumOfSquaredDiffs36x4s8, a(36, 1), 1e-7f, b(36, 1), c(36, 1), a(36, 1), b(36, 1), lengths.data(), d(4, 1));
    SAME_RESULTS((distance<zelSumOfSquaredDiffsu8C, u8>), (distance<zelSumOfSquaredDiffsu8V, u8>), a, b, w, d(1, 1));
    SAME_RESULTS((distance<zelSumOfSquaredDiffss8C, s8>), (distance<zelSumOfSquaredDiffss8V, s8>), a, b, w, d(1, 1));

    // Their SIMD versions add up in another order.
    SAME_HELPERS(zelDotProductf32C, a, b, w);
    SAME_HELPERS(zelBlockDotProductf32C, a, w, h, stride(a), b, stride(b));
}

/// A single float would lose a part of each summand.
TEST_F(PixelVectors, AddsUpMillionsOfFloats)
{
    const u32 n = 1000000, width = 1250, height = 800;
    const std::vector<f32> white(n, 255);
    const f64 expected = 255.0 * 255 * n, tolerance = 1e-4 * expected;
    for (const auto dot : {zelDotProductf32C, zelDotProductf32V})
        EXPECT_NEAR(dot(white.data(), white.data(), n), expected, tolerance);
    for (const auto dot : {zelBlockDotProductf32C, zelBlockDotProductf32V})
        EXPECT_NEAR(dot(white.data(), width, height, 4 * width, white.data(), 4 * width), expected, tolerance);
}

TEST_F(PixelVectors, MultipliesVectors)
{
    const std::array<s8, 128> low = [] {
        std::array<s8, 128> all;
        all.fill(-128);
        return all;
    }();
    EXPECT_EQ(zelDotProduct128x1s8C(low.data(), low.data()), 2097152);
    const std::array<u8, 128> high = [] {
        std::array<u8, 128> all;
        all.fill(255);
        return all;
    }();
    EXPECT_EQ(zelDotProduct128x1u8C(high.data(), high.data()), 8323200u);
    EXPECT_EQ(zelBlockDotProductu8C(high.data(), 3, 2, 64, high.data(), 3), 390150u);

    const f32 cancelling[] = {1e8f, 1, -1e8f, 1}, ones[] = {1, 1, 1, 1};
    EXPECT_EQ(zelDotProductf32C(cancelling, ones, 4), 1);
    EXPECT_EQ(zelDotProductf32V(cancelling, ones, 4), neon ? 0 : 1);
    EXPECT_EQ(zelBlockDotProductf32V(cancelling, 4, 1, 16, ones, 16), neon ? 0 : 1);
    const f32 counting[] = {1, 2, 3, 4, 5, 6, 7};
    for (u32 n = 0; n <= 7; ++n) EXPECT_EQ(zelDotProductf32V(counting, counting, n), n * (n + 1) * (2 * n + 1) / 6);
    EXPECT_EQ(zelBlockDotProductf32V(counting, 5, 1, 20, counting + 1, 20), 70);

    // First by one factor, then by the other.
    std::array<s8, 36> a{7, 1}, b{3};
    const f32 lengths[] = {0.1f, 0.1f, 0.1f, 0.1f};
    f32 results[4];
    zelDotProductNorm36x4s8V(a.data(), 0.7f, b.data(), b.data(), b.data(), a.data(), lengths, results);
    EXPECT_EQ(results[2], 21 * 0.7f * 0.1f);
    EXPECT_EQ(results[3], 50 * 0.7f * 0.1f);

    const f32 x[] = {1, 0, 0}, y[] = {0, 1, 0};
    f32 z[3] = {9, 9, 9};
    EXPECT_EQ(zelCrossProduct3x1f32C(x, y, z, 0), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(zelCrossProduct3x1f32V(x, y, z, 0), neon ? ZELVI_SUCCESS : ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(zelCrossProduct3x1f32V(x, nullptr, z, 1), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(z[2], 9);
    EXPECT_EQ(zelCrossProduct3x1f32C(y, x, z, 1), ZELVI_SUCCESS);
    EXPECT_EQ(z[2], -1);
}

TEST_F(PixelVectors, ComparesAPatchWithItsSurroundings)
{
    u8 patch[64] = {}, image[18 * 19];
    patch[8 * 2 + 3] = 1; // the products are the pixels there
    for (u32 i = 0; i < sizeof image; ++i) image[i] = i % 251;
    u32 products[132];
    zelDotProduct11x12u8C(patch, image, 19, 0, 4, 4, products);
    EXPECT_EQ(products[0], image[2 * 19 + 3]);
    EXPECT_EQ(products[131], image[(10 + 2) * 19 + 11 + 3]);
}

TEST_F(PixelVectors, CountsBits)
{
    u8 a[64] = {1, 0x80, 0xFF}, b[64];
    for (u32 i = 0; i < 64; ++i) b[i] = ~a[i];
    EXPECT_EQ(zelBitCountu8C(a, 3), 10u);
    EXPECT_EQ(zelHammingDistance64x1u8a4C(a, b), 512u);
    u32 distances[4];
    zelHammingDistance64x4u8C(a, a, a, a, b, distances);
    EXPECT_EQ(distances[0], 0u);
    EXPECT_EQ(distances[3], 512u);
}

TEST_F(PixelVectors, MeasuresDistances)
{
    s8 a[40] = {}, opposite[40] = {};
    a[35] = 1;
    opposite[35] = -1;
    const s8* const b[] = {a, a, a, opposite, a, opposite};
    const f32 one = 1, more = std::nextafter(one, 2.f), lengths[] = {more, one, one, one, more, one};
    const f32 rounded = 2 - 2 * more;
    ASSERT_LT(rounded, 0);
    f32 distances[6];
    zelSumOfSquaredDiffs36xNs8V(a, 1, b, lengths, 6, distances);
    EXPECT_EQ(distances[0], -rounded);
    EXPECT_EQ(distances[1], 0);
    EXPECT_EQ(distances[3], 4);
    EXPECT_EQ(distances[4], -rounded);
    hereAndOnDsp(
        [&](auto* of36, auto* ofAny) {
            of36(a, 1, b, lengths, 6, distances);
            EXPECT_EQ(distances[4], -rounded);
            ofAny(a, 1, 36, b, lengths, 6, distances);
            EXPECT_EQ(distances[0], -rounded);
            EXPECT_EQ(distances[5], 4);
        },
        zelSumOfSquaredDiffs36xNs8C, zelSumOfSquaredDiffss8C);
    zelSumOfSquaredDiffs36x4s8V(a, 1, b[0], b[1], b[2], b[3], lengths, distances);
    EXPECT_EQ(distances[0], -rounded);
    EXPECT_EQ(distances[3], 4);
    zelSumOfSquaredDiffs36x4s8C(a, 1, b[0], b[1], b[2], b[3], lengths, distances);
    EXPECT_EQ(distances[0], -rounded);
    zelSumOfSquaredDiffss8V(a, 1, 36, b, lengths, 6, distances);
    EXPECT_EQ(distances[0], -rounded);
    EXPECT_EQ(distances[5], 4);

    const f32 tooLarge[] = {1.05f, 1.05f, 1.05f, 1.05f}, ofEqual = 2 - 2.1f; // in order, only where the sign remains
    zelSumOfSquaredDiffs36xNs8V(a, 1, b, tooLarge, 4, distances);
    EXPECT_EQ(distances[0], neon ? ofEqual : -ofEqual);
    zelSumOfSquaredDiffss8V(a, 1, 36, b, tooLarge, 4, distances);
    EXPECT_EQ(distances[0], -ofEqual);

    f32 vector[] = {3, 0, 0, 0, 4}, other[] = {0, 1, 0, 0, 0};
    const f32 *const others[] = {vector, other}, inverse[] = {0.2f, 1};
    for (const auto function : {zelSumOfSquaredDiffsf32C, zelSumOfSquaredDiffsf32V})
        hereAndOnDsp(
            [&](auto* measure) {
                measure(vector, 0.2f, 5, others, inverse, 2, distances);
                EXPECT_NEAR(distances[0], 0, 1e-6);
                EXPECT_EQ(distances[1], 2);
            },
            function);
    const u8 bytes[] = {3, 0, 4}, otherBytes[] = {0, 1, 0}, *const vectors[] = {bytes, otherBytes};
    hereAndOnDsp(
        [&](auto* measure) {
            measure(bytes, 0.2f, 3, vectors, inverse, 2, distances);
            EXPECT_NEAR(distances[0], 0, 1e-6);
            EXPECT_EQ(distances[1], 2);
        },
        zelSumOfSquaredDiffsu8C);
}

TEST_F(PixelVectors, SortsEightScores)
{
    const std::array<f32, 8> scores{8, 7, 6, 5, 4, 3, 2, 1}, sorted{1, 2, 3, 4, 5, 6, 7, 8}, halves{5, 6, 7, 8, 1, 2, 3, 4};
    std::array<f32, 8> given = scores, result;
    zelSort8Scoresf32V(given.data(), result.data());
    EXPECT_EQ(result, sorted);
    EXPECT_EQ(given, neon ? scores : halves);
    hereAndOnDsp(
        [&](auto* sort) {
            given = scores;
            sort(given.data(), result.data());
            EXPECT_EQ(result, sorted);
            EXPECT_EQ(given, isOnDsp ? scores : halves);
        },
        zelSort8Scoresf32C);
}

/// Compares all versions with places that are searched one by one, in images with few values.
template <class T, class Function, class All> static void findExtremes(Function portable, Function fast, All all)
{
    std::minstd_rand random;
    for (const u32 width : {1, 3, 4, 15, 16, 17, 40, 133})
        for (u32 height = 1; height <= 5; ++height) {
            std::vector<T> image(width * height);
            for (T& element : image) element = T(random() / 1000 % 40) - T(20);
            const T low = *std::min_element(image.begin(), image.end()), high = *std::max_element(image.begin(), image.end());
            std::vector<u32> lows, highs;
            for (u32 i = 0; i < image.size(); ++i) {
                if (image[i] == low) lows.push_back(i);
                if (image[i] == high) highs.push_back(i);
            }
            T min, max;
            u32 minX[3], minY[3], maxX[3], maxY[3], minCount, maxCount;
            const u32 stride = width * sizeof(T);
            portable(image.data(), width, height, stride, &min, &max, minX, minY, maxX, maxY);
            EXPECT_EQ(std::tuple(min, max, minY[0] * width + minX[0], maxY[0] * width + maxX[0]),
                      std::tuple(low, high, lows[0], highs[0]));
            fast(image.data(), width, height, stride, &min, &max, minX, minY, maxX, maxY);
            EXPECT_EQ(std::tuple(min, max, image[minY[0] * width + minX[0]], image[maxY[0] * width + maxX[0]]),
                      std::tuple(low, high, low, high));
            all(image.data(), width, height, stride, &min, &max, minX, minY, maxX, maxY, &minCount, &maxCount, 3, 3);
            EXPECT_EQ(std::tuple(min, max, minCount, maxCount), std::tuple(low, high, lows.size(), highs.size()));
            for (u32 i = 0; i < 3 && i < lows.size(); ++i) EXPECT_EQ(minY[i] * width + minX[i], lows[i]);
            for (u32 i = 0; i < 3 && i < highs.size(); ++i) EXPECT_EQ(maxY[i] * width + maxX[i], highs[i]);
        }
}

TEST_F(PixelVectors, FindsExtremes)
{
    hereAndOnDsp([](auto*... f) { findExtremes<u8>(f...); }, zelMinMaxLocu8C, zelMinMaxLocu8V, zelMinMaxLocu8_v2C);
    hereAndOnDsp([](auto*... f) { findExtremes<u16>(f...); }, zelMinMaxLocu16C, zelMinMaxLocu16V, zelMinMaxLocu16_v2C);
    hereAndOnDsp([](auto*... f) { findExtremes<s16>(f...); }, zelMinMaxLocs16C, zelMinMaxLocs16V, zelMinMaxLocs16_v2C);
    hereAndOnDsp([](auto*... f) { findExtremes<u32>(f...); }, zelMinMaxLocu32C, zelMinMaxLocu32V, zelMinMaxLocu32_v2C);
    hereAndOnDsp([](auto*... f) { findExtremes<s32>(f...); }, zelMinMaxLocs32C, zelMinMaxLocs32V, zelMinMaxLocs32_v2C);
    hereAndOnDsp([](auto*... f) { findExtremes<f32>(f...); }, zelMinMaxLocf32C, zelMinMaxLocf32V, zelMinMaxLocf32_v2C);
}

TEST_F(PixelVectors, FindsExtremesInDifficultPlaces)
{
    u8 min, max;
    u32 minX, minY, maxX, maxY;
    u8 small[6][20] = {};
    small[0][17] = small[5][3] = 200;
    zelMinMaxLocu8C(small[0], 20, 6, 20, &min, &max, &minX, &minY, &maxX, &maxY);
    EXPECT_EQ(std::pair(maxX, maxY), std::pair(17u, 0u));
    zelMinMaxLocu8V(small[0], 20, 6, 20, &min, &max, &minX, &minY, &maxX, &maxY);
    EXPECT_EQ(std::pair(maxX, maxY), neon ? std::pair(3u, 5u) : std::pair(17u, 0u));
    EXPECT_EQ(zelMinMaxLocu8C(small[0], 20, 6, 19, &min, &max, &minX, &minY, &maxX, &maxY), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(zelMinMaxLocu8C(small[0], 20, 6, 20, &min, &max, &minX, &minY, &maxX, nullptr), ZELVI_ERROR_BAD_PARAMETER);

    const u16 singleRow[] = {7, 9, 3}; // needs no stride on Arm
    u16 lowest = 0, highest = 0;
    const zelStatus status = zelMinMaxLocu16V(singleRow, 3, 1, 3, &lowest, &highest, &minX, &minY, &maxX, &maxY);
    EXPECT_EQ(status, neon ? ZELVI_SUCCESS : ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(std::pair(lowest, highest), neon ? std::pair(u16(3), u16(9)) : std::pair(u16(0), u16(0)));

    std::vector<u8> wide(3 * 5000);
    wide[5000 + 4321] = 1;
    zelMinMaxLocu8V(wide.data(), 5000, 3, 5000, &min, &max, &minX, &minY, &maxX, &maxY);
    EXPECT_EQ(std::pair(maxX, maxY), std::pair(4321u, 1u));

    // No list without capacity is touched, and places of former extremes remain behind the last one.
    const u8 falling[] = {9, 5, 5, 3, 9};
    u32 xs[] = {7, 7, 7}, ys[] = {7, 7, 7}, minCount, maxCount;
    zelMinMaxLocu8_v2C(falling, 5, 1, 5, &min, &max, xs, ys, nullptr, nullptr, &minCount, &maxCount, 3, 0);
    EXPECT_EQ(std::tuple(minCount, maxCount, xs[0], xs[1], xs[2]), std::tuple(1u, 2u, 3u, 2u, 7u));

    const f32 noNumber = NAN, numbers[] = {2, noNumber, -0.0f, 0, noNumber, 1}, hidden[] = {noNumber, 1},
              none[] = {noNumber, noNumber};
    f32 low, high;
    zelMinMaxLocf32C(numbers, 6, 1, 24, &low, &high, &minX, &minY, &maxX, &maxY);
    EXPECT_EQ(std::tuple(low, std::signbit(low), minX, high, maxX), std::tuple(0, true, 2u, 2, 0u));
    zelMinMaxLocf32C(hidden, 2, 1, 8, &low, &high, &minX, &minY, &maxX, &maxY);
    EXPECT_EQ(std::tuple(low, minX, high, maxX), std::tuple(1, 1u, 1, 1u));
    zelMinMaxLocf32C(none, 2, 1, 8, &low, &high, &minX, &minY, &maxX, &maxY);
    EXPECT_TRUE(std::isnan(low) && std::isnan(high) && !minX && !maxX);
}

/// In every place of rows with whole sections, vectors and single columns, before and behind the extremes.
TEST_F(PixelVectors, NotANumberIsNoExtreme)
{
    constexpr u32 width = 38, height = 2;
    for (const f32 noNumber : {std::numeric_limits<f32>::quiet_NaN(), std::numeric_limits<f32>::signaling_NaN()})
        for (const auto& [lowAt, highAt] : {std::pair(2u, 5u), {width + 36, width + 37}, {width + 3, 20u}})
            for (u32 place = 0; place < width * height; ++place) {
                std::vector<f32> image(width * height, 1);
                image[place] = noNumber;
                image[lowAt] = -7;
                image[highAt] = 9;
                const auto expected = std::tuple(-7.f, lowAt, 9.f, highAt);
                f32 low, high;
                u32 minX, minY, maxX, maxY, minCount, maxCount;
                const auto found = [&] { return std::tuple(low, minY * width + minX, high, maxY * width + maxX); };
                for (auto* const find : {zelMinMaxLocf32C, zelMinMaxLocf32V}) {
                    find(image.data(), width, height, 4 * width, &low, &high, &minX, &minY, &maxX, &maxY);
                    ASSERT_EQ(found(), expected) << place;
                }
                zelMinMaxLocf32_v2C(image.data(), width, height, 4 * width, &low, &high, &minX, &minY, &maxX, &maxY, &minCount,
                                    &maxCount, 1, 1);
                ASSERT_EQ(std::tuple(found(), minCount, maxCount), std::tuple(expected, 1u, 1u)) << place;
            }
}

TEST_F(PixelVectors, MultipliesMatrices)
{
    const f32 a[] = {1, 2, 3, 4, 5, 6}, b[] = {1, 0, 0, 1, 2, 2};
    f32 product[2][3] = {};
    zelMatrixMultiplyf32C(a, 3, 2, 12, b, 2, 8, product[0], 12);
    EXPECT_THAT(std::vector(product[0], product[0] + 6), testing::ElementsAre(7, 8, 0, 16, 17, 0));
    const s8 low = -128;
    s32 square;
    zelMatrixMultiplys8s32C(&low, 1, 1, 1, &low, 1, 1, &square, 4);
    EXPECT_EQ(square, 16384);
}
