// Makes an image of any size from another.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

ZEL_API u32 scaleimageu8(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                         u32 dstHeight, u32 dstStride, zelInterpolationType interpolation, zelBorderType border, u8 borderValue)
{
    // Only the pointers are tested here. Sizes and strides go on as they are.
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelScaleu8_v2), src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight,
                       dstStride, interpolation, border, borderValue);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runScaleImage(contextMode mode, Border border, const Image& in, Image& out, vx_enum type)
{
    // Each image is viewed in its own full size, as the ratio of the two sizes is what sets the
    // scale.
    const auto s = view<u8>(in, in.width, in.height);
    const auto d = view<u8>(out, out.width, out.height);
    // The border is replaced before the lambda captures it, so each attempt below sees the
    // adjusted type and value.
    border = repeatedUnlessDefined(border);
    // Anything that is neither area nor nearest neighbour is scaled as bilinear. The node's
    // validator limits the range beforehand, but the immediate call passes its type on as it is.
    const auto interpolation = type == VX_INTERPOLATION_AREA               ? ZELVI_INTERP_AREA
                               : type == VX_INTERPOLATION_NEAREST_NEIGHBOR ? ZELVI_INTERP_NEAREST
                                                                           : ZELVI_INTERP_BILINEAR;
    // Both widths count for the choice of the mode, as they are independent: 640 is a multiple of
    // 8, but an output width of 324 leaves 4 over.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // Use m here and not the outer mode, because withFallback decides which mode an attempt
        // runs in.
        return scaleimageu8(m, s.data, in.width, in.height, s.stride, d.data, out.width, out.height, d.stride, interpolation,
                            border.type, border.value);
    });
}

static void scaleImageInputValidator(const Arguments& args)
{
    const vx_enum type = args.find<Scalar>(2) ? args.value<vx_enum>(2) : VX_INTERPOLATION_BILINEAR;
    // The range test works because nearest neighbour, bilinear and area are consecutive constants
    // in OpenVX.
    require(type >= VX_INTERPOLATION_NEAREST_NEIGHBOR && type <= VX_INTERPOLATION_AREA);
}

/// The size of the output does not follow from the input, so a virtual one needs a size of its own.
static void scaleImageOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    // A width or height of 0 means that no size was given. Nothing is filled in here, so the
    // output keeps the size it came with.
    require(output.imageWidth && output.imageHeight);
}

// The output stands before the type, unlike in the remap kernel, and runScaleImage takes its
// arguments in the same order.
extern constinit const StockKernelNative g_kernelScaleImage{
    .name = "org.khronos.openvx.scale_image",
    .enumeration = VX_KERNEL_SCALE_IMAGE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_IMAGE, U008},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM, VX_PARAMETER_STATE_OPTIONAL}, // interpolation; a run without it fails
        },
    .run = passAll<runScaleImage>,
    .checkInputs = scaleImageInputValidator,
    .describeOutput = scaleImageOutputValidator,
};

VX_EXPORT vx_status vxuTvkScaleImage(contextMode mode, vx_context context, vx_image src, vx_image dst, vx_enum type)
{
    return statusOf([&] {
        const Border border = immediateBorder(context);
        const Image& in = checked(src, U008);
        // The output is checked after the context and the input, and has its own error for a wrong
        // format.
        return runScaleImage(mode, border, in, checked(dst, U008, VX_ERROR_INVALID_PARAMETERS), type);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuScaleImage(vx_context context, vx_image src, vx_image dst, vx_enum type)
{
    return runImmediate(vxuTvkScaleImage, context, src, dst, type);
}

VX_API vx_node vxScaleImageNode(vx_graph graph, vx_image src, vx_image dst, vx_enum type)
{
    return makeNode(graph, g_kernelScaleImage, {src, dst, type});
}
