#include "recorded.h"
#include <gtest/gtest.h>

TEST(Dispatch, CallsTheSlotInUse)
{
    alignas(8) u8 a[64] = {5, 7}, b[64] = {9, 1}, d[64];
    zelAbsDiffu8(a, b, 2, 1, 0, d, 0);
    EXPECT_EQ(d[0], 4);
    EXPECT_EQ(d[1], 6);
    Recorded<zel::core::Row<5>> row(ZEL_IMPL_CDSP);
    zelAbsDiffu8(a, b, 176, 144, 0, d, 0);
    zelAbsDiffu8(a, b, 184, 144, 0, d, 0);
    EXPECT_EQ(row.slots, (std::vector<u32>{ZEL_IMPL_SIMDU, ZEL_IMPL_CDSP}));
    EXPECT_EQ(row.arguments, std::tuple(a, b, 184, 144, 184, d, 184));
}
