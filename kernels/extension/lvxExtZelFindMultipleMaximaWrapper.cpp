// Where an image gets brighter fastest, along a line.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelFindMultipleMaxima(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, const f32* centre,
                                  const f32* direction, u32 distance, u32 most, s32 minGradient, f32 minCos2, f32* maxima,
                                  u32* found)
{
    if (!src || !direction || !maxima) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelFindMultipleMaximau8), src, width, height, stride, centre, direction, distance,
                       most, minGradient, maxima, found, minCos2);
}

/// A line that leaves the image gives ZELVI_ERROR_FAILURE.
static vx_status runFindMultipleMaxima(contextMode mode, const Image& in, vx_coordinates2df_t centre, const Array& direction,
                                       u32 distance, s32 minGradient, f32 minCos2, Array& maxima)
{
    require(direction.itemCount * direction.itemSize >= floatsOfImagePoint * sizeof(f32));
    const auto s = view<u8>(in, in.width, in.height);
    const f32* const numbers = floatsIn(direction, floatsOfImagePoint);
    const f32 step[] = {numbers[0], numbers[1]}; // the maxima may go into the same array
    const f32 middle[] = {centre.x, centre.y};
    const auto search = [&](contextMode m, f32* places, u32 most, u32* found) {
        return zelFindMultipleMaxima(m, s.data, in.width, in.height, s.stride, middle, step, distance, most, minGradient,
                                     minCos2, places, found);
    };
    return fillArray<f32>(dspIfMultiplesOf8(mode, {in.width}), maxima, nullptr, search);
}

static vx_status extZelFindMultipleMaximaAll(contextMode mode, const Arguments& args)
{
    const vx_status status =
        runFindMultipleMaxima(mode, args.get<Image>(0), {args.value<f32>(1), args.value<f32>(2)}, args.get<Array>(3),
                              args.value<u32>(4), args.value<s32>(5), args.value<f32>(6), args.get<Array>(7));
    return status == ZELVI_ERROR_FAILURE ? VX_SUCCESS : status; // a graph goes on, with nothing found
}

extern constinit const StockKernelNative g_kernelExtZelFindMultipleMaxima{
    .name = "org.khronos.openvx.ext.orv.zel.find.multiple.maxima",
    .enumeration = VX_KERNEL_EXT_ORV_FIND_MULTIPLE_MAXIMA,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // the line's middle
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // a step along the line
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},  // steps to either side
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},   // least gradient
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // least squared cosine between it and the line
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
        },
    .run = extZelFindMultipleMaximaAll,
    .label = "extZelFindMultipleMaxima",
};

VX_EXPORT vx_status vxuTvkExtZelFindMultipleMaxima(contextMode mode, vx_context, vx_image src, vx_coordinates2df_t centre,
                                                   vx_array direction, vx_uint32 maxDistance, vx_int32 minGradient,
                                                   vx_float32 minCos2, vx_array maxima)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        const Array& step = checked(direction);
        return runFindMultipleMaxima(mode, in, centre, step, maxDistance, minGradient, minCos2, checked(maxima));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFindMultipleMaxima(vx_context context, vx_image src, vx_coordinates2df_t centre, vx_array direction,
                                          vx_uint32 maxDistance, vx_int32 minGradient, vx_float32 minCos2, vx_array maxima)
{
    return runImmediate(vxuTvkExtZelFindMultipleMaxima, context, src, centre, direction, maxDistance, minGradient, minCos2,
                        maxima);
}

VX_API vx_node vxZelFindMultipleMaximaNode(vx_graph graph, vx_image src, vx_coordinates2df_t centre, vx_array direction,
                                           vx_uint32 maxDistance, vx_int32 minGradient, vx_float32 minCos2, vx_array maxima)
{
    return makeNode(graph, g_kernelExtZelFindMultipleMaxima,
                    {src, centre.x, centre.y, direction, maxDistance, minGradient, minCos2, maxima});
}
