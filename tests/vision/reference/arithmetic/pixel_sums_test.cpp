#include "tests/support/versions.h"
#include "vision/core/helpers.h"
#include "vision/reference/arithmetic/integral.h"
#include <cmath>
#include <numeric>
#include <vector>

using PixelSums = Versions;

TEST_F(PixelSums, KeepsGuardBytesAndMatchesTheDsp)
{
    SAME(zelIntegrateImageu8_v2, a, w, h, stride(a), d(w + 1, h + 1), stride(d));
    SAME(zelIntegrateImageu8u64, a, w, h, stride(a), d, e, stride(d), stride(e));
    SAME(zelIntegrateImageYCbCr420PseudoPlanaru8, a, b(w / 2 * 2, h / 2), w, h, stride(a), stride(b), d(w + 1, h + 1),
         e(w / 2 + 1, h / 2 + 1), f(w / 2 + 1, h / 2 + 1), stride(d), stride(e), stride(f));
    SAME(zelIntegratePatchu8_v3, a, w, h, stride(a), w / 3, h / 2, w / 2, h - h / 2, d(w / 2 + 1, h - h / 2 + 1), stride(d),
         e(w / 2 + 1, h - h / 2 + 1), stride(e));
    SAME(zelIntegratePatchu8, a, w, h, stride(a), 0, 0, w, h, d((w + 1) * (h + 1), 1), e((w + 1) * (h + 1), 1));
    SAME(zelIntegrateImageLine64u8, a(64, 1), d(1, 1), e(1, 1));
    forEachSize([&] {
        if (w) compare("zelIntegrateImageLineu8", zelIntegrateImageLineu8C, zelIntegrateImageLineu8V, a, w, d(1, 1), e(1, 1));
    });

    SAME(zelAverages32, a, w, h, stride(a), d(1, 1));
    SAME(zelAverageu8, a, w, h, stride(a), d(1, 1));
    SAME(zelImageIntensityStats, a, stride(a), 0, 0, w, h, d(1, 1), e(1, 1));
    SAME(zelImageIntensityStats_v2, a, stride(a), w / 2, h / 2, w - w / 2, h - h / 2, d(1, 1), e(1, 1), pick(0, 1));
    SAME(zelImageHistogramEqualizeu8, a, w, h, stride(a), d, stride(d));
    SAME(zelImageSpatialHistogramu8, a, w, h, stride(a), 59, 1, 2, d(59 * 2, 1));
    SAME(zelImageSpatialHistogramu8_v2, a, w, h, stride(a), 259, 3, h, d(259 * 3 * h, 1), 0.7f);
    SAME_HELPERS(zelImageIntensityHistogramC, a, stride(a), w / 2, h / 2, w - w / 2, h - h / 2, d(256, 1));
    SAME_HELPERS(zelTiltedIntegralu8s32C, a, w, h, stride(a), d(w ? w + 1 : 0, h + 1), stride(d));
}

/// Noise without gaps.
static std::vector<u8> noise(std::size_t size)
{
    std::minstd_rand random;
    std::vector<u8> bytes(size);
    for (u8& byte : bytes) byte = u8(random() >> 8);
    return bytes;
}

/// The sum of f(pixel) over the rectangle from the origin to (x, y), without that column and row.
template <class F> static u32 sumTo(const u8* pixels, u32 step, u32 stride, u32 x, u32 y, F f)
{
    u32 sum = 0;
    for (u32 v = 0; v < y; ++v)
        for (u32 u = 0; u < x; ++u) sum += f(pixels[v * stride + u * step]);
    return sum;
}

TEST_F(PixelSums, TablesHoldSumsToTheOrigin)
{
    constexpr u32 w = 38, h = 7;
    const auto image = noise(w * h);
    const auto value = [](u32 p) { return p; };
    const auto square = [](u32 p) { return p * p; };
    const auto expectTable = [&](const u32* table, const u8* pixels, u32 step, u32 width, u32 height, auto f) {
        for (u32 y = 0; y <= height; ++y)
            for (u32 x = 0; x <= width; ++x)
                ASSERT_EQ(table[y * (width + 1) + x], sumTo(pixels, step, w, x, y, f)) << x << ", " << y;
    };
    std::vector<u32> sums((w + 1) * (h + 1), 9), others = sums, more = sums;
    zelIntegrateImageu8_v2C(image.data(), w, h, w, sums.data(), 4 * (w + 1));
    expectTable(sums.data(), image.data(), 1, w, h, value);
    EXPECT_EQ(itvkGetIntegralValue(sums.data(), w + 1, 5, 5, 3, 3), image[3 * w + 5]);
    EXPECT_EQ(itvkGetIntegralValue(nullptr, w + 1, 5, 5, 3, 3), 0);

    zelIntegratePatchu8C(image.data(), w, h, w, 3, 1, 20, 5, sums.data(), others.data());
    expectTable(sums.data(), &image[w + 3], 1, 20, 5, value);
    expectTable(others.data(), &image[w + 3], 1, 20, 5, square);

    const u32 chroma = 4 * (w / 2 + 1);
    zelIntegrateImageYCbCr420PseudoPlanaru8C(image.data(), image.data(), w, h, w, w, sums.data(), others.data(), more.data(),
                                             4 * (w + 1), chroma, chroma);
    expectTable(sums.data(), image.data(), 1, w, h, value);
    expectTable(others.data(), &image[0], 2, w / 2, h / 2, value);
    expectTable(more.data(), &image[1], 2, w / 2, h / 2, value);

    std::vector<u64> squares(w * h);
    zelIntegrateImageu8u64C(image.data(), w, h, w, sums.data(), squares.data(), 4 * w, 8 * w);
    for (u32 y = 0; y < h; ++y)
        for (u32 x = 0; x < w; ++x) {
            ASSERT_EQ(sums[y * w + x], sumTo(image.data(), 1, w, x + 1, y + 1, value));
            ASSERT_EQ(squares[y * w + x], sumTo(image.data(), 1, w, x + 1, y + 1, square));
        }
}

