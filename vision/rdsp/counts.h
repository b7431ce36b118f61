// How many elements an argument holds: exactly those that the function reads or writes.
#pragma once
#include "vision/core/dispatch.h"
#include "vision/core/scratch.h"
#include "vision/rdsp/remote_call.h"
#include "vision/rdsp/suited_calls.h"
#include "vision/reference/mathematics/dct.h"
#include "vision/reference/scaling/long_sides.h"
#include <algorithm>

namespace zel::dsp {

/// No argument holds this many elements, or more. The call is refused before anything is sent, and the CPU does the work.
constexpr u64 refused = u64{INT32_MAX} + 1;
/// What the client functions take: the count, or -1 for one that is refused.
constexpr s32 countOf(u64 count) { return count >= refused ? -1 : s32(count); }
/// An optional array may be missing.
constexpr s32 countOf(const void* data, u64 count) { return data || count >= refused ? countOf(count) : 0; }

/// A product that stops at `refused`. So it doesn't wrap, nor does its sum with another, nor its product with 32 bits.
constexpr u64 area(u64 a, u64 b) { return std::min(std::min(a, refused) * std::min(b, refused), refused); }

/// Records at a distance in bytes from one to the next, the last without its gap.
template <class T> constexpr u64 spaced(u32 stride, u64 record, u64 records)
{
    if (record >= refused || records >= refused) return refused;
    return records ? area(stride / sizeof(T), records - 1) + record : 0;
}
/// The rows of an image in the same way. A stride of 0 stands for no gaps at all. An image without pixels is no work for the
/// DSP, where it would look like a missing one.
template <class T> constexpr u64 image(u32 stride, u64 row, u64 rows)
{
    if (!row || !rows) return refused;
    return stride ? spaced<T>(stride, row, rows) : area(row, rows);
}
/// For functions to which a stride of 0 does not mean that.
template <class T> constexpr u64 strictImage(u32 stride, u64 row, u64 rows)
{
    return stride ? image<T>(stride, row, rows) : refused;
}
constexpr bool samePitch(u32 a, u32 b, u32 packed) { return (a ? a : packed) == (b ? b : packed); }
/// A difference that stops at 0.
constexpr u32 less(u32 a, u32 b) { return a > b ? a - b : 0; }
/// What a border on both sides leaves.
constexpr u32 within(u32 size, u32 border) { return less(less(size, border), border); }
using zel::wholeBlocks;

/// For lists without which nothing goes to the DSP.
constexpr u64 some(s32 count, u32 each = 1) { return count > 0 ? area(count, each) : refused; }
/// One more than the largest of the indexes from `first` to before `end`.
inline u64 reach(const s32* indexes, s64 first, s64 end)
{
    s32 largest = -1;
    for (s64 i = first; i < end; ++i) {
        if (!indexes || i < 0 || indexes[i] < 0) return refused;
        largest = std::max(largest, indexes[i]);
    }
    return u64(largest + s64{1});
}

/// A sample of at most 101 indexes.
constexpr s64 sampleEnd(s32 first, s32 last) { return std::min(first + s64{100}, s64{last}) + 1; }
constexpr bool isTurn(zelRotateDegree degree) { return degree >= ZELVI_ROTATE_90 && degree <= ZELVI_ROTATE_270; }

/// Bytes of an image of 8x8 luma blocks, h x v of them with two chroma blocks.
constexpr u64 mcus(u64 width, u64 height, u32 h, u32 v)
{
    return area((width + 8 * h - 1) / (8 * h), (height + 8 * v - 1) / (8 * v)) * 64 * (h * v + 2);
}
/// A plane, 1 to 3, of an image to take a channel from.
constexpr u64 plane(zelImageFormat format, u32 number, u32 stride, u32 width, u32 height)
{
    constexpr u32 channels[] = {3, 4, 1, 1, 2, 2, 1, 1}; // bytes of a pixel in the first plane, by format
    if (format >= std::size(channels)) return refused;
    const bool second = number > 1, halfColumns = second && format == ZELVI_FORMAT_IYUV;
    const bool halfRows = halfColumns || (second && (format == ZELVI_FORMAT_NV12 || format == ZELVI_FORMAT_NV21));
    return image<u8>(stride, u64{channels[format]} * (halfColumns ? width / 2 : width), halfRows ? height / 2 : height);
}
/// What comes of a channel of such an image. Chroma may have a sample for two columns, and for two rows.
constexpr u64 samples(zelImageFormat format, zelChannelType channel, u32 stride, u32 width, u32 height)
{
    const bool isLuma = channel == ZELVI_CHANNEL_0 || channel == ZELVI_CHANNEL_Y;
    const bool isWhole = isLuma || format <= ZELVI_FORMAT_RGBA || format == ZELVI_FORMAT_YUV4;
    const bool hasAllRows = isWhole || format == ZELVI_FORMAT_UYVY || format == ZELVI_FORMAT_YUYV;
    return image<u8>(stride ? stride : width, isWhole ? width : width / 2, hasAllRows ? height : height / 2);
}

/// Where chroma is halved: whether the last column of an odd width and the last row of an odd height have any.
struct OddChroma {
    bool lastColumn, lastRow;
};
inline constexpr OddChroma roundedDown{.lastColumn = false, .lastRow = false};
inline constexpr OddChroma rowsRoundedUp{.lastColumn = false, .lastRow = true};
inline constexpr OddChroma roundedUp{.lastColumn = true, .lastRow = true};

// The format is 444, 422 or 420.
constexpr u32 chromaWidth(u32 format, OddChroma odd, u32 width) { return format == 444 ? width : (width + odd.lastColumn) / 2; }
constexpr u32 chromaHeight(u32 format, OddChroma odd, u32 height)
{
    return format == 420 ? (height + odd.lastRow) / 2 : height;
}
/// What a stride of 0 stands for when the chroma comes in pairs.
constexpr u32 pairsPitch(u32 format, u32 width) { return format == 444 ? 2 * width : width; }
/// A row of chroma in pairs. Rows of an odd width may end within the last pair.
constexpr u64 pairs(u32 format, OddChroma odd, u32 stride, u32 width)
{
    if (format == 444) return u64{2} * width;
    return odd.lastColumn && stride <= width ? width : (u64{width} + odd.lastColumn) / 2 * 2;
}
/// All rows of chroma in pairs.
constexpr u64 chromaPairs(u32 format, OddChroma odd, u32 stride, u32 width, u32 height)
{
    return image<u8>(stride ? stride : pairsPitch(format, width), pairs(format, odd, stride, width),
                     chromaHeight(format, odd, height));
}

/// Places of 16x16 blocks along one side of an image, every `step` pixels from `begin` to `end`.
constexpr u64 places(u64 begin, u64 end, u64 step, u32 size)
{
    if (!step || size < 16) return 0;
    const u64 first = begin / step * step, last = std::min<u64>((end + step - 1) / step * step, size - 16);
    return last < first ? 0 : (last - first) / step + 1;
}
/// The pixels up to the right and lower neighbours of a rectangle that leaves out the image's first two rows and columns. An
/// empty one may lie anywhere, and has none.
constexpr u64 upTo(u32 stride, u32 left, u32 top, u32 width, u32 height)
{
    if (!width || !height) return 0;
    return area(stride, std::max(top, 2u)) + area(stride, height) + std::max(left, 2u) + width;
}

/// A block for depth fusion has 9x9x9 voxels of two 16-bit numbers.
inline constexpr u32 voxelBlockCount = 2 * 9 * 9 * 9, voxelBlockBytes = voxelBlockCount * sizeof(s16);
/// Voxel blocks lie where their records say.
inline u64 voxelsOf(const zelDepthFusionBlockConfig* blocks, u32 count, u32 stride)
{
    u64 furthest = 0;
    for (u32 i = 0; i < count; ++i) furthest = std::max<u64>(furthest, blocks[i].dataIndex);
    return count ? area(furthest, stride / sizeof(s16)) + voxelBlockCount : 0;
}

// ---- Arguments that the DSP gets as records, for the time of a call ---------------------------

inline CorrespondenceSet describe(const zelPointCorrespondenceSet& c)
{
    return {c.from,
            countOf(c.from, area(c.fromStride, c.numCorrespondences)),
            c.to,
            countOf(c.to, area(c.toStride, c.numCorrespondences)),
            c.fromStride,
            c.toStride,
            c.numCorrespondences,
            c.indices,
            countOf(c.indices, c.numIndices),
            c.numIndices};
}

/// The memory of a level. `pixel` is the size of a pixel in bytes, here and below.
inline u64 bytesOf(const zelPyramidLevel_v2& level, u32 pixel)
{
    return image<u8>(level.stride, area(pixel, level.width), level.height);
}
inline u64 bytesOf(const zelPyramidLevel& level, u32 pixel) { return image<u8>(0, area(pixel, level.width), level.height); }

inline PyramidLevel describe(const zelPyramidLevel_v2& level, u32 pixel)
{
    return {static_cast<u8*>(level.ptr), countOf(level.ptr, bytesOf(level, pixel)), level.width, level.height,
            level.stride ? level.stride : pixel * level.width};
}
inline PyramidLevel describe(const zelPyramidLevel& level, u32 pixel)
{
    return describe(zelPyramidLevel_v2{level.ptr, level.width, level.height, 0}, pixel);
}

/// The count, if the first level has the size of the first image and each further one half the size before it. Else -1.
inline s64 halves(const zelPyramidLevel* images, const zelPyramidLevel* levels, u32 count)
{
    u32 width = count ? images->width : 0, height = count ? images->height : 0;
    for (u32 i = 0; i < count; ++i, width /= 2, height /= 2)
        if (levels[i].width != width || levels[i].height != height) return -1;
    return count;
}

/// The levels of a pyramid.
struct Levels {
    static constexpr s64 most = 64;
    PyramidLevel records[most];

