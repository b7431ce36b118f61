// What transforms and cameras do to a point. `Real` is a float, or several beside each other for as many points: so all
// versions round alike.
#pragma once
#include "vision/core/point.h"
#include "vision/reference/geometry/vector.h"
#include "zel/zel_types.h"

namespace zel {

template <class Real> Real squaredLength(Point2<Real> p) { return p.x * p.x + p.y * p.y; }

// ---- Transforms of the plane -----------------------------------------------------------------

/// The squared distance from `to` at which a matrix of 2x3 puts `from`.
template <class Real> Real affineError(const f32* affine, Point2<Real> from, Point2<Real> to)
{
    const auto along = [=](const f32* row) { return row[0] * from.x + row[1] * from.y + row[2]; };
    return squaredLength<Real>({along(affine) - to.x, along(affine + 3) - to.y});
}

/// The same for a matrix of 3x3, and a limit for it. Both are times the squared depth of the point.
template <class Real> struct ErrorAndLimit {
    Real error, limit;
};
template <class Real> ErrorAndLimit<Real> homographyError(const f32* h, f32 limit, Point2<Real> from, Point2<Real> to)
{
    const auto along = [=](const f32* row) { return row[2] + (from.x * row[0] + from.y * row[1]); };
    const Real depth = along(h + 6);
    return {squaredLength<Real>({along(h) - depth * to.x, along(h + 3) - depth * to.y}), depth * (depth * limit)};
}

// ---- Cameras ---------------------------------------------------------------------------------

/// Where a point before a camera appears: x and y at distance 1, and the reciprocal of its depth as z.
template <class Real> Vector<Real> appearanceOf(Vector<Real> p)
{
    const Real inverse = 1 / p.z;
    return {p.x * inverse, p.y * inverse, inverse};
}

/// What the lens does to a place: a factor and a shift.
template <class Real> struct Lens {
    Real factor;
    Point2<Real> shift;
};
template <class Real> Lens<Real> lensAt(const zelCameraCalibration& c, Point2<Real> p)
{
    const Real r2 = squaredLength(p), xy = 2 * p.x * p.y;
    const Point2<Real> shift{c.p1 * xy + c.p2 * (r2 + 2 * p.x * p.x), c.p2 * xy + c.p1 * (r2 + 2 * p.y * p.y)};
    return {1 + c.k1 * r2 + c.k2 * (r2 * r2), shift};
}

/// From a place at distance 1 to its pixel.
template <class Real> Point2<Real> distort(const zelCameraCalibration& c, Point2<Real> p)
{
    const Lens<Real> lens = lensAt(c, p);
    return {c.cx + c.fx * (p.x * lens.factor + lens.shift.x), c.cy + c.fy * (p.y * lens.factor + lens.shift.y)};
}

/// A camera for depth images. Depths are in millimetres.
struct DepthCamera {
    explicit DepthCamera(const f32* numbers)
        : fx(numbers[0]), fy(numbers[1]), cx(numbers[2]), cy(numbers[3]), inverseFx(numbers[4]), inverseFy(numbers[5])
    {
    }

    /// Without their fractions, these are the nearest column and row. At -1 and below they lie outside the image.
    template <class Real> Point2<Real> pixelOf(Vector<Real> p) const
    {
        return {cx + fx * (p.x / p.z) + 0.5f, cy + fy * (p.y / p.z) + 0.5f};
    }
    /// In metres.
    template <class Real> Vector<Real> pointAt(Real column, Real row, Real millimetres) const
    {
        const Real depth = millimetres * 0.001f;
        return {(column - cx) * inverseFx * depth, (row - cy) * inverseFy * depth, depth};
    }
    f32 fx, fy, cx, cy, inverseFx, inverseFy;
};

} // namespace zel
