// What one function gives, the next one takes, and arrays that a method doesn't need.
#include "framework/data/object_array.h"
#include "kernels/kernel_frame.h"
#include "tests/support/kernels.h"

using namespace tvk::openvx;

namespace {

struct VendorChains : KernelTest {
    /// Blocks of 5 x 5 pixels, moved to the right and down.
    vx_image blocks(u32 moved)
    {
        const vx_image made = image(160, 120, VX_DF_IMAGE_U8, u8(0)), soft = image(160, 120, VX_DF_IMAGE_U8, u8(0));
        for (u32 i = 0; i < 160 * 120; ++i) {
            const u32 x = i % 160, y = i / 160, column = (x + 100 - moved) / 5, row = (y + 100 - moved) / 5;
            at<u8>(made, x, y) = u8(30 + (column * 73856093 ^ row * 19349663) % 190);
        }
        EXPECT_EQ(vxuGaussian3x3(context, made, soft), VX_SUCCESS);
        return soft;
    }
    vx_matrix matrixOf(const std::vector<f32>& values, vx_size columns)
    {
        const vx_matrix made = vxCreateMatrix(context, VX_TYPE_FLOAT32, columns, values.size() / columns);
        std::ranges::copy(values, items<f32>(*object(made)));
        return made;
    }
    u32 structure(vx_size size) { return u32(vxRegisterUserStruct(context, size)); }
};

} // namespace

TEST_F(VendorChains, FloatsMayStandInStructures)
{
    const std::vector<f32> four{10, 10, 90, 14, 80, 70, 15, 60}, direction{1, 0}, camera{300, 300, 80, 60, 0.1f, 0, 0, 0};
    const vx_image picture = blocks(0);
    const vx_matrix pose = matrixOf({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0}, 4), point = matrixOf({0.1f, 0.2f, 2}, 3);
    const vx_matrix transform = matrixOf(std::vector<f32>(9), 3), pixel = matrixOf({0, 0}, 2), other = matrixOf({0, 0}, 2);
    const vx_array maxima = array(VX_TYPE_FLOAT32, 20), inFront = array(VX_TYPE_UINT32, 1);
    const auto inItems = [&](const std::vector<f32>& numbers, u32 type) {
        const vx_array made = array(type, numbers.size()); // also with more room than is needed
        const vx_size size = object(made)->itemSize;
        EXPECT_EQ(vxAddArrayItems(made, numbers.size() * sizeof(f32) / size, numbers.data(), size), VX_SUCCESS);
        return made;
    };
    const auto run = [&](u32 type) {
        const vx_array points = inItems(four, type), line = inItems(direction, type), lens = inItems(camera, type);
        return std::array{vxuZelGetPerspectiveTransform(context, points, points, transform),
                          vxuZelFindMultipleMaxima(context, picture, {80, 60}, line, 30, 5, 0.5f, maxima),
                          vxuZelGeomProjectPoint(context, pose, lens, point, other, pixel, inFront)};
    };
    EXPECT_EQ(run(VX_TYPE_FLOAT32), (std::array<vx_status, 3>{}));
    const std::vector<f32> found = itemsOf<f32>(maxima);
    EXPECT_GT(found.size(), 0u);
    for (const u32 type : {u32(VX_TYPE_COORDINATES2DF), structure(8)}) {
        std::fill_n(items<f32>(*object(transform)), 9, 0.f);
        EXPECT_EQ(run(type), (std::array<vx_status, 3>{}));
        EXPECT_NEAR(items<f32>(*object(transform))[4], 1, 1e-3);
        EXPECT_EQ(itemsOf<f32>(maxima), found);
        EXPECT_NEAR(items<f32>(*object(pixel))[0], 95, 0.1);
    }
    const vx_array both = filled(VX_TYPE_FLOAT32, direction, 20); // the maxima take the place of the direction
    EXPECT_EQ(vxuZelFindMultipleMaxima(context, picture, {80, 60}, both, 30, 5, 0.5f, both), VX_SUCCESS);
    EXPECT_EQ(itemsOf<f32>(both), found);
    const vx_array whole = inItems(four, structure(32));
    EXPECT_EQ(vxuZelGetPerspectiveTransform(context, whole, whole, transform), VX_SUCCESS);
    for (const u32 type : {u32(VX_TYPE_FLOAT64), u32(VX_TYPE_COORDINATES2D), structure(12), structure(16), structure(2)}) {
        const vx_array wrong = array(type, 32);
        object(wrong)->itemCount = 32;
        EXPECT_EQ(vxuZelGetPerspectiveTransform(context, wrong, wrong, transform), VX_ERROR_INVALID_PARAMETERS) << type;
    }
}

