// The threshold kernel.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/pixel_kernels.h"

using namespace tvk::openvx;

namespace {

/// A threshold object that the functions of the tables reach.
struct KernelThresholds : PixelKernelTest {
    // The threshold and the fields below are static because the capture-free lambdas and table
    // entries read them, so each test's fixture puts a new threshold here.
    KernelThresholds()
    {
        threshold = vxCreateThreshold(handleOf<vx_context>(&context), VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    }
    // The type stays a range afterwards, so checks that use a single value have to run before the
    // first call. The parameters hide the fields of the same name, which callers must set
    // themselves for the expected results.
    static void setRange(vx_int32 lower, vx_int32 upper)
    {
        const vx_enum type = VX_THRESHOLD_TYPE_RANGE;
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_TYPE, &type, sizeof type);
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_LOWER, &lower, sizeof lower);
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_UPPER, &upper, sizeof upper);
    }
    static inline vx_threshold threshold;
    static inline vx_int32 value, lower, upper; // for the functions of the tables
};

} // namespace

TEST_F(KernelThresholds, AreRightEverywhere)
{
    const auto above = [](const s64* in) { return s64(in[0] > value ? 255 : 0); };
    // Limits outside the pixel type are compared as they stand: with 300 no byte is above, while a
    // word of 301 still gives 255.
    for (const vx_int32 limit : {100, -1, 300, -40000, 70000}) {
        value = limit;
        vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_VALUE, &value, sizeof value);
        check({
            {"bytes", {U008}, U008, PIXEL_CALLS(Threshold, in[0], threshold), above},
            {"words", {S016}, U008, PIXEL_CALLS(Threshold, in[0], threshold), above},
        });
    }
    const auto inside = [](const s64* in) { return s64(lower <= in[0] && in[0] <= upper ? 255 : 0); };
    // The last range lies wholly below the signed 16-bit minimum of -32768, so every expected
    // pixel is 0.
    for (const auto& [from, to] : {std::pair(100, 220), {100, 256}, {-40000, 150}, {256, 70000}, {-70000, -40000}}) {
        lower = from;
        upper = to;
        setRange(lower, upper);
        check({
            {"range of bytes", {U008}, U008, PIXEL_CALLS(Threshold, in[0], threshold), inside},
            {"range of words", {S016}, U008, PIXEL_CALLS(Threshold, in[0], threshold), inside},
        });
    }
}

TEST_F(KernelThresholds, TakeUnsignedWordsForNegativeOnes)
{
    const auto inside = [](const s64* in) { return s64(lower <= in[0] && in[0] <= upper ? 255 : 0); };
    const PixelKernel words = {"words", {S016}, U008, PIXEL_CALLS(Threshold, in[0], threshold), inside};
    // As a signed word this is 65436 - 65536 = -100.
    value = 65436;
    vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_VALUE, &value, sizeof value);
    lower = -99; // what is above -100
    upper = 32767;
    check({words});
    // The first pair is what the kernel is given, the second what it should act on. 40000 to 200
    // looks reversed, but 40000 - 65536 = -25536 puts it in order. An upper 65535 means -1 only
    // where the lower limit wraps too.
    const struct {
        vx_int32 lower, upper, least, most;
    } ranges[] = {{65436, 65486, -100, -50},
                  {40000, 200, -25536, 200},
                  {40000, 65535, -25536, -1},
                  {100, 65535, 100, 32767}, // no upper limit
                  {-200, 65535, -200, 32767}};
    for (const auto& range : ranges) {
        setRange(range.lower, range.upper);
        lower = range.least;
        upper = range.most;
        check({words});
    }
}
