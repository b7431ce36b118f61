// Draws contours, their edges, and single lines.
#include "vision/reference/segmentation/draw.h"
#include "vision/core/rows.h"

using namespace zel;

// ---- Layouts ---------------------------------------------------------------------------------

static Canvas<1> plane(u8* dst, u32 width, u32 height, std::size_t stride, u8 colour)
{
    // After the stride come the distance in bytes between neighbouring pixels and that between the
    // channels of a pixel. A single channel needs no second distance, hence 0.
    return {dst, width, height, stride, 1, 0, {colour}};
}
static Canvas<3> interleaved(u8* dst, u32 width, u32 height, std::size_t stride, u8 c0, u8 c1, u8 c2)
{
    // The channels of a pixel lie side by side, and the next pixel begins three bytes on. The
    // stride is taken in bytes, so callers that count it in pixels must multiply it first.
    return {dst, width, height, stride, 3, 1, {c0, c1, c2}};
}
static Canvas<3> planar(u8* dst, u32 width, u32 height, std::size_t stride, u8 c0, u8 c1, u8 c2)
{
    // Whole planes follow one another, so a channel lies stride * height bytes after the one
    // before: with 640 and 480, the second plane starts at byte 307200. The product is formed in
    // size_t because the stride already is one. The height therefore has to be that of the planes
    // in memory, not of a part to draw in.
    return {dst, width, height, stride, 1, stride * height, {c0, c1, c2}};
}

// Measure decides both the type of the edges and the arithmetic for the lines, so an array of one
// kind can't be passed with the other. The edges are only read, and a count of 0 draws nothing.
template <class Measure, std::size_t channels>
static void drawEdges(const Canvas<channels>& canvas, const typename Measure::Edge* edges, std::size_t count)
{
    for (const auto& e : std::span(edges, count)) drawLine<Measure>(canvas, e.start, e.end);
}

/// Contour 0 and those beside it, each with all that lies in it.
template <std::size_t channels>
static void drawContours(const Canvas<channels>& canvas, const Canvas<channels>& holeCanvas, const ContourSet& set, bool filled)
{
    // Contour 0 is read before anything is checked, so callers must return early when there are no
    // contours. From there the next links lead through the contours at the top level until one is
    // negative.
    for (s32 top = 0; top >= 0; top = set.links[top].next) {
        // Counted anew for each top contour, since each tree gets a buffer of its own that is
        // released before the next one is handled.
        std::size_t room = 0;
        // after() walks the tree below top and ends with a negative number. Each contour is given
        // room for one edge more than it has points: contours with 4 and 6 points need 5 + 7 = 12.
        for (s32 i = top; i >= 0; i = set.after(i, top)) room += std::size_t{set.lengths[i]} + 1;
        Scratch<IZEL_Edges> edges(room);
        if (!edges) {
            logNoMemory("zelDrawContour");
            // Only this tree is left out. The loop still moves on to the next top contour, which
            // may be smaller and fit.
            continue;
        }
        // The edges are collected from the whole tree before anything is drawn in the main colour.
        // The count returned here, not the room reserved, says how many elements hold edges.
        // Filling asks for edges by area and lines for the outline, so the two kinds of list are
        // not interchangeable.
        const u32 count = allEdges<InFractions>(holeCanvas, top, 0, set, filled ? Use::area : Use::outline, edges.data());
        if (filled) fill<InFractions>(canvas, edges.data(), count);
        else drawEdges<InFractions>(canvas, edges.data(), count);
    }
}

// Callers pass four s32 for each contour, in the order of Link: next, previous, child, parent. The
// links of contour 2 thus begin at hierarchy[8]. The array is viewed in place and not copied, so
// it has to stay valid while drawing.
static const Link* linksIn(const s32* hierarchy) { return reinterpret_cast<const Link*>(hierarchy); }

// ---- Contours ----------------------------------------------------------------------------------

