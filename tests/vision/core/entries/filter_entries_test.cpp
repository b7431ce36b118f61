// Entry points for filters and gradients.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(FilterEntries, ChooseSlotsBySizeAndAddress)
{
    // Both revisions of a filter.
    EXPECT_EQ(reached<216>([] { zelFilterMedian3x3u8(at(), 176, 144, at()); }), "0113111");
    EXPECT_EQ(reached<216>([] { zelFilterMedian3x3u8(at(), 184, 144, at(8)); }), "0121456");
    EXPECT_EQ(reached<216>([] { zelFilterMedian3x3u8_v2(at(), 176, 144, 184, at(), 0); }), "0123456");
    EXPECT_EQ(reached<216>([] { zelFilterMedian3x3u8_v2(at(), 184, 144, 0, at(), 176); }), "0121456");
    EXPECT_EQ(reached<472>([] { zelFilterDilate3x3u8_v3(at(), 16000, 2, 0, at(), 0, ZELVI_BORDER_CONSTANT, 0); }), "0113111");
    EXPECT_EQ(reached<44>([] { zelBoxFilter3x3u8(at(), 24, 3, 24, at(), 24); }), "0123456");
    EXPECT_EQ(reached<20>([] { zelAdaptiveThresholdMean5x5u8(at(), 13, 5, 16, 1, ZELVI_THRESH_BINARY, 0, at(), 16); }),
              "0111111");
    EXPECT_EQ(reached<196>([] { zelEdgeWeightings16(at(), 9, 9, 12, 0, 0, 0, 0, 0); }), "0111111");
    EXPECT_EQ(reached<200>([] { zelFilterCanny3x3u8(at(), 184, 144, at(), 0, 255); }), "0123456");

    // Exactly the smallest size is enough for one function, but not for its neighbour.
    EXPECT_EQ(reached<273>([] { zelImageGradientPlanars16_v2(at(), 176, 144, 0, at(), at(), 0); }), "0123456");
    EXPECT_EQ(reached<272>([] { zelImageGradientPlanarf32_v2(at(), 176, 144, 0, at(), at(), 0); }), "0113111");

    const auto separable = [](u32 size) {
        return reached<208>([=] { zelFilterCorrSepNxNs16(at(), size, at(), 120, 120, 0, at(), at(), 0); });
    };
    EXPECT_EQ(separable(7), "0123456");
    for (u32 size : {5, 8, 121}) EXPECT_EQ(separable(size), "0113111");

    // One of the two images has to be large.
    EXPECT_EQ(reached<146>([] { zelConvValids16(at(), 100, 120, 0, at(), 100, 130, 0, at(), 0); }), "0123456");
    EXPECT_EQ(reached<146>([] { zelConvValids16(at(), 88, 144, 0, at(), 88, 144, 0, at(), 0); }), "0113111");
}

TEST(FilterEntries, SomeDspConditionsAlwaysHold)
{
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<216>([] { zelFilterMedian3x3u8(at(1), 9, 9, at(1)); }), "0121456");
    EXPECT_EQ(reached<215>([] { zelFilterGaussian5x5u8(at(8), 184, 144, at(), 0); }), "0113111");
    EXPECT_EQ(reached<273>([] { zelImageGradientPlanars16_v2(at(2), 184, 144, 0, at(), at(), 0); }), "0111111");
    HW_constraint_checks_enable = 1;
}

TEST(FilterEntries, FillInStrides)
{
    EXPECT_EQ(passed<213>([] { zelFilterGaussian5x5s16(at(), 100, 9, at(8), 1); }),
              std::tuple(at(), 100, 9, 200, at(8), 200, 1));
    EXPECT_EQ(passed<271>([] { zelImageGradientInterleaveds16(at(), 100, 9, 0, at(8)); }),
              std::tuple(at(), 100, 9, 100, at(8), 392));
    EXPECT_EQ(passed<271>([] { zelImageGradientInterleaveds16_v2(at(), 100, 9, 0, at(8), 0); }),
              std::tuple(at(), 100, 9, 100, at(8), 392));
    EXPECT_EQ(passed<278>([] { zelImageGradientSobelPlanarf32f32(at(), 64, 9, 80, at(4), at(8)); }),
              std::tuple(at(), 64, 9, 320, at(4), at(8), 256));
    EXPECT_EQ(passed<146>([] { zelConvValids16(at(), 100, 9, 0, at(2), 5, 9, 0, at(8), 0); }),
              std::tuple(at(), 100, 9, 200, at(2), 5, 9, 10, at(8), 384));
    EXPECT_EQ(passed<44>([] { zelBoxFilter3x3u8(at(), 100, 9, 0, at(8), 0); }), std::tuple(at(), 100, 9, 0, at(8), 0));
}

TEST(FilterEntries, RefuseWhatNoImplementationTakes)
{
    for (auto [low, high] : {std::pair(100, 50), std::pair(0, 256), std::pair(-1, 9)})
        EXPECT_EQ(reached<200>([=] { zelFilterCanny3x3u8(at(), 184, 144, at(), low, high); }), "-------");
    EXPECT_EQ(reached<212>([] { zelFilterGaussian3x3u8(at(), 6, 9, at(), 0); }), "-------");
    EXPECT_EQ(reached<207>([] { zelFilterCorrSep9x9s16(at(), at(), 7, 9, at(), at()); }), "-------");
}
