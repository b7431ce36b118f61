// The borders between zero and other pixels, as lists of points.
#include "vision/reference/segmentation/contours.h"
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include <cstdlib>

using namespace zel;

namespace {

enum class Borders {
    outer, // only those around something
    all,
    levels, // all, each hole linked below the border around it
    tree    // all, linked as they lie in each other
};

/// The caller's arrays. `holes`, `lengths`, `starts` and `links` have an element for each of `capacity` contours.
struct Contours {
    u32 capacity, *count, *holes, *lengths, **starts, *points, pointsSize;
    Link* links;
};

// What a pixel holds during the search. The edges of the image are background.
constexpr s8 background = 0, unvisited = 1;
constexpr s8 onBorder = 2;
constexpr s8 endOfRun = -onBorder; // on a border, with background to its right

// Directions count counterclockwise:  3 2 1
//                                     4 . 0
//                                     5 6 7
constexpr int directions = 8, toRight = 0, toLeft = 4;
constexpr s32 stepX[directions] = {1, 1, 0, -1, -1, -1, 0, 1}, stepY[directions] = {0, -1, -1, -1, 0, 1, 1, 1};
constexpr int wrapped(int direction) { return direction & (directions - 1); }
constexpr int opposite(int direction) { return direction ^ (directions / 2); }

constexpr s32 none = -1; // in place of a contour's number

/// Finds borders row by row, and follows each all the way round as soon as it meets it.
template <Borders borders> class Tracer {
public:
    static constexpr bool nested = borders == Borders::levels || borders == Borders::tree;

    /// When borders are nested, `owners` gets the border's number for each of its pixels; it has the image's pitch.
    Tracer(s8* image, std::size_t pitch, s32* owners, const Contours& out)
        : image_(image), pitch_(pitch), owners_(owners), out_(out)
    {
        for (int i = 0; i < directions; ++i) steps_[i] = stepY[i] * std::ptrdiff_t(pitch) + stepX[i];
    }

    void trace(std::size_t width, std::size_t height)
    {
        for (std::size_t y = 1; y + 1 < height; ++y)
            if (!searchRow(y, width)) break;
        *out_.count = count_;
        if (borders != Borders::all) finishLinks();
    }

private:
    /// False when the caller's arrays are full.
    bool searchRow(std::size_t y, std::size_t width)
    {
        s8* const row = image_ + y * pitch_;
        s32 lastBorder = none;
        bool isEnclosed = false; // by an outer border that is known already
        for (std::size_t x = 1; (x = nextChange(row, x, width)) < width; ++x) {
            const s8 before = row[x - 1];
            if (before != background) isEnclosed = before > 0;
            if (borders == Borders::outer && (before != background || isEnclosed)) continue;
            if (nested && std::abs(before) == onBorder) lastBorder = owners_[row + x - 1 - image_];

            const bool beginsHole = borders != Borders::outer && row[x] == background && before > 0;
            const bool beginsRegion = row[x] == unvisited && before == background;
            if (!beginsHole && !beginsRegion) continue;
            const std::size_t first = beginsHole ? x - 1 : x;
            if (!addContour(row + first, {u32(first), u32(y)}, beginsHole, lastBorder)) return false;
        }
        return true;
    }

    bool addContour(s8* first, Point2<u32> place, bool isHole, s32 lastBorder)
    {
        if (count_ == out_.capacity) return false;
        const u32 start = used_;
        if (!follow(first, place, isHole ? toRight : toLeft)) return false;
        out_.starts[count_] = out_.points + start;
        out_.lengths[count_] = (used_ - start) / 2;
        if (nested) out_.holes[count_] = isHole;
        if (borders != Borders::all) linkBelow(parentOf(isHole, lastBorder));
        ++count_;
        return true;
    }

    /// Around from the first pixel, which has background in the direction `outside`. False when there is no room for a point.
    bool follow(s8* first, Point2<u32> place, int outside)
    {
        int direction = wrapped(outside - 1);
        while (direction != outside && first[steps_[direction]] == background) direction = wrapped(direction - 1);
        if (direction == outside) { // a pixel alone
            mark(first, endOfRun);
            return store(place);
        }

        const s8* const last = first + steps_[direction];
        s8 *pixel = first, *before;
        do { // `direction` leads back to the pixel before
            do ++direction;
            while (pixel[steps_[wrapped(direction)]] == background);
            const bool hasPassedRight = direction > directions;
            if (hasPassedRight) mark(pixel, endOfRun);
            else if (*pixel == unvisited) mark(pixel, onBorder);
            if (!store(place)) return false;

            direction = wrapped(direction);
            place.x += u32(stepX[direction]);
            place.y += u32(stepY[direction]);
            before = pixel;
            pixel += steps_[direction];
            direction = opposite(direction);
        } while (before != last || pixel != first);
        return true;
    }

    void mark(s8* pixel, s8 value)
    {
        *pixel = value;
        if (nested) owners_[pixel - image_] = s32(count_);
    }

    bool store(Point2<u32> place)
    {
        if (used_ + u64{2} >= out_.pointsSize) return false;
        out_.points[used_++] = place.x;
        out_.points[used_++] = place.y;
        return true;
    }

    /// A border lies beside the last one on its row if both are of a kind, and else in it.
    s32 parentOf(bool isHole, s32 lastBorder) const
    {
        if (lastBorder == none || (!isHole && borders == Borders::levels)) return none;
        return out_.holes[lastBorder] == isHole ? out_.links[lastBorder].parent : lastBorder;
    }

    /// Makes the new contour the last child of a parent. Until finishLinks(), the first child points back to the last.
    void linkBelow(s32 parent)
    {
        const s32 own = s32(count_);
        s32 firstWithoutParent = own ? 0 : none;
        s32& first = parent < 0 ? firstWithoutParent : out_.links[parent].child;
        if (first < 0) {
            first = own;
            out_.links[own] = {.next = none, .previous = own, .child = none, .parent = parent};
            return;
        }
        s32& last = out_.links[first].previous;
        out_.links[last].next = own;
        out_.links[own] = {.next = none, .previous = last, .child = none, .parent = parent};
        last = own;
    }

    void finishLinks()
    {
        for (u32 i = 0; i < count_; ++i) {
            const s32 parent = out_.links[i].parent;
            const bool isFirstChild = i == 0 || (parent >= 0 && out_.links[parent].child == s32(i));
            if (isFirstChild) out_.links[i].previous = none;
        }
    }

    s8* const image_;
    const std::size_t pitch_;
    s32* const owners_;
    const Contours out_;
    u32 count_ = 0;                    // of contours
    u32 used_ = 0;                     // elements of the point buffer
    std::ptrdiff_t steps_[directions]; // in the image
};

} // namespace

