// Weights the details of a wavelet decomposition by the edges in its small image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Changes the 16-bit values of a wavelet decomposition in place, with weights that depend on the
// edges in its small image. This function checks the pointer and hands all numbers on to the
// implementation for the mode. Graph nodes and immediate calls share runEdgeWeighting, which views
// the whole image. There is no separate output: the result replaces the input, so a caller who
// still needs the old values has to copy them first.
ZEL_API s32 zelEdgeWeighting(contextMode mode, s16* data, u32 width, u32 height, u32 stride, u32 weightBase, u32 edgeLimit,
                             u32 threshold, u32 diagonalThreshold, u32 weightScale)
{
    if (!data) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelEdgeWeightings16), data, width, height, stride, weightBase, edgeLimit, threshold,
                       diagonalThreshold, weightScale);
}

// The image isn't const, since it is both source and result. The five numbers are passed on as
// they are, without limits checked here.
static vx_status runEdgeWeighting(contextMode mode, Image& image, u32 weightBase, u32 edgeLimit, u32 threshold,
                                  u32 diagonalThreshold, u32 weightScale)
{
    const auto details = view<s16>(image, image.width, image.height);
    // Only one width matters, as there is just one image.
    return withFallback(dspIfMultiplesOf8(mode, {image.width}), [&](contextMode m) {
        return zelEdgeWeighting(m, details.data, image.width, image.height, details.stride, weightBase, edgeLimit, threshold,
                                diagonalThreshold, weightScale);
    });
}

// There is no validator for an output, because no parameter is a pure output, and the format of
// the image stands in the list itself. Five parameters in a row have the same type, so neither
// compiler nor graph would notice if two of them were swapped: their order has to match
// runEdgeWeighting.
extern constinit const StockKernelNative g_kernelExtEdgeWeighting{
    .name = "org.khronos.openvx.ext.orv.zel.edgeweighting",
    .enumeration = VX_KERNEL_EXT_ORV_EDGEWEIGHTING,
    .parameters =
        {
            {0, VX_BIDIRECTIONAL, VX_TYPE_IMAGE, S016},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // weight where there are no edges
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // the strongest edge that counts
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // most that a detail loses, if it isn't diagonal
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // and if it is
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // weight for each step of an edge
        },
    .run = passAll<runEdgeWeighting>,
    .label = "extEdgeWeighting",
};

VX_EXPORT vx_status vxuTvkExtEdgeWeighting(contextMode mode, vx_context, vx_image image, vx_uint32 weightBase,
                                           vx_uint32 edgeLimit, vx_uint32 threshold, vx_uint32 diagonalThreshold,
                                           vx_uint32 weightScale)
{
    return statusOf([&] {
        // An image of another format than S016 is refused with VX_ERROR_INVALID_PARAMETERS before
        // its pixels are touched.
        return runEdgeWeighting(mode, checked(image, S016, VX_ERROR_INVALID_PARAMETERS), weightBase, edgeLimit, threshold,
                                diagonalThreshold, weightScale);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// The names differ from those inside: diffLimit is the edgeLimit, threshold1 the threshold for
// details that aren't diagonal, and threshold2 the one for diagonal details. The image called
// edgeMap is the decomposition that gets changed.
VX_API vx_status vxuZelEdgeWeighting(vx_context context, vx_image edgeMap, vx_uint32 weightBase, vx_uint32 diffLimit,
                                     vx_uint32 threshold1, vx_uint32 threshold2, vx_uint32 weightScale)
{
    return runImmediate(vxuTvkExtEdgeWeighting, context, edgeMap, weightBase, diffLimit, threshold1, threshold2, weightScale);
}

VX_API vx_node vxZelEdgeWeightingNode(vx_graph graph, vx_image edgeMap, vx_uint32 weightBase, vx_uint32 diffLimit,
                                      vx_uint32 threshold1, vx_uint32 threshold2, vx_uint32 weightScale)
{
    // The image comes first and then the numbers, in the order of the kernel's parameters 0 to 5.
    return makeNode(graph, g_kernelExtEdgeWeighting, {edgeMap, weightBase, diffLimit, threshold1, threshold2, weightScale});
}
