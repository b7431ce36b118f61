// Thresholds that follow from the image: from the pixels around each one, or one from its histogram.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Maps a threshold method to the core function for it and runs that function in the mode asked
// for. The graph kernel enters through extFilterThresholdAll and the immediate call through
// vxuTvkExtFilterThreshold. Both meet in runFilterThreshold, which translates the type, views the
// two images and calls zelFilterThreshold through withFallback. The kernel's validator checks
// method and type, while the immediate path leaves an unknown method to the switch here, which
// ends in ZELVI_ERROR_BAD_PARAMETER. The parameter numbers 0 to 5 tie the kernel's table, the
// getters and the node's argument list together.
ZEL_API s32 zelFilterThreshold(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 method,
                               u32 thresholdType, u8 maxValue, s32 offset, u8* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto type = zelThreshType(thresholdType);
    // The six adaptive functions share one argument list, so a case only names its function and
    // the rest is filled in here.
    const auto adapt = [&](auto*... versions) {
        return callVersion(mode, versions..., src, width, height, srcStride, maxValue, type, offset, dst, dstStride);
    };
    switch (method) {
    case VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_3x3: return adapt(ZEL_PORTABLE(zelAdaptiveThresholdGaussian3x3u8));
    case VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_5x5: return adapt(ZEL_PORTABLE(zelAdaptiveThresholdGaussian5x5u8));
    case VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_11x11: return adapt(ZEL_PORTABLE(zelAdaptiveThresholdGaussian11x11u8));
    case VX_EXT_ORV_THRESHOLD_ADAPTIVE_MEAN_3x3: return adapt(ZEL_PORTABLE(zelAdaptiveThresholdMean3x3u8));
    case VX_EXT_ORV_THRESHOLD_ADAPTIVE_MEAN_5x5: return adapt(ZEL_PORTABLE(zelAdaptiveThresholdMean5x5u8));
    case VX_EXT_ORV_THRESHOLD_ADAPTIVE_MEAN_11x11: return adapt(ZEL_PORTABLE(zelAdaptiveThresholdMean11x11u8));
    case VX_EXT_ORV_THRESHOLD_OTSU:
        // Otsu takes neither maxValue nor offset, and its type comes last, after the output. That
        // is why this case can't go through adapt.
        return callVersion(mode, ZEL_PORTABLE(zelFilterThresholdOtsuu8), src, width, height, srcStride, dst, dstStride, type);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runFilterThreshold(contextMode mode, const Image& in, vx_enum method, vx_enum type, u8 maxValue, s32 offset,
                                    Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    // The output is viewed at the input's size, because the core gets a single width and height
    // for both images.
    const auto d = view<u8>(out, in.width, in.height);
    // Every type except the inverse one becomes plain binary, so zelFilterThreshold gets one of
    // two codes whatever the caller passed.
    const u32 code = type == VX_EXT_ORV_THRESHOLD_BINARY_INV ? ZELVI_THRESH_BINARY_INV : ZELVI_THRESH_BINARY;
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelFilterThreshold(m, s.data, in.width, in.height, s.stride, u32(method), code, maxValue, offset, d.data,
                                  d.stride);
    });
}

static vx_status extFilterThresholdAll(contextMode mode, const Arguments& args)
{
    // Parameters 3 and 4 are optional in the kernel's table. Without them, pixels get 255 and the
    // offset is 0.
    return runFilterThreshold(mode, args.get<Image>(0), args.value<vx_enum>(1), args.value<vx_enum>(2),
                              args.valueOr<u8>(3, 255), args.valueOr<s32>(4, 0), args.get<Image>(5));
}

static void extFilterThresholdInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(1), type = args.value<vx_enum>(2);
    // The range test needs the 3x3 Gaussian to have the lowest value of all methods and Otsu the
    // highest. A method added outside these two would be refused here even if the switch knew it.
    require(method >= VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_3x3 && method <= VX_EXT_ORV_THRESHOLD_OTSU);
    require(type == VX_EXT_ORV_THRESHOLD_BINARY || type == VX_EXT_ORV_THRESHOLD_BINARY_INV);
}

extern constinit const StockKernelNative g_kernelExtFilterThreshold{
    .name = "org.khronos.openvx.ext.orv.zel.filter.threshold",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_THRESHOLD,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                               // method
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                               // type
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT8, VX_PARAMETER_STATE_OPTIONAL}, // value of the pixels that pass
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32, VX_PARAMETER_STATE_OPTIONAL}, // how far below the mean they may be
            {5, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = extFilterThresholdAll,
    .checkInputs = extFilterThresholdInputValidator,
    .describeOutput = describeWithFirstSize,
    .label = "extFilterThreshold",
};

VX_EXPORT vx_status vxuTvkExtFilterThreshold(contextMode mode, vx_context, vx_image input, vx_enum method, vx_enum type,
                                             vx_uint8 maxValue, vx_int32 offset, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output, U008, VX_ERROR_INVALID_PARAMETERS);
        require(sameSize(in, out));
        return runFilterThreshold(mode, in, method, type, maxValue, offset, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterThreshold(vx_context context, vx_image src, vx_enum method, vx_enum thresholdType,
                                       vx_uint8 maxValue, vx_int32 offset, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterThreshold, context, src, method, thresholdType, maxValue, offset, dst);
}

VX_API vx_node vxZelFilterThresholdNode(vx_graph graph, vx_image src, vx_enum method, vx_enum thresholdType, vx_uint8 maxValue,
                                        vx_int32 offset, vx_image dst)
{
    // The list has to keep the order of the kernel's parameters, 0 to 5.
    return makeNode(graph, g_kernelExtFilterThreshold, {src, method, thresholdType, maxValue, offset, dst});
}
