// The largest value in a square around each pixel.
#include "kernels/extension/morphology.h"

namespace tvk::openvx {

// Dilates an 8-bit image. zelFilterDilate is the one part that differs from erosion: the node gets
// it as the template argument of morphologyAll, the immediate call as the first argument of
// runMorphologyAtOnce. Its parameter list must therefore suit both helpers.
ZEL_API s32 zelFilterDilate(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst,
                            u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelFilterDilateNxNu8), src, width, height, srcStride, N, dst, dstStride);
}

// The entries keep the order of the list in vxZelFilterDilateNode: source, side, destination.
extern constinit const StockKernelNative g_kernelExtFilterDilate{
    .name = "org.khronos.openvx.ext.orv.zel.filter.dilate",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_DILATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // side of the square
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = morphologyAll<zelFilterDilate>,
    .describeOutput = morphologyOutputValidator,
    .label = "extFilterDilate",
};

VX_EXPORT vx_status vxuTvkExtFilterDilate(contextMode mode, vx_context, vx_image input, vx_uint32 size, vx_image output)
{
    // The handles go on unchecked from here, and the context is not used, so this filter takes no
    // border from it.
    return runMorphologyAtOnce(zelFilterDilate, mode, input, size, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterDilate(vx_context context, vx_image src, vx_uint32 windowSize, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterDilate, context, src, windowSize, dst);
}

VX_API vx_node vxZelFilterDilateNode(vx_graph graph, vx_image src, vx_uint32 windowSize, vx_image dst)
{
    return makeNode(graph, g_kernelExtFilterDilate, {src, windowSize, dst});
}
