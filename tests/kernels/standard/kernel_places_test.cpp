// Kernels that find places in images: corners, lines and extremes.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/kernels.h"
#include "tests/support/scarce_memory/scarce_memory.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <pthread.h>
#include <random>
#include <span>

using namespace tvk::openvx;

using KernelPlaces = KernelTest;

TEST_F(KernelPlaces, FastCornersAreTheStrongest)
{
    const vx_image picture = image<u8>(24, 12, VX_DF_IMAGE_U8, 10);
    at<u8>(picture, 5, 5) = 110;
    at<u8>(picture, 6, 5) = 110; // of equal neighbours the right one stays
    at<u8>(picture, 15, 6) = 61;
    const vx_scalar threshold = scalar(VX_TYPE_FLOAT32, 20.7f), size = scalar<vx_size>(VX_TYPE_SIZE, 99);
    const vx_array corners = array(VX_TYPE_KEYPOINT, 5), few = array(VX_TYPE_KEYPOINT, 1);
    const auto check = [&] {
        const auto found = itemsOf<vx_keypoint_t>(corners);
        ASSERT_EQ(found.size(), 2u);
        EXPECT_EQ(std::tuple(found[0].x, found[0].y, found[0].strength), std::tuple(6, 5, 99.0f));
        EXPECT_EQ(std::tuple(found[1].x, found[1].y, found[1].strength), std::tuple(15, 6, 50.0f));
        EXPECT_EQ(object(size)->getValue<u64>(), 2u);
    };
    everywhere([&] { return vxuFastCorners(context, picture, threshold, vx_true_e, corners, size); },
               [&](vx_graph graph) { return vxFastCornersNode(graph, picture, threshold, vx_true_e, corners, size); }, check);

    EXPECT_EQ(vxuFastCorners(context, picture, threshold, vx_false_e, few, nullptr), VX_SUCCESS);
    EXPECT_EQ(itemsOf<vx_keypoint_t>(few).size(), 1u);
    EXPECT_EQ(vxuFastCorners(context, picture, scalar(VX_TYPE_FLOAT32, 300.0f), vx_true_e, corners, size), VX_SUCCESS);
    EXPECT_EQ(object(size)->getValue<u64>(), 0u);
    EXPECT_EQ(vxuFastCorners(context, picture, threshold, vx_true_e, array(VX_TYPE_UINT8, 9), size),
              VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuFastCorners(context, picture, size, vx_true_e, corners, size), VX_FAILURE);
}

/// The largest threshold at which nine neighbours in a row on the circle are all brighter, or all darker. Below 0: there is
/// none.
static s32 strengthOf(const u8* centre, s32 stride)
{
    constexpr s32 x[16] = {0, 1, 2, 3, 3, 3, 2, 1, 0, -1, -2, -3, -3, -3, -2, -1};
    s32 strongest = -1;
    for (u32 first = 0; first < 16; ++first) {
        s32 brighter = 255, darker = 255;
        for (u32 i = first; i < first + 9; ++i) {
            const s32 difference = centre[x[(i + 4) % 16] * stride + x[i % 16]] - *centre;
            brighter = std::min(brighter, difference);
            darker = std::min(darker, -difference);
        }
        strongest = std::max({strongest, brighter - 1, darker - 1});
    }
    return strongest;
}

ZEL_API u32 fastcornersu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 threshold,
                          u32 nonMaxSuppression, u32 capacity, u32* numCorners, vx_keypoint_t* corners);

