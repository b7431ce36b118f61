// The kernels that make an image from the pixels around each pixel, or from all of them.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/matrix.h"
#include "framework/data/threshold.h"
#include "tests/support/pixel_kernels.h"
#include "vision/core/rows.h"
#include <map>

using namespace tvk::openvx;

namespace {

struct KernelFilters : PixelKernelTest {
    KernelFilters() { context.immediateBorder = {VX_BORDER_CONSTANT, {.U8 = 200}}; }

    /// Runs a kernel everywhere, in images of different sizes. `work` does what it should do.
    template <class MakeNode, class RunNow, class Work>
    void checkFilter(u32 format, MakeNode makeNode, RunNow runNow, Work work)
    {
        constexpr std::pair<u32, u32> sizes[] = {{1, 1}, {1, 9}, {2, 2}, {5, 3}, {47, 3}, {104, 11}, {128, 5}};
        for (const auto& [width, height] : sizes)
            checkShapes(
                {{U008, width, height}, {format, width, height}},
                [&](vx_graph graph, const vx_image* in, vx_image out) {
                    const vx_node node = makeNode(graph, in[0], out);
                    if (node) object(node)->border = context.immediateBorder;
                    return node;
                },
                [&](vx_context, const vx_image* in, vx_image out) { return runNow(c, in[0], out); },
                [&](const Images& images, bool isPortable) { work(*images[0], *images[1], isPortable); });
    }

    vx_image image(u32 format, u32 width = 16, u32 height = 4) { return create<vx_image>(c, width, height, format); }
    vx_graph newGraph() { return handleOf<vx_graph>(&context.enrol(std::make_unique<Graph>(&context))); }

    const vx_context c = handleOf<vx_context>(&context);
};

u8* first(const Image& image) { return image.planes[0].data; }
u32 stride(const Image& image) { return u32(image.planes[0].strideY); }
u8& pixel(const Image& image, u32 x, u32 y) { return *image.planes[0].at(x, y); }

/// Leaves the pixels at the edges as they are.
template <class Formula> void eachInside(const Image& out, u32 left, u32 top, u32 right, u32 bottom, Formula formula)
{
    for (u32 y = top; y + bottom < out.height; ++y)
        for (u32 x = left; x + right < out.width; ++x) pixel(out, x, y) = u8(formula(x, y));
}

} // namespace

// ---- Kernels that leave the work to the vision library ---------------------------------------

TEST_F(KernelFilters, WorkOn3x3Pixels)
{
    const struct {
        vx_node (*makeNode)(vx_graph, vx_image, vx_image);
        vx_status (*runNow)(vx_context, vx_image, vx_image);
        decltype(zelFilterErode3x3u8_v3C)* filter;
    } cases[] = {{vxBox3x3Node, vxuBox3x3, zelBoxFilter3x3u8_v2C},
                 {vxGaussian3x3Node, vxuGaussian3x3, zelFilterGaussian3x3u8_v3C},
                 {vxMedian3x3Node, vxuMedian3x3, zelFilterMedian3x3u8_v3C},
                 {vxDilate3x3Node, vxuDilate3x3, zelFilterDilate3x3u8_v3C},
                 {vxErode3x3Node, vxuErode3x3, zelFilterErode3x3u8_v3C}};
    for (const auto& test : cases)
        checkFilter(U008, test.makeNode, test.runNow, [&](const Image& in, const Image& out, bool) {
            test.filter(first(in), in.width, in.height, stride(in), first(out), stride(out), ZELVI_BORDER_CONSTANT, 200);
        });

    context.immediateBorder = {VX_BORDER_UNDEFINED, {}};
    for (const auto& test : {cases[0], cases[2]}) // the next kernel shall find no edges in the frame
        checkFilter(U008, test.makeNode, test.runNow, [&](const Image& in, const Image& out, bool) {
            test.filter(first(in), in.width, in.height, stride(in), first(out), stride(out), ZELVI_BORDER_REPLICATE, 0);
        });
}

