// The mean of a square around each pixel.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/repeated_edge.h"

namespace tvk::openvx {

ZEL_API s32 zelFilterBox(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, u32 N, void* dst,
                         u32 /*unused1*/, u32 /*unused2*/, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto filter = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    if (format == U008 && N == 5) return filter(ZEL_VERSIONS(zelBoxFilter5x5u8));
    if (format == U008 && N == 11) return filter(ZEL_VERSIONS(zelBoxFilter11x11u8));
    if (format != F032) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelBoxFilterNxNf32), Untyped{src}, width, height, srcStride, N, Untyped{dst},
                       dstStride);
}

// ---- The frame -------------------------------------------------------------------------------
// For the functions above, pixels outside the image are 0, and the frame gets dark. Here it is made again, with the nearest
// pixels outside.

template <class Filter> static void filterFrame(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst)
{
    constexpr std::size_t radius = Filter::size / 2;
    for (const zel::Area& side : zel::frameOf(width, height, radius, radius))
        zel::filterArea<Filter>(side, src, width, height, dst, ZELVI_BORDER_REPLICATE, u8(0));
}

static u32 filterFrame(Plane<const f32> src, u32 width, u32 height, u32 size, Plane<f32> dst)
{
    return zel::filterFrame(src, width, height, size, dst, [=](Plane<f32> image, u32 columns, u32 rows) {
        zelBoxFilterNxNf32V(image.data, columns, rows, image.stride, size, image.data, image.stride);
    });
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runBox(contextMode mode, const Image& in, s32 size, Image& out)
{
    require(in.format == out.format);
    const u32 width = in.width, height = in.height;
    const auto s = pixels(in, width, height);
    const auto d = pixels(out, width, height);
    // The frame is made last, from an image that is still whole. So one that is filtered in place is copied to another stride.
    const u32 stride = s.data == d.data ? s.stride + u32(sizeof(f32)) : s.stride;
    const AtStride whole(Plane<const u8>{s.data, s.stride}, u32(width * pixelSize(in.format, 0)), height, stride);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) -> u32 {
        const s32 status = zelFilterBox(m, whole.data(), width, height, stride, in.format, u32(size), d.data, 0, 0, d.stride);
        if (status != ZELVI_SUCCESS) return u32(status);
        const Plane<const u8> bytes{whole.data(), stride};
        if (in.format == F032)
            return filterFrame({reinterpret_cast<const f32*>(bytes.data), stride}, width, height, u32(size),
                               {reinterpret_cast<f32*>(d.data), d.stride});
        if (size == 5) filterFrame<zel::Box5>(bytes, width, height, d);
        else filterFrame<zel::Box11>(bytes, width, height, d);
        return ZELVI_SUCCESS;
    });
}

/// Floats take a square of any size. One of 0 copies.
static bool canFilter(const Image& in, s32 size)
{
    return size == 5 || size == 11 ? isPacked(in, {U008, F032}) : size >= 0 && isPacked(in, {F032});
}

static vx_status extBoxAll(contextMode mode, const Arguments& args)
{
    return runBox(mode, args.get<Image>(0), args.value<s32>(1), args.get<Image>(2));
}

static void extBoxInputValidator(const Arguments& args) { require(canFilter(args.get<Image>(0), args.value<s32>(1))); }

extern constinit const StockKernelNative g_kernelExtBox{
    .name = "org.khronos.openvx.ext.orv.zel.filter.box",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_BOX,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // size
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = extBoxAll,
    .checkInputs = extBoxInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "extBoxAll",
};

VX_EXPORT vx_status vxuTvkExtBox(contextMode mode, vx_context, vx_image input, vx_int32 size, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(canFilter(in, size), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(sameSize(in, out));
        return runBox(mode, in, size, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterBox(vx_context context, vx_image src, vx_int32 filterSize, vx_image dst)
{
    return runImmediate(vxuTvkExtBox, context, src, filterSize, dst);
}

VX_API vx_node vxZelFilterBoxNode(vx_graph graph, vx_image src, vx_int32 filterSize, vx_image dst)
{
    return makeNode(graph, g_kernelExtBox, {src, filterSize, dst});
}
