// Depth images in voxels, one voxel after the other.
#include "vision/reference/geometry/depth_fusion.h"
#include <array>

using namespace zel;
using namespace zel::fusion;

static void updateRow(Voxel* row, const RowInView& seen, const DepthImage& depths, f32 scale, s32 mostWeight)
{
    // The average below divides by weight + 1. These fractions of 65536 make that a product and a
    // shift.
    static constexpr auto reciprocals = [] {
        std::array<s32, 128> table{};
        for (s32 i = 0; i < 128; ++i) table[i] = 65536 / (i + 1);
        return table;
    }();
    for (s32 i = 0; i < 8; ++i) {
        const auto within = [](f32 place, u32 size) { return place > -1 && place < f32(size); }; // false for NaN
        if (!within(seen.columns[i], depths.width) || !within(seen.lines[i], depths.height)) continue;
        const f32 depth = depths.pixels.row(std::size_t(s32(seen.lines[i])))[s32(seen.columns[i])];
        const f32 distance = (depth - seen.z[i]) * seen.rays[i] * scale;
        // A depth of 0 is unknown. Voxels a whole truncation or more behind the surface keep their
        // values, and the negated test also drops NaN.
        if (depth == 0 || !(distance > -1)) continue;
        // The clamp keeps `weight` a valid index of the table, whatever the voxel holds.
        const s32 sample = s32(std::min(distance, 1.0f) * farthest), weight = std::clamp<s32>(row[i].weight, 0, largestWeight);
        // Distance 1000 with weight 1 and sample 3000 gives 4000 * 32768 >> 16 = 2000. The product
        // fits in 32 bits because the reciprocal shrinks as the weight grows.
        row[i].distance = s16((row[i].distance * weight + sample) * reciprocals[weight] >> 16);
        row[i].weight = s16(weight < mostWeight ? weight + 1 : weight);
    }
}

extern "C" zelStatus zelDepthFusion8x8x8xNs16C(const zelDepthFusionBlockConfig* blocks, s16* voxels, u32 numBlocks,
                                               u32 blockStride, const f32* depthData, u32 depthWidth, u32 depthHeight,
                                               u32 depthStride, const f32* intrinsics, s16 maxWeight)
{
    return fuseBlocks<updateRow>(blocks, voxels, numBlocks, blockStride, {{depthData, depthStride}, depthWidth, depthHeight},
                                 intrinsics, maxWeight);
}
ZEL_NEON(zelDepthFusion8x8x8xNs16C, zelDepthFusion8x8x8xNs16V)
