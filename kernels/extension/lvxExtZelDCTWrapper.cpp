// The cosine transform of blocks of 8 x 8 pixels, the Fourier transform of whole images, and the ways back.
#include "kernels/kernel_frame.h"
#include <bit>

namespace tvk::openvx {

ZEL_API s32 zelDCT(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum direction, void* dst,
                   u32 dstStride)
{
    if (!src || !dst || width % 8 || height % 8) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto transform = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    switch (direction) {
    case VX_EXT_ORV_DCT_FORWARD: return transform(ZEL_VERSIONS(zelDCTu8));
    case VX_EXT_ORV_DCT_INVERSE: return transform(ZEL_VERSIONS(zelIDCTs16));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The sides of images that the transform knows are powers of 2.
static bool isLength(u32 size, u32 least) { return std::has_single_bit(size) && size >= least && size <= 4096; }
static bool hasSpectrum(u32 width, u32 height) { return isLength(width, 4) && isLength(height, 1); }
static bool isSpectrumOf(u32 width, u32 height)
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
        if (hasSpectrum(width, height)) return transform(ZEL_VERSIONS(zelFFTu8));
        break;
    case VX_EXT_ORV_FFT_INVERSE:
        if (width % 2 == 0 && isSpectrumOf(width / 2, height)) return transform(ZEL_VERSIONS(zelIFFTf32));
        break;
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// ---- Both kernels ----------------------------------------------------------------------------

using Transform = decltype(zelDCT);

/// What a direction makes of an image. Without a format there is no such direction.
namespace {
struct Pairing {
    u32 from, to, width;
};
} // namespace
static Pairing pairingOf(vx_enum direction, const Image& in)
{
    switch (direction) {
    case VX_EXT_ORV_DCT_FORWARD: return {U008, S016, in.width};
    case VX_EXT_ORV_DCT_INVERSE: return {S016, U008, in.width};
    case VX_EXT_ORV_FFT_FORWARD: return {U008, F032, 2 * in.width};
    case VX_EXT_ORV_FFT_INVERSE: return {F032, U008, in.width / 2};
    }
    return {};
}

/// The directions of a transform are two numbers in a row.
template <Transform* transform> static bool isDirection(vx_enum direction)
{
    return (direction & ~1) == (transform == zelDCT ? vx_enum(VX_EXT_ORV_DCT_FORWARD) : vx_enum(VX_EXT_ORV_FFT_FORWARD));
}

template <Transform* transform> static vx_status runTransform(contextMode mode, const Image& in, vx_enum direction, Image& out)
{
    if (!isDirection<transform>(direction)) return ZELVI_ERROR_BAD_PARAMETER;
    const auto [from, to, width] = pairingOf(direction, in);
    require(in.format == from && out.format == to);
    const auto s = pixels(in, in.width, in.height), d = pixels(out, width, in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return transform(m, s.data, in.width, in.height, s.stride, direction, d.data, d.stride);
    });
}

template <Transform* transform> static vx_status transformAll(contextMode mode, const Arguments& args)
{
    return runTransform<transform>(mode, args.get<Image>(0), args.value<vx_enum>(1), args.get<Image>(2));
}

template <Transform* transform> static void transformInputValidator(const Arguments& args)
{
    const vx_enum direction = args.value<vx_enum>(1);
    const Image& in = args.get<Image>(0);
    require(isDirection<transform>(direction) && isPacked(in, {pairingOf(direction, in).from}));
}

static void transformOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const auto [from, to, width] = pairingOf(args.value<vx_enum>(1), in);
    describeImageAtLeast(output, width, in.height, to);
}

extern constinit const StockKernelNative g_kernelExtZelDCT{
    .name = "org.khronos.openvx.ext.orv.zel.DCT",
    .enumeration = VX_KERNEL_EXT_ORV_DCT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // direction
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = transformAll<zelDCT>,
    .checkInputs = transformInputValidator<zelDCT>,
    .describeOutput = transformOutputValidator,
    .label = "extzelDCT",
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
    .run = transformAll<zelFFT>,
    .checkInputs = transformInputValidator<zelFFT>,
    .describeOutput = transformOutputValidator,
    .label = "extzelFFT",
};

VX_EXPORT vx_status vxuTvkExtZelDCT(contextMode mode, vx_context, vx_image input, int direction, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, S016}));
        return runTransform<zelDCT>(mode, in, direction, out);
    });
}
VX_EXPORT vx_status vxuTvkExtZelFFT(contextMode mode, vx_context, vx_image input, int direction, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, F032}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, F032}));
        return runTransform<zelFFT>(mode, in, direction, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelDCT(vx_context context, vx_image src, vx_enum direction, vx_image dst)
{
    return runImmediate(vxuTvkExtZelDCT, context, src, direction, dst);
}
VX_API vx_status vxuZelFFT(vx_context context, vx_image src, vx_enum direction, vx_image dst)
{
    return runImmediate(vxuTvkExtZelFFT, context, src, direction, dst);
}

VX_API vx_node vxZelDCTNode(vx_graph graph, vx_image src, vx_enum direction, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelDCT, {src, direction, dst});
}
VX_API vx_node vxZelFFTNode(vx_graph graph, vx_image src, vx_enum direction, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelFFT, {src, direction, dst});
}
