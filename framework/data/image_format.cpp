#include "framework/data/image_format.h"
#include "framework/base/exception.h"
#include <algorithm>

namespace tvk::openvx {

static constexpr ImageFormat formats[] = {
    {U008, 1, 1, {{1}}, {{0}}},
    {fourCc("S008"), 1, 1, {{1}}, {{0}}},
    {U016, 1, 2, {{2}}, {{0}}},
    {S016, 1, 2, {{2}}, {{0}}},
    {U032, 1, 4, {{4}}, {{0}}},
    {S032, 1, 4, {{4}}, {{0}}},
    {fourCc("U064"), 1, 8, {{8}}, {{0}}},
    {F032, 1, 4, {{4}}, {{0}}},
    {RGB, 2, 1, {{3}}, {{0}, {0, 1}, {0, 2}}},
    {RGBX, 2, 1, {{4}}, {{0}, {0, 1}, {0, 2}, {0, 3}}},
    {fourCc("LRG1"), 2, 1, {{3}}, {{0, 2}, {0, 1}, {0}}},
    {fourCc("LRG2"), 2, 1, {{4}}, {{0, 2}, {0, 1}, {0}, {0, 3}}},
    {fourCc("LYU4"), 3, 1, {{3}}, {{0}, {0, 2}, {0, 1}}},
    {fourCc("LLA0"), 4, 1, {{4}}, {{0}, {0, 1}, {0, 2}}},
    {fourCc("LHS0"), 5, 1, {{3}}, {{0, 2}, {0, 1}, {0}}},
    {IYUV, 3, 1, {{1}, {1, 1, 1}, {1, 1, 1}}, {{0}, {1}, {2}}},
    {YUV4, 3, 1, {{1}, {1}, {1}}, {{0}, {1}, {2}}},
    {fourCc("LYU0"), 3, 1, {{1}, {1, 1}, {1, 1}}, {{0}, {1}, {2}}},
    {fourCc("LYU1"), 3, 1, {{1}, {1}, {1}}, {{0}, {1}, {2}}},
    {NV12, 3, 1, {{1}, {2, 1, 1}}, {{0}, {1}, {1, 1}}},
    {NV21, 3, 1, {{1}, {2, 1, 1}}, {{0}, {1, 1}, {1}}},
    {fourCc("LYU2"), 3, 1, {{1}, {2}}, {{0}, {1}, {1, 1}}},
    {fourCc("LYU3"), 3, 1, {{1}, {2, 1}}, {{0}, {1}, {1, 1}}},
    {UYVY, 3, 1, {{2}}, {{0, 1}, {0, 0, 1}, {0, 2, 1}}},
    {YUYV, 3, 1, {{2}}, {{0}, {0, 1, 1}, {0, 3, 1}}},
    {fourCc("LRG6"), 2, 0, {{2}}, {}},
    {fourCc("LRG7"), 2, 0, {{2}}, {}},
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

std::size_t pixelSize(u32 code, u32 plane)
{
    const ImageFormat* format = find(code);
    return format && plane < format->planes.size() ? format->planes.begin()[plane].bytes : 0;
}

} // namespace tvk::openvx
