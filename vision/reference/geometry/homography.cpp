// Perspective transforms between corresponding points, also when some of the pairs are wrong.
#include "vision/core/helpers.h"
#include "vision/core/scratch.h"
#include "vision/reference/geometry/fit.h"
#include "vision/reference/geometry/points.h"

using namespace zel;

// ---- Evaluation ------------------------------------------------------------------------------

/// A correspondence agrees if its squared distance is below the limit. `errors`, which may be missing, are relative to the
/// depth of the points.
static s32 findInliers(const zelPointCorrespondenceSet& set, const f32* h, f32 limit, u16* inliers, f32* errors, u32* count)
{
    return splitInliers(set, inliers, count, [=](const f32* from, const f32* to) {
        const auto [error, scaledLimit] = homographyError<f32>(h, limit, {from[0], from[1]}, {to[0], to[1]});
        if (!(error < scaledLimit)) return false;
        if (errors) errors[*count] = error;
        return true;
    });
}

extern "C" s32 zelGeomHomographyEvaluatef32C(const zelPointCorrespondenceSet* corrs, const f32* homography, f32 maxsqerr,
                                             u16* inliers, u32* numinliers)
{
    return findInliers(*corrs, homography, maxsqerr, inliers, nullptr, numinliers);
}
ZEL_NEON(zelGeomHomographyEvaluatef32C, zelGeomHomographyEvaluatef32V)

extern "C" s32 zelGeomHomographyEvaluatef32_v2C(const zelPointCorrespondenceSet* corrs, const f32* homography, f32 maxsqerr,
                                                u16* inliers, f32* errinliers, u32* numinliers)
{
    return findInliers(*corrs, homography, maxsqerr, inliers, errinliers, numinliers);
}
ZEL_NEON(zelGeomHomographyEvaluatef32_v2C, zelGeomHomographyEvaluatef32_v2V)

// ---- What all fits share ---------------------------------------------------------------------

static bool determinesHomography(const zelPointCorrespondenceSet& set)
{
    return spreadOf(set, set.from, set.fromStride) == Spread::quadrangle &&
           spreadOf(set, set.to, set.toStride) == Spread::quadrangle;
}

static bool areFinite(const f32* numbers, std::size_t count)
{
    return std::all_of(numbers, numbers + count, [](f32 number) { return std::isfinite(number); });
}

/// The transform between points, from the one between points that the matrices `from` and `to` have moved and scaled.
template <class Real> static void denormalise(const Real* from, const Real* h, const Real* to, f32* homography)
{
    Real rows[3][3];
    for (int i = 0; i < 3; ++i) {
        const Real* const row = h + 3 * i;
        rows[i][0] = row[0] * from[0];
        rows[i][1] = row[1] * from[4];
        rows[i][2] = row[0] * from[2] + row[1] * from[5] + row[2];
    }
    const Real depth = rows[2][2] == 0 ? 1e-7f : rows[2][2];
    for (int i = 0; i < 3; ++i) {
        homography[i] = f32((rows[0][i] - to[2] * rows[2][i]) / to[0] / depth);
        homography[3 + i] = f32((rows[1][i] - to[5] * rows[2][i]) / to[4] / depth);
        homography[6 + i] = f32(rows[2][i] / depth);
    }
    homography[8] = 1;
}

// ---- Fits by equations -----------------------------------------------------------------------

/// The middle of the points that the indices name. Of only four, which fit exactly from any origin, it is the first: the middle
/// of crossed corners belongs to infinity. `points` and `stride` are those of either side.
static Point2<f64> originAmid(const zelPointCorrespondenceSet& set, const f32* points, u32 stride)
{
    const u32 count = set.numIndices == 4 ? 1 : set.numIndices;
    Point2<f64> sum{};
    for (u32 i = 0; i < count; ++i) {
        const f32* const point = points + std::size_t{set.indices[i]} * stride;
        sum.x += point[0];
        sum.y += point[1];
    }
    return {sum.x / count, sum.y / count};
}

/// Counts places from an origin amid the points. Seen from far away, the transform that fits the measured places of a small
/// thing best is often one that sends it to infinity. False, and nothing written, where there is no homography.
static bool fitEquations(const zelPointCorrespondenceSet& set, f32* homography)
{
    if (!determinesHomography(set)) return false;
    const Point2<f64> from = originAmid(set, set.from, set.fromStride), to = originAmid(set, set.to, set.toStride);
    LeastSquares<8> equations;
    eachCorrespondence(set, [&](u16, const f32* first, const f32* second) {
        const f64 x = first[0] - from.x, y = first[1] - from.y, u = second[0] - to.x, v = second[1] - to.y;
        equations.add({x, y, 1, 0, 0, 0, -u * x, -u * y}, u);
        equations.add({0, 0, 0, x, y, 1, -v * x, -v * y}, v);
    });
    std::array<f64, 8> unknowns;
    if (!equations.solve(unknowns)) return false;

    const f64 moveFrom[9] = {1, 0, -from.x, 0, 1, -from.y, 0, 0, 1}, moveTo[9] = {1, 0, -to.x, 0, 1, -to.y, 0, 0, 1};
    f64 h[9];
    std::ranges::copy(unknowns, h);
    h[8] = 1;
    f32 found[9];
    denormalise(moveFrom, h, moveTo, found);
    if (!areFinite(found, 9)) return false;
    std::ranges::copy(found, homography);
    return true;
}

