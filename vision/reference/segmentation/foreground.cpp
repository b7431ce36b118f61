// Parts of a frame that differ from the background, found from tables of sums; and the clean-up of their masks.
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "vision/reference/arithmetic/integral.h"
#include "vision/reference/segmentation/contours.h"
#include "zel/zel.h"
#include <cstdlib>
#include <cstring>

using namespace zel;

/// The tables of a 4:2:0 image, as zelIntegrateImageYCbCr420PseudoPlanaru8 makes them. Strides are in elements.
struct Tables {
    Plane<const u32> y, cb, cr;
};
struct BlockSums {
    s32 y, cb, cr;
};

static BlockSums sumsOf(const Tables& image, u32 x, u32 y, u32 width, u32 height)
{
    const auto sum = [](Plane<const u32> table, u32 x, u32 y, u32 width, u32 height) {
        return s32(itvkGetIntegralValue(table.data, table.stride / 4, x, x + width - 1, y, y + height - 1));
    };
    return {sum(image.y, x, y, width, height), sum(image.cb, x / 2, y / 2, width / 2, height / 2),
            sum(image.cr, x / 2, y / 2, width / 2, height / 2)};
}

/// Whether a block is like one near its place in the background. The search runs along a diagonal, to and fro and ever further.
static bool isKnown(const BlockSums& block, const Tables& background, s32 x, s32 y, s32 lastX, s32 lastY, u32 width, u32 height,
                    s32 scale, s32 limitY)
{
    const auto matches = [&] {
        if (x < 0 || y < 0 || x > lastX || y > lastY) return false;
        const BlockSums other = sumsOf(background, x, y, width, height);
        const auto near = [](s32 a, s32 b, s32 limit) { return std::abs(a - b) < limit; };
        return near(block.y, other.y, limitY) && near(block.cb, other.cb, limitY / 4) && near(block.cr, other.cr, limitY / 4);
    };
    for (s32 round = 1; round <= 7; ++round)
        for (s32 i = 0, step = round % 2 ? scale : -scale; i < round; ++i) {
            x += 4 * step;
            if (matches()) return true;
            y += step;
            if (matches()) return true;
        }
    return false;
}

/// Looks at blocks of 4 x 4 cells of the mask first, and closer only where these differ.
extern "C" void zelFindForegroundIntegrateImageYCbCr420u32C(const u32* bgIntegralY, const u32* bgIntegralCb,
                                                            const u32* bgIntegralCr, const u32* fgIntegralY,
                                                            const u32* fgIntegralCb, const u32* fgIntegralCr, u32 srcWidth,
                                                            u32 srcHeight, u32 integralYStride, u32 integralCbStride,
                                                            u32 integralCrStride, u8* outputMask, u32 outputWidth,
                                                            u32 outputHeight, u32 outputMaskStride, f32 threshold)
{
    if (!outputMask) return;
    const Plane<u8> mask{outputMask, outputMaskStride};
    for (u32 y = 0; y < outputHeight; ++y) std::fill_n(mask.row(y), outputWidth, 0);
    const u32 cellWidth = outputWidth ? srcWidth / outputWidth : 0, cellHeight = outputHeight ? srcHeight / outputHeight : 0;
    if (!cellWidth || !cellHeight) return;

    const Tables background{{bgIntegralY, integralYStride}, {bgIntegralCb, integralCbStride}, {bgIntegralCr, integralCrStride}};
    const Tables frame{{fgIntegralY, integralYStride}, {fgIntegralCb, integralCbStride}, {fgIntegralCr, integralCrStride}};
    const f32 base = f32(cellWidth * cellHeight) * threshold;
    for (const u32 scale : {4, 2, 1}) {
        const u32 width = cellWidth * scale, height = cellHeight * scale;
        if (width > srcWidth || height > srcHeight) continue;
        const u32 across = srcWidth / width, down = srcHeight / height;
        const s32 limit = toInt(base * scale * scale) / s32(scale);
        const auto isForeground = [&](u32 column, u32 row) {
            if (scale == 1 && (row < 2 || column < 2 || row + 2 >= down || column + 2 >= across)) return false;
            const u32 x = column * width, y = row * height;
            return !isKnown(sumsOf(frame, x, y, width, height), background, x, y, srcWidth - width, srcHeight - height, width,
                            height, scale, limit);
        };
        // The frame may have room for more blocks than the mask.
        for (u32 row = 0; row < down && row * scale < outputHeight; ++row)
            for (u32 column = 0; column < across && column * scale < outputWidth; ++column) {
                const u32 left = column * scale, top = row * scale;
                if (scale != 4 && !mask.row(top)[left]) continue;
                const u8 mark = isForeground(column, row) ? 255 : 0;
                for (u32 y = top; y < std::min(top + scale, outputHeight); ++y)
                    std::fill_n(mask.row(y) + left, std::min(scale, outputWidth - left), mark);
            }
    }
}

