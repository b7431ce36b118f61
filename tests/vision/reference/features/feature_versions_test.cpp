// The SIMD versions of functions of points and patches give what the portable ones give, bit for bit.
#include "tests/support/versions.h"
#include "vision/reference/features/descriptor.h"
#include "vision/reference/mathematics/weighted_rows.h"

namespace {
class FeatureVersions : public Versions {
protected:
    static constexpr u32 pointCount = 2200;
    static constexpr f32 pose[12] = {0.8f, -0.6f, 0, 0.1f, 0.6f, 0.8f, 0, -0.2f, 0, 0, 1, -1};

    FeatureVersions()
    {
        std::minstd_rand random;
        std::uniform_real_distribution<f32> between(-1, 1);
        for (u32 i = 0; i < pointCount; ++i) {
            const f32 depth = i % 11 == 0 ? 0.5f : 3 + between(random); // some lie behind the camera
            points.insert(points.end(), {between(random), between(random), depth, between(random), between(random), 0.5f});
            numbers.push_back(u16(random() % pointCount));
        }
    }
    /// As many as the size in turn is wide.
    const zelPointCorrespondenceSet* pairs()
    {
        set_ = {points.data(), points.data() + 3, 6, 6, pointCount, numbers.data(), w};
        return &set_;
    }
    std::vector<f32> points; // x, y, z and a direction
    std::vector<u16> numbers;

private:
    zelPointCorrespondenceSet set_;
};
} // namespace

TEST_F(FeatureVersions, FindTheSameInliers)
{
    static constexpr f32 matrix[9] = {0.9f, 0.1f, 0.2f, -0.1f, 1.1f, -0.3f, 0.2f, -0.1f, 1};
    SAME(zelGeomAffineEvaluatef32, pairs(), matrix, pick(0.9f, 100), d(w, 1), e(1, 1));
    SAME(zelGeomHomographyEvaluatef32, pairs(), matrix, pick(0.9f, 100), d(w, 1), e(1, 1));
    SAME(zelGeomHomographyEvaluatef32_v2, pairs(), matrix, pick(0.9f, 100), d(w, 1), f(w, 1), e(1, 1));
    SAME(zelGeomPoseEvaluatef32, pairs(), pose, pick(0.9f, 100), d(w, 1), e(1, 1));
}

TEST_F(FeatureVersions, SeeTheSamePoints)
{
    std::vector<f32> unused(2 * pointCount);
    SAME(zelGeomPoseEvaluateErrorf32, pairs(), pose, d(2 * w, 1), e(2 * w, 1), unused.data(), f(w, 1));
    SAME(zelGeomPoseEvaluateErrorf32, pairs(), pose, d(2 * w, 1), e(2 * w, 1), f(w, 1), unused.data());

    static constexpr f32 camera[] = {20, 21, 10, 7, 1 / 20.0f, 1 / 21.0f};
    SAME(zelICPJacobianErrorSE3f32, a(20, 15), 20, 15, stride(a), points.data(), w, pose, camera, 900, d(w, 1), e(w, 1),
         f(6 * w, 1));

    static constexpr zelCameraCalibration lens{500, 510, 320, 240, 0.1f, -0.05f, 0.002f, -0.001f};
    points[6 * 5 + 2] = 1; // in the camera itself
    SAME(zelGeomProjectPoint3xNf32, pose, &lens, points.data(), 24, w, d(2, w), e.like(d)(2, w), stride(d), f(w, 1));
}

TEST_F(FeatureVersions, AddUpTheSame)
{
    for (const u32 width : {5, 8, 13, 16, 24, 43})
        SAME(dotProductN, b(width * h, 1), width, h, a(w + width, h), stride(a), width / 2, h / 2, w, d(w, 1));
    SAME(zel::addWeightedWords, pick(-32768, 77), a(w, 1), pick(-32768, 32767, -5), b(w, 1), w, d(w, 1));
}

TEST_F(FeatureVersions, DescribeTheSameBands)
{
    std::minstd_rand random;
    for (std::size_t i = 0; i < 60; ++i) {
        u8 patch[17 * 17];
        for (std::size_t k = 0; k < sizeof patch; ++k)
            patch[k] = i % 2 ? u8(random() >> 8) : (k % 17 + i / 2) % 4 < 2 ? 0 : 255;
        zel::BandColumns portable, simd;
        zel::sumBandSaturatedC(patch, i % 3, portable);
        zel::sumBandSaturatedV(patch, i % 3, simd);
        ASSERT_EQ(std::memcmp(portable, simd, sizeof simd), 0) << i;
    }
}

TEST_F(FeatureVersions, AlignImagesAlike)
{
    const std::vector<u16> spans = {0, 9999, 1, 9999, 0, 9999, 3, 100};
    std::vector<s16> slopes(8 * pointCount);
    std::ranges::generate(slopes, [random = std::minstd_rand()]() mutable { return s16(random() >> 8); });
    u32 count;
    SAME(zelJacobianSE2f32, a(8 * w, 1), spans.data(), b(8 * w, 1), c(8 * w, 1), slopes.data(), 2 * w, 4, 2 * w, d(9, 1),
         e(3, 1), f(1, 1), &count);
}

TEST_F(FeatureVersions, TurnAndScaleAlike)
{
    SAME(zelCopyRotated17x17u8, a(25 * 25, 1), d(17 * 17, 1), 13 * w);
    SAME(zelVecNormalize36s8f32, a(36, h), stride(a), b(h, 1), h, 0.3f, d(36 * h, 1), c(1, 1));
}
