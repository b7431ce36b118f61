// The smallest and the largest pixels of an image, how often they occur, and where.
#include "kernels/kernel_frame.h"
#include "openvx-dsp/functions.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// The smallest or the largest value: how many pixels have it, and where the first ones lie, in raster order. The lists and the
/// count may be missing.
template <class T> struct Extreme {
    // Read by listPixels as the value to look for, so it must be final before the listing starts.
    T* value;
    u32 *xs, *ys, *count;
    // The room in `xs` and `ys`, in elements. It limits the lists but not the count.
    u32 capacity;

    void list(u32 x, u32 y, u32 index) const
    {
        // Callers may go on counting past the end of the lists; the surplus is dropped here.
        if (index >= capacity) return;
        if (xs) xs[index] = x;
        if (ys) ys[index] = y;
    }
};

/// Returns how many pixels it has listed.
static u32 listPixels(const u8* src, u32 width, u32 height, u32 srcStride, const Extreme<u8>& extreme)
{
    // Capacity is tested between rows, not within one, so `found` can run past it. With room for 3
    // and a first row of 5 matches, `found` becomes 5, three are listed and 3 is returned. A
    // capacity of 0 ends the search before the first row.
    u32 found = 0;
    for (u32 y = 0; y < height && found < extreme.capacity; ++y) {
        // Widened before the multiplication, which could overflow 32 bits in a large image.
        const u8* const row = src + std::size_t(y) * srcStride;
        for (u32 x = 0; x < width; ++x)
            if (row[x] == *extreme.value) extreme.list(x, y, found++);
    }
    return std::min(found, extreme.capacity);
}

VX_EXPORT void zelMinMaxLocu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* minVal, u8* maxVal, u32* minLocX,
                               u32* minLocY, u32* maxLocX, u32* maxLocY, u32* minCount, u32* maxCount, u32 minCapacity,
                               u32 maxCapacity)
{
    // One pass over the pixels fills a histogram, which then yields both extremes and their
    // counts.
    u32 counts[256] = {};
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) ++counts[src[std::size_t(y) * srcStride + x]];
    // The searches run inwards from both ends of the histogram. Pixels 3, 7 and 7 give low 3 with
    // count 1 and high 7 with count 2. The bounds stop both searches in an image without pixels,
    // which ends with low 255, high 0 and counts of 0.
    u32 low = 0, high = 255;
    while (low < 255 && !counts[low]) ++low;
    while (high > 0 && !counts[high]) --high;
    *minVal = u8(low);
    *maxVal = u8(high);
    if (minCount) *minCount = counts[low];
    if (maxCount) *maxCount = counts[high];
    // Needs further passes, as the histogram keeps no places. Both values must have been stored by
    // now, because listPixels reads them through the pointers.
    listPixels(src, width, height, srcStride, {minVal, minLocX, minLocY, minCount, minCapacity});
    listPixels(src, width, height, srcStride, {maxVal, maxLocX, maxLocY, maxCount, maxCapacity});
}

