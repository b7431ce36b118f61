// The five filters that make each pixel of an image from its 3x3 neighbourhood: box, Gaussian, median, dilation and erosion.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

ZEL_API u32 box3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                   zelBorderType border, u8 value)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const Border outside = repeatedUnlessDefined({border, value});
    return callVersion(mode, ZEL_VERSIONS(zelBoxFilter3x3u8_v2), src, width, height, srcStride, dst, dstStride, outside.type,
                       outside.value);
}

ZEL_API u32 gaussian3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                        zelBorderType border, u8 value)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelFilterGaussian3x3u8_v3), src, width, height, srcStride, dst, dstStride, border,
                       value);
}

ZEL_API u32 median3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                      zelBorderType border, u8 value)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const Border outside = repeatedUnlessDefined({border, value});
    return callVersion(mode, ZEL_VERSIONS(zelFilterMedian3x3u8_v3), src, width, height, srcStride, dst, dstStride, outside.type,
                       outside.value);
}

ZEL_API u32 dilate3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                      zelBorderType border, u8 value)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelFilterDilate3x3u8_v3), src, width, height, srcStride, dst, dstStride, border,
                       value);
}

ZEL_API u32 erode3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                     zelBorderType border, u8 value)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelFilterErode3x3u8_v3), src, width, height, srcStride, dst, dstStride, border,
                       value);
}

// ---- The kernels -----------------------------------------------------------------------------

using Filter = decltype(box3x3);

static vx_status runFilter(Filter* filter, contextMode mode, Border border, const Image& in, Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(out, width, height);
    if (height < 3 && mode == modeDsp) mode = modeCpu;
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return filter(m, s.data, width, height, s.stride, d.data, d.stride, border.type, border.value);
    });
}

template <Filter* filter> static vx_status filterAll(contextMode mode, const Arguments& args)
{
    return runFilter(filter, mode, args.border, args.get<Image>(0), args.get<Image>(1));
}

template <Filter* filter> static constexpr StockKernelNative filterKernel(std::string_view name, vx_enum enumeration)
{
    return {
        .name = name,
        .enumeration = enumeration,
        .parameters =
            {
                {0, VX_INPUT, VX_TYPE_IMAGE, U008},
                {1, VX_OUTPUT, VX_TYPE_IMAGE, U008},
            },
        .run = filterAll<filter>,
        .describeOutput = describeWithFirstSize,
    };
}

extern constinit const StockKernelNative g_kernelBox3x3 = filterKernel<box3x3>("org.khronos.openvx.box_3x3", VX_KERNEL_BOX_3x3);
extern constinit const StockKernelNative g_kernelGaussian3x3 =
    filterKernel<gaussian3x3>("org.khronos.openvx.gaussian_3x3", VX_KERNEL_GAUSSIAN_3x3);
extern constinit const StockKernelNative g_kernelMedian3x3 =
    filterKernel<median3x3>("org.khronos.openvx.median_3x3", VX_KERNEL_MEDIAN_3x3);
extern constinit const StockKernelNative g_kerneldilate3x3 =
    filterKernel<dilate3x3>("org.khronos.openvx.dilate_3x3", VX_KERNEL_DILATE_3x3);
extern constinit const StockKernelNative g_kernelerode3x3 =
    filterKernel<erode3x3>("org.khronos.openvx.erode_3x3", VX_KERNEL_ERODE_3x3);

// ---- At once ---------------------------------------------------------------------------------

static vx_status runChecked(Filter* filter, contextMode mode, vx_context context, vx_image input, vx_image output)
{
    return statusOf([&] {
        const Border border = immediateBorder(context);
        const Image& in = checked(input, U008);
        Image& out = checked(output);
        require(out.format == U008 && (filter != box3x3 || sameSize(in, out))); // the others take a larger output, too
        return runFilter(filter, mode, border, in, out);
    });
}

VX_EXPORT vx_status vxuTvkBox3x3(contextMode mode, vx_context context, vx_image input, vx_image output)
{
    return runChecked(box3x3, mode, context, input, output);
}

VX_EXPORT vx_status vxuTvkGaussian3x3(contextMode mode, vx_context context, vx_image input, vx_image output)
{
    return runChecked(gaussian3x3, mode, context, input, output);
}

VX_EXPORT vx_status vxuTvkMedian3x3(contextMode mode, vx_context context, vx_image input, vx_image output)
{
    return runChecked(median3x3, mode, context, input, output);
}

VX_EXPORT vx_status vxuTvkDilate3x3(contextMode mode, vx_context context, vx_image input, vx_image output)
{
    return runChecked(dilate3x3, mode, context, input, output);
}

VX_EXPORT vx_status vxuTvkErode3x3(contextMode mode, vx_context context, vx_image input, vx_image output)
{
    return runChecked(erode3x3, mode, context, input, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuBox3x3(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkBox3x3, context, input, output);
}

VX_API vx_status vxuGaussian3x3(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkGaussian3x3, context, input, output);
}

VX_API vx_status vxuMedian3x3(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkMedian3x3, context, input, output);
}

VX_API vx_status vxuDilate3x3(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkDilate3x3, context, input, output);
}

VX_API vx_status vxuErode3x3(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkErode3x3, context, input, output);
}

VX_API vx_node vxBox3x3Node(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelBox3x3, {input, output});
}

VX_API vx_node vxGaussian3x3Node(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelGaussian3x3, {input, output});
}

VX_API vx_node vxMedian3x3Node(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelMedian3x3, {input, output});
}

VX_API vx_node vxDilate3x3Node(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kerneldilate3x3, {input, output});
}

VX_API vx_node vxErode3x3Node(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelerode3x3, {input, output});
}
