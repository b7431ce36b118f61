// Draws contours, their edges, and single lines.
#include "vision/reference/segmentation/draw.h"
#include "vision/core/rows.h"

using namespace zel;

// ---- Layouts ---------------------------------------------------------------------------------

static Canvas<1> plane(u8* dst, u32 width, u32 height, std::size_t stride, u8 colour)
{
    return {dst, width, height, stride, 1, 0, {colour}};
}
static Canvas<3> interleaved(u8* dst, u32 width, u32 height, std::size_t stride, u8 c0, u8 c1, u8 c2)
{
    return {dst, width, height, stride, 3, 1, {c0, c1, c2}};
}
static Canvas<3> planar(u8* dst, u32 width, u32 height, std::size_t stride, u8 c0, u8 c1, u8 c2)
{
    return {dst, width, height, stride, 1, stride * height, {c0, c1, c2}};
}

template <class Measure, std::size_t channels>
static void drawEdges(const Canvas<channels>& canvas, const typename Measure::Edge* edges, std::size_t count)
{
    for (const auto& e : std::span(edges, count)) drawLine<Measure>(canvas, e.start, e.end);
}

/// Contour 0 and those beside it, each with all that lies in it.
template <std::size_t channels>
static void drawContours(const Canvas<channels>& canvas, const Canvas<channels>& holeCanvas, const ContourSet& set, bool filled)
{
    for (s32 top = 0; top >= 0; top = set.links[top].next) {
        std::size_t room = 0;
        for (s32 i = top; i >= 0; i = set.after(i, top)) room += std::size_t{set.lengths[i]} + 1;
        Scratch<IZEL_Edges> edges(room);
        if (!edges) {
            logNoMemory("zelDrawContour");
            continue;
        }
        const u32 count = allEdges<InFractions>(holeCanvas, top, 0, set, edges.data());
        if (filled) fill<InFractions>(canvas, edges.data(), count);
        else drawEdges<InFractions>(canvas, edges.data(), count);
    }
}

static const Link* linksIn(const s32* hierarchy) { return reinterpret_cast<const Link*>(hierarchy); }

// For each layout: the end of the functions' names, its canvas, the bytes for each pixel of a stride, and a colour, as
// parameters with the type and as arguments without it.
#define GRAY(U, name) U name
#define RGB(U, name) U name##R, U name##G, U name##B
#define DRAWING(Layout, canvas, pixel, Measure, COLOUR)                                                                     \
    void izelDrawLine##Layout(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end, \
                              s32, COLOUR(u8, color))                                                                       \
    {                                                                                                                       \
        drawLine<Measure>(canvas(dst, width, height, std::size_t{pixel} * stride, COLOUR(, color)), *start, *end);          \
    }                                                                                                                       \
    void izelDrawEgdeBuffer##Layout(u8* dst, u32 width, u32 height, u32 stride, const Measure::Edge* edges, u32 count, s32, \
                                    COLOUR(u8, color))                                                                      \
    {                                                                                                                       \
        drawEdges<Measure>(canvas(dst, width, height, std::size_t{pixel} * stride, COLOUR(, color)), edges, count);         \
    }                                                                                                                       \
    void izelFillEgdeBuffer##Layout(u8* dst, u32 width, u32 height, u32 stride, Measure::Edge* edges, u32 count, s32,       \
                                    COLOUR(u8, color))                                                                      \
    {                                                                                                                       \
        fill<Measure>(canvas(dst, width, height, std::size_t{pixel} * stride, COLOUR(, color)), edges, count);              \
    }                                                                                                                       \
    u32 izelRetrieveAllEdges##Layout(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32*,        \
                                     const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,      \
                                     const s32* hierarchy, Measure::Edge* edges, COLOUR(u8, hole))                          \
    {                                                                                                                       \
        return allEdges<Measure>(canvas(dst, width, height, std::size_t{pixel} * stride, COLOUR(, hole)), contour, depth,   \
                                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, edges);              \
    }
DRAWING(, plane, 1, InFractions, GRAY)
DRAWING(Fix, plane, 1, InIntegers, GRAY)
DRAWING(Interleaved, interleaved, 3, InFractions, RGB)
DRAWING(Planar, planar, 1, InFractions, RGB)

#define CONTOURS(Layout, canvas, COLOUR)                                                                                    \
    extern "C" void zelDrawContour##Layout##u8C(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours,         \
                                                const u32* holeFlag, const u32* numContourPoints,                           \
                                                u32* const* contourStartPoints, u32, const u32*, const s32* hierarchy, u32, \
                                                s32 thickness, COLOUR(u8, color), COLOUR(u8, hole))                         \
    {                                                                                                                       \
        if (nContours == 0) return;                                                                                         \
        drawContours(canvas(dst, srcWidth, srcHeight, srcStride, COLOUR(, color)),                                          \
                     canvas(dst, srcWidth, srcHeight, srcStride, COLOUR(, hole)),                                           \
                     {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, thickness == 0);                 \
    }
CONTOURS(, plane, GRAY)
CONTOURS(Interleaved, interleaved, RGB)
CONTOURS(Planar, planar, RGB)

// ---- Edges -----------------------------------------------------------------------------------

#define EDGES(Fix, Edge)                                                                                                    \
    u32 izelRetrieveEdges##Fix(u32 numPoints, const u32* points, Edge* edges) { return edgesOf(numPoints, points, edges); } \
    u32 edgeCompareX##Fix(const Edge* a, const Edge* b) { return a->start.x < b->start.x; }                                 \
    u32 edgeCompareY##Fix(const Edge* a, const Edge* b) { return a->start.y < b->start.y; }                                 \
    void izelQuicksortEdges##Fix(Edge* edges, s32 first, s32 last, decltype(edgeCompareX##Fix)* order)                      \
    {                                                                                                                       \
        if (first < last) std::sort(edges + first, edges + last + 1, [=](auto& a, auto& b) { return order(&a, &b) == 1; }); \
    }                                                                                                                       \
    u32 izelQuicksortPartitionEdges##Fix(Edge* edges, s32 first, s32 last, s32 pivot, decltype(edgeCompareX##Fix)* order)   \
    {                                                                                                                       \
        const Edge middle = edges[pivot];                                                                                   \
        Edge* const end = std::partition(edges + first, edges + last, [&](auto& e) { return order(&e, &middle) == 1; });    \
        std::swap(edges[last], *end);                                                                                       \
        return u32(end - edges);                                                                                            \
    }                                                                                                                       \
    void izelCopyEdge##Fix(Edge* to, const Edge* from) { *to = *from; }                                                     \
    void izelSwapEdgeValue##Fix(Edge* a, Edge* b) { std::swap(*a, *b); }                                                    \
    void izelSwapEdge##Fix(Edge* edge) { std::swap(edge->start, edge->end); }
EDGES(, IZEL_Edges)
EDGES(Fix, IZEL_Edges_Fix)

u32 izelIscolinear(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy) { return u32(v_collinear(ax, ay, bx, by, cx, cy)); }
s32 izelSign(s32 value) { return (value > 0) - (value < 0); }
