// Follows points from one image to the next, through the pyramids of both.
#include "kernels/standard/pyramids.h"
#include <cmath>

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

/// All modes run the same code.
ZEL_API u32 opticalPyramidLKu8(contextMode mode, u8* src1, u8* src2, u32 width, u32 height, u32 stride,
                               zelPyramidLevel_v2* table1, zelPyramidLevel_v2* table2, u32 levels, const f32* points,
                               const f32* estimates, f32* tracked, s32* states, u32 count, u32 windowWidth, u32 windowHeight,
                               zelTerminationCriteria criteria, s32 iterations, s32 useEstimates, f32 epsilon)
{
    // The estimates are required even when useEstimates is 0. The states aren't checked here and
    // go on as they are.
    if (!src1 || !src2 || !table1 || !table2 || !points || !estimates || !tracked) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // The count, the window and the levels stand in a different order here than in the parameters
    // above. All are integers, so a mix-up would compile.
    return zelTrackLKOpticalFlowu8_v3C(src1, src2, width, height, stride, table1, table2, points, estimates, tracked, states,
                                       s32(count), s32(windowWidth), s32(windowHeight), s32(levels), criteria, iterations,
                                       epsilon, useEstimates);
}

// ---- The kernel ------------------------------------------------------------------------------

/// The search reads each level of the old pyramid beside that of the new one, which may have more.
static void checkLevels(std::span<const zelPyramidLevel_v2> before, std::span<const zelPyramidLevel_v2> after)
{
    // Compares the sizes alone; memory and strides may differ between the pyramids.
    const auto sameSize = [](const zelPyramidLevel_v2& a, const zelPyramidLevel_v2& b) {
        return a.width == b.width && a.height == b.height;
    };
    // This must come before the comparison, which reads as many levels of after as before has. The
    // old pyramid can't be empty because runOpticalFlow takes its first level.
    require(!before.empty() && before.size() <= after.size());
    require(std::equal(before.begin(), before.end(), after.begin(), sameSize));
}

/// x and y of each point in turn.
static std::vector<f32> positionsOf(const Array& points, u32 count)
{
    std::vector<f32> positions;
    // Point i ends up at 2 * i and 2 * i + 1. The coordinates pass through s32, so the search
    // starts from whole pixels.
    for (const auto [x, y] : placesOf(points, count)) positions.insert(positions.end(), {f32(s32(x)), f32(s32(y))});
    return positions;
}

// Works on a copy, so the caller's places stay in pixels of the full image and can be scaled again
// for the next level.
static std::vector<f32> scaled(std::vector<f32> positions, f32 factor)
{
    for (f32& position : positions) position *= factor;
    return positions;
}

/// For levels that aren't halves of each other. The search would take them for that, so it gets them one by one, and all places
/// in pixels of the level: search(level, count, places, estimates, found).
template <class Search>
static u32 searchLevelByLevel(std::size_t levels, f32 scale, const std::vector<f32>& places, std::vector<f32> estimates,
                              std::vector<f32>& found, Search search)
{
    // Runs from the smallest level to the full image, for three levels 2, 1, 0. The test comes
    // before the decrement takes effect, so the unsigned counter never serves as an index below 0.
    for (std::size_t level = levels; level-- > 0;) {
        // With a scale of 0.8, level 2 has the factor 0.64, and a point at 100 lies at 64 there.
        // Level 0 has the factor 1.
        const f32 factor = std::pow(scale, f32(level));
        const u32 status = search(level, 1, scaled(places, factor), scaled(estimates, factor), found);
        if (status != ZELVI_SUCCESS) return status;
        // The result goes back to pixels of the full image before the next level scales it. 66
        // found at a factor of 0.64 becomes 103.125, which is 82.5 in the level with 0.8. After
        // level 0, found is already in pixels of the full image.
        estimates = scaled(found, 1 / factor);
    }
    return ZELVI_SUCCESS;
}

