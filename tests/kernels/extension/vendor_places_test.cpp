// The vendor kernels that find places in images. The functions of the vision library say what is right.
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

namespace {

struct VendorPlaces : VendorKernelTest {
    const vx_context c = handleOf<vx_context>(&context);
    Image& photo(u32 width, u32 height) { return *object(create<vx_image>(c, width, height, U008)); }
    vx_array list(u32 itemType, vx_size capacity) { return vxCreateArray(c, vx_enum(itemType), capacity); }
};

constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};
constexpr u32 few = 3;
u32 found;

Thing listOf(u32 itemType = VX_TYPE_COORDINATES2D, u32 count = few) { return ofAnySize(array(itemType, count)); }

} // namespace

TEST_F(VendorPlaces, FastCorners)
{
    const Thing scores = listOf(VX_TYPE_UINT32);
    static u32 work[3 * few + 25];
    for (const auto [w, h] : sizes) {
        const Thing picture = image(U008, w, h), mask = ofAnyHeight(matrix(VX_TYPE_UINT8, (w + 7) / 8, h, {}));
        check({
            {"9",
             {picture},
             {listOf(), scores},
             KERNEL_CALLS(vxZelCornerFastNode, vxuZelCornerFast, o[0], nullptr, VX_EXT_ORV_CORNER_FAST9, 5, 3, 0, o[1], o[2]),
             EXPECTED_WORK(zelCornerFast9Scoreu8_v2C(p[0], w, h, w, 5, 3, p[1], p[2], few, &found, 0, work))},
            {"10",
             {picture},
             {listOf(), scores},
             KERNEL_CALLS(vxZelCornerFastNode, vxuZelCornerFast, o[0], nullptr, VX_EXT_ORV_CORNER_FAST10, 5, 3, 0, o[1], o[2]),
             EXPECTED_WORK(zelCornerFast10Scoreu8C(p[0], w, h, w, 5, 3, p[1], p[2], few, &found, 0, work))},
            {"9, masked",
             {picture, mask},
             {listOf(), scores},
             KERNEL_CALLS(vxZelCornerFastNode, vxuZelCornerFast, o[0], o[1], VX_EXT_ORV_CORNER_FAST9_IN_MASK, 5, 3, 0, o[2],
                          o[3]),
             EXPECTED_WORK(zelCornerFast9InMaskScoreu8_v2C(p[0], w, h, w, 5, 3, p[2], p[3], few, &found, p[1], w, h, 0, work))},
            {"10, masked",
             {picture, mask},
             {listOf(), scores},
             KERNEL_CALLS(vxZelCornerFastNode, vxuZelCornerFast, o[0], o[1], VX_EXT_ORV_CORNER_FAST10_IN_MASK, 5, 3, 0, o[2],
                          o[3]),
             EXPECTED_WORK(zelCornerFast10InMaskScoreu8C(p[0], w, h, w, 5, 3, p[2], p[3], few, &found, p[1], w, h, 0, work))},
        });
    }
}

