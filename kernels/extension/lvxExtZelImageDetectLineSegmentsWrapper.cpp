// Straight segments of edges, found in a smaller level of a pyramid and refined in the largest.
#include "framework/data/pyramid.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelImageDetectLineSegments(contextMode mode, const zelPyramidLevel_v2* levels, u32 levelCount, u32 blur,
                                       f32 maxAngle, u32 minLength, u32 minMagnitude, u32 most, u32* indices,
                                       zelLineSegment* lines, u32* found)
{
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelImageDetectLineSegmentsu8), levels, levelCount, blur, minLength, minMagnitude,
                       most, indices, lines, found, maxAngle);
}

namespace {
/// maxAngle is the cosine of the angle by which a line may bend.
struct SegmentSettings {
    u32 blur;
    f32 maxAngle;
    u32 minLength, minMagnitude;
};
} // namespace

static vx_status runImageDetectLineSegments(contextMode mode, const Pyramid& pyramid, const SegmentSettings& settings,
                                            Array* indices, Array& segments)
{
    std::vector<zelPyramidLevel_v2> levels;
    for (const Image* image : pyramid.levelImages) {
        const auto level = view<u8>(*image, image->width, image->height);
        levels.push_back({const_cast<u8*>(level.data), image->width, image->height, level.stride});
    }
    const u32 most = capacityOf({&segments});
    require(!levels.empty() && most >= 2);
    if (pyramid.scale != VX_SCALE_PYRAMID_HALF) levels.resize(1); // the search takes the second level for half of the first
    zelLineSegment* const lines = items<zelLineSegment>(segments);
    u32* const places = items<u32>(indices, most * (std::size_t(pyramid.width) + pyramid.height));
    if (indices) std::fill_n(places, indices->capacity, 0); // it will show its whole capacity
    u32 found = 0;
    const vx_status status = withFallback(mode, [&](contextMode m) {
        found = 0;
        return zelImageDetectLineSegments(m, levels.data(), u32(levels.size()), settings.blur, settings.maxAngle,
                                          settings.minLength, settings.minMagnitude, most, places, lines, &found);
    });
    if (indices) publish(status, indices->capacity, {indices});
    return publish(status, found, {&segments});
}

static vx_status extZelImageDetectLineSegmentsAll(contextMode mode, const Arguments& args)
{
    const SegmentSettings settings{args.value<u32>(1), args.value<f32>(2), args.value<u32>(3), args.value<u32>(4)};
    return runImageDetectLineSegments(mode, args.get<Pyramid>(0), settings, args.find<Array>(5), args.get<Array>(6));
}

static void extZelImageDetectLineSegmentsInputValidator(const Arguments& args)
{
    const Pyramid& pyramid = args.get<Pyramid>(0);
    require(pyramid.format == U008 && pyramid.scale == VX_SCALE_PYRAMID_HALF);
}

/// The capacity of the segments. Where that is left open, as many as the array of their pixels has room for.
static vx_size mostSegments(const Arguments& args, vx_size pixelsOfEach)
{
    if (const vx_size capacity = args.get<Array>(6).capacity) return capacity;
    const Array* const pixels = args.find<Array>(5);
    constexpr vx_size ifBothAreOpen = 100;
    return pixels && pixels->capacity ? pixels->capacity / pixelsOfEach : ifBothAreOpen;
}

static void extZelImageDetectLineSegmentsOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Pyramid& pyramid = args.get<Pyramid>(0);
    const vx_size pixelsOfEach = std::max<vx_size>(vx_size(pyramid.width) + pyramid.height, 1);
    const vx_size most = std::max<vx_size>(mostSegments(args, pixelsOfEach), 2);
    output.arrayCapacity = index == 5 ? std::max(args.get<Array>(5).capacity, most * pixelsOfEach) : most;
}

extern constinit const StockKernelNative g_kernelExtZelImageDetectLineSegments{
    .name = "org.khronos.openvx.ext.orv.zel.image.detect.line.segments",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_DETECT_LINE_SEGMENTS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_PYRAMID},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // SegmentSettings
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {5, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // the segments' pixels
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_ORV_LINE_SEGMENT},
        },
    .run = extZelImageDetectLineSegmentsAll,
    .checkInputs = extZelImageDetectLineSegmentsInputValidator,
    .describeOutput = extZelImageDetectLineSegmentsOutputValidator,
    .label = "extZelImageDetectLineSegments",
};

VX_EXPORT vx_status vxuTvkExtZelImageDetectLineSegments(contextMode mode, vx_context, vx_pyramid src, vx_uint32 blur,
                                                        vx_float32 maxAngle, vx_uint32 minLength, vx_uint32 minMagnitude,
                                                        vx_array indices, vx_array segments)
{
    return statusOf([&] {
        const Pyramid& pyramid = checked(src);
        require(pyramid.format == U008);
        Array* const places = indices ? &checked(indices, VX_TYPE_UINT32, VX_ERROR_INVALID_PARAMETERS) : nullptr;
        Array& lines = checked(segments, VX_TYPE_ORV_LINE_SEGMENT, VX_ERROR_INVALID_PARAMETERS);
        return runImageDetectLineSegments(mode, pyramid, {blur, maxAngle, minLength, minMagnitude}, places, lines);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageDetectLineSegments(vx_context context, vx_pyramid src, vx_uint32 blur, vx_float32 maxAngle,
                                               vx_uint32 minLength, vx_uint32 minMagnitude, vx_array indices, vx_array segments)
{
    return runImmediate(vxuTvkExtZelImageDetectLineSegments, context, src, blur, maxAngle, minLength, minMagnitude, indices,
                        segments);
}

VX_API vx_node vxZelImageDetectLineSegmentsNode(vx_graph graph, vx_pyramid src, vx_uint32 blur, vx_float32 maxAngle,
                                                vx_uint32 minLength, vx_uint32 minMagnitude, vx_array indices,
                                                vx_array segments)
{
    return makeNode(graph, g_kernelExtZelImageDetectLineSegments,
                    {src, blur, maxAngle, minLength, minMagnitude, indices, segments});
}
