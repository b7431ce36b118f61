// Entry points that treat whole images: differences, bit operations, other elementwise work, statistics, integrals,
// transpositions.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(ImageEntries, KeepDifferencesFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_ImageDiffu8>([] { zelImageDiffu8(at(), at(), 176, 144, at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageDiffu8>([] { zelImageDiffu8(at(), at(), 184, 144, at(8)); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_ImageDiffu8>([] { zelImageDiffu8_v2(at(), at(), 176, 144, 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageDiffu8>([] { zelImageDiffu8_v2(at(), at(), 176, 144, 184, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_ImageDiffu8>([] { zelImageDiffu8_v2(at(), at(), 176, 144, 184, at(), 168); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_ImageDiffs16>([] { zelImageDiffs16(at(), at(), 176, 145, 176, at(), 176); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_ImageDifff32>([] { zelImageDifff32(at(), at(), 3168, 1, 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageDifff32>([] { zelImageDifff32(at(), at(), 3170, 1, 0, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_ImageDiffu8f32>([] { zelImageDiffu8f32(at(1), at(1), 25345, 1, 0, at(1), 0); }), allButGpu);
    EXPECT_EQ(
        reached<ZEL_API_SumOfAbsoluteDiffs8x8u8>([] { zelSumOfAbsoluteDiffs8x8u8_v2(at(1), 0, at(), 184, 144, 0, at(), 0); }),
        allSlots);
    EXPECT_EQ(
        reached<ZEL_API_SumOfAbsoluteDiffs8x8u8>([] { zelSumOfAbsoluteDiffs8x8u8_v2(nullptr, 0, at(), 184, 144, 0, at(), 0); }),
        allButGpu);
}

