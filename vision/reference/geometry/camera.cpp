// The lens of a camera: from places in an image at distance 1 to pixels, and back.
#include "vision/core/loops.h"
#include "vision/reference/geometry/points.h"

using namespace zel;
using Calibration = zelCameraCalibration;
using Position = Point2<f32>;

/// Two steps towards the place that the lens moved here. `fx` and `fy` are reciprocals this time.
static Position undistort(const Calibration& c, Position pixel)
{
    const Position start{c.fx * (pixel.x - c.cx), c.fy * (pixel.y - c.cy)};
    Position p = start;
    for (int step = 0; step < 2; ++step) {
        const Lens<f32> lens = lensAt(c, p);
        p = {(start.x - lens.shift.x) / lens.factor, (start.y - lens.shift.y) / lens.factor};
    }
    return p;
}

/// 1 for a point before the camera, 0 for one behind it. At distance 0 nothing is written.
static u32 project(const f32* pose, const Calibration& calibration, const f32* xyz, f32* place, f32* pixel)
{
    const Vector<f32> p = moved(pose, {xyz[0], xyz[1], xyz[2]});
    if (p.z == 0) return 0;
    const Vector<f32> seen = appearanceOf(p);
    const Position distorted = distort<f32>(calibration, {seen.x, seen.y});
    place[0] = seen.x;
    place[1] = seen.y;
    pixel[0] = distorted.x;
    pixel[1] = distorted.y;
    return p.z > 0;
}

// ---- Exported functions ----------------------------------------------------------------------

/// Points side by side become vector code.
template <auto formula>
static void movePoints(const Calibration& calibration, const f32* src, u32 srcStride, u32 count, f32* dst, u32 dstStride)
{
    const auto move = [=, c = calibration](auto from, auto to) {
        forEach(count, [=](std::size_t i) {
            const Position moved = formula(c, {src[i * from], src[i * from + 1]});
            dst[i * to] = moved.x;
            dst[i * to + 1] = moved.y;
        });
    };
    constexpr std::integral_constant<std::size_t, 2> packed;
    if (srcStride == 8 && dstStride == 8) move(packed, packed);
    else move(std::size_t(srcStride / 4), std::size_t(dstStride / 4));
}

extern "C" void zelGeomDistortPoint2x1f32C(const Calibration* calibration, const f32* src, f32* dst)
{
    movePoints<distort<f32>>(*calibration, src, 0, 1, dst, 0);
}
ZEL_SAME(zelGeomDistortPoint2x1f32C, zelGeomDistortPoint2x1f32V)

extern "C" void zelGeomDistortPoint2xNf32C(const Calibration* calibration, const f32* src, u32 srcStride, u32 count, f32* dst,
                                           u32 dstStride)
{
    movePoints<distort<f32>>(*calibration, src, srcStride, count, dst, dstStride);
}
ZEL_SAME(zelGeomDistortPoint2xNf32C, zelGeomDistortPoint2xNf32V)

extern "C" void zelGeomUndistortPoint2x1f32C(const Calibration* calibration, const f32* src, f32* dst)
{
    movePoints<undistort>(*calibration, src, 0, 1, dst, 0);
}
ZEL_SAME(zelGeomUndistortPoint2x1f32C, zelGeomUndistortPoint2x1f32V)

extern "C" void zelGeomUndistortPoint2xNf32C(const Calibration* calibration, const f32* src, u32 srcStride, u32 count, f32* dst,
                                             u32 dstStride)
{
    movePoints<undistort>(*calibration, src, srcStride, count, dst, dstStride);
}
ZEL_SAME(zelGeomUndistortPoint2xNf32C, zelGeomUndistortPoint2xNf32V)

extern "C" s32 zelGeomProjectPoint3x1f32C(const f32* pose, const Calibration* cameraCalibration, const f32* xyz, f32* xyCamera,
                                          f32* xyDevice)
{
    return s32(project(pose, *cameraCalibration, xyz, xyCamera, xyDevice));
}
ZEL_SAME(zelGeomProjectPoint3x1f32C, zelGeomProjectPoint3x1f32V)

extern "C" void zelGeomProjectPoint3xNf32C(const f32* pose, const Calibration* cameraCalibration, const f32* xyz, u32 srcStride,
                                           u32 xyzSize, f32* xyCamera, f32* xyDevice, u32 dstStride, u32* inFront)
{
    const std::size_t from = srcStride / 4, to = dstStride / 4;
    for (std::size_t i = 0; i < xyzSize; ++i)
        inFront[i] = project(pose, *cameraCalibration, xyz + i * from, xyCamera + i * to, xyDevice + i * to);
}
ZEL_NEON(zelGeomProjectPoint3xNf32C, zelGeomProjectPoint3xNf32V)
