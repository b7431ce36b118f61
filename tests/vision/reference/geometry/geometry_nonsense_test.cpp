// Arguments that make no sense. Every function returns, and the address sanitizer sees what it reads and writes.
#include "vision/core/rows.h"
#include <cmath>
#include <gtest/gtest.h>
#include <memory>
#include <random>

/// So many elements, and nothing behind them. Floats are among the numbers that no caller should send.
template <class T> class Wild {
public:
    explicit Wild(std::size_t count) : elements_(new T[count])
    {
        static std::minstd_rand random;
        const f32 numbers[] = {std::nanf(""), 1e9f, -1e9f, 1e30f, -1e30f, 0, 1, -0.5f, 3.75f};
        for (std::size_t i = 0; i < count; ++i)
            elements_[i] = std::is_integral_v<T> ? T(random() >> 4) : T(numbers[random() % std::size(numbers)]);
    }
    operator T*() const { return elements_.get(); }

private:
    std::unique_ptr<T[]> elements_;
};
using Bytes = Wild<u8>;
using Floats = Wild<f32>;

/// Calls both versions.
#define CALL_C_AND_V(function, ...) \
    do {                            \
        function##C(__VA_ARGS__);   \
        function##V(__VA_ARGS__);   \
    } while (false)

/// Images of w x h pixels, and results of u x v.
static void (*const images[])(u32 w, u32 h, u32 u, u32 v) = {
    [](u32 w, u32 h, u32, u32) {
        CALL_C_AND_V(zelScaleDownBy2Gaussian3x3u8, Bytes(w * h), w, h, w, Bytes((w + 1) / 2 * ((h + 1) / 2)), (w + 1) / 2);
        CALL_C_AND_V(zelScaleDownBy2Gaussian5x5u8, Bytes(w * h), w, h, Bytes(w / 2 * (h / 2)));
        CALL_C_AND_V(zelScaleDownBy2Gaussian5x5u8_v2, Bytes(w * h), w, h, w, Bytes((w + 1) / 2 * ((h + 1) / 2)), (w + 1) / 2);
        CALL_C_AND_V(zelScaleDownBy2Gaussian5x5f32, Floats(w * h), w, h, Floats(w / 2 * (h / 2)));
        CALL_C_AND_V(zelScaleDownBy2u8, Bytes(w * h), w, h, w, Bytes(w / 2 * (h / 2)), w / 2);
        CALL_C_AND_V(zelScaleDownBy4u8, Bytes(w * h), w, h, w, Bytes(w / 4 * (h / 4)), w / 4);
        CALL_C_AND_V(zelScaleDown3To2u8, Bytes(w * h), w, h, w, Bytes(w / 3 * (h / 3) * 4), w / 3 * 2);
        CALL_C_AND_V(zelScaleUpBy2Gaussian5x5u8, Bytes(w * h), w, h, w, Bytes(4 * w * h), 2 * w);
    },
    [](u32 w, u32 h, u32 u, u32 v) {
        for (u32 i = 0; i < 4; ++i)
            CALL_C_AND_V(zelScaleu8_v2, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u, zelInterpolationType(i), zelBorderType(i),
                         9);
        CALL_C_AND_V(zelScaleDownu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        CALL_C_AND_V(zelScaleDownNNu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        CALL_C_AND_V(zelScaleDownBLu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        CALL_C_AND_V(zelScaleUpPolyu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        CALL_C_AND_V(zelScaleUpPolyInterleaveu8, Bytes(2 * w * h), w, h, 2 * w, Bytes(2 * u * v), u, v, 2 * u);
        zelScaleDownMNu8C(Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        zelScaleDownMNInterleaveu8C(Bytes(2 * w * h), w, h, 2 * w, Bytes(2 * u * v), u, v, 2 * u);
    },
    [](u32 w, u32 h, u32 u, u32 v) {
        for (u32 i = 0; i < 12; ++i) {
            CALL_C_AND_V(zelWarpPerspectiveu8_v4, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u, Floats(9),
                         zelInterpolationType(i % 4), zelBorderType(i / 4), 9);
            CALL_C_AND_V(zelRemapu8_v2, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u, Floats(u * v), Floats(u * v), 4 * u,
                         zelInterpolationType(i % 4), zelBorderType(i / 4), 9);
        }
        CALL_C_AND_V(zel3ChannelWarpPerspectiveu8, Bytes(3 * w * h), w, h, Bytes(3 * u * v), u, v, Floats(9));
        for (u32 i = 0; i < 3; ++i)
            CALL_C_AND_V(zelTransformAffineClippedu8_v3, Bytes(w * h), w, h, w, Floats(6), Bytes(u * v), u, v, u,
                         Wild<u32>(2 * v), zelInterpolationType(i), zelBorderType(i), 9);
        CALL_C_AND_V(zel3ChannelTransformAffineClippedBCu8, Bytes(3 * w * h), w, h, 3 * w, Floats(6), Bytes(3 * u * v), u, v,
                     3 * u, Wild<u32>(2 * v));
        CALL_C_AND_V(zelTransformAffineu8_v2, Bytes(w * h), w, h, w, Floats(2), Floats(4), Bytes(u * v), s32(u), s32(v), u);
        CALL_C_AND_V(zelTransformAffine8x8u8, Bytes(w * h), w, h, w, Wild<s32>(2), Wild<s32>(4), Bytes(64), 8);
        const Floats x(u * v), y(u * v);
        CALL_C_AND_V(zelRemapRGBA8888BLu8, Bytes(4 * w * h), w, h, 4 * w, Bytes(4 * u * v), u, v, 4 * u, x, y, 4 * u);
        CALL_C_AND_V(zelRemapRGBA8888NNu8, Bytes(4 * w * h), w, h, 4 * w, Bytes(4 * u * v), u, v, 4 * u, x, y, 4 * u);
    },
};

TEST(GeometryNonsense, TouchesNothingOutsideImages)
{
    for (const auto call : images)
        for (const u32 w : {0, 1, 2, 3, 5, 130})
            for (const u32 h : {0, 1, 2, 3, 7})
                for (const u32 u : {0, 1, 2, 5, 131})
                    for (const u32 v : {0, 1, 2, 5}) call(w, h, u, v);
}

/// So many correspondences, all of them used.
static void callWithPoints(u16 count)
{
    const Floats from(3 * count), to(2 * count), camera(8), pose(12),
        results[] = {Floats(2 * count), Floats(2 * count), Floats(count), Floats(count)};
    const Wild<u16> indices(count), inliers(count);
    for (u16 i = 0; i < count; ++i) indices[i] = i;
    const zelPointCorrespondenceSet set{from, to, 3, 2, count, indices, count};
    u32 number;
    CALL_C_AND_V(zelGeomAffineFitf32, &set, Floats(9));
    CALL_C_AND_V(zelGeomAffineEvaluatef32, &set, Floats(6), 1, inliers, &number);
    CALL_C_AND_V(zelGeomHomographyEvaluatef32_v2, &set, Floats(9), 1e30f, inliers, results[2], &number);
    CALL_C_AND_V(zelGeom3PointPoseEstimatef32, &set, Floats(48), &number);
    CALL_C_AND_V(zelGeomPoseEvaluatef32, &set, pose, 1e30f, inliers, &number);
    CALL_C_AND_V(zelGeomPoseEvaluateErrorf32, &set, pose, results[0], results[1], results[2], results[3]);
    CALL_C_AND_V(zelGeomPoseOptimizeGNf32, results[0], results[1], results[2], results[3], count, Floats(12));
    CALL_C_AND_V(zelGeomPoseRefineGNf32, &set, 3, 9, 0, pose, Floats(12));
    for (const s32 mode : {0, 1}) {
        zelGeomHomographyFitf32_v2C(&set, Floats(9), mode);
        zelGeomHomographyRobustFitf32_v2C(&set, Floats(9), 1, mode);
    }
    zelGetPerspectiveTransformf32C(Floats(8), Floats(8), Floats(9));
    const auto calibration = reinterpret_cast<const zelCameraCalibration*>(static_cast<f32*>(camera));
    CALL_C_AND_V(zelGeomUndistortPoint2xNf32, calibration, to, 8, count, results[0], 8);
    CALL_C_AND_V(zelGeomProjectPoint3xNf32, pose, calibration, from, 12, count, results[0], results[1], 8, Wild<u32>(count));
}

TEST(GeometryNonsense, TouchesNothingBesidePoints)
{
    for (int i = 0; i < 2; ++i)
        for (const u16 count : {0, 2, 3, 4, 5, 6, 30}) callWithPoints(count);
}

TEST(GeometryNonsense, TouchesNothingOutsideDepthImages)
{
    for (int i = 0; i < 20; ++i)
        for (const u32 w : {0, 1, 2, 130})
            for (const u32 h : {0, 1, 4}) {
                const Floats depths(w * h), results(w * h);
                CALL_C_AND_V(zelRegisterDepthImagef32, depths, w, h, 4 * w, Floats(9), Floats(9), Floats(9), Floats(3), results,
                             4 * w);
                CALL_C_AND_V(zelConvertDepthImageToPointCloudf32, depths, w, h, 4 * w, Floats(9), Floats(3 * w * h), 12 * w);
                CALL_C_AND_V(zelUndistortDisparityConvertDepthf32, depths, w, h, 4 * w, Bytes(w * h), w, Floats(w * h), 4 * w,
                             1, Floats(2), Floats(2), results, 4 * w);
                CALL_C_AND_V(zelICPJacobianErrorSE3f32, Wild<u16>(w * h), w, h, 2 * w, Floats(60), 10, Floats(12), Floats(6),
                             1e30f, Floats(10), Floats(10), Floats(60));
                u32 pixels;
                CALL_C_AND_V(zelJacobianSE2f32, Bytes(w * h), Wild<u16>(2 * h), Bytes(w * h), Wild<s16>(w * h),
                             Wild<s16>(w * h), w, h, w, Floats(9), Floats(3), Floats(1), &pixels);
            }
}
