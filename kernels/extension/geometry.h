// How many floats the things of geometry have in arrays and matrices.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

inline constexpr u32 floatsOfImagePoint = 2, floatsOfSpacePoint = 3;
inline constexpr u32 floatsOfAffineTransform = 2 * 3;
inline constexpr u32 floatsOf3x3Matrix = 3 * 3;
inline constexpr u32 floatsOfPose = 3 * 4; // three rows: a rotation, with a translation to its right

/// The camera whose numbers stand in an array of floats.
inline const zelCameraCalibration* calibrationOf(const Array& camera)
{
    constexpr u32 floatsOfCalibration = 8;
    return reinterpret_cast<const zelCameraCalibration*>(items<f32>(camera, floatsOfCalibration));
}

} // namespace tvk::openvx