extern "C" void zelDrawContouru8C(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours, const u32* holeFlag,
                                  const u32* numContourPoints, u32* const* contourStartPoints, u32, const u32*,
                                  const s32* hierarchy, u32, s32 thickness, u8 color, u8 hole)
{
    // drawContours starts at contour 0 without checking, so an empty set has to stop here. Beyond
    // this test the number isn't used: the links decide which contours are drawn.
    if (nContours == 0) return;
    // Both canvases cover the same pixels and differ only in colour. A thickness of 0 selects
    // filling, and other values, negative ones too, select outlines.
    drawContours(plane(dst, srcWidth, srcHeight, srcStride, color), plane(dst, srcWidth, srcHeight, srcStride, hole),
                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, thickness == 0);
}

extern "C" void zelDrawContourInterleavedu8C(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours,
                                             const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,
                                             u32, const u32*, const s32* hierarchy, u32, s32 thickness, u8 colorR, u8 colorG,
                                             u8 colorB, u8 holeR, u8 holeG, u8 holeB)
{
    if (nContours == 0) return;
    // The stride goes on unchanged and so counts bytes, unlike in izelDrawLineInterleaved and its
    // relatives, which multiply theirs by three.
    drawContours(interleaved(dst, srcWidth, srcHeight, srcStride, colorR, colorG, colorB),
                 interleaved(dst, srcWidth, srcHeight, srcStride, holeR, holeG, holeB),
                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, thickness == 0);
}

extern "C" void zelDrawContourPlanaru8C(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours, const u32* holeFlag,
                                        const u32* numContourPoints, u32* const* contourStartPoints, u32, const u32*,
                                        const s32* hierarchy, u32, s32 thickness, u8 colorR, u8 colorG, u8 colorB, u8 holeR,
                                        u8 holeG, u8 holeB)
{
    if (nContours == 0) return;
    // srcHeight also sets the distance between the planes, so it must match the layout in memory.
    drawContours(planar(dst, srcWidth, srcHeight, srcStride, colorR, colorG, colorB),
                 planar(dst, srcWidth, srcHeight, srcStride, holeR, holeG, holeB),
                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, thickness == 0);
}

// ---- Steps of drawing --------------------------------------------------------------------------

void izelDrawLine(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end, s32, u8 color)
{
    // The points are passed by address but read as values, so both must be valid.
    drawLine<InFractions>(plane(dst, width, height, stride, color), *start, *end);
}
void izelDrawLineFix(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end, s32,
                     u8 color)
{
    // The end points have the same type as for izelDrawLine, and only the arithmetic differs. For
    // edges, the integer functions need a type of their own.
    drawLine<InIntegers>(plane(dst, width, height, stride, color), *start, *end);
}
void izelDrawLineInterleaved(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end, s32,
                             u8 colorR, u8 colorG, u8 colorB)
{
    // This stride counts pixels, and the canvas wants bytes: 640 becomes 1920. Multiplying in
    // size_t keeps a large stride from wrapping at 32 bits.
    drawLine<InFractions>(interleaved(dst, width, height, std::size_t{3} * stride, colorR, colorG, colorB), *start, *end);
}
void izelDrawLinePlanar(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Points* start, const IZEL_Points* end, s32,
                        u8 colorR, u8 colorG, u8 colorB)
{
    // Each plane has one byte per pixel, so the stride needs no factor here.
    drawLine<InFractions>(planar(dst, width, height, stride, colorR, colorG, colorB), *start, *end);
}

void izelDrawEgdeBuffer(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges* edges, u32 count, s32, u8 color)
{
    drawEdges<InFractions>(plane(dst, width, height, stride, color), edges, count);
}
void izelDrawEgdeBufferFix(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges_Fix* edges, u32 count, s32, u8 color)
{
    // InIntegers brings its own edge type, so these edges must come from the functions ending in
    // Fix, such as izelRetrieveEdgesFix.
    drawEdges<InIntegers>(plane(dst, width, height, stride, color), edges, count);
}
void izelDrawEgdeBufferInterleaved(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges* edges, u32 count, s32,
                                   u8 colorR, u8 colorG, u8 colorB)
{
    // As for single lines, the stride comes in pixels and is turned into bytes.
    drawEdges<InFractions>(interleaved(dst, width, height, std::size_t{3} * stride, colorR, colorG, colorB), edges, count);
}
void izelDrawEgdeBufferPlanar(u8* dst, u32 width, u32 height, u32 stride, const IZEL_Edges* edges, u32 count, s32, u8 colorR,
                              u8 colorG, u8 colorB)
{
    drawEdges<InFractions>(planar(dst, width, height, stride, colorR, colorG, colorB), edges, count);
}

