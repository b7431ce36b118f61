// The kernels for histograms of directions.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"
#include <cmath>

using namespace tvk::openvx;

namespace {

/// Row by row, from the definition.
struct Expected {
    Expected(const u8* pixels, u32 width, u32 height, const vx_hog_t& s, f32 one = 1)
        : across((width + u32(s.cell_width) - 1) / u32(s.cell_width)),
          down((height + u32(s.cell_height) - 1) / u32(s.cell_height)), magnitudes(across * down),
          histograms(across * down * u32(s.num_bins)), features((across - 1) * (down - 1) * u32(s.num_bins))
    {
        const u32 bins = u32(s.num_bins), cellWidth = u32(s.cell_width), cellHeight = u32(s.cell_height);
        const auto at = [&](s32 x, s32 y) {
            return pixels[std::clamp(y, 0, s32(height) - 1) * s32(width) + std::clamp(x, 0, s32(width) - 1)];
        };
        for (s32 y = 0; y < s32(height); ++y)
            for (s32 x = 0; x < s32(width); ++x) {
                const s32 dx = at(x + 1, y) - at(x - 1, y), dy = at(x, y + 1) - at(x, y - 1);
                const f64 angle = std::atan2(dy, dx) / M_PI * 180;
                const u32 cell = u32(y) / cellHeight * across + u32(x) / cellWidth;
                const u32 bin = u32((angle < 0 ? angle + 360 : angle) * bins / 360);
                const s32 length = s32(std::hypot(dx, dy) / (cellWidth * cellHeight));
                magnitudes[cell] = s16(std::min(magnitudes[cell] + length, 32767));
                histograms[cell * bins + bin] = s8(std::min(histograms[cell * bins + bin] + length, 127));
            }
        for (u32 y = 0; y + 1 < down; ++y)
            for (u32 x = 0; x + 1 < across; ++x)
                for (u32 bin = 0; bin < bins; ++bin) {
                    f32 sum = 0;
                    std::vector<u32> cells;
                    for (u32 v = 0; v < u32(s.block_height / s.cell_height); ++v)
                        for (u32 u = 0; u < u32(s.block_width / s.cell_width); ++u) cells.push_back((y + v) * across + x + u);
                    for (u32 cell : cells) sum += f32(magnitudes[cell] * magnitudes[cell]);
                    const f32 norm = std::sqrt(sum + 1e-14f);
                    s16& feature = features[(y * (across - 1) + x) * bins + bin];
                    for (u32 cell : cells)
                        feature = s16(feature + s32(std::min(histograms[cell * bins + bin] / norm, s.threshold) * one));
                }
    }
    u32 across, down;
    std::vector<s16> magnitudes;
    std::vector<s8> histograms;
    std::vector<s16> features;
};

template <class T> std::vector<f32> floats(const std::vector<T>& values) { return {values.begin(), values.end()}; }

struct KernelHogOfParts : VendorKernelTest {};

struct KernelHog : KernelTest {
    vx_tensor tensor(vx_enum type, std::vector<vx_size> sizes, vx_int8 fixedPointPosition = 0)
    {
        return vxCreateTensor(context, sizes.size(), sizes.data(), type, fixedPointPosition);
    }
};

} // namespace

TEST_F(KernelHogOfParts, CellsAndTheirBlocks)
{
    constexpr u32 h = 22;
    for (const u32 w : {65, 64}) // the first one has a column more than whole cells
        for (const vx_hog_t& s : {vx_hog_t{8, 2, 16, 4, 8, 9, 64, 16, 8, 0.9f},
                                  {4, 3, 4, 6, 1, 1, 1, 1, 1, 0.5f},
                                  {1, 1, 2, 1, 1, 4, 1, 1, 1, 100}}) { // sums that end at their limit
            std::vector<u8> noise(w * h);
            for (u8& pixel : noise) pixel = u8(random_());
            const Expected e(noise.data(), w, h, s);
            const u32 cells = u32(e.magnitudes.size()), bins = cells * u32(s.num_bins);
            check({
                {"cells",
                 {image(U008, w, h)},
                 {tensor(VX_TYPE_INT16, cells), tensor(VX_TYPE_INT8, bins)},
                 KERNEL_CALLS(vxHOGCellsNode, vxuHOGCells, o[0], s.cell_width, s.cell_height, s.num_bins, o[1], o[2]),
                 EXPECTED_WORK(const Expected own(p[0], w, h, s); std::ranges::copy(own.magnitudes, static_cast<s16*>(p[1]));
                               std::ranges::copy(own.histograms, static_cast<s8*>(p[2])))},
                {"features",
                 {image(U008, w, h), tensor(VX_TYPE_INT16, cells, floats(e.magnitudes)),
                  tensor(VX_TYPE_INT8, bins, floats(e.histograms))},
                 {tensor(VX_TYPE_INT16, u32(e.features.size()))},
                 KERNEL_CALLS(vxHOGFeaturesNode, vxuHOGFeatures, o[0], o[1], o[2], &s, sizeof s, o[3]),
                 EXPECTED_WORK(std::ranges::copy(e.features, static_cast<s16*>(p[3])))},
            });
        }
}

