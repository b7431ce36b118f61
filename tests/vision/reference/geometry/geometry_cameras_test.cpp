// Lenses, depth images, and the equations that align images and points.
#include "tests/support/on_dsp.h"
#include "tests/support/pictures.h"
#include "vision/core/rows.h"
#include <cmath>
#include <gtest/gtest.h>
#include <random>

static std::minstd_rand source;
static f32 random(f32 from, f32 to) { return std::uniform_real_distribution<f32>(from, to)(source); }

static constexpr f32 identity[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0}, unit[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

// ---- Lenses ----------------------------------------------------------------------------------

static void expectPlace(const f32* place, f32 x, f32 y, f32 tolerance)
{
    EXPECT_NEAR(place[0], x, tolerance);
    EXPECT_NEAR(place[1], y, tolerance);
}

TEST_HERE_AND_ON_DSP(GeometryCameras, DistortAndUndistort)
{
    const zelCameraCalibration away{600, 610, 320, 240, 0.1f, -0.05f, 0.002f, -0.001f};
    zelCameraCalibration back = away;
    back.fx = 1 / away.fx;
    back.fy = 1 / away.fy;
    constexpr u32 count = 150;
    f32 places[2 * count], pixels[2 * count], results[4 * count] = {}, one[2];
    for (f32& place : places) place = random(-0.4f, 0.4f);
    tested(zelGeomDistortPoint2xNf32C)(&away, places, 8, count, pixels, 8);
    tested(zelGeomUndistortPoint2xNf32C)(&back, pixels, 8, count, results, 16);
    for (u32 i = 0; i < count; ++i) {
        const f32 x = places[2 * i], y = places[2 * i + 1], r2 = x * x + y * y, factor = 1 + 0.1f * r2 - 0.05f * r2 * r2;
        expectPlace(pixels + 2 * i, 320 + 600 * (x * factor + 0.004f * x * y - 0.001f * (r2 + 2 * x * x)),
                    240 + 610 * (y * factor - 0.002f * x * y + 0.002f * (r2 + 2 * y * y)), 1e-3f);
        expectPlace(results + 4 * i, x, y, 2e-4f);
        EXPECT_EQ(results[4 * i + 2], 0);
        tested(zelGeomDistortPoint2x1f32C)(&away, places + 2 * i, one);
        expectPlace(one, pixels[2 * i], pixels[2 * i + 1], 1e-3f);
        tested(zelGeomUndistortPoint2x1f32C)(&back, pixels + 2 * i, one);
        expectPlace(one, x, y, 2e-4f);
    }
}

/// From corner to corner of the image.
TEST_HERE_AND_ON_DSP(GeometryCameras, UndoStrongLenses)
{
    const struct {
        f32 focus, k1, k2, width, height, tolerance;
    } lenses[] = {{535, -0.28f, 0.07f, 640, 480, 0.01f},   // of a webcam
                  {3000, 0.05f, -0.1f, 4000, 3000, 0.01f}, // of a phone
                  {600, -0.3f, 0.1f, 1280, 720, 0.02f}};   // a wide one
    for (const auto& [focus, k1, k2, width, height, tolerance] : lenses) {
        const zelCameraCalibration away{focus, focus, width / 2, height / 2, k1, k2, 0, 0};
        const zelCameraCalibration back{1 / focus, 1 / focus, width / 2, height / 2, k1, k2, 0, 0};
        std::vector<f32> pixels, places, again;
        for (f32 part = 0.05f; part < 0.94f; part += 0.005f) { // on a diagonal
            pixels.push_back(part * width);
            pixels.push_back(part * height);
        }
        const u32 count = u32(pixels.size() / 2);
        places.resize(2 * count);
        again.resize(2 * count);
        tested(zelGeomUndistortPoint2xNf32C)(&back, pixels.data(), 8, count, places.data(), 8);
        tested(zelGeomDistortPoint2xNf32C)(&away, places.data(), 8, count, again.data(), 8);
        for (u32 i = 0; i < count; ++i) expectPlace(&again[2 * i], pixels[2 * i], pixels[2 * i + 1], tolerance);
    }
}

TEST_HERE_AND_ON_DSP(GeometryCameras, ProjectPoints)
{
    const zelCameraCalibration plain{100, 200, 10, 20, 0, 0, 0, 0};
    const f32 pose[12] = {0, -1, 0, 1, 1, 0, 0, 2, 0, 0, 1, 3};
    const f32 points[] = {1, 3, -1, 7, 5, 5, -3, 7, 1, 3, -5, 7}; // before the camera, beside it, and behind it
    f32 places[6] = {9, 9, 9, 9, 9, 9}, pixels[6] = {9, 9, 9, 9, 9, 9};
    u32 inFront[3];
    tested(zelGeomProjectPoint3xNf32C)(pose, &plain, points, 16, 3, places, pixels, 8, inFront);
    const f32 expectedPlaces[][2] = {{-1, 1.5f}, {9, 9}, {1, -1.5f}}, expectedPixels[][2] = {{-90, 320}, {9, 9}, {110, -280}};
    const u32 expectedSides[] = {1, 0, 0};
    for (int i = 0; i < 3; ++i) {
        expectPlace(places + 2 * i, expectedPlaces[i][0], expectedPlaces[i][1], 1e-6f);
        expectPlace(pixels + 2 * i, expectedPixels[i][0], expectedPixels[i][1], 1e-4f);
        EXPECT_EQ(inFront[i], expectedSides[i]);
        f32 place[2], pixel[2];
        EXPECT_EQ(u32(tested(zelGeomProjectPoint3x1f32C)(pose, &plain, points + 4 * i, place, pixel)), expectedSides[i]);
    }
}

// ---- Depth images ----------------------------------------------------------------------------

/// Pixels of a few floats each. Their rows may have gaps, and one more float lies behind the last.
struct DepthImage {
    DepthImage(u32 width, u32 height, u32 gap, u32 channels = 1)
        : width(width), height(height), row(channels * width + gap), channels(channels), floats(row * height - gap + 1, 7)
    {
    }
    f32* data() { return floats.data(); }
    u32 stride() const { return 4 * row; }
    f32& at(u32 x, u32 y, u32 channel = 0) { return floats[y * row + channels * x + channel]; }
    void fill(auto value)
    {
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) at(x, y) = value();
    }
    /// Compares with pixel(x, y, channel). Beside the pixels nothing has changed.
    void expect(auto pixel, f64 tolerance)
    {
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                for (u32 channel = 0; channel < channels; ++channel) {
                    ASSERT_NEAR(at(x, y, channel), pixel(x, y, channel), tolerance)
                        << width << " x " << height << ": " << x << ", " << y;
                    at(x, y, channel) = 7;
                }
        EXPECT_EQ(std::ranges::count(floats, 7), floats.size()) << width << " x " << height;
    }
    u32 width, height, row, channels;
    std::vector<f32> floats;
};

