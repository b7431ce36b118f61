// Entry points for extremal regions, contours, flood fill and growing regions.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(RegionEntries, WantAlignedArraysForExtremalRegions)
{
    const auto find = [](u32 stride, u32 boxes, u32 counters) {
        return reached<ZEL_API_MserExtNN8u8>([=] {
            zelMserExtNN8u8(at(1), at(), 63, 9, stride, 5, at(), at(boxes), at(), 5, at(), at(), at(), at(), at(counters));
        });
    };
    EXPECT_EQ(find(64, 8, 0), allSlots);
    EXPECT_EQ(find(0, 8, 0), allButDsps);
    EXPECT_EQ(find(64, 4, 0), allButDsps);
    EXPECT_EQ(find(64, 0, 4), allButDsps);
}

TEST(RegionEntries, FindAndDrawContours)
{
    EXPECT_EQ(reached<ZEL_API_FindContoursExternalu8>(
                  [] { zelFindContoursExternalu8(at(), 176, 144, 0, 5, at(), at(), at(), at(), 5, at(), at()); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_FindContoursListu8>(
                  [] { zelFindContoursListu8(at(), 176, 144, 0, 5, at(), at(), at(), at(), 5, at()); }),
              allButDsps);
    const auto draw = [](u32 stride) {
        return reached<ZEL_API_DrawContourInterleavedu8>([=] {
            zelDrawContourInterleavedu8(at(), 64, 9, stride, 5, at(), at(), at(), 5, at(), at(), 1, 1, 1, 2, 3, 4, 5, 6);
        });
    };
    EXPECT_EQ(draw(72), allButDsps);
    EXPECT_EQ(draw(56), cpuOnly);
    EXPECT_EQ(passed<ZEL_API_DrawContourInterleavedu8>([] {
                  zelDrawContourInterleavedu8(at(), 64, 9, 0, 5, at(1), at(2), at(3), 6, at(4), at(5), 7, 8, 1, 2, 3, 4, 5, 6);
              }),
              std::tuple(at(), 64, 9, 192, 5, at(1), at(2), at(3), 6, at(4), at(5), 7, 8, 1, 2, 3, 4, 5, 6));
}

TEST(RegionEntries, FillAndGrow)
{
    const auto fill = [](u32 stride) {
        return reached<ZEL_API_FloodfillSimpleu8>(
            [=] { zelFloodfillSimpleu8(at(), 648, 480, 0, at(), stride, 1, 1, 9, at(), 4, at()); });
    };
    EXPECT_EQ(fill(0), allButGpu);
    EXPECT_EQ(fill(656), allSlots);
    const auto grow = [](u32 channels) {
        return reached<ZEL_API_ImageSegmentationRegionGrow>(
            [=] { zelImageSegmentationRegionGrow(at(), 640, 480, 0, channels, 9, 9, at(), 0, at()); });
    };
    EXPECT_EQ(grow(1), allButDsps); // a row holds no whole number of 8 pixels of 3 bytes
    EXPECT_EQ(grow(3), allSlots);
}
