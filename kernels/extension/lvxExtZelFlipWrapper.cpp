// Mirrors an image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Flips 8-bit, 16-bit and RGB images, at once through vxuZelFlip or later as a graph node through
// vxZelFlipNode. Both ways lead to runFlip, which checks the direction and the formats, maps the
// pixels and calls zelFlip, where the format picks the core function. A node has its arguments
// checked by the two validators first, while the immediate call checks the input format itself.
ZEL_API s32 zelFlip(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 format, u8* dst, u32 dstStride,
                    u32 direction)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The three core functions take the same arguments, so the list is written once and only the
    // set of versions changes. The pixels arrive as bytes whatever the format, hence Untyped.
    const auto flip = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride,
                           zelFlipDir(direction));
    };
    switch (format) {
    case U008: return flip(ZEL_VERSIONS(zelFlipu8));
    case U016: return flip(ZEL_VERSIONS(zelFlipu16));
    case RGB: return flip(ZEL_VERSIONS(zelFlipRGB888u8));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static bool isDirection(vx_enum direction)
{
    // The range test needs the direction constants to be consecutive.
    return direction >= VX_EXT_ORV_FLIP_HORIZONTAL && direction <= VX_EXT_ORV_FLIP_BOTH;
}

static vx_status runFlip(contextMode mode, vx_enum direction, const Image& in, Image& out)
{
    // A flip only moves pixels, so input and output may disagree about the sign.
    require(isDirection(direction) && differAtMostInSign(out.format, in.format));
    const auto s = pixels(in, in.width, in.height), d = pixels(out, in.width, in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // Rebases the direction from the OpenVX constants to those of the core: the first maps to
        // the first, the next to the next. Both enums must keep the same order.
        return zelFlip(m, s.data, in.width, in.height, s.stride, in.format, d.data, d.stride,
                       u32(direction - VX_EXT_ORV_FLIP_HORIZONTAL + ZELVI_FLIP_HORIZONTAL));
    });
}

static void extFlipInputValidator(const Arguments& args)
{
    require(isPacked(args.get<Image>(1), {U008, U016, RGB}));
    require(isDirection(args.value<vx_enum>(0)));
}

static void extFlipOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(1);
    describeImageOfAnySign(output, in.width, in.height, in.format);
}

extern constinit const StockKernelNative g_kernelExtZelFlip{
    .name = "org.khronos.openvx.ext.orv.zel.flip",
    .enumeration = VX_KERNEL_EXT_ORV_FLIP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // direction
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runFlip>,
    .checkInputs = extFlipInputValidator,
    .describeOutput = extFlipOutputValidator,
    .label = "extZelFlip",
};

VX_EXPORT vx_status vxuTvkExtZelFlip(contextMode mode, vx_context, vx_enum direction, vx_image src, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, U016, RGB}), VX_ERROR_INVALID_FORMAT);
        // The input comes first because the output is checked against its format.
        return runFlip(mode, direction, in, checked(dst, in.format, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFlip(vx_context context, vx_enum direction, vx_image src, vx_image dst)
{
    return runImmediate(vxuTvkExtZelFlip, context, direction, src, dst);
}

VX_API vx_node vxZelFlipNode(vx_graph graph, vx_enum direction, vx_image src, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelFlip, {direction, src, dst});
}
