// Follows an object: moves a window to the centre of the weights in it, again and again.
#include "kernels/extension/window_tracker.h"

namespace tvk::openvx {

/// `passes` gets the number of passes, or all ones when the target is lost.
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

static vx_status runMeanShift(contextMode mode, const Image& in, zelTrackCriteria criteria, Array& window, Scalar& passes)
{
    const auto s = pixels(in, in.width, in.height);
    vx_rectangle_t& place = *items<vx_rectangle_t>(window, 1);
    return moveWindow(mode, in, place, passes, [&](contextMode m, zelTrackWindow* found, u32* count) {
        return zelMeanShift(m, s.data, in.width, in.height, s.stride, in.format, found, criteria, count);
    });
}

static vx_status extZelMeanShiftAll(contextMode mode, const Arguments& args)
{
    return runMeanShift(mode, args.get<Image>(0), {args.value<s32>(1), args.value<f32>(2)}, args.get<Array>(3),
                        args.get<Scalar>(4));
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

VX_EXPORT vx_status vxuTvkExtZelMeanShift(contextMode mode, vx_context, vx_image image, vx_ext_ORV_term_criteria_t criteria,
                                          vx_array window, vx_scalar iterations)
{
    return statusOf([&] {
        const Image& in = checkedWeights(image);
        Scalar& passes = checked(iterations);
        Array& place = checked(window, VX_TYPE_RECTANGLE);
        require(passes.accepts(0u), VX_ERROR_INVALID_FORMAT);
        return runMeanShift(mode, in, {criteria.max_iterations, criteria.epsilon}, place, passes);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelMeanShift(vx_context context, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                 vx_scalar iterations)
{
    return runImmediate(vxuTvkExtZelMeanShift, context, image, criteria, window, iterations);
}

VX_API vx_node vxZelMeanShiftNode(vx_graph graph, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                  vx_scalar iterations)
{
    return makeNode(graph, g_kernelExtZelMeanShift, {image, criteria.max_iterations, criteria.epsilon, window, iterations});
}
