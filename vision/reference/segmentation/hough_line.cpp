// Lines: each tile of the image finds its strongest ones, then those that continue each other become one.
#include "vision/reference/segmentation/hough_line.h"
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/point.h"
#include "vision/core/rows.h"
#include "vision/core/scratch.h"
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <span>

using namespace zel;

// zelHoughLineu8C cuts an image into tiles of 32 x 32 pixels, and the marked pixels of each tile
// vote for lines, given by the angle of their normal and their distance from a corner. Angles
// below a right angle measure from the upper left corner of the tile, the others from the upper
// right, so distances don't become negative. The peaks go to a table with room for three segments
// per tile, which has to be complete before merging starts. Merging takes each free segment as a
// seed, extends it at both ends from tile to tile and fits a line to the ends of the pieces. The
// mark `used` in that table keeps a segment from being part of two lines.
constexpr f64 halfTurn = std::numbers::pi, rightAngle = halfTurn / 2;
constexpr u32 angleCount = 64; // of the normals of lines, in half a turn
constexpr f64 angleStep = halfTurn / angleCount;
constexpr f64 mostTurn = 3 * angleStep; // between segments of one line
constexpr f32 steepest = 1.57078f;      // normals beyond it belong to horizontal lines: their cosine is no divisor
constexpr f32 nearby = 4;               // pixels between lines that are the same
constexpr u16 noSegment = 0xFFFF;       // in a list of segments' numbers
constexpr u16 mostEnds = std::extent_v<decltype(zelHoughLineState::x)>; // of the pieces of a line

// The comparison is in f64, and a right angle rounded to f32 is slightly larger than the f64 one.
// So angle 32 of 64 belongs to the second half here, as it does in the accumulator, where the
// second half starts at numAngles / 2.
static bool isSecondHalf(f32 angle) { return angle >= rightAngle; }
static f32 angleOf(const zelHoughTileSegment& segment) { return segment.angle * f32(angleStep); }

// ---- Votes -----------------------------------------------------------------------------------

/// The accumulator has a row for each angle and a column for each distance, with zeros around each half.
extern "C" void houghCPUAccumInAreaC(const u8* image, s32 stride, u16* accumulator, s32 areaX, s32 areaY, s32 areaWidth,
                                     s32 areaHeight, s32 numAngles, s32 numDistances, const f32* cosines, const f32* sines)
{
    // Size of the buffer `cells` only. More angles than that are done in portions.
    constexpr s32 block = 64;
    const s32 pitch = numDistances + 2;
    for (s32 y = 0; y < areaHeight; ++y)
        forMarked(image + s64{areaY + y} * stride + areaX, std::size_t(areaWidth), [=](std::size_t x) {
            // The cells of a portion are found first and counted afterwards. Each angle has its
            // own row, so no two of them are the same cell.
            for (s32 first = 0; first < numAngles; first += block) {
                const s32 count = std::min(block, numAngles - first);
                s32 cells[block];
                for (s32 i = 0; i < count; ++i) {
                    // For the second half, x counts from the right edge and is negative, as is the
                    // cosine, which makes the product positive. The row also moves down by one,
                    // past the zeros between the halves. With 64 angles, 46 distances and a width
                    // of 32, angle 48 at x = 30, y = 10 gives 7.07 + 1.41 = 8.49, so distance 8 in
                    // row 50: cell 50 * 48 + 1 + 8 = 2409.
                    const s32 angle = first + i, half = angle >= numAngles / 2;
                    const f32 distance = sines[angle] * f32(y) + cosines[angle] * f32(s32(x) - half * areaWidth);
                    const s32 whole = s32(distance);
                    cells[i] = (angle + 1 + half) * pitch + 1 + whole + (distance - f32(whole) >= 0.5f);
                }
                for (s32 i = 0; i < count; ++i) ++accumulator[cells[i]];
            }
        });
}
ZEL_SAME(houghCPUAccumInAreaC, houghCPUAccumInAreaV)

extern "C" void addLineIdxToList(u32 votes, u32 index, u32* list)
{
    // Votes are in the upper half, so they decide first and the larger index wins a tie. Both must
    // fit in 16 bits. The list falls, and what is pushed out of one place moves on to the next: 7
    // put into 9, 5, 0 gives 9, 7, 5.
    u32 key = index | votes << 16;
    for (int i = 0; i < 3; ++i)
        if (key > list[i]) std::swap(key, list[i]);
}

