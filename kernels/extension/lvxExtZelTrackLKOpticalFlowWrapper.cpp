// Follows points from one image to the next.
#include "framework/data/pyramid.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Both images without gaps between their rows. Nothing reads the two further pyramids.
ZEL_API s32 zelTrackLKOpticalFlow(contextMode mode, const u8* first, const u8* second, u32 width, u32 height,
                                  const zelPyramidLevel* firstLevels, const zelPyramidLevel* secondLevels,
                                  const zelPyramidLevel* further1, const zelPyramidLevel* further2, const f32* points,
                                  f32* tracked, s32* statuses, u32 count, s32 windowWidth, s32 windowHeight, s32 maxIterations,
                                  u32 levels, s32 option, f32, f32, f32 tuning)
{
    if (!first || !second) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The two floats without names in the parameter list give way to these constants, so what a
    // caller passes there has no effect.
    constexpr f32 reserved1 = 15.0f, reserved2 = 0.2f; // the CPU reads neither these nor `tuning` and `option`
    return callVersion(mode, ZEL_PORTABLE(zelTrackLKOpticalFlowf32), first, second, width, height, firstLevels, secondLevels,
                       further1, further2, points, tracked, statuses, s32(count), windowWidth, windowHeight, maxIterations,
                       s32(levels), reserved1, reserved2, tuning, option);
}

namespace {
/// An image with smaller ones below it, as the tracker reads them. False when memory ran out.
class Levels {
public:
    // Asking for the start of level `count`, one past the last, gives the size of all the smaller
    // levels together. The pixels aren't copied here for the first level, so they must outlive
    // this object.
    Levels(const u8* pixels, u32 width, u32 height, u32 count) : table_(count), memory_(startOf(count, width, height))
    {
        if (!memory_) return;
        // The places must be in the table before the pyramid is built, since the builder gets
        // nothing but the table to find them. Entry 0 gets no memory from here.
        for (u32 i = 1; i < count; ++i) table_[i].ptr = &memory_[startOf(i, width, height)];
        // Any result but 0 leaves the object incomplete.
        isComplete_ = zelPyramidCreateu8V(pixels, width, height, count, data()) == 0;
    }

    // Ask this before using data(): until the levels are built, the table has no use for the
    // tracker.
    explicit operator bool() const { return isComplete_; }
    zelPyramidLevel* data() { return table_.data(); }

private:
    /// Where a level begins in the memory. The first one is the image itself; the others lie one behind the other, aligned as
    /// the memory is.
    static std::size_t startOf(u32 level, u32 width, u32 height)
    {
        // Each level is rounded up to a multiple of 16 bytes. For 40 x 20 pixels level 1 has 20 *
        // 10 = 200 bytes and takes 208, level 2 has 10 * 5 = 50 and takes 64. So level 1 starts at
        // 0, level 2 at 208, and three levels need 272 bytes.
        constexpr std::size_t alignment = 16;
        std::size_t start = 0;
        for (u32 i = 1; i < level; ++i)
            start += (std::size_t(width >> i) * (height >> i) + alignment - 1) / alignment * alignment;
        return start;
    }

    std::vector<zelPyramidLevel> table_;
    // Owns the pixels of the smaller levels; the pointers in `table_` lead here and end with it.
    const Scratch<u8> memory_;
    bool isComplete_ = false;
};
} // namespace

/// Of the two pyramids only the numbers of their levels matter.
static vx_status runTrackLKOpticalFlow(contextMode mode, const Image& from, const Image& to, const Pyramid& fromLevels,
                                       const Pyramid& toLevels, const Array& points, s32 windowWidth, s32 windowHeight,
                                       s32 maxIterations, Array& positions, Array& statuses)
{
    const u32 width = from.width, height = from.height, levels = u32(fromLevels.levels);
    // The range of `levels` is tested first, as the shift needs it. A bit set in either size is
    // set in `width | height`, so one remainder tests both: 640 | 480 is 992, which 32 divides but
    // 64 doesn't, so 6 levels pass and 7 are refused. This way each halving comes out even.
    require(levels > 0 && levels < 32 && levels <= toLevels.levels && (width | height) % (1u << (levels - 1)) == 0);
    require(hasPixels(from) && hasPixels(to), VX_ERROR_INVALID_REFERENCE);
    const AtStride first(view<u8>(from, width, height), width, height, width); // the tracker knows no row stride
    const AtStride second(view<u8>(to, width, height), width, height, width);
    // All points are tracked, but no more positions are handed out than their array can hold.
    const std::size_t count = points.itemCount, fit = std::min(count, positions.capacity);
    // The tracker takes plain floats, x and y in turn, which is how the coordinates lie in memory.
    const Untyped start{items<vx_coordinates2df_t>(points, count)};
    auto* const position = items<vx_coordinates2df_t>(positions);
    // The tracker writes states straight into this array, so it needs room for every point. The
    // positions take a detour and may have less.
    s32* const state = items<s32>(statuses, count);

    // Both are built anew from the images, each with the number of levels of the first pyramid.
    Levels firstLevels(first.data(), width, height, levels), secondLevels(second.data(), width, height, levels);
    if (!firstLevels || !secondLevels) return VX_ERROR_NO_MEMORY;
    // Holds a result for every point, even when `positions` is shorter; writing there directly
    // could run past its end.
    std::vector<vx_coordinates2df_t> tracked(count);
    // The rows have no gaps here, so the width that decides about the DSP is also the stride.
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {width}), [&](contextMode m) {
        // Clears the whole capacity and not just `count` entries, because the whole capacity is
        // published below. It is done for each attempt, so that no states remain from one that
        // failed.
        std::fill_n(state, statuses.capacity, 0); // a window that is too small leaves them alone
        return zelTrackLKOpticalFlow(m, first.data(), second.data(), width, height, firstLevels.data(), secondLevels.data(),
                                     nullptr, nullptr, start, Untyped{tracked.data()}, state, u32(count), windowWidth,
                                     windowHeight, maxIterations, levels, 0, 0, 0, 0);
    });
    // This happens whatever the status is. The vector starts with zeros, so a point that the
    // tracker didn't write comes out as (0, 0).
    std::copy_n(tracked.begin(), fit, position);
    // The states are counted by capacity, not by points: with 10 points and room for 16, the array
    // gets 16 items. The status of the call is the one returned for the positions.
    publish(status, statuses.capacity, {&statuses});
    return publish(status, fit, {&positions});
}

