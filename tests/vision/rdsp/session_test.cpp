// The session on the DSP: when it starts and ends, in which mode, and on which domain.
#include "tests/support/fake_dsp.h"
#include "vision/core/hardware.h"
#include "vision/rdsp/domains.h"
#include <gtest/gtest.h>
#include <utility>

struct Session : testing::Test {
    Session()
    {
        device.methods[visionMethod::initDsx] = [this](RemoteCall& call) { // with one attribute: 3, and the mode
            calls += "start " + device.handles[call.handle] + " in mode " +
                     std::to_string(static_cast<u32*>(call.inputs.at(0).data)[1]) + "\n";
        };
        device.methods[visionMethod::deinitDsx] = [this](RemoteCall& call) {
            calls += "end " + device.handles[call.handle] + "\n";
        };
    }
    ~Session()
    {
        TVKADsx_deinit();
        setDefaultDSPValue(ZELVI_RDSP_CDSP);
    }

    FakeDsp device;
    std::string calls;
    std::string called() { return std::exchange(calls, ""); }
};

TEST_F(Session, OpensOnceForAMode)
{
    EXPECT_EQ(TVKADsx_init(2, "1.7.1"), 0);
    EXPECT_EQ(TVKADsx_init(2, "1.7.1"), 0);
    EXPECT_EQ(called(), "start cdsp in mode 2\n");
    EXPECT_EQ(TVKADsx_init(1, "1.7.1"), 0);
    EXPECT_EQ(called(), "end cdsp\nstart cdsp in mode 1\n");
    EXPECT_EQ(TVKADsx_get_current_mode(), 1);
    TVKADsx_deinit();
    EXPECT_EQ(TVKADsx_get_current_mode(), -1);
    EXPECT_TRUE(device.handles.empty());
}

TEST_F(Session, IsTriedAgainOnlyAfterItsEnd)
{
    device.results = {-1};
    EXPECT_EQ(TVKADsx_init(2, "1.7.1"), -1);
    EXPECT_EQ(TVKADsx_init(2, "1.7.1"), -1);
    EXPECT_EQ(device.count(visionMethod::initDsx), 1u);
    TVKADsx_deinit();
    EXPECT_EQ(TVKADsx_init(2, "1.7.1"), 0);
    EXPECT_TRUE(TVKADsx_is_ready());
}

/// To a module of another major version the numbers of the methods may mean anything.
TEST_F(Session, ClosesAModuleOfAnotherVersion)
{
    device.methods[visionMethod::getVersion] = [](RemoteCall& call) { std::memcpy(call.outputs[0].data, "2.0.0", 6); };
    EXPECT_EQ(zelDsxInitialize(ZELVIHW_DSX_OFFLOAD, nullptr), -1);
    EXPECT_EQ(device.handles.size(), 1u); // a start without a version fails as well, but leaves the DSP in use
    TVKADsx_deinit();

    domain_channel_open(); // somebody else's
    EXPECT_EQ(zelDsxInitialize(ZELVIHW_DSX_OFFLOAD, "1.7.1"), -1);
    EXPECT_EQ(TVKADsx_init(ZELVIHW_DSX_OFFLOAD, "1.7.1"), -1);
    TVKADsx_deinit();
    EXPECT_EQ(device.handles.size(), 1u);
    domain_channel_close();
    EXPECT_TRUE(device.handles.empty());

    EXPECT_EQ(zelDsxInitialize(ZELVIHW_DSX_OFFLOAD, "1.7.1"), -1);
    EXPECT_TRUE(device.handles.empty());
}

TEST_F(Session, FollowsTheOperatingModeAndTheDomain)
{
    const struct {
        u32 domain, mode;
        const char* calls;
    } cases[] = {
        {ZELVI_RDSP_CDSP, ZELVI_OP_LOW_POWER, "start cdsp in mode 0\n"},
        {ZELVI_RDSP_CDSP, ZELVI_OP_LOW_POWER, ""},
        {ZELVI_RDSP_ADSP, ZELVI_OP_LOW_POWER, "end cdsp\nstart adsp in mode 0\n"},
        {ZELVI_RDSP_MDSP, ZELVI_OP_PERFORMANCE, "end adsp\nstart mdsp in mode 2\n"},
        {ZELVI_RDSP_MDSP, 0x80000008, ""},
        {ZELVI_RDSP_CDSP, ZELVI_OP_CPU_OFFLOAD, "end mdsp\nstart cdsp in mode 1\n"},
    };
    for (const auto& c : cases) {
        setDefaultDSPValue(ZELVI_RDSP_DOMAINS(c.domain));
        EXPECT_TRUE(zelAvailableHWComponent(zelOperationMode(c.mode)) & ZELVIHW_DSP);
        EXPECT_EQ(called(), c.calls);
    }
    device.results = {0, -1}; // the old session ends, the new one doesn't start
    EXPECT_FALSE(zelAvailableHWComponent(ZELVI_OP_LOW_POWER) & ZELVIHW_DSP);
}
