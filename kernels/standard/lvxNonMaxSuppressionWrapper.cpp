// Keeps only the largest pixels of an image.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/suppression.h"
#include "openvx-dsp/functions.h"
#include "vision/core/window.h"
#include "vision/rdsp/domains.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

static bool hasDspVersion(s32 windowSize) { return windowSize == 3 || windowSize == 5; }

// The mask may be null, so just src and dst are checked.
ZEL_API u32 nonmaxsuppressionu8(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* mask,
                                u32 maskWidth, u32 maskHeight, u32 maskStride, u8* dst, u32 dstWidth, u32 dstHeight,
                                u32 dstStride, s32 windowSize)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // A window of 7 has no DSP version. In modeDsp it falls through to the next check and gives
    // ZELVI_ERROR_UNSUPPORTED_MODE, not a result from the CPU.
    if (mode == modeDsp && hasDspVersion(windowSize))
        return zelNonMaxSuppressionu8Q(src, srcWidth, srcHeight, srcStride, mask, maskWidth, maskHeight, maskStride, dst,
                                       dstWidth, dstHeight, dstStride, u32(windowSize));
    if (mode != modeCpu && mode != modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // This version gets neither the size of the mask nor that of dst, so both must cover the whole
    // of src.
    return zelNonMaxSuppressionu8V(src, srcWidth, srcHeight, srcStride, mask, maskStride, dst, dstStride, windowSize);
}

/// The strides of src and dst count pixels. The DSP takes a mask of 16-bit words.
ZEL_API u32 nonmaxsuppressions16(contextMode mode, const s16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* mask,
                                 u32 maskWidth, u32 maskHeight, u32 maskStride, s16* dst, u32 dstWidth, u32 dstHeight,
                                 u32 dstStride, s32 windowSize)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode == modeDsp && hasDspVersion(windowSize)) {
        // With a mask, the module is checked before any widening, so a closed one is reported
        // without touching the mask. Without a mask the call below is made directly.
        if (mask && !zel::dsp::isOpen(zel::dsp::openvxModule)) return ZELVI_ERROR_REMOTE_FAILED;
        // Takes the mask as a parameter, so that the same call serves the widened mask and a
        // missing one.
        const auto run = [&](const s16* words, u32 stride) {
            return zelNonMaxSuppressions16Q(src, srcWidth, srcHeight, srcStride, words, maskWidth, maskHeight, stride, dst,
                                            dstWidth, dstHeight, dstStride, u32(windowSize));
        };
        // A missing mask skips withWords, which would have nothing to widen, and goes to the DSP
        // as null with a stride of 0.
        return mask ? withWords(mode, mask, maskWidth, maskHeight, maskStride, run) : run(nullptr, 0);
    }
    if (mode != modeCpu && mode != modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return zelNonMaxSuppressions16V(src, srcWidth, srcHeight, srcStride, mask, maskStride, dst, dstStride, windowSize);
}

// ---- The kernel ------------------------------------------------------------------------------

static void checkWindow(const Image& in, s32 window)
{
    // The window must be odd to have a pixel in its middle, and must fit into the image both ways:
    // 5 is refused for an image 4 pixels wide. The sign is tested first, so the conversions to u32
    // can't turn a negative number into a large one.
    require(window > 0 && window % 2 == 1 && u32(window) <= in.width && u32(window) <= in.height);
}

/// Pixels without a whole window are no maxima. The 0 of a new image would lie above all negative scores.
static void suppressFrame(Plane<s16> scores, u32 width, u32 height, u32 radius)
{
    // The four loops' worth of work is split by side: with a window of 5 the radius is 2, and the
    // outer two rows and columns become -32768, the smallest s16.
    for (const zel::Area& side : zel::frameOf(width, height, radius, radius))
        for (std::size_t y = side.top; y < side.bottom; ++y)
            std::fill(scores.row(y) + side.left, scores.row(y) + side.right, std::numeric_limits<s16>::min());
}

