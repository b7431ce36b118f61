// The points on a circle whose brightness is compared, for circles of 1 to 8 points.
#pragma once
#include "vision/core/rows.h"

ZEL_API const s16 IND_T[8];             // where the points of each circle begin
ZEL_API const s16 SINTQ[36], COSTQ[36]; // in 1/32768