TEST_F(VendorPlaces, CornersNeedTheirMasksAndResponses)
{
    Image& black = photo(40, 30);
    black.planes[0].data[20 * 40 + 20] = 200;
    const vx_image picture = handleOf<vx_image>(&black);
    const vx_array corners = list(VX_TYPE_COORDINATES2D, 9), scores = list(VX_TYPE_UINT32, 4);
    const vx_matrix narrow = vxCreateMatrix(c, VX_TYPE_UINT8, 4, 30), wide = vxCreateMatrix(c, VX_TYPE_UINT8, 5, 30);
    const auto fast = [&](vx_matrix mask, vx_enum detector) {
        return vxuZelCornerFast(c, picture, mask, detector, 20, 3, 0, corners, scores);
    };
    EXPECT_EQ(fast(wide, VX_EXT_ORV_CORNER_FAST9_IN_MASK), VX_SUCCESS);
    EXPECT_EQ(object(corners)->itemCount, 1u);
    EXPECT_EQ(object(scores)->itemCount, 1u);
    EXPECT_EQ(fast(narrow, VX_EXT_ORV_CORNER_FAST9_IN_MASK), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(fast(nullptr, VX_EXT_ORV_CORNER_FAST10_IN_MASK), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(fast(narrow, VX_EXT_ORV_CORNER_FAST9), VX_SUCCESS); // which does not read it
    EXPECT_EQ(fast(nullptr, 0x210004), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(object(corners)->itemCount, 0u);
    for (u32 x = 6; x < 36; x += 5) black.planes[0].data[10 * 40 + x] = 200;
    EXPECT_EQ(fast(nullptr, VX_EXT_ORV_CORNER_FAST9), VX_SUCCESS);
    EXPECT_EQ(object(corners)->itemCount, 4u); // there is room for more corners, but not for their scores
    EXPECT_EQ(object(scores)->itemCount, 4u);

    const auto harris = [&](vx_matrix mask, vx_enum detector, vx_array list) {
        return vxuZelCornerHarris(c, picture, mask, detector, {}, list, nullptr);
    };
    EXPECT_EQ(harris(nullptr, VX_EXT_ORV_CORNER_HARRIS_IN_MASK, corners), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(harris(nullptr, VX_EXT_ORV_CORNER_HARRIS_SCORE, corners), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(harris(nullptr, VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE, corners), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(harris(narrow, VX_EXT_ORV_CORNER_HARRIS_IN_MASK, corners), VX_ERROR_INVALID_PARAMETERS);

    auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
    const vx_image tiny = create<vx_image>(c, 4u, 4u, F032); // nothing is written there
    EXPECT_NE(vxZelCornerHarrisNode(handleOf<vx_graph>(&graph), picture, nullptr, VX_EXT_ORV_CORNER_HARRIS, {}, corners, tiny),
              nullptr);
    EXPECT_EQ(graph.process(), VX_SUCCESS);
}

TEST_F(VendorPlaces, OtherCorners)
{
    vx_ext_ORV_harris_corner_t plain{}, scored{};
    plain.plain = {100, 5};
    scored.score = {0.01f, 0.04f, 3, 3, 1, 2, 1};
    for (const auto [w, h] : sizes) {
        const Thing picture = image(U008, w, h);
        const Thing mask = ofAnyHeight(matrix(VX_TYPE_UINT8, (w + 7) / 8, h, std::vector<f32>(w * h)));
        const Thing corners = ofAnySize(array(VX_TYPE_COORDINATES2D, 5, {10, 6, 15, 9, 20, 7, 25, 5, 0, 0}));
        check({
            {"harris",
             {picture},
             {listOf()},
             KERNEL_CALLS(vxZelCornerHarrisNode, vxuZelCornerHarris, o[0], nullptr, VX_EXT_ORV_CORNER_HARRIS, plain, o[1],
                          nullptr),
             EXPECTED_WORK(zelCornerHarrisu8C(p[0], w, h, w, 5, p[1], few, &found, 100))},
            {"harris, masked",
             {picture, mask},
             {listOf()},
             KERNEL_CALLS(vxZelCornerHarrisNode, vxuZelCornerHarris, o[0], o[1], VX_EXT_ORV_CORNER_HARRIS_IN_MASK, plain, o[2],
                          nullptr),
             EXPECTED_WORK(zelCornerHarrisInMasku8C(p[0], w, h, w, 5, p[2], few, &found, 100, p[1], w, h))},
            {"harris, adaptive",
             {picture},
             {listOf(VX_TYPE_COORDINATES2DF)},
             KERNEL_CALLS(vxZelCornerHarrisNode, vxuZelCornerHarris, o[0], nullptr, VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE, plain,
                          o[1], nullptr),
             EXPECTED_WORK(zelCornerHarrisAdaptiveu8C(p[0], w, h, w, 5, p[1], few, &found, 100))},
            {"harris, scored",
             {picture},
             {listOf(), image(F032, w, h)},
             KERNEL_CALLS(vxZelCornerHarrisNode, vxuZelCornerHarris, o[0], nullptr, VX_EXT_ORV_CORNER_HARRIS_SCORE, scored,
                          o[1], o[2]),
             EXPECTED_WORK(
                 zelCornerHarrisScoreu8C(p[0], w, h, w, p[2], 4 * w, p[1], few, &found, 0.01f, 0.04f, 3, 3, 1, 2, 1))},
            {"good features",
             {picture},
             {listOf()},
             KERNEL_CALLS(vxZelGoodFeatureToTrackNode, vxuZelGoodFeatureToTrack, o[0], 50.f, 5, 2.f, o[1]),
             EXPECTED_WORK(zelGoodFeatureToTracku8C(p[0], w, h, w, 2, 5, 50, p[1], few, &found))},
            {"refined",
             {picture, corners},
             {array(VX_TYPE_COORDINATES2DF, 5)},
             KERNEL_CALLS(vxZelCornerRefineSubPixNode, vxuZelCornerRefineSubPix, o[0], o[1], 3, 2, 5, 0.01f, o[2]),
             EXPECTED_WORK(zelCornerRefineSubPixu8C(p[0], w, h, w, 3, 2, 5, 0.01f, p[1], 5, p[2]))},
        });
    }
}

TEST_F(VendorPlaces, ThereAreAsManyRefinedCornersAsCorners)
{
    Image& square = photo(40, 40);
    for (u32 i = 0; i < 400; ++i) *square.planes[0].at(10 + i % 20, 10 + i / 20) = 200;
    const vx_array corners = list(VX_TYPE_COORDINATES2D, 9), refined = list(VX_TYPE_COORDINATES2DF, 3);
    const vx_coordinates2d_t start[] = {{10, 10}, {28, 30}};
    ASSERT_EQ(vxAddArrayItems(corners, 2, start, sizeof *start), VX_SUCCESS);
    EXPECT_EQ(vxuZelCornerRefineSubPix(c, handleOf<vx_image>(&square), corners, 4, 4, 20, 0, refined), VX_SUCCESS);
    EXPECT_EQ(object(refined)->itemCount, 2u);
    const auto* places = reinterpret_cast<vx_coordinates2df_t*>(object(refined)->storage.data());
    EXPECT_NEAR(places[0].x, 9.5702f, 1e-3);
    EXPECT_NEAR(places[1].y, 29.4298f, 1e-3);
    EXPECT_EQ(vxuZelCornerRefineSubPix(c, handleOf<vx_image>(&square), corners, 4, 4, 20, 0, list(VX_TYPE_COORDINATES2DF, 1)),
              VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorPlaces, Extremes)
{
    const auto variant = [&](const char* name, u32 format, u32 type, u32 w, u32 h, u32 count, auto* search) {
        const Thing value = scalar(type), where = listOf(VX_TYPE_COORDINATES2D, count);
        const u32 stride = w * u32(pixelSize(format));
        return VendorKernel{name,
                            {image(format, w, h)},
                            {value, value, where, where},
                            KERNEL_CALLS(vxZelMinMaxLocNode, vxuZelMinMaxLoc, o[0], o[1], o[2], o[3], o[4]),
                            [=](const Packed* p) {
                                u32 x[2 * few], y[2 * few], counts[2];
                                u64 &least = *static_cast<u64*>(p[1]), &most = *static_cast<u64*>(p[2]);
                                least = most = 0;
                                search(p[0], w, h, stride, p[1], p[2], x, y, x + few, y + few, counts, counts + 1, count,
                                       count);
                                for (u32 i = 0; i < count; ++i)
                                    for (u32 k : {0, 1}) {
                                        const vx_coordinates2d_t place{x[i + k * few], y[i + k * few]};
                                        std::memcpy(static_cast<u8*>(p[3 + k]) + i * sizeof place, &place, sizeof place);
                                    }
                            }};
    };
    for (const auto [w, h] : sizes)
        check({
            variant("of words", U016, VX_TYPE_UINT16, w, h, 1, zelMinMaxLocu16_v2C),
            variant("of long words", U032, VX_TYPE_UINT32, w, h, 1, zelMinMaxLocu32_v2C),
            variant("of signed words", S032, VX_TYPE_INT32, w, h, 1, zelMinMaxLocs32_v2C),
            variant("of floats", F032, VX_TYPE_FLOAT32, w, h, 1, zelMinMaxLocf32_v2C),
        });

    const vx_image words = create<vx_image>(c, 9u, 5u, U016);
    const vx_scalar value = vxCreateScalar(c, VX_TYPE_UINT16, nullptr), wrong = vxCreateScalar(c, VX_TYPE_UINT32, nullptr);
    const vx_array where = list(VX_TYPE_COORDINATES2D, 99);
    EXPECT_EQ(vxuZelMinMaxLoc(c, words, value, value, where, where), VX_SUCCESS);
    EXPECT_EQ(object(where)->itemCount, 45u);
    EXPECT_EQ(vxuZelMinMaxLoc(c, words, value, wrong, where, where), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelMinMaxLoc(c, words, value, wrong, where, nullptr), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuZelMinMaxLoc(c, handleOf<vx_image>(&photo(9, 5)), value, value, where, where), VX_ERROR_INVALID_FORMAT);
}

TEST_F(VendorPlaces, MaximaOnLines)
{
    static constexpr f32 step[] = {1, 0};
    Thing direction = array(VX_TYPE_FLOAT32, 2);
    direction.values = {1, 0};
    for (const auto [w, h] : sizes) {
        const f32 centre[] = {f32(w / 2), f32(h / 2)};
        const vx_coordinates2df_t middle{centre[0], centre[1]};
        check({{"maxima",
                {image(U008, w, h), direction},
                {listOf(VX_TYPE_FLOAT32)},
                KERNEL_CALLS(vxZelFindMultipleMaximaNode, vxuZelFindMultipleMaxima, o[0], middle, o[1], 3, -999, 0.f, o[2]),
                EXPECTED_WORK(const f32 at[] = {middle.x, middle.y};
                              zelFindMultipleMaximau8C(p[0], w, h, w, at, step, 3, few, -999, p[2], &found, 0))}});
    }

    // A line that leaves the image stops no graph.
    const vx_image picture = handleOf<vx_image>(&photo(16, 16));
    const vx_array line = list(VX_TYPE_FLOAT32, 2), maxima = list(VX_TYPE_FLOAT32, 9);
    ASSERT_EQ(vxAddArrayItems(line, 2, step, sizeof *step), VX_SUCCESS);
    object(maxima)->itemCount = 9;
    EXPECT_EQ(vxuZelFindMultipleMaxima(c, picture, {2, 8}, line, 3, 1, 0, maxima), ZELVI_ERROR_FAILURE);
    EXPECT_EQ(object(maxima)->itemCount, 0u);
    const vx_graph graph = vxCreateGraph(c);
    EXPECT_NE(vxZelFindMultipleMaximaNode(graph, picture, {2, 8}, line, 3, 1, 0, maxima), nullptr);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
}

TEST_F(VendorPlaces, BoundingRectangles)
{
    check({{"rectangle",
            {ofAnySize(array(VX_TYPE_COORDINATES2D, 40))},
            {array(VX_TYPE_RECTANGLE, 1)},
            KERNEL_CALLS(vxZelBoundingRectangleNode, vxuZelBoundingRectangle, o[0], o[1]),
            EXPECTED_WORK(u32* r = p[1]; zelBoundingRectangleC(p[0], 40, r, r + 1, r + 2, r + 3))}});

    const vx_array points = list(VX_TYPE_COORDINATES2D, 9), rectangle = list(VX_TYPE_RECTANGLE, 2);
    const auto bounds = [&] {
        EXPECT_EQ(vxuZelBoundingRectangle(c, points, rectangle), VX_SUCCESS);
        EXPECT_EQ(object(rectangle)->itemCount, 1u);
        const auto* r = reinterpret_cast<u32*>(object(rectangle)->storage.data());
        return std::vector(r, r + 4);
    };
    EXPECT_EQ(bounds(), std::vector<u32>(4));
    const vx_coordinates2d_t two[] = {{3, 7}, {10, 2}};
    ASSERT_EQ(vxAddArrayItems(points, 2, two, sizeof *two), VX_SUCCESS);
    EXPECT_EQ(bounds(), (std::vector<u32>{3, 2, 7, 5}));
}
