// The lens of a camera: from places in an image at distance 1 to pixels, and back.
#include "vision/core/loops.h"
#include "vision/reference/geometry/points.h"

using namespace zel;
using Calibration = zelCameraCalibration;
using Position = Point2<f32>;

/// Finds the places that the lens moved to some pixels, step by step. `fx` and `fy` are reciprocals this time, and distances
/// count floats. After two steps a place only moves on as long as each step is shorter than the one before: behind the edge of
/// what a lens can show they grow.
static void undistort(const Calibration& calibration, const f32* src, std::size_t from, std::size_t count, f32* dst,
                      std::size_t to)
{
    constexpr std::size_t strip = 128;
    constexpr int surely = 2, most = 10;
    f32 startX[strip], startY[strip], x[strip], y[strip];
    f32 last[strip]; // the squared length of the last step, or 0 at the end
    for (; count > 0; src += strip * from, dst += strip * to) {
        const std::size_t part = std::min(strip, count);
        count -= part;
        forEach(part, [=, c = calibration, &startX, &startY, &x, &y, &last](std::size_t i) {
            x[i] = startX[i] = c.fx * (src[i * from] - c.cx);
            y[i] = startY[i] = c.fy * (src[i * from + 1] - c.cy);
            last[i] = std::numeric_limits<f32>::infinity();
        });
        for (int step = 0; step < most; ++step) {
            forEach(part, [=, c = calibration, &startX, &startY, &x, &y, &last](std::size_t i) {
                const Lens<f32> lens = lensAt<f32>(c, {x[i], y[i]});
                const f32 nextX = (startX[i] - lens.shift.x) / lens.factor, nextY = (startY[i] - lens.shift.y) / lens.factor;
                const f32 length = squaredLength<f32>({nextX - x[i], nextY - y[i]});
                const bool isShorter = length < last[i], isTaken = isShorter | (step < surely);
                x[i] = isTaken ? nextX : x[i];
                y[i] = isTaken ? nextY : y[i];
                last[i] = isShorter ? length : 0;
            });
            if (std::all_of(last, last + part, [](f32 length) { return length == 0; }) && step + 1 >= surely) break;
        }
        for (std::size_t i = 0; i < part; ++i) {
            dst[i * to] = x[i];
            dst[i * to + 1] = y[i];
        }
    }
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
    undistort(*calibration, src, 0, 1, dst, 0);
}
ZEL_SAME(zelGeomUndistortPoint2x1f32C, zelGeomUndistortPoint2x1f32V)

extern "C" void zelGeomUndistortPoint2xNf32C(const Calibration* calibration, const f32* src, u32 srcStride, u32 count, f32* dst,
                                             u32 dstStride)
{
    undistort(*calibration, src, srcStride / 4, count, dst, dstStride / 4);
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
