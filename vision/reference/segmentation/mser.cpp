// Stable regions, dark ones and bright ones.
#include "vision/reference/segmentation/mser.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "vision/rdsp/objects.h"
#include "vision/reference/segmentation/stable_regions.h"
#include <new>
#include <thread>

using namespace zel;

// ---- Handles ---------------------------------------------------------------------------------

namespace {
/// Those of a pixel. With eight, pixels that touch at a corner are connected.
enum class Neighbours { four, eight };
} // namespace

/// For images up to a size. The bright regions come first everywhere.
struct Detector {
    Detector(u32 width, u32 height, const Stability& limits, Neighbours neighbours)
        : width(width), height(height), limits(limits), neighbours(neighbours), pixels(std::size_t(width) * height)
    {
    }
    // The largest image that detect() accepts. Smaller ones may use the same handle.
    const u32 width, height;
    const Stability limits;
    const Neighbours neighbours;
    // The image in turn without gaps between its rows, so a pixel's place is y * image width + x,
    // with the width of that image and not of the handle.
    std::vector<u8> pixels;
    // Points into `pixels` once search() has run. Both searches read it at the same time, and each
    // detect() overwrites it, so a handle can serve one call at a time.
    Levels levels{}; // of the image in turn
    // Must be declared after `pixels`, whose size they take. There are two, so that two threads
    // can search without sharing what they write.
    StableRegions bright{pixels.size()}, dark{pixels.size()};
};

/// Null for settings that make no sense, or without memory.
static Detector* newDetector(u32 width, u32 height, const Stability& limits, Neighbours neighbours)
{
    // The checks of width and height also keep the subtractions of 2 further down from wrapping
    // around.
    if (width <= 50) {
        ZEL_LOG(ERROR, "ERROR: image width must be greater than 50 for MSER.\n");
        return nullptr;
    }
    if (height <= 5) {
        ZEL_LOG(ERROR, "ERROR: image height must be greater than 5 for MSER.\n");
        return nullptr;
    }
    if (width > mostStableWidth || height > mostStableHeight) return nullptr;
    // The outermost pixels are not counted, so the area inside them must exceed the smallest
    // region. An image of 60 x 10 has 58 * 8 = 464 such pixels, and a leastArea of 464 is refused.
    if (!limits.isPossible() || (width - 2) * (height - 2) <= limits.leastArea) return nullptr;
    try {
        // The vector of pixels and the two searches are built here, so running out of memory in
        // the constructor ends in the handler below. The language frees the parts that were
        // already built.
        return new Detector(width, height, limits, neighbours);
    } catch (const std::bad_alloc&) {
        ZEL_LOG(ERROR, "ERROR: out of memory initializing MSER.\n");
        noteNoMemory();
        return nullptr;
    }
}

// On failure *mserHandle keeps the value that it had, so callers must look at the result, which is
// 1 for success and 0 otherwise.
static bool createHandle(u32 width, u32 height, const Stability& limits, Neighbours neighbours, void** mserHandle)
{
    Detector* const handle = newDetector(width, height, limits, neighbours);
    if (handle) *mserHandle = handle;
    else ZEL_LOG(ERROR, "Failed to initialize MSER handle!\n");
    return handle != nullptr;
}

extern "C" s32 zelMserInitFxpC(u32 width, u32 height, u32 delta, u32 minArea, u32 maxArea, f32 maxVariation, f32 minDiversity,
                               void** mserHandle)
{
    // The order of the values is that of the members of Stability.
    return createHandle(width, height, {s32(delta), minArea, maxArea, maxVariation, minDiversity}, Neighbours::four,
                        mserHandle);
}
extern "C" s32 zelMserNN8InitC(u32 width, u32 height, u32 delta, u32 minArea, u32 maxArea, f32 maxVariation, f32 minDiversity,
                               void** mserHandle)
{
    // The kind of neighbours is fixed with the handle. detect() refuses a handle that was made for
    // the other kind.
    return createHandle(width, height, {s32(delta), minArea, maxArea, maxVariation, minDiversity}, Neighbours::eight,
                        mserHandle);
}

