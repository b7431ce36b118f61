// Pixels less the mean of the window around them, and divided by its standard deviation if wanted.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Bytes give signed bytes.
ZEL_API s32 zelNormalizeLocalBox(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format,
                                 u32 patchWidth, u32 patchHeight, u32 useStdDev, void* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // A window without pixels has no mean to subtract, so a zero on either side is an error.
    if (!patchWidth || !patchHeight) return ZELVI_ERROR_BAD_PARAMETER;
    // Both pixel types share this argument list. The pack holds the functions callVersion picks
    // from by mode, and Untyped lets the void pointers stand for either type.
    const auto normalize = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, patchWidth, patchHeight, useStdDev,
                           Untyped{dst}, dstStride);
    };
    switch (format) {
    case U008: return normalize(ZEL_VERSIONS(zelNormalizeLocalBoxu8));
    case F032: return normalize(ZEL_VERSIONS(zelNormalizeLocalBoxf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runNormalizeLocalBox(contextMode mode, const Image& in, u32 patchWidth, u32 patchHeight, u32 useStdDev,
                                      Image& out)
{
    // The condition picks the rule: F032 gives F032, while any other input must go to S008 or
    // U008. The input format itself is left to the callers and to the switch in
    // zelNormalizeLocalBox.
    require(in.format == F032 ? out.format == F032 : isOneOf(out.format, {S008, U008}));
    const auto s = pixels(in, in.width, in.height);
    // Taken at the input's size, because the output may be larger. The core hears only of the
    // input's width and height.
    const auto d = pixels(out, in.width, in.height);
    // Both widths count for the DSP: 640 is a multiple of 8, 642 is not. The lambda must use its
    // own m, not mode, or a second try would run as the first did.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelNormalizeLocalBox(m, s.data, in.width, in.height, s.stride, in.format, patchWidth, patchHeight, useStdDev,
                                    d.data, d.stride);
    });
}

static void extNormalizeLocalBoxInputValidator(const Arguments& args) { require(isPacked(args.get<Image>(0), {U008, F032})); }

static void extNormalizeLocalBoxOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // A proposed U008 stays U008, and everything else becomes S008. For F032 input the next line
    // ignores this value.
    const u32 bytes = output.imageFormat == U008 ? U008 : S008; // a graph also takes images that call them unsigned
    describeImageAtLeast(output, in.width, in.height, in.format == F032 ? F032 : bytes);
}

// The indices tie three places together: the validators read the image as 0, the run function
// takes its arguments in this order, and makeNode gets its list in it. A parameter that moves must
// move in all of them.
extern constinit const StockKernelNative g_kernelExtNormalizeLocalBox{
    .name = "org.khronos.openvx.ext.orv.zel.normalize.local.box",
    .enumeration = VX_KERNEL_EXT_ORV_NORMALIZE_LOCAL_BOX,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // width and height of the window
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // whether to divide by the deviation
            {4, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runNormalizeLocalBox>,
    .checkInputs = extNormalizeLocalBoxInputValidator,
    .describeOutput = extNormalizeLocalBoxOutputValidator,
    .label = "extNormalizeLocalBox",
};

VX_EXPORT vx_status vxuTvkExtNormalizeLocalBox(contextMode mode, vx_context, vx_image input, vx_uint32 patchWidth,
                                               vx_uint32 patchHeight, vx_uint32 useStdDev, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        // Must come before the output is checked, since the format wanted there follows from this
        // one.
        require(isPacked(in, {U008, F032}), VX_ERROR_INVALID_FORMAT);
        // Stricter than the graph: bytes must go to S008 here, while runNormalizeLocalBox would
        // take U008 too.
        Image& out = checked(output, in.format == F032 ? F032 : S008, VX_ERROR_INVALID_PARAMETERS);
        return runNormalizeLocalBox(mode, in, patchWidth, patchHeight, useStdDev, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelNormalizeLocalBox(vx_context context, vx_image src, vx_uint32 boxWidth, vx_uint32 boxHeight,
                                         vx_uint32 deviationFlag, vx_image dst)
{
    // The function takes a mode before the context. It isn't in this list, so runImmediate has to
    // supply it.
    return runImmediate(vxuTvkExtNormalizeLocalBox, context, src, boxWidth, boxHeight, deviationFlag, dst);
}

VX_API vx_node vxZelNormalizeLocalBoxNode(vx_graph graph, vx_image src, vx_uint32 boxWidth, vx_uint32 boxHeight,
                                          vx_uint32 deviationFlag, vx_image dst)
{
    // Five entries for parameters 0 to 4; the three numbers stand where the table wants scalars.
    return makeNode(graph, g_kernelExtNormalizeLocalBox, {src, boxWidth, boxHeight, deviationFlag, dst});
}
