// The absolute difference of two images.
#include "kernels/extension/pairs.h"

namespace tvk::openvx {

// Both sources share one srcStride, so callers must bring them to the same distance between rows
// first.
ZEL_API s32 zelAbsDiff(contextMode mode, const void* src1, const void* src2, u32 width, u32 height, u32 srcStride, u32 format,
                       void* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Written once for the three types; each case below only adds the functions of its own.
    const auto subtract = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src1}, Untyped{src2}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    switch (format) {
    case U008: return subtract(ZEL_VERSIONS(zelAbsDiffu8));
    case S032: return subtract(ZEL_VERSIONS(zelAbsDiffs32));
    case F032: return subtract(ZEL_VERSIONS(zelAbsDifff32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runAbsDiff(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    // The core is told a single format and reads all three images by it, so they must agree.
    require(in1.format == in2.format && in1.format == out.format);
    const u32 width = in1.width, height = in1.height;
    const auto d = pixels(out, width, height);
    // Gives the two inputs the common stride the core asks for. It must live until withFallback
    // returns, as the core reads from its data.
    const ImagePair in(in1, in2);
    // The second width isn't asked about, because both ways into this function have already made
    // it equal to the first.
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, out.width}), [&](contextMode m) {
        return zelAbsDiff(m, in.first.data(), in.second.data(), width, height, in.stride, in1.format, d.data, d.stride);
    });
}

static void extZelAbsDiffInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    // The second image is held to the format of the first, so U008 with S032 fails although each
    // is allowed alone.
    require(isPacked(in1, {U008, S032, F032}) && isPacked(in2, {in1.format}) && sameSize(in1, in2));
}

// The output is described like the first input, which can stand for both since the validator wants
// them alike.
extern constinit const StockKernelNative g_kernelExtZelAbsDiff{
    .name = "org.khronos.openvx.ext.orv.zel.abs.diff",
    .enumeration = VX_KERNEL_EXT_ORV_ABS_DIFF,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runAbsDiff>,
    .checkInputs = extZelAbsDiffInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "extZelAbsDiff",
};

VX_EXPORT vx_status vxuTvkExtZelAbsDiff(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(first);
        require(isPacked(in1, {U008, S032, F032}), VX_ERROR_INVALID_FORMAT);
        // The first image must be checked by now, as its format is what the second is measured
        // against.
        const Image& in2 = checked(second, in1.format);
        require(sameSize(in1, in2), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output, in1.format, VX_ERROR_INVALID_PARAMETERS);
        // An immediate call wants the output to have exactly the size of the inputs; a larger one
        // is refused.
        require(sameSize(in1, out));
        return runAbsDiff(mode, in1, in2, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAbsDiff(vx_context context, vx_image src1, vx_image src2, vx_image dst)
{
    // Goes through the same runAbsDiff as the node, but with the checks of the immediate call
    // instead of the validators.
    return runImmediate(vxuTvkExtZelAbsDiff, context, src1, src2, dst);
}

VX_API vx_node vxZelAbsDiffNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst)
{
    // The inputs are parameters 0 and 1 and the output is 2, the order in which the validator and
    // runAbsDiff take them.
    return makeNode(graph, g_kernelExtZelAbsDiff, {src1, src2, dst});
}