/// Calls test(width, height, gap).
static void forDepthImages(auto test)
{
    for (const auto [width, height] : pictureSizes)
        for (const u32 gap : {0, 3}) test(width, height, gap);
}

TEST_HERE_AND_ON_DSP(GeometryCameras, CorrectDisparities)
{
    forDepthImages([](u32 width, u32 height, u32 gap) {
        DepthImage disparities(width, height, gap), distortion = disparities, results = disparities;
        std::vector<u8> mask(width * height);
        const f32 imageDistortion[] = {0.5f, 0.1f}, toDepth[] = {-0.003f, 3.5f};
        disparities.fill([] { return random(0, 100); });
        distortion.fill([] { return random(-2, 2); });
        for (u32 i = 0; i < mask.size(); ++i) mask[i] = i % 5;
        for (const s32 convert : {0, 1}) {
            tested(zelUndistortDisparityConvertDepthf32C)(disparities.data(), width, height, disparities.stride(), mask.data(),
                                                          width, distortion.data(), distortion.stride(), convert,
                                                          imageDistortion, toDepth, results.data(), results.stride());
            results.expect(
                [&](u32 x, u32 y, u32) {
                    const f32 d = disparities.at(x, y), corrected = d + distortion.at(x, y) * std::exp(0.5f - 0.1f * d);
                    return !mask[y * width + x] ? 0 : convert ? 1 / (3.5f - 0.003f * corrected) : corrected;
                },
                convert ? 1e-3 : 0.2);
        }
    });
}

