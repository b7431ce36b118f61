#include "framework/data/image_format.h"
#include "framework/base/exception.h"
#include <algorithm>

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

} // namespace tvk::openvx
