// What the kernels share that lead points through the lens of a camera, and back.
#pragma once
#include "kernels/extension/geometry.h"

namespace tvk::openvx {

using Lens = s32(contextMode mode, const zelCameraCalibration* camera, const f32* src, u32 srcStride, u32 count, f32* dst,
                 u32 dstStride);

/// Takes as many points as there are rows, without gaps.
inline vx_status runLens(Lens* lens, contextMode mode, const Array& camera, const Matrix& points, Matrix& moved)
{
    // In bytes: two floats of 4 bytes make 8, the same for source and destination.
    constexpr u32 stride = floatsOfImagePoint * sizeof(f32);
    const zelCameraCalibration* const calibration = calibrationOf(camera);
    // The number of rows alone gives the number of points, and the columns aren't looked at: 5
    // rows mean 10 floats, here and in the output.
    const f32* const from = items<f32>(points, floatsOfImagePoint * points.rows);
    f32* const to = items<f32>(moved, floatsOfImagePoint * points.rows);
    return withFallback(mode, [&](contextMode m) { return lens(m, calibration, from, stride, u32(points.rows), to, stride); });
}

// A kernel that uses this has to list its parameters as camera, points and moved points, in this
// order.
template <Lens* lens> vx_status lensAll(contextMode mode, const Arguments& args)
{
    return runLens(lens, mode, args.get<Array>(0), args.get<Matrix>(1), args.get<Matrix>(2));
}

inline void lensOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // One row for each point of the input, which is just what runLens writes.
    output.matrixColumns = floatsOfImagePoint;
    output.matrixRows = args.get<Matrix>(1).rows;
}

inline vx_status runLensAtOnce(Lens* lens, contextMode mode, vx_array camera, vx_matrix points, vx_matrix moved)
{
    // Runs the checks inside statusOf, so that a failed one becomes the status returned. A camera
    // of the wrong type gives VX_ERROR_INVALID_PARAMETERS, while the matrices use the default of
    // checked.
    return statusOf([&] {
        const Array& calibration = checked(camera, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        const Matrix& from = checked(points, VX_TYPE_FLOAT32);
        return runLens(lens, mode, calibration, from, checked(moved, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx
