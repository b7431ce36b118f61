// Improves the pose of a camera until known points appear where they were seen.
#include "kernels/extension/correspondences.h"
#include "kernels/extension/geometry.h"

namespace tvk::openvx {

/// Fails without a pose, as with too few points. The error is -1 then.
ZEL_API s32 zelGeomPoseRefine(contextMode mode, const zelPointCorrespondenceSet* points, s16 minIterations, s16 maxIterations,
                              const f32* pose, f32* refined, f32* error, f32 stop)
{
    const CoreLine line(__func__);
    // The value of the core function is the error that remains. Note that stop comes before the
    // pose there, but last in this function's parameters.
    const u32 status = callForValue(*error, mode, ZEL_VERSIONS(zelGeomPoseRefineGNf32), points, minIterations, maxIterations,
                                    stop, pose, refined);
    // The core reports a missing pose only through a negative error, with a status of success.
    // Turning that into a failure lets withFallback and the caller notice it: an error of 0.25
    // stays a success, -1 becomes ZELVI_ERROR_FAILURE. The status is tested first, so *error is
    // read only after a successful call.
    return status == ZELVI_SUCCESS && *error < 0 ? u32(ZELVI_ERROR_FAILURE) : status;
}

static vx_status runGeomPoseRefine(contextMode mode, const zelPointCorrespondenceSet& points, const Matrix& pose,
                                   s16 minIterations, s16 maxIterations, f32 stop, Matrix& refined, Scalar& error)
{
    const f32* const from = items<f32>(pose, floatsOfPose);
    // Points straight into the output matrix, with no buffer between, unlike the fit of a
    // transform. The result therefore needs no copying after a success.
    f32* const to = items<f32>(refined, floatsOfPose);
    // Stays 0 if no attempt gets as far as writing an error.
    f32 rest = 0;
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return zelGeomPoseRefine(m, &points, minIterations, maxIterations, from, to, &rest, stop);
    });
    // Also done after a failure, so the scalar then shows -1 if the core found no pose.
    error.set(rest);
    return status;
}

static vx_status extZelGeomPoseRefineAll(contextMode mode, const Arguments& args)
{
    // The limits are read as 16-bit integers and the stop value as a float, matching the scalar
    // types of parameters 4 to 6 in the table below.
    return runGeomPoseRefine(mode, correspondences(args, 0, spacePoints), args.get<Matrix>(3), args.value<s16>(4),
                             args.value<s16>(5), args.value<f32>(6), args.get<Matrix>(7), args.get<Scalar>(8));
}

/// A matrix of 4 columns and 3 rows, as every pose has, or of 3 columns and 4 rows. Its floats are three rows of four in both.
static bool isInitialPose(const Matrix& pose)
{
    // Both shapes hold twelve floats, as many as runGeomPoseRefine asks for, so nothing has to be
    // rearranged. A 3x3 matrix is refused.
    return (pose.columns == 4 && pose.rows == 3) || (pose.columns == 3 && pose.rows == 4);
}

// Refuses a wrong shape before the kernel runs. The immediate call makes the same test itself,
// with its own error code.
static void extZelGeomPoseRefineInputValidator(const Arguments& args) { require(isInitialPose(args.get<Matrix>(3))); }

static void extZelGeomPoseRefineOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    // The refined pose has one shape only, even where the initial one came with 3 columns and 4
    // rows.
    output.matrixColumns = 4;
    output.matrixRows = 3;
}

extern constinit const StockKernelNative g_kernelExtZelGeomPoseRefine{
    .name = "org.khronos.openvx.ext.orv.zel.geom.pose.refine",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_POSE_REFINE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // points in space
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // where they were seen
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},    // numbers of the points to use
            {3, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // pose
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT16},    // fewest steps
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT16},    // most steps
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},  // when to stop, for the DSP
            {7, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // better pose
            {8, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // its error
        },
    .run = extZelGeomPoseRefineAll,
    .checkInputs = extZelGeomPoseRefineInputValidator,
    .describeOutput = extZelGeomPoseRefineOutputValidator,
    .label = "extZelGeomPoseRefine",
};

VX_EXPORT vx_status vxuTvkExtZelGeomPoseRefine(contextMode mode, vx_context, vx_ext_ORV_correspondences_t* points,
                                               vx_matrix pose, s16 minIterations, s16 maxIterations, f32 stop,
                                               vx_matrix refined, vx_scalar error)
{
    return statusOf([&] {
        const Matrix& from = checked(pose, VX_TYPE_FLOAT32);
        // Follows the check of the handle, since it reads the size of the matrix, and precedes the
        // work of collecting the pairs.
        require(isInitialPose(from), VX_ERROR_INVALID_FORMAT);
        const auto pairs = correspondences(points, spacePoints);
        Matrix& to = checked(refined, VX_TYPE_FLOAT32);
        return runGeomPoseRefine(mode, pairs, from, minIterations, maxIterations, stop, to, checked(error, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeomPoseRefine(vx_context context, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                      vx_int16 minIterations, vx_int16 maxIterations, vx_float32 stopCriteria,
                                      vx_matrix refinedPose, vx_scalar error)
{
    // The arguments after the context must keep the order of vxuTvkExtZelGeomPoseRefine. The two
    // limits have the same type, so the compiler would not notice a swap.
    return runImmediate(vxuTvkExtZelGeomPoseRefine, context, points, pose, minIterations, maxIterations, stopCriteria,
                        refinedPose, error);
}

VX_API vx_node vxZelGeomPoseRefineNode(vx_graph graph, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                       vx_int16 minIterations, vx_int16 maxIterations, vx_float32 stopCriteria,
                                       vx_matrix refinedPose, vx_scalar error)
{
    // Without this test, a null structure would be read while the list below is built.
    if (!points) return nullptr;
    // Nine arguments in the order of the parameter table, with the structure of points spread over
    // the first three.
    return makeNode(graph, g_kernelExtZelGeomPoseRefine,
                    {points->from_points, points->to_points, points->indices, pose, minIterations, maxIterations, stopCriteria,
                     refinedPose, error});
}
