// Transforms and poses from corresponding points.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/reference/geometry/pose.h"
#include "zel/zel_core.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <random>

static std::minstd_rand source;
static f32 random(f32 from, f32 to) { return std::uniform_real_distribution<f32>(from, to)(source); }

namespace {
/// Points and where they go, with gaps between them. Indices name them in reverse.
struct Pairs {
    Pairs(u16 count, u32 dimensions) : from(count * (dimensions + 1)), to(count * 3), indices(count)
    {
        set = {from.data(), to.data(), dimensions + 1, 3, count, indices.data(), count};
        for (u16 i = 0; i < count; ++i) indices[i] = u16(count - 1 - i);
    }
    Pairs(const Pairs&) = delete;

    std::vector<f32> from, to;
    std::vector<u16> indices;
    zelPointCorrespondenceSet set;
};
} // namespace

static void expectNear(const f32* result, std::vector<f32> expected, f32 tolerance = 1e-3f)
{
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(result[i], expected[i], tolerance * std::max(1.f, std::abs(expected[i]))) << "element " << i;
}

/// Points that a matrix moves.
struct MovedPoints : Pairs {
    MovedPoints(u16 count, const f32* matrix, f32 size = 500) : Pairs(count, 2)
    {
        for (u16 i = 0; i < count; ++i) {
            const f32 x = from[3 * i] = random(0, size), y = from[3 * i + 1] = random(0, size);
            const f32 w = matrix[6] * x + matrix[7] * y + matrix[8];
            for (int k = 0; k < 2; ++k) to[3 * i + k] = (matrix[3 * k] * x + matrix[3 * k + 1] * y + matrix[3 * k + 2]) / w;
        }
    }
};

// ---- Affine transforms -----------------------------------------------------------------------

static const std::vector<f32> turn{1.1f, 0.2f, 20, -0.3f, 0.9f, -10, 0, 0, 1};

TEST_HERE_AND_ON_DSP(GeometryFits, FindAffineTransforms)
{
    f32 found[9];
    MovedPoints points(9, turn.data());
    tested(zelGeomAffineFitf32C)(&points.set, found);
    expectNear(found, turn);
    points.set.numIndices = 2;
    tested(zelGeomAffineFitf32C)(&points.set, found);
    expectNear(found, std::vector<f32>(9), 0);
    Pairs same(5, 2);
    tested(zelGeomAffineFitf32C)(&same.set, found);
    expectNear(found, {0, 0, 0, 0, 0, 0, 0, 0, 1}, 0);
    MovedPoints far(50, turn.data(), 20000);
    tested(zelGeomAffineFitf32C)(&far.set, found);
    expectNear(found, turn);

    const f32 shift[] = {1, 0, 5, 0, 1, -3}, flat[] = {1, 2, 3, 2, 4, 5};
    EXPECT_EQ(tested(zelInvertAffineTransformf32C)(shift, found), 0);
    expectNear(found, {1, 0, -5, 0, 1, 3, 0, 0, 1}, 0);
    tested(zelInvertAffineTransformf32C)(flat, found);
    expectNear(found, {0, 0, 0, 0, 0, 0, 0, 0, 1}, 0);
}

/// Every third point is wrong. Inliers come in the order of the indices.
static void expectInliers(Pairs& points, std::function<s32(f32 limit, u16* inliers, u32* count)> evaluate)
{
    const u16 count = u16(points.indices.size());
    std::vector<u16> inliers(count), expected;
    u32 found = 99;
    EXPECT_EQ(evaluate(0.01f, inliers.data(), &found), 0);
    EXPECT_EQ(inliers, points.indices);
    EXPECT_EQ(evaluate(0, inliers.data(), &found), -1);
    EXPECT_EQ(found, 0);
    for (u16 i = 0; i < count; i += 3) points.to[3 * i] += 1;
    for (const u16 i : points.indices)
        if (i % 3) expected.push_back(i);
    EXPECT_EQ(evaluate(0.01f, inliers.data(), &found), -1);
    EXPECT_EQ(std::vector(inliers.begin(), inliers.begin() + found), expected);
    points.set.numIndices = 0;
    EXPECT_EQ(evaluate(0, inliers.data(), &found), 0);
    EXPECT_EQ(found, 0);
}

// ---- Homographies ----------------------------------------------------------------------------

static const std::vector<f32> tilt{1.1f, 0.05f, 20, -0.04f, 0.95f, -10, 1e-4f, -5e-5f, 1};