static vx_status runNonMaxSuppression(contextMode mode, const Image& in, const Image* mask, s32 window, Image& out)
{
    // Both validating callers have checked the window, but a node reads its scalar anew for each
    // run.
    checkWindow(in, window);
    require(out.format == in.format);
    const u32 width = in.width, height = in.height;
    // The pointer is passed on as it is, because the mask is optional. Its size is set to 0
    // further down if there is none.
    const auto m = view<u8>(mask, width, height);
    const contextMode target = dspIfMultiplesOf8(mode, {width, out.width});
    // T follows from the type of the function that is passed in, so the two calls below choose the
    // pixel type by naming the function.
    const auto run =
        [&]<class T>(u32 (*function)(contextMode, const T*, u32, u32, u32, const u8*, u32, u32, u32, T*, u32, u32, u32, s32)) {
            const auto s = view<T>(in, width, height);
            const auto d = view<T>(out, width, height);
            const u32 radius = u32(window) / 2;
            // The lambda must write to the plane it is given and not to d, as withFallbackInside
            // chooses the target along with the mode. Half the window is the margin on every side:
            // a window of 5 gives 2.
            return withFallbackInside(target, d, width, height, radius, radius, [&](contextMode t, Plane<T> to) {
                // The views count strides in bytes, the functions in pixels. A row of 1280 bytes
                // is 640 words.
                return function(t, s.data, width, height, s.stride / sizeof(T), m.data, mask ? width : 0, mask ? height : 0,
                                m.stride, to.data, width, height, to.stride / sizeof(T), window);
            });
        };
    // Bytes need no treatment of the frame, since 0 is already their smallest value.
    if (in.format == U008) return run(nonmaxsuppressionu8);
    const vx_status status = run(nonmaxsuppressions16);
    // The frame is written after the search, so that nothing the search leaves there survives.
    // After a failure the output isn't touched again.
    if (status == VX_SUCCESS) suppressFrame(view<s16>(out, width, height), width, height, u32(window) / 2);
    return status;
}

static void nonMaxSuppressionInputValidator(const Arguments& args)
{
    // find is for the optional mask and may yield null, whereas the image must be there.
    const Image &in = args.get<Image>(0), *const mask = args.find<Image>(1);
    require(isPacked(in, {U008, S016}) && (!mask || sameSize(in, *mask)));
    checkWindow(in, args.value<s32>(2));
}

extern constinit const StockKernelNative g_kernelNonMaxSuppression{
    .name = "org.khronos.openvx.nonmaxsuppression",
    .enumeration = VX_KERNEL_NON_MAX_SUPPRESSION,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE, U008, VX_PARAMETER_STATE_OPTIONAL}, // mask
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},                    // side of the window
            {3, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runNonMaxSuppression>,
    .checkInputs = nonMaxSuppressionInputValidator,
    .describeOutput = describeLikeFirst,
};

VX_EXPORT vx_status vxuTvkNonMaxSuppression(contextMode mode, vx_context, vx_image input, vx_image mask, vx_int32 win_size,
                                            vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        // A mask that is given must be an image of bytes; null means that all pixels take part.
        const Image* const m = mask ? &checked(mask, U008) : nullptr;
        require(!m || sameSize(in, *m), VX_ERROR_INVALID_FORMAT);
        // runNonMaxSuppression repeats this check, but its arguments are evaluated first. Here a
        // bad window is reported before a bad output.
        checkWindow(in, win_size);
        return runNonMaxSuppression(mode, in, m, win_size, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuNonMaxSuppression(vx_context context, vx_image input, vx_image mask, vx_int32 win_size, vx_image output)
{
    return runImmediate(vxuTvkNonMaxSuppression, context, input, mask, win_size, output);
}

VX_API vx_node vxNonMaxSuppressionNode(vx_graph graph, vx_image input, vx_image mask, vx_int32 win_size, vx_image output)
{
    return makeNode(graph, g_kernelNonMaxSuppression, {input, mask, win_size, output});
}
