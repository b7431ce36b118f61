// Between the layouts of RGB pixels. Here blue comes first in RGB888 and RGBA8888, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/rgb.h"

using namespace zel;

using RGB565 = Packed565<false>;
using BGR565 = Packed565<true>;
using RGB888 = Packed<3, false>;
using BGR888 = Packed<3, true>;
using RGBA8888 = Packed<4, false>;
using BGRA8888 = Packed<4, true>;

/// A kernel for one row, and the function for images, which calls it through its pointer. A stride of 0 stands for packed rows.
#define REORDER(kernel, S, D)                                                                                            \
    extern "C" void kernel##C(const u8* src, u8* dst, u32 width) { convertRow<S, D>(src, dst, width); }                  \
    ZEL_NEON(kernel##C, kernel##V)                                                                                       \
    extern "C" void zelColor##S##To##D##u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride) \
    {                                                                                                                    \
        const Plane<const u8> from{src, srcStride ? srcStride : S::size * width};                                        \
        const Plane<u8> to{dst, dstStride ? dstStride : D::size * width};                                                \
        for (u32 y = 0; y < height; ++y) core::word(kernel##_)(from.row(y), to.row(y), width);                           \
    }
REORDER(rgb565_to_bgr565, RGB565, BGR565)
REORDER(rgb565_to_rgb888, RGB565, RGB888)
REORDER(rgb565_to_bgr888, RGB565, BGR888)
REORDER(rgb565_to_rgba8888, RGB565, RGBA8888)
REORDER(rgb565_to_bgra8888, RGB565, BGRA8888)
REORDER(rgb888_to_rgb565, RGB888, RGB565)
REORDER(rgb888_to_bgr565, RGB888, BGR565)
REORDER(rgb888_to_bgr888, RGB888, BGR888)
REORDER(rgb888_to_rgba8888, RGB888, RGBA8888)
REORDER(rgb888_to_bgra8888, RGB888, BGRA8888)
REORDER(rgba8888_to_rgb565, RGBA8888, RGB565)
REORDER(rgba8888_to_bgr565, RGBA8888, BGR565)
REORDER(rgba8888_to_rgb888, RGBA8888, RGB888)
REORDER(rgba8888_to_bgr888, RGBA8888, BGR888)
REORDER(rgba8888_to_bgra8888, RGBA8888, BGRA8888)