TEST_F(VendorChains, RefinedCornersLeadToATransform)
{
    const vx_image picture = blocks(0);
    const vx_array corners = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{40, 40}, {120, 40}, {120, 80}, {40, 80}});
    const auto refine = [&](vx_array to) { return vxuZelCornerRefineSubPix(context, picture, corners, 5, 5, 20, 0.01f, to); };
    const vx_array points = array(VX_TYPE_COORDINATES2DF, 4), numbers = array(VX_TYPE_FLOAT32, 9);
    EXPECT_EQ(refine(points), VX_SUCCESS);
    EXPECT_EQ(refine(numbers), VX_SUCCESS);
    ASSERT_EQ(itemsOf<f32>(numbers).size(), 8u);
    EXPECT_EQ(std::memcmp(items<f32>(*object(numbers)), items<vx_coordinates2df_t>(*object(points)), 32), 0);
    const vx_matrix transform = matrixOf(std::vector<f32>(9), 3);
    EXPECT_EQ(vxuZelGetPerspectiveTransform(context, points, numbers, transform), VX_SUCCESS);
    EXPECT_NEAR(items<f32>(*object(transform))[0], 1, 1e-3);
    EXPECT_EQ(refine(array(VX_TYPE_FLOAT32, 7)), VX_ERROR_INVALID_PARAMETERS);
}

namespace {
/// x and y, and what else a program keeps of a point.
struct Mark {
    s32 x, y;
    f32 strength, scale, orientation;
    s32 status;
    f32 error;
    u64 id;
};
} // namespace

TEST_F(VendorChains, AnyCornersAreFollowed)
{
    const auto pyramidOf = [&](vx_image picture) {
        const vx_pyramid levels = vxCreatePyramid(context, 3, VX_SCALE_PYRAMID_HALF, 160, 120, VX_DF_IMAGE_U8);
        EXPECT_EQ(vxuGaussianPyramid(context, picture, levels), VX_SUCCESS);
        return levels;
    };
    const vx_image first = blocks(0);
    const vx_pyramid before = pyramidOf(first), after = pyramidOf(blocks(2));
    const vx_array corners = array(VX_TYPE_COORDINATES2D, 30), found = array(VX_TYPE_COORDINATES2D, 30);
    EXPECT_EQ(vxuZelGoodFeatureToTrack(context, first, 100, 20, 8, corners), VX_SUCCESS);
    const auto places = itemsOf<vx_coordinates2d_t>(corners);
    ASSERT_GT(places.size(), 10u);
    std::vector<Mark> marks;
    for (const auto [x, y] : places) marks.push_back({s32(x), s32(y), 0, 0, 0, 0, 0, 1000 + marks.size()});
    const vx_array own = filled(structure(sizeof(Mark)), marks);

    const vx_scalar epsilon = scalar(VX_TYPE_FLOAT32, 0.01f), steps = scalar<u32>(VX_TYPE_UINT32, 20);
    const vx_scalar no = scalar<vx_bool>(VX_TYPE_BOOL, vx_false_e);
    const auto follow = [&](vx_array from, vx_array to) {
        return vxuOpticalFlowPyrLK(context, before, after, from, from, to, VX_TERM_CRITERIA_BOTH, epsilon, steps, no, 15);
    };
    EXPECT_EQ(follow(corners, found), VX_SUCCESS);
    EXPECT_EQ(follow(own, own), VX_SUCCESS);
    const auto now = itemsOf<vx_coordinates2d_t>(found);
    const auto marksNow = itemsOf<Mark>(own);
    ASSERT_EQ(now.size(), places.size());
    u32 right = 0;
    for (std::size_t i = 0; i < now.size(); ++i) {
        right += now[i].x == places[i].x + 2 && now[i].y == places[i].y + 2;
        EXPECT_EQ(std::tuple(u32(marksNow[i].x), u32(marksNow[i].y)), std::tuple(now[i].x, now[i].y));
        EXPECT_EQ(marksNow[i].id, 1000 + i); // behind the results
    }
    EXPECT_GE(right * 10, now.size() * 9);
    for (const u32 type : {u32(VX_TYPE_COORDINATES2DF), u32(VX_TYPE_ORV_LINE_SEGMENT), u32(VX_TYPE_UINT32)}) {
        EXPECT_EQ(follow(array(type, 30), found), VX_ERROR_INVALID_PARAMETERS) << type;
        EXPECT_EQ(follow(corners, array(type, 30)), VX_ERROR_INVALID_PARAMETERS) << type;
    }
}

