// Between the layouts of RGB pixels. Here blue comes first in RGB888 and RGBA8888, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/simdu/rgb.h"

using namespace zel;

/// The compilers do this one with fewer steps than unpacking and packing take.
extern "C" void rgb565_to_bgr565V(const u8* src, u8* dst, u32 width) { rgb565_to_bgr565C(src, dst, width); }

// Widened channels keep zeros in their low bits: a red of 31 becomes 248, a green of 63 becomes
// 252.
extern "C" void rgb565_to_rgb888V(const u8* src, u8* dst, u32 width) { reorderRow<RedHigh565, BlueFirst888>(src, dst, width); }
extern "C" void rgb565_to_bgr888V(const u8* src, u8* dst, u32 width) { reorderRow<RedHigh565, RedFirst888>(src, dst, width); }
// The source has no alpha, so each pixel gets 255.
extern "C" void rgb565_to_rgba8888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<RedHigh565, BlueFirst8888>(src, dst, width);
}
extern "C" void rgb565_to_bgra8888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<RedHigh565, RedFirst8888>(src, dst, width);
}
// Keeps the upper 5, 6 and 5 bits without rounding or dithering: a red of 7 becomes 0, and 255
// becomes 31.
extern "C" void rgb888_to_rgb565V(const u8* src, u8* dst, u32 width) { reorderRow<BlueFirst888, RedHigh565>(src, dst, width); }
extern "C" void rgb888_to_bgr565V(const u8* src, u8* dst, u32 width) { reorderRow<BlueFirst888, RedLow565>(src, dst, width); }
// Swaps the outer two bytes of each pixel, so a second pass restores the row.
extern "C" void rgb888_to_bgr888V(const u8* src, u8* dst, u32 width) { reorderRow<BlueFirst888, RedFirst888>(src, dst, width); }
extern "C" void rgb888_to_rgba8888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst888, BlueFirst8888>(src, dst, width);
}
// Swaps red and blue, and also adds an alpha of 255.
extern "C" void rgb888_to_bgra8888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst888, RedFirst8888>(src, dst, width);
}
// Alpha is ignored and not multiplied into the colors, and the same holds for the other
// conversions to layouts without it.
extern "C" void rgba8888_to_rgb565V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst8888, RedHigh565>(src, dst, width);
}
extern "C" void rgba8888_to_bgr565V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst8888, RedLow565>(src, dst, width);
}
extern "C" void rgba8888_to_rgb888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst8888, BlueFirst888>(src, dst, width);
}
extern "C" void rgba8888_to_bgr888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst8888, RedFirst888>(src, dst, width);
}
// Alpha keeps its value and its place; only red and blue are swapped.
extern "C" void rgba8888_to_bgra8888V(const u8* src, u8* dst, u32 width)
{
    reorderRow<BlueFirst8888, RedFirst8888>(src, dst, width);
}
