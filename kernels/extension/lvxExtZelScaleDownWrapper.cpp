// Makes an image smaller, in one of several ways.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/halves.h"
#include "vision/reference/scaling/halving.h"

namespace tvk::openvx {

/// Widths count bytes, also for the method that takes pairs of them as pixels.
ZEL_API s32 zelScaleDown(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 method, u32 format,
                         u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    if (format != U008) return ZELVI_ERROR_BAD_PARAMETER;
    // Functions for a fixed ratio get no output size, as it follows from the source. They may be
    // called only after isRatio has confirmed that the output has exactly this size.
    const auto byRatio = [&](auto*... versions) {
        return callVersion(mode, versions..., src, srcWidth, srcHeight, srcStride, dst, dstStride);
    };
    const auto toSize = [&](auto*... versions) {
        return callVersion(mode, versions..., src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride);
    };
    // Multiplies crosswise in 64 bits, so that nothing is rounded or overflows. For 3 to 2, a
    // width of 640 against 427 compares 1280 with 1281 and fails, while 640 to 320 passes as 2 to
    // 1.
    const auto isRatio = [&](u64 from, u64 to) {
        return srcWidth * to == dstWidth * from && srcHeight * to == dstHeight * from;
    };
    // Must follow shrinks, which excludes a dstWidth of 0. A height of 0 passes shrinks and is
    // therefore caught here, before the division.
    const auto isWholeRatio = [&] { return dstHeight > 0 && srcWidth % dstWidth == 0 && srcHeight % dstHeight == 0; };
    // Means of blocks need a source pixel for each of theirs.
    const auto shrinks = [&] { return dstWidth > 0 && dstWidth <= srcWidth && dstHeight <= srcHeight; };
    switch (method) {
    case VX_EXT_ORV_DOWNSCALE_GENERAL:
        if (!shrinks()) break;
        // The special cases come first, since 2 to 1 and 4 to 1 are whole ratios too. From 640 x
        // 480, 160 x 120 takes the function for 4, 128 x 96 the one for whole ratios, and 500 x
        // 400 the general one below.
        if (isRatio(2, 1)) return byRatio(ZEL_VERSIONS(zelScaleDownBy2u8));
        if (isRatio(4, 1)) return byRatio(ZEL_VERSIONS(zelScaleDownBy4u8));
        if (isRatio(3, 2)) return byRatio(ZEL_VERSIONS(zelScaleDown3To2u8));
        if (isWholeRatio()) return toSize(zelScaleDownu8V, zelScaleDownu8_v2Q, zelScaleDownu8C);
        // zelScaleu8V is given twice, so two of the three versions are the same function.
        return callVersion(mode, zelScaleu8V, zelScaleu8V, zelScaleu8C, src, srcWidth, srcHeight, srcStride, dst, dstWidth,
                           dstHeight, dstStride, ZELVI_INTERP_AREA);
    case VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5:
        // The width must be exactly twice that of the output, so an odd one is refused. The height
        // is halved downwards: 481 rows need an output of at least 240.
        if (srcWidth != 2 * u64(dstWidth) || dstHeight < srcHeight / 2) break;
        if (srcHeight < 2 || (srcWidth < 3 && srcHeight > 2)) break; // the function leaves so small an image alone
        // The function writes to the plane that writeHalf hands over, so the lambda must use that
        // and not dst.
        return zel::writeHalf(zel::halfOf(srcWidth, srcHeight), {dst, dstStride}, {dstWidth, dstHeight}, [&](Plane<u8> to) {
            return callVersion(mode, ZEL_VERSIONS(zelScaleDownBy2Gaussian5x5u8_v2), src, srcWidth, srcHeight, srcStride,
                               to.data, to.stride);
        });
    case VX_EXT_ORV_DOWNSCALE_NEAREST: return toSize(ZEL_VERSIONS(zelScaleDownNNu8));
    case VX_EXT_ORV_DOWNSCALE_MN:
        if (!shrinks()) break;
        return toSize(ZEL_PORTABLE(zelScaleDownMNu8));
    case VX_EXT_ORV_DOWNSCALE_MN_INTERLEAVED:
        // Turns bytes into pairs, 640 into 320, before shrinks compares them. The lambdas hold the
        // parameters by reference, so toSize passes the halved widths. The strides remain in
        // bytes.
        srcWidth /= 2;
        dstWidth /= 2;
        if (!shrinks()) break;
        return toSize(ZEL_PORTABLE(zelScaleDownMNInterleaveu8));
    case VX_EXT_ORV_DOWNSCALE_BILINEAR: return toSize(ZEL_VERSIONS(zelScaleDownBLu8));
    }
    // Sizes that do not suit their method arrive here through break, as do unknown methods.
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runScaleDown(contextMode mode, const Image& in, vx_enum method, Image& out)
{
    // zelScaleDown takes one format for both images, so they have to agree.
    require(out.format == in.format);
    const auto s = pixels(in, in.width, in.height), d = pixels(out, out.width, out.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelScaleDown(m, s.data, in.width, in.height, s.stride, u32(method), in.format, d.data, out.width, out.height,
                            d.stride);
    });
}

static void extScaleDownInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(1);
    // Whether the sizes suit the method is not tested here, so a graph can pass this and still
    // have its run refused by zelScaleDown.
    require(method >= VX_EXT_ORV_DOWNSCALE_GENERAL && method <= VX_EXT_ORV_DOWNSCALE_BILINEAR);
}

static void extScaleDownOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    // The inputs do not tell how small the result should be, so the output must bring its own
    // size.
    require(output.imageWidth && output.imageHeight);
}

extern constinit const StockKernelNative g_kernelExtZelScaleDown{
    .name = "org.khronos.openvx.ext.orv.zel.downscale",
    .enumeration = VX_KERNEL_EXT_ORV_DOWNSCALE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // method
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runScaleDown>,
    .checkInputs = extScaleDownInputValidator,
    .describeOutput = extScaleDownOutputValidator,
    .label = "extScaleDown",
};

/// Images with three channels pass the check of the format. zelScaleDown refuses them, with another status.
VX_EXPORT vx_status vxuTvkExtZelScaleDown(contextMode mode, vx_context, vx_image src, vx_enum method, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, RGB}), VX_ERROR_INVALID_FORMAT);
        // The method is not checked on this way. An unknown one falls through the switch in
        // zelScaleDown.
        return runScaleDown(mode, in, method, checked(dst));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelScaleDown(vx_context context, vx_image src, vx_enum method, vx_image dst)
{
    return runImmediate(vxuTvkExtZelScaleDown, context, src, method, dst);
}

VX_API vx_node vxZelScaleDownNode(vx_graph graph, vx_image src, vx_enum method, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelScaleDown, {src, method, dst});
}