extern "C" void zelMserReleaseFxpC(void* mserHandle)
{
    // Comes before the delete, while the handle still names a living Detector.
    zel::dsp::releaseTwin(mserHandle);
    delete static_cast<Detector*>(mserHandle);
}

/// Counts the levels of the image in turn, for both searches.
extern "C" void MSER_PreProcessPlusC(void* handle)
{
    // Otherwise search() must have set the data, width and height of the levels before.
    if (!handle) return;
    Levels& image = static_cast<Detector*>(handle)->levels;
    u32 counts[256] = {};
    // Leaves out the outermost pixels on all four sides. Adding 1 to y, rather than taking 1 from
    // the height, keeps a height of 0 from wrapping around.
    for (std::size_t y = 1; y + 1 < image.height; ++y)
        for (std::size_t x = 1; x + 1 < image.width; ++x) ++counts[image.data[y * image.width + x]];
    // Replaces the counts of the image before, so nothing has to be cleared between two calls.
    std::copy_n(counts, 256, image.counts);
}
// How many pixels have a level depends neither on the direction of the search nor on the kind of
// neighbours, so one function serves all these names.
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
    // Each limit starts at the wrong end, so the first point sets all four. Without points the box
    // would stay inside out, with left = 65535 and right = 0.
    u16 left = 65535, right = 0, top = 65535, bottom = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const u16 x = points[2 * i], y = points[2 * i + 1];
        left = std::min(left, x);
        right = std::max(right, x);
        top = std::min(top, y);
        bottom = std::max(bottom, y);
    }
    // The points (3, 7) and (5, 2) give 3, 5, 7, 2. Note that the bottom comes before the top.
    box[0] = left;
    box[1] = right;
    box[2] = bottom;
    box[3] = top;
}

/// Says so in the log when a condition does not hold.
static bool holds(bool condition, const char* text, int line = __builtin_LINE())
{
    // The default argument __builtin_LINE() is evaluated where holds() is called, so the log shows
    // the line of the failed check and not this one.
    if (!condition) ZEL_LOG(ERROR, "%s@%d: %s Assertion failed\n", __FILE__, line, text);
    return condition;
}

// A single empty region makes the callers return before they write any box. With no regions at all
// the search ends at once and the result is true.
static bool allHavePoints(const u32* numPointsInContour, u32 numRegions)
{
    const u32* const end = numPointsInContour + numRegions;
    return holds(std::find(numPointsInContour, end, 0) == end, "numPoints > 0");
}

extern "C" void MSER_boundBoxC(const u16* xy, u32 numRegions, const u32* numPointsInContour, u16* recArray)
{
    if (!holds(xy && recArray && numPointsInContour, "xy && recArray && numPointsInContour")) return;
    if (!allHavePoints(numPointsInContour, numRegions)) return;
    // The points of all regions lie one after the other. The step at the end of each turn moves xy
    // past the current region and only then raises i: with lengths 3 and 2 the second region
    // begins 6 values further.
    for (std::size_t i = 0; i < numRegions; xy += std::size_t{2} * numPointsInContour[i++])
        writeBox(xy, numPointsInContour[i], recArray + 4 * i);
}
ZEL_SAME(MSER_boundBoxC, MSER_boundBoxV)

extern "C" void MSER_boundBox_v3C(u32 numRegions, const u32* numPointsInContour, const u32* staPointsInPath,
                                  const u16* pathArray, u16* recArray)
{
    if (!holds(staPointsInPath && pathArray && recArray && numPointsInContour,
               "staPointsInPath && pathArray && recArray && numPointsInContour"))
        return;
    if (!allHavePoints(numPointsInContour, numRegions)) return;
    // Starts count values of 16 bits, not points, so a start of 6 means the fourth point. Regions
    // may overlap in the path, hence each one is found by its start and not by the lengths before
    // it.
    for (std::size_t i = 0; i < numRegions; ++i)
        writeBox(pathArray + staPointsInPath[i], numPointsInContour[i], recArray + 4 * i);
}
ZEL_SAME(MSER_boundBox_v3C, MSER_boundBox_v3V)

// ---- Results ---------------------------------------------------------------------------------