// Finds up to three cells with more votes than `threshold` that are peaks among their four
// neighbours. The zeros around each half let border cells be compared like others. They also keep
// the last angle of the first half from being compared with the first of the second, whose
// distances start at another corner.
extern "C" void localMaxSearchInArea(const u16* accumulator, int numAngles, int numDistances, zelHoughTileSegment* segments,
                                     u16* count, int threshold, int capacity)
{
    const int pitch = numDistances + 2, half = numAngles / 2;
    u32 strongest[3] = {};
    for (int row = 1; row <= numAngles + 1; ++row) {
        const u16* const votes = accumulator + row * pitch;
        u16 most = 0;
        for (int i = 0; i < pitch; ++i) most = std::max(most, votes[i]);
        // Most rows of a sparse tile end here, after one pass for their maximum. Row half + 1
        // holds the zeros between the halves and is no angle.
        if (most <= threshold || row == half + 1) continue;
        for (int i = 1; i <= numDistances; ++i) {
            const u16* const v = votes + i;
            // Strict towards the cells before and not towards those after, so of two equal
            // neighbours only the earlier one is a peak.
            if (*v > threshold && *v > v[-pitch] && *v > v[-1] && *v >= v[pitch] && *v >= v[1])
                addLineIdxToList(*v, u32(row * pitch + i), strongest);
        }
    }
    *count = 0;
    // A key of 0 is an empty place. As the list falls, nothing follows it.
    for (u16 rank = 0; rank < 3 && rank < capacity && strongest[rank]; ++rank, ++*count) {
        // Undoes the layout of the votes: place 2409 with a pitch of 48 is row 50 and column 9,
        // thus angle 48 and distance 8. Rows of the second half lose one more for the zeros
        // between the halves.
        const int place = strongest[rank] & 0xFFFF, row = place / pitch;
        segments[rank] = {u16(row <= half ? row - 1 : row - 2), u16(place % pitch - 1), u16(strongest[rank] >> 16), 0, rank};
    }
}

// ---- Lines in a tile -------------------------------------------------------------------------

namespace {
using Spot = Point2<f32>;
// Relative to the upper left corner of the tile. All coordinates are -1 when there is no crossing.
struct Chord {
    Spot first, last;
};
} // namespace

/// Where a line crosses the edges of a tile. `angle`, of its normal, goes from 0 to a right angle.
static Chord chordOf(f32 width, f32 height, f32 angle, f32 distance)
{
    // The line is x * cos + y * sin = distance. It is cut with the upper and lower edge first, and
    // where that falls outside the tile, with the right or left edge instead. For 32 x 32 pixels,
    // 45 degrees and distance 10, the upper edge is met at x = 14.14. The lower one would be at
    // -17.86, so the chord ends on the left edge at y = 14.14.
    const f32 cos = std::cos(angle), sin = std::sin(angle);
    // The foot of the normal is beyond both the right and the lower edge.
    if (distance * cos > width && distance * sin > height) return {{-1, -1}, {-1, -1}};
    if (angle > steepest) return {{width, distance}, {0, distance}};
    const f32 top = distance / cos, bottom = (distance - height * sin) / cos;
    // With angle 0 the sine is 0, so the vertical line must not get to the division for the right
    // edge.
    return {top <= width || angle == 0 ? Spot{top, 0} : Spot{width, (distance - width * cos) / sin},
            bottom >= 0 ? Spot{bottom, height} : Spot{0, distance / sin}};
}

/// The same from the upper right corner, for the larger angles.
static Chord mirroredChordOf(f32 width, f32 height, f32 angle, f32 distance)
{
    // Mirrored, a normal at 135 degrees becomes one at 45 with the same distance, and chordOf can
    // do the work. Distance 10 in a width of 32 gives (14.14, 0) and (0, 14.14), which turn back
    // into (17.86, 0) and (32, 14.14).
    Chord c = chordOf(width, height, f32(halfTurn) - angle, distance);
    // The mark for no crossing must stay -1 and not be mirrored.
    if (c.last.x >= 0) {
        c.first.x = width - c.first.x;
        c.last.x = width - c.last.x;
    }
    return c;
}

