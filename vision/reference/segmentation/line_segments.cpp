// Straight pieces of edges, and the edges that a line crosses.
#include "vision/reference/segmentation/line_segments.h"
#include "vision/core/loops.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include <cmath>
#include <cstdlib>
#include <optional>

using namespace zel;

constexpr f32 unitsPerRadian = 4096;
constexpr s32 halfTurn = 12868;
constexpr u8 freeEdge = 2, taken = 1;

const AngleTable atan2fInt16 = [] {
    AngleTable table{};
    for (std::size_t i = 0; i < 128; ++i)
        for (std::size_t j = 0; j < 128; ++j) table[i][j] = u16(std::atan2(f32(j), f32(i)) * unitsPerRadian);
    return table;
}();

static s16 angleOf(s32 gx, s32 gy)
{
    const s32 acute = atan2fInt16[std::size_t(std::abs(gx) / 2)][std::size_t(std::abs(gy) / 2)];
    const s32 upper = gx >= 0 ? acute : halfTurn - acute;
    return s16(gy >= 0 ? upper : -upper);
}

using Slope = Point2<s32>;
static s32 square(Slope slope) { return slope.x * slope.x + slope.y * slope.y; }

/// Three rows and columns around a pixel.
static Slope sobelAt(Plane<const u8> image, s32 x, s32 y)
{
    const u8 *const above = image.row(u32(y - 1)) + x, *const here = image.row(u32(y)) + x,
                    *const below = image.row(u32(y + 1)) + x;
    return {above[1] + 2 * here[1] + below[1] - above[-1] - 2 * here[-1] - below[-1],
            below[-1] + 2 * below[0] + below[1] - above[-1] - 2 * above[0] - above[1]};
}

// ---- Edges -----------------------------------------------------------------------------------

extern "C" void followEdge(u32 width, u32 height, u32 seedIndex, s16 seedX, s16 seedY, zelLineSegment* segment,
                           const u32* magnitudes, u32* lengthOut, u16* points, const s16* angles, u8* flags, s32 angleTolerance)
{
    const s64 pitch = width;
    const u32 most = width + height;
    const f32 angle = angles[seedIndex] / unitsPerRadian;
    *segment = {0, 0, 0, 0, std::cos(angle), std::sin(angle), 1, segment->index, 0};
    points[0] = u16(seedX);
    points[1] = u16(seedY);
    flags[seedIndex] = taken;
    s64 sum = angles[seedIndex];
    u32& count = segment->count;
    for (u32 next = 0; next < count && count < most; ++next) {
        const u32 x = points[2 * next], y = points[2 * next + 1];
        if (x < 4 || y < 4 || x + 4 >= width || y + 4 >= height) continue;
        const s64 here = y * pitch + x;
        for (const s64 place : {here - pitch - 1, here - pitch, here - pitch + 1, here - 1, here + 1, here + pitch - 1,
                                here + pitch, here + pitch + 1}) {
            if (flags[place] != freeEdge || count == most) continue;
            s64 away = s64{angles[place]} * count - sum; // from the mean, so many times
            while (away > s64{halfTurn} * count) away -= s64{2 * halfTurn} * count;
            while (away < -s64{halfTurn} * count) away += s64{2 * halfTurn} * count;
            if (std::abs(away) > s64{count} * angleTolerance) continue;
            flags[place] = taken;
            sum += (away + sum) / count;
            segment->strength += magnitudes[place];
            points[2 * count] = u16(place % pitch);
            points[2 * count + 1] = u16(place / pitch);
            ++count;
        }
    }
    const s32 dx = points[2 * count - 2] - points[0], dy = points[2 * count - 1] - points[1];
    *lengthOut = u32(dx * dx + dy * dy);
}

/// An edge counts where the slope points so much along the search: within 39 degrees of it.
constexpr f32 leastSquaredCosine = 0.6f;

enum Move : s32 { movedToEdge = 0, noEdge = 1, nearBorder = 3 };

