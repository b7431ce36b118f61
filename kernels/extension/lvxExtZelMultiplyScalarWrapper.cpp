// Multiplies all pixels by one factor. Products of 16-bit words are shifted to the right and stay within their range.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelMultiplyScalar(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, s8 shift,
                              void* dst, u32 dstStride, f32 scalar)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    switch (format) {
    case S016:
        return callVersion(mode, ZEL_VERSIONS(zelMultiplyScalars16), Untyped{src}, width, height, srcStride, toInt<s8>(scalar),
                           shift, Untyped{dst}, dstStride);
    case F032:
        return callVersion(mode, ZEL_VERSIONS(zelMultiplyScalarf32), Untyped{src}, width, height, srcStride, scalar,
                           Untyped{dst}, dstStride);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// Floats take no shift.
static vx_status runMultiplyScalar(contextMode mode, const Image& in, const Scalar& factor, const Scalar& shift, Image& out)
{
    require(in.format == out.format);
    const auto s = pixels(in, in.width, in.height), d = pixels(out, in.width, in.height);
    const bool areFloats = in.format == F032;
    const f32 value = areFloats ? factor.getValue<f32>() : factor.getValue<s8>();
    const s8 bits = areFloats ? s8(0) : shift.getValue<s8>();
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelMultiplyScalar(m, s.data, in.width, in.height, s.stride, in.format, bits, d.data, d.stride, value);
    });
}

static void extZelMultiplyScalarInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    const Scalar &factor = args.get<Scalar>(1), &shift = args.get<Scalar>(2);
    if (isPacked(in, {F032})) require(holds(factor, VX_TYPE_FLOAT32));
    else require(isPacked(in, {S016}) && holds(factor, VX_TYPE_INT8) && holds(shift, VX_TYPE_INT8));
}

extern constinit const StockKernelNative g_kernelExtZelMultiplyScalar{
    .name = "org.khronos.openvx.ext.orv.zel.multiply.scalar",
    .enumeration = VX_KERNEL_EXT_ORV_MULTIPLY_SCALAR,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR}, // factor
            {2, VX_INPUT, VX_TYPE_SCALAR}, // shift
            {3, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runMultiplyScalar>,
    .checkInputs = extZelMultiplyScalarInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "extZelMultiplyScalar",
};

VX_EXPORT vx_status vxuTvkExtZelMultiplyScalar(contextMode mode, vx_context, vx_image input, vx_scalar factor, vx_scalar shift,
                                               vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {S016, F032}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output, in.format, VX_ERROR_INVALID_PARAMETERS);
        require(covers(out, in));
        const Scalar &value = checked(factor), &bits = checked(shift);
        return runMultiplyScalar(mode, in, value, bits, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelMultiplyScalar(vx_context context, vx_image src, vx_scalar factor, vx_scalar shift, vx_image dst)
{
    return runImmediate(vxuTvkExtZelMultiplyScalar, context, src, factor, shift, dst);
}

VX_API vx_node vxZelMultiplyScalarNode(vx_graph graph, vx_image src, vx_scalar factor, vx_scalar shift, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelMultiplyScalar, {src, factor, shift, dst});
}
