// Where a camera stands, from three points whose places in the world are known.
#include "vision/core/pixels.h"
#include "vision/reference/geometry/pose.h"
#include "vision/reference/geometry/vector.h"
#include <array>
#include <cmath>
#include <optional>
#include <span>

using namespace zel;

f32 zelHypotC(f32 x, f32 y)
{
    const f32 more = std::max(std::abs(x), std::abs(y)), less = std::min(std::abs(x), std::abs(y));
    return more == 0 ? 0 : more * std::sqrt(1 + less / more * (less / more));
}

namespace {
/// The usual search finds none of the roots of some equations, such as x^4 = 8 x.
enum class Search { usual, complete };
} // namespace

/// The real roots of x^4 + a x^3 + b x^2 + c x + d.
template <Search search = Search::usual, class Real> static s32 quarticRoots(Real a, Real b, Real c, Real d, Real* roots)
{
    const Real quarter = a / 4, half = a / 2;
    const Real p = b - Real(0.375) * a * a, q = half * (half * half - b) + c;
    const Real r = 4 * d + a * (quarter * (b - 3 * quarter * quarter) - c);
    if (q * q < Real(1e-18)) {
        const Real square = p * p - r;
        if (square < 0) return 0;
        const Real root = std::sqrt(square);
        if (root - p < 0) return 0;
        const Real outer = std::sqrt((root - p) / 2);
        roots[0] = -quarter - outer;
        roots[1] = outer - quarter;
        if (-p - root < 0) return 2;
        const Real inner = std::sqrt((-p - root) / 2);
        roots[2] = -quarter - inner;
        roots[3] = inner - quarter;
        return 4;
    }

    // A root of the resolvent cubic z^3 + P z + Q.
    const Real third = p / 3, P = -(p * third + r) / 4, Q = third * (r - third * third) / 4 - q * q / 8;
    if (search == Search::usual && (P == 0 || Q == 0)) return 0;
    const Real P3 = P / 3;
    Real discriminant = Q * Q + 4 * P3 * P3 * P3, z;
    // Only find_quartic_real_roots, which takes floats, counts a discriminant so little below 0 as 0. That is part of its
    // results, though it loses roots that lie close together. So poses, which take doubles, do without it.
    constexpr f64 leastCountedAsZero = -9.99999e-7;
    if (std::is_same_v<Real, f32> && discriminant < 0 && f64(discriminant) >= leastCountedAsZero) discriminant = 0;
    if (discriminant >= 0) {
        const Real root = std::sqrt(discriminant), u = std::cbrt(Q >= 0 ? -(Q + root) / 2 : -(Q - root) / 2);
        if (search == Search::usual && u == 0) return 0;
        z = u == 0 ? 0 : u - P3 / u;
    } else {
        const Real t = 2 * std::sqrt(-P3) * std::cos(std::atan2(std::sqrt(-discriminant) / 2, -Q / 2) / 3);
        z = t > 0 ? t : (std::sqrt(-3 * t * t - 4 * P) - t) / 2;
    }
    const Real m = z - third;
    if (m == 0) return 0;
    const Real w = std::sqrt(2 * m), sum = 2 * p + 2 * m, shift = 2 * q / w;
    s32 count = 0;
    if (sum + shift <= 0) {
        const Real e = std::sqrt(-sum - shift);
        roots[count++] = (w - e) / 2 - quarter;
        roots[count++] = (w + e) / 2 - quarter;
    }
    if (sum - shift <= 0) {
        const Real e = std::sqrt(shift - sum);
        roots[count++] = -(w + e) / 2 - quarter;
        roots[count++] = -(w - e) / 2 - quarter;
    }
    return count;
}

s32 find_quartic_real_roots(f32* roots, f32 a, f32 b, f32 c, f32 d)
{
    if (const s32 count = quarticRoots(a, b, c, d, roots)) return count;
    f64 exact[4];
    const s32 count = quarticRoots<Search::complete, f64>(a, b, c, d, exact);
    std::copy_n(exact, count, roots);
    return count;
}

// ---- Conics ----------------------------------------------------------------------------------

