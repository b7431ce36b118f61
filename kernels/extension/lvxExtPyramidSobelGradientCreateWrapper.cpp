// The Sobel gradients of all levels of a pyramid.
#include "framework/data/pyramid.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The levels are bytes without gaps between rows, and so are their gradients, in the type of the format.
ZEL_API s32 zelPyramidSobelGradientCreate(contextMode mode, const zelPyramidLevel* src, u32 format, u32 levelCount,
                                          zelPyramidLevel* gradX, zelPyramidLevel* gradY)
{
    if (!src || !gradX || !gradY) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // No strides are passed, which is why the levels must have no gaps between rows.
    const auto create = [&](auto*... versions) { return callVersion(mode, versions..., src, gradX, gradY, levelCount); };
    // The format names the type of the gradients. The source is bytes in each case, even for S016
    // and F032.
    switch (format) {
    case U008: return create(ZEL_VERSIONS(zelPyramidSobelGradientCreatei8));
    case S016: return create(ZEL_VERSIONS(zelPyramidSobelGradientCreatei16));
    case F032: return create(ZEL_VERSIONS(zelPyramidSobelGradientCreatef32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// Computes one level as if it were a whole pyramid. Words are first narrowed to bytes, then source
// and gradients are brought to rows without gaps, and the core runs on those.
static vx_status runLevel(contextMode mode, const Image& in, Image& dx, Image& dy)
{
    // Bytes in a row of gradients, which have the input's format: 100 pixels take 100 bytes for
    // U008 and 200 for S016.
    const u32 width = in.width, height = in.height, rowBytes = width * u32(pixelSize(in.format));
    const bool isBytes = in.format == U008;
    // Only words need the buffer. The product is made in size_t, because 65536 by 65536 would wrap
    // to 0 in 32 bits.
    const Scratch<u8> narrowed(isBytes ? 0 : std::size_t(width) * height);
    // Byte input asks for a size of 0, so an empty Scratch must not count as a failure, or no byte
    // level would get past this line.
    if (!narrowed) return VX_ERROR_NO_MEMORY;
    Plane<const u8> source{narrowed.data(), width};
    // Bytes are read where they are, and source leaves the unused buffer. Words are clamped into
    // the buffer: 300 becomes 255 and -5 becomes 0.
    if (isBytes) source = view<u8>(in, width, height);
    else zel::eachPixel(width, height, Plane<u8>{narrowed.data(), width}, zel::clampTo<u8, s16>, view<s16>(in, width, height));

    // The source has one byte per pixel whatever the input was, hence width here and rowBytes for
    // the gradients. All three objects must outlive the call below, which works on their data.
    const AtStride bytes(source, width, height, width);
    const AtStride x(pixels(dx, width, height), rowBytes, height, rowBytes);
    const AtStride y(pixels(dy, width, height), rowBytes, height, rowBytes);
    // The mode comes as it is, because the caller has already settled whether the size suits the
    // DSP.
    return withFallback(mode, [&](contextMode m) {
        const zelPyramidLevel level{Untyped{bytes.data()}, width, height};
        zelPyramidLevel gradX{x.data(), width, height}, gradY{y.data(), width, height};
        // A count of 1 makes each level a pyramid of its own, so the ratio between levels doesn't
        // matter to the core.
        return zelPyramidSobelGradientCreate(m, &level, in.format, 1, &gradX, &gradY);
    });
}

/// Level by level, because the vision library only knows pyramids whose levels are halves.
static vx_status runPyramidSobelGradientCreate(contextMode mode, const Pyramid& in, Pyramid& dx, Pyramid& dy)
{
    const std::size_t levels = in.levelImages.size();
    require(levels > 0);
    // Everything is checked before the first level is computed, so a mismatch in the last level
    // doesn't leave the earlier ones written. Outputs may have more levels than the input; the
    // extra ones aren't touched.
    for (const Pyramid* out : {&dx, &dy}) {
        // The number of levels must be tested before the loop below indexes them.
        require(out->format == in.format && out->levelImages.size() >= levels);
        for (std::size_t i = 0; i < levels; ++i) require(covers(*out->levelImages[i], *in.levelImages[i]));
    }
    // Decided once, from the size of the whole pyramid, and then handed to every level.
    mode = dspIfMultiplesOf8(mode, {in.width, in.height});
    vx_status status = VX_SUCCESS;
    // Stops at the first level that fails and returns its status. Gradients of the levels before
    // it stay written.
    for (std::size_t i = 0; i < levels && status == VX_SUCCESS; ++i)
        status = runLevel(mode, *in.levelImages[i], *dx.levelImages[i], *dy.levelImages[i]);
    return status;
}

static void extPyramidSobelGradientCreateInputValidator(const Arguments& args)
{
    // Narrower than the core, which also knows F032: runLevel can only read bytes or signed words.
    require(isOneOf(args.get<Pyramid>(0).format, {U008, S016}));
}

// The index of the output has no name because both gradients get the same description.
static void extPyramidSobelGradientCreateOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Pyramid& in = args.get<Pyramid>(0);
    // A proposal with more levels is kept: 5 stays 5 for an input of 3, while 2 is raised to 3.
    output.pyramidLevels = std::max(output.pyramidLevels, in.levels);
    output.pyramidScale = in.scale;
    output.pyramidFormat = in.format;
    // Width and height are kept or replaced together. For an input of 640 by 480, a proposal of
    // 800 by 600 stays, but 800 by 400 becomes 640 by 480.
    if (output.pyramidWidth >= in.width && output.pyramidHeight >= in.height) return;
    output.pyramidWidth = in.width;
    output.pyramidHeight = in.height;
}

// Being constinit, the table is ready before any dynamic initialization runs. Output 1 is the
// gradient in x and output 2 that in y, as in the run function.
extern constinit const StockKernelNative g_kernelExtPyramidSobelGradientCreate{
    .name = "org.khronos.openvx.ext.orv.zel.pyramid.sobel.gradient.create",
    .enumeration = VX_KERNEL_EXT_ORV_PYRAMID_SOBEL_GRADIENT_CREATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_PYRAMID},
            {1, VX_OUTPUT, VX_TYPE_PYRAMID},
            {2, VX_OUTPUT, VX_TYPE_PYRAMID},
        },
    .run = passAll<runPyramidSobelGradientCreate>,
    .checkInputs = extPyramidSobelGradientCreateInputValidator,
    .describeOutput = extPyramidSobelGradientCreateOutputValidator,
    .label = "extPyramidSobelGradientCreate",
};

VX_EXPORT vx_status vxuTvkExtPyramidSobelGradientCreate(contextMode mode, vx_context, vx_pyramid input, vx_pyramid outputX,
                                                        vx_pyramid outputY)
{
    // The whole body stands inside statusOf, because checked gives back an object and has no
    // status to return.
    return statusOf([&] {
        const Pyramid& in = checked(input);
        require(isOneOf(in.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        Pyramid& dx = checked(outputX);
        require(dx.format == in.format);
        // The format of the second output isn't tested here; the run function compares both
        // outputs with the input.
        return runPyramidSobelGradientCreate(mode, in, dx, checked(outputY));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelPyramidSobelGradientCreate(vx_context context, vx_pyramid srcPyramid, vx_pyramid dxPyramid,
                                                  vx_pyramid dyPyramid)
{
    return runImmediate(vxuTvkExtPyramidSobelGradientCreate, context, srcPyramid, dxPyramid, dyPyramid);
}

VX_API vx_node vxZelPyramidSobelGradientCreateNode(vx_graph graph, vx_pyramid srcPyramid, vx_pyramid dxPyramid,
                                                   vx_pyramid dyPyramid)
{
    // The order decides which pyramid gets which gradient. The two have the same type, so swapping
    // them would go unnoticed.
    return makeNode(graph, g_kernelExtPyramidSobelGradientCreate, {srcPyramid, dxPyramid, dyPyramid});
}
