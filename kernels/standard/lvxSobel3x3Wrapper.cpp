// The gradients of an image in both directions, from 3x3 pixels.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API u32 sobel3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, s16* dstX, s16* dstY, u32 dstStride,
                     zelBorderType border, u8 value)
{
    // Both outputs are needed at this level. A caller that wants only one has to supply memory for
    // the other.
    if (!src || !dstX || !dstY) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelFilterSobel3x3u8s16), src, width, height, srcStride, dstX, dstY, dstStride, border,
                       value);
}

/// One of the outputs may be missing. The function always makes both, and with one row stride.
static vx_status runSobel3x3(contextMode mode, Border border, const Image& in, Image* outX, Image* outY)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    auto x = view<s16>(outX, width, height), y = view<s16>(outY, width, height);
    // The common stride is that of Y, or that of X if there is no Y.
    const u32 stride = outY ? y.stride : x.stride;
    // Nothing is reserved if both outputs exist. Otherwise there is room for one whole plane: a
    // stride of 1280 bytes and 480 rows need 614400 bytes. The memory must live until the call
    // below is over.
    const Scratch<u8> spare(outX && outY ? 0 : std::size_t(stride) * height);
    if (!spare) return ZELVI_ERROR_NO_MEMORY;
    const Plane<s16> missing{reinterpret_cast<s16*>(spare.data()), stride};
    if (!outX) x = missing;
    else if (!outY) y = missing;
    // X may have another stride than Y, but the function takes just one for both. The call
    // therefore gets its X pointer from here and not from the view.
    const AtStride xAtStride(x, width, height, stride);
    // A missing output counts as width 0, which is a multiple of 8 and so doesn't affect the
    // choice of the mode.
    const auto widthOf = [](const Image* out) { return out ? out->width : 0; };
    return withFallback(dspIfMultiplesOf8(mode, {width, widthOf(outX), widthOf(outY), stride}), [&](contextMode m) {
        return sobel3x3(m, s.data, width, height, s.stride, xAtStride.data(), y.data, stride, border.type, border.value);
    });
}

static void sobel3x3InputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    // A smaller image doesn't hold even one full 3x3 window.
    require(in.width >= 3 && in.height >= 3);
}

extern constinit const StockKernelNative g_kernelSobel3x3{
    .name = "org.khronos.openvx.sobel_3x3",
    .enumeration = VX_KERNEL_SOBEL_3x3,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_IMAGE, S016, VX_PARAMETER_STATE_OPTIONAL},
            {2, VX_OUTPUT, VX_TYPE_IMAGE, S016, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = passAll<runSobel3x3>,
    .checkInputs = sobel3x3InputValidator,
    .describeOutput = describeWithFirstSize,
};

VX_EXPORT vx_status vxuTvkSobel3x3(contextMode mode, vx_context context, vx_image input, vx_image outputX, vx_image outputY)
{
    return statusOf([&] {
        const Border border = immediateBorder(context);
        const Image& in = checked(input, U008);
        // Here both outputs are taken as references and passed on by address, so the spare plane
        // is only used by nodes. X is checked completely before Y, which decides the status if
        // both are wrong.
        Image& x = checked(outputX);
        require(x.format == S016);
        Image& y = checked(outputY);
        require(y.format == S016);
        return runSobel3x3(mode, border, in, &x, &y);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuSobel3x3(vx_context context, vx_image input, vx_image output_x, vx_image output_y)
{
    return runImmediate(vxuTvkSobel3x3, context, input, output_x, output_y);
}

VX_API vx_node vxSobel3x3Node(vx_graph graph, vx_image input, vx_image output_x, vx_image output_y)
{
    // The outputs keep their places in the list, X at 1 and Y at 2, as runSobel3x3 tells them
    // apart by position alone.
    return makeNode(graph, g_kernelSobel3x3, {input, output_x, output_y});
}
