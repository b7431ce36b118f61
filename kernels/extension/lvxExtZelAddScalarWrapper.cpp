// Adds one value to all pixels: to 16-bit words within their range, or to floats.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// For a value beyond the range of 16 bits, which the vision library doesn't take. Its sum with a pixel may still be in range.
static u32 addLargeValue(contextMode mode, Plane<const s16> src, u32 width, u32 height, s32 value, Plane<s16> dst)
{
    // The loop below is the only code for such values, so modes beyond modeReference are refused
    // instead of being run by it.
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // The sum is made in 64 bits, as a value near the end of 32 bits would overflow with the pixel
    // added. With a value of 40000, a pixel of -30000 becomes 10000, and a pixel of 0 is held at
    // 32767.
    zel::eachPixel(width, height, dst, [=](s16 pixel) { return zel::clampTo<s16>(s64{pixel} + value); }, src);
    return ZELVI_SUCCESS;
}

ZEL_API s32 zelAddScalar(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, void* dst,
                         u32 dstStride, f32 scalar)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The value is a parameter here because its type changes with the format: a 16-bit word for
    // S016, a float for F032.
    const auto add = [&](auto value, auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, value, Untyped{dst}, dstStride);
    };
    switch (format) {
    case S016: {
        const s32 value = toInt(scalar);
        // The cast keeps only the low 16 bits, so the comparison fails for values out of range:
        // 40000 turns into -25536 and goes to addLargeValue, while 32767 stays the same and goes
        // to the vision library.
        if (value == s16(value)) return add(s16(value), ZEL_VERSIONS(zelAddScalars16));
        return addLargeValue(mode, {Untyped{src}, srcStride}, width, height, value, {Untyped{dst}, dstStride});
    }
    case F032: return add(scalar, ZEL_VERSIONS(zelAddScalarf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The value has the type of the pixels.
static u32 valueType(const Image& in) { return in.format == F032 ? VX_TYPE_FLOAT32 : VX_TYPE_INT16; }

static vx_status runAddScalar(contextMode mode, const Image& in, const Scalar& value, Image& out)
{
    // Only the input's format is handed on, and it is used for both images.
    require(in.format == out.format);
    const auto s = pixels(in, in.width, in.height), d = pixels(out, in.width, in.height);
    // The scalar has to have the type that valueType gives, which both ways into this function
    // check beforehand. A float holds each 16-bit integer exactly, so nothing is lost on the way,
    // and from here the addend never needs addLargeValue.
    const f32 addend = in.format == F032 ? value.getValue<f32>() : value.getValue<s16>();
    // The lambda has to use m and not mode, since the mode it is called with may be another than
    // the one asked for.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelAddScalar(m, s.data, in.width, in.height, s.stride, in.format, d.data, d.stride, addend);
    });
}

static void extZelAddScalarInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    // The table of parameters can't name the scalar's type, as it depends on the format of the
    // image.
    require(isPacked(in, {S016, F032}) && holds(args.get<Scalar>(1), valueType(in)));
}

extern constinit const StockKernelNative g_kernelExtZelAddScalar{
    .name = "org.khronos.openvx.ext.orv.zel.add.scalar",
    .enumeration = VX_KERNEL_EXT_ORV_ADD_SCALAR,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runAddScalar>,
    .checkInputs = extZelAddScalarInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "extZelAddScalar",
};

VX_EXPORT vx_status vxuTvkExtZelAddScalar(contextMode mode, vx_context, vx_image input, vx_scalar value, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {S016, F032}), VX_ERROR_INVALID_FORMAT);
        // The output is checked before the scalar, and has to have the input's format, as no
        // conversion takes place.
        Image& out = checked(output, in.format, VX_ERROR_INVALID_PARAMETERS);
        return runAddScalar(mode, in, checked(value, valueType(in)), out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAddScalar(vx_context context, vx_image src, vx_scalar value, vx_image dst)
{
    return runImmediate(vxuTvkExtZelAddScalar, context, src, value, dst);
}

VX_API vx_node vxZelAddScalarNode(vx_graph graph, vx_image src, vx_scalar value, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelAddScalar, {src, value, dst});
}
