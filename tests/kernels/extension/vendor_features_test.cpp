// The vendor kernels that describe images and their regions. The functions of the vision library say what is right.
#include "framework/data/pyramid.h"
#include "framework/data/tensor.h"
#include "tests/support/vendor_kernels.h"
#include <cmath>
#include <numeric>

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

constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};
u32 found;

} // namespace

TEST_F(VendorFeatures, PatternsAndMoments)
{
    const Thing record = array(VX_TYPE_ORV_IMAGE_MOMENTS, 1);
    for (const auto [w, h] : sizes) {
        check({
            {"patterns",
             {image(U008, w, h)},
             {image(U008, w - 4, h - 4)},
             KERNEL_CALLS(vxZelGLBPNode, vxuZelGLBP, o[0], 2, 7, o[1]),
             EXPECTED_WORK(zelGLBPu8C(p[0], w, h, w, 2, 7, p[1], w - 4))},
            {"moments",
             {image(U008, w, h)},
             {record},
             KERNEL_CALLS(vxZelImageMomentsNode, vxuZelImageMoments, o[0], 1, o[1]),
             EXPECTED_WORK(zelImageMomentsu8C(p[0], w, h, w, p[1], 1))},
            {"moments of long words",
             {image(S032, w, h)},
             {record},
             KERNEL_CALLS(vxZelImageMomentsNode, vxuZelImageMoments, o[0], 0, o[1]),
             EXPECTED_WORK(zelImageMomentss32C(p[0], w, h, 4 * w, p[1], 0))},
            {"moments of floats",
             {image(F032, w, h)},
             {record},
             KERNEL_CALLS(vxZelImageMomentsNode, vxuZelImageMoments, o[0], 0, o[1]),
             EXPECTED_WORK(zelImageMomentsf32C(p[0], w, h, 4 * w, p[1], 0))},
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
            {"edges",
             {image(S016, 2 * w, h), image(U032, w, h)},
             {pixels},
             KERNEL_CALLS(vxZelImageDetectEdgePixelsNode, vxuZelImageDetectEdgePixels, o[0], o[1], inside, 2, 1000.f, o[2]),
             EXPECTED_WORK(zelImageDetectEdgePixelsu8C(p[0], p[1], w, 3, 4, 17, 6, 2, 1000, 3, &found, p[2]))},
            {"all edges",
             {image(S016, 2 * w, h), image(U032, w, h)},
             {pixels},
             KERNEL_CALLS(vxZelImageDetectEdgePixelsNode, vxuZelImageDetectEdgePixels, o[0], o[1], everything, 3, 1000.f, o[2]),
             EXPECTED_WORK(zelImageDetectEdgePixelsu8C(p[0], p[1], w, 2, 2, w - 3, h - 3, 3, 1000, 3, &found, p[2]))},
            {"none below the image",
             {image(S016, 2 * w, h), image(U032, w, h)},
             {pixels},
             KERNEL_CALLS(vxZelImageDetectEdgePixelsNode, vxuZelImageDetectEdgePixels, o[0], o[1], {0, 2 * h, 9999, 9999}, 3,
                          1000.f, o[2]),
             EXPECTED_WORK((void)p)},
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
    constexpr u32 cell = 8, block = 16, step = 8, bins = 9;
    for (const auto& [w, h] : {std::pair<u32, u32>{64, 40}, {45, 33}}) {
        const Thing magnitudes = image(U016, w, h),
                    angles = drawn(U016, w, h, draw(w, h, [](u32 x, u32 y) { return (7 * x + 31 * y) % 360; }));
        for (const auto& [norm, method] : {std::pair{VX_EXT_ORV_HOG_NORM_L2, ZELVI_HOG_NORM_L2},
                                           {VX_EXT_ORV_HOG_NORM_L2_HYS, ZELVI_HOG_NORM_L2_HYS},
                                           {VX_EXT_ORV_HOG_NORM_FHOG, ZELVI_HOG_NORM_FHOG}}) {
            const vx_ext_ORV_hog_config_t config{cell, block, step, bins, norm};
            u32 length = 0;
            void* handle = nullptr;
            EXPECT_EQ(zelHOGInitC(w, h, cell, block, step, bins, method, &length, &handle), ZELVI_SUCCESS);
            check({{"directions",
                    {magnitudes, angles},
                    {tensor(VX_TYPE_UINT16, length)},
                    KERNEL_CALLS(vxZelExtractHOGNode, vxuZelExtractHOG, config, o[0], o[1], o[2]),
                    EXPECTED_WORK(zelExtractHOGu16C(p[0], w, h, 2 * w, p[1], 2 * w, cell, block, step, bins, method, p[2],
                                                    length, handle))}});
            zelHOGDeInitC(handle);
        }
    }
}

TEST_F(VendorFeatures, DirectionsOfPlainGradients)
{
    const vx_image magnitudes = picture<u16>(U016, 64, 128, [](u32, u32) { return u16(100); });
    const vx_image angles = picture<u16>(U016, 64, 128, [](u32, u32) { return u16(20); });
    const auto describe = [&](vx_ext_ORV_hog_config_t config, vx_size room) {
        const vx_tensor features = vxCreateTensor(c, 1, &room, VX_TYPE_UINT16, 0);
        const vx_status status = vxuZelExtractHOG(c, config, magnitudes, angles, features);
        const auto* first = reinterpret_cast<const u16*>(object(features)->storage.data());
        return std::tuple(status, first[0], first[2]);
    };
    using Result = std::tuple<vx_status, u16, u16>;
    EXPECT_EQ(describe({8, 16, 8, 9, VX_EXT_ORV_HOG_NORM_L2}, 3780), Result(VX_SUCCESS, 44, 0));
    EXPECT_EQ(describe({8, 16, 8, 9, VX_EXT_ORV_HOG_NORM_L2_HYS}, 3780), Result(VX_SUCCESS, 127, 0));
    const Result refused(VX_ERROR_INVALID_PARAMETERS, 0, 0);
    EXPECT_EQ(describe({8, 16, 8, 9, VX_EXT_ORV_HOG_NORM_L2}, 3779), refused);
    EXPECT_EQ(describe({8, 65, 8, 9, VX_EXT_ORV_HOG_NORM_L2}, 9999), refused);
    EXPECT_EQ(describe({8, 4, 8, 9, VX_EXT_ORV_HOG_NORM_L2}, 9999), refused);
    EXPECT_EQ(describe({32, 32, 32, 9, VX_EXT_ORV_HOG_NORM_FHOG}, 9999), refused); // 2 x 4 cells
}

/// What the kernel does, on one thread. The results are boxes, sizes, points, starts, variations, polarities and two numbers.
static void findRegions(vx_enum method, const Packed* p, u32 w, u32 h, u32 most)
{
    void* detector = nullptr;
    const auto init = method >= VX_EXT_ORV_MSER_NN8 ? zelMserNN8InitC : zelMserInitFxpC;
    ASSERT_EQ(init(w, h, 2, 30, 900, 1, 0.1f, &detector), 1);
    for (const u32 i : {1, 3, 5, 6, 7, 8}) std::memset(p[i], 0, p[i].memory.size());
    const u32 points = w * h;
    switch (method) {
    case VX_EXT_ORV_MSER: zelMseru8_v2STC(detector, p[0], w, h, w, most, &found, p[1], p[2], points, p[3]); break;
    case VX_EXT_ORV_MSER_EXT:
        zelMserExtu8_v3STC(detector, p[0], w, h, w, most, &found, p[1], p[4], p[2], 4 * points, p[3], p[5], p[6], p[7], p[8]);
        break;
    case VX_EXT_ORV_MSER_NN8: zelMserNN8u8STC(detector, p[0], w, h, w, most, &found, p[1], p[2], points, p[3]); break;
    case VX_EXT_ORV_MSER_EXT_NN8:
        zelMserExtNN8u8STC(detector, p[0], w, h, w, most, &found, p[1], p[2], points, p[3], p[5], p[6], p[7], p[8]);
    }
    zelMserReleaseFxpC(detector);
    ASSERT_EQ(found, most);
}

TEST_F(VendorFeatures, RegionsOfImages)
{
    constexpr u32 w = 64, h = 50, most = 1;
    const Thing blocks = drawn(U008, w, h, draw(w, h, [](u32 x, u32 y) {
                                   return (x / 10 + y / 10) % 2 * 90 + (x / 10 * 7 + y / 10 * 3) % 5 * 12 + (x * y + y) % 3;
                               }));
    const Thing numbers = array(VX_TYPE_UINT32, most);
    for (const vx_enum method : {VX_EXT_ORV_MSER, VX_EXT_ORV_MSER_EXT, VX_EXT_ORV_MSER_NN8, VX_EXT_ORV_MSER_EXT_NN8}) {
        Thing points = array(VX_TYPE_UINT16, 4 * w * h);
        points.anySize = method != VX_EXT_ORV_MSER_EXT;
        Thing starts = numbers, attribute = numbers, polarities = array(VX_TYPE_INT8, most); // some methods don't write them
        starts.anySize = method != VX_EXT_ORV_MSER_EXT;
        attribute.anySize = polarities.anySize = method == VX_EXT_ORV_MSER || method == VX_EXT_ORV_MSER_NN8;
        check({{"regions",
                {blocks},
                {array(VX_TYPE_UINT16, 4 * most), ofAnySize(numbers), points, starts, attribute, polarities, attribute,
                 attribute},
                KERNEL_CALLS(vxZelMserNode, vxuZelMser, method, {2, 30, 900, 1, 0.1f}, o[0], o[1], o[2], o[3], o[4], o[5], o[6],
                             o[7], o[8]),
                EXPECTED_WORK(findRegions(method, p, w, h, most))}});
    }

    const vx_image box = picture<u8>(U008, 64, 50, [](u32 x, u32 y) { // it gets brighter downwards
        const u32 ends[] = {15, 25, 26, 27, 28, 45, 46};
        const bool inside = x >= 10 && x < 30 && y >= 10 && y < 46;
        return u8(inside ? 50 + (std::ranges::upper_bound(ends, y) - ends) : 100);
    });
    const vx_array boxes = list(VX_TYPE_UINT16, 40), counts = list(VX_TYPE_UINT32, 10),
                   points = list(VX_TYPE_UINT16, 4 * 64 * 50);
    const auto search = [&](vx_enum method, vx_array starts) {
        return vxuZelMser(c, method, {1, 50, 1500, 1, 0.1f}, box, boxes, counts, points, starts, nullptr, nullptr, nullptr,
                          nullptr);
    };
    EXPECT_EQ(search(VX_EXT_ORV_MSER, nullptr), VX_SUCCESS);
    EXPECT_EQ(object(counts)->itemCount, 1u);
    EXPECT_EQ(object(boxes)->itemCount, 40u);
    const auto* first = reinterpret_cast<u16*>(object(boxes)->storage.data());
    EXPECT_EQ(std::vector(first, first + 5), std::vector<u16>({10, 29, 27, 10, 0}));
    EXPECT_EQ(search(VX_EXT_ORV_MSER_EXT, nullptr), VX_ERROR_INVALID_PARAMETERS);
    const vx_array starts = list(VX_TYPE_UINT32, 10), lone = list(VX_TYPE_UINT32, 10);
    for (const bool ofNodes : {true, false}) // each without the other
        EXPECT_EQ(vxuZelMser(c, VX_EXT_ORV_MSER_EXT, {1, 50, 1500, 1, 0.1f}, box, nullptr, counts, points, starts, nullptr,
                             nullptr, ofNodes ? lone : nullptr, ofNodes ? nullptr : lone),
                  VX_SUCCESS);
    EXPECT_EQ(vxuZelMser(c, VX_EXT_ORV_MSER_EXT, {1, 50, 1500, 1, 0.1f}, box, boxes, counts, points, starts, counts, nullptr,
                         counts, counts),
              VX_SUCCESS); // one array for several results
    EXPECT_EQ(std::vector(first, first + 4), std::vector<u16>({10, 29, 27, 10}));
    EXPECT_EQ(search(0x213004, list(VX_TYPE_UINT32, 10)), ZELVI_ERROR_BAD_PARAMETER);
}

/// Regions inside each other have more pixels than the image, so their points need as much room.
TEST_F(VendorFeatures, RegionsInsideEachOther)
{
    constexpr u32 w = 160, h = 120, most = 100;
    const vx_image hill = picture<u8>(U008, w, h, [](u32 x, u32 y) { // in steps with soft edges, and with some grain
        const f32 height = 7 * std::hypot((f32(x) - 80) / 78, (f32(y) - 60) / 58), step = std::floor(height);
        const f32 soft = std::clamp((height - step - 0.7f) / 0.3f, 0.f, 1.f);
        return u8(30 + 28 * std::min(step + soft, 7.f) + f32((x * 7 + y * 13 + x * y) % 5));
    });
    constexpr vx_ext_ORV_mser_config_t settings{5, 60, 14400, 0.25f, 0.2f};
    const vx_array counts = list(VX_TYPE_UINT32, most);
    const auto search = [&](const vx_ext_ORV_mser_config_t& config, vx_image image, vx_size values) {
        return vxuZelMser(c, VX_EXT_ORV_MSER, config, image, nullptr, counts, list(VX_TYPE_UINT16, values), nullptr, nullptr,
                          nullptr, nullptr, nullptr);
    };
    EXPECT_EQ(search(settings, hill, 20 * w * h), VX_SUCCESS);
    const std::size_t all = object(counts)->itemCount;
    const u32* const sizes = items<u32>(*object(counts));
    EXPECT_GT(std::accumulate(sizes, sizes + all, 0u), w * h);

    EXPECT_EQ(search(settings, hill, 2 * w * h), VX_SUCCESS); // as many as fit
    const std::size_t some = object(counts)->itemCount;
    EXPECT_TRUE(some > 0 && some < all) << some << " of " << all;
    EXPECT_LE(std::accumulate(sizes, sizes + some, 0u), w * h);
    EXPECT_NE(search(settings, hill, 2 * settings.minArea), VX_SUCCESS);
    EXPECT_EQ(object(counts)->itemCount, 0u);

    const auto inGraph = [&](const vx_ext_ORV_mser_config_t& config) {
        const vx_graph graph = create<vx_graph>(c);
        vxZelMserNode(graph, VX_EXT_ORV_MSER, config, hill, nullptr, counts, vxCreateVirtualArray(graph, 0, 0), nullptr,
                      nullptr, nullptr, nullptr, nullptr);
        return vxProcessGraph(graph);
    };
    EXPECT_EQ(inGraph(settings), VX_SUCCESS);
    EXPECT_EQ(object(counts)->itemCount, all);

    for (const vx_ext_ORV_mser_config_t& useless : {vx_ext_ORV_mser_config_t{0, 60, 14400, 0.25f, 0.2f},
                                                    {256, 60, 14400, 0.25f, 0.2f},
                                                    {5, 60, 61, 0.25f, 0.2f},
                                                    {5, 60, 14400, 0, 0.2f}}) {
        EXPECT_EQ(search(useless, hill, 20 * w * h), ZELVI_ERROR_BAD_PARAMETER);
        EXPECT_NE(inGraph(useless), VX_SUCCESS);
    }
    EXPECT_EQ(search(settings, create<vx_image>(c, 50u, 100u, U008), 2 * 50 * 100), VX_SUCCESS); // too narrow for any region
    EXPECT_EQ(object(counts)->itemCount, 0u);
}

/// With room for fewer regions than there are, a search gives as many as fit. Open arrays have room for the points of all.
TEST_F(VendorFeatures, RegionsForWhichThereIsRoom)
{
    static constexpr u32 w = 240, h = 240;
    const vx_image squares = picture<u8>(U008, w, h, [](u32 x, u32 y) { // each has four inside it, and there is some grain
        u32 value = 20 + (x * 7 + y * 13 + x * y) % 9;
        for (u32 depth = 0; depth < 5; ++depth) {
            const u32 side = w >> depth, left = x % side, top = y % side;
            if (std::min({left, top, side - 1 - left, side - 1 - top}) > depth) value += 40;
        }
        return u8(value);
    });
    constexpr vx_ext_ORV_mser_config_t settings{5, 20, 57000, 0.25f, 0.7f};
    using Result = std::pair<vx_status, std::size_t>;
    const auto searchAtOnce = [&](vx_enum method, u32 room) {
        const vx_array counts = list(VX_TYPE_UINT32, room), starts = list(VX_TYPE_UINT32, room);
        const vx_status status = vxuZelMser(c, method, settings, squares, nullptr, counts, list(VX_TYPE_UINT16, 10 * w * h),
                                            starts, nullptr, nullptr, nullptr, nullptr);
        return Result(status, object(counts)->itemCount);
    };
    const auto searchInGraph = [&](vx_enum method, u32 room) {
        const vx_graph graph = create<vx_graph>(c);
        const vx_array counts = list(VX_TYPE_UINT32, room), starts = list(VX_TYPE_UINT32, room);
        vxZelMserNode(graph, method, settings, squares, nullptr, counts, vxCreateVirtualArray(graph, 0, 0), starts, nullptr,
                      nullptr, nullptr, nullptr);
        const vx_status status = vxProcessGraph(graph);
        return Result(status, object(counts)->itemCount);
    };
    for (const vx_enum method : {VX_EXT_ORV_MSER, VX_EXT_ORV_MSER_EXT, VX_EXT_ORV_MSER_NN8, VX_EXT_ORV_MSER_EXT_NN8}) {
        const u32 all = u32(searchAtOnce(method, 100).second);
        EXPECT_GT(all, 10u);
        for (const u32 room : {1u, 3u, all - 1, all}) {
            EXPECT_EQ(searchAtOnce(method, room), Result(VX_SUCCESS, room)) << method;
            EXPECT_EQ(searchInGraph(method, room), Result(VX_SUCCESS, room)) << method;
        }
    }
}

TEST_F(VendorFeatures, CirclesAndLines)
{
    const Thing circles = ofAnySize(array(VX_TYPE_ORV_HOUGH_CIRCLE, 3)), lines = ofAnySize(array(VX_TYPE_LINE_2D, 3));
    for (const u32 w : {104, 91}) {
        constexpr u32 h = 60;
        const auto disk = draw(w, h, [](u32 x, u32 y) { return (x - 50) * (x - 50) + (y - 30) * (y - 30) < 400 ? 200 : 50; });
        const auto cross = draw(w, h, [](u32 x, u32 y) { return x == 40 || y == 20 ? 255 : 0; });
        check({{"circles",
                {drawn(U008, w, h, disk)},
                {circles},
                KERNEL_CALLS(vxZelHoughCircleNode, vxuZelHoughCircle, o[0], 10, 100, 12, 5, 40, o[1]),
                EXPECTED_WORK(zelHoughCircleu8C(p[0], w, h, w, p[1], &found, 3, 10, 100, 12, 5, 40, nullptr))}});
        EXPECT_GE(found, 1u);
        check({{"lines",
                {drawn(U008, w, h, cross)},
                {lines},
                KERNEL_CALLS(vxZelHoughLineNode, vxuZelHoughLine, o[0], 1.f, o[1]),
                EXPECTED_WORK(zelHoughLineu8C(p[0], w, h, w, 1, 3, &found, p[1]))}});
        EXPECT_GE(found, 1u);
    }
    const vx_image black = create<vx_image>(c, 100u, 100u, U008);
    EXPECT_EQ(vxuZelHoughCircle(c, black, 10, 100, 12, 5, 40, list(VX_TYPE_LINE_2D, 9)), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorFeatures, LineSegmentsOfPyramids)
{
    constexpr u32 size = 64, most = 4;
    for (const u32 levels : {1, 2}) {
        std::vector<f32> edge;
        for (u32 side = size; side > size >> levels; side /= 2)
            for (u32 i = 0; i < side * side; ++i) edge.push_back(i % side < side / 2 ? 50 : 150);
        check(
            {{"segments",
              {pyramid(size, size, levels, edge)},
              {array(VX_TYPE_UINT32, most * 2 * size), ofAnySize(array(VX_TYPE_ORV_LINE_SEGMENT, most))},
              KERNEL_CALLS(vxZelImageDetectLineSegmentsNode, vxuZelImageDetectLineSegments, o[0], 0, 0.9f, 20, 10, o[1], o[2]),
              [=](const Packed* p) {
                  zelPyramidLevel_v2 sizes[2];
                  for (u32 i = 0; i < levels; ++i) sizes[i] = {p[0].planes[i].data, size >> i, size >> i, size >> i};
                  std::memset(p[1], 0, p[1].memory.size());
                  zelImageDetectLineSegmentsu8C(sizes, levels, 0, 20, 10, most, p[1], p[2], &found, 0.9f);
              }}});
        EXPECT_GE(found, 1u);
    }
    const vx_pyramid one = vxCreatePyramid(c, 1, VX_SCALE_PYRAMID_HALF, size, size, U008);
    EXPECT_EQ(vxuZelImageDetectLineSegments(c, one, 0, 0.9f, 30, 10, nullptr, list(VX_TYPE_ORV_LINE_SEGMENT, 2)), VX_SUCCESS);
    EXPECT_EQ(vxuZelImageDetectLineSegments(c, one, 0, 0.9f, 30, 10, nullptr, list(VX_TYPE_ORV_LINE_SEGMENT, 1)),
              VX_ERROR_INVALID_PARAMETERS);

    // At once the levels may have any sizes. Places are those of the largest all the same.
    const vx_pyramid uneven = vxCreatePyramid(c, 2, VX_SCALE_PYRAMID_ORB, size, size, U008);
    EXPECT_EQ(vxuGaussianPyramid(c, picture<u8>(U008, size, size, [](u32 x, u32) { return u8(x < 48 ? 50 : 150); }), uneven),
              VX_SUCCESS);
    const vx_array segments = list(VX_TYPE_ORV_LINE_SEGMENT, most);
    EXPECT_EQ(vxuZelImageDetectLineSegments(c, uneven, 0, 0.9f, 20, 10, nullptr, segments), VX_SUCCESS);
    ASSERT_GE(object(segments)->itemCount, 1u);
    EXPECT_NEAR(items<zelLineSegment>(*object(segments))->startX, 48, 2);
}

TEST_F(VendorFeatures, OpenArraysGetCapacitiesThatRun)
{
    const vx_image in = picture<u8>(U008, 64, 48, [](u32 x, u32 y) { return u8(x / 16 % 2 == y / 16 % 2 ? 50 : 200); });
    const vx_pyramid levels = vxCreatePyramid(c, 2, VX_SCALE_PYRAMID_HALF, 64, 48, U008);
    const auto manyPoints = [&](u32 type) {
        const vx_array points = list(type, 300);
        object(points)->itemCount = 300;
        return points;
    };
    vx_graph graph = vxCreateGraph(c);
    const auto open = [&] { return vxCreateVirtualArray(graph, 0, 0); };
    const auto expectToRun = [&](const char* name, vx_node node) {
        EXPECT_NE(node, nullptr) << name;
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS) << name;
        vxReleaseGraph(&graph);
        graph = vxCreateGraph(c);
    };
    const auto regions = [&](vx_enum method, vx_array boxes) {
        return vxZelMserNode(graph, method, {2, 30, 900, 1, 0.1f}, in, boxes, open(), open(), open(), open(), open(), open(),
                             open());
    };
    const auto segments = [&](vx_array pixels) {
        return vxZelImageDetectLineSegmentsNode(graph, levels, 1, 0.9f, 10, 9, pixels, open());
    };
    expectToRun("regions", regions(VX_EXT_ORV_MSER, open()));
    expectToRun("paths", regions(VX_EXT_ORV_MSER_EXT, open()));
    expectToRun("few boxes", regions(VX_EXT_ORV_MSER, list(VX_TYPE_UINT16, 40)));
    expectToRun("segments", segments(open()));
    expectToRun("few pixels", segments(list(VX_TYPE_UINT32, 5 * (64 + 48))));
    expectToRun("corners", vxZelCornerRefineSubPixNode(graph, in, manyPoints(VX_TYPE_COORDINATES2D), 3, 3, 5, 0.1f, open()));
    expectToRun("tracks", vxZelTrackLKOpticalFlowNode(graph, in, in, levels, levels, levels, levels,
                                                      manyPoints(VX_TYPE_COORDINATES2DF), 5, 5, 3, open(), open()));
    vxReleaseGraph(&graph);
}
