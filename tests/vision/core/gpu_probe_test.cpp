// The search for a GPU, among the platforms of a fake OpenCL driver.
#include "tests/support/opencl/driver.h"
#include "vision/core/log.h"
#include "zel/zel_core.h"
#include <gtest/gtest.h>
#include <string>

TEST(GpuProbe, LooksAtTheFirstPlatformWithAGpu)
{
    const struct {
        FakePlatform first, second;
        int result;
    } cases[] = {
        {{"ONDREL", 0}, {"ONDREL", 0}, 0}, {{"ONDREL", 1}, {"other", 1}, 1},    {{"other", 1}, {"ONDREL", 1}, 0},
        {{"other", 0}, {"ONDREL", 2}, 1},  {{"ONDREL 2", 1}, {"ONDREL", 1}, 0}, {{"ONDRE", 1}, {"ONDREL", 1}, 0},
    };
    for (const auto& c : cases) {
        fakePlatforms()[0] = c.first;
        fakePlatforms()[1] = c.second;
        EXPECT_EQ(zelHasGPU(), c.result) << &c - cases;
    }
}

TEST(GpuProbe, LogsOneLine)
{
    static std::string line;
    receiveLog([](int, const char*, const char* text) { line = text; });
    zelGpuLibLog("%s\r\n%d\n", "failed", 5);
    EXPECT_EQ(line, "zelGpuLibLog: failed  5 ");
    receiveLog(nullptr);
}
