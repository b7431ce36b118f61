// The vendor kernels for transforms and for the poses of cameras. The functions of the vision library say what is right.
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"
#include <array>

using namespace tvk::openvx;

using VendorPoses = VendorKernelTest;

namespace {
/// The structure around the handles of two matrices and an array.
struct Pairs {
    vx_ext_ORV_correspondences_t handles;
    operator vx_ext_ORV_correspondences_t*() { return &handles; }
};
} // namespace
static Pairs pairsOf(const AnyHandle* o) { return {{o[0], o[1], o[2]}}; }

TEST_F(VendorPoses, Transforms)
{
    check({
        {"inverse",
         {matrix(VX_TYPE_FLOAT32, 3, 2)},
         {ofAnySize(matrix(VX_TYPE_FLOAT32, 3, 3))},
         KERNEL_CALLS(vxZelInvertAffineTransformNode, vxuZelInvertAffineTransform, o[0], o[1]),
         EXPECTED_WORK(zelInvertAffineTransformf32C(p[0], p[1]))},
        {"inverse without its last row",
         {matrix(VX_TYPE_FLOAT32, 3, 2)},
         {matrix(VX_TYPE_FLOAT32, 3, 2)},
         KERNEL_CALLS(vxZelInvertAffineTransformNode, vxuZelInvertAffineTransform, o[0], o[1]),
         EXPECTED_WORK(f32 all[9]; zelInvertAffineTransformf32C(p[0], all); std::copy_n(all, 6, static_cast<f32*>(p[1])))},
        {"perspective",
         {array(VX_TYPE_FLOAT32, 8), array(VX_TYPE_FLOAT32, 8)},
         {matrix(VX_TYPE_FLOAT32, 3, 3)},
         KERNEL_CALLS(vxZelGetPerspectiveTransformNode, vxuZelGetPerspectiveTransform, o[0], o[1], o[2]),
         EXPECTED_WORK(zelGetPerspectiveTransformf32C(p[0], p[1], p[2]))},
    });
}

// Nine of twelve points in a grid, nearly as a homography would move them.
static constexpr u32 points = 12, used = 9;
static const Thing numbers = ofAnySize(array(VX_TYPE_UINT16, used, {11, 0, 1, 3, 4, 6, 7, 9, 10}));
static Thing grid(u32 size)
{
    std::vector<f32> values;
    for (u32 i = 0; i < points; ++i) {
        values.insert(values.end(), {f32(i % 4) * 10, f32(i / 4) * 10});
        if (size == 3) values.push_back(f32(50 + i * i % 7));
    }
    return matrix(VX_TYPE_FLOAT32, size, points, values);
}
static Thing moved()
{
    std::vector<f32> values;
    for (u32 i = 0; i < points; ++i) {
        const f32 x = f32(i % 4) * 10, y = f32(i / 4) * 10, w = 1 + x / 500;
        values.insert(values.end(), {(2 * x + y + 3) / w + f32(i % 3) / 8, (2 * y - x + 40) / w});
    }
    return matrix(VX_TYPE_FLOAT32, 2, points, values);
}
/// The statements get `pairs`, of which the first points have `size` floats.
#define EXPECTED_WORK_ON_PAIRS(size, call) \
    EXPECTED_WORK(const zelPointCorrespondenceSet pairs{p[0], p[1], size, 2, points, p[2], used}; call)

TEST_F(VendorPoses, Fits)
{
    const Thing result = matrix(VX_TYPE_FLOAT32, 3, 3);
    check({
        {"affine",
         {ofAnySize(grid(3)), moved(), numbers},
         {ofAnySize(result)},
         KERNEL_CALLS(vxZelGeomGetTransformMatrixNode, vxuZelGeomGetTransformMatrix, VX_EXT_ORV_GEOM_AFFINE_FIT, pairsOf(o), 0,
                      0, o[3]),
         EXPECTED_WORK_ON_PAIRS(3, zelGeomAffineFitf32C(&pairs, p[3]))},
        {"homography",
         {grid(2), moved(), numbers},
         {result},
         KERNEL_CALLS(vxZelGeomGetTransformMatrixNode, vxuZelGeomGetTransformMatrix, VX_EXT_ORV_GEOM_HOMOGRAPHY_FIT, pairsOf(o),
                      0, 1, o[3]),
         EXPECTED_WORK_ON_PAIRS(2, zelGeomHomographyFitf32_v2C(&pairs, p[3], 1))},
        {"robust homography",
         {grid(2), moved(), numbers},
         {result},
         KERNEL_CALLS(vxZelGeomGetTransformMatrixNode, vxuZelGeomGetTransformMatrix, VX_EXT_ORV_GEOM_HOMOGRAPHY_ROBUST_FIT,
                      pairsOf(o), 3, 0, o[3]),
         EXPECTED_WORK_ON_PAIRS(2, zelGeomHomographyRobustFitf32_v2C(&pairs, p[3], 3, 0))},
    });
}