/// As pairs of y and x.
static void store(const Chord& chord, f32* first, f32* second)
{
    first[0] = chord.first.y;
    first[1] = chord.first.x;
    second[0] = chord.last.y;
    second[1] = chord.last.x;
}
extern "C" void getLineCoordsInTileFromUpperLeft(const u16* size, f32* first, f32* second, f32 angle, f32 distance)
{
    store(chordOf(size[0], size[1], angle, distance), first, second);
}
extern "C" void getLineCoordsInTileFromUpperRight(const u16* size, f32* first, f32* second, f32 angle, f32 distance)
{
    store(mirroredChordOf(size[0], size[1], angle, distance), first, second);
}

/// The edges and corners of a tile, clockwise from the upper left corner. Each leads to the tile behind it.
constexpr Point2<s32> behind[] = {{-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}};
/// Where a line may go on from each of them.
constexpr u32 patterns[][3] = {{0, 7, 1}, {1, 0, 2}, {2, 3, 1}, {3, 2, 4}, {4, 3, 5}, {5, 4, 6}, {6, 7, 5}, {7, 0, 6}};

/// The numbers of these edges and corners.
enum TileEdge : u32 { topLeft, topEdge, topRight, rightEdge, bottomRight, bottomEdge, bottomLeft, leftEdge };

/// The type of a point that is no number stays as it was.
extern "C" const f32* classifyEdgeType(const f32* point, u32* type, const u16* size)
{
    const f32 y = point[0], x = point[1];
    // `size` is width, then height, though the point has y first. Points less than half a pixel
    // from a corner in both directions belong to the corner.
    const f64 right = size[0] - 0.5, bottom = size[1] - 0.5;
    const auto chooseByRow = [=](TileEdge above, TileEdge between, TileEdge below) {
        if (y < 0.5) *type = above;
        else if (y > bottom) *type = below;
        else if (y >= 0.5) *type = between;
    };
    // Between the left and right edge, only a y of exactly 0 means the upper edge. chordOf stores
    // such a 0, and tile origins are whole numbers, so subtracting them again keeps it.
    if (x >= 0.5 && x <= right) *type = y == 0 ? topEdge : bottomEdge;
    else if (x < 0.5) chooseByRow(topLeft, leftEdge, bottomLeft);
    else if (x > right) chooseByRow(topRight, rightEdge, bottomRight);
    return point;
}

/// A point as the exported functions take it: y and x.
static std::array<f32, 2> withRowFirst(f32 x, f32 y) { return {y, x}; }

/// The edge at which an end of a line leaves a tile.
static u16 edgeOf(const zelHoughTileParams& params, const zelHoughTileInfo& tile, const f32 (&end)[2])
{
    const f32 x = end[0] - f32(params.tileWidth * tile.column), y = end[1] - f32(params.tileHeight * tile.row);
    // Needs a value, as classifyEdgeType writes none for a point that is no number.
    u32 edge = topLeft;
    // The address of the width stands for the pair of sizes, so the height must directly follow it
    // in zelHoughTileInfo.
    classifyEdgeType(withRowFirst(x, y).data(), &edge, &tile.width);
    return u16(edge);
}

// Needs the angle and distance of `piece`, with the distance from the corner that belongs to the
// half of the angle. Writes the ends in pixels of the image, x first, and the edges they lie on.
extern "C" void computeGlobLineCoords(const zelHoughTileParams* params, const zelHoughTileInfo* tile, zelHoughLineState* piece)
{
    const Chord chord =
        (isSecondHalf(piece->angle) ? mirroredChordOf : chordOf)(tile->width, tile->height, piece->angle, piece->distance);
    const f32 left = f32(params->tileWidth * tile->column), top = f32(params->tileHeight * tile->row);
    piece->ends[0][0] = left + chord.first.x;
    piece->ends[0][1] = top + chord.first.y;
    piece->ends[1][0] = left + chord.last.x;
    piece->ends[1][1] = top + chord.last.y;
    for (int i = 0; i < 2; ++i) piece->edges[i] = edgeOf(*params, *tile, piece->ends[i]);
    // The end on the edge with the lower number comes first, whichever way the chord was found.
    if (piece->edges[1] < piece->edges[0]) {
        std::swap(piece->ends[0], piece->ends[1]);
        std::swap(piece->edges[0], piece->edges[1]);
    }
}

// ---- Straight lines through points -----------------------------------------------------------

