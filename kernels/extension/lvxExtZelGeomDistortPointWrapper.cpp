// What the lens of a camera does to points.
#include "kernels/extension/lens.h"

namespace tvk::openvx {

/// The function for many points also serves a single one.
ZEL_API s32 zelGeomDistortPoint(contextMode mode, const zelCameraCalibration* camera, const f32* src, u32 srcStride, u32 count,
                                f32* dst, u32 dstStride)
{
    const CoreLine line(__func__);
    // The core function wants the number of points after the source stride and before the
    // destination, in the same order as here.
    return callVersion(mode, ZEL_VERSIONS(zelGeomDistortPoint2xNf32), camera, src, srcStride, count, dst, dstStride);
}

// The run function and the validator are shared lens code. lensAll is given zelGeomDistortPoint as
// a template argument, so the signature of that function has to fit what lensAll passes.
extern constinit const StockKernelNative g_kernelExtZelGeomDistortPoint{
    .name = "org.khronos.openvx.ext.orv.zel.geom.distort.point",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_DISTORT_POINT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},   // camera
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // points before the lens, at distance 1
            {2, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // pixels
        },
    .run = lensAll<zelGeomDistortPoint>,
    .describeOutput = lensOutputValidator,
    .label = "extZelGeomDistortPoint",
};

VX_EXPORT vx_status vxuTvkExtZelGeomDistortPoint(contextMode mode, vx_context, vx_array camera, vx_matrix points,
                                                 vx_matrix distorted)
{
    // Hands over the same function as the kernel record does, so a graph and an immediate call
    // compute alike.
    return runLensAtOnce(zelGeomDistortPoint, mode, camera, points, distorted);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeomDistortPoint(vx_context context, vx_array camera, vx_matrix points, vx_matrix distorted)
{
    return runImmediate(vxuTvkExtZelGeomDistortPoint, context, camera, points, distorted);
}

VX_API vx_node vxZelGeomDistortPointNode(vx_graph graph, vx_array camera, vx_matrix points, vx_matrix distorted)
{
    // The list follows the parameter table: camera is 0, points 1 and distorted 2.
    return makeNode(graph, g_kernelExtZelGeomDistortPoint, {camera, points, distorted});
}
