// Fills the region around a pixel.
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include "vision/reference/regions.h"

using namespace zel;

namespace { struct Run { u32 y, left, right; }; }   // without the last column

/// Fills what is connected to a pixel and has its value. With `corners` pixels that touch at a corner are connected. The other
/// pixels become other(source, destination).
template <class Other>
static zelStatus floodFill(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, u32 x, u32 y, u8 value, bool corners,
                           zelConnectedComponent* found, Other other)
{
    // In the map, 0 marks pixels of other values. A pixel goes from open to filled once and never
    // back, which ends the search.
    constexpr u8 open = 1, filled = 2;
    if (found) *found = {};
    if (x >= width || y >= height) return ZELVI_ERROR_BAD_PARAMETER;
    Scratch<u8> map(std::size_t(width) * height);
    // Runs in a row have gaps between them, so a row of 5 pixels holds at most 3. As each is
    // pushed only once, `last` stays within the buffer.
    Scratch<Run> runs((std::size_t(width) + 1) / 2 * height);   // room for every run of the image
    if (!map || !runs) return ZELVI_ERROR_NO_MEMORY;
    const u8 wanted = src.row(y)[x];
    const auto row = [&](std::size_t y) { return map.data() + y * width; };
    // All comparisons with `wanted` are done before the destination changes, so src and dst may be
    // the same image.
    for (std::size_t i = 0; i < height; ++i)
        forEach(width, [=, in = src.row(i), out = row(i)](std::size_t x) { out[x] = in[x] == wanted ? open : 0; });

    // `box` uses a Run for the top row and the columns of the whole region, while `bottom` is its
    // last row, not one past it.
    Run *last = runs.data(), box{y, x, x};
    u32 bottom = y, area = 0;
    /// Fills the run around an open pixel and returns its end.
    const auto take = [&](u32 x, u32 y) {
        u8* const pixels = row(y);
        u32 left = x, right = u32(nextChange(pixels, x + 1, width));
        while (left > 0 && pixels[left - 1] == open) --left;
        // Marked before the run is pushed, so no later search finds it again.
        std::memset(pixels + left, filled, right - left);
        area += right - left;
        box = {std::min(box.y, y), std::min(box.left, left), std::max(box.right, right)}, bottom = std::max(bottom, y);
        *last++ = {y, left, right};
        return right;
    };
    take(x, y);
    while (last != runs.data()) {
        const Run run = *--last;
        // `right` is already one past the run, so 1 more reaches the diagonal neighbour. A run in
        // columns 3 to 5 searches columns 2 to 6 with corners, and 3 to 5 without.
        const u32 end = std::min(run.right + corners, width);
        // Above row 0 the subtraction wraps to the largest u32, which y < height rejects just like
        // the row below the last.
        for (u32 y : {run.y - 1, run.y + 1})
            for (u32 x = run.left - (corners && run.left > 0); y < height && x < end;) {
                // The run found may reach beyond the searched columns on both sides. The search
                // goes on at its end.
                const void* const next = std::memchr(row(y) + x, open, end - x);
                x = next ? take(u32(static_cast<const u8*>(next) - row(y)), y) : end;
            }
    }
    for (std::size_t i = 0; i < height; ++i)
        forEach(width, [=, in = src.row(i), marks = row(i), out = dst.row(i)](std::size_t x) {
            const u8 rest = other(in[x], out[x]);
            out[x] = marks[x] == filled ? value : rest;
        });
    if (found) *found = {area, wanted, box.left, box.y, box.right - box.left, bottom - box.y + 1};
    return ZELVI_SUCCESS;
}

extern "C" void zelFloodfillCommonu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                     u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity, void*)
{
    // Pixels outside the region keep what the destination held. A start outside the image changes
    // no pixel and isn't logged.
    const zelStatus status = floodFill({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, xBegin, yBegin, newVal,
                                       connectivity == 8, cc, [](u8, u8 old) { return old; });
    if (status == ZELVI_ERROR_NO_MEMORY) logNoMemory(__func__);
}
ZEL_SAME(zelFloodfillCommonu8, zelFloodfillCommonu8V)

extern "C" void zelFloodfillSimpleu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                      u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity, void*)
{
    const zelStatus status = floodFill({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, xBegin, yBegin, newVal,
                                       connectivity == 8, cc, [](u8, u8) { return u8{0}; });
    if (status == ZELVI_ERROR_NO_MEMORY) logNoMemory(__func__);
    // floodFill writes no pixels when it fails, so the zeros that otherwise surround a region are
    // written here for the whole image.
    if (status)
        for (u32 y = 0; y < srcHeight; ++y) std::memset(Plane<u8>{dst, dstStride}.row(y), 0, srcWidth);
}
ZEL_SAME(zelFloodfillSimpleu8C, zelFloodfillSimpleu8V)

/// Returns 1 after a fill without a record.
extern "C" zelStatus zelFloodfillMergedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                           u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity)
{
    const zelStatus status = floodFill({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, xBegin, yBegin, newVal,
                                       connectivity == 8, cc, [](u8 source, u8) { return source; });
    // An error takes precedence over the 1.
    return status || cc ? status : zelStatus(1);
}
ZEL_SAME(zelFloodfillMergedu8C, zelFloodfillMergedu8V)