/// Arrays of the caller, some of which may be null.
struct Output {
    // detect() needs `count` and write() needs `lengths`. Both are written without a test for
    // null.
    u32 *count = nullptr, *lengths = nullptr;
    // Used for x and y in turn, or for the path if there are `starts`. When `widePoints` is set,
    // write() fills that one instead.
    u16* points = nullptr;
    u32* widePoints = nullptr;
    u32* starts = nullptr; // with these the points are a path, which regions share with those inside them
    u16* boxes = nullptr;
    // Each is optional by itself, and write() skips those that are null.
    u32 *variations = nullptr, *nodes = nullptr, *counters = nullptr;
    s8* polarities = nullptr;
    s32* widePolarities = nullptr;

    /// The rest behind so many regions and points.
    Output behind(std::size_t regions, std::size_t pixels) const
    {
        // An array that the caller left out must stay null, since write() takes null as the sign
        // to skip it.
        const auto rest = [](auto* array, std::size_t count) { return array ? array + count : nullptr; };
        // No count, because detect() adds up both numbers itself.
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
    // Refers to the search inside the handle, so it holds only until the next detect() with that
    // handle.
    const StableRegions& search;
    // May be less than the search found, after trim(). It always means the first ones.
    u32 count;
    s8 polarity;
    // Keeps node numbers apart in a shared output. If the bright search has 10 nodes, node 3 of
    // the dark one becomes 13.
    u32 firstNode; // the two searches number their nodes one after the other

    u64 points() const
    {
        // Regions that lie in each other count their common pixels again, so the sum can be far
        // larger than the image. It follows `count` and must therefore be taken after trim().
        u64 sum = 0;
        for (u32 i = 0; i < count; ++i) sum += search.regions()[i].size;
        return sum;
    }
};
} // namespace

// Turns places back into x and y. In an image of width 100 the place 305 is the point (5, 3). The
// caller has made sure that there is room for two values per point.
template <class T> static void writePoints(const Found& found, u32 width, T* points)
{
    for (u32 i = 0; i < found.count; ++i)
        found.search.eachPixel(found.search.regions()[i], [&](u32 place) {
            *points++ = T(place % width);
            *points++ = T(place / width);
        });
}

/// The last regions come first, so that those inside them find their points in the path. `at` is the first free element.
static bool writePath(const Found& found, u32 width, u32 height, u32 at, u16* path, u32* starts)
{
    // Marks a pixel that is not in the path yet, and a region whose first pixel has not come.
    constexpr u32 none = ~0u;
    const std::size_t size = std::size_t(width) * height;
    // Holds for each pixel the index of its x in the path. Every call has a table of its own, so
    // the two threads do not meet here.
    Scratch<u32> places(size);
    if (!places) {
        ZEL_LOG(ERROR, "Out of memory.\n");
        return false;
    }
    std::fill_n(places.data(), size, none);
    // Say a later region has the places 7, 8, 9 and an earlier one 8, 9. The later one is written
    // at 0 to 5, and the earlier one gets the start 2 and adds nothing.
    for (u32 i = found.count; i-- > 0;) {
        bool isNew = false;
        starts[i] = none;
        found.search.eachPixel(found.search.regions()[i], [&](u32 place) {
            if (starts[i] == none) { // the region's first pixel
                // The first pixel decides for the whole region. If it is in the path already, the
                // others are taken to follow it there in the order of eachPixel(), so that start
                // and length are enough to describe the region.
                isNew = places[place] == none;
                starts[i] = isNew ? at : places[place];
            }
            if (!isNew) return;
            // Must be noted before `at` moves on, as a start is the index of x.
            places[place] = at;
            path[at++] = u16(place % width);
            path[at++] = u16(place / width);
        });
    }
    return true;
}

