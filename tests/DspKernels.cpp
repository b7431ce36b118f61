// Kernels reach the DSP through their vision functions.
#include "VX/vxu.h"
#include "tests/fake_dsp.h"
#include "tests/kernels.h"
#include "vision/rdsp/domains.h"

struct DspKernels : tvk::openvx::KernelTest {};

TEST_F(DspKernels, SendAnImageOnceAndDoWithoutAnAnswer)
{
    FakeDsp device;
    device.serveRows();
    zel::dsp::visionModule[1].open();
    const vx_image source = image(640, 480, VX_DF_IMAGE_U8, u8{0});
    for (u32 y = 0; y < 480; ++y)
        for (u32 x = 0; x < 640; ++x) at<u8>(source, x, y) = u8(x * x + 7 * y);
    std::vector<u8> expected;
    const struct { const char* target; s32 answer; } runs[] = {{"cpu", 0}, {"dsp", 0}, {"dsp", -5}};
    for (const auto& [target, answer] : runs) {
        device.results = {answer};
        vxSetImmediateModeTarget(context, VX_TARGET_STRING, target);
        const vx_image result = image(640, 480, VX_DF_IMAGE_U8, u8{99});
        EXPECT_EQ(vxuGaussian3x3(context, source, result), VX_SUCCESS);
        std::vector<u8> pixels;
        for (u32 y = 1; y < 479; ++y) pixels.insert(pixels.end(), &at<u8>(result, 1, y), &at<u8>(result, 639, y));
        if (expected.empty()) expected = pixels;
        EXPECT_EQ(pixels, expected);
    }
    ASSERT_EQ(device.calls.size(), 2u);
    EXPECT_EQ(device.calls[0].method, 277u);
    EXPECT_EQ(device.calls[0].scalars, 0x1F030200u);
    zel::dsp::visionModule[1].close();
}
