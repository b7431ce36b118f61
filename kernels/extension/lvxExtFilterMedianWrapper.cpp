// The middle value of the window around each pixel.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Applies a median filter to an image of 16-bit words, with a window whose width and height are
// chosen apart. Immediate calls are checked in vxuTvkExtFilterMedian, nodes are described by
// g_kernelExtFilterMedian, and both run runFilterMedian. The window passes through all layers as
// two plain numbers, M for the width and N for the height, and is not checked on the way.
ZEL_API s32 zelFilterMedian(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u32 M, u32 N, s16* dst,
                            u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The versions come from ZEL_PORTABLE here, not from ZEL_VERSIONS as in the other filters.
    return callVersion(mode, ZEL_PORTABLE(zelFilterMedianMxNs16), src, width, height, srcStride, M, N, dst, dstStride);
}

static vx_status runFilterMedian(contextMode mode, const Image& in, u32 windowWidth, u32 windowHeight, Image& out)
{
    // Both views have the size of the input, so a larger output is addressed only in an area of
    // that size.
    const auto s = view<s16>(in, in.width, in.height);
    const auto d = view<s16>(out, in.width, in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // The width goes before the height: a window 5 wide and 3 high arrives as M = 5 and N = 3.
        // Both are u32, so the compiler would not notice a swap.
        return zelFilterMedian(m, s.data, in.width, in.height, s.stride, windowWidth, windowHeight, d.data, d.stride);
    });
}

static void extFilterMedianOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // The output must hold words like the input, but it may be larger.
    describeImageAtLeast(output, args.get<Image>(0).width, args.get<Image>(0).height, S016);
}

// Indices 1 and 2 are both VX_TYPE_UINT32, so only their order tells width from height, here as in
// vxZelFilterMedianNode.
extern constinit const StockKernelNative g_kernelExtFilterMedian{
    .name = "org.khronos.openvx.ext.orv.zel.filter.median",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_MEDIAN,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, S016},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // width and height of the window
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {3, VX_OUTPUT, VX_TYPE_IMAGE, S016},
        },
    .run = passAll<runFilterMedian>,
    .describeOutput = extFilterMedianOutputValidator,
    .label = "extFilterMedian",
};

VX_EXPORT vx_status vxuTvkExtFilterMedian(contextMode mode, vx_context, vx_image input, vx_uint32 windowWidth,
                                          vx_uint32 windowHeight, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, S016);
        return runFilterMedian(mode, in, windowWidth, windowHeight, checked(output, S016, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterMedian(vx_context context, vx_image src, vx_uint32 windowWidth, vx_uint32 windowHeight,
                                    vx_image dst)
{
    return runImmediate(vxuTvkExtFilterMedian, context, src, windowWidth, windowHeight, dst);
}

VX_API vx_node vxZelFilterMedianNode(vx_graph graph, vx_image src, vx_uint32 windowWidth, vx_uint32 windowHeight, vx_image dst)
{
    return makeNode(graph, g_kernelExtFilterMedian, {src, windowWidth, windowHeight, dst});
}
