// Entry points for scaling and image pyramids.
#include "platform/log.h"
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(ScalingEntries, WantLargeAndAlignedImages)
{
    const auto half = [](u32 width, u32 offset) {
        return reached<ZEL_API_ScaleDownBy2u8>([=] { zelScaleDownBy2u8(at(offset), width, 144, at()); });
    };
    EXPECT_EQ(half(176, 0), allButDsps);
    EXPECT_EQ(half(184, 0), allSlots);
    EXPECT_EQ(half(184, 4), allButGpu);
    EXPECT_EQ(half(184, 2), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_ScaleDownBy4u8>([] { zelScaleDownBy4u8_v2(at(), 200, 144, 0, at(), 0); }),
              cpuOnly); // rows of 50 bytes
    EXPECT_EQ(reached<ZEL_API_ScaleDownBy4u8>([] { zelScaleDownBy4u8_v2(at(), 192, 144, 0, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_ScaleDownBLu8>([] { zelScaleDownBLu8(at(), 640, 480, 0, at(), 176, 144, 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_ScaleDownBLu8>([] { zelScaleDownBLu8(at(1), 640, 480, 0, at(), 184, 144, 0); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_UpsampleHorizontalu8>([] { zelUpsampleHorizontalu8(at(), 68, 2, 0, at(), 0); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_UpsampleHorizontalu8>([] { zelUpsampleHorizontalu8(at(), 72, 2, 0, at(), 0); }), allSlots);
}

TEST(ScalingEntries, KnowTheLargestFactors)
{
    const auto up = [](u32 width) {
        return reached<ZEL_API_ScaleUpPolyu8>([=] { zelScaleUpPolyu8(at(), 184, 144, 184, at(), width, 144, width); });
    };
    EXPECT_EQ(up(254 * 184), allSlots);
    EXPECT_EQ(up(255 * 184), allButDsps);
    EXPECT_EQ(up(176), allButDsps);
    const auto down = [](u32 width) {
        return reached<ZEL_API_ScaleDownMNInterleaveu8>(
            [=] { zelScaleDownMNInterleaveu8(at(), width, 144, 2 * width, at(), 16, 144, 32); });
    };
    EXPECT_EQ(down(320), allSlots);
    EXPECT_EQ(down(324), allButDsps);
}

TEST(ScalingEntries, RefuseSizesThatDoNotDivide)
{
    static std::string log;
    receiveLog([](int, const char*, const char* text) { log += text; });
    const auto down = [](u32 srcWidth, u32 dstWidth, u32 dstHeight) {
        return reached<ZEL_API_ScaleDownu8>([=] { zelScaleDownu8_v2(at(), srcWidth, 480, 0, at(), dstWidth, dstHeight, 0); });
    };
    EXPECT_EQ(down(640, 320, 480), allSlots);
    EXPECT_EQ(log, "");
    EXPECT_EQ(down(640, 300, 480), noSlot);
    EXPECT_EQ(down(640, 0, 480), noSlot);
    EXPECT_EQ(down(640, 320, 0), noSlot);
    log.clear();
    zelScaleDownBy2Gaussian5x5u8(at(), 640, 481, at());
    EXPECT_EQ(log, "Error at zelScaleDownBy2Gaussian5x5u8\n");
    receiveLog(nullptr);
}

TEST(ScalingEntries, HalvePyramidsOnTheGpu)
{
    const auto create = [](u32 width, u32 levels, u32 offset) {
        return reached<ZEL_API_PyramidCreateu8>([=] { zelPyramidCreateu8(at(offset), width, 160, levels, at()); });
    };
    EXPECT_EQ(create(176, 5, 0), allSlots);
    EXPECT_EQ(create(176, 5, 2), allButDsps);
    EXPECT_EQ(create(176, 6, 0), allButGpu);
    EXPECT_EQ(create(176, 0, 0), allButGpu);
    EXPECT_EQ(create(176, 32, 0), allButGpu);
    EXPECT_EQ(reached<ZEL_API_PyramidCreatef32>([] { zelPyramidCreatef32(at(8), 88, 72, 1, at()); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_PyramidCreatef32>([] { zelPyramidCreatef32(at(), 89, 72, 1, at()); }), allSlots);
}

TEST(ScalingEntries, AskTheFirstLevelOfAPyramid)
{
    const zelPyramidLevel small = {nullptr, 176, 144}, large = {nullptr, 177, 144};
    const auto sobel = [](const zelPyramidLevel* levels) {
        return reached<ZEL_API_PyramidSobelGradientCreatei16>([=] { zelPyramidSobelGradientCreatei16(levels, at(), at(), 1); });
    };
    EXPECT_EQ(sobel(&small), allButDsps);
    EXPECT_EQ(sobel(&large), allSlots);
    EXPECT_EQ(sobel(nullptr), allSlots);
}

TEST(ScalingEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_ScaleDownBy2u8>([] { zelScaleDownBy2u8_v2(at(), 177, 9, 0, at(1), 0); }),
              std::tuple(at(), 177, 9, 177, at(1), 88));
    EXPECT_EQ(passed<ZEL_API_ScaleDownBy2Gaussian5x5u8_v2>([] { zelScaleDownBy2Gaussian5x5u8_v2(at(), 177, 9, 0, at(1), 0); }),
              std::tuple(at(), 177, 9, 177, at(1), 89));
    EXPECT_EQ(passed<ZEL_API_Upsample2DInterleavedu8>([] { zelUpsample2DInterleavedu8(at(), 10, 9, 0, at(1), 0); }),
              std::tuple(at(), 10, 9, 20, at(1), 40));
}
