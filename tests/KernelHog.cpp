// The kernels for histograms of directions.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/tensor.h"
#include "kernels.h"
#include <cmath>
#include <random>

using namespace tvk::openvx;

namespace {

struct KernelHog : KernelTest {
    vx_tensor tensor(vx_enum type, std::vector<vx_size> sizes)
    {
        return vxCreateTensor(context, sizes.size(), sizes.data(), type, 0);
    }
    template <class T> static std::vector<T> elementsOf(vx_tensor handle)
    {
        const Tensor& t = *object(handle);
        const T* const first = reinterpret_cast<const T*>(t.storage.data());
        return {first, first + t.storage.size() / sizeof(T)};
    }
    /// The whole way from an image to its features, on all targets.
    void check(vx_image picture, const vx_hog_t& settings);
};

/// Row by row, from the definition.
struct Expected {
    Expected(const Image& in, const vx_hog_t& s)
        : across((in.width + u32(s.cell_width) - 1) / u32(s.cell_width)),
          down((in.height + u32(s.cell_height) - 1) / u32(s.cell_height)), magnitudes(across * down),
          histograms(across * down * u32(s.num_bins)), features((across - 1) * (down - 1) * u32(s.num_bins))
    {
        const u32 bins = u32(s.num_bins), cellWidth = u32(s.cell_width), cellHeight = u32(s.cell_height);
        const auto at = [&](s32 x, s32 y) {
            return *in.planes[0].at(u32(std::clamp(x, 0, s32(in.width) - 1)), u32(std::clamp(y, 0, s32(in.height) - 1)));
        };
        for (s32 y = 0; y < s32(in.height); ++y)
            for (s32 x = 0; x < s32(in.width); ++x) {
                const s32 dx = at(x + 1, y) - at(x - 1, y), dy = at(x, y + 1) - at(x, y - 1);
                const f64 angle = std::atan2(dy, dx) / M_PI * 180;
                const u32 cell = u32(y) / cellHeight * across + u32(x) / cellWidth;
                const u32 bin = u32((angle < 0 ? angle + 360 : angle) * bins / 360);
                const s32 length = s32(std::hypot(dx, dy) / (cellWidth * cellHeight));
                magnitudes[cell] = s16(magnitudes[cell] + length);
                histograms[cell * bins + bin] = s8(histograms[cell * bins + bin] + length);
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
                        feature = s16(feature + s32(std::min(histograms[cell * bins + bin] / norm, s.threshold)));
                }
    }
    u32 across, down;
    std::vector<s16> magnitudes;
    std::vector<s8> histograms;
    std::vector<s16> features;
};

void KernelHog::check(vx_image picture, const vx_hog_t& s)
{
    const Expected expected(*object(picture), s);
    const vx_size across = expected.across, down = expected.down, bins = vx_size(s.num_bins);
    const vx_tensor magnitudes = tensor(VX_TYPE_INT16, {across, down}), histograms = tensor(VX_TYPE_INT8, {bins, across, down});
    const vx_tensor features = tensor(VX_TYPE_INT16, {bins, across - 1, down - 1});
    everywhere(
        [&] { return vxuHOGCells(context, picture, s.cell_width, s.cell_height, s.num_bins, magnitudes, histograms); },
        [&](vx_graph graph) {
            return vxHOGCellsNode(graph, picture, s.cell_width, s.cell_height, s.num_bins, magnitudes, histograms);
        },
        [&] {
            EXPECT_EQ(elementsOf<s16>(magnitudes), expected.magnitudes);
            EXPECT_EQ(elementsOf<s8>(histograms), expected.histograms);
        });
    everywhere([&] { return vxuHOGFeatures(context, picture, magnitudes, histograms, &s, sizeof s, features); },
               [&](vx_graph graph) {
                   return vxHOGFeaturesNode(graph, picture, magnitudes, histograms, &s, sizeof s, features);
               },
               [&] { EXPECT_EQ(elementsOf<s16>(features), expected.features); });
}

} // namespace

TEST_F(KernelHog, CellsAndTheirBlocks)
{
    std::mt19937 random;
    for (const u32 width : {65u, 64u}) {   // a column more than whole cells; one that the DSP takes
        const vx_image picture = image<u8>(width, 22, VX_DF_IMAGE_U8, 0);
        for (u32 y = 0; y < 22; ++y)
            for (u32 x = 0; x < width; ++x) at<u8>(picture, x, y) = u8(random());
        check(picture, {8, 2, 16, 4, 8, 9, 64, 16, 8, 0.9f});
        check(picture, {1, 1, 2, 1, 1, 4, 1, 1, 1, 100});   // sums that lose their upper bits
        check(picture, {4, 3, 4, 6, 1, 1, 1, 1, 1, 0.5f});
    }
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
