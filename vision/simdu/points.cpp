// Functions of many points, four at a time. The formulas are those of the portable versions, and so are the results.
#include "vision/reference/geometry/points.h"
#include "vision/core/pixels.h"
#include <arm_neon.h>
#include <array>
#include <cmath>

using namespace zel;

using Four = float32x4_t;
constexpr std::size_t lanes = 4;

// ---- Groups of four --------------------------------------------------------------------------

/// Calls f(first, size) for each group of points. Only the last one may have fewer than four.
template <class F> [[gnu::always_inline]] static inline void eachGroup(std::size_t count, F f)
{
    std::size_t first = 0;
    // A full group gets its size as a constant type, so loops over its lanes have a fixed length.
    // Ten points give groups at 0, 4 and 8, the last of size 2; no points give no call.
    for (; first + lanes <= count; first += lanes) f(first, std::integral_constant<std::size_t, lanes>());
    if (first < count) f(first, count - first);
}

/// Where the points of a group lie, by addressOf(0) to addressOf(size - 1). The last one fills the other lanes.
using Addresses = std::array<const f32*, lanes>;
static Addresses addressesOf(std::size_t size, auto addressOf)
{
    // With size 2 the lanes take points 0, 1, 1, 1, so nothing beyond the last point is read. A
    // size of 0 would wrap, but eachGroup passes none. Whoever stores or sums results has to skip
    // the repeated lanes.
    const auto at = [=](std::size_t lane) { return addressOf(std::min(lane, size - 1)); };
    return {at(0), at(1), at(2), at(3)};
}

static Point2<Four> pointsAt(Addresses p, std::size_t offset = 0)
{
    // Two floats are loaded for each point, giving x0 y0 x1 y1 and x2 y2 x3 y3. Taking the even
    // and the odd places then separates x from y.
    const Four left = vcombine_f32(vld1_f32(p[0] + offset), vld1_f32(p[1] + offset));
    const Four right = vcombine_f32(vld1_f32(p[2] + offset), vld1_f32(p[3] + offset));
    return {vuzp1q_f32(left, right), vuzp2q_f32(left, right)};
}
static Vector<Four> vectorsAt(Addresses p, std::size_t offset = 0)
{
    const Point2<Four> xy = pointsAt(p, offset);
    // z is read by itself: loading four floats for a point could reach beyond the end of the
    // array.
    return {xy.x, xy.y, Four{p[0][offset + 2], p[1][offset + 2], p[2][offset + 2], p[3][offset + 2]}};
}

/// Writes x and y of one lane beside each other.
static void storePair(Four x, Four y, std::size_t lane, f32* to)
{
    // Lane 2 is the low half of the second zip, x2 y2 x3 y3. Exactly two floats are written, so
    // whatever lies between strided points stays as it is.
    const Four pairs = lane < 2 ? vzip1q_f32(x, y) : vzip2q_f32(x, y);
    vst1_f32(to, lane % 2 ? vget_high_f32(pairs) : vget_low_f32(pairs));
}
static void storeLanes(Four values, std::size_t size, f32* to)
{
    // A smaller group writes only its own values, as the arrays of results may end there.
    if (size == lanes) return vst1q_f32(to, values);
    for (std::size_t lane = 0; lane < size; ++lane) to[lane] = values[lane];
}

/// A copy that no result can overwrite, so that it stays in registers.
template <std::size_t count> static std::array<f32, count> copyOf(const f32* numbers)
{
    std::array<f32, count> copy;
    std::copy_n(numbers, count, copy.begin());
    return copy;
}

// ---- Corresponding points --------------------------------------------------------------------

namespace {
// The addresses of both points of each correspondence in a group. They are found through
// set.indices, so neighbours in a group may lie far apart in memory. The strides count floats, not
// bytes.
struct Correspondences {
    Correspondences(const zelPointCorrespondenceSet& set, std::size_t first, std::size_t size)
        : from(addressesOf(size,
                           [&](std::size_t i) { return set.from + std::size_t{set.indices[first + i]} * set.fromStride; })),
          to(addressesOf(size, [&](std::size_t i) { return set.to + std::size_t{set.indices[first + i]} * set.toStride; }))
    {
    }

    Addresses from, to;
};
} // namespace

/// Lists the correspondences whose error is below its limit, and these errors unless `errors` is null. Returns 0 if that holds
/// for all, else -1.
static s32 findInliers(const zelPointCorrespondenceSet set, u16* inliers, f32* errors, u32* count, auto errorsOf)
{
    std::size_t found = 0;
    eachGroup(set.numIndices, [&](std::size_t first, auto size) {
        // Computed for all four lanes, but only the first `size` of them are looked at below.
        const ErrorAndLimit<Four> group = errorsOf(Correspondences(set, first, size));
        // An error equal to the limit is too large, and so is one that is not a number, since the
        // comparison fails for it.
        const uint32x4_t agree = vcltq_f32(group.error, group.limit);
        for (std::size_t lane = 0; lane < size; ++lane) {
            if (!agree[lane]) continue;
            // Stored before `found` advances, so that errors[i] belongs to inliers[i]. The list
            // holds entries of set.indices, not positions in that array, and both outputs need
            // room for numIndices entries in case all agree.
            if (errors) errors[found] = group.error[lane];
            inliers[found++] = set.indices[first + lane];
        }
    });
    *count = u32(found);
    // An empty set also returns 0, with a count of 0.
    return found == set.numIndices ? 0 : -1;
}