TEST_F(KernelPlaces, FastCornersHaveTheStrengthOfTheirCircle)
{
    using Found = std::tuple<s32, s32, f32>;
    constexpr s32 height = 12;
    std::minstd_rand random;
    for (const s32 width : {7, 21, 22, 61}) {
        std::vector<u8> pixels(std::size_t(width * height));
        for (u8& pixel : pixels) pixel = u8(random() % 4 ? 100 + random() % 8 : random() >> 8);
        for (const s32 threshold : {0, 1, 30, 254})
            for (const bool suppress : {false, true}) {
                const auto at = [&](s32 x, s32 y) {
                    if (x < 3 || y < 3 || x >= width - 3 || y >= height - 3) return 0;
                    const s32 strength = strengthOf(&pixels[std::size_t(y * width + x)], width);
                    return strength < threshold ? 0 : strength;
                };
                std::vector<Found> expected, found;
                for (s32 y = 3; y < height - 3; ++y)
                    for (s32 x = 3; x < width - 3; ++x) {
                        const s32 strength = at(x, y);
                        bool isCorner = strength > 0;
                        for (s32 i = 0; suppress && i < 9; ++i) { // of equal neighbours the last one stays
                            const s32 other = at(x + i % 3 - 1, y + i / 3 - 1);
                            isCorner &= i == 4 || (i < 4 ? other <= strength : other < strength);
                        }
                        if (isCorner) expected.emplace_back(x, y, strength);
                    }
                std::vector<vx_keypoint_t> corners(pixels.size());
                u32 count = 0;
                EXPECT_EQ(fastcornersu8(modeCpu, pixels.data(), u32(width), u32(height), u32(width), u32(threshold), suppress,
                                        u32(corners.size()), &count, corners.data()),
                          0u);
                for (u32 i = 0; i < count; ++i) found.emplace_back(corners[i].x, corners[i].y, corners[i].strength);
                EXPECT_EQ(found, expected) << width << " columns, threshold " << threshold;
            }
    }
}

// ---- Harris corners --------------------------------------------------------------------------

namespace {
struct Harris {
    f32 sensitivity, threshold, minDistance;
    s32 gradientSize, blockSize;
};
} // namespace

/// All responses of an image.
static std::vector<f32> responsesOf(const Image& in, const Harris& s)
{
    static constexpr f64 smooth[3][7] = {{1, 2, 1}, {1, 4, 6, 4, 1}, {1, 6, 15, 20, 15, 6, 1}};
    static constexpr f64 slope[3][7] = {{-1, 0, 1}, {-1, -2, 0, 2, 1}, {-1, -4, -5, 0, 5, 4, 1}};
    const s32 width = s32(in.width), height = s32(in.height), g = s.gradientSize / 2, b = s.blockSize / 2, m = 2 * b + 1;
    std::vector<f64> dx(std::size_t(width * height)), dy = dx;
    for (s32 y = g; y < height - g; ++y)
        for (s32 x = g; x < width - g; ++x)
            for (s32 v = 0; v < s.gradientSize; ++v)
                for (s32 u = 0; u < s.gradientSize; ++u) {
                    const f64 pixel = *in.planes[0].at(u32(x - g + u), u32(y - g + v));
                    dx[std::size_t(y * width + x)] += smooth[g - 1][v] * slope[g - 1][u] * pixel;
                    dy[std::size_t(y * width + x)] += slope[g - 1][v] * smooth[g - 1][u] * pixel;
                }
    const f64 scale = 1 / (std::exp2(s.gradientSize - 1) * s.blockSize * 255);
    std::vector<f32> responses(dx.size());
    for (s32 y = m; y < height - m; ++y)
        for (s32 x = m; x < width - m; ++x) {
            f64 xx = 0, yy = 0, xy = 0;
            for (s32 v = y - b; v <= y + b; ++v)
                for (s32 u = x - b; u <= x + b; ++u) {
                    const f64 gx = dx[std::size_t(v * width + u)], gy = dy[std::size_t(v * width + u)];
                    xx += scale * (scale * gx * gx);
                    yy += scale * (scale * gy * gy);
                    xy += scale * (scale * gx * gy);
                }
            responses[std::size_t(y * width + x)] = f32((xx * yy - xy * xy) - f64(s.sensitivity) * ((xx + yy) * (xx + yy)));
        }
    return responses;
}

/// The places of corners, with their strengths.
using Strengths = std::map<std::pair<s32, s32>, f32>; // by y and x

