// Stable regions: parts of an image that hardly change with the threshold.
#include "kernels/kernel_frame.h"
#include "vision/reference/segmentation/stable_regions.h"

namespace tvk::openvx {

/// Finds stable regions. An image that is too small has none. The detector is made, used and released on one side, for the CPU
/// can't read one of the DSP. On the CPU the versions with several threads (MTC) search.
ZEL_API s32 zelMser(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, u32 delta, u32 minArea, u32 maxArea,
                    f32 maxVariation, f32 minDiversity, u32 variant, u32 maxContours, u32* numContours, u16* recArray,
                    u32* staPointsInPath, u32* numPointsInContour, u32 pathArraySize, u16* pathArray, u32 pointsArraySize,
                    u16* pointsArray, u32* contourVariation, s8* contourPolarity, u32* contourNodeId, u32* contourNodeCounter)
{
    if (!src || variant < VX_EXT_ORV_MSER || variant > VX_EXT_ORV_MSER_EXT_NN8) return ZELVI_ERROR_BAD_PARAMETER;
    if (variant == VX_EXT_ORV_MSER_EXT && !staPointsInPath) return ZELVI_ERROR_BAD_PARAMETER;
    if (!zel::Stability{s32(delta), minArea, maxArea, maxVariation, minDiversity}.isPossible())
        return ZELVI_ERROR_BAD_PARAMETER;
    if (width > zel::mostStableWidth || height > zel::mostStableHeight) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const zel::MemoryWatch memory;
    *numContours = 0;

    void* detector = nullptr;
    s32 done = 0;
    const auto make = [&](auto... versions) {
        return callForValue(done, mode, versions..., width, height, delta, minArea, maxArea, maxVariation, minDiversity,
                            &detector);
    };
    u32 status = variant >= VX_EXT_ORV_MSER_NN8 ? make(zelMserNN8InitC, zelMserNN8InitQ, zelMserNN8InitC)
                                                : make(zelMserInitFxpC, zelMserInitQ, zelMserInitFxpC);
    if (status != ZELVI_SUCCESS || done != 1) return status;

    const auto search = [&](u32 most) {
        switch (variant) {
        case VX_EXT_ORV_MSER:
            return callForValue(done, mode, zelMseru8_v2MTC, zelMseru8_v2Q, zelMseru8_v2MTC, detector, src, width, height,
                                stride, most, numContours, recArray, numPointsInContour, pointsArraySize, pointsArray);
        case VX_EXT_ORV_MSER_EXT:
            return callForValue(done, mode, zelMserExtu8_v3MTC, zelMserExtu8_v3Q, zelMserExtu8_v3MTC, detector, src, width,
                                height, stride, most, numContours, recArray, staPointsInPath, numPointsInContour, pathArraySize,
                                pathArray, contourVariation, contourPolarity, contourNodeId, contourNodeCounter);
        case VX_EXT_ORV_MSER_NN8:
            return callForValue(done, mode, zelMserNN8u8MTC, zelMserNN8u8Q, zelMserNN8u8MTC, detector, src, width, height,
                                stride, most, numContours, recArray, numPointsInContour, pointsArraySize, pointsArray);
        default:
            return callForValue(done, mode, zelMserExtNN8u8MTC, zelMserExtNN8u8Q, zelMserExtNN8u8MTC, detector, src, width,
                                height, stride, most, numContours, recArray, numPointsInContour, pointsArraySize, pointsArray,
                                contourVariation, contourPolarity, contourNodeId, contourNodeCounter);
        }
    };
    u32 most = maxContours;
    status = search(most);
    // A search may leave regions out, but only when it gives as many as there is room for. Else their points didn't fit.
    const auto lackedPoints = [&] {
        return status == ZELVI_SUCCESS && done == 0 && *numContours < most && !memory.sawRefusal();
    };
    // The points of fewer regions may fit. Each search takes as long as the first, so the number falls fast.
    while (lackedPoints() && *numContours == 0 && most > 1) {
        most = (most + 3) / 4;
        status = search(most);
    }
    callVersion(mode, zelMserReleaseFxpC, zelMserReleaseQ, zelMserReleaseFxpC, detector);
    return lackedPoints() ? ZELVI_ERROR_FAILURE : status;
}

namespace {
/// The arrays of the results. Only `sizes` and `points` have to be there.
struct Regions {
    Array *boxes, *sizes, *points, *starts, *variations, *polarities, *nodes, *nodeCounters;
};
} // namespace

static constexpr std::size_t valuesPerBox = 4;

/// The indices of the outputs that have rules of their own. From the attributes on, they have one item for each region.
static constexpr u32 boxesIndex = 7, sizesIndex = 8, pointsIndex = 9, startsIndex = 10, attributesIndex = 11;

/// Whether a variant writes an output.
static bool writes(vx_enum variant, u32 index)
{
    if (index == startsIndex) return variant == VX_EXT_ORV_MSER_EXT;
    return index < startsIndex || variant == VX_EXT_ORV_MSER_EXT || variant == VX_EXT_ORV_MSER_EXT_NN8;
}

/// Null for an array that couldn't take the results either.
static Array* unlessDummy(Array* array, u32 itemType, std::size_t count)
{
    return array && holds(*array, itemType) && array->capacity >= count ? array : nullptr;
}

/// Some callers have to give all arrays. Those that the variant doesn't write may be dummies: they count as missing, and stay
/// as they are.
static Regions withoutDummies(vx_enum variant, Regions regions)
{
    const std::size_t most = regions.sizes->capacity;
    if (!writes(variant, startsIndex)) regions.starts = unlessDummy(regions.starts, VX_TYPE_UINT32, most);
    if (writes(variant, attributesIndex)) return regions;
    regions.variations = unlessDummy(regions.variations, VX_TYPE_UINT32, most);
    regions.polarities = unlessDummy(regions.polarities, VX_TYPE_INT8, most);
    regions.nodes = unlessDummy(regions.nodes, VX_TYPE_UINT32, most);
    regions.nodeCounters = unlessDummy(regions.nodeCounters, VX_TYPE_UINT32, most);
    return regions;
}

static vx_status runMser(contextMode mode, vx_enum variant, vx_ext_ORV_mser_config_t config, const Image& in,
                         const Regions& given)
{
    const Regions regions = withoutDummies(variant, given);
    const u32 width = in.width, height = in.height, most = capacityOf({regions.sizes});
    const std::size_t pixels = std::size_t(width) * height;
    const bool isPath = variant == VX_EXT_ORV_MSER_EXT;
    require(!isPath || regions.starts);
    const auto s = view<u8>(in, width, height);
    u32* const sizes = items<u32>(regions.sizes);
    u16* const points = items<u16>(regions.points, isPath ? 4 * pixels : 0);
    u16* const boxes = items<u16>(regions.boxes, valuesPerBox * most);
    u32* const starts = items<u32>(regions.starts, most);
    u32* const variations = items<u32>(regions.variations, most);
    s8* const polarities = items<s8>(regions.polarities, most);
    u32* const nodes = items<u32>(regions.nodes, most);
    u32* const counters = items<u32>(regions.nodeCounters, most);

    // These show their whole capacity.
    Array* const whole[] = {regions.boxes,      regions.points, regions.variations,
                            regions.polarities, regions.nodes,  regions.nodeCounters};
    u32 found = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {width}), [&](contextMode m) {
        for (Array* array : whole)
            if (array) std::ranges::fill(allBytes(*array), 0);
        return zelMser(m, s.data, width, height, s.stride, config.delta, config.minArea, config.maxArea, config.maxVariation,
                       config.minDiversity, u32(variant), most, &found, boxes, starts, sizes, u32(4 * pixels), points,
                       u32(std::min<std::size_t>(regions.points->capacity / 2, UINT32_MAX)), points, variations, polarities,
                       nodes, counters);
    });
    for (Array* array : whole)
        if (array) publish(status, array->capacity, {array});
    return publish(status, found, {regions.sizes, regions.starts});
}