TEST_F(VendorPoses, Tests)
{
    const f32 all = 1e20f; // every point passes, so that the arrays become full
    const Thing inliers = array(VX_TYPE_UINT16, used), errors = array(VX_TYPE_FLOAT32, used);
    check({
        {"affine",
         {ofAnySize(grid(3)), moved(), numbers, matrix(VX_TYPE_FLOAT32, 3, 2)},
         {inliers},
         KERNEL_CALLS(vxZelGeomEvaluateNode, vxuZelGeomEvaluate, VX_EXT_ORV_GEOM_AFFINE_EVALUATE, pairsOf(o), o[3], all, o[4],
                      nullptr),
         EXPECTED_WORK_ON_PAIRS(3, u32 n; zelGeomAffineEvaluatef32C(&pairs, p[3], all, p[4], &n))},
        {"homography",
         {ofAnySize(grid(3)), moved(), numbers, matrix(VX_TYPE_FLOAT32, 3, 3)},
         {inliers, errors},
         KERNEL_CALLS(vxZelGeomEvaluateNode, vxuZelGeomEvaluate, VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE, pairsOf(o), o[3], all,
                      o[4], o[5]),
         EXPECTED_WORK_ON_PAIRS(3, u32 n; zelGeomHomographyEvaluatef32_v2C(&pairs, p[3], all, p[4], p[5], &n))},
        {"pose",
         {grid(3), moved(), numbers, matrix(VX_TYPE_FLOAT32, 4, 3)},
         {inliers},
         KERNEL_CALLS(vxZelGeomEvaluateNode, vxuZelGeomEvaluate, VX_EXT_ORV_GEOM_POSE_EVALUATE, pairsOf(o), o[3], all, o[4],
                      nullptr),
         EXPECTED_WORK_ON_PAIRS(3, u32 n; zelGeomPoseEvaluatef32C(&pairs, p[3], all, p[4], &n))},
    });
}

TEST_F(VendorPoses, Errors)
{
    const Thing two = array(VX_TYPE_FLOAT32, 2 * used), one = array(VX_TYPE_FLOAT32, used);
    check({
        {"errors of a pose",
         {grid(3), moved(), numbers, matrix(VX_TYPE_FLOAT32, 4, 3)},
         {two, two, one, one, scalar(VX_TYPE_FLOAT32)},
         KERNEL_CALLS(vxZelGeomPoseEvaluateErrorNode, vxuZelGeomPoseEvaluateError, pairsOf(o), o[3], o[4], o[5], o[6], o[7],
                      o[8]),
         EXPECTED_WORK_ON_PAIRS(3, storeScalar(zelGeomPoseEvaluateErrorf32C(&pairs, p[3], p[4], p[5], p[6], p[7]), p[8]))},
    });
}

// A camera turned a little and one to two units away from some points, and what it sees of them.
static constexpr u32 seenPoints = 16;
static const std::vector<f32> truth{0.8f, 0, 0.6f, 0.1f, 0, 1, 0, -0.05f, -0.6f, 0, 0.8f, 1.2f};
static const std::vector<f32> guess{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 1.5f};
struct Scene {
    std::vector<f32> space, seen, numbers;
};
static const Scene scene = [] {
    Scene s;
    for (u32 i = 0; i < seenPoints; ++i) {
        const f32 x = f32(i % 4) / 4 - 0.4f, y = f32(i / 4) / 3 - 0.5f, z = f32(3 * i * i % 5) / 5;
        const auto along = [&](u32 row) { return truth[row] * x + truth[row + 1] * y + truth[row + 2] * z + truth[row + 3]; };
        s.space.insert(s.space.end(), {x, y, z});
        s.seen.insert(s.seen.end(), {along(0) / along(8), along(4) / along(8)});
        s.numbers.push_back(f32(i));
    }
    return s;
}();

