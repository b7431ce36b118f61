// Kernels that describe an image with numbers.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/distribution.h"
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"
#include "vision/reference/mathematics/math.h"
#include <map>

using namespace tvk::openvx;

using KernelStatistics = KernelTest;

struct KernelStatisticsOfParts : VendorKernelTest {};

TEST_F(KernelStatisticsOfParts, AreRightEverywhere)
{
    for (const auto& [w, h] : {std::pair<u32, u32>{104, 24}, {37, 13}}) {
        const auto count = [=](const Packed* p) {
            u32* const counts = p[1];
            std::fill_n(counts, 20, 0);
            for (u32 i = 0; i < w * h; ++i)
                if (const u32 value = static_cast<u8*>(p[0])[i]; value >= 10 && value < 210) ++counts[(value - 10) / 10];
        };
        const auto measure = [=](const Packed* p) {
            f32 variance;
            std::memset(p[1], 0, 8);
            std::memset(p[2], 0, 8);
            zelImageIntensityStats_v2C(p[0], w, 0, 0, w, h, p[1], &variance, ZELVI_VARIANCE_BIASED);
            *static_cast<f32*>(p[2]) = zel::root(variance);
        };
        const auto measureNow = [](vx_context context, const AnyHandle* o) {
            f32 values[2] = {};
            const vx_status status = vxuMeanStdDev(context, o[0], values, values + 1);
            for (u32 i : {0, 1}) object(static_cast<vx_scalar>(o[i + 1]))->set(values[i]);
            return status;
        };
        check({
            {"histogram",
             {image(U008, w, h)},
             {distribution(20)},
             KERNEL_CALLS(vxHistogramNode, vxuHistogram, o[0], o[1]),
             count},
            {"mean",
             {image(U008, w, h)},
             {scalar(VX_TYPE_FLOAT32), scalar(VX_TYPE_FLOAT32)},
             [](vx_graph graph, const AnyHandle* o) { return vxMeanStdDevNode(graph, o[0], o[1], o[2]); },
             measureNow,
             measure},
        });
    }
}

ZEL_API u32 histogramu8(contextMode mode, const u8* src, u32 srcStride, u32 xBegin, u32 yBegin, u32 width, u32 height,
                        s32 offset, u32 range, u32 numBins, s32* histogram);

TEST_F(KernelStatistics, CountValues)
{
    const vx_image picture = image<u8>(24, 3, VX_DF_IMAGE_U8, 109);
    at<u8>(picture, 0, 0) = 9;
    at<u8>(picture, 1, 0) = 110;
    at<u8>(picture, 23, 2) = 15;
    const struct {
        vx_size bins;
        s32 offset;
        u32 range;
        std::map<u32, u32> counts;
    } cases[] = {
        {256, 0, 256, {{9, 1}, {15, 1}, {109, 69}, {110, 1}}},
        {10, 10, 100, {{0, 1}, {9, 69}}},
        {5, -10, 5, {}},
        {20, -100, 200, {{10, 1}, {11, 1}}},
    };
    for (const auto& test : cases) {
        const vx_distribution distribution = vxCreateDistribution(context, test.bins, test.offset, test.range);
        const std::span bins(reinterpret_cast<u32*>(object(distribution)->storage.data()), test.bins);
        std::fill(bins.begin(), bins.end(), 7);
        everywhere([&] { return vxuHistogram(context, picture, distribution); },
                   [&](vx_graph graph) { return vxHistogramNode(graph, picture, distribution); },
                   [&] {
                       std::map<u32, u32> counts;
                       for (u32 i = 0; i < test.bins; ++i)
                           if (bins[i]) counts[i] = bins[i];
                       EXPECT_EQ(counts, test.counts) << test.bins;
                   });
    }
    const u8 pixel = 0;
    s32 untouched = 7;
    EXPECT_EQ(histogramu8(modeCpu, &pixel, 1, 0, 0, 1, 1, 0, 256, 0, &untouched), ZELVI_SUCCESS); // without bins
    EXPECT_EQ(untouched, 7);
}

TEST_F(KernelStatistics, MeasureTheValidRegionAsNodesAndAllAtOnce)
{
    const vx_image picture = vxCreateImage(context, 64, 64, VX_DF_IMAGE_U8), flat = image<u8>(64, 64, VX_DF_IMAGE_U8, 50);
    for (u32 i = 0; i < 64 * 64; ++i) at<u8>(picture, i % 64, i / 64) = i % 64 < 32 ? i % 2 * 100 : 200 - i % 2 * 100;
    object(picture)->setValidRegion({0, 8, 32, 16});
    const vx_scalar mean = scalar(VX_TYPE_FLOAT32, 0.0f), deviation = scalar(VX_TYPE_FLOAT32, 0.0f);
    struct Measures {
        f32 mean, deviation;
    };
    const struct {
        vx_image image;
        Measures whole, valid;
    } cases[] = {{picture, {100, 70.71068f}, {50, 50}}, {flat, {50, 0}, {50, 0}}};
    for (const auto& test : cases) {
        Measures expected;
        everywhere(
            [&] {
                expected = test.whole;
                f32 values[2];
                const vx_status status = vxuMeanStdDev(context, test.image, values, values + 1);
                object(mean)->set(values[0]);
                object(deviation)->set(values[1]);
                return status;
            },
            [&](vx_graph graph) {
                expected = test.valid;
                return vxMeanStdDevNode(graph, test.image, mean, deviation);
            },
            [&] {
                EXPECT_EQ(object(mean)->getValue<f32>(), expected.mean);
                EXPECT_NEAR(object(deviation)->getValue<f32>(), expected.deviation, 1e-4);
            });
    }
    f32 value;
    EXPECT_EQ(vxuMeanStdDev(context, flat, &value, nullptr), ZELVI_ERROR_BAD_PARAMETER);
}
