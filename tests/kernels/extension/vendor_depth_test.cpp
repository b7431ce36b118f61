// The vendor kernels for depth images. The functions of the vision library say what is right.
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"
#include <bit>
#include <span>

using namespace tvk::openvx;

using VendorDepths = VendorKernelTest;

TEST_F(VendorDepths, Images)
{
    const Thing turn = array(VX_TYPE_FLOAT32, 9, {1, 0, 0, 0, 1, 0, 0, 0, 1}), shift = array(VX_TYPE_FLOAT32, 3, {0, 0, 2});
    const Thing two = array(VX_TYPE_FLOAT32, 2, {0, 0.5f});
    for (const auto& [w, h] : {std::pair<u32, u32>{40, 6}, {37, 5}}) {
        const u32 stride = 4 * w;
        const Thing depths = image(F032, w, h);
        check({
            {"points",
             {depths, array(VX_TYPE_FLOAT32, 9)},
             {image(F032, 3 * w, h)},
             KERNEL_CALLS(vxZelConvertDepthImageToPointCloudNode, vxuZelConvertDepthImageToPointCloud, o[0], o[1], o[2]),
             EXPECTED_WORK(zelConvertDepthImageToPointCloudf32C(p[0], w, h, stride, p[1], p[2], 3 * stride))},
            {"registered",
             {depths, turn, turn, turn, shift},
             {depths},
             KERNEL_CALLS(vxZelRegisterDepthImageNode, vxuZelRegisterDepthImage, o[0], o[1], o[2], o[3], o[4], o[5]),
             EXPECTED_WORK(zelRegisterDepthImagef32C(p[0], w, h, stride, p[1], p[2], p[3], p[4], p[5], stride))},
        });
        for (u32 toDepth : {0, 1})
            check({
                {toDepth ? "depths" : "disparities",
                 {depths, image(U008, w, h), depths, two, toDepth ? two : ofAnySize(two)},
                 {depths},
                 KERNEL_CALLS(vxZelUndistortDisparityConvertDepthNode, vxuZelUndistortDisparityConvertDepth, o[0], o[1], o[2],
                              toDepth, o[3], o[4], o[5]),
                 EXPECTED_WORK(zelUndistortDisparityConvertDepthf32C(p[0], w, h, stride, p[1], w, p[2], stride, s32(toDepth),
                                                                     p[3], p[4], p[5], stride))},
            });
    }
}

/// Some voxels lie in front of the surface, some behind it, and some outside the image.
TEST_F(VendorDepths, Voxels)
{
    constexpr u32 w = 64, h = 40, blockLength = 2 * 9 * 9 * 9;
    std::vector<f32> records;
    for (const u32 index : {1, 0}) {
        const f32 side = f32(index) - 0.4f;
        records.insert(records.end(), {std::bit_cast<f32>(1), 0.5f, side, -0.4f, 1.6f, 0.1f, 0, 0, 0, 0.1f, 0, 0, 0, 0.1f,
                                       std::bit_cast<f32>(index)});
    }
    const Thing blocks = ofAnySize(array(VX_TYPE_ORV_DEPTH_FUSION_INPUT, 2, records));
    const Thing depths = drawn(F032, w, h, draw(w, h, [](u32 x, u32 y) { return (x + y) % 9 ? 2 : 0; }));
    check({{"voxels",
            {blocks, ofAnySize(depths), array(VX_TYPE_FLOAT32, 4, {40, 40, 32, 20})},
            {changed(matrix(VX_TYPE_INT16, blockLength, 2))},
            KERNEL_CALLS(vxZelDepthFusion8x8x8xNNode, vxuZelDepthFusion8x8x8xN, o[0], o[1], o[2], 100, o[3]),
            EXPECTED_WORK(zelDepthFusion8x8x8xNs16C(p[0], p[3], 2, 2 * blockLength, p[1], w, h, 4 * w, p[2], 100))}});
}

struct VendorDepthValues : KernelTest {};

TEST_F(VendorDepthValues, Voxels)
{
    constexpr u32 width = 64, height = 40, blockLength = 2 * 9 * 9 * 9;
    vx_image depths = image(width, height, VX_DF_IMAGE_ORV_F32, 0.0f);
    for (u32 i = 0; i < width * height; ++i) at<f32>(depths, i % width, i / width) = 2;
    vx_array camera = filled<f32>(VX_TYPE_FLOAT32, {40, 40, 32, 20});
    const zelDepthFusionBlockConfig block{0, 0.5f, {-0.4f, -0.4f, 1.6f}, {0.1f, 0, 0}, {0, 0.1f, 0}, {0, 0, 0.1f}, 1};
    const std::vector<s16> before(3 * blockLength, 3); // the block in the middle counts
    vx_matrix voxels = vxCreateMatrix(context, VX_TYPE_INT16, blockLength, 3);
    const auto reset = [&] { std::ranges::copy(before, items<s16>(*object(voxels))); };
    std::vector<s16> expected = before;
    zelDepthFusion8x8x8xNs16C(&block, expected.data(), 1, 2 * blockLength, &at<f32>(depths, 0, 0), width, height,
                              u32(object(depths)->planes[0].strideY), items<f32>(*object(camera)), 100);
    ASSERT_NE(expected, before);

    vx_array blocks = filled<zelDepthFusionBlockConfig>(VX_TYPE_ORV_DEPTH_FUSION_INPUT, {block}, 4);
    reset();
    everywhere([&] { return vxuZelDepthFusion8x8x8xN(context, blocks, depths, camera, 100, voxels); },
               [&](vx_graph graph) { return vxZelDepthFusion8x8x8xNNode(graph, blocks, depths, camera, 100, voxels); },
               [&] {
                   EXPECT_TRUE(std::ranges::equal(expected, std::span(items<s16>(*object(voxels)), expected.size())));
                   reset();
               });
    zelDepthFusionBlockConfig outside = block;
    outside.dataIndex = 3;
    blocks = filled<zelDepthFusionBlockConfig>(VX_TYPE_ORV_DEPTH_FUSION_INPUT, {block, outside});
    EXPECT_EQ(vxuZelDepthFusion8x8x8xN(context, blocks, depths, camera, 100, voxels), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_TRUE(std::ranges::equal(before, std::span(items<s16>(*object(voxels)), before.size())));
}
