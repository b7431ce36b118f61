// Fills the region around a pixel.
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include "vision/reference/segmentation/regions.h"

using namespace zel;

namespace {
struct Run {
    u32 y, left, right; // `right` is the first column behind it
};

/// What becomes of the pixels of the destination that aren't filled.
enum class Others { kept, black, copied };
} // namespace

/// Fills what is connected to a pixel and has its value. With `corners` pixels that touch at a corner are connected. The search
/// reads only the rows of the region and the two beside it. The destination may be the source.
static zelStatus floodFill(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, u32 x, u32 y, u8 value, bool corners,
                           zelConnectedComponent* found, Others others)
{
    constexpr u8 open = 1, filled = 2;
    if (found) *found = {};
    if (x >= width || y >= height) return ZELVI_ERROR_BAD_PARAMETER;
    Scratch<u8> map(std::size_t(width) * height);
    Scratch<Run> runs((std::size_t(width) + 1) / 2 * height); // room for every run of the image
    if (!map || !runs) return ZELVI_ERROR_NO_MEMORY;
    const u8 wanted = src.row(y)[x];
    const auto row = [&](std::size_t y) { return map.data() + y * width; };
    u32 firstMapped = y, endMapped = y; // these rows grow with the region, one by one
    const auto mapRow = [&](u32 y) {
        if (y >= firstMapped && y < endMapped) return;
        forEach(width, [=, in = src.row(y), out = row(y)](std::size_t x) { out[x] = in[x] == wanted ? open : 0; });
        firstMapped = std::min(firstMapped, y);
        endMapped = std::max(endMapped, y + 1);
    };

    Run *last = runs.data(), box{y, x, x};
    u32 bottom = y, area = 0;
    /// Fills the run around an open pixel and returns its end.
    const auto take = [&](u32 x, u32 y) {
        u8* const pixels = row(y);
        u32 left = x, right = u32(nextChange(pixels, x + 1, width));
        while (left > 0 && pixels[left - 1] == open) --left;
        std::memset(pixels + left, filled, right - left);
        area += right - left;
        box = {std::min(box.y, y), std::min(box.left, left), std::max(box.right, right)};
        bottom = std::max(bottom, y);
        *last++ = {y, left, right};
        return right;
    };
    mapRow(y);
    take(x, y);
    for (const Run* run = runs.data(); run != last; ++run) {
        const u32 end = std::min(run->right + corners, width);
        for (const u32 y : {run->y - 1, run->y + 1}) {
            if (y >= height) continue;
            mapRow(y);
            for (u32 x = run->left - (corners && run->left > 0); x < end;) {
                const void* const next = std::memchr(row(y) + x, open, end - x);
                x = next ? take(u32(static_cast<const u8*>(next) - row(y)), y) : end;
            }
        }
    }

    for (std::size_t i = 0; others == Others::black && i < height; ++i) std::memset(dst.row(i), 0, width);
    for (std::size_t i = 0; others == Others::copied && i < height; ++i) std::memmove(dst.row(i), src.row(i), width);
    for (const Run* run = runs.data(); run != last; ++run)
        std::memset(dst.row(run->y) + run->left, value, run->right - run->left);
    if (found) *found = {area, wanted, box.left, box.y, box.right - box.left, bottom - box.y + 1};
    return ZELVI_SUCCESS;
}

extern "C" void zelFloodfillCommonu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                     u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity, void*)
{
    const zelStatus status = floodFill({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, xBegin, yBegin, newVal,
                                       connectivity == 8, cc, Others::kept);
    if (status == ZELVI_ERROR_NO_MEMORY) logNoMemory(__func__);
}
ZEL_SAME(zelFloodfillCommonu8, zelFloodfillCommonu8V)

extern "C" void zelFloodfillSimpleu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                      u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity, void*)
{
    const zelStatus status = floodFill({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, xBegin, yBegin, newVal,
                                       connectivity == 8, cc, Others::black);
    if (status == ZELVI_ERROR_NO_MEMORY) logNoMemory(__func__);
    if (status == ZELVI_ERROR_BAD_PARAMETER) // nothing is filled
        for (u32 y = 0; y < srcHeight; ++y) std::memset(Plane<u8>{dst, dstStride}.row(y), 0, srcWidth);
}
ZEL_SAME(zelFloodfillSimpleu8C, zelFloodfillSimpleu8V)

/// Returns 1 after a fill without a record.
extern "C" zelStatus zelFloodfillMergedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                           u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity)
{
    const zelStatus status = floodFill({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, xBegin, yBegin, newVal,
                                       connectivity == 8, cc, Others::copied);
    return status || cc ? status : zelStatus(1);
}
ZEL_SAME(zelFloodfillMergedu8C, zelFloodfillMergedu8V)
