// The sum and the product of two images: of bytes as 16-bit words, of floats as floats.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelAddImage(contextMode mode, const void* src1, u32 width, u32 height, u32 src1Stride, const void* src2,
                        u32 src2Stride, u32 format, void* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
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

// ---- Both kernels ----------------------------------------------------------------------------

using Combination = decltype(zelAddImage);

static u32 resultFormat(const Image& in) { return in.format == F032 ? F032 : U016; }

static vx_status runCombination(Combination* combine, contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    require(in1.format == in2.format && out.format == resultFormat(in1));
    const u32 width = in1.width, height = in1.height;
    const auto a = pixels(in1, width, height), b = pixels(in2, width, height), d = pixels(out, width, height);
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width}), [&](contextMode m) {
        return combine(m, a.data, width, height, a.stride, b.data, b.stride, in1.format, d.data, d.stride);
    });
}

template <Combination* combine> static vx_status combinationAll(contextMode mode, const Arguments& args)
{
    return runCombination(combine, mode, args.get<Image>(0), args.get<Image>(1), args.get<Image>(2));
}

/// Only sums take a second image that is larger.
template <Combination* combine> static void combinationInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    require(isPacked(in1, {U008, F032}) && isPacked(in2, {in1.format}));
    require(combine == zelAddImage ? covers(in2, in1) : sameSize(in1, in2));
}

static void combinationOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    describeImageAtLeast(output, in.width, in.height, resultFormat(in));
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
    .checkInputs = combinationInputValidator<zelAddImage>,
    .describeOutput = combinationOutputValidator,
    .label = "extZelAddImage",
};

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
    .checkInputs = combinationInputValidator<zelElementMultiply>,
    .describeOutput = combinationOutputValidator,
    .label = "extZelElementMultiply",
};

static vx_status combineAtOnce(Combination* combine, contextMode mode, vx_image first, vx_image second, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(first);
        require(isPacked(in1, {U008, F032}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(second, in1.format);
        require(combine == zelAddImage || sameSize(in1, in2), VX_ERROR_INVALID_FORMAT);
        return runCombination(combine, mode, in1, in2, checked(output));
    });
}

VX_EXPORT vx_status vxuTvkExtZelAddImage(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return combineAtOnce(zelAddImage, mode, first, second, output);
}
VX_EXPORT vx_status vxuTvkExtZelElementMultiply(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return combineAtOnce(zelElementMultiply, mode, first, second, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAddImage(vx_context context, vx_image src1, vx_image src2, vx_image dst)
{
    return runImmediate(vxuTvkExtZelAddImage, context, src1, src2, dst);
}
VX_API vx_status vxuZelElementMultiply(vx_context context, vx_image src1, vx_image src2, vx_image dst)
{
    return runImmediate(vxuTvkExtZelElementMultiply, context, src1, src2, dst);
}

VX_API vx_node vxZelAddImageNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelAddImage, {src1, src2, dst});
}
VX_API vx_node vxZelElementMultiplyNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelElementMultiply, {src1, src2, dst});
}