TEST_F(PixelSums, LongLinesOfLargeSquares)
{
    constexpr u32 w = 70000; // 70000 * 255 * 255 is more than 32 bits
    const std::vector<u8> white(w, 255);
    std::vector<u32> sums(w);
    std::vector<u64> squares(w);
    zelIntegrateImageu8u64V(white.data(), w, 1, w, sums.data(), squares.data(), 4 * w, 8 * w);
    EXPECT_EQ(squares[w - 1], w * u64{65025});
    f32 mean, variance;
    zelImageIntensityStats_v2C(white.data(), w, 0, 0, w, 1, &mean, &variance, ZELVI_VARIANCE_BIASED);
    EXPECT_EQ(mean, 255);
    EXPECT_EQ(variance, 0);
}

TEST_F(PixelSums, ChromaTablesNeedRoom)
{
    const auto image = noise(8 * 4);
    u32 y[9 * 5], cb[5 * 3], cr[5 * 3];
    for (const auto& [strideY, strideCr] : {std::pair(32, 20), std::pair(36, 16)}) {
        std::fill_n(y, 45, 7);
        std::fill_n(cb, 15, 7);
        std::fill_n(cr, 15, 7);
        zelIntegrateImageYCbCr420PseudoPlanaru8V(image.data(), image.data(), 8, 4, 8, 8, y, cb, cr, strideY, 20, strideCr);
        EXPECT_EQ(y[44] == 7, strideY < 36);
        for (const u32* chroma : {cb, cr}) {
            EXPECT_EQ(chroma[4], 0);
            EXPECT_EQ(std::accumulate(chroma + 5, chroma + 15, 0), 70);
        }
    }
}

TEST_F(PixelSums, PatchesOfFixedSize)
{
    constexpr u32 w = 24;
    const auto image = noise(w * w);
    const auto expectPatch = [&](u32 n, auto integrate, u32 border) {
        u32 sums[19 * 19], squares[19 * 19], expected[2][19 * 19];
        zelIntegratePatchu8C(image.data(), w, w, w, 5, 6, n, n, expected[0], expected[1]);
        for (u32* table : {sums, squares}) std::fill_n(table, 19 * 19, 7);
        integrate(sums, squares);
        for (u32 i = 0; i < (n + 1) * (n + 1); ++i) {
            const bool zeros = i <= n || i % (n + 1) == 0;
            ASSERT_EQ(sums[i], zeros ? border : expected[0][i]) << i;
            ASSERT_EQ(squares[i], zeros ? border : expected[1][i]) << i;
        }
    };
    const auto call = [&](auto function) {
        return [&, function](u32* t, u32* q) { function(image.data(), w, w, w, 5, 6, t, q); };
    };
    hereAndOnDsp(
        [&](auto* of12, auto* of18) {
            expectPatch(12, call(of12), 0);
            expectPatch(18, call(of18), 0);
        },
        zelIntegratePatch12x12u8C, zelIntegratePatch18x18u8C);
    expectPatch(12, call(zelIntegratePatch12x12u8V), neon ? 7 : 0);
    expectPatch(18, call(zelIntegratePatch18x18u8V), neon ? 7 : 0);
    expectPatch(12, [&](u32* t, u32* q) { nccPatchIntegrals12x12V(image.data(), w, 0, 5, 6, t, q); }, 0);
    expectPatch(18, [&](u32* t, u32* q) { nccPatchIntegrals18x18V(image.data(), w, 0, 5, 6, t, q); }, 0);
}

