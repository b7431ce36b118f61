// Lines and filled outlines, in images of any layout.
#pragma once
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/geometry/polygon.h"
#include "vision/reference/mathematics/fixed.h"
#include "vision/reference/segmentation/contours.h"
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <span>

// The names of these three are part of exported names.
struct IZEL_Points {
    s32 x, y;
};
struct IZEL_Edges {
    IZEL_Points start, end;
    f32 slope; // in columns per row, set when edges are filled
};
struct IZEL_Edges_Fix {
    IZEL_Points start, end;
    s32 slope; // slope / 2^shift columns per row
    u16 shift;
};

namespace zel {

/// An image with a colour. Distances are in bytes.
template <std::size_t channels> struct Canvas {
    void set(s64 x, s64 y) const
    {
        if (x < 0 || y < 0 || x >= width || y >= height) return;
        u8* const pixel = data + std::size_t(y) * row + std::size_t(x) * column;
        for (std::size_t i = 0; i < channels; ++i) pixel[i * plane] = colour[i];
    }
    /// A part of a row, without its end.
    void setRow(s64 y, s64 left, s64 right) const
    {
        left = std::max<s64>(left, 0);
        right = std::min<s64>(right, width);
        if (y < 0 || y >= height || left >= right) return;
        for (std::size_t i = 0; i < channels; ++i) {
            u8* const first = data + std::size_t(y) * row + std::size_t(left) * column + i * plane;
            if (column == 1) std::memset(first, colour[i], std::size_t(right - left));
            else
                for (s64 x = 0; x < right - left; ++x) first[std::size_t(x) * column] = colour[i];
        }
    }
    u8* data;
    u32 width, height;
    std::size_t row, column, plane;
    std::array<u8, channels> colour;
};

/// How lines and edges are measured: in floating point, or with integers alone.
struct InFractions {
    using Edge = IZEL_Edges;

    /// How far a line has gone aside after so many steps.
    static auto slope(s64 aside, s64 length)
    {
        return [slope = f64(aside) / f64(length)](s64 steps) { return s64(slope * f64(steps)); };
    }
    static void measure(Edge& e) { e.slope = (f32(e.end.x) - f32(e.start.x)) / (f32(e.end.y) - f32(e.start.y)); }
    static s32 columnAt(const Edge& e, s32 y) { return toInt(f32(e.end.x) - e.slope * f32(e.end.y - y)); }
};

struct InIntegers {
    using Edge = IZEL_Edges_Fix;

