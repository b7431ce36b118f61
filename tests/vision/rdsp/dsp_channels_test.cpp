// Channels to the DSP domains, sessions, and what happens when a DSP restarts.
#include "tests/support/fake_dsp.h"
#include "vision/rdsp/domains.h"
#include "vision/rdsp/functions.h"
#include "vision/rdsp/services.h"
#include <gtest/gtest.h>
#include <latch>
#include <thread>

using namespace zel::dsp;

class DspChannels : public testing::Test {
protected:
    FakeDsp device;
    Channel &adsp = visionModule[ZELVI_RDSP_ADSP], &cdsp = visionModule[ZELVI_RDSP_CDSP];

    DspChannels() { startPause = {}; }
    ~DspChannels() override
    {
        for (Channel& channel : visionModule)
            while (channel.users) channel.close();
    }
};

TEST_F(DspChannels, AreSharedAndOpenAgain)
{
    domain_channel_open();
    domain_channel_open_cdsp();
    domain_channel_close();
    EXPECT_EQ(device.handles.size(), 1u);
    const u64 first = cdsp.handle;
    domain_channel_close();
    domain_channel_close();
    EXPECT_EQ(device.handles.size(), 0u);
    domain_channel_open();
    EXPECT_NE(cdsp.handle, first);
    EXPECT_TRUE(cdsp.handle);
}

TEST_F(DspChannels, ASessionNeedsTheSameMajorVersion)
{
    const char* version = "1.9.0";
    device.methods[visionMethod::getVersion] = [&](RemoteCall& call) { std::memcpy(call.outputs[0].data, version, 6); };
    EXPECT_EQ(zelDsxSessionInit(1, "1.7.1"), 0u);
    EXPECT_EQ(device.calls[0].scalars, 0x02020000u);
    EXPECT_EQ(device.calls[0].inputs[0].size, 8u);
    version = "2.0.0";
    EXPECT_EQ(zelDsxSessionInit(5, "1.7.1"), u32(-1));
    EXPECT_EQ(device.calls[2].inputs[0].size, 0u);
    defaultDSP = 7; // there is none
    EXPECT_EQ(zelDsxSessionInit(1, "1.7.1"), 6u);
    defaultDSP = ZELVI_RDSP_CDSP;
}

TEST_F(DspChannels, OfferServices)
{
    cdsp.open();
    u8 a[100], b[200], c[300];
    EXPECT_EQ(zelInvalidateOutputBuffer3Q(a, 100, b, 200, c, 300), 0);
    EXPECT_EQ(device.calls.back().scalars, 0x1F010300u);
    device.methods[visionMethod::getClock] = [](RemoteCall& call) { *static_cast<u64*>(call.outputs[0].data) = 1ull << 40; };
    EXPECT_EQ(zelDsxGetClkQ(), 1ull << 40);
    EXPECT_EQ(zelDsxGetClkQa(), 0u); // not open
    device.results = {-1};
    EXPECT_EQ(zelUpdateDSPMsgFlagQ(0), 1u);
    defaultDSP = 7; // there is none
    EXPECT_EQ(zelRegisterBufQ(a, 100, 3), 6);
    EXPECT_EQ(zelRegisterBufQm(a, 100, 3), 0);
    defaultDSP = ZELVI_RDSP_CDSP;
}

TEST_F(DspChannels, OnlyTheRestartedOneIsReplaced)
{
    adsp.open();
    cdsp.open();
    cdsp.open();
    const u64 oldAdsp = adsp.handle, oldCdsp = cdsp.handle;
    device.results = {-1, -1, 0}; // probe, session start, session start
    EXPECT_EQ(adspSSRcleanUpSequence(oldAdsp), -1);
    EXPECT_NE(adsp.handle, oldAdsp);
    EXPECT_EQ(cdsp.handle, oldCdsp);
    EXPECT_EQ(device.count(visionMethod::initDsx), 2u);

    const u64 newAdsp = adsp.handle;
    EXPECT_EQ(adspSSRcleanUpSequence(oldAdsp), -1); // a thread that waited: the new channel stays
    EXPECT_EQ(adsp.handle, newAdsp);
    EXPECT_EQ(adspSSRcleanUpSequence(newAdsp), 0);

    device.results = {-1};
    EXPECT_EQ(adspSSRcleanUpSequence(oldCdsp), -1); // with two users
    EXPECT_NE(cdsp.handle, oldCdsp);
    EXPECT_EQ(cdsp.users, 2);
}

TEST_F(DspChannels, ManyThreadsMeetARestart)
{
    cdsp.open();
    device.restart();
    std::latch start(8);
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&] {
            u8 image[64]{}, result[64];
            start.arrive_and_wait();
            for (int k = 0; k < 200; ++k) zelFilterMedian3x3u8Q(image, 8, 8, 8, result, 8);
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(device.handles.size(), 1u); // one new channel, one new session
    EXPECT_EQ(device.count(visionMethod::initDsx), 1u);
}