static vx_ext_ORV_mser_config_t configOf(const Arguments& args)
{
    return {args.value<u32>(1), args.value<u32>(2), args.value<u32>(3), args.value<f32>(4), args.value<f32>(5)};
}

static vx_status extZelMserAll(contextMode mode, const Arguments& args)
{
    return runMser(mode, args.value<vx_enum>(0), configOf(args), args.get<Image>(6),
                   {args.find<Array>(7), &args.get<Array>(8), &args.get<Array>(9), args.find<Array>(10), args.find<Array>(11),
                    args.find<Array>(12), args.find<Array>(13), args.find<Array>(14)});
}

static void extZelMserInputValidator(const Arguments& args)
{
    const vx_enum variant = args.value<vx_enum>(0);
    require(variant >= VX_EXT_ORV_MSER && variant <= VX_EXT_ORV_MSER_EXT_NN8);
    require(variant != VX_EXT_ORV_MSER_EXT || args.find<Array>(10));
    const auto [delta, minArea, maxArea, maxVariation, minDiversity] = configOf(args);
    require(zel::Stability{s32(delta), minArea, maxArea, maxVariation, minDiversity}.isPossible());
}

/// The capacity of the sizes. Where that is left open, as many as the other arrays have room for. One for a single item that
/// the variant doesn't write is a dummy.
static std::size_t mostRegions(const Arguments& args)
{
    if (const std::size_t capacity = args.get<Array>(sizesIndex).capacity) return capacity;
    std::size_t most = 100; // if none of them says
    for (const u32 index : {7, 10, 11, 12, 13, 14}) {
        const Array* const array = args.find<Array>(index);
        const bool isDummy = array && array->capacity == 1 && !writes(args.value<vx_enum>(0), index);
        if (array && array->capacity && !isDummy)
            most = std::min(most, index == boxesIndex ? array->capacity / valuesPerBox : array->capacity);
    }
    return std::max<std::size_t>(most, 1);
}