static Move moveToEdge(Plane<const u8> image, s32 width, s32 height, s32 N, f32 cos, f32 sin, s32& x, s32& y)
{
    if (N < 0 || x <= N || y <= N || x >= s64{width} - N - 1 || y >= s64{height} - N - 1) return nearBorder;
    const f32 larger = std::max(std::abs(cos), std::abs(sin));
    const f32 stepX = std::abs(cos) / larger, stepY = std::copysign(sin, cos * sin) / larger;
    s32 best = 0, bestX = x, bestY = y;
    for (s32 k = -N; k <= N; ++k) {
        const s32 u = toInt(f32(x) + f32(k) * stepX + 0.5f), v = toInt(f32(y) + f32(k) * stepY + 0.5f);
        const Slope slope = sobelAt(image, u, v);
        const f32 across = f32(slope.x) * cos + f32(slope.y) * sin;
        if (square(slope) > best && across * across > leastSquaredCosine * f32(square(slope))) {
            best = square(slope);
            bestX = u;
            bestY = v;
        }
    }
    x = bestX;
    y = bestY;
    return best == 0 ? noEdge : movedToEdge;
}

extern "C" s32 getMaximaCoordinatesNxN(const u8* img, s32 width, s32 height, s32 N, f32 cos, f32 sin, s32* x, s32* y, s32*)
{
    const bool isDirection = std::isfinite(cos) && std::isfinite(sin) && (cos != 0 || sin != 0);
    if (!isDirection) return noEdge;
    return moveToEdge({img, u32(width)}, width, height, N, cos, sin, *x, *y);
}

// ---- Segments --------------------------------------------------------------------------------

namespace {
using Point = Point2<u16>;
/// a * x + b * y + c = 0
struct Line {
    f64 a, b, c;
    bool isSteep() const { return a * a >= b * b; }
};
} // namespace

/// The distance from the line, if (a, b) has length 1. The lines of fitLine() have shorter ones, and so smaller residuals.
static f64 residual(const Line& line, Point p) { return line.a * p.x + line.b * p.y + line.c; }

/// Of two lines through the mean of some points, at right angles to each other, the closer one. The squared distances from one
/// of the two are the least possible, those from the other the greatest.
static Line fitLine(const Point* points, u32 count)
{
    f64 x = 0, y = 0, xx = 0, xy = 0, yy = 0;
    for (u32 i = 0; i < count; ++i) {
        const f64 u = points[i].x, v = points[i].y;
        x += u;
        y += v;
        xx += u * u;
        xy += u * v;
        yy += v * v;
    }
    const f64 meanX = x / count, meanY = y / count;
    const f64 covariance = xy - meanY * x; // this and the next are sums over all points, in squared pixels
    const f64 ratio = ((xx - meanX * x) - (yy - meanY * y)) / covariance;

    // Lines that are as good as parallel to the axes become so: points without covariance tell no direction, and a larger ratio
    // means less than a pixel in 10000.
    constexpr f64 leastCovariance = 0.064, largestRatio = 10000;
    Point2<f64> normal{0, 1}, otherNormal{1, 0};
    if (std::abs(covariance) >= leastCovariance && std::abs(ratio) <= largestRatio) {
        // The normals (1, slope) of both lines solve slope^2 + ratio * slope = 1.
        const f64 slope = (-ratio - std::sqrt(ratio * ratio + 4)) / 2, scale = 1 / (slope * slope + 1);
        normal = {scale, slope * scale};
        otherNormal = {-normal.y, normal.x};
    }
    const auto throughMean = [=](Point2<f64> n) { return Line{n.x, n.y, -n.x * meanX - n.y * meanY}; };
    const Line first = throughMean(normal), second = throughMean(otherNormal);
    f64 firstSum = 0, secondSum = 0;
    for (u32 i = 0; i < count; ++i) {
        firstSum += std::abs(residual(first, points[i]));
        secondSum += std::abs(residual(second, points[i]));
    }
    return firstSum < secondSum ? first : second;
}

/// Points with a smaller residual count as lying on a line. A soft edge may run between two rows or columns of points, so that
/// most are further away than a half. Then the half is measured from a distance that is typical of the points, and that a few
/// of them at a corner don't change: the middle one of all distances. Where points were moved to the larger image, up to a
/// third may lie two rows beside the others; there it is the one that three of four points keep to. `distances` has room for
/// one of each point.
static f64 reachOf(const Line& line, const Point* points, u32 count, bool wereMoved, f64* distances)
{
    constexpr f64 half = 0.5;
    for (u32 i = 0; i < count; ++i) distances[i] = std::abs(residual(line, points[i]));
    f64* const typical = distances + (wereMoved ? u64{3} * count / 4 : count / 2);
    std::nth_element(distances, typical, distances + count);
    return *typical < half ? half : *typical + half;
}

