// The mean and the standard deviation of an image.
#include "kernels/kernel_frame.h"
#include "vision/reference/mathematics/math.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

ZEL_API u32 meanStdDevu8(contextMode mode, const u8* src, u32 srcStride, u32 xBegin, u32 yBegin, u32 width, u32 height,
                         f32* mean, f32* stddev)
{
    if (!src || !mean || !stddev) return ZELVI_ERROR_BAD_PARAMETER;
    // The versions yield the variance; the deviation is made from it below.
    f32 variance;
    // Biased means divided by the number of pixels, not by one less. The pixels 2 and 4 have the
    // mean 3, the variance 1 and so the deviation 1; unbiased, the variance would be 2.
    const u32 status = callVersion(mode, ZEL_VERSIONS(zelImageIntensityStats_v2), src, srcStride, s32(xBegin), s32(yBegin),
                                   width, height, mean, &variance, ZELVI_VARIANCE_BIASED);
    // After a failure `variance` may be unset, so the root is taken on success alone and `stddev`
    // stays as it was.
    if (status == ZELVI_SUCCESS) *stddev = zel::root(variance);
    return status;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runMeanStdDev(contextMode mode, const Image& in, const rectangle<u32>& region, f32* mean, f32* deviation)
{
    // The view spans the whole image even for a smaller region. The region's start is passed on
    // separately, so the width that decides about the DSP is the image's.
    const auto s = view<u8>(in, in.width, in.height);
    // Taken by position, so the fields must keep the order x, y, width, height, in which the
    // immediate function also fills them.
    const auto [x, y, width, height] = region;
    return withFallback(dspIfMultiplesOf8(mode, {in.width}),
                        [&](contextMode m) { return meanStdDevu8(m, s.data, s.stride, x, y, width, height, mean, deviation); });
}

static vx_status meanStdDevAll(contextMode mode, const Arguments& args)
{
    // Both scalars are set below whatever the status. Starting from 0 keeps unset memory out of
    // them when the run fails.
    f32 mean = 0, deviation = 0;
    const Image& in = args.get<Image>(0);
    const vx_status status = runMeanStdDev(mode, in, in.getValidRegion(), &mean, &deviation);
    args.get<Scalar>(1).set(mean);
    args.get<Scalar>(2).set(deviation);
    return status;
}

// The parameter table already fixes the image format and both scalar types, so no validators are
// named.
extern constinit const StockKernelNative g_kernelMeanStdDev{
    .name = "org.khronos.openvx.mean_stddev",
    .enumeration = VX_KERNEL_MEAN_STDDEV,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {2, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
        },
    .run = meanStdDevAll,
};

/// Of the whole image, whereas a node measures the valid region.
VX_EXPORT vx_status vxuTvkMeanStdDev(contextMode mode, vx_context, vx_image input, vx_float32* mean, vx_float32* stddev)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        // The pointers go through unchecked, as meanStdDevu8 refuses null ones.
        return runMeanStdDev(mode, in, {0, 0, in.width, in.height}, mean, stddev);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuMeanStdDev(vx_context context, vx_image input, vx_float32* mean, vx_float32* stddev)
{
    return runImmediate(vxuTvkMeanStdDev, context, input, mean, stddev);
}

VX_API vx_node vxMeanStdDevNode(vx_graph graph, vx_image input, vx_scalar mean, vx_scalar stddev)
{
    // A node delivers into scalar objects, which meanStdDevAll fills at each run, while the
    // immediate function writes through plain pointers.
    return makeNode(graph, g_kernelMeanStdDev, {input, mean, stddev});
}