    static Fix ratio(s64 aside, s64 length)
    {
        for (; length > std::numeric_limits<s32>::max() || aside != s32(aside); length /= 2) aside /= 2;
        u16 shift = 0;
        const s32 inverse = invert_newton_64(s32(length), 4, &shift);
        return normalised(normalised({s32(aside), 0}) * Fix{inverse, s16(61 - shift)});
    }
    static auto slope(s64 aside, s64 length)
    {
        return [slope = ratio(aside, length)](s64 steps) -> s64 {
            const Fix way = normalised({clampTo<s32>(steps), 0}) * slope;
            return way.q >= 0 ? mantissaAt(way, 0) : clampTo<s32>(s64{way.m} << std::min(-way.q, 31));
        };
    }
    static void measure(Edge& e)
    {
        const Fix slope = ratio(s64{e.end.x} - e.start.x, s64{e.end.y} - e.start.y);
        e.slope = slope.m;
        e.shift = u16(slope.q);
    }
    static s32 columnAt(const Edge& e, s32 y)
    {
        const __int128 rest = s64{e.end.y} - y, dx = s64{e.end.x} - e.start.x; // their product may have 66 bits
        return s32(e.end.x - s64(rest * dx / (s64{e.end.y} - e.start.y)));
    }
};

/// Without the last point, so that lines in a row set each pixel once; unless that is all there is.
template <class Measure, std::size_t channels> void drawLine(const Canvas<channels>& canvas, IZEL_Points from, IZEL_Points to)
{
    const s64 dx = s64(to.x) - from.x, dy = s64(to.y) - from.y;
    const bool flat = std::abs(dx) > std::abs(dy);
    const s64 length = flat ? std::abs(dx) : std::abs(dy), step = (flat ? dx : dy) < 0 ? -1 : 1;
    if (length == 0) return canvas.set(from.x, from.y);
    const auto slope = Measure::slope(flat ? dy : dx, length);
    const s64 start = flat ? from.x : from.y, size = flat ? canvas.width : canvas.height;
    const s64 first = std::max<s64>(0, step > 0 ? -start : start - size + 1); // the others lie outside
    const s64 last = std::min(length, step > 0 ? size - start : start + 1);
    for (s64 i = first; i < last; ++i) {
        const s64 along = i * step, aside = slope(i);
        canvas.set(from.x + (flat ? along : aside), from.y + (flat ? aside : along));
    }
}

/// Fills each row between the first and second edge that it crosses, the third and fourth, and so on. Sorts the edges.
template <class Measure, std::size_t channels>
void fill(const Canvas<channels>& canvas, typename Measure::Edge* edges, std::size_t count)
{
    using Edge = typename Measure::Edge;
    if (count < 2) return;
    Scratch<const Edge*> crossed(count);
    Scratch<s32> places(count);
    if (!crossed || !places) return logNoMemory(__func__);
    for (Edge& e : std::span(edges, count)) {
        if (e.start.y > e.end.y) std::swap(e.start, e.end);
        if (e.start.y == e.end.y) drawLine<Measure>(canvas, e.start, e.end);
        else Measure::measure(e);
    }
    std::sort(edges, edges + count, [](const Edge& a, const Edge& b) { return a.start.y < b.start.y; });

    const Edge *next = edges, **last = crossed.data();
    const auto done = [&] { return next == edges + count && last == crossed.data(); };
    for (s32 y = std::max(edges->start.y, 0); y < s64(canvas.height) && !done(); ++y) {
        for (; next != edges + count && next->start.y <= y; ++next) *last++ = next;
        last = std::remove_if(crossed.data(), last, [=](const Edge* e) { return e->end.y <= y; });
        s32* end = places.data();
        for (const Edge* e : std::span(crossed.data(), last)) *end++ = e->start.y == y ? e->start.x : Measure::columnAt(*e, y);
        std::sort(places.data(), end);
        for (const s32* x = places.data(); end - x > 1; x += 2) canvas.setRow(y, x[0], std::max<s64>(x[1], s64(x[0]) + 1));
    }
}

/// What the edges of a contour are for. An outline shows every point, so there and back along a thin line are two edges, and it
/// is only closed when its ends meet. A filled area has no thin lines, and always a last side.
enum class Use { outline, area };

/// The straight parts of a contour, as edges. Room for one more than it has points. Returns how many there are.
template <class Edge> u32 edgesOf(u32 numPoints, const u32* points, Use use, Edge* edges)
{
    if (numPoints == 0) return 0;
    const auto point = [=](std::size_t i) { return IZEL_Points{s32(points[2 * i]), s32(points[2 * i + 1])}; };
    const auto near = [](s32 a, s32 b) { return std::abs(s64(a) - b) <= 1; };
    const auto turnsBack = [](s32 a, s32 b, s32 c) { return (a < b && c < b) || (a > b && c > b); };
    const IZEL_Points origin = point(0);
    IZEL_Points start = origin, end = point(numPoints > 1);
    u32 count = 0;
    const auto add = [&](IZEL_Points from, IZEL_Points to) {
        edges[count] = {};
        edges[count].start = from;
        edges[count++].end = to;
    };
    for (std::size_t i = 2; i < numPoints; ++i) {
        const IZEL_Points next = point(i);
        const bool isBack = turnsBack(start.x, end.x, next.x) || turnsBack(start.y, end.y, next.y);
        if ((use == Use::outline && isBack) || !v_collinear(start.x, start.y, end.x, end.y, next.x, next.y)) {
            add(start, end);
            start = end;
        }
        end = next;
    }
    add(start, end);
    const bool endsMeet = numPoints > 1 && near(end.x, origin.x) && near(end.y, origin.y);
    if (endsMeet || (use == Use::area && numPoints > 2)) add(end, origin);
    return count;
}

/// Contours as the searches for them leave them.
struct ContourSet {
    /// The next one below `top`, or -1. Each comes before those inside it.
    s32 after(s32 contour, s32 top) const
    {
        if (links[contour].child >= 0) return links[contour].child;
        for (; contour >= 0 && contour != top; contour = links[contour].parent)
            if (links[contour].next >= 0) return links[contour].next;
        return -1;
    }
    const u32 *holes, *lengths; // holes may be null
    u32* const* starts;
    const Link* links;
};

/// The edges of a contour and of all below it; with a depth also those of the contours that follow beside it. Fills holes at
/// once.
template <class Measure, std::size_t channels>
u32 allEdges(const Canvas<channels>& holeCanvas, s32 contour, s32 depth, const ContourSet& set, Use use,
             typename Measure::Edge* edges)
{
    u32 count = 0;
    const s32 top = contour >= 0 && depth ? set.links[contour].parent : contour;
    for (; contour >= 0 && set.starts[contour]; contour = set.after(contour, top)) {
        const auto addEdges = [&](Use of) { return edgesOf(set.lengths[contour], set.starts[contour], of, edges + count); };
        if (set.holes && set.holes[contour]) fill<Measure>(holeCanvas, edges + count, addEdges(Use::area));
        count += addEdges(use);
    }
    return count;
}

} // namespace zel

// ---- What other programs may call ------------------------------------------------------------

// Four functions for each step: for one plane, for one plane with integers alone (Fix), for three interleaved channels (whose
// stride counts pixels), and for three planes. All lines are one pixel wide, whatever the thickness.

ZEL_CPP_API void izelDrawLine(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end,
                              s32 thickness, u8 color);
ZEL_CPP_API void izelDrawLineFix(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end,
                                 s32 thickness, u8 color);
ZEL_CPP_API void izelDrawLineInterleaved(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start,
                                         const IZEL_Points* end, s32 thickness, u8 colorR, u8 colorG, u8 colorB);