/// Some callers have to give arrays for everything. Those that a method neither reads nor writes stay as they are.
TEST_F(VendorChains, DummiesAreEnoughWhereNothingUsesThem)
{
    const vx_image picture = blocks(0), patch = image(8, 8, VX_DF_IMAGE_U8, u8(0));
    const vx_matrix identity = matrixOf({1, 0, 0, 1}, 2);
    const vx_image depths = image(160, 120, VX_DF_IMAGE_ORV_F32, 1.f), result = image(160, 120, VX_DF_IMAGE_ORV_F32, 0.f);
    const vx_array alpha = filled<f32>(VX_TYPE_FLOAT32, {1, 0.1f});
    const vx_array counts = array(VX_TYPE_UINT32, 500), points = array(VX_TYPE_UINT16, 4 * 160 * 120);
    const vx_matrix small = vxCreateMatrix(context, VX_TYPE_UINT8, 8, 8);
    const vx_object_array patches = vxCreateObjectArray(context, reference(small), 2);
    const vx_array centres = filled<vx_coordinates2d_t>(VX_TYPE_COORDINATES2D, {{40, 40}, {90, 70}});
    const vx_array places = array(VX_TYPE_COORDINATES2D, 2), scores = array(VX_TYPE_UINT32, 2);
    for (u32 i = 0; i < 2; ++i) {
        const auto [x, y] = itemsOf<vx_coordinates2d_t>(centres)[i];
        u8* const pixels = items<u8>(*static_cast<Matrix*>(object(patches)->items[i]));
        for (u32 p = 0; p < 64; ++p) pixels[p] = at<u8>(picture, x - 4 + p % 8, y - 4 + p / 8);
    }
    constexpr vx_ext_ORV_mser_config_t settings{5, 20, 9000, 0.5f, 0.2f};

    /// run(dummy) gets an array with one item, of a type that suits none of the results.
    const auto expectUntouched = [&](const char* what, auto run) {
        for (const u32 type : {VX_TYPE_UINT8, VX_TYPE_FLOAT64}) {
            const vx_array dummy = filled<u64>(type, {0x0707070707070707});
            const Buffer& memory = object(dummy)->storage;
            EXPECT_EQ(run(dummy), VX_SUCCESS) << what;
            EXPECT_LE(object(dummy)->itemCount, 1u) << what;
            EXPECT_EQ(std::ranges::count(memory, 7), std::ptrdiff_t(memory.size())) << what;
        }
    };
    expectUntouched("extents", [&](vx_array extents) {
        return vxuZelWarpAffine(context, picture, VX_EXT_ORV_WARP_AFFINE_8x8, VX_INTERPOLATION_BILINEAR, {60, 50}, identity,
                                patch, extents);
    });
    expectUntouched("depths", [&](vx_array c) {
        return vxuZelUndistortDisparityConvertDepth(context, depths, picture, depths, 0, alpha, c, result);
    });
    expectUntouched("starts and attributes", [&](vx_array none) {
        return vxuZelMser(context, VX_EXT_ORV_MSER, settings, picture, nullptr, counts, points, none, none, none, none, none);
    });
    expectUntouched("sub-pixels", [&](vx_array none) {
        return vxuZelNCCPatch(context, picture, patches, VX_EXT_ORV_NCC_PATCH_RECT, {9, 9}, 0, 0, centres, places, scores,
                              none);
    });
    EXPECT_EQ(itemsOf<vx_coordinates2d_t>(places)[1].x, 90u);
    EXPECT_NE(vxuZelMser(context, VX_EXT_ORV_MSER_EXT, settings, picture, nullptr, counts, points, array(VX_TYPE_UINT32, 1),
                         nullptr, nullptr, nullptr, nullptr),
              VX_SUCCESS);

    const vx_graph graph = newGraph(); // where types have to be right
    vxZelMserNode(graph, VX_EXT_ORV_MSER, settings, picture, nullptr, counts, points, array(VX_TYPE_UINT32, 1), nullptr,
                  nullptr, nullptr, nullptr);
    vxZelUndistortDisparityConvertDepthNode(graph, depths, picture, depths, 0, alpha, array(VX_TYPE_FLOAT32, 1), result);
    vxZelNCCPatchNode(graph, picture, patches, VX_EXT_ORV_NCC_PATCH_RECT, {9, 9}, 0, 0, centres, places, scores,
                      array(VX_TYPE_COORDINATES2DF, 1));
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(itemsOf<vx_coordinates2d_t>(places)[1].x, 90u);
}
