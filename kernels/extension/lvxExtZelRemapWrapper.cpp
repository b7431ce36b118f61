// Fetches each pixel with four channels from where two maps say.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Picks a bilinear or a nearest neighbor function and lets it fill the output from the places that
// two maps of floats give. runRemap serves both the immediate call and the graph, and makes sure
// that the maps cover the output and share one stride. A graph has its interpolation checked by
// extRemapInputValidator. For the immediate call an unknown one is found here, after the test for
// null.
ZEL_API s32 zelRemap(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 interpolation, u8* dst,
                     u32 dstWidth, u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    if (!src || !dst || !mapX || !mapY) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Both interpolations take the same arguments, so only the functions, one per version, are
    // left open as a pack.
    const auto remap = [&](auto*... versions) {
        return callVersion(mode, versions..., src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, mapX,
                           mapY, mapStride);
    };
    if (interpolation == VX_INTERPOLATION_BILINEAR) return remap(ZEL_VERSIONS(zelRemapRGBA8888BLu8));
    if (interpolation == VX_INTERPOLATION_NEAREST_NEIGHBOR) return remap(ZEL_VERSIONS(zelRemapRGBA8888NNu8));
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runRemap(contextMode mode, const Image& in, vx_enum interpolation, const Matrix& mapX, const Matrix& mapY,
                          Image& out)
{
    // The columns must agree because one mapStride is passed for both maps. The immediate call
    // does not check the type of the maps, so it is done here.
    require(holds(mapX, VX_TYPE_FLOAT32) && holds(mapY, VX_TYPE_FLOAT32) && mapX.columns == mapY.columns);
    // Rows may differ, and the shorter map sets the limit: with 480 and 500 rows the output may
    // have up to 480.
    require(out.width <= mapX.columns && out.height <= std::min(mapX.rows, mapY.rows));
    const auto s = pixels(in, in.width, in.height), d = pixels(out, out.width, out.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // The stride of the maps comes from their own columns, not from the output. Maps with 640
        // columns give 2560 bytes, so an output 600 wide passes over the last 40 entries of each
        // row.
        return zelRemap(m, s.data, in.width, in.height, s.stride, u32(interpolation), d.data, out.width, out.height, d.stride,
                        items<f32>(mapX), items<f32>(mapY), u32(mapX.columns * sizeof(f32)));
    });
}

static void extRemapInputValidator(const Arguments& args)
{
    // The rows are not compared here, since the output validator takes the smaller count.
    require(args.get<Matrix>(2).columns == args.get<Matrix>(3).columns);
    const vx_enum interpolation = args.value<vx_enum>(1);
    require(interpolation == VX_INTERPOLATION_NEAREST_NEIGHBOR || interpolation == VX_INTERPOLATION_BILINEAR);
}

/// An output without a size gets that of the maps. Others may be smaller.
static void extRemapOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Matrix &mapX = args.get<Matrix>(2), &mapY = args.get<Matrix>(3);
    const u32 width = u32(mapX.columns), height = u32(std::min(mapX.rows, mapY.rows));
    // One missing side is enough to replace both: an output of 320 x 0 gets the full size of the
    // maps. The limit below then holds by itself.
    if (!output.imageWidth || !output.imageHeight) {
        output.imageWidth = width;
        output.imageHeight = height;
    }
    require(output.imageWidth <= width && output.imageHeight <= height);
}

extern constinit const StockKernelNative g_kernelExtZelRemap{
    .name = "org.khronos.openvx.ext.orv.zel.remap",
    .enumeration = VX_KERNEL_EXT_ORV_REMAP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, RGBX},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},    // interpolation
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // columns of the source
            {3, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // its rows
            {4, VX_OUTPUT, VX_TYPE_IMAGE, RGBX},
        },
    .run = passAll<runRemap>,
    .checkInputs = extRemapInputValidator,
    .describeOutput = extRemapOutputValidator,
    .label = "extZelRemap",
};

VX_EXPORT vx_status vxuTvkExtZelRemap(contextMode mode, vx_context, vx_image src, vx_enum interpolation, vx_matrix map1,
                                      vx_matrix map2, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src, RGBX);
        // An unsuitable output gives VX_ERROR_INVALID_PARAMETERS, while the source keeps the
        // default status of checked.
        Image& out = checked(dst, RGBX, VX_ERROR_INVALID_PARAMETERS);
        return runRemap(mode, in, interpolation, checked(map1), checked(map2), out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelRemap(vx_context context, vx_image src, vx_enum interpolation, vx_matrix map1, vx_matrix map2,
                             vx_image dst)
{
    return runImmediate(vxuTvkExtZelRemap, context, src, interpolation, map1, map2, dst);
}

VX_API vx_node vxZelRemapNode(vx_graph graph, vx_image src, vx_enum interpolation, vx_matrix map1, vx_matrix map2, vx_image dst)
{
    // The interpolation is a plain value here, but parameter 1 of the kernel is a scalar, which is
    // read anew at verification.
    return makeNode(graph, g_kernelExtZelRemap, {src, interpolation, map1, map2, dst});
}
