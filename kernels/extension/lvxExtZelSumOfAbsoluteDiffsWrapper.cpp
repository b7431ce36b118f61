// Compares a patch of 8 x 8 pixels with every place of an image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The sum for a place stands 4 pixels to the right of its corner, and 4 below.
ZEL_API s32 zelSumOfAbsoluteDiffs(contextMode mode, const u8* patch, u32 patchStride, const u8* src, u32 width, u32 height,
                                  u32 srcStride, u16* dst, u32 dstStride)
{
    if (!patch || !src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The same function fills two of the three places. None of them gets the size of the output,
    // so the caller must make sure that there is room for all sums.
    return callVersion(mode, zelSumOfAbsoluteDiffs8x8u8V, zelSumOfAbsoluteDiffs8x8u8V, zelSumOfAbsoluteDiffs8x8u8C, patch,
                       patchStride, src, width, height, srcStride, dst, dstStride);
}

static constexpr u32 patchSide = 8;

/// What the output needs in one direction: the last sum stands 4 pixels before the end.
static u32 outputSize(u32 size) { return std::max(size, patchSide) - patchSide / 2 + 1; }

/// Gives the places where the patch doesn't fit the largest sum, so that none of them seems to be the best.
static void fillEdges(Plane<u16> sums, const Image& in, const Image& out)
{
    // A sum stands at its corner plus 4, so columns 0 to 3 and rows 0 to 3 belong to no place.
    constexpr u32 first = patchSide / 2;
    // A real sum is at most 64 * 255 = 16320. Both limits lie above it, so an edge can't be
    // mistaken for a match. A signed image needs the smaller one, as 65535 would read as -1.
    const u16 largest = out.format == S016 ? INT16_MAX : UINT16_MAX;
    // One past the last sum. With 16 pixels the corners go from 0 to 8 and the sums from 4 to 12,
    // so the end is 13. Below 8 pixels there are no sums: the end is equal to the start, and the
    // two fills meet and cover everything.
    const auto end = [](u32 size) { return size < patchSide ? first : outputSize(size); }; // of the sums
    const u32 right = end(in.width), bottom = end(in.height);
    for (u32 y = 0; y < out.height; ++y) {
        u16* const row = sums.row(y);
        if (y < first || y >= bottom) {
            std::fill_n(row, out.width, largest);
        } else {
            std::fill_n(row, first, largest);
            std::fill(row + right, row + out.width, largest);
        }
    }
}

static vx_status runSumOfAbsoluteDiffs(contextMode mode, const Image& patch, const Image& in, Image& out)
{
    const auto p = view<u8>(patch, patchSide, patchSide), s = view<u8>(in, in.width, in.height);
    // The view takes in the whole output, because fillEdges writes to its last row and column, but
    // never less than the sums need.
    const u32 width = std::max(out.width, outputSize(in.width)), height = std::max(out.height, outputSize(in.height));
    const auto d = view<u16>(out, width, height);
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelSumOfAbsoluteDiffs(m, p.data, p.stride, s.data, in.width, in.height, s.stride, d.data, d.stride);
    });
    // The edges are filled only after success. After a failure the output holds nothing to rely
    // on.
    if (status == VX_SUCCESS) fillEdges(d, in, out);
    return status;
}

static bool isPatch(const Image& image) { return image.width == patchSide && image.height == patchSide; }

static void extZelSumOfAbsoluteDiffsInputValidator(const Arguments& args) { require(isPatch(args.get<Image>(0))); }

static void extZelSumOfAbsoluteDiffsOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(1);
    // An input of 640 x 480 gives an output of 637 x 477. A larger output is possible too, as
    // fillEdges covers the rest.
    describeImageOfAnySign(output, outputSize(in.width), outputSize(in.height), U016);
}

extern constinit const StockKernelNative g_kernelExtZelSumOfAbsoluteDiffs{
    .name = "org.khronos.openvx.ext.orv.zel.sum.of.absolute.diffs",
    .enumeration = VX_KERNEL_EXT_ORV_SUM_OF_ABSOLUTE_DIFFS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008}, // patch
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runSumOfAbsoluteDiffs>,
    .checkInputs = extZelSumOfAbsoluteDiffsInputValidator,
    .describeOutput = extZelSumOfAbsoluteDiffsOutputValidator,
    .label = "extSumOfAbsoluteDiffs",
};

VX_EXPORT vx_status vxuTvkExtZelSumOfAbsoluteDiffs(contextMode mode, vx_context, vx_image patch, vx_image input,
                                                   vx_image output)
{
    return statusOf([&] {
        const Image& small = checked(patch, U008);
        // Tested here because this path doesn't pass the validator. A larger patch is refused, not
        // cropped.
        require(isPatch(small), VX_ERROR_INVALID_FORMAT);
        const Image& in = checked(input, U008);
        return runSumOfAbsoluteDiffs(mode, small, in, checked(output, U016, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSumOfAbsoluteDiffs(vx_context context, vx_image patch, vx_image src, vx_image dst)
{
    return runImmediate(vxuTvkExtZelSumOfAbsoluteDiffs, context, patch, src, dst);
}

VX_API vx_node vxZelSumOfAbsoluteDiffsNode(vx_graph graph, vx_image patch, vx_image src, vx_image dst)
{
    // The patch comes first and the searched image second, as in the table. Both have the same
    // type, so exchanging them would only be noticed by the size of the patch.
    return makeNode(graph, g_kernelExtZelSumOfAbsoluteDiffs, {patch, src, dst});
}
