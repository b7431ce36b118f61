// How an image should move and turn to match a reference.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// All images are read with one row stride, the gradients with twice as many bytes.
ZEL_API s32 zelJacobianSE2(contextMode mode, const u8* reference, const u16* region, const u8* current, const s16* gradientX,
                           const s16* gradientY, u32 width, u32 height, u32 stride, f32* matrix, f32* vector, f32* error,
                           u32* pixels)
{
    if (!reference || !current || !gradientX || !gradientY) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelJacobianSE2f32), reference, region, current, gradientX, gradientY, width, height,
                       stride, matrix, vector, error, pixels);
}

/// The vision function computes nothing for odd sizes.
static void requireEvenSize(const Image& current) { require((current.width | current.height) % 2 == 0); }

/// Two for the shift and one for the turn.
static constexpr u32 unknowns = 3;

static vx_status runJacobianSE2(contextMode mode, const Image& reference, const Array& region, const Image& current,
                                const Image& gradientX, const Image& gradientY, Matrix& matrix, Array& vector, Scalar& error,
                                Scalar& count)
{
    const u32 width = current.width, height = current.height;
    mode = dspIfMultiplesOf8(mode, {reference.width, current.width});

    const u16* const columns = items<u16>(region, 2 * std::size_t(height)); // first and last column of each row
    for (u32 y = 0; y < height; ++y) require(columns[2 * y + 1] <= width);
    const auto currentRows = view<u8>(current, width, height);
    const AtStride referenceRows(view<u8>(reference, width, height), width, height, currentRows.stride);
    const AtStride gx(view<s16>(gradientX, width, height), width, height, 2 * currentRows.stride);
    const AtStride gy(view<s16>(gradientY, width, height), width, height, 2 * currentRows.stride);

    f32* const matrixItems = items<f32>(matrix, floatsOf3x3Matrix);
    f32* const vectorItems = items<f32>(vector, unknowns);
    f32 sum = 0;
    u32 pixels = 0;
    const vx_status status = withFallback(mode, [&](contextMode target) {
        return zelJacobianSE2(target, referenceRows.data(), columns, currentRows.data, gx.data(), gy.data(), width, height,
                              currentRows.stride, matrixItems, vectorItems, &sum, &pixels);
    });
    error.set(sum);
    count.set(pixels);
    return publish(status, unknowns, {&vector});
}

static void extZelJacobianSE2InputValidator(const Arguments& args) { requireEvenSize(args.get<Image>(2)); }

static void extZelJacobianSE2OutputValidator(const Arguments&, u32, MetaFormat& output)
{
    output.matrixRows = output.matrixColumns = output.arrayCapacity = unknowns;
}

extern constinit const StockKernelNative g_kernelExtZelJacobianSE2{
    .name = "org.khronos.openvx.ext.orv.zel.jacobian.se2",
    .enumeration = VX_KERNEL_EXT_ORV_JACOBIAN_SE2,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},           // reference
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16}, // region
            {2, VX_INPUT, VX_TYPE_IMAGE, U008},           // current image
            {3, VX_INPUT, VX_TYPE_IMAGE, S016},           // its gradients
            {4, VX_INPUT, VX_TYPE_IMAGE, S016},
            {5, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
            {7, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // sum of the differences
            {8, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},  // number of pixels
        },
    .run = passAll<runJacobianSE2>,
    .checkInputs = extZelJacobianSE2InputValidator,
    .describeOutput = extZelJacobianSE2OutputValidator,
    .label = "extZelJacobianSE2",
};

VX_EXPORT vx_status vxuTvkExtZelJacobianSE2(contextMode mode, vx_context, vx_image reference, vx_array region, vx_image current,
                                            vx_image gradientX, vx_image gradientY, vx_matrix matrix, vx_array vector,
                                            vx_scalar error, vx_scalar count)
{
    return statusOf([&] {
        const Image& referenceImage = checked(reference, U008);
        const Image& currentImage = checked(current, U008, VX_ERROR_INVALID_PARAMETERS);
        require(sameSize(referenceImage, currentImage));
        requireEvenSize(currentImage);
        const Image& gx = checked(gradientX, S016);
        const Image& gy = checked(gradientY, S016);
        const Array& columns = checked(region, VX_TYPE_UINT16, VX_ERROR_INVALID_PARAMETERS);
        Matrix& outMatrix = checked(matrix, VX_TYPE_FLOAT32);
        Array& outVector = checked(vector, VX_TYPE_FLOAT32);
        Scalar& outError = checked(error, VX_TYPE_FLOAT32);
        return runJacobianSE2(mode, referenceImage, columns, currentImage, gx, gy, outMatrix, outVector, outError,
                              checked(count, VX_TYPE_UINT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelJacobianSE2(vx_context context, vx_image reference, vx_array limits, vx_image src, vx_image dx,
                                   vx_image dy, vx_matrix products, vx_array errorProducts, vx_scalar error,
                                   vx_scalar numPixels)
{
    return runImmediate(vxuTvkExtZelJacobianSE2, context, reference, limits, src, dx, dy, products, errorProducts, error,
                        numPixels);
}

VX_API vx_node vxZelJacobianSE2Node(vx_graph graph, vx_image reference, vx_array limits, vx_image src, vx_image dx, vx_image dy,
                                    vx_matrix products, vx_array errorProducts, vx_scalar error, vx_scalar numPixels)
{
    return makeNode(graph, g_kernelExtZelJacobianSE2,
                    {reference, limits, src, dx, dy, products, errorProducts, error, numPixels});
}
