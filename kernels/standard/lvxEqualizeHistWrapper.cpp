// Spreads the values of an image evenly over their range.
#include "kernels/kernel_frame.h"
#include "openvx-dsp/functions.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// Afterwards about as many pixels lie below half of the range as above, and so on.
ZEL_API void zelviEqualizehistu8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    s32 counts[256];
    zelImageIntensityHistogramC(src, srcStride, 0, 0, width, height, counts);
    // The count of the darkest value that occurs. The search stops before the last entry, and
    // counts + 255 is still an element: if the values 0 to 254 are absent, the result is the count
    // of 255.
    const u32 darkest = u32(*std::find_if(counts, counts + 255, [](s32 count) { return count != 0; }));
    const u32 others = width * height - darkest;
    u8 table[256] = {};
    u32 sum = 0;
    for (u32 value = 0; value < 256; ++value) {
        // Values that don't occur keep 0 in the table, and no pixel looks them up.
        if (!counts[value]) continue;
        sum += u32(counts[value]);
        // The darkest value goes to 0 and the brightest to 255. With 20 pixels of 10, 30 of 50 and
        // 50 of 200, others is 80, so 10 gives 0, 50 gives 30 / 80 * 255 + 0.5, cut to 96, and 200
        // gives 255. An image of a single value has no others and stays as it is, which avoids 0 /
        // 0.
        table[value] = others ? u8(f32(sum - darkest) / f32(others) * 255 + 0.5f) : u8(value);
    }
    zelTableLookupu8V(src, width, height, srcStride, table, dst, dstStride);
}

ZEL_API u32 equalizehistu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The DSP has a function of its own, which also supplies the status, so callVersion below
    // isn't reached in this mode.
    if (mode == modeDsp) return zelImageHistogramEqualizeFixu8QWVE(src, width, height, srcStride, dst, dstStride);
    return callVersion(mode, zelviEqualizehistu8V, zelviEqualizehistu8V, zelviEqualizehistu8V, src, width, height, srcStride,
                       dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runEqualizeHist(contextMode mode, const Image& in, Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(out, width, height);
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    return withFallback(mode,
                        [&](contextMode m) { return equalizehistu8(m, s.data, width, height, s.stride, d.data, d.stride); });
}

// There is no checkInputs, as the table already demands U008 of both images.
extern constinit const StockKernelNative g_kernelEqualizeHist{
    .name = "org.khronos.openvx.equalize_histogram",
    .enumeration = VX_KERNEL_EQUALIZE_HISTOGRAM,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runEqualizeHist>,
    .describeOutput = describeWithFirstSize,
};

VX_EXPORT vx_status vxuTvkEqualizeHist(contextMode mode, vx_context, vx_image input, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output);
        require(out.format == U008);
        return runEqualizeHist(mode, in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuEqualizeHist(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkEqualizeHist, context, input, output);
}

VX_API vx_node vxEqualizeHistNode(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelEqualizeHist, {input, output});
}
