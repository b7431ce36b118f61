// The way back from an affine transform.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelInvertAffineTransform(contextMode mode, const f32* transform, f32* inverse)
{
    if (!transform || !inverse) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_PORTABLE(zelInvertAffineTransformf32), transform, inverse);
}

static vx_status runInvertAffineTransform(contextMode mode, const Matrix& transform, Matrix& inverse)
{
    const f32* const from = items<f32>(transform, floatsOfAffineTransform);
    f32* const to = items<f32>(inverse, floatsOfAffineTransform);
    f32 whole[floatsOf3x3Matrix];
    const vx_status status = withFallback(mode, [&](contextMode m) { return zelInvertAffineTransform(m, from, whole); });
    if (status == VX_SUCCESS) std::copy_n(whole, floatsStoredIn(inverse), to);
    return status;
}

static void extZelInvertAffineTransformOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Matrix& inverse = args.get<Matrix>(index);
    const bool lacksLastRow = !inverse.isVirtual && floatsStoredIn(inverse) == floatsOfAffineTransform;
    if (!lacksLastRow) output.matrixRows = output.matrixColumns = 3;
}

extern constinit const StockKernelNative g_kernelExtZelInvertAffineTransform{
    .name = "org.khronos.openvx.ext.orv.zel.invert.affine.transform",
    .enumeration = VX_KERNEL_EXT_ORV_INVERT_AFFINE_TRANSFORM,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // two rows of three
            {1, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = passAll<runInvertAffineTransform>,
    .describeOutput = extZelInvertAffineTransformOutputValidator,
    .label = "extZelInvertAffineTransform",
};

VX_EXPORT vx_status vxuTvkExtZelInvertAffineTransform(contextMode mode, vx_context, vx_matrix transform, vx_matrix inverse)
{
    return statusOf([&] {
        const Matrix& t = checked(transform);
        return runInvertAffineTransform(mode, t, checked(inverse));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelInvertAffineTransform(vx_context context, vx_matrix transform, vx_matrix inverse)
{
    return runImmediate(vxuTvkExtZelInvertAffineTransform, context, transform, inverse);
}

VX_API vx_node vxZelInvertAffineTransformNode(vx_graph graph, vx_matrix transform, vx_matrix inverse)
{
    return makeNode(graph, g_kernelExtZelInvertAffineTransform, {transform, inverse});
}