extern "C" s32 zelGeomAffineEvaluatef32V(const zelPointCorrespondenceSet* corrs, const f32* affine, f32 maxsqerr, u16* inliers,
                                         u32* numinliers)
{
    return findInliers(*corrs, inliers, nullptr, numinliers, [=](Correspondences c) {
        return ErrorAndLimit<Four>{affineError(affine, pointsAt(c.from), pointsAt(c.to)), vdupq_n_f32(maxsqerr)};
    });
}

extern "C" s32 zelGeomHomographyEvaluatef32_v2V(const zelPointCorrespondenceSet* corrs, const f32* homography, f32 maxsqerr,
                                                u16* inliers, f32* errinliers, u32* numinliers)
{
    // Unlike the affine and pose versions, which use one limit throughout, this one takes error
    // and limit from homographyError for every lane.
    return findInliers(*corrs, inliers, errinliers, numinliers, [=](Correspondences c) {
        return homographyError(homography, maxsqerr, pointsAt(c.from), pointsAt(c.to));
    });
}

extern "C" s32 zelGeomHomographyEvaluatef32V(const zelPointCorrespondenceSet* corrs, const f32* homography, f32 maxsqerr,
                                             u16* inliers, u32* numinliers)
{
    return zelGeomHomographyEvaluatef32_v2V(corrs, homography, maxsqerr, inliers, nullptr, numinliers);
}

extern "C" s32 zelGeomPoseEvaluatef32V(const zelPointCorrespondenceSet* corrs, const f32* pose, f32 maxSquErr, u16* inliers,
                                       u32* numInliers)
{
    // The points in `from` have three coordinates and those in `to` two. After the pose is
    // applied, the error is the squared distance in the plane between the projected place and the
    // seen one; place.z plays no part.
    return findInliers(*corrs, inliers, nullptr, numInliers, [=](Correspondences c) {
        const Vector<Four> place = appearanceOf(moved(pose, vectorsAt(c.from)));
        const Point2<Four> seen = pointsAt(c.to);
        return ErrorAndLimit<Four>{squaredLength<Four>({seen.x - place.x, seen.y - place.y}), vdupq_n_f32(maxSquErr)};
    });
}

extern "C" f32 zelGeomPoseEvaluateErrorf32V(const zelPointCorrespondenceSet* corrs, const f32* pose, f32* projected,
                                            f32* reprojErr, f32* invz, f32* reprojVariance)
{
    const zelPointCorrespondenceSet set = *corrs;
    const std::size_t count = set.numIndices;
    // Avoids dividing by zero below. None of the output arrays is touched.
    if (count == 0) return 0;
    const auto matrix = copyOf<12>(pose);
    f32 sum = 0;
    eachGroup(count, [&](std::size_t first, auto size) {
        const Correspondences c(set, first, size);
        const Vector<Four> place = appearanceOf(moved(matrix.data(), vectorsAt(c.from)));
        const Point2<Four> seen = pointsAt(c.to), way{seen.x - place.x, seen.y - place.y};
        const Four squares = squaredLength(way);
        // projected and reprojErr hold all x first, then all y, so each needs 2 * count floats.
        // With 5 points, point 2 has its x at index 2 and its y at index 7.
        storeLanes(place.x, size, projected + first);
        storeLanes(place.y, size, projected + count + first);
        storeLanes(place.z, size, invz + first);
        storeLanes(way.x, size, reprojErr + first);
        storeLanes(way.y, size, reprojErr + count + first);
        storeLanes(squares, size, reprojVariance + first);
        // Added point by point in their order, because the rounding of the sum depends on it. The
        // repeated lanes of the last group are left out, or the last point would count more than
        // once.
        for (std::size_t lane = 0; lane < size; ++lane) sum += squares[lane];
    });
    // The root of the mean squared distance: squares of 9 and 16 give sqrt(12.5), about 3.54.
    return std::sqrt(sum / f32(count));
}

// ---- Cameras ---------------------------------------------------------------------------------

