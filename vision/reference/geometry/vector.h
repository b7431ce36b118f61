// Points and directions in space.
#pragma once
#include "platform/types.h"

namespace zel {

template <class Real> struct Vector {
    Real x, y, z;
    friend Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector operator*(Vector a, Real factor) { return {a.x * factor, a.y * factor, a.z * factor}; }
};

template <class Real> Real dot(Vector<Real> a, Vector<Real> b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
template <class Real> Vector<Real> cross(Vector<Real> a, Vector<Real> b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

/// Turned by a pose: three rows of a rotation, each with a shift as its fourth element.
template <class Real = f32> Vector<Real> turned(const f32* pose, Vector<Real> v)
{
    const auto along = [=](const f32* row) { return row[0] * v.x + row[1] * v.y + row[2] * v.z; };
    return {along(pose), along(pose + 4), along(pose + 8)};
}
/// Turned and shifted.
template <class Real = f32> Vector<Real> moved(const f32* pose, Vector<Real> v)
{
    const Vector<Real> p = turned(pose, v);
    return {p.x + pose[3], p.y + pose[7], p.z + pose[11]};
}

} // namespace zel
