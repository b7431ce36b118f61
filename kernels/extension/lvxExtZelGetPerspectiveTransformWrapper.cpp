// The perspective transform that leads from four points to four others.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"
#include <array>

namespace tvk::openvx {

/// Writes nothing and fails where there is no transform.
ZEL_API s32 zelGetPerspectiveTransform(contextMode mode, const f32* from, const f32* to, f32* transform)
{
    if (!from || !to || !transform) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Starts as zeros, so that a last element nobody wrote can be told from that of a transform.
    std::array<f32, floatsOf3x3Matrix> found{}; // the last element of every transform is 1
    const u32 status = callVersion(mode, ZEL_PORTABLE(zelGetPerspectiveTransformf32), from, to, found.data());
    if (status != ZELVI_SUCCESS) return status;
    // Success alone doesn't prove that there is a transform: a last element of 0 shows that none
    // was found.
    if (found.back() == 0) return ZELVI_ERROR_FAILURE;
    // Copied after both tests, which is what leaves the caller's matrix untouched on failure.
    std::ranges::copy(found, transform);
    return ZELVI_SUCCESS;
}

static vx_status runGetPerspectiveTransform(contextMode mode, const Array& from, const Array& to, Matrix& transform)
{
    // Four points with x and y make eight floats on each side.
    const f32* const fromItems = floatsIn(from, 4 * floatsOfImagePoint);
    const f32* const toItems = floatsIn(to, 4 * floatsOfImagePoint);
    f32* const matrix = items<f32>(transform, floatsOf3x3Matrix);
    // Each attempt may aim at the matrix itself, without a copy in between, because
    // zelGetPerspectiveTransform() writes there on success alone.
    return withFallback(mode,
                        [&](contextMode target) { return zelGetPerspectiveTransform(target, fromItems, toItems, matrix); });
}

// The result is 3 by 3 whatever the inputs are, so the arguments aren't looked at.
static void extZelGetPerspectiveTransformOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    output.matrixRows = output.matrixColumns = 3;
}

// The point arrays at 0 and 1 have the same type, so no type check would notice if they were
// swapped; that would ask for the transform in the opposite direction.
extern constinit const StockKernelNative g_kernelExtZelGetPerspectiveTransform{
    .name = "org.khronos.openvx.ext.orv.zel.get.perspective.transform",
    .enumeration = VX_KERNEL_EXT_ORV_GET_PERSPECTIVE_TRANSFORM,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // x and y of four points
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
            {2, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = passAll<runGetPerspectiveTransform>,
    .describeOutput = extZelGetPerspectiveTransformOutputValidator,
    .label = "extZelGetPerspectiveTransform",
};

VX_EXPORT vx_status vxuTvkExtZelGetPerspectiveTransform(contextMode mode, vx_context, vx_array from, vx_array to,
                                                        vx_matrix transform)
{
    return statusOf([&] {
        // Declarators are initialized from left to right, so from is checked before to, and
        // transform after both.
        const Array &fromArray = checked(from), &toArray = checked(to);
        return runGetPerspectiveTransform(mode, fromArray, toArray, checked(transform));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGetPerspectiveTransform(vx_context context, vx_array from, vx_array to, vx_matrix transform)
{
    return runImmediate(vxuTvkExtZelGetPerspectiveTransform, context, from, to, transform);
}

// Keeps the direction of the table: the points to start from come first, then those to arrive at.
VX_API vx_node vxZelGetPerspectiveTransformNode(vx_graph graph, vx_array from, vx_array to, vx_matrix transform)
{
    return makeNode(graph, g_kernelExtZelGetPerspectiveTransform, {from, to, transform});
}
