// Gradients: differences of neighbours or Sobel operators, as pairs in one image or in an image for each direction.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Computes horizontal and vertical gradients by choosing a core function from three things at
// once: the gradient type, the source format and the output format. The type also decides the
// shape of the result. Interleaved types write value pairs into dx and must have no dy, while
// planar types need both images. outputSize and outputFormat turn these rules into sizes and
// formats for the graph, runImageGradient prepares the planes for both ways of calling, and
// zelImageGradient makes the final choice and refuses every combination it doesn't list.
static bool isInterleaved(u32 type)
{
    return type == VX_EXT_ORV_GRADIENT_INTERLEAVED || type == VX_EXT_ORV_GRADIENT_SOBEL_INTERLEAVED;
}
static bool isPlanar(u32 type) { return type == VX_EXT_ORV_GRADIENT_PLANAR || type == VX_EXT_ORV_GRADIENT_SOBEL_PLANAR; }

ZEL_API s32 zelImageGradient(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 srcFormat, u32 type,
                             void* dx, void* dy, u32 dstStride, u32 dstFormat)
{
    // A type that is neither interleaved nor planar passes this test with or without dy. It then
    // matches none of the combinations below and is refused at the end.
    if (!src || !dx || (isInterleaved(type) && dy) || (isPlanar(type) && !dy)) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    constexpr u32 differencePairs = VX_EXT_ORV_GRADIENT_INTERLEAVED, sobelPairs = VX_EXT_ORV_GRADIENT_SOBEL_INTERLEAVED,
                  differences = VX_EXT_ORV_GRADIENT_PLANAR, sobel = VX_EXT_ORV_GRADIENT_SOBEL_PLANAR;
    // True for exactly one combination of type, source format and output format, so the order of
    // the tests below doesn't matter.
    const auto is = [=](u32 wanted, u32 from, u32 to) { return type == wanted && srcFormat == from && dstFormat == to; };
    const auto pairs = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dx}, dstStride);
    };
    const auto planes = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dx}, Untyped{dy}, dstStride);
    };
    if (is(differencePairs, U008, S016)) return pairs(ZEL_VERSIONS(zelImageGradientInterleaveds16));
    if (is(differencePairs, U008, F032)) return pairs(ZEL_VERSIONS(zelImageGradientInterleavedf32));
    if (is(differences, U008, S016)) return planes(ZEL_VERSIONS(zelImageGradientPlanars16));
    if (is(differences, U008, F032)) return planes(ZEL_VERSIONS(zelImageGradientPlanarf32));
    if (is(sobelPairs, U008, S016)) return pairs(ZEL_VERSIONS(zelImageGradientSobelInterleaveds16_v3));
    if (is(sobelPairs, U008, F032)) return pairs(ZEL_VERSIONS(zelImageGradientSobelInterleavedf32));
    // Bytes as output exist only for Sobel planes.
    if (is(sobel, U008, S008)) return planes(ZEL_VERSIONS(zelImageGradientSobelPlanars8));
    if (is(sobel, U008, S016)) return planes(ZEL_VERSIONS(zelImageGradientSobelPlanars16_v3));
    if (is(sobel, U008, F032)) return planes(ZEL_VERSIONS(zelImageGradientSobelPlanarf32));
    // This is the only combination that reads floats.
    if (is(sobel, F032, F032)) return planes(ZEL_VERSIONS(zelImageGradientSobelPlanarf32f32));
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// Pairs leave out the outermost pixels.
static std::pair<u32, u32> outputSize(const Image& in, vx_enum type)
{
    if (!isInterleaved(u32(type))) return {in.width, in.height};
    // A pair takes two elements, and one pixel is lost on every side: 640 x 480 becomes 2 * 638 =
    // 1276 by 478. The sizes are unsigned, so max keeps an image narrower than 2 pixels from
    // wrapping round; it gives 0 instead.
    return {2 * (std::max(in.width, 2u) - 2), std::max(in.height, 2u) - 2};
}

