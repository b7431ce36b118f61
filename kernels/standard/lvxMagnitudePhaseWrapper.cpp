// The length and the direction of gradients, from their parts along x and y.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

ZEL_API u32 magnitudes16(contextMode mode, const s16* gradX, u32 width, u32 height, u32 gradXStride, const s16* gradY,
                         u32 gradYStride, s16* dst, u32 dstStride)
{
    // All three planes are needed; neither part of the gradient may be left out.
    if (!gradX || !gradY || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // Unlike for the phase, the DSP has a version of its own here, so ZEL_VERSIONS can name all
    // three functions.
    return callVersion(mode, ZEL_VERSIONS(zelMagnitudes16), gradX, width, height, gradXStride, gradY, gradYStride, dst,
                       dstStride);
}

/// The DSP doesn't know directions.
ZEL_API u32 phases16(contextMode mode, const s16* gradX, u32 width, u32 height, u32 gradXStride, const s16* gradY,
                     u32 gradYStride, u8* dst, u32 dstStride)
{
    if (!gradX || !gradY || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The second place belongs to the DSP. The vector version stands there as well, so that DSP
    // mode yields a result instead of an error.
    return callVersion(mode, zelPhases16V, zelPhases16V, zelPhases16C, gradX, width, height, gradXStride, gradY, gradYStride,
                       dst, dstStride);
}

// ---- The kernels -----------------------------------------------------------------------------

template <class T, class Function>
static vx_status runOnGradients(Function* function, contextMode mode, const Image& gradX, const Image& gradY, Image& out)
{
    // The size of the x part holds for all three images. In a graph checkSameSize has compared the
    // inputs before.
    const u32 width = gradX.width, height = gradX.height;
    // Both parts are read as s16 without a look at the format; the parameter tables or the
    // immediate functions below have settled that.
    const auto x = view<s16>(gradX, width, height), y = view<s16>(gradY, width, height);
    const auto d = view<T>(out, width, height);
    // All three widths count for the DSP, as each image has its own rows to be read or written
    // there.
    return withFallback(dspIfMultiplesOf8(mode, {gradX.width, gradY.width, out.width}), [&](contextMode m) {
        // Each plane brings its own stride, so the three images may have different gaps between
        // their rows.
        return function(m, x.data, width, height, x.stride, y.data, y.stride, d.data, d.stride);
    });
}

static vx_status magnitudeAll(contextMode mode, const Arguments& args)
{
    // The output type can't be deduced from the arguments, so it is given here. It has to match
    // the `dst` of the function, or the call in runOnGradients doesn't compile.
    return runOnGradients<s16>(magnitudes16, mode, args.get<Image>(0), args.get<Image>(1), args.get<Image>(2));
}

static vx_status phaseAll(contextMode mode, const Arguments& args)
{
    // Same path as the magnitude, but with u8 pixels in the output.
    return runOnGradients<u8>(phases16, mode, args.get<Image>(0), args.get<Image>(1), args.get<Image>(2));
}

// The formats are fixed in the parameter table, so checkInputs is left with comparing sizes. The
// indices 0, 1 and 2 are those which magnitudeAll fetches.
extern constinit const StockKernelNative g_kernelMagnitude{
    .name = "org.khronos.openvx.magnitude",
    .enumeration = VX_KERNEL_MAGNITUDE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, S016},
            {1, VX_INPUT, VX_TYPE_IMAGE, S016},
            {2, VX_OUTPUT, VX_TYPE_IMAGE, S016},
        },
    .run = magnitudeAll,
    .checkInputs = checkSameSize,
    .describeOutput = describeWithFirstSize,
};

// Differs from the magnitude in the output format: a direction takes one byte. OpenVX spreads the
// full turn over the 256 values, so a quarter turn is 64.
extern constinit const StockKernelNative g_kernelPhase{
    .name = "org.khronos.openvx.phase",
    .enumeration = VX_KERNEL_PHASE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, S016},
            {1, VX_INPUT, VX_TYPE_IMAGE, S016},
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = phaseAll,
    .checkInputs = checkSameSize,
    .describeOutput = describeWithFirstSize,
};

VX_EXPORT vx_status vxuTvkMagnitude(contextMode mode, vx_context, vx_image grad_x, vx_image grad_y, vx_image mag)
{
    return statusOf([&] {
        // The format is checked together with the handle, since runOnGradients relies on s16 for
        // both parts.
        const Image &x = checked(grad_x, S016), &y = checked(grad_y, S016);
        Image& out = checked(mag);
        // The output is checked apart from its handle, so a wrong format is reported with the
        // default error of `require` and not with the one `checked` uses for the inputs.
        require(out.format == S016);
        return runOnGradients<s16>(magnitudes16, mode, x, y, out);
    });
}

VX_EXPORT vx_status vxuTvkPhase(contextMode mode, vx_context, vx_image grad_x, vx_image grad_y, vx_image orientation)
{
    // The context goes unused. Errors from the checks and the status of the run leave through the
    // same statusOf.
    return statusOf([&] {
        const Image &x = checked(grad_x, S016), &y = checked(grad_y, S016);
        Image& out = checked(orientation);
        // Must agree with the u8 given to runOnGradients below, which writes one byte per pixel.
        require(out.format == U008);
        return runOnGradients<u8>(phases16, mode, x, y, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuMagnitude(vx_context context, vx_image grad_x, vx_image grad_y, vx_image mag)
{
    // The mode is missing from the public signature; runImmediate adds it in front.
    return runImmediate(vxuTvkMagnitude, context, grad_x, grad_y, mag);
}

VX_API vx_status vxuPhase(vx_context context, vx_image grad_x, vx_image grad_y, vx_image orientation)
{
    return runImmediate(vxuTvkPhase, context, grad_x, grad_y, orientation);
}

VX_API vx_node vxMagnitudeNode(vx_graph graph, vx_image grad_x, vx_image grad_y, vx_image mag)
{
    // The handles stand in the order of the kernel's parameters: both inputs first, then the
    // output.
    return makeNode(graph, g_kernelMagnitude, {grad_x, grad_y, mag});
}

VX_API vx_node vxPhaseNode(vx_graph graph, vx_image grad_x, vx_image grad_y, vx_image orientation)
{
    // As for the magnitude, x comes before y. Swapped parts would still pass the checks, since
    // they have the same format and size, but give other directions.
    return makeNode(graph, g_kernelPhase, {grad_x, grad_y, orientation});
}