/// Fewer than four points give zeros. If the points leave the transform open, the last element is still 1.
extern "C" void zelGeomHomographyFitf32C(const zelPointCorrespondenceSet* corrs, f32* homography)
{
    std::fill_n(homography, 9, 0);
    if (corrs->numIndices < 4) return;
    fitEquations(*corrs, homography);
    homography[8] = 1;
}
ZEL_SAME(zelGeomHomographyFitf32C, zelGeomHomographyFitf32V)

// ---- Fits by singular values -----------------------------------------------------------------

/// Moves points around their centre, to a mean distance of sqrt(2), and tells how as a matrix.
extern "C" void normalise2dptsC(f32* x, f32* y, f32* transform, u32 n)
{
    const auto mean = [=](const f32* values) {
        f32 sum = 0;
        for (u32 i = 0; i < n; ++i) sum += values[i];
        return sum / f32(n);
    };
    const f32 centreX = mean(x), centreY = mean(y);
    f32 distances = 0;
    for (u32 i = 0; i < n; ++i) {
        x[i] -= centreX;
        y[i] -= centreY;
        distances += f32(std::sqrt(f64{x[i]} * x[i] + f64{y[i]} * y[i]));
    }
    const f32 scale = 1.4142135f / (distances / f32(n));
    for (u32 i = 0; i < n; ++i) {
        x[i] *= scale;
        y[i] *= scale;
    }
    transform[0] = transform[4] = scale;
    transform[2] = -scale * centreX;
    transform[5] = -scale * centreY;
    transform[8] = 1;
}
ZEL_SAME(normalise2dptsC, normalise2dptsV)

static zelStatus fitSingularValues(const zelPointCorrespondenceSet& set, f32* homography)
{
    if (!determinesHomography(set)) return ZELVI_ERROR_FAILURE;
    const std::size_t n = set.numIndices, equations = 2 * n, most = std::max<std::size_t>(equations, 9);
    Scratch<f32> points(4 * n), matrix(9 * equations), left(9 * most), work(9 * most);
    if (!points || !matrix || !left || !work) return ZELVI_ERROR_NO_MEMORY;
    f32 *const x = points.data(), *const y = x + n, *const u = y + n, *const v = u + n;
    f32 from[9] = {}, to[9] = {};
    std::size_t i = 0;
    eachCorrespondence(set, [&](u16, const f32* first, const f32* second) {
        x[i] = first[0];
        y[i] = first[1];
        u[i] = second[0];
        v[i] = second[1];
        ++i;
    });
    const auto normalise = core::word(normalise2dpts_);
    normalise(x, y, from, u32(n));
    normalise(u, v, to, u32(n));
    for (i = 0; i < n; ++i) {
        const f32 rows[] = {0,    0,    0, -x[i], -y[i], -1, v[i] * x[i],  v[i] * y[i],  v[i],
                            x[i], y[i], 1, 0,     0,     0,  -u[i] * x[i], -u[i] * y[i], -u[i]};
        std::ranges::copy(rows, &matrix[18 * i]);
    }
    // The last row of the right factor is what the equations leave open. Eight of them show it only in a full factor.
    f32 values[9], right[81], turns[81];
    core::word(zelSVDf32_v2_)(matrix.data(), u32(equations), 9, values, left.data(), right, work.data(), turns, equations < 9);
    f32 found[9];
    denormalise(from, right + 72, to, found);
    if (!areFinite(found, 9)) return ZELVI_ERROR_FAILURE;
    std::ranges::copy(found, homography);
    return ZELVI_SUCCESS;
}

/// Zeros where there is no homography.
extern "C" zelStatus zelGeomHomographyFitf32_v2C(const zelPointCorrespondenceSet* corrs, f32* homography, s32 mode)
{
    std::fill_n(homography, 9, 0);
    if (corrs->numIndices < 4) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode != 0) return fitSingularValues(*corrs, homography);
    return fitEquations(*corrs, homography) ? ZELVI_SUCCESS : ZELVI_ERROR_FAILURE;
}
ZEL_SAME(zelGeomHomographyFitf32_v2C, zelGeomHomographyFitf32_v2V)