TEST(ImageEntries, KeepOtherElementwiseWorkFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_BitwiseOru8>([] { zelBitwiseOru8(at(), at(), 25345, 1, 0, at(), 0, at(1), 1); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_BitwiseOrs32>([] { zelBitwiseOrs32(at(), at(), 25344, 1, 0, at(), 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_SetElementsc4f32>([] { zelSetElementsc4f32(at(1), 6336, 1, 0, 1, 2, 3, 4, at(), 0); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_SetElementsc4f32>([] { zelSetElementsc4f32(at(1), 6337, 1, 0, 1, 2, 3, 4, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_Deinterleaveu8>([] { zelDeinterleaveu8(at(), 1, 1, 0, at(), 8, at(16), 16); }), allSlots);
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_Deinterleaveu8>([] { zelDeinterleaveu8(at(), 999, 999, 0, at(), 0, at(8), 0); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_SetElementsc4f32>([] { zelSetElementsc4f32(at(1), 1, 1, 0, 1, 2, 3, 4, at(), 0); }), allSlots);
    HW_constraint_checks_enable = 1;
}

TEST(ImageEntries, KeepStatisticsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_Averages32>([] { zelAverages32(at(), 64, 100, 248, at()); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_Averageu8>([] { zelAverageu8(at(8), 8, 4000, 0, at()); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_ImageIntensityHistogram>([] { zelImageIntensityHistogram(at(8), 640, 0, 0, 24, 40, at()); }),
              allButGpu);
    EXPECT_EQ(reached<ZEL_API_ImageIntensityHistogram>([] { zelImageIntensityHistogram(at(), 640, 0, 0, 23, 40, at()); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_ImageIntensityStats>([] { zelImageIntensityStats(at(), 640, 0, 0, 1, 1, at(), at()); }), noSlot);
    EXPECT_EQ(
        reached<ZEL_API_ImageIntensityStats>([] { zelImageIntensityStats(at(), 640, 0, 0, 1 << 16, 1 << 16, at(), at()); }),
        allSlots);
    EXPECT_EQ(reached<ZEL_API_ImageIntensityStats_v2>([] { zelImageIntensityStats_v2(at(), 640, 0, 0, 1, 1, at(), at(), {}); }),
              allButDsps);
}

TEST(ImageEntries, KeepIntegralsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_IntegrateImageu8>([] { zelIntegrateImageu8(at(), 16843008, 1, at()); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_IntegrateImageu8>([] { zelIntegrateImageu8(at(), 16843016, 1, at()); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_IntegrateImageu8>([] { zelIntegrateImageu8_v2(at(), 176, 144, 184, at(), 712); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_IntegrateImageu8>([] { zelIntegrateImageu8_v2(at(), 176, 144, 184, at(), 704); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_IntegrateImageLine64u8>([] { zelIntegrateImageLine64u8(at(), at(), at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_IntegratePatch18x18u8>([] { zelIntegratePatch18x18u8(at(), 176, 144, 0, 0, at(), at()); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_IntegratePatch18x18u8>([] { zelIntegratePatch18x18u8_v2(at(), 176, 144, 0, 0, 0, at(), at()); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_IntegrateImageYCbCr420PseudoPlanaru8>(
                  [] { zelIntegrateImageYCbCr420PseudoPlanaru8(at(), at(), 8, 2, 0, 0, at(), at(), at(), 0, 0, 0); }),
              cpuOnly);
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_IntegratePatch18x18u8>([] { zelIntegratePatch18x18u8(at(), 176, 143, 0, 0, at(), at()); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_IntegratePatch18x18u8>([] { zelIntegratePatch18x18u8_v2(at(), 176, 143, 0, 0, 0, at(), at()); }),
              allButDsps);
    HW_constraint_checks_enable = 1;
}

TEST(ImageEntries, KeepTranspositionsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_Transposeu16>([] { zelTransposeu16(at(8), 104, 136, 0, at(), 0); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_Transposeu8>([] { zelTransposeu8(at(), 104, 136, 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_Flipu8>([] { zelFlipu8(at(), 12672, 1, 0, at(), 0, ZELVI_FLIP_BOTH); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_Flipu8>([] { zelFlipu8(at(), 12673, 1, 8, at(), 8, ZELVI_FLIP_BOTH); }), allSlots);
}

TEST(ImageEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_ImageDiffu8>([] { zelImageDiffu8(at(), at(1), 100, 9, at(2)); }),
              std::tuple(at(), at(1), 100, 9, 100, at(2), 100));
    EXPECT_EQ(passed<ZEL_API_ImageDiffu8f32>([] { zelImageDiffu8f32(at(), at(1), 100, 9, 0, at(2), 0); }),
              std::tuple(at(), at(1), 100, 9, 100, at(2), 400));
    EXPECT_EQ(passed<ZEL_API_SumOfAbsoluteDiffs8x8u8>([] { zelSumOfAbsoluteDiffs8x8u8(at(), at(1), 100, 9, 0, at(2)); }),
              std::tuple(at(), 8, at(1), 100, 9, 100, at(2), 200));
    EXPECT_EQ(passed<ZEL_API_BitwiseOru8>([] { zelBitwiseOru8(at(), at(1), 100, 9, 0, at(2), 0, at(3), 0); }),
              std::tuple(at(), at(1), 100, 9, 0, at(2), 0, at(3), 0));
    EXPECT_EQ(passed<ZEL_API_ConvertDepths16u8>(
                  [] { zelConvertDepths16u8(at(), 100, 9, 0, 3, ZELVI_CONVERT_POLICY_WRAP, at(1), 0); }),
              std::tuple(at(), 100, 9, 200, 3, ZELVI_CONVERT_POLICY_WRAP, at(1), 100));
    EXPECT_EQ(passed<ZEL_API_Phases16>([] { zelPhases16(at(), 100, 9, 0, at(2), 0, at(1), 0); }),
              std::tuple(at(), 100, 9, 200, at(2), 200, at(1), 100));
    EXPECT_EQ(
        passed<ZEL_API_IntegratePatchu8_v3>([] { zelIntegratePatchu8_v3(at(), 100, 9, 0, 3, 4, 5, 6, at(1), 0, at(2), 0); }),
        std::tuple(at(), 100, 9, 100, 3, 4, 5, 6, at(1), 24, at(2), 24));
    EXPECT_EQ(passed<ZEL_API_IntegrateImageYCbCr420PseudoPlanaru8>(
                  [] { zelIntegrateImageYCbCr420PseudoPlanaru8(at(), at(1), 640, 9, 0, 0, at(), at(), at(), 0, 0, 0); }),
              std::tuple(at(), at(1), 640, 9, 640, 640, at(), at(), at(), 2592, 1312, 1312));
    EXPECT_EQ(passed<ZEL_API_MinMaxLocs32_v2>(
                  [] { zelMinMaxLocs32_v2(at(), 100, 9, 0, at(1), at(2), at(3), at(4), at(5), at(6), at(7), at(8), 9, 10); }),
              std::tuple(at(), 100, 9, 400, at(1), at(2), at(3), at(4), at(5), at(6), at(7), at(8), 9, 10));
    EXPECT_EQ(passed<ZEL_API_TransposeRGB888u8>([] { zelTransposeRGB888u8(at(), 100, 9, 0, at(1), 0); }),
              std::tuple(at(), 100, 9, 300, at(1), 27));
    for (const auto& [degree, stride] : {std::pair(0u, 0u), {1, 18}, {2, 200}, {3, 18}, {4, 0}})
        EXPECT_EQ(passed<ZEL_API_RotateImageInterleavedu8>(
                      [=] { zelRotateImageInterleavedu8(at(), 100, 9, 0, at(1), 0, zelRotateDegree(degree)); }),
                  std::tuple(at(), 100, 9, 200, at(1), stride, zelRotateDegree(degree)));
}
