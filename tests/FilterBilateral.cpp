#include "versions.h"
#include "vision/reference/bilateral.h"

using FilterBilateral = Versions;

TEST_F(FilterBilateral, SimdEqualsPortable)
{
    const auto sigma = [this] { return pick(50.f, 1.f, 1.5f, 0.f, -3.f, NAN, INFINITY); };
    SAME(zelBilateralFilter5x5u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBilateralFilter7x7u8_v2, a, w, h, stride(a), d, stride(d), sigma(), sigma());
    SAME(zelBilateralFilter9x9u8_v2, a, w, h, stride(a), d, stride(d), sigma(), sigma());
    SAME(zelBilateralFilterRecursiveu8, a, w, h, stride(a), d, stride(d), sigma(), sigma());
}

TEST_F(FilterBilateral, WeighsByDistanceAndDifference)
{
    std::minstd_rand random;
    constexpr s32 width = 150, height = 9;
    std::vector<u8> image(width * height), result = image;
    for (u8& pixel : image) pixel = 100 + random() % 50;
    for (const f32 sigma : {50.f, 20.f}) {
        zelBilateralFilter5x5u8_v2V(image.data(), width, height, width, result.data(), width, sigma, 1);
        const bool fixed = sigma == 50;
        for (s32 y = 0; y < height; ++y)
            for (s32 x = 0; x < width; ++x) {
                f32 sum = 0, total = 0;
                const auto at = [&](s32 x, s32 y) {
                    return x < 0 || y < 0 || x >= width || y >= height ? 0 : image[y * width + x];
                };
                for (s32 i = 0; i < 13; ++i) {
                    const auto [dx, dy] = zel::disk<2>[i];
                    const s32 other = at(x + dx, y + dy), difference = std::abs(other - at(x, y));
                    const f32 weight = fixed ? spaceWeight55[i] * colorWeight[difference]
                        : zel::fastExp(-0.5f * f32(dx * dx + dy * dy))
                            * zel::fastExp(-0.5f / (sigma * sigma) * f32(difference * difference));
                    sum += weight * f32(other), total += weight;
                }
                EXPECT_EQ(result[y * width + x], u8(sum / total + 0.5f)) << x << ", " << y << ", sigma " << sigma;
            }
    }
    EXPECT_EQ(spaceWeight99[0], 0.135335f);
    EXPECT_EQ(spaceWeight77[13], 0.800737f);
    EXPECT_EQ(colorWeight[200], 0.000335f);
    EXPECT_EQ(zel::fastExp(-1), 0.375f);
    EXPECT_FLOAT_EQ(zel::fastExp(0), 0.9713478f);
}

TEST_F(FilterBilateral, DarkensTheEdges)
{
    const struct { decltype(&zelBilateralFilter5x5u8C) filter; u8 corner, edge; } filters[] =
        {{zelBilateralFilter5x5u8V, 89, 95}, {zelBilateralFilter7x7u8V, 84, 93}, {zelBilateralFilter9x9u8V, 82, 92}};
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
}
