// The mean of an image, or the mean and the variance of a window in it.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The window has to lie in the image. The variance may be null.
ZEL_API s32 zelImageMeanVariance(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, u32 x,
                                 u32 y, u32 windowWidth, u32 windowHeight, s32 estimator, f32* mean, f32* variance)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // This comes before any address is worked out, so the start of the window computed below
    // always belongs to a window that was accepted.
    if (!rectangle<u32>{0, 0, width, height}.contain({x, y, windowWidth, windowHeight})) return ZELVI_ERROR_BAD_PARAMETER;
    // Asking for the variance selects another core function, which yields both results in one
    // call. The format isn't looked at on this path, so the caller has to make sure of U008, as
    // runImageMeanVariance does.
    if (variance) {
        const bool isKnown = estimator == ZELVI_VARIANCE_UNBIASED || estimator == ZELVI_VARIANCE_BIASED;
        if (!isKnown) return ZELVI_ERROR_BAD_PARAMETER;
        return callVersion(mode, ZEL_VERSIONS(zelImageIntensityStats_v2), Untyped{src}, srcStride, s32(x), s32(y), windowWidth,
                           windowHeight, mean, variance, zelVarianceEstimator(estimator));
    }
    const auto average = [&](std::size_t pixelSize, auto*... versions) {
        // The averaging functions know nothing of a window, so they get the address of its first
        // pixel and its size. For x = 8 and y = 2 in an S032 image with a stride of 2560, that is
        // 2 * 2560 + 8 * 4 = 5152 bytes from the start. y is widened first so that the product
        // isn't cut to 32 bits.
        const void* const start = static_cast<const u8*>(src) + std::size_t{y} * srcStride + x * pixelSize;
        return callVersion(mode, versions..., Untyped{start}, windowWidth, windowHeight, srcStride, mean);
    };
    switch (format) {
    case U008: return average(sizeof(u8), ZEL_VERSIONS(zelAverageu8));
    case S032: return average(sizeof(s32), ZEL_VERSIONS(zelAverages32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static constexpr u32 unset = UINT32_MAX; // for corners, and in no image
// The members are the start x and y, the end x and y, and the estimator, in this order.
static constexpr vx_ext_ORV_variance_t noSettings{unset, unset, unset, unset, VX_EXT_ORV_VARIANCE_UNBIASED};

/// Without any corner, or with corners that are all 0, the whole image counts. A mean alone takes it for every window that
/// isn't a part of the image, since programs that want no variance may leave the settings unfilled. After a failure the results
/// are 0.
static vx_status runImageMeanVariance(contextMode mode, const Image& in, const vx_ext_ORV_variance_t& settings, Scalar& mean,
                                      Scalar* variance)
{
    require(!variance || in.format == U008);
    const auto s = pixels(in, in.width, in.height);
    // These are copies, so the corners can be replaced below without changing the caller's
    // settings. The names bind by position and depend on the order of the members.
    auto [startX, startY, endX, endY, estimator] = settings;
    const auto areAll = [&](u32 value) { return startX == value && startY == value && endX == value && endY == value; };
    // The end lies outside the window. In an image 640 wide, 0 to 640 is the full width, while a
    // window from 8 to 8 is empty and doesn't count as being in the image.
    const bool isInImage = startX < endX && endX <= in.width && startY < endY && endY <= in.height;
    // Take a window from 600 to 700 in an image 640 wide. For a mean alone it is replaced by the
    // whole image; with a variance it stays as it is, and zelImageMeanVariance refuses it.
    if (areAll(unset) || areAll(0) || (!variance && !isInImage)) {
        startX = startY = 0;
        endX = in.width;
        endY = in.height;
    }
    // Any value but the biased one counts as unbiased, so an estimator that was never filled in
    // can't make the call fail.
    const s32 code = estimator == VX_EXT_ORV_VARIANCE_BIASED ? ZELVI_VARIANCE_BIASED : ZELVI_VARIANCE_UNBIASED;
    f32 foundMean = 0, foundVariance = 0;
    // For a mean alone the core starts reading at the window itself, so the window's edges count
    // as well as the image's width. This has to follow the replacement above, which may have moved
    // them.
    mode = variance ? dspIfMultiplesOf8(mode, {in.width}) : dspIfMultiplesOf8(mode, {in.width, startX, endX});
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return zelImageMeanVariance(m, s.data, in.width, in.height, s.stride, in.format, startX, startY, endX - startX,
                                    endY - startY, code, &foundMean, variance ? &foundVariance : nullptr);
    });
    mean.set(foundMean);
    if (variance) variance->set(foundVariance);
    return status;
}

// A corner without a scalar becomes unset. If all four are missing, runImageMeanVariance takes the
// whole image.
static vx_status extImageMeanVarianceAll(contextMode mode, const Arguments& args)
{
    const auto corner = [&](u32 index) { return args.valueOr(index, unset); };
    return runImageMeanVariance(mode, args.get<Image>(0), {corner(1), corner(2), corner(3), corner(4), args.value<vx_enum>(5)},
                                args.get<Scalar>(6), args.find<Scalar>(7));
}

static void extImageMeanVarianceInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    // S032 is accepted only when parameter 7, the variance, is absent.
    require(isPacked(in, {U008}) || (isPacked(in, {S032}) && !args.find<Scalar>(7)));
    // Odd indices hold x and even ones y. A missing corner counts as 0 and passes, and a corner
    // may equal the width because the end lies outside the window. Whether start and end are in
    // order isn't tested here.
    for (u32 index : {1, 3}) require(args.valueOr<u32>(index, 0) <= in.width);
    for (u32 index : {2, 4}) require(args.valueOr<u32>(index, 0) <= in.height);
    const vx_enum estimator = args.value<vx_enum>(5);
    require(estimator == VX_EXT_ORV_VARIANCE_UNBIASED || estimator == VX_EXT_ORV_VARIANCE_BIASED);
}