/// a = intercept + slope * b. Both are the largest number when all b are equal.
extern "C" const f32* linearRegression(const f32* a, const f32* b, u16 count, f32* slope, f32* intercept)
{
    // The sums are in f64, since squares of image coordinates soon exceed the digits of an f32.
    // Points after the first mostEnds are left out.
    const std::size_t n = std::min<u16>(count, mostEnds);
    f64 sumA = 0, sumB = 0, sumAB = 0, sumBB = 0;
    for (std::size_t i = 0; i < n; ++i) {
        sumA += a[i];
        sumB += b[i];
        sumAB += f64{a[i]} * b[i];
        sumBB += f64{b[i]} * b[i];
    }
    // 0 when all b are equal or there are no points. For a = 1, 3 and b = 0, 2 it is 2 * 4 - 2 * 2
    // = 4, the slope is (2 * 6 - 4 * 2) / 4 = 1 and the intercept (4 - 1 * 2) / 2 = 1.
    const f64 spread = f64(n) * sumBB - sumB * sumB;
    *slope = *intercept = std::numeric_limits<f32>::max();
    if (spread != 0) {
        const f64 exact = (f64(n) * sumAB - sumA * sumB) / spread;
        *slope = f32(exact);
        *intercept = f32((sumA - exact * sumB) / f64(n));
    }
    return a;
}

namespace {
// A range of rows or columns, in pixels of the image.
struct Extent {
    f32 start, size;
};
// The two ends of a line, by the coordinate the fit starts from and the one it computes.
struct Ends {
    f32 along[2], across[2];
};
} // namespace

/// The part of the line through some points that lies in a rectangle. It is closer to the direction `along`.
static Ends fitEnds(const f32* along, const f32* across, u16 count, Extent alongExtent, Extent acrossExtent)
{
    Ends ends;
    f32 slope, intercept;
    linearRegression(across, along, count, &slope, &intercept);
    for (int i = 0; i < 2; ++i) {
        f32 &u = ends.along[i], &v = ends.across[i];
        u = alongExtent.start + f32(i) * alongExtent.size;
        // linearRegression's mark for no slope. The line then runs straight across, at the mean
        // place, from one side of the rectangle to the other.
        if (slope == std::numeric_limits<f32>::max()) { // all at the same place
            f64 sum = 0;
            for (const f32 place : std::span(along, std::min<u16>(count, mostEnds))) sum += place;
            u = f32(sum / std::max<u16>(count, 1));
            v = acrossExtent.start + f32(i) * acrossExtent.size;
            continue;
        }
        const f32 wanted = intercept + slope * u;
        v = std::clamp(wanted, acrossExtent.start, acrossExtent.start + acrossExtent.size);
        // The line leaves through a side before it gets to this end, so the end moves back to
        // where it crosses that side. With slope 2, intercept 0 and a square of 32, u = 32 wants v
        // = 64; v becomes 32 and u 16. A slope of 0 never crosses a side and can't divide.
        if (v != wanted && slope != 0) u = (v - intercept) / slope;
    }
    return ends;
}

// Pairs are y first here, and so is `size`: height, then width, unlike the u16 sizes of tiles.
extern "C" const f32* getLineCoordsByLinearRegression(const f32* y, const f32* x, const f32* origin, const f32* size, u16 count,
                                                      f32* first, f32* second, f32 angle)
{
    const Extent rows{origin[0], size[0]}, columns{origin[1], size[1]};
    // A normal between 45 and 135 degrees means that the line is closer to horizontal, so y is
    // fitted as a function of x. Otherwise x is fitted as a function of y, which keeps slopes
    // moderate and copes with vertical lines.
    const bool flat = angle > rightAngle / 2 && angle < rightAngle * 1.5;
    const Ends ends = flat ? fitEnds(x, y, count, columns, rows) : fitEnds(y, x, count, rows, columns);
    const f32(&endsY)[2] = flat ? ends.across : ends.along, (&endsX)[2] = flat ? ends.along : ends.across;
    first[0] = endsY[0];
    first[1] = endsX[0];
    second[0] = endsY[1];
    second[1] = endsX[1];
    return y;
}

/// Fits the ends of a line to points.
static void fitLine(const f32* x, const f32* y, u16 count, Extent columns, Extent rows, zelHoughLineState& line, f32 angle)
{
    const f32 origin[] = {rows.start, columns.start}, size[] = {rows.size, columns.size};
    f32 first[2], second[2];
    getLineCoordsByLinearRegression(y, x, origin, size, count, first, second, angle);
    line.ends[0][0] = first[1];
    line.ends[0][1] = first[0];
    line.ends[1][0] = second[1];
    line.ends[1][1] = second[0];
}

