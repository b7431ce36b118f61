// Gaussian filters of 5x5 and 11x11 pixels.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Smooths an image with a Gaussian kernel of one of two sizes. The 5x5 kernel takes U008, S016 and
// S032, the 11x11 kernel only U008. canFilter states this rule for the validator and the immediate
// call, and the choices in zelFilterGaussian follow it, so the two must change together. Both
// kinds of call meet in runFilterGaussian.
ZEL_API s32 zelFilterGaussian(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, u32 kernel,
                              void* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Each version gets this same last argument; callers have no say in it.
    constexpr s32 blurBorder = 1;
    const auto filter = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride, blurBorder);
    };
    // The order matters: 11x11 on S016 fails this test and is then refused by the next, as its
    // kernel is not 5x5. The switch below thus deals with 5x5 alone.
    if (kernel == VX_EXT_ORV_GAUSSIAN_11x11 && format == U008) return filter(ZEL_VERSIONS(zelFilterGaussian11x11u8));
    if (kernel != VX_EXT_ORV_GAUSSIAN_5x5) return ZELVI_ERROR_BAD_PARAMETER;
    switch (format) {
    case U008: return filter(ZEL_VERSIONS(zelFilterGaussian5x5u8));
    case S016: return filter(ZEL_VERSIONS(zelFilterGaussian5x5s16));
    case S032: return filter(ZEL_VERSIONS(zelFilterGaussian5x5s32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runFilterGaussian(contextMode mode, const Image& in, vx_enum kernel, Image& out)
{
    // The core gets one format for both images, so an output of another format would be written
    // with the wrong pixel size.
    require(in.format == out.format);
    const auto s = pixels(in, in.width, in.height);
    const auto d = pixels(out, in.width, in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelFilterGaussian(m, s.data, in.width, in.height, s.stride, in.format, u32(kernel), d.data, d.stride);
    });
}

static bool canFilter(const Image& in, vx_enum kernel)
{
    if (kernel == VX_EXT_ORV_GAUSSIAN_5x5) return isPacked(in, {U008, S016, S032});
    return kernel == VX_EXT_ORV_GAUSSIAN_11x11 && isPacked(in, {U008});
}

static void extFilterGaussianInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, S016, S032}));
    require(canFilter(in, args.value<vx_enum>(1)));
}

// Both images leave their format open here. The input validator limits the first, and the output
// is described by describeLikeFirst, in keeping with the equal formats that runFilterGaussian
// requires.
extern constinit const StockKernelNative g_kernelExtFilterGaussian{
    .name = "org.khronos.openvx.ext.orv.zel.filter.gaussian",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_GAUSSIAN,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // kernel
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runFilterGaussian>,
    .checkInputs = extFilterGaussianInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "extFilterGaussian",
};

VX_EXPORT vx_status vxuTvkExtFilterGaussian(contextMode mode, vx_context, vx_image input, vx_enum kernel, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        // Comes before the output is checked, so an input that the kernel cannot take is reported
        // first, as VX_ERROR_INVALID_FORMAT.
        require(canFilter(in, kernel), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output, in.format, VX_ERROR_INVALID_PARAMETERS);
        require(sameSize(in, out));
        return runFilterGaussian(mode, in, kernel, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterGaussian(vx_context context, vx_image src, vx_enum kernelSize, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterGaussian, context, src, kernelSize, dst);
}

VX_API vx_node vxZelFilterGaussianNode(vx_graph graph, vx_image src, vx_enum kernelSize, vx_image dst)
{
    return makeNode(graph, g_kernelExtFilterGaussian, {src, kernelSize, dst});
}
