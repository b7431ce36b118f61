// The kernels that fetch each pixel from another place. The functions of the vision library say what is right.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/matrix.h"
#include "framework/data/remap.h"
#include "tests/support/pixel_kernels.h"
#include "vision/core/rows.h"

using namespace tvk::openvx;

namespace {

struct KernelWarps : PixelKernelTest {
    KernelWarps() { context.immediateBorder = {VX_BORDER_CONSTANT, {.U8 = 200}}; }

    static vx_node withBorder(vx_node node)
    {
        if (node) object(node)->border = object(node)->context->immediateBorder;
        return node;
    }
    static u8* first(const Image& image) { return image.planes[0].data; }
    static u32 stride(const Image& image) { return u32(image.planes[0].strideY); }

    vx_image image(u32 width, u32 height, u32 format = U008) { return create<vx_image>(c, width, height, format); }
    vx_matrix matrix(vx_size columns, vx_size rows, std::initializer_list<f32> values, u32 type = VX_TYPE_FLOAT32)
    {
        const vx_matrix handle = create<vx_matrix>(c, type, columns, rows);
        std::memcpy(object(handle)->storage.data(), values.begin(), values.size() * sizeof(f32));
        return handle;
    }
    vx_remap table(u32 sourceWidth, u32 sourceHeight, u32 width, u32 height)
    {
        const vx_remap handle = vxCreateRemap(c, sourceWidth, sourceHeight, width, height);
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                object(handle)->setPoint(x, y, 0.9f * f32(x) + 0.3f * f32(y) - 1, 1.1f * f32(y) + 0.5f);
        return handle;
    }
    vx_status verify(vx_node node) { return node ? object(node)->graph->verify() : VX_ERROR_INVALID_NODE; }

    const vx_context c = handleOf<vx_context>(&context);
};

constexpr struct {
    u32 width, height;
} sizes[] = {{1, 1}, {7, 9}, {104, 11}};
constexpr vx_enum types[] = {VX_INTERPOLATION_NEAREST_NEIGHBOR, VX_INTERPOLATION_BILINEAR};

zelInterpolationType interpolationOf(vx_enum type)
{
    return type == VX_INTERPOLATION_BILINEAR ? ZELVI_INTERP_BILINEAR : ZELVI_INTERP_NEAREST;
}

} // namespace

TEST_F(KernelWarps, WarpByMatrices)
{
    const vx_matrix affine = matrix(2, 3, {0.9f, 0.1f, -0.2f, 1.1f, 5, 2.5f});
    const vx_matrix perspective = matrix(3, 3, {0.9f, 0.1f, 0.001f, -0.2f, 1.1f, 0.002f, 5, 2.5f, 1});
    static constexpr f32 affineRows[] = {0.9f, -0.2f, 5, 0.1f, 1.1f, 2.5f};
    static constexpr f32 perspectiveRows[] = {0.9f, -0.2f, 5, 0.1f, 1.1f, 2.5f, 0.001f, 0.002f, 1};
    for (const vx_enum type : types)
        for (const auto [width, height] : sizes) {
            checkShapes(
                {{U008, 40, 24}, {U008, width, height}},
                [=](vx_graph graph, const vx_image* in, vx_image out) {
                    return withBorder(vxWarpAffineNode(graph, in[0], affine, type, out));
                },
                [=](vx_context context, const vx_image* in, vx_image out) {
                    return vxuWarpAffine(context, in[0], affine, type, out);
                },
                [=](const Images& images, bool) {
                    const Image &in = *images[0], &out = *images[1];
                    zelTransformAffineClippedu8_v3C(first(in), 40, 24, stride(in), affineRows, first(out), width, height,
                                                    stride(out), nullptr, interpolationOf(type), ZELVI_BORDER_CONSTANT, 200);
                });
            checkShapes(
                {{U008, 40, 24}, {U008, width, height}},
                [=](vx_graph graph, const vx_image* in, vx_image out) {
                    return withBorder(vxWarpPerspectiveNode(graph, in[0], perspective, type, out));
                },
                [=](vx_context context, const vx_image* in, vx_image out) {
                    return vxuWarpPerspective(context, in[0], perspective, type, out);
                },
                [=, this](const Images& images, bool isPortable) {
                    const Image &in = *images[0], &out = *images[1];
                    const auto warp = isPortable || dspAnswers ? zelWarpPerspectiveu8_v4C : zelWarpPerspectiveu8_v4V;
                    warp(first(in), 40, 24, stride(in), first(out), width, height, stride(out), perspectiveRows,
                         interpolationOf(type), ZELVI_BORDER_CONSTANT, 200);
                });
        }
}

