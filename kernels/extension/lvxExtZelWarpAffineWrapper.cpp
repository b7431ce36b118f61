// Turns, stretches and moves a patch of a grey image, or a whole image with three channels.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// `position` is the centre of a patch: x and y below 32768. `affine` has the two rows of a matrix that leads to the source; a
/// patch takes 2 x 2 numbers, an image 2 x 3. `extents` gets the columns of each row that come from the source, unless it is
/// null.
ZEL_API s32 zelWarpAffine(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 method,
                          u32 /*unused*/, const u32* position, const f32* affine, u8* dst, u32 dstWidth, u32 dstHeight,
                          u32 dstStride, u32* extents)
{
    if (!src || !affine || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    if (method == VX_EXT_ORV_WARP_AFFINE_3CHANNEL_BICUBIC)
        return callVersion(mode, ZEL_VERSIONS(zel3ChannelTransformAffineClippedBCu8), src, srcWidth, srcHeight, srcStride,
                           affine, dst, dstWidth, dstHeight, dstStride, extents);
    if (!position || position[0] > INT16_MAX || position[1] > INT16_MAX) return ZELVI_ERROR_BAD_PARAMETER;
    if (method == VX_EXT_ORV_WARP_AFFINE_8x8) {
        constexpr u32 one = 1 << 16; // this function takes fixed-point numbers
        const s32 centre[] = {s32(position[0] * one), s32(position[1] * one)};
        s32 matrix[4];
        std::transform(affine, affine + 4, matrix, [](f32 element) { return toInt<s32>(element * one); });
        return callVersion(mode, ZEL_VERSIONS(zelTransformAffine8x8u8), src, srcWidth, srcHeight, srcStride, centre, matrix,
                           dst, dstStride);
    }
    if (method == VX_EXT_ORV_WARP_AFFINE_PATCH) {
        const f32 centre[] = {f32(position[0]), f32(position[1])};
        return callVersion(mode, zelTransformAffineu8_v2V, zelTransformAffineu8Q, zelTransformAffineu8_v2C, src, srcWidth,
                           srcHeight, srcStride, centre, affine, dst, s32(dstWidth), s32(dstHeight), dstStride);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static bool isWhole(vx_enum method) { return method == VX_EXT_ORV_WARP_AFFINE_3CHANNEL_BICUBIC; }

static u32 floatsOfMatrix(vx_enum method) { return isWhole(method) ? floatsOfAffineTransform : 2 * 2; }

static vx_status runWarpAffine(contextMode mode, const Image& in, vx_enum method, vx_coordinates2d_t position,
                               const Matrix& matrix, Image& out, Array* extents)
{
    require(holds(in, isWhole(method) ? RGB : U008) && out.format == in.format && holds(matrix, VX_TYPE_FLOAT32));
    const bool isSmall = method == VX_EXT_ORV_WARP_AFFINE_8x8;
    const auto s = pixels(in, in.width, in.height), d = pixels(out, isSmall ? 8 : out.width, isSmall ? 8 : out.height);
    const f32* const affine = items<f32>(matrix, floatsOfMatrix(method));
    const std::size_t extentCount = isWhole(method) ? 2 * std::size_t(out.height) : 0; // patches leave the array empty
    u32* const firstExtent = extentCount ? items<u32>(extents, extentCount) : nullptr;
    if (extents) extents->itemCount = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelWarpAffine(m, s.data, in.width, in.height, s.stride, u32(method), 0, &position.x, affine, d.data, out.width,
                             out.height, d.stride, firstExtent);
    });
    if (extents && status == VX_SUCCESS) extents->itemCount = extentCount;
    return status;
}

static void checkMethod(vx_enum method)
{
    require(method >= VX_EXT_ORV_WARP_AFFINE_8x8 && method <= VX_EXT_ORV_WARP_AFFINE_3CHANNEL_BICUBIC);
}

/// A graph goes on when a patch reaches beyond the source: the output keeps what it has.
static vx_status extWarpAffineAll(contextMode mode, const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(1);
    checkMethod(method); // a scalar may change after the graph's verification
    const Image& in = args.get<Image>(0);
    vx_coordinates2d_t position = {0, 0};
    if (!isWhole(method)) position = {args.value<u32>(3), args.value<u32>(4)};
    const vx_status status =
        runWarpAffine(mode, in, method, position, args.get<Matrix>(5), args.get<Image>(6), args.find<Array>(7));
    // A place to the left of the source, or above it, is a number that is too large for a patch.
    const bool isOutside = position.x >= in.width || position.y >= in.height;
    const bool isBeyond = status == ZELVI_ERROR_FAILURE || (status == ZELVI_ERROR_BAD_PARAMETER && isOutside);
    return isBeyond ? VX_SUCCESS : status;
}

static void extWarpAffineInputValidator(const Arguments& args)
{
    require(isPacked(args.get<Image>(0), {U008, RGB}));
    const vx_enum method = args.value<vx_enum>(1);
    checkMethod(method);
    require(holds(args.get<Image>(0), isWhole(method) ? RGB : U008));
    if (!isWhole(method)) {
        require(args.find<Scalar>(3) && args.find<Scalar>(4));
        // Patches are always bilinear, but a number that is no interpolation is a mistake.
        const vx_enum interpolation = args.valueOr<vx_enum>(2, VX_INTERPOLATION_BILINEAR);
        require(interpolation >= VX_INTERPOLATION_NEAREST_NEIGHBOR && interpolation <= VX_INTERPOLATION_AREA);
    }
    items<f32>(args.get<Matrix>(5), floatsOfMatrix(method)); // refuses a matrix that is too small
}

static void extWarpAffineOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const vx_enum method = args.value<vx_enum>(1);
    if (index == 7) {
        output.arrayCapacity = isWhole(method) ? 2 * vx_size(args.get<Image>(6).height) : 0;
        return;
    }
    output.imageFormat = args.get<Image>(0).format;
    if (method == VX_EXT_ORV_WARP_AFFINE_8x8) describeImageAtLeast(output, 8, 8, U008);
    require(output.imageWidth && output.imageHeight);
}