// In double precision: with floats one case in ten goes wrong.
using Point = Vector<f64>;
static Point unit(Point a) { return a * (1 / std::sqrt(dot(a, a))); }

namespace {
/// The points p with p * M * p = 0, for a symmetric matrix M. All multiples of a point stand for the same one.
struct Conic {
    Point x, y, z; // the rows of M

    f64 between(Point p, Point q) const { return dot(p, {dot(x, q), dot(y, q), dot(z, q)}); }
    f64 determinant() const { return dot(x, cross(y, z)); }
    /// How fast the determinant grows when a multiple of another conic is added.
    f64 slopeTowards(const Conic& c) const { return dot(c.x, cross(y, z)) + dot(c.y, cross(z, x)) + dot(c.z, cross(x, y)); }
    Conic plus(const Conic& c, f64 factor) const { return {x + c.x * factor, y + c.y * factor, z + c.z * factor}; }
};
} // namespace

/// Where the line through two points meets a conic. If it just misses, the results lie where it comes close.
static std::array<Point, 2> crossings(const Conic& conic, Point p, Point q)
{
    const f64 pp = conic.between(p, p), pq = conic.between(p, q), qq = conic.between(q, q);
    const f64 t = -pq - std::copysign(std::sqrt(std::max(pq * pq - pp * qq, 0.0)), pq);
    return {p * t + q * pp, p * qq + q * t};
}

/// Of x^3 + a x^2 + b x + c the real root that lies farthest from the others, and so is the most exact.
static f64 loneCubicRoot(f64 a, f64 b, f64 c)
{
    const f64 third = a / 3, p = b / 3 - third * third, q = (third * b - c) / 2 - third * third * third;
    const f64 discriminant = q * q + p * p * p;
    if (discriminant < 0) {
        const f64 angle = std::atan2(std::sqrt(-discriminant), std::abs(q)) / 3;
        return std::copysign(2 * std::sqrt(-p) * std::cos(angle), q) - third;
    }
    const f64 u = std::cbrt(q + std::copysign(std::sqrt(discriminant), q));
    return (u == 0 ? 0 : u - p / u) - third;
}

/// The points that two conics share are among these four. All sums of multiples of the two pass through the same points, and
/// one of those sums is a pair of lines.
static std::array<Point, 4> intersections(const Conic& first, const Conic& second)
{
    Conic curved = second, other = first; // curved: as far from a pair of lines as can be
    for (const f64 factor : {0, 1, -1}) {
        const Conic sum = first.plus(second, factor);
        if (std::abs(sum.determinant()) <= std::abs(curved.determinant())) continue;
        curved = sum;
        other = second.plus(first, -factor);
    }
    const f64 scale = 1 / curved.determinant();
    const f64 root =
        loneCubicRoot(curved.slopeTowards(other) * scale, other.slopeTowards(curved) * scale, other.determinant() * scale);
    const Conic lines = other.plus(curved, root);

    const auto isShorter = [](Point a, Point b) { return dot(a, a) < dot(b, b); };
    const Point vertex = std::max({cross(lines.x, lines.y), cross(lines.y, lines.z), cross(lines.z, lines.x)}, isShorter);
    const Point aside = std::max({cross(vertex, {1, 0, 0}), cross(vertex, {0, 1, 0})}, isShorter);
    const auto [onOne, onOther] = crossings(lines, unit(aside), unit(cross(vertex, aside)));
    const auto [a, b] = crossings(curved, unit(vertex), unit(onOne));
    const auto [c, d] = crossings(curved, unit(vertex), unit(onOther));
    return {a, b, c, d};
}

// ---- Poses -----------------------------------------------------------------------------------

namespace {

constexpr f64 tolerance = 1e-4; // of the elements of a rotation

/// The distances of the second and the third point from the camera, counted in distances of the first.
struct Ratios {
    f64 u, v;
};

using Pose = std::array<f32, 12>;

struct Poses {
    std::span<const Pose> all() const { return {items, count}; }
    void add(const Pose& pose) { items[count++] = pose; }
    bool has(const Pose& pose) const
    {
        return std::ranges::any_of(all(), [&](const Pose& own) {
            constexpr std::size_t rotation[] = {0, 1, 2, 4, 5, 6, 8, 9, 10};
            return std::ranges::all_of(rotation, [&](std::size_t i) { return std::abs(own[i] - pose[i]) < tolerance; });
        });
    }

