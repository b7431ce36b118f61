// From RGB888 to RGB565, turned by 180 degrees. Red comes first in memory, and has the low bits of RGB565.
#include "vision/reference/color/color_kernels.h"
#include "vision/simdu/rgb.h"

using namespace zel;

static void turnRow(const u8* src, u8* dst, u32 width)
{
    reorderRow<RedFirst888, RedLow565>(src, dst, width);
    reverseWords(dst, width);
}

void rgb888_to_rgb565_srcFromRight_dstFromLeftV(const u8* src, u8* dst, u32 count)
{
    turnRow(src + 1 - std::size_t{3} * count, dst, count);
}

extern "C" void zelColorRGB888ToRGB565Rotate180u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                   u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 3 * srcWidth};
    const Plane<u8> to{dst, dstStride ? dstStride : 2 * srcWidth};
    for (u32 y = 0; y < srcHeight; ++y) turnRow(from.row(srcHeight - 1 - y), to.row(y), srcWidth);
}