// There is no describeOutput, since both results are scalars whose type stands in the table.
extern constinit const StockKernelNative g_kernelExtImageMeanVariance{
    .name = "org.khronos.openvx.ext.orv.zel.image.meanvariance",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_MEANVARIANCE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // start of the window
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // its end, which lies outside
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                                  // estimator
            {6, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},                              // mean
            {7, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32, VX_PARAMETER_STATE_OPTIONAL}, // variance
        },
    .run = extImageMeanVarianceAll,
    .checkInputs = extImageMeanVarianceInputValidator,
    .label = "extImageMeanVariance",
};

VX_EXPORT vx_status vxuTvkExtImageMeanVariance(contextMode mode, vx_context, vx_image input, vx_ext_ORV_variance_t* settings,
                                               vx_scalar mean, vx_scalar variance)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isOneOf(in.format, {U008, S032}), VX_ERROR_INVALID_FORMAT);
        Scalar& average = checked(mean, VX_TYPE_FLOAT32, VX_FAILURE);
        // Null settings mean the whole image and the unbiased estimator.
        return runImageMeanVariance(mode, in, settings ? *settings : noSettings, average,
                                    variance ? &checked(variance, VX_TYPE_FLOAT32, VX_FAILURE) : nullptr);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageMeanVariance(vx_context context, vx_image src, vx_ext_ORV_variance_t* settings, vx_scalar mean,
                                         vx_scalar variance)
{
    return runImmediate(vxuTvkExtImageMeanVariance, context, src, settings, mean, variance);
}

VX_API vx_node vxZelImageMeanVarianceNode(vx_graph graph, vx_image src, vx_ext_ORV_variance_t* settings, vx_scalar mean,
                                          vx_scalar variance)
{
    const StockKernelNative& kernel = g_kernelExtImageMeanVariance;
    // The four null entries leave out the optional corners, which extImageMeanVarianceAll then
    // reads as unset. The estimator isn't optional and has to be given even here.
    if (!settings)
        return makeNode(graph, kernel, {src, nullptr, nullptr, nullptr, nullptr, VX_EXT_ORV_VARIANCE_UNBIASED, mean, variance});
    return makeNode(
        graph, kernel,
        {src, settings->start_x, settings->start_y, settings->end_x, settings->end_y, settings->estimator, mean, variance});
}
