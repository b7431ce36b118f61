// Circles in an image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Searches an 8-bit image for circles and stores them in an array. The numbers that steer the
// search travel together as CircleSettings, filled from scalars in a graph or from plain arguments
// in an immediate call. runHoughCircle() then lets fillArray() call the search with a place, a
// limit and a counter. The function here refuses a null image or a null place and moves the limit
// forward, to where the core function expects it.
ZEL_API s32 zelHoughCircle(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, zelCircle* circles, u32* found,
                           u32 minDistance, u32 cannyThreshold, u32 votes, u32 minRadius, u32 maxRadius, u32 most)
{
    if (!src || !circles) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_PORTABLE(zelHoughCircleu8), src, width, height, stride, circles, found, most, minDistance,
                       cannyThreshold, votes, minRadius, maxRadius, nullptr);
}

namespace {
// All five members are u32 and are set by position, so a change of their order compiles without
// complaint but mixes up the values. It has to match the braces in extZelHoughCircleAll() and
// vxuTvkExtZelHoughCircle().
struct CircleSettings {
    u32 minDistance, cannyThreshold, votes, minRadius, maxRadius;
};
} // namespace

static vx_status runHoughCircle(contextMode mode, const Image& in, const CircleSettings& settings, Array& circles)
{
    const auto s = view<u8>(in, in.width, in.height);
    // fillArray() gives the limit before the counter, while zelHoughCircle() wants the counter
    // right after the circles and the limit at the very end.
    const auto search = [&](contextMode m, zelCircle* first, u32 most, u32* found) {
        return zelHoughCircle(m, s.data, in.width, in.height, s.stride, first, found, settings.minDistance,
                              settings.cannyThreshold, settings.votes, settings.minRadius, settings.maxRadius, most);
    };
    // The height plays no part in choosing the mode.
    return fillArray<zelCircle>(dspIfMultiplesOf8(mode, {in.width}), circles, nullptr, search);
}

// Stands in for passAll, which the other kernel functions with separate parameters can use: here
// parameters 1 to 5 must first become one structure.
static vx_status extZelHoughCircleAll(contextMode mode, const Arguments& args)
{
    // Parameter 1 becomes minDistance, 2 cannyThreshold, 3 votes, 4 minRadius and 5 maxRadius.
    const CircleSettings settings{args.value<u32>(1), args.value<u32>(2), args.value<u32>(3), args.value<u32>(4),
                                  args.value<u32>(5)};
    return runHoughCircle(mode, args.get<Image>(0), settings, args.get<Array>(6));
}

extern constinit const StockKernelNative g_kernelExtZelHoughCircle{
    .name = "org.khronos.openvx.ext.orv.zel.hough.circle",
    .enumeration = VX_KERNEL_EXT_ORV_HOUGH_CIRCLE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // CircleSettings
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_ORV_HOUGH_CIRCLE},
        },
    .run = extZelHoughCircleAll,
    .label = "extZelHoughCircle",
};

VX_EXPORT vx_status vxuTvkExtZelHoughCircle(contextMode mode, vx_context, vx_image src, vx_uint32 minDistance,
                                            vx_uint32 cannyThreshold, vx_uint32 votes, vx_uint32 minRadius, vx_uint32 maxRadius,
                                            vx_array circles)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        // The braces build a temporary CircleSettings, which lives until the call returns, so the
        // reference to it stays valid throughout the search.
        return runHoughCircle(mode, in, {minDistance, cannyThreshold, votes, minRadius, maxRadius}, checked(circles));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelHoughCircle(vx_context context, vx_image src, vx_uint32 minDistance, vx_uint32 cannyThreshold,
                                   vx_uint32 votes, vx_uint32 minRadius, vx_uint32 maxRadius, vx_array circles)
{
    return runImmediate(vxuTvkExtZelHoughCircle, context, src, minDistance, cannyThreshold, votes, minRadius, maxRadius,
                        circles);
}

// The five numbers have one type, so just their position ties them to parameters 1 to 5 of the
// kernel.
VX_API vx_node vxZelHoughCircleNode(vx_graph graph, vx_image src, vx_uint32 minDistance, vx_uint32 cannyThreshold,
                                    vx_uint32 votes, vx_uint32 minRadius, vx_uint32 maxRadius, vx_array circles)
{
    return makeNode(graph, g_kernelExtZelHoughCircle, {src, minDistance, cannyThreshold, votes, minRadius, maxRadius, circles});
}
