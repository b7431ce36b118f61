// The convolution of two images, where the second lies inside the first.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Convolves a 16-bit image with a second one and gives 32-bit sums, just for the places where the
// second lies wholly inside the first. The result is therefore smaller than the input by the
// kernel's size less one in each dimension. Graph nodes and immediate calls both reach this
// function through runConvValid. Before that each of them has to check that the first image covers
// the second, since the output's size comes from an unsigned subtraction.
ZEL_API s32 zelConvValid(contextMode mode, const s16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s16* kernel,
                         u32 kernelWidth, u32 kernelHeight, u32 kernelStride, s32* dst, u32 dstStride)
{
    if (!src || !kernel || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelConvValids16), src, srcWidth, srcHeight, srcStride, kernel, kernelWidth,
                       kernelHeight, kernelStride, dst, dstStride);
}

static vx_status runConvValid(contextMode mode, const Image& in, const Image& kernel, Image& out)
{
    const auto s = view<s16>(in, in.width, in.height);
    const auto k = view<s16>(kernel, kernel.width, kernel.height);
    // An image of 640 x 480 and a kernel of 5 x 3 give 636 x 478. A kernel as large as the image
    // leaves a single pixel.
    const auto d = view<s32>(out, in.width - kernel.width + 1, in.height - kernel.height + 1);
    // The kernel's width counts only through the output: for an input of 640, a kernel 9 wide
    // gives 632, a multiple of 8, and one 5 wide gives 636, which is none.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelConvValid(m, s.data, in.width, in.height, s.stride, k.data, kernel.width, kernel.height, k.stride, d.data,
                            d.stride);
    });
}

// Without this, a kernel wider than the image would make the width in the output validator wrap
// round to a huge number.
static void extConvValidInputValidator(const Arguments& args) { require(covers(args.get<Image>(0), args.get<Image>(1))); }

static void extConvValidOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image &in = args.get<Image>(0), &kernel = args.get<Image>(1);
    // The same formula as for the view in runConvValid; the two have to agree, or the output would
    // not fit what is written.
    describeImageOfAnySign(output, in.width - kernel.width + 1, in.height - kernel.height + 1, S032);
}

// The output has no format in the list, because its validator describes it. Both inputs are fixed
// to S016, which runConvValid relies on when it views them as s16.
extern constinit const StockKernelNative g_kernelExtConvValid{
    .name = "org.khronos.openvx.ext.orv.zel.convolution.valid",
    .enumeration = VX_KERNEL_EXT_ORV_CONVOLUTION_VALID,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, S016},
            {1, VX_INPUT, VX_TYPE_IMAGE, S016}, // kernel
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runConvValid>,
    .checkInputs = extConvValidInputValidator,
    .describeOutput = extConvValidOutputValidator,
    .label = "extConvValid",
};

VX_EXPORT vx_status vxuTvkExtConvValid(contextMode mode, vx_context, vx_image input, vx_image kernelImage, vx_image output)
{
    return statusOf([&] {
        const Image &in = checked(input, S016), &kernel = checked(kernelImage, S016);
        // Has to come before runConvValid, which subtracts the sizes without a check of its own.
        require(covers(in, kernel), VX_ERROR_INVALID_FORMAT);
        return runConvValid(mode, in, kernel, checked(output, S032, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// The immediate form, which does its work before it returns. The node below only adds the work to
// a graph.
VX_API vx_status vxuZelConvValid(vx_context context, vx_image src, vx_image kernelImage, vx_image dst)
{
    return runImmediate(vxuTvkExtConvValid, context, src, kernelImage, dst);
}

VX_API vx_node vxZelConvValidNode(vx_graph graph, vx_image src, vx_image kernelImage, vx_image dst)
{
    return makeNode(graph, g_kernelExtConvValid, {src, kernelImage, dst});
}
