// The Fourier transform of whole images, and the way back.
#include "kernels/extension/frequency_transform.h"
#include <bit>

namespace tvk::openvx {

/// The sides of images that the transform knows are powers of 2.
static bool isLength(u32 size, u32 least)
{
    constexpr u32 longest = 4096;
    return std::has_single_bit(size) && size >= least && size <= longest;
}

// The sizes of the image of bytes for which there is a way to its spectrum, and a way back from it.
static bool canGoForward(u32 width, u32 height) { return isLength(width, 4) && isLength(height, 1); }
static bool canGoBack(u32 width, u32 height)
{
    return height == 1 ? isLength(width, 4) : isLength(width, 2) && isLength(height, 4);
}

/// The width is that of the source. A spectrum has two floats for each pixel.
ZEL_API s32 zelFFT(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum direction, void* dst,
                   u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto transform = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    switch (direction) {
    case VX_EXT_ORV_FFT_FORWARD:
        if (canGoForward(width, height)) return transform(ZEL_VERSIONS(zelFFTu8));
        break;
    case VX_EXT_ORV_FFT_INVERSE:
        if (width % 2 == 0 && canGoBack(width / 2, height)) return transform(ZEL_VERSIONS(zelIFFTf32));
        break;
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static constexpr FrequencyTransform fourierTransform{
    .function = zelFFT,
    .forward = VX_EXT_ORV_FFT_FORWARD,
    .inverse = VX_EXT_ORV_FFT_INVERSE,
    .frequencyFormat = F032,
    .valuesPerPixel = 2,
};

extern constinit const StockKernelNative g_kernelExtZelFFT{
    .name = "org.khronos.openvx.ext.orv.zel.FFT",
    .enumeration = VX_KERNEL_EXT_ORV_FFT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // direction
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = transformAll<fourierTransform>,
    .checkInputs = transformInputValidator<fourierTransform>,
    .describeOutput = transformOutputValidator<fourierTransform>,
    .label = "extzelFFT",
};

VX_EXPORT vx_status vxuTvkExtZelFFT(contextMode mode, vx_context, vx_image input, int direction, vx_image output)
{
    return runTransformAtOnce(fourierTransform, mode, input, direction, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFFT(vx_context context, vx_image src, vx_enum direction, vx_image dst)
{
    return runImmediate(vxuTvkExtZelFFT, context, src, direction, dst);
}

VX_API vx_node vxZelFFTNode(vx_graph graph, vx_image src, vx_enum direction, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelFFT, {src, direction, dst});
}