/// The angle of the normal of a line through two ends.
static f32 normalOf(const f32 (&ends)[2][2])
{
    // A horizontal line would divide by 0.
    if (ends[0][1] == ends[1][1]) return f32(rightAngle);
    // The normal is at a right angle to the line, so its tangent is -dx / dy. Ends (14.14, 0) and
    // (0, 14.14) give 1, thus 45 degrees; (17.86, 0) and (32, 14.14) give -1, which becomes 135.
    // Swapping the ends changes nothing.
    const f32 angle = std::atan((ends[0][0] - ends[1][0]) / (ends[1][1] - ends[0][1]));
    return angle < 0 ? angle + f32(halfTurn) : angle;
}

// ---- Lines through tiles ---------------------------------------------------------------------

static zelHoughTileInfo tileAt(const zelHoughTileParams& params, u32 column, u32 row)
{
    // The last column and row may be smaller: an image 100 pixels wide leaves 100 - 96 = 4 for
    // column 3. The tile must be inside the image, or the unsigned difference wraps.
    return {u16(std::min<u32>(params.tileWidth, params.imageWidth - column * params.tileWidth)),
            u16(std::min<u32>(params.tileHeight, params.imageHeight - row * params.tileHeight)), u16(column), u16(row)};
}
static std::size_t indexOf(const zelHoughTileParams& params, const zelHoughTileInfo& tile)
{
    return std::size_t{tile.row} * params.columns + tile.column;
}

// Moving the origin to the right by the width takes cos * width off the distance. The sign is
// dropped because a normal turned by half a turn is the same line: at angle 0, distance 30 in a
// width of 32 becomes 2.
extern "C" void convertDistFromUpLeftToUpRightCorner(f32* out, const u16* size, f32 angle, f32 distance)
{
    *out = std::abs(distance - std::cos(angle) * size[0]);
}
// The way back: near half a turn the cosine is about -1, and distance 2 becomes |-32 + 2| = 30.
extern "C" void convertDistFromUpRightToUpLeftCorner(f32* out, const u16* size, f32 angle, f32 distance)
{
    *out = std::abs(std::cos(angle) * size[0] + distance);
}

/// Whether a segment of a tile lies on a line, which is known by its distance in the same tile or by a point at its end (y, x).
static bool isSimilar(const zelHoughTileParams& params, const zelHoughTileInfo& tile, const zelHoughLineState& line,
                      const zelHoughTileSegment& segment, const f32* point)
{
    const f32 angle = angleOf(segment), turn = std::abs(line.angle - angle);
    // Angles wrap at half a turn. Steps 1 and 63 are 62 apart, but only 2 as lines, so a turn of
    // more than 61 steps is similar too.
    if (turn >= mostTurn && turn <= halfTurn - mostTurn) return false;
    const bool otherHalf = isSecondHalf(angle) != isSecondHalf(line.angle);
    f32 own = segment.distance, distance = line.distance;
    // In a neighbouring tile the stored distance has no meaning, as it belongs to the corner of
    // another tile. The line through the point at the angle of `line` is measured from this tile's
    // corner instead, the upper right one if the segment's angle is in the second half.
    if (point) {
        const f32 cos = std::cos(line.angle), sin = std::sin(line.angle);
        distance =
            cos * (point[1] - f32(params.tileWidth * tile.column)) + sin * (point[0] - f32(params.tileHeight * tile.row));
        if (isSecondHalf(angle)) distance -= cos * tile.width;
        if (otherHalf) distance = std::abs(distance);
    } else if (otherHalf) {
        // Brings the distance of the segment to the corner from which that of the line is
        // measured.
        const auto convert = isSecondHalf(angle) ? convertDistFromUpRightToUpLeftCorner : convertDistFromUpLeftToUpRightCorner;
        convert(&own, &tile.width, angle, own);
    }
    return std::abs(distance - own) < nearby;
}

