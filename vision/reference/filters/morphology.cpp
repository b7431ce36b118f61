// The darkest or the brightest pixel of the square around each one. What lies beyond the image doesn't count.
#include "vision/reference/filters/morphology.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/filters.h"

using namespace zel;

/// Replaces each entry by the extreme of `length` entries from it on, in a few steps that each double the reach. An entry is a
/// run of `bytes` that are treated alike. Returns the one of the two buffers that holds the result.
template <auto pick> static u8* extremes(u8* from, u8* to, std::size_t entries, std::size_t length, std::size_t bytes)
{
    const auto join = [&](std::size_t ahead) {
        entries -= ahead;
        const u8* const later = from + ahead * bytes;
        forEach(entries * bytes, [from, later, to](std::size_t i) { to[i] = pick(from[i], later[i]); });
        std::swap(from, to);
    };
    std::size_t reach = 1;
    for (; 2 * reach <= length; reach *= 2) join(reach);
    if (reach < length) join(length - reach);
    return from;
}

/// For windows of any size, and also in place. `neutral` is the pixel that `pick` never prefers.
template <auto pick, u8 neutral>
static zelStatus extremeOfLarge(Plane<const u8> src, std::size_t width, std::size_t height, std::size_t size, Plane<u8> dst)
{
    constexpr std::size_t group = 64; // columns that go down together
    const std::size_t across = std::min(size / 2, width - 1), down = std::min(size / 2, height - 1);
    const std::size_t columns = width + 2 * across, rows = height + 2 * down, most = std::max(columns, rows * group);
    Scratch<u8> first(most), second(most);
    if (!first || !second) return ZELVI_ERROR_NO_MEMORY;

    for (std::size_t x = 0; x < width; x += group) {
        const std::size_t count = std::min(group, width - x);
        std::fill_n(first.data(), rows * group, neutral);
        for (std::size_t y = 0; y < height; ++y) std::copy_n(src.row(y) + x, count, &first[(y + down) * group]);
        const u8* const found = extremes<pick>(first.data(), second.data(), rows, 2 * down + 1, group);
        for (std::size_t y = 0; y < height; ++y) std::copy_n(found + y * group, count, dst.row(y) + x);
    }
    for (std::size_t y = 0; y < height; ++y) {
        std::fill_n(first.data(), columns, neutral);
        std::copy_n(dst.row(y), width, &first[across]);
        std::copy_n(extremes<pick>(first.data(), second.data(), columns, 2 * across + 1, 1), width, dst.row(y));
    }
    return ZELVI_SUCCESS;
}

/// For windows of so many pixels each way. The nearest pixel of the image lies in the window anyway, so it can stand for what
/// is beyond.
template <auto pick, std::size_t size>
static zelStatus extremeOfSmall(Plane<const u8> src, std::size_t width, std::size_t height, Plane<u8> dst)
{
    filter<Extreme<pick, size>>(src, width, height, dst, ZELVI_BORDER_REPLICATE);
    return ZELVI_SUCCESS;
}

/// A window of even size counts as the next odd one.
template <auto pick, u8 neutral>
static zelStatus extreme(Plane<const u8> src, std::size_t width, std::size_t height, std::size_t size, Plane<u8> dst)
{
    if (width == 0 || height == 0) return ZELVI_SUCCESS;
    const bool isInPlace = src.data == dst.data;
    switch (isInPlace ? 0 : size / 2) {
    case 1: return extremeOfSmall<pick, 3>(src, width, height, dst);
    case 2: return extremeOfSmall<pick, 5>(src, width, height, dst);
    case 3: return extremeOfSmall<pick, 7>(src, width, height, dst);
    case 4: return extremeOfSmall<pick, 9>(src, width, height, dst);
    default: return extremeOfLarge<pick, neutral>(src, width, height, size, dst);
    }
}

/// A constant border counts. Any other is like none.
template <auto pick>
static zelStatus extreme3x3(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, zelBorderType border, u8 value)
{
    filter<Extreme<pick, 3>>(src, width, height, dst, border == ZELVI_BORDER_CONSTANT ? border : ZELVI_BORDER_REPLICATE, value);
    return ZELVI_SUCCESS;
}

// ---- Erosion ---------------------------------------------------------------------------------

extern "C" zelStatus zelFilterErode3x3u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                             zelBorderType borderType, u8 borderValue)
{
    return extreme3x3<smaller>({src, srcStride}, width, height, {dst, dstStride}, borderType, borderValue);
}
ZEL_SAME(zelFilterErode3x3u8_v3C, zelFilterErode3x3u8_v3V)

extern "C" void zelFilterErode3x3u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelFilterErode3x3u8_v3C(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_REPLICATE, 0);
}
ZEL_SAME(zelFilterErode3x3u8C, zelFilterErode3x3u8V)

extern "C" zelStatus zelFilterErodeNxNu8C(const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride)
{
    return extreme<smaller, 255>({src, srcStride}, width, height, N, {dst, dstStride});
}
ZEL_SAME(zelFilterErodeNxNu8C, zelFilterErodeNxNu8V)
ZEL_SAME(zelFilterErodeNxNu8C, zelFilterErodeNxNu8V_New)
ZEL_SAME(zelFilterErodeNxNu8C, zelFilterErodeNxNu8V_Old)

// ---- Dilation --------------------------------------------------------------------------------

extern "C" zelStatus zelFilterDilate3x3u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              zelBorderType borderType, u8 borderValue)
{
    return extreme3x3<larger>({src, srcStride}, width, height, {dst, dstStride}, borderType, borderValue);
}
ZEL_SAME(zelFilterDilate3x3u8_v3C, zelFilterDilate3x3u8_v3V)

extern "C" void zelFilterDilate3x3u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelFilterDilate3x3u8_v3C(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_REPLICATE, 0);
}
ZEL_SAME(zelFilterDilate3x3u8C, zelFilterDilate3x3u8V)

extern "C" zelStatus zelFilterDilateNxNu8C(const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride)
{
    return extreme<larger, 0>({src, srcStride}, width, height, N, {dst, dstStride});
}
ZEL_SAME(zelFilterDilateNxNu8C, zelFilterDilateNxNu8V)
ZEL_SAME(zelFilterDilateNxNu8C, zelFilterDilateNxNu8V_New)
ZEL_SAME(zelFilterDilateNxNu8C, zelFilterDilateNxNu8V_Old)
