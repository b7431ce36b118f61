// The kernels for bits, extremes and gradients.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/pixel_kernels.h"
#include "vision/core/rows.h"

using namespace tvk::openvx;

using KernelSelections = PixelKernelTest;

TEST_F(KernelSelections, AreRightEverywhere)
{
    const auto smaller = [](const s64* in) { return std::min(in[0], in[1]); };
    const auto larger = [](const s64* in) { return std::max(in[0], in[1]); };
    check({
        {"and", {U008, U008}, U008, PIXEL_CALLS(And, in[0], in[1]), [](const s64* in) { return in[0] & in[1]; }},
        {"or", {U008, U008}, U008, PIXEL_CALLS(Or, in[0], in[1]), [](const s64* in) { return in[0] | in[1]; }},
        {"xor", {U008, U008}, U008, PIXEL_CALLS(Xor, in[0], in[1]), [](const s64* in) { return in[0] ^ in[1]; }},
        {"not", {U008}, U008, PIXEL_CALLS(Not, in[0]), [](const s64* in) { return ~in[0]; }},
        {"min of bytes", {U008, U008}, U008, PIXEL_CALLS(Min, in[0], in[1]), smaller},
        {"min of words", {S016, S016}, S016, PIXEL_CALLS(Min, in[0], in[1]), smaller},
        {"max of bytes", {U008, U008}, U008, PIXEL_CALLS(Max, in[0], in[1]), larger},
        {"max of words", {S016, S016}, S016, PIXEL_CALLS(Max, in[0], in[1]), larger},
    });
}

TEST_F(KernelSelections, MeasureGradients)
{
    const auto magnitude = [](const s64* in) {
        const s16 x = s16(in[0]), y = s16(in[1]);
        s16 result;
        zelMagnitudes16C(&x, 1, 1, 2, &y, 2, &result, 2);
        return s64(result);
    };
    const auto phase = [](const s64* in) {
        const s16 x = s16(in[0]), y = s16(in[1]);
        u8 result;
        zelPhases16C(&x, 1, 1, 2, &y, 2, &result, 1);
        return s64(result);
    };
    check({
        {"magnitude", {S016, S016}, S016, PIXEL_CALLS(Magnitude, in[0], in[1]), magnitude},
        {"phase", {S016, S016}, U008, PIXEL_CALLS(Phase, in[0], in[1]), phase},
    });
}

TEST_F(KernelSelections, RefuseWhatTheyCannotCombine)
{
    const auto image = [&](u32 format, u32 height = 4) {
        return handleOf<vx_image>(&context.enrol(std::make_unique<Image>(&context, 16u, height, format)));
    };
    const auto c = handleOf<vx_context>(&context);
    const vx_image bytes = image(U008), words = image(S016), low = image(U008, 3);
    const struct {
        vx_status (*function)(vx_context, vx_image, vx_image, vx_image);
        vx_status onWords;
    } cases[] = {{vxuAnd, VX_FAILURE},
                 {vxuOr, VX_ERROR_INVALID_FORMAT},
                 {vxuXor, VX_ERROR_INVALID_FORMAT},
                 {vxuMin, VX_ERROR_INVALID_PARAMETERS}};
    for (const auto& test : cases) {
        EXPECT_EQ(test.function(c, bytes, bytes, words), test.onWords);
        EXPECT_EQ(test.function(c, bytes, words, bytes), VX_ERROR_INVALID_FORMAT);
        EXPECT_EQ(test.function(c, bytes, bytes, low), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(test.function(c, bytes, bytes, nullptr), VX_ERROR_INVALID_REFERENCE);
    }
    EXPECT_EQ(vxuNot(nullptr, nullptr, nullptr), VX_ERROR_INVALID_REFERENCE);
}