TEST_F(KernelFilters, MakeOneGradientOrBoth)
{
    context.immediateBorder = {VX_BORDER_UNDEFINED, {}}; // like that of the nodes
    for (const bool wantsX : {true, false})
        for (const u32 width : {3u, 47u, 104u})
            checkShapes(
                {{U008, width, 5}, {S016, width, 5}},
                [&](vx_graph graph, const vx_image* in, vx_image out) {
                    return vxSobel3x3Node(graph, in[0], wantsX ? out : nullptr, wantsX ? nullptr : out);
                },
                [&](vx_context, const vx_image* in, vx_image out) {
                    const vx_image other = image(S016, width, 5);
                    return vxuSobel3x3(c, in[0], wantsX ? out : other, wantsX ? other : out);
                },
                [&](const Images& images, bool) {
                    const Image &in = *images[0], &out = *images[1];
                    s16* const gradient = reinterpret_cast<s16*>(first(out));
                    zelFilterSobel3x3u8s16C(first(in), in.width, in.height, stride(in), wantsX ? gradient : nullptr,
                                            wantsX ? nullptr : gradient, stride(out), ZELVI_BORDER_UNDEFINED, 0);
                });
}

TEST_F(KernelFilters, FindEdges)
{
    const vx_threshold threshold = vxCreateThreshold(c, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_INT16);
    object(threshold)->lower = 300;
    object(threshold)->upper = 700;
    for (const vx_enum norm : {VX_NORM_L1, VX_NORM_L2})
        checkFilter(
            U008,
            [&](vx_graph graph, vx_image in, vx_image out) {
                return vxCannyEdgeDetectorNode(graph, in, threshold, 3, norm, out);
            },
            [&](vx_context, vx_image in, vx_image out) { return vxuCannyEdgeDetector(c, in, threshold, 3, norm, out); },
            [&](const Image& in, const Image& out, bool) {
                std::vector<s16> x(in.width * in.height), y(x);
                zelFilterCannyu8C(first(in), in.width, in.height, stride(in), 3, 300, 700,
                                  norm == VX_NORM_L2 ? ZELVI_NORM_L2 : ZELVI_NORM_L1, first(out), stride(out), x.data(),
                                  y.data(), 2 * in.width);
            });
}

