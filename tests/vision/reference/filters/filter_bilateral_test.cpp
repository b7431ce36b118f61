// Smoothing that keeps edges.
#include "tests/support/pictures.h"
#include "tests/support/versions.h"
#include "vision/reference/filters/bilateral.h"

using namespace zel;
using FilterBilateral = Versions;

TEST_F(FilterBilateral, KeepGuardBytesAndAgreeInAllVersions)
{
    const auto sigma = [this] { return pick(50.f, 1.f, 1.5f, 0.f, -3.f, NAN, INFINITY); };
    SAME(zelBilateralFilter5x5u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBilateralFilter7x7u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBilateralFilter9x9u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBilateralFilter5x5u8_v2, a, w, h, stride(a), d, stride(d), sigma(), sigma());
    SAME(zelBilateralFilter7x7u8_v2, a, w, h, stride(a), d, stride(d), sigma(), sigma());
    SAME(zelBilateralFilter9x9u8_v2, a, w, h, stride(a), d, stride(d), sigma(), sigma());
    SAME(zelBilateralFilterRecursiveu8, a, w, h, stride(a), d, stride(d), sigma(), sigma());
}

/// Weights that suit the type. Those of words whose differences exceed steps / scale = 62500 are not in the table.
template <class T> static auto someWeight()
{
    constexpr s32 steps = 2000;
    constexpr f32 scale = 0.032f, deviation = 9000;
    static f32 weights[steps + 2];
    if constexpr (sizeof(T) == 1) {
        for (s32 i = 0; i < steps; ++i) weights[i] = gaussian(60, fastExp)(i * i);
        return TabledWeight{weights};
    } else {
        const InterpolatedWeight weight{weights, steps, scale, -0.5f / (deviation * deviation)};
        for (s32 i = 0; i < steps + 2; ++i) weights[i] = weight.exact(f32(i) / scale);
        return weight;
    }
}

template <auto* filter, s32 radius, class T>
static zelStatus smooth(const T* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, zelBorderType border)
{
    static const auto weight = someWeight<T>();
    return filter({src, srcStride}, width, height, {dst, dstStride}, distanceWeights<radius>(gaussian(1.5f, fastExp)), weight,
                  {}, border, 9);
}

struct FilterBilateralOfAnyPixels : FilterBilateral {
    template <s32 radius, std::size_t channels, class T, class Weight> void compareVersions()
    {
        constexpr auto* portable = bilateral<radius, channels, T, Weight, RoundHalvesAway>;
        constexpr auto* vectors = bilateralByVectors<radius, channels, T, Weight, RoundHalvesAway>;
        SAME_RESULTS((smooth<portable, radius, T>), (smooth<vectors, radius, T>), a(channels * w, h), w, h, stride(a),
                     d(channels * w, h), stride(d), pick(0, 1, 2, 3));
    }
};

TEST_F(FilterBilateralOfAnyPixels, VectorsEqualPortable)
{
    compareVersions<2, 1, u8, TabledWeight>();
    compareVersions<3, 3, u8, TabledWeight>();
    compareVersions<4, 1, s16, InterpolatedWeight>();
    compareVersions<2, 3, s16, InterpolatedWeight>();
}

/// Compares with weighted means. Some weights are in tables.
template <s32 radius>
static void expectMeans(decltype(&zelBilateralFilter5x5u8_v2V) filter, const DistanceWeights<radius>& spaceWeights)
{
    const auto gaussian = [](f32 sigma, s32 square) { return fastExp(-0.5f / (sigma * sigma) * f32(square)); };
    constexpr f32 spaceSigma = radius / 2.f;
    for (const auto [width, height] : pictureSizes)
        for (const f32 sigma : {50.f, 20.f}) {
            Picture<u8> image = noise<u8>(width, height), result = image;
            for (u8& pixel : image.pixels) pixel = u8(100 + pixel % 50);
            filter(image.data(), width, height, width, result.data(), width, sigma, spaceSigma);
            for (s32 y = 0; y < s32(height); ++y)
                for (s32 x = 0; x < s32(width); ++x) {
                    f32 sum = 0, total = 0;
                    for (std::size_t i = 0; i < spaceWeights.size(); ++i) {
                        const auto [dx, dy] = disk<radius>[i];
                        const s32 other = image.at(x + dx, y + dy, ZELVI_BORDER_CONSTANT, 0);
                        const s32 difference = std::abs(other - image.at(x, y));
                        const f32 weight =
                            sigma == 50 ? spaceWeights[i] * colorWeight[difference]
                                        : gaussian(spaceSigma, dx * dx + dy * dy) * gaussian(sigma, difference * difference);
                        sum += weight * f32(other);
                        total += weight;
                    }
                    ASSERT_EQ(result.at(x, y), u8(sum / total + 0.5f))
                        << width << " x " << height << ": " << x << ", " << y << ", radius " << radius << ", sigma " << sigma;
                }
        }
}

TEST_F(FilterBilateral, WeighsByDistanceAndDifference)
{
    expectMeans<2>(zelBilateralFilter5x5u8_v2V, spaceWeight55);
    expectMeans<3>(zelBilateralFilter7x7u8_v2V, spaceWeight77);
    expectMeans<4>(zelBilateralFilter9x9u8_v2V, spaceWeight99);
    EXPECT_EQ(spaceWeight99[0], 0.135335f);
    EXPECT_EQ(spaceWeight77[13], 0.800737f);
    EXPECT_EQ(colorWeight[200], 0.000335f);
    EXPECT_EQ(fastExp(-1), 0.375f);
    EXPECT_FLOAT_EQ(fastExp(0), 0.9713478f);
}

TEST_F(FilterBilateral, DarkensTheEdges)
{
    const struct {
        decltype(&zelBilateralFilter5x5u8C) filter;
        u8 corner, edge;
    } filters[] = {{zelBilateralFilter5x5u8V, 89, 95}, {zelBilateralFilter7x7u8V, 84, 93}, {zelBilateralFilter9x9u8V, 82, 92}};
    const std::vector<u8> grey(20 * 20, 100);
    for (const auto& [filter, corner, edge] : filters) {
        std::vector<u8> result(20 * 20);
        filter(grey.data(), 20, 20, 20, result.data(), 20);
        EXPECT_EQ((std::array{result[0], result[10], result[210]}), (std::array<u8, 3>{corner, edge, 100}));
    }
}

TEST_F(FilterBilateral, RecursiveFilterRunsAlongRowsAndColumns)
{
    const std::array<u8, 4> row{10, 20, 200, 210}, square{0, 100, 200, 50};
    std::array<u8, 4> result;
    zelBilateralFilterRecursiveu8V(row.data(), 4, 1, 4, result.data(), 4, 0.5f, 1);
    EXPECT_EQ(result, (std::array<u8, 4>{24, 33, 187, 196}));
    zelBilateralFilterRecursiveu8V(square.data(), 2, 2, 2, result.data(), 2, 1, 1);
    EXPECT_EQ(result, (std::array<u8, 4>{34, 81, 162, 72}));
    result = square;
    zelBilateralFilterRecursiveu8V(result.data(), 2, 2, 2, result.data(), 2, 1, 1);
    EXPECT_EQ(result, (std::array<u8, 4>{34, 81, 162, 72})) << "in place";
}
