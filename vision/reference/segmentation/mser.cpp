// Stable regions, dark ones and bright ones.
#include "vision/reference/segmentation/mser.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "vision/rdsp/objects.h"
#include "vision/reference/segmentation/stable_regions.h"
#include <array>
#include <new>
#include <thread>

using namespace zel;

// ---- Handles ---------------------------------------------------------------------------------

/// For images up to a size. The bright regions come first everywhere.
struct Detector {
    Detector(u32 width, u32 height, const Stability& limits, bool corners)
        : width(width), height(height), limits(limits), corners(corners), pixels(std::size_t(width) * height)
    {
    }
    const u32 width, height;
    const Stability limits;
    const bool corners; // pixels that touch at a corner are connected
    std::vector<u8> pixels;
    Levels levels{}; // of the image in turn
    StableRegions bright{pixels.size()}, dark{pixels.size()};
};

static Detector* newDetector(u32 width, u32 height, u32 delta, u32 minArea, u32 maxArea, f32 maxVariation, f32 minDiversity,
                             bool corners)
{
    if (width <= 50) ZEL_LOG(ERROR, "ERROR: image width must be greater than 50 for MSER.\n");
    else if (height <= 5) ZEL_LOG(ERROR, "ERROR: image height must be greater than 5 for MSER.\n");
    else if (width <= 8160 && height < 65536 && u64{minArea} + 1 < maxArea && (width - 2) * (height - 2) > minArea &&
             delta >= 1 && delta <= 255 && maxVariation > 0 && minDiversity < 256)
        try {
            return new Detector(width, height, {s32(delta), minArea, maxArea, maxVariation, minDiversity}, corners);
        } catch (const std::bad_alloc&) {
            ZEL_LOG(ERROR, "ERROR: out of memory initializing MSER.\n");
            noteNoMemory();
        }
    return nullptr;
}

#define INIT(function, corners)                                                                                             \
    extern "C" s32 function(u32 width, u32 height, u32 delta, u32 minArea, u32 maxArea, f32 maxVariation, f32 minDiversity, \
                            void** mserHandle)                                                                              \
    {                                                                                                                       \
        Detector* const handle = newDetector(width, height, delta, minArea, maxArea, maxVariation, minDiversity, corners);  \
        if (handle) *mserHandle = handle;                                                                                   \
        else ZEL_LOG(ERROR, "Failed to initialize MSER handle!\n");                                                         \
        return handle != nullptr;                                                                                           \
    }
INIT(zelMserInitFxpC, false)
INIT(zelMserNN8InitC, true)
extern "C" void zelMserReleaseFxpC(void* mserHandle)
{
    zel::dsp::releaseTwin(mserHandle);
    delete static_cast<Detector*>(mserHandle);
}

/// Counts the levels of the image in turn, for both searches.
extern "C" void MSER_PreProcessPlusC(void* handle)
{
    if (!handle) return;
    Levels& image = static_cast<Detector*>(handle)->levels;
    u32 counts[256] = {};
    for (std::size_t y = 1; y + 1 < image.height; ++y)
        for (std::size_t x = 1; x + 1 < image.width; ++x) ++counts[image.data[y * image.width + x]];
    std::copy_n(counts, 256, image.counts);
}
ZEL_SAME(MSER_PreProcessPlusC, MSER_PreProcessPlusV)
ZEL_SAME(MSER_PreProcessPlusC, MSER_PreProcessMinusC)
ZEL_SAME(MSER_PreProcessPlusC, MSER_PreProcessMinusV)
ZEL_SAME(MSER_PreProcessPlusC, MSER_NN8_PreProcessPlusC)
ZEL_SAME(MSER_PreProcessPlusC, MSER_NN8_PreProcessPlusV)
ZEL_SAME(MSER_PreProcessPlusC, MSER_NN8_PreProcessMinusC)
ZEL_SAME(MSER_PreProcessPlusC, MSER_NN8_PreProcessMinusV)

// ---- Boxes -----------------------------------------------------------------------------------

/// Writes the smallest and largest x, then the largest and smallest y.
static void writeBox(const u16* points, std::size_t count, u16* box)
{
    u16 left = 65535, right = 0, top = 65535, bottom = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const u16 x = points[2 * i], y = points[2 * i + 1];
        left = std::min(left, x), right = std::max(right, x), top = std::min(top, y), bottom = std::max(bottom, y);
    }
    box[0] = left, box[1] = right, box[2] = bottom, box[3] = top;
}