TEST_HERE_AND_ON_DSP(GeometryFits, SplitInliers)
{
    MovedPoints turned(10, turn.data()), tilted(10, tilt.data()), tiltedAgain(10, tilt.data());
    expectInliers(turned, [&](auto... rest) { return tested(zelGeomAffineEvaluatef32C)(&turned.set, turn.data(), rest...); });
    expectInliers(tilted,
                  [&](auto... rest) { return tested(zelGeomHomographyEvaluatef32C)(&tilted.set, tilt.data(), rest...); });
    f32 errors[11];
    errors[10] = 7;
    expectInliers(tiltedAgain, [&](f32 limit, u16* inliers, u32* count) {
        return tested(zelGeomHomographyEvaluatef32_v2C)(&tiltedAgain.set, tilt.data(), limit, inliers, errors, count);
    });
    EXPECT_LT(*std::max_element(errors, errors + 10), 0.01f);
    EXPECT_EQ(errors[10], 7);
}

TEST_HERE_AND_ON_DSP(GeometryFits, FindHomographies)
{
    f32 found[9], again[9];
    for (const u16 count : {4, 5, 30}) {
        MovedPoints points(count, tilt.data());
        tested(zelGeomHomographyFitf32C)(&points.set, found);
        expectNear(found, tilt);
        EXPECT_EQ(tested(zelGeomHomographyFitf32_v2C)(&points.set, again, 0), 0);
        EXPECT_TRUE(std::equal(found, found + 9, again));
        EXPECT_EQ(tested(zelGeomHomographyFitf32_v2C)(&points.set, found, 1), 0);
        expectNear(found, tilt, 2e-3f);
        points.set.numIndices = 3;
        EXPECT_EQ(tested(zelGeomHomographyFitf32_v2C)(&points.set, found, 1), ZELVI_ERROR_BAD_PARAMETER);
        expectNear(found, std::vector<f32>(9), 0);
    }
    Pairs same(6, 2);
    tested(zelGeomHomographyFitf32C)(&same.set, found);
    expectNear(found, {0, 0, 0, 0, 0, 0, 0, 0, 1}, 0);

    const f32 square[] = {0, 0, 100, 0, 100, 100, 0, 100}, other[] = {10, 5, 90, 0, 120, 110, 0, 80};
    const auto expectCorners = [&](const f32* corners) {
        for (int i = 0; i < 8; i += 2) {
            const auto along = [&](const f32* row) { return row[0] * square[i] + row[1] * square[i + 1] + row[2]; };
            EXPECT_NEAR(along(found) / along(found + 6), corners[i], 1e-3);
            EXPECT_NEAR(along(found + 3) / along(found + 6), corners[i + 1], 1e-3);
        }
    };
    tested(zelGetPerspectiveTransformf32C)(square, other, found);
    expectCorners(other);

    const f32 crossed[] = {0, 0, 100, 100, 100, 0, 0, 100}; // their middle belongs to infinity
    const u16 all[] = {0, 1, 2, 3};
    const zelPointCorrespondenceSet set{square, crossed, 2, 2, 4, all, 4};
    tested(zelGeomHomographyFitf32C)(&set, found);
    expectCorners(crossed);
}

/// Neither points in one place nor all but one on a line determine a homography, on either side.
TEST_HERE_AND_ON_DSP(GeometryFits, SayWhenThereIsNoHomography)
{
    const f32 square[] = {0, 0, 100, 0, 100, 100, 0, 100, 50, 50, 20, 70};
    const f32 unfit[][12] = {{5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5},
                             {0, 0, 10, 0, 20, 0, 30, 0, 40, 0, 50, 0},
                             {0.1f, 0.3f, 0.2f, 0.6f, 0.3f, 0.9f, 0.4f, 1.2f, 0.5f, 1.5f, 0.7f, 2.1f},
                             {3, 1, 10, 5, 17, 9, 60, 2, 24, 13, 31, 17}};
    const std::vector<f32> before(9, 7);
    const u16 indices[] = {0, 1, 2, 3, 4, 5};
    for (const f32* points : unfit)
        for (const bool isTarget : {false, true}) {
            const f32 *const from = isTarget ? square : points, *const to = isTarget ? points : square;
            std::vector<f32> found = before;
            tested(zelGetPerspectiveTransformf32C)(from, to, found.data());
            EXPECT_EQ(found, before);
            for (const s32 mode : {0, 1})
                for (const u32 count : {4, 6}) {
                    const zelPointCorrespondenceSet set{from, to, 2, 2, 6, indices, count};
                    EXPECT_NE(tested(zelGeomHomographyFitf32_v2C)(&set, found.data(), mode), ZELVI_SUCCESS) << count;
                    found = before;
                    EXPECT_NE(tested(zelGeomHomographyRobustFitf32_v2C)(&set, found.data(), 1, mode), ZELVI_SUCCESS) << count;
                    EXPECT_EQ(found, before);
                }
        }
}

