// The threshold kernel.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/pixel_kernels.h"

using namespace tvk::openvx;

namespace {

/// A threshold object that the functions of the tables reach.
struct KernelThresholds : PixelKernelTest {
    KernelThresholds()
    {
        threshold = vxCreateThreshold(handleOf<vx_context>(&context), VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    }
    static void setRange(vx_int32 lower, vx_int32 upper)
    {
        const vx_enum type = VX_THRESHOLD_TYPE_RANGE;
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_TYPE, &type, sizeof type);
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_LOWER, &lower, sizeof lower);
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_UPPER, &upper, sizeof upper);
    }
    static inline vx_threshold threshold;
};

} // namespace

TEST_F(KernelThresholds, AreRightEverywhere)
{
    const vx_int32 value = 100;
    vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_VALUE, &value, sizeof value);
    const auto above = [](const s64* in) { return s64(in[0] > 100 ? 255 : 0); };
    check({
        {"bytes", {U008}, U008, PIXEL_CALLS(Threshold, in[0], threshold), above},
        {"words", {S016}, U008, PIXEL_CALLS(Threshold, in[0], threshold), above},
    });
    setRange(100, 220);
    const auto inside = [](const s64* in) { return s64(100 <= in[0] && in[0] <= 220 ? 255 : 0); };
    check({
        {"range of bytes", {U008}, U008, PIXEL_CALLS(Threshold, in[0], threshold), inside},
        {"range of words", {S016}, U008, PIXEL_CALLS(Threshold, in[0], threshold), inside},
    });
}