TEST_F(PixelSums, TablesMadeFourRowsAtATime)
{
    const auto image = noise(16 * 8);
    u32 sums[16 * 8], squares[16 * 8], others[16 * 8], columns[3][16] = {};
    u64 expectedSquares[16 * 8];
    u32 expected[16 * 8];
    zelIntegrateImageu8u64C(image.data(), 16, 8, 16, expected, expectedSquares, 64, 128);
    for (u32 y = 0; y < 8; y += 4) {
        integratePatchu8CoreV(&image[16 * y], 16, 16, sums + 16 * y, squares + 16 * y, 16, 16, columns[0], columns[1]);
        integrateImageu8CoreV(&image[16 * y], 16, 16, others + 16 * y, 16, columns[2]);
    }
    for (u32 i = 0; i < 16 * 8; ++i) {
        EXPECT_EQ(sums[i], expected[i]);
        EXPECT_EQ(others[i], expected[i]);
        EXPECT_EQ(squares[i], expectedSquares[i]);
    }
}

TEST_F(PixelSums, Lines)
{
    const std::vector<u8> white(64, 255);
    u16 sum;
    u32 square, wide = 7;
    zelIntegrateImageLine64u8C(white.data(), &sum, &square);
    EXPECT_EQ(sum, 16320);
    EXPECT_EQ(square, 4161600);
    zelIntegrateImageLineu8V(white.data(), 0, &wide, &square);
    EXPECT_EQ(wide, neon ? 7 : 0);
    zelIntegrateImageLineu8C(white.data(), 0, &wide, &square);
    EXPECT_EQ(wide, 0);
}

TEST_F(PixelSums, AveragesAndVariances)
{
    f32 mean = 7, variance = 7;
    const s32 large[] = {2000000000, 2000000000, 2000000000, -7};
    zelAverages32C(large, 2, 2, 8, &mean);
    EXPECT_EQ(mean, 1499999998.25f);
    const u8 bytes[] = {1, 2, 3, 99, 4, 5, 6};
    zelAverageu8C(bytes, 3, 2, 4, &mean);
    EXPECT_EQ(mean, 3.5f);

    const u8 extremes[] = {9, 0, 255};
    for (const auto& [estimator, expected] :
         {std::pair(ZELVI_VARIANCE_UNBIASED, 32512.5f), {ZELVI_VARIANCE_BIASED, 16256.25f}}) {
        EXPECT_EQ(zelImageIntensityStats_v2C(extremes, 3, 1, 0, 2, 1, &mean, &variance, estimator), ZELVI_SUCCESS);
        EXPECT_EQ(mean, 127.5f);
        EXPECT_EQ(variance, expected);
    }
    EXPECT_EQ(zelImageIntensityStats_v2C(extremes, 3, 0, 0, 3, 1, &mean, &variance, zelVarianceEstimator(2)),
              ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(variance, 16256.25f);

    const std::vector<u8> flat(1995 * 1165, 254); // single precision alone would give -0.014
    zelImageIntensityStatsC(flat.data(), 1995, 0, 0, 1995, 1165, &mean, &variance);
    EXPECT_EQ(variance, 0);
}

TEST_F(PixelSums, Histograms)
{
    s32 bins[256];
    const u8 image[] = {0, 255, 3, 3, 0, 0, 3, 3};
    zelImageIntensityHistogramC(image, 4, 1, 0, 3, 2, bins);
    EXPECT_EQ(bins[0], 1);
    EXPECT_EQ(bins[3], 4);
    EXPECT_EQ(bins[255], 1);
    EXPECT_EQ(std::accumulate(bins, bins + 256, 0), 6);

    u8 equal[2] = {0, 255};
    zelImageHistogramEqualizeu8C(equal, 2, 1, 2, equal, 2);
    EXPECT_EQ(equal[0], 128);
    EXPECT_EQ(equal[1], 255);

    f32 cells[2 * 4]; // the column of 0 and 3 that is left over belongs to no cell
    EXPECT_EQ(zelImageSpatialHistogramu8_v2C(image + 1, 3, 2, 4, 4, 1, 2, cells, 0), ZELVI_SUCCESS);
    const f32 third = 1 / 3.f, expected[] = {0, 0, 0, 2 * third, third, 0, 0, 2 * third};
    EXPECT_TRUE(std::equal(cells, cells + 8, expected));
    zelImageSpatialHistogramu8_v2C(image, 4, 2, 4, 1, 3, 1, cells, 8);
    EXPECT_EQ(cells[0], 0.25f);
    EXPECT_EQ(cells[1], 0.125f);
}

TEST_F(PixelSums, TiltedTablesHoldSumsOfTriangles)
{
    for (const s32 w : {1, 2, 9}) {
        constexpr s32 h = 7;
        const auto image = noise(w * h);
        std::vector<s32> table((w + 1) * (h + 1));
        zelTiltedIntegralu8s32C(image.data(), w, h, 0, table.data(), 0);
        for (s32 Y = 0; Y <= h; ++Y)
            for (s32 X = 0; X <= w; ++X) {
                s32 sum = 0;
                for (s32 y = 0; y < Y; ++y)
                    for (s32 x = 0; x < w; ++x)
                        if (std::abs(x - (X - 1)) <= Y - 1 - y) sum += image[y * w + x];
                ASSERT_EQ(table[Y * (w + 1) + X], sum) << w << ": " << X << ", " << Y;
            }
    }
}
