// Pixels less the mean of the window around them, and divided by its deviation.
#include "tests/support/pictures.h"
#include "tests/support/recorded.h"
#include "tests/support/versions.h"
#include <cmath>

using LocalBox = Versions;

TEST_F(LocalBox, KeepsGuardBytesAndMatchesTheDsp)
{
    SAME(zelNormalizeLocalBoxf32, a, w, h, stride(a), pick(1, 4, 7, 300), pick(1, 2, 5), pick(0, 1), d, stride(d));
    for (const auto normalize : {zelNormalizeLocalBoxu8C, zelNormalizeLocalBoxu8V})
        SAME_RESULTS(normalize, normalize, a, w, h, stride(a), pick(1, 4, 7, 300), pick(1, 2, 5), pick(0, 1), d, stride(d));
}

TEST_F(LocalBox, PixelsAgainstTheirWindow)
{
    constexpr s32 w = 40, h = 9;
    std::vector<u8> image = noise<u8>(w, h).pixels;
    std::fill_n(&image[3 * w], 3 * w, 200);
    const std::vector<f32> floats(image.begin(), image.end());
    for (const auto& [across, down] : {std::pair(1, 1), {3, 3}, {4, 4}, {7, 2}, {99, 99}})
        for (const u32 deviation : {0, 1}) {
            std::vector<s8> bytes(w * h);
            std::vector<f32> result(w * h);
            EXPECT_EQ(zelNormalizeLocalBoxu8C(image.data(), w, h, w, across, down, deviation, bytes.data(), w), ZELVI_SUCCESS);
            EXPECT_EQ(zelNormalizeLocalBoxf32C(floats.data(), w, h, 4 * w, across, down, deviation, result.data(), 4 * w),
                      ZELVI_SUCCESS);
            for (s32 y = 0; y < h; ++y)
                for (s32 x = 0; x < w; ++x) {
                    f64 n = 0, sum = 0, squares = 0;
                    for (s32 v = std::max(y - down / 2, 0); v < std::min(y - down / 2 + down, h); ++v)
                        for (s32 u = std::max(x - across / 2, 0); u < std::min(x - across / 2 + across, w); ++u) {
                            ++n;
                            sum += floats[v * w + u];
                            squares += floats[v * w + u] * floats[v * w + u];
                        }
                    const f64 spread = squares - sum * sum / n, distance = floats[y * w + x] - sum / n;
                    const f64 expected = !deviation ? distance : spread < 1e-6 ? 0 : distance * std::sqrt((n - 1) / spread);
                    ASSERT_NEAR(result[y * w + x], expected, 2e-3 + std::abs(expected) * 1e-3) << x << ", " << y;
                    ASSERT_NEAR(bytes[y * w + x], std::clamp(expected, -128., 127.), 0.51) << x << ", " << y;
                }
        }
    EXPECT_EQ(zelNormalizeLocalBoxu8C(image.data(), w, h, w, 0, 3, 0, nullptr, w), ZELVI_ERROR_BAD_PARAMETER);
}

/// Neither the size of the image, nor a large mean, nor a wild pixel elsewhere costs a window its digits.
TEST_F(LocalBox, FloatsKeepFaintContrasts)
{
    constexpr u32 size = 300;
    const std::vector<u8> bytes = noise<u8>(size, size).pixels;
    for (const f32 grey : {200.f, 1e6f}) {
        std::vector<f32> image, result(size * size);
        for (const u8 byte : bytes) image.push_back(grey + f32(byte) / 32);
        image[0] = 1e30f;
        image[1] = NAN;
        zelNormalizeLocalBoxf32C(image.data(), size, size, 4 * size, 5, 5, 1, result.data(), 4 * size);
        for (u32 y = 3; y < size - 2; ++y)
            for (u32 x = 2; x < size - 2; ++x) {
                f64 sum = 0, squares = 0; // of the distances from this pixel
                for (u32 i = 0; i < 25; ++i) {
                    const f64 distance = image[(y - 2 + i / 5) * size + x - 2 + i % 5] - image[y * size + x];
                    sum += distance;
                    squares += distance * distance;
                }
                const f64 deviation = std::sqrt((squares - sum * sum / 25) / 24);
                ASSERT_NEAR(result[y * size + x], -sum / 25 / deviation, 1e-3) << x << ", " << y;
            }
    }
}

TEST_F(LocalBox, PortableWindowsAreSummedByTheChosenVersion)
{
    const u8 pixel = 9;
    s8 result;
    EXPECT_EQ(reached<ZEL_API_IntegrateImageu8u64>([&] {
                  zelNormalizeLocalBoxu8C(&pixel, 1, 1, 1, 3, 3, 0, &result, 1);
              }).substr(0, 2),
              "01");
}

TEST_F(LocalBox, HalvesRoundInTheWayOfTheVersion)
{
    s8 result[4] = {};
    const u8 image[] = {10, 15};
    for (const auto& [normalize, low] : {std::pair(&zelNormalizeLocalBoxu8C, -2), {&zelNormalizeLocalBoxu8V, neon ? -3 : -2}}) {
        normalize(image, 2, 1, 2, 4, 1, 0, result, 2);
        EXPECT_EQ(result[0], low);
        EXPECT_EQ(result[1], 3);
    }
}

TEST_F(LocalBox, FlatPartsHaveNoContrast)
{
    std::vector<u8> image(12 * 12);
    std::vector<f32> floats(12 * 12);
    std::vector<s8> result(12 * 12);
    for (int grey = 0; grey < 256; ++grey) {
        std::fill(image.begin(), image.end(), grey);
        std::fill(floats.begin(), floats.end(), grey);
        zelNormalizeLocalBoxu8V(image.data(), 12, 12, 12, 7, 7, 1, result.data(), 12);
        zelNormalizeLocalBoxf32C(floats.data(), 12, 12, 48, 7, 7, 1, floats.data(), 48);
        EXPECT_EQ(std::count(result.begin(), result.end(), 0), 144) << grey;
        EXPECT_EQ(std::count(floats.begin(), floats.end(), 0), 144) << grey;
    }
}
