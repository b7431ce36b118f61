// The kernels that make pixels from their neighbourhood. The functions of the vision library say what is right.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/threshold.h"
#include "pixel_kernels.h"
#include "vision/core/rows.h"

using namespace tvk::openvx;

namespace {

struct KernelFilters : PixelKernelTest {
    KernelFilters() { context.immediateBorder = {VX_BORDER_CONSTANT, {.U8 = 200}}; }

    static vx_node withBorder(vx_node node)
    {
        if (node) object(node)->border = object(node)->context->immediateBorder;
        return node;
    }
    static u8* first(const Image& image) { return image.planes[0].data; }
    static u32 stride(const Image& image) { return u32(image.planes[0].strideY); }

    vx_image image(u32 format, u32 width = 16, u32 height = 4) { return create<vx_image>(c, width, height, format); }
    vx_graph newGraph() { return handleOf<vx_graph>(&context.enrol(std::make_unique<Graph>(&context))); }

    const vx_context c = handleOf<vx_context>(&context);
};

constexpr struct { u32 width, height; } sizes[] = {{1, 1}, {1, 9}, {2, 2}, {5, 3}, {47, 3}, {104, 11}};

} // namespace

TEST_F(KernelFilters, WorkOn3x3Pixels)
{
    const struct {
        const char* name;
        vx_node (*makeNode)(vx_graph, vx_image, vx_image);
        vx_status (*runNow)(vx_context, vx_image, vx_image);
        decltype(zelFilterErode3x3u8_v3C)* filter;
    } cases[] = {{"box", vxBox3x3Node, vxuBox3x3, zelBoxFilter3x3u8_v2C},
                 {"gaussian", vxGaussian3x3Node, vxuGaussian3x3, zelFilterGaussian3x3u8_v3C},
                 {"median", vxMedian3x3Node, vxuMedian3x3, zelFilterMedian3x3u8_v3C},
                 {"dilate", vxDilate3x3Node, vxuDilate3x3, zelFilterDilate3x3u8_v3C},
                 {"erode", vxErode3x3Node, vxuErode3x3, zelFilterErode3x3u8_v3C}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        for (const auto [width, height] : sizes)
            checkShapes({{U008, width, height}, {U008, width, height}},
                        [&](vx_graph graph, const vx_image* in, vx_image out) {
                            return withBorder(test.makeNode(graph, in[0], out));
                        },
                        [&](vx_context context, const vx_image* in, vx_image out) { return test.runNow(context, in[0], out); },
                        [&](const Images& images, bool) {
                            const Image &in = *images[0], &out = *images[1];
                            test.filter(first(in), in.width, in.height, stride(in), first(out), stride(out),
                                        ZELVI_BORDER_CONSTANT, 200);
                        });
    }
}

TEST_F(KernelFilters, MakeOneGradientOrBoth)
{
    for (const bool wantsX : {true, false})
        for (const u32 width : {3u, 47u, 104u})
            checkShapes({{U008, width, 5}, {S016, width, 5}},
                        [&](vx_graph graph, const vx_image* in, vx_image out) {
                            return withBorder(vxSobel3x3Node(graph, in[0], wantsX ? out : nullptr, wantsX ? nullptr : out));
                        },
                        [&](vx_context context, const vx_image* in, vx_image out) {
                            const vx_image other = image(S016, width, 5);
                            return vxuSobel3x3(context, in[0], wantsX ? out : other, wantsX ? other : out);
                        },
                        [&](const Images& images, bool) {
                            const Image &in = *images[0], &out = *images[1];
                            s16* const gradient = reinterpret_cast<s16*>(first(out));
                            zelFilterSobel3x3u8s16C(first(in), in.width, in.height, stride(in), wantsX ? gradient : nullptr,
                                                    wantsX ? nullptr : gradient, stride(out), ZELVI_BORDER_CONSTANT, 200);
                        });
}

TEST_F(KernelFilters, FindEdges)
{
    const vx_threshold threshold = vxCreateThreshold(c, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_INT16);
    object(threshold)->lower = 300, object(threshold)->upper = 700;
    for (const vx_enum norm : {VX_NORM_L1, VX_NORM_L2})
        for (const auto [width, height] : sizes)
            checkShapes({{U008, width, height}, {U008, width, height}},
                        [&](vx_graph graph, const vx_image* in, vx_image out) {
                            return vxCannyEdgeDetectorNode(graph, in[0], threshold, 3, norm, out);
                        },
                        [&](vx_context context, const vx_image* in, vx_image out) {
                            return vxuCannyEdgeDetector(context, in[0], threshold, 3, norm, out);
                        },
                        [&](const Images& images, bool) {
                            const Image &in = *images[0], &out = *images[1];
                            std::vector<s16> x(in.width * in.height), y(x);
                            zelFilterCannyu8C(first(in), in.width, in.height, stride(in), 3, 300, 700,
                                              norm == VX_NORM_L2 ? ZELVI_NORM_L2 : ZELVI_NORM_L1, first(out), stride(out),
                                              x.data(), y.data(), 2 * in.width);
                        });
}

TEST_F(KernelFilters, RefuseWhatTheyCannotFilter)
{
    const vx_image bytes = image(U008), large = image(U008, 17), small = image(U008, 15), words = image(S016);
    EXPECT_EQ(vxuBox3x3(c, bytes, large), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuErode3x3(c, bytes, large), VX_SUCCESS);
    EXPECT_EQ(vxuErode3x3(c, bytes, small), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuErode3x3(c, words, bytes), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuErode3x3(c, bytes, words), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuSobel3x3(c, bytes, words, nullptr), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuSobel3x3(c, bytes, words, bytes), VX_ERROR_INVALID_PARAMETERS);

    const vx_threshold range = vxCreateThreshold(c, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_UINT8);
    const vx_threshold binary = vxCreateThreshold(c, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    EXPECT_EQ(vxuCannyEdgeDetector(c, bytes, range, 4, VX_NORM_L1, bytes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuCannyEdgeDetector(c, bytes, range, 3, 0, bytes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuCannyEdgeDetector(c, bytes, binary, 3, VX_NORM_L1, bytes), VX_ERROR_INVALID_FORMAT);
    const vx_graph graph = newGraph();
    EXPECT_NE(vxCannyEdgeDetectorNode(graph, bytes, binary, 3, VX_NORM_L1, bytes), nullptr);
    EXPECT_EQ(vxVerifyGraph(graph), VX_ERROR_INVALID_GRAPH);
}

/// The graph of many programs: smooth, then find edges, with nothing said about the images between.
TEST_F(KernelFilters, DescribeVirtualImages)
{
    const vx_graph graph = newGraph();
    const vx_image in = image(U008), x = create<vx_image>(graph, 0u, 0u, VIRT), smooth = create<vx_image>(graph, 0u, 0u, VIRT);
    EXPECT_NE(vxGaussian3x3Node(graph, in, smooth), nullptr);
    EXPECT_NE(vxSobel3x3Node(graph, smooth, x, nullptr), nullptr);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(object(x)->format, S016);
    EXPECT_EQ(object(x)->width, 16u);
}
