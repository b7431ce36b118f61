// Makes rows of columns.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Swaps the rows and columns of an image in one of four formats: 8-bit, 16-bit, float or packed
// RGB. The immediate call and the graph node check the format and the turned size in their own
// ways, then meet in runTranspose. From there the format picks a family of functions, and the mode
// picks one of them.
ZEL_API s32 zelTranspose(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, void* dst,
                         u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Takes the versions as a pack, so that the four cases share one list of arguments and differ
    // only in their functions.
    const auto transpose = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    switch (format) {
    case U008: return transpose(ZEL_VERSIONS(zelTransposeu8));
    case U016: return transpose(ZEL_VERSIONS(zelTransposeu16));
    case F032: return transpose(ZEL_VERSIONS(zelTransposef32));
    case RGB: return transpose(ZEL_VERSIONS(zelTransposeRGB888u8));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runTranspose(contextMode mode, const Image& in, Image& out)
{
    require(out.format == in.format);
    // The output is viewed with the sizes swapped: 640 x 480 pixels become 480 x 640.
    const auto s = pixels(in, in.width, in.height), d = pixels(out, in.height, in.width);
    // The width of the output is the height of the input, so this looks at both sizes.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelTranspose(m, s.data, in.width, in.height, s.stride, in.format, d.data, d.stride);
    });
}

static void extTransposeInputValidator(const Arguments& args)
{
    // No format stands in the parameter table, so a graph learns here which ones are allowed.
    require(isPacked(args.get<Image>(0), {U008, U016, F032, RGB}));
}

static void extTransposeOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    describeImage(output, in.height, in.width, in.format);
}

extern constinit const StockKernelNative g_kernelExtZelTranspose{
    .name = "org.khronos.openvx.ext.orv.zel.transpose",
    .enumeration = VX_KERNEL_EXT_ORV_TRANSPOSE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runTranspose>,
    .checkInputs = extTransposeInputValidator,
    .describeOutput = extTransposeOutputValidator,
    .label = "extZelTranspose",
};

VX_EXPORT vx_status vxuTvkExtZelTranspose(contextMode mode, vx_context, vx_image src, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, U016, F032, RGB}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(dst);
        // A graph describes its output from the input; here the caller made the image, so its size
        // must fit exactly.
        require(out.width == in.height && out.height == in.width);
        return runTranspose(mode, in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelTranspose(vx_context context, vx_image src, vx_image dst)
{
    return runImmediate(vxuTvkExtZelTranspose, context, src, dst);
}

VX_API vx_node vxZelTransposeNode(vx_graph graph, vx_image src, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelTranspose, {src, dst});
}
