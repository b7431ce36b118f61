// Entry points for tracking, models of the background, lines, circles, moments and edges.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(TrackingEntries, FollowWindows)
{
    const auto shift = [](u32 stride, zelTrackWindow* window) {
        return reached<ZEL_API_MeanShiftu8>([=] { zelMeanShiftu8(at(), 176, 144, stride, window, {9, 1}); });
    };
    EXPECT_EQ(shift(0, at()), allButDsps);
    EXPECT_EQ(shift(180, at()), cpuOnly);
    EXPECT_EQ(shift(168, at()), cpuOnly);
    EXPECT_EQ(shift(0, nullptr), cpuOnly);
    const auto track = [](u32 stride) {
        return reached<ZEL_API_ConAdaTracks32>([=] { zelConAdaTracks32(at(), 176, 144, stride, at(), {9, 1}, at()); });
    };
    EXPECT_EQ(track(0), allButDsps);
    EXPECT_EQ(track(696), cpuOnly); // less than a row
}

TEST(TrackingEntries, LearnTheBackground)
{
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_CreateBGCodeBookModel>([] { zelCreateBGCodeBookModel(100, 9, at()); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_BGCodeBookUpdateu8>([] { zelBGCodeBookUpdateu8(at(), at(), 64, 9, 0, at(), 0, at(), at()); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_BGCodeBookUpdateu8>([] { zelBGCodeBookUpdateu8(at(), at(), 64, 9, 184, at(), 0, at(), at()); }),
              cpuOnly);
    HW_constraint_checks_enable = 1;
    const auto foreground = [](u32 width, u32 outputWidth) {
        return reached<ZEL_API_FindForegroundIntegrateImageYCbCr420u32>([=] {
            zelFindForegroundIntegrateImageYCbCr420u32(at(), at(), at(), at(), at(), at(), width, 159, 0, 0, 0, at(),
                                                       outputWidth, 99, 0, 1);
        });
    };
    EXPECT_EQ(foreground(159, 8), allButGpu);
    EXPECT_EQ(foreground(144, 256), allButDsps); // 256 x 99 pixels are as many as 176 x 144
    EXPECT_EQ(foreground(144, 264), allSlots);
    EXPECT_EQ(reached<ZEL_API_UpdateMotionHistoryu8s32>([] { zelUpdateMotionHistoryu8s32(at(), 88, 72, 0, at(), 0, 9, 9); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_UpdateMotionHistoryu8s32>([] { zelUpdateMotionHistoryu8s32(at(8), 88, 73, 0, at(), 353, 9, 9); }),
              allButGpu);
}

TEST(TrackingEntries, FindShapes)
{
    EXPECT_EQ(reached<ZEL_API_HoughCircleu8>([] { zelHoughCircleu8(at(), 176, 144, 0, at(), at(), 9, 9, 9, 9, 9, 9, at()); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_HoughLineu8>([] { zelHoughLineu8(at(), 176, 144, 0, 9, 9, at(), at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageMomentsf32>([] { zelImageMomentsf32(at(), 176, 144, 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageMomentsu8>([] { zelImageMomentsu8(at(4), 176, 143, 0, at(), 0); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_ImageDetectEdgePixelsu8>(
                  [] { zelImageDetectEdgePixelsu8(at(), at(), 16, 2, 2, 640, 480, 8, 9, 9, at(), at()); }),
              allButDsps);
}

TEST(TrackingEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_FindForegroundIntegrateImageYCbCr420u32>([] {
                  zelFindForegroundIntegrateImageYCbCr420u32(at(), at(1), at(2), at(3), at(4), at(5), 641, 480, 0, 0, 0, at(6),
                                                             80, 60, 0, 0.5f);
              }),
              std::tuple(at(), at(1), at(2), at(3), at(4), at(5), 641, 480, 2596, 1312, 1312, at(6), 80, 60, 80, 0.5f));
    EXPECT_EQ(passed<ZEL_API_UpdateMotionHistoryu8s32>([] { zelUpdateMotionHistoryu8s32(at(), 88, 72, 0, at(1), 0, 8, 9); }),
              std::tuple(at(), 88, 72, 88, at(1), 352, 8, 9));
}
