// Lines, convex polygons, the place of a point in a polygon, and convex hulls.
#include "vision/reference/geometry/polygon.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include <cmath>
#include <cstring>
#include <span>

using namespace zel;

using Wide = __int128; // for products of differences of any coordinates

/// Above 0 when the way from a over b to c turns counter-clockwise on the screen.
static Wide turn(Pixel a, Pixel b, Pixel c)
{
    return Wide(s64(b.y) - a.y) * (s64(c.x) - b.x) - Wide(s64(c.y) - b.y) * (s64(b.x) - a.x);
}
s32 v_cross_sgn(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy) { return turn({ax, ay}, {bx, by}, {cx, cy}) > 0; }
s32 v_collinear(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy) { return turn({ax, ay}, {bx, by}, {cx, cy}) == 0; }

// ---- Lines -----------------------------------------------------------------------------------

using Point = Point2<s64>;

/// Cuts a line where it leaves the image, first at the top and bottom, then at the sides. False when nothing is left.
static bool clip(Point& a, Point& b, s64 right, s64 bottom)
{
    const auto beyond = [](s64 place, s64 last) { return place < 0 ? -1 : place > last ? 1 : 0; };
    const auto passes = [=](s64 first, s64 second, s64 last) { // on one side of the image
        return beyond(first, last) && beyond(first, last) == beyond(second, last);
    };
    const auto part = [](s64 way, s64 length, s64 whole) { return s64(Wide(way) * length / whole); };
    const auto moveToRow = [=](Point& p, Point other) {
        if (!beyond(p.y, bottom)) return;
        const s64 y = p.y < 0 ? 0 : bottom;
        p = {p.x + part(y - p.y, other.x - p.x, other.y - p.y), y};
    };
    const auto moveToColumn = [=](Point& p, Point other) {
        if (!beyond(p.x, right)) return;
        const s64 x = p.x < 0 ? 0 : right;
        p = {x, p.y + part(x - p.x, other.y - p.y, other.x - p.x)};
    };
    if (passes(a.x, b.x, right) || passes(a.y, b.y, bottom)) return false;
    moveToRow(a, b);
    moveToRow(b, a);
    if (passes(a.x, b.x, right)) return false;
    moveToColumn(a, b);
    moveToColumn(b, a);
    return true;
}

void zelPolyLine(Pixel first, Pixel second, u32 nChannel, const u8* color, u8* dst, u32 dstWidth, u32 dstHeight, s32 dstStride)
{
    Point a{first.x, first.y}, b{second.x, second.y};
    if (dstWidth == 0 || dstHeight == 0 || !clip(a, b, s64(dstWidth) - 1, s64(dstHeight) - 1)) return;
    if (b.x < a.x) std::swap(a, b);
    const s64 across = b.x - a.x, down = std::abs(b.y - a.y);
    const s64 right = nChannel, nextRow = b.y < a.y ? -s64(dstStride) : dstStride;
    const bool steep = down > across;
    const s64 major = steep ? down : across, minor = steep ? across : down, along = steep ? nextRow : right;
    s64 place = a.y * dstStride + a.x * right, error = major - 2 * minor;
    for (s64 i = 0; i <= major; ++i) {
        std::memcpy(dst + place, color, nChannel);
        place += error < 0 ? nextRow + right : along;
        error += error < 0 ? 2 * major - 2 * minor : -2 * minor;
    }
}
ZEL_SAME(zelPolyLine, zelLineV)

// ---- Convex polygons -------------------------------------------------------------------------

/// Repeats the bytes of a colour.
static void fillPixels(u8* pixels, std::size_t count, const u8* color, std::size_t channels)
{
    const std::size_t size = count * channels;
    std::memcpy(pixels, color, channels);
    for (std::size_t done = channels; done < size; done *= 2) std::memcpy(pixels + done, pixels, std::min(done, size - done));
}

namespace {
/// A side of a polygon on its way down, in 1/65536 of a pixel.
struct Side {
    std::size_t vertex, step; // what it leads to, and from there to the next
    s64 end, x, slope;

    /// Turns to the next edge that leads down from row y. False when there is none.
    bool advance(std::span<const Pixel> polygon, s64 y, std::size_t& budget)
    {
        s64 from = polygon[vertex].x;
        for (; polygon[vertex].y <= y && budget > 0; --budget, vertex = (vertex + step) % polygon.size())
            from = polygon[vertex].x;
        const s64 height = polygon[vertex].y - y;
        if (height <= 0) return false;
        end = polygon[vertex].y;
        x = from * 65536;
        slope = ((polygon[vertex].x - from) * 131072 + height) / (2 * height);
        return true;
    }
};
} // namespace

