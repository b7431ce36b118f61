// The product of two images, pixel by pixel: of bytes as 16-bit words, of floats as floats.
#include "kernels/extension/combination.h"

namespace tvk::openvx {

ZEL_API s32 zelElementMultiply(contextMode mode, const void* src1, u32 width, u32 height, u32 src1Stride, const void* src2,
                               u32 src2Stride, u32 format, void* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto multiply = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src1}, width, height, src1Stride, Untyped{src2}, src2Stride, Untyped{dst},
                           dstStride);
    };
    switch (format) {
    case U008: return multiply(ZEL_VERSIONS(zelElementMultiplyu8u16));
    case F032: return multiply(ZEL_VERSIONS(zelElementMultiplyf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static void extZelElementMultiplyInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    require(canCombine(in1) && isPacked(in2, {in1.format}));
    require(sameSize(in1, in2));
}

extern constinit const StockKernelNative g_kernelExtZelElementMultiply{
    .name = "org.khronos.openvx.ext.orv.zel.element.multiply",
    .enumeration = VX_KERNEL_EXT_ORV_ELEMENT_MULTIPLY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = combinationAll<zelElementMultiply>,
    .checkInputs = extZelElementMultiplyInputValidator,
    .describeOutput = combinationOutputValidator,
    .label = "extZelElementMultiply",
};

VX_EXPORT vx_status vxuTvkExtZelElementMultiply(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(first);
        require(canCombine(in1), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(second, in1.format);
        require(sameSize(in1, in2), VX_ERROR_INVALID_FORMAT);
        return runCombination(zelElementMultiply, mode, in1, in2,
                              checked(output, combinedFormat(in1), VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelElementMultiply(vx_context context, vx_image src1, vx_image src2, vx_image dst)
{
    return runImmediate(vxuTvkExtZelElementMultiply, context, src1, src2, dst);
}

VX_API vx_node vxZelElementMultiplyNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelElementMultiply, {src1, src2, dst});
}
