// The five filters that make each pixel of an image from its 3x3 neighbourhood.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

using Filter = u32(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                   zelBorderType border, u8 value);

ZEL_API Filter box3x3;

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

/// All functions of a filter, and its kernel. `function` belongs to the vision library.
#define FILTER(word, function, record, number, suffix, executor, now, makeNodeOf)                                       \
    ZEL_API u32 word(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,     \
                     zelBorderType border, u8 value)                                                                    \
    {                                                                                                                   \
        if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;                                                             \
        return callVersion(mode, ZEL_VERSIONS(function), src, width, height, srcStride, dst, dstStride, border, value); \
    }                                                                                                                   \
    extern constinit const StockKernelNative record{                                                                    \
        .name = "org.khronos.openvx." suffix,                                                                           \
        .enumeration = number,                                                                                          \
        .parameters =                                                                                                   \
            {                                                                                                           \
                {0, VX_INPUT, VX_TYPE_IMAGE, U008},                                                                     \
                {1, VX_OUTPUT, VX_TYPE_IMAGE, U008},                                                                    \
            },                                                                                                          \
        .run = filterAll<word>,                                                                                         \
        .describeOutput = describeWithFirstSize,                                                                        \
    };                                                                                                                  \
    VX_EXPORT vx_status executor(contextMode mode, vx_context context, vx_image input, vx_image output)                 \
    {                                                                                                                   \
        return runChecked(word, mode, context, input, output);                                                          \
    }                                                                                                                   \
    VX_API vx_status now(vx_context context, vx_image input, vx_image output)                                           \
    {                                                                                                                   \
        return runImmediate(executor, context, input, output);                                                          \
    }                                                                                                                   \
    VX_API vx_node makeNodeOf(vx_graph graph, vx_image input, vx_image output)                                          \
    {                                                                                                                   \
        return makeNode(graph, record, {input, output});                                                                \
    }
FILTER(box3x3, zelBoxFilter3x3u8_v2, g_kernelBox3x3, VX_KERNEL_BOX_3x3, "box_3x3", vxuTvkBox3x3, vxuBox3x3, vxBox3x3Node)
FILTER(gaussian3x3, zelFilterGaussian3x3u8_v3, g_kernelGaussian3x3, VX_KERNEL_GAUSSIAN_3x3, "gaussian_3x3", vxuTvkGaussian3x3,
       vxuGaussian3x3, vxGaussian3x3Node)
FILTER(median3x3, zelFilterMedian3x3u8_v3, g_kernelMedian3x3, VX_KERNEL_MEDIAN_3x3, "median_3x3", vxuTvkMedian3x3, vxuMedian3x3,
       vxMedian3x3Node)
FILTER(dilate3x3, zelFilterDilate3x3u8_v3, g_kerneldilate3x3, VX_KERNEL_DILATE_3x3, "dilate_3x3", vxuTvkDilate3x3, vxuDilate3x3,
       vxDilate3x3Node)
FILTER(erode3x3, zelFilterErode3x3u8_v3, g_kernelerode3x3, VX_KERNEL_ERODE_3x3, "erode_3x3", vxuTvkErode3x3, vxuErode3x3,
       vxErode3x3Node)

} // namespace tvk::openvx