TEST_HERE_AND_ON_DSP(GeometryCameras, TurnDepthsIntoPoints)
{
    const f32 inverse[9] = {0.01f, 0.001f, -0.1f, 0, 0.02f, -0.03f, 0, 0, 1};
    forDepthImages([&](u32 width, u32 height, u32 gap) {
        DepthImage depths(width, height, gap), points(width, height, gap, 3);
        depths.fill([] { return random(-1, 4); });
        tested(zelConvertDepthImageToPointCloudf32C)(depths.data(), width, height, depths.stride(), inverse, points.data(),
                                                     points.stride());
        points.expect(
            [&](u32 x, u32 y, u32 channel) {
                const f32 depth = depths.at(x, y), ray[] = {0.01f * f32(x) + 0.001f * f32(y) - 0.1f, 0.02f * f32(y) - 0.03f, 1};
                return depth > 0 ? depth * ray[channel] : -10000;
            },
            1e-4);
    });
}

TEST_HERE_AND_ON_DSP(GeometryCameras, LeaveDepthsOfTheSameCamera)
{
    forDepthImages([](u32 width, u32 height, u32 gap) {
        DepthImage depths(width, height, gap), results = depths;
        depths.fill([] { return std::ldexp(1.f, s32(source() >> 4) % 5 - 2) - 0.25f; }); // the smallest is 0
        const f32 still[3] = {};
        tested(zelRegisterDepthImagef32C)(depths.data(), width, height, depths.stride(), unit, unit, unit, still,
                                          results.data(), results.stride());
        results.expect([&](u32 x, u32 y, u32) { return depths.at(x, y) > 0 ? depths.at(x, y) : -10000; }, 0);
    });
}

/// With the numbers of a real one, rounding moves places to just before their pixels.
TEST_HERE_AND_ON_DSP(GeometryCameras, FindDepthsBesideTheirPixels)
{
    constexpr u32 width = 320, height = 240;
    constexpr f32 f = 262.5f, x = 159.5f, y = 119.5f, still[3] = {};
    const f32 inverse[9] = {1 / f, 0, -x / f, 0, 1 / f, -y / f, 0, 0, 1}, camera[9] = {f, 0, x, 0, f, y, 0, 0, 1};
    const std::vector<f32> depths(width * height, 2);
    std::vector<f32> results(depths.size());
    tested(zelRegisterDepthImagef32C)(depths.data(), width, height, 4 * width, inverse, camera, unit, still, results.data(),
                                      4 * width);
    EXPECT_EQ(results, depths);
}

TEST_HERE_AND_ON_DSP(GeometryCameras, RegisterDepths)
{
    const auto expectDepths = [](std::vector<f32> depths, f32 shift, f32 pixelSize, std::vector<f32> expected) {
        const f32 camera[9] = {1 / pixelSize, 0, 0, 0, 1 / pixelSize, 0, 0, 0, 1}, way[3] = {shift, 0, 0.5f};
        std::vector<f32> results(depths.size(), 99); // old depths do not matter
        const u32 width = u32(depths.size());
        EXPECT_EQ(tested(zelRegisterDepthImagef32C)(depths.data(), width, 1, 4 * width, unit, camera, unit, way, results.data(),
                                                    4 * width),
                  ZELVI_SUCCESS);
        EXPECT_EQ(results, expected);
    };
    expectDepths({1, 0, -1, 2}, 0, 1, {1.5f, -10000, -10000, 2.5f});
    expectDepths({1, 1, 1}, -1.6f, 1, {-10000, 1.5f, 1.5f}); // at -1.07, -0.4 and 0.27
    // All meet in one pixel, and those on the nearest surface are seen.
    expectDepths({2, 1, 1.0625f}, 0, 10, {-10000, 1.5f, 1.5625f});
    expectDepths({1.0625f, 1, 1.125f}, 0, 10, {1.5625f, 1.5f, -10000});
    expectDepths({std::nanf(""), 1}, 0, 1, {-10000, 1.5f});
}

// ---- Alignment -------------------------------------------------------------------------------

