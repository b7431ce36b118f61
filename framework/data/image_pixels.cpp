#include "framework/data/image_pixels.h"
#include <algorithm>
#include <cstring>
#include <vector>

namespace tvk::openvx {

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
    if (format.channels.size() <= 1) return setSamples(planes[0], reinterpret_cast<u8*>(&value), format.planes.begin()->bytes);
    for (u32 i = 0; i < format.channels.size(); ++i) setSamples(channelOf(format, planes, i), &value.RGBX[i], 1);
}

/// Whether every byte in the rows of a plane belongs to a channel.
static bool hasSolidRows(const ImageFormat& format, const ImagePlane& plane, std::size_t bytes)
{
    const bool hasSpareByte = format.colorModel == ImageFormat::lab; // three channels in four bytes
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