/// The output may be larger than the table, and smaller.
TEST_F(KernelWarps, RemapByTables)
{
    constexpr std::pair<u32, u32> surpluses[] = {{0, 0}, {1, 0}, {0, 3}, {1, 3}}; // rows of the output, columns of the table
    for (const vx_enum type : types)
        for (const auto [width, height] : sizes)
            for (const auto& [more, morePoints] : surpluses) {
                const vx_remap points = table(40, 24, width + morePoints, height);
                const vx_remap exact = table(40, 24, width, height); // for a graph
                const auto makeNode = [=](vx_graph graph, const vx_image* in, vx_image out) {
                    return withBorder(vxRemapNode(graph, in[0], exact, type, out));
                };
                const auto runNow = [=](vx_context context, const vx_image* in, vx_image out) {
                    return vxuRemap(context, in[0], points, type, out);
                };
                checkShapes(
                    {{U008, 40, 24}, {U008, width, height + more}},
                    [=](vx_graph graph, const vx_image* in, vx_image out) {
                        if (!more) return makeNode(graph, in, out);
                        const vx_rectangle_t part = {0, 0, width, height}; // a graph wants the exact size
                        return makeNode(graph, in, vxCreateImageFromROI(out, &part));
                    },
                    runNow,
                    [=](const Images& images, bool) {
                        const Image &in = *images[0], &out = *images[1];
                        zelRemapu8_v2C(first(in), 40, 24, stride(in), first(out), width, height, stride(out), object(exact)->xs,
                                       object(exact)->ys, 4 * width, interpolationOf(type), ZELVI_BORDER_CONSTANT, 200);
                    });
            }
}

TEST_F(KernelWarps, TakeElementsInTheirOrder)
{
    const vx_image in = image(20, 10), out = image(4, 4);
    for (u32 i = 0; i < 200; ++i) *object(in)->planes[0].at(i % 20, i / 20) = u8(i);
    const auto pixel = [&](u32 x, u32 y) { return *object(out)->planes[0].at(x, y); };
    EXPECT_EQ(vxuWarpAffine(c, in, matrix(2, 3, {1, 0, 0, 1, 5, 2}), VX_INTERPOLATION_BILINEAR, out), VX_SUCCESS);
    EXPECT_EQ(pixel(1, 3), 106);
    EXPECT_EQ(vxuWarpPerspective(c, in, matrix(3, 3, {1, 0, 0, 0, 1, 0, 5, 2, 1}), VX_INTERPOLATION_BILINEAR, out), VX_SUCCESS);
    EXPECT_EQ(pixel(1, 3), 106);
    const vx_remap points = table(20, 10, 4, 4);
    object(points)->setPoint(1, 3, 2.5f, 1);
    EXPECT_EQ(vxuRemap(c, in, points, VX_INTERPOLATION_NEAREST_NEIGHBOR, out), VX_SUCCESS);
    EXPECT_EQ(pixel(1, 3), 23);
}

TEST_F(KernelWarps, RefuseWhatDoesNotFit)
{
    constexpr vx_enum bilinear = VX_INTERPOLATION_BILINEAR, area = VX_INTERPOLATION_AREA;
    const vx_image bytes = image(20, 10), words = image(20, 10, S016), low = image(20, 9);
    const vx_matrix affine = matrix(2, 3, {}), turned = matrix(3, 2, {}), square = matrix(3, 3, {});
    const vx_matrix whole = matrix(2, 3, {}, VX_TYPE_INT32);
    const vx_remap points = table(20, 10, 20, 10), others = table(10, 10, 20, 10);
    for (const vx_matrix wrong : {turned, square, whole})
        EXPECT_EQ(vxuWarpAffine(c, bytes, wrong, bilinear, bytes), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuWarpPerspective(c, bytes, affine, bilinear, low), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuWarpPerspective(c, bytes, nullptr, bilinear, low), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuWarpAffine(c, words, affine, bilinear, low), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuWarpAffine(c, bytes, affine, bilinear, words), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuRemap(c, bytes, nullptr, area, low), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuRemap(c, bytes, points, area, low), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(vxuRemap(c, bytes, points, bilinear, image(0, 0)), VX_ERROR_INVALID_PARAMETERS);

    const auto graph = [&] { return handleOf<vx_graph>(&context.enrol(std::make_unique<Graph>(&context))); };
    const auto open = [](vx_graph graph) { return vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT); };
    const vx_graph withSize = graph(), without = graph();
    EXPECT_EQ(verify(vxRemapNode(withSize, bytes, points, bilinear, open(withSize))), VX_SUCCESS);
    for (const vx_node node : {
             vxWarpAffineNode(graph(), bytes, turned, bilinear, low),
             vxWarpAffineNode(graph(), bytes, affine, area, low),
             vxWarpAffineNode(without, bytes, affine, bilinear, open(without)),
             vxWarpPerspectiveNode(graph(), bytes, affine, bilinear, low),
             vxRemapNode(graph(), bytes, points, area, image(20, 10)),
             vxRemapNode(graph(), bytes, points, bilinear, low),
             vxRemapNode(graph(), bytes, others, bilinear, image(20, 10)),
         })
        EXPECT_EQ(verify(node), VX_ERROR_INVALID_GRAPH);
}
