// What the versions of the step by a turn and a shift share.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// A row of the warped image with its neighbours, and the same row of the target with its gradients.
struct JacobianRow {
    const u8 *image, *above, *below, *target;
    const s16 *dx, *dy;
    s32 centre, y; // the column in the middle of the region, and how far the row lies below that middle
};

/// Of the products of the changes by a shift in x, in y and by a turn with each other and with the error; and of its size.
struct JacobianSums {
    s64 xx, xy, xt, yy, yt, tt, ex, ey, et, error;
};

/// Adds the columns from `first` to `end` - 1.
using AddJacobianColumns = void(const JacobianRow& row, s32 first, s32 end, JacobianSums& sums);
extern "C" AddJacobianColumns addJacobianColumnsC, addJacobianColumnsV;

} // namespace zel
