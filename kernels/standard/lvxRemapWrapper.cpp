// Fetches each pixel from where a table says.
#include "framework/data/remap.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

ZEL_API u32 remap(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                  u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride,
                  zelInterpolationType interpolation, zelBorderType border, u8 borderValue)
{
    // Null pointers are answered with a status here, so none of the versions below is called with
    // a null image or table.
    if (!src || !dst || !mapX || !mapY) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, zelRemapu8_v2V, zelRemapu8_v2V, zelRemapu8_v2C, src, srcWidth, srcHeight, srcStride, dst, dstWidth,
                       dstHeight, dstStride, mapX, mapY, mapStride, interpolation, border, borderValue);
}

// ---- The kernel ------------------------------------------------------------------------------

/// Writes the pixels of the output for which the table has points. Without any, the call would report success for nothing.
static vx_status runRemap(contextMode mode, Border border, const Image& in, const Remap& table, vx_enum policy, Image& out)
{
    // This tests the output only. The table's own size comes in with the next line.
    require(out.width && out.height);
    // Only the part that the output and the table share is written. With an output of 640x480 and
    // a table for 320x240, the function is told to make 320x240 pixels, and the rest of the output
    // isn't part of the call.
    const u32 width = std::min(out.width, table.destinationWidth), height = std::min(out.height, table.destinationHeight);
    const auto s = view<u8>(in, in.width, in.height);
    const auto d = view<u8>(out, width, height);
    // Any policy other than bilinear becomes nearest neighbour, so the callers have to turn area
    // away before they come here.
    const auto interpolation = policy == VX_INTERPOLATION_BILINEAR ? ZELVI_INTERP_BILINEAR : ZELVI_INTERP_NEAREST;
    return withFallback(mode, [&](contextMode m) {
        // The table's stride is in bytes and follows from its full width, not from the reduced
        // one. A table 320 points wide has rows of 320 * 4 = 1280 bytes, even if only 100 columns
        // are written. With the reduced width, each row after the first would be read from the
        // wrong place.
        return remap(m, s.data, in.width, in.height, s.stride, d.data, width, height, d.stride, table.xs, table.ys,
                     u32(table.destinationWidth * sizeof(f32)), interpolation, border.type, border.value);
    });
}

// A table is made for one size of source, so the input must match it exactly in both directions.
static void remapInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    const Remap& table = args.get<Remap>(1);
    require(in.width == table.sourceWidth && in.height == table.sourceHeight);
    // The policy is optional, and a missing one passes this check as bilinear.
    const vx_enum policy = args.find<Scalar>(2) ? args.value<vx_enum>(2) : VX_INTERPOLATION_BILINEAR;
    require(policy == VX_INTERPOLATION_NEAREST_NEIGHBOR || policy == VX_INTERPOLATION_BILINEAR, VX_ERROR_INVALID_VALUE);
}

// The output's size comes from the table and not from the input, because the table holds one point
// for each output pixel.
static void remapOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Remap& table = args.get<Remap>(1);
    describeImage(output, table.destinationWidth, table.destinationHeight, U008);
}

// The order of the parameters is also the order in which runRemap takes its arguments after the
// mode and the border. Change both together.
extern constinit const StockKernelNative g_kernelRemap{
    .name = "org.khronos.openvx.remap",
    .enumeration = VX_KERNEL_REMAP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_REMAP},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM, VX_PARAMETER_STATE_OPTIONAL}, // interpolation; a run without it fails
            {3, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runRemap>,
    .checkInputs = remapInputValidator,
    .describeOutput = remapOutputValidator,
};

// The arguments are checked one after the other, so with several bad ones the first in the order
// context, input, table, policy, output decides the status.
VX_EXPORT vx_status vxuTvkRemap(contextMode mode, vx_context context, vx_image input, vx_remap table, vx_enum policy,
                                vx_image output)
{
    return statusOf([&] {
        const Border border = immediateBorder(context);
        const Image& in = checked(input, U008);
        const Remap& points = checked(table);
        // Area has to stop here, as runRemap would treat it as nearest neighbour.
        require(policy != VX_INTERPOLATION_AREA, VX_ERROR_INVALID_VALUE);
        return runRemap(mode, border, in, points, policy, checked(output, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuRemap(vx_context context, vx_image input, vx_remap table, vx_enum policy, vx_image output)
{
    return runImmediate(vxuTvkRemap, context, input, table, policy, output);
}

VX_API vx_node vxRemapNode(vx_graph graph, vx_image input, vx_remap table, vx_enum policy, vx_image output)
{
    // The position in this list is the parameter's index in g_kernelRemap.
    return makeNode(graph, g_kernelRemap, {input, table, policy, output});
}