    Pose items[4];
    std::size_t count = 0;
};

/// Three points, and the rays on which a camera sees them.
class Triangle {
public:
    Triangle(const Point (&points)[3], const Point (&seen)[3]);

    /// The ratios follow from a quartic for v. It loses solutions that have the same v, or nearly so, as in symmetric views.
    Poses posesByQuartic() const;
    /// Loses none, but their order and their last bits are others.
    Poses posesByConics() const;

private:
    /// None unless these distances give a triangle of the same shape.
    std::optional<Pose> poseAt(Ratios ratios) const;

    Point corner_, rays_[3];
    f64 alpha_, beta_, gamma_; // cosines between the rays, opposite the first, second and third
    f64 aa_, bb_, cc_;         // squares of the sides, likewise
    Point e1_, e2_, e3_;       // axes at the first point, which puts the others at (x1, 0, 0) and (x2, y2, 0)
    f64 x1_, x2_, y2_;
};

Triangle::Triangle(const Point (&points)[3], const Point (&seen)[3])
    : corner_(points[0]), rays_{unit(seen[0]), unit(seen[1]), unit(seen[2])}, alpha_(dot(rays_[1], rays_[2])),
      beta_(dot(rays_[0], rays_[2])), gamma_(dot(rays_[0], rays_[1]))
{
    const Point one = points[1] - points[0], two = points[2] - points[0];
    aa_ = dot(one - two, one - two);
    bb_ = dot(two, two);
    cc_ = dot(one, one);
    e1_ = unit(one);
    e3_ = unit(cross(e1_, unit(two)));
    e2_ = unit(cross(e3_, e1_));
    x1_ = dot(e1_, one);
    x2_ = dot(e1_, two);
    y2_ = dot(e2_, two);
}

std::optional<Pose> Triangle::poseAt(Ratios ratios) const
{
    const auto [u, v] = ratios;
    if (!(u > 0)) return {};
    const f64 distance = std::sqrt(bb_ / (v * v - 2 * v * beta_ + 1));
    const Point origin = rays_[0] * distance;
    const Point r1 = (rays_[1] * (u * distance) - origin) * (1 / x1_); // the axes as the camera sees them
    const Point r2 = (rays_[2] * (v * distance) - origin - r1 * x2_) * (1 / y2_), r3 = cross(r1, r2);
    for (const f64 error : {dot(r1, r1) - 1, dot(r2, r2) - 1, dot(r3, r3) - 1, dot(r1, r2)})
        if (!(std::abs(error) < tolerance)) return {};

    Pose pose;
    const auto setRow = [&](f32* row, f64 x, f64 y, f64 z, f64 start) {
        const Point r = e1_ * x + e2_ * y + e3_ * z;
        std::ranges::copy(std::array{f32(r.x), f32(r.y), f32(r.z), f32(start - dot(r, corner_))}, row);
    };
    setRow(&pose[0], r1.x, r2.x, r3.x, origin.x);
    setRow(&pose[4], r1.y, r2.y, r3.y, origin.y);
    setRow(&pose[8], r1.z, r2.z, r3.z, origin.z);
    return pose;
}

/// The law of cosines gives the square of each side in terms of the distances 1, u and v. Divided by that of the second side,
/// with w = 1 + v^2 - 2 v beta for this one, the others are
///     u^2 + v^2 - 2 u v alpha = a w    and    1 + u^2 - 2 u gamma = c w.
/// Their difference has no u^2. With K = a - c it gives u = N / 2 D, where N = K w + 1 - v^2 and D = gamma - v alpha. This u in
/// the second equation, times 4 D^2, is the quartic: N^2 - 4 gamma N D + 4 (1 - c w) D^2 = 0. A4 to A0 are its coefficients,
/// sorted by powers of v.
Poses Triangle::posesByQuartic() const
{
    const f64 alpha = alpha_, beta = beta_, gamma = gamma_, gg = gamma * gamma;
    const f64 K = (aa_ - cc_) / bb_, a = aa_ / bb_, c = cc_ / bb_;
    const f64 A4 = (K - 1) * (K - 1) - 4 * c * alpha * alpha;
    if (A4 == 0) return {};
    const f64 A3 = 4 * (K * (1 - K) * beta - (1 - a - c) * alpha * gamma + 2 * c * alpha * alpha * beta);
    const f64 A2 = 2 * (K * K - 1 + 2 * K * K * beta * beta + 2 * (1 - c) * alpha * alpha - 4 * (a + c) * alpha * beta * gamma +
                        2 * (1 - a) * gg);
    const f64 A1 = 4 * (-K * (1 + K) * beta + 2 * a * gg * beta - (1 - a - c) * alpha * gamma);
    const f64 A0 = (1 + K) * (1 + K) - 4 * a * gg;
    f64 roots[4];
    const s32 count = quarticRoots(A3 / A4, A2 / A4, A1 / A4, A0 / A4, roots);

    Poses poses;
    for (s32 i = 0; i < count; ++i) {
        const f64 v = roots[i], u = ((K - 1) * v * v - 2 * K * beta * v + 1 + K) / (2 * (gamma - v * alpha));
        if (const auto pose = poseAt({u, v})) poses.add(*pose);
    }
    return poses;
}

Poses Triangle::posesByConics() const
{
    // By the law of cosines, the square of each side in terms of the three distances.
    const Conic a{{0, 0, 0}, {0, 1, -alpha_}, {0, -alpha_, 1}};
    const Conic b{{1, 0, -beta_}, {0, 0, 0}, {-beta_, 0, 1}};
    const Conic c{{1, -gamma_, 0}, {-gamma_, 1, 0}, {0, 0, 0}};
    Poses poses;
    for (const Point distances : intersections(a.plus(b, -aa_ / bb_), c.plus(b, -cc_ / bb_))) {
        const auto pose = poseAt({distances.y / distances.x, distances.z / distances.x});
        if (pose && !poses.has(*pose)) poses.add(*pose);
    }
    return poses;
}

} // namespace