/// Writes nothing when a condition does not hold.
#define REQUIRE(condition) \
    if (!(condition)) return (void)ZEL_LOG(ERROR, "%s@%d: %s Assertion failed\n", __FILE__, __LINE__, #condition)

static void requirePoints(u32 numPoints) { REQUIRE(numPoints > 0); }

static bool allHavePoints(const u32* numPointsInContour, u32 numRegions)
{
    const u32* const end = numPointsInContour + numRegions;
    return std::find(numPointsInContour, end, 0) == end || (requirePoints(0), false);
}

extern "C" void MSER_boundBoxC(const u16* xy, u32 numRegions, const u32* numPointsInContour, u16* recArray)
{
    REQUIRE(xy && recArray && numPointsInContour);
    if (!allHavePoints(numPointsInContour, numRegions)) return;
    for (std::size_t i = 0; i < numRegions; xy += std::size_t{2} * numPointsInContour[i++])
        writeBox(xy, numPointsInContour[i], recArray + 4 * i);
}
ZEL_SAME(MSER_boundBoxC, MSER_boundBoxV)

extern "C" void MSER_boundBox_v3C(u32 numRegions, const u32* numPointsInContour, const u32* staPointsInPath,
                                  const u16* pathArray, u16* recArray)
{
    REQUIRE(staPointsInPath && pathArray && recArray && numPointsInContour);
    if (!allHavePoints(numPointsInContour, numRegions)) return;
    for (std::size_t i = 0; i < numRegions; ++i)
        writeBox(pathArray + staPointsInPath[i], numPointsInContour[i], recArray + 4 * i);
}
ZEL_SAME(MSER_boundBox_v3C, MSER_boundBox_v3V)

// ---- Results ---------------------------------------------------------------------------------

/// Arrays of the caller, some of which may be null.
struct Output {
    u32 *count = nullptr, *lengths = nullptr;
    u16* points = nullptr;
    u32* widePoints = nullptr;
    u32* starts = nullptr; // with these the points are a path, which regions share with those inside them
    u16* boxes = nullptr;
    u32 *variations = nullptr, *nodes = nullptr, *counters = nullptr;
    s8* polarities = nullptr;
    s32* widePolarities = nullptr;

    /// The rest behind so many regions and points.
    Output behind(std::size_t regions, std::size_t pixels) const
    {
        const auto rest = [](auto* array, std::size_t count) { return array ? array + count : nullptr; };
        return {nullptr,
                rest(lengths, regions),
                starts ? points : rest(points, 2 * pixels),
                rest(widePoints, 2 * pixels),
                rest(starts, regions),
                rest(boxes, 4 * regions),
                rest(variations, regions),
                rest(nodes, regions),
                rest(counters, regions),
                rest(polarities, regions),
                rest(widePolarities, regions)};
    }
};

namespace {
/// What a search found, as far as there is room.
struct Found {
    const StableRegions& search;
    u32 count;
    s8 polarity;
    u32 firstNode; // the two searches number their nodes one after the other

    u64 points() const
    {
        u64 sum = 0;
        for (u32 i = 0; i < count; ++i) sum += search.regions()[i].size;
        return sum;
    }
};
} // namespace

template <class T> static void writePoints(const Found& found, u32 width, T* points)
{
    for (u32 i = 0; i < found.count; ++i)
        found.search.eachPixel(found.search.regions()[i],
                               [&](u32 place) { *points++ = T(place % width), *points++ = T(place / width); });
}

/// The last regions come first, so that those inside them find their points in the path. `at` is the first free element.
static bool writePath(const Found& found, u32 width, u32 height, u32 at, u16* path, u32* starts)
{
    constexpr u32 none = ~0u;
    const std::size_t size = std::size_t(width) * height;
    Scratch<u32> places(size);
    if (!places) return ZEL_LOG(ERROR, "Out of memory.\n"), false;
    std::fill_n(places.data(), size, none);
    for (u32 i = found.count; i-- > 0;) {
        bool isNew = false;
        starts[i] = none;
        found.search.eachPixel(found.search.regions()[i], [&](u32 place) {
            if (starts[i] == none) isNew = places[place] == none, starts[i] = isNew ? at : places[place];
            if (!isNew) return;
            places[place] = at;
            path[at++] = u16(place % width), path[at++] = u16(place / width);
        });
    }
    return true;
}

static bool write(const Found& found, u32 width, u32 height, u32 pathStart, const Output& out)
{
    for (u32 i = 0; i < found.count; ++i) {
        const StableRegion& region = found.search.regions()[i];
        out.lengths[i] = region.size;
        if (out.variations) out.variations[i] = toInt<u32>(region.variation * 10000.0);
        if (out.nodes) out.nodes[i] = region.node + found.firstNode;
        if (out.counters) out.counters[i] = region.nodes + found.firstNode;
        if (out.polarities) out.polarities[i] = found.polarity;
        if (out.widePolarities) out.widePolarities[i] = found.polarity;
    }
    if (out.widePoints) return writePoints(found, width, out.widePoints), true;
    if (out.starts && !writePath(found, width, height, pathStart, out.points, out.starts)) return false;
    if (!out.starts) writePoints(found, width, out.points);
    const u16* points = out.points;
    for (u32 i = 0; i < found.count && out.boxes; points += 2 * out.lengths[i++])
        writeBox(out.starts ? out.points + out.starts[i] : points, out.lengths[i], out.boxes + 4 * i);
    return true;
}

// ---- Detection -------------------------------------------------------------------------------

namespace {
struct Image {
    const u8* data;
    u32 width, height, stride;
};
} // namespace

/// Calls work(false) and work(true), the first on a thread of its own if there is one.
template <class Work> static void runBoth(bool threads, Work work)
{
    std::thread other;
    if (threads) try {
            other = std::thread(work, false);
        } catch (const std::exception&) {
        }
    if (!other.joinable()) work(false);
    work(true);
    if (other.joinable()) other.join();
}

/// False when there is no memory. `complete` becomes false when there is no room for all regions.
static bool search(Detector& handle, const Image& image, u32 maxContours, bool threads, bool& complete)
{
    try {
        handle.bright.reserve(maxContours), handle.dark.reserve(maxContours);
    } catch (const std::exception&) {
        ZEL_LOG(ERROR, "ERROR: Failed to allocate memory of %i bytes.\n", s32(maxContours * 16));
        noteNoMemory();
        return false;
    }
    for (std::size_t y = 0; y < image.height; ++y)
        std::copy_n(image.data + y * image.stride, image.width, &handle.pixels[y * image.width]);
    handle.levels.data = handle.pixels.data(), handle.levels.width = image.width, handle.levels.height = image.height;
    MSER_PreProcessPlusC(&handle);

    Stability limits = handle.limits;
    if (image.width < handle.width || image.height < handle.height)
        limits.mostArea =
            toInt<u32>(f32(limits.mostArea) / f32(handle.width * handle.height) * f32(image.width) * f32(image.height));
    bool all[2];
    runBoth(threads, [&](bool dark) {
        StableRegions& regions = dark ? handle.dark : handle.bright;
        const auto find = dark             ? handle.corners ? &StableRegions::find<1, 8> : &StableRegions::find<1, 4>
                                      : handle.corners ? &StableRegions::find<-1, 8>
                                           : &StableRegions::find<-1, 4>;
        if ((all[dark] = (regions.*find)(handle.levels, limits))) return;
        ZEL_LOG(ERROR,
                "ERROR: maxContours = %i,  detected more MSER regions beyond this capacity. Please consider increasing "
                "maxContours.\n",
                s32(maxContours));
        ZEL_LOG(ERROR, "ERROR: failed to extract MSER%c.\n", dark ? '+' : '-');
    });
    complete = all[0] && all[1];
    return true;
}

/// Leaves out the last regions when both searches found more than there is room for. True if all fit.
static bool trim(u32& bright, u32& dark, u32 most)
{
    if (u64{bright} + dark <= most) return true;
    ZEL_LOG(ERROR, "ERROR: extracted contours exceed the maximum number allowed of %i. Please increase maxContours.\n",
            s32(most));
    if (bright >= most && dark >= most) bright = dark = most / 2;
    else if (bright >= dark) bright = most - dark;
    else dark = most - bright;
    return false;
}

/// `room` is in points, or in values for a path. Dark regions go behind the bright ones unless they have an output of their
/// own. Returns 0 for a failure, 1 for success, and 2 when regions are left out.
static s32 detect(void* mserHandle, bool corners, const Image& image, u32 maxContours, u32 room, bool threads, Output bright,
                  const Output* darkOutput = nullptr)
{
    Detector* const handle = static_cast<Detector*>(mserHandle);
    if (!handle || handle->corners != corners) return 0;
    if (image.height > handle->height || image.width > image.stride || image.width > handle->width) return 0;
    if (bright.starts && room != u64{4} * image.width * image.height) {
        ZEL_LOG(ERROR, "Error: pathArraySize %d is not equal to srcWidth*srcHeight*4 (=%d*%d*4) .\n", s32(room),
                s32(image.width), s32(image.height));
        return 0;
    }
    u32 unused, &brightCount = *bright.count, &darkCount = darkOutput ? *darkOutput->count : unused;
    brightCount = darkCount = 0;
    bool complete;
    if (image.width < 3 || image.height < 3 || !search(*handle, image, maxContours, threads, complete)) return 0;

    Found found[] = {{handle->bright, u32(handle->bright.regions().size()), -1, 0},
                     {handle->dark, u32(handle->dark.regions().size()), 1, handle->bright.nodes()}};
    if (!darkOutput) complete &= trim(found[0].count, found[1].count, maxContours);
    const u64 points[] = {found[0].points(), found[1].points()};
    const u64 most = darkOutput ? std::max(points[0], points[1]) : points[0] + points[1];
    if (!bright.starts && most > room) {
        ZEL_LOG(ERROR,
                "ERROR: %i contour points extracted. Exceeds the maximum number of %i points allowed in the contour output "
                "buffers. Please increase pointsArraySize.\n",
                s32(most), s32(room));
        return 0;
    }
    const Output outputs[] = {bright, darkOutput ? *darkOutput : bright.behind(found[0].count, points[0])};
    bool written[2];
    runBoth(threads, [&](bool dark) {
        written[dark] = write(found[dark], image.width, image.height, dark ? room / 2 : 0, outputs[dark]);
    });
    if (!written[0] || !written[1]) {
        noteNoMemory(); // it may have been the other thread that got none
        return 0;
    }
    brightCount = found[0].count;
    if (darkOutput) darkCount = found[1].count;
    else brightCount += found[1].count;
    return complete || darkOutput ? 1 : 2;
}

// ---- Exported functions ----------------------------------------------------------------------

// A list of arguments: ARGUMENTS(TYPED) are parameters, ARGUMENTS(PLAIN) pass them on.
#define TYPED(...) __VA_ARGS__
#define PLAIN(...)
#define IMAGE(T) T(void*) mserHandle, T(const u8*) srcPtr, T(u32) srcWidth, T(u32) srcHeight, T(u32) srcStride
#define REGIONS(T) IMAGE(T), T(u32) maxContours, T(u32*) numContours
#define TREE(T, Polarity) \
    T(u32*) contourVariation, T(Polarity*) contourPolarity, T(u32*) contourNodeId, T(u32*) contourNodeCounter

#define WIDE(T) REGIONS(T), T(u32*) numPointsInContour, T(u32) pointsArraySize, T(u32*) pointsArray
#define WIDE_TREE(T) REGIONS(T), T(u32*) numPointsInContour, T(u32*) pointsArray, T(u32) pointsArraySize, TREE(T, s32)
#define POINTS(T) REGIONS(T), T(u16*) recArray, T(u32*) numPointsInContour, T(u32) pointsArraySize, T(u16*) pointsArray
#define POINTS_TREE(T) POINTS(T), TREE(T, s8)
#define PATH_TREE(T)                                                                                         \
    REGIONS(T), T(u16*) recArray, T(u32*) staPointsInPath, T(u32*) numPointsInContour, T(u32) pathArraySize, \
        T(u16*) pathArray, TREE(T, s8)
#define SPLIT_PART(T, Part)                                                                                      \
    T(u32*)                                                                                                      \
    numContours##Part, T(u32*) numPointsInContour##Part, T(u16*) recArray##Part, T(u32*) contourVariation##Part, \
        T(u32*) contourNodeId##Part, T(u32*) contourNodeCounter##Part
#define SPLIT(T)                                                                                             \
    IMAGE(T), T(u32) pointsArraySize, T(u16*) pointsArrayMinus, T(u16*) pointsArrayPlus, T(u32) maxContours, \
        SPLIT_PART(T, Minus), SPLIT_PART(T, Plus)

/// A function, and its versions on one thread and on several.
#define MSER(core, Result, single, threaded, ARGUMENTS, ...)                                 \
    extern "C" s32 core(ARGUMENTS(TYPED), u32 threads)                                       \
    {                                                                                        \
        const Image image{srcPtr, srcWidth, srcHeight, srcStride};                           \
        return __VA_ARGS__;                                                                  \
    }                                                                                        \
    extern "C" Result single(ARGUMENTS(TYPED)) { return Result(core(ARGUMENTS(PLAIN), 0)); } \
    extern "C" Result threaded(ARGUMENTS(TYPED)) { return Result(core(ARGUMENTS(PLAIN), 1)); }

MSER(privateMseru8FxpC, void, zelMseru8FxpSTC, zelMseru8FxpMTC, WIDE,
     detect(mserHandle, false, image, maxContours, pointsArraySize, threads,
            {.count = numContours, .lengths = numPointsInContour, .widePoints = pointsArray}))
MSER(privateMserExtu8FxpC, void, zelMserExtu8FxpSTC, zelMserExtu8FxpMTC, WIDE_TREE,
     detect(mserHandle, false, image, maxContours, pointsArraySize, threads,
            {.count = numContours,
             .lengths = numPointsInContour,
             .widePoints = pointsArray,
             .variations = contourVariation,
             .nodes = contourNodeId,
             .counters = contourNodeCounter,
             .widePolarities = contourPolarity}))

#define MSER_POINTS(core, single, threaded, corners)                               \
    MSER(core, s32, single, threaded, POINTS,                                      \
         detect(mserHandle, corners, image, maxContours, pointsArraySize, threads, \
                {.count = numContours, .lengths = numPointsInContour, .points = pointsArray, .boxes = recArray}) == 1)
MSER_POINTS(privateMseru8_v2C, zelMseru8_v2STC, zelMseru8_v2MTC, false)
MSER_POINTS(privateMserNN8u8C, zelMserNN8u8STC, zelMserNN8u8MTC, true)

#define MSER_POINTS_TREE(core, single, threaded, corners)                          \
    MSER(core, s32, single, threaded, POINTS_TREE,                                 \
         detect(mserHandle, corners, image, maxContours, pointsArraySize, threads, \
                {.count = numContours,                                             \
                 .lengths = numPointsInContour,                                    \
                 .points = pointsArray,                                            \
                 .boxes = recArray,                                                \
                 .variations = contourVariation,                                   \
                 .nodes = contourNodeId,                                           \
                 .counters = contourNodeCounter,                                   \
                 .polarities = contourPolarity}) == 1)
MSER_POINTS_TREE(privateMserExtu8_v2C, zelMserExtu8_v2STC, zelMserExtu8_v2MTC, false)
MSER_POINTS_TREE(privateMserExtNN8u8C, zelMserExtNN8u8STC, zelMserExtNN8u8MTC, true)

MSER(privateMserExtu8_v3C, s32, zelMserExtu8_v3STC, zelMserExtu8_v3MTC, PATH_TREE,
     detect(mserHandle, false, image, maxContours, pathArraySize, threads,
            {.count = numContours,
             .lengths = numPointsInContour,
             .points = pathArray,
             .starts = staPointsInPath,
             .boxes = recArray,
             .variations = contourVariation,
             .nodes = contourNodeId,
             .counters = contourNodeCounter,
             .polarities = contourPolarity}) == 1)

#define PART(Part)                                                                                                             \
    Output                                                                                                                     \
    {                                                                                                                          \
        .count = numContours##Part, .lengths = numPointsInContour##Part, .points = pointsArray##Part, .boxes = recArray##Part, \
        .variations = contourVariation##Part, .nodes = contourNodeId##Part, .counters = contourNodeCounter##Part               \
    }
MSER(privateMserExtu8_splitC, s32, zelMserSplitExtu8STC, zelMserSplitExtu8MTC, SPLIT,
     detect(mserHandle, false, image, maxContours, pointsArraySize, threads, PART(Minus), std::array{PART(Plus)}.data()))
