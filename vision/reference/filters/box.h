// The box filter that no table lists.
#pragma once
#include "vision/core/rows.h"

/// Rounds each mean to the nearest whole number, which zelBoxFilter11x11u8 doesn't.
ZEL_API decltype(zelBoxFilter11x11u8C) zelBoxFilter11x11u8V2;