// ---- Clean-up --------------------------------------------------------------------------------

/// Moves the outer contours with enough points to the front, linked in a row. Returns their number.
static u32 keepLongContours(u32 count, u32 minPoints, u32* lengths, u32** starts, Link* links)
{
    u32 kept = 0;
    for (u32 i = 0; i < count; ++i) {
        if (lengths[i] < minPoints) continue;
        lengths[kept] = lengths[i];
        starts[kept] = starts[i];
        links[kept] = {.next = s32(kept) + 1, .previous = s32(kept) - 1, .child = -1, .parent = -1};
        ++kept;
    }
    if (kept) links[kept - 1].next = -1;
    return kept;
}

/// Rows have no gaps. False when there is no memory, and then the pixels are spoilt.
static bool cleanUp(u8* pixels, u32 width, u32 height, u32 minPoints)
{
    const std::size_t most = std::size_t(width / 2) * (height / 2), entries = std::size_t{8} * width * height;
    Scratch<u32> lengths(most), points(entries);
    Scratch<u32*> starts(most);
    Scratch<Link> links(most);
    if (!lengths || !points || !starts || !links) return false;
    void* const handle = zelFindContoursAllocate(width);
    if (!handle) return false;

    const MemoryWatch memory;
    u32 count = 0;
    zelFindContoursExternalu8(pixels, width, height, width, u32(most), &count, lengths.data(), starts.data(), points.data(),
                              u32(std::min<std::size_t>(entries, ~0u)), &links[0].next, handle);
    zelFindContoursDelete(handle);
    const u32 kept = keepLongContours(count, minPoints, lengths.data(), starts.data(), links.data());

    constexpr s32 filled = 0; // as a thickness
    std::memset(pixels, 0, std::size_t{width} * height);
    zelDrawContouru8C(pixels, width, height, width, kept, nullptr, lengths.data(), starts.data(), 0, nullptr, &links[0].next, 0,
                      filled, 255, 0);
    return !memory.sawRefusal();
}

/// Keeps the outer contours with enough points, and fills them. It works on a copy, since memory may run out until the end.
extern "C" void zelSegmentFGMasku8C(u8* mask, u32 srcWidth, u32 srcHeight, u32 srcStride, u32, u32 minPoints)
{
    const Scratch<u8> pixels(std::size_t{srcWidth} * srcHeight);
    if (!pixels) return logNoMemory(__func__);
    const Plane<u8> original{mask, srcStride ? srcStride : srcWidth}, copy{pixels.data(), srcWidth};
    for (u32 y = 0; y < srcHeight; ++y) std::copy_n(original.row(y), srcWidth, copy.row(y));
    if (!cleanUp(copy.data, srcWidth, srcHeight, minPoints)) return logNoMemory(__func__);
    for (u32 y = 0; y < srcHeight; ++y) std::copy_n(copy.row(y), srcWidth, original.row(y));
}
