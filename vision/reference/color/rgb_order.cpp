// Between the layouts of RGB pixels. Here blue comes first in RGB888 and RGBA8888, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/rgb.h"

using namespace zel;

// ---- Kernels for one row ---------------------------------------------------------------------

extern "C" void rgb565_to_bgr565C(const u8* src, u8* dst, u32 width) { convertRow<RedHigh565, RedLow565>(src, dst, width); }
ZEL_NEON(rgb565_to_bgr565C, rgb565_to_bgr565V)

extern "C" void rgb565_to_rgb888C(const u8* src, u8* dst, u32 width) { convertRow<RedHigh565, BlueFirst888>(src, dst, width); }
ZEL_NEON(rgb565_to_rgb888C, rgb565_to_rgb888V)

extern "C" void rgb565_to_bgr888C(const u8* src, u8* dst, u32 width) { convertRow<RedHigh565, RedFirst888>(src, dst, width); }
ZEL_NEON(rgb565_to_bgr888C, rgb565_to_bgr888V)

extern "C" void rgb565_to_rgba8888C(const u8* src, u8* dst, u32 width)
{
    // The channels of RGB565 move to the top of their bytes and zeros fill the rest, so white
    // comes out as 248, 252, 248 and not as 255. As the source has no alpha, Pixel's default of
    // 255 is stored. The bytes 00 F8, full red, become 0, 0, 248, 255.
    convertRow<RedHigh565, BlueFirst8888>(src, dst, width);
}
ZEL_NEON(rgb565_to_rgba8888C, rgb565_to_rgba8888V)

extern "C" void rgb565_to_bgra8888C(const u8* src, u8* dst, u32 width)
{
    // Only the places of red and blue differ from the kernel above: the bytes 00 F8 become 248, 0,
    // 0, 255 here.
    convertRow<RedHigh565, RedFirst8888>(src, dst, width);
}
ZEL_NEON(rgb565_to_bgra8888C, rgb565_to_bgra8888V)

extern "C" void rgb888_to_rgb565C(const u8* src, u8* dst, u32 width) { convertRow<BlueFirst888, RedHigh565>(src, dst, width); }
ZEL_NEON(rgb888_to_rgb565C, rgb888_to_rgb565V)

extern "C" void rgb888_to_bgr565C(const u8* src, u8* dst, u32 width) { convertRow<BlueFirst888, RedLow565>(src, dst, width); }
ZEL_NEON(rgb888_to_bgr565C, rgb888_to_bgr565V)

extern "C" void rgb888_to_bgr888C(const u8* src, u8* dst, u32 width) { convertRow<BlueFirst888, RedFirst888>(src, dst, width); }
ZEL_NEON(rgb888_to_bgr888C, rgb888_to_bgr888V)

extern "C" void rgb888_to_rgba8888C(const u8* src, u8* dst, u32 width)
{
    // The order of the channels is kept and an opaque alpha is added. The target row needs 4 *
    // width bytes against 3 * width in the source, and convertRow demands that the two do not
    // overlap.
    convertRow<BlueFirst888, BlueFirst8888>(src, dst, width);
}
ZEL_NEON(rgb888_to_rgba8888C, rgb888_to_rgba8888V)

extern "C" void rgb888_to_bgra8888C(const u8* src, u8* dst, u32 width)
{
    // Swaps the outer channels while it widens: 1, 2, 3 becomes 3, 2, 1, 255.
    convertRow<BlueFirst888, RedFirst8888>(src, dst, width);
}
ZEL_NEON(rgb888_to_bgra8888C, rgb888_to_bgra8888V)

extern "C" void rgba8888_to_rgb565C(const u8* src, u8* dst, u32 width)
{
    // Channels are cut, not rounded: blue and red lose their low 3 bits and green its low 2, so 7
    // in red becomes 0 and 255 becomes 31. Blue 8, green 4 and red 16 give the word 0x1021, stored
    // as 21 10. Alpha is dropped.
    convertRow<BlueFirst8888, RedHigh565>(src, dst, width);
}
ZEL_NEON(rgba8888_to_rgb565C, rgba8888_to_rgb565V)

extern "C" void rgba8888_to_bgr565C(const u8* src, u8* dst, u32 width)
{
    // The same cut, with red in the low bits: blue 8, green 4 and red 16 give the word 0x0822,
    // stored as 22 08.
    convertRow<BlueFirst8888, RedLow565>(src, dst, width);
}
ZEL_NEON(rgba8888_to_bgr565C, rgba8888_to_bgr565V)

