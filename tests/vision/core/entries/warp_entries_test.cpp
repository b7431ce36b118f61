// Entry points for transforms, coordinate maps and optical flow.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(WarpEntries, TransformPatches)
{
    EXPECT_EQ(passed<ZEL_API_TransformAffine8x8u8>([] { zelTransformAffine8x8u8(at(), 640, 480, at(1), at(2), at(3)); }),
              std::tuple(at(), 640, 480, 640, at(1), at(2), at(3), 8));
    const auto patch = [](u32 stride) {
        return reached<ZEL_API_TransformAffine8x8u8>(
            [=] { zelTransformAffine8x8u8_v2(at(), 640, 480, 0, at(8), at(), at(1), stride); });
    };
    EXPECT_EQ(patch(0), allSlots);
    EXPECT_EQ(patch(7), allButGpu);

    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_TransformAffineu8>([] { zelTransformAffineu8_v2(at(), 64, 9, 0, at(8), at(16), at(), 9, 9, 0); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_TransformAffineu8>([] { zelTransformAffineu8_v2(at(), 64, 9, 0, at(8), at(8), at(), 9, 9, 0); }),
              cpuOnly);
    EXPECT_EQ(reached<ZEL_API_CopyRotated17x17u8>([] { zelCopyRotated17x17u8(at(), at(), 1); }), allSlots);
    HW_constraint_checks_enable = 1;
    EXPECT_EQ(reached<ZEL_API_CopyRotated17x17u8>([] { zelCopyRotated17x17u8(at(), at(), 1); }), allButDsps);
}

TEST(WarpEntries, TransformImages)
{
    const auto threeChannels = [](u32 width, u32 stride) {
        return reached<ZEL_API_3ChannelWarpPerspectiveu8_v2>(
            [=] { zel3ChannelWarpPerspectiveu8_v2(at(), 184, 144, stride, at(), width, 144, 0, at()); });
    };
    EXPECT_EQ(threeChannels(184, 0), allSlots);
    EXPECT_EQ(threeChannels(184, 184), allButGpu);
    EXPECT_EQ(threeChannels(180, 0), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_3ChannelTransformAffineClippedBCu8>(
                  [] { zel3ChannelTransformAffineClippedBCu8(at(), 176, 145, 0, at(), at(), 64, 20, 0, at()); }),
              allButDsps);
}

TEST(WarpEntries, TryAgainWithoutTheDsp)
{
    Recorded<zel::core::Row<ZEL_API_TransformAffineClippedu8_v2>> row(ZEL_IMPL_RDSP);
    row.failing = ZEL_IMPL_RDSP;
    EXPECT_EQ(zelTransformAffineClippedu8_v2(at(), 640, 480, 0, at(1), at(2), 64, 9, 0, at(3), ZELVI_INTERP_BILINEAR), 0u);
    EXPECT_EQ(row.slots, (std::vector<u32>{ZEL_IMPL_RDSP, ZEL_IMPL_SIMDU}));
    EXPECT_EQ(row.arguments, std::tuple(at(), 640, 480, 640, at(1), at(2), 64, 9, 64, at(3), ZELVI_INTERP_BILINEAR));
}

TEST(WarpEntries, FollowMapsOfEitherSize)
{
    const auto nearest = [](u32 srcWidth, u32 dstWidth, u32 dstHeight) {
        return reached<ZEL_API_RemapRGBA8888NNu8>(
            [=] { zelRemapRGBA8888NNu8(at(), srcWidth, 72, 0, at(), dstWidth, dstHeight, 0, at(), at(), 0); });
    };
    EXPECT_EQ(nearest(88, 8, 792), allButDsps);
    EXPECT_EQ(nearest(88, 8, 793), allSlots);
    EXPECT_EQ(nearest(89, 8, 1), allSlots);
    EXPECT_EQ(nearest(89, 6, 1), allButGpu);
    EXPECT_EQ(nearest(89, 2, 1), cpuOnly);
    EXPECT_EQ(
        reached<ZEL_API_RemapRGBA8888BLu8>([] { zelRemapRGBA8888BLu8(at(), 64, 9, 0, at(), 64, 9, 0, at(), nullptr, 0); }),
        cpuOnly);
    EXPECT_EQ(
        passed<ZEL_API_Remapu8>([] { zelRemapu8(at(), 64, 9, 0, at(1), 32, 9, 0, at(2), at(3), 0, ZELVI_INTERP_NEAREST); }),
        std::tuple(at(), 64, 9, 64, at(1), 32, 9, 32, at(2), at(3), 128, ZELVI_INTERP_NEAREST));
}

TEST(WarpEntries, TrackInWindowsThatTheDspKnows)
{
    const auto track = [](s32 width, s32 height, u32 offset, s32 levels = 1) {
        return reached<ZEL_API_TrackLKOpticalFlowu8_v2>([=] {
            zelTrackLKOpticalFlowu8_v2(at(), at(), 640, 480, 640, at(), at(), at(), at(), at(offset), 9, width, height, 9,
                                       levels);
        });
    };
    EXPECT_EQ(track(9, 9, 0), allSlots);
    EXPECT_EQ(track(7, 7, 8), allButGpu);
    EXPECT_EQ(track(7, 9, 0), allButDsps);
    EXPECT_EQ(track(8, 8, 0), allButDsps);
    EXPECT_EQ(track(9, 9, 0, 2), allButDsps);
}

TEST(WarpEntries, KeepBlocksFromTheDsp)
{
    const auto match = [](u32* count) {
        return reached<ZEL_API_TrackBMOpticalFlow16x16u8>([=] {
            zelTrackBMOpticalFlow16x16u8(at(), at(), 640, 480, 640, 0, 0, 640, 480, 16, 8, 8, 1, 0, count, at(), at(), at(),
                                         at());
        });
    };
    EXPECT_EQ(match(at()), allButDsps);
    EXPECT_EQ(match(nullptr), cpuOnly);
}
