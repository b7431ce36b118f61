// Follows blocks of 16 x 16 pixels from one image to the next.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Matches blocks between two 8-bit images and hands back pairs of places: where a block was, and
// where it lies now. The immediate call and the graph node both end in runTrackBMOpticalFlow,
// which checks the search step, lends the search enough memory for its largest possible result,
// and then copies as many pairs as the two arrays can take. Both arrays are filled in step, so
// entry i of one belongs to entry i of the other. The graph path also turns one kind of failure
// into success, which the immediate path reports as it is.
ZEL_API s32 zelTrackBMOpticalFlow(contextMode mode, const u8* first, const u8* second, u32 width, u32 height, u32 stride,
                                  u32 left, u32 top, u32 right, u32 bottom, u32 blockStep, u32 rangeX, u32 rangeY,
                                  u32 searchStep, u32* found, u32* blockX, u32* blockY, u32* matchX, u32* matchY)
{
    if (!first || !second) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_PORTABLE(zelTrackBMOpticalFlow16x16u8), first, second, width, height, stride, left, top, right,
                       bottom, blockStep, rangeX, rangeY, searchStep, 0, found, blockX, blockY, matchX, matchY);
}

namespace {
/// How far blocks lie apart, how far each is searched, and in what steps.
struct BlockSearch {
    // All four are in pixels; `step` is the distance between tried places, `blockStep` the one
    // between blocks.
    u32 blockStep, rangeX, rangeY, step;
};
} // namespace

// Counts the starts that leave room for a whole block: a size of 64 with a step of 8 gives (64 -
// 16) / 8 + 1 = 7, a size of 16 gives 1. The test comes first because a size below 16 would wrap
// around in the unsigned subtraction, and a step of 0 would divide by zero; both give 0.
static u32 blocksAlong(u32 size, u32 blockStep)
{
    constexpr u32 blockSide = 16;
    return size < blockSide || !blockStep ? 0 : (size - blockSide) / blockStep + 1;
}

static vx_status runTrackBMOpticalFlow(contextMode mode, const Image& from, const Image& to, const vx_rectangle_t& region,
                                       const BlockSearch& search, Array& blocks, Array& matches)
{
    const u32 width = from.width, height = from.height;
    const auto first = view<u8>(from, width, height);
    // The search takes one stride for both images, so the second has to be offered at the stride
    // of the first.
    const AtStride second(view<u8>(to, width, height), width, height, first.stride);
    auto *const block = items<vx_coordinates2d_t>(blocks), *const match = items<vx_coordinates2d_t>(matches);
    // A search step of 0 ends here. A block step of 0 passes, makes `most` 0, and is left to the
    // status of the search.
    require(search.step > 0);

    // The search doesn't know how much room there is, so it gets some for all blocks.
    const std::size_t most = std::size_t(blocksAlong(width, search.blockStep)) * blocksAlong(height, search.blockStep);
    // Room for four numbers a block. It is reckoned from the whole image, not from the region, so
    // it is enough for a region anywhere inside: 64 x 48 pixels with a block step of 16 have 4 * 3
    // = 12 blocks and need 48 numbers.
    const Scratch<u32> places(4 * most);
    if (!places) return ZELVI_ERROR_NO_MEMORY;
    // The four lists lie one behind the other in the same memory; with 12 blocks they begin at 0,
    // 12, 24 and 36.
    u32 *const blockX = places.data(), *const blockY = blockX + most, *const matchX = blockY + most,
               *const matchY = matchX + most;

    u32 found = 0;
    const vx_status status = withFallback(mode, [&](contextMode m) {
        // Should the search run again in another mode, blocks counted by the first attempt must
        // not remain.
        found = 0;
        return zelTrackBMOpticalFlow(m, first.data, second.data(), width, height, first.stride, region.start_x, region.start_y,
                                     region.end_x, region.end_y, search.blockStep, search.rangeX, search.rangeY, search.step,
                                     &found, blockX, blockY, matchX, matchY);
    });
    // Pairs beyond the capacity of the arrays are dropped, without a status of their own.
    const u32 fit = std::min(found, capacityOf({&blocks, &matches}));
    for (u32 i = 0; i < fit; ++i) {
        block[i] = {blockX[i], blockY[i]};
        match[i] = {matchX[i], matchY[i]};
    }
    return publish(status, fit, {&blocks, &matches});
}