TEST_F(VendorPoses, Searches)
{
    constexpr u32 n = seenPoints;
    const Thing space = matrix(VX_TYPE_FLOAT32, 3, n, scene.space), seen = matrix(VX_TYPE_FLOAT32, 2, n, scene.seen);
    const Thing all = ofAnySize(array(VX_TYPE_UINT16, n, scene.numbers));
    const auto pairs = [](const Packed* p) { return zelPointCorrespondenceSet{p[0], p[1], 3, 2, n, p[2], n}; };
    check({
        {"refined pose",
         {space, seen, all, matrix(VX_TYPE_FLOAT32, 3, 4, guess)},
         {matrix(VX_TYPE_FLOAT32, 4, 3), scalar(VX_TYPE_FLOAT32)},
         KERNEL_CALLS(vxZelGeomPoseRefineNode, vxuZelGeomPoseRefine, pairsOf(o), o[3], 5, 50, 0, o[4], o[5]),
         EXPECTED_WORK(const auto set = pairs(p); storeScalar(zelGeomPoseRefineGNf32C(&set, 5, 50, 0, p[3], p[4]), p[5]))},
        {"poses of three points",
         {space, seen, all},
         {ofAnySize(array(VX_TYPE_FLOAT32, 48))},
         KERNEL_CALLS(vxZelGeom3PointPoseEstimateNode, vxuZelGeom3PointPoseEstimate, pairsOf(o), o[3]),
         EXPECTED_WORK(const auto set = pairs(p); u32 count; zelGeom3PointPoseEstimatef32C(&set, p[3], &count))},
    });

    std::vector<f32> projected(2 * n), errors(2 * n), inverseDepths(n), squares(n);
    const std::vector<u16> numbers(scene.numbers.begin(), scene.numbers.end());
    const zelPointCorrespondenceSet set{scene.space.data(), scene.seen.data(), 3, 2, n, numbers.data(), n};
    zelGeomPoseEvaluateErrorf32C(&set, guess.data(), projected.data(), errors.data(), inverseDepths.data(), squares.data());
    const std::vector<Thing> terms{ofAnySize(array(VX_TYPE_FLOAT32, 2 * n, projected)), array(VX_TYPE_FLOAT32, 2 * n, errors),
                                   array(VX_TYPE_FLOAT32, n, inverseDepths), array(VX_TYPE_FLOAT32, n, squares)};
    const Thing pose = changed(matrix(VX_TYPE_FLOAT32, 4, 3, guess));
    check({
        {"step",
         terms,
         {pose},
         KERNEL_CALLS(vxZelGeomPoseUpdateNode, vxuZelGeomPoseUpdate, VX_EXT_ORV_GEOM_POSE_UPDATE, o[0], o[1], o[2], o[3], o[4]),
         EXPECTED_WORK(zelGeomPoseUpdatef32C(p[0], p[1], p[2], p[3], n, p[4]))},
        {"step from a pose",
         terms,
         {pose},
         KERNEL_CALLS(vxZelGeomPoseUpdateNode, vxuZelGeomPoseUpdate, VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN, o[0], o[1], o[2], o[3],
                      o[4]),
         EXPECTED_WORK(zelGeomPoseOptimizeGNf32C(p[0], p[1], p[2], p[3], n, p[4]))},
    });
}

TEST_F(VendorPoses, Jacobians)
{
    const u32 w = 40, h = 18, count = 5;
    std::vector<f32> region, seen;
    for (u32 y = 0; y < h; ++y) region.insert(region.end(), {f32(y % 5), f32(w - y % 3)});
    for (u32 i = 0; i < count; ++i) seen.insert(seen.end(), {f32(i) / 8, f32(i % 3) / 8, 1, 0, f32(i) / 4, 1});
    check({
        {"turn and shift",
         {image(U008, w, h), array(VX_TYPE_UINT16, 2 * h, region), ofAnySize(image(U008, w, h)), image(S016, w, h),
          image(S016, w, h)},
         {matrix(VX_TYPE_FLOAT32, 3, 3), array(VX_TYPE_FLOAT32, 3), scalar(VX_TYPE_FLOAT32), scalar(VX_TYPE_UINT32)},
         KERNEL_CALLS(vxZelJacobianSE2Node, vxuZelJacobianSE2, o[0], o[1], o[2], o[3], o[4], o[5], o[6], o[7], o[8]),
         EXPECTED_WORK(f32 error; u32 pixels;
                       zelJacobianSE2f32C(p[0], p[1], p[2], p[3], p[4], w, h, w, p[5], p[6], &error, &pixels);
                       storeScalar(error, p[7]); storeScalar(pixels, p[8]))},
        {"points and depths",
         {image(U016, w, h), ofAnyHeight(matrix(VX_TYPE_FLOAT32, 6, count, seen)),
          matrix(VX_TYPE_FLOAT32, 4, 3, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0}),
          array(VX_TYPE_FLOAT32, 6, {20, 20, 4, 4, 0.05f, 0.05f})},
         {array(VX_TYPE_FLOAT32, count), array(VX_TYPE_FLOAT32, count), matrix(VX_TYPE_FLOAT32, 6, count)},
         KERNEL_CALLS(vxZelICPJacobianErrorSE3Node, vxuZelICPJacobianErrorSE3, o[0], o[1], o[2], o[3], 1e6f, o[4], o[5], o[6]),
         EXPECTED_WORK(zelICPJacobianErrorSE3f32C(p[0], w, h, 2 * w, p[1], count, p[2], p[3], 1e6f, p[4], p[5], p[6]))},
    });
}

