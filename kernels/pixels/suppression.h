// Keeps only the largest pixels of an image.
#pragma once
#include "vision/core/rows.h"

// A pixel stays if it is the largest of the window around it; of equal ones the last in raster order stays. The others become
// 0, with 16 bits -32768. Where the mask isn't 0, pixels stay and suppress no others; it may be missing. Pixels whose window
// leaves the image are not written. Strides count pixels.
ZEL_API u32 zelNonMaxSuppressionu8V(const u8* src, u32 width, u32 height, u32 srcStride, const u8* mask, u32 maskStride,
                                    u8* dst, u32 dstStride, s32 windowSize);
ZEL_API u32 zelNonMaxSuppressions16V(const s16* src, u32 width, u32 height, u32 srcStride, const u8* mask, u32 maskStride,
                                     s16* dst, u32 dstStride, s32 windowSize);