/// A graph goes on without blocks when the region has no room for one, or leaves the image.
static vx_status extZelTrackBMOpticalFlowAll(contextMode mode, const Arguments& args)
{
    // The scalars are read at each run, so a value changed between two runs of the graph counts.
    const auto number = [&](u32 index) { return args.value<u32>(index); };
    const BlockSearch search{number(6), number(7), number(8), number(9)};
    const vx_status status =
        runTrackBMOpticalFlow(mode, args.get<Image>(0), args.get<Image>(1), {number(2), number(3), number(4), number(5)},
                              search, args.get<Array>(10), args.get<Array>(11));
    constexpr vx_status unsuitedRegion = 2; // or steps of 0
    // The status alone doesn't tell an unsuited region from a step of 0. The search step has been
    // checked by now, so a block step above 0 leaves the region as the cause, and the node
    // succeeds.
    return status == unsuitedRegion && search.blockStep > 0 ? VX_SUCCESS : status;
}

// The indices here, those read in extZelTrackBMOpticalFlowAll and the order of the list in
// vxZelTrackBMOpticalFlowNode must agree; change them together.
extern constinit const StockKernelNative g_kernelExtZelTrackBMOpticalFlow{
    .name = "org.khronos.openvx.ext.orv.zel.track.bm.optical.flow",
    .enumeration = VX_KERNEL_EXT_ORV_TRACK_BM_OPTICAL_FLOW,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // left, top, right and bottom of the region
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // from one block to the next
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // how far to search, in x and in y
            {8, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {9, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},         // in what steps
            {10, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D}, // blocks that have moved
            {11, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D}, // where they are now
        },
    .run = extZelTrackBMOpticalFlowAll,
    .label = "extZelTrackBMOpticalFlow",
};

VX_EXPORT vx_status vxuTvkExtZelTrackBMOpticalFlow(contextMode mode, vx_context, vx_image from, vx_image to,
                                                   vx_rectangle_t region, u32 blockStep, u32 rangeX, u32 rangeY, u32 searchStep,
                                                   vx_array blocks, vx_array matches)
{
    return statusOf([&] {
        const Image& first = checked(from, U008);
        const Image& second = checked(to, U008);
        // The second image is read with the width and height of the first, so it must have at
        // least that size.
        require(covers(second, first));
        Array& blockArray = checked(blocks, VX_TYPE_COORDINATES2D);
        return runTrackBMOpticalFlow(mode, first, second, region, {blockStep, rangeX, rangeY, searchStep}, blockArray,
                                     checked(matches, VX_TYPE_COORDINATES2D));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelTrackBMOpticalFlow(vx_context context, vx_image from, vx_image to, vx_rectangle_t rect,
                                          vx_uint32 blockStep, vx_uint32 searchWidth, vx_uint32 searchHeight,
                                          vx_uint32 searchStep, vx_array blocks, vx_array matches)
{
    return runImmediate(vxuTvkExtZelTrackBMOpticalFlow, context, from, to, rect, blockStep, searchWidth, searchHeight,
                        searchStep, blocks, matches);
}

VX_API vx_node vxZelTrackBMOpticalFlowNode(vx_graph graph, vx_image from, vx_image to, vx_rectangle_t rect, vx_uint32 blockStep,
                                           vx_uint32 searchWidth, vx_uint32 searchHeight, vx_uint32 searchStep, vx_array blocks,
                                           vx_array matches)
{
    // The kernel has no parameter for a rectangle, so its corners go in as the four scalars 2 to
    // 5.
    return makeNode(graph, g_kernelExtZelTrackBMOpticalFlow,
                    {from, to, rect.start_x, rect.start_y, rect.end_x, rect.end_y, blockStep, searchWidth, searchHeight,
                     searchStep, blocks, matches});
}
