// A code for each pixel: which points on a circle around it are at least as bright.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Turns an 8-bit image into an image of byte codes, one for each pixel with a full circle of the
// given radius around it. vxuZelGLBP does it at once and vxZelGLBPNode within a graph, and both
// reach runGLBP, which maps the images and calls zelGLBP. codesAlong sizes the output for runGLBP
// and for the output validator alike, so the two agree.
ZEL_API s32 zelGLBP(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, u32 radius, u32 points, u8* dst,
                    u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGLBPu8), src, width, height, stride, radius, points, dst, dstStride);
}

/// How many pixels of a side have a code.
static u32 codesAlong(u32 side, u32 radius) { return side / 2 >= radius ? side - 2 * radius : 0; }

/// A code is a byte, with a bit for each point.
static bool fitsCode(u32 points) { return points >= 1 && points <= 8; }

static vx_status runGLBP(contextMode mode, const Image& in, u32 radius, u32 points, Image& out)
{
    // Repeats the test of the input validator, because the immediate call comes here without one.
    require(fitsCode(points));
    const auto s = view<u8>(in, in.width, in.height);
    // The border without codes is missing from the output: a side of 640 with radius 2 gives 636
    // codes, and a side of 4 with radius 3 gives 0. The comparison in codesAlong keeps 4 - 6 from
    // wrapping around to a huge unsigned number.
    const auto d = view<u8>(out, codesAlong(in.width, radius), codesAlong(in.height, radius));
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelGLBP(m, s.data, in.width, in.height, s.stride, radius, points, d.data, d.stride);
    });
}

static void extZelGLBPInputValidator(const Arguments& args) { require(fitsCode(args.value<u32>(2))); }

static void extZelGLBPOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const u32 radius = args.value<u32>(1);
    // The radius is a scalar argument, so the smallest output size is worked out from its value.
    describeImageAtLeast(output, codesAlong(in.width, radius), codesAlong(in.height, radius), U008);
}

extern constinit const StockKernelNative g_kernelExtZelGLBP{
    .name = "org.khronos.openvx.ext.orv.zel.GLBP",
    .enumeration = VX_KERNEL_EXT_ORV_GLBP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // radius
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // number of points
            {3, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runGLBP>,
    .checkInputs = extZelGLBPInputValidator,
    .describeOutput = extZelGLBPOutputValidator,
    .label = "extZelGLBP",
};

VX_EXPORT vx_status vxuTvkExtZelGLBP(contextMode mode, vx_context, vx_image src, vx_uint32 radius, vx_uint32 points,
                                     vx_image codes)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        return runGLBP(mode, in, radius, points, checked(codes, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGLBP(vx_context context, vx_image src, vx_uint32 radius, vx_uint32 points, vx_image codes)
{
    return runImmediate(vxuTvkExtZelGLBP, context, src, radius, points, codes);
}

VX_API vx_node vxZelGLBPNode(vx_graph graph, vx_image src, vx_uint32 radius, vx_uint32 points, vx_image codes)
{
    return makeNode(graph, g_kernelExtZelGLBP, {src, radius, points, codes});
}
