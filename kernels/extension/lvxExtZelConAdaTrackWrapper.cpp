// Follows an object as mean shift does, and adapts the size of the window to it.
#include "kernels/extension/window_tracker.h"

namespace tvk::openvx {

/// `passes` gets the number of passes, or all ones when the target is lost.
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

static vx_status runConAdaTrack(contextMode mode, const Image& in, zelTrackCriteria criteria, Array& window, Array& boxes,
                                Scalar& passes)
{
    const auto s = pixels(in, in.width, in.height);
    vx_rectangle_t& place = *items<vx_rectangle_t>(window, 1);
    zelTrackBox& box = *items<zelTrackBox>(boxes, 1);
    zelTrackBox extent{};
    const vx_status status = moveWindow(mode, in, place, passes, [&](contextMode m, zelTrackWindow* found, u32* count) {
        return zelConAdaTrack(m, s.data, in.width, in.height, s.stride, in.format, found, criteria, &extent, count);
    });
    if (status == VX_SUCCESS) box = extent;
    return publish(status, 1, {&boxes});
}

static vx_status extZelConAdaTrackAll(contextMode mode, const Arguments& args)
{
    return runConAdaTrack(mode, args.get<Image>(0), {args.value<s32>(1), args.value<f32>(2)}, args.get<Array>(3),
                          args.get<Array>(4), args.get<Scalar>(5));
}

static void extZelConAdaTrackOutputValidator(const Arguments&, u32 index, MetaFormat& output)
{
    if (index == 4) output.arrayCapacity = 1;
}

extern constinit const StockKernelNative g_kernelExtZelConAdaTrack{
    .name = "org.khronos.openvx.ext.orv.zel.con.ada.track",
    .enumeration = VX_KERNEL_EXT_ORV_CON_ADA_TRACK,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},   // most passes
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // shortest move
            {3, VX_BIDIRECTIONAL, VX_TYPE_ARRAY, VX_TYPE_RECTANGLE},
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_ORV_CON_ADA_TRACK_RESULT},
            {5, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // passes
        },
    .run = extZelConAdaTrackAll,
    .checkInputs = trackerInputValidator,
    .describeOutput = extZelConAdaTrackOutputValidator,
    .label = "extZelConAdaTrack",
};

VX_EXPORT vx_status vxuTvkExtZelConAdaTrack(contextMode mode, vx_context, vx_image image, vx_ext_ORV_term_criteria_t criteria,
                                            vx_array window, vx_array box, vx_scalar iterations)
{
    return statusOf([&] {
        const Image& in = checkedWeights(image);
        Scalar& passes = checked(iterations);
        Array& place = checked(window, VX_TYPE_RECTANGLE);
        Array& extent = checked(box, VX_TYPE_ORV_CON_ADA_TRACK_RESULT);
        require(passes.accepts(0u), VX_ERROR_INVALID_FORMAT);
        return runConAdaTrack(mode, in, {criteria.max_iterations, criteria.epsilon}, place, extent, passes);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelConAdaTrack(vx_context context, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                   vx_array box, vx_scalar iterations)
{
    return runImmediate(vxuTvkExtZelConAdaTrack, context, image, criteria, window, box, iterations);
}

VX_API vx_node vxZelConAdaTrackNode(vx_graph graph, vx_image image, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                    vx_array box, vx_scalar iterations)
{
    return makeNode(graph, g_kernelExtZelConAdaTrack,
                    {image, criteria.max_iterations, criteria.epsilon, window, box, iterations});
}