/// With the usual threshold all features are parts of 1.
TEST_F(KernelHog, FeaturesHaveTheFixedPointPositionOfTheirTensor)
{
    constexpr u32 side = 64;
    const vx_image picture = image<u8>(side, side, VX_DF_IMAGE_U8, 0);
    for (u32 y = 0; y < side; ++y)
        for (u32 x = 0; x < side; ++x) at<u8>(picture, x, y) = (x / 9 + y / 13) % 2 ? 230 : 20;
    const vx_hog_t settings = {8, 8, 16, 16, 8, 9, 64, 64, 8, 0.2f};
    const Expected expected(object(picture)->storage.data(), side, side, settings, 256);
    const vx_tensor magnitudes = tensor(VX_TYPE_INT16, {8, 8}), histograms = tensor(VX_TYPE_INT8, {9, 8, 8});
    const vx_tensor features = tensor(VX_TYPE_INT16, {9, 7, 7}, 8);
    ASSERT_EQ(vxuHOGCells(context, picture, 8, 8, 9, magnitudes, histograms), VX_SUCCESS);
    ASSERT_EQ(vxuHOGFeatures(context, picture, magnitudes, histograms, &settings, sizeof settings, features), VX_SUCCESS);
    std::vector<s16> found(expected.features.size());
    std::memcpy(found.data(), object(features)->storage.data(), found.size() * sizeof(s16));
    EXPECT_EQ(found, expected.features);
    EXPECT_GT(std::ranges::max(found), 50);
}

TEST_F(KernelHog, RefusesWhatDoesNotFit)
{
    const vx_image picture = image<u8>(65, 16, VX_DF_IMAGE_U8, 0);
    const vx_tensor magnitudes = tensor(VX_TYPE_INT16, {9, 2}), histograms = tensor(VX_TYPE_INT8, {4, 9, 2});
    const vx_tensor features = tensor(VX_TYPE_INT16, {4, 8});
    const auto cells = [&](s32 width, s32 height, s32 bins, vx_tensor m, vx_tensor h) {
        return vxuHOGCells(context, picture, width, height, bins, m, h);
    };
    EXPECT_EQ(cells(8, 8, 4, magnitudes, histograms), VX_SUCCESS);
    EXPECT_EQ(cells(0, 8, 4, magnitudes, histograms), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(cells(8, 8, -4, magnitudes, histograms), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(cells(8, 8, 4, tensor(VX_TYPE_INT16, {8, 2}), histograms), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(cells(8, 8, 5, magnitudes, histograms), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(cells(8, 8, 4, magnitudes, tensor(VX_TYPE_UINT8, {4, 9, 2})), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(cells(8, 8, 4, magnitudes, nullptr), VX_ERROR_INVALID_REFERENCE);

    const auto run = [&](const vx_hog_t* settings, vx_tensor m, vx_tensor f) {
        return vxuHOGFeatures(context, picture, m, histograms, settings, sizeof *settings, f);
    };
    const vx_hog_t good = {8, 8, 16, 16, 8, 4, 64, 16, 8, 1}, large = {8, 8, 17, 16, 8, 4, 64, 16, 8, 1};
    EXPECT_EQ(run(&good, magnitudes, features), VX_SUCCESS);
    EXPECT_EQ(run(&large, magnitudes, features), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(run(&good, magnitudes, tensor(VX_TYPE_INT16, {4, 7})), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(run(&good, histograms, features), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(run(nullptr, magnitudes, features), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxHOGFeaturesNode(nullptr, picture, magnitudes, histograms, nullptr, 0, features), nullptr);

    const vx_graph graph = newGraph();
    EXPECT_NE(vxHOGCellsNode(graph, picture, 8, 8, 5, magnitudes, histograms), nullptr);
    EXPECT_NE(vxVerifyGraph(graph), VX_SUCCESS);
}
