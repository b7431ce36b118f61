// Between the layouts of RGB pixels. Here blue comes first in RGB888 and RGBA8888, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/simdu/rgb.h"

using namespace zel;

using RGB565 = Packed565<false>;
using BGR565 = Packed565<true>;
using RGB888 = Packed<3, false>;
using BGR888 = Packed<3, true>;
using RGBA8888 = Packed<4, false>;
using BGRA8888 = Packed<4, true>;

/// The compilers do this one with fewer steps than unpacking and packing take.
extern "C" void rgb565_to_bgr565V(const u8* src, u8* dst, u32 width) { rgb565_to_bgr565C(src, dst, width); }

extern "C" void rgb565_to_rgb888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB565, RGB888>(src, dst, width); }
extern "C" void rgb565_to_bgr888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB565, BGR888>(src, dst, width); }
extern "C" void rgb565_to_rgba8888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB565, RGBA8888>(src, dst, width); }
extern "C" void rgb565_to_bgra8888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB565, BGRA8888>(src, dst, width); }
extern "C" void rgb888_to_rgb565V(const u8* src, u8* dst, u32 width) { reorderRow<RGB888, RGB565>(src, dst, width); }
extern "C" void rgb888_to_bgr565V(const u8* src, u8* dst, u32 width) { reorderRow<RGB888, BGR565>(src, dst, width); }
extern "C" void rgb888_to_bgr888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB888, BGR888>(src, dst, width); }
extern "C" void rgb888_to_rgba8888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB888, RGBA8888>(src, dst, width); }
extern "C" void rgb888_to_bgra8888V(const u8* src, u8* dst, u32 width) { reorderRow<RGB888, BGRA8888>(src, dst, width); }
extern "C" void rgba8888_to_rgb565V(const u8* src, u8* dst, u32 width) { reorderRow<RGBA8888, RGB565>(src, dst, width); }
extern "C" void rgba8888_to_bgr565V(const u8* src, u8* dst, u32 width) { reorderRow<RGBA8888, BGR565>(src, dst, width); }
extern "C" void rgba8888_to_rgb888V(const u8* src, u8* dst, u32 width) { reorderRow<RGBA8888, RGB888>(src, dst, width); }
extern "C" void rgba8888_to_bgr888V(const u8* src, u8* dst, u32 width) { reorderRow<RGBA8888, BGR888>(src, dst, width); }
extern "C" void rgba8888_to_bgra8888V(const u8* src, u8* dst, u32 width) { reorderRow<RGBA8888, BGRA8888>(src, dst, width); }
