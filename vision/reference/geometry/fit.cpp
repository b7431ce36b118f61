// Whether corresponding points determine a transform.
#include "vision/reference/geometry/fit.h"

using namespace zel;

namespace {
using Place = Point2<f64>; // in which the products of whole numbers are exact
struct Side {
    Place a, b;
};

f64 squaredDistance(Place a, Place b) { return (b.x - a.x) * (b.x - a.x) + (b.y - a.y) * (b.y - a.y); }
/// The squared distance of a point from the line through a side, times the squared length of the side.
f64 squaredArea(const Side& side, Place p)
{
    const f64 area = (side.b.x - side.a.x) * (p.y - side.a.y) - (side.b.y - side.a.y) * (p.x - side.a.x);
    return area * area;
}
} // namespace

Spread zel::spreadOf(const zelPointCorrespondenceSet& set, const f32* points, u32 stride)
{
    const auto eachPlace = [&](auto visit) {
        for (std::size_t i = 0; i < set.numIndices; ++i) {
            const f32* const point = points + std::size_t(set.indices[i]) * stride;
            visit(Place{point[0], point[1]});
        }
    };
    const auto farthest = [&](auto distanceOf) {
        Place place{};
        f64 most = -1;
        eachPlace([&](Place p) {
            const f64 distance = distanceOf(p);
            if (!(distance > most)) return;
            most = distance;
            place = p;
        });
        return place;
    };
    const Place a = farthest([](Place p) { return squaredDistance({}, p); });
    const Place b = farthest([&](Place p) { return squaredDistance(a, p); });
    const Place c = farthest([&](Place p) { return squaredArea({a, b}, p); });

    constexpr f64 rounding = 0x1p-22; // so far off, in distances from the origin, may a point be whose floats were computed
    const f64 limit = rounding * rounding * squaredDistance({}, a);
    const auto isOn = [=](const Side& side, Place p) {
        return !(squaredArea(side, p) > limit * squaredDistance(side.a, side.b));
    };
    if (isOn({a, b}, c)) return Spread::line;

    const Side sides[] = {{a, b}, {b, c}, {c, a}};
    bool isOff = false, isBetween[3] = {}; // a point off all sides; points on one side that are no corners
    eachPlace([&](Place p) {
        const bool on[] = {isOn(sides[0], p), isOn(sides[1], p), isOn(sides[2], p)};
        const int count = on[0] + on[1] + on[2];
        isOff |= count == 0;
        for (int i = 0; i < 3; ++i) isBetween[i] |= count == 1 && on[i];
    });
    const bool areOnTwoSides = isBetween[0] + isBetween[1] + isBetween[2] > 1;
    return isOff || areOnTwoSides ? Spread::quadrangle : Spread::triangle;
}
