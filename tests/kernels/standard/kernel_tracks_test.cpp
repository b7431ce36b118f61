// The kernel that finds points of an image in the next one.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/pyramid.h"
#include "tests/support/kernels.h"
#include <cmath>

using namespace tvk::openvx;

using KernelTracks = KernelTest;

TEST_F(KernelTracks, PointsAreFollowed)
{
    const auto pyramidAt = [&](f32 shiftX, f32 shiftY, f32 scale = VX_SCALE_PYRAMID_HALF) {
        const vx_image picture = image<u8>(80, 60, VX_DF_IMAGE_U8, 0);
        for (u32 y = 0; y < 60; ++y)
            for (u32 x = 0; x < 80; ++x)
                at<u8>(picture, x, y) = u8(128 + 60 * std::sin((f32(x) - shiftX) / 4) + 60 * std::sin((f32(y) - shiftY) / 5));
        const vx_pyramid levels = vxCreatePyramid(context, 3, scale, 80, 60, VX_DF_IMAGE_U8);
        EXPECT_EQ(vxuGaussianPyramid(context, picture, levels), VX_SUCCESS);
        return levels;
    };
    const auto keypoints = [&](std::initializer_list<std::pair<s32, s32>> places) {
        const vx_array points = array(VX_TYPE_KEYPOINT, 5);
        for (const auto& [x, y] : places) {
            const vx_keypoint_t point = {x, y, 9, 9, 9, 1, 9};
            object(points)->pushBack(1, &point, sizeof point);
        }
        return points;
    };
    const vx_pyramid before = pyramidAt(0, 0), after = pyramidAt(-3.3f, 2.6f), other = pyramidAt(0, 0, VX_SCALE_PYRAMID_ORB);
    const vx_array points = keypoints({{30, 20}, {4, -2}, {500, 20}, {50, 40}}), found = array(VX_TYPE_KEYPOINT, 5);
    const vx_array none = keypoints({}), near = keypoints({{26, 22}, {1, 0}, {500, 20}, {46, 42}});
    const vx_scalar epsilon = scalar(VX_TYPE_FLOAT32, 0.0f), iterations = scalar<u32>(VX_TYPE_UINT32, 30);
    const vx_scalar yes = scalar<vx_bool>(VX_TYPE_BOOL, vx_true_e), no = scalar<vx_bool>(VX_TYPE_BOOL, vx_false_e);
    constexpr vx_enum termination = VX_TERM_CRITERIA_ITERATIONS;

    for (const auto& [estimates, useEstimates] : {std::pair{none, no}, {near, yes}})
        everywhere(
            [&] {
                return vxuOpticalFlowPyrLK(context, before, after, points, estimates, found, termination, epsilon, iterations,
                                           useEstimates, 15);
            },
            [&](vx_graph graph) {
                return vxOpticalFlowPyrLKNode(graph, before, after, points, estimates, found, termination, epsilon, iterations,
                                              useEstimates, 15);
            },
            [&] {
                const auto items = itemsOf<vx_keypoint_t>(found);
                ASSERT_EQ(items.size(), 4u); // also in the second run
                const auto expect = [&](std::size_t i, s32 x, s32 y, s32 status) {
                    EXPECT_EQ(std::tuple(items[i].x, items[i].y, items[i].tracking_status), std::tuple(x, y, status));
                };
                expect(0, 27, 23, 1);
                expect(1, 1, 1, 1);
                expect(3, 47, 43, 1);
                EXPECT_EQ(items[2].tracking_status, 0);
            });

    const auto follow = [&](vx_pyramid from, vx_pyramid to, vx_array start, vx_array estimates, vx_scalar useEstimates,
                            vx_size window) {
        return vxuOpticalFlowPyrLK(context, from, to, start, estimates, found, termination, epsilon, iterations, useEstimates,
                                   window);
    };
    EXPECT_EQ(follow(before, after, points, none, yes, 15), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(before, other, points, near, yes, 15), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(before, after, points, near, epsilon, 15), VX_FAILURE);
    EXPECT_EQ(follow(nullptr, after, points, near, epsilon, 15), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(itemsOf<vx_keypoint_t>(found).size(), 4u);
    EXPECT_EQ(follow(before, after, points, near, yes, 3), VX_SUCCESS); // too small to see anything
    for (const vx_keypoint_t& item : itemsOf<vx_keypoint_t>(found)) EXPECT_EQ(item.tracking_status, 0);
    EXPECT_EQ(follow(before, after, none, none, yes, 15), VX_SUCCESS);
    EXPECT_EQ(itemsOf<vx_keypoint_t>(found).size(), 0u);
}

/// Their levels don't halve the one before. The new pyramid may have more of them than the old one.
TEST_F(KernelTracks, PointsAreFollowedThroughFinePyramids)
{
    constexpr u32 width = 160, height = 120, distance = 20;
    constexpr s32 moved = 9;
    const auto pyramidAt = [&](u32 shift, vx_size count) {
        const vx_image picture = image<u8>(width, height, VX_DF_IMAGE_U8, 0);
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) at<u8>(picture, x, y) = u8(((x + shift) / 4 * 2654435761u ^ y / 4 * 40503u) >> 11);
        const vx_pyramid levels = vxCreatePyramid(context, count, VX_SCALE_PYRAMID_ORB, width, height, VX_DF_IMAGE_U8);
        EXPECT_EQ(vxuGaussianPyramid(context, picture, levels), VX_SUCCESS);
        return levels;
    };
    std::vector<vx_keypoint_t> points;
    for (u32 y = distance; y < height; y += distance)
        for (u32 x = distance; x < width; x += distance) points.push_back({s32(x), s32(y), 0, 0, 0, 1, 0});
    const vx_array from = filled(VX_TYPE_KEYPOINT, points), found = array(VX_TYPE_KEYPOINT, points.size());
    const vx_scalar epsilon = scalar(VX_TYPE_FLOAT32, 0.01f), iterations = scalar<u32>(VX_TYPE_UINT32, 30);
    EXPECT_EQ(vxuOpticalFlowPyrLK(context, pyramidAt(0, 4), pyramidAt(moved, 5), from, from, found, VX_TERM_CRITERIA_BOTH,
                                  epsilon, iterations, scalar<vx_bool>(VX_TYPE_BOOL, vx_false_e), 15),
              VX_SUCCESS);
    const auto items = itemsOf<vx_keypoint_t>(found);
    ASSERT_EQ(items.size(), points.size());
    for (std::size_t i = 0; i < items.size(); ++i)
        EXPECT_EQ(std::tuple(items[i].x, items[i].y, items[i].tracking_status),
                  std::tuple(points[i].x - moved, points[i].y, 1));
}
