// Entry points for colour conversions and channels.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(ColorEntries, ConvertAlignedPlanesOnAccelerators)
{
    const auto planar = [](u32 width, Address dstCr, u32 dstCrStride) {
        return reached<ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr444Planaru8>([=] {
            zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8(at(), at(), width, 3, 32, 0, at(), at(), dstCr, 32, 32, dstCrStride);
        });
    };
    for (u32 checks : {0, 1}) {
        HW_constraint_checks_enable = checks;
        EXPECT_EQ(planar(32, at(), 32), allSlots);
        EXPECT_EQ(planar(36, at(), 32), cpuOnly);
        EXPECT_EQ(planar(32, at(8), 32), cpuOnly);
        EXPECT_EQ(planar(32, at(), 20), cpuOnly);
    }
    EXPECT_EQ(passed<ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr444Planaru8>([] {
                  zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8(at(1), at(2), 3, 4, 5, 6, at(7), at(8), at(9), 10, 11, 12);
              }),
              std::tuple(at(1), at(2), 3, 4, 5, 6, at(7), at(8), at(9), 10, 11, 12));
}

TEST(ColorEntries, ChooseSlotsBySizeAndAddress)
{
    EXPECT_EQ(reached<ZEL_API_ColorYCrCbH2V2toRGB888u8>([] { zelColorYCrCbH2V2toRGB888u8(at(), 176, 144, at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ColorYCrCbH2V2toRGB888u8>([] { zelColorYCrCbH2V2toRGB888u8(at(4), 180, 144, at()); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_ColorYCrCbH1V1toRGB888u8>([] { zelColorYCrCbH1V1toRGB888u8(at(), 8000, 7, at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ColorRGB888toYCrCbu8>([] { zelColorRGB888toYCrCbu8_v2(at(), 96, 88, 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ColorRGB888toYCrCbu8>([] { zelColorRGB888toYCrCbu8_v2(at(), 96, 89, 0, at(), 280); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_ColorRGB888ToGrayu8>([] { zelColorRGB888ToGrayu8(at(1), 12, 9, 0, at(1), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_Interleaveu8>([] { zelInterleaveu8(at(), at(), 12, 9, 0, 0, at(), 0); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_Interleaveu8>([] { zelInterleaveu8(at(), at(), 13, 9, 16, 16, at(), 32); }), allSlots);

    const auto swap = [](u32 width, u32 height) {
        return reached<ZEL_API_ColorCbCrSwapu8>([=] { zelColorCbCrSwapu8(at(), width, height, 0, at(), 0); });
    };
    EXPECT_EQ(swap(640, 40), allSlots);
    EXPECT_EQ(swap(656, 39), allButDsps);
    EXPECT_EQ(swap(8, 4000), allButDsps);
    EXPECT_EQ(swap(20, 4000), allButDsps);
    EXPECT_EQ(swap(642, 40), cpuOnly);
}

// Two entry points, of which the older one looks at the size.
TEST(ColorEntries, ConvertInterleavedChroma)
{
    const auto older = [](u32 width) {
        return reached<ZEL_API_ColorYUV420toRGB8888u8>([=] { zelColorYUV420toRGB8888u8(at(), width, 9, at()); });
    };
    const auto newer = [](Address src, u32 yStride, u32 dstStride) {
        return reached<ZEL_API_ColorYUV420toRGB8888u8>(
            [=] { zelColorYCrCb420PseudoPlanarToRGB8888u8(src, 24, 9, yStride, 0, at(), dstStride); });
    };
    EXPECT_EQ(older(16), allButDsps);
    EXPECT_EQ(older(12), cpuOnly);
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(older(16), allSlots);
    EXPECT_EQ(older(12), cpuOnly);
    EXPECT_EQ(newer(at(), 0, 0), allSlots);
    EXPECT_EQ(newer(at(8), 0, 0), allButDsps);
    EXPECT_EQ(newer(at(), 40, 0), allButGpu);
    EXPECT_EQ(newer(at(), 0, 112), cpuOnly);
    HW_constraint_checks_enable = 1;
    EXPECT_EQ(passed<ZEL_API_ColorYUV420toRGB8888u8>([] { zelColorYUV420toRGB8888u8(at(), 100, 9, at(4)); }),
              std::tuple(at(), 100, 9, 100, 100, at(4), 400));
}

TEST(ColorEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_ColorRGB888ToHSV888u8>([] { zelColorRGB888ToHSV888u8(at(), 100, 9, 0, at(4), 0); }),
              std::tuple(at(), 100, 9, 300, at(4), 300));
    EXPECT_EQ(passed<ZEL_API_ChannelCombine3Planesu8>(
                  [] { zelChannelCombine3Planesu8(at(), 100, 9, 0, at(1), 0, at(2), 0, at(3), 0); }),
              std::tuple(at(), 100, 9, 100, at(1), 100, at(2), 100, at(3), 300));
}
