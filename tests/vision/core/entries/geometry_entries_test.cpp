// Entry points for poses, cameras, depth images and polygons.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(GeometryEntries, KeepPointsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_GetPerspectiveTransformf32>([] { zelGetPerspectiveTransformf32(at(), at(), at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomDistortPoint2xNf32>([] { zelGeomDistortPoint2xNf32(at(), at(), 8, 999, at(), 8); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomDistortPoint2xNf32>([] { zelGeomDistortPoint2xNf32(at(8), at(), 8, 1000, at(), 8); }),
              allButGpu);
    EXPECT_EQ(reached<ZEL_API_GeomUndistortPoint2xNf32>([] { zelGeomUndistortPoint2xNf32(at(), at(), 8, 1000, at(), 8); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomProjectPoint3xNf32>(
                  [] { zelGeomProjectPoint3xNf32(at(), at(), at(), 12, 99, at(), at(), 8, at(1)); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomProjectPoint3xNf32>(
                  [] { zelGeomProjectPoint3xNf32(at(), at(), at(), 12, 100, at(), at(), 8, nullptr); }),
              allButGpu);
    EXPECT_EQ(reached<ZEL_API_BoundingRectangle>([] { zelBoundingRectangle(at(), 999, at(), at(), at(), at()); }), allButDsps);
    const auto jacobian = [](u32 width) {
        return reached<ZEL_API_JacobianSE2f32>(
            [=] { zelJacobianSE2f32(at(), at(), at(), at(), at(), width, 144, 184, at(), at(), at(), at()); });
    };
    EXPECT_EQ(jacobian(177), allButDsps);
    EXPECT_EQ(jacobian(178), allSlots);
    EXPECT_EQ(jacobian(186), allButGpu);
}

/// Where the DSP would give other results.
TEST(GeometryEntries, KeepTransformsAndCloudsFromTheDsp)
{
    EXPECT_EQ(reached<ZEL_API_GeomAffineFitf32>([] { zelGeomAffineFitf32(at(), at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomHomographyFitf32>([] { zelGeomHomographyFitf32(at(), at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomHomographyFitf32_v2>([] { zelGeomHomographyFitf32_v2(at(), at(), 1); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomHomographyRobustFitf32>([] { zelGeomHomographyRobustFitf32(at(), at(), 1); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_GeomHomographyRobustFitf32_v2>([] { zelGeomHomographyRobustFitf32_v2(at(), at(), 1, 1); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_ICPJacobianErrorSE3f32>(
                  [] { zelICPJacobianErrorSE3f32(at(), 640, 480, 1280, at(), 9, at(), at(), 1, at(), at(), at()); }),
              allButDsps);
    const auto fuse = [](f32 depth) {
        return reached<ZEL_API_DepthFusion8x8x8xNs16>([=] {
            const zelDepthFusionBlockConfig block{1, 1, {0, 0, depth}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, 0};
            zelDepthFusion8x8x8xNs16(&block, at(), 1, 2916, at(), 640, 480, 2560, at(), 5);
        });
    };
    EXPECT_EQ(fuse(9), allSlots);
    EXPECT_EQ(fuse(7), allButDsps); // partly behind the camera
}

TEST(GeometryEntries, TestPolygonsForAllProcessors)
{
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_FillConvexPolyu8>([] { zelFillConvexPolyu8(3, at(), 3, at(1), at(), 64, 9, 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_FillConvexPolyu8>([] { zelFillConvexPolyu8(3, at(), 3, at(1), at(8), 64, 9, 0); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_PointPolygonTest>([] { zelPointPolygonTest(1, at(), 1, 1, at(), at()); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_FindConvexHull>([] { zelFindConvexHull(at(), 3, at(), at(1), nullptr); }), cpuOnly);
    HW_constraint_checks_enable = 1;
}

TEST(GeometryEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_FillConvexPolyu8>([] { zelFillConvexPolyu8(3, at(), 3, at(1), at(2), 64, 9, 0); }),
              std::tuple(3, at(), 3, at(1), at(2), 64, 9, 192));
    EXPECT_EQ(passed<ZEL_API_DepthFusion8x8x8xNs16>(
                  [] { zelDepthFusion8x8x8xNs16(at(), at(1), 2, 0, at(3), 640, 480, 0, at(4), 5); }),
              std::tuple(at(), at(1), 2, 2916, at(3), 640, 480, 2560, at(4), 5));
    EXPECT_EQ(passed<ZEL_API_ConvertDepthImageToPointCloudf32>(
                  [] { zelConvertDepthImageToPointCloudf32(at(), 640, 480, 0, at(1), at(2), 0); }),
              std::tuple(at(), 640, 480, 2560, at(1), at(2), 7680));
    EXPECT_EQ(passed<ZEL_API_GeomHomographyRobustFitf32_v2>([] { zelGeomHomographyRobustFitf32_v2(at(), at(1), 2.5f, 1); }),
              std::tuple(at(), at(1), 2.5f, 1));
}
