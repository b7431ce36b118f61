#include "vision/core/hardware.h"
#include "vision/core/remote.h"
#include <gtest/gtest.h>
#include <string>
#include <utility>

// The DSP, as far as sessions need it.
static std::string calls;
static u32 result;
u32 zelDsxSessionInit(u32 mode, const char*)
{
    calls += "open " + std::to_string(defaultDSP) + " in mode " + std::to_string(mode) + "\n";
    return result;
}
void domain_channel_close_adsp() { calls += "close 0\n"; }
void domain_channel_close_cdsp() { calls += "close 1\n"; }
void domain_channel_close_mdsp() { calls += "close 2\n"; }

struct Session : testing::Test {
    ~Session() { TVKADsx_deinit(), calls.clear(), result = 0; }
    static std::string called() { return std::exchange(calls, ""); }
};

TEST_F(Session, OpensOnceForAMode)
{
    EXPECT_EQ(TVKADsx_init(2, nullptr), 0);
    EXPECT_EQ(TVKADsx_init(2, nullptr), 0);
    EXPECT_EQ(called(), "open 1 in mode 2\n");
    EXPECT_EQ(TVKADsx_init(1, nullptr), 0);
    EXPECT_EQ(called(), "close 1\nopen 1 in mode 1\n");
    EXPECT_EQ(TVKADsx_get_current_mode(), 1);
    TVKADsx_deinit();
    EXPECT_EQ(TVKADsx_get_current_mode(), -1);
}

TEST_F(Session, IsTriedAgainOnlyAfterItsEnd)
{
    result = 1;
    EXPECT_EQ(TVKADsx_init(2, nullptr), -1);
    result = 0;
    EXPECT_EQ(TVKADsx_init(2, nullptr), -1);
    EXPECT_EQ(called(), "open 1 in mode 2\n");
    TVKADsx_deinit();
    EXPECT_EQ(TVKADsx_init(2, nullptr), 0);
    EXPECT_TRUE(TVKADsx_is_ready());
}

TEST_F(Session, FollowsTheOperatingModeAndTheDomain)
{
    const struct { u32 domain, mode; const char* calls; } cases[] = {
        {ZELVI_RDSP_CDSP, ZELVI_OP_LOW_POWER, "open 1 in mode 0\n"},
        {ZELVI_RDSP_CDSP, ZELVI_OP_LOW_POWER, ""},
        {ZELVI_RDSP_ADSP, ZELVI_OP_LOW_POWER, "close 1\nopen 0 in mode 0\n"},
        {ZELVI_RDSP_MDSP, ZELVI_OP_PERFORMANCE, "close 0\nopen 2 in mode 2\n"},
        {ZELVI_RDSP_MDSP, 0x80000008, ""},
        {ZELVI_RDSP_CDSP, ZELVI_OP_CPU_OFFLOAD, "close 2\nopen 1 in mode 1\n"},
    };
    for (const auto& c : cases) {
        setDefaultDSPValue(ZELVI_RDSP_DOMAINS(c.domain));
        EXPECT_TRUE(zelAvailableHWComponent(zelOperationMode(c.mode)) & ZELVIHW_DSP);
        EXPECT_EQ(called(), c.calls);
    }
    result = 1;
    EXPECT_FALSE(zelAvailableHWComponent(ZELVI_OP_LOW_POWER) & ZELVIHW_DSP);
}
