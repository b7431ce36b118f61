// Where a camera stands, from three points whose places in the world are known.
#include "vision/core/pixels.h"
#include "vision/reference/pose.h"
#include "vision/reference/vector.h"
#include <cmath>

using namespace zel;

// Turns three known world points, and the places where an image shows them, into at most four
// camera poses. The exported function copies its input into doubles, findPoses reduces the
// geometry to a quartic for a ratio of two distances, and quarticRoots solves that in closed form.
// Each usable root becomes a rotation with its translation. Input without a solution gives a count
// of zero. The hypotenuse function stands apart from this path.
f32 zelHypotC(f32 x, f32 y)
{
    const f32 more = std::max(std::abs(x), std::abs(y)), less = std::min(std::abs(x), std::abs(y));
    // Only the ratio, at most 1, is squared, so long sides do not overflow on the way. Two zeros
    // would give 0 / 0.
    return more == 0 ? 0 : more * std::sqrt(1 + less / more * (less / more));
}

// Real roots of x^4 + a x^3 + b x^2 + c x + d, unsorted; `roots` needs room for four. With x = y -
// a / 4 this becomes y^4 + p y^2 + q y + r / 4.
template <class Real> static s32 quarticRoots(Real a, Real b, Real c, Real d, Real* roots)
{
    const Real quarter = a / 4, half = a / 2;
    const Real p = b - Real(0.375) * a * a, q = half * (half * half - b) + c;
    const Real r = 4 * d + a * (quarter * (b - 3 * quarter * quarter) - c);
    // Without q this is a quadratic in y^2. For x^4 - 5 x^2 + 4, p is -5 and r is 16, so root is
    // 3, outer 2 and inner 1: the roots are -2, 2, -1 and 1.
    if (q * q < Real(1e-18)) {
        const Real square = p * p - r;
        if (square < 0) return 0;
        const Real root = std::sqrt(square);
        if (root - p < 0) return 0;
        const Real outer = std::sqrt((root - p) / 2);
        roots[0] = -quarter - outer, roots[1] = outer - quarter;
        if (-p - root < 0) return 2;
        const Real inner = std::sqrt((-p - root) / 2);
        roots[2] = -quarter - inner, roots[3] = inner - quarter;
        return 4;
    }

    // A root of the resolvent cubic z^3 + P z + Q.
    const Real third = p / 3, P = -(p * third + r) / 4, Q = third * (r - third * third) / 4 - q * q / 8;
    if (P == 0 || Q == 0) return 0;
    const Real P3 = P / 3;
    Real discriminant = Q * Q + 4 * P3 * P3 * P3, z;
    if (std::is_same_v<Real, f32> && discriminant < 0 && f64(discriminant) >= -9.99999e-7) discriminant = 0;
    if (discriminant >= 0) {
        const Real root = std::sqrt(discriminant), u = std::cbrt(Q >= 0 ? -(Q + root) / 2 : -(Q - root) / 2);
        if (u == 0) return 0;
        z = u - P3 / u;
    } else {
        // Three real roots. A third of the angle is below 60 degrees, so this is the largest.
        const Real t = 2 * std::sqrt(-P3) * std::cos(std::atan2(std::sqrt(-discriminant) / 2, -Q / 2) / 3);
        z = t > 0 ? t : (std::sqrt(-3 * t * t - 4 * P) - t) / 2;
    }
    const Real m = z - third;
    if (m == 0) return 0;
    // The quartic splits into two quadratics with the linear terms -w y and +w y. A negative m
    // makes w NaN, which fails both tests below and leaves the count at 0.
    const Real w = std::sqrt(2 * m), sum = 2 * p + 2 * m, shift = 2 * q / w;
    s32 count = 0;
    if (sum + shift <= 0) {
        const Real e = std::sqrt(-sum - shift);
        roots[count++] = (w - e) / 2 - quarter, roots[count++] = (w + e) / 2 - quarter;
    }
    if (sum - shift <= 0) {
        const Real e = std::sqrt(shift - sum);
        roots[count++] = -(w + e) / 2 - quarter, roots[count++] = -(w - e) / 2 - quarter;
    }
    return count;
}

s32 find_quartic_real_roots(f32* roots, f32 a, f32 b, f32 c, f32 d) { return quarticRoots(a, b, c, d, roots); }

// ---- Poses -----------------------------------------------------------------------------------

// In double precision: with floats one case in ten goes wrong.
using Point = Vector<f64>;
static Point unit(Point a) { return a * (1 / std::sqrt(dot(a, a))); }

