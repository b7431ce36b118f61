// Steps to medians.
#pragma once
#include "vision/core/pixels.h"

// Those of 3 x 3 pixels, which lie row by row.

/// Sorts some columns, the largest pixel first.
using SortColumns = void(u8* window, s32 firstColumn, s32 lastColumn);
ZEL_API SortColumns sortColumeWiseInWindow3x3, sortColumeWiseInWindow3x3V;

/// For sorted columns.
using MedianOfSorted = u32(const u8* window);
ZEL_API MedianOfSorted findMedianInSortedWindow3x3, findMedianInSortedWindow3x3V;

/// Makes `size` pixels, each the median of the M x N pixels that begin at its place in src. Of an even number of pixels that is
/// the smaller one of the middle two.
using MediansOfWords = zelStatus(zel::Plane<const s16> src, zel::Size size, u32 M, u32 N, zel::Plane<s16> dst);
extern "C" MediansOfWords findMediansOfWordsC, findMediansOfWordsV;
