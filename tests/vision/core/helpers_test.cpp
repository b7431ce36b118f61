// The pointers to inner routines.
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include <gtest/gtest.h>

TEST(Helpers, FollowTheChosenVersion)
{
    EXPECT_EQ(rgb8882y_, rgb8882yC);
    zel::core::uVHelper();
    EXPECT_EQ(rgb8882y_, rgb8882yV);
    EXPECT_EQ(izelChannelExtractFromNV12_, izelChannelExtractFromNV12V);
    EXPECT_EQ(izelChannelExtractFromRGBA_, izelChannelExtractFromRGBA_C); // there is no other
    EXPECT_EQ(zelSVDf32_v2_, zelSVDf32_v2C);
    zel::core::uCHelper();
    EXPECT_EQ(rgb8882y_, rgb8882yC);
    EXPECT_EQ(izelChannelExtractFromNV12_, izelChannelExtractFromNV12_C);
}