TEST_F(VendorPoses, Lenses)
{
    const u32 count = 7;
    const Thing camera = array(VX_TYPE_FLOAT32, 8, {2, 3, 10, 20, 0.1f, 0.01f, 0.02f, 0.03f});
    const Thing pixels = matrix(VX_TYPE_FLOAT32, 2, count), from = ofAnyHeight(pixels);
    for (const u32 width : {3, 4}) {
        Thing points = ofAnyHeight(matrix(VX_TYPE_FLOAT32, width, count));
        points.anySize = width > 3;
        check({{"project",
                {matrix(VX_TYPE_FLOAT32, 4, 3), camera, points},
                {pixels, pixels, array(VX_TYPE_UINT32, count)},
                KERNEL_CALLS(vxZelGeomProjectPointNode, vxuZelGeomProjectPoint, o[0], o[1], o[2], o[3], o[4], o[5]),
                EXPECTED_WORK(zelGeomProjectPoint3xNf32C(p[0], p[1], p[2], 4 * width, count, p[3], p[4], 8, p[5]))}});
    }
    check({
        {"distort",
         {camera, from},
         {pixels},
         KERNEL_CALLS(vxZelGeomDistortPointNode, vxuZelGeomDistortPoint, o[0], o[1], o[2]),
         EXPECTED_WORK(zelGeomDistortPoint2xNf32C(p[0], p[1], 8, count, p[2], 8))},
        {"undistort",
         {camera, from},
         {pixels},
         KERNEL_CALLS(vxZelGeomUndistortPointNode, vxuZelGeomUndistortPoint, o[0], o[1], o[2]),
         EXPECTED_WORK(zelGeomUndistortPoint2xNf32C(p[0], p[1], 8, count, p[2], 8))},
    });
}

// ---- Known results ---------------------------------------------------------------------------

struct VendorPoseValues : KernelTest {
    vx_matrix matrix(u32 columns, u32 rows, std::vector<f32> values = {})
    {
        vx_matrix result = vxCreateMatrix(context, VX_TYPE_FLOAT32, columns, rows);
        values.resize(std::size_t(columns) * rows);
        vxCopyMatrix(result, values.data(), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        return result;
    }
    static std::vector<f32> valuesOf(vx_matrix handle)
    {
        const f32* const first = items<f32>(*object(handle));
        return {first, first + object(handle)->columns * object(handle)->rows};
    }
    static f32 valueOf(vx_scalar handle) { return object(handle)->getValue<f32>(); }
};

static void expectNear(const std::vector<f32>& found, const std::vector<f32>& expected, f32 tolerance)
{
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], tolerance) << "value " << i;
}

