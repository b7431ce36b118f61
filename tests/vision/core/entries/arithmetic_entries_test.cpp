// Entry points for sums and absolute differences.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(ArithmeticEntries, KeepSmallImagesFromTheDsp)
{
    EXPECT_EQ(reached<ZEL_API_AbsDiffu8>([] { zelAbsDiffu8(at(), at(8), 176, 144, 0, at(8), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_AbsDiffu8>([] { zelAbsDiffu8(at(), at(8), 184, 144, 0, at(8), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_AbsDiffu8>([] { zelAbsDiffu8(at(), at(8), 24, 2000, 0, at(8), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_AbsDiffu8>([] { zelAbsDiffu8(at(), at(4), 184, 144, 0, at(8), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_AbsDiffu8>([] { zelAbsDiffu8(at(), at(), 1u << 31, 1u << 31, 0, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_AbsDifff32>([] { zelAbsDifff32(at(), at(), 3168, 1, 0, at(4), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_AbsDifff32>([] { zelAbsDifff32(at(), at(), 3169, 1, 0, at(4), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_AbsDiffVc3u8>([] { zelAbsDiffVc3u8(at(), 1, 2, 3, 8448, 1, 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_AbsDiffVc3u8>([] { zelAbsDiffVc3u8(at(), 1, 2, 3, 8456, 1, 0, at(), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_Adds16>([] { zelAdds16(at(), 88, 144, 0, at(), 0, at(), 0); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_Adds16>([] { zelAdds16(at(), 92, 144, 0, at(8), 0, at(), 0); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_Addu8u16>([] { zelAddu8u16(at(), 10, 9, 16, at(), 16, at(), 0); }), cpuOnly);
}

TEST(ArithmeticEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_AbsDiffVc4u8>([] { zelAbsDiffVc4u8(at(), 1, 2, 3, 4, 100, 9, 0, at(8), 0); }),
              std::tuple(at(), 1, 2, 3, 4, 100, 9, 400, at(8), 400));
    EXPECT_EQ(
        passed<ZEL_API_Addu16u8u16>([] { zelAddu16u8u16(at(), 100, 9, 0, at(1), 0, ZELVI_CONVERT_POLICY_WRAP, at(2), 0); }),
        std::tuple(at(), 100, 9, 200, at(1), 100, ZELVI_CONVERT_POLICY_WRAP, at(2), 200));
    EXPECT_EQ(passed<ZEL_API_AddSquaredu8u16>([] { zelAddSquaredu8u16(at(), 100, 9, 0, at(2), 0, 3, at(4), 0); }),
              std::tuple(at(), 100, 9, 100, at(2), 200, 3, at(4), 200));
}