/// All poses, at most four, that show the points at these places. `seen` are places in an image at distance 1.
static u32 findPoses(const Point (&points)[3], const Point (&seen)[3], f32* poses)
{
    const Point across = cross(seen[1] - seen[0], seen[2] - seen[0]);
    // Negated, so that NaN input ends here too.
    if (!(across.z * across.z >= 1e-10)) return 0;   // they lie on a line
    const Point rays[3] = {unit(seen[0]), unit(seen[1]), unit(seen[2])};
    const f64 alpha = dot(rays[1], rays[2]), beta = dot(rays[0], rays[2]), gamma = dot(rays[0], rays[1]);

    const Point one = points[1] - points[0], two = points[2] - points[0];
    // Axes in the plane of the world points. For (0,0,0), (3,0,0), (3,4,0): x1 = 3, x2 = 3, y2 =
    // 4, aa = 16, bb = 25, cc = 9 and K = 0.28.
    const Point e1 = unit(one), e3 = unit(cross(e1, unit(two))), e2 = unit(cross(e3, e1));
    const f64 x1 = dot(e1, one), x2 = dot(e1, two), y2 = dot(e2, two);
    const f64 aa = dot(one - two, one - two), bb = dot(two, two), cc = dot(one, one);

    // A quartic for the distance of the third point, counted in distances of the first.
    const f64 K = (aa - cc) / bb, a = aa / bb, c = cc / bb, gg = gamma * gamma;
    const f64 A4 = (K - 1) * (K - 1) - 4 * c * alpha * alpha;
    if (A4 == 0) return 0;
    const f64 A3 = 4 * (K * (1 - K) * beta - (1 - a - c) * alpha * gamma + 2 * c * alpha * alpha * beta);
    const f64 A2 = 2 * (K * K - 1 + 2 * K * K * beta * beta + 2 * (1 - c) * alpha * alpha
                        - 4 * (a + c) * alpha * beta * gamma + 2 * (1 - a) * gg);
    const f64 A1 = 4 * (-K * (1 + K) * beta + 2 * a * gg * beta - (1 - a - c) * alpha * gamma);
    const f64 A0 = (1 + K) * (1 + K) - 4 * a * gg;
    f64 roots[4];
    // The solver expects a leading coefficient of 1.
    const s32 found = quarticRoots(A3 / A4, A2 / A4, A1 / A4, A0 / A4, roots);

    u32 count = 0;
    for (s32 i = 0; i < found; ++i) {
        // v and u are the distances of the third and second point, divided by that of the first.
        const f64 v = roots[i], u = ((K - 1) * v * v - 2 * K * beta * v + 1 + K) / (2 * (gamma - v * alpha));
        if (!(u > 0)) continue;
        // Law of cosines in the triangle of the camera, the first and the third point.
        const f64 distance = std::sqrt(bb / (v * v - 2 * v * beta + 1));
        const Point origin = rays[0] * distance;
        // The world axes e1 and e2 as the camera sees them: differences between points, scaled
        // back by x1 and y2.
        const Point r1 = (rays[1] * (u * distance) - origin) * (1 / x1);
        const Point r2 = (rays[2] * (v * distance) - origin - r1 * x2) * (1 / y2), r3 = cross(r1, r2);
        // Twelve floats per pose, three rows of four, so the caller needs room for 48.
        f32* const pose = poses + 12 * count++;
        const auto setRow = [&](f32* row, f64 x, f64 y, f64 z, f64 start) {
            const Point r = e1 * x + e2 * y + e3 * z;
            // The last column makes the first world point land on `origin`.
            row[0] = f32(r.x), row[1] = f32(r.y), row[2] = f32(r.z), row[3] = f32(start - dot(r, points[0]));
        };
        setRow(pose, r1.x, r2.x, r3.x, origin.x);
        setRow(pose + 4, r1.y, r2.y, r3.y, origin.y);
        setRow(pose + 8, r1.z, r2.z, r3.z, origin.z);
    }
    return count;
}

/// From the first three correspondences, whatever the indices say.
extern "C" void zelGeom3PointPoseEstimatef32C(const zelPointCorrespondenceSet* corrs, f32* pose, u32* numPoses)
{
    *numPoses = 0;
    if (corrs->numCorrespondences < 3) return;
    Point points[3], seen[3];
    for (std::size_t i = 0; i < 3; ++i) {
        // Strides count floats, not bytes.
        const f32 *const from = corrs->from + i * corrs->fromStride, *const to = corrs->to + i * corrs->toStride;
        points[i] = {from[0], from[1], from[2]}, seen[i] = {to[0], to[1], 1};
    }
    *numPoses = findPoses(points, seen, pose);
}
ZEL_SAME(zelGeom3PointPoseEstimatef32C, zelGeom3PointPoseEstimatef32V)
