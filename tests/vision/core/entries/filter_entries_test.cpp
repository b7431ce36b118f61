// Entry points for filters and gradients.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(FilterEntries, ChooseSlotsBySizeAndAddress)
{
    // Both revisions of a filter.
    EXPECT_EQ(reached<ZEL_API_FilterMedian3x3u8>([] { zelFilterMedian3x3u8(at(), 176, 144, at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_FilterMedian3x3u8>([] { zelFilterMedian3x3u8(at(), 184, 144, at(8)); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_FilterMedian3x3u8>([] { zelFilterMedian3x3u8_v2(at(), 176, 144, 184, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_FilterMedian3x3u8>([] { zelFilterMedian3x3u8_v2(at(), 184, 144, 0, at(), 176); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_FilterDilate3x3u8_v3>(
                  [] { zelFilterDilate3x3u8_v3(at(), 16000, 2, 0, at(), 0, ZELVI_BORDER_CONSTANT, 0); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_BoxFilter3x3u8>([] { zelBoxFilter3x3u8(at(), 24, 3, 24, at(), 24); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_AdaptiveThresholdMean5x5u8>(
                  [] { zelAdaptiveThresholdMean5x5u8(at(), 16, 5, 16, 1, ZELVI_THRESH_BINARY, 0, at(), 16); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_EdgeWeightings16>([] { zelEdgeWeightings16(at(), 9, 9, 12, 0, 0, 0, 0, 0); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_FilterCanny3x3u8>([] { zelFilterCanny3x3u8(at(), 184, 144, at(), 0, 255); }), allSlots);

    // Exactly the smallest size is enough for one function, but not for its neighbour.
    EXPECT_EQ(reached<ZEL_API_ImageGradientPlanars16>([] { zelImageGradientPlanars16_v2(at(), 176, 144, 0, at(), at(), 0); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_ImageGradientPlanarf32>([] { zelImageGradientPlanarf32_v2(at(), 176, 144, 0, at(), at(), 0); }),
              allButDsps);

    const auto separable = [](u32 size) {
        return reached<ZEL_API_FilterCorrSepNxNs16>(
            [=] { zelFilterCorrSepNxNs16(at(), size, at(), 120, 120, 0, at(), at(), 0); });
    };
    EXPECT_EQ(separable(7), allSlots);
    for (u32 size : {5, 8, 121}) EXPECT_EQ(separable(size), allButDsps);

    // One of the two images has to be large.
    EXPECT_EQ(reached<ZEL_API_ConvValids16>([] { zelConvValids16(at(), 100, 120, 0, at(), 100, 130, 0, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_ConvValids16>([] { zelConvValids16(at(), 88, 144, 0, at(), 88, 144, 0, at(), 0); }), allButDsps);
}

TEST(FilterEntries, SomeDspConditionsAlwaysHold)
{
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_FilterMedian3x3u8>([] { zelFilterMedian3x3u8(at(1), 9, 9, at(1)); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_FilterGaussian5x5u8>([] { zelFilterGaussian5x5u8(at(8), 184, 144, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageGradientPlanars16>([] { zelImageGradientPlanars16_v2(at(2), 184, 144, 0, at(), at(), 0); }),
              cpuOnly);
    HW_constraint_checks_enable = 1;
}

TEST(FilterEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_FilterGaussian5x5s16>([] { zelFilterGaussian5x5s16(at(), 100, 9, at(8), 1); }),
              std::tuple(at(), 100, 9, 200, at(8), 200, 1));
    EXPECT_EQ(passed<ZEL_API_ImageGradientInterleaveds16>([] { zelImageGradientInterleaveds16(at(), 100, 9, 0, at(8)); }),
              std::tuple(at(), 100, 9, 100, at(8), 392));
    EXPECT_EQ(passed<ZEL_API_ImageGradientInterleaveds16>([] { zelImageGradientInterleaveds16_v2(at(), 100, 9, 0, at(8), 0); }),
              std::tuple(at(), 100, 9, 100, at(8), 392));
    EXPECT_EQ(passed<ZEL_API_ImageGradientSobelPlanarf32f32>(
                  [] { zelImageGradientSobelPlanarf32f32(at(), 64, 9, 80, at(4), at(8)); }),
              std::tuple(at(), 64, 9, 320, at(4), at(8), 256));
    EXPECT_EQ(passed<ZEL_API_ConvValids16>([] { zelConvValids16(at(), 100, 9, 0, at(2), 5, 9, 0, at(8), 0); }),
              std::tuple(at(), 100, 9, 200, at(2), 5, 9, 10, at(8), 384));
    EXPECT_EQ(passed<ZEL_API_BoxFilter3x3u8>([] { zelBoxFilter3x3u8(at(), 100, 9, 0, at(8), 0); }),
              std::tuple(at(), 100, 9, 0, at(8), 0));
}

TEST(FilterEntries, RefuseWhatNoImplementationTakes)
{
    for (auto [low, high] : {std::pair(100, 50), std::pair(0, 256), std::pair(-1, 9)})
        EXPECT_EQ(reached<ZEL_API_FilterCanny3x3u8>([=] { zelFilterCanny3x3u8(at(), 184, 144, at(), low, high); }), noSlot);
    EXPECT_EQ(reached<ZEL_API_FilterGaussian3x3u8>([] { zelFilterGaussian3x3u8(at(), 6, 9, at(), 0); }), noSlot);
    EXPECT_EQ(reached<ZEL_API_FilterCorrSep9x9s16>([] { zelFilterCorrSep9x9s16(at(), at(), 7, 9, at(), at()); }), noSlot);
}
