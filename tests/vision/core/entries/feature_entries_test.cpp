// Entry points for corners and patches.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(FeatureEntries, KeepCornersFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_CornerFast9u8>([] { zelCornerFast9u8(at(), 176, 144, 0, 9, 3, at(), 1, at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_CornerFast9u8>([] { zelCornerFast9u8(at(), 181, 145, 184, 9, 3, at(8), 1, at()); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_CornerFast9u8>([] { zelCornerFast9u8(at(), 100, 999, 0, 9, 3, at(), 1, at()); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_CornerHarrisInMasku8>(
                  [] { zelCornerHarrisInMasku8(at(), 640, 480, 640, 7, at(), 1, at(), 1, at(), 1, 1); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_CornerHarrisu8>([] { zelCornerHarrisu8(at(), 64, 9, 68, 7, at(), 1, at(), 1); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_LocalHarrisMaxu8>([] { zelLocalHarrisMaxu8(at(), 640, 480, 0, 7, 7, at(), at(), at()); }),
              allButDsps);
}

TEST(FeatureEntries, TestWhatTheGpuNeedsToSuppressWeakCorners)
{
    struct {
        u32 stride, nmsEnabled;
        u32* tempBuf;
        const char* slots;
    } cases[] = {{0, 0, nullptr, allSlots},
                 {0, 1, nullptr, allButGpu},
                 {0, 1, at(8), allButGpu},
                 {0, 1, at(16), allSlots},
                 {176, 0, at(), allButGpu}};
    for (const auto& c : cases) {
        EXPECT_EQ(reached<ZEL_API_CornerFast9Scoreu8_v2>([&] {
                      zelCornerFast9Scoreu8_v2(at(), 184, 144, c.stride, 9, 3, at(), at(), 1, at(), c.nmsEnabled, c.tempBuf);
                  }),
                  c.slots);
        const auto inMask = [&](u8* mask) {
            zelCornerFast10InMaskScoreu8(at(), 184, 144, c.stride, 9, 3, at(), at(), 1, at(), mask, 1, 1, c.nmsEnabled,
                                         c.tempBuf);
        };
        EXPECT_EQ(reached<ZEL_API_CornerFast10InMaskScoreu8>([&] { inMask(at()); }), c.slots);
        EXPECT_EQ(reached<ZEL_API_CornerFast10InMaskScoreu8>([&] { inMask(nullptr); }), allButGpu);
    }
}

TEST(FeatureEntries, RaiseTheBorderOfCorners)
{
    for (const auto& [given, expected] : {std::pair(0u, 3u), {2, 3}, {3, 3}, {7, 7}})
        EXPECT_EQ(passed<ZEL_API_CornerFast9InMaskScoreu8>(
                      [=] { zelCornerFast9InMaskScoreu8(at(), 100, 9, 0, -9, given, at(1), at(2), 5, at(3), at(4), 6, 7); }),
                  std::tuple(at(), 100, 9, 100, -9, expected, at(1), at(2), 5, at(3), at(4), 6, 7));
}

TEST(FeatureEntries, FindPatches)
{
    const auto circle = [](u32 radius, s32 subPixel) {
        return reached<ZEL_API_NCCPatchOnCircle8x8u8>([=] {
            zelNCCPatchOnCircle8x8u8_v2(at(), at(), 184, 144, 9, 9, u16(radius), 1, at(), at(), at(), subPixel, nullptr, at());
        });
    };
    EXPECT_EQ(circle(5, 0), allButDsps);
    EXPECT_EQ(circle(5, 1), cpuOnly);
    EXPECT_EQ(circle(6, 0), cpuOnly);
    const auto square = [](s16 width) {
        return reached<ZEL_API_NCCPatchOnSquare8x8u8>(
            [=] { zelNCCPatchOnSquare8x8u8(at(), at(), 176, 144, 9, 9, width, at(), at(), at(), 0, at(), at()); });
    };
    EXPECT_EQ(square(11), allButDsps);
    EXPECT_EQ(square(-1), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_NCCPatchesOnRectu8>([] {
                  zelNCCPatchesOnRectu8(at(), 8, 8, at(), 184, 144, 184, at(), at(), 9, 9, 0, at(), at(), at(), 0, at(), at(),
                                        1);
              }),
              allButDsps);
    EXPECT_EQ(passed<ZEL_API_NCCPatchOnCircle8x8u8>(
                  [] { zelNCCPatchOnCircle8x8u8(at(), at(1), 3, 4, 5, 6, 7, at(8), at(9), at(10), 11, at(12), at(13)); }),
              std::tuple(at(), at(1), 3, 4, 5, 6, 7, 0, at(8), at(9), at(10), 11, at(12), at(13)));
}

TEST(FeatureEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_GLBPu8>([] { zelGLBPu8(at(), 100, 9, 0, 3, 8, at(1), 0); }),
              std::tuple(at(), 100, 9, 100, 3, 8, at(1), 94));
    EXPECT_EQ(passed<ZEL_API_CornerHarrisScoreu8>(
                  [] { zelCornerHarrisScoreu8(at(), 100, 9, 0, at(1), 0, at(2), 3, at(4), 5, 6, 7, 8, 9, 10, 11); }),
              std::tuple(at(), 100, 9, 100, at(1), 400, at(2), 3, at(4), 5, 6, 7, 8, 9, 10, 11));
}
