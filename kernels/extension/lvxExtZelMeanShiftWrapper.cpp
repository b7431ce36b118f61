// The two trackers. They move a window through an image of weights; the second one also adapts its size.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// Both keep the number of passes, or all ones when the target is lost.
ZEL_API s32 zelMeanShift(contextMode mode, const void* src, u32 width, u32 height, u32 stride, u32 format,
                         zelTrackWindow* window, zelTrackCriteria criteria, u32* passes)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto track = [&](auto*... versions) {
        return callForValue(*passes, mode, versions..., Untyped{src}, width, height, stride, window, criteria);
    };
    switch (format) {
    case U008: return track(ZEL_PORTABLE(zelMeanShiftu8));
    case S032: return track(ZEL_PORTABLE(zelMeanShifts32));
    case F032: return track(ZEL_PORTABLE(zelMeanShiftf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

ZEL_API s32 zelConAdaTrack(contextMode mode, const void* src, u32 width, u32 height, u32 stride, u32 format,
                           zelTrackWindow* window, zelTrackCriteria criteria, zelTrackBox* box, u32* passes)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto track = [&](auto*... versions) {
        s32 result = 0;
        const u32 status = callForValue(result, mode, versions..., Untyped{src}, width, height, stride, window, criteria, box);
        *passes = u32(result);
        return status;
    };
    switch (format) {
    case U008: return track(ZEL_PORTABLE(zelConAdaTracku8));
    case S032: return track(ZEL_PORTABLE(zelConAdaTracks32));
    case F032: return track(ZEL_PORTABLE(zelConAdaTrackf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// ---- The kernels -----------------------------------------------------------------------------

/// Runs mean shift, or the adaptive tracker when there is an array for its box.
static vx_status runTracker(contextMode mode, const Image& in, zelTrackCriteria criteria, Array& window, Array* boxes,
                            Scalar& passes)
{
    const auto s = view<u8>(in, in.width * pixelSize(in.format), in.height);
    auto& place = *items<vx_rectangle_t>(window, 1);
    auto* const box = items<zelTrackBox>(boxes, 1);
    require(place.start_x <= place.end_x && place.start_y <= place.end_y);
    const zelTrackWindow start{s32(place.start_x), s32(place.start_y), place.end_x - place.start_x,
                               place.end_y - place.start_y};

    zelTrackWindow found{};
    zelTrackBox extent{};
    u32 count = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        found = start; // whatever a failed attempt left
        if (!box) return zelMeanShift(m, s.data, in.width, in.height, s.stride, in.format, &found, criteria, &count);
        return zelConAdaTrack(m, s.data, in.width, in.height, s.stride, in.format, &found, criteria, &extent, &count);
    });
    if (status == VX_SUCCESS) {
        place = {u32(found.x), u32(found.y), u32(found.x) + found.width, u32(found.y) + found.height};
        if (box) *box = extent;
        passes.set(count);
    }
    return publish(status, 1, {boxes});
}

static vx_status extZelMeanShiftAll(contextMode mode, const Arguments& args)
{
    return runTracker(mode, args.get<Image>(0), {args.value<s32>(1), args.value<f32>(2)}, args.get<Array>(3), nullptr,
                      args.get<Scalar>(4));
}
static vx_status extZelConAdaTrackAll(contextMode mode, const Arguments& args)
{
    return runTracker(mode, args.get<Image>(0), {args.value<s32>(1), args.value<f32>(2)}, args.get<Array>(3),
                      &args.get<Array>(4), args.get<Scalar>(5));
}

static bool canTrack(const Image& in) { return isPacked(in, {U008, S032, F032}); }

/// Serves as extZelMeanShiftInputValidator and extZelConAdaTrackInputValidator.
static void trackerInputValidator(const Arguments& args) { require(canTrack(args.get<Image>(0))); }

static void extZelConAdaTrackOutputValidator(const Arguments&, u32 index, MetaFormat& output)
{
    if (index == 4) output.arrayCapacity = 1;
}

extern constinit const StockKernelNative g_kernelExtZelMeanShift{
    .name = "org.khronos.openvx.ext.orv.zel.mean.shift",
    .enumeration = VX_KERNEL_EXT_ORV_MEAN_SHIFT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},   // most passes
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // shortest move
            {3, VX_BIDIRECTIONAL, VX_TYPE_ARRAY, VX_TYPE_RECTANGLE},
            {4, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // passes
        },
    .run = extZelMeanShiftAll,
    .checkInputs = trackerInputValidator,
    .label = "extZelMeanShift",
};

extern constinit const StockKernelNative g_kernelExtZelConAdaTrack{
    .name = "org.khronos.openvx.ext.orv.zel.con.ada.track",
    .enumeration = VX_KERNEL_EXT_ORV_CON_ADA_TRACK,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_BIDIRECTIONAL, VX_TYPE_ARRAY, VX_TYPE_RECTANGLE},
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_ORV_CON_ADA_TRACK_RESULT},
            {5, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
        },
    .run = extZelConAdaTrackAll,
    .checkInputs = trackerInputValidator,
    .describeOutput = extZelConAdaTrackOutputValidator,
    .label = "extZelConAdaTrack",
};

// ---- Immediate functions and node constructors -----------------------------------------------

/// An image that the trackers take.
static const Image& checkedWeights(vx_image image)
{
    const Image& in = checked(image);
    require(canTrack(in), VX_ERROR_INVALID_FORMAT);
    return in;
}

VX_EXPORT vx_status vxuTvkExtZelMeanShift(contextMode mode, vx_context, vx_image image, vx_ext_ORV_term_criteria_t criteria,
                                          vx_array window, vx_scalar iterations)
{
    return statusOf([&] {
        const Image& in = checkedWeights(image);
        Scalar& passes = checked(iterations);
        Array& place = checked(window, VX_TYPE_RECTANGLE);
        require(passes.accepts(0u), VX_ERROR_INVALID_FORMAT);
        return runTracker(mode, in, {criteria.max_iterations, criteria.epsilon}, place, nullptr, passes);
    });
}

VX_EXPORT vx_status vxuTvkExtZelConAdaTrack(contextMode mode, vx_context, vx_image image, vx_ext_ORV_term_criteria_t criteria,
                                            vx_array window, vx_array box, vx_scalar iterations)
{
    return statusOf([&] {
        const Image& in = checkedWeights(image);
        Scalar& passes = checked(iterations);
        Array& place = checked(window, VX_TYPE_RECTANGLE);
        Array& extent = checked(box, VX_TYPE_ORV_CON_ADA_TRACK_RESULT);
        require(passes.accepts(0u), VX_ERROR_INVALID_FORMAT);
        return runTracker(mode, in, {criteria.max_iterations, criteria.epsilon}, place, &extent, passes);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelMeanShift(vx_context context, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                 vx_scalar iterations)
{
    return runImmediate(vxuTvkExtZelMeanShift, context, image, criteria, window, iterations);
}
VX_API vx_status vxuZelConAdaTrack(vx_context context, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                   vx_array box, vx_scalar iterations)
{
    return runImmediate(vxuTvkExtZelConAdaTrack, context, image, criteria, window, box, iterations);
}

VX_API vx_node vxZelMeanShiftNode(vx_graph graph, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                  vx_scalar iterations)
{
    return makeNode(graph, g_kernelExtZelMeanShift, {image, criteria.max_iterations, criteria.epsilon, window, iterations});
}
VX_API vx_node vxZelConAdaTrackNode(vx_graph graph, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                    vx_array box, vx_scalar iterations)
{
    return makeNode(graph, g_kernelExtZelConAdaTrack,
                    {image, criteria.max_iterations, criteria.epsilon, window, box, iterations});
}
