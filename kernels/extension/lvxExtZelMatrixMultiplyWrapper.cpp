// The product of two images as matrices: of signed bytes as 32-bit words, of floats as floats.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelMatrixMultiply(contextMode mode, const void* src1, u32 src1Width, u32 src1Height, u32 src1Stride,
                              const void* src2, u32 src2Width, u32 src2Stride, u32 format, void* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto multiply = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src1}, src1Width, src1Height, src1Stride, Untyped{src2}, src2Width,
                           src2Stride, Untyped{dst}, dstStride);
    };
    switch (format) {
    case S008: return multiply(ZEL_VERSIONS(zelMatrixMultiplys8s32));
    case F032: return multiply(ZEL_VERSIONS(zelMatrixMultiplyf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static u32 productFormat(const Image& a) { return a.format == F032 ? F032 : S032; }

static vx_status runMatrixMultiply(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    require(in1.format == in2.format && in2.height == in1.width && differAtMostInSign(out.format, productFormat(in1)));
    const auto a = pixels(in1, in1.width, in1.height), b = pixels(in2, in2.width, in2.height);
    const auto d = pixels(out, in2.width, in1.height);
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width}), [&](contextMode m) {
        return zelMatrixMultiply(m, a.data, in1.width, in1.height, a.stride, b.data, in2.width, b.stride, in1.format, d.data,
                                 d.stride);
    });
}

static void extZelMatrixMultiplyInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    require(isPacked(in1, {S008, F032}) && isPacked(in2, {in1.format}) && in2.height == in1.width);
}

static void extZelMatrixMultiplyOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in1 = args.get<Image>(0);
    describeImageOfAnySign(output, args.get<Image>(1).width, in1.height, productFormat(in1));
}

extern constinit const StockKernelNative g_kernelExtZelMatrixMultiply{
    .name = "org.khronos.openvx.ext.orv.zel.matrix.multiply",
    .enumeration = VX_KERNEL_EXT_ORV_MATRIX_MULTIPLY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runMatrixMultiply>,
    .checkInputs = extZelMatrixMultiplyInputValidator,
    .describeOutput = extZelMatrixMultiplyOutputValidator,
    .label = "extZelMatrixMultiply",
};

VX_EXPORT vx_status vxuTvkExtZelMatrixMultiply(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(first);
        require(isPacked(in1, {S008, F032}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(second, in1.format);
        require(in2.height == in1.width, VX_ERROR_INVALID_FORMAT);
        return runMatrixMultiply(mode, in1, in2, checked(output, productFormat(in1), VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelMatrixMultiply(vx_context context, vx_image a, vx_image b, vx_image product)
{
    return runImmediate(vxuTvkExtZelMatrixMultiply, context, a, b, product);
}

VX_API vx_node vxZelMatrixMultiplyNode(vx_graph graph, vx_image a, vx_image b, vx_image product)
{
    return makeNode(graph, g_kernelExtZelMatrixMultiply, {a, b, product});
}
