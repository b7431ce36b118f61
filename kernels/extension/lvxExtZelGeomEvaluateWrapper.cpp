// Finds the pairs of points that suit an affine transform, a homography or the pose of a camera.
#include "kernels/extension/correspondences.h"
#include "kernels/extension/geometry.h"

namespace tvk::openvx {

/// Only the homography test fills `errors`. Each test also says whether all points passed, which is of no use here.
ZEL_API s32 zelGeomEvaluate(contextMode mode, vx_enum method, const zelPointCorrespondenceSet* points, const f32* model,
                            u16* inliers, u32* count, f32* errors, f32 threshold)
{
    // Null is normal for the other two methods, since runGeomEvaluate drops their error array.
    if (method == VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE && !errors) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Takes the value that the core functions return. It is needed as a target for callForValue
    // and is not read afterwards.
    s32 allPassed;
    switch (method) {
    case VX_EXT_ORV_GEOM_AFFINE_EVALUATE:
        return callForValue(allPassed, mode, ZEL_VERSIONS(zelGeomAffineEvaluatef32), points, model, threshold, inliers, count);
    case VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE:
        // The homography test has its errors before the count, while the other two end with
        // inliers and count.
        return callForValue(allPassed, mode, ZEL_VERSIONS(zelGeomHomographyEvaluatef32_v2), points, model, threshold, inliers,
                            errors, count);
    case VX_EXT_ORV_GEOM_POSE_EVALUATE:
        return callForValue(allPassed, mode, ZEL_VERSIONS(zelGeomPoseEvaluatef32), points, model, threshold, inliers, count);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static PointLayout pointLayout(vx_enum method)
{
    // A pose maps points in space to the image, so its source points have three real coordinates.
    // The other models map image points, which here carry a third float.
    return method == VX_EXT_ORV_GEOM_POSE_EVALUATE ? spacePoints : imagePointsWithThirdFloat;
}

static u32 floatsOfModel(vx_enum method)
{
    // The model must hold as many floats as its method reads, so this choice has to stay in step
    // with the switch in zelGeomEvaluate.
    if (method == VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE) return floatsOf3x3Matrix;
    return method == VX_EXT_ORV_GEOM_POSE_EVALUATE ? floatsOfPose : floatsOfAffineTransform;
}

static vx_status runGeomEvaluate(contextMode mode, vx_enum method, const zelPointCorrespondenceSet& points, const Matrix& model,
                                 f32 threshold, Array& inliers, Array* errors)
{
    // An error array given with another method is ignored: from here on it is null, so it is
    // neither mapped nor published.
    if (method != VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE) errors = nullptr;
    const f32* const modelItems = items<f32>(model, floatsOfModel(method));
    // Every tested point may pass, so there must be room for all indices: 100 indices need room
    // for 100 numbers, even if only 60 pass in the end.
    u16* const numbers = items<u16>(inliers, points.numIndices);
    f32* const errorItems = items<f32>(errors, points.numIndices);
    u32 count = 0;
    const vx_status status = withFallback(mode, [&](contextMode target) {
        return zelGeomEvaluate(target, method, &points, modelItems, numbers, &count, errorItems, threshold);
    });
    // Both arrays are published with the number of points that passed, not with the number tested.
    return publish(status, count, {&inliers, errors});
}

static vx_status extZelGeomEvaluateAll(contextMode mode, const Arguments& args)
{
    // The method is read first because it decides how the point matrices are laid out.
    const vx_enum method = args.value<vx_enum>(0);
    return runGeomEvaluate(mode, method, correspondences(args, 1, pointLayout(method)), args.get<Matrix>(4), args.value<f32>(5),
                           args.get<Array>(6), args.find<Array>(7));
}

static void extZelGeomEvaluateInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(0);
    // The range test needs the method constants to be consecutive.
    require(method >= VX_EXT_ORV_GEOM_AFFINE_EVALUATE && method <= VX_EXT_ORV_GEOM_POSE_EVALUATE);
    // The table calls parameter 7 optional, but the homography test cannot do without it. This
    // refuses such a node before zelGeomEvaluate would.
    require(method != VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE || args.find<Array>(7));
}

static void extZelGeomEvaluateOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // A capacity that is already set stays. Otherwise the array gets one item for each number that
    // parameter 3 can hold, say 500 for 500, which is the most that can pass.
    if (args.get<Array>(index).capacity == 0) output.arrayCapacity = args.get<Array>(3).capacity; // left open
}

extern constinit const StockKernelNative g_kernelExtZelGeomEvaluate{
    .name = "org.khronos.openvx.ext.orv.zel.geom.evaluate",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_EVALUATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},    // method
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // points, three floats each
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // where they should come to lie
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},   // numbers of the points to test
            {4, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // model
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // threshold
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},  // numbers of those that pass
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = extZelGeomEvaluateAll,
    .checkInputs = extZelGeomEvaluateInputValidator,
    .describeOutput = extZelGeomEvaluateOutputValidator,
    .label = "extZelGeomEvaluate",
};

VX_EXPORT vx_status vxuTvkExtZelGeomEvaluate(contextMode mode, vx_context, vx_enum method, vx_ext_ORV_correspondences_t* points,
                                             vx_matrix transform, f32 threshold, vx_array inliers, vx_array errors)
{
    return statusOf([&] {
        const Matrix& model = checked(transform, VX_TYPE_FLOAT32);
        // An unknown method is not refused yet: pointLayout and floatsOfModel treat it like the
        // affine one, and zelGeomEvaluate then returns ZELVI_ERROR_BAD_PARAMETER.
        const auto pairs = correspondences(points, pointLayout(method));
        Array& passed = checked(inliers, VX_TYPE_UINT16);
        // The handle is looked at only for the homography, so callers may pass null with the other
        // methods.
        Array* errorArray = method == VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE ? &checked(errors, VX_TYPE_FLOAT32) : nullptr;
        return runGeomEvaluate(mode, method, pairs, model, threshold, passed, errorArray);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeomEvaluate(vx_context context, vx_enum method, vx_ext_ORV_correspondences_t* points, vx_matrix model,
                                    vx_float32 threshold, vx_array inliers, vx_array errors)
{
    return runImmediate(vxuTvkExtZelGeomEvaluate, context, method, points, model, threshold, inliers, errors);
}

VX_API vx_node vxZelGeomEvaluateNode(vx_graph graph, vx_enum method, vx_ext_ORV_correspondences_t* points, vx_matrix model,
                                     vx_float32 threshold, vx_array inliers, vx_array errors)
{
    // The members of the structure are read below, before makeNode is entered, so null must be
    // caught here.
    if (!points) return nullptr;
    return makeNode(graph, g_kernelExtZelGeomEvaluate,
                    {method, points->from_points, points->to_points, points->indices, model, threshold, inliers, errors});
}
