// Lines and turns between pixels.
#pragma once
#include "vision/core/rows.h"
#include <compare>

struct Pixel {
    s32 x, y;
    auto operator<=>(const Pixel&) const = default;
};

/// Draws a line with the bytes of a colour. What lies outside the image is cut off.
ZEL_API void zelPolyLine(Pixel first, Pixel second, u32 nChannel, const u8* color, u8* dst, u32 dstWidth, u32 dstHeight,
                         s32 dstStride);
ZEL_API decltype(zelPolyLine) zelLineV;

/// Whether the way from a over b to c turns counter-clockwise on the screen, and whether it is straight.
ZEL_API s32 v_cross_sgn(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy);
ZEL_API s32 v_collinear(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy);
