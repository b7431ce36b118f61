// Where a camera sees points in space.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The function for many points also serves a single one, because the function for one point doesn't write `inFront`.
ZEL_API s32 zelGeomProjectPoint(contextMode mode, const f32* pose, const zelCameraCalibration* camera, const f32* points,
                                u32 srcStride, u32 count, f32* normalized, f32* projected, u32 dstStride, u32* inFront)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGeomProjectPoint3xNf32), pose, camera, points, srcStride, count, normalized,
                       projected, dstStride, inFront);
}

/// Takes a point from each row. Both results have the row stride of the second one.
static vx_status runGeomProjectPoint(contextMode mode, const Matrix& pose, const Array& camera, const Matrix& points,
                                     Matrix& normalized, Matrix& projected, Array& inFront)
{
    // The rows of points decide how many points there are; the width of projected sets the step
    // between results.
    const std::size_t count = points.rows, width = projected.columns;
    // Rows may be wider than a point, since the strides skip the rest, but not narrower.
    require(points.columns >= floatsOfSpacePoint && width >= floatsOfImagePoint);
    // The last row needs just its x and y, not its full width: 5 points at width 4 take 4 * 4 + 2
    // = 18 floats, not 20. Without the test for zero, count - 1 would wrap around to a huge
    // unsigned number.
    const std::size_t needed = count ? (count - 1) * width + floatsOfImagePoint : 0;
    const f32* const poseItems = items<f32>(pose, floatsOfPose);
    const f32* const from = items<f32>(points);
    const zelCameraCalibration* const calibration = calibrationOf(camera);
    // Has to offer as many floats as projected, because its rows are written with the stride of
    // that matrix, whatever its own width is.
    f32* const beforeLens = items<f32>(normalized, needed);
    f32* const to = items<f32>(projected, needed);
    u32* const flags = items<u32>(inFront, count);
    const vx_status status = withFallback(mode, [&](contextMode m) {
        // Widths count floats, but the strides count bytes: a width of 4 becomes 16.
        return zelGeomProjectPoint(m, poseItems, calibration, from, u32(points.columns * sizeof(f32)), u32(count), beforeLens,
                                   to, u32(width * sizeof(f32)), flags);
    });
    // The flags are the one output with a number of items to report; the other two are matrices,
    // whose size is fixed.
    return publish(status, count, {&inFront});
}

// Each point gets one flag, so the array needs room for as many items as parameter 2 has rows.
static void extZelGeomProjectPointOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    output.arrayCapacity = args.get<Matrix>(2).rows;
}

// passAll gets nothing but the function, so the parameters of runGeomProjectPoint() after the mode
// have to keep the order and kinds of this table.
extern constinit const StockKernelNative g_kernelExtZelGeomProjectPoint{
    .name = "org.khronos.openvx.ext.orv.zel.geom.project.point",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_PROJECT_POINT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // pose
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},   // camera
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // points in space
            {3, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // before the lens, at distance 1
            {4, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // pixels
            {5, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},   // 0 for points behind the camera
        },
    .run = passAll<runGeomProjectPoint>,
    .describeOutput = extZelGeomProjectPointOutputValidator,
    .label = "extZelGeomProjectPoint",
};

VX_EXPORT vx_status vxuTvkExtZelGeomProjectPoint(contextMode mode, vx_context, vx_matrix pose, vx_array camera,
                                                 vx_matrix points, vx_matrix normalized, vx_matrix projected, vx_array inFront)
{
    return statusOf([&] {
        // The handles are checked one by one, in the order of the parameters. The last check can
        // stand in the call, as no other is left there to compete with it.
        const Matrix& poseMatrix = checked(pose);
        const Array& calibration = checked(camera);
        const Matrix& from = checked(points);
        Matrix& beforeLens = checked(normalized);
        Matrix& to = checked(projected);
        return runGeomProjectPoint(mode, poseMatrix, calibration, from, beforeLens, to, checked(inFront));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// Passes no mode on, although vxuTvkExtZelGeomProjectPoint() takes one first: runImmediate() has
// to supply it.
VX_API vx_status vxuZelGeomProjectPoint(vx_context context, vx_matrix pose, vx_array camera, vx_matrix points,
                                        vx_matrix normalized, vx_matrix projected, vx_array inFront)
{
    return runImmediate(vxuTvkExtZelGeomProjectPoint, context, pose, camera, points, normalized, projected, inFront);
}

// Lists its objects by the indices of the kernel's table, 0 for the pose up to 5 for the flags.
VX_API vx_node vxZelGeomProjectPointNode(vx_graph graph, vx_matrix pose, vx_array camera, vx_matrix points,
                                         vx_matrix normalized, vx_matrix projected, vx_array inFront)
{
    return makeNode(graph, g_kernelExtZelGeomProjectPoint, {pose, camera, points, normalized, projected, inFront});
}
