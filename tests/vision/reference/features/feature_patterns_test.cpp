// Histograms of directions, and circle patterns.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include "vision/reference/features/binary_patterns.h"
#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

static std::minstd_rand randomBits;

// ---- Circle patterns -------------------------------------------------------------------------

/// Whether a point between four pixels is at least as bright as the middle.
static bool isAsBright(const u8* middle, s64 stride, u32 radius, std::size_t point)
{
    const f64 x = -f64(radius) * SINTQ[point] / 32768, y = f64(radius) * COSTQ[point] / 32768;
    const s64 left = s64(std::floor(x)), right = s64(std::ceil(x)), top = s64(std::floor(y)) * stride;
    const s64 bottom = s64(std::ceil(y)) * stride;
    const f64 across = x - f64(left), down = y - std::floor(y);
    const f64 brightness = (1 - down) * ((1 - across) * middle[top + left] + across * middle[top + right]) +
                           down * ((1 - across) * middle[bottom + left] + across * middle[bottom + right]);
    return brightness > *middle - 5e-5; // the function's weights have 24 bits
}

TEST_HERE_AND_ON_DSP(FeaturePatterns, CirclesAreComparedWithTheirMiddle)
{
    constexpr struct {
        u32 width, height;
    } sizes[] = {{1, 1}, {6, 6}, {11, 11}, {12, 40}, {47, 13}, {2120, 12}};
    for (const auto [width, height] : sizes)
        for (const u32 gap : {0, 13})
            for (const u32 radius : {0, 1, 3, 5}) {
                const u32 stride = width + gap, points = 1 + randomBits() % 8;
                std::vector<u8> image(stride * height - gap), codes(stride * height + 1, 77);
                for (u8& pixel : image) pixel = u8(randomBits() >> 8 & 63);
                EXPECT_EQ(tested(zelGLBPu8V)(image.data(), width, height, stride, radius, points, codes.data(), stride),
                          ZELVI_SUCCESS);
                for (u32 i = 0; i < codes.size(); ++i) {
                    const u32 x = i % stride, y = i / stride;
                    u32 expected = 77;
                    if (x + 2 * radius < width && y + 2 * radius < height) {
                        expected = 0;
                        for (u32 p = 0; p < points; ++p)
                            expected |= u32(isAsBright(&image[(y + radius) * stride + x + radius], stride, radius,
                                                       std::size_t(IND_T[points - 1]) + p))
                                        << p;
                    }
                    EXPECT_EQ(codes[i], expected) << width << " x " << height << ", radius " << radius << ", " << points
                                                  << " points, at " << x << ", " << y;
                }
            }

    u8 image[9] = {50, 50, 50, 50, 50, 50, 50, 50, 50}, code = 77;
    const auto codeOf = [&](u32 radius, u32 points) {
        tested(zelGLBPu8C)(image, 3, 3, 3, radius, points, &code, 1);
        return code;
    };
    EXPECT_EQ(codeOf(2, 8), 77);
    EXPECT_EQ(codeOf(1u << 31, 8), 77);
    EXPECT_EQ(codeOf(1, 0), 77);
    EXPECT_EQ(codeOf(1, 9), 77);
    EXPECT_EQ(codeOf(1, 4), 15);
    image[1] = 49; // above is the third point
    EXPECT_EQ(codeOf(1, 4), 11);
    EXPECT_EQ(tested(zelGLBPu8C)(image, 3, 3, 3, 1, 9, &code, 1), ZELVI_ERROR_BAD_PARAMETER);
}

// ---- Directions ------------------------------------------------------------------------------

/// Gradients of one length and direction, and their description.
struct Directions {
    u32 width = 64, height = 128, cell = 8, block = 16, stride = 8, bins = 9;
    zelHOGNormMethod method = ZELVI_HOG_NORM_L2;

    std::vector<u16> describe(u16 length, u16 angle) const
    {
        return describe(std::vector<u16>(width * height, length), std::vector<u16>(width * height, angle));
    }
    std::vector<u16> describe(const std::vector<u16>& lengths, const std::vector<u16>& angles) const
    {
        u32 count;
        void* handle;
        EXPECT_EQ(tested(zelHOGInitC)(width, height, cell, block, stride, bins, method, &count, &handle), ZELVI_SUCCESS);
        std::vector<u16> result(count + 1, 7);
        const auto extract = [&](u32 room) {
            return tested(zelExtractHOGu16V)(lengths.data(), width, height, 2 * width, angles.data(), 2 * width, cell, block,
                                             stride, bins, method, result.data(), room, handle);
        };
        EXPECT_EQ(extract(count - 1), count ? ZELVI_ERROR_BAD_PARAMETER : ZELVI_SUCCESS);
        EXPECT_EQ(extract(count), ZELVI_SUCCESS);
        EXPECT_EQ(result.back(), 7);
        result.pop_back();
        tested(zelHOGDeInitC)(handle);
        return result;
    }
};