/// The points for which an open array gets room. Regions lie inside each other, and each is larger than the last one inside it
/// by a part of its own area, the diversity. So the bright ones together are 1 / diversity images large, and the dark ones,
/// too. With a large diversity they are larger, because several regions lie side by side in the next one.
static std::size_t openRoom(std::size_t pixels, f32 diversity)
{
    constexpr std::size_t limit = 1 << 24; // 64 MiB. Larger images get room for each pixel once.
    constexpr f32 largeDiversity = 0.5f;
    const f64 wanted = diversity > 0 ? 2.0 * f64(pixels) / std::min(diversity, largeDiversity) : f64(limit);
    return std::max(pixels, std::size_t(std::min(wanted, f64(limit))));
}

static void extZelMserOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const vx_enum variant = args.value<vx_enum>(0);
    if (!writes(variant, index) && !args.get<Array>(index).isVirtual) return; // it may be a dummy
    const Image& in = args.get<Image>(6);
    const std::size_t pixels = std::size_t(in.width) * in.height;
    if (index == boxesIndex) output.arrayCapacity = valuesPerBox * mostRegions(args);
    else if (index != pointsIndex) output.arrayCapacity = mostRegions(args);
    else if (variant == VX_EXT_ORV_MSER_EXT) output.arrayCapacity = 4 * pixels;
    else if (args.get<Array>(pointsIndex).capacity == 0)
        output.arrayCapacity = 2 * openRoom(pixels, configOf(args).minDiversity);
}

extern constinit const StockKernelNative g_kernelExtZelMser{
    .name = "org.khronos.openvx.ext.orv.zel.mser",
    .enumeration = VX_KERNEL_EXT_ORV_MSER,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},   // variant
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // delta
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // smallest and largest area
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // largest variation
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // smallest diversity
            {6, VX_INPUT, VX_TYPE_IMAGE, U008},
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16, VX_PARAMETER_STATE_OPTIONAL},  // boxes
            {8, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},                               // number of pixels
            {9, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT16},                               // pixels, or paths through them
            {10, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // where each path starts
            {11, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // variations
            {12, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_INT8, VX_PARAMETER_STATE_OPTIONAL},   // polarities
            {13, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // nodes of the component tree
            {14, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = extZelMserAll,
    .checkInputs = extZelMserInputValidator,
    .describeOutput = extZelMserOutputValidator,
    .label = "extZelMser",
};

VX_EXPORT vx_status vxuTvkExtZelMSER(contextMode mode, vx_context, vx_enum variant, vx_ext_ORV_mser_config_t config,
                                     vx_image image, vx_array boxes, vx_array sizes, vx_array points, vx_array starts,
                                     vx_array variations, vx_array polarities, vx_array nodes, vx_array nodeCounters)
{
    const auto optional = [=](vx_array array, u32 type, u32 index) {
        return array ? &checked(array, writes(variant, index) ? type : 0) : nullptr;
    };
    return statusOf([&] {
        const Image& in = checked(image, U008);
        return runMser(mode, variant, config, in,
                       {optional(boxes, VX_TYPE_UINT16, boxesIndex), &checked(sizes, VX_TYPE_UINT32),
                        &checked(points, VX_TYPE_UINT16), optional(starts, VX_TYPE_UINT32, startsIndex),
                        optional(variations, VX_TYPE_UINT32, attributesIndex),
                        optional(polarities, VX_TYPE_INT8, attributesIndex), optional(nodes, VX_TYPE_UINT32, attributesIndex),
                        optional(nodeCounters, VX_TYPE_UINT32, attributesIndex)});
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelMser(vx_context context, vx_enum variant, vx_ext_ORV_mser_config_t config, vx_image image,
                            vx_array boxes, vx_array sizes, vx_array points, vx_array starts, vx_array variations,
                            vx_array polarities, vx_array nodes, vx_array nodeCounters)
{
    return runImmediate(vxuTvkExtZelMSER, context, variant, config, image, boxes, sizes, points, starts, variations, polarities,
                        nodes, nodeCounters);
}

VX_API vx_node vxZelMserNode(vx_graph graph, vx_enum variant, vx_ext_ORV_mser_config_t config, vx_image image, vx_array boxes,
                             vx_array sizes, vx_array points, vx_array starts, vx_array variations, vx_array polarities,
                             vx_array nodes, vx_array nodeCounters)
{
    return makeNode(graph, g_kernelExtZelMser,
                    {variant, config.delta, config.minArea, config.maxArea, config.maxVariation, config.minDiversity, image,
                     boxes, sizes, points, starts, variations, polarities, nodes, nodeCounters});
}