TEST_F(VendorPoseValues, OnlyTheItemsOfAnIndexArrayCount)
{
    std::vector<f32> from, to; // the first five move by (5, 7), the others by more
    for (u32 i = 0; i < 8; ++i) {
        const f32 x = f32(10 * (i % 3)), y = f32(i * i);
        from.insert(from.end(), {x, y, 1});
        to.insert(to.end(), {x + 5, y + (i < 5 ? 7 : 20)});
    }
    const std::vector<u16> all{0, 1, 2, 3, 4, 5, 6, 7}, inside{0, 1, 2, 3, 4};
    vx_ext_ORV_correspondences_t pairs{matrix(3, 8, from), matrix(2, 8, to), filled(VX_TYPE_UINT16, all)};
    vx_matrix model = matrix(3, 2, {1, 0, 5, 0, 1, 7}), transform = matrix(3, 3);
    vx_array inliers = array(VX_TYPE_UINT16, 50);
    everywhere([&] { return vxuZelGeomEvaluate(context, VX_EXT_ORV_GEOM_AFFINE_EVALUATE, &pairs, model, 1, inliers, nullptr); },
               [&](vx_graph graph) {
                   return vxZelGeomEvaluateNode(graph, VX_EXT_ORV_GEOM_AFFINE_EVALUATE, &pairs, model, 1, inliers, nullptr);
               },
               [&] { EXPECT_EQ(itemsOf<u16>(inliers), inside); });
    pairs.indices = inliers;
    everywhere([&] { return vxuZelGeomGetTransformMatrix(context, VX_EXT_ORV_GEOM_AFFINE_FIT, &pairs, 0, 0, transform); },
               [&](vx_graph graph) {
                   return vxZelGeomGetTransformMatrixNode(graph, VX_EXT_ORV_GEOM_AFFINE_FIT, &pairs, 0, 0, transform);
               },
               [&] { expectNear(valuesOf(transform), {1, 0, 5, 0, 1, 7, 0, 0, 1}, 1e-3f); });
    const vx_matrix twoRows = vxCreateMatrix(context, VX_TYPE_FLOAT32, 3, 2);
    EXPECT_EQ(vxuZelGeomGetTransformMatrix(context, VX_EXT_ORV_GEOM_AFFINE_FIT, &pairs, 0, 0, twoRows), VX_SUCCESS);
    expectNear(valuesOf(twoRows), {1, 0, 5, 0, 1, 7}, 1e-3f);

    pairs.indices = filled<u16>(VX_TYPE_UINT16, {0, 8, 1}); // there is no ninth point
    EXPECT_EQ(vxuZelGeomGetTransformMatrix(context, VX_EXT_ORV_GEOM_AFFINE_FIT, &pairs, 0, 0, transform),
              VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelGeomEvaluate(context, VX_EXT_ORV_GEOM_AFFINE_EVALUATE, nullptr, model, 1, inliers, nullptr),
              VX_ERROR_INVALID_REFERENCE);
    vx_graph graph = vxCreateGraph(context);
    EXPECT_EQ(vxZelGeomEvaluateNode(graph, VX_EXT_ORV_GEOM_AFFINE_EVALUATE, nullptr, model, 1, inliers, nullptr), nullptr);
    vxReleaseGraph(&graph);
}

/// Whether a point has two or three numbers in its row.
TEST_F(VendorPoseValues, PointsStandInTheirRows)
{
    std::vector<f32> from[2], to[2]; // they move by (5, 7)
    for (u32 i = 0; i < 8; ++i) {
        const f32 x = f32(10 * (i % 3)), y = f32(i * i);
        for (u32 three = 0; three < 2; ++three) {
            from[three].insert(from[three].end(), {x, y});
            to[three].insert(to[three].end(), {x + 5, y + 7});
            if (three) from[1].push_back(f32(i));
            if (three) to[1].push_back(f32(i));
        }
    }
    const std::vector<u16> all{0, 1, 2, 3, 4, 5, 6, 7};
    vx_array indices = filled(VX_TYPE_UINT16, all), inliers = array(VX_TYPE_UINT16, 8), errors = array(VX_TYPE_FLOAT32, 8);
    vx_matrix model = matrix(3, 3, {1, 0, 5, 0, 1, 7, 0, 0, 1}), transform = matrix(3, 3);
    for (u32 a = 0; a < 2; ++a)
        for (u32 b = 0; b < 2; ++b) {
            vx_ext_ORV_correspondences_t pairs{matrix(2 + a, 8, from[a]), matrix(2 + b, 8, to[b]), indices};
            for (const vx_enum method :
                 {VX_EXT_ORV_GEOM_AFFINE_FIT, VX_EXT_ORV_GEOM_HOMOGRAPHY_FIT, VX_EXT_ORV_GEOM_HOMOGRAPHY_ROBUST_FIT}) {
                EXPECT_EQ(vxuZelGeomGetTransformMatrix(context, method, &pairs, 1, 1, transform), VX_SUCCESS);
                expectNear(valuesOf(transform), valuesOf(model), 1e-2f);
            }
            for (const vx_enum method : {VX_EXT_ORV_GEOM_AFFINE_EVALUATE, VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE}) {
                EXPECT_EQ(vxuZelGeomEvaluate(context, method, &pairs, model, 1, inliers, errors), VX_SUCCESS);
                EXPECT_EQ(itemsOf<u16>(inliers), all);
            }
        }

    // One matrix may have room for more, but a pair needs both points.
    vx_array tooMany = filled<u16>(VX_TYPE_UINT16, {0, 1, 2, 3, 4, 5, 6, 7, 8});
    for (const auto& [fromRows, toRows] : {std::pair(8u, 12u), {12u, 8u}, {8u, 8u}}) {
        vx_ext_ORV_correspondences_t pairs{matrix(3, fromRows, from[1]), matrix(3, toRows, to[1]), indices};
        const auto fit = [&] {
            return vxuZelGeomGetTransformMatrix(context, VX_EXT_ORV_GEOM_HOMOGRAPHY_FIT, &pairs, 1, 1, transform);
        };
        EXPECT_EQ(fit(), VX_SUCCESS);
        expectNear(valuesOf(transform), valuesOf(model), 1e-2f);
        pairs.indices = tooMany;
        EXPECT_EQ(fit(), VX_ERROR_INVALID_PARAMETERS);
    }
}