    template <class Level> Levels(const Level* pyramid, s64 count, u32 pixel)
    {
        for (s64 i = 0; i < std::min(count, most); ++i) records[i] = describe(pyramid[i], pixel);
    }
    /// The image itself takes the place of level 0.
    template <class Level>
    Levels(const Level* pyramid, s64 count, const zelPyramidLevel_v2& image) : Levels(pyramid, count, sizeof(u8))
    {
        records[0] = describe(image, sizeof(u8));
    }
    static constexpr s32 count(s64 wanted) { return wanted >= 0 && wanted <= most ? s32(wanted) : -1; }
};

/// Where contours begin, as indexes into the buffer of their points.
struct Starts {
    Scratch<u32> indexes;

    Starts(const u32* const* starts, const u32* points, u32 count) : indexes(count)
    {
        for (u32 i = 0; indexes && i < count; ++i) indexes[i] = u32(starts[i] - points);
    }
    static s32 count(const u32* const* starts, const u32* points, u32 count, u32 size)
    {
        const auto inside = [=](const u32* start) { return start >= points && start < points + size; };
        return std::all_of(starts, starts + count, inside) ? countOf(count) : -1;
    }
};

/// Vectors that lie anywhere in memory.
template <class T> struct Vectors {
    static constexpr u32 most = bufferLimit - 5; // a call has five other inputs
    Vector<T> records[most];

    Vectors(const T* const* vectors, u32 length, u32 count)
    {
        for (u32 i = 0; i < std::min(count, most); ++i) records[i] = {vectors[i], countOf(vectors[i], length)};
    }
    static constexpr s32 count(u32 wanted) { return wanted <= most ? s32(wanted) : -1; }
};

} // namespace zel::dsp