/// Gradients are larger than the pixels that a threshold for words is made for.
TEST_F(KernelFilters, FindNoEdgesBelowLargeLimits)
{
    const vx_image in = image(U008, 16, 16), out = image(U008, 16, 16);
    for (u32 y = 0; y < 16; ++y)
        for (u32 x = 0; x < 16; ++x) pixel(*object(in), x, y) = x < 8 ? 0 : 45; // a gradient of 28800
    const vx_threshold threshold = vxCreateThresholdForImage(c, VX_THRESHOLD_TYPE_RANGE, S016, U008);
    for (const auto& [upper, edge] : {std::pair(20000, 255), {40000, 0}}) {
        vx_pixel_value_t from = {.S32 = 10000}, to = {.S32 = upper};
        vxCopyThresholdRange(threshold, &from, &to, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        EXPECT_EQ(vxuCannyEdgeDetector(c, in, threshold, 7, VX_NORM_L1, out), VX_SUCCESS);
        EXPECT_EQ(std::max(pixel(*object(out), 7, 8), pixel(*object(out), 8, 8)), edge);
    }
}

// ---- Kernels with work of their own ----------------------------------------------------------

TEST_F(KernelFilters, ChooseUnderAMask)
{
    const vx_matrix mask = vxCreateMatrix(c, VX_TYPE_UINT8, 5, 3);
    const u8 selected[15] = {0, 1, 0, 0, 9, 1, 1, 1, 0, 0, 0, 0, 255, 0, 0};
    std::copy_n(selected, 15, object(mask)->storage.data());
    object(mask)->origin = {1, 2};
    const struct {
        vx_enum function;
        u32 rank;
    } cases[] = {{VX_NONLINEAR_FILTER_MIN, 0}, {VX_NONLINEAR_FILTER_MAX, 5}, {VX_NONLINEAR_FILTER_MEDIAN, 3}};
    const auto checkWithBorder = [&](vx_enum function, u32 rank, vx_enum border) {
        context.immediateBorder.mode = border;
        const auto at = [=](const Image& image, s32 x, s32 y) {
            const s32 right = s32(image.width) - 1, bottom = s32(image.height) - 1;
            const bool isOutside = x < 0 || y < 0 || x > right || y > bottom;
            return isOutside && border == VX_BORDER_CONSTANT
                       ? u8(200)
                       : pixel(image, u32(std::clamp(x, 0, right)), u32(std::clamp(y, 0, bottom)));
        };
        checkFilter(
            U008,
            [&](vx_graph graph, vx_image in, vx_image out) { return vxNonLinearFilterNode(graph, function, in, mask, out); },
            [&](vx_context, vx_image in, vx_image out) { return vxuNonLinearFilter(c, function, in, mask, out); },
            [&](const Image& in, const Image& out, bool) {
                eachInside(out, 0, 0, 0, 0, [&](u32 x, u32 y) {
                    std::vector<u8> pixels;
                    for (s32 i = 0; i < 15; ++i)
                        if (selected[i]) pixels.push_back(at(in, s32(x) - 1 + i % 5, s32(y) - 2 + i / 5));
                    std::sort(pixels.begin(), pixels.end());
                    return pixels[rank];
                });
            });
    };
    for (const auto& test : cases)
        for (const vx_enum border : {VX_BORDER_UNDEFINED, VX_BORDER_CONSTANT, VX_BORDER_REPLICATE})
            checkWithBorder(test.function, test.rank, border);
}

TEST_F(KernelFilters, MakePatterns)
{
    const struct {
        vx_enum format;
        vx_int8 size;
        s32 corner;
    } cases[] = {{VX_LBP, 3, 1}, {VX_LBP, 5, 1}, {VX_MLBP, 5, 2}, {VX_ULBP, 3, 1}, {VX_ULBP, 5, 1}};
    for (const auto& test : cases) {
        const s32 near = test.corner, far = test.size / 2;
        const s32 ring[8][2] = {{-near, -near}, {0, -far}, {near, -near}, {far, 0},
                                {near, near},   {0, far},  {-near, near}, {-far, 0}};
        checkFilter(
            U008, [&](vx_graph g, vx_image in, vx_image out) { return vxLBPNode(g, in, test.format, test.size, out); },
            [&](vx_context, vx_image in, vx_image out) { return vxuLBP(c, in, test.format, test.size, out); },
            [&](const Image& in, const Image& out, bool isPortable) {
                const u32 edge = test.format == VX_ULBP && !isPortable ? 0 : u32(far);
                eachInside(out, edge, u32(far), edge, u32(far), [&](u32 x, u32 y) {
                    u32 pixels[8], sum = 1, code = 0, changes = 0;
                    for (int i = 0; i < 8; ++i) {
                        const u32 column = x + u32(ring[i][0]);
                        sum += pixels[i] = column < in.width ? pixel(in, column, y + u32(ring[i][1])) : 0;
                    }
                    const u32 limit = test.format == VX_MLBP ? sum / 8 + 1 : pixel(in, x, y);
                    for (int i = 0; i < 8; ++i) code |= u32(pixels[i] >= limit) << i;
                    for (int i = 0; i < 8; ++i) changes += (code >> i & 1) != (code >> (i + 1) % 8 & 1);
                    return test.format == VX_ULBP && changes > 2 ? 9 : code;
                });
            });
    }
}

TEST_F(KernelFilters, SumWholeImages)
{
    checkFilter(U032, vxIntegralImageNode, vxuIntegralImage, [](const Image& in, const Image& out, bool) {
        for (u32 y = 0; y < in.height; ++y)
            for (u32 x = 0, row = 0; x < in.width; ++x) {
                const auto sum = [&](u32 y) -> u32& { return *reinterpret_cast<u32*>(out.planes[0].at(x, y)); };
                row += pixel(in, x, y);
                sum(y) = row + (y ? sum(y - 1) : 0);
            }
    });
}

TEST_F(KernelFilters, SpreadValues)
{
    checkFilter(U008, vxEqualizeHistNode, vxuEqualizeHist, [](const Image& in, const Image& out, bool) {
        std::map<u8, u32> counts;
        eachInside(out, 0, 0, 0, 0, [&](u32 x, u32 y) { return ++counts[pixel(in, x, y)]; });
        const u32 darkest = counts.begin()->second, others = in.width * in.height - darkest;
        eachInside(out, 0, 0, 0, 0, [&](u32 x, u32 y) {
            u32 brighter = 0; // than the darkest, up to this one
            for (const auto& [value, count] : counts) brighter += value <= pixel(in, x, y) ? count : 0;
            return others ? u8(f32(brighter - darkest) / f32(others) * 255 + 0.5f) : pixel(in, x, y);
        });
    });
}

/// No target writes between other pixels.
TEST_F(KernelFilters, RefuseGapsBetweenPixels)
{
    std::vector<u8> memory(2 * 16 * 4, 7);
    void* start = memory.data();
    const vx_imagepatch_addressing_t layout{16, 4, 2, 32, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    const vx_image in = image(U008), out = vxCreateImageFromHandle(c, VX_DF_IMAGE_U8, &layout, &start, VX_MEMORY_TYPE_HOST);
    const auto answering = serveDsp();
    for (const u64 target : {tvk::graph::runnerCpu, tvk::graph::runnerDsp}) {
        context.immediateTarget = target;
        EXPECT_NE(vxuEqualizeHist(c, in, out), VX_SUCCESS);
        EXPECT_NE(vxuLBP(c, in, VX_LBP, 3, out), VX_SUCCESS);
        EXPECT_NE(vxuNonMaxSuppression(c, in, nullptr, 3, out), VX_SUCCESS);
    }
    EXPECT_EQ(memory, std::vector<u8>(memory.size(), 7));
}

/// The DSP may have written before it fails.
TEST_F(KernelFilters, GiveTheResultOfTheCpuInPlace)
{
    const decltype(PixelKernel::runNow) functions[] = {PIXEL_AT_ONCE(vxuEqualizeHist(context, out, out)),
                                                       PIXEL_AT_ONCE(vxuLBP(context, out, VX_ULBP, 3, out)),
                                                       PIXEL_AT_ONCE(vxuNonMaxSuppression(context, out, nullptr, 3, out))};
    const auto spoiling = serveDsp(true);
    for (const auto& function : functions) {
        std::vector<u8> results[2];
        for (const u64 target : {tvk::graph::runnerCpu, tvk::graph::runnerDsp}) {
            context.immediateTarget = target;
            const vx_image changed = image(U008);
            Buffer& pixels = object(changed)->storage;
            for (std::size_t i = 0; i < pixels.size(); ++i) pixels.data()[i] = u8(i * i);
            EXPECT_EQ(function(c, nullptr, changed), VX_SUCCESS);
            results[target == tvk::graph::runnerDsp].assign(pixels.begin(), pixels.end());
        }
        EXPECT_EQ(results[0], results[1]) << "function " << &function - functions;
    }
}

// ---- Arguments -------------------------------------------------------------------------------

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

    EXPECT_EQ(vxuIntegralImage(c, bytes, words), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuEqualizeHist(c, bytes, small), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLBP(c, bytes, VX_LBP, 4, large), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLBP(c, bytes, VX_LBP, 3, small), VX_ERROR_INVALID_PARAMETERS);

    const vx_matrix mask = vxCreateMatrix(c, VX_TYPE_UINT8, 3, 3), wide = vxCreateMatrix(c, VX_TYPE_UINT8, 10, 3);
    std::fill_n(object(mask)->storage.data(), 9, 0);
    EXPECT_EQ(vxuNonLinearFilter(c, 0, bytes, mask, large), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuNonLinearFilter(c, VX_NONLINEAR_FILTER_MIN, bytes, wide, large), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuNonLinearFilter(c, VX_NONLINEAR_FILTER_MIN, bytes, mask, large), ZELVI_ERROR_BAD_PARAMETER); // it is empty
    *object(mask)->storage.data() = 1;
    object(mask)->origin = {3, 0};
    EXPECT_EQ(vxuNonLinearFilter(c, VX_NONLINEAR_FILTER_MIN, bytes, mask, large), ZELVI_ERROR_BAD_PARAMETER);

    const vx_threshold range = vxCreateThreshold(c, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_UINT8);
    const vx_threshold binary = vxCreateThreshold(c, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    EXPECT_EQ(vxuCannyEdgeDetector(c, bytes, range, 4, VX_NORM_L1, bytes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuCannyEdgeDetector(c, bytes, range, 3, 0, bytes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuCannyEdgeDetector(c, bytes, binary, 3, VX_NORM_L1, bytes), VX_ERROR_INVALID_FORMAT);
    const auto verify = [&](auto makeNode) {
        const vx_graph graph = newGraph();
        EXPECT_NE(makeNode(graph), nullptr);
        return vxVerifyGraph(graph);
    };
    const vx_status refused = VX_ERROR_INVALID_GRAPH;
    const vx_enum smallest = VX_NONLINEAR_FILTER_MIN;
    EXPECT_EQ(verify([&](vx_graph g) { return vxCannyEdgeDetectorNode(g, words, range, 3, VX_NORM_L1, bytes); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxCannyEdgeDetectorNode(g, bytes, binary, 3, VX_NORM_L1, bytes); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxLBPNode(g, bytes, VX_MLBP, 3, bytes); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxNonLinearFilterNode(g, smallest, bytes, wide, bytes); }), refused);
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

/// Outputs have room for each pixel, or nothing is written. Open ones get it.
TEST_F(KernelFilters, NeedRoomForEachPixel)
{
    static vx_matrix mask;
    static vx_threshold range;
    static vx_convolution weights;
    mask = vxCreateMatrix(c, VX_TYPE_UINT8, 3, 3);
    range = vxCreateThreshold(c, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_UINT8);
    weights = vxCreateConvolution(c, 3, 3);
    std::fill_n(object(mask)->storage.data(), 9, 1);
    const struct {
        const char* name;
        u32 format;
        decltype(PixelKernel::makeNode) makeNode;
        decltype(PixelKernel::runNow) runNow;
    } cases[] = {
        {"box", U008, PIXEL_CALLS(Box3x3, in[0])},
        {"Gaussian", U008, PIXEL_CALLS(Gaussian3x3, in[0])},
        {"median", U008, PIXEL_CALLS(Median3x3, in[0])},
        {"dilation", U008, PIXEL_CALLS(Dilate3x3, in[0])},
        {"erosion", U008, PIXEL_CALLS(Erode3x3, in[0])},
        {"gradient", S016, PIXEL_NODE(vxSobel3x3Node(graph, in[0], out, nullptr)),
         PIXEL_AT_ONCE(vxuSobel3x3(context, in[0], out, out))},
        {"convolution", S016, PIXEL_CALLS(Convolve, in[0], weights)},
        {"non-linear", U008, PIXEL_CALLS(NonLinearFilter, VX_NONLINEAR_FILTER_MAX, in[0], mask)},
        {"edges", U008, PIXEL_CALLS(CannyEdgeDetector, in[0], range, 3, VX_NORM_L1)},
        {"patterns", U008, PIXEL_CALLS(LBP, in[0], VX_LBP, 3)},
        {"sums", U032, PIXEL_CALLS(IntegralImage, in[0])},
        {"equalized", U008, PIXEL_CALLS(EqualizeHist, in[0])},
        {"suppression", U008, PIXEL_CALLS(NonMaxSuppression, in[0], nullptr, 3)},
    };
    const vx_image in = image(U008);
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        for (const auto& [width, height] : {std::pair(15u, 4u), {16u, 3u}}) {
            const vx_image small = image(test.format, width, height);
            Buffer& pixels = object(small)->storage;
            std::fill(pixels.begin(), pixels.end(), 7);
            EXPECT_NE(test.runNow(c, &in, small), VX_SUCCESS);
            const vx_graph graph = newGraph();
            EXPECT_NE(test.makeNode(graph, &in, small), nullptr);
            EXPECT_NE(vxProcessGraph(graph), VX_SUCCESS);
            EXPECT_EQ(std::count(pixels.begin(), pixels.end(), 7), pixels.end() - pixels.begin());
        }
        const vx_graph graph = newGraph();
        const vx_image open = create<vx_image>(graph, 0u, 0u, VIRT);
        EXPECT_NE(test.makeNode(graph, &in, open), nullptr);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        const Image& made = *object(open);
        EXPECT_EQ(std::tuple(made.width, made.height, made.format), std::tuple(16u, 4u, test.format));
    }
}