extern "C" void rgba8888_to_rgb888C(const u8* src, u8* dst, u32 width)
{
    // Alpha is left out without being multiplied into the channels, so a pixel with alpha 0 keeps
    // its full color.
    convertRow<BlueFirst8888, BlueFirst888>(src, dst, width);
}
ZEL_NEON(rgba8888_to_rgb888C, rgba8888_to_rgb888V)

extern "C" void rgba8888_to_bgr888C(const u8* src, u8* dst, u32 width)
{
    // Drops alpha and swaps the outer channels: 1, 2, 3, 4 becomes 3, 2, 1.
    convertRow<BlueFirst8888, RedFirst888>(src, dst, width);
}
ZEL_NEON(rgba8888_to_bgr888C, rgba8888_to_bgr888V)

extern "C" void rgba8888_to_bgra8888C(const u8* src, u8* dst, u32 width)
{
    // Alpha is carried over here, unlike in the kernels that widen: 1, 2, 3, 4 becomes 3, 2, 1, 4.
    // Running the result through the kernel again restores the source. Even though both layouts
    // have 4 bytes, src and dst have to be separate rows, because convertRow declares them
    // __restrict.
    convertRow<BlueFirst8888, RedFirst8888>(src, dst, width);
}
ZEL_NEON(rgba8888_to_bgra8888C, rgba8888_to_bgra8888V)

// ---- Images ----------------------------------------------------------------------------------

/// Calls a kernel for each row, through its pointer. A stride of 0 stands for packed rows.
#define DEFINE_RGB_REORDERING(name, kernel, Source, Target)                                           \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride) \
    {                                                                                                 \
        const Plane<const u8> from{src, srcStride ? srcStride : Source::size * width};                \
        const Plane<u8> to{dst, dstStride ? dstStride : Target::size * width};                        \
        for (u32 y = 0; y < height; ++y) core::word(kernel)(from.row(y), to.row(y), width);           \
    }
DEFINE_RGB_REORDERING(zelColorRGB565ToBGR565u8C, rgb565_to_bgr565_, RedHigh565, RedLow565)
DEFINE_RGB_REORDERING(zelColorRGB565ToRGB888u8C, rgb565_to_rgb888_, RedHigh565, BlueFirst888)
DEFINE_RGB_REORDERING(zelColorRGB565ToBGR888u8C, rgb565_to_bgr888_, RedHigh565, RedFirst888)
DEFINE_RGB_REORDERING(zelColorRGB565ToRGBA8888u8C, rgb565_to_rgba8888_, RedHigh565, BlueFirst8888)
DEFINE_RGB_REORDERING(zelColorRGB565ToBGRA8888u8C, rgb565_to_bgra8888_, RedHigh565, RedFirst8888)
DEFINE_RGB_REORDERING(zelColorRGB888ToRGB565u8C, rgb888_to_rgb565_, BlueFirst888, RedHigh565)
DEFINE_RGB_REORDERING(zelColorRGB888ToBGR565u8C, rgb888_to_bgr565_, BlueFirst888, RedLow565)
DEFINE_RGB_REORDERING(zelColorRGB888ToBGR888u8C, rgb888_to_bgr888_, BlueFirst888, RedFirst888)
DEFINE_RGB_REORDERING(zelColorRGB888ToRGBA8888u8C, rgb888_to_rgba8888_, BlueFirst888, BlueFirst8888)
DEFINE_RGB_REORDERING(zelColorRGB888ToBGRA8888u8C, rgb888_to_bgra8888_, BlueFirst888, RedFirst8888)
DEFINE_RGB_REORDERING(zelColorRGBA8888ToRGB565u8C, rgba8888_to_rgb565_, BlueFirst8888, RedHigh565)
DEFINE_RGB_REORDERING(zelColorRGBA8888ToBGR565u8C, rgba8888_to_bgr565_, BlueFirst8888, RedLow565)
DEFINE_RGB_REORDERING(zelColorRGBA8888ToRGB888u8C, rgba8888_to_rgb888_, BlueFirst8888, BlueFirst888)
DEFINE_RGB_REORDERING(zelColorRGBA8888ToBGR888u8C, rgba8888_to_bgr888_, BlueFirst8888, RedFirst888)
DEFINE_RGB_REORDERING(zelColorRGBA8888ToBGRA8888u8C, rgba8888_to_bgra8888_, BlueFirst8888, RedFirst8888)
