// Adds depth images to voxels, each of which holds how far it lies before the surface, and how often it was seen.
#include "vision/core/pixels.h"
#include <array>

using namespace zel;

// Fuses depth images into blocks of voxels that keep a running mean of signed distances and the
// number of samples behind it. The exported function wraps the caller's arrays and runs fuse on
// one block after another. fuse projects the voxels of a row into the image, eight at a time, then
// updates those whose pixel holds a usable depth. The voxels are changed in place, so calls with
// the same voxels build on each other.
struct Voxel { s16 distance, weight; };
struct Camera { f32 focalX, focalY, centreX, centreY; };
struct DepthImage {
    Plane<const f32> pixels;
    u32 width, height;
};

/// A block has 8x8x8 voxels in a grid of 9x9x9.
static void fuse(const zelDepthFusionBlockConfig& block, Voxel* voxels, const DepthImage& depths, const Camera& camera,
                 s32 mostWeight)
{
    static constexpr auto reciprocals = [] {
        std::array<s32, 128> table{};
        for (s32 i = 0; i < 128; ++i) table[i] = 65536 / (i + 1);
        return table;
    }();
    // Keeps weights within the 128 reciprocals. A voxel that reaches the limit stays there, so new
    // samples go on moving its mean.
    mostWeight = std::min(mostWeight, 127);
    const f32 scale = 1 / block.truncation;
    const auto startOf = [&](std::size_t axis, s32 j, s32 k) {
        return block.origin[axis] + f32(j) * block.stepJ[axis] + f32(k) * block.stepK[axis];
    };
    f32 corners[3][3][3];   // 1 / depth at every fourth voxel; for the others it is interpolated
    for (s32 k = 0; k < 3; ++k)
        for (s32 j = 0; j < 3; ++j)
            for (s32 i = 0; i < 3; ++i) corners[k][j][i] = 1 / (startOf(2, 4 * j, 4 * k) + f32(4 * i) * block.stepI[2]);
    // Voxel 6 lies between corners 1 and 2, and 6 % 4 / 4 = 0.5 puts it halfway.
    const auto between = [](f32 a, f32 b, s32 at) { return a + (b - a) * (f32(at % 4) / 4); };

    for (s32 k = 0; k < 8; ++k)
        for (s32 j = 0; j < 8; ++j) {
            f32 inverse[3];
            for (s32 i = 0; i < 3; ++i) {
                const auto at = [&](s32 j) { return between(corners[k / 4][j][i], corners[k / 4 + 1][j][i], k); };
                inverse[i] = between(at(j / 4), at(j / 4 + 1), j);
            }
            const f32 startX = startOf(0, j, k), startY = startOf(1, j, k), startZ = startOf(2, j, k);
            f32 over[8], columns[8], lines[8], z[8], rays[8];
            for (s32 i = 0; i < 4; ++i)
                over[i] = between(inverse[0], inverse[1], i), over[i + 4] = between(inverse[1], inverse[2], i);
#pragma GCC unroll 1   // so that it becomes vector code
            for (s32 i = 0; i < 8; ++i) {
                const f32 x = (startX + f32(i) * block.stepI[0]) * over[i], y = (startY + f32(i) * block.stepI[1]) * over[i];
                columns[i] = camera.centreX + camera.focalX * x, lines[i] = camera.centreY + camera.focalY * y;
                // rays stretches a difference in depth to a length along the line of sight: for x
                // * x + y * y = 0.5 it is 1.2276, where sqrt(1.5) is 1.2247.
                z[i] = startZ + f32(i) * block.stepI[2], rays[i] = 1.002838f + 0.4494898f * (x * x + y * y);
            }
            // These are the steps of the 9x9x9 grid; the ninth voxels along each axis are left as
            // they are.
            Voxel* const row = voxels + 9 * j + 81 * k;
            for (s32 i = 0; i < 8; ++i) {
                const auto within = [](f32 place, u32 size) { return place > -1 && place < f32(size); };   // nor not a number
                if (!within(columns[i], depths.width) || !within(lines[i], depths.height)) continue;
                // The conversion cuts towards zero, so places between -1 and 0 read the first
                // pixel.
                const f32 depth = depths.pixels.row(std::size_t(s32(lines[i])))[s32(columns[i])];
                const f32 distance = (depth - z[i]) * rays[i] * scale;
                // A depth of 0 is no measurement. Voxels further behind the surface than the
                // truncation distance are hidden by it and keep their values.
                if (depth == 0 || !(distance > -1)) continue;
                const s32 sample = s32(std::min(distance, 1.0f) * 32766), weight = std::clamp<s32>(row[i].weight, 0, 127);
                // Mean of the old samples and the new one: distance 1000 of weight 3 and sample
                // 2000 give 5000 * 16384 >> 16 = 1250. The product stays within 32 bits because
                // the reciprocal shrinks as the weight grows.
                row[i].distance = s16((row[i].distance * weight + sample) * reciprocals[weight] >> 16);
                row[i].weight = s16(weight < mostWeight ? weight + 1 : weight);
            }
        }
}

/// Pixels outside the image count as unknown, whatever a block's flags promise.
extern "C" zelStatus zelDepthFusion8x8x8xNs16C(const zelDepthFusionBlockConfig* blocks, s16* voxels, u32 numBlocks,
                                               u32 blockStride, const f32* depthData, u32 depthWidth, u32 depthHeight,
                                               u32 depthStride, const f32* intrinsics, s16 maxWeight)
{
    const Camera camera{intrinsics[0], intrinsics[1], intrinsics[2], intrinsics[3]};
    // blockStride is in bytes, hence the division by the size of an s16.
    for (std::size_t i = 0; i < numBlocks; ++i)
        fuse(blocks[i], reinterpret_cast<Voxel*>(voxels + std::size_t{blocks[i].dataIndex} * (blockStride / 2)),
             {{depthData, depthStride}, depthWidth, depthHeight}, camera, maxWeight);
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelDepthFusion8x8x8xNs16C, zelDepthFusion8x8x8xNs16V)