// Halves go away from 0: 2.5 becomes 3 and -2.5 becomes -3.
static s32 nearestPixel(f32 position) { return toInt<s32>(std::round(position)); }

static vx_status runOpticalFlow(contextMode mode, const Pyramid& before, const Pyramid& after, const Array& points,
                                const Array& estimates, Array& tracked, vx_enum termination, f32 epsilon, u32 iterations,
                                vx_bool useEstimates, vx_size window)
{
    auto from = levelsOf<u8>(before), to = levelsOf<u8>(after);
    const u32 count = u32(points.itemCount);
    // Nodes have been through this in opticalFlowInputValidator, but immediate calls come here
    // directly.
    checkLevels(from, to);
    // There may be more estimates than points; those beyond count are ignored.
    require(!useEstimates || estimates.itemCount >= count);
    // The points and estimates are copied before the output is emptied, so clearing its count
    // can't lose them if the same array serves as both.
    const std::vector<f32> old = positionsOf(points, count);
    const std::vector<f32> start = useEstimates ? positionsOf(estimates, count) : old;
    u8* const results = itemsWithPlaces(tracked);
    // Empty until the search has succeeded, so a failed search leaves no old points behind.
    tracked.itemCount = 0;
    // Without points the vectors below would be empty and their data might be null, which
    // opticalPyramidLKu8 refuses. No points are no error here.
    if (count == 0) return VX_SUCCESS;

    std::vector<f32> now(old.size());
    std::vector<s32> states(count); // 1: tracked. A window that is too small leaves them at 0.
    const bool isKnown = termination == VX_TERM_CRITERIA_EPSILON || termination == VX_TERM_CRITERIA_BOTH;
    // The difference maps the OpenVX constants to 0, 1 and 2, so zelTerminationCriteria must keep
    // their order. An unknown criterion ends the search by the number of iterations.
    const auto criteria = isKnown ? zelTerminationCriteria(termination - VX_TERM_CRITERIA_ITERATIONS) : ZELVI_TERM_ITERATIONS;
    constexpr u32 mostIterations = 100;
    using Places = std::vector<f32>;
    // Serves both ways: as one search over all levels, or with a single level at a time for
    // searchLevelByLevel. The states are shared by all calls, and the last call is the one for the
    // full image.
    const auto search = [&](std::size_t first, std::size_t levels, const Places& places, const Places& guesses, Places& found) {
        // Width, height and stride are 0, as the tables of levels describe the images. The
        // estimates always count, because start holds the old points when the caller has none. The
        // cap on the iterations also keeps them within s32: 5000 become 100.
        return opticalPyramidLKu8(mode, static_cast<u8*>(from[first].ptr), static_cast<u8*>(to[first].ptr), 0, 0, 0,
                                  &from[first], &to[first], u32(levels), places.data(), guesses.data(), found.data(),
                                  states.data(), count, u32(window), u32(window), criteria,
                                  s32(std::min(iterations, mostIterations)), vx_true_e, epsilon);
    };
    // If each level is half the one before, the search can walk the pyramid itself. Otherwise the
    // scale of the pyramid converts the places between levels.
    const u32 status = isHalving(from) ? search(0, from.size(), old, start, now)
                                       : searchLevelByLevel(from.size(), before.scale, old, start, now, search);
    if (status != ZELVI_SUCCESS) return vx_status(status);
    // Points beyond the capacity are dropped: 500 points in an array for 200 leave the first 200.
    tracked.itemCount = std::min<vx_size>(count, tracked.capacity);
    for (vx_size i = 0; i < tracked.itemCount; ++i) {
        // Lost points are kept with a tracking_status of 0, so item i of the output belongs to
        // item i of the old points. Strength, scale and orientation aren't taken over from those.
        const vx_keypoint_t point{.x = nearestPixel(now[2 * i]),
                                  .y = nearestPixel(now[2 * i + 1]),
                                  .strength = 0,
                                  .scale = 0,
                                  .orientation = 0,
                                  .tracking_status = states[i] == 1,
                                  .error = 0};
        std::memcpy(results + i * tracked.itemSize, &point, std::min(tracked.itemSize, sizeof point)); // what fits into an item
    }
    return VX_SUCCESS;
}

