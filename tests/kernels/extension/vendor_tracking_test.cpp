// The vendor kernels that follow points, blocks and patches from one image to the next.
#include "framework/data/object_array.h"
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"
#include <random>

using namespace tvk::openvx;

/// A smooth pattern that has moved to the right and down.
static std::vector<f32> waves(u32 width, u32 height, u32 right = 0, u32 down = 0)
{
    return draw(width, height, [=](u32 x, u32 y) {
        const f32 u = f32(x) - f32(right), v = f32(y) - f32(down);
        return 128 + 50 * std::sin(u * 0.35f + v * 0.1f) + 50 * std::cos(v * 0.3f - u * 0.07f);
    });
}

// ---- Compared with the vision library --------------------------------------------------------

using VendorTracking = VendorKernelTest;

TEST_F(VendorTracking, Points)
{
    constexpr u32 h = 64, count = 4;
    const Thing points = ofAnySize(array(VX_TYPE_COORDINATES2DF, count, {30, 30, 50, 25, 70.5f, 36, 2, 60}));
    for (const u32 w : {104, 102})
        for (const u32 levels : {1, 2}) {
            const auto follow = [=](const Packed* p) {
                zelPyramidLevel from[2], to[2];
                for (const auto& [pyramid, pixels] : {std::pair(from, p), {to, p + 1}}) {
                    zelPyramidAllocateC(pyramid, w, h, 1, levels, 0);
                    zelPyramidCreateu8C(*pixels, w, h, levels, pyramid);
                }
                zelTrackLKOpticalFlowf32C(p[0], p[1], w, h, from, to, nullptr, nullptr, p[4], p[5], p[6], count, 11, 9, 20,
                                          levels, 15, 0.2f, 0, 0);
                zelPyramidDeleteC(from, levels, 1);
                zelPyramidDeleteC(to, levels, 1);
            };
            check({{"points",
                    {drawn(U008, w, h, waves(w, h)), drawn(U008, w, h, waves(w, h, 3, 2)), pyramid(w, h, levels),
                     pyramid(w, h, levels), points},
                    {ofAnySize(array(VX_TYPE_COORDINATES2DF, count)), array(VX_TYPE_INT32, count)},
                    KERNEL_CALLS(vxZelTrackLKOpticalFlowNode, vxuZelTrackLKOpticalFlow, o[0], o[1], o[2], o[3], nullptr,
                                 nullptr, o[4], 11, 9, 20, o[5], o[6]),
                    follow}});
        }
}

TEST_F(VendorTracking, Blocks)
{
    constexpr u32 h = 48, few = 5;
    const Thing places = ofAnySize(array(VX_TYPE_COORDINATES2D, few));
    static u32 found, blockX[200], blockY[200], matchX[200], matchY[200];
    for (const u32 w : {72, 67}) {
        const vx_rectangle_t region{8, 8, w - 8, h - 8};
        const auto noise = [=](u32 shift) {
            return drawn(U008, w, h, draw(w, h, [=](u32 x, u32 y) {
                             const u32 number = (x - 2 * shift + 9) * 7919 + (y - shift + 9) * 104729;
                             return (number ^ number >> 7) * 2654435761u >> 24;
                         }));
        };
        check({{"blocks",
                {noise(0), noise(1)},
                {places, places},
                KERNEL_CALLS(vxZelTrackBMOpticalFlowNode, vxuZelTrackBMOpticalFlow, o[0], o[1], region, 4, 4, 4, 1, o[2], o[3]),
                [=](const Packed* p) {
                    zelTrackBMOpticalFlow16x16u8C(p[0], p[1], w, h, w, 8, 8, w - 8, h - 8, 4, 4, 4, 1, 0, &found, blockX,
                                                  blockY, matchX, matchY);
                    vx_coordinates2d_t *const block = p[2], *const match = p[3];
                    for (u32 i = 0; i < std::min(found, few); ++i) {
                        block[i] = {blockX[i], blockY[i]};
                        match[i] = {matchX[i], matchY[i]};
                    }
                }}});
        EXPECT_GE(found, few);
    }
}

/// An object array with the same patch twice.
struct Twice {
    explicit Twice(const AnyHandle& patch)
        : handle(vxCreateObjectArray(handleOf<vx_context>(object(patch.reference)->context), patch.reference, 2))
    {
        const Buffer& pixels = object(static_cast<vx_matrix>(patch))->storage;
        for (Reference* item : object(handle)->items) std::ranges::copy(pixels, as<Matrix>(item)->storage.begin());
    }
    Twice(const Twice&) = delete;
    ~Twice() { vxReleaseObjectArray(&handle); }
    operator vx_object_array() const { return handle; }

