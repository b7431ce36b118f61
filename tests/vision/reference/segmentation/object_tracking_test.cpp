// Moments, and what follows objects with them.
#include "tests/support/versions.h"
#include "vision/reference/segmentation/moments.h"
#include <cmath>

using ObjectTrackingInTwoVersions = Versions;
TEST_F(ObjectTrackingInTwoVersions, RemembersMotion)
{
    SAME(zelUpdateMotionHistoryu8s32, a, w, h, stride(a), d, stride(d), pick(0, 1000, -5), pick(0, 7, 1 << 30));
}

TEST_F(ObjectTrackingInTwoVersions, MeasuresTiles)
{
    SAME(zelMomentsInTileu8, a, std::min(w, 32u), h, stride(a), d(10, 1));
    SAME(zelMomentsInTiles32, a, std::min(w, 32u), h, stride(a), d(10, 1));
    SAME(zelMomentsInTilef32, a, w % 32, h, stride(a), d(10, 1));
}

template <class T> struct WeightImage {
    WeightImage(u32 width, u32 height) : width(width), height(height), pixels(width * height) {}
    void fill(u32 left, u32 top, u32 columns, u32 rows, T value = 1)
    {
        for (u32 y = top; y < top + rows; ++y) std::fill_n(&pixels[y * width + left], columns, value);
    }
    u32 width, height;
    std::vector<T> pixels;
};

/// The function for images of a type.
template <class T> static auto forType(auto* ofBytes, auto* ofIntegers, auto* ofFloats)
{
    if constexpr (std::is_same_v<T, u8>) return tested(ofBytes);
    else if constexpr (std::is_same_v<T, s32>) return tested(ofIntegers);
    else return tested(ofFloats);
}

template <class T> static zelMoments momentsOf(const WeightImage<T>& image, u8 binary = 0)
{
    zelMoments moments;
    const auto measure = forType<T>(zelImageMomentsu8C, zelImageMomentss32C, zelImageMomentsf32C);
    measure(image.pixels.data(), image.width, image.height, image.width * sizeof(T), &moments, binary);
    return moments;
}

TEST_HERE_AND_ON_DSP(ObjectTracking, MeasuresMoments)
{
    WeightImage<u8> image(70, 45);
    std::minstd_rand random;
    for (u8& pixel : image.pixels) pixel = u8(random() >> 8);
    const auto sum = [&](f64 x0, f64 y0, int p, int q) {
        f64 sum = 0;
        for (u32 y = 0; y < image.height; ++y)
            for (u32 x = 0; x < image.width; ++x) sum += std::pow(x - x0, p) * std::pow(y - y0, q) * image.pixels[y * 70 + x];
        return sum;
    };
    const zelMoments m = momentsOf(image);
    const f64 mass = sum(0, 0, 0, 0), x = sum(0, 0, 1, 0) / mass, y = sum(0, 0, 0, 1) / mass;
    const f32* const values = &m.m00;
    const int orders[][2] = {{0, 0}, {1, 0}, {0, 1}, {2, 0}, {1, 1}, {0, 2}, {3, 0}, {2, 1}, {1, 2}, {0, 3}};
    for (int i = 0; i < 10; ++i) {
        const auto [p, q] = orders[i];
        const f64 scale = std::pow(70, p) * std::pow(45, q) * mass;
        EXPECT_NEAR(values[i], sum(0, 0, p, q), 1e-6 * scale) << i;
        if (i > 2) {
            EXPECT_NEAR(values[i + 7], sum(x, y, p, q), 1e-5 * scale) << i;
        }
    }
    EXPECT_NEAR(m.inv_sqrt_m00, 1 / std::sqrt(mass), 1e-9);
    const auto expectSame = [&]<class T>(WeightImage<T> other) {
        std::ranges::copy(image.pixels, other.pixels.begin());
        const zelMoments moments = momentsOf(other);
        for (int i = 0; i < 17; ++i) EXPECT_NEAR((&moments.m00)[i], values[i], 2e-5 * std::abs(values[i])) << i;
    };
    expectSame(WeightImage<s32>(70, 45));
    expectSame(WeightImage<f32>(70, 45));

    WeightImage<u8> mask(40, 40);
    EXPECT_EQ(std::memcmp(&(const zelMoments&)momentsOf(mask), &(const zelMoments&)zelMoments{}, sizeof(zelMoments)), 0);
    mask.fill(30, 30, 5, 5, 255);
    EXPECT_NEAR(momentsOf(mask, 1).m00, 25, 1e-4);
}

/// A triangle of 40 x 27 pixels, far from the start of the image.
TEST(ObjectTracking, MeasuresSmallObjects)
{
    constexpr u32 left = 1650, top = 800;
    WeightImage<u8> image(1920, 1080);
    f64 count = 0, sumX = 0, skew = 0;
    for (u32 y = 0; y < 27; ++y) {
        const u32 length = 40 - 3 * y / 2;
        image.fill(left, top + y, length, 1, 255);
        count += length;
        for (u32 x = 0; x < length; ++x) sumX += x;
    }
    for (u32 y = 0; y < 27; ++y)
        for (u32 x = 0; x < 40 - 3 * y / 2; ++x) skew += std::pow(x - sumX / count, 3);
    EXPECT_NEAR(momentsOf(image, 1).mu30 / skew, 1, 1e-4);
}

/// The centre of an even image lies in its middle, however large that is.
TEST(ObjectTracking, MeasuresLargeImages)
{
    WeightImage<u8> image(4000, 3000);
    image.fill(0, 0, 4000, 3000, 200);
    const zelMoments m = momentsOf(image);
    EXPECT_NEAR(m.m10 / m.m00, 1999.5, 0.01);
    EXPECT_NEAR(m.m01 / m.m00, 1499.5, 0.01);
}