static Strengths cornersOf(const Image& in, const Harris& s)
{
    const std::vector<f32> responses = responsesOf(in, s);
    const auto at = [&](s32 x, s32 y) { return responses[std::size_t(y) * in.width + std::size_t(x)]; };
    std::vector<std::tuple<f32, s32, s32>> peaks;
    for (s32 y = 1; y < s32(in.height) - 1; ++y)
        for (s32 x = 1; x < s32(in.width) - 1; ++x) {
            bool isPeak = at(x, y) > 0 && at(x, y) >= s.threshold;
            for (s32 i = 0; i < 9; ++i) isPeak &= i == 4 || at(x, y) > at(x + i % 3 - 1, y + i / 3 - 1);
            if (isPeak) peaks.emplace_back(-at(x, y), y, x);
        }
    std::ranges::sort(peaks);
    Strengths kept;
    for (const auto& [strength, y, x] : peaks) {
        const bool isFree = std::ranges::none_of(kept, [&, y = y, x = x](const auto& other) {
            return std::hypot(other.first.first - y, other.first.second - x) < s.minDistance;
        });
        if (isFree) kept[{y, x}] = -strength;
    }
    return kept;
}

TEST_F(KernelPlaces, HarrisCornersAreFarFromStrongerOnes)
{
    const vx_image picture = image<u8>(72, 31, VX_DF_IMAGE_U8, 0);
    std::mt19937 random;
    for (u32 y = 0; y < 31; ++y)
        for (u32 x = 0; x < 72; ++x) at<u8>(picture, x, y) = u8(random());
    const vx_array corners = array(VX_TYPE_KEYPOINT, 999);
    const vx_scalar count = scalar<vx_size>(VX_TYPE_SIZE, 0);
    for (const Harris& s :
         {Harris{0.04f, 1e-3f, 0, 3, 3}, {0.06f, -1, 5.5f, 5, 3}, {0.15f, 1e-5f, 2.5f, 7, 5}, {0.1f, 0, 30, 3, 7}}) {
        const Strengths expected = cornersOf(*object(picture), s);
        ASSERT_GT(expected.size(), s.minDistance > 20 ? 0u : 5u);
        const vx_scalar strength = scalar(VX_TYPE_FLOAT32, s.threshold), distance = scalar(VX_TYPE_FLOAT32, s.minDistance);
        const vx_scalar sensitivity = scalar(VX_TYPE_FLOAT32, s.sensitivity);
        everywhere(
            [&] {
                return vxuHarrisCorners(context, picture, strength, distance, sensitivity, s.gradientSize, s.blockSize, corners,
                                        count);
            },
            [&](vx_graph graph) {
                return vxHarrisCornersNode(graph, picture, strength, distance, sensitivity, s.gradientSize, s.blockSize,
                                           corners, count);
            },
            [&] {
                Strengths found;
                for (const vx_keypoint_t& c : itemsOf<vx_keypoint_t>(corners)) found[{c.y, c.x}] = c.strength;
                EXPECT_EQ(found, expected);
                EXPECT_EQ(object(count)->getValue<u64>(), expected.size());
            });

        const vx_array few = array(VX_TYPE_KEYPOINT, (expected.size() + 1) / 2); // for the strongest
        ASSERT_EQ(vxuHarrisCorners(context, picture, strength, distance, sensitivity, s.gradientSize, s.blockSize, few, count),
                  VX_SUCCESS);
        const auto strongest = itemsOf<vx_keypoint_t>(few);
        const auto weakest = std::ranges::min(strongest, {}, &vx_keypoint_t::strength).strength;
        const auto isStronger = [=](const auto& corner) { return corner.second > weakest; };
        EXPECT_EQ(strongest.size(), (expected.size() + 1) / 2);
        EXPECT_EQ(std::ranges::count_if(expected, isStronger) + 1, std::ssize(strongest));
        const auto place = [](const vx_keypoint_t& c) { return std::pair(c.y, c.x); };
        EXPECT_TRUE(std::ranges::is_sorted(strongest, {}, place));
    }
}

ZEL_API u32 harriscornersu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 pixelStride,
                            f32 sensitivity, f32 threshold, f32 minDistance, s32 gradientSize, s32 blockSize, u64 capacity,
                            vx_keypoint_t* corners, u64* numCorners);

