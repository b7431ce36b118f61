// Entry points for poses, cameras, depth images and polygons.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(GeometryEntries, KeepPointsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<248>([] { zelGetPerspectiveTransformf32(at(), at(), at()); }), "0113111");
    EXPECT_EQ(reached<247>([] { zelGeomUndistortPoint2xNf32(at(), at(), 8, 999, at(), 8); }), "0113111");
    EXPECT_EQ(reached<247>([] { zelGeomUndistortPoint2xNf32(at(8), at(), 8, 1000, at(), 8); }), "0121456");
    EXPECT_EQ(reached<245>([] { zelGeomProjectPoint3xNf32(at(), at(), at(), 12, 99, at(), at(), 8, at(1)); }), "0113111");
    EXPECT_EQ(reached<245>([] { zelGeomProjectPoint3xNf32(at(), at(), at(), 12, 100, at(), at(), 8, nullptr); }), "0121456");
    EXPECT_EQ(reached<42>([] { zelBoundingRectangle(at(), 999, at(), at(), at(), at()); }), "0113111");
    const auto jacobian = [](u32 width) {
        return reached<299>([=] { zelJacobianSE2f32(at(), at(), at(), at(), at(), width, 144, 184, at(), at(), at(), at()); });
    };
    EXPECT_EQ(jacobian(177), "0113111");
    EXPECT_EQ(jacobian(178), "0123456");
    EXPECT_EQ(jacobian(186), "0121456");
}

TEST(GeometryEntries, TestPolygonsForAllProcessors)
{
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<199>([] { zelFillConvexPolyu8(3, at(), 3, at(1), at(), 64, 9, 0); }), "0123456");
    EXPECT_EQ(reached<199>([] { zelFillConvexPolyu8(3, at(), 3, at(1), at(8), 64, 9, 0); }), "0111111");
    EXPECT_EQ(reached<324>([] { zelPointPolygonTest(1, at(), 1, 1, at(), at()); }), "0111111");
    EXPECT_EQ(reached<226>([] { zelFindConvexHull(at(), 3, at(), at(1), nullptr); }), "0111111");
    HW_constraint_checks_enable = 1;
}

TEST(GeometryEntries, FillInStrides)
{
    EXPECT_EQ(passed<199>([] { zelFillConvexPolyu8(3, at(), 3, at(1), at(2), 64, 9, 0); }),
              std::tuple(3, at(), 3, at(1), at(2), 64, 9, 192));
    EXPECT_EQ(passed<487>([] { zelDepthFusion8x8x8xNs16(at(), at(1), 2, 0, at(3), 640, 480, 0, at(4), 5); }),
              std::tuple(at(), at(1), 2, 2916, at(3), 640, 480, 2560, at(4), 5));
    EXPECT_EQ(passed<485>([] { zelConvertDepthImageToPointCloudf32(at(), 640, 480, 0, at(1), at(2), 0); }),
              std::tuple(at(), 640, 480, 2560, at(1), at(2), 7680));
    EXPECT_EQ(passed<480>([] { zelGeomHomographyRobustFitf32_v2(at(), at(1), 2.5f, 1); }), std::tuple(at(), at(1), 2.5f, 1));
}