/// Half of all samples have three points on a line.
TEST_HERE_AND_ON_DSP(GeometryFits, FindHomographiesOfPointsOnTwoLines)
{
    for (const s32 mode : {0, 1}) {
        Pairs points(12, 2);
        for (u16 i = 0; i < 12; ++i) {
            points.from[3 * i] = points.to[3 * i] = f32(i / 2 * 40);
            points.from[3 * i + 1] = f32(i % 2 * 200);
            points.to[3 * i + 1] = points.from[3 * i + 1] + (i < 3 ? 60 : 5);
        }
        f32 found[9];
        EXPECT_EQ(tested(zelGeomHomographyRobustFitf32_v2C)(&points.set, found, 1, mode), ZELVI_SUCCESS);
        expectNear(found, {1, 0, 0, 0, 1, 5, 0, 0, 1}, 2e-3f);
    }
}

TEST_HERE_AND_ON_DSP(GeometryFits, FindHomographiesAmongWrongPairs)
{
    for (const s32 mode : {0, 1}) {
        f32 found[9], again[9];
        MovedPoints points(20, tilt.data());
        for (u16 i = 0; i < 20; i += 4) points.to[3 * i] += 80 + i;
        EXPECT_EQ(tested(zelGeomHomographyRobustFitf32_v2C)(&points.set, found, 1, mode), 0);
        expectNear(found, tilt, 2e-3f);
        EXPECT_EQ(tested(zelGeomHomographyRobustFitf32_v2C)(&points.set, again, 1, mode), 0);
        EXPECT_TRUE(std::equal(found, found + 9, again));

        EXPECT_EQ(tested(zelGeomHomographyRobustFitf32C)(&points.set, again, 1), 0);
        EXPECT_TRUE(mode || std::equal(found, found + 9, again));

        const f32 kept = found[0] = 7;
        for (const auto& [stored, used, status] : {std::tuple(20, 3, 3), {3, 20, 3}, {20, 0, 3}}) {
            points.set.numCorrespondences = u32(stored);
            points.set.numIndices = u32(used);
            EXPECT_EQ(tested(zelGeomHomographyRobustFitf32_v2C)(&points.set, found, 1, mode), status);
            EXPECT_EQ(found[0], kept);
        }
    }
}

/// Marks of a small board, anywhere in a large picture and a little tilted, lead to their places on it, from 0 to 1.
TEST_HERE_AND_ON_DSP(GeometryFits, FindHomographiesOfSmallBoards)
{
    for (int board = 0; board < 100; ++board) {
        const f32 left = random(0, 1840), top = random(0, 1000), side = 80, tiltX = random(-0.2f, 0.2f),
                  tiltY = random(-0.2f, 0.2f);
        Pairs marks(60, 2);
        for (u16 i = 0; i < 60; ++i) {
            const f32 x = marks.to[3 * i] = random(0, 1), y = marks.to[3 * i + 1] = random(0, 1), w = 1 + tiltX * x + tiltY * y;
            marks.from[3 * i] = left + side * x / w;
            marks.from[3 * i + 1] = top + side * y / w;
        }
        f32 h[9];
        const auto expectMarksInPlace = [&] {
            for (u16 i = 0; i < 60; ++i) {
                const f32 x = marks.from[3 * i], y = marks.from[3 * i + 1], w = h[6] * x + h[7] * y + h[8];
                ASSERT_NEAR((h[0] * x + h[1] * y + h[2]) / w, marks.to[3 * i], 0.01f);
                ASSERT_NEAR((h[3] * x + h[4] * y + h[5]) / w, marks.to[3 * i + 1], 0.01f);
            }
        };
        tested(zelGeomHomographyFitf32C)(&marks.set, h);
        expectMarksInPlace();
        EXPECT_EQ(tested(zelGeomHomographyRobustFitf32C)(&marks.set, h, 0.01f), ZELVI_SUCCESS);
        expectMarksInPlace();
    }
}