using Spot = Point2<f32>;

/// The place beside a point on the line, unless the point is out of reach or the place outside the image.
static std::optional<Spot> projected(const Line& line, f64 reach, Point p, u32 width, u32 height)
{
    if (!(std::abs(residual(line, p)) < reach)) return {};
    const f64 x = line.isSteep() ? (-line.b * p.y - line.c) / line.a : p.x;
    const f64 y = line.isSteep() ? p.y : (-line.a * p.x - line.c) / line.b;
    if (!(x >= 1 && y >= 1 && x <= f64(width) - 1 && y <= f64(height) - 1)) return {};
    return Spot{f32(x), f32(y)};
}

/// Sets the ends of a segment to the outermost points on its line, in the order in which they were found. The search may have
/// begun anywhere between them. False when the segment is too short. `distances` has room for one of each point.
static bool setEnds(zelLineSegment& segment, const Point* points, bool wereMoved, f64* distances, u32 width, u32 height,
                    u64 leastSquare)
{
    const Line line = fitLine(points, segment.count);
    const f64 reach = reachOf(line, points, segment.count, wereMoved, distances);
    const auto along = [&](const Spot& spot) { return line.isSteep() ? spot.y : spot.x; };
    u32 onLine = 0;
    Spot first{}, last{}, lowest{}, highest{};
    for (u32 i = 0; i < segment.count; ++i) {
        const std::optional<Spot> spot = projected(line, reach, points[i], width, height);
        if (!spot) continue;
        if (onLine == 0) first = lowest = highest = *spot;
        if (along(*spot) < along(lowest)) lowest = *spot;
        if (along(*spot) > along(highest)) highest = *spot;
        last = *spot;
        ++onLine;
    }
    if (onLine < 2) return false;
    const auto [start, end] = along(first) <= along(last) ? std::pair(lowest, highest) : std::pair(highest, lowest);
    segment.startX = start.x;
    segment.startY = start.y;
    segment.endX = end.x;
    segment.endY = end.y;
    const f64 dx = end.x - start.x, dy = end.y - start.y;
    return dx * dx + dy * dy >= f64(leastSquare);
}

/// Marks the pixels with a steep slope.
static void findEdges(Plane<const u8> image, u32 width, u32 height, u64 least, u8* flags, s16* angles, u32* magnitudes)
{
    const u32 threshold = u32(std::min<u64>(least, ~0u));
    for (u32 y = 3; y + 3 < height; ++y) {
        const std::size_t first = std::size_t{y} * width + 3;
        const u8 *const here = image.row(y) + 3, *const below = image.row(y + 1) + 3;
        const auto slopeAt = [=](std::size_t x) {
            return Slope{(below[x + 1] + here[x + 1] - here[x] - below[x]) >> 1,
                         (below[x + 1] + below[x] - here[x] - here[x + 1]) >> 1};
        };
        forEach(width - 6, [=, marks = flags + first, squares = magnitudes + first](std::size_t x) {
            const u32 size = u32(square(slopeAt(x)));
            squares[x] = size;
            marks[x] = size >= threshold ? freeEdge : 0;
        });
        forMarked(flags + first, width - 6, [=](std::size_t x) {
            const Slope slope = slopeAt(x);
            angles[first + x] = angleOf(slope.x, slope.y);
        });
    }
}

static Plane<const u8> pixelsOf(const zelPyramidLevel_v2& level)
{
    return {static_cast<const u8*>(level.ptr), level.stride ? level.stride : level.width};
}

/// The mean angle of an edge's pixels, in radians. That of its first pixel may belong to a corner.
static f32 meanAngle(const Point* points, u32 count, const s16* angles, u32 width)
{
    const auto angleAt = [=](Point p) { return s32{angles[std::size_t{p.y} * width + p.x]}; };
    const s32 first = angleAt(points[0]);
    s64 sum = 0;
    for (u32 i = 0; i < count; ++i) {
        const s32 away = angleAt(points[i]) - first;
        sum += away > halfTurn ? away - 2 * halfTurn : away < -halfTurn ? away + 2 * halfTurn : away;
    }
    return (f32(first) + f32(sum) / f32(count)) / unitsPerRadian;
}

