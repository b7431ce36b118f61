// Exported functions for poses that have no row in a table.
#pragma once
#include "vision/core/rows.h"

/// The length of (x, y), also where the squares are no floats.
ZEL_API f32 zelHypotC(f32 x, f32 y);
/// The real roots of x^4 + a x^3 + b x^2 + c x + d, in pairs. Returns their number.
ZEL_API s32 find_quartic_real_roots(f32* roots, f32 a, f32 b, f32 c, f32 d);
/// Does nothing.
ZEL_API s32 zelGeomPoseOptimizeLMf32V();
