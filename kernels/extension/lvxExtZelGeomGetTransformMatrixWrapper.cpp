// Fits an affine transform or a homography to pairs of points.
#include "kernels/extension/correspondences.h"
#include "kernels/extension/geometry.h"
#include <array>

namespace tvk::openvx {

/// `threshold` is for the robust fit, `option` for both homographies.
ZEL_API s32 zelGeomGetTransformMatrix(contextMode mode, vx_enum method, const zelPointCorrespondenceSet* points, f32* transform,
                                      u32 option, f32 threshold)
{
    const CoreLine line(__func__);
    switch (method) {
    case VX_EXT_ORV_GEOM_AFFINE_FIT: {
        const u32 status = callVersion(mode, ZEL_VERSIONS(zelGeomAffineFitf32), points, transform);
        // The affine fit can report success without a transform. All zeros stand for that case,
        // which also works if nothing was written, because runGeomGetTransformMatrix passes a
        // zeroed buffer. One coefficient other than zero is enough to count as a result.
        const bool isMissing = std::all_of(transform, transform + floatsOfAffineTransform, [](f32 x) { return x == 0; });
        // Only a success is turned into a failure. Another status goes through unchanged.
        return status == ZELVI_SUCCESS && isMissing ? u32(ZELVI_ERROR_FAILURE) : status;
    }
    case VX_EXT_ORV_GEOM_HOMOGRAPHY_FIT:
        return callVersion(mode, ZEL_VERSIONS(zelGeomHomographyFitf32_v2), points, transform, s32(option));
    case VX_EXT_ORV_GEOM_HOMOGRAPHY_ROBUST_FIT:
        // The robust fit takes the threshold before the option, the reverse of the order in this
        // function's own parameters.
        return callVersion(mode, ZEL_VERSIONS(zelGeomHomographyRobustFitf32_v2), points, transform, threshold, s32(option));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// Without a transform the matrix stays as it was.
static vx_status runGeomGetTransformMatrix(contextMode mode, vx_enum method, const zelPointCorrespondenceSet& points,
                                           f32 threshold, u32 option, Matrix& transform)
{
    // The matrix must have room for what the method yields, so the size asked for depends on it.
    f32* const t = items<f32>(transform, method == VX_EXT_ORV_GEOM_AFFINE_FIT ? floatsOfAffineTransform : floatsOf3x3Matrix);
    // The fit writes here and not into the matrix, so a failed attempt cannot spoil the caller's
    // values. The zeros matter too: the affine case tests for them.
    std::array<f32, floatsOf3x3Matrix> found{};
    const vx_status status = withFallback(
        mode, [&](contextMode m) { return zelGeomGetTransformMatrix(m, method, &points, found.data(), option, threshold); });
    // Copies as many floats as the matrix stores, not as many as the method yields. A 3x3 matrix
    // therefore gets zeros behind the affine coefficients. The buffer has nine floats, so the
    // matrix may not store more.
    if (status == VX_SUCCESS) std::copy_n(found.begin(), floatsStoredIn(transform), t);
    return status;
}

static bool canFit(vx_enum method)
{
    // Needs the three fit constants to be consecutive, with the affine fit first and the robust
    // one last.
    return method >= VX_EXT_ORV_GEOM_AFFINE_FIT && method <= VX_EXT_ORV_GEOM_HOMOGRAPHY_ROBUST_FIT;
}
static PointLayout pointLayout(vx_enum method)
{
    // The homography fits read plain image points, unlike the homography test in zelGeomEvaluate,
    // which reads them with a third float.
    return method == VX_EXT_ORV_GEOM_AFFINE_FIT ? imagePointsWithThirdFloat : imagePoints;
}

static vx_status extZelGeomGetTransformMatrixAll(contextMode mode, const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(0);
    return runGeomGetTransformMatrix(mode, method, correspondences(args, 1, pointLayout(method)), args.value<f32>(4),
                                     args.value<u32>(5), args.get<Matrix>(6));
}

static void extZelGeomGetTransformMatrixInputValidator(const Arguments& args) { require(canFit(args.value<vx_enum>(0))); }

static void extZelGeomGetTransformMatrixOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    // The size is the same for every method, so the affine fit in a graph also gets a 3x3 matrix.
    output.matrixRows = output.matrixColumns = 3;
}

extern constinit const StockKernelNative g_kernelExtZelGeomGetTransformMatrix{
    .name = "org.khronos.openvx.ext.orv.zel.geom.get.transform.matrix",
    .enumeration = VX_KERNEL_EXT_ORV_GEOM_GET_TRANSFORM_MATRIX,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},    // method
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // points
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // where they should come to lie
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},   // numbers of the points to use
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // threshold
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},  // how to solve the equations
            {6, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = extZelGeomGetTransformMatrixAll,
    .checkInputs = extZelGeomGetTransformMatrixInputValidator,
    .describeOutput = extZelGeomGetTransformMatrixOutputValidator,
    .label = "extZelGeomGetTransformMatrix",
};

VX_EXPORT vx_status vxuTvkExtZelGeomGetTransformMatrix(contextMode mode, vx_context, vx_enum method,
                                                       vx_ext_ORV_correspondences_t* points, f32 threshold, u32 option,
                                                       vx_matrix transform)
{
    return statusOf([&] {
        // Comes first so that an unknown method never reaches pointLayout, which would treat it as
        // a homography.
        require(canFit(method), VX_ERROR_INVALID_REFERENCE);
        Matrix& t = checked(transform, VX_TYPE_FLOAT32);
        // Here the threshold precedes the option, but zelGeomGetTransformMatrix has them the other
        // way round. Both are numbers that convert into each other silently, so a swap would still
        // compile.
        return runGeomGetTransformMatrix(mode, method, correspondences(points, pointLayout(method)), threshold, option, t);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGeomGetTransformMatrix(vx_context context, vx_enum method, vx_ext_ORV_correspondences_t* points,
                                              vx_float32 threshold, vx_uint32 fit, vx_matrix transform)
{
    return runImmediate(vxuTvkExtZelGeomGetTransformMatrix, context, method, points, threshold, fit, transform);
}

VX_API vx_node vxZelGeomGetTransformMatrixNode(vx_graph graph, vx_enum method, vx_ext_ORV_correspondences_t* points,
                                               vx_float32 threshold, vx_uint32 fit, vx_matrix transform)
{
    // Null has to be caught before the three members are read for the argument list.
    if (!points) return nullptr;
    return makeNode(graph, g_kernelExtZelGeomGetTransformMatrix,
                    {method, points->from_points, points->to_points, points->indices, threshold, fit, transform});
}