/// A bright pixel every `step` pixels: as many equal corners.
static u64 countEqualCorners(u32 columns, u32 rows, u32 step, f32 minDistance)
{
    const u32 frame = 5, width = columns * step + 2 * frame, height = rows * step + 2 * frame;
    std::vector<u8> pixels(width * height);
    for (u32 y = 0; y < rows; ++y)
        for (u32 x = 0; x < columns; ++x) pixels[(frame + y * step) * width + frame + x * step] = 255;
    std::vector<vx_keypoint_t> corners(columns * rows);
    u64 count = 0;
    EXPECT_EQ(harriscornersu8(modeCpu, pixels.data(), width, height, width, 1, 0.04f, 1e-6f, minDistance, 3, 3, corners.size(),
                              corners.data(), &count),
              0u);
    return count;
}

/// The determinant of a round dot is a quarter of the trace squared. So hardly anything is left of its response, and each
/// rounding on the way to it shows.
TEST_F(KernelPlaces, HarrisResponsesThatAreNearlyZero)
{
    constexpr u32 width = 90, height = 40;
    const vx_image picture = image<u8>(width, height, VX_DF_IMAGE_U8, 0);
    std::vector<u8> pixels(width * height);
    for (u32 i = 0; const auto& [x, y] : {std::pair(15u, 15u), {35, 20}, {55, 15}, {75, 24}})
        at<u8>(picture, x, y) = pixels[y * width + x] = u8(255 - 13 * i++);
    for (const s32 size : {3, 5, 7}) { // of gradients and blocks
        const Harris settings{std::nextafter(0.25f, 0.0f), 0, 5, size, size};
        vx_keypoint_t corners[99];
        u64 count = 0;
        harriscornersu8(modeCpu, pixels.data(), width, height, width, 1, settings.sensitivity, settings.threshold,
                        settings.minDistance, size, size, std::size(corners), corners, &count);
        Strengths found;
        for (const vx_keypoint_t& c : std::span(corners, count)) found[{c.y, c.x}] = c.strength;
        EXPECT_EQ(count, 4u);
        EXPECT_EQ(found, cornersOf(*object(picture), settings)) << size;
    }
}

/// A C function must not throw.
TEST_F(KernelPlaces, HarrisCornersNeedNothingButWorkingMemory)
{
    const u8 pixels[20 * 20] = {};
    vx_keypoint_t corner;
    for (const s32 gradientSize : {3, 5, 7}) {
        u64 count = 7;
        u32 status;
        {
            const NoNewObjects none;
            status = harriscornersu8(modeCpu, pixels, 20, 20, 20, 1, 0.04f, 1, 5, gradientSize, 3, 1, &corner, &count);
        }
        EXPECT_EQ(status, 0u);
        EXPECT_EQ(count, 0u);
    }
}

TEST_F(KernelPlaces, EqualHarrisCorners)
{
    EXPECT_EQ(countEqualCorners(2, 1, 5, 5), 2u); // exactly as far away as they have to be
    EXPECT_EQ(countEqualCorners(2, 1, 7, 7), 1u); // a little too near: lengths are approximate

    pthread_attr_t small; // sorting them needs no deep stack
    pthread_attr_init(&small);
    pthread_attr_setstacksize(&small, 256 << 10);
    pthread_t thread;
    u64 count = 0;
    const auto run = [](void* to) -> void* {
        *static_cast<u64*>(to) = countEqualCorners(160, 125, 9, 0);
        return nullptr;
    };
    ASSERT_EQ(pthread_create(&thread, &small, run, &count), 0);
    pthread_join(thread, nullptr);
    EXPECT_EQ(count, 20000u);
}

/// The order that decides between equal corners: a quicksort around the middle one.
static void quicksort(std::vector<vx_keypoint_t>& corners, s32 low, s32 high)
{
    if (low >= high) return;
    const auto corner = corners.begin();
    std::swap(corner[low], corner[(low + high) / 2]);
    s32 i = low + 1, j = high;
    while (i <= j) {
        while (i <= high && corner[i].strength >= corner[low].strength) ++i;
        while (corner[j].strength < corner[low].strength) --j;
        if (i < j) std::swap(corner[i], corner[j]);
    }
    std::swap(corner[low], corner[j]);
    quicksort(corners, low, j - 1);
    quicksort(corners, j + 1, high);
}

