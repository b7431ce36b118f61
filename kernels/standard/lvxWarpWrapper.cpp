// The affine and the perspective warp. Their matrix leads from a place in the output to one in the input.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------
// Matrix objects hold columns one after the other, the vision library takes rows.

/// The runs of pixels that come from the source are written to `runs`, unless that is null.
ZEL_API u32 warpaffine(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix, u8* dst,
                       u32 dstWidth, u32 dstHeight, u32 dstStride, u32* runs, zelInterpolationType interpolation,
                       zelBorderType border, u8 borderValue)
{
    if (!src || !matrix || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const f32* const c = matrix;
    const f32 rows[6] = {c[0], c[2], c[4], c[1], c[3], c[5]};
    return callVersion(mode, zelTransformAffineClippedu8_v3V, zelTransformAffineClippedu8_v3V, zelTransformAffineClippedu8_v3C,
                       src, srcWidth, srcHeight, srcStride, rows, dst, dstWidth, dstHeight, dstStride, runs, interpolation,
                       border, borderValue);
}

ZEL_API u32 warpperspective(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                            u32 dstHeight, u32 dstStride, const f32* matrix, zelInterpolationType interpolation,
                            zelBorderType border, u8 borderValue)
{
    if (!src || !matrix || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const f32* const c = matrix;
    const f32 rows[9] = {c[0], c[3], c[6], c[1], c[4], c[7], c[2], c[5], c[8]};
    return callVersion(mode, ZEL_VERSIONS(zelWarpPerspectiveu8_v4), src, srcWidth, srcHeight, srcStride, dst, dstWidth,
                       dstHeight, dstStride, rows, interpolation, border, borderValue);
}

// ---- The kernels -----------------------------------------------------------------------------

constexpr vx_size affineColumns = 2, perspectiveColumns = 3; // of their matrices

/// The matrix says which warp it is.
static vx_status runWarp(contextMode mode, Border border, const Image& in, const Matrix& matrix, vx_enum type, Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto d = view<u8>(out, out.width, out.height);
    const f32* const elements = items<f32>(matrix);
    const auto interpolation = zelInterpolationType(type - VX_INTERPOLATION_NEAREST_NEIGHBOR);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        if (matrix.columns == affineColumns)
            return warpaffine(m, s.data, in.width, in.height, s.stride, elements, d.data, out.width, out.height, d.stride,
                              nullptr, interpolation, border.type, border.value);
        return warpperspective(m, s.data, in.width, in.height, s.stride, d.data, out.width, out.height, d.stride, elements,
                               interpolation, border.type, border.value);
    });
}

static void checkMatrix(const Matrix& matrix, vx_size columns)
{
    require(matrix.dataType == VX_TYPE_FLOAT32 && matrix.rows == 3 && matrix.columns == columns, VX_ERROR_INVALID_FORMAT);
}

template <vx_size columns> static void warpInputValidator(const Arguments& args)
{
    checkMatrix(args.get<Matrix>(1), columns);
    const vx_enum type = args.find<Scalar>(2) ? args.value<vx_enum>(2) : VX_INTERPOLATION_BILINEAR;
    require(type == VX_INTERPOLATION_NEAREST_NEIGHBOR || type == VX_INTERPOLATION_BILINEAR, VX_ERROR_INVALID_FORMAT);
}

/// The size of the output does not follow from the input, so a virtual one needs a size of its own.
static void warpOutputValidator(const Arguments&, u32, MetaFormat& output) { require(output.imageWidth && output.imageHeight); }

template <vx_size columns> static constexpr StockKernelNative warpKernel(std::string_view name, vx_enum enumeration)
{
    return {
        .name = name,
        .enumeration = enumeration,
        .parameters =
            {
                {0, VX_INPUT, VX_TYPE_IMAGE, U008},
                {1, VX_INPUT, VX_TYPE_MATRIX},
                {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM, VX_PARAMETER_STATE_OPTIONAL}, // interpolation; a run needs it
                {3, VX_OUTPUT, VX_TYPE_IMAGE, U008},
            },
        .run = passAll<runWarp>,
        .checkInputs = warpInputValidator<columns>,
        .describeOutput = warpOutputValidator,
    };
}

extern constinit const StockKernelNative g_kernelWarpAffine =
    warpKernel<affineColumns>("org.khronos.openvx.warp_affine", VX_KERNEL_WARP_AFFINE);
extern constinit const StockKernelNative g_kernelWarpPerspective =
    warpKernel<perspectiveColumns>("org.khronos.openvx.warp_perspective", VX_KERNEL_WARP_PERSPECTIVE);

// ---- At once ---------------------------------------------------------------------------------

static vx_status warpChecked(contextMode mode, vx_context context, vx_image input, vx_matrix matrix, vx_size columns,
                             vx_enum type, vx_image output)
{
    return statusOf([&] {
        const Border border = immediateBorder(context);
        const Image& in = checked(input, U008);
        const Matrix& elements = checked(matrix);
        checkMatrix(elements, columns);
        return runWarp(mode, border, in, elements, type, checked(output, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

VX_EXPORT vx_status vxuTvkWarpAffine(contextMode mode, vx_context context, vx_image input, vx_matrix matrix, vx_enum type,
                                     vx_image output)
{
    return warpChecked(mode, context, input, matrix, affineColumns, type, output);
}

VX_EXPORT vx_status vxuTvkWarpPerspective(contextMode mode, vx_context context, vx_image input, vx_matrix matrix, vx_enum type,
                                          vx_image output)
{
    return warpChecked(mode, context, input, matrix, perspectiveColumns, type, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuWarpAffine(vx_context context, vx_image input, vx_matrix matrix, vx_enum type, vx_image output)
{
    return runImmediate(vxuTvkWarpAffine, context, input, matrix, type, output);
}

VX_API vx_status vxuWarpPerspective(vx_context context, vx_image input, vx_matrix matrix, vx_enum type, vx_image output)
{
    return runImmediate(vxuTvkWarpPerspective, context, input, matrix, type, output);
}

VX_API vx_node vxWarpAffineNode(vx_graph graph, vx_image input, vx_matrix matrix, vx_enum type, vx_image output)
{
    return makeNode(graph, g_kernelWarpAffine, {input, matrix, type, output});
}

VX_API vx_node vxWarpPerspectiveNode(vx_graph graph, vx_image input, vx_matrix matrix, vx_enum type, vx_image output)
{
    return makeNode(graph, g_kernelWarpPerspective, {input, matrix, type, output});
}
