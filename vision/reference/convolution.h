// The frame around images that lets every window be complete.
#pragma once
#include "vision/core/rows.h"

// Copies an image with M / 2 columns and N / 2 rows around it on each side: the nearest pixels, the value of a constant border,
// or else 0. The rows of dst have no gaps.
ZEL_API void PadImageu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 M, u32 N,
                        zelBorderType borderType, u8 borderValue);
