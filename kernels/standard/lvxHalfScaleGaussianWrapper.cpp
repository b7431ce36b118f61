// Halves an image after a Gaussian filter of 3x3 or 5x5 pixels, or without one.
#include "kernels/pixels/halves.h"
#include "kernels/standard/pyramids.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

/// With 5x5 pixels the modes differ, and are meant to: programs know the pixels of either. The portable mode smooths around the
/// first pixel of each four and rounds, the others smooth around the last one and truncate.
ZEL_API u32 halfScaleGaussian(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, s32 kernelSize, u8* dst,
                              u32 dstStride, zelBorderType border, u8 borderValue)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const zel::Size size{width, height}, half = zel::halfOf(width, height);
    const Plane<const u8> in{src, srcStride};
    const Plane<u8> out{dst, dstStride};
    switch (kernelSize) {
    case 1:
        return callVersion(mode, zelScaleu8_v2V, zelScaleu8_v2V, zelScaleu8_v2C, src, width, height, srcStride, dst,
                           u32(half.width), u32(half.height), dstStride, ZELVI_INTERP_NEAREST, border, borderValue);
    case 3:
        return callVersion(mode, zelScaleDownBy2Gaussian3x3u8V, zelScaleDownBy2Gaussian3x3u8V, zelScaleDownBy2Gaussian3x3u8C,
                           src, width, height, srcStride, dst, dstStride);
    case 5:
        if (mode == modeReference) {
            zel::halve<zel::smooth5, u16>(in, size, out, half);
            return ZELVI_SUCCESS;
        }
        return zel::shrink(in, size, out, half) ? ZELVI_SUCCESS : ZELVI_ERROR_NO_MEMORY;
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runHalfScaleGaussian(contextMode mode, Border border, const Image& in, Image& out, s32 size)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto d = view<u8>(out, in.width / 2, in.height / 2);
    return withFallback(mode, [&](contextMode m) {
        return zel::writeHalf(zel::halfOf(in.width, in.height), d, {out.width, out.height}, [&](Plane<u8> to) {
            return halfScaleGaussian(m, s.data, in.width, in.height, s.stride, size, to.data, to.stride, border.type,
                                     border.value);
        });
    });
}

static void halfScaleGaussianInputValidator(const Arguments& args)
{
    const s32 size = args.find<Scalar>(2) ? args.value<s32>(2) : 3;
    require(size == 1 || size == 3 || size == 5, VX_ERROR_INVALID_FORMAT);
}

/// An output may have any size from the half that is rounded down. One without a size becomes the half that is rounded up.
static void halfScaleGaussianOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const auto half = zel::halfOf(in.width, in.height);
    const bool hasSize = output.imageWidth && output.imageHeight;
    if (hasSize && output.imageWidth >= in.width / 2 && output.imageHeight >= in.height / 2) return;
    describeImage(output, u32(half.width), u32(half.height), U008);
}

extern constinit const StockKernelNative g_kernelHalfScaleGaussian{
    .name = "org.khronos.openvx.halfscale_gaussian",
    .enumeration = VX_KERNEL_HALFSCALE_GAUSSIAN,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_IMAGE, U008},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32, VX_PARAMETER_STATE_OPTIONAL}, // kernel size; a run without it fails
        },
    .run = passAll<runHalfScaleGaussian>,
    .checkInputs = halfScaleGaussianInputValidator,
    .describeOutput = halfScaleGaussianOutputValidator,
};

VX_EXPORT vx_status vxuTvkHalfScaleGaussian(contextMode mode, vx_context context, vx_image input, vx_image output,
                                            vx_int32 kernelSize)
{
    return statusOf([&] {
        const Border border = immediateBorder(context);
        const Image& in = checked(input, U008);
        return runHalfScaleGaussian(mode, border, in, checked(output, U008, VX_ERROR_INVALID_PARAMETERS), kernelSize);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuHalfScaleGaussian(vx_context context, vx_image input, vx_image output, vx_int32 kernelSize)
{
    return runImmediate(vxuTvkHalfScaleGaussian, context, input, output, kernelSize);
}

VX_API vx_node vxHalfScaleGaussianNode(vx_graph graph, vx_image input, vx_image output, vx_int32 kernelSize)
{
    return makeNode(graph, g_kernelHalfScaleGaussian, {input, output, kernelSize});
}