/// Makes one piece of all free segments of a tile that lie on a line. `found` gets their numbers.
extern "C" u32 searchSimilarLinesInTile(const zelHoughTileParams* params, const zelHoughTileInfo* tile,
                                        const zelHoughLineState* line, zelHoughLineState* result, u16* found,
                                        const zelHoughTileSegment* segments, const u16* counts, const f32* point,
                                        u8 isNeighbour)
{
    // Lets markUsed tell matches from empty places. The segments aren't marked here, since the
    // caller may still reject the piece.
    std::fill_n(found, 3, noSegment);
    for (int i = 0; i < 2; ++i) {
        result->columns[i] = tile->column;
        result->rows[i] = tile->row;
    }
    const std::size_t index = indexOf(*params, *tile);
    f32 x[6], y[6], votes = 0;
    u16 matches = 0;
    for (u16 i = 0; i < counts[index] && matches < 3; ++i) {
        const zelHoughTileSegment& segment = segments[index * params->segmentsPerTile + i];
        // `point` counts only for a neighbour. In the tile of the line itself, its own distance is
        // compared.
        if (segment.used || !isSimilar(*params, *tile, *line, segment, isNeighbour ? point : nullptr)) continue;
        result->angle = angleOf(segment);
        result->distance = segment.distance;
        // `result` serves as a workspace: each match overwrites its ends, which are collected in x
        // and y for the fit below.
        computeGlobLineCoords(params, tile, result);
        for (int end = 0; end < 2; ++end) {
            x[2 * matches + end] = result->ends[end][0];
            y[2 * matches + end] = result->ends[end][1];
        }
        votes += segment.votes;
        found[matches++] = i;
    }
    if (!matches) return 0;
    fitLine(x, y, 2 * matches, {f32(params->tileWidth * tile->column), f32(tile->width)},
            {f32(params->tileHeight * tile->row), f32(tile->height)}, *result, line->angle);
    result->angle = normalOf(result->ends);
    result->votes = votes / matches;
    // The fit has moved the ends, so the edges from computeGlobLineCoords no longer hold.
    for (int i = 0; i < 2; ++i) result->edges[i] = edgeOf(*params, *tile, result->ends[i]);
    return 1;
}

static void markUsed(const zelHoughTileParams& params, const zelHoughTileInfo& tile, const u16* found,
                     zelHoughTileSegment* segments)
{
    for (int i = 0; i < 3; ++i)
        if (found[i] != noSegment) segments[indexOf(params, tile) * params.segmentsPerTile + found[i]].used = 1;
}
static void addPiece(zelHoughLineState& line, const zelHoughLineState& piece)
{
    // Later pieces still move the ends of the line, but the final fit uses only the first mostEnds
    // / 2.
    if (line.pieces >= mostEnds / 2) return;
    for (int i = 0; i < 2; ++i) {
        line.x[2 * line.pieces + i] = piece.ends[i][0];
        line.y[2 * line.pieces + i] = piece.ends[i][1];
    }
    ++line.pieces;
}

// The point is y first, the segment x1, y1, x2, y2. The cross product is divided by the length:
// from (0, 0) to (10, 0), a point at x = 5, y = 3 gives 30 / 10 = 3. Without a length the result
// is -1.
extern "C" f32 calcDistOfPointFromLine(const f32* point, const f32* segment)
{
    const f32 x = point[1], y = point[0];
    const f32 x1 = segment[0], y1 = segment[1], x2 = segment[2], y2 = segment[3];
    const f32 length = std::sqrt((y2 - y1) * (y2 - y1) + (x2 - x1) * (x2 - x1));
    if (length == 0) return -1;
    return std::abs((y2 * x1 - y1 * x2) + (y1 - y2) * x + (x2 - x1) * y) / length;
}
// Squared, which is enough to compare two distances.
extern "C" f32 calcDistBtwPoints(const f32* point, f32 x, f32 y)
{
    const f32 across = x - point[1], down = y - point[0];
    return across * across + down * down;
}

