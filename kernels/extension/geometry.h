// How many floats the things of geometry have in arrays and matrices.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

inline constexpr u32 floatsOfImagePoint = 2, floatsOfSpacePoint = 3;
inline constexpr u32 floatsOfAffineTransform = 2 * 3;
inline constexpr u32 floatsOf3x3Matrix = 3 * 3;
inline constexpr u32 floatsOfPose = 3 * 4; // three rows: a rotation, with a translation to its right

/// How many floats of a 3 x 3 matrix an output gets. One for an affine transform may lack the last row, which is 0, 0, 1.
inline std::size_t floatsStoredIn(const Matrix& output)
{
    return std::min<std::size_t>(output.rows * output.columns, floatsOf3x3Matrix);
}

/// The first numbers of an array of floats, or of structures of floats: four points are eight numbers. They have to fill whole
/// structures, and the array has to have as many. Structures larger than a point may hold nothing but these numbers: {x, y, id}
/// is no point. Plain floats count as far as there is room, however many items the array has.
inline const f32* floatsIn(const Array& array, std::size_t count)
{
    allBytes(array); // refuses a virtual array without memory, whose items have no size yet
    const std::size_t bytes = count * sizeof(f32);
    require(array.itemType != VX_TYPE_FLOAT64 && array.itemSize % sizeof(f32) == 0 && bytes % array.itemSize == 0);
    const std::size_t bytesOfItems = array.itemCount * array.itemSize;
    require(array.itemSize == sizeof(f32) || bytesOfItems >= bytes);
    require(array.itemSize <= floatsOfImagePoint * sizeof(f32) || bytesOfItems <= bytes);
    return static_cast<const f32*>(storageOf(array, Numbers::real, array.itemSize, bytes / array.itemSize));
}

/// The camera whose numbers stand in an array.
inline const zelCameraCalibration* calibrationOf(const Array& camera)
{
    constexpr u32 floatsOfCalibration = 8;
    return reinterpret_cast<const zelCameraCalibration*>(floatsIn(camera, floatsOfCalibration));
}

} // namespace tvk::openvx
