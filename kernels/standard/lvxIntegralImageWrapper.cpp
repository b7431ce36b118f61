// For each pixel, the sum of all pixels above and to the left of it.
#include "kernels/kernel_frame.h"
#include "vision/reference/arithmetic/integral.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

/// Each sum includes its own pixel. Strides are in bytes.
ZEL_API u32 integralImageu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32* dst, u32 dstStride)
{
    // Only the two pointers are checked here. Sizes and strides go on as given, so they must
    // describe memory that the caller owns.
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The first two versions are the same function, so the choice matters only when it falls on
    // integrateu8C.
    return callVersion(mode, integrateu8V, integrateu8V, integrateu8C, src, width, height, srcStride, dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runIntegralImage(contextMode mode, const Image& in, Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    // The sums are u32. An image of 4096 x 4096 pixels that are all 255 adds up to 4,278,190,080,
    // which still fits.
    const auto d = view<u32>(out, width, height);
    // The lambda hands on m, not mode, so that a repeated call can run in another mode.
    return withFallback(mode,
                        [&](contextMode m) { return integralImageu8(m, s.data, width, height, s.stride, d.data, d.stride); });
}

extern constinit const StockKernelNative g_kernelIntegralImage{
    .name = "org.khronos.openvx.integral_image",
    .enumeration = VX_KERNEL_INTEGRAL_IMAGE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_IMAGE, U032},
        },
    .run = passAll<runIntegralImage>,
    .describeOutput = describeWithFirstSize,
};

VX_EXPORT vx_status vxuTvkIntegralImage(contextMode mode, vx_context, vx_image input, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output);
        // This path does not go through the parameter table below, so the format is checked here,
        // before the rows are viewed as u32.
        require(out.format == U032);
        return runIntegralImage(mode, in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuIntegralImage(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkIntegralImage, context, input, output);
}

VX_API vx_node vxIntegralImageNode(vx_graph graph, vx_image input, vx_image output)
{
    // The order is that of the parameter indices in the table.
    return makeNode(graph, g_kernelIntegralImage, {input, output});
}