/// Goes on at one end of a line, into the first tile that continues it.
extern "C" u32 tryExtendWithPattern(const zelHoughTileParams* params, zelHoughTileInfo* tile, zelHoughLineState* line,
                                    zelHoughLineState* result, u32 end, zelHoughTileSegment* segments, const u16* counts,
                                    const u32* directions)
{
    const auto place = withRowFirst(line->ends[end][0], line->ends[end][1]);
    const f32* const point = place.data();
    for (const u32 direction : std::span(directions, 3)) {
        // Even directions are corners. Upper left and lower right, 0 and 4, suit lines that fall
        // to the right, whose normals are in the second half; 2 and 6 suit the first half.
        if (direction % 2 == 0 && (direction % 4 == 0) != isSecondHalf(line->angle)) continue; // the other diagonal
        const s32 column = line->columns[end] + behind[direction].x, row = line->rows[end] + behind[direction].y;
        if (column < 0 || row < 0 || column >= params->columns || row >= params->rows) continue;
        *tile = tileAt(*params, u32(column), u32(row));
        u16 found[3];
        if (!searchSimilarLinesInTile(params, tile, line, result, found, segments, counts, point, 1)) continue;
        // Written so that a distance that is no number is rejected too.
        if (!(calcDistOfPointFromLine(point, result->ends[0]) < nearby)) continue;

        // The end of the piece that is further from the old end becomes the new end of the line.
        const bool isSecondFurther = calcDistBtwPoints(point, result->ends[0][0], result->ends[0][1]) <
                                     calcDistBtwPoints(point, result->ends[1][0], result->ends[1][1]);
        line->ends[end][0] = result->ends[isSecondFurther][0];
        line->ends[end][1] = result->ends[isSecondFurther][1];
        line->columns[end] = tile->column;
        line->rows[end] = tile->row;
        line->edges[end] = result->edges[isSecondFurther];
        line->votes += result->votes;
        // Must follow the new ends. The next step compares segments with this angle, so a line can
        // bend slightly on its way.
        line->angle = normalOf(line->ends);
        addPiece(*line, *result);
        markUsed(*params, *tile, found, segments);
        return 1;
    }
    return 0;
}

extern "C" u32 extendGlobalLine(const zelHoughTileParams* params, zelHoughTileInfo* tile, zelHoughLineState* line,
                                zelHoughLineState* result, u32 end, zelHoughTileSegment* segments, const u16* counts)
{
    const u16 edge = line->edges[end];
    // Each row of patterns starts with the tile straight behind the edge. From the right edge, 3,
    // that is the right neighbour, then the upper right and the lower right one.
    return edge <= leftEdge ? tryExtendWithPattern(params, tile, line, result, end, segments, counts, patterns[edge]) : 0;
}

/// Everything that continues a segment, in both directions.
extern "C" void buildLineFromSegments(const zelHoughTileParams* params, zelHoughTileInfo* tile, u16 slot,
                                      zelHoughLineState* line, zelHoughTileSegment* segments, const u16* counts)
{
    const zelHoughTileSegment& seed = segments[indexOf(*params, *tile) * params->segmentsPerTile + slot];
    zelHoughLineState piece;
    u16 found[3];
    line->angle = angleOf(seed);
    line->distance = seed.distance;
    line->votes = seed.votes;
    line->pieces = 0;
    // The seed is free and has no difference from itself, so there is a match and `piece` gets
    // filled.
    searchSimilarLinesInTile(params, tile, line, &piece, found, segments, counts, nullptr, 0);
    line->angle = piece.angle;
    line->distance = piece.distance;
    line->votes = piece.votes;
    for (int i = 0; i < 2; ++i) {
        line->columns[i] = tile->column;
        line->rows[i] = tile->row;
        line->edges[i] = piece.edges[i];
        std::copy_n(piece.ends[i], 2, line->ends[i]);
    }
    addPiece(*line, piece);
    markUsed(*params, *tile, found, segments);
    // Each step that returns 1 marks at least one free segment as used, so the loop ends.
    for (const u32 end : {0, 1})
        while (extendGlobalLine(params, tile, line, &piece, end, segments, counts)) {
        }

    // The tiles of the two ends may be in either order. Tiles 1 and 3 of 32 pixels in an image of
    // 100 start at 32 and have a size of min(128, 100) - 32 = 68.
    const auto extent = [](const u16(&tiles)[2], u16 tileSize, u16 imageSize) {
        const auto [first, last] = std::minmax(tiles[0], tiles[1]);
        return Extent{f32(first * tileSize), f32(std::min((last + 1) * tileSize, s32{imageSize}) - first * tileSize)};
    };
    // Replaces the ends found step by step with those of one straight line through the pieces,
    // within the tiles between both ends.
    fitLine(line->x, line->y, 2 * line->pieces, extent(line->columns, params->tileWidth, params->imageWidth),
            extent(line->rows, params->tileHeight, params->imageHeight), *line, line->angle);
    line->angle = normalOf(line->ends);
}