// The edges are not const here, in contrast to izelDrawEgdeBuffer. A caller who needs them in
// their present order afterwards should keep a copy.
void izelFillEgdeBuffer(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges* edges, u32 count, s32, u8 color)
{
    fill<InFractions>(plane(dst, width, height, stride, color), edges, count);
}
void izelFillEgdeBufferFix(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges_Fix* edges, u32 count, s32, u8 color)
{
    fill<InIntegers>(plane(dst, width, height, stride, color), edges, count);
}
void izelFillEgdeBufferInterleaved(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges* edges, u32 count, s32, u8 colorR,
                                   u8 colorG, u8 colorB)
{
    // The stride is in pixels, as in izelDrawEgdeBufferInterleaved, so one value serves for
    // drawing and filling the same image.
    fill<InFractions>(interleaved(dst, width, height, std::size_t{3} * stride, colorR, colorG, colorB), edges, count);
}
void izelFillEgdeBufferPlanar(u8* dst, u32 width, u32 height, u32 stride, IZEL_Edges* edges, u32 count, s32, u8 colorR,
                              u8 colorG, u8 colorB)
{
    fill<InFractions>(planar(dst, width, height, stride, colorR, colorG, colorB), edges, count);
}

// Collects the edges of a contour and of those in it and returns how many there are. The array's
// size isn't passed, so the caller must provide enough room. drawContours reserves, for each
// contour in the tree, its number of points plus one.
u32 izelRetrieveAllEdges(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32*, const u32* holeFlag,
                         const u32* numContourPoints, u32* const* contourStartPoints, const s32* hierarchy, IZEL_Edges* edges,
                         u8 hole)
{
    // The canvas carries the hole colour, and the edges are always those for outlines. Filling
    // from drawContours asks for Use::area instead.
    return allEdges<InFractions>(plane(dst, width, height, stride, hole), contour, depth,
                                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, Use::outline, edges);
}
u32 izelRetrieveAllEdgesFix(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32*, const u32* holeFlag,
                            const u32* numContourPoints, u32* const* contourStartPoints, const s32* hierarchy,
                            IZEL_Edges_Fix* edges, u8 hole)
{
    // The same walk as in izelRetrieveAllEdges, but the edges are of the integer type and belong
    // with the drawing and filling functions ending in Fix.
    return allEdges<InIntegers>(plane(dst, width, height, stride, hole), contour, depth,
                                {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, Use::outline, edges);
}
u32 izelRetrieveAllEdgesInterleaved(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32*,
                                    const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,
                                    const s32* hierarchy, IZEL_Edges* edges, u8 holeR, u8 holeG, u8 holeB)
{
    // The stride counts pixels here too, and becomes bytes before it reaches the canvas.
    return allEdges<InFractions>(interleaved(dst, width, height, std::size_t{3} * stride, holeR, holeG, holeB), contour, depth,
                                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, Use::outline, edges);
}
u32 izelRetrieveAllEdgesPlanar(u8* dst, u32 width, u32 height, u32 stride, s32 contour, s32 depth, const u32*,
                               const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,
                               const s32* hierarchy, IZEL_Edges* edges, u8 holeR, u8 holeG, u8 holeB)
{
    return allEdges<InFractions>(planar(dst, width, height, stride, holeR, holeG, holeB), contour, depth,
                                 {holeFlag, numContourPoints, contourStartPoints, linksIn(hierarchy)}, Use::outline, edges);
}

// ---- Edges -------------------------------------------------------------------------------------

template <class Edge> static void sortEdges(Edge* edges, s32 first, s32 last, EdgeOrder<Edge>* order)
{
    // last is the index of the final edge and not one past it, hence the + 1. An empty range, such
    // as 0 to -1, and a single edge are left as they are. Only a result of exactly 1 puts a before
    // b, and it must not be given for equal edges, since std::sort needs a strict order. Equal
    // edges may change places.
    if (first < last) std::sort(edges + first, edges + last + 1, [=](auto& a, auto& b) { return order(&a, &b) == 1; });
}

template <class Edge> static u32 partitionEdges(Edge* edges, s32 first, s32 last, s32 pivot, EdgeOrder<Edge>* order)
{
    // A copy, because the partition moves edges about, and a reference to the pivot's place could
    // come to show another edge halfway through.
    const Edge middle = edges[pivot];
    Edge* const end = std::partition(edges + first, edges + last, [&](auto& e) { return order(&e, &middle) == 1; });
    std::swap(edges[last], *end);
    return u32(end - edges);
}

u32 izelRetrieveEdges(u32 numPoints, const u32* points, IZEL_Edges* edges)
{
    return edgesOf(numPoints, points, Use::outline, edges);
}
// Strictly less, so equal starts give 0 both ways, as std::sort requires. The end point plays no
// part.
u32 edgeCompareX(const IZEL_Edges* a, const IZEL_Edges* b) { return a->start.x < b->start.x; }
u32 edgeCompareY(const IZEL_Edges* a, const IZEL_Edges* b) { return a->start.y < b->start.y; }
void izelQuicksortEdges(IZEL_Edges* edges, s32 first, s32 last, EdgeOrder<IZEL_Edges>* order)
{
    // Both first and last are included: for n edges, pass 0 and n - 1.
    sortEdges(edges, first, last, order);
}
u32 izelQuicksortPartitionEdges(IZEL_Edges* edges, s32 first, s32 last, s32 pivot, EdgeOrder<IZEL_Edges>* order)
{
    return partitionEdges(edges, first, last, pivot, order);
}
void izelCopyEdge(IZEL_Edges* to, const IZEL_Edges* from) { *to = *from; }
void izelSwapEdgeValue(IZEL_Edges* a, IZEL_Edges* b) { std::swap(*a, *b); }
// Turns a single edge round, while izelSwapEdgeValue exchanges two edges. Since the comparisons
// look at the start, this can change the edge's place in the order, so it belongs before sorting.
void izelSwapEdge(IZEL_Edges* edge) { std::swap(edge->start, edge->end); }

u32 izelRetrieveEdgesFix(u32 numPoints, const u32* points, IZEL_Edges_Fix* edges)
{
    return edgesOf(numPoints, points, Use::outline, edges);
}
u32 edgeCompareXFix(const IZEL_Edges_Fix* a, const IZEL_Edges_Fix* b) { return a->start.x < b->start.x; }
u32 edgeCompareYFix(const IZEL_Edges_Fix* a, const IZEL_Edges_Fix* b) { return a->start.y < b->start.y; }
void izelQuicksortEdgesFix(IZEL_Edges_Fix* edges, s32 first, s32 last, EdgeOrder<IZEL_Edges_Fix>* order)
{
    sortEdges(edges, first, last, order);
}
u32 izelQuicksortPartitionEdgesFix(IZEL_Edges_Fix* edges, s32 first, s32 last, s32 pivot, EdgeOrder<IZEL_Edges_Fix>* order)
{
    return partitionEdges(edges, first, last, pivot, order);
}
void izelCopyEdgeFix(IZEL_Edges_Fix* to, const IZEL_Edges_Fix* from) { *to = *from; }
void izelSwapEdgeValueFix(IZEL_Edges_Fix* a, IZEL_Edges_Fix* b) { std::swap(*a, *b); }
void izelSwapEdgeFix(IZEL_Edges_Fix* edge) { std::swap(edge->start, edge->end); }

u32 izelIscolinear(s32 ax, s32 ay, s32 bx, s32 by, s32 cx, s32 cy) { return u32(v_collinear(ax, ay, bx, by, cx, cy)); }
// The difference of two comparisons gives 1, 0 or -1: for -7 it is 0 - 1. Nothing is negated, so
// the smallest s32 works as well.
s32 izelSign(s32 value) { return (value > 0) - (value < 0); }
