// Makes an image of RGB or YUV from one image for each channel.
#include "kernels/kernel_frame.h"
#include "zel/zel_color.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

static zelStatus interleave(const u8* src0, u32 width, u32 height, u32 stride0, const u8* src1, u32 stride1, u8* dst,
                            u32 dstStride)
{
    zelInterleaveu8(src0, src1, width, height, stride0, stride1, dst, dstStride);
    return ZELVI_SUCCESS;
}

ZEL_API u32 channelcombine2planes(contextMode mode, const u8* src0, u32 width, u32 height, u32 stride0, const u8* src1,
                                  u32 stride1, u8* dst, u32 dstStride)
{
    if (!src0 || !src1 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, interleave, zelChannelCombine2Planesu8Q, interleave, src0, width, height, stride0, src1, stride1,
                       dst, dstStride);
}

ZEL_API u32 channelcombine3planes(contextMode mode, const u8* src0, u32 width, u32 height, u32 stride0, const u8* src1,
                                  u32 stride1, const u8* src2, u32 stride2, u8* dst, u32 dstStride)
{
    if (!src0 || !src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelChannelCombine3Planesu8), src0, width, height, stride0, src1, stride1, src2,
                       stride2, dst, dstStride);
}

ZEL_API u32 channelcombine4planes(contextMode mode, const u8* src0, u32 width, u32 height, u32 stride0, const u8* src1,
                                  u32 stride1, const u8* src2, u32 stride2, const u8* src3, u32 stride3, u8* dst, u32 dstStride)
{
    if (!src0 || !src1 || !src2 || !src3 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelChannelCombine4Planesu8), src0, width, height, stride0, src1, stride1, src2,
                       stride2, src3, stride3, dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

/// How many planes an output format takes, and how much smaller than the first the others are.
struct Layout {
    u32 format, planes, factorX, factorY;
};
static constexpr Layout layouts[] = {{RGB, 3, 1, 1},  {RGBX, 4, 1, 1}, {YUV4, 3, 1, 1}, {IYUV, 3, 2, 2},
                                     {NV12, 3, 2, 2}, {NV21, 3, 2, 2}, {YUYV, 3, 2, 1}, {UYVY, 3, 2, 1}};

static const Layout* layoutOf(u32 format)
{
    const auto found = std::ranges::find(layouts, format, &Layout::format);
    return found == std::end(layouts) ? nullptr : found;
}

static void copyPlane(const Image& from, u32 width, u32 height, Image& to, u32 plane)
{
    const auto s = view<u8>(from, width, height);
    const auto d = view<u8>(to, width, height, plane);
    for (u32 y = 0; y < height; ++y) std::memcpy(d.row(y), s.row(y), width);
}

/// The part of the output that is written has the size of this image: of the output itself, or of a smaller first plane, which
/// leaves the rest as it was. But where another plane is larger than the first, the two are exchanged.
static const Image& writtenPart(const Image& plane0, std::initializer_list<const Image*> others, const Image& out)
{
    if (covers(plane0, out)) return out;
    require(hasRoomFor(out, plane0));
    for (const Image* plane : others) require(!plane || covers(plane0, *plane));
    return plane0;
}

static vx_status runChannelCombine(contextMode mode, const Image& plane0, const Image& plane1, const Image* plane2,
                                   const Image* plane3, Image& out)
{
    const Layout* layout = layoutOf(out.format);
    if (!layout) return VX_FAILURE;
    const u32 width2 = plane2 ? plane2->width : 0, width3 = plane3 ? plane3->width : 0;
    mode = dspIfMultiplesOf8(mode, {plane0.width, plane1.width, width2, width3, out.width});

    const Image& written = writtenPart(plane0, {&plane1, plane2, plane3}, out);

    // The size of the planes that are interleaved. Programs round half of an odd side up or down.
    const auto part = [](u32 side, u32 factor, u32 own) {
        return std::clamp(own, side / factor, (side + factor - 1) / factor);
    };
    const u32 width = part(written.width, layout->factorX, plane1.width);
    const u32 height = part(written.height, layout->factorY, plane1.height);
    const auto p1 = view<u8>(plane1, width, height), p2 = view<u8>(plane2, width, height);

    using Source = Plane<const u8>;
    const auto merge = [&](Source a, Source b, Source c, Source d) {
        const auto pixels = view<u8>(out, 4 * width, height);
        return withFallback(mode, [&](contextMode m) {
            return channelcombine4planes(m, a.data, width, height, a.stride, b.data, b.stride, c.data, c.stride, d.data,
                                         d.stride, pixels.data, pixels.stride);
        });
    };

    switch (out.format) {
    case RGB: {
        const auto p0 = view<u8>(plane0, width, height);
        const auto d = view<u8>(out, 3 * width, height);
        return withFallback(mode, [&](contextMode m) {
            return channelcombine3planes(m, p0.data, width, height, p0.stride, p1.data, p1.stride, p2.data, p2.stride, d.data,
                                         d.stride);
        });
    }
    case RGBX: return merge(view<u8>(plane0, width, height), p1, p2, view<u8>(plane3, width, height));
    case YUYV:
    case UYVY: {
        const auto luma = view<u8>(plane0, 2 * width, height);
        Scratch<u8> columns(2 * std::size_t(width) * height);
        if (!columns) return ZELVI_ERROR_NO_MEMORY;
        u8 *const even = columns.data(), *const odd = even + std::size_t(width) * height;
        zelDeinterleaveu8C(luma.data, width, height, luma.stride, even, width, odd, width);
        const Source y0{even, width}, y1{odd, width};
        return out.format == YUYV ? merge(y0, p1, y1, p2) : merge(p1, y0, p2, y1);
    }
    case NV12:
    case NV21: {
        copyPlane(plane0, written.width, written.height, out, 0);
        const auto &first = out.format == NV12 ? p1 : p2, &second = out.format == NV12 ? p2 : p1;
        const auto d = view<u8>(out, 2 * width, height, 1);
        return withFallback(mode, [&](contextMode m) {
            return channelcombine2planes(m, first.data, width, height, first.stride, second.data, second.stride, d.data,
                                         d.stride);
        });
    }
    default: // planar
        if (!plane2) return ZELVI_ERROR_BAD_PARAMETER;
        copyPlane(plane0, written.width, written.height, out, 0);
        copyPlane(plane1, width, height, out, 1);
        copyPlane(*plane2, width, height, out, 2);
        return VX_SUCCESS;
    }
}

static void channelcombineOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& first = args.get<Image>(0);
    const Layout* layout = layoutOf(output.imageFormat);
    require(layout);
    for (u32 i = 1; i <= 3; ++i) {
        const Image* plane = args.find<Image>(i);
        require(plane || i >= layout->planes);
        require(!plane || (plane->width * layout->factorX == first.width && plane->height * layout->factorY == first.height),
                VX_ERROR_INVALID_DIMENSION);
    }
    describeImage(output, first.width, first.height, output.imageFormat);
}