TEST_HERE_AND_ON_DSP(FeaturePatterns, DirectionsOfBlocks)
{
    for (const auto& [method, length, expected] : {std::tuple(ZELVI_HOG_NORM_L2, 100, 44),
                                                   {ZELVI_HOG_NORM_L2_HYS, 100, 127},
                                                   {ZELVI_HOG_NORM_L2, 2000, 42},
                                                   {ZELVI_HOG_NORM_L2, 60000, 44},
                                                   {ZELVI_HOG_NORM_L2, 0, 0}})
        for (const u32 stride : {8, 12}) { // the second is no number of cells
            Directions shape;
            shape.stride = stride;
            shape.method = method;
            const std::vector<u16> all = shape.describe(u16(length), 20);
            EXPECT_EQ(all.size(), stride == 8 ? 3780 : 5 * 10 * 36);
            for (std::size_t i = 0; i < all.size(); ++i)
                EXPECT_EQ(all[i], i % 9 > 1 ? 0 : stride == 12 && length == 2000 ? 44 : expected) << i << ", stride " << stride;
        }

    // Both ways to count agree, wherever the angles lie. Larger ones count as 179.
    const Directions shape{40, 33, 5, 10, 5, 8, ZELVI_HOG_NORM_L2_HYS};
    std::vector<u16> lengths(40 * 33), angles(40 * 33);
    for (std::size_t i = 0; i < lengths.size(); ++i) {
        lengths[i] = u16(randomBits() % 500);
        angles[i] = u16(randomBits() % 360);
    }
    const std::vector<u16> one = shape.describe(lengths, angles);
    std::vector<u16> other(one.size());
    for (u16& angle : angles) angle = std::min<u16>(angle, 179);
    u8 handle;
    EXPECT_EQ(zelExtractHOGu16_reg_slowV(lengths.data(), 40, 33, 80, angles.data(), 80, 5, 10, 5, 8, shape.method, other.data(),
                                         u32(other.size()), &handle),
              ZELVI_SUCCESS);
    for (std::size_t i = 0; i < one.size(); ++i) EXPECT_NEAR(one[i], other[i], 1) << i;
}

TEST_HERE_AND_ON_DSP(FeaturePatterns, DirectionsOfCells)
{
    const Directions shape{64, 48, 8, 8, 8, 9, ZELVI_HOG_NORM_FHOG};
    const std::vector<u16> all = shape.describe(100, 355);
    ASSERT_EQ(all.size(), 24 * 32);
    for (std::size_t i = 0; i < all.size(); ++i) { // of each direction, of both together, and the texture
        const std::size_t plane = i / 24;
        EXPECT_EQ(all[i], plane == 0 || plane == 18 ? 410 : plane >= 27 && plane < 31 ? 48 : 0) << "plane " << plane;
    }
    // Cells may reach out of the image, by 2 pixels here.
    EXPECT_EQ((Directions{30, 30, 8, 8, 8, 9, ZELVI_HOG_NORM_FHOG}.describe(100, 10).size()), 4 * 32);
    EXPECT_EQ((Directions{8, 8, 4, 4, 4, 9, ZELVI_HOG_NORM_FHOG}.describe(100, 10).size()), 0);
}

TEST(FeaturePatterns, DirectionsNeedSensibleSizes)
{
    constexpr u32 huge = ~0u;
    const Directions shapes[] = {{64, 48, 0},
                                 {64, 48, 8, 65, 8},
                                 {64, 48, 8, 49, 8},
                                 {64, 48, 8, 8, 0},
                                 {64, 48, 8, 8, 8, 0},
                                 {0, 0, 8, 16, 8},
                                 {64, 48, 8, 8, 8, huge},
                                 {huge, huge, 1, 1, huge, huge},
                                 {huge, huge, 1, 1, 1},
                                 {11, 64, 8, 8, 8, 9, ZELVI_HOG_NORM_FHOG},
                                 {64, 64, huge, 8, 8, 9, ZELVI_HOG_NORM_FHOG},
                                 {64, 64, 0, 8, 8, 9, ZELVI_HOG_NORM_FHOG},
                                 {huge, huge, 1, 1, 1, 9, ZELVI_HOG_NORM_FHOG}};
    for (const auto& [width, height, cell, block, stride, bins, method] : shapes) {
        u32 count = 7;
        void* handle = &count;
        EXPECT_EQ(tested(zelHOGInitC)(width, height, cell, block, stride, bins, method, &count, &handle),
                  ZELVI_ERROR_BAD_PARAMETER);
        EXPECT_EQ(count, 0);
        EXPECT_EQ(handle, nullptr);
        EXPECT_EQ(tested(zelExtractHOGu16C)(nullptr, width, height, 0, nullptr, 0, cell, block, stride, bins, method, nullptr,
                                            ~0u, &count),
                  ZELVI_ERROR_BAD_PARAMETER);
    }
    const auto extract = [](u32 method) {
        return tested(zelExtractHOGu16C)(nullptr, 64, 64, 128, nullptr, 128, 8, 8, 8, 9, zelHOGNormMethod(method), nullptr,
                                         9999, nullptr);
    };
    EXPECT_EQ(extract(0), ZELVI_ERROR_NO_MEMORY); // without a handle
    EXPECT_EQ(extract(3), ZELVI_ERROR_BAD_PARAMETER);
}
