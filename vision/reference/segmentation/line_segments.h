// Steps of the search for line segments, for other programs. Angles are in 1/4096 of a radian.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"
#include <array>

/// The angle of (i, j) is atan2fInt16[i][j].
using AngleTable = std::array<std::array<u16, 128>, 128>;
ZEL_API const AngleTable atan2fInt16;

/// Collects the pixels that continue an edge, up to width + height points of x and y. Flags are 2 for free pixels of edges, and
/// 1 for taken ones. `lengthOut` is the squared distance between the first and the last point.
ZEL_API void followEdge(u32 width, u32 height, u32 seedIndex, s16 seedX, s16 seedY, zelLineSegment* segment,
                        const u32* magnitudes, u32* lengthOut, u16* points, const s16* angles, u8* flags, s32 angleTolerance);

/// Moves a point across an edge to the steepest place, N pixels at most. Returns 1 when there is none, and 3 when the point
/// lies too close to the border. `work` is not used.
ZEL_API s32 getMaximaCoordinatesNxN(const u8* img, s32 width, s32 height, s32 N, f32 cos, f32 sin, s32* x, s32* y, s32* work);
