// Corrects the disparities of a depth camera, and makes depths of them.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Takes an image of float disparities with a mask and a distortion image, and writes corrected
// disparities or, if asked, depths. The immediate call and the graph node both lead to
// runUndistortDisparityConvertDepth, which views all images in the size of the disparity image and
// fetches the two small lists of coefficients. `toDepth` runs through all of it: it decides what
// is written, and whether the second list is needed at all.
ZEL_API s32 zelUndistortDisparityConvertDepth(contextMode mode, const f32* disparity, u32 width, u32 height, u32 stride,
                                              const u8* mask, u32 maskStride, const f32* distortion, u32 distortionStride,
                                              u32 toDepth, const f32* alpha, const f32* c, f32* dst, u32 dstStride)
{
    if (!disparity || !distortion || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelUndistortDisparityConvertDepthf32), disparity, width, height, stride, mask,
                       maskStride, distortion, distortionStride, s32(toDepth), alpha, c, dst, dstStride);
}

static vx_status runUndistortDisparityConvertDepth(contextMode mode, const Image& disparity, const Image& mask,
                                                   const Image& distortion, u32 toDepth, const Array& alpha, const Array& c,
                                                   Image& dst)
{
    const u32 width = disparity.width, height = disparity.height;
    // The distortion has one number for each pixel, so it is read in the same width and height as
    // the disparities, as are the mask and the output.
    const auto s = view<f32>(disparity, width, height), distortionRows = view<f32>(distortion, width, height);
    const auto maskRows = view<u8>(mask, width, height);
    const auto d = view<f32>(dst, width, height);
    // Two numbers are asked for, so an array with fewer won't do; further ones aren't used.
    const f32* const model = items<f32>(alpha, 2);
    // Stands in for `c` when disparities are wanted, so that the function still gets a pointer to
    // two floats. Reading `c` in that case would make callers fill an array that has no effect.
    static constexpr f32 none[2] = {};
    // Any value but 0 means depths, and just then must `c` hold its two numbers.
    const f32* const conversion = toDepth ? items<f32>(c, 2) : none;
    // The output may be wider than the disparities, so its own width has a say in whether the DSP
    // is used.
    return withFallback(dspIfMultiplesOf8(mode, {width, dst.width}), [&](contextMode target) {
        return zelUndistortDisparityConvertDepth(target, s.data, width, height, s.stride, maskRows.data, maskRows.stride,
                                                 distortionRows.data, distortionRows.stride, toDepth, model, conversion, d.data,
                                                 d.stride);
    });
}

static void extUndistortDisparityConvertDepthOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& disparity = args.get<Image>(0);
    // Asks for at least the size of the disparities. A larger output is allowed; the part beyond
    // that size isn't in the view that gets written.
    describeImageAtLeast(output, disparity.width, disparity.height, F032);
}

// The order of the parameters is also the order of the arguments of
// runUndistortDisparityConvertDepth, since passAll hands them over without a function in between
// that names the indices.
extern constinit const StockKernelNative g_kernelExtZelUndistortDisparityConvertDepth{
    .name = "org.khronos.openvx.ext.orv.zel.undistort.disparity.convert.depth",
    .enumeration = VX_KERNEL_EXT_ORV_UNDISTORT_DISPARITY_CONVERT_DEPTH,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, F032},            // disparities
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},            // mask
            {2, VX_INPUT, VX_TYPE_IMAGE, F032},            // distortion
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // 0: disparities, else depths
            {4, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // how the distortion depends on the disparity
            {5, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // how the depth does
            {6, VX_OUTPUT, VX_TYPE_IMAGE, F032},
        },
    .run = passAll<runUndistortDisparityConvertDepth>,
    .describeOutput = extUndistortDisparityConvertDepthOutputValidator,
    .label = "extUndistortDisparityConvertDepth",
};

VX_EXPORT vx_status vxuTvkExtZelUndistortDisparityConvertDepth(contextMode mode, vx_context, vx_image disparity, vx_image mask,
                                                               vx_image distortion, u32 toDepth, vx_array alpha, vx_array c,
                                                               vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(disparity, F032);
        const Image& maskImage = checked(mask, U008);
        const Image& distortionImage = checked(distortion, F032);
        const Array& model = checked(alpha, VX_TYPE_FLOAT32);
        // The array must be given in either case; only its item type is left open when no depths
        // are wanted.
        const Array& conversion = checked(c, toDepth ? u32(VX_TYPE_FLOAT32) : 0); // disparities need none
        return runUndistortDisparityConvertDepth(mode, in, maskImage, distortionImage, toDepth, model, conversion,
                                                 checked(dst, F032));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelUndistortDisparityConvertDepth(vx_context context, vx_image disparity, vx_image mask,
                                                      vx_image distortion, vx_uint32 toDepth, vx_array alpha, vx_array c,
                                                      vx_image dst)
{
    return runImmediate(vxuTvkExtZelUndistortDisparityConvertDepth, context, disparity, mask, distortion, toDepth, alpha, c,
                        dst);
}

VX_API vx_node vxZelUndistortDisparityConvertDepthNode(vx_graph graph, vx_image disparity, vx_image mask, vx_image distortion,
                                                       vx_uint32 toDepth, vx_array alpha, vx_array c, vx_image dst)
{
    // A graph needs an array for `c` too, even with `toDepth` at 0, because parameter 5 isn't
    // optional.
    return makeNode(graph, g_kernelExtZelUndistortDisparityConvertDepth, {disparity, mask, distortion, toDepth, alpha, c, dst});
}
