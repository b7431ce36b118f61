// What fits to corresponding points share.
#pragma once
#include "vision/core/point.h"
#include "vision/core/rows.h"
#include "vision/reference/mathematics/linear.h"
#include <limits>

namespace zel {

// ---- Correspondences -------------------------------------------------------------------------

/// Calls visit(number, from, to) for the correspondences that the indices name.
template <class Visit> void eachCorrespondence(const zelPointCorrespondenceSet& set, Visit visit)
{
    for (std::size_t i = 0; i < set.numIndices; ++i) {
        const std::size_t number = set.indices[i];
        visit(u16(number), set.from + number * set.fromStride, set.to + number * set.toStride);
    }
}

/// Lists the correspondences that agree with a transform. Returns 0 if all do, else -1.
template <class IsInlier> s32 splitInliers(const zelPointCorrespondenceSet& set, u16* inliers, u32* count, IsInlier isInlier)
{
    s32 result = 0;
    *count = 0;
    eachCorrespondence(set, [&](u16 number, const f32* from, const f32* to) {
        if (isInlier(from, to)) inliers[(*count)++] = number;
        else result = -1;
    });
    return result;
}

// ---- Whether there is a transform ------------------------------------------------------------

/// How points lie: all on a line or in one place, all but one on a line, or four of them so that no three are on a line.
/// Only a quadrangle determines a homography, and only points beside a line an affine transform.
enum class Spread { line, triangle, quadrangle };

/// Of the points that the indices name. `points` and `stride` are those of either side.
Spread spreadOf(const zelPointCorrespondenceSet& set, const f32* points, u32 stride);

// ---- Equations -------------------------------------------------------------------------------

/// Gathers equations for a few unknowns and finds the values that fit best, also when the unknowns are of very different size.
template <std::size_t unknowns> class LeastSquares {
public:
    using Row = std::array<f64, unknowns>;

    void add(const Row& factors, f64 value, f64 weight = 1)
    {
        for (std::size_t i = 0; i < unknowns; ++i) {
            for (std::size_t j = i; j < unknowns; ++j) sums_[i][j] += weight * factors[i] * factors[j];
            values_[i] += weight * factors[i] * value;
        }
    }
    /// Lets no unknown stay open: adds the equations that each is 0, with this share of the weight that it has so far.
    void damp(f64 share)
    {
        constexpr f64 least = std::numeric_limits<f64>::min(); // an unknown may have no weight so far
        for (std::size_t i = 0; i < unknowns; ++i) sums_[i][i] += share * sums_[i][i] + least;
    }
    /// Once. False if the equations leave an unknown open.
    bool solve(Row& x)
    {
        Row work;
        return solveSymmetric<InOrder>(sums_[0].data(), values_.data(), work.data(), unknowns, x.data());
    }

private:
    std::array<Row, unknowns> sums_{};
    Row values_{};
};

} // namespace zel
