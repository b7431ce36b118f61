// Fills the levels of a pyramid: the image itself, then always the level before, smoothed and made smaller.
#include "kernels/standard/pyramids.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

/// All modes run the same code. The first level has the size of the image, the others may have any.
ZEL_API u32 gaussianpyramid(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 levels,
                            zelPyramidLevel_v2* table)
{
    if (!src || !table) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const auto rowsOf = [](const zelPyramidLevel_v2& level) { return Plane<u8>{static_cast<u8*>(level.ptr), level.stride}; };
    const Plane<const u8> in{src, srcStride};
    for (u32 y = 0; levels && y < height; ++y) std::memmove(rowsOf(table[0]).row(y), in.row(y), width);
    for (u32 i = 1; i < levels; ++i) {
        const zelPyramidLevel_v2 &from = table[i - 1], &to = table[i];
        const Plane<const u8> before{rowsOf(from).data, from.stride};
        if (!zel::shrink(before, {from.width, from.height}, rowsOf(to), {to.width, to.height})) return ZELVI_ERROR_NO_MEMORY;
    }
    return ZELVI_SUCCESS;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runGaussianPyramid(contextMode mode, const Image& in, Pyramid& pyramid)
{
    auto levels = levelsOf<u8>(pyramid);
    require(!levels.empty() && levels[0].width == in.width && levels[0].height == in.height);
    const auto s = view<u8>(in, in.width, in.height);
    return vx_status(gaussianpyramid(mode, s.data, in.width, in.height, s.stride, u32(levels.size()), levels.data()));
}

static void gaussianPyramidOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    output.pyramidWidth = in.width;
    output.pyramidHeight = in.height;
}

extern constinit const StockKernelNative g_kernelGaussianPyramid{
    .name = "org.khronos.openvx.gaussian_pyramid",
    .enumeration = VX_KERNEL_GAUSSIAN_PYRAMID,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_PYRAMID, U008},
        },
    .run = passAll<runGaussianPyramid>,
    .describeOutput = gaussianPyramidOutputValidator,
};

VX_EXPORT vx_status vxuTvkGaussianPyramid(contextMode mode, vx_context, vx_image input, vx_pyramid gaussian)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        return runGaussianPyramid(mode, in, checked(gaussian));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuGaussianPyramid(vx_context context, vx_image input, vx_pyramid gaussian)
{
    return runImmediate(vxuTvkGaussianPyramid, context, input, gaussian);
}

VX_API vx_node vxGaussianPyramidNode(vx_graph graph, vx_image input, vx_pyramid gaussian)
{
    return makeNode(graph, g_kernelGaussianPyramid, {input, gaussian});
}
