// Adds depth images to voxels, each of which holds how far it lies before the surface, and how often it was seen.
#pragma once
#include "vision/core/pixels.h"
#include <algorithm>
#include <limits>

namespace zel::fusion {

struct Voxel {
    s16 distance, weight;
};
struct Camera {
    f32 focalX, focalY, centreX, centreY;
};
struct DepthImage {
    Plane<const f32> pixels;
    u32 width, height;
};

/// How the camera sees a row of voxels: where in the image, how deep, and how much longer than that the ray is.
struct RowInView {
    f32 columns[8], lines[8], z[8], rays[8];
};

inline constexpr s32 largestWeight = 127;
inline constexpr f32 farthest = 32766; // the distance of a voxel that lies the whole truncation before the surface, or more

/// Whether the whole grid of a block lies before the camera.
inline bool isBeforeCamera(const zelDepthFusionBlockConfig& block)
{
    const auto least = [](const f32* step) { return 8 * std::min(step[2], 0.0f); };
    return block.origin[2] + least(block.stepI) + least(block.stepJ) + least(block.stepK) > 0;
}

/// A block has 8x8x8 voxels in a grid of 9x9x9. Those that don't lie before the camera are not seen.
template <auto updateRow>
void fuse(const zelDepthFusionBlockConfig& block, Voxel* voxels, const DepthImage& depths, const Camera& camera, s32 mostWeight)
{
    mostWeight = std::min(mostWeight, largestWeight);
    const f32 scale = 1 / block.truncation;
    const auto startOf = [&](std::size_t axis, s32 j, s32 k) {
        return block.origin[axis] + f32(j) * block.stepJ[axis] + f32(k) * block.stepK[axis];
    };
    f32 corners[3][3][3]; // 1 / depth at every fourth voxel; for the others it is interpolated
    for (s32 k = 0; k < 3; ++k)
        for (s32 j = 0; j < 3; ++j)
            for (s32 i = 0; i < 3; ++i) corners[k][j][i] = 1 / (startOf(2, 4 * j, 4 * k) + f32(4 * i) * block.stepI[2]);
    const auto between = [](f32 a, f32 b, s32 at) { return a + (b - a) * (f32(at % 4) / 4); };
    const bool isBefore = isBeforeCamera(block);

    for (s32 k = 0; k < 8; ++k)
        for (s32 j = 0; j < 8; ++j) {
            f32 inverse[3];
            for (s32 i = 0; i < 3; ++i) {
                const auto at = [&](s32 j) { return between(corners[k / 4][j][i], corners[k / 4 + 1][j][i], k); };
                inverse[i] = between(at(j / 4), at(j / 4 + 1), j);
            }
            const f32 startX = startOf(0, j, k), startY = startOf(1, j, k), startZ = startOf(2, j, k);
            f32 over[8];
            RowInView seen;
            for (s32 i = 0; i < 4; ++i) {
                over[i] = between(inverse[0], inverse[1], i);
                over[i + 4] = between(inverse[1], inverse[2], i);
            }
            for (s32 i = 0; i < 8 && !isBefore; ++i) { // 1 / depth has a pole here, across which nothing can be interpolated
                const f32 z = startZ + f32(i) * block.stepI[2];
                over[i] = z > 0 ? 1 / z : std::numeric_limits<f32>::quiet_NaN(); // which lies in no image
            }
#pragma GCC unroll 1 // so that it becomes vector code
            for (s32 i = 0; i < 8; ++i) {
                const f32 x = (startX + f32(i) * block.stepI[0]) * over[i], y = (startY + f32(i) * block.stepI[1]) * over[i];
                seen.columns[i] = camera.centreX + camera.focalX * x;
                seen.lines[i] = camera.centreY + camera.focalY * y;
                seen.z[i] = startZ + f32(i) * block.stepI[2];
                seen.rays[i] = 1.002838f + 0.4494898f * (x * x + y * y);
            }
            updateRow(voxels + 9 * j + 81 * k, seen, depths, scale, mostWeight);
        }
}

/// Pixels outside the image count as unknown, whatever a block's flags promise.
template <auto updateRow>
zelStatus fuseBlocks(const zelDepthFusionBlockConfig* blocks, s16* voxels, u32 numBlocks, u32 blockStride,
                     const DepthImage& depths, const f32* intrinsics, s16 maxWeight)
{
    if (depths.width == 0 || depths.height == 0) return ZELVI_SUCCESS; // places down to -1 count as the first pixel
    const Camera camera{intrinsics[0], intrinsics[1], intrinsics[2], intrinsics[3]};
    for (std::size_t i = 0; i < numBlocks; ++i) {
        s16* const first = voxels + std::size_t{blocks[i].dataIndex} * (blockStride / 2);
        fuse<updateRow>(blocks[i], reinterpret_cast<Voxel*>(first), depths, camera, maxWeight);
    }
    return ZELVI_SUCCESS;
}

} // namespace zel::fusion
