// Improves the pose of a camera until known points appear where they were seen, and tells how far they are off.
#include "vision/reference/geometry/pose.h"
#include "vision/core/scratch.h"
#include "vision/reference/geometry/fit.h"
#include "vision/reference/geometry/points.h"

using namespace zel;

// ---- Errors ----------------------------------------------------------------------------------

static Vector<f32> project(const f32* pose, const f32* point)
{
    return appearanceOf(moved(pose, {point[0], point[1], point[2]}));
}

extern "C" f32 zelGeomPoseEvaluateErrorf32C(const zelPointCorrespondenceSet* corrs, const f32* pose, f32* projected,
                                            f32* reprojErr, f32* invz, f32* reprojVariance)
{
    const std::size_t count = corrs->numIndices;
    if (count == 0) return 0;
    f32 sum = 0;
    std::size_t i = 0;
    eachCorrespondence(*corrs, [&](u16, const f32* from, const f32* to) {
        const Vector<f32> place = project(pose, from);
        const f32 x = to[0] - place.x, y = to[1] - place.y;
        projected[i] = place.x;
        projected[count + i] = place.y;
        invz[i] = place.z;
        reprojErr[i] = x;
        reprojErr[count + i] = y;
        reprojVariance[i] = y * y + x * x;
        sum += reprojVariance[i++];
    });
    return std::sqrt(sum / f32(count));
}
ZEL_NEON(zelGeomPoseEvaluateErrorf32C, zelGeomPoseEvaluateErrorf32V)

extern "C" s32 zelGeomPoseEvaluatef32C(const zelPointCorrespondenceSet* corrs, const f32* pose, f32 maxSquErr, u16* inliers,
                                       u32* numInliers)
{
    return splitInliers(*corrs, inliers, numInliers, [=](const f32* from, const f32* to) {
        const Vector<f32> place = project(pose, from);
        const f32 x = to[0] - place.x, y = to[1] - place.y;
        return x * x + y * y < maxSquErr;
    });
}
ZEL_NEON(zelGeomPoseEvaluatef32C, zelGeomPoseEvaluatef32V)

// ---- One step --------------------------------------------------------------------------------

/// What a step starts from, as zelGeomPoseEvaluateErrorf32() writes it: all x, then all y.
struct Residuals {
    const f32 *places, *errors, *inverseDepths, *squares;
    std::size_t count;
};

/// Squared errors from here on are those of wrong points. 0 if there is nothing to improve, or no memory.
static f32 limitOf(const Residuals& r)
{
    Scratch<f32> squares(r.count);
    if (!squares || r.count == 0) return 0;
    f32 *const first = squares.data(), *const middle = first + r.count / 2;
    std::copy_n(r.squares, r.count, first);
    const auto isLess = [](f32 a, f32 b) { return a < b || (a == a && b != b); }; // NaN comes last
    std::nth_element(first, middle, first + r.count, isLess);
    constexpr f32 deviationsPerMedian = 1.4826f; // of errors with a normal distribution
    constexpr f32 mostDeviations = 4.6851f;
    const f32 deviation = (1 + 5 / (2 * f32(r.count) - 6)) * deviationsPerMedian * std::sqrt(*middle);
    const f32 limit = mostDeviations * deviation;
    return limit * limit;
}

/// The pose after a small turn around an axis, by its length, and a shift on the way.
static void exponential(const std::array<f32, 6>& step, f32* pose)
{
    // In double precision: the cube of a small angle is no float.
    const Vector<f64> axis{step[0], step[1], step[2]}, shift{step[3], step[4], step[5]};
    const f64 angle = std::sqrt(dot(axis, axis));
    if (angle == 0) {
        const f32 shifted[12] = {1, 0, 0, step[3], 0, 1, 0, step[4], 0, 0, 1, step[5]};
        std::ranges::copy(shifted, pose);
        return;
    }
    const f64 w = std::cos(angle / 2);
    const auto [x, y, z] = axis * (std::sin(angle / 2) / angle);
    const f64 first = (1 - std::cos(angle)) / (angle * angle), second = (angle - std::sin(angle)) / (angle * angle * angle);
    const Vector<f64> aside = cross(axis, shift), t = shift + aside * first + cross(axis, aside) * second;
    const f64 result[12] = {1 - 2 * (y * y + z * z), 2 * (x * y - w * z),     2 * (x * z + w * y),     t.x,
                            2 * (x * y + w * z),     1 - 2 * (x * x + z * z), 2 * (y * z - w * x),     t.y,
                            2 * (x * z - w * y),     2 * (y * z + w * x),     1 - 2 * (x * x + y * y), t.z};
    std::ranges::copy(result, pose);
}