// ---- Poses -----------------------------------------------------------------------------------

/// A camera some way off that looks at the origin, more or less.
static std::vector<f32> randomPose()
{
    const f32 a = random(-0.4f, 0.4f), b = random(-0.4f, 0.4f), c = random(-0.4f, 0.4f);
    const f32 sa = std::sin(a), ca = std::cos(a), sb = std::sin(b), cb = std::cos(b), sc = std::sin(c), cc = std::cos(c);
    // clang-format off
    return {cb * cc,                -cb * sc,                sb,      random(-0.5f, 0.5f),
            sa * sb * cc + ca * sc, ca * cc - sa * sb * sc, -sa * cb, random(-0.5f, 0.5f),
            sa * sc - ca * sb * cc, ca * sb * sc + sa * cc,  ca * cb, random(3, 6)};
    // clang-format on
}

/// Points in space, and where a camera sees them.
struct SeenPoints : Pairs {
    SeenPoints(u16 count, const std::vector<f32>& pose) : Pairs(count, 3)
    {
        for (u16 i = 0; i < count; ++i)
            for (int k = 0; k < 3; ++k) from[4 * i + k] = random(-1, 1);
        lookFrom(pose);
    }
    void lookFrom(const std::vector<f32>& pose)
    {
        for (std::size_t i = 0; i < indices.size(); ++i) {
            const f32* const p = &from[4 * i];
            const auto along = [&](int i) { return pose[i] * p[0] + pose[i + 1] * p[1] + pose[i + 2] * p[2] + pose[i + 3]; };
            to[3 * i] = along(0) / along(8);
            to[3 * i + 1] = along(4) / along(8);
        }
    }
};

TEST_HERE_AND_ON_DSP(GeometryFits, FindPosesFromThreePoints)
{
    int right = 0;
    f32 poses[48];
    u32 count;
    for (int i = 0; i < 1000; ++i) {
        const std::vector<f32> pose = randomPose();
        const SeenPoints points(3, pose);
        tested(zelGeom3PointPoseEstimatef32C)(&points.set, poses, &count);
        for (u32 k = 0; k < count; ++k) {
            f32 off = 0;
            for (int j = 0; j < 12; ++j) off += std::abs(poses[12 * k + j] - pose[j]);
            if (off < 0.1f) {
                ++right;
                break;
            }
        }
    }
    EXPECT_GE(right, 999);

    Pairs line(3, 3);
    poses[0] = 7;
    tested(zelGeom3PointPoseEstimatef32C)(&line.set, poses, &count);
    EXPECT_EQ(count, 0);
    line.from = {0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0};
    line.to = {0.1f, 0.2f, 0, 0.101f, 0.203f, 0, 0.102f, 0.206f, 0}; // but for rounding
    tested(zelGeom3PointPoseEstimatef32C)(&line.set, poses, &count);
    EXPECT_EQ(count, 0);
    line.set.numCorrespondences = 2;
    line.set.from = line.set.to = nullptr;
    tested(zelGeom3PointPoseEstimatef32C)(&line.set, poses, &count);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(poses[0], 7);
}

/// Here solutions fall together, or share one of their distances.
TEST_HERE_AND_ON_DSP(GeometryFits, FindPosesOfMarkersSeenHeadOn)
{
    using Corners = std::array<std::array<f32, 3>, 3>;
    const Corners square{{{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}}};
    const Corners even{{{-0.5f, -0.8660254f, 0}, {-0.5f, 0.8660254f, 0}, {1, 0, 0}}};
    const std::array<f32, 3> shifts[] = {{0, 0, 5}, {0, 0, 1}, {0, 0, 60}, {0, 0, 1000}, {1, 1, 3}, {-1, 1, 7}, {1, 0, 4}};
    for (Corners corners : {square, even})
        for (const auto& [x, y, z] : shifts) {
            do {
                SCOPED_TRACE(testing::PrintToString(std::tuple(corners, x, y, z)));
                Pairs pairs(3, 3);
                for (std::size_t i = 0; i < 3; ++i) {
                    std::ranges::copy(corners[i], &pairs.from[4 * i]);
                    pairs.to[3 * i] = (corners[i][0] + x) / z;
                    pairs.to[3 * i + 1] = (corners[i][1] + y) / z;
                }
                f32 poses[4][12];
                u32 count;
                tested(zelGeom3PointPoseEstimatef32C)(&pairs.set, poses[0], &count);
                const f32 truth[] = {1, 0, 0, x, 0, 1, 0, y, 0, 0, 1, z};
                const auto isClose = [](f32 a, f32 b) { return std::abs(a - b) < 0.01f; };
                const auto isTrue = [&](const auto& pose) { return std::ranges::equal(pose, truth, isClose); };
                EXPECT_TRUE(std::any_of(poses, poses + count, isTrue));
                for (u32 k = 0; k < count; ++k)
                    for (const f32* a : {poses[k], poses[k] + 4, poses[k] + 8})
                        for (const f32* b : {poses[k], poses[k] + 4, poses[k] + 8})
                            EXPECT_NEAR(a[0] * b[0] + a[1] * b[1] + a[2] * b[2], a == b, 2e-4);
            } while (std::ranges::next_permutation(corners).found);
        }
}

