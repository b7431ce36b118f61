// The poses from which a camera sees three known points where they were seen.
#include "kernels/extension/correspondences.h"
#include "kernels/extension/geometry.h"
#include <array>

namespace tvk::openvx {

/// Writes up to four poses, from the first three pairs.
ZEL_API s32 zelGeom3PointPoseEstimate(contextMode mode, const zelPointCorrespondenceSet* points, f32* poses, u32* found)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGeom3PointPoseEstimatef32), points, poses, found);
}

static constexpr std::size_t mostPoses = 4;

/// The items that a pose needs: twelve floats, or one structure of the same size.
static std::size_t itemsOfPose(const Array& poses) { return poses.itemSize == floatsOfPose * sizeof(f32) ? 1 : floatsOfPose; }

/// A copy of three pairs: the first that the indices name, or without so many indices the first of all.
struct ThreePairs {
    explicit ThreePairs(const zelPointCorrespondenceSet& points)
    {
        require(points.numCorrespondences >= 3);
        std::array<u16, 3> numbers{0, 1, 2};
        if (points.numIndices >= 3) std::copy_n(points.indices, 3, numbers.begin());
        std::ranges::sort(numbers); // the poses are the same in any order, but not their last bits
        for (std::size_t i = 0; i < 3; ++i) {
            std::copy_n(points.from + std::size_t(numbers[i]) * points.fromStride, floatsOfSpacePoint, from[i]);
            std::copy_n(points.to + std::size_t(numbers[i]) * points.toStride, floatsOfImagePoint, to[i]);
        }
    }
    zelPointCorrespondenceSet set() const
    {
        static constexpr u16 all[3] = {0, 1, 2};
        return {from[0], to[0], floatsOfSpacePoint, floatsOfImagePoint, 3, all, 3};
    }

    f32 from[3][floatsOfSpacePoint], to[3][floatsOfImagePoint];
};

/// The array counts poses, also where its items are floats.
static vx_status runGeom3PointPoseEstimate(contextMode mode, const zelPointCorrespondenceSet& points, Array& poses)
{
    const ThreePairs three(points);
    const zelPointCorrespondenceSet set = three.set();
    f32* const p =
        itemsOfPose(poses) == 1 ? *items<f32[floatsOfPose]>(poses, mostPoses) : items<f32>(poses, mostPoses * floatsOfPose);
    u32 found = 0;
    const vx_status status = withFallback(mode, [&](contextMode m) { return zelGeom3PointPoseEstimate(m, &set, p, &found); });
    return publish(status, found, {&poses});
}

static vx_status extZelGeom3PointPoseEstimateAll(contextMode mode, const Arguments& args)
{
    return runGeom3PointPoseEstimate(mode, correspondences(args, 0, spacePoints), args.get<Array>(3));
}

static void extZelGeom3PointPoseEstimateOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Array& poses = args.get<Array>(index);
    const std::size_t itemsEach = itemsOfPose(poses);
    if (itemsEach == 1) output.arrayItemType = poses.itemType;
    output.arrayCapacity = mostPoses * itemsEach;
}

extern constinit const StockKernelNative g_kernelExtZelGeom3PointPoseEstimate{
    .name = "org.khronos.openvx.ext.orv.zel.geom.3.point.pose.estimate",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_3_POINT_POSE_ESTIMATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // points in space
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // where they were seen
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},   // numbers of points
            {3, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // poses, also as structures
        },
    .run = extZelGeom3PointPoseEstimateAll,
    .describeOutput = extZelGeom3PointPoseEstimateOutputValidator,
    .label = "extZelGeom3PointPoseEstimate",
};

VX_EXPORT vx_status vxuTvkExtZelGeom3PointPoseEstimate(contextMode mode, vx_context, vx_ext_ORV_correspondences_t* points,
                                                       vx_array poses)
{
    return statusOf([&] {
        const auto pairs = correspondences(points, spacePoints);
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