// Fills the output for one of the two searches. False only if the path got no memory; the lengths
// and numbers have been written by then, but detect() reports a count of 0.
static bool write(const Found& found, u32 width, u32 height, u32 pathStart, const Output& out)
{
    for (u32 i = 0; i < found.count; ++i) {
        const StableRegion& region = found.search.regions()[i];
        out.lengths[i] = region.size;
        // A fixed-point number with four decimal places: 0.25 becomes 2500.
        if (out.variations) out.variations[i] = toInt<u32>(region.variation * 10000.0);
        // This and the next one are shifted by the same amount, so they still fit together in a
        // shared output.
        if (out.nodes) out.nodes[i] = region.node + found.firstNode;
        if (out.counters) out.counters[i] = region.nodes + found.firstNode;
        // The same sign in two widths, for the forms with 8 bits and those with 32.
        if (out.polarities) out.polarities[i] = found.polarity;
        if (out.widePolarities) out.widePolarities[i] = found.polarity;
    }
    // This form has no boxes and no path, so nothing is left to do.
    if (out.widePoints) {
        writePoints(found, width, out.widePoints);
        return true;
    }
    // Comes before the boxes, which are computed from the points and starts written here.
    if (out.starts && !writePath(found, width, height, pathStart, out.points, out.starts)) return false;
    if (!out.starts) writePoints(found, width, out.points);
    // Walks through the points region by region. A path does not use it, as its regions are found
    // by their starts.
    const u16* points = out.points;
    for (u32 i = 0; i < found.count && out.boxes; ++i) {
        const u32 length = found.search.regions()[i].size; // callers may have one array for several results
        writeBox(out.starts ? out.points + out.starts[i] : points, length, out.boxes + 4 * i);
        points += 2 * length;
    }
    return true;
}

// ---- Detection -------------------------------------------------------------------------------

namespace {
// The caller's picture, with `stride` bytes from one row to the next.
struct Image {
    const u8* data;
    u32 width, height, stride;
};
} // namespace

/// Calls work(false) and work(true), the first on a thread of its own if there is one.
template <class Work> static void runBoth(bool threads, Work work)
{
    // The thread gets a copy of `work`, but what the callers' lambdas refer to lives on their
    // stack. That is why this function does not return before the join.
    std::thread other;
    try {
        // std::thread throws when the system has no thread to give. `other` then stays empty, and
        // the test below runs both parts here, just as it does without threads.
        if (threads) other = std::thread(work, false);
    } catch (const std::exception&) { // then this thread does both
    }
    if (!other.joinable()) work(false);
    work(true);
    // Makes the results of the other thread visible to the caller.
    if (other.joinable()) other.join();
}

/// False when there is no room for all regions.
template <s32 order> static bool findRegions(StableRegions& regions, const Detector& handle, const Stability& limits)
{
    // The neighbours are a template argument of the search, so the choice is made once here and
    // not for each pixel.
    if (handle.neighbours == Neighbours::eight) return regions.find<order, 8>(handle.levels, limits);
    return regions.find<order, 4>(handle.levels, limits);
}

