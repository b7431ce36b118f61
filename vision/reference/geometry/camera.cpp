// The lens of a camera: from places in an image at distance 1 to pixels, and back.
#include "vision/core/loops.h"
#include "vision/reference/geometry/points.h"

using namespace zel;
using Calibration = zelCameraCalibration;
using Position = Point2<f32>;

namespace {
/// The search for the places that the lens moved to some pixels. After two steps a place only moves on as long as each step is
/// shorter than the one before: beyond what a lens can show they grow.
class Undistortion {
public:
    static constexpr std::size_t mostPoints = 128;

    /// `fx` and `fy` are reciprocals this time. Points lie `distance` floats apart.
    Undistortion(const Calibration& calibration, const f32* pixels, auto distance, std::size_t count)
        : calibration_(calibration), count_(count)
    {
        forEach(count, [=, this, c = calibration](std::size_t i) {
            x_[i] = startX_[i] = c.fx * (pixels[i * distance] - c.cx);
            y_[i] = startY_[i] = c.fy * (pixels[i * distance + 1] - c.cy);
            lastStep_[i] = std::numeric_limits<f32>::infinity();
        });
    }

    /// One step for each place. Unless it is sure, places whose steps have begun to grow stay where they are.
    template <bool isSure> void move()
    {
        forEach(count_, [=, this, c = calibration_](std::size_t i) {
            const Position before{x_[i], y_[i]};
            const Lens<f32> lens = lensAt<f32>(c, before);
            const Position next{(startX_[i] - lens.shift.x) / lens.factor, (startY_[i] - lens.shift.y) / lens.factor};
            const f32 length = squaredLength<f32>({next.x - before.x, next.y - before.y});
            const bool isShorter = length < lastStep_[i], goesOn = isShorter & (length > rounding * rounding);
            x_[i] = isSure || isShorter ? next.x : before.x;
            y_[i] = isSure || isShorter ? next.y : before.y;
            lastStep_[i] = goesOn ? length : 0;
        });
    }
    bool isMoving() const
    {
        u32 moving = 0; // any_of would be no vector code
        for (std::size_t i = 0; i < count_; ++i) moving |= lastStep_[i] > 0;
        return moving;
    }

    void write(f32* places, auto distance) const
    {
        forEach(count_, [=, this](std::size_t i) {
            places[i * distance] = x_[i];
            places[i * distance + 1] = y_[i];
        });
    }

private:
    static constexpr f32 rounding = 3e-7f; // the length of steps that come from rounding alone

    const Calibration calibration_;
    const std::size_t count_;
    f32 startX_[mostPoints], startY_[mostPoints], x_[mostPoints], y_[mostPoints];
    f32 lastStep_[mostPoints]; // its squared length, or 0 for a place that stays
};
} // namespace

static void undistort(const Calibration& calibration, const f32* src, auto from, std::size_t count, f32* dst, auto to)
{
    constexpr std::size_t most = Undistortion::mostPoints;
    constexpr int mostSteps = 10;
    for (std::size_t first = 0; first < count; first += most) {
        Undistortion places(calibration, src + first * from, from, std::min(most, count - first));
        places.move<true>();
        places.move<true>();
        for (int step = 2; step < mostSteps && places.isMoving(); ++step) places.move<false>();
        places.write(dst + first * to, to);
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

/// Calls work(from, to) with the distances of the points in floats. Points side by side become vector code.
static void withDistances(u32 srcStride, u32 dstStride, auto work)
{
    constexpr std::integral_constant<std::size_t, 2> packed;
    if (srcStride == 8 && dstStride == 8) work(packed, packed);
    else work(std::size_t(srcStride / 4), std::size_t(dstStride / 4));
}

extern "C" void zelGeomDistortPoint2x1f32C(const Calibration* calibration, const f32* src, f32* dst)
{
    zelGeomDistortPoint2xNf32C(calibration, src, 8, 1, dst, 8);
}
ZEL_SAME(zelGeomDistortPoint2x1f32C, zelGeomDistortPoint2x1f32V)

extern "C" void zelGeomDistortPoint2xNf32C(const Calibration* calibration, const f32* src, u32 srcStride, u32 count, f32* dst,
                                           u32 dstStride)
{
    withDistances(srcStride, dstStride, [=, c = *calibration](auto from, auto to) {
        forEach(count, [=](std::size_t i) {
            const Position moved = distort<f32>(c, {src[i * from], src[i * from + 1]});
            dst[i * to] = moved.x;
            dst[i * to + 1] = moved.y;
        });
    });
}
ZEL_SAME(zelGeomDistortPoint2xNf32C, zelGeomDistortPoint2xNf32V)

extern "C" void zelGeomUndistortPoint2x1f32C(const Calibration* calibration, const f32* src, f32* dst)
{
    zelGeomUndistortPoint2xNf32C(calibration, src, 8, 1, dst, 8);
}
ZEL_SAME(zelGeomUndistortPoint2x1f32C, zelGeomUndistortPoint2x1f32V)

extern "C" void zelGeomUndistortPoint2xNf32C(const Calibration* calibration, const f32* src, u32 srcStride, u32 count, f32* dst,
                                             u32 dstStride)
{
    withDistances(srcStride, dstStride, [=](auto from, auto to) { undistort(*calibration, src, from, count, dst, to); });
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