TEST(GeometryFits, FindRootsOfQuartics)
{
    f32 roots[4];
    EXPECT_EQ(find_quartic_real_roots(roots, 0, -5, 0, 4), 4);
    expectNear(roots, {-2, 2, -1, 1}, 0);
    EXPECT_EQ(find_quartic_real_roots(roots, -10, 35, -50, 24), 4); // 1, 2, 3, 4
    std::sort(roots, roots + 4);
    expectNear(roots, {1, 2, 3, 4});
    EXPECT_EQ(find_quartic_real_roots(roots, -3, 3, -3, 2), 2); // 1, 2
    std::sort(roots, roots + 2);
    expectNear(roots, {1, 2});
    EXPECT_EQ(find_quartic_real_roots(roots, 0, 0, -8, 0), 2); // x^4 = 8 x
    expectNear(roots, {0, 2});
    EXPECT_EQ(find_quartic_real_roots(roots, 13, 54, 72, 0), 4);
    std::sort(roots, roots + 4);
    expectNear(roots, {-6, -4, -3, 0});
    EXPECT_EQ(find_quartic_real_roots(roots, 0, 0, 0, 1), 0);
    EXPECT_EQ(zelHypotC(3, -4), 5);
    EXPECT_EQ(zelHypotC(0, 0), 0);
}

TEST_HERE_AND_ON_DSP(GeometryFits, RefinePoses)
{
    for (const f32 unit : {1.0f, 1000.0f}) { // metres, and millimetres
        const auto inMetres = [=](std::vector<f32> pose) {
            for (const int k : {3, 7, 11}) pose[k] /= unit;
            return pose;
        };
        for (int i = 0; i < 20; ++i) {
            std::vector<f32> pose = randomPose();
            SeenPoints points(40, pose);
            for (f32& place : points.to) place += random(-1e-4f, 1e-4f);
            for (f32& place : points.from) place *= unit;
            for (const int k : {3, 7, 11}) pose[k] *= unit;
            std::vector<f32> start = pose, found(12);
            for (const int k : {3, 7, 11}) start[k] += random(-0.1f, 0.1f) * unit;
            EXPECT_LT(tested(zelGeomPoseRefineGNf32C)(&points.set, 10, 20, 0, start.data(), found.data()), 1.5e-4f);
            expectNear(inMetres(found).data(), inMetres(pose));
            EXPECT_GT(tested(zelGeomPoseRefineGNf32C)(&points.set, 10, 0, 0, start.data(), found.data()), 1.5e-4f);
            EXPECT_EQ(found, start);
            points.set.numIndices = 5;
            EXPECT_EQ(tested(zelGeomPoseRefineGNf32C)(&points.set, 10, 20, 0, pose.data(), found.data()), -1);
        }
    }
}

/// Flat ones, through a zoom lens. A tilt hardly differs from a shift there.
TEST_HERE_AND_ON_DSP(GeometryFits, RefinePosesOfSmallMarkers)
{
    for (int i = 0; i < 100; ++i) {
        std::vector<f32> pose = randomPose();
        pose[11] = 200;
        SeenPoints points(40, pose);
        for (std::size_t z = 2; z < points.from.size(); z += 4) points.from[z] = 0;
        points.lookFrom(pose);
        for (f32& place : points.to) place += random(-3e-5f, 3e-5f);
        std::vector<f32> start = pose, found(12);
        start[3] += random(-0.1f, 0.1f);
        start[11] += random(-6, 6);
        EXPECT_LT(tested(zelGeomPoseRefineGNf32C)(&points.set, 5, 20, 0, start.data(), found.data()), 4e-5f);
    }
}

