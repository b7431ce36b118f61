// Steps of the search for lines, for other programs. A line is known by its normal: the angle, from 0 to half a turn, and the
// distance. In a tile distances are measured from the upper left corner for angles below a right angle, and from the upper
// right one for the others.
//
// Points that these functions take or give are pairs of y and x, as other programs expect them. The ends of a line have x
// first: those in zelHoughLineState, and the segment of calcDistOfPointFromLine().
#pragma once
#include "vision/core/helpers.h"

/// One of the strongest lines of a tile. The angle is in 1/64 of half a turn.
struct zelHoughTileSegment {
    u16 angle, distance, votes, used, rank;
};

/// How an image is cut into tiles, which have room for so many segments each.
struct zelHoughTileParams {
    u16 columns, rows, tileWidth, tileHeight, numAngles, imageWidth, imageHeight, segmentsPerTile;
};

/// A tile. Those at the right and at the bottom may be smaller than the others.
struct zelHoughTileInfo {
    u16 width, height, column, row;
};

/// A line that grows from tile to tile. For each end there is the tile that it has reached, and the edge of that tile.
struct zelHoughLineState {
    f32 ends[2][2]; // x and y
    f32 angle, votes, distance;
    f32 x[512], y[512]; // of the ends of all pieces
    u16 columns[2], rows[2], edges[2], pieces;
};

/// Inserts into the three largest.
ZEL_API void addLineIdxToList(u32 votes, u32 index, u32* list);
ZEL_API void localMaxSearchInArea(const u16* accumulator, int numAngles, int numDistances, zelHoughTileSegment* segments,
                                  u16* count, int threshold, int capacity);
ZEL_API void mergeLineSegments(s16 columns, s16 rows, u32 tileWidth, u32 tileHeight, u16 numAngles, s16 imageWidth,
                               s16 imageHeight, u16 segmentsPerTile, zelHoughTileSegment* segments, u16* counts, f32* lines,
                               s32* lineCount, u32 capacity);
ZEL_API void buildLineFromSegments(const zelHoughTileParams* params, zelHoughTileInfo* tile, u16 slot, zelHoughLineState* line,
                                   zelHoughTileSegment* segments, const u16* counts);
ZEL_API u32 searchSimilarLinesInTile(const zelHoughTileParams* params, const zelHoughTileInfo* tile,
                                     const zelHoughLineState* line, zelHoughLineState* result, u16* found,
                                     const zelHoughTileSegment* segments, const u16* counts, const f32* point, u8 isNeighbour);
ZEL_API u32 tryExtendWithPattern(const zelHoughTileParams* params, zelHoughTileInfo* tile, zelHoughLineState* line,
                                 zelHoughLineState* result, u32 end, zelHoughTileSegment* segments, const u16* counts,
                                 const u32* directions);
ZEL_API u32 extendGlobalLine(const zelHoughTileParams* params, zelHoughTileInfo* tile, zelHoughLineState* line,
                             zelHoughLineState* result, u32 end, zelHoughTileSegment* segments, const u16* counts);
ZEL_API void computeGlobLineCoords(const zelHoughTileParams* params, const zelHoughTileInfo* tile, zelHoughLineState* piece);
ZEL_API void getLineCoordsInTileFromUpperLeft(const u16* size, f32* first, f32* second, f32 angle, f32 distance);
ZEL_API void getLineCoordsInTileFromUpperRight(const u16* size, f32* first, f32* second, f32 angle, f32 distance);
ZEL_API const f32* getLineCoordsByLinearRegression(const f32* y, const f32* x, const f32* origin, const f32* size, u16 count,
                                                   f32* first, f32* second, f32 angle);
ZEL_API const f32* linearRegression(const f32* a, const f32* b, u16 count, f32* slope, f32* intercept);
ZEL_API void convertDistFromUpLeftToUpRightCorner(f32* out, const u16* size, f32 angle, f32 distance);
ZEL_API void convertDistFromUpRightToUpLeftCorner(f32* out, const u16* size, f32 angle, f32 distance);
ZEL_API const f32* classifyEdgeType(const f32* point, u32* type, const u16* size);
ZEL_API f32 calcDistOfPointFromLine(const f32* point, const f32* segment);
/// The square of the distance.
ZEL_API f32 calcDistBtwPoints(const f32* point, f32 x, f32 y);