    vx_object_array handle;
};

/// The results are places, scores and what is left between the pixels, with zeros behind them.
static void findPatches(vx_enum method, vx_ext_ORV_ncc_search_range_t range, const Packed* p)
{
    for (u32 i = 3; i < 6; ++i) std::memset(p[i], 0, p[i].memory.size());
    const u8* const patch = p[1];
    const vx_coordinates2d_t* const centre = p[2];
    u32 x[2] = {}, y[2] = {}, count = 1;
    f32 subX[2], subY[2];
    const auto find = [&](auto* function) {
        u16 bestX, bestY;
        EXPECT_EQ(function(patch, p[0], u16(p->width), u16(p->height), u16(centre->x), u16(centre->y), range.search_width, 0,
                           &bestX, &bestY, p[4], 1, subX, subY),
                  0);
        *x = bestX;
        *y = bestY;
    };
    switch (method) {
    case VX_EXT_ORV_NCC_PATCH_CIRCLE: find(zelNCCPatchOnCircle8x8u8C); break;
    case VX_EXT_ORV_NCC_PATCH_SQUARE: find(zelNCCPatchOnSquare8x8u8C); break;
    case VX_EXT_ORV_NCC_PATCH_RECT:
        const u32 fromX[] = {centre[0].x, centre[1].x}, fromY[] = {centre[0].y, centre[1].y};
        std::vector<u8> twice(patch, patch + 64);
        twice.insert(twice.end(), patch, patch + 64);
        count = 2;
        EXPECT_EQ(zelNCCPatchesOnRectu8C(twice.data(), 8, 8, p[0], p->width, p->height, p->width, fromX, fromY,
                                         range.search_width, range.search_height, 0, x, y, p[4], 1, subX, subY, count),
                  0);
    }
    EXPECT_TRUE(*x == 33 && *y == 20);
    vx_coordinates2d_t* const places = p[3];
    vx_coordinates2df_t* const rests = p[5];
    for (u32 i = 0; i < count; ++i) {
        places[i] = {x[i], y[i]};
        rests[i] = {subX[i], subY[i]};
    }
}

TEST_F(VendorTracking, Patches)
{
    constexpr u32 h = 40;
    constexpr vx_ext_ORV_ncc_search_range_t range{5, 6};
    const Thing centres = ofAnySize(array(VX_TYPE_COORDINATES2D, 2, {31, 21, 34, 19}));
    const std::vector<Thing> results{ofAnySize(array(VX_TYPE_COORDINATES2D, 2)), ofAnySize(array(VX_TYPE_UINT32, 2)),
                                     ofAnySize(array(VX_TYPE_COORDINATES2DF, 2))};
    for (const u32 w : {72, 67}) {
        const std::vector<f32> picture = waves(w, h);
        Thing patch = matrix(VX_TYPE_UINT8, 8, 8, draw(8, 8, [&](u32 x, u32 y) { return picture[(y + 16) * w + x + 29]; }));
        for (const vx_enum method : {VX_EXT_ORV_NCC_PATCH_CIRCLE, VX_EXT_ORV_NCC_PATCH_SQUARE, VX_EXT_ORV_NCC_PATCH_RECT}) {
            patch.anySize = method == VX_EXT_ORV_NCC_PATCH_RECT;
            check({{"patches",
                    {drawn(U008, w, h, picture), patch, centres},
                    results,
                    KERNEL_CALLS(vxZelNCCPatchNode, vxuZelNCCPatch, o[0], Twice(o[1]), method, range, 0, 1, o[2], o[3], o[4],
                                 o[5]),
                    EXPECTED_WORK(findPatches(method, range, p))}});
        }
    }
}

// ---- Known results ---------------------------------------------------------------------------

struct VendorTrackingValues : KernelTest {
    vx_image pattern(u32 width, u32 height, u32 right = 0, u32 down = 0)
    {
        vx_image result = image(width, height, VX_DF_IMAGE_U8, u8(0));
        const std::vector<f32> values = waves(width, height, right, down);
        for (u32 i = 0; i < values.size(); ++i) at<u8>(result, i % width, i / width) = u8(values[i]);
        return result;
    }
    vx_pyramid levels(u32 count, u32 width, u32 height, vx_df_image format = VX_DF_IMAGE_U8)
    {
        return vxCreatePyramid(context, count, VX_SCALE_PYRAMID_HALF, width, height, format);
    }
};

