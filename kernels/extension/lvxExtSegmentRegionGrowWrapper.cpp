// Numbers the regions of similar pixels: those of the whole image, or those around seeds.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Regions of the whole image need bytes, those around seeds signed 16-bit words.
ZEL_API s32 zelSegmentRegionGrow(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 channels,
                                 u32 variant, u32 diffThreshold, u32 sizeThreshold, u32 seedThreshold, const u32* seeds,
                                 u32 seedCount, u8 compareWithSeed, u32* labels, u32 labelStride)
{
    if (!src || !labels) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // This branch reads seedThreshold, seeds and compareWithSeed. The whole image reads
    // diffThreshold and sizeThreshold instead, so callers may put anything in the others.
    if (variant == VX_EXT_ORV_REGION_GROW_SEEDS) {
        // No seeds at all is allowed, and then the pointer may be null.
        if (seedCount && !seeds) return ZELVI_ERROR_BAD_PARAMETER;
        // Seeds lie as x, y, x, y, so seed i is at 2 * i and 2 * i + 1. In an image of 10 by 8,
        // the seed 9, 7 passes and 10, 7 fails the whole call.
        for (u32 i = 0; i < seedCount; ++i)
            if (seeds[2 * i] >= width || seeds[2 * i + 1] >= height) return ZELVI_ERROR_BAD_PARAMETER;
        return callVersion(mode, ZEL_PORTABLE(zelImageSegmentationSeedRegionGrows16), Untyped{src}, width, height, srcStride,
                           channels, seedThreshold, seeds, seedCount, compareWithSeed, labels, labelStride);
    }
    if (variant != VX_EXT_ORV_REGION_GROW_WHOLE) return ZELVI_ERROR_BAD_PARAMETER;
    if (channels != 1 && channels != 3) return ZELVI_ERROR_NO_MEMORY; // callers know this status; the kernel never gets here
    const std::size_t workPerPixel = channels == 3 ? 14 : 12;         // bytes; one more than the function asks for
    // Room for a plane of labels and for the work on each pixel. 100 by 50 pixels of one channel
    // with a stride of 400 take 20000 + 60000 = 80000 bytes, and three channels take 90000. The
    // casts keep the products out of 32 bits.
    const Scratch<u8> work(std::size_t(labelStride) * height + std::size_t(width) * height * workPerPixel);
    if (!work) return ZELVI_ERROR_NO_MEMORY;
    // The function takes a signed threshold. Without the cap 4294967295 would turn into -1; with
    // it, it becomes 2147483647.
    return callVersion(mode, ZEL_PORTABLE(zelImageSegmentationRegionGrow), Untyped{src}, width, height, srcStride, channels,
                       s32(std::min<u32>(diffThreshold, INT32_MAX)), sizeThreshold, labels, labelStride, work.data());
}

namespace {
// The settings of either variant in one shape, so that graph and immediate calls meet in
// runSegmentRegionGrow. It doesn't own the seeds, which must live until the run is over.
struct Growth {
    vx_enum variant;
    // The threshold serves whichever variant is chosen; the smallest size is read for the whole
    // image only.
    u32 threshold, minRegionSize;
    const Array* seeds; // null for the whole image
    u8 compareWithSeed;
};
} // namespace

// Ties format to variant: bytes or RGB for the whole image, S016 around seeds. An unknown variant
// gives false.
static bool canGrow(const Image& in, vx_enum variant)
{
    if (variant == VX_EXT_ORV_REGION_GROW_WHOLE) return isPacked(in, {U008, RGB});
    return variant == VX_EXT_ORV_REGION_GROW_SEEDS && isPacked(in, {S016});
}

static vx_status runSegmentRegionGrow(contextMode mode, const Image& in, const Growth& growth, Image& out)
{
    // Comes before canGrow, which is also false for an unknown variant and would hide this status
    // behind its own.
    if (growth.variant != VX_EXT_ORV_REGION_GROW_WHOLE && growth.variant != VX_EXT_ORV_REGION_GROW_SEEDS)
        return ZELVI_ERROR_BAD_PARAMETER;
    require(canGrow(in, growth.variant));
    const u32 width = in.width, height = in.height;
    const auto s = pixels(in, width, height);
    // Labels are written without gaps: a width of 100 gives 400 bytes. AtStride stands between
    // that and the stride of the image.
    const u32 labelStride = width * u32(sizeof(u32));
    const AtStride labels(view<u32>(out, width, height), width, height, labelStride); // whole rows are cleared
    const u32* const seeds = items<u32>(growth.seeds);
    // Two numbers make a seed, so an odd one at the end is dropped: 7 items are 3 seeds. Without
    // an array the count is 0, which lets the null pointer pass.
    const u32 seedCount = growth.seeds ? u32(growth.seeds->itemCount / 2) : 0;
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // The one threshold goes in twice, as diffThreshold and as seedThreshold, since the core
        // reads just the one of its variant.
        return zelSegmentRegionGrow(m, s.data, width, height, s.stride, in.format == RGB ? 3 : 1, u32(growth.variant),
                                    growth.threshold, growth.minRegionSize, growth.threshold, seeds, seedCount,
                                    growth.compareWithSeed, labels.data(), labelStride);
    });
}