ZEL_CPP_API void izelDrawLinePlanar(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start,
                                    const IZEL_Points* end, s32 thickness, u8 colorR, u8 colorG, u8 colorB);

ZEL_CPP_API void izelDrawEgdeBuffer(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges* edges, u32 count,
                                    s32 thickness, u8 color);
ZEL_CPP_API void izelDrawEgdeBufferFix(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges_Fix* edges, u32 count,
                                       s32 thickness, u8 color);
ZEL_CPP_API void izelDrawEgdeBufferInterleaved(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges* edges, u32 count,
                                               s32 thickness, u8 colorR, u8 colorG, u8 colorB);
ZEL_CPP_API void izelDrawEgdeBufferPlanar(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges* edges, u32 count,
                                          s32 thickness, u8 colorR, u8 colorG, u8 colorB);

ZEL_CPP_API void izelFillEgdeBuffer(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges* edges, u32 count, s32 thickness,
                                    u8 color);
ZEL_CPP_API void izelFillEgdeBufferFix(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges_Fix* edges, u32 count,
                                       s32 thickness, u8 color);
ZEL_CPP_API void izelFillEgdeBufferInterleaved(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges* edges, u32 count,
                                               s32 thickness, u8 colorR, u8 colorG, u8 colorB);
ZEL_CPP_API void izelFillEgdeBufferPlanar(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges* edges, u32 count,
                                          s32 thickness, u8 colorR, u8 colorG, u8 colorB);

ZEL_CPP_API u32 izelRetrieveAllEdges(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32* points,
                                     const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,
                                     const s32* hierarchy, IZEL_Edges* edges, u8 hole);
ZEL_CPP_API u32 izelRetrieveAllEdgesFix(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32* points,
                                        const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,
                                        const s32* hierarchy, IZEL_Edges_Fix* edges, u8 hole);
ZEL_CPP_API u32 izelRetrieveAllEdgesInterleaved(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth,
                                                const u32* points, const u32* holeFlag, const u32* numContourPoints,
                                                u32* const* contourStartPoints, const s32* hierarchy, IZEL_Edges* edges,
                                                u8 holeR, u8 holeG, u8 holeB);
ZEL_CPP_API u32 izelRetrieveAllEdgesPlanar(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth,
                                           const u32* points, const u32* holeFlag, const u32* numContourPoints,
                                           u32* const* contourStartPoints, const s32* hierarchy, IZEL_Edges* edges, u8 holeR,
                                           u8 holeG, u8 holeB);

/// 1 if one edge comes before another.
template <class Edge> using EdgeOrder = u32(const Edge* a, const Edge* b);

ZEL_CPP_API u32 izelRetrieveEdges(u32 numPoints, const u32* points, IZEL_Edges* edges);
ZEL_CPP_API u32 edgeCompareX(const IZEL_Edges* a, const IZEL_Edges* b);
ZEL_CPP_API u32 edgeCompareY(const IZEL_Edges* a, const IZEL_Edges* b);
ZEL_CPP_API void izelQuicksortEdges(IZEL_Edges* edges, s32 first, s32 last, EdgeOrder<IZEL_Edges>* order);
ZEL_CPP_API u32 izelQuicksortPartitionEdges(IZEL_Edges* edges, s32 first, s32 last, s32 pivot, EdgeOrder<IZEL_Edges>* order);
ZEL_CPP_API void izelCopyEdge(IZEL_Edges* to, const IZEL_Edges* from);
ZEL_CPP_API void izelSwapEdgeValue(IZEL_Edges* a, IZEL_Edges* b);
ZEL_CPP_API void izelSwapEdge(IZEL_Edges* edge);

ZEL_CPP_API u32 izelRetrieveEdgesFix(u32 numPoints, const u32* points, IZEL_Edges_Fix* edges);
ZEL_CPP_API u32 edgeCompareXFix(const IZEL_Edges_Fix* a, const IZEL_Edges_Fix* b);
ZEL_CPP_API u32 edgeCompareYFix(const IZEL_Edges_Fix* a, const IZEL_Edges_Fix* b);
ZEL_CPP_API void izelQuicksortEdgesFix(IZEL_Edges_Fix* edges, s32 first, s32 last, EdgeOrder<IZEL_Edges_Fix>* order);
ZEL_CPP_API u32 izelQuicksortPartitionEdgesFix(IZEL_Edges_Fix* edges, s32 first, s32 last, s32 pivot,
                                               EdgeOrder<IZEL_Edges_Fix>* order);
ZEL_CPP_API void izelCopyEdgeFix(IZEL_Edges_Fix* to, const IZEL_Edges_Fix* from);
ZEL_CPP_API void izelSwapEdgeValueFix(IZEL_Edges_Fix* a, IZEL_Edges_Fix* b);
ZEL_CPP_API void izelSwapEdgeFix(IZEL_Edges_Fix* edge);

ZEL_CPP_API u32 izelIscolinear(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy);
ZEL_CPP_API s32 izelSign(s32 value);
