// Makes images smaller and larger, each in several ways.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// The ways for two channels take the size in bytes, as all others do.
ZEL_API s32 zelScaleDown(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 method, u32 format,
                         u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    if (format != U008) return ZELVI_ERROR_BAD_PARAMETER;
    const auto byRatio = [&](auto*... versions) {
        return callVersion(mode, versions..., src, srcWidth, srcHeight, srcStride, dst, dstStride);
    };
    const auto toSize = [&](auto*... versions) {
        return callVersion(mode, versions..., src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride);
    };
    const auto isRatio = [&](u64 from, u64 to) {
        return srcWidth * to == dstWidth * from && srcHeight * to == dstHeight * from;
    };
    // Means of blocks need a source pixel for each of theirs.
    const auto shrinks = [&] { return dstWidth > 0 && dstWidth <= srcWidth && dstHeight <= srcHeight; };
    switch (method) {
    case VX_EXT_ORV_DOWNSCALE_GENERAL:
        if (!shrinks()) break;
        if (isRatio(2, 1)) return byRatio(ZEL_VERSIONS(zelScaleDownBy2u8));
        if (isRatio(4, 1)) return byRatio(ZEL_VERSIONS(zelScaleDownBy4u8));
        if (isRatio(3, 2)) return byRatio(ZEL_VERSIONS(zelScaleDown3To2u8));
        return toSize(zelScaleDownu8V, zelScaleDownu8_v2Q, zelScaleDownu8C);
    case VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5:
        if (!isRatio(2, 1) || (srcWidth < 3 && srcHeight > 2)) break; // the function leaves so narrow an image alone
        return byRatio(ZEL_VERSIONS(zelScaleDownBy2Gaussian5x5u8_v2));
    case VX_EXT_ORV_DOWNSCALE_NEAREST: return toSize(ZEL_VERSIONS(zelScaleDownNNu8));
    case VX_EXT_ORV_DOWNSCALE_MN:
        if (!shrinks()) break;
        return toSize(ZEL_PORTABLE(zelScaleDownMNu8));
    case VX_EXT_ORV_DOWNSCALE_MN_INTERLEAVED:
        srcWidth /= 2, dstWidth /= 2;
        if (!shrinks()) break;
        return toSize(ZEL_PORTABLE(zelScaleDownMNInterleaveu8));
    case VX_EXT_ORV_DOWNSCALE_BILINEAR: return toSize(ZEL_VERSIONS(zelScaleDownBLu8));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

ZEL_API s32 zelScaleUp(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 method, u8* dst,
                       u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    switch (method) {
    case VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5:
        return callVersion(mode, ZEL_VERSIONS(zelScaleUpBy2Gaussian5x5u8), src, srcWidth, srcHeight, srcStride, dst, dstStride);
    case VX_EXT_ORV_UPSCALE_POLY:
        return callVersion(mode, ZEL_VERSIONS(zelScaleUpPolyu8), src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight,
                           dstStride);
    case VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED:
        if (srcWidth < 2 || dstWidth < 2) break; // not even one pair
        return callVersion(mode, ZEL_VERSIONS(zelScaleUpPolyInterleaveu8), src, srcWidth / 2, srcHeight, srcStride, dst,
                           dstWidth / 2, dstHeight, dstStride);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// ---- The kernels -----------------------------------------------------------------------------

static vx_status runScaleDown(contextMode mode, const Image& in, vx_enum method, Image& out)
{
    require(out.format == in.format);
    const auto s = pixels(in, in.width, in.height), d = pixels(out, out.width, out.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelScaleDown(m, s.data, in.width, in.height, s.stride, u32(method), in.format, d.data, out.width, out.height,
                            d.stride);
    });
}

static vx_status runScaleUp(contextMode mode, const Image& in, vx_enum method, Image& out)
{
    require(out.format == in.format);
    const bool doubles = method == VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5;
    const auto s = pixels(in, in.width, in.height);
    const auto d = pixels(out, doubles ? 2 * in.width : out.width, doubles ? 2 * in.height : out.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelScaleUp(m, s.data, in.width, in.height, s.stride, u32(method), d.data, out.width, out.height, d.stride);
    });
}

template <auto runScale> static vx_status extScaleAll(contextMode mode, const Arguments& args)
{
    return runScale(mode, args.get<Image>(0), args.value<vx_enum>(1), args.get<Image>(2));
}

template <vx_enum first, vx_enum last> static void extScaleInputValidator(const Arguments& args)
{
    require(args.value<vx_enum>(1) >= first && args.value<vx_enum>(1) <= last);
}

static void extScaleOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    if (args.value<vx_enum>(1) == VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5)
        describeImageAtLeast(output, 2 * in.width, 2 * in.height, U008);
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
    .run = extScaleAll<runScaleDown>,
    .checkInputs = extScaleInputValidator<VX_EXT_ORV_DOWNSCALE_GENERAL, VX_EXT_ORV_DOWNSCALE_BILINEAR>,
    .describeOutput = extScaleOutputValidator,
    .label = "extScaleDown",
};

extern constinit const StockKernelNative g_kernelExtZelScaleUp{
    .name = "org.khronos.openvx.ext.orv.zel.upscale",
    .enumeration = VX_KERNEL_EXT_ORV_UPSCALE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // method
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = extScaleAll<runScaleUp>,
    .checkInputs = extScaleInputValidator<VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5, VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED>,
    .describeOutput = extScaleOutputValidator,
    .label = "extScaleUp",
};

/// Images with three channels are taken, and then nothing can scale them.
VX_EXPORT vx_status vxuTvkExtZelScaleDown(contextMode mode, vx_context, vx_image src, vx_enum method, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, RGB}), VX_ERROR_INVALID_FORMAT);
        return runScaleDown(mode, in, method, checked(dst));
    });
}

VX_EXPORT vx_status vxuTvkExtZelScaleUp(contextMode mode, vx_context, vx_image src, vx_enum method, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        return runScaleUp(mode, in, method, checked(dst));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelScaleDown(vx_context context, vx_image src, vx_enum method, vx_image dst)
{
    return runImmediate(vxuTvkExtZelScaleDown, context, src, method, dst);
}

VX_API vx_status vxuZelScaleUp(vx_context context, vx_image src, vx_enum method, vx_image dst)
{
    return runImmediate(vxuTvkExtZelScaleUp, context, src, method, dst);
}

VX_API vx_node vxZelScaleDownNode(vx_graph graph, vx_image src, vx_enum method, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelScaleDown, {src, method, dst});
}

VX_API vx_node vxZelScaleUpNode(vx_graph graph, vx_image src, vx_enum method, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelScaleUp, {src, method, dst});
}
