// Straight lines in an image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Searches an 8-bit image for straight lines and stores them in an array. The node and the
// immediate call share runHoughLine(), where fillArray() provides the place, the limit and the
// counter for each attempt and the lambda adds image and threshold. A null image is refused here,
// before the core function is called.
ZEL_API s32 zelHoughLine(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, f32 threshold, u32 most,
                         u32* found, zelLine* lines)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_PORTABLE(zelHoughLineu8), src, width, height, stride, threshold, most, found, lines);
}

static vx_status runHoughLine(contextMode mode, const Image& in, f32 threshold, Array& lines)
{
    const auto s = view<u8>(in, in.width, in.height);
    // The arguments arrive as place, limit, counter and go on as limit, counter, place.
    const auto search = [&](contextMode m, zelLine* first, u32 most, u32* found) {
        return zelHoughLine(m, s.data, in.width, in.height, s.stride, threshold, most, found, first);
    };
    return fillArray<zelLine>(dspIfMultiplesOf8(mode, {in.width}), lines, nullptr, search);
}

// Image, threshold and lines are also the parameters of runHoughLine() after the mode; passAll
// depends on that.
extern constinit const StockKernelNative g_kernelExtZelHoughLine{
    .name = "org.khronos.openvx.ext.orv.zel.hough.line",
    .enumeration = VX_KERNEL_EXT_ORV_HOUGH_LINE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // threshold
            {2, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_LINE_2D},
        },
    .run = passAll<runHoughLine>,
    .label = "extZelHoughLine",
};

VX_EXPORT vx_status vxuTvkExtZelHoughLine(contextMode mode, vx_context, vx_image src, vx_float32 threshold, vx_array lines)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        // The items are written as zelLine, so the array has to be one of lines.
        return runHoughLine(mode, in, threshold, checked(lines, VX_TYPE_LINE_2D));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelHoughLine(vx_context context, vx_image src, vx_float32 threshold, vx_array lines)
{
    return runImmediate(vxuTvkExtZelHoughLine, context, src, threshold, lines);
}

// The threshold is a plain float here and scalar 1 in the table.
VX_API vx_node vxZelHoughLineNode(vx_graph graph, vx_image src, vx_float32 threshold, vx_array lines)
{
    return makeNode(graph, g_kernelExtZelHoughLine, {src, threshold, lines});
}