static vx_status runImageGradient(contextMode mode, const Image& in, vx_enum type, Image& dx, Image* dy)
{
    // zelImageGradient takes one output format for both directions.
    require(!dy || dy->format == dx.format);
    const auto [width, height] = outputSize(in, type);
    const auto s = pixels(in, in.width, in.height);
    const auto x = pixels(dx, width, height);
    // For pairs, width already counts both elements. A row of 1276 words of 16 bits is 2552 bytes.
    const u32 rowBytes = width * u32(pixelSize(dx.format));
    // Without dy an empty plane goes in, and y.data() has to come out as null for it, because
    // zelImageGradient refuses an interleaved type that has a second output.
    const AtStride y(dy ? pixels(*dy, width, height) : Plane<u8>(), rowBytes, height, x.stride); // both have one row stride
    return withFallback(dspIfMultiplesOf8(mode, {in.width, dx.width}), [&](contextMode m) {
        // The size passed on is the input's, even for pairs, where the output has other
        // dimensions.
        return zelImageGradient(m, s.data, in.width, in.height, s.stride, in.format, u32(type), x.data, y.data(), x.stride,
                                dx.format);
    });
}

static void extImageGradientInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, F032}));
    const u32 type = u32(args.value<vx_enum>(1));
    // The presence of the second output and the type have to agree. An unknown type fails either
    // way, since it is neither planar nor interleaved.
    require(args.find<Image>(3) ? isPlanar(type) : isInterleaved(type));
    // Bytes go with every type, floats only with Sobel planes, as in the list of zelImageGradient.
    require(isPacked(in, {U008}) || (type == VX_EXT_ORV_GRADIENT_SOBEL_PLANAR && isPacked(in, {F032})));
}

/// Gradients of bytes are 16-bit words, unless the output has another format that their type can write.
static u32 outputFormat(const Image& in, vx_enum type, u32 ownFormat)
{
    if (in.format == F032 || ownFormat == F032) return F032;
    // An output of S008 with plain differences is therefore described as S016, and so is a virtual
    // one without a format.
    return ownFormat == S008 && type == VX_EXT_ORV_GRADIENT_SOBEL_PLANAR ? S008 : S016;
}

// The index has no name because both outputs follow the same rule: the size comes from the type,
// and the format from the input, the type and what the output itself asks for.
static void extImageGradientOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const vx_enum type = args.value<vx_enum>(1);
    const auto [width, height] = outputSize(in, type);
    describeImageAtLeast(output, width, height, outputFormat(in, type, output.imageFormat));
}

extern constinit const StockKernelNative g_kernelExtImageGradient{
    .name = "org.khronos.openvx.ext.orv.zel.image.gradient",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_GRADIENT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // type
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
            {3, VX_OUTPUT, VX_TYPE_IMAGE, 0, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = passAll<runImageGradient>,
    .checkInputs = extImageGradientInputValidator,
    .describeOutput = extImageGradientOutputValidator,
    .label = "extImageGradient",
};

VX_EXPORT vx_status vxuTvkExtImageGradient(contextMode mode, vx_context, vx_image input, vx_enum type, vx_image outputX,
                                           vx_image outputY)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, F032}), VX_ERROR_INVALID_FORMAT);
        const auto gradient = [&](vx_image handle) -> Image& {
            Image& image = checked(handle);
            require(isOneOf(image.format, {S008, S016, F032}));
            // Planes have to match the input's size. Interleaved results can't be held to that,
            // since they lack the border and have two elements for each pixel.
            require(isInterleaved(u32(type)) || sameSize(image, in));
            return image;
        };
        Image& dx = gradient(outputX);
        // A null outputY is passed on as it is. Whether the type allows that is decided in
        // zelImageGradient.
        return runImageGradient(mode, in, type, dx, outputY ? &gradient(outputY) : nullptr);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageGradient(vx_context context, vx_image src, vx_enum gradientType, vx_image dx, vx_image dy)
{
    return runImmediate(vxuTvkExtImageGradient, context, src, gradientType, dx, dy);
}

VX_API vx_node vxZelImageGradientNode(vx_graph graph, vx_image src, vx_enum gradientType, vx_image dx, vx_image dy)
{
    return makeNode(graph, g_kernelExtImageGradient, {src, gradientType, dx, dy});
}