/// Points on a line leave the turn around it open, those in one place more.
TEST_HERE_AND_ON_DSP(GeometryFits, ImprovePosesThatStayOpen)
{
    const std::vector<f32> start{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 5};
    const std::array<f32, 3> lines[] = {{1, 0.4f, 0.3f}, {0.3f, -1, 2}, {0, 0, 1}, {0, 0, 0}};
    for (const auto& line : lines)
        for (const u16 count : {2, 3, 8}) {
            SCOPED_TRACE(testing::PrintToString(std::tuple(line, count)));
            const std::vector<f32> truth = randomPose();
            SeenPoints points(count, truth);
            for (u16 i = 0; i < count; ++i)
                for (int k = 0; k < 3; ++k) points.from[4 * i + k] = line[k] * (f32(i) / f32(count) - 0.4f);
            points.lookFrom(truth);

            std::vector<f32> pose = start, places(2 * count), errors(2 * count), inverse(count), squares(count);
            const auto errorNow = [&] {
                return tested(zelGeomPoseEvaluateErrorf32C)(&points.set, pose.data(), places.data(), errors.data(),
                                                            inverse.data(), squares.data());
            };
            const auto improve = [&] {
                return tested(zelGeomPoseOptimizeGNf32C)(places.data(), errors.data(), inverse.data(), squares.data(), count,
                                                         pose.data());
            };
            errorNow();
            if (count < 3) {
                EXPECT_EQ(improve(), 1);
                EXPECT_EQ(pose, start);
                continue;
            }
            for (int step = 0; step < 10 && improve() == 0; ++step) errorNow();
            EXPECT_LT(errorNow(), 1e-5f);
        }
}

TEST_HERE_AND_ON_DSP(GeometryFits, IgnoreWrongPairsInPoses)
{
    const std::vector<f32> pose = randomPose();
    SeenPoints points(40, pose);
    for (f32& place : points.to) place += random(-1e-4f, 1e-4f);
    for (u16 i = 0; i < 8; ++i) points.to[3 * i] += 0.5f;
    points.from[4 * 8 + 2] = std::nanf("");
    std::vector<f32> found = pose, places(80), errors(80), inverse(40), squares(40);
    found[3] += 0.1f;
    found[11] -= 0.1f;
    for (int i = 0; i < 10; ++i) {
        tested(zelGeomPoseEvaluateErrorf32C)(&points.set, found.data(), places.data(), errors.data(), inverse.data(),
                                             squares.data());
        f32 step[12];
        EXPECT_EQ(tested(zelGeomPoseUpdatef32C)(places.data(), errors.data(), inverse.data(), squares.data(), 40, step), 0);
        EXPECT_NEAR(step[3], i ? 0 : -0.1f, 0.03f);
        EXPECT_EQ(
            tested(zelGeomPoseOptimizeGNf32C)(places.data(), errors.data(), inverse.data(), squares.data(), 40, found.data()),
            0);
    }
    expectNear(found.data(), pose);
}

TEST_HERE_AND_ON_DSP(GeometryFits, LeaveExactPosesAlone)
{
    const std::vector<f32> pose{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 4};
    SeenPoints points(10, pose);
    std::vector<f32> found(12), places(20), errors(20), inverse(10), squares(10);
    EXPECT_LT(tested(zelGeomPoseRefineGNf32C)(&points.set, 1, 9, 0, pose.data(), found.data()), 1e-7f);
    EXPECT_LT(tested(zelGeomPoseEvaluateErrorf32C)(&points.set, pose.data(), places.data(), errors.data(), inverse.data(),
                                                   squares.data()),
              1e-7f);
    EXPECT_FLOAT_EQ(places[10], points.to[3 * 9 + 1]); // all y behind all x, in the order of the indices
    std::fill(squares.begin(), squares.end(), 0);
    found = pose;
    for (const s32 n : {10, 0, -1})
        EXPECT_EQ(
            tested(zelGeomPoseOptimizeGNf32C)(places.data(), errors.data(), inverse.data(), squares.data(), n, found.data()),
            1);
    EXPECT_EQ(found, pose);
    expectInliers(points, [&](auto... rest) { return tested(zelGeomPoseEvaluatef32C)(&points.set, pose.data(), rest...); });
}
