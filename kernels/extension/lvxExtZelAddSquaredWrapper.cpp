// Adds the shifted squares of bytes to 16-bit words.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// The types of the pixels are fixed, so there is no format to choose a function by. The scale is
// the shift of the squares and goes to the vision library unchanged.
ZEL_API s32 zelAddSquared(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u16* src2,
                          u32 src2Stride, s8 scale, u16* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelAddSquaredu8u16), src1, width, height, src1Stride, src2, src2Stride, scale, dst,
                       dstStride);
}

static vx_status runAddSquared(contextMode mode, const Image& in1, const Image& in2, s8 scale, Image& out)
{
    // The first image sets the size of the work. The views of the other two are taken with that
    // size as well, not with their own.
    const u32 width = in1.width, height = in1.height;
    const auto a = view<u8>(in1, width, height);
    const auto b = view<u16>(in2, width, height);
    const auto d = view<u16>(out, width, height);
    // All three widths take part in the choice of the mode, although only the first one says how
    // many pixels of a row are handled.
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width}), [&](contextMode m) {
        return zelAddSquared(m, a.data, width, height, a.stride, b.data, b.stride, scale, d.data, d.stride);
    });
}

static void extZelAddSquaredOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // The table leaves the output's format open, so it is settled here, together with the size of
    // the first image.
    const Image& in = args.get<Image>(0);
    describeImageOfAnySign(output, in.width, in.height, U016);
}

// The table fixes the formats of both inputs and the type of the shift, which leaves only the
// sizes for checkInputs to compare.
extern constinit const StockKernelNative g_kernelExtZelAddSquared{
    .name = "org.khronos.openvx.ext.orv.zel.add.squared",
    .enumeration = VX_KERNEL_EXT_ORV_ADD_SQUARED,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_IMAGE, U016},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT8}, // shift
            {3, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runAddSquared>,
    .checkInputs = checkSameSize,
    .describeOutput = extZelAddSquaredOutputValidator,
    .label = "extZelAddSquared",
};

VX_EXPORT vx_status vxuTvkExtZelAddSquared(contextMode mode, vx_context, vx_image first, vx_image second, signed char scale,
                                           vx_image output)
{
    return statusOf([&] {
        const Image &in1 = checked(first, U008), &in2 = checked(second, U016);
        require(sameSize(in1, in2), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output, U016, VX_ERROR_INVALID_PARAMETERS);
        // The output has to have exactly the size of the inputs; a larger one is refused too.
        require(sameSize(in1, out));
        return runAddSquared(mode, in1, in2, scale, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAddSquared(vx_context context, vx_image src1, vx_image src2, vx_int8 shift, vx_image dst)
{
    return runImmediate(vxuTvkExtZelAddSquared, context, src1, src2, shift, dst);
}

VX_API vx_node vxZelAddSquaredNode(vx_graph graph, vx_image src1, vx_image src2, vx_int8 shift, vx_image dst)
{
    // The shift is a plain number here, but parameter 2 of the kernel is a scalar, so its place in
    // the list matters as much as that of the images.
    return makeNode(graph, g_kernelExtZelAddSquared, {src1, src2, shift, dst});
}
