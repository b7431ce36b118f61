// Convolutions with the words of a matrix.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Convolves an 8-bit image with a matrix of 16-bit weights into bytes or words. Immediate calls
// are checked in vxuTvkExtFilterConvolve, and graph nodes are described by
// g_kernelExtFilterConvolve; both lead to runFilterConvolve. That function settles the border and
// passes the format of the output along, by which zelFilterConvolve chooses the family of
// versions. Any format but U008 and S016 ends in ZELVI_ERROR_BAD_PARAMETER.
ZEL_API s32 zelFilterConvolve(contextMode mode, const s16* kernel, u32 kernelWidth, u32 kernelHeight, s8 shift, const u8* src,
                              u32 width, u32 height, u32 srcStride, void* dst, u32 dstStride, u32 dstFormat,
                              zelBorderType border, u8 borderValue)
{
    if (!kernel || !src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Both families take the same arguments, so the list is written once and the versions come in
    // as a pack. Untyped leaves the pixel type of dst open, as it is known only from dstFormat.
    const auto convolve = [&](auto*... versions) {
        return callVersion(mode, versions..., kernel, kernelWidth, kernelHeight, shift, src, width, height, srcStride,
                           Untyped{dst}, dstStride, border, borderValue);
    };
    switch (dstFormat) {
    case U008: return convolve(ZEL_VERSIONS(zelFilterConvolveMxNu8));
    case S016: return convolve(ZEL_VERSIONS(zelFilterConvolveMxNu8s16));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runFilterConvolve(contextMode mode, Border border, const Image& in, const Matrix& kernel, s8 shift, Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    // The output may hold bytes or words, hence pixels instead of a view of one type.
    const auto d = pixels(out, in.width, in.height);
    // This must come before the call below, which reads border.type and border.value from the
    // replaced border.
    border = repeatedUnlessDefined(border);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelFilterConvolve(m, items<s16>(kernel), u32(kernel.columns), u32(kernel.rows), shift, s.data, in.width,
                                 in.height, s.stride, d.data, d.stride, out.format, border.type, border.value);
    });
}

static void extFilterConvolveOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // Only S016 is kept as the output's own choice. Everything else, an unset format included, is
    // described as U008.
    describeImageAtLeast(output, in.width, in.height, output.imageFormat == S016 ? S016 : U008);
}

// The table lists what follows mode and border in runFilterConvolve; the border is no parameter of
// the node. Parameter 3 names no format because two are possible, and the output validator settles
// which.
extern constinit const StockKernelNative g_kernelExtFilterConvolve{
    .name = "org.khronos.openvx.ext.orv.zel.filter.convolve",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_CONVOLVE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_INT16},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT8}, // shift
            {3, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runFilterConvolve>,
    .describeOutput = extFilterConvolveOutputValidator,
    .label = "extzelFilterConvolve",
};

VX_EXPORT vx_status vxuTvkExtFilterConvolve(contextMode mode, vx_context context, vx_image input, vx_matrix matrix,
                                            vx_int8 shift, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output);
        // The output may be larger than the input, but it must cover it, since runFilterConvolve
        // addresses an area of the input's size in both.
        require(isOneOf(out.format, {U008, S016}) && covers(out, in));
        const Matrix& kernel = checked(matrix, VX_TYPE_INT16);
        // An immediate call has no node to carry a border, so the border is taken from the
        // context.
        return runFilterConvolve(mode, immediateBorder(context), in, kernel, shift, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterConvolve(vx_context context, vx_image src, vx_matrix kernel, vx_int8 shift, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterConvolve, context, src, kernel, shift, dst);
}

VX_API vx_node vxZelFilterConvolveNode(vx_graph graph, vx_image src, vx_matrix kernel, vx_int8 shift, vx_image dst)
{
    return makeNode(graph, g_kernelExtFilterConvolve, {src, kernel, shift, dst});
}
