// One step towards a better pose, from the errors that the present one leaves.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"
#include <array>

namespace tvk::openvx {

/// Takes what zelGeomPoseEvaluateError() writes.
ZEL_API s32 zelGeomPoseUpdate(contextMode mode, vx_enum method, const f32* projected, const f32* residuals,
                              const f32* inverseDepths, const f32* squaredErrors, u32 count, f32* pose)
{
    const CoreLine line(__func__);
    // Both methods take the same arguments, so the cases below name just the versions of their
    // core function and this lambda adds the rest.
    const auto update = [&](auto*... versions) {
        return callVersion(mode, versions..., projected, residuals, inverseDepths, squaredErrors, s32(count), pose);
    };
    switch (method) {
    case VX_EXT_ORV_GEOM_POSE_UPDATE: return update(ZEL_VERSIONS(zelGeomPoseUpdatef32));
    case VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN: return update(ZEL_VERSIONS(zelGeomPoseOptimizeGNf32));
    }
    // Reached with a method that the switch doesn't know. The mode is judged first: above
    // modeReference the answer is an unsupported mode, otherwise a bad parameter.
    return mode > modeReference ? ZELVI_ERROR_UNSUPPORTED_MODE : ZELVI_ERROR_BAD_PARAMETER;
}

// Works on a local copy of the pose and stores it on success alone, so after an error the matrix
// still holds what came in. extZelGeomPoseUpdateAll() relies on that.
static vx_status runGeomPoseUpdate(contextMode mode, vx_enum method, const Array& projected, const Array& residuals,
                                   const Array& inverseDepths, const Array& squaredErrors, Matrix& pose)
{
    // Two floats make a point, and the division drops an odd one: 7 items give 3 points, so 6
    // projected floats, 6 residuals, 3 inverse depths and 3 squared errors are asked for.
    const std::size_t count = projected.itemCount / 2;
    const f32* const projectedItems = items<f32>(projected, 2 * count);
    const f32* const residualItems = items<f32>(residuals, 2 * count);
    const f32* const depthItems = items<f32>(inverseDepths, count);
    const f32* const squareItems = items<f32>(squaredErrors, count);
    f32* const held = items<f32>(pose, floatsOfPose);
    std::array<f32, floatsOfPose> result;
    // The lambda may run more than once, so it has to use the mode m that it is given, not the
    // outer one, and start from the held pose each time.
    const vx_status status = withFallback(mode, [&](contextMode m) {
        std::copy_n(held, floatsOfPose, result.begin()); // whatever a failed attempt left
        return zelGeomPoseUpdate(m, method, projectedItems, residualItems, depthItems, squareItems, u32(count), result.data());
    });
    if (status == VX_SUCCESS) std::ranges::copy(result, held);
    return status;
}

/// A pose that leaves nothing to improve stays, and the graph goes on. Where the output is a step, it becomes one that moves
/// nothing: an application would take that of an earlier run once more.
static vx_status extZelGeomPoseUpdateAll(contextMode mode, const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(0);
    Matrix& pose = args.get<Matrix>(5);
    const vx_status status =
        runGeomPoseUpdate(mode, method, args.get<Array>(1), args.get<Array>(2), args.get<Array>(3), args.get<Array>(4), pose);
    // Of all errors, this one alone becomes a success below; the others go back as they are.
    if (status != ZELVI_ERROR_FAILURE) return status;
    // Three rows of four: the ones at 0, 5 and 10 are the diagonal of the rotation, the zeros at
    // 3, 7 and 11 the translation.
    constexpr std::array<f32, floatsOfPose> still{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    // The other method yields a whole pose, and the matrix still holds the one that came in, so
    // nothing is written for it.
    if (method == VX_EXT_ORV_GEOM_POSE_UPDATE) std::ranges::copy(still, items<f32>(pose, floatsOfPose));
    return VX_SUCCESS;
}

// Accepts the methods that zelGeomPoseUpdate() switches over. A new one has to be added in both
// places.
static void extZelGeomPoseUpdateInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(0);
    require(method == VX_EXT_ORV_GEOM_POSE_UPDATE || method == VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN);
}

// The indices are those that the two functions above pass to args. The pose is bidirectional
// because each attempt starts from it.
extern constinit const StockKernelNative g_kernelExtZelGeomPoseUpdate{
    .name = "org.khronos.openvx.ext.orv.zel.geom.pose.update",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_POSE_UPDATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},   // method
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // projected points: all x, then all y
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // their errors, in the same order
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // inverse depths
            {4, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // squared errors
            {5, VX_BIDIRECTIONAL, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = extZelGeomPoseUpdateAll,
    .checkInputs = extZelGeomPoseUpdateInputValidator,
    .label = "extZelGeomPoseUpdate",
};

// Goes straight to runGeomPoseUpdate(), so unlike in a graph ZELVI_ERROR_FAILURE stays an error
// here and no motionless step is written.
VX_EXPORT vx_status vxuTvkExtZelGeomPoseUpdate(contextMode mode, vx_context, vx_enum method, vx_array projected,
                                               vx_array residuals, vx_array inverseDepths, vx_array squaredErrors,
                                               vx_matrix pose)
{
    return statusOf([&] {
        // One statement for each handle keeps the checks in the order of the parameters; among the
        // arguments of a single call the order would be unspecified.
        const Array& projectedArray = checked(projected);
        const Array& residualArray = checked(residuals);
        const Array& depthArray = checked(inverseDepths);
        const Array& squareArray = checked(squaredErrors);
        return runGeomPoseUpdate(mode, method, projectedArray, residualArray, depthArray, squareArray, checked(pose));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeomPoseUpdate(vx_context context, vx_enum method, vx_array projected, vx_array errors,
                                      vx_array inverseDepths, vx_array squaredErrors, vx_matrix pose)
{
    return runImmediate(vxuTvkExtZelGeomPoseUpdate, context, method, projected, errors, inverseDepths, squaredErrors, pose);
}

// The order in the braces has to be that of the kernel's parameter table.
VX_API vx_node vxZelGeomPoseUpdateNode(vx_graph graph, vx_enum method, vx_array projected, vx_array errors,
                                       vx_array inverseDepths, vx_array squaredErrors, vx_matrix pose)
{
    return makeNode(graph, g_kernelExtZelGeomPoseUpdate, {method, projected, errors, inverseDepths, squaredErrors, pose});
}
