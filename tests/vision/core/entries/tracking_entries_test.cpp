// Entry points for tracking, models of the background, lines, circles, moments and edges.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(TrackingEntries, FollowWindows)
{
    const auto shift = [](u32 width, u32 height, u32 stride, zelTrackWindow* window) {
        return reached<311>([=] { zelMeanShiftu8(at(), width, height, stride, window, {9, 1}); });
    };
    EXPECT_EQ(shift(176, 144, 0, at()), "0123456");
    EXPECT_EQ(shift(176, 143, 0, at()), "0113111");
    EXPECT_EQ(shift(176, 144, 180, at()), "0121456");
    EXPECT_EQ(shift(176, 144, 168, at()), "0121456");
    EXPECT_EQ(shift(645, 480, 0, at()), "0111111");
    EXPECT_EQ(shift(176, 144, 0, nullptr), "0121456");
    const auto track = [](u32 stride) {
        return reached<143>([=] { zelConAdaTracks32(at(), 176, 144, stride, at(), {9, 1}, at()); });
    };
    EXPECT_EQ(track(0), "0123456");
    EXPECT_EQ(track(696), "0121456"); // less than a row
}

TEST(TrackingEntries, LearnTheBackground)
{
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<161>([] { zelCreateBGCodeBookModel(100, 9, at()); }), "0111111");
    EXPECT_EQ(reached<28>([] { zelBGCodeBookUpdateu8(at(), at(), 64, 9, 0, at(), 0, at(), at()); }), "0123456");
    EXPECT_EQ(reached<28>([] { zelBGCodeBookUpdateu8(at(), at(), 64, 9, 184, at(), 0, at(), at()); }), "0111111");
    HW_constraint_checks_enable = 1;
    const auto foreground = [](u32 width, u32 outputWidth) {
        return reached<227>([=] {
            zelFindForegroundIntegrateImageYCbCr420u32(at(), at(), at(), at(), at(), at(), width, 159, 0, 0, 0, at(),
                                                       outputWidth, 99, 0, 1);
        });
    };
    EXPECT_EQ(foreground(159, 8), "0121456");
    EXPECT_EQ(foreground(144, 256), "0113111"); // 256 x 99 pixels are as many as 176 x 144
    EXPECT_EQ(foreground(144, 264), "0123456");
    EXPECT_EQ(reached<386>([] { zelUpdateMotionHistoryu8s32(at(), 88, 72, 0, at(), 0, 9, 9); }), "0113111");
    EXPECT_EQ(reached<386>([] { zelUpdateMotionHistoryu8s32(at(8), 88, 73, 0, at(), 353, 9, 9); }), "0121456");
}

TEST(TrackingEntries, FindShapes)
{
    EXPECT_EQ(reached<257>([] { zelHoughCircleu8(at(), 176, 144, 0, at(), at(), 9, 9, 9, 9, 9, 9, at()); }), "0123456");
    EXPECT_EQ(reached<258>([] { zelHoughLineu8(at(), 176, 144, 0, 9, 9, at(), at()); }), "0113111");
    EXPECT_EQ(reached<285>([] { zelImageMomentsf32(at(), 176, 144, 0, at(), 0); }), "0123456");
    EXPECT_EQ(reached<287>([] { zelImageMomentsu8(at(4), 176, 143, 0, at(), 0); }), "0111111");
    EXPECT_EQ(reached<264>([] { zelImageDetectEdgePixelsu8(at(), at(), 12, 2, 2, 640, 480, 8, 9, 9, at(), at()); }), "0111111");
}

TEST(TrackingEntries, FillInStrides)
{
    EXPECT_EQ(passed<227>([] {
                  zelFindForegroundIntegrateImageYCbCr420u32(at(), at(1), at(2), at(3), at(4), at(5), 641, 480, 0, 0, 0, at(6),
                                                             80, 60, 0, 0.5f);
              }),
              std::tuple(at(), at(1), at(2), at(3), at(4), at(5), 641, 480, 2596, 1312, 1312, at(6), 80, 60, 80, 0.5f));
    EXPECT_EQ(passed<386>([] { zelUpdateMotionHistoryu8s32(at(), 88, 72, 0, at(1), 0, 8, 9); }),
              std::tuple(at(), 88, 72, 88, at(1), 352, 8, 9));
}
