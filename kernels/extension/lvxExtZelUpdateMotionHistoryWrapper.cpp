// Remembers for each pixel when it moved last.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Brings a history of times up to date with a mask of moving pixels, a timestamp and a duration.
// The history is read and written in place, so the caller keeps one image and passes it again with
// each new mask. The immediate call and the graph node share runUpdateMotionHistory, which takes
// the size from the mask.
ZEL_API s32 zelUpdateMotionHistory(contextMode mode, const u8* mask, u32 width, u32 height, u32 stride, s32 timestamp,
                                   s32 duration, s32* history, u32 historyStride)
{
    if (!mask || !history) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The versions want the history before the two times, unlike the function around them; both
    // times are s32, so swapping them would still compile.
    return callVersion(mode, ZEL_VERSIONS(zelUpdateMotionHistoryu8s32), mask, width, height, stride, history, historyStride,
                       timestamp, duration);
}

static vx_status runUpdateMotionHistory(contextMode mode, const Image& mask, s32 timestamp, s32 duration, Image& history)
{
    const u32 width = mask.width, height = mask.height;
    const auto m = view<u8>(mask, width, height);
    // Viewed in the size of the mask, so pixels of a larger history beyond that stay as they are.
    const auto h = view<s32>(history, width, height);
    return withFallback(dspIfMultiplesOf8(mode, {width, history.width}), [&](contextMode target) {
        return zelUpdateMotionHistory(target, m.data, width, height, m.stride, timestamp, duration, h.data, h.stride);
    });
}

// The history is bidirectional because each run builds on what the last one left in it. So there
// is no output to describe, and the image has to exist with its contents before the graph runs.
extern constinit const StockKernelNative g_kernelExtZelUpdateMotionHistory{
    .name = "org.khronos.openvx.ext.orv.zel.update.motion.history",
    .enumeration = VX_KERNEL_EXT_ORV_UPDATE_MOTION_HISTORY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},           // where something moves
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // time of the mask
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // how long a motion is remembered
            {3, VX_BIDIRECTIONAL, VX_TYPE_IMAGE, S032},
        },
    .run = passAll<runUpdateMotionHistory>,
    .label = "extZelUpdateMotionHistory",
};

VX_EXPORT vx_status vxuTvkExtZelUpdateMotionHistory(contextMode mode, vx_context, vx_image mask, s32 timestamp, s32 duration,
                                                    vx_image history)
{
    return statusOf([&] {
        const Image& m = checked(mask, U008);
        // A history of the wrong kind is reported as invalid parameters, while the mask keeps the
        // usual status of `checked`.
        return runUpdateMotionHistory(mode, m, timestamp, duration, checked(history, S032, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelUpdateMotionHistory(vx_context context, vx_image mask, vx_int32 timestamp, vx_int32 duration,
                                           vx_image history)
{
    return runImmediate(vxuTvkExtZelUpdateMotionHistory, context, mask, timestamp, duration, history);
}

VX_API vx_node vxZelUpdateMotionHistoryNode(vx_graph graph, vx_image mask, vx_int32 timestamp, vx_int32 duration,
                                            vx_image history)
{
    // Both times become scalars of the node, in the order of parameters 1 and 2.
    return makeNode(graph, g_kernelExtZelUpdateMotionHistory, {mask, timestamp, duration, history});
}
