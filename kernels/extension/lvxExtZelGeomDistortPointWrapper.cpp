// What the lens of a camera does to points, and the way back.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// The functions for many points also serve a single one.
ZEL_API s32 zelGeomDistortPoint(contextMode mode, const zelCameraCalibration* camera, const f32* src, u32 srcStride, u32 count,
                                f32* dst, u32 dstStride)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGeomDistortPoint2xNf32), camera, src, srcStride, count, dst, dstStride);
}

ZEL_API s32 zelGeomUndistortPoint(contextMode mode, const zelCameraCalibration* camera, const f32* src, u32 srcStride,
                                  u32 count, f32* dst, u32 dstStride)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGeomUndistortPoint2xNf32), camera, src, srcStride, count, dst, dstStride);
}

/// Takes as many points as there are rows, without gaps.
static vx_status runLens(decltype(zelGeomDistortPoint)* lens, contextMode mode, const Array& camera, const Matrix& points,
                         Matrix& moved)
{
    const auto* const c = reinterpret_cast<const zelCameraCalibration*>(items<f32>(camera, 8));
    const f32* const from = items<f32>(points, 2 * points.rows);
    f32* const to = items<f32>(moved, 2 * points.rows);
    return withFallback(mode, [&](contextMode m) { return lens(m, c, from, 8, u32(points.rows), to, 8); });
}

static vx_status extZelGeomDistortPointAll(contextMode mode, const Arguments& args)
{
    return runLens(zelGeomDistortPoint, mode, args.get<Array>(0), args.get<Matrix>(1), args.get<Matrix>(2));
}
static vx_status extZelGeomUndistortPointAll(contextMode mode, const Arguments& args)
{
    return runLens(zelGeomUndistortPoint, mode, args.get<Array>(0), args.get<Matrix>(1), args.get<Matrix>(2));
}

/// Serves as extZelGeomDistortPointOutputValidator and extZelGeomUndistortPointOutputValidator.
static void lensOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    output.matrixColumns = 2, output.matrixRows = args.get<Matrix>(1).rows;
}

extern constinit const StockKernelNative g_kernelExtZelGeomDistortPoint{
    .name = "org.khronos.openvx.ext.orv.zel.geom.distort.point",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_DISTORT_POINT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},   // camera
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // points before the lens, at distance 1
            {2, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // pixels
        },
    .run = extZelGeomDistortPointAll,
    .describeOutput = lensOutputValidator,
    .label = "extZelGeomDistortPoint",
};

extern constinit const StockKernelNative g_kernelExtZelGeomUndistortPoint{
    .name = "org.khronos.openvx.ext.orv.zel.geom.undistort.point",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_UNDISTORT_POINT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // camera, with one over its focal lengths
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // pixels
            {2, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = extZelGeomUndistortPointAll,
    .describeOutput = lensOutputValidator,
    .label = "extZelGeomUndistortPoint",
};

static vx_status runLens(decltype(zelGeomDistortPoint)* lens, contextMode mode, vx_array camera, vx_matrix points,
                         vx_matrix moved)
{
    return statusOf([&] {
        const Array& c = checked(camera, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        const Matrix& from = checked(points, VX_TYPE_FLOAT32);
        return runLens(lens, mode, c, from, checked(moved, VX_TYPE_FLOAT32));
    });
}

VX_EXPORT vx_status vxuTvkExtZelGeomDistortPoint(contextMode mode, vx_context, vx_array camera, vx_matrix points,
                                                 vx_matrix distorted)
{
    return runLens(zelGeomDistortPoint, mode, camera, points, distorted);
}
VX_EXPORT vx_status vxuTvkExtZelGeomUndistortPoint(contextMode mode, vx_context, vx_array camera, vx_matrix points,
                                                   vx_matrix undistorted)
{
    return runLens(zelGeomUndistortPoint, mode, camera, points, undistorted);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeomDistortPoint(vx_context context, vx_array camera, vx_matrix points, vx_matrix distorted)
{
    return runImmediate(vxuTvkExtZelGeomDistortPoint, context, camera, points, distorted);
}
VX_API vx_status vxuZelGeomUndistortPoint(vx_context context, vx_array camera, vx_matrix points, vx_matrix undistorted)
{
    return runImmediate(vxuTvkExtZelGeomUndistortPoint, context, camera, points, undistorted);
}

VX_API vx_node vxZelGeomDistortPointNode(vx_graph graph, vx_array camera, vx_matrix points, vx_matrix distorted)
{
    return makeNode(graph, g_kernelExtZelGeomDistortPoint, {camera, points, distorted});
}
VX_API vx_node vxZelGeomUndistortPointNode(vx_graph graph, vx_array camera, vx_matrix points, vx_matrix undistorted)
{
    return makeNode(graph, g_kernelExtZelGeomUndistortPoint, {camera, points, undistorted});
}