/// Lines without room still use up their segments.
extern "C" void mergeLineSegments(s16 columns, s16 rows, u32 tileWidth, u32 tileHeight, u16 numAngles, s16 imageWidth,
                                  s16 imageHeight, u16 segmentsPerTile, zelHoughTileSegment* segments, u16* counts, f32* lines,
                                  s32* lineCount, u32 capacity)
{
    // The casts bring back sizes above 32767, which arrive as negative s16: -25536 is 40000 again.
    const zelHoughTileParams params{u16(columns), u16(rows),       u16(tileWidth),   u16(tileHeight),
                                    numAngles,    u16(imageWidth), u16(imageHeight), segmentsPerTile};
    zelHoughLineState line;
    for (s32 row = 0; row < rows; ++row)
        for (s32 column = 0; column < columns; ++column) {
            const std::size_t index = std::size_t(row) * std::size_t(columns) + std::size_t(column);
            for (u16 i = 0; i < counts[index]; ++i) {
                if (segments[index * segmentsPerTile + i].used) continue;
                zelHoughTileInfo tile = tileAt(params, u32(column), u32(row));
                buildLineFromSegments(&params, &tile, i, &line, segments, counts);
                // Appends at *lineCount, which the caller must have set. Each line takes four
                // numbers: x and y of one end, then of the other.
                if (u32(*lineCount) < capacity) std::copy_n(line.ends[0], 4, lines + 4 * std::size_t(u32((*lineCount)++)));
            }
        }
}

extern "C" void zelHoughLineu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32 threshold, u32 maxLines,
                                u32* pNumLines, zelLine* pLines)
{
    // Rounded distances go from 0 to 45, which makes 46.
    constexpr u32 size = 32, distances = 46, most = 3; // a tile's diagonal is 45.3 pixels long
    *pNumLines = 0;
    // Sizes of images and tiles are passed on in 16 bits.
    if (srcWidth > 65535 || srcHeight > 65535) {
        ZEL_LOG(ERROR, "%s: the image is too large\n", __func__);
        return;
    }
    const u32 columns = (srcWidth + size - 1) / size, rows = (srcHeight + size - 1) / size;
    Scratch<u16> counts(columns * rows);
    Scratch<zelHoughTileSegment> segments(most * columns * rows);
    if (!counts || !segments) {
        ZEL_LOG(ERROR, "NULL storage pointer\n");
        return;
    }

    f32 sines[angleCount], cosines[angleCount], angle = 0;
    for (u32 i = 0; i < angleCount; ++i, angle += f32(angleStep)) {
        sines[i] = std::sin(angle);
        cosines[i] = std::cos(angle);
    }
    // A quarter of a tile's side, and as much again for each unit of the threshold.
    constexpr s64 votesOfUnit = size / 4, mostVotes = 65535; // of the accumulator
    // A threshold of 2 gives 2 * 8 + 8 = 24, and a peak needs more than that. At the cap no u16
    // can be larger, so there are no lines.
    const s32 leastVotes = s32(std::min(toInt(threshold * votesOfUnit) + votesOfUnit, mostVotes));
    const auto vote = core::word(houghCPUAccumInArea_);
    for (u32 row = 0; row < rows; ++row)
        for (u32 column = 0; column < columns; ++column) {
            const u32 x = column * size, y = row * size, index = row * columns + column;
            // Zeroed for each tile. The three additional rows are the zeros before, between and
            // after the halves. A cell gets one vote per pixel at most, so 1024, and its index is
            // below 67 * 48 = 3216; both fit in the 16 bits of a key.
            u16 accumulator[(angleCount + 3) * (distances + 2)] = {};
            vote(src, s32(srcStride), accumulator, s32(x), s32(y), s32(std::min(size, srcWidth - x)),
                 s32(std::min(size, srcHeight - y)), angleCount, distances, cosines, sines);
            localMaxSearchInArea(accumulator, angleCount, distances, &segments[most * index], &counts[index], leastVotes, most);
        }
    mergeLineSegments(s16(columns), s16(rows), size, size, angleCount, s16(srcWidth), s16(srcHeight), most, segments.data(),
                      counts.data(), reinterpret_cast<f32*>(pLines), reinterpret_cast<s32*>(pNumLines), maxLines);
}