/// Without a transform the matrix stays, and a graph fails.
TEST_F(VendorPoseValues, TransformsThatDoNotExist)
{
    const std::vector<f32> before(9, 7), line{0, 0, 1, 10, 0, 1, 20, 0, 1, 30, 0, 1, 40, 0, 1};
    vx_matrix points = matrix(3, 5, line), transform = matrix(3, 3, before);
    vx_ext_ORV_correspondences_t pairs{points, points, filled<u16>(VX_TYPE_UINT16, {0, 1, 2, 3, 4})};
    const auto expectFailure = [&](vx_status status, auto makeNode) {
        EXPECT_NE(status, VX_SUCCESS);
        vx_graph graph = vxCreateGraph(context);
        makeNode(graph);
        EXPECT_NE(vxProcessGraph(graph), VX_SUCCESS);
        vxReleaseGraph(&graph);
        EXPECT_EQ(valuesOf(transform), before);
    };
    for (const bool isEmpty : {false, true}) {
        if (isEmpty) pairs.indices = array(VX_TYPE_UINT16, 5);
        for (const vx_enum method :
             {VX_EXT_ORV_GEOM_AFFINE_FIT, VX_EXT_ORV_GEOM_HOMOGRAPHY_FIT, VX_EXT_ORV_GEOM_HOMOGRAPHY_ROBUST_FIT})
            expectFailure(vxuZelGeomGetTransformMatrix(context, method, &pairs, 1, 0, transform),
                          [&](vx_graph graph) { vxZelGeomGetTransformMatrixNode(graph, method, &pairs, 1, 0, transform); });
    }
    vx_array square = filled<f32>(VX_TYPE_FLOAT32, {0, 0, 9, 0, 9, 9, 0, 9}),
             flat = filled<f32>(VX_TYPE_FLOAT32, {0, 0, 9, 0, 18, 0, 27, 0}),
             three = filled<vx_coordinates2df_t>(VX_TYPE_COORDINATES2DF, {{9, 0}, {9, 9}, {0, 9}}, 4);
    for (const auto& [from, to] : {std::pair(square, flat), {flat, square}, {three, square}})
        expectFailure(vxuZelGetPerspectiveTransform(context, from, to, transform),
                      [&](vx_graph graph) { vxZelGetPerspectiveTransformNode(graph, from, to, transform); });
}

TEST_F(VendorPoseValues, ImagesOfOddSizeHaveNoStep)
{
    for (const auto& [w, h] : {std::pair(9u, 8u), {8u, 9u}}) {
        vx_image bytes = image(w, h, VX_DF_IMAGE_U8, u8(9)), words = image(w, h, VX_DF_IMAGE_S16, s16(9));
        vx_array limits = filled(VX_TYPE_UINT16, std::vector<u16>(2 * h)), vector = array(VX_TYPE_FLOAT32, 3);
        vx_scalar error = scalar(VX_TYPE_FLOAT32, 0.0f), count = scalar(VX_TYPE_UINT32, 0u);
        vx_matrix products = matrix(3, 3);
        EXPECT_EQ(vxuZelJacobianSE2(context, bytes, limits, bytes, words, words, products, vector, error, count),
                  VX_ERROR_INVALID_PARAMETERS);
        vx_graph graph = vxCreateGraph(context);
        vxZelJacobianSE2Node(graph, bytes, limits, bytes, words, words, products, vector, error, count);
        EXPECT_NE(vxVerifyGraph(graph), VX_SUCCESS);
        vxReleaseGraph(&graph);
    }
}

struct VendorPoseSearch : VendorPoseValues {
    static constexpr u32 count = seenPoints;
    vx_ext_ORV_correspondences_t pairs{matrix(3, count, scene.space), matrix(2, count, scene.seen),
                                       filled(VX_TYPE_UINT16, std::vector<u16>(scene.numbers.begin(), scene.numbers.end()))};
};