extern "C" void zelGeomProjectPoint3xNf32V(const f32* pose, const zelCameraCalibration* cameraCalibration, const f32* xyz,
                                           u32 srcStride, u32 xyzSize, f32* xyCamera, f32* xyDevice, u32 dstStride,
                                           u32* inFront)
{
    // Returns before the pose and the calibration are read.
    if (xyzSize == 0) return;
    // These strides are in bytes: 12 means three floats from one point to the next.
    const std::size_t from = srcStride / 4, to = dstStride / 4;
    const auto matrix = copyOf<12>(pose);
    const zelCameraCalibration calibration = *cameraCalibration;
    eachGroup(xyzSize, [&](std::size_t first, auto size) {
        const Addresses points = addressesOf(size, [=](std::size_t i) { return xyz + (first + i) * from; });
        const Vector<Four> p = moved(matrix.data(), vectorsAt(points)), place = appearanceOf(p);
        const Point2<Four> pixel = distort<Four>(calibration, {place.x, place.y});
        // A comparison sets all bits of a lane, and the mask with 1 makes that the 1 which inFront
        // stores.
        const uint32x4_t isBefore = vcgtzq_f32(p.z) & 1, isInCamera = vceqzq_f32(p.z);
        for (std::size_t lane = 0; lane < size; ++lane) {
            inFront[first + lane] = isBefore[lane];
            // A point with z = 0 gets inFront 0 and leaves its places in xyCamera and xyDevice
            // unwritten. One behind the camera also gets 0, but its projection is stored.
            if (isInCamera[lane]) continue;
            storePair(place.x, place.y, lane, xyCamera + (first + lane) * to);
            storePair(pixel.x, pixel.y, lane, xyDevice + (first + lane) * to);
        }
    });
}

extern "C" zelStatus zelICPJacobianErrorSE3f32V(const u16* depthData, u32 depthWidth, u32 depthHeight, u32 depthStride,
                                                const f32* refPointsNormals, u32 numPoints, const f32* refPose,
                                                const f32* camera, f32 sqDistThreshold, f32* sqDists, f32* errors,
                                                f32* jacobian)
{
    if (numPoints == 0) return ZELVI_SUCCESS;
    const Plane<const u16> depths{depthData, depthStride};
    const auto pose = copyOf<12>(refPose);
    const DepthCamera lens(camera);
    eachGroup(numPoints, [&](std::size_t first, auto size) {
        // Six floats for each reference: the point, then its normal.
        const Addresses references = addressesOf(size, [=](std::size_t i) { return refPointsNormals + 6 * (first + i); });
        const Vector<Four> point = moved(pose.data(), vectorsAt(references));
        const Point2<Four> pixel = lens.pixelOf(point);
        const uint32x4_t x = vcvtq_u32_f32(pixel.x), y = vcvtq_u32_f32(pixel.y); // 0 for negative places
        // The conversion above turns -5 into 0, which would pass for a valid column, so such
        // places are marked here. Places between -1 and 0 are not: -0.5 counts as pixel 0, as when
        // a cast cuts off the fraction.
        const uint32x4_t outside = vcleq_f32(pixel.x, vdupq_n_f32(-1)) | vcleq_f32(pixel.y, vdupq_n_f32(-1));
        const auto depthAt = [&](int lane) -> u32 {
            // The bounds are checked before the read, and a pixel outside the image counts as
            // depth 0, the same as one without a measurement.
            return !outside[lane] && x[lane] < depthWidth && y[lane] < depthHeight ? depths.row(y[lane])[x[lane]] : 0;
        };
        const uint32x4_t depth{depthAt(0), depthAt(1), depthAt(2), depthAt(3)};

        // From the reference point to the measured one. The latter is computed from the whole
        // pixel whose depth was read, not from the fractional place.
        const Vector<Four> way = lens.pointAt(vcvtq_f32_u32(x), vcvtq_f32_u32(y), vcvtq_f32_u32(depth)) - point;
        const Vector<Four> normal = turned(pose.data(), vectorsAt(references, 3)), turn = cross(point, normal);
        const Four squares = dot(way, way);
        // Without a depth the squared distance is set to the threshold plus 1, for example 101 for
        // 100, so that a comparison with the threshold rejects the point.
        storeLanes(vbslq_f32(vceqzq_u32(depth), vdupq_n_f32(sqDistThreshold + 1), squares), size, sqDists + first);

        const uint32x4_t near = vcltq_f32(squares, vdupq_n_f32(sqDistThreshold));
        // Values of points at or beyond the threshold become 0, so they add nothing to sums over
        // errors and jacobian.
        const auto ifNear = [=](Four values) { return vbslq_f32(near, values, Four{}); };
        const Four error = ifNear(dot(normal, way));
        // One row of the Jacobian: the normal, then the cross product of point and normal, all in
        // the frame reached by refPose.
        const Four row[] = {ifNear(normal.x), ifNear(normal.y), ifNear(normal.z),
                            ifNear(turn.x),   ifNear(turn.y),   ifNear(turn.z)};
        for (std::size_t lane = 0; lane < size; ++lane) {
            // Without a depth, errors and jacobian keep what they held and only sqDists is
            // written. A point that is merely too far gets zeros instead.
            if (depth[lane] == 0) continue;
            errors[first + lane] = error[lane];
            // Three pairs fill the six floats of the row, at k = 0, 2 and 4.
            for (std::size_t k = 0; k < 6; k += 2) storePair(row[k], row[k + 1], lane, jacobian + 6 * (first + lane) + k);
        }
    });
    return ZELVI_SUCCESS;
}