TEST_F(KernelPlaces, TheSameOfEqualHarrisCornersStay)
{
    constexpr u32 step = 6, width = 20 * step, height = 15 * step;
    constexpr f32 minDistance = 9; // reaches the eight dots around one
    std::minstd_rand random;
    for (const u32 levels : {1, 2, 5}) {
        std::vector<u8> pixels(width * height);
        for (u32 y = step; y < height; y += step)
            for (u32 x = step; x < width; x += step) pixels[y * width + x] = u8(255 - random() % levels * 30);
        const auto find = [&](f32 threshold, f32 distance) {
            std::vector<vx_keypoint_t> corners(999);
            u64 count = 0;
            harriscornersu8(modeCpu, pixels.data(), width, height, width, 1, 0.04f, threshold, distance, 3, 3, corners.size(),
                            corners.data(), &count);
            corners.resize(count);
            return corners;
        };
        std::vector<vx_keypoint_t> all = find(1e-6f, 0);
        ASSERT_EQ(all.size(), 19u * 14);
        quicksort(all, 0, s32(all.size()) - 1);
        Strengths expected;
        for (const vx_keypoint_t& c : all) {
            const auto isNear = [&](const auto& kept) {
                return std::hypot(kept.first.first - c.y, kept.first.second - c.x) < minDistance;
            };
            if (std::ranges::none_of(expected, isNear)) expected[{c.y, c.x}] = c.strength;
        }
        for (const f32 threshold : {1e-6f, all.back().strength}) {
            Strengths found;
            for (const vx_keypoint_t& c : find(threshold, minDistance)) found[{c.y, c.x}] = c.strength;
            EXPECT_EQ(found, expected) << levels << " levels from " << threshold;
        }
    }
}

/// Each pixel is followed by others, like the first channel of a colour image.
TEST_F(KernelPlaces, HarrisCornersBetweenOtherPixels)
{
    constexpr u32 width = 40, height = 20, step = 3;
    std::vector<u8> pixels(width * height * step, 77);
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) pixels[(y * width + x) * step] = x >= 30 && y >= 10 ? 255 : 0;
    const auto answering = serveDsp();
    for (const contextMode mode : {modeCpu, modeDsp}) {
        vx_keypoint_t corner = {};
        u64 count = 0;
        EXPECT_EQ(
            harriscornersu8(mode, pixels.data(), width, height, width * step, step, 0.04f, 1e-3f, 5, 3, 3, 1, &corner, &count),
            0u);
        EXPECT_EQ(std::tuple(count, corner.x, corner.y), std::tuple(1u, 30, 10)) << mode;
    }
}

