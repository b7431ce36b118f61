// Pixels on edges, along the lines of a grid.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The stride counts pixels of both images: a pair of gradients, and a magnitude.
ZEL_API s32 zelImageDetectEdgePixels(contextMode mode, const s16* gradients, const u32* magnitudes, u32 stride, u32 x, u32 y,
                                     u32 width, u32 height, u32 spacing, f32 threshold, u32 most, u32* found, u32* pixels)
{
    if (!gradients || !magnitudes) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_PORTABLE(zelImageDetectEdgePixelsu8), gradients, magnitudes, stride, x, y, width, height,
                       spacing, threshold, most, found, pixels);
}

namespace {
struct Range {
    u32 start, length;
};
} // namespace

/// The part of a range that the search can use, since it begins at 2 and looks at the neighbours.
static Range searched(u32 start, u32 end, u32 size)
{
    require(end >= start);
    const u32 first = std::max(start, 2u), last = size > first ? size - first - 1 : 0;
    return {first, std::min(end - start, last)};
}

static vx_status runImageDetectEdgePixels(contextMode mode, const Image& gradients, const Image& magnitudes,
                                          const vx_rectangle_t& rect, u32 spacing, f32 threshold, Array& edges)
{
    require(spacing > 0);
    const u32 width = gradients.width / 2, height = gradients.height;
    const Range x = searched(rect.start_x, rect.end_x, width), y = searched(rect.start_y, rect.end_y, height);
    const auto g = view<s16>(gradients, std::size_t(2) * width, height);
    constexpr u32 pixelBytes = sizeof(u32); // of a magnitude, and of a pair of gradients
    const u32 stride = g.stride % pixelBytes ? pixelBytes * width : g.stride;
    const AtStride pairs(g, 2 * width, height, stride);
    const AtStride lengths(view<u32>(magnitudes, width, height), width, height, stride);
    const auto search = [&](contextMode m, vx_coordinates2d_t* places, u32 most, u32* found) {
        return zelImageDetectEdgePixels(m, pairs.data(), lengths.data(), stride / pixelBytes, x.start, y.start, x.length,
                                        y.length, spacing, threshold, most, found, Untyped{places});
    };
    return fillArray<vx_coordinates2d_t>(dspIfMultiplesOf8(mode, {gradients.width}), edges, nullptr, search);
}

static vx_status extZelImageDetectEdgePixelsAll(contextMode mode, const Arguments& args)
{
    const vx_rectangle_t rect{args.value<u32>(2), args.value<u32>(3), args.value<u32>(4), args.value<u32>(5)};
    return runImageDetectEdgePixels(mode, args.get<Image>(0), args.get<Image>(1), rect, args.value<u32>(6), args.value<f32>(7),
                                    args.get<Array>(8));
}

extern constinit const StockKernelNative g_kernelExtZelImageDetectEdgePixels{
    .name = "org.khronos.openvx.ext.orv.zel.image.detect.edge.pixels",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_DETECT_EDGE_PIXELS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, S016},            // gradients, in pairs
            {1, VX_INPUT, VX_TYPE_IMAGE, U032},            // their magnitudes
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // the searched rectangle
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},  // distance of the grid's lines
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // least magnitude
            {8, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
        },
    .run = extZelImageDetectEdgePixelsAll,
    .label = "extZelImageDetectEdgePixels",
};

VX_EXPORT vx_status vxuTvkExtZelImageDetectEdgePixels(contextMode mode, vx_context, vx_image gradients, vx_image magnitudes,
                                                      vx_rectangle_t rect, vx_uint32 spacing, vx_float32 threshold,
                                                      vx_array edges)
{
    return statusOf([&] {
        const Image &pairs = checked(gradients, S016), &lengths = checked(magnitudes, U032);
        return runImageDetectEdgePixels(mode, pairs, lengths, rect, spacing, threshold, checked(edges, VX_TYPE_COORDINATES2D));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageDetectEdgePixels(vx_context context, vx_image gradients, vx_image magnitudes, vx_rectangle_t rect,
                                             vx_uint32 spacing, vx_float32 threshold, vx_array edges)
{
    return runImmediate(vxuTvkExtZelImageDetectEdgePixels, context, gradients, magnitudes, rect, spacing, threshold, edges);
}

VX_API vx_node vxZelImageDetectEdgePixelsNode(vx_graph graph, vx_image gradients, vx_image magnitudes, vx_rectangle_t rect,
                                              vx_uint32 spacing, vx_float32 threshold, vx_array edges)
{
    return makeNode(graph, g_kernelExtZelImageDetectEdgePixels,
                    {gradients, magnitudes, rect.start_x, rect.start_y, rect.end_x, rect.end_y, spacing, threshold, edges});
}
