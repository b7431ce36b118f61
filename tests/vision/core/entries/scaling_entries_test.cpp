// Entry points for scaling and image pyramids.
#include "platform/log.h"
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(ScalingEntries, WantLargeAndAlignedImages)
{
    const auto half = [](u32 width, u32 offset) {
        return reached<343>([=] { zelScaleDownBy2u8(at(offset), width, 144, at()); });
    };
    EXPECT_EQ(half(176, 0), "0113111");
    EXPECT_EQ(half(184, 0), "0123456");
    EXPECT_EQ(half(184, 4), "0121456");
    EXPECT_EQ(half(184, 2), "0111111");
    EXPECT_EQ(reached<344>([] { zelScaleDownBy4u8_v2(at(), 200, 144, 0, at(), 0); }), "0111111"); // rows of 50 bytes
    EXPECT_EQ(reached<344>([] { zelScaleDownBy4u8_v2(at(), 192, 144, 0, at(), 0); }), "0123456");
    EXPECT_EQ(reached<340>([] { zelScaleDownBLu8(at(), 640, 480, 0, at(), 176, 144, 0); }), "0113111");
    EXPECT_EQ(reached<340>([] { zelScaleDownBLu8(at(1), 640, 480, 0, at(), 184, 144, 0); }), "0121456");
    EXPECT_EQ(reached<390>([] { zelUpsampleHorizontalu8(at(), 68, 2, 0, at(), 0); }), "0111111");
    EXPECT_EQ(reached<390>([] { zelUpsampleHorizontalu8(at(), 72, 2, 0, at(), 0); }), "0123456");
}

TEST(ScalingEntries, KnowTheLargestFactors)
{
    const auto up = [](u32 width) {
        return reached<351>([=] { zelScaleUpPolyu8(at(), 184, 144, 184, at(), width, 144, width); });
    };
    EXPECT_EQ(up(254 * 184), "0123456");
    EXPECT_EQ(up(255 * 184), "0113111");
    EXPECT_EQ(up(176), "0113111");
    const auto down = [](u32 width) {
        return reached<345>([=] { zelScaleDownMNInterleaveu8(at(), width, 144, 2 * width, at(), 16, 144, 32); });
    };
    EXPECT_EQ(down(320), "0123456");
    EXPECT_EQ(down(324), "0113111");
}

TEST(ScalingEntries, RefuseSizesThatDoNotDivide)
{
    static std::string log;
    receiveLog([](int, const char*, const char* text) { log += text; });
    const auto down = [](u32 srcWidth, u32 dstWidth, u32 dstHeight) {
        return reached<348>([=] { zelScaleDownu8_v2(at(), srcWidth, 480, 0, at(), dstWidth, dstHeight, 0); });
    };
    EXPECT_EQ(down(640, 320, 480), "0123456");
    EXPECT_EQ(log, "");
    EXPECT_EQ(down(640, 300, 480), "-------");
    EXPECT_EQ(down(640, 0, 480), "-------");
    EXPECT_EQ(down(640, 320, 0), "-------");
    log.clear();
    zelScaleDownBy2Gaussian5x5u8(at(), 640, 481, at());
    EXPECT_EQ(log, "Error at zelScaleDownBy2Gaussian5x5u8\n");
    receiveLog(nullptr);
}

TEST(ScalingEntries, HalvePyramidsOnTheGpu)
{
    const auto create = [](u32 width, u32 levels, u32 offset) {
        return reached<329>([=] { zelPyramidCreateu8(at(offset), width, 160, levels, at()); });
    };
    EXPECT_EQ(create(176, 5, 0), "0123456");
    EXPECT_EQ(create(176, 5, 2), "0113111");
    EXPECT_EQ(create(176, 6, 0), "0121456");
    EXPECT_EQ(create(176, 0, 0), "0121456");
    EXPECT_EQ(create(176, 32, 0), "0121456");
    EXPECT_EQ(reached<327>([] { zelPyramidCreatef32(at(8), 88, 72, 1, at()); }), "0111111");
    EXPECT_EQ(reached<327>([] { zelPyramidCreatef32(at(), 89, 72, 1, at()); }), "0123456");
}

TEST(ScalingEntries, AskTheFirstLevelOfAPyramid)
{
    const zelPyramidLevel small = {nullptr, 176, 144}, large = {nullptr, 177, 144};
    const auto sobel = [](const zelPyramidLevel* levels) {
        return reached<334>([=] { zelPyramidSobelGradientCreatei16(levels, at(), at(), 1); });
    };
    EXPECT_EQ(sobel(&small), "0113111");
    EXPECT_EQ(sobel(&large), "0123456");
    EXPECT_EQ(sobel(nullptr), "0123456");
}

TEST(ScalingEntries, FillInStrides)
{
    EXPECT_EQ(passed<343>([] { zelScaleDownBy2u8_v2(at(), 177, 9, 0, at(1), 0); }), std::tuple(at(), 177, 9, 177, at(1), 88));
    EXPECT_EQ(passed<342>([] { zelScaleDownBy2Gaussian5x5u8_v2(at(), 177, 9, 0, at(1), 0); }),
              std::tuple(at(), 177, 9, 177, at(1), 89));
    EXPECT_EQ(passed<387>([] { zelUpsample2DInterleavedu8(at(), 10, 9, 0, at(1), 0); }),
              std::tuple(at(), 10, 9, 20, at(1), 40));
}