static void opticalFlowInputValidator(const Arguments& args)
{
    // Just the pyramids are compared here. The numbers of points and estimates are compared at
    // each run, since the contents of the arrays can change in between.
    checkLevels(levelsOf<u8>(args.get<Pyramid>(0)), levelsOf<u8>(args.get<Pyramid>(1)));
}

static void opticalFlowOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // As many points can come out as the first array can hold, so none is dropped for lack of
    // room.
    output.arrayCapacity = args.get<Array>(2).capacity;
}

// passAll hands the parameters to runOpticalFlow, so their order here must be that of its
// arguments after the mode.
extern constinit const StockKernelNative g_kernelOptPyrLK{
    .name = "org.khronos.openvx.optical_flow_pyr_lk",
    .enumeration = VX_KERNEL_OPTICAL_FLOW_PYR_LK,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_PYRAMID, U008},
            {1, VX_INPUT, VX_TYPE_PYRAMID, U008},
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_KEYPOINT},  // points of the first image
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_KEYPOINT},  // where they may be in the second one
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_KEYPOINT}, // where they are
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},     // what ends the search
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},  // epsilon
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},   // iterations
            {8, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_BOOL},     // whether the estimates count
            {9, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE},     // window
        },
    .run = passAll<runOpticalFlow>,
    .checkInputs = opticalFlowInputValidator,
    .describeOutput = opticalFlowOutputValidator,
};

VX_EXPORT vx_status vxuTvkOpticalFlowPyrLK(contextMode mode, vx_context, vx_pyramid oldImages, vx_pyramid newImages,
                                           vx_array oldPoints, vx_array estimates, vx_array newPoints, vx_enum termination,
                                           vx_scalar epsilon, vx_scalar iterations, vx_scalar useEstimates, vx_size window)
{
    return statusOf([&] {
        // Everything is checked before the first scalar is read.
        const Pyramid &before = checked(oldImages), &after = checked(newImages);
        const Array &points = checked(oldPoints), &guesses = checked(estimates);
        Array& found = checked(newPoints);
        const Scalar &distance = checked(epsilon), &steps = checked(iterations), &guessed = checked(useEstimates);
        // The three scalar objects are read at the time of the call; the criterion and the window
        // arrive as plain values.
        return runOpticalFlow(mode, before, after, points, guesses, found, termination, distance.getValue<f32>(),
                              steps.getValue<u32>(), guessed.getValue<vx_bool>(), window);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuOpticalFlowPyrLK(vx_context context, vx_pyramid oldImages, vx_pyramid newImages, vx_array oldPoints,
                                     vx_array estimates, vx_array newPoints, vx_enum termination, vx_scalar epsilon,
                                     vx_scalar iterations, vx_scalar useEstimates, vx_size window)
{
    return runImmediate(vxuTvkOpticalFlowPyrLK, context, oldImages, newImages, oldPoints, estimates, newPoints, termination,
                        epsilon, iterations, useEstimates, window);
}

VX_API vx_node vxOpticalFlowPyrLKNode(vx_graph graph, vx_pyramid oldImages, vx_pyramid newImages, vx_array oldPoints,
                                      vx_array estimates, vx_array newPoints, vx_enum termination, vx_scalar epsilon,
                                      vx_scalar iterations, vx_scalar useEstimates, vx_size window)
{
    // Scalar objects and plain values may stand side by side in the list. The criterion and the
    // window are values, the three in between are objects.
    return makeNode(
        graph, g_kernelOptPyrLK,
        {oldImages, newImages, oldPoints, estimates, newPoints, termination, epsilon, iterations, useEstimates, window});
}