/// False when there is no memory. `complete` becomes false when there is no room for all regions.
static bool search(Detector& handle, const Image& image, u32 maxContours, bool threads, bool& complete)
{
    try {
        // Each search gets room for all of maxContours, because nobody knows yet how they will
        // share it. This happens before the threads start, where an exception can still be caught.
        handle.bright.reserve(maxContours);
        handle.dark.reserve(maxContours);
    } catch (const std::exception&) {
        ZEL_LOG(ERROR, "ERROR: Failed to allocate memory of %i bytes.\n", s32(maxContours * 16));
        noteNoMemory();
        return false;
    }
    // Packs the rows. detect() has checked that the image is no larger than the handle, so it fits
    // into `pixels`.
    for (std::size_t y = 0; y < image.height; ++y)
        std::copy_n(image.data + y * image.stride, image.width, &handle.pixels[y * image.width]);
    handle.levels.data = handle.pixels.data();
    handle.levels.width = image.width;
    handle.levels.height = image.height;
    // Needs the data and the size from the lines above, and must be done before either search
    // reads the counts.
    MSER_PreProcessPlusC(&handle);

    // A copy, so that the handle keeps its own limits for the next image.
    Stability limits = handle.limits;
    if (image.width < handle.width || image.height < handle.height)
        limits.mostArea =
            toInt<u32>(f32(limits.mostArea) / f32(handle.width * handle.height) * f32(image.width) * f32(image.height));
    // Each thread writes only its own element, and both are read after runBoth() has joined.
    bool all[2];
    runBoth(threads, [&](bool dark) {
        // Dark regions grow as the level rises, bright ones as it falls.
        all[dark] = dark ? findRegions<risingLevels>(handle.dark, handle, limits)
                         : findRegions<fallingLevels>(handle.bright, handle, limits);
        // A search that ran out of room is no failure: the regions that it holds are still used,
        // and `complete` tells detect() about it.
        if (all[dark]) return;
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
    // Added in 64 bits, as the sum of two u32 could wrap around and seem to fit.
    if (u64{bright} + dark <= most) return true;
    ZEL_LOG(ERROR, "ERROR: extracted contours exceed the maximum number allowed of %i. Please increase maxContours.\n",
            s32(most));
    // Both could fill the output alone, so they share it, and the bright ones get the odd place: 7
    // becomes 4 and 3.
    if (bright >= most && dark >= most) {
        dark = most / 2;
        bright = most - dark;
    } else if (bright >= dark) bright = most - dark;
    else dark = most - bright;
    return false;
}

// Some exported functions return these values as they are, others only whether the result was
// allRegions.
enum Outcome : s32 { failed = 0, allRegions = 1, someRegions = 2 };

/// `room` is in points, or in values for a path. Dark regions go behind the bright ones unless they have an output of their
/// own.
static Outcome detect(void* mserHandle, Neighbours neighbours, const Image& image, u32 maxContours, u32 room, bool threads,
                      Output bright, const Output* darkOutput = nullptr)
{
    Detector* const handle = static_cast<Detector*>(mserHandle);
    // A handle for the other kind of neighbours is refused, and the counts of the caller are not
    // touched. The same goes for the checks of size that follow.
    if (!handle || handle->neighbours != neighbours) return failed;
    if (image.height > handle->height || image.width > image.stride || image.width > handle->width) return failed;
    // A path must have exactly this room: 2 values for each pixel, once for the bright regions and
    // once for the dark ones.
    if (bright.starts && room != u64{4} * image.width * image.height) {
        ZEL_LOG(ERROR, "Error: pathArraySize %d is not equal to srcWidth*srcHeight*4 (=%d*%d*4) .\n", s32(room),
                s32(image.width), s32(image.height));
        return failed;
    }
    // Takes the dark count when there is one output for both, so the code below needs no test for
    // null.
    u32 unused;
    u32& brightCount = *bright.count;
    u32& darkCount = darkOutput ? *darkOutput->count : unused;
    // From here on every failure leaves counts of 0, since the real numbers are stored only at the
    // very end.
    brightCount = darkCount = 0;
    bool complete;
    // An image with fewer than 3 rows or columns has no pixels inside its border. `complete` has a
    // value only after search() returned true.
    if (image.width < 3 || image.height < 3 || !search(*handle, image, maxContours, threads, complete)) return failed;

    constexpr s8 brightPolarity = -1, darkPolarity = 1;
    // The numbers of the dark nodes begin where those of the bright ones end.
    Found found[] = {{handle->bright, u32(handle->bright.regions().size()), brightPolarity, 0},
                     {handle->dark, u32(handle->dark.regions().size()), darkPolarity, handle->bright.nodes()}};
    // With two outputs each has room for maxContours by itself, so there is nothing to share. This
    // must come before the points are summed, as it lowers the counts.
    if (!darkOutput) complete &= trim(found[0].count, found[1].count, maxContours);
    const u64 points[] = {found[0].points(), found[1].points()};
    // Two outputs have `room` points each, so the larger sum decides. With 600 and 500 points they
    // need 600, while a single output needs 1100.
    const u64 most = darkOutput ? std::max(points[0], points[1]) : points[0] + points[1];
    if (!bright.starts && most > room) {
        ZEL_LOG(ERROR,
                "ERROR: %i contour points extracted. Exceeds the maximum number of %i points allowed in the contour output "
                "buffers. Please increase pointsArraySize.\n",
                s32(most), s32(room));
        // Nothing but the counts has been written to the caller's arrays so far.
        return failed;
    }
    // The dark part begins right behind the bright regions that are left after trim(), and behind
    // their points.
    const Output outputs[] = {bright, darkOutput ? *darkOutput : bright.behind(found[0].count, points[0])};
    bool written[2];
    runBoth(threads, [&](bool dark) {
        // The two calls write to separate parts of the output, so they may run at the same time.
        // For an image of 100 x 80 the room of a path is 32000, and the dark half begins at 16000.
        written[dark] = write(found[dark], image.width, image.height, dark ? room / 2 : 0, outputs[dark]);
    });
    if (!written[0] || !written[1]) {
        noteNoMemory(); // it may have been the other thread that got none
        return failed;
    }
    // Stored last, when all that they count is in place.
    brightCount = found[0].count;
    if (darkOutput) darkCount = found[1].count;
    else brightCount += found[1].count;
    // With two outputs the result is allRegions even if a search ran out of room; only the log
    // tells.
    return complete || darkOutput ? allRegions : someRegions;
}

// ---- Exported functions ----------------------------------------------------------------------
// Three for each form of the results: one that is told whether to use threads, one on a single thread (ST), one on two (MT).

/// Defines the last two from the first, which takes the same arguments and `threads` behind them.
#define WITHOUT_AND_WITH_THREADS(Result, single, several, told, parameters, ...) \
    extern "C" Result single parameters                                          \
    {                                                                            \
        constexpr u32 threads = 0;                                               \
        return Result(told(__VA_ARGS__, threads));                               \
    }                                                                            \
    extern "C" Result several parameters                                         \
    {                                                                            \
        constexpr u32 threads = 1;                                               \
        return Result(told(__VA_ARGS__, threads));                               \
    }

/// Points of 32 bits.
extern "C" s32 privateMseru8FxpC(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                 u32 maxContours, u32* numContours, u32* numPointsInContour, u32 pointsArraySize,
                                 u32* pointsArray, u32 threads)
{
    // Members that are not named here are null, which switches those results off. The other
    // functions below choose their results in the same way.
    const Output out{.count = numContours, .lengths = numPointsInContour, .widePoints = pointsArray};
    // pointsArraySize counts points, so pointsArray needs twice as many values. The outcome is
    // passed on as it is, with 2 for a result that was cut short.
    return detect(mserHandle, Neighbours::four, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize, threads,
                  out);
}
// These two return nothing, so a caller sees only the counts and the log.
WITHOUT_AND_WITH_THREADS(void, zelMseru8FxpSTC, zelMseru8FxpMTC, privateMseru8FxpC,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u32* numPointsInContour, u32 pointsArraySize, u32* pointsArray),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, numPointsInContour,
                         pointsArraySize, pointsArray)

/// Points of 32 bits, and the place of each region in the tree.
extern "C" s32 privateMserExtu8FxpC(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                    u32 maxContours, u32* numContours, u32* numPointsInContour, u32* pointsArray,
                                    u32 pointsArraySize, u32* contourVariation, s32* contourPolarity, u32* contourNodeId,
                                    u32* contourNodeCounter, u32 threads)
{
    // Here pointsArray comes before pointsArraySize, unlike in the other forms.
    const Output out{.count = numContours,
                     .lengths = numPointsInContour,
                     .widePoints = pointsArray,
                     .variations = contourVariation,
                     .nodes = contourNodeId,
                     .counters = contourNodeCounter,
                     .widePolarities = contourPolarity};
    // Bright regions come first in all these arrays, then the dark ones from the same index on in
    // each.
    return detect(mserHandle, Neighbours::four, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize, threads,
                  out);
}
WITHOUT_AND_WITH_THREADS(void, zelMserExtu8FxpSTC, zelMserExtu8FxpMTC, privateMserExtu8FxpC,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u32* numPointsInContour, u32* pointsArray, u32 pointsArraySize,
                          u32* contourVariation, s32* contourPolarity, u32* contourNodeId, u32* contourNodeCounter),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, numPointsInContour,
                         pointsArray, pointsArraySize, contourVariation, contourPolarity, contourNodeId, contourNodeCounter)