/// The DSP gives extremes and counts for bands of rows, each in several parts.
VX_EXPORT u32 zelMinMaxLocu8_v3Q(const u8* src, u32 width, u32 height, u32 srcStride, u8* minVal, u8* maxVal, u32* minLocX,
                                 u32* minLocY, u32* maxLocX, u32* maxLocY, u32* minCount, u32* maxCount, u32 minCapacity,
                                 u32 maxCapacity)
{
    constexpr u64 bandRows = 40, partsPerBand = 128;
    const u64 evenHeight = u64(height) + height % 2;
    // An odd height is first rounded up to an even one, then a band that is begun counts as whole.
    // Height 81 becomes 82, which takes 3 bands and so 384 parts.
    const u32 parts = u32(partsPerBand * ((evenHeight + bandRows - 1) / bandRows));
    Scratch<u8> minima(parts), maxima(parts);
    Scratch<u32> minCounts(parts), maxCounts(parts);
    // A Scratch without memory tests as false; nothing has been written to the outputs by then.
    if (!minima || !maxima || !minCounts || !maxCounts) return ZELVI_ERROR_FAILURE;
    std::memset(minima.data(), 0, parts);
    std::memset(maxima.data(), 0, parts);
    // Cleared so that a part which gets no count adds nothing to the sums below.
    std::memset(minCounts.data(), 0, parts * sizeof(u32));
    std::memset(maxCounts.data(), 0, parts * sizeof(u32));

    // The work takes two calls to the DSP, since the pixels can't be counted before the extremes
    // of the whole image are known. Any status other than 0 ends it.
    if (const u32 status = zelGetMinMaxQ(src, width, height, srcStride, minima.data(), maxima.data(), parts)) return status;
    *minVal = 255;
    *maxVal = 0;
    // Starts from 255 and 0, which give way to any pixel value, and narrows down to the extremes
    // over all parts.
    for (u32 i = 0; i < parts; ++i) {
        *minVal = std::min(*minVal, minima[i]);
        *maxVal = std::max(*maxVal, maxima[i]);
    }
    // Counts the pixels equal to the final extremes, not to those of each part. So the partial
    // counts can simply be added up. The room is given in bytes here.
    if (const u32 status = zelGetCountQ(src, width, height, srcStride, minCounts.data(), maxCounts.data(), parts * sizeof(u32),
                                        *minVal, *maxVal))
        return status;
    u32 low = 0, high = 0;
    for (u32 i = 0; i < parts; ++i) {
        low += minCounts[i];
        high += maxCounts[i];
    }
    // The full number, even if the lists have less room.
    if (minCount) *minCount = low;
    if (maxCount) *maxCount = high;
    // The DSP gives no places, so the CPU searches for them in the same image.
    const u32 lowListed = listPixels(src, width, height, srcStride, {minVal, minLocX, minLocY, minCount, minCapacity});
    const u32 highListed = listPixels(src, width, height, srcStride, {maxVal, maxLocX, maxLocY, maxCount, maxCapacity});
    // The lists serve as a check on the counts. If the DSP counts 2 and there is room for 10, but
    // 4 pixels are found, then 4 differs from 2 and the call fails. If it counts 5 with room for
    // 3, the expected length is 3. The comparison reaches as far as the lists have room.
    const bool isPossible = lowListed == std::min(low, minCapacity) && highListed == std::min(high, maxCapacity);
    return isPossible ? ZELVI_SUCCESS : ZELVI_ERROR_REMOTE_FAILED; // the DSP has counted others than there are
}

ZEL_API u32 minMaxLocu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* minVal, u8* maxVal,
                        u32* minLocX, u32* minLocY, u32* maxLocX, u32* maxLocY, u32* minCount, u32* maxCount, u32 minCapacity,
                        u32 maxCapacity)
{
    // The lists and the counts may be null, but `minVal` and `maxVal` are needed: the functions
    // above write through them without a test.
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // Generic because the functions differ in what they return: the reference returns nothing, the
    // others a status.
    const auto run = [&](auto* function) {
        return function(src, width, height, srcStride, minVal, maxVal, minLocX, minLocY, maxLocX, maxLocY, minCount, maxCount,
                        minCapacity, maxCapacity);
    };
    if (mode == modeDsp) return run(zelMinMaxLocu8_v3Q);
    if (mode == modeReference) {
        // Has no status to pass on, so success is reported for it. This is why the choice is
        // written out here and not left to callVersion.
        run(zelMinMaxLocu8C);
        return ZELVI_SUCCESS;
    }
    // Any mode that is neither the DSP's nor the reference ends up here.
    return run(zelMinMaxLocu8_v2C);
}

