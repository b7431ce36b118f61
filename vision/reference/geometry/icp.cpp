// One step of bringing known points and their normals onto a depth image: how far each is off, and how that changes with the
// pose.
#include "vision/core/pixels.h"
#include "vision/reference/geometry/points.h"

using namespace zel;

/// `camera` is fx, fy, cx, cy, 1 / fx, 1 / fy; depths are in millimetres. A point without a measurement gets a distance above
/// the limit, and nothing else.
extern "C" zelStatus zelICPJacobianErrorSE3f32C(const u16* depthData, u32 depthWidth, u32 depthHeight, u32 depthStride,
                                                const f32* refPointsNormals, u32 numPoints, const f32* refPose,
                                                const f32* camera, f32 sqDistThreshold, f32* sqDists, f32* errors,
                                                f32* jacobian)
{
    const Plane<const u16> depths{depthData, depthStride};
    for (std::size_t i = 0; i < numPoints; ++i) {
        const f32* const reference = refPointsNormals + 6 * i;
        const Vector<f32> point = moved(refPose, {reference[0], reference[1], reference[2]});
        const Point2<f32> pixel = DepthCamera(camera).pixelOf(point);
        const u32 x = toInt<u32>(pixel.x), y = toInt<u32>(pixel.y);
        sqDists[i] = sqDistThreshold + 1;
        if (pixel.x <= -1 || pixel.y <= -1) continue;
        if (x >= depthWidth || y >= depthHeight || depths.row(y)[x] == 0) continue;

        const Vector<f32> measured = DepthCamera(camera).pointAt(f32(x), f32(y), f32(depths.row(y)[x]));
        const Vector<f32> way = measured - point, normal = turned(refPose, {reference[3], reference[4], reference[5]});
        const Vector<f32> turn = cross(point, normal);
        sqDists[i] = dot(way, way);
        const bool near = sqDists[i] < sqDistThreshold;
        const f32 row[] = {normal.x, normal.y, normal.z, turn.x, turn.y, turn.z};
        errors[i] = near ? dot(normal, way) : 0;
        for (std::size_t k = 0; k < 6; ++k) jacobian[6 * i + k] = near ? row[k] : 0;
    }
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelICPJacobianErrorSE3f32C, zelICPJacobianErrorSE3f32V)