/// Points of 16 bits, and boxes.
extern "C" s32 privateMseru8_v2C(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                 u32 maxContours, u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize,
                                 u16* pointsArray, u32 threads)
{
    const Output out{.count = numContours, .lengths = numPointsInContour, .points = pointsArray, .boxes = recArray};
    // Gives 1 only if all regions are there. When some were left out the result is 0, though the
    // arrays and numContours hold those that fit.
    return detect(mserHandle, Neighbours::four, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize, threads,
                  out) == allRegions;
}
WITHOUT_AND_WITH_THREADS(s32, zelMseru8_v2STC, zelMseru8_v2MTC, privateMseru8_v2C,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize, u16* pointsArray),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray,
                         numPointsInContour, pointsArraySize, pointsArray)

/// The same with eight neighbours.
extern "C" s32 privateMserNN8u8C(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                 u32 maxContours, u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize,
                                 u16* pointsArray, u32 threads)
{
    const Output out{.count = numContours, .lengths = numPointsInContour, .points = pointsArray, .boxes = recArray};
    // Works only with a handle from zelMserNN8InitC(). One from zelMserInitFxpC() gives 0.
    return detect(mserHandle, Neighbours::eight, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize,
                  threads, out) == allRegions;
}
WITHOUT_AND_WITH_THREADS(s32, zelMserNN8u8STC, zelMserNN8u8MTC, privateMserNN8u8C,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize, u16* pointsArray),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray,
                         numPointsInContour, pointsArraySize, pointsArray)

