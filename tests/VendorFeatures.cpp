// The vendor kernels that describe images and their regions. The functions of the vision library say what is right.
#include "framework/data/pyramid.h"
#include "framework/data/tensor.h"
#include "vendor_kernels.h"

using namespace tvk::openvx;

namespace {

struct VendorFeatures : VendorKernelTest {
    const vx_context c = handleOf<vx_context>(&context);
    template <class T> vx_image picture(u32 format, u32 width, u32 height, T (*valueAt)(u32 x, u32 y))
    {
        const vx_image image = create<vx_image>(c, width, height, format);
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                const T value = valueAt(x, y);
                std::memcpy(object(image)->planes[0].at(x, y), &value, sizeof value);
            }
        return image;
    }
    vx_array list(u32 itemType, vx_size capacity) { return vxCreateArray(c, vx_enum(itemType), capacity); }
};

constexpr struct { u32 width, height; } sizes[] = {{104, 24}, {37, 13}};
u32 found;

} // namespace

TEST_F(VendorFeatures, PatternsAndMoments)
{
    const Thing record = ofAnySize(array(VX_TYPE_ORV_IMAGE_MOMENTS, 1));
    for (const auto [w, h] : sizes) {
        check({
            {"patterns", {image(U008, w, h)}, {image(U008, w - 4, h - 4)}, CALLS(GLBP, o[0], 2, 7, o[1]),
             WORK(zelGLBPu8C(p[0], w, h, w, 2, 7, p[1], w - 4))},
            {"moments", {image(U008, w, h)}, {record}, CALLS(ImageMoments, o[0], 1, o[1]),
             WORK(zelImageMomentsu8C(p[0], w, h, w, p[1], 1))},
            {"moments of long words", {image(S032, w, h)}, {record}, CALLS(ImageMoments, o[0], 0, o[1]),
             WORK(zelImageMomentss32C(p[0], w, h, 4 * w, p[1], 0))},
            {"moments of floats", {image(F032, w, h)}, {record}, CALLS(ImageMoments, o[0], 0, o[1]),
             WORK(zelImageMomentsf32C(p[0], w, h, 4 * w, p[1], 0))},
        });
    }
    const vx_image small = create<vx_image>(c, 9u, 9u, U008);
    for (const u32 points : {0, 9}) EXPECT_EQ(vxuZelGLBP(c, small, 1, points, small), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorFeatures, EdgePixels)
{
    static constexpr vx_rectangle_t inside{3, 4, 20, 10}, everything{0, 0, 9999, 9999};
    const Thing pixels = ofAnySize(array(VX_TYPE_COORDINATES2D, 3));
    for (const auto [w, h] : sizes)
        check({
            {"edges", {image(S016, 2 * w, h), image(U032, w, h)}, {pixels},
             CALLS(ImageDetectEdgePixels, o[0], o[1], inside, 2, 1000.f, o[2]),
             WORK(zelImageDetectEdgePixelsu8C(p[0], p[1], w, 3, 4, 17, 6, 2, 1000, 3, &found, p[2]))},
            {"all edges", {image(S016, 2 * w, h), image(U032, w, h)}, {pixels},
             CALLS(ImageDetectEdgePixels, o[0], o[1], everything, 3, 1000.f, o[2]),
             WORK(zelImageDetectEdgePixelsu8C(p[0], p[1], w, 2, 2, w - 3, h - 3, 3, 1000, 3, &found, p[2]))},
        });

    const vx_image gradients = create<vx_image>(c, 40u, 20u, S016), magnitudes = create<vx_image>(c, 20u, 20u, U032);
    const auto search = [&](vx_rectangle_t rect, u32 spacing) {
        return vxuZelImageDetectEdgePixels(c, gradients, magnitudes, rect, spacing, 1, list(VX_TYPE_COORDINATES2D, 5));
    };
    EXPECT_EQ(search({3, 3, 9, 9}, 1), VX_SUCCESS);
    EXPECT_EQ(search({3, 3, 9, 9}, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(search({9, 3, 3, 9}, 1), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorFeatures, Directions)
{
    const vx_image magnitudes = picture<u16>(U016, 64, 128, [](u32, u32) { return u16(100); });
    const vx_image angles = picture<u16>(U016, 64, 128, [](u32, u32) { return u16(20); });
    const auto describe = [&](vx_ext_ORV_hog_config_t config, vx_size room) {
        const vx_tensor features = vxCreateTensor(c, 1, &room, VX_TYPE_UINT16, 0);
        std::vector<vx_status> statuses;
        for (const u64 target : {1, 2, 4, 0x200}) {
            context.immediateTarget = target;
            statuses.push_back(vxuZelExtractHOG(c, config, magnitudes, angles, features));
        }
        const vx_graph graph = vxCreateGraph(c);
        EXPECT_NE(vxZelExtractHOGNode(graph, config, magnitudes, angles, features), nullptr);
        EXPECT_EQ(vxProcessGraph(graph) == VX_SUCCESS, statuses[0] == VX_SUCCESS);
        EXPECT_EQ(std::ranges::count(statuses, statuses[0]), 4);
        const auto* first = reinterpret_cast<const u16*>(object(features)->storage.data());
        return std::tuple(statuses[0], first[0], first[2]);
    };
    using Result = std::tuple<vx_status, u16, u16>;
    const vx_ext_ORV_hog_config_t plain{8, 16, 8, 9, VX_EXT_ORV_HOG_NORM_L2};
    EXPECT_EQ(describe(plain, 3780), Result(VX_SUCCESS, 44, 0));
    EXPECT_EQ(describe({8, 16, 8, 9, VX_EXT_ORV_HOG_NORM_L2_HYS}, 3780), Result(VX_SUCCESS, 127, 0));
    const Result refused(VX_ERROR_INVALID_PARAMETERS, 0, 0);
    EXPECT_EQ(describe(plain, 3779), refused);
    EXPECT_EQ(describe({8, 65, 8, 9, VX_EXT_ORV_HOG_NORM_L2}, 9999), refused);
    EXPECT_EQ(describe({8, 4, 8, 9, VX_EXT_ORV_HOG_NORM_L2}, 9999), refused);
    EXPECT_EQ(describe({32, 32, 32, 9, VX_EXT_ORV_HOG_NORM_FHOG}, 9999), refused);   // 2 x 4 cells
}

TEST_F(VendorFeatures, RegionsOfImages)
{
    const vx_image box = picture<u8>(U008, 64, 50, [](u32 x, u32 y) {   // it gets brighter downwards
        const u32 ends[] = {15, 25, 26, 27, 28, 45, 46};
        const bool inside = x >= 10 && x < 30 && y >= 10 && y < 46;
        return u8(inside ? 50 + (std::ranges::upper_bound(ends, y) - ends) : 100);
    });
    const vx_array boxes = list(VX_TYPE_UINT16, 40), counts = list(VX_TYPE_UINT32, 10),
                   points = list(VX_TYPE_UINT16, 4 * 64 * 50);
    const vx_array starts = list(VX_TYPE_UINT32, 10), few = list(VX_TYPE_UINT32, 9);
    const auto search = [&](vx_enum method, vx_array starts) {
        return vxuZelMser(c, method, {1, 50, 1500, 1, 0.1f}, box, boxes, counts, points, starts, nullptr, nullptr, nullptr,
                          nullptr);
    };
    for (const vx_enum method : {VX_EXT_ORV_MSER, VX_EXT_ORV_MSER_EXT, VX_EXT_ORV_MSER_NN8, VX_EXT_ORV_MSER_EXT_NN8}) {
        SCOPED_TRACE(method);
        EXPECT_EQ(search(method, starts), VX_SUCCESS);
        const u32 regions = method >= VX_EXT_ORV_MSER_NN8 ? 0 : 1;
        EXPECT_EQ(object(counts)->itemCount, regions);
        EXPECT_EQ(object(boxes)->itemCount, 40u);
        const auto* first = reinterpret_cast<u16*>(object(boxes)->storage.data());
        EXPECT_EQ(std::vector(first, first + 5), regions ? std::vector<u16>({10, 29, 27, 10, 0}) : std::vector<u16>(5));
    }
    EXPECT_EQ(search(VX_EXT_ORV_MSER_EXT, nullptr), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(search(VX_EXT_ORV_MSER_EXT, few), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(search(VX_EXT_ORV_MSER, nullptr), VX_SUCCESS);
    EXPECT_EQ(search(0x213004, starts), ZELVI_ERROR_BAD_PARAMETER);
}

TEST_F(VendorFeatures, CirclesAndLines)
{
    const vx_image disk = picture<u8>(U008, 100, 100, [](u32 x, u32 y) {
        return u8((x - 50) * (x - 50) + (y - 50) * (y - 50) < 400 ? 200 : 50);
    });
    const vx_image line = picture<u8>(U008, 200, 150, [](u32 x, u32) { return u8(x == 40 ? 255 : 0); });
    const vx_array circles = list(VX_TYPE_ORV_HOUGH_CIRCLE, 9), lines = list(VX_TYPE_LINE_2D, 9);
    const auto look = [&] {
        ASSERT_GE(object(circles)->itemCount, 1u);
        const auto* circle = reinterpret_cast<const zelCircle*>(object(circles)->storage.data());
        EXPECT_NEAR(circle->x, 50, 2);
        EXPECT_NEAR(circle->radius, 20, 2);
        EXPECT_EQ(object(lines)->itemCount, 1u);
    };
    for (const u64 target : {1, 2, 4, 0x200}) {
        context.immediateTarget = target;
        EXPECT_EQ(vxuZelHoughCircle(c, disk, 10, 100, 12, 5, 40, circles), VX_SUCCESS);
        EXPECT_EQ(vxuZelHoughLine(c, line, 1, lines), VX_SUCCESS);
        look();
    }
    const vx_graph graph = vxCreateGraph(c);
    vxZelHoughCircleNode(graph, disk, 10, 100, 12, 5, 40, circles), vxZelHoughLineNode(graph, line, 1, lines);
    for (s32 run = 0; run < 2; ++run) {
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        look();
    }
    EXPECT_EQ(vxuZelHoughCircle(c, disk, 10, 100, 12, 5, 40, lines), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorFeatures, LineSegmentsOfPyramids)
{
    const vx_pyramid pyramid = vxCreatePyramid(c, 1, VX_SCALE_PYRAMID_HALF, 64, 64, U008);
    const Image& level = *object(pyramid)->levelImages[0];
    for (u32 i = 0; i < 64 * 64; ++i) *level.planes[0].at(i % 64, i / 64) = i % 64 < 32 ? 50 : 150;
    const auto search = [&](vx_size lines, vx_size indices) {
        const vx_array segments = list(VX_TYPE_ORV_LINE_SEGMENT, lines), places = list(VX_TYPE_UINT32, indices);
        const vx_status status = vxuZelImageDetectLineSegments(c, pyramid, 0, 0.9f, 30, 10, places, segments);
        const vx_graph graph = vxCreateGraph(c);
        vxZelImageDetectLineSegmentsNode(graph, pyramid, 0, 0.9f, 30, 10, places, segments);
        EXPECT_EQ(vxProcessGraph(graph) == VX_SUCCESS, status == VX_SUCCESS);
        return std::tuple(status, object(segments)->itemCount, object(places)->itemCount);
    };
    EXPECT_EQ(search(9, 2000), std::tuple(VX_SUCCESS, 1, 2000));
    EXPECT_EQ(search(9, 9 * 128 - 1), std::tuple(VX_ERROR_INVALID_PARAMETERS, 0, 0));
    EXPECT_EQ(search(1, 2000), std::tuple(VX_ERROR_INVALID_PARAMETERS, 0, 0));
}