enum StepResult : s32 { stepFound = 0, noStep = 1 };

/// With fewer points, any number of poses is exact.
constexpr std::size_t fewestPoints = 3;

/// Points on a line leave the turn around it open. Without damping, it would follow from how places were rounded to floats.
/// With much more, the tilt of small markers takes more steps.
constexpr f64 damping = 1e-10;

/// Finds the motion that takes most of the error away. Points far off count less, or not at all.
static StepResult findStep(const Residuals& r, f32* pose)
{
    const f32 limit = limitOf(r);
    if (!(limit > 0)) return noStep;
    LeastSquares<6> equations;
    std::size_t used = 0;
    for (std::size_t i = 0; i < r.count; ++i) {
        if (!(r.squares[i] < limit)) continue;
        const f64 x = r.places[i], y = r.places[r.count + i], inverse = r.inverseDepths[i], rest = 1 - r.squares[i] / limit;
        equations.add({-x * y, 1 + x * x, -y, inverse, 0, -inverse * x}, r.errors[i], rest * rest);
        equations.add({-(1 + y * y), x * y, x, 0, inverse, -inverse * y}, r.errors[r.count + i], rest * rest);
        ++used;
    }
    if (used < fewestPoints) return noStep;
    equations.damp(damping);
    std::array<f64, 6> solution;
    if (!equations.solve(solution)) return noStep;
    std::array<f32, 6> step;
    std::ranges::copy(solution, step.begin());
    exponential(step, pose);
    return stepFound;
}

/// Applies that motion to a pose.
static StepResult improve(const Residuals& r, f32* pose)
{
    f32 step[12], result[12];
    if (findStep(r, step) == noStep) return noStep;
    for (int row = 0; row < 12; row += 4)
        for (int column = 0; column < 4; ++column) {
            const auto term = [&](int k) { return step[row + k] * pose[4 * k + column]; };
            result[row + column] = term(0) + term(1) + term(2) + (column == 3 ? step[row + 3] : 0);
        }
    std::ranges::copy(result, pose);
    return stepFound;
}

extern "C" s32 zelGeomPoseUpdatef32C(const f32* projected, const f32* reprojErr, const f32* invz, const f32* reprojVariance,
                                     s32 numpts, f32* pose)
{
    return findStep({projected, reprojErr, invz, reprojVariance, std::size_t(std::max(numpts, 0))}, pose);
}
ZEL_SAME(zelGeomPoseUpdatef32C, zelGeomPoseUpdatef32V)

extern "C" s32 zelGeomPoseOptimizeGNf32C(const f32* projected, const f32* reprojErr, const f32* invz, const f32* reprojVariance,
                                         s32 numpts, f32* pose)
{
    return improve({projected, reprojErr, invz, reprojVariance, std::size_t(std::max(numpts, 0))}, pose);
}
ZEL_SAME(zelGeomPoseOptimizeGNf32C, zelGeomPoseOptimizeGNf32V)

// ---- All steps -------------------------------------------------------------------------------

extern "C" f32 zelGeomPoseRefineGNf32C(const zelPointCorrespondenceSet* corrs, s16 minIterations, s16 maxIterations, f32,
                                       const f32* initpose, f32* refinedpose)
{
    const std::size_t count = corrs->numIndices;
    if (count < 6) return -1;
    Scratch<f32> memory(6 * count);
    if (!memory) return -1;
    f32 *const places = memory.data(), *const inverseDepths = places + 2 * count, *const errors = inverseDepths + count;
    f32* const squares = errors + 2 * count;
    const auto errorOf = [&](const f32* pose) { // by the SIMD version, whose results are the same
        return zelGeomPoseEvaluateErrorf32V(corrs, pose, places, errors, inverseDepths, squares);
    };

    f32 pose[12];
    std::copy_n(initpose, 12, pose);
    std::copy_n(initpose, 12, refinedpose);
    f32 best = errorOf(pose), before = best;
    const MemoryWatch watch; // a step without memory looks like one with nothing left to improve
    for (s32 step = 1; step <= maxIterations; ++step) {
        if (improve({places, errors, inverseDepths, squares, count}, pose) == noStep) break;
        const f32 error = errorOf(pose);
        if (error < best) {
            best = error;
            std::copy_n(pose, 12, refinedpose);
        }
        if (step >= minIterations && 1 - error / before <= 0.05f) break;
        before = error;
    }
    return watch.sawRefusal() ? -1 : best;
}
ZEL_SAME(zelGeomPoseRefineGNf32C, zelGeomPoseRefineGNf32V)

s32 zelGeomPoseOptimizeLMf32V() { return 0; }
