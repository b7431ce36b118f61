// The sum of two images, pixel by pixel: of bytes as 16-bit words, of floats as floats.
#include "kernels/extension/combination.h"

namespace tvk::openvx {

// The format is that of both sources, and that of the sums follows from it: 16-bit words for U008,
// floats for F032. So for bytes, dst needs twice as many bytes in a row as the sources.
ZEL_API s32 zelAddImage(contextMode mode, const void* src1, u32 width, u32 height, u32 src1Stride, const void* src2,
                        u32 src2Stride, u32 format, void* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Holds the arguments that both formats share, so that a case below only has to name its
    // functions. Untyped lets the same void pointers go to functions whose pixel types differ.
    const auto add = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src1}, width, height, src1Stride, Untyped{src2}, src2Stride, Untyped{dst},
                           dstStride);
    };
    switch (format) {
    case U008: return add(ZEL_VERSIONS(zelAddu8u16));
    case F032: return add(ZEL_VERSIONS(zelAddf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The second image may be larger.
static void extZelAddImageInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    // The second image has to have the first one's format, since zelAddImage takes only one for
    // both.
    require(canCombine(in1) && isPacked(in2, {in1.format}));
    require(covers(in2, in1));
}

extern constinit const StockKernelNative g_kernelExtZelAddImage{
    .name = "org.khronos.openvx.ext.orv.zel.add.image",
    .enumeration = VX_KERNEL_EXT_ORV_ADD_IMAGE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = combinationAll<zelAddImage>,
    .checkInputs = extZelAddImageInputValidator,
    .describeOutput = combinationOutputValidator,
    .label = "extZelAddImage",
};

VX_EXPORT vx_status vxuTvkExtZelAddImage(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return statusOf([&] {
        // The first image is checked before the others, because the formats wanted of the second
        // and of the output are derived from it.
        const Image& in1 = checked(first);
        require(canCombine(in1), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(second, in1.format);
        return runCombination(zelAddImage, mode, in1, in2, checked(output, combinedFormat(in1), VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAddImage(vx_context context, vx_image src1, vx_image src2, vx_image dst)
{
    return runImmediate(vxuTvkExtZelAddImage, context, src1, src2, dst);
}

VX_API vx_node vxZelAddImageNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst)
{
    // The list has to keep the order of the kernel's parameters, 0 to 2.
    return makeNode(graph, g_kernelExtZelAddImage, {src1, src2, dst});
}