/// The square of the largest distance that two points of an edge may have.
static u64 squaredExtent(const Point* points, u32 count)
{
    const auto [left, right] = std::minmax_element(points, points + count, [](Point a, Point b) { return a.x < b.x; });
    const auto [top, bottom] = std::minmax_element(points, points + count, [](Point a, Point b) { return a.y < b.y; });
    const u64 width = u64(right->x - left->x), height = u64(bottom->y - top->y);
    return width * width + height * height;
}

/// From two levels on, the smaller image is searched, and the larger one says exactly where the edges are.
extern "C" zelStatus zelImageDetectLineSegmentsu8C(const zelPyramidLevel_v2* srcPyr, u32 numLevels, u32 doBlur,
                                                   u32 minLineLength, u32 minMagnitude, u32 maxLines, u32* indexBuffer,
                                                   zelLineSegment* lineSegments, u32* numLineSegments, f32 maxAngleCos)
{
    const bool refines = numLevels >= 2;
    const zelPyramidLevel_v2 &level = srcPyr[refines], &whole = srcPyr[0];
    const u32 width = level.width, height = level.height;
    const u64 size = u64{width} * height, mostPoints = u64{whole.width} + whole.height;
    *numLineSegments = 0;
    if (indexBuffer) std::fill_n(indexBuffer, maxLines * mostPoints, 0);
    if (maxLines < 2 || width <= 8 || height <= 8) return ZELVI_SUCCESS;

    Scratch<u8> flags(size), smooth(doBlur == 1 ? size : 0);
    Scratch<s16> angles(size);
    Scratch<u32> magnitudes(size);
    Scratch<Point> points(std::max<u64>(mostPoints, u64{width} + height));
    Scratch<f64> distances(std::max<u64>(mostPoints, u64{width} + height));
    if (!flags || !smooth || !angles || !magnitudes || !points || !distances) return ZELVI_ERROR_FAILURE;
    Plane<const u8> image = pixelsOf(level);
    if (doBlur == 1) {
        zelFilterGaussian3x3u8_v3C(image.data, width, height, image.stride, smooth.data(), width, ZELVI_BORDER_UNDEFINED, 0);
        image = {smooth.data(), width};
    }
    std::memset(flags.data(), 0, size);
    findEdges(image, width, height, u64{minMagnitude} * minMagnitude, flags.data(), angles.data(), magnitudes.data());

    const u64 leastSquare = u64{minLineLength} * minLineLength;
    const s32 tolerance = toInt(std::acos(maxAngleCos) * unitsPerRadian + 0.5f);
    const Plane<const u8> fine = pixelsOf(whole);
    u32 candidates = 0, found = 0;
    u64 indices = 0;
    const auto moveToFineEdges = [&](u32 count) { // false unless one point in five meets an edge there
        const f32 angle = meanAngle(points.data(), count, angles.data(), width), cos = std::cos(angle), sin = std::sin(angle);
        u32 moved = 0;
        for (u32 i = 0; i < count; ++i) {
            s32 x = 2 * points[i].x + 1, y = 2 * points[i].y + 1;
            moved += moveToEdge(fine, s32(whole.width), s32(whole.height), 1, cos, sin, x, y) == movedToEdge;
            points[i] = {u16(x), u16(y)};
        }
        return u64{5} * moved >= count;
    };
    for (u32 y = 4; y + 4 < height; ++y)
        forMarked<freeEdge>(&flags[std::size_t{y} * width + 4], width - 8, [&](std::size_t column) {
            const u32 x = u32(column) + 4, seed = y * width + x;
            if (flags[seed] != freeEdge || candidates + 1 >= maxLines) return;
            zelLineSegment segment{};
            u32 length;
            followEdge(width, height, seed, s16(x), s16(y), &segment, magnitudes.data(), &length, &points[0].x, angles.data(),
                       flags.data(), tolerance);
            // `candidates` counts the places of the caller's array that are gone. `length` goes from the first point to the
            // last, and is too short where the search began within the edge. An edge that is long by this length takes a place
            // even if it is dropped below. One that is long only by its whole extent takes a place when it is kept.
            const bool isLong = length > leastSquare;
            if (!isLong && squaredExtent(points.data(), segment.count) <= leastSquare) return;
            candidates += isLong;
            if (refines && !moveToFineEdges(segment.count)) return;
            if (!setEnds(segment, points.data(), refines, distances.data(), whole.width, whole.height, leastSquare)) return;
            candidates += !isLong;
            segment.index = indexBuffer ? s32(indices) : -1;
            for (u32 i = 0; i < segment.count && indexBuffer; ++i)
                indexBuffer[indices++] = points[i].y * whole.width + points[i].x;
            lineSegments[found++] = segment;
        });
    *numLineSegments = found;
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelImageDetectLineSegmentsu8C, zelImageDetectLineSegmentsu8V)

