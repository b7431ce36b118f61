// Turns an image clockwise by 90, 180 or 270 degrees.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The size is that of the source. Only NV12 has a second plane.
ZEL_API s32 zelRotateImage(contextMode mode, u32 format, u32 width, u32 height, const u8* src0, const u8* src1, u32 srcStride0,
                           u32 srcStride1, u8* dst0, u8* dst1, u32 dstStride0, u32 dstStride1, u32 rotation)
{
    // For a grey image src1 and dst1 may be null, as they are not used. For NV12 a missing chroma
    // plane on either side ends the call before anything is written.
    if (!src0 || !dst0 || (format == NV12 && (!src1 || !dst1))) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    if (format != U008 && format != NV12) return ZELVI_ERROR_BAD_PARAMETER;
    const auto degree = zelRotateDegree(rotation);
    if (format == NV12) { // first, so that the output stays as it was when the strides of the chroma are refused
        // Chroma has half the width and half the height, counted in pairs of bytes: 640 x 480
        // pixels have 320 x 240 pairs. The interleaved function keeps the two bytes of a pair
        // together.
        const u32 status = callVersion(mode, ZEL_VERSIONS(zelRotateImageInterleavedu8), src1, width / 2, height / 2, srcStride1,
                                       dst1, dstStride1, degree);
        if (status != ZELVI_SUCCESS) return status;
    }
    // This turns the luma of NV12 as well as a grey image.
    return callVersion(mode, ZEL_VERSIONS(zelRotateImageu8), src0, width, height, srcStride0, dst0, dstStride0, degree);
}

// The test by range needs the three angles to be consecutive values, and so does the conversion in
// runRotateImage.
static bool isAngle(vx_enum angle) { return angle >= VX_EXT_ORV_ROTATE_90 && angle <= VX_EXT_ORV_ROTATE_270; }
static bool canTurn(const Image& in) { return isPacked(in, {U008}) || in.format == NV12; }

/// A grey image may also become the luma of another. An image with chroma needs an output that has some, too.
static vx_status runRotateImage(contextMode mode, vx_enum angle, const Image& in, Image& out)
{
    // The source is not tested here, because both ways into this function have done so. The angle
    // is tested again since a graph's scalar may change after verification.
    require(isAngle(angle) && canTurn(out));
    // Gives the part of an output plane that the turned source plane fills. A plane of 640 x 480
    // needs 480 x 640 after 90 or 270 degrees, and keeps its shape after 180.
    const auto turned = [&](u32 plane) {
        const u32 width = in.planes[plane].width, height = in.planes[plane].height;
        return angle == VX_EXT_ORV_ROTATE_180 ? pixels(out, width, height, plane) : pixels(out, height, width, plane);
    };
    const bool hasChroma = in.format == NV12;
    const auto luma = pixels(in, in.width, in.height), outLuma = turned(0);
    const auto chroma = hasChroma ? pixels(in, in.width / 2, in.height / 2, 1) : Plane<u8>();
    // For an NV12 source with a grey output this plane stays empty, and zelRotateImage then
    // refuses the null pointer. For a grey source the chroma of an NV12 output is left as it is.
    const auto outChroma = hasChroma && out.format == NV12 ? turned(1) : Plane<u8>();
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // The angle is translated by its distance from 90 degrees, so 90 becomes ZELVI_ROTATE_90
        // and the others follow. Both enumerations must have the same order and spacing.
        return zelRotateImage(m, in.format, in.width, in.height, luma.data, chroma.data, luma.stride, chroma.stride,
                              outLuma.data, outChroma.data, outLuma.stride, outChroma.stride,
                              u32(angle - VX_EXT_ORV_ROTATE_90 + ZELVI_ROTATE_90));
    });
}

static void extRotateImageInputValidator(const Arguments& args)
{
    require(canTurn(args.get<Image>(1)));
    require(isAngle(args.value<vx_enum>(0)));
}

static void extRotateImageOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(1);
    const bool isUpright = args.value<vx_enum>(0) == VX_EXT_ORV_ROTATE_180;
    // Width and height change places unless the angle is 180 degrees: 640 x 480 asks for 480 x 640
    // after a quarter turn.
    describeImageAtLeast(output, isUpright ? in.width : in.height, isUpright ? in.height : in.width, in.format);
}

// The images name no format, as two are possible. canTurn decides about the source at verification
// and about the output at each run.
extern constinit const StockKernelNative g_kernelExtZelRotateImage{
    .name = "org.khronos.openvx.ext.orv.zel.rotate.image",
    .enumeration = VX_KERNEL_EXT_ORV_ROTATE_IMAGE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // angle
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runRotateImage>,
    .checkInputs = extRotateImageInputValidator,
    .describeOutput = extRotateImageOutputValidator,
    .label = "extZelRotateImage",
};

VX_EXPORT vx_status vxuTvkExtZelRotateImage(contextMode mode, vx_context, vx_enum angle, vx_image src, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        // The source gets its own status here. A wrong angle or output is found later, in
        // runRotateImage.
        require(canTurn(in), VX_ERROR_INVALID_FORMAT);
        return runRotateImage(mode, angle, in, checked(dst));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelRotateImage(vx_context context, vx_enum angle, vx_image src, vx_image dst)
{
    return runImmediate(vxuTvkExtZelRotateImage, context, angle, src, dst);
}

VX_API vx_node vxZelRotateImageNode(vx_graph graph, vx_enum angle, vx_image src, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelRotateImage, {angle, src, dst});
}
