// What the library reads from /proc/cpuinfo, and its version.
#include "vision/core/hardware.h"
#include <gtest/gtest.h>

TEST(Hardware, FollowsFromCpuInfo)
{
    const struct {
        const char* text;
        u32 hardware;
        bool cpuOnly;
    } cases[] = {
        {"processor\t: 0\nFeatures\t: fp asimd evtstrm\nCPU implementer\t: 0x4F\nCPU architecture: 8\n",
         ZELVIHW_VFP | ZELVIHW_NEON | ZELVIHW_VENDOR_CPU | ZELVIHW_ARCH7, false},
        {"Features\t: half vfp neon", ZELVIHW_VFP | ZELVIHW_NEON, false},
        {"Features\t: vfpv3 neonx\nCPU implementer\t: 0x48\nCPU architecture: AArch64\n", 0, false},
        {"my Features\t: fp\nCPU architecture\nmodel: 8\nFeatures\t:neon\n", 0, false}, // no such lines, or no values in them
        {"Hardware\t: Ondrel ZR102 board", 0, true},
        {"", 0, false},
    };
    for (const auto& c : cases) {
        const zel::core::CpuInfo info = zel::core::readCpuInfo(c.text);
        EXPECT_EQ(info.hardware, ZELVIHW_CPUINFO | c.hardware) << c.text;
        EXPECT_EQ(info.cpuOnly, c.cpuOnly) << c.text;
    }
}

TEST(Hardware, TellsTheVersion)
{
    char text[8] = "xxxxxxx";
    zelGetVersion(text, 6);
    EXPECT_STREQ(text, "1.7.1");
    zelGetVersion(text, 5);
    EXPECT_EQ(std::string(text, 8), std::string("\0\0\0\0\0\0x\0", 8));
    zelGetVersion(nullptr, 100);
}