TEST_F(VendorPoseSearch, FindsThePose)
{
    vx_matrix start = matrix(3, 4, guess), refined = matrix(4, 3);
    vx_scalar error = scalar(VX_TYPE_FLOAT32, 9.0f);
    everywhere([&] { return vxuZelGeomPoseRefine(context, &pairs, start, 5, 50, 0, refined, error); },
               [&](vx_graph graph) { return vxZelGeomPoseRefineNode(graph, &pairs, start, 5, 50, 0, refined, error); },
               [&] {
                   expectNear(valuesOf(refined), truth, 1e-3f);
                   EXPECT_LT(valueOf(error), 1e-3f);
               });
    EXPECT_EQ(vxuZelGeomPoseRefine(context, &pairs, start, 5, 50, 0, matrix(4, 2), error), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelGeomPoseRefine(context, &pairs, refined, 5, 50, 0, refined, error), VX_SUCCESS); // from the one before
    expectNear(valuesOf(refined), truth, 1e-3f);
    EXPECT_EQ(vxuZelGeomPoseRefine(context, &pairs, matrix(2, 6, guess), 5, 50, 0, refined, error), VX_ERROR_INVALID_FORMAT);
}

/// An error that is below every limit would make the old pose the best one.
TEST_F(VendorPoseSearch, FailsWithTooFewPairs)
{
    pairs.indices = filled<u16>(VX_TYPE_UINT16, {0, 1, 2, 3, 4});
    vx_matrix start = matrix(4, 3, guess), refined = matrix(4, 3, truth);
    vx_scalar error = scalar(VX_TYPE_FLOAT32, 9.0f);
    const auto expectNoPose = [&] {
        EXPECT_EQ(valueOf(error), -1.0f);
        EXPECT_EQ(valuesOf(refined), truth);
        f32 before = 9;
        vxCopyScalar(error, &before, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
    };
    EXPECT_EQ(vxuZelGeomPoseRefine(context, &pairs, start, 5, 50, 0, refined, error), ZELVI_ERROR_FAILURE);
    expectNoPose();
    vx_graph graph = vxCreateGraph(context);
    vxZelGeomPoseRefineNode(graph, &pairs, start, 5, 50, 0, refined, error);
    EXPECT_NE(vxProcessGraph(graph), VX_SUCCESS);
    expectNoPose();
    vxReleaseGraph(&graph);
}

TEST_F(VendorPoseSearch, FindsPosesFromThreePoints)
{
    using Pose = std::array<f32, 12>;
    const vx_enum poseType = vxRegisterUserStruct(context, sizeof(Pose));
    std::vector<f32> seen = scene.seen;
    for (u32 i = 0; i < 6; ++i) seen[i] += i % 2 ? 0.03f : -0.02f; // the first three are wrong
    vx_ext_ORV_correspondences_t others{pairs.from_points, matrix(2, count, seen), filled<u16>(VX_TYPE_UINT16, {9, 3, 6, 0})};
    vx_array floats = array(VX_TYPE_FLOAT32, 48), structures = array(u32(poseType), 4);
    for (vx_array poses : {floats, structures})
        for (vx_ext_ORV_correspondences_t* points : {&pairs, &others})
            everywhere([&] { return vxuZelGeom3PointPoseEstimate(context, points, poses); },
                       [&](vx_graph graph) { return vxZelGeom3PointPoseEstimateNode(graph, points, poses); },
                       [&] {
                           std::vector<Pose> found(object(poses)->itemCount); // also of floats
                           ASSERT_LE(found.size(), 4u);
                           std::memcpy(found.data(), object(poses)->storage.data(), found.size() * sizeof(Pose));
                           const auto isClose = [](f32 a, f32 b) { return std::abs(a - b) < 1e-3f; };
                           const auto isTrue = [&](const Pose& pose) { return std::ranges::equal(pose, truth, isClose); };
                           EXPECT_TRUE(std::ranges::any_of(found, isTrue)) << found.size() << " others";
                       });

    vx_array few = array(VX_TYPE_FLOAT32, 47);
    EXPECT_EQ(vxuZelGeom3PointPoseEstimate(context, &pairs, few), VX_ERROR_INVALID_PARAMETERS);
    vx_graph graph = vxCreateGraph(context);
    EXPECT_NE(vxZelGeom3PointPoseEstimateNode(graph, &pairs, few), nullptr);
    EXPECT_NE(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(itemsOf<f32>(few), std::vector<f32>());
}

TEST_F(VendorPoseSearch, StepsFromTheErrorsOfAPose)
{
    for (u32 room : {1, 2}) { // a larger array holds the same
        vx_array projected = array(VX_TYPE_FLOAT32, 2 * room * count), errors = array(VX_TYPE_FLOAT32, 2 * room * count);
        vx_array inverseDepths = array(VX_TYPE_FLOAT32, room * count), squares = array(VX_TYPE_FLOAT32, room * count);
        vx_matrix pose = matrix(4, 3, guess);
        vx_scalar error = scalar(VX_TYPE_FLOAT32, 9.0f);
        const auto method = VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN;
        for (u32 step = 0; step < 10; ++step) {
            EXPECT_EQ(vxuZelGeomPoseEvaluateError(context, &pairs, pose, projected, errors, inverseDepths, squares, error),
                      VX_SUCCESS);
            if (valueOf(error) < 1e-4f) break;
            EXPECT_EQ(vxuZelGeomPoseUpdate(context, method, projected, errors, inverseDepths, squares, pose), VX_SUCCESS);
        }
        expectNear(valuesOf(pose), truth, 1e-3f);

        const std::vector<f32> before = valuesOf(pose); // a step that fails leaves no trace
        vx_array few = array(VX_TYPE_FLOAT32, count - 1);
        EXPECT_EQ(vxuZelGeomPoseUpdate(context, method, projected, errors, few, squares, pose), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(vxuZelGeomPoseUpdate(context, method + 1, projected, errors, inverseDepths, squares, pose), 3);
        EXPECT_EQ(valuesOf(pose), before);
    }

    vx_array terms[4] = {array(VX_TYPE_FLOAT32, 2 * count), array(VX_TYPE_FLOAT32, 2 * count), array(VX_TYPE_FLOAT32, count),
                         array(VX_TYPE_FLOAT32, count)};
    vx_matrix pose = matrix(4, 3, guess), step = matrix(4, 3);
    vx_scalar error = scalar(VX_TYPE_FLOAT32, 9.0f);
    vxuZelGeomPoseEvaluateError(context, &pairs, pose, terms[0], terms[1], terms[2], terms[3], error);
    std::vector<f32> first;
    const auto method = VX_EXT_ORV_GEOM_POSE_UPDATE; // does not read the pose, so every run gives the same
    everywhere(
        [&] { return vxuZelGeomPoseUpdate(context, method, terms[0], terms[1], terms[2], terms[3], step); },
        [&](vx_graph graph) { return vxZelGeomPoseUpdateNode(graph, method, terms[0], terms[1], terms[2], terms[3], step); },
        [&] {
            if (first.empty()) first = valuesOf(step);
            expectNear(valuesOf(step), first, 1e-4f);
            EXPECT_NE(valuesOf(step), valuesOf(pose));
        });

    // Without errors there is nothing to improve. A graph goes on, with a pose that stays or a step that leads nowhere.
    const std::vector<f32> still{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    vx_array none = array(VX_TYPE_FLOAT32, 2);
    for (const auto& [improve, expected] :
         {std::pair(VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN, guess), {VX_EXT_ORV_GEOM_POSE_UPDATE, still}}) {
        EXPECT_EQ(vxuZelGeomPoseUpdate(context, improve, none, none, none, none, pose), ZELVI_ERROR_FAILURE);
        EXPECT_EQ(valuesOf(pose), guess);
        vx_graph graph = vxCreateGraph(context);
        vxZelGeomPoseUpdateNode(graph, improve, none, none, none, none, pose);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        EXPECT_EQ(valuesOf(pose), expected);
        vxReleaseGraph(&graph);
    }
}

TEST_F(VendorPoseValues, Cameras)
{
    vx_array camera = filled<f32>(VX_TYPE_FLOAT32, {2, 2, 10, 20, 0, 0, 0, 0}), inFront = array(VX_TYPE_UINT32, 1);
    vx_matrix place = matrix(2, 1, {1, 1}), normalized = matrix(2, 1), pixel = matrix(2, 1);
    everywhere([&] { return vxuZelGeomDistortPoint(context, camera, place, pixel); },
               [&](vx_graph graph) { return vxZelGeomDistortPointNode(graph, camera, place, pixel); },
               [&] { EXPECT_EQ(valuesOf(pixel), (std::vector<f32>{12, 22})); });

    vx_matrix pose = matrix(4, 3, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0}), point = matrix(3, 1, {4, 2, 2});
    everywhere(
        [&] { return vxuZelGeomProjectPoint(context, pose, camera, point, normalized, pixel, inFront); },
        [&](vx_graph graph) { return vxZelGeomProjectPointNode(graph, pose, camera, point, normalized, pixel, inFront); },
        [&] {
            EXPECT_EQ(valuesOf(pixel), (std::vector<f32>{14, 22}));
            EXPECT_EQ(itemsOf<u32>(inFront), std::vector<u32>{1}); // also for a single point
        });
}
