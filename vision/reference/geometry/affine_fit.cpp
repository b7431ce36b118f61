// Affine transforms between corresponding points.
#include "vision/reference/geometry/fit.h"
#include "vision/reference/geometry/points.h"

using namespace zel;

/// Fewer than three points give zeros. If the points leave the transform open, the last element is still 1.
extern "C" void zelGeomAffineFitf32C(const zelPointCorrespondenceSet* corrs, f32* affine)
{
    const zelPointCorrespondenceSet& set = *corrs;
    std::fill_n(affine, 9, 0);
    if (set.numIndices < 3) return;
    affine[8] = 1;
    if (spreadOf(set, set.from, set.fromStride) == Spread::line) return;
    LeastSquares<3> equations[2]; // with floats a small area far from the origin would be off by a third of a pixel
    eachCorrespondence(set, [&](u16, const f32* from, const f32* to) {
        for (int i = 0; i < 2; ++i) equations[i].add({from[0], from[1], 1}, to[i]);
    });
    std::array<f64, 3> rows[2];
    if (equations[0].solve(rows[0]) && equations[1].solve(rows[1]))
        for (int i = 0; i < 2; ++i) std::ranges::copy(rows[i], affine + 3 * i);
}
ZEL_SAME(zelGeomAffineFitf32C, zelGeomAffineFitf32V)

extern "C" s32 zelGeomAffineEvaluatef32C(const zelPointCorrespondenceSet* corrs, const f32* affine, f32 maxsqerr, u16* inliers,
                                         u32* numinliers)
{
    return splitInliers(*corrs, inliers, numinliers, [=](const f32* from, const f32* to) {
        return affineError<f32>(affine, {from[0], from[1]}, {to[0], to[1]}) < maxsqerr;
    });
}
ZEL_NEON(zelGeomAffineEvaluatef32C, zelGeomAffineEvaluatef32V)

/// Zeros where there is no inverse.
extern "C" s32 zelInvertAffineTransformf32C(const f32* M, f32* invAffineMat)
{
    const f32 a = M[0], b = M[1], c = M[2], d = M[3], e = M[4], f = M[5];
    const f32 determinant = a * e - b * d, scale = determinant == 0 ? 0 : 1 / determinant;
    const f32 inverse[4] = {e * scale, -b * scale, -d * scale, a * scale};
    const f32 result[9] = {inverse[0], inverse[1], -c * inverse[0] - f * inverse[1],
                           inverse[2], inverse[3], -c * inverse[2] - f * inverse[3],
                           0,          0,          1};
    std::ranges::copy(result, invAffineMat);
    return 0;
}
