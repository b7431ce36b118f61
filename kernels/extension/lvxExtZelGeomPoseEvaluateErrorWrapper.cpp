// How far a pose is off: for every point in space, where it appears and where it was seen.
#include "kernels/extension/correspondences.h"
#include "kernels/extension/geometry.h"

namespace tvk::openvx {

// Projects points in space with a given pose and measures how far each lands from where it was
// seen. The immediate call and the graph node both collect their pairs with correspondences and
// meet in runGeomPoseEvaluateError, which maps the four output arrays and calls
// zelGeomPoseEvaluateError. The number of indices, not of pairs, sets how much the arrays hold:
// two floats for each index in the projections and residuals, one in the inverse depths and
// squared errors. The output validator sizes the arrays of a graph by the same rule.
ZEL_API s32 zelGeomPoseEvaluateError(contextMode mode, const zelPointCorrespondenceSet* points, const f32* pose, f32* projected,
                                     f32* residuals, f32* inverseDepths, f32* squaredErrors, f32* error)
{
    const CoreLine line(__func__);
    // The core function returns the error of all points as its value. callForValue stores that in
    // *error and leaves the return value here free for the status.
    return callForValue(*error, mode, ZEL_VERSIONS(zelGeomPoseEvaluateErrorf32), points, pose, projected, residuals,
                        inverseDepths, squaredErrors);
}

static vx_status runGeomPoseEvaluateError(contextMode mode, const zelPointCorrespondenceSet& points, const Matrix& pose,
                                          Array& projected, Array& residuals, Array& inverseDepths, Array& squaredErrors,
                                          Scalar& error)
{
    const std::size_t count = points.numIndices;
    const f32* const poseItems = items<f32>(pose, floatsOfPose);
    // Two floats for each index: with 50 indices the array needs 100, x in items 0 to 49 and y in
    // 50 to 99. The residuals are laid out alike.
    f32* const projectedItems = items<f32>(projected, 2 * count);
    f32* const residualItems = items<f32>(residuals, 2 * count);
    f32* const depthItems = items<f32>(inverseDepths, count);
    f32* const squareItems = items<f32>(squaredErrors, count);
    // Starts at 0 so that the scalar gets a defined value even if no attempt writes one.
    f32 all = 0;
    const vx_status status = withFallback(mode, [&](contextMode target) {
        return zelGeomPoseEvaluateError(target, &points, poseItems, projectedItems, residualItems, depthItems, squareItems,
                                        &all);
    });
    // Set whatever the status is, so after a failure the scalar does not keep its old value.
    error.set(all);
    // One call of publish has one count for its whole list, so the arrays go in two groups: with
    // 50 indices, 100 for this one and 50 for the next. Both calls get the same status, and the
    // second supplies the result.
    publish(status, 2 * count, {&projected, &residuals});
    return publish(status, count, {&inverseDepths, &squaredErrors});
}

static vx_status extZelGeomPoseEvaluateErrorAll(contextMode mode, const Arguments& args)
{
    return runGeomPoseEvaluateError(mode, correspondences(args, 0, spacePoints), args.get<Matrix>(3), args.get<Array>(4),
                                    args.get<Array>(5), args.get<Array>(6), args.get<Array>(7), args.get<Scalar>(8));
}

static void extZelGeomPoseEvaluateErrorOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // Parameters 4 and 5 hold an x and a y for each point, the other arrays a single float.
    const bool holdsPoints = index == 4 || index == 5;
    // Uses the capacity of the index array rather than its present length, because the indices may
    // be filled in only when the graph runs.
    output.arrayCapacity = args.get<Array>(2).capacity * (holdsPoints ? floatsOfImagePoint : 1);
}

extern constinit const StockKernelNative g_kernelExtZelGeomPoseEvaluateError{
    .name = "org.khronos.openvx.ext.orv.zel.geom.pose.evaluate.error",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_POSE_EVALUATE_ERROR,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // points in space
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // where they were seen
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},    // numbers of the points to use
            {3, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // pose
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // projected points: all x, then all y
            {5, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // their errors, in the same order
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // inverse depths
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // squared errors
            {8, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // error of all
        },
    .run = extZelGeomPoseEvaluateErrorAll,
    .describeOutput = extZelGeomPoseEvaluateErrorOutputValidator,
    .label = "extZelGeomPoseEvaluateError",
};

VX_EXPORT vx_status vxuTvkExtZelGeomPoseEvaluateError(contextMode mode, vx_context, vx_ext_ORV_correspondences_t* points,
                                                      vx_matrix pose, vx_array projected, vx_array residuals,
                                                      vx_array inverseDepths, vx_array squaredErrors, vx_scalar error)
{
    return statusOf([&] {
        // All handles are turned into objects before the computation, so a bad one ends the call
        // before an output is written.
        const auto pairs = correspondences(points, spacePoints);
        const Matrix& poseMatrix = checked(pose);
        Array& projectedArray = checked(projected);
        Array& residualArray = checked(residuals);
        Array& depthArray = checked(inverseDepths);
        Array& squareArray = checked(squaredErrors);
        return runGeomPoseEvaluateError(mode, pairs, poseMatrix, projectedArray, residualArray, depthArray, squareArray,
                                        checked(error, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// Unlike those of the other kernels, these two have C++ linkage, as their headers say. So they have no VX_API.

vx_status vxuZelGeomPoseEvaluateError(vx_context context, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                      vx_array projected, vx_array errors, vx_array inverseDepths, vx_array squaredErrors,
                                      vx_scalar error)
{
    return runImmediate(vxuTvkExtZelGeomPoseEvaluateError, context, points, pose, projected, errors, inverseDepths,
                        squaredErrors, error);
}

vx_node vxZelGeomPoseEvaluateErrorNode(vx_graph graph, vx_ext_ORV_correspondences_t* points, vx_matrix pose, vx_array projected,
                                       vx_array errors, vx_array inverseDepths, vx_array squaredErrors, vx_scalar error)
{
    // The members of points are read for the argument list, so null cannot be left to makeNode.
    if (!points) return nullptr;
    return makeNode(graph, g_kernelExtZelGeomPoseEvaluateError,
                    {points->from_points, points->to_points, points->indices, pose, projected, errors, inverseDepths,
                     squaredErrors, error});
}
