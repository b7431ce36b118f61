// Undoes what the lens of a camera did to points.
#include "kernels/extension/lens.h"

namespace tvk::openvx {

/// The function for many points also serves a single one.
ZEL_API s32 zelGeomUndistortPoint(contextMode mode, const zelCameraCalibration* camera, const f32* src, u32 srcStride,
                                  u32 count, f32* dst, u32 dstStride)
{
    const CoreLine line(__func__);
    // Source and destination have strides of their own, so the rows of the two matrices may differ
    // in width.
    return callVersion(mode, ZEL_VERSIONS(zelGeomUndistortPoint2xNf32), camera, src, srcStride, count, dst, dstStride);
}

// The work between the OpenVX objects and zelGeomUndistortPoint() is left to lensAll, which takes
// that function as a template argument. Its signature therefore can't change without regard to
// lens.h.
extern constinit const StockKernelNative g_kernelExtZelGeomUndistortPoint{
    .name = "org.khronos.openvx.ext.orv.zel.geom.undistort.point",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_UNDISTORT_POINT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // camera, with one over its focal lengths
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // pixels
            {2, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = lensAll<zelGeomUndistortPoint>,
    .describeOutput = lensOutputValidator,
    .label = "extZelGeomUndistortPoint",
};

// Hands the same function to runLensAtOnce() that the kernel gives to lensAll, so that a graph and
// an immediate call end in the same core function.
VX_EXPORT vx_status vxuTvkExtZelGeomUndistortPoint(contextMode mode, vx_context, vx_array camera, vx_matrix points,
                                                   vx_matrix undistorted)
{
    return runLensAtOnce(zelGeomUndistortPoint, mode, camera, points, undistorted);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// The mode that vxuTvkExtZelGeomUndistortPoint() expects in front has to come from runImmediate().
VX_API vx_status vxuZelGeomUndistortPoint(vx_context context, vx_array camera, vx_matrix points, vx_matrix undistorted)
{
    return runImmediate(vxuTvkExtZelGeomUndistortPoint, context, camera, points, undistorted);
}

VX_API vx_node vxZelGeomUndistortPointNode(vx_graph graph, vx_array camera, vx_matrix points, vx_matrix undistorted)
{
    return makeNode(graph, g_kernelExtZelGeomUndistortPoint, {camera, points, undistorted});
}