template <class T> static void expectFollowing()
{
    WeightImage<T> image(640, 48);
    image.fill(30, 20, 11, 11);
    const auto follow = forType<T>(zelMeanShiftu8C, zelMeanShifts32C, zelMeanShiftf32C);
    const auto shift = [&](zelTrackWindow& window, s32 iterations, f32 epsilon) {
        return follow(image.pixels.data(), 640, 48, 640 * sizeof(T), &window, {iterations, epsilon});
    };
    zelTrackWindow window = {20, 10, 20, 20};
    EXPECT_EQ(shift(window, 20, 1), 1u);
    EXPECT_TRUE(window.x == 25 && window.y == 15 && window.width == 20 && window.height == 20);
    EXPECT_EQ(shift(window, 2000000000, 0), 2000000000u); // it does not move any more
    window.width = 21;                                    // now it goes to and fro
    EXPECT_EQ(shift(window, 2000000001, 0), 2000000001u);
    EXPECT_EQ(shift(window, 2000000000, 0), 2000000000u);
    EXPECT_EQ(shift(window, -1, 0), 10000u); // for good, if there were no limit
    window = {20, 10, 20, 20};
    EXPECT_EQ(shift(window, -1, 1), 1u);
    EXPECT_TRUE(window.x == 25 && window.y == 15);
    window = {5000, -9, 20, 20};
    EXPECT_EQ(shift(window, 0, 1), 0u);
    EXPECT_EQ(window.x, 5000);
    EXPECT_EQ(shift(window, 9, 1), 0u); // there is nothing
    EXPECT_TRUE(window.x == 620 && window.y == 0 && window.width == 20 && window.height == 20);

    image.fill(632, 40, 8, 8); // what leans out at the corner doesn't cut the window, which comes to rest there
    EXPECT_EQ(shift(window = {615, 25, 20, 20}, 20, 1), 1u);
    EXPECT_TRUE(window.x == 620 && window.y == 28 && window.width == 20 && window.height == 20);
    image.fill(0, 8, 8, 32); // the window slides along the edge, in short steps at last
    EXPECT_EQ(shift(window = {0, 0, 20, 20}, 20, 3), 1u);
    EXPECT_TRUE(window.x == 0 && window.y == 7);
    shift(window = {0, 0, 1000, 1000}, 20, 1);
    EXPECT_TRUE(window.x == 0 && window.y == 0 && window.width == 640 && window.height == 48);
}
TEST_HERE_AND_ON_DSP(ObjectTracking, FollowsWeights)
{
    expectFollowing<u8>();
    expectFollowing<s32>();
    expectFollowing<f32>();
}

template <class T> static void expectFitting()
{
    const auto fit = forType<T>(zelConAdaTracku8C, zelConAdaTracks32C, zelConAdaTrackf32C);
    const auto track = [&](const WeightImage<T>& image, zelTrackWindow window, s32 iterations, zelTrackBox& box) {
        return fit(image.pixels.data(), image.width, image.height, image.width * sizeof(T), &window, {iterations, 1}, &box);
    };
    WeightImage<T> upright(100, 100), flat(100, 100);
    upright.fill(40, 30, 8, 30);
    flat.fill(30, 40, 30, 8);
    zelTrackBox box;
    EXPECT_GE(track(upright, {35, 35, 25, 25}, 10, box), 0);
    EXPECT_TRUE(box.angle == 0 && std::abs(box.centerX - 44) <= 1 && std::abs(box.centerY - 45) <= 1);
    EXPECT_TRUE(std::abs(box.width - 9) <= 1 && std::abs(box.height - 35) <= 1) << box.width << " x " << box.height;
    EXPECT_GE(track(flat, {35, 35, 25, 25}, 10, box), 0);
    EXPECT_TRUE(box.angle == 90 && std::abs(box.width - 9) <= 1 && std::abs(box.height - 35) <= 1);
    EXPECT_EQ(track(upright, {5000, 5000, 25, 25}, 0, box), -1);
    EXPECT_EQ(track(WeightImage<T>(0, 0), {0, 0, 5, 5}, 10, box), -1);
}
TEST_HERE_AND_ON_DSP(ObjectTracking, FitsTheWindowToTheObject)
{
    expectFitting<u8>();
    expectFitting<s32>();
    expectFitting<f32>();
}

TEST(ObjectTracking, MeasuresWhiteTilesAndSinglePixels)
{
    f32 moments[10];
    const std::vector<u8> white(1024, 255);
    zelMomentsInTileu8C(white.data(), 32, 32, 32, moments);
    EXPECT_EQ(moments[0], 261120);
    EXPECT_EQ(moments[1], 4047360);
    EXPECT_EQ(moments[4], 62734080);

    std::vector<s32> point(1024);
    const f32 x = 30, y = 31, v = -100000; // y^3 * v takes more than 32 bits
    point[31 * 32 + 30] = s32(v);
    zelMomentsInTiles32C(point.data(), 32, 32, 128, moments);
    const f32 expected[] = {v,         x * v,         y * v,         x * x * v,     x * y * v,
                            y * y * v, x * x * x * v, x * x * y * v, x * y * y * v, y * y * y * v};
    for (int i = 0; i < 10; ++i) EXPECT_FLOAT_EQ(moments[i], expected[i]) << i;

    const f32 row[32] = {1e8f, 1, -1e8f, 1}; // from left to right 1 remains; by pairs nothing
    zelMomentsInTilef32C(row, 32, 1, 128, moments);
    EXPECT_EQ(moments[0], 1);
    zelMomentsInTilef32V(row, 32, 1, 128, moments);
    EXPECT_EQ(moments[0], neon ? 0 : 1);
}
