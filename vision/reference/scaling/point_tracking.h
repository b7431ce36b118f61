// The inner routines of the point tracker.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

/// Follows `count` points, pairs of x and y, from one image to the other. `to` holds where the search begins, and gets what it
/// has found. A status is 1, or -4 for a point that has left the image, or -2 for one on a flat area. Windows have
/// 2 * half + 1 pixels each way. `until` is a zelTerminationCriteria, and epsilon the squared length of a step that is short
/// enough.
///
/// For windows of w x h pixels `scratch` has at least 20 * levels + 4 * ((w + 2) * (h + 2) + 3 * w * h) bytes, aligned for
/// floats. With less, with a missing argument or with halves below 2 nothing is written.
ZEL_API void lkOpticalFlow_v3(const u8* first, const u8* second, u32 width, u32 height, u32 stride,
                              const zelPyramidLevel_v2* firstPyramid, const zelPyramidLevel_v2* secondPyramid, const f32* from,
                              f32 epsilon, f32* to, s32* status, s32 count, s32 halfWidth, s32 halfHeight, s32 maxIterations,
                              s32 levels, void* scratch, s32 scratchBytes, s32 until);
/// The same with ZELVI_TERM_ITERATIONS.
ZEL_API void lkOpticalFlow_v2(const u8* first, const u8* second, u32 width, u32 height, u32 stride,
                              const zelPyramidLevel_v2* firstPyramid, const zelPyramidLevel_v2* secondPyramid, const f32* from,
                              f32* to, s32* status, s32 count, s32 halfWidth, s32 halfHeight, s32 maxIterations, s32 levels,
                              void* scratch, s32 scratchBytes);
/// ... and for rows without gaps.
ZEL_API void lkOpticalFlow(const u8* first, const u8* second, u32 width, u32 height, const zelPyramidLevel* firstPyramid,
                           const zelPyramidLevel* secondPyramid, const f32* from, f32* to, s32* status, s32 count,
                           s32 halfWidth, s32 halfHeight, s32 maxIterations, s32 levels, void* scratch, s32 scratchBytes);

/// Of the window around a point, the columns from minX to before maxX and the rows from minY to before maxY lie in the image.
ZEL_API void intersect(f32 x, f32 y, s32 halfWidth, s32 halfHeight, s32 width, s32 height, s32* minX, s32* minY, s32* maxX,
                       s32* maxY);

/// Of a patch with its upper left corner at (x, y), the columns from x0 to before x1 and the rows from y0 to before y1 lie in
/// the image and have a neighbour to the right and below. The result points at the first row to be read, x0 pixels before its
/// first column.
ZEL_API const u8* adjustRect(const u8* src, s32* x0, s32* y0, s32* x1, s32* y1, s32 width, s32 height, s32 stride,
                             s32 patchWidth, s32 patchHeight, s32 x, s32 y);
