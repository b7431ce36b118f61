// How often values occur in an image.
#include "framework/data/distribution.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

/// Counts `range` values from `offset` on, in bins of equal size. The DSP is asked only for a bin for each value.
ZEL_API u32 histogramu8(contextMode mode, const u8* src, u32 srcStride, u32 xBegin, u32 yBegin, u32 width, u32 height,
                        s32 offset, u32 range, u32 numBins, s32* histogram)
{
    if (!src || !histogram) return ZELVI_ERROR_BAD_PARAMETER;
    // Cleared before anything is counted, so a failed call leaves zeros in the bins, and a second
    // try in another mode counts nothing twice.
    std::fill_n(histogram, numBins, 0);
    // Any other layout of bins is counted on the CPU, whatever mode was asked for.
    const bool isUsual = offset == 0 && range == 256 && numBins == 256;
    // One count for each byte value, so that every layout of bins can be made from the same 256
    // counts.
    s32 counts[256];
    const u32 status =
        callVersion(isUsual ? mode : modeCpu, zelImageIntensityHistogramC, zelImageIntensityHistogramQ,
                    zelImageIntensityHistogramC, src, srcStride, s32(xBegin), s32(yBegin), width, height, counts);
    // Moves the counts into their bins, rounding down: with offset 50, range 100 and 10 bins, the
    // value 75 has place 25 and goes to bin 25 * 10 / 100 = 2. Values outside the range are
    // dropped. A range of 0 admits no place, so nothing is divided by it. Places are s64, so a
    // value below the offset gives a negative place instead of wrapping.
    for (s64 value = 0; status == ZELVI_SUCCESS && numBins && value < 256; ++value)
        if (const s64 place = value - offset; place >= 0 && place < range)
            histogram[u64(place) * numBins / range] += counts[value];
    return status;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runHistogram(contextMode mode, const Image& in, Distribution& distribution)
{
    const auto s = view<u8>(in, in.width, in.height);
    // Pixels outside the valid region are not counted.
    const auto [x, y, width, height] = in.getValidRegion();
    return withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        return histogramu8(m, s.data, s.stride, x, y, width, height, distribution.offset, distribution.range,
                           u32(distribution.bins), items<s32>(distribution));
    });
}

extern constinit const StockKernelNative g_kernelHistogram{
    .name = "org.khronos.openvx.histogram",
    .enumeration = VX_KERNEL_HISTOGRAM,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_DISTRIBUTION},
        },
    .run = passAll<runHistogram>,
};

VX_EXPORT vx_status vxuTvkHistogram(contextMode mode, vx_context, vx_image input, vx_distribution distribution)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        return runHistogram(mode, in, checked(distribution));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuHistogram(vx_context context, vx_image input, vx_distribution distribution)
{
    return runImmediate(vxuTvkHistogram, context, input, distribution);
}

VX_API vx_node vxHistogramNode(vx_graph graph, vx_image input, vx_distribution distribution)
{
    return makeNode(graph, g_kernelHistogram, {input, distribution});
}