/// Points of 16 bits, boxes, and the place of each region in the tree.
extern "C" s32 privateMserExtu8_v2C(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                    u32 maxContours, u32* numContours, u16* recArray, u32* numPointsInContour,
                                    u32 pointsArraySize, u16* pointsArray, u32* contourVariation, s8* contourPolarity,
                                    u32* contourNodeId, u32* contourNodeCounter, u32 threads)
{
    // Polarities have 8 bits here: -1 for a bright region and 1 for a dark one.
    const Output out{.count = numContours,
                     .lengths = numPointsInContour,
                     .points = pointsArray,
                     .boxes = recArray,
                     .variations = contourVariation,
                     .nodes = contourNodeId,
                     .counters = contourNodeCounter,
                     .polarities = contourPolarity};
    return detect(mserHandle, Neighbours::four, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize, threads,
                  out) == allRegions;
}
WITHOUT_AND_WITH_THREADS(s32, zelMserExtu8_v2STC, zelMserExtu8_v2MTC, privateMserExtu8_v2C,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize, u16* pointsArray,
                          u32* contourVariation, s8* contourPolarity, u32* contourNodeId, u32* contourNodeCounter),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray,
                         numPointsInContour, pointsArraySize, pointsArray, contourVariation, contourPolarity, contourNodeId,
                         contourNodeCounter)

/// The same with eight neighbours.
extern "C" s32 privateMserExtNN8u8C(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                    u32 maxContours, u32* numContours, u16* recArray, u32* numPointsInContour,
                                    u32 pointsArraySize, u16* pointsArray, u32* contourVariation, s8* contourPolarity,
                                    u32* contourNodeId, u32* contourNodeCounter, u32 threads)
{
    const Output out{.count = numContours,
                     .lengths = numPointsInContour,
                     .points = pointsArray,
                     .boxes = recArray,
                     .variations = contourVariation,
                     .nodes = contourNodeId,
                     .counters = contourNodeCounter,
                     .polarities = contourPolarity};
    // As in the other forms with eight neighbours, the handle must have been made for them.
    return detect(mserHandle, Neighbours::eight, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize,
                  threads, out) == allRegions;
}
WITHOUT_AND_WITH_THREADS(s32, zelMserExtNN8u8STC, zelMserExtNN8u8MTC, privateMserExtNN8u8C,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize, u16* pointsArray,
                          u32* contourVariation, s8* contourPolarity, u32* contourNodeId, u32* contourNodeCounter),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray,
                         numPointsInContour, pointsArraySize, pointsArray, contourVariation, contourPolarity, contourNodeId,
                         contourNodeCounter)