extern "C" void zelFillConvexPolyu8C(u32 nPts, const u32* polygon, u32 nChannel, const u8* color, u8* dst, u32 dstWidth,
                                     u32 dstHeight, u32 dstStride)
{
    const std::span points(reinterpret_cast<const Pixel*>(polygon), nPts);
    for (std::size_t i = 0; i < nPts; ++i)
        zelPolyLine(points[i ? i - 1 : nPts - 1], points[i], nChannel, color, dst, dstWidth, dstHeight, s32(dstStride));
    const auto isHigher = [](Pixel a, Pixel b) { return a.y < b.y; };
    const auto [top, bottom] = std::minmax_element(points.begin(), points.end(), isHigher);
    if (nPts < 3 || bottom->y < 0 || dstHeight == 0) return;
    const s64 firstRow = top->y, lastRow = std::min<s64>(bottom->y, s64(dstHeight) - 1);

    const std::size_t start = std::size_t(top - points.begin());
    Side a{start, 1, firstRow, 0, 0}, b{start, nPts - std::size_t{1}, firstRow, 0, 0};
    std::size_t budget = nPts;
    for (s64 y = firstRow, rows; y <= lastRow; y += rows) {
        if (y < lastRow || y == firstRow)
            for (Side* side : {&a, &b})
                if (y >= side->end && !side->advance(points, y, budget)) return;
        if (y >= 0) {
            const s64 left = std::max<s64>((std::min(a.x, b.x) + 32768) >> 16, 0);
            const s64 right = std::min<s64>((std::max(a.x, b.x) + 32768) >> 16, s64(dstWidth) - 1);
            if (left <= right) fillPixels(Plane{dst, dstStride}.row(y) + left * nChannel, right + 1 - left, color, nChannel);
        }
        rows = y < 0 ? std::min({a.end, b.end, s64{0}}) - y : 1; // nothing to draw above the image
        a.x += rows * a.slope;
        b.x += rows * b.slope;
    }
}
ZEL_SAME(zelFillConvexPolyu8C, zelFillConvexPolyu8V)

// ---- A point and a polygon -------------------------------------------------------------------

/// The squared distance of p from the line between a and b, as a fraction.
struct Distance {
    f64 above, below;
    bool operator<(Distance other) const { return above * other.below < other.above * below; }
};
static Distance distanceFrom(Pixel p, Pixel a, Pixel b)
{
    const auto product = [](Pixel from, Pixel to, Pixel from2, Pixel to2) {
        return Wide(s64(to.x) - from.x) * (s64(to2.x) - from2.x) + Wide(s64(to.y) - from.y) * (s64(to2.y) - from2.y);
    };
    if (product(a, p, a, b) <= 0) return {f64(product(a, p, a, p)), 1};
    if (product(b, p, a, b) >= 0) return {f64(product(b, p, b, p)), 1};
    const f64 across = f64(turn(a, b, p));
    return {across * across, f64(product(a, b, a, b))};
}

/// Results: 1 inside, 0 on the contour, -1 outside.
extern "C" void zelPointPolygonTestC(u32 nPts, const u32* polygonContour, u32 px, u32 py, f32* distance, u16* resultFlag)
{
    const std::span points(reinterpret_cast<const Pixel*>(polygonContour), nPts / 2);
    const Pixel p{s32(px), s32(py)};
    Distance nearest{0x1p63, 1};
    bool inside = false, on = false;
    for (std::size_t i = 0; i < points.size() && !on; ++i) {
        const Pixel a = points[i], b = points[(i + 1) % points.size()];
        const bool level = a.y == p.y && b.y == p.y, between = std::min(a.x, b.x) <= p.x && p.x <= std::max(a.x, b.x);
        if (distance) nearest = std::min(nearest, distanceFrom(p, a, b));
        if ((a.y > p.y) != (b.y > p.y)) {
            const Wide side = b.y < a.y ? turn(a, b, p) : -turn(a, b, p);
            inside ^= side > 0;
            on = side == 0;
        } else {
            on = b == p || (level && between);
        }
    }
    *resultFlag = on ? 0 : inside ? 1 : 0xFFFF;
    if (distance) *distance = std::sqrt(f32(nearest.above) / f32(nearest.below)) * (on || inside ? 1.0f : -1.0f);
}

// ---- Convex hulls ----------------------------------------------------------------------------

/// Writes the corners in turn, the first again as the last. It is the corner that the contour names last. Returns their number,
/// 0 when the points lie on one line.
static std::size_t findHull(std::span<const Pixel> contour, Pixel* sorted, Pixel* chain, Pixel* hull)
{
    std::copy(contour.begin(), contour.end(), sorted);
    std::sort(sorted, sorted + contour.size());
    std::size_t count = 0;
    const auto extend = [&](std::size_t first, Pixel next) {
        while (count >= first + 2 && turn(chain[count - 2], chain[count - 1], next) <= 0) --count;
        if (count == 0 || chain[count - 1] != next) chain[count++] = next;
    };
    for (std::size_t i = 0; i < contour.size(); ++i) extend(0, sorted[i]);
    const std::size_t middle = count - 1;
    for (std::size_t i = contour.size(); i-- > 0;) extend(middle, sorted[i]);
    if (count < 4) return 0;

    Pixel *const end = chain + count - 1, *start = end; // the last corner is the first one again
    for (std::size_t i = contour.size(); start == end;) start = std::find(chain, end, contour[--i]);
    std::rotate_copy(chain, start, end, hull);
    hull[count - 1] = *start;
    return count;
}

extern "C" void zelFindConvexHullC(const u32* polygonContour, u32 nPtsContour, u32* convexHull, u32* nPtsHull, u32*)
{
    const std::size_t points = nPtsContour / 2;
    *nPtsHull = 0;
    if (points < 3) return;
    Scratch<Pixel> sorted(points), chain(points + 1);
    if (!sorted || !chain) return logNoMemory(__func__);
    const std::size_t corners = findHull({reinterpret_cast<const Pixel*>(polygonContour), points}, sorted.data(), chain.data(),
                                         reinterpret_cast<Pixel*>(convexHull));
    *nPtsHull = u32(2 * corners);
}
