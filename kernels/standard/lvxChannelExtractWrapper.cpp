// Copies one channel of an image of RGB or YUV.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

ZEL_API u32 channelextract(contextMode mode, const u8* src0, u32 width, u32 height, u32 stride0, const u8* src1, u32 stride1,
                           const u8* src2, u32 stride2, zelChannelType channel, zelImageFormat format, u8* dst, u32 dstStride)
{
    if (!src0 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, zelChannelExtractu8C, zelChannelExtractu8Q, zelChannelExtractu8C, src0, width, height, stride0,
                       src1, stride1, src2, stride2, channel, format, dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

/// In the order of zelImageFormat.
static constexpr u32 formats[] = {RGB, RGBX, NV12, NV21, UYVY, YUYV, IYUV, YUV4};

static void checkInput(const Image& in)
{
    require(std::ranges::find(formats, in.format) != std::end(formats), VX_ERROR_INVALID_FORMAT);
    require(isOnGrid(imageFormat(in.format), {0, 0, in.width, in.height}), VX_ERROR_INVALID_DIMENSION);
}

/// The place of a channel among those that the image has; they come in the order R, G, B, A or Y, U, V. -1: it has none such.
static int indexOf(const Image& in, vx_enum channel)
{
    const int index = channel - (isOneOf(in.format, {RGB, RGBX}) ? VX_CHANNEL_R : VX_CHANNEL_Y);
    return index >= 0 && index < int(imageFormat(in.format).channels.size()) ? index : -1;
}

static vx_status runChannelExtract(contextMode mode, const Image& in, vx_enum channel, Image& out)
{
    const int index = indexOf(in, channel);
    if (index < 0) return VX_FAILURE;
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});

    const u32 ownPlane = imageFormat(in.format).channels.begin()[index].plane; // a camera's other planes may have gaps
    const auto plane = [&](u32 i) {
        if (i >= in.planeCount() || (i != ownPlane && !hasPixels(in, i))) return Plane<const u8>();
        return view<u8>(in, in.planes[i].width * pixelSize(in.format, i), in.planes[i].height, i);
    };
    const auto first = plane(0), second = plane(1), third = plane(2);
    const auto samples = in.channel(u32(index));
    const auto d = view<u8>(out, samples.width, samples.height);
    const auto code = zelChannelType(ZELVI_CHANNEL_R + channel - VX_CHANNEL_R);
    const auto format = zelImageFormat(std::ranges::find(formats, in.format) - formats);
    return withFallback(mode, [&](contextMode m) {
        return channelextract(m, first.data, in.width, in.height, first.stride, second.data, second.stride, third.data,
                              third.stride, code, format, d.data, d.stride);
    });
}

static void channelextractInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    checkInput(in);
    require(indexOf(in, args.value<vx_enum>(1)) >= 0);
}

static void channelextractOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const ImagePlane samples = in.channel(u32(indexOf(in, args.value<vx_enum>(1))));
    describeImage(output, samples.width, samples.height, U008);
}

extern constinit const StockKernelNative g_kernelChannelExtract{
    .name = "org.khronos.openvx.channel_extract",
    .enumeration = VX_KERNEL_CHANNEL_EXTRACT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runChannelExtract>,
    .checkInputs = channelextractInputValidator,
    .describeOutput = channelextractOutputValidator,
};

VX_EXPORT vx_status vxuTvkChannelExtract(contextMode mode, vx_context, vx_image input, int channel, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        checkInput(in);
        Image& out = checked(output, U008);
        require(indexOf(in, channel) >= 0);
        return runChannelExtract(mode, in, channel, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuChannelExtract(vx_context context, vx_image input, vx_enum channel, vx_image output)
{
    return runImmediate(vxuTvkChannelExtract, context, input, channel, output);
}

VX_API vx_node vxChannelExtractNode(vx_graph graph, vx_image input, vx_enum channel, vx_image output)
{
    return makeNode(graph, g_kernelChannelExtract, {input, channel, output});
}