extern constinit const StockKernelNative g_kernelChannelCombine{
    .name = "org.khronos.openvx.channel_combine",
    .enumeration = VX_KERNEL_CHANNEL_COMBINE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},
            {2, VX_INPUT, VX_TYPE_IMAGE, U008, VX_PARAMETER_STATE_OPTIONAL},
            {3, VX_INPUT, VX_TYPE_IMAGE, U008, VX_PARAMETER_STATE_OPTIONAL},
            {4, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runChannelCombine>,
    .describeOutput = channelcombineOutputValidator,
};

VX_EXPORT vx_status vxuTvkChannelCombine(contextMode mode, vx_context, vx_image plane0, vx_image plane1, vx_image plane2,
                                         vx_image plane3, vx_image output)
{
    return statusOf([&] {
        const Image &first = checked(plane0, U008), &second = checked(plane1, U008), &third = checked(plane2, U008);
        const Image* fourth = plane3 ? &checked(plane3, U008) : nullptr;
        return runChannelCombine(mode == modeGpu ? modeReference : mode, first, second, &third, fourth, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuChannelCombine(vx_context context, vx_image plane0, vx_image plane1, vx_image plane2, vx_image plane3,
                                   vx_image output)
{
    return runImmediate(vxuTvkChannelCombine, context, plane0, plane1, plane2, plane3, output);
}

VX_API vx_node vxChannelCombineNode(vx_graph graph, vx_image plane0, vx_image plane1, vx_image plane2, vx_image plane3,
                                    vx_image output)
{
    return makeNode(graph, g_kernelChannelCombine, {plane0, plane1, plane2, plane3, output});
}
