// The poses from which a camera sees three known points where they were seen.
#include "kernels/extension/correspondences.h"
#include "kernels/extension/geometry.h"

namespace tvk::openvx {

/// Writes up to four poses.
ZEL_API s32 zelGeom3PointPoseEstimate(contextMode mode, const zelPointCorrespondenceSet* points, f32* poses, u32* found)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGeom3PointPoseEstimatef32), points, poses, found);
}

static constexpr std::size_t roomForPoses = 4 * floatsOfPose;

/// The first three points count, whatever their numbers. The array's items are floats, but their count is that of the poses.
static vx_status runGeom3PointPoseEstimate(contextMode mode, const zelPointCorrespondenceSet& points, Array& poses)
{
    require(points.numCorrespondences >= 3);
    f32* const p = items<f32>(poses, roomForPoses);
    u32 found = 0;
    const vx_status status =
        withFallback(mode, [&](contextMode m) { return zelGeom3PointPoseEstimate(m, &points, p, &found); });
    return publish(status, found, {&poses});
}

static vx_status extZelGeom3PointPoseEstimateAll(contextMode mode, const Arguments& args)
{
    return runGeom3PointPoseEstimate(mode, correspondences(args, 0, floatsOfSpacePoint), args.get<Array>(3));
}

static void extZelGeom3PointPoseEstimateOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    output.arrayCapacity = roomForPoses;
}

extern constinit const StockKernelNative g_kernelExtZelGeom3PointPoseEstimate{
    .name = "org.khronos.openvx.ext.orv.zel.geom.3.point.pose.estimate",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_3_POINT_POSE_ESTIMATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // points in space
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // where they were seen
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},   // numbers of points
            {3, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // poses
        },
    .run = extZelGeom3PointPoseEstimateAll,
    .describeOutput = extZelGeom3PointPoseEstimateOutputValidator,
    .label = "extZelGeom3PointPoseEstimate",
};

VX_EXPORT vx_status vxuTvkExtZelGeom3PointPoseEstimate(contextMode mode, vx_context, vx_ext_ORV_correspondences_t* points,
                                                       vx_array poses)
{
    return statusOf([&] {
        const auto pairs = correspondences(points, floatsOfSpacePoint);
        return runGeom3PointPoseEstimate(mode, pairs, checked(poses));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeom3PointPoseEstimate(vx_context context, vx_ext_ORV_correspondences_t* points, vx_array poses)
{
    return runImmediate(vxuTvkExtZelGeom3PointPoseEstimate, context, points, poses);
}

VX_API vx_node vxZelGeom3PointPoseEstimateNode(vx_graph graph, vx_ext_ORV_correspondences_t* points, vx_array poses)
{
    if (!points) return nullptr;
    return makeNode(graph, g_kernelExtZelGeom3PointPoseEstimate,
                    {points->from_points, points->to_points, points->indices, poses});
}