// Skips parameters 4 and 5, the further pyramids, which the tracker gets as null.
static vx_status extZelTrackLKOpticalFlowAll(contextMode mode, const Arguments& args)
{
    return runTrackLKOpticalFlow(mode, args.get<Image>(0), args.get<Image>(1), args.get<Pyramid>(2), args.get<Pyramid>(3),
                                 args.get<Array>(6), args.value<s32>(7), args.value<s32>(8), args.value<s32>(9),
                                 args.get<Array>(10), args.get<Array>(11));
}

// Serves both output arrays. One without a capacity gets that of the points, so that each point
// has room for its result.
static void extZelTrackLKOpticalFlowOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    if (args.get<Array>(index).capacity == 0) output.arrayCapacity = args.get<Array>(6).capacity; // left open
}

extern constinit const StockKernelNative g_kernelExtZelTrackLKOpticalFlow{
    .name = "org.khronos.openvx.ext.orv.zel.tracklkopticalflow",
    .enumeration = VX_KERNEL_EXT_ORV_TRACKLKOPTICALFLOW,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},
            {2, VX_INPUT, VX_TYPE_PYRAMID, U008},
            {3, VX_INPUT, VX_TYPE_PYRAMID, U008},
            {4, VX_INPUT, VX_TYPE_PYRAMID, 0, VX_PARAMETER_STATE_OPTIONAL}, // nothing reads these two
            {5, VX_INPUT, VX_TYPE_PYRAMID, 0, VX_PARAMETER_STATE_OPTIONAL},
            {6, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2DF},
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // window
            {8, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {9, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // most passes
            {10, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2DF},
            {11, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_INT32}, // 1: tracked
        },
    .run = extZelTrackLKOpticalFlowAll,
    .describeOutput = extZelTrackLKOpticalFlowOutputValidator,
    .label = "extTrackLKOpticalFlow",
};

VX_EXPORT vx_status vxuTvkExtZelTrackLKOpticalFlow(contextMode mode, vx_context, vx_image from, vx_image to,
                                                   vx_pyramid fromPyramid, vx_pyramid toPyramid, vx_pyramid further1,
                                                   vx_pyramid further2, vx_array points, u32 windowWidth, u32 windowHeight,
                                                   u32 maxIterations, vx_array positions, vx_array statuses)
{
    return statusOf([&] {
        const Image &first = checked(from, U008), &second = checked(to, U008);
        require(covers(second, first));
        const Array& start = checked(points, VX_TYPE_COORDINATES2DF, VX_ERROR_INVALID_PARAMETERS);
        Array& result = checked(positions, VX_TYPE_COORDINATES2DF, VX_ERROR_INVALID_PARAMETERS);
        Array& states = checked(statuses, VX_TYPE_INT32, VX_ERROR_INVALID_PARAMETERS);
        // The format is tested apart from the pyramid itself, so a pyramid of another format fails
        // in `require`.
        const Pyramid& fromLevels = checked(fromPyramid);
        require(fromLevels.format == U008);
        const Pyramid& toLevels = checked(toPyramid);
        require(toLevels.format == U008);
        // Both may be null, but one that is given must be a valid pyramid, although its levels
        // aren't read.
        for (vx_pyramid further : {further1, further2})
            if (further) checked(further);
        // The public functions take the window and the passes as unsigned numbers, the tracker as
        // signed ones; a value above INT32_MAX arrives as a negative number.
        return runTrackLKOpticalFlow(mode, first, second, fromLevels, toLevels, start, s32(windowWidth), s32(windowHeight),
                                     s32(maxIterations), result, states);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelTrackLKOpticalFlow(vx_context context, vx_image from, vx_image to, vx_pyramid fromPyramid,
                                          vx_pyramid toPyramid, vx_pyramid further1, vx_pyramid further2, vx_array points,
                                          u32 windowWidth, u32 windowHeight, u32 maxIterations, vx_array positions,
                                          vx_array statuses)
{
    return runImmediate(vxuTvkExtZelTrackLKOpticalFlow, context, from, to, fromPyramid, toPyramid, further1, further2, points,
                        windowWidth, windowHeight, maxIterations, positions, statuses);
}

VX_API vx_node vxZelTrackLKOpticalFlowNode(vx_graph graph, vx_image from, vx_image to, vx_pyramid fromPyramid,
                                           vx_pyramid toPyramid, vx_pyramid further1, vx_pyramid further2, vx_array points,
                                           u32 windowWidth, u32 windowHeight, u32 maxIterations, vx_array positions,
                                           vx_array statuses)
{
    // The casts give the scalars the type that the kernel declares for parameters 7 to 9.
    return makeNode(graph, g_kernelExtZelTrackLKOpticalFlow,
                    {from, to, fromPyramid, toPyramid, further1, further2, points, s32(windowWidth), s32(windowHeight),
                     s32(maxIterations), positions, statuses});
}