ZEL_API u32 minMaxLocs16(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, s16* minVal, s16* maxVal,
                         u32* minLocX, u32* minLocY, u32* maxLocX, u32* maxLocY, u32* minCount, u32* maxCount, u32 minCapacity,
                         u32 maxCapacity)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    // The same C function serves as CPU version and as reference; the DSP has its own in the
    // middle.
    return callVersion(mode, zelMinMaxLocs16_v2C, zelMinMaxLocs16_v2Q, zelMinMaxLocs16_v2C, src, width, height, srcStride,
                       minVal, maxVal, minLocX, minLocY, maxLocX, maxLocY, minCount, maxCount, minCapacity, maxCapacity);
}

// ---- The kernel ------------------------------------------------------------------------------

namespace {

/// The outputs for one of the extremes. All may be missing.
struct Outputs {
    Scalar* value;
    Array* places;
    Scalar* count;
};

/// The coordinates of pixels, as the functions above write them. Without an array nothing is wanted.
struct Places {
    // Without an array the capacity is 0, which makes the functions above list nothing while they
    // still find the value and the count.
    explicit Places(const Array* array) : capacity(array ? u32(array->capacity) : 0), xs(capacity), ys(capacity)
    {
        require(xs && ys, VX_ERROR_NO_MEMORY);
    }
    // Must stay declared before `xs` and `ys`: members are initialised in the order of their
    // declaration, and both take their size from it.
    const u32 capacity;
    Scratch<u32> xs, ys;
};

} // namespace

template <class T> static void publish(const Outputs& outputs, T value, u32 count, const Places& places)
{
    if (outputs.value) outputs.value->set(value);
    // The scalar gets the full number of pixels, and the array as many places as fit. Of 12 pixels
    // with a capacity of 10, the count is 12 and the array holds the first 10.
    if (outputs.count) outputs.count->set(count);
    if (!outputs.places) return;
    auto* const points = items<vx_coordinates2d_t>(*outputs.places);
    outputs.places->itemCount = std::min(count, places.capacity);
    // Joins the two separate lists into pairs; the functions write x and y apart, while OpenVX
    // wants them together.
    for (u32 i = 0; i < outputs.places->itemCount; ++i) points[i] = {places.xs[i], places.ys[i]};
}

template <class T, class Function>
static vx_status findExtremes(Function* function, contextMode mode, const Image& in, const Outputs& low, const Outputs& high)
{
    const auto s = view<T>(in, in.width, in.height);
    // Allocated before the outputs are touched, so a lack of memory leaves the arrays as they
    // were.
    const Places lowPlaces(low.places), highPlaces(high.places);
    for (const Outputs* outputs : {&low, &high})
        if (outputs->places) {
            items<vx_coordinates2d_t>(*outputs->places); // refuses an array that can't take them
            // Emptied ahead of the run, so that after a failure the arrays don't show places from
            // an earlier image.
            outputs->places->itemCount = 0;
        }
    // Each starts at the opposite end of the type's range, so that any pixel value can replace it.
    T smallest = std::numeric_limits<T>::max(), largest = std::numeric_limits<T>::min();
    u32 lowCount = 0, highCount = 0;
    // Everything is written to local variables first and reaches the caller's objects through
    // `publish`, after the final status is known.
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        return function(m, s.data, in.width, in.height, s.stride, &smallest, &largest, lowPlaces.xs.data(), lowPlaces.ys.data(),
                        highPlaces.xs.data(), highPlaces.ys.data(), &lowCount, &highCount, lowPlaces.capacity,
                        highPlaces.capacity);
    });
    // On failure the scalars keep their former values, while the arrays are already empty.
    if (status != VX_SUCCESS) return status;
    publish(low, smallest, lowCount, lowPlaces);
    publish(high, largest, highCount, highPlaces);
    return status;
}

static vx_status runMinMaxLoc(contextMode mode, const Image& in, const Outputs& low, const Outputs& high)
{
    // Whatever isn't U008 is taken for s16, so the callers must have checked the format.
    if (in.format == U008) return findExtremes<u8>(minMaxLocu8, mode, in, low, high);
    return findExtremes<s16>(minMaxLocs16, mode, in, low, high);
}