TEST_F(KernelPlaces, HarrisCornersRefuseWrongSettings)
{
    const vx_image picture = image<u8>(20, 20, VX_DF_IMAGE_U8, 0);
    const vx_array corners = array(VX_TYPE_KEYPOINT, 5);
    const vx_scalar count = scalar<vx_size>(VX_TYPE_SIZE, 0);
    const auto run = [&](f32 distance, f32 sensitivity, s32 gradientSize, s32 blockSize, vx_array corners, vx_scalar count) {
        return vxuHarrisCorners(context, picture, scalar(VX_TYPE_FLOAT32, 1.0f), scalar(VX_TYPE_FLOAT32, distance),
                                scalar(VX_TYPE_FLOAT32, sensitivity), gradientSize, blockSize, corners, count);
    };
    EXPECT_EQ(run(30, 0.15f, 3, 3, corners, count), VX_SUCCESS);
    for (const auto& [distance, sensitivity, gradientSize, blockSize] : {std::tuple(30.5f, 0.1f, 3, 3),
                                                                         {-0.5f, 0.1f, 3, 3},
                                                                         {NAN, 0.1f, 3, 3},
                                                                         {1.0f, 0.03f, 3, 3},
                                                                         {1.0f, 0.2f, 3, 3},
                                                                         {1.0f, 0.1f, 4, 3},
                                                                         {1.0f, 0.1f, 3, 9}})
        EXPECT_EQ(run(distance, sensitivity, gradientSize, blockSize, corners, count), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(run(1, 0.1f, 3, 3, corners, nullptr), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(run(1, 0.1f, 3, 3, array(VX_TYPE_UINT8, 9), count), VX_ERROR_INVALID_PARAMETERS);
}

// ---- Lines -----------------------------------------------------------------------------------

TEST_F(KernelPlaces, LinesInTheirOrder)
{
    const vx_image picture = image<u8>(64, 48, VX_DF_IMAGE_U8, 0);
    for (u32 x = 5; x <= 50; ++x) at<u8>(picture, x, 10) = 255;
    for (u32 y = 15; y <= 40; ++y) at<u8>(picture, 30, y) = 255;
    for (u32 i = 0; i < 20; ++i) at<u8>(picture, 35 + i, 20 + i) = 255;
    const vx_hough_lines_p_t settings = {1, 0.0174533f, 15, 10, 2, 0, 0};
    using Line = std::array<f32, 4>;
    const std::vector<Line> lines = {{5, 10, 50, 10}, {30, 15, 30, 37}, {35, 20, 49, 34}};
    const vx_array found = array(VX_TYPE_LINE_2D, 9), few = array(VX_TYPE_LINE_2D, 2);
    const vx_scalar count = scalar<u32>(VX_TYPE_UINT32, 0);
    everywhere([&] { return vxuHoughLinesP(context, picture, &settings, found, count); },
               [&](vx_graph graph) { return vxHoughLinesPNode(graph, picture, &settings, found, count); },
               [&] {
                   EXPECT_EQ(itemsOf<Line>(found), lines);
                   EXPECT_EQ(object(count)->getValue<u32>(), 3u);
               });
    EXPECT_EQ(vxuHoughLinesP(context, picture, &settings, few, count), VX_SUCCESS);
    EXPECT_EQ(itemsOf<Line>(few), std::vector(lines.begin(), lines.begin() + 2));

    const auto withGap = [&](s32 gap) {
        const vx_hough_lines_p_t other = {1, 0.0174533f, 15, 10, gap, 0, 0};
        EXPECT_EQ(vxuHoughLinesP(context, picture, &other, found, count), VX_SUCCESS);
        return itemsOf<Line>(found);
    };
    EXPECT_FALSE(withGap(0).empty());
    EXPECT_EQ(withGap(-1), withGap(0)); // unbroken lines

    const auto run = [&](f32 rho, f32 theta) {
        const vx_hough_lines_p_t other = {rho, theta, 15, 10, 2, 0, 0};
        return vxuHoughLinesP(context, picture, &other, found, count);
    };
    EXPECT_EQ(run(50, 0.05f), VX_SUCCESS); // votes for lines beyond the edges, too
    for (const f32 step : {0.0f, -1.0f, NAN}) EXPECT_EQ(run(step, 0.1f), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(run(1, 0), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(run(1e-20f, 0.1f), ZELVI_ERROR_NO_MEMORY);
    EXPECT_EQ(object(found)->itemCount, 0u);
    EXPECT_EQ(vxuHoughLinesP(context, picture, nullptr, found, count), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxHoughLinesPNode(nullptr, picture, nullptr, found, count), nullptr);

    vx_graph graph = vxCreateGraph(context);
    vx_node node = vxHoughLinesPNode(graph, picture, &settings, found, count);
    EXPECT_EQ(vxSetParameterByIndex(node, 1, reinterpret_cast<vx_reference>(scalar(VX_TYPE_INT32, 1))), VX_SUCCESS);
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    EXPECT_EQ(vxProcessGraph(graph), VX_FAILURE);
    vxReleaseNode(&node);
    vxReleaseGraph(&graph);
}

ZEL_API void zelRng(u64 seed);
ZEL_API u64 zelRngNext();
ZEL_API s32 zelRngUniform(s32 a, s32 b);
ZEL_API s32 zelRound(f64 value);

TEST_F(KernelPlaces, RandomNumbersFollowTheirSeed)
{
    zelRng(0);
    const u64 first = zelRngNext();
    EXPECT_EQ(first, 0xFFFFFFFFull * 0xF83F630A);
    EXPECT_EQ(zelRngUniform(5, 5), 5); // takes none
    EXPECT_EQ(zelRngNext(), u64(u32(first)) * 0xF83F630A + (first >> 32));
    zelRng(0);
    EXPECT_EQ(zelRngUniform(-3, 97), s32(u32(first) % 100) - 3);
    EXPECT_EQ(zelRound(2.5), 3);
    EXPECT_EQ(zelRound(-2.5), -3);
}

// ---- Extremes --------------------------------------------------------------------------------

TEST_F(KernelPlaces, ExtremesWithTheirPlaces)
{
    const vx_array lowest = array(VX_TYPE_COORDINATES2D, 2), highest = array(VX_TYPE_COORDINATES2D, 9);
    const vx_scalar lowCount = scalar<u32>(VX_TYPE_UINT32, 0), highCount = scalar<u32>(VX_TYPE_UINT32, 0);
    const auto test = [&](vx_image picture, vx_scalar low, vx_scalar high, auto check) {
        everywhere(
            [&] { return vxuMinMaxLoc(context, picture, low, high, lowest, highest, lowCount, highCount); },
            [&](vx_graph graph) { return vxMinMaxLocNode(graph, picture, low, high, lowest, highest, lowCount, highCount); },
            [&] {
                const auto low = itemsOf<vx_coordinates2d_t>(lowest), high = itemsOf<vx_coordinates2d_t>(highest);
                ASSERT_EQ(low.size(), 2u); // of 3
                ASSERT_EQ(high.size(), 1u);
                EXPECT_EQ(std::tuple(low[0].x, low[0].y, low[1].x, low[1].y), std::tuple(7u, 1u, 0u, 2u));
                EXPECT_EQ(std::tuple(high[0].x, high[0].y), std::tuple(3u, 3u));
                EXPECT_EQ(object(lowCount)->getValue<u32>(), 3u);
                EXPECT_EQ(object(highCount)->getValue<u32>(), 1u);
                check();
            });
    };
    const vx_image bytes = image<u8>(20, 5, VX_DF_IMAGE_U8, 50), words = image<s16>(20, 5, VX_DF_IMAGE_S16, 50);
    const vx_image large = image<u8>(136, 82, VX_DF_IMAGE_U8, 50);
    for (const vx_image i : {bytes, large}) {
        at<u8>(i, 7, 1) = at<u8>(i, 0, 2) = at<u8>(i, 19, 4) = 3;
        at<u8>(i, 3, 3) = 200;
    }
    at<s16>(words, 7, 1) = at<s16>(words, 0, 2) = at<s16>(words, 19, 4) = -3000;
    at<s16>(words, 3, 3) = 200;
    const vx_scalar smallByte = scalar<u8>(VX_TYPE_UINT8, 0), largeByte = scalar<u8>(VX_TYPE_UINT8, 0);
    const vx_scalar smallWord = scalar<s16>(VX_TYPE_INT16, 0), largeWord = scalar<s16>(VX_TYPE_INT16, 0);
    for (const vx_image i : {bytes, large})
        test(i, smallByte, largeByte, [&] { EXPECT_EQ(object(smallByte)->getValue<u8>(), 3); });
    test(words, smallWord, largeWord, [&] { EXPECT_EQ(object(smallWord)->getValue<s16>(), -3000); });

    EXPECT_EQ(vxuMinMaxLoc(context, bytes, smallByte, nullptr, nullptr, nullptr, nullptr, nullptr), VX_SUCCESS);
    EXPECT_EQ(vxuMinMaxLoc(context, bytes, smallWord, nullptr, nullptr, nullptr, nullptr, nullptr), VX_FAILURE);
}

// ---- Parts of images -------------------------------------------------------------------------

/// What is found does not depend on where the pixels lie, nor on what lies around them.
TEST_F(KernelPlaces, AreTheSameInPartsOfImages)
{
    constexpr u32 width = 40, height = 24, gap = 9;
    std::vector<u8> memory((width + gap) * height, 255);
    vx_imagepatch_addressing_t layout{width, height, 1, width + gap, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    void* const start = memory.data();
    const vx_rectangle_t outer{3, 2, 57, 38}, inner{8, 5, 8 + width, 5 + height};
    const vx_image whole = image<u8>(width, height, VX_DF_IMAGE_U8, 0), around = image<u8>(60, 40, VX_DF_IMAGE_U8, 255);
    const vx_image pictures[] = {whole, vxCreateImageFromROI(vxCreateImageFromROI(around, &outer), &inner),
                                 vxCreateImageFromHandle(context, VX_DF_IMAGE_U8, &layout, &start, VX_MEMORY_TYPE_HOST)};
    for (const vx_image picture : pictures)
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) at<u8>(picture, x, y) = u8(x % 13 < 7 && y % 11 < 6 ? 200 + x + y / 2 : 0);

    const vx_array corners = array(VX_TYPE_KEYPOINT, 99), lines = array(VX_TYPE_LINE_2D, 99);
    const vx_array places = array(VX_TYPE_COORDINATES2D, 99);
    const vx_scalar count = scalar<vx_size>(VX_TYPE_SIZE, 0), lineCount = scalar<u32>(VX_TYPE_UINT32, 0);
    const vx_scalar strength = scalar(VX_TYPE_FLOAT32, 20.0f), response = scalar(VX_TYPE_FLOAT32, 1e-4f);
    const vx_scalar distance = scalar(VX_TYPE_FLOAT32, 2.0f), sensitivity = scalar(VX_TYPE_FLOAT32, 0.04f);
    const vx_scalar low = scalar<u8>(VX_TYPE_UINT8, 0), high = scalar<u8>(VX_TYPE_UINT8, 0);
    const vx_hough_lines_p_t settings = {1, 0.0174533f, 15, 10, 7, 0, 0};
    const struct {
        vx_array found;
        std::function<vx_status(vx_image)> now;
        std::function<vx_node(vx_graph, vx_image)> makeNode;
    } cases[] = {
        {corners, [&](vx_image in) { return vxuFastCorners(context, in, strength, vx_true_e, corners, count); },
         [&](vx_graph graph, vx_image in) { return vxFastCornersNode(graph, in, strength, vx_true_e, corners, count); }},
        {corners,
         [&](vx_image in) { return vxuHarrisCorners(context, in, response, distance, sensitivity, 3, 3, corners, count); },
         [&](vx_graph graph, vx_image in) {
             return vxHarrisCornersNode(graph, in, response, distance, sensitivity, 3, 3, corners, count);
         }},
        {lines, [&](vx_image in) { return vxuHoughLinesP(context, in, &settings, lines, lineCount); },
         [&](vx_graph graph, vx_image in) { return vxHoughLinesPNode(graph, in, &settings, lines, lineCount); }},
        {places, [&](vx_image in) { return vxuMinMaxLoc(context, in, low, high, nullptr, places, nullptr, nullptr); },
         [&](vx_graph graph, vx_image in) { return vxMinMaxLocNode(graph, in, low, high, nullptr, places, nullptr, nullptr); }},
    };
    for (const auto& test : cases) {
        const auto bytes = [&] {
            const Array& found = *object(test.found);
            return std::vector(found.storage.data(), found.storage.data() + found.itemCount * found.itemSize);
        };
        EXPECT_EQ(test.now(whole), VX_SUCCESS);
        const std::vector<u8> expected = bytes();
        EXPECT_FALSE(expected.empty()) << "case " << &test - cases;
        for (const vx_image picture : pictures)
            everywhere([&] { return test.now(picture); }, [&](vx_graph graph) { return test.makeNode(graph, picture); },
                       [&] { EXPECT_EQ(bytes(), expected) << "case " << &test - cases; });
    }
}
