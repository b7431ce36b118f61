// The borders between zero and other pixels, as lists of points.
#include "vision/reference/segmentation/contours.h"
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include <cstdlib>

using namespace zel;

enum class Borders {
    outer, // only those around something
    all,
    levels, // all, each hole linked below the border around it
    tree    // all, linked as they lie in each other
};
struct Contours {
    u32 capacity, *count, *holes, *lengths, **starts, *points, pointsSize;
    Link* links;
};

/// Finds borders row by row. Pixels are 0 or 1, and 0 at the edges. Border pixels become 2, or -2 where a 0 follows on the row.
/// When borders are linked, `owners` gets the border's number for each of its pixels; it has the image's pitch.
template <Borders borders>
static void trace(s8* image, std::size_t width, std::size_t height, std::size_t pitch, s32* owners, const Contours& out)
{
    constexpr bool nested = borders == Borders::levels || borders == Borders::tree;
    constexpr s32 stepX[8] = {1, 1, 0, -1, -1, -1, 0, 1}, stepY[8] = {0, -1, -1, -1, 0, 1, 1, 1};
    std::ptrdiff_t steps[8];
    for (int i = 0; i < 8; ++i) steps[i] = stepY[i] * std::ptrdiff_t(pitch) + stepX[i];
    u32 used = 0, count = 0;

    /// Around from the first pixel, beginning with the 0 in a direction. False when there is no room for a point.
    const auto follow = [&](s8* first, u32 x, u32 y, int zero) {
        const auto mark = [&](s8* pixel, s8 value) {
            *pixel = value;
            if (nested) owners[pixel - image] = s32(count);
        };
        const auto store = [&] {
            if (used + u64{2} >= out.pointsSize) return false;
            out.points[used++] = x, out.points[used++] = y;
            return true;
        };
        int direction = zero;
        do direction = (direction - 1) & 7;
        while (direction != zero && !first[steps[direction]]);
        if (direction == zero) return mark(first, -2), store();
        s8 *const second = first + steps[direction], *now = first, *before;
        do {
            do ++direction;
            while (!now[steps[direction & 7]]);
            if (direction > 8) mark(now, -2);
            else if (*now == 1) mark(now, 2);
            if (!store()) return false;
            direction &= 7;
            x += u32(stepX[direction]), y += u32(stepY[direction]);
            before = now, now += steps[direction], direction ^= 4;
        } while (before != second || now != first);
        return true;
    };
    /// As the last child of its parent. Until the search ends, the first child points back to the last.
    const auto link = [&](s32 parent) {
        const s32 own = s32(count);
        s32 top = own ? 0 : -1, &first = parent < 0 ? top : out.links[parent].child;
        if (first < 0) first = own, out.links[own] = {-1, own, -1, parent};
        else {
            s32& last = out.links[first].previous;
            out.links[last].next = own, out.links[own] = {-1, last, -1, parent};
            last = own;
        }
    };
    const auto search = [&] {
        for (std::size_t y = 1; y + 1 < height; ++y) {
            s8* const row = image + y * pitch;
            s32 near = -1;       // the last border on this row
            bool inside = false; // an outer border, for a search that ignores holes
            for (std::size_t x = 1; (x = nextChange(row, x, width)) < width; ++x) {
                const s8 before = row[x - 1];
                if (before != 0) inside = before > 0;
                if (nested && std::abs(before) == 2) near = owners[row + x - 1 - image];
                const bool hole = borders != Borders::outer && row[x] == 0 && before > 0;
                if (!hole && (row[x] != 1 || before != 0 || (borders == Borders::outer && inside))) continue;
                if (count == out.capacity) return;
                const u32 start = used;
                if (!follow(row + x - hole, u32(x) - hole, u32(y), hole ? 0 : 4)) return;
                out.starts[count] = out.points + start, out.lengths[count] = (used - start) / 2;
                if (nested) {
                    out.holes[count] = hole;
                    if (near < 0 || (!hole && borders == Borders::levels)) link(-1);
                    else link(out.holes[near] == hole ? out.links[near].parent : near);
                } else if (borders == Borders::outer) link(-1);
                ++count;
            }
        }
    };
    search();
    *out.count = count;
    if (borders == Borders::all) return;
    for (u32 i = 0; i < count; ++i) {
        const s32 parent = out.links[i].parent;
        if (i == 0 || (parent >= 0 && out.links[parent].child == s32(i))) out.links[i].previous = -1;
    }
}

template <Borders borders> static void find(u8* image, u32 width, u32 height, u32 stride, const Contours& out)
{
    const std::size_t pitch = stride ? stride : width;
    s8* const pixels = reinterpret_cast<s8*>(image);
    *out.count = 0;
    core::word(zelPreProcessu8_)(image, width, height, u32(pitch));
    if (borders == Borders::outer || borders == Borders::all) return trace<borders>(pixels, width, height, pitch, nullptr, out);

    Scratch<s32> owners(pitch * height);
    if (!owners) return logNoMemory("zelFindContours");
    trace<borders>(pixels, width, height, pitch, owners.data(), out);
    for (std::size_t y = 1; y + 1 < height; ++y) // callers see the numbers of the borders, from 2 on, as far as they fit
        forMarked<2>(image + y * pitch, width, [numbers = &owners[y * pitch], row = pixels + y * pitch](std::size_t x) {
            const s8 number = s8(std::min(numbers[x] + 2, 127));
            row[x] = row[x] < 0 ? -number : number;
        });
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

#define FIND_WITH_HOLES(function, borders)                                                                              \
    extern "C" void function(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours, u32* numContours, \
                             u32* holeFlag, u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer,          \
                             u32 pointBufferSize, s32* hierarchy, void*)                                                \
    {                                                                                                                   \
        find<borders>(src, srcWidth, srcHeight, srcStride,                                                              \
                      {maxNumContours, numContours, holeFlag, numContourPoints, contourStartPoints, pointBuffer,        \
                       pointBufferSize, linksIn(hierarchy)});                                                           \
    }
FIND_WITH_HOLES(zelFindContoursCcompu8C, Borders::levels)
FIND_WITH_HOLES(zelFindContoursTreeu8C, Borders::tree)

/// The distances in bytes to a pixel's neighbours, counterclockwise from the right, twice. Only the DSP needs them.
extern "C" void* zelFindContoursAllocateC(u32 srcStride)
{
    const s32 down = s32(srcStride), distances[] = {1, 1 - down, -down, -down - 1, -1, down - 1, down, down + 1};
    auto* const handle = static_cast<s32*>(std::malloc(2 * sizeof distances));
    for (u32 i = 0; handle && i < 16; ++i) handle[i] = distances[i % 8];
    return handle;
}
extern "C" void zelFindContoursDeleteC(void* contourHandle) { std::free(contourHandle); }
