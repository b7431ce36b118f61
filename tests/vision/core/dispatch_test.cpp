// The way of a call through its row: the slot, the second try, the log.
#include "platform/log.h"
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(Dispatch, CallsTheSlotInUse)
{
    u8 a[] = {5, 7}, b[] = {9, 1}, d[2];
    zelAbsDiffu8(a, b, 2, 1, 0, d, 0);
    EXPECT_EQ(d[0], 4);
    EXPECT_EQ(d[1], 6);
}

TEST(Dispatch, TriesTheCpuWhenTheDspFails)
{
    Recorded<zel::core::Row<ZEL_API_MultiplyScalars16>> row(ZEL_IMPL_CDSP);
    row.failing = ZEL_IMPL_CDSP;
    EXPECT_EQ(zelMultiplyScalars16(at(), 100, 9, 0, 3, 1, at(), 0), ZELVI_SUCCESS);
    EXPECT_EQ(row.slots, (std::vector<u32>{ZEL_IMPL_CDSP, ZEL_IMPL_SIMDU}));
    EXPECT_EQ(row.arguments, std::tuple(at(), 100, 9, 200, 3, 1, at(), 200));
}

TEST(Dispatch, Logs)
{
    static std::vector<std::string> lines;
    receiveLog([](int, const char* tag, const char* text) { lines.push_back(std::string(tag) + ": " + text); });
    libLogPrint = 1;
    {
        Recorded<zel::core::Row<ZEL_API_FilterGaussian3x3u8>> row(ZEL_IMPL_CDSP);
        zelFilterGaussian3x3u8_v2(at(), 6, 9, 0, at(), 0, 0);
        zelFilterGaussian3x3u8_v2(at(), 7, 9, 0, at(), 0, 0);
    }
    {
        Recorded<zel::core::Row<ZEL_API_FilterThresholdu8_v3>> row(ZEL_IMPL_CDSP);
        row.failing = ZEL_IMPL_CDSP;
        zelFilterThresholdu8_v3(at(), 9, 9, 0, at(8), 0, 1, 1, 0);
        zelFilterThresholdu8_v3(at(), 9, 9, 0, at(), 0, 1, 1, 0);
    }
    libLogPrint = 0;
    receiveLog(nullptr);
    EXPECT_EQ(lines, (std::vector<std::string>{
                         "zelvi_lib_log: Error at zelFilterGaussian3x3u8_v2\n",
                         "zelvi_runtime_log: zelFilterGaussian3x3u8_v2_SIMDU",
                         "zelvi_runtime_log: zelFilterThresholdu8_v3_CDSP",
                         "zelvi_runtime_log: zelFilterThresholdu8_v3_CDSP",
                         "zelvi_runtime_log: zelFilterThresholdu8_v3_CDSP",
                     }));
}
