// Makes an image larger, in one of several ways.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Enlarges 8-bit images with the function that the method selects: one doubles both sides, the
// other two go to the size of the output. Immediate calls and graph nodes both end in runScaleUp,
// which takes views of the pixels and hands them to zelScaleUp through withFallback. In a graph,
// the validators look at the method and the output size first. The immediate path has no such test
// of the method, so there zelScaleUp itself refuses an unknown one.
ZEL_API s32 zelScaleUp(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 method, u8* dst,
                       u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    switch (method) {
    case VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5:
        // This function gets no output size, because it follows from the source: 100 x 50 becomes
        // 200 x 100. The caller must provide that room.
        return callVersion(mode, ZEL_VERSIONS(zelScaleUpBy2Gaussian5x5u8), src, srcWidth, srcHeight, srcStride, dst, dstStride);
    case VX_EXT_ORV_UPSCALE_POLY:
        return callVersion(mode, ZEL_VERSIONS(zelScaleUpPolyu8), src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight,
                           dstStride);
    case VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED:
        // Two neighbouring bytes make one pair, and the function counts pairs. So 101 bytes give
        // 50 pairs, and the last byte is left out. The strides are passed on unchanged.
        if (srcWidth < 2 || dstWidth < 2) break; // not even one pair
        return callVersion(mode, ZEL_VERSIONS(zelScaleUpPolyInterleaveu8), src, srcWidth / 2, srcHeight, srcStride, dst,
                           dstWidth / 2, dstHeight, dstStride);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runScaleUp(contextMode mode, const Image& in, vx_enum method, Image& out)
{
    require(out.format == in.format);
    const bool doubles = method == VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5;
    const auto s = pixels(in, in.width, in.height);
    // When doubling, the view is asked for twice the source size instead of the output's own,
    // since the function isn't told how large the output is.
    const auto d = pixels(out, doubles ? 2 * in.width : out.width, doubles ? 2 * in.height : out.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelScaleUp(m, s.data, in.width, in.height, s.stride, u32(method), d.data, out.width, out.height, d.stride);
    });
}

static void extScaleUpInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(1);
    // This holds only as long as the Gaussian method has the lowest number and the interleaved one
    // the highest.
    require(method >= VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5 && method <= VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED);
}

static void extScaleUpOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    if (args.value<vx_enum>(1) == VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5)
        describeImageAtLeast(output, 2 * in.width, 2 * in.height, U008);
    // For the other two methods nothing gives a size, so the output must already have one.
    require(output.imageWidth && output.imageHeight);
}

extern constinit const StockKernelNative g_kernelExtZelScaleUp{
    .name = "org.khronos.openvx.ext.orv.zel.upscale",
    .enumeration = VX_KERNEL_EXT_ORV_UPSCALE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // method
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runScaleUp>,
    .checkInputs = extScaleUpInputValidator,
    .describeOutput = extScaleUpOutputValidator,
    .label = "extScaleUp",
};

VX_EXPORT vx_status vxuTvkExtZelScaleUp(contextMode mode, vx_context, vx_image src, vx_enum method, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        return runScaleUp(mode, in, method, checked(dst));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelScaleUp(vx_context context, vx_image src, vx_enum method, vx_image dst)
{
    return runImmediate(vxuTvkExtZelScaleUp, context, src, method, dst);
}

VX_API vx_node vxZelScaleUpNode(vx_graph graph, vx_image src, vx_enum method, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelScaleUp, {src, method, dst});
}
