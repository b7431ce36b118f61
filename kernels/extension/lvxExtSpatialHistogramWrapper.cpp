// A histogram for each cell of a grid over an image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Checks the grid against the image and then leaves the counting to the version for the mode. The
// results of all cells go into one run of floats, whose length is up to the caller.
ZEL_API s32 zelImageSpatialHistogram(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 bins,
                                     u32 cellsAcross, u32 cellsDown, f32 normalization, f32* histograms)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Each cell needs at least one pixel both ways. 8 cells across 8 pixels pass, but across 7 a
    // cell would be 0 pixels wide.
    const bool hasPixels = cellsAcross && cellsDown && cellsAcross <= width && cellsDown <= height;
    if (!hasPixels || !histograms) return ZELVI_ERROR_BAD_PARAMETER;
    // The function wants the normalization last, after the histograms, unlike the signature above.
    return callVersion(mode, ZEL_VERSIONS(zelImageSpatialHistogramu8_v2), src, width, height, srcStride, bins, cellsAcross,
                       cellsDown, histograms, normalization);
}

/// The bins of all cells; more than any array has when they cannot be counted.
static std::size_t binCount(u32 bins, u32 cellsAcross, u32 cellsDown)
{
    std::size_t count;
    // Two 32-bit numbers can't overflow in 64 bits, so only the product with bins needs watching.
    // 59 bins in 8 by 8 cells give 3776.
    return __builtin_mul_overflow(u64{cellsAcross} * cellsDown, bins, &count) ? SIZE_MAX : count;
}

static vx_status runSpatialHistogram(contextMode mode, const Image& in, u32 bins, u32 cellsAcross, u32 cellsDown,
                                     f32 normalization, Array& histograms)
{
    const std::size_t count = binCount(bins, cellsAcross, cellsDown);
    const auto s = view<u8>(in, in.width, in.height);
    // Asks for room for count floats, not for the items the array has now. A count of SIZE_MAX
    // can't be met by any array.
    f32* const d = items<f32>(histograms, count);
    // Emptied before the core runs, so that after a failure the array doesn't pass off old or
    // half-written numbers as a result.
    histograms.itemCount = 0;
    // The width of the input alone decides about the DSP, as the output is an array and has no
    // rows.
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        return zelImageSpatialHistogram(m, s.data, in.width, in.height, s.stride, bins, cellsAcross, cellsDown, normalization,
                                        d);
    });
    // Only now do the numbers count as items of the array.
    if (status == VX_SUCCESS) histograms.itemCount = count;
    return status;
}

static void extImageSpatialHistogramOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // The same sum as in the run, so an array made to this capacity has exactly the room needed
    // there. Parameters 1 to 3 are the bins and the cells across and down.
    output.arrayCapacity = binCount(args.value<u32>(1), args.value<u32>(2), args.value<u32>(3));
}

// There is no input validator: the table itself asks for U008, and the core refuses grids that
// don't fit the image.
extern constinit const StockKernelNative g_kernelExtSpatialHistogram{
    .name = "org.khronos.openvx.ext.orv.zel.image.spatial.histogram",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_SPATIAL_HISTOGRAM,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // bins of a cell
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // cells across and down
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // what counts are divided by; 0: the pixels of a cell
            {5, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
        },
    .run = passAll<runSpatialHistogram>,
    .describeOutput = extImageSpatialHistogramOutputValidator,
    .label = "extImageSpatialHistogram",
};

VX_EXPORT vx_status vxuTvkExtImageSpatialHistogram(contextMode mode, vx_context, vx_image input, vx_uint32 bins,
                                                   vx_uint32 cellsAcross, vx_uint32 cellsDown, vx_float32 normalization,
                                                   vx_array histograms)
{
    return statusOf([&] {
        // The run function views the pixels as bytes without looking at the format, so it has to
        // be settled here.
        const Image& in = checked(input, U008);
        return runSpatialHistogram(mode, in, bins, cellsAcross, cellsDown, normalization, checked(histograms));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageSpatialHistogram(vx_context context, vx_image src, vx_uint32 numPatterns, vx_uint32 gridX,
                                             vx_uint32 gridY, vx_float32 normFactor, vx_array histogram)
{
    // The names differ from those inside: numPatterns are the bins of a cell, gridX and gridY the
    // cells across and down.
    return runImmediate(vxuTvkExtImageSpatialHistogram, context, src, numPatterns, gridX, gridY, normFactor, histogram);
}

VX_API vx_node vxZelImageSpatialHistogramNode(vx_graph graph, vx_image src, vx_uint32 numPatterns, vx_uint32 gridX,
                                              vx_uint32 gridY, vx_float32 normFactor, vx_array histogram)
{
    // Six entries for parameters 0 to 5, with the array last as the only output.
    return makeNode(graph, g_kernelExtSpatialHistogram, {src, numPatterns, gridX, gridY, normFactor, histogram});
}
