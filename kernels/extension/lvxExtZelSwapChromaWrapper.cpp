// Exchanges Cb and Cr: from NV12 to NV21 and back.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The planes are those of the chroma, width and height those of the whole image.
ZEL_API s32 zelSwapChroma(contextMode mode, const u8* srcChroma, u32 width, u32 height, u32 srcStride, u8* dstChroma,
                          u32 dstStride)
{
    if (!srcChroma || !dstChroma) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Chroma has half the resolution in both directions, and one element is a pair of two bytes:
    // an image of 640 x 480 has 320 x 240 pairs.
    return callVersion(mode, ZEL_VERSIONS(zelColorCbCrSwapu8), srcChroma, width / 2, height / 2, srcStride, dstChroma,
                       dstStride);
}

static vx_status runSwapChroma(contextMode mode, const Image& in, Image& out)
{
    const auto luma = pixels(in, in.width, in.height), outLuma = pixels(out, in.width, in.height);
    // The last argument selects plane 1, where the pairs are. The output is asked for the size of
    // the input, as that is how much gets written.
    const auto chroma = pixels(in, in.width / 2, in.height / 2, 1), outChroma = pixels(out, in.width / 2, in.height / 2, 1);
    // The brightness stays the same and is only copied, row by row because the strides may differ.
    // If both images are the same, a row is copied onto itself, which memmove allows and memcpy
    // doesn't.
    for (u32 y = 0; y < in.height; ++y) std::memmove(outLuma.row(y), luma.row(y), in.width);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // No format is passed: exchanging the two bytes of each pair is the same operation in both
        // directions.
        return zelSwapChroma(m, chroma.data, in.width, in.height, chroma.stride, outChroma.data, outChroma.stride);
    });
}

static void extSwapChromaInputValidator(const Arguments& args) { require(isOneOf(args.get<Image>(0).format, {NV12, NV21})); }

static void extSwapChromaOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // The output of a graph gets the opposite format, so that its name fits the new order of the
    // bytes.
    describeImage(output, in.width, in.height, in.format == NV12 ? NV21 : NV12);
}

extern constinit const StockKernelNative g_kernelExtZelSwapChroma{
    .name = "org.khronos.openvx.ext.orv.zel.swap.chroma",
    .enumeration = VX_KERNEL_EXT_ORV_SWAP_CHROMA,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runSwapChroma>,
    .checkInputs = extSwapChromaInputValidator,
    .describeOutput = extSwapChromaOutputValidator,
    .label = "extZelSwapChroma",
};

VX_EXPORT vx_status vxuTvkExtZelSwapChroma(contextMode mode, vx_context, vx_image src, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isOneOf(in.format, {NV12, NV21}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(dst);
        // The sizes must be equal here, as this path has no validator that describes the output.
        require(isOneOf(out.format, {NV12, NV21}) && sameSize(in, out));
        return runSwapChroma(mode, in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSwapChroma(vx_context context, vx_image src, vx_image dst)
{
    return runImmediate(vxuTvkExtZelSwapChroma, context, src, dst);
}

VX_API vx_node vxZelSwapChromaNode(vx_graph graph, vx_image src, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelSwapChroma, {src, dst});
}