/// Callers see the numbers of nested borders in the image, from 2 on, as far as they fit.
static void showNumbers(s8* row, const s32* owners, std::size_t width)
{
    forMarked<onBorder>(reinterpret_cast<const u8*>(row), width, [=](std::size_t x) {
        const s8 number = s8(std::min(owners[x] + onBorder, INT8_MAX));
        row[x] = row[x] < 0 ? -number : number;
    });
}

template <Borders borders> static void find(u8* image, u32 width, u32 height, u32 stride, const Contours& out)
{
    const std::size_t pitch = stride ? stride : width;
    s8* const pixels = reinterpret_cast<s8*>(image);
    *out.count = 0;
    core::word(zelPreProcessu8_)(image, width, height, u32(pitch));
    if (!Tracer<borders>::nested) return Tracer<borders>(pixels, pitch, nullptr, out).trace(width, height);

    Scratch<s32> owners(pitch * height);
    if (!owners) return logNoMemory("zelFindContours");
    Tracer<borders>(pixels, pitch, owners.data(), out).trace(width, height);
    for (std::size_t y = 1; y + 1 < height; ++y) showNumbers(pixels + y * pitch, &owners[y * pitch], width);
}

static Link* linksIn(s32* hierarchy) { return reinterpret_cast<Link*>(hierarchy); }

extern "C" void zelFindContoursExternalu8C(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours,
                                           u32* numContours, u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer,
                                           u32 pointBufferSize, s32* hierarchy, void*)
{
    find<Borders::outer>(src, srcWidth, srcHeight, srcStride,
                         {maxNumContours, numContours, nullptr, numContourPoints, contourStartPoints, pointBuffer,
                          pointBufferSize, linksIn(hierarchy)});
}

extern "C" void zelFindContoursListu8C(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours,
                                       u32* numContours, u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer,
                                       u32 pointBufferSize, void*)
{
    find<Borders::all>(
        src, srcWidth, srcHeight, srcStride,
        {maxNumContours, numContours, nullptr, numContourPoints, contourStartPoints, pointBuffer, pointBufferSize, nullptr});
}

#define DEFINE_NESTED_CONTOUR_SEARCH(function, borders)                                                                 \
    extern "C" void function(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours, u32* numContours, \
                             u32* holeFlag, u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer,          \
                             u32 pointBufferSize, s32* hierarchy, void*)                                                \
    {                                                                                                                   \
        find<borders>(src, srcWidth, srcHeight, srcStride,                                                              \
                      {maxNumContours, numContours, holeFlag, numContourPoints, contourStartPoints, pointBuffer,        \
                       pointBufferSize, linksIn(hierarchy)});                                                           \
    }
DEFINE_NESTED_CONTOUR_SEARCH(zelFindContoursCcompu8C, Borders::levels)
DEFINE_NESTED_CONTOUR_SEARCH(zelFindContoursTreeu8C, Borders::tree)

/// The distances in bytes to a pixel's neighbours, counterclockwise from the right, twice. Only the DSP needs them.
extern "C" void* zelFindContoursAllocateC(u32 srcStride)
{
    const s32 down = s32(srcStride), distances[] = {1, 1 - down, -down, -down - 1, -1, down - 1, down, down + 1};
    auto* const handle = static_cast<s32*>(std::malloc(2 * sizeof distances));
    for (u32 i = 0; handle && i < 2 * directions; ++i) handle[i] = distances[i % directions];
    return handle;
}
extern "C" void zelFindContoursDeleteC(void* contourHandle) { std::free(contourHandle); }