extern constinit const StockKernelNative g_kernelExtZelWarpAffine{
    .name = "org.khronos.openvx.ext.orv.zel.warp.affine",
    .enumeration = VX_KERNEL_EXT_ORV_WARP_AFFINE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                                // method
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM, VX_PARAMETER_STATE_OPTIONAL},   // interpolation; not used
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // centre of a patch
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},
            {5, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
            {6, VX_OUTPUT, VX_TYPE_IMAGE},
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // first and last column of each row
        },
    .run = extWarpAffineAll,
    .checkInputs = extWarpAffineInputValidator,
    .describeOutput = extWarpAffineOutputValidator,
    .label = "extzelWarpAffine",
};

VX_EXPORT vx_status vxuTvkExtZelWarpAffine(contextMode mode, vx_context, vx_image src, vx_enum method, vx_enum,
                                           vx_coordinates2d_t coordinates, vx_matrix transform, vx_image dst, vx_array dstArray)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, RGB}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(dst);
        return runWarpAffine(mode, in, method, coordinates, checked(transform), out, dstArray ? &checked(dstArray) : nullptr);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelWarpAffine(vx_context context, vx_image src, vx_enum method, vx_enum interpolation,
                                  vx_coordinates2d_t coordinates, vx_matrix transform, vx_image dst, vx_array dstArray)
{
    return runImmediate(vxuTvkExtZelWarpAffine, context, src, method, interpolation, coordinates, transform, dst, dstArray);
}

VX_API vx_node vxZelWarpAffineNode(vx_graph graph, vx_image src, vx_enum method, vx_enum interpolation,
                                   vx_coordinates2d_t coordinates, vx_matrix transform, vx_image dst, vx_array dstArray)
{
    return makeNode(graph, g_kernelExtZelWarpAffine,
                    {src, method, interpolation, coordinates.x, coordinates.y, transform, dst, dstArray});
}