TEST_HERE_AND_ON_DSP(GeometryCameras, MeasureDistancesToADepthImage)
{
    const u16 depths[2][3] = {{2000, 1500, 0}, {2000, 2000, 9}}; // millimetres, and a gap at the end
    const f32 camera[6] = {1, 1, 0, 0, 1, 1};
    const f32 points[][6] = {{0, 0, 2.25f, 0, 0, 1},     // a quarter behind the surface
                             {2.25f, 0, 2.25f, 0, 0, 1}, // the same, at x = 1
                             {-9, 0, 2, 0, 0, 1},        // on the left
                             {0, -3, 2, 0, 0, 1},        // above
                             {-2.9f, 0, 2, 0, 0, 1},     // at -0.95, which counts as column 0
                             {6, 0, 2, 0, 0, 1},         // on the right
                             {0, 6, 2, 0, 0, 1},         // below
                             {0, 0, 0, 0, 0, 1}};        // no place at all
    constexpr int count = std::size(points);
    f32 distances[count], errors[count], jacobian[count][6];
    std::fill_n(errors, count, 7);
    std::fill_n(jacobian[0], 6 * count, 7);
    EXPECT_EQ(tested(zelICPJacobianErrorSE3f32C)(depths[0], 2, 2, 6, points[0], count, identity, camera, 1, distances, errors,
                                                 jacobian[0]),
              ZELVI_SUCCESS);
    const f32 expectedDistances[] = {0.0625f, 0.5625f + 0.5625f, 2, 2, 8.41f, 2, 2, 4};
    const f32 expectedErrors[] = {-0.25f, 0, 7, 7, 0, 7, 7, 0};
    const f32 firstRow[] = {0, 0, 1, 0, 0, 0};
    for (int i = 0; i < count; ++i) {
        EXPECT_FLOAT_EQ(distances[i], expectedDistances[i]) << i;
        EXPECT_FLOAT_EQ(errors[i], expectedErrors[i]) << i;
        for (int k = 0; k < 6; ++k) EXPECT_EQ(jacobian[i][k], i == 0 ? firstRow[k] : expectedErrors[i]) << i;
    }
}

/// For regions of any size, with spans that differ from row to row.
TEST_HERE_AND_ON_DSP(GeometryCameras, GatherEquationsForATurn)
{
    for (const auto& [width, height] : {std::pair(2u, 2u), {16u, 10u}, {402u, 6u}}) {
        const u32 stride = width + 8, size = stride * height;
        std::vector<u8> image(size), target(size);
        std::vector<s16> dx(size), dy(size);
        std::vector<u16> spans;
        for (u32 i = 0; i < size; ++i) {
            image[i] = u8(source());
            target[i] = u8(source());
            dx[i] = s16(source() % 511) - 255;
            dy[i] = -dx[i] / 2;
        }
        for (u32 y = 0; y < height; ++y) {
            spans.push_back(u16(source() % 3));
            spans.push_back(u16(width - source() % 3));
        }
        spans[3] = u16(width + 9); // behind the image

        f64 sums[3][3] = {}, errors[3] = {}, error = 0;
        u32 count = 0;
        for (u32 y = 1; y + 1 < height; ++y)
            for (u32 x = 1; x + 1 < width; ++x) {
                const auto inside = [&](u32 x, u32 y) { return x >= spans[2 * y] && x < spans[2 * y + 1]; };
                if (!inside(x - 1, y) || !inside(x + 1, y) || !inside(x, y - 1) || !inside(x, y + 1)) continue;
                const u32 i = y * stride + x;
                const f64 gx = image[i + 1] - image[i - 1] + dx[i], gy = image[i + stride] - image[i - stride] + dy[i];
                const f64 g[] = {gx, gy, (x - width / 2.) * gy - (y - height / 2.) * gx}, difference = image[i] - target[i];
                for (int k = 0; k < 3; ++k) {
                    for (int l = k; l < 3; ++l) sums[k][l] += g[k] * g[l] / 65025;
                    errors[k] += g[k] * difference / 65025;
                }
                error += std::abs(difference) / 255;
                ++count;
            }
        f32 matrix[9], vector[3], sum;
        u32 pixels;
        tested(zelJacobianSE2f32C)(image.data(), spans.data(), target.data(), dx.data(), dy.data(), width, height, stride,
                                   matrix, vector, &sum, &pixels);
        EXPECT_EQ(pixels, count);
        EXPECT_NEAR(sum, error, 1e-5 * error);
        for (int k = 0; k < 9; ++k) EXPECT_NEAR(matrix[k], sums[k / 3][k % 3], 1e-5 * std::abs(sums[k / 3][k % 3])) << k;
        for (int k = 0; k < 3; ++k) EXPECT_NEAR(vector[k], errors[k], 1e-5 * std::abs(errors[k])) << k;

        pixels = 12345;
        tested(zelJacobianSE2f32C)(nullptr, nullptr, nullptr, nullptr, nullptr, 17, height, stride, matrix, vector, &sum,
                                   &pixels);
        EXPECT_EQ(pixels, untouched(12345));
    }
}
