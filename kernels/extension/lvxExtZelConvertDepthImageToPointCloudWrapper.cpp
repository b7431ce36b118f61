// The points in space that a depth image shows.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelConvertDepthImageToPointCloud(contextMode mode, const f32* depth, u32 width, u32 height, u32 stride,
                                             const f32* inverseCamera, f32* points, u32 pointsStride)
{
    if (!depth || !points) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelConvertDepthImageToPointCloudf32), depth, width, height, stride, inverseCamera,
                       points, pointsStride);
}

/// A pixel becomes three floats.
static vx_status runConvertDepthImageToPointCloud(contextMode mode, const Image& depth, const Array& inverseCamera,
                                                  Image& points)
{
    const u32 width = depth.width, height = depth.height;
    const auto s = view<f32>(depth, width, height);
    const auto d = view<f32>(points, floatsOfSpacePoint * std::size_t(width), height);
    const f32* const toRays = items<f32>(inverseCamera, floatsOf3x3Matrix);
    return withFallback(dspIfMultiplesOf8(mode, {width, points.width}), [&](contextMode m) {
        return zelConvertDepthImageToPointCloud(m, s.data, width, height, s.stride, toRays, d.data, d.stride);
    });
}

static void extConvertDepthImageToPointCloudOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& depth = args.get<Image>(0);
    describeImageAtLeast(output, floatsOfSpacePoint * depth.width, depth.height, F032);
}

extern constinit const StockKernelNative g_kernelExtZelConvertDepthImageToPointCloud{
    .name = "org.khronos.openvx.ext.orv.zel.convert.depth.image.to.point.cloud",
    .enumeration = VX_KERNEL_EXT_ORV_CONVERT_DEPTH_IMAGE_TO_POINT_CLOUD,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, F032},
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // 3 x 3 matrix that leads from pixels to rays
            {2, VX_OUTPUT, VX_TYPE_IMAGE, F032},
        },
    .run = passAll<runConvertDepthImageToPointCloud>,
    .describeOutput = extConvertDepthImageToPointCloudOutputValidator,
    .label = "extConvertDepthImageToPointCloud",
};

VX_EXPORT vx_status vxuTvkExtZelConvertDepthImageToPointCloud(contextMode mode, vx_context, vx_image depth,
                                                              vx_array inverseCamera, vx_image points)
{
    return statusOf([&] {
        const Image& in = checked(depth, F032);
        const Array& toRays = checked(inverseCamera, VX_TYPE_FLOAT32);
        return runConvertDepthImageToPointCloud(mode, in, toRays, checked(points, F032));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelConvertDepthImageToPointCloud(vx_context context, vx_image depth, vx_array inverseCamera,
                                                     vx_image points)
{
    return runImmediate(vxuTvkExtZelConvertDepthImageToPointCloud, context, depth, inverseCamera, points);
}

VX_API vx_node vxZelConvertDepthImageToPointCloudNode(vx_graph graph, vx_image depth, vx_array inverseCamera, vx_image points)
{
    return makeNode(graph, g_kernelExtZelConvertDepthImageToPointCloud, {depth, inverseCamera, points});
}