static vx_status minMaxLocAll(contextMode mode, const Arguments& args)
{
    // The kernel's parameters alternate between smallest and largest, and here they are sorted by
    // extreme: 1, 3 and 5 for the smallest, 2, 4 and 6 for the largest. `find` is used instead of
    // `get` because each of them may be missing.
    return runMinMaxLoc(mode, args.get<Image>(0), {args.find<Scalar>(1), args.find<Array>(3), args.find<Scalar>(5)},
                        {args.find<Scalar>(2), args.find<Array>(4), args.find<Scalar>(6)});
}

static void minMaxLocInputValidator(const Arguments& args) { require(isPacked(args.get<Image>(0), {U008, S016})); }

static void minMaxLocOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // The values have the type of the pixels, which is known once the image is. The counts keep
    // the type from the parameter table.
    if (index == 1 || index == 2) output.scalarType = args.get<Image>(0).format == U008 ? VX_TYPE_UINT8 : VX_TYPE_INT16;
    const Array* const places = args.find<Array>(index);
    // With room for one place, the node reports the first such pixel in raster order.
    if (places && places->capacity == 0) output.arrayCapacity = 1; // its creator left it open
}

// The scalars 1 and 2 carry no type here, because it depends on the image;
// minMaxLocOutputValidator fills it in.
extern constinit const StockKernelNative g_kernelMinMaxLoc{
    .name = "org.khronos.openvx.minmaxloc",
    .enumeration = VX_KERNEL_MINMAXLOC,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_SCALAR, 0, VX_PARAMETER_STATE_OPTIONAL},                    // the smallest value
            {2, VX_OUTPUT, VX_TYPE_SCALAR, 0, VX_PARAMETER_STATE_OPTIONAL},                    // the largest one
            {3, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D, VX_PARAMETER_STATE_OPTIONAL}, // where the smallest lie
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D, VX_PARAMETER_STATE_OPTIONAL}, // and the largest
            {5, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},       // how many are the smallest
            {6, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},       // and the largest
        },
    .run = minMaxLocAll,
    .checkInputs = minMaxLocInputValidator,
    .describeOutput = minMaxLocOutputValidator,
};

/// The object behind the handle of an output that may be missing.
template <class Handle> static auto* optional(Handle handle) { return handle ? &checked(handle) : nullptr; }

VX_EXPORT vx_status vxuTvkMinMaxLoc(contextMode mode, vx_context, vx_image input, vx_scalar minVal, vx_scalar maxVal,
                                    vx_array minLoc, vx_array maxLoc, vx_scalar minCount, vx_scalar maxCount)
{
    return statusOf([&] {
        const Image& in = checked(input);
        // Stands in for the kernel's validator, and findExtremes depends on it to choose between
        // u8 and s16.
        require(isOneOf(in.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        // `optional` turns a null handle into a null pointer, which `publish` and Places take as
        // an output that isn't wanted. Each group is in the order of Outputs: value, places,
        // count.
        return runMinMaxLoc(mode, in, {optional(minVal), optional(minLoc), optional(minCount)},
                            {optional(maxVal), optional(maxLoc), optional(maxCount)});
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuMinMaxLoc(vx_context context, vx_image input, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                              vx_array maxLoc, vx_scalar minCount, vx_scalar maxCount)
{
    return runImmediate(vxuTvkMinMaxLoc, context, input, minVal, maxVal, minLoc, maxLoc, minCount, maxCount);
}

VX_API vx_node vxMinMaxLocNode(vx_graph graph, vx_image input, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                               vx_array maxLoc, vx_scalar minCount, vx_scalar maxCount)
{
    // A missing output stays in the list as a null handle, so that those after it keep their
    // indices.
    return makeNode(graph, g_kernelMinMaxLoc, {input, minVal, maxVal, minLoc, maxLoc, minCount, maxCount});
}
