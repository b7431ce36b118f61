// The largest and the smallest value in a square around each pixel.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

using Morphology = s32(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride);

static vx_status runMorphology(Morphology* filter, contextMode mode, const Image& in, u32 size, Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto d = view<u8>(out, in.width, in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return filter(m, s.data, in.width, in.height, s.stride, size, d.data, d.stride);
    });
}

template <Morphology* filter> static vx_status morphologyAll(contextMode mode, const Arguments& args)
{
    return runMorphology(filter, mode, args.get<Image>(0), args.value<u32>(1), args.get<Image>(2));
}

static void morphologyOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    describeImageAtLeast(output, args.get<Image>(0).width, args.get<Image>(0).height, U008);
}

static vx_status runChecked(Morphology* filter, contextMode mode, vx_image input, u32 size, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        return runMorphology(filter, mode, in, size, checked(output, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

/// All functions of a filter, and its kernel. `versions` belong to the vision library.
#define MORPHOLOGY(function, versions, record, number, suffix, labelText, executor, now, makeNodeOf)                           \
    ZEL_API s32 function(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride) \
    {                                                                                                                          \
        if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;                                                                    \
        const CoreLine line(__func__);                                                                                         \
        return callVersion(mode, ZEL_VERSIONS(versions), src, width, height, srcStride, N, dst, dstStride);                    \
    }                                                                                                                          \
    extern constinit const StockKernelNative record{                                                                           \
        .name = "org.khronos.openvx.ext.orv.zel." suffix,                                                                      \
        .enumeration = number,                                                                                                 \
        .parameters =                                                                                                          \
            {                                                                                                                  \
                {0, VX_INPUT, VX_TYPE_IMAGE, U008},                                                                            \
                {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},                                                                 \
                {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},                                                                           \
            },                                                                                                                 \
        .run = morphologyAll<function>,                                                                                        \
        .describeOutput = morphologyOutputValidator,                                                                           \
        .label = labelText,                                                                                                    \
    };                                                                                                                         \
    VX_EXPORT vx_status executor(contextMode mode, vx_context, vx_image input, vx_uint32 size, vx_image output)                \
    {                                                                                                                          \
        return runChecked(function, mode, input, size, output);                                                                \
    }                                                                                                                          \
    VX_API vx_status now(vx_context context, vx_image src, vx_uint32 windowSize, vx_image dst)                                 \
    {                                                                                                                          \
        return runImmediate(executor, context, src, windowSize, dst);                                                          \
    }                                                                                                                          \
    VX_API vx_node makeNodeOf(vx_graph graph, vx_image src, vx_uint32 windowSize, vx_image dst)                                \
    {                                                                                                                          \
        return makeNode(graph, record, {src, windowSize, dst});                                                                \
    }
MORPHOLOGY(zelFilterDilate, zelFilterDilateNxNu8, g_kernelExtFilterDilate, VX_KERNEL_EXT_ORV_FILTER_DILATE, "filter.dilate",
           "extFilterDilate", vxuTvkExtFilterDilate, vxuZelFilterDilate, vxZelFilterDilateNode)
MORPHOLOGY(zelFilterErode, zelFilterErodeNxNu8, g_kernelExtFilterErode, VX_KERNEL_EXT_ORV_FILTER_ERODE, "filter.erode",
           "extFilterErode", vxuTvkExtFilterErode, vxuZelFilterErode, vxZelFilterErodeNode)

} // namespace tvk::openvx
