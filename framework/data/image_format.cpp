#include "framework/data/image_format.h"
#include "framework/base/exception.h"
#include <algorithm>
#include <cstring>
#include <vector>

namespace tvk::openvx {

using enum ImageFormat::ColorModel;

static constexpr ImageFormat formats[] = {
    {U008, numbers, 1, {{1}}, {{0}}},
    {fourCc("S008"), numbers, 1, {{1}}, {{0}}},
    {U016, numbers, 2, {{2}}, {{0}}},
    {S016, numbers, 2, {{2}}, {{0}}},
    {U032, numbers, 4, {{4}}, {{0}}},
    {S032, numbers, 4, {{4}}, {{0}}},
    {fourCc("U064"), numbers, 8, {{8}}, {{0}}},
    {F032, numbers, 4, {{4}}, {{0}}},
    {RGB, rgb, 1, {{3}}, {{0}, {0, 1}, {0, 2}}},
    {RGBX, rgb, 1, {{4}}, {{0}, {0, 1}, {0, 2}, {0, 3}}},
    {fourCc("LRG1"), rgb, 1, {{3}}, {{0, 2}, {0, 1}, {0}}},
    {fourCc("LRG2"), rgb, 1, {{4}}, {{0, 2}, {0, 1}, {0}, {0, 3}}},
    {fourCc("LYU4"), yuv, 1, {{3}}, {{0}, {0, 2}, {0, 1}}},
    {fourCc("LLA0"), lab, 1, {{4}}, {{0}, {0, 1}, {0, 2}}},
    {fourCc("LHS0"), hsv, 1, {{3}}, {{0, 2}, {0, 1}, {0}}},
    {IYUV, yuv, 1, {{1}, {1, 1, 1}, {1, 1, 1}}, {{0}, {1}, {2}}},
    {YUV4, yuv, 1, {{1}, {1}, {1}}, {{0}, {1}, {2}}},
    {fourCc("LYU0"), yuv, 1, {{1}, {1, 1}, {1, 1}}, {{0}, {1}, {2}}},
    {fourCc("LYU1"), yuv, 1, {{1}, {1}, {1}}, {{0}, {1}, {2}}},
    {NV12, yuv, 1, {{1}, {2, 1, 1}}, {{0}, {1}, {1, 1}}},
    {NV21, yuv, 1, {{1}, {2, 1, 1}}, {{0}, {1, 1}, {1}}},
    {fourCc("LYU2"), yuv, 1, {{1}, {2}}, {{0}, {1}, {1, 1}}},
    {fourCc("LYU3"), yuv, 1, {{1}, {2, 1}}, {{0}, {1}, {1, 1}}},
    {UYVY, yuv, 1, {{2}}, {{0, 1}, {0, 0, 1}, {0, 2, 1}}},
    {YUYV, yuv, 1, {{2}}, {{0}, {0, 1, 1}, {0, 3, 1}}},
    {fourCc("LRG6"), rgb, 0, {{2}}, {}},
    {fourCc("LRG7"), rgb, 0, {{2}}, {}},
};

static const ImageFormat* find(u32 code)
{
    const auto found = std::find_if(std::begin(formats), std::end(formats), [=](auto& format) { return format.code == code; });
    return found == std::end(formats) ? nullptr : found;
}

const ImageFormat& imageFormat(u32 code)
{
    const ImageFormat* format = find(code);
    if (!format) throw Exception(VX_ERROR_INVALID_FORMAT, "getImageFormatInfo: unrecognized image format");
    return *format;
}

ImagePlane ImagePlane::part(const rectangle<u32>& region) const
{
    ImagePlane part = *this;
    part.width = region.width / stepX, part.height = region.height / stepY;
    if (data) part.data = at(region.x / stepX, region.y / stepY);
    return part;
}

bool isOnGrid(const ImageFormat& format, const rectangle<u32>& region)
{
    const bool pairs = std::any_of(format.planes.begin(), format.planes.end(), [](auto& plane) { return plane.halfX; }) ||
                       std::any_of(format.channels.begin(), format.channels.end(), [](auto& channel) { return channel.half; });
    const bool twoRows = std::any_of(format.planes.begin(), format.planes.end(), [](auto& plane) { return plane.halfY; });
    return !(pairs && (region.x | region.width) & 1) && !(twoRows && (region.y | region.height) & 1);
}

std::size_t layPlanes(const ImageFormat& format, u32 width, u32 height, u8* memory, ImagePlane (&planes)[4])
{
    std::size_t size = 0;
    std::fill(std::begin(planes), std::end(planes), ImagePlane());
    for (u32 i = 0; i < format.planes.size(); ++i) {
        const u32 index = format.code == fourCc("LYU1") && i ? 3 - i : i; // V lies before U
        const PlaneRule& rule = format.planes.begin()[index];
        ImagePlane& plane = planes[index];
        plane.width = width >> rule.halfX, plane.height = height >> rule.halfY;
        plane.stepX = 1 << rule.halfX, plane.stepY = 1 << rule.halfY;
        plane.strideX = rule.bytes, plane.strideY = (s64(plane.width) * rule.bytes + 7) & ~s64(7);
        plane.data = memory ? memory + size : nullptr;
        std::size_t bytes;
        if (__builtin_mul_overflow(std::size_t(plane.strideY), plane.height, &bytes) ||
            __builtin_add_overflow(size, bytes, &size))
            throw Exception(VX_ERROR_NO_MEMORY, "Image: no memory");
    }
    return size;
}

ImagePlane channelOf(const ImageFormat& format, const ImagePlane* planes, u32 index)
{
    const ChannelRule& rule = format.channels.begin()[index];
    const u32 bytes = format.planes.begin()[rule.plane].bytes;
    ImagePlane channel = planes[rule.plane];
    if (channel.data) channel.data += rule.offset / bytes * channel.strideX + rule.offset % bytes;
    if (rule.half) channel.width /= 2, channel.strideX *= 2, channel.stepX *= 2;
    return channel;
}

std::size_t pixelSize(u32 code, u32 plane)
{
    const ImageFormat* format = find(code);
    return format && plane < format->planes.size() ? format->planes.begin()[plane].bytes : 0;
}

// ---- Copying ---------------------------------------------------------------------------------

static std::uintptr_t addressOf(const ImagePlane& plane) { return reinterpret_cast<std::uintptr_t>(plane.data); }

/// The lowest address of a plane's samples, and that behind the highest one.
static std::pair<std::uintptr_t, std::uintptr_t> extentOf(const ImagePlane& plane, std::size_t bytes)
{
    if (!plane.width || !plane.height) return {};
    const s64 toLastColumn = (plane.width - 1) * plane.strideX, toLastRow = (plane.height - 1) * plane.strideY;
    return {addressOf(plane) + std::min<s64>(toLastColumn, 0) + std::min<s64>(toLastRow, 0),
            addressOf(plane) + std::max<s64>(toLastColumn, 0) + std::max<s64>(toLastRow, 0) + bytes};
}

bool mayOverlap(const ImagePlane& a, std::size_t bytesOfA, const ImagePlane& b, std::size_t bytesOfB)
{
    const auto [startOfA, endOfA] = extentOf(a, bytesOfA);
    const auto [startOfB, endOfB] = extentOf(b, bytesOfB);
    return startOfA < endOfB && startOfB < endOfA;
}

/// The planes come by value, or the compiler would read their fields again after each store.
template <std::size_t bytes> static void copySamples(const ImagePlane from, const ImagePlane to)
{
    for (u32 y = 0; y < to.height; ++y)
        for (u32 x = 0; x < to.width; ++x) std::memcpy(to.at(x, y), from.at(x, y), bytes);
}

/// One channel of interleaved bytes into rows without gaps. With a constant distance the compiler uses vectors.
template <std::size_t distance> static void gatherBytes(const ImagePlane from, const ImagePlane to)
{
    for (u32 y = 0; y < to.height; ++y) {
        const u8* const pixels = from.at(0, y);
        u8* const row = to.at(0, y);
        for (std::size_t x = 0; x < to.width; ++x) row[x] = pixels[distance * x];
    }
}

/// For planes that don't overlap.
static void copyApart(const ImagePlane& from, const ImagePlane& to, std::size_t bytes)
{
    if (from.strideX == s64(bytes) && to.strideX == s64(bytes)) {
        for (u32 y = 0; y < to.height; ++y) std::memcpy(to.at(0, y), from.at(0, y), to.width * bytes);
        return;
    }
    if (bytes == 1 && to.strideX == 1) {
        if (from.strideX == 2) return gatherBytes<2>(from, to);
        if (from.strideX == 3) return gatherBytes<3>(from, to);
        if (from.strideX == 4) return gatherBytes<4>(from, to);
    }
    switch (bytes) {
    case 1: return copySamples<1>(from, to);
    case 2: return copySamples<2>(from, to);
    case 3: return copySamples<3>(from, to);
    case 4: return copySamples<4>(from, to);
    }
    for (u32 y = 0; y < to.height; ++y)
        for (u32 x = 0; x < to.width; ++x) std::memcpy(to.at(x, y), from.at(x, y), bytes);
}

/// For planes with the same strides and no gaps within rows, such as two regions of one image. Each row is read before
/// another one is written over it.
static void moveRows(const ImagePlane& from, const ImagePlane& to, std::size_t bytes)
{
    const bool movesTowardsLastRow = (addressOf(to) > addressOf(from)) == (to.strideY > 0);
    for (u32 i = 0; i < to.height; ++i) {
        const u32 y = movesTowardsLastRow ? to.height - 1 - i : i;
        std::memmove(to.at(0, y), from.at(0, y), to.width * bytes);
    }
}

static void copyThroughBuffer(const ImagePlane& from, const ImagePlane& to, std::size_t bytes)
{
    std::vector<u8> memory(bytes * to.width * to.height);
    const ImagePlane buffer = {memory.data(), to.width, to.height, s64(bytes), s64(bytes * to.width)};
    copyApart(from, buffer, bytes);
    copyApart(buffer, to, bytes);
}

void copyPixels(const ImagePlane& from, const ImagePlane& to, std::size_t bytes)
{
    const ImagePlane read = {from.data, to.width, to.height, from.strideX, from.strideY};
    if (!mayOverlap(read, bytes, to, bytes)) return copyApart(from, to, bytes);
    const bool haveSameRows = from.strideX == s64(bytes) && to.strideX == s64(bytes) && from.strideY == to.strideY;
    if (haveSameRows) moveRows(from, to, bytes);
    else copyThroughBuffer(from, to, bytes);
}

// ---- Filling ---------------------------------------------------------------------------------

static void setSamples(const ImagePlane& plane, u8* sample, std::size_t bytes)
{
    const ImagePlane sameEverywhere = {.data = sample, .strideX = 0, .strideY = 0};
    if (plane.data) copyApart(sameEverywhere, plane, bytes);
}

/// Sample by sample. A value has a byte for each channel of a colour; a number, or a colour whose channels share bytes, stands
/// in it whole.
static void setPixels(const ImageFormat& format, const ImagePlane* planes, vx_pixel_value_t value)
{
    if (format.channels.size() <= 1) return setSamples(planes[0], value.RGBX, format.planes.begin()->bytes);
    for (u32 i = 0; i < format.channels.size(); ++i) setSamples(channelOf(format, planes, i), &value.RGBX[i], 1);
}

/// Whether every byte in the rows of a plane belongs to a channel.
static bool hasSolidRows(const ImageFormat& format, const ImagePlane& plane, std::size_t bytes)
{
    const bool hasSpareByte = format.colorModel == lab; // three channels in four bytes
    return plane.strideX == s64(bytes) && !hasSpareByte;
}

/// Repeats so many samples at the start of a plane with solid rows over all of it.
static void repeatStart(const ImagePlane& plane, u32 samples)
{
    const std::size_t rowBytes = plane.width * std::size_t(plane.strideX);
    for (std::size_t done = samples * std::size_t(plane.strideX); done < rowBytes; done *= 2)
        std::memcpy(plane.data + done, plane.data, std::min(done, rowBytes - done));
    for (u32 y = 1; y < plane.height; ++y) std::memmove(plane.at(0, y), plane.data, rowBytes);
}

void fillPixels(const ImageFormat& format, const ImagePlane (&planes)[4], const vx_pixel_value_t& value)
{
    constexpr u32 period = 2; // in samples: "YUYV" and "UYVY" have U and V in turns
    ImagePlane starts[4];     // what has to be set sample by sample
    bool isRepeated[4] = {};
    for (u32 i = 0; i < format.planes.size(); ++i) {
        const ImagePlane& plane = planes[i];
        starts[i] = plane;
        isRepeated[i] = plane.data && plane.height && hasSolidRows(format, plane, format.planes.begin()[i].bytes);
        if (!isRepeated[i]) continue;
        starts[i].width = std::min(plane.width, period);
        starts[i].height = 1;
    }
    setPixels(format, starts, value);
    for (u32 i = 0; i < format.planes.size(); ++i)
        if (isRepeated[i]) repeatStart(planes[i], starts[i].width);
}

} // namespace tvk::openvx
