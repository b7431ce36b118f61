// Moves corners to their places between the pixels.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelCornerRefineSubPix(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, u32 halfWidth,
                                  u32 halfHeight, u32 maxIterations, f32 epsilon, const u32* corners, u32 count, f32* refined)
{
    if (!src || !corners || !refined) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelCornerRefineSubPixu8), src, width, height, stride, halfWidth, halfHeight,
                       maxIterations, epsilon, corners, count, refined);
}

namespace {
/// How far the corners may move, and when they have moved enough.
struct RefineSettings {
    u32 halfWidth, halfHeight, maxIterations;
    f32 epsilon;
};
} // namespace

/// The refined corners go into points, or one number after the other into an array of floats.
static vx_status runCornerRefineSubPix(contextMode mode, const Image& in, const Array& corners, const RefineSettings& settings,
                                       Array& refined)
{
    const auto s = view<u8>(in, in.width, in.height);
    const std::size_t count = corners.itemCount;
    const Untyped from{items<vx_coordinates2d_t>(corners)};
    const bool asNumbers = refined.itemType == VX_TYPE_FLOAT32;
    const std::size_t refinedCount = asNumbers ? floatsOfImagePoint * count : count;
    const Untyped to{asNumbers ? static_cast<void*>(items<f32>(refined, refinedCount))
                               : items<vx_coordinates2df_t>(refined, refinedCount)};
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        return zelCornerRefineSubPix(m, s.data, in.width, in.height, s.stride, settings.halfWidth, settings.halfHeight,
                                     settings.maxIterations, settings.epsilon, from, u32(count), to);
    });
    return publish(status, refinedCount, {&refined});
}

static vx_status extZelCornerRefineSubPixAll(contextMode mode, const Arguments& args)
{
    const RefineSettings settings{args.value<u32>(2), args.value<u32>(3), args.value<u32>(4), args.value<f32>(5)};
    return runCornerRefineSubPix(mode, args.get<Image>(0), args.get<Array>(1), settings, args.get<Array>(6));
}

static void extZelCornerRefineSubPixOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    if (args.get<Array>(index).capacity == 0) output.arrayCapacity = args.get<Array>(1).capacity; // left open
}

extern constinit const StockKernelNative g_kernelExtZelCornerRefineSubPix{
    .name = "org.khronos.openvx.ext.orv.zel.corner.refine.sub.pix",
    .enumeration = VX_KERNEL_EXT_ORV_CORNER_REFINE_SUB_PIX,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // RefineSettings
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2DF},
        },
    .run = extZelCornerRefineSubPixAll,
    .describeOutput = extZelCornerRefineSubPixOutputValidator,
    .label = "extzelCornerRefineSubPix",
};

VX_EXPORT vx_status vxuTvkExtZelCornerRefineSubPix(contextMode mode, vx_context, vx_image src, vx_array corners,
                                                   vx_uint32 halfWidth, vx_uint32 halfHeight, vx_uint32 maxIterations,
                                                   vx_float32 epsilon, vx_array refined)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        const Array& from = checked(corners);
        return runCornerRefineSubPix(mode, in, from, {halfWidth, halfHeight, maxIterations, epsilon}, checked(refined));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelCornerRefineSubPix(vx_context context, vx_image src, vx_array corners, vx_uint32 halfWidth,
                                          vx_uint32 halfHeight, vx_uint32 maxIterations, vx_float32 epsilon, vx_array refined)
{
    return runImmediate(vxuTvkExtZelCornerRefineSubPix, context, src, corners, halfWidth, halfHeight, maxIterations, epsilon,
                        refined);
}

VX_API vx_node vxZelCornerRefineSubPixNode(vx_graph graph, vx_image src, vx_array corners, vx_uint32 halfWidth,
                                           vx_uint32 halfHeight, vx_uint32 maxIterations, vx_float32 epsilon, vx_array refined)
{
    return makeNode(graph, g_kernelExtZelCornerRefineSubPix,
                    {src, corners, halfWidth, halfHeight, maxIterations, epsilon, refined});
}
