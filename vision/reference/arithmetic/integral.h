// Inner functions around tables of sums. The others are in the list of rows.
#pragma once
#include "vision/core/rows.h"

/// The sum over columns x0 to x1 and rows y0 to y1, from a table that begins with zeros. The stride is in elements.
ZEL_API u32 itvkGetIntegralValue(const u32* table, u32 stride, u32 x0, u32 x1, u32 y0, u32 y1);

ZEL_API decltype(zelIntegratePatchu8_v3C) integratePatchu8C;

/// A table without zeros before the sums. Strides are in bytes.
extern "C" decltype(zelIntegrateImageu8_v2C) integrateu8C, integrateu8V;

/// Tables for the patch at (patchX, patchY), which begin with zeros.
using PatchIntegrals = void(const u8* src, u32 srcStride, u32 reserved, s32 patchX, s32 patchY, u32* intgrl, u32* intgrlSqrd);
ZEL_API PatchIntegrals nccPatchIntegrals12x12V, nccPatchIntegrals18x18V;

/// Four rows of a table, without zeros and in whole eights of columns. They follow those that the column sums hold, and are
/// added to them. Strides of tables are in elements.
ZEL_API void integrateImageu8CoreV(const u8* src, u32 width, u32 srcStride, u32* dst, u32 dstStride, u32* columnSums);
ZEL_API void integratePatchu8CoreV(const u8* src, u32 width, u32 srcStride, u32* intgrl, u32* intgrlSqrd, u32 intgrlStride,
                                   u32 intgrlSqrdStride, u32* columnSums, u32* columnSquares);