/// A path in place of the points.
extern "C" s32 privateMserExtu8_v3C(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                    u32 maxContours, u32* numContours, u16* recArray, u32* staPointsInPath,
                                    u32* numPointsInContour, u32 pathArraySize, u16* pathArray, u32* contourVariation,
                                    s8* contourPolarity, u32* contourNodeId, u32* contourNodeCounter, u32 threads)
{
    // Setting `starts` is what turns the points into a path.
    const Output out{.count = numContours,
                     .lengths = numPointsInContour,
                     .points = pathArray,
                     .starts = staPointsInPath,
                     .boxes = recArray,
                     .variations = contourVariation,
                     .nodes = contourNodeId,
                     .counters = contourNodeCounter,
                     .polarities = contourPolarity};
    // pathArraySize counts values of 16 bits and not points, and must be srcWidth * srcHeight * 4.
    // A larger array is refused too, unless that number is passed.
    return detect(mserHandle, Neighbours::four, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pathArraySize, threads,
                  out) == allRegions;
}
WITHOUT_AND_WITH_THREADS(s32, zelMserExtu8_v3STC, zelMserExtu8_v3MTC, privateMserExtu8_v3C,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u16* recArray, u32* staPointsInPath, u32* numPointsInContour, u32 pathArraySize,
                          u16* pathArray, u32* contourVariation, s8* contourPolarity, u32* contourNodeId,
                          u32* contourNodeCounter),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray,
                         staPointsInPath, numPointsInContour, pathArraySize, pathArray, contourVariation, contourPolarity,
                         contourNodeId, contourNodeCounter)

/// Bright ("minus") and dark ("plus") regions in arrays of their own.
extern "C" s32 privateMserExtu8_splitC(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                       u32 pointsArraySize, u16* pointsArrayMinus, u16* pointsArrayPlus, u32 maxContours,
                                       u32* numContoursMinus, u32* numPointsInContourMinus, u16* recArrayMinus,
                                       u32* contourVariationMinus, u32* contourNodeIdMinus, u32* contourNodeCounterMinus,
                                       u32* numContoursPlus, u32* numPointsInContourPlus, u16* recArrayPlus,
                                       u32* contourVariationPlus, u32* contourNodeIdPlus, u32* contourNodeCounterPlus,
                                       u32 threads)
{
    // There are no polarities, as the array itself tells which kind a region is.
    const Output bright{.count = numContoursMinus,
                        .lengths = numPointsInContourMinus,
                        .points = pointsArrayMinus,
                        .boxes = recArrayMinus,
                        .variations = contourVariationMinus,
                        .nodes = contourNodeIdMinus,
                        .counters = contourNodeCounterMinus};
    // The nodes still continue the numbers of the bright search, so they are unique across both
    // sets of arrays.
    const Output dark{.count = numContoursPlus,
                      .lengths = numPointsInContourPlus,
                      .points = pointsArrayPlus,
                      .boxes = recArrayPlus,
                      .variations = contourVariationPlus,
                      .nodes = contourNodeIdPlus,
                      .counters = contourNodeCounterPlus};
    // maxContours and pointsArraySize hold for each of the two sets, not for their sum.
    return detect(mserHandle, Neighbours::four, {srcPtr, srcWidth, srcHeight, srcStride}, maxContours, pointsArraySize, threads,
                  bright, &dark);
}
// These return the outcome itself, which is 0 or 1 with two outputs.
WITHOUT_AND_WITH_THREADS(s32, zelMserSplitExtu8STC, zelMserSplitExtu8MTC, privateMserExtu8_splitC,
                         (void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 pointsArraySize,
                          u16* pointsArrayMinus, u16* pointsArrayPlus, u32 maxContours, u32* numContoursMinus,
                          u32* numPointsInContourMinus, u16* recArrayMinus, u32* contourVariationMinus, u32* contourNodeIdMinus,
                          u32* contourNodeCounterMinus, u32* numContoursPlus, u32* numPointsInContourPlus, u16* recArrayPlus,
                          u32* contourVariationPlus, u32* contourNodeIdPlus, u32* contourNodeCounterPlus),
                         mserHandle, srcPtr, srcWidth, srcHeight, srcStride, pointsArraySize, pointsArrayMinus, pointsArrayPlus,
                         maxContours, numContoursMinus, numPointsInContourMinus, recArrayMinus, contourVariationMinus,
                         contourNodeIdMinus, contourNodeCounterMinus, numContoursPlus, numPointsInContourPlus, recArrayPlus,
                         contourVariationPlus, contourNodeIdPlus, contourNodeCounterPlus)
