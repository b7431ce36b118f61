// Entry points of the internal rows.
#include "tests/support/recorded.h"
#include "vision/core/internal.h"
#include <gtest/gtest.h>

using zel::core::InternalRow;

TEST(InternalEntries, ChooseSlotsByTheirArguments)
{
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ColorRGB888ToRGB565Rotate180u8>>(
                  [] { zelColorRGB888ToRGB565Rotate180u8(at(), 24, 9, 72, at(), 48); }),
              allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ColorRGB888ToRGB565Rotate180u8>>(
                  [] { zelColorRGB888ToRGB565Rotate180u8(at(), 24, 9, 72, at(), 52); }),
              cpuOnly);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ColorYUV420toRGB565u8Rotate180>>(
                  [] { zelColorYUV420toRGB565u8Rotate180(at(), 12, 9, at()); }),
              allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ColorYUV420toRGB565u8Rotate180>>(
                  [] { zelColorYUV420toRGB565u8Rotate180(at(8), 12, 9, at()); }),
              cpuOnly);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_Copy>>([] { zelCopy(at(1), at(1), 1); }), allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ImageGradientScharrInterleaveds16>>(
                  [] { zelImageGradientScharrInterleaveds16(at(), 26, 9, 32, at(), 0); }),
              allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ImageGradientScharrInterleaveds16>>(
                  [] { zelImageGradientScharrInterleaveds16(at(), 26, 9, 32, at(), 80); }),
              cpuOnly);
    EXPECT_EQ(
        reached<InternalRow<ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32>>([] { zelScaleDownBy2Gaussian5x5f32(at(), 8, 4, at(4)); }),
        allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32>>(
                  [] { zelScaleDownBy2Gaussian5x5f32(nullptr, 8, 4, at()); }),
              cpuOnly);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32_v2>>(
                  [] { zelScaleDownBy2Gaussian5x5f32_v2(at(), 4, 5, 0, at(), 0); }),
              cpuOnly);
    EXPECT_EQ(
        reached<InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiff16x16u8>>([] { zelSumOfAbsoluteDiff16x16u8(at(1), 16, at(1), 0); }),
        allButDsps);
    EXPECT_EQ(
        reached<InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiff16x16u8>>([] { zelSumOfAbsoluteDiff16x16u8(at(1), 15, at(1), 0); }),
        cpuOnly);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiff8x8u8>>([] { zelSumOfAbsoluteDiff8x8u8(at(), 8, at(), 0); }),
              allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiffs16x16u8>>(
                  [] { zelSumOfAbsoluteDiffs16x16u8(at(1), 0, at(), 33, 20, 0, at(), 0); }),
              allSlots);
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiffs16x16u8>>(
                  [] { zelSumOfAbsoluteDiffs16x16u8(at(1), 0, at(), 33, 20, 32, at(), 0); }),
              cpuOnly);

    // All DSPs stand for the remote implementation.
    EXPECT_EQ(reached<InternalRow<ZEL_INTERNAL_FilterConvSepMxNs16>>([] {
                  zelFilterConvSepMxNs16(at(1), 9, 9, 0, at(), 3, ZELVI_KERNEL_GENERAL, at(), 3, ZELVI_KERNEL_GENERAL, at(), 0,
                                         ZELVI_BORDER_CONSTANT, 0, ZELVI_FILTER_REGION_ALL);
              }),
              "0121222");
}

TEST(InternalEntries, SplitRegionsOnTheDspWithAlignedArraysOnly)
{
    const auto split = [](Address last) {
        return reached<InternalRow<ZEL_INTERNAL_MserSplitExtu8>>([=] {
            zelMserSplitExtu8(at(1), at(), 16, 9, 0, 1, at(), at(), 1, at(), at(), at(), at(), at(), at(), at(), at(), at(),
                              at(), at(), last);
        });
    };
    EXPECT_EQ(split(at()), allSlots);
    EXPECT_EQ(split(at(4)), allButDsps);
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(split(at(4)), allSlots);
    HW_constraint_checks_enable = 1;
}

TEST(InternalEntries, FillInWhatIsZero)
{
    EXPECT_EQ(passed<InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiffs16x16u8>>(
                  [] { zelSumOfAbsoluteDiffs16x16u8(at(1), 0, at(2), 100, 20, 0, at(3), 0); }),
              std::tuple(at(1), 16, at(2), 100, 20, 100, at(3), 200));
    EXPECT_EQ(passed<InternalRow<ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32_v2>>(
                  [] { zelScaleDownBy2Gaussian5x5f32_v2(at(), 100, 20, 0, at(4), 0); }),
              std::tuple(at(), 100, 20, 400, at(4), 200));

    Recorded<InternalRow<ZEL_INTERNAL_ExtractHOGu16>> row(ZEL_IMPL_CDSP);
    row.failing = ZEL_IMPL_CDSP;
    EXPECT_EQ(zelExtractHOGu16(at(), 100, 20, 0, at(2), 0, 8, 0, 0, 9, ZELVI_HOG_NORM_L2, at(4), 36, at(6)), ZELVI_SUCCESS);
    EXPECT_EQ(row.slots, (std::vector<u32>{ZEL_IMPL_CDSP, ZEL_IMPL_SIMDU}));
    EXPECT_EQ(row.arguments, std::tuple(at(), 100, 20, 200, at(2), 200, 8, 8, 8, 9, ZELVI_HOG_NORM_L2, at(4), 36, at(6)));
}
