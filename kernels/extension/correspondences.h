// The pairs of points that the fit and pose kernels take, with the numbers of those to use.
#pragma once
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// From points of `size` floats to points of two. Refuses a number that names no pair.
inline zelPointCorrespondenceSet correspondences(const Matrix& from, const Matrix& to, const Array& indices, u32 size)
{
    const std::size_t count = std::min(from.columns * from.rows / size, to.columns * to.rows / floatsOfImagePoint);
    const u16* const numbers = items<u16>(indices, indices.itemCount);
    require(std::all_of(numbers, numbers + indices.itemCount, [=](u16 number) { return number < count; }));
    return {items<f32>(from), items<f32>(to), size, floatsOfImagePoint, u32(count), numbers, u32(indices.itemCount)};
}

/// Those of a node: three parameters, from `first` on.
inline zelPointCorrespondenceSet correspondences(const Arguments& args, u32 first, u32 size)
{
    return correspondences(args.get<Matrix>(first), args.get<Matrix>(first + 1), args.get<Array>(first + 2), size);
}

/// Those of an immediate function.
inline zelPointCorrespondenceSet correspondences(const vx_ext_ORV_correspondences_t* points, u32 size)
{
    require(points, VX_ERROR_INVALID_REFERENCE);
    const Matrix& from = checked(points->from_points, VX_TYPE_FLOAT32);
    const Matrix& to = checked(points->to_points, VX_TYPE_FLOAT32);
    return correspondences(from, to, checked(points->indices, VX_TYPE_UINT16, VX_ERROR_INVALID_PARAMETERS), size);
}

} // namespace tvk::openvx