/// Exactly through four points. Writes nothing where there is no such transform.
extern "C" void zelGetPerspectiveTransformf32C(const f32* src1, const f32* src2, f32* transformCoefficient)
{
    constexpr u16 all[] = {0, 1, 2, 3};
    if (!determinesHomography({src1, src2, 2, 2, 4, all, 4})) return;
    f32 x[4], y[4], u[4], v[4], from[9], to[9], matrix[64] = {}, wanted[8], h[9] = {}, found[9];
    for (int i = 0; i < 4; ++i) {
        x[i] = src1[2 * i];
        y[i] = src1[2 * i + 1];
        u[i] = src2[2 * i];
        v[i] = src2[2 * i + 1];
    }
    normalise2dptsC(x, y, from, 4);
    normalise2dptsC(u, v, to, 4);
    for (int i = 0; i < 4; ++i) {
        const f32 first[] = {x[i], y[i], 1, 0, 0, 0, -u[i] * x[i], -u[i] * y[i]};
        const f32 second[] = {0, 0, 0, x[i], y[i], 1, -v[i] * x[i], -v[i] * y[i]};
        std::ranges::copy(first, matrix + 8 * i);
        std::ranges::copy(second, matrix + 8 * (i + 4));
        wanted[i] = u[i];
        wanted[i + 4] = v[i];
    }
    const MemoryWatch memory;
    zelSolvef32C(matrix, 8, 8, wanted, h);
    if (memory.sawRefusal()) return;
    h[8] = 1;
    denormalise(from, h, to, found);
    if (areFinite(found, 9)) std::ranges::copy(found, transformCoefficient);
}

// ---- Robust fits -----------------------------------------------------------------------------

/// How many samples of four it takes to find one without a wrong pair, at 99.5 %.
static u32 samplesNeeded(f32 share, u32 limit)
{
    const f32 spoilt = f32(1 - std::pow(f64(std::clamp(share, 0.0f, 1.0f)), 4));
    if (spoilt < 0x1p-23f) return 0;
    const f32 log = std::log(spoilt), wanted = -5.2983184f; // the logarithm of 0.5 %
    return log * f32(limit) > wanted ? limit : u32(std::round(wanted / log));
}

/// Four different numbers. False if the indices do not seem to have so many.
static bool drawFour(const zelPointCorrespondenceSet& set, u64& random, u16* four)
{
    constexpr u32 mostDraws = 199;
    constexpr u64 multiplier = 16807, modulus = 2147483647; // of the random numbers
    for (u32 draws = 0, held = 0; draws < mostDraws; ++draws) {
        random = random * multiplier % modulus;
        const u16 drawn = set.indices[random % set.numIndices];
        if (std::find(four, four + held, drawn) == four + held) four[held++] = drawn;
        if (held == 4) return true;
    }
    return false;
}

/// Fits samples of four until one of them agrees with enough of the others; then fits all that agree. Writes nothing where
/// there is no homography.
extern "C" zelStatus zelGeomHomographyRobustFitf32_v2C(const zelPointCorrespondenceSet* corrs, f32* homography,
                                                       f32 reprojThreshold, s32 mode)
{
    const zelPointCorrespondenceSet& set = *corrs;
    const u32 count = set.numIndices;
    if (count < 4 || set.numCorrespondences < 4) return ZELVI_ERROR_BAD_PARAMETER;
    f32 candidate[9];
    const auto fitTo = [&](const u16* indices, u32 number) {
        zelPointCorrespondenceSet part = set;
        part.indices = indices;
        part.numIndices = number;
        return zelGeomHomographyFitf32_v2C(&part, candidate, mode);
    };
    const auto fitToAll = [&](const u16* indices, u32 number) {
        const zelStatus status = fitTo(indices, number);
        if (status == ZELVI_SUCCESS) std::ranges::copy(candidate, homography);
        return status;
    };
    if (count == 4) return fitToAll(set.indices, count);

    Scratch<u16> found(count), best(count);
    if (!found || !best) return ZELVI_ERROR_NO_MEMORY;
    const f32 limit = reprojThreshold < 0 ? 3 : reprojThreshold * reprojThreshold;
    constexpr u32 mostSamples = 1500;
    constexpr u64 seed = 200;
    u32 bestCount = 3;
    u64 random = seed;
    u16 four[4];
    for (u32 sample = 0, samples = mostSamples; sample < samples && drawFour(set, random, four); ++sample) {
        const zelStatus status = fitTo(four, 4);
        if (status == ZELVI_ERROR_NO_MEMORY) return status;
        if (status != ZELVI_SUCCESS) continue; // these four determine nothing
        u32 agreeing;
        zelGeomHomographyEvaluatef32V(&set, candidate, limit, found.data(), &agreeing); // the same as the portable version
        if (agreeing <= bestCount) continue;
        bestCount = agreeing;
        std::copy_n(found.data(), agreeing, best.data());
        samples = samplesNeeded(f32(agreeing) / f32(count), samples);
    }
    return bestCount < 4 ? ZELVI_ERROR_BAD_PARAMETER : fitToAll(best.data(), bestCount);
}
ZEL_SAME(zelGeomHomographyRobustFitf32_v2C, zelGeomHomographyRobustFitf32_v2V)

extern "C" zelStatus zelGeomHomographyRobustFitf32C(const zelPointCorrespondenceSet* corrs, f32* homography,
                                                    f32 reprojThreshold)
{
    return zelGeomHomographyRobustFitf32_v2C(corrs, homography, reprojThreshold, 0);
}
ZEL_SAME(zelGeomHomographyRobustFitf32C, zelGeomHomographyRobustFitf32V)