// Unpacks the arguments by hand, because which parameter holds the threshold depends on the
// variant.
static vx_status extSegmentRegionGrowAll(contextMode mode, const Arguments& args)
{
    const vx_enum variant = args.value<vx_enum>(1);
    const bool isWhole = variant == VX_EXT_ORV_REGION_GROW_WHOLE;
    // Parameter 2 is the threshold for the whole image and 4 the one for seeds. The array is
    // fetched for seeds only, but 3 and 6 are read in both cases and so must hold values.
    const Growth growth{variant, args.value<u32>(isWhole ? 2 : 4), args.value<u32>(3), isWhole ? nullptr : &args.get<Array>(5),
                        args.value<u8>(6)};
    return runSegmentRegionGrow(mode, args.get<Image>(0), growth, args.get<Image>(7));
}

static void extSegmentRegionGrowInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, S016, RGB}));
    // The line before lets through each format some variant takes; this one wants the right pair.
    // RGB with seeds passes there and fails here.
    require(canGrow(in, args.value<vx_enum>(1)));
}

static void extSegmentRegionGrowOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // Labels are U032, but an image of S032 will do as well, as it does in the immediate call.
    describeImageOfAnySign(output, in.width, in.height, U032);
}

// Every parameter has to be given for both variants. The node function fills in those that its
// method doesn't read.
extern constinit const StockKernelNative g_kernelExtSegmentRegionGrow{
    .name = "org.khronos.openvx.ext.orv.zel.segment.region.grow",
    .enumeration = VX_KERNEL_EXT_ORV_SEGMENT_REGION_GROW,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},   // variant
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // whole image: threshold
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // and size of the smallest region
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // seeds: threshold
            {5, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},  // x and y of each
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT8},  // whether pixels are compared with the seed
            {7, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = extSegmentRegionGrowAll,
    .checkInputs = extSegmentRegionGrowInputValidator,
    .describeOutput = extSegmentRegionGrowOutputValidator,
    .label = "extSegmentRegionGrow",
};

VX_EXPORT vx_status vxuTvkExtImageSegmentationRegionGrow(contextMode mode, vx_context, vx_image input, vx_enum variant,
                                                         vx_ext_ORV_region_grow_t settings, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, S016, RGB}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isPacked(out, {U032, S032}) && covers(out, in));
        const bool isWhole = variant == VX_EXT_ORV_REGION_GROW_WHOLE;
        // The whole image leaves settings.seeds unchecked, so callers needn't set it. Any other
        // variant must bring a valid array.
        const Array* const seeds = isWhole ? nullptr : &checked(settings.seeds);
        const Growth growth{variant, settings.threshold, settings.min_region_size, seeds, settings.compare_to_seed};
        return runSegmentRegionGrow(mode, in, growth, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageSegmentationRegionGrow(vx_context context, vx_image src, vx_enum method,
                                                   vx_ext_ORV_region_grow_t settings, vx_image dst)
{
    return runImmediate(vxuTvkExtImageSegmentationRegionGrow, context, src, method, settings, dst);
}

/// What a method doesn't read is 1, or an empty array.
VX_API vx_node vxZelImageSegmentationRegionGrowNode(vx_graph graph, vx_image src, vx_enum method,
                                                    vx_ext_ORV_region_grow_t settings, vx_image dst)
{
    // Stands in for thresholds and sizes, and also for the 8-bit flag, where 1 fits too.
    constexpr u32 unread = 1;
    const StockKernelNative& kernel = g_kernelExtSegmentRegionGrow;
    // The threshold goes to place 4 here and to place 2 further down, matching what
    // extSegmentRegionGrowAll reads.
    if (method != VX_EXT_ORV_REGION_GROW_WHOLE)
        return makeNode(graph, kernel,
                        {src, method, unread, unread, settings.threshold, settings.seeds, settings.compare_to_seed, dst});
    // The placeholder array must belong to the graph's context, which can only be looked up if the
    // graph is valid. Otherwise none stays null.
    const Graph* const owner = object(graph);
    vx_array none = owner ? vxCreateArray(handleOf<vx_context>(owner->context), VX_TYPE_UINT32, 1) : nullptr;
    const vx_node node =
        makeNode(graph, kernel, {src, method, settings.threshold, settings.min_region_size, unread, none, unread, dst});
    // Must follow makeNode, which needs the array alive. It runs whether or not a node came back,
    // so this function's own reference isn't leaked.
    release(&none);
    return node;
}
