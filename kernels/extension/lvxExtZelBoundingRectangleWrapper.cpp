// The rectangle around points.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// The points are pairs of 32-bit numbers, and count is the number of pairs: five points are ten
// numbers. The four results go to separate places, so a caller may spread them over any structure.
ZEL_API s32 extZelBoundingRectangle(contextMode mode, const u32* points, u32 count, u32* x, u32* y, u32* width, u32* height)
{
    if (!points || !x || !y || !width || !height) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelBoundingRectangle), points, count, x, y, width, height);
}

/// The result is no ordinary rectangle: end_x holds its width, and end_y its height.
static vx_status runBoundingRectangle(contextMode mode, const Array& points, Array& rectangle)
{
    // A vx_coordinates2d_t is two 32-bit integers, x and y, so the array can be read as the plain
    // numbers that the function wants.
    const Untyped first{items<vx_coordinates2d_t>(points)};
    // Asks for the room of one rectangle, whatever number of items the array has at the moment.
    // The results are written straight into it.
    vx_rectangle_t& r = *items<vx_rectangle_t>(rectangle, 1);
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return extZelBoundingRectangle(m, first, u32(points.itemCount), &r.start_x, &r.start_y, &r.end_x, &r.end_y);
    });
    // The item count comes last, with the status of the run, because the rectangle is only there
    // once the run is over.
    return publish(status, 1, {&rectangle});
}

static void extZelBoundingRectangleOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    // Raises a capacity of 0 to 1 and leaves a larger one alone.
    output.arrayCapacity = std::max<vx_size>(output.arrayCapacity, 1);
}

extern constinit const StockKernelNative g_kernelExtZelBoundingRectangle{
    .name = "org.khronos.openvx.ext.orv.zel.bounding.rectangle",
    .enumeration = VX_KERNEL_EXT_ORV_BOUNDING_RECTANGLE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
            {1, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_RECTANGLE},
        },
    .run = passAll<runBoundingRectangle>,
    .describeOutput = extZelBoundingRectangleOutputValidator,
    .label = "ext ZelBoundingRectangle",
};

VX_EXPORT vx_status vxuTvkExtZelBoundingRectangle(contextMode mode, vx_context, vx_array points, vx_array rectangle)
{
    return statusOf([&] {
        const Array& from = checked(points, VX_TYPE_COORDINATES2D);
        return runBoundingRectangle(mode, from, checked(rectangle, VX_TYPE_RECTANGLE));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelBoundingRectangle(vx_context context, vx_array points, vx_array rectangle)
{
    return runImmediate(vxuTvkExtZelBoundingRectangle, context, points, rectangle);
}

VX_API vx_node vxZelBoundingRectangleNode(vx_graph graph, vx_array points, vx_array rectangle)
{
    return makeNode(graph, g_kernelExtZelBoundingRectangle, {points, rectangle});
}
