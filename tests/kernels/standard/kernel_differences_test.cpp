// The kernel for absolute differences.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/pixel_kernels.h"

using namespace tvk::openvx;

using KernelDifferences = PixelKernelTest;

TEST_F(KernelDifferences, AreRightEverywhere)
{
    const auto difference = [](const s64* in) { return std::min<s64>(std::abs(in[0] - in[1]), 32767); };
    check({
        {"bytes", {U008, U008}, U008, PIXEL_CALLS(AbsDiff, in[0], in[1]), difference},
        {"words", {S016, S016}, S016, PIXEL_CALLS(AbsDiff, in[0], in[1]), difference},
        {"bytes and words", {U008, S016}, S016, PIXEL_CALLS(AbsDiff, in[0], in[1]), difference},
        {"words and bytes", {S016, U008}, S016, PIXEL_CALLS(AbsDiff, in[0], in[1]), difference},
    });
}

TEST_F(KernelDifferences, RefuseImagesThatDoNotFit)
{
    const auto c = handleOf<vx_context>(&context);
    const auto image = [&](u32 width, u32 height, u32 format = U008) { return create<vx_image>(c, width, height, format); };
    const vx_image wide = image(64, 16), plain = image(16, 4), out = image(16, 4), low = image(16, 3);
    const vx_image words = image(16, 4, S016);
    EXPECT_EQ(vxuAbsDiff(nullptr, plain, plain, out), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuAbsDiff(c, nullptr, plain, out), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuAbsDiff(c, wide, plain, nullptr), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuAbsDiff(c, plain, plain, low), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuAbsDiff(c, words, words, wide), VX_ERROR_INVALID_PARAMETERS); // though its rows have room for them

    auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
    const auto g = handleOf<vx_graph>(&graph);
    EXPECT_EQ(vxAbsDiffNode(nullptr, plain, plain, out), nullptr);
    EXPECT_EQ(vxAbsDiffNode(g, plain, plain, reinterpret_cast<vx_image>(g)), nullptr);
    EXPECT_EQ(graph.nodes.size(), 0u);
    EXPECT_NE(vxAbsDiffNode(g, wide, plain, out), nullptr);
    EXPECT_EQ(graph.verify(), VX_ERROR_INVALID_GRAPH);
}

TEST_F(KernelDifferences, DescribeAVirtualImage)
{
    auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
    const auto g = handleOf<vx_graph>(&graph);
    const auto image = [&](u32 format) { return create<vx_image>(handleOf<vx_context>(&context), 10u, 3u, format); };
    const vx_image between = create<vx_image>(g, 0u, 0u, VIRT);
    EXPECT_NE(vxAbsDiffNode(g, image(U008), image(S016), between), nullptr);
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_EQ(object(between)->format, S016);
    EXPECT_EQ(object(between)->width, 10u);
}
