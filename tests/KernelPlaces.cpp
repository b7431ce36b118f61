// Kernels that find places in images: corners and extremes.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "kernels.h"

using namespace tvk::openvx;

using KernelPlaces = KernelTest;

TEST_F(KernelPlaces, FastCornersAreTheStrongest)
{
    const vx_image picture = image<u8>(24, 12, VX_DF_IMAGE_U8, 10);
    at<u8>(picture, 5, 5) = 110, at<u8>(picture, 6, 5) = 110;   // of equal neighbours the right one stays
    at<u8>(picture, 15, 6) = 61;
    const vx_scalar threshold = scalar(VX_TYPE_FLOAT32, 20.7f), size = scalar<vx_size>(VX_TYPE_SIZE, 99);
    const vx_array corners = array(VX_TYPE_KEYPOINT, 5), few = array(VX_TYPE_KEYPOINT, 1);
    const auto check = [&] {
        const auto found = itemsOf<vx_keypoint_t>(corners);
        ASSERT_EQ(found.size(), 2u);
        EXPECT_EQ(std::tuple(found[0].x, found[0].y, found[0].strength), std::tuple(6, 5, 99.0f));
        EXPECT_EQ(std::tuple(found[1].x, found[1].y, found[1].strength), std::tuple(15, 6, 50.0f));
        EXPECT_EQ(object(size)->getValue<u64>(), 2u);
    };
    everywhere([&] { return vxuFastCorners(context, picture, threshold, vx_true_e, corners, size); },
               [&](vx_graph graph) { return vxFastCornersNode(graph, picture, threshold, vx_true_e, corners, size); }, check);

    EXPECT_EQ(vxuFastCorners(context, picture, threshold, vx_false_e, few, nullptr), VX_SUCCESS);
    EXPECT_EQ(itemsOf<vx_keypoint_t>(few).size(), 1u);
    EXPECT_EQ(vxuFastCorners(context, picture, scalar(VX_TYPE_FLOAT32, 300.0f), vx_true_e, corners, size), VX_SUCCESS);
    EXPECT_EQ(object(size)->getValue<u64>(), 0u);
    EXPECT_EQ(vxuFastCorners(context, picture, threshold, vx_true_e, array(VX_TYPE_UINT8, 9), size), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuFastCorners(context, picture, size, vx_true_e, corners, size), VX_FAILURE);
}

TEST_F(KernelPlaces, ExtremesWithTheirPlaces)
{
    const vx_array lowest = array(VX_TYPE_COORDINATES2D, 2), highest = array(VX_TYPE_COORDINATES2D, 9);
    const vx_scalar lowCount = scalar<u32>(VX_TYPE_UINT32, 0), highCount = scalar<u32>(VX_TYPE_UINT32, 0);
    const auto test = [&](vx_image picture, vx_scalar low, vx_scalar high, auto check) {
        everywhere([&] { return vxuMinMaxLoc(context, picture, low, high, lowest, highest, lowCount, highCount); },
                   [&](vx_graph graph) {
                       return vxMinMaxLocNode(graph, picture, low, high, lowest, highest, lowCount, highCount);
                   },
                   [&] {
                       const auto low = itemsOf<vx_coordinates2d_t>(lowest), high = itemsOf<vx_coordinates2d_t>(highest);
                       ASSERT_EQ(low.size(), 2u);   // of 3
                       ASSERT_EQ(high.size(), 1u);
                       EXPECT_EQ(std::tuple(low[0].x, low[0].y, low[1].x, low[1].y), std::tuple(7u, 1u, 0u, 2u));
                       EXPECT_EQ(std::tuple(high[0].x, high[0].y), std::tuple(3u, 3u));
                       EXPECT_EQ(object(lowCount)->getValue<u32>(), 3u);
                       EXPECT_EQ(object(highCount)->getValue<u32>(), 1u);
                       check();
                   });
    };
    const vx_image bytes = image<u8>(20, 5, VX_DF_IMAGE_U8, 50), words = image<s16>(20, 5, VX_DF_IMAGE_S16, 50);
    at<u8>(bytes, 7, 1) = at<u8>(bytes, 0, 2) = at<u8>(bytes, 19, 4) = 3, at<u8>(bytes, 3, 3) = 200;
    at<s16>(words, 7, 1) = at<s16>(words, 0, 2) = at<s16>(words, 19, 4) = -3000, at<s16>(words, 3, 3) = 200;
    const vx_scalar smallByte = scalar<u8>(VX_TYPE_UINT8, 0), largeByte = scalar<u8>(VX_TYPE_UINT8, 0);
    const vx_scalar smallWord = scalar<s16>(VX_TYPE_INT16, 0), largeWord = scalar<s16>(VX_TYPE_INT16, 0);
    test(bytes, smallByte, largeByte, [&] { EXPECT_EQ(object(smallByte)->getValue<u8>(), 3); });
    test(words, smallWord, largeWord, [&] { EXPECT_EQ(object(smallWord)->getValue<s16>(), -3000); });

    EXPECT_EQ(vxuMinMaxLoc(context, bytes, smallByte, nullptr, nullptr, nullptr, nullptr, nullptr), VX_SUCCESS);
    EXPECT_EQ(vxuMinMaxLoc(context, bytes, smallWord, nullptr, nullptr, nullptr, nullptr, nullptr), VX_FAILURE);
}