/// Whether places in an image at distance 1 lie on a line, or nearly so. Through a zoom lens all triangles are small: there,
/// one counts from a height of a thousandth of its longest side on.
static bool areOnLine(const Point (&seen)[3])
{
    const Point a = seen[1] - seen[0], b = seen[2] - seen[0], c = b - a;
    const f64 doubleArea = cross(a, b).z, longestSquare = std::max({dot(a, a), dot(b, b), dot(c, c)});
    const f64 limit = std::min(1e-10, 1e-6 * longestSquare * longestSquare);
    return !(doubleArea * doubleArea > limit);
}

/// All poses, at most four, that show the points at these places. `seen` are places in an image at distance 1.
static Poses findPoses(const Point (&points)[3], const Point (&seen)[3])
{
    if (areOnLine(seen)) return {};
    const Triangle triangle(points, seen);
    const Poses usual = triangle.posesByQuartic(), complete = triangle.posesByConics();
    const bool hasAll = std::ranges::all_of(complete.all(), [&](const Pose& pose) { return usual.has(pose); });
    return hasAll ? usual : complete;
}

/// From the first three correspondences, whatever the indices say.
extern "C" void zelGeom3PointPoseEstimatef32C(const zelPointCorrespondenceSet* corrs, f32* pose, u32* numPoses)
{
    *numPoses = 0;
    if (corrs->numCorrespondences < 3) return;
    Point points[3], seen[3];
    for (std::size_t i = 0; i < 3; ++i) {
        const f32 *const from = corrs->from + i * corrs->fromStride, *const to = corrs->to + i * corrs->toStride;
        points[i] = {from[0], from[1], from[2]};
        seen[i] = {to[0], to[1], 1};
    }
    const Poses poses = findPoses(points, seen);
    for (const Pose& found : poses.all()) pose = std::ranges::copy(found, pose).out;
    *numPoses = u32(poses.count);
}
ZEL_SAME(zelGeom3PointPoseEstimatef32C, zelGeom3PointPoseEstimatef32V)
