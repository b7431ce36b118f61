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

/// The camera whose numbers stand in an array of floats.
inline const zelCameraCalibration* calibrationOf(const Array& camera)
{
    constexpr u32 floatsOfCalibration = 8;
    return reinterpret_cast<const zelCameraCalibration*>(items<f32>(camera, floatsOfCalibration));
}

} // namespace tvk::openvx
