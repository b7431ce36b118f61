// The vendor kernels that follow points, blocks and patches from one image to the next.
#include "kernels.h"
#include "kernels/kernel_frame.h"
#include <random>

using namespace tvk::openvx;

struct VendorTracking : KernelTest {
    /// A smooth pattern that has moved to the right and down.
    vx_image pattern(u32 width, u32 height, u32 right = 0, u32 down = 0)
    {
        vx_image result = image(width, height, VX_DF_IMAGE_U8, u8(0));
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                const f32 u = f32(x) - f32(right), v = f32(y) - f32(down);
                at<u8>(result, x, y) = u8(128 + 50 * std::sin(u * 0.35f + v * 0.1f) + 50 * std::cos(v * 0.3f - u * 0.07f));
            }
        return result;
    }
    vx_pyramid levels(u32 count, u32 width, u32 height, vx_df_image format = VX_DF_IMAGE_U8)
    {
        return vxCreatePyramid(context, count, VX_SCALE_PYRAMID_HALF, width, height, format);
    }
};

TEST_F(VendorTracking, PointsThroughPyramids)
{
    vx_image from = pattern(102, 64), to = pattern(104, 64, 3, 2);   // rows lie apart, and not equally
    vx_array points = filled<vx_coordinates2df_t>(VX_TYPE_COORDINATES2DF, {{30, 30}, {50, 25}, {70, 36}});
    vx_array tracked = array(VX_TYPE_COORDINATES2DF, 2), statuses = array(VX_TYPE_INT32, 5);
    const auto follow = [&](vx_pyramid a, vx_pyramid b, u32 window, vx_array states) {
        return vxuZelTrackLKOpticalFlow(context, from, to, a, b, nullptr, nullptr, points, window, window, 20, tracked, states);
    };
    for (u32 count : {1, 2}) {
        vx_pyramid pyramid = levels(count, 102, 64);
        everywhere([&] { return follow(pyramid, pyramid, 21, statuses); },
                   [&](vx_graph graph) {
                       return vxZelTrackLKOpticalFlowNode(graph, from, to, pyramid, pyramid, nullptr, nullptr, points, 21, 21,
                                                          20, tracked, statuses);
                   },
                   [&] {
                       const auto found = itemsOf<vx_coordinates2df_t>(tracked);   // the third one does not fit
                       ASSERT_EQ(found.size(), 2u);
                       EXPECT_NEAR(found[0].x, 33, 0.1); EXPECT_NEAR(found[0].y, 32, 0.1);
                       EXPECT_NEAR(found[1].x, 53, 0.1); EXPECT_NEAR(found[1].y, 27, 0.1);
                       EXPECT_EQ(itemsOf<s32>(statuses), (std::vector<s32>{1, 1, 1, 0, 0}));
                   });
    }
    vx_pyramid one = levels(1, 102, 64), two = levels(2, 102, 64), three = levels(3, 102, 64);
    EXPECT_EQ(follow(one, one, 3, statuses), VX_SUCCESS);   // too small a window: points stay
    EXPECT_EQ(itemsOf<vx_coordinates2df_t>(tracked)[1].x, 50);
    EXPECT_EQ(itemsOf<s32>(statuses), std::vector<s32>(5));
    EXPECT_EQ(follow(two, one, 21, statuses), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(three, three, 21, statuses), VX_ERROR_INVALID_PARAMETERS);   // 102 can't be halved twice
    EXPECT_EQ(follow(one, levels(1, 102, 64, VX_DF_IMAGE_S16), 21, statuses), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(one, one, 21, array(VX_TYPE_INT32, 2)), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorTracking, MoreBlocksThanThereIsRoomFor)
{
    vx_image from = image(72, 48, VX_DF_IMAGE_U8, u8(0)), to = image(80, 48, VX_DF_IMAGE_U8, u8(0));
    std::minstd_rand random;
    for (u32 y = 0; y < 48; ++y)
        for (u32 x = 0; x < 72; ++x) {
            at<u8>(from, x, y) = u8(random());
            if (x >= 2 && y >= 1) at<u8>(to, x, y) = at<u8>(from, x - 2, y - 1);
        }
    vx_array blocks = array(VX_TYPE_COORDINATES2D, 10), matches = array(VX_TYPE_COORDINATES2D, 12);
    const vx_rectangle_t region{8, 8, 60, 40}, outside{8, 8, 73, 40};
    const auto follow = [&](const vx_rectangle_t& in, u32 step, vx_image second) {
        return vxuZelTrackBMOpticalFlow(context, from, second, in, 1, 4, 4, step, blocks, matches);
    };
    everywhere([&] { return follow(region, 1, to); },
               [&](vx_graph graph) {
                   return vxZelTrackBMOpticalFlowNode(graph, from, to, region, 1, 4, 4, 1, blocks, matches);
               },
               [&] {
                   const auto a = itemsOf<vx_coordinates2d_t>(blocks), b = itemsOf<vx_coordinates2d_t>(matches);
                   ASSERT_EQ(a.size(), 10u);
                   ASSERT_EQ(b.size(), 10u);
                   for (u32 i = 0; i < 10; ++i) EXPECT_TRUE(b[i].x == a[i].x + 2 && b[i].y == a[i].y + 1) << i;
               });
    EXPECT_EQ(follow(outside, 1, to), 2);
    EXPECT_EQ(itemsOf<vx_coordinates2d_t>(blocks).size(), 0u);
    EXPECT_EQ(follow(region, 0, to), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(region, 1, image(72, 47, VX_DF_IMAGE_U8, u8(0))), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorTracking, Patches)
{
    vx_image in = pattern(72, 40);
    vx_matrix patch = vxCreateMatrix(context, VX_TYPE_UINT8, 8, 8);
    vx_object_array patches = vxCreateObjectArray(context, reinterpret_cast<vx_reference>(patch), 2);
    for (u32 i = 0; i < 2; ++i) {   // around (33, 20) and (43, 20)
        u8 pixels[64];
        for (u32 p = 0; p < 64; ++p) pixels[p] = at<u8>(in, 29 + 10 * i + p % 8, 16 + p / 8);
        vx_matrix item = reinterpret_cast<vx_matrix>(vxGetObjectArrayItem(patches, i));
        vxCopyMatrix(item, pixels, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        vxReleaseMatrix(&item);
    }
    vx_array centres = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{31, 21}, {44, 19}});
    vx_array places = array(VX_TYPE_COORDINATES2D, 3), scores = array(VX_TYPE_UINT32, 2),
             details = array(VX_TYPE_COORDINATES2DF, 4);
    const vx_ext_ORV_ncc_search_range_t range{5, 5};
    const auto search = [&](vx_enum method) {
        return vxuZelNCCPatch(context, in, patches, method, range, 0, 0, centres, places, scores, details);
    };
    const auto node = [&](vx_enum method) {
        return [&, method](vx_graph graph) {
            return vxZelNCCPatchNode(graph, in, patches, method, range, 0, 0, centres, places, scores, details);
        };
    };
    for (vx_enum method : {VX_EXT_ORV_NCC_PATCH_CIRCLE, VX_EXT_ORV_NCC_PATCH_SQUARE, VX_EXT_ORV_NCC_PATCH_RECT}) {
        SCOPED_TRACE(method);
        everywhere([&] { return search(method); }, node(method), [&] {
            const auto found = itemsOf<vx_coordinates2d_t>(places);
            ASSERT_EQ(found.size(), 3u);   // the whole array, with zeros at the end
            EXPECT_TRUE(found[0].x == 33 && found[0].y == 20) << found[0].x << ' ' << found[0].y;
            EXPECT_EQ(found[1].x, method == VX_EXT_ORV_NCC_PATCH_RECT ? 43u : 0u);
            EXPECT_EQ(found[2].x, 0u);
            EXPECT_EQ(itemsOf<u32>(scores).size(), 2u);
            EXPECT_EQ(itemsOf<vx_coordinates2df_t>(details).size(), 4u);
        });
    }

    centres = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{70, 21}});   // no room for a patch to the right
    EXPECT_EQ(search(VX_EXT_ORV_NCC_PATCH_CIRCLE), 2);
    vx_graph graph = vxCreateGraph(context);
    vx_node late = node(VX_EXT_ORV_NCC_PATCH_CIRCLE)(graph);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);   // a graph goes on with empty results
    EXPECT_EQ(itemsOf<u32>(scores)[0], 0u);
    vxReleaseNode(&late), vxReleaseGraph(&graph);
    EXPECT_EQ(search(VX_EXT_ORV_NCC_PATCH_RECT + 1), 3);
}
