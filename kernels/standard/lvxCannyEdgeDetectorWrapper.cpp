// Edges one pixel wide: where the gradient is largest and above a threshold, and what is joined to them above a lower one.
#include "framework/data/threshold.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API u32 cannyEdgeDetectoru8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 kernelSize,
                                s32 lowThresh, s32 highThresh, zelNormType normType, u8* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t pixels = std::size_t(width) * height;
    const Scratch<s16> gradients(2 * pixels);
    if (!gradients) return ZELVI_ERROR_NO_MEMORY;
    return callVersion(mode, ZEL_VERSIONS(zelFilterCannyu8), src, width, height, srcStride, u8(kernelSize), lowThresh,
                       highThresh, normType, dst, dstStride, gradients.data(), gradients.data() + pixels, 2 * width);
}

static void checkSettings(s32 size, vx_enum norm)
{
    require((size == 3 || size == 5 || size == 7) && (norm == VX_NORM_L1 || norm == VX_NORM_L2));
}

/// The limits as they were set. A threshold for words takes those from 32,768 to 65,535 for negative words, but gradients may
/// be larger than words. The upper limit tells, as it is never meant to be negative.
static std::pair<s32, s32> gradientLimits(const Threshold& threshold)
{
    const bool goesBeyondWords = threshold.upper < 0 || threshold.upper > INT16_MAX;
    const auto asSet = [&](s32 limit) {
        const bool isChanged = threshold.isForWords() && goesBeyondWords && limit < 0 && limit >= INT16_MIN;
        return isChanged ? u16(limit) : limit;
    };
    return {asSet(threshold.lower), asSet(threshold.upper)};
}

static vx_status runCannyEdgeDetector(contextMode mode, const Image& in, const Threshold& threshold, s32 size, vx_enum norm,
                                      Image& out)
{
    checkSettings(size, norm);
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(out, width, height);
    const auto [lower, upper] = gradientLimits(threshold);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return cannyEdgeDetectoru8(m, s.data, width, height, s.stride, u32(size), lower, upper,
                                   norm == VX_NORM_L2 ? ZELVI_NORM_L2 : ZELVI_NORM_L1, d.data, d.stride);
    });
}

static bool isRange(const Threshold& threshold)
{
    return threshold.thresholdType == VX_THRESHOLD_TYPE_RANGE &&
           (threshold.dataType == VX_TYPE_UINT8 || threshold.dataType == VX_TYPE_INT16);
}

static void cannyEdgeDetectorInputValidator(const Arguments& args)
{
    require(isRange(args.get<Threshold>(1)));
    checkSettings(args.value<s32>(2), args.value<vx_enum>(3));
}

extern constinit const StockKernelNative g_kernelCannyEdgeDetector{
    .name = "org.khronos.openvx.canny_edge_detector",
    .enumeration = VX_KERNEL_CANNY_EDGE_DETECTOR,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_THRESHOLD},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // gradient size
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},  // norm
            {4, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runCannyEdgeDetector>,
    .checkInputs = cannyEdgeDetectorInputValidator,
    .describeOutput = describeWithFirstSize,
};

VX_EXPORT vx_status vxuTvkCannyEdgeDetector(contextMode mode, vx_context, vx_image input, vx_threshold hysteresis,
                                            vx_int32 gradientSize, vx_enum normType, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        const Threshold& threshold = checked(hysteresis);
        require(isRange(threshold), VX_ERROR_INVALID_FORMAT);
        checkSettings(gradientSize, normType);
        Image& out = checked(output);
        require(out.format == U008);
        return runCannyEdgeDetector(mode, in, threshold, gradientSize, normType, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuCannyEdgeDetector(vx_context context, vx_image input, vx_threshold hyst, vx_int32 gradient_size,
                                      vx_enum norm_type, vx_image output)
{
    return runImmediate(vxuTvkCannyEdgeDetector, context, input, hyst, gradient_size, norm_type, output);
}

VX_API vx_node vxCannyEdgeDetectorNode(vx_graph graph, vx_image input, vx_threshold hyst, vx_int32 gradient_size,
                                       vx_enum norm_type, vx_image output)
{
    return makeNode(graph, g_kernelCannyEdgeDetector, {input, hyst, gradient_size, norm_type, output});
}
