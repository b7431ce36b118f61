/*
 * Keeps one table row for each image format and derives the layout in memory from it. layPlanes
 * turns a row's plane rules into sizes, strides and addresses. channelOf then narrows such planes
 * to one channel by the channel rules, and ImagePlane::part cuts out a region, whose edges
 * isOnGrid can check beforehand. The table is constant and the functions keep no state between
 * calls.
 */
#include "framework/data/image_format.h"
#include "VX/vx_ext_orv.h"
#include "framework/base/exception.h"
#include <algorithm>

namespace tvk::openvx {

using enum ImageFormat::ColorModel;

// Planes, by the bytes of a sample.
static constexpr PlaneRule full(u8 bytes) { return {.bytes = bytes}; }
static constexpr PlaneRule halfWidth(u8 bytes) { return {.bytes = bytes, .halfX = true}; }
static constexpr PlaneRule halfSize(u8 bytes) { return {.bytes = bytes, .halfX = true, .halfY = true}; }

// In "YUYV" the bytes of two pixels are Y, U, Y, V, and a sample has two of them. U at offset 1 is
// in sample 0; V at offset 3 is past that sample, in sample 1.
constexpr bool inTurns = true; // U and V share a place, each in every other sample

// Each row: the code, the colour model, the bytes of a value, the planes, and for each channel its plane and offset.
// clang-format off
static constexpr ImageFormat formats[] = {
    {U008,                     numbers, 1, {full(1)},                             {{0, 0}}},
    {VX_DF_IMAGE_ORV_S8,       numbers, 1, {full(1)},                             {{0, 0}}},
    {U016,                     numbers, 2, {full(2)},                             {{0, 0}}},
    {S016,                     numbers, 2, {full(2)},                             {{0, 0}}},
    {U032,                     numbers, 4, {full(4)},                             {{0, 0}}},
    {S032,                     numbers, 4, {full(4)},                             {{0, 0}}},
    {VX_DF_IMAGE_ORV_U64,      numbers, 8, {full(8)},                             {{0, 0}}},
    {F032,                     numbers, 4, {full(4)},                             {{0, 0}}},
    {RGB,                      rgb,     1, {full(3)},                             {{0, 0}, {0, 1}, {0, 2}}},
    {RGBX,                     rgb,     1, {full(4)},                             {{0, 0}, {0, 1}, {0, 2}, {0, 3}}},
    {VX_DF_IMAGE_ORV_BGR,      rgb,     1, {full(3)},                             {{0, 2}, {0, 1}, {0, 0}}},
    {VX_DF_IMAGE_ORV_BGRA,     rgb,     1, {full(4)},                             {{0, 2}, {0, 1}, {0, 0}, {0, 3}}},
    {VX_DF_IMAGE_ORV_YVU,      yuv,     1, {full(3)},                             {{0, 0}, {0, 2}, {0, 1}}},
    {VX_DF_IMAGE_ORV_LAB,      lab,     1, {full(4)},                             {{0, 0}, {0, 1}, {0, 2}}},
    {VX_DF_IMAGE_ORV_HSV,      hsv,     1, {full(3)},                             {{0, 2}, {0, 1}, {0, 0}}},
    {IYUV,                     yuv,     1, {full(1), halfSize(1), halfSize(1)},   {{0, 0}, {1, 0}, {2, 0}}},
    {YUV4,                     yuv,     1, {full(1), full(1), full(1)},           {{0, 0}, {1, 0}, {2, 0}}},
    {VX_DF_IMAGE_ORV_YUV422P,  yuv,     1, {full(1), halfWidth(1), halfWidth(1)}, {{0, 0}, {1, 0}, {2, 0}}},
    {VX_DF_IMAGE_ORV_YVU444P,  yuv,     1, {full(1), full(1), full(1)},           {{0, 0}, {1, 0}, {2, 0}}},
    {NV12,                     yuv,     1, {full(1), halfSize(2)},                {{0, 0}, {1, 0}, {1, 1}}},
    {NV21,                     yuv,     1, {full(1), halfSize(2)},                {{0, 0}, {1, 1}, {1, 0}}},
    {VX_DF_IMAGE_ORV_YUV444SP, yuv,     1, {full(1), full(2)},                    {{0, 0}, {1, 0}, {1, 1}}},
    {VX_DF_IMAGE_ORV_YUV422SP, yuv,     1, {full(1), halfWidth(2)},               {{0, 0}, {1, 0}, {1, 1}}},
    {UYVY,                     yuv,     1, {full(2)},                             {{0, 1}, {0, 0, inTurns}, {0, 2, inTurns}}},
    {YUYV,                     yuv,     1, {full(2)},                             {{0, 0}, {0, 1, inTurns}, {0, 3, inTurns}}},
    {VX_DF_IMAGE_ORV_BGR565,   rgb,     0, {full(2)},                             {}},
    {VX_DF_IMAGE_ORV_RGB565,   rgb,     0, {full(2)},                             {}},
};
// clang-format on

static const ImageFormat* find(u32 code)
{
    const auto found = std::find_if(std::begin(formats), std::end(formats), [=](auto& format) { return format.code == code; });
    return found == std::end(formats) ? nullptr : found;
}

// The reference points into the static table, so it stays valid and callers may keep it.
const ImageFormat& imageFormat(u32 code)
{
    const ImageFormat* format = find(code);
    if (!format) throw Exception(VX_ERROR_INVALID_FORMAT, "getImageFormatInfo: unrecognized image format");
    return *format;
}

// The region counts in pixels and the steps turn it into samples. With steps of 2, the region at
// (4, 2) of 8 x 6 pixels starts at sample (2, 1) and has 4 x 3 samples. Strides and steps stay as
// they are, so a part can be cut again, with coordinates from its own corner. The region must lie
// within the plane, as its size isn't compared.
ImagePlane ImagePlane::part(const rectangle<u32>& region) const
{
    ImagePlane part = *this;
    part.width = region.width / stepX;
    part.height = region.height / stepY;
    if (data) part.data = at(region.x / stepX, region.y / stepY);
    return part;
}

bool isOnGrid(const ImageFormat& format, const rectangle<u32>& region)
{
    // "YUYV" and "UYVY" have a single full plane, so only their channel rules show that pixels
    // share U and V in pairs.
    const bool pairs = std::any_of(format.planes.begin(), format.planes.end(), [](auto& plane) { return plane.halfX; }) ||
                       std::any_of(format.channels.begin(), format.channels.end(), [](auto& channel) { return channel.half; });
    const bool twoRows = std::any_of(format.planes.begin(), format.planes.end(), [](auto& plane) { return plane.halfY; });
    // The lowest bit of the OR is set when either number is odd: x = 2 and width = 3 give 3, which
    // is off the grid.
    return !(pairs && (region.x | region.width) & 1) && !(twoRows && (region.y | region.height) & 1);
}

// For NV12 with 6 x 4 pixels, the first plane has rows of 6 bytes, padded to 8, and takes 32
// bytes. The second has 3 x 2 samples of 2 bytes, again in rows of 8, and starts at byte 32. The
// result is 48.
std::size_t layPlanes(const ImageFormat& format, u32 width, u32 height, u8* memory, ImagePlane (&planes)[4])
{
    constexpr s64 rowAlignment = 8; // bytes
    std::size_t size = 0;
    // Entries that the format doesn't use end up empty, whatever the caller's array held before.
    std::fill(std::begin(planes), std::end(planes), ImagePlane());
    for (u32 i = 0; i < format.planes.size(); ++i) {
        // Only the order in memory changes, 0, 2, 1; planes[1] is still U, as the channel rules
        // expect.
        const u32 index = format.code == VX_DF_IMAGE_ORV_YVU444P && i > 0 ? 3 - i : i; // V lies before U
        const PlaneRule& rule = format.planes.begin()[index];
        ImagePlane& plane = planes[index];
        plane.width = width >> rule.halfX;
        plane.height = height >> rule.halfY;
        plane.stepX = 1 << rule.halfX;
        plane.stepY = 1 << rule.halfY;
        plane.strideX = rule.bytes;
        // Rounds up to a multiple of 8: 10 samples of 3 bytes are 30, and (30 + 7) & ~7 is 32. The
        // cast comes first so that the product is formed in 64 bits.
        plane.strideY = (s64(plane.width) * rule.bytes + rowAlignment - 1) & ~(rowAlignment - 1);
        // Here size is still the sum of the planes laid so far, so this has to precede the
        // addition below.
        plane.data = memory ? memory + size : nullptr;
        // Programs learn from 32 bits how far the next row is.
        const bool hasFarRows = plane.height > 1 && plane.strideY > INT32_MAX;
        std::size_t bytes;
        // The condition also does the arithmetic: it sets bytes, then adds them to size. A wrapped
        // result is never returned, because the throw follows at once.
        if (hasFarRows || __builtin_mul_overflow(std::size_t(plane.strideY), plane.height, &bytes) ||
            __builtin_add_overflow(size, bytes, &size))
            throw Exception(VX_ERROR_NO_MEMORY, "Image: no memory");
    }
    return size;
}

// The index must be below the number of listed channels, which is 0 for formats whose channels
// share bytes.
ImagePlane channelOf(const ImageFormat& format, const ImagePlane* planes, u32 index)
{
    const ChannelRule& rule = format.channels.begin()[index];
    const u32 bytes = format.planes.begin()[rule.plane].bytes;
    ImagePlane channel = planes[rule.plane];
    // An offset beyond one sample is split, since strideX may be larger than the sample. V of
    // "YUYV" has offset 3 with 2 bytes a sample: one stride plus 1 byte, which is 3 for a stride
    // of 2 but 5 for a stride of 4.
    if (channel.data) channel.data += rule.offset / bytes * channel.strideX + rule.offset % bytes;
    // Comes after the address, which needs the undoubled stride. Doubling stepX as well lets
    // part() divide pixel coordinates correctly for this channel.
    if (rule.half) {
        channel.width /= 2;
        channel.strideX *= 2;
        channel.stepX *= 2;
    }
    return channel;
}

// Unlike imageFormat, this doesn't throw for an unknown code but returns 0.
std::size_t pixelSize(u32 code, u32 plane)
{
    const ImageFormat* format = find(code);
    return format && plane < format->planes.size() ? format->planes.begin()[plane].bytes : 0;
}

} // namespace tvk::openvx
