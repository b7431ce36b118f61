// Depth images in voxels.
#include "tests/support/on_dsp.h"
#include "vision/core/rows.h"
#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

static std::minstd_rand randomBits;

struct Voxel {
    s16 distance = 0, weight = 0;
    bool operator==(const Voxel&) const = default;
};
static std::ostream& operator<<(std::ostream& out, Voxel v) { return out << v.distance << " (" << v.weight << ")"; }
using Voxels = std::array<Voxel, 729>;

/// Voxels of 1 cm around the middle of what the camera sees, the nearest 1.95 m away. All pixels have one depth.
static void fuse(Voxels& voxels, f32 depth, s16 mostWeight = 100, f32 truncation = 0.1f, f32 step = 0.01f)
{
    const std::vector<f32> depths(64 * 48, depth);
    const zelDepthFusionBlockConfig block{0, truncation, {-0.04f, -0.04f, 1.95f}, {step, 0, 0}, {0, step, 0}, {0, 0, step}, 0};
    const f32 camera[] = {52.5f, 52.5f, 31.5f, 23.5f};
    EXPECT_EQ(
        tested(zelDepthFusion8x8x8xNs16V)(&block, &voxels[0].distance, 1, 2916, depths.data(), 64, 48, 256, camera, mostWeight),
        ZELVI_SUCCESS);
}

TEST(DepthFusion, BothVersionsFuseAlike)
{
    const auto upTo = [](f32 most) { return f32(randomBits() % 1000) / 1000 * most; };
    std::vector<f32> depths(64 * 48);
    for (f32& depth : depths) depth = randomBits() % 8 ? 1.7f + upTo(0.8f) : std::array{0.0f, NAN, INFINITY}[randomBits() % 3];
    const f32 camera[] = {52.5f, 52.5f, 31.5f, 23.5f};
    for (int round = 0; round < 200; ++round) { // many blocks reach out of the image
        const zelDepthFusionBlockConfig block{
            0, 0.2f, {upTo(3) - 1.7f, upTo(3) - 1.7f, 1.9f}, {0.07f, 0.01f, 0.01f}, {0, 0.07f, 0}, {0, 0, 0.03f}, 0};
        const s16 mostWeight = s16(s32(randomBits() % 150) - 5);
        Voxels portable;
        for (Voxel& voxel : portable) voxel = {s16(randomBits()), s16(s32(randomBits() % 150) - 5)};
        Voxels simd = portable;
        zelDepthFusion8x8x8xNs16C(&block, &portable[0].distance, 1, 2916, depths.data(), 64, 48, 256, camera, mostWeight);
        zelDepthFusion8x8x8xNs16V(&block, &simd[0].distance, 1, 2916, depths.data(), 64, 48, 256, camera, mostWeight);
        ASSERT_EQ(simd, portable) << round;
    }
}

TEST_HERE_AND_ON_DSP(DepthFusion, VoxelsKeepTheirMeanDistance)
{
    Voxels voxels{};
    for (const s16 weight : {1, 2, 2}) {
        fuse(voxels, 2, 2);
        for (std::size_t i = 0; i < 729; ++i) {
            const std::size_t x = i % 9, y = i / 9 % 9, z = i / 81;
            const bool inside = x < 8 && y < 8 && z < 8;
            EXPECT_EQ(voxels[i].weight, inside ? weight : 0) << i;
            EXPECT_NEAR(voxels[i].distance, inside ? (0.05 - 0.01 * f64(z)) * 10 * 32766 : 0, 100) << i;
        }
    }

    const auto fused = [](Voxel before, f32 depth, s16 mostWeight = 100, f32 truncation = 0.1f) {
        Voxels all{};
        all[0] = before;
        fuse(all, depth, mostWeight, truncation);
        return all[0];
    };
    EXPECT_EQ(fused({}, 9), (Voxel{32766, 1}));
    EXPECT_EQ(fused({1000, 1}, 9), (Voxel{16883, 2}));
    EXPECT_EQ(fused({-1000, 2}, 9), (Voxel{10255, 3}));
    EXPECT_EQ(fused({1000, 0}, 9, 0), (Voxel{32766, 0}));
    EXPECT_EQ(fused({1000, 9}, 1.8f), (Voxel{1000, 9})); // far behind the surface
    EXPECT_EQ(fused({1000, 9}, 0), (Voxel{1000, 9}));    // nothing seen

    // Weights that no table holds, and numbers that are none.
    EXPECT_EQ(fused({1000, 9999}, 9, 9999), (Voxel{1248, 127}));
    EXPECT_EQ(fused({1000, -9999}, 9, -9999), (Voxel{32766, 0}));
    for (const f32 wild : {std::nanf(""), -9.f}) EXPECT_EQ(fused({1000, 9}, wild), (Voxel{1000, 9}));
    EXPECT_EQ(fused({1000, 9}, 1, 9, std::nanf("")), (Voxel{1000, 9}));
    for (const f32 step : {std::nanf(""), 1e30f, -1e9f, -0.4f, 100.f}) fuse(voxels, 2, 9, 0.1f, step); // most lies outside
}

/// The camera sees a wall 2 m away, whatever stands beside or behind it.
TEST(DepthFusion, VoxelsOnlyChangeBeforeTheCamera)
{
    const std::vector<f32> depths(64 * 48, 2);
    const f32 camera[] = {52.5f, 52.5f, 31.5f, 23.5f};
    const struct {
        f32 x, z, step; // of the first voxel, and to the next in depth
    } cases[] = {{-0.04f, -1, 0.01f}, {0.5f, -0.04f, 0.01f}, {0.5f, 0.03f, -0.01f}, {-0.04f, -0.045f, 0.01f}};
    for (const auto& [x, z, step] : cases)
        for (const auto version : {zelDepthFusion8x8x8xNs16C, zelDepthFusion8x8x8xNs16V}) {
            const zelDepthFusionBlockConfig block{1, 0.1f, {x, -0.045f, z}, {0.01f, 0, 0}, {0, 0.01f, 0}, {0, 0, step}, 0};
            Voxels voxels{};
            version(&block, &voxels[0].distance, 1, 2916, depths.data(), 64, 48, 256, camera, 9);
            for (u32 k = 0; k < 8; ++k)
                for (u32 j = 0; j < 8; ++j)
                    for (u32 i = 0; i < 8; ++i) {
                        const f32 depth = z + f32(k) * step, right = x + f32(i) * 0.01f, down = f32(j) * 0.01f - 0.045f;
                        const bool isSeen = depth > 0 && std::abs(right) < 0.6f * depth && std::abs(down) < 0.44f * depth;
                        EXPECT_EQ(voxels[i + 9 * j + 81 * k].weight, isSeen) << i << ' ' << j << ' ' << k << " from " << z;
                    }
        }
}

TEST(DepthFusion, VoxelsStayWithoutDepths)
{
    const zelDepthFusionBlockConfig block{1, 0.5f, {0, 0, 1}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}, 0};
    const f32 camera[] = {1, 1, -0.5f, -0.5f}; // between -1 and 0, which counts as the first pixel
    for (const auto& [width, height] : {std::pair(0u, 4u), {4u, 0u}}) {
        Voxels voxels{};
        for (const auto version : {zelDepthFusion8x8x8xNs16C, zelDepthFusion8x8x8xNs16V})
            EXPECT_EQ(version(&block, &voxels[0].distance, 1, 2916, nullptr, width, height, 16, camera, 9), ZELVI_SUCCESS);
        EXPECT_EQ(voxels, Voxels{});
    }
}
