// Warps an image with three channels, or two grey ones at once, as if their plane was seen from another side.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Grey images come in pairs of equal size. `transform` has the rows of a 3 x 3 matrix that leads to the source.
ZEL_API s32 zelWarpPerspective(contextMode mode, const u8* src0, const u8* src1, u32 srcWidth, u32 srcHeight, u32 srcStride0,
                               u32 srcStride1, u32 format, u8* dst0, u8* dst1, u32 dstWidth, u32 dstHeight, u32 dstStride0,
                               u32 dstStride1, const f32* transform)
{
    // A pair needs both second planes, while an RGB call may leave them null, as
    // runWarpPerspective does. The test stands before CoreLine, so a call that is refused here
    // prints no time.
    if (!src0 || !dst0 || !transform || (format == U008 && (!src1 || !dst1))) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    if (format == RGB)
        return callVersion(mode, ZEL_VERSIONS(zel3ChannelWarpPerspectiveu8_v2), src0, srcWidth, srcHeight, srcStride0, dst0,
                           dstWidth, dstHeight, dstStride0, transform);
    if (format == U008)
        return callVersion(mode, ZEL_VERSIONS(zel2PlaneWarpPerspectiveu8), src0, src1, srcWidth, srcHeight, srcStride0,
                           srcStride1, dst0, dst1, dstWidth, dstHeight, dstStride0, dstStride1, transform);
    return ZELVI_ERROR_BAD_PARAMETER;
}

// Graph and immediate calls both end here, so the sizes and formats are checked again in each run,
// whatever a validator has seen before.
static vx_status runWarpPerspective(contextMode mode, const Image& in, const Image* in2, const Matrix& matrix, Image& out,
                                    Image* out2)
{
    // The second image is read or written with the width and height of the first, so it may be
    // larger but not smaller: 800 x 600 beside 640 x 480 passes, 600 x 600 doesn't.
    require((!in2 || covers(*in2, in)) && (!out2 || covers(*out2, out)));
    if (in.format == RGB) { // nothing uses the second images, so they may have any format
        in2 = nullptr;
        out2 = nullptr;
    }
    require(out.format == in.format && (!in2 || in2->format == in.format) && (!out2 || out2->format == in.format));
    const auto s = pixels(in, in.width, in.height), d = pixels(out, out.width, out.height);
    // A missing second grey image is not refused here. It becomes an empty plane, and
    // zelWarpPerspective answers its null pointer with ZELVI_ERROR_BAD_PARAMETER.
    const auto s2 = in2 ? pixels(*in2, in.width, in.height) : Plane<u8>();
    const auto d2 = out2 ? pixels(*out2, out.width, out.height) : Plane<u8>();
    const f32* const transform = items<f32>(matrix, floatsOf3x3Matrix);
    // Source and destination differ in size, so both widths decide about the DSP: 640 and 320 keep
    // the request, 640 and 321 turn it into one for the CPU. Heights don't matter.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelWarpPerspective(m, s.data, s2.data, in.width, in.height, s.stride, s2.stride, in.format, d.data, d2.data,
                                  out.width, out.height, d.stride, d2.stride, transform);
    });
}

static void extWarpPerspectiveInputValidator(const Arguments& args)
{
    const Image &in = args.get<Image>(0), *in2 = args.find<Image>(1);
    require(isPacked(in, {U008, RGB}));
    // The record marks parameters 1 and 4 as optional because RGB does without them. For U008 this
    // line makes both compulsory, the output included.
    if (in.format == U008) require(in2 && args.find<Image>(4));
    // Stricter than the run function: a graph refuses a second input beside an RGB image, where
    // runWarpPerspective would ignore it.
    require(!in2 || (holds(*in2, U008) && in.format == U008 && covers(*in2, in)));
    items<f32>(args.get<Matrix>(2), floatsOf3x3Matrix); // refuses a matrix that is too small
}

static void extWarpPerspectiveOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    output.imageFormat = args.get<Image>(0).format;
    const Image& first = args.get<Image>(3);
    // The second output follows the first, not the input. With a first output of 320 x 240, one of
    // 400 x 300 keeps its size, and one of 100 x 100 is described as 320 x 240.
    if (index == 4) describeImageAtLeast(output, first.width, first.height, output.imageFormat);
    // The size of the result can't be derived from the input or the matrix, so the output has to
    // bring its own. One that is declared with a width or height of 0 is refused.
    require(output.imageWidth && output.imageHeight);
}

// The order of the parameters has to match the arguments of runWarpPerspective after the mode,
// because passAll hands them over by position. The indices in both validators and the list in
// vxZelWarpPerspectiveNode rely on it, too.
extern constinit const StockKernelNative g_kernelExtZelWarpPerspective{
    .name = "org.khronos.openvx.ext.orv.zel.warp.perspective",
    .enumeration = VX_KERNEL_EXT_ORV_WARP_PERSPECTIVE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE, 0, VX_PARAMETER_STATE_OPTIONAL}, // a second grey one
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
            {3, VX_OUTPUT, VX_TYPE_IMAGE},
            {4, VX_OUTPUT, VX_TYPE_IMAGE, 0, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = passAll<runWarpPerspective>,
    .checkInputs = extWarpPerspectiveInputValidator,
    .describeOutput = extWarpPerspectiveOutputValidator,
    .label = "extZelWarpPerspective",
};

VX_EXPORT vx_status vxuTvkExtZelWarpPerspective(contextMode mode, vx_context, vx_image src, vx_image src2, vx_matrix transform,
                                                vx_image dst, vx_image dst2)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, RGB}), VX_ERROR_INVALID_FORMAT);
        // Null means that there is no second image. A handle that isn't null has to be a live
        // image, even for RGB, or the call ends with VX_ERROR_INVALID_REFERENCE.
        const Image* const in2 = src2 ? &checked(src2) : nullptr;
        const Matrix& matrix = checked(transform, VX_TYPE_FLOAT32);
        Image& out = checked(dst);
        return runWarpPerspective(mode, in, in2, matrix, out, dst2 ? &checked(dst2) : nullptr);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelWarpPerspective(vx_context context, vx_image src, vx_image src2, vx_matrix transform, vx_image dst,
                                       vx_image dst2)
{
    return runImmediate(vxuTvkExtZelWarpPerspective, context, src, src2, transform, dst, dst2);
}

VX_API vx_node vxZelWarpPerspectiveNode(vx_graph graph, vx_image src, vx_image src2, vx_matrix transform, vx_image dst,
                                        vx_image dst2)
{
    // A null src2 or dst2 still takes its place in the list, so that the arguments after it keep
    // their index.
    return makeNode(graph, g_kernelExtZelWarpPerspective, {src, src2, transform, dst, dst2});
}
