// How far known points and their normals lie from a depth image, and how that changes with the pose of the camera.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Compares points and their normals with a depth image as seen from a pose, and yields for each
// point a squared distance, a residual and six derivatives. The graph kernel and the immediate
// call meet in runICPJacobianErrorSE3(), which takes the number of points from the rows of the
// matrix and asks for matching room in the three outputs. It then tries the modes through the
// function here, which hands the camera on before the threshold, as the core function wants it.
ZEL_API s32 zelICPJacobianErrorSE3(contextMode mode, const u16* depth, u32 width, u32 height, u32 stride, const f32* points,
                                   u32 count, const f32* pose, f32 threshold, const f32* camera, f32* squaredDistances,
                                   f32* residuals, f32* jacobian)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelICPJacobianErrorSE3f32), depth, width, height, stride, points, count, pose, camera,
                       threshold, squaredDistances, residuals, jacobian);
}

// Three coordinates and three parts of the normal make six floats for a point. A pose has six
// degrees of freedom, hence as many derivatives.
static constexpr u32 floatsOfPointWithNormal = 2 * floatsOfSpacePoint, floatsOfCamera = 6, derivativesPerPoint = 6;

/// Takes a point from each row.
static vx_status runICPJacobianErrorSE3(contextMode mode, const Image& depth, const Matrix& points, const Matrix& pose,
                                        const Array& camera, f32 threshold, Array& squaredDistances, Array& residuals,
                                        Matrix& jacobian)
{
    const u32 width = depth.width, height = depth.height, count = u32(points.rows);
    const auto s = view<u16>(depth, width, height);
    // No stride goes to the core function, so the points have to lie without gaps, six floats
    // each: 100 rows need 600 floats.
    const f32* const from = items<f32>(points, floatsOfPointWithNormal * points.rows);
    const f32* const poseItems = items<f32>(pose, floatsOfPose);
    const f32* const cameraItems = items<f32>(camera, floatsOfCamera);
    f32* const squareItems = items<f32>(squaredDistances, points.rows);
    f32* const residualItems = items<f32>(residuals, points.rows);
    // Packed like the points: 100 points give 600 derivatives, next to 100 squared distances and
    // 100 residuals.
    f32* const derivatives = items<f32>(jacobian, derivativesPerPoint * points.rows);
    // Just the mode changes between attempts; inputs and outputs stay the same, so a later attempt
    // writes to the same places.
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return zelICPJacobianErrorSE3(m, s.data, width, height, s.stride, from, count, poseItems, threshold, cameraItems,
                                      squareItems, residualItems, derivatives);
    });
    // The jacobian is left out because a matrix has no number of items, unlike the two arrays.
    return publish(status, count, {&squaredDistances, &residuals});
}

// The pose has to be three rows of four. For the camera the capacity is compared, not the number
// of items, since an array may still be empty when its graph is verified.
static void extZelICPJacobianErrorSE3InputValidator(const Arguments& args)
{
    const Matrix& pose = args.get<Matrix>(2);
    require(pose.columns == 4 && pose.rows == 3 && args.get<Array>(3).capacity == floatsOfCamera);
}

// Fills in the sizes for arrays and for the matrix at once, without asking which output is meant;
// the fields don't overlap. With 100 points, the arrays get a capacity of 100 and the matrix 100
// rows of 6.
static void extZelICPJacobianErrorSE3OutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const vx_size count = args.get<Matrix>(1).rows;
    output.arrayCapacity = count;
    output.matrixColumns = derivativesPerPoint;
    output.matrixRows = count;
}

// Both validators fetch their arguments by these indices: 1 for the points, 2 for the pose, 3 for
// the camera. Moving a parameter means changing them too, besides runICPJacobianErrorSE3().
extern constinit const StockKernelNative g_kernelExtZelICPJacobianErrorSE3{
    .name = "org.khronos.openvx.ext.orv.zel.icp.jacobian.error.se3",
    .enumeration = VX_KERNEL_EXT_ORV_ICP_JACOBIAN_ERROR_SE3,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U016},             // depths in millimetres
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // points in space, with their normals
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // pose
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // camera: focal lengths, principal point, one over the focal lengths
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},  // squared distance from which points don't count
            {5, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // squared distances
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // distances from the surface
            {7, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // six derivatives of each
        },
    .run = passAll<runICPJacobianErrorSE3>,
    .checkInputs = extZelICPJacobianErrorSE3InputValidator,
    .describeOutput = extZelICPJacobianErrorSE3OutputValidator,
    .label = "extZelICPJacobianErrorSE3",
};

VX_EXPORT vx_status vxuTvkExtZelICPJacobianErrorSE3(contextMode mode, vx_context, vx_image depth, vx_matrix points,
                                                    vx_matrix pose, vx_array camera, f32 threshold, vx_array squaredDistances,
                                                    vx_array residuals, vx_matrix jacobian)
{
    return statusOf([&] {
        const Image& in = checked(depth, U016);
        const Matrix& from = checked(points, VX_TYPE_FLOAT32);
        const Matrix& poseMatrix = checked(pose, VX_TYPE_FLOAT32);
        // The three arrays name their own status for a failed check, while the image and the
        // matrices leave it to the default of checked().
        const Array& cameraArray = checked(camera, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        Array& squareArray = checked(squaredDistances, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        Array& residualArray = checked(residuals, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        return runICPJacobianErrorSE3(mode, in, from, poseMatrix, cameraArray, threshold, squareArray, residualArray,
                                      checked(jacobian, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// The threshold stands between camera and outputs here, as in the kernel's table, and not after
// the pose as in zelICPJacobianErrorSE3().
VX_API vx_status vxuZelICPJacobianErrorSE3(vx_context context, vx_image depth, vx_matrix points, vx_matrix pose,
                                           vx_array camera, vx_float32 threshold, vx_array squaredDistances, vx_array residuals,
                                           vx_matrix jacobian)
{
    return runImmediate(vxuTvkExtZelICPJacobianErrorSE3, context, depth, points, pose, camera, threshold, squaredDistances,
                        residuals, jacobian);
}

VX_API vx_node vxZelICPJacobianErrorSE3Node(vx_graph graph, vx_image depth, vx_matrix points, vx_matrix pose, vx_array camera,
                                            vx_float32 threshold, vx_array squaredDistances, vx_array residuals,
                                            vx_matrix jacobian)
{
    // Eight entries for parameters 0 to 7; the threshold, a plain float, takes the place of scalar
    // 4.
    return makeNode(graph, g_kernelExtZelICPJacobianErrorSE3,
                    {depth, points, pose, camera, threshold, squaredDistances, residuals, jacobian});
}