TEST_F(VendorTrackingValues, PointsThroughPyramids)
{
    vx_image from = pattern(102, 64), to = pattern(104, 64, 3, 2); // rows lie apart, and not equally
    vx_array points = filled<vx_coordinates2df_t>(VX_TYPE_COORDINATES2DF, {{30, 30}, {50, 25}, {70, 36}});
    vx_array tracked = array(VX_TYPE_COORDINATES2DF, 2), statuses = array(VX_TYPE_INT32, 5);
    const auto follow = [&](vx_pyramid a, vx_pyramid b, u32 window, vx_array states) {
        return vxuZelTrackLKOpticalFlow(context, from, to, a, b, nullptr, nullptr, points, window, window, 20, tracked, states);
    };
    for (u32 count : {1, 2}) {
        vx_pyramid pyramid = levels(count, 102, 64), unread = levels(count, 102, 64, VX_DF_IMAGE_S16);
        everywhere([&] { return follow(pyramid, pyramid, 21, statuses); },
                   [&](vx_graph graph) {
                       return vxZelTrackLKOpticalFlowNode(graph, from, to, pyramid, pyramid, unread, unread, points, 21, 21, 20,
                                                          tracked, statuses);
                   },
                   [&] {
                       const auto found = itemsOf<vx_coordinates2df_t>(tracked); // the third one does not fit
                       ASSERT_EQ(found.size(), 2u);
                       EXPECT_NEAR(found[0].x, 33, 0.1);
                       EXPECT_NEAR(found[0].y, 32, 0.1);
                       EXPECT_NEAR(found[1].x, 53, 0.1);
                       EXPECT_NEAR(found[1].y, 27, 0.1);
                       EXPECT_EQ(itemsOf<s32>(statuses), (std::vector<s32>{1, 1, 1, 0, 0}));
                   });
    }
    vx_pyramid one = levels(1, 102, 64), two = levels(2, 102, 64), three = levels(3, 102, 64);
    EXPECT_EQ(follow(one, one, 3, statuses), VX_SUCCESS); // too small a window: points stay
    EXPECT_EQ(itemsOf<vx_coordinates2df_t>(tracked)[1].x, 50);
    EXPECT_EQ(itemsOf<s32>(statuses), std::vector<s32>(5));
    EXPECT_EQ(follow(two, one, 21, statuses), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(three, three, 21, statuses), VX_ERROR_INVALID_PARAMETERS); // 102 can't be halved twice
    EXPECT_EQ(follow(one, levels(1, 102, 64, VX_DF_IMAGE_S16), 21, statuses), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(one, one, 21, array(VX_TYPE_INT32, 2)), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorTrackingValues, MoreBlocksThanThereIsRoomFor)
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
    everywhere(
        [&] { return follow(region, 1, to); },
        [&](vx_graph graph) { return vxZelTrackBMOpticalFlowNode(graph, from, to, region, 1, 4, 4, 1, blocks, matches); },
        [&] {
            const auto a = itemsOf<vx_coordinates2d_t>(blocks), b = itemsOf<vx_coordinates2d_t>(matches);
            ASSERT_EQ(a.size(), 10u);
            ASSERT_EQ(b.size(), 10u);
            for (u32 i = 0; i < 10; ++i) EXPECT_TRUE(b[i].x == a[i].x + 2 && b[i].y == a[i].y + 1) << i;
        });
    EXPECT_EQ(follow(outside, 1, to), 2);
    EXPECT_EQ(itemsOf<vx_coordinates2d_t>(blocks).size(), 0u);
    const auto followInGraph = [&](const vx_rectangle_t& in, u32 blockStep) {
        vx_graph graph = vxCreateGraph(context);
        vxZelTrackBMOpticalFlowNode(graph, from, to, in, blockStep, 4, 4, 1, blocks, matches);
        return vxProcessGraph(graph);
    };
    for (const vx_rectangle_t& without : {outside, vx_rectangle_t{8, 8, 23, 40}, {8, 8, 60, 8}}) {
        EXPECT_EQ(follow(region, 1, to), VX_SUCCESS);
        EXPECT_EQ(followInGraph(without, 1), VX_SUCCESS); // a graph goes on without blocks
        EXPECT_EQ(itemsOf<vx_coordinates2d_t>(blocks).size() + itemsOf<vx_coordinates2d_t>(matches).size(), 0u);
    }
    EXPECT_NE(followInGraph(region, 0), VX_SUCCESS);
    EXPECT_EQ(follow(region, 0, to), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(follow(region, 1, image(72, 47, VX_DF_IMAGE_U8, u8(0))), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorTrackingValues, Patches)
{
    vx_image in = pattern(72, 40);
    vx_matrix patch = vxCreateMatrix(context, VX_TYPE_UINT8, 8, 8);
    vx_object_array patches = vxCreateObjectArray(context, reinterpret_cast<vx_reference>(patch), 2);
    for (u32 i = 0; i < 2; ++i) { // around (33, 20) and (43, 20)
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
        everywhere([&] { return search(method); }, node(method),
                   [&] {
                       const auto found = itemsOf<vx_coordinates2d_t>(places);
                       ASSERT_EQ(found.size(), 3u); // the whole array, with zeros at the end
                       EXPECT_TRUE(found[0].x == 33 && found[0].y == 20) << found[0].x << ' ' << found[0].y;
                       EXPECT_EQ(found[1].x, method == VX_EXT_ORV_NCC_PATCH_RECT ? 43u : 0u);
                       EXPECT_EQ(found[2].x, 0u);
                       EXPECT_EQ(itemsOf<u32>(scores).size(), 2u);
                       EXPECT_EQ(itemsOf<vx_coordinates2df_t>(details).size(), 4u);
                   });
        const vx_array keypoints = filled<vx_keypoint_t>(VX_TYPE_KEYPOINT, {{31, 21, 0, 0, 0, 1, 0}, {44, 19, 0, 0, 0, 1, 0}});
        EXPECT_EQ(vxuZelNCCPatch(context, in, patches, method, range, 0, 0, keypoints, places, scores, details), VX_SUCCESS);
        EXPECT_EQ(itemsOf<vx_coordinates2d_t>(places)[0].x, 33u);
    }

    // The first patch lies too near the edge. The second is found all the same.
    centres = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{70, 21}, {44, 19}});
    EXPECT_EQ(search(VX_EXT_ORV_NCC_PATCH_RECT), 3);
    EXPECT_EQ(itemsOf<vx_coordinates2d_t>(places)[1].x, 43u);
    EXPECT_EQ(itemsOf<u32>(scores)[1], 128u);
    const vx_image plain = image(72, 40, VX_DF_IMAGE_U8, u8(9));
    at<u8>(plain, 44, 19) = 10; // too little for any patch
    EXPECT_EQ(
        vxuZelNCCPatch(context, plain, patches, VX_EXT_ORV_NCC_PATCH_RECT, range, 100, 0, centres, places, scores, details), 3);
    EXPECT_EQ(itemsOf<u32>(scores)[1], 0u); // no better than any other

    centres = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{70, 21}}); // no room for a patch to the right
    EXPECT_EQ(search(VX_EXT_ORV_NCC_PATCH_CIRCLE), 2);
    vx_graph graph = vxCreateGraph(context);
    vx_node late = node(VX_EXT_ORV_NCC_PATCH_CIRCLE)(graph);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS); // a graph goes on with empty results
    EXPECT_EQ(itemsOf<u32>(scores)[0], 0u);
    vxReleaseNode(&late);
    vxReleaseGraph(&graph);
    EXPECT_EQ(search(VX_EXT_ORV_NCC_PATCH_RECT + 1), 3);

    for (const vx_enum method : {VX_EXT_ORV_NCC_PATCH_CIRCLE, VX_EXT_ORV_NCC_PATCH_RECT}) {
        centres = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{31, 21}});
        EXPECT_EQ(search(method), VX_SUCCESS);
        centres = array(VX_TYPE_COORDINATES2D, 2); // nothing to search around
        EXPECT_EQ(search(method), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(itemsOf<vx_coordinates2d_t>(places)[0].x, 33u);
        graph = vxCreateGraph(context);
        late = node(method)(graph);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        EXPECT_EQ(itemsOf<vx_coordinates2d_t>(places)[0].x, 0u);
        EXPECT_EQ(itemsOf<u32>(scores), std::vector<u32>(2));
        vxReleaseNode(&late);
        vxReleaseGraph(&graph);
    }

    patches = vxCreateObjectArray(context, reinterpret_cast<vx_reference>(in), 1);
    EXPECT_EQ(search(VX_EXT_ORV_NCC_PATCH_CIRCLE), VX_ERROR_INVALID_REFERENCE);
    vx_matrix words = vxCreateMatrix(context, VX_TYPE_INT16, 8, 8);
    patches = vxCreateObjectArray(context, reinterpret_cast<vx_reference>(words), 1);
    graph = vxCreateGraph(context);
    node(VX_EXT_ORV_NCC_PATCH_CIRCLE)(graph);
    EXPECT_NE(vxVerifyGraph(graph), VX_SUCCESS);
}
