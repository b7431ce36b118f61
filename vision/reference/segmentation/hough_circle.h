// Steps of the search for circles, for other programs.
#pragma once
#include "vision/core/helpers.h"
#include "vision/core/rows.h"

/// Sorts indices so that their keys fall.
ZEL_API void _houghSortDescent32s(s32* indices, u32 count, const s32* keys);
