// The pairs of points that the fit and pose kernels take, with the numbers of those to use.
#pragma once
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The points that a function starts from: how many floats of each it reads, and how many each has where they don't stand in
/// rows of their own.
struct PointLayout {
    u32 used, packed;
};
inline constexpr PointLayout imagePoints{floatsOfImagePoint, floatsOfImagePoint};
inline constexpr PointLayout spacePoints{floatsOfSpacePoint, floatsOfSpacePoint};
inline constexpr PointLayout imagePointsWithThirdFloat{floatsOfImagePoint, floatsOfSpacePoint};

/// Pairs with a point in each row, where both matrices have columns for one point. Otherwise points lie one behind the other,
/// whatever the rows are. Refuses a number that names no pair.
inline zelPointCorrespondenceSet correspondences(const Matrix& from, const Matrix& to, const Array& indices, PointLayout layout)
{
    const auto holdsPoints = [](const Matrix& matrix, u32 used) {
        return matrix.columns >= used && matrix.columns <= floatsOfSpacePoint;
    };
    u32 fromStride = layout.packed, toStride = floatsOfImagePoint;
    std::size_t count = std::min(from.columns * from.rows / fromStride, to.columns * to.rows / toStride);
    if (holdsPoints(from, layout.used) && holdsPoints(to, floatsOfImagePoint)) {
        fromStride = u32(from.columns);
        toStride = u32(to.columns);
        count = std::min(from.rows, to.rows);
    }
    const u16* const numbers = items<u16>(indices, indices.itemCount);
    require(std::all_of(numbers, numbers + indices.itemCount, [=](u16 number) { return number < count; }));
    return {items<f32>(from), items<f32>(to), fromStride, toStride, u32(count), numbers, u32(indices.itemCount)};
}

/// Those of a node: three parameters, from `first` on.
inline zelPointCorrespondenceSet correspondences(const Arguments& args, u32 first, PointLayout layout)
{
    return correspondences(args.get<Matrix>(first), args.get<Matrix>(first + 1), args.get<Array>(first + 2), layout);
}

/// Those of an immediate function.
inline zelPointCorrespondenceSet correspondences(const vx_ext_ORV_correspondences_t* points, PointLayout layout)
{
    require(points, VX_ERROR_INVALID_REFERENCE);
    const Matrix& from = checked(points->from_points, VX_TYPE_FLOAT32);
    const Matrix& to = checked(points->to_points, VX_TYPE_FLOAT32);
    return correspondences(from, to, checked(points->indices, VX_TYPE_UINT16, VX_ERROR_INVALID_PARAMETERS), layout);
}

} // namespace tvk::openvx