// ---- Edges along a line ----------------------------------------------------------------------

/// Places on the line are rounded to parts of a pixel, so that those at centres of pixels give exactly their values.
constexpr s32 partsOfPixel = 256;

/// The sum of a pixel and its four neighbours, divided by 4.
static s32 smoothAt(Plane<const u8> image, s32 x, s32 y)
{
    const u8* const here = image.row(u32(y)) + x;
    return (here[0] + here[-1] + here[1] + image.row(u32(y - 1))[x] + image.row(u32(y + 1))[x]) >> 2;
}

/// Between four pixels, times partsOfPixel squared. The place is at least 2 pixels inside the image.
static s32 smoothBetween(Plane<const u8> image, u32 width, u32 height, f32 x, f32 y)
{
    const s32 u = toInt(x * partsOfPixel + 0.5f), v = toInt(y * partsOfPixel + 0.5f);
    const s32 left = std::min(u / partsOfPixel, s32(width) - 3), top = std::min(v / partsOfPixel, s32(height) - 3);
    const s32 right = u - left * partsOfPixel, down = v - top * partsOfPixel;
    const auto inRow = [=](s32 row) {
        return smoothAt(image, left, row) * (partsOfPixel - right) + smoothAt(image, left + 1, row) * right;
    };
    return inRow(top) * (partsOfPixel - down) + inRow(top + 1) * down;
}

/// Writes how far from the middle of the line they are.
extern "C" zelStatus zelFindMultipleMaximau8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* pos,
                                              const f32* dir, u32 N, u32 maxNumMaxima, s32 threshold, f32* maxima,
                                              u32* numMaxima, f32 minCos2)
{
    // More steps of length 1 don't fit into the image, but any number of steps of length 0 does.
    if (N > u64{srcWidth} + srcHeight) return ZELVI_ERROR_FAILURE;
    const Plane<const u8> image{src, srcStride ? srcStride : srcWidth};
    const f32 startX = pos[0] - f32(N) * dir[0], startY = pos[1] - f32(N) * dir[1];
    const auto inside = [](f32 place, u32 size) { return place >= 2 && place <= f32(size) - 2; }; // all that is read
    if (!inside(startX, srcWidth) || !inside(startY, srcHeight) || !inside(pos[0] + f32(N) * dir[0], srcWidth) ||
        !inside(pos[1] + f32(N) * dir[1], srcHeight))
        return ZELVI_ERROR_FAILURE;
    *numMaxima = 0;
    if (N == 0 || maxNumMaxima == 0) return ZELVI_SUCCESS;

    const std::size_t last = std::size_t{2} * N;
    Scratch<s32> samples(last + 1), rises(last + 1);
    if (!samples || !rises) return ZELVI_ERROR_FAILURE;
    const auto placeAt = [=](std::size_t k) { return Point2<f32>{startX + f32(k) * dir[0], startY + f32(k) * dir[1]}; };
    for (std::size_t k = 0; k <= last; ++k) {
        const auto [x, y] = placeAt(k);
        samples[k] = smoothBetween(image, srcWidth, srcHeight, x, y);
    }
    for (std::size_t k = 1; k < last; ++k) rises[k] = samples[k + 1] - samples[k - 1];
    rises[0] = rises[1];
    rises[last] = rises[last - 1];
    for (std::size_t k = 1; k < last && *numMaxima < maxNumMaxima; ++k) {
        if (rises[k] < s64{threshold} * partsOfPixel * partsOfPixel) continue;
        if (rises[k - 1] > rises[k] || rises[k] <= rises[k + 1]) continue;
        const auto [x, y] = placeAt(k);
        const Slope slope = sobelAt(image, s32(x + 0.5f), s32(y + 0.5f));
        const f32 across = dir[0] * f32(slope.x) + dir[1] * f32(slope.y);
        if (square(slope) && across * across / f32(square(slope)) >= minCos2) maxima[(*numMaxima)++] = f32(k) - f32(N);
    }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFindMultipleMaximau8C, zelFindMultipleMaximau8V)
