// The smallest value in a square around each pixel.
#include "kernels/extension/morphology.h"

namespace tvk::openvx {

// Erodes an 8-bit image, with the same frame as dilation. Graph nodes reach zelFilterErode through
// morphologyAll and immediate calls through runMorphologyAtOnce, so its parameters must stay in
// the order both helpers use. Null pointers are turned away before a version is called, while N is
// handed on as given.
ZEL_API s32 zelFilterErode(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelFilterErodeNxNu8), src, width, height, srcStride, N, dst, dstStride);
}

// The side of the square is a scalar of the node, at index 1 here and in vxZelFilterErodeNode.
extern constinit const StockKernelNative g_kernelExtFilterErode{
    .name = "org.khronos.openvx.ext.orv.zel.filter.erode",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_ERODE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // side of the square
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = morphologyAll<zelFilterErode>,
    .describeOutput = morphologyOutputValidator,
    .label = "extFilterErode",
};

VX_EXPORT vx_status vxuTvkExtFilterErode(contextMode mode, vx_context, vx_image input, vx_uint32 size, vx_image output)
{
    // The same function as in the table above, so both kinds of call share one core.
    return runMorphologyAtOnce(zelFilterErode, mode, input, size, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterErode(vx_context context, vx_image src, vx_uint32 windowSize, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterErode, context, src, windowSize, dst);
}

VX_API vx_node vxZelFilterErodeNode(vx_graph graph, vx_image src, vx_uint32 windowSize, vx_image dst)
{
    return makeNode(graph, g_kernelExtFilterErode, {src, windowSize, dst});
}
