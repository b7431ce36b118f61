// Steps to the median of 3 x 3 pixels, which lie row by row.
#pragma once
#include "vision/core/rows.h"

/// Sorts some columns, the largest pixel first.
using SortColumns = void(u8* window, s32 firstColumn, s32 lastColumn);
ZEL_API SortColumns sortColumeWiseInWindow3x3, sortColumeWiseInWindow3x3V;

/// For sorted columns.
using MedianOfSorted = u32(const u8* window);
ZEL_API MedianOfSorted findMedianInSortedWindow3x3, findMedianInSortedWindow3x3V;
