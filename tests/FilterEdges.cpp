#include "versions.h"
#include <algorithm>
#include <array>
#include <vector>

using FilterEdges = Versions;

TEST_F(FilterEdges, SimdEqualsPortable)
{
    const auto pairs = [this](Image image) { return image(2 * (std::max(w, 2u) - 2), std::max(h, 2u) - 2); };
    SAME(zelImageGradientInterleaveds16, a, w, h, stride(a), pairs(d), stride(d));
    SAME(zelImageGradientInterleavedf32, a, w, h, stride(a), pairs(d), stride(d));
    SAME(zelImageGradientScharrInterleaveds16, a, w, h, stride(a), pairs(d), stride(d));
    SAME(zelImageGradientSobelInterleaveds16, a, w, h, stride(a), pairs(d), stride(d));
    SAME(zelImageGradientSobelInterleaveds16_v3, a, w, h, stride(a), pairs(d), stride(d));
    SAME(zelImageGradientSobelInterleavedf32, a, w, h, stride(a), pairs(d), stride(d));
    SAME(zelImageGradientPlanars16, a, w, h, stride(a), d, e.like(d), stride(d));
    SAME(zelImageGradientPlanarf32, a, w, h, stride(a), d, e.like(d), stride(d));
    SAME(zelImageGradientSobelPlanars8, a, w, h, stride(a), d, e.like(d), stride(d));
    SAME(zelImageGradientSobelPlanars16, a, w, h, stride(a), d, e.like(d), stride(d));
    SAME(zelImageGradientSobelPlanars16_v3, a, w, h, stride(a), nullptr, e, stride(e));
    SAME(zelImageGradientSobelPlanarf32, a, w, h, stride(a), d, e.like(d), stride(d));
    SAME(zelImageGradientSobelPlanarf32f32, a, w, h, stride(a), d, e.like(d), stride(d));
    SAME(zelFilterSobel3x3u8, a, w, h, stride(a), d, stride(d));

    const auto border = [this] { return pick(0, 1, 2, 3); };
    SAME(zelFilterSobel3x3u8s16, a, w, h, stride(a), d, e.like(d), stride(d), border(), 200);
    SAME(zelFilterSobel5x5u8s16, a, w, h, stride(a), d, nullptr, stride(d), border(), 200);
    SAME(zelFilterSobel7x7u8s16, a, w, h, stride(a), nullptr, e, stride(e), border(), 200);

    SAME(zelFilterCannyu8, a, w, h, stride(a), pick(3, 5, 7), pick(0, -300), pick(600, 1 << 31), pick(0, 1), d, stride(d), e,
         f.like(e), stride(e));
    const auto half = [this] { return pick(0, 64, 128, 256); };   // both versions find the same squares
    SAME(zelFilterCanny3x3u8, a, w, h, stride(a), d, stride(d), half(), half());
    SAME(zelFilterCanny3x3u8_v3, a, w, h, stride(a), d, stride(d), e, f.like(e), stride(e), half(), half());
}

constexpr u32 side = 7;
using Bytes = std::vector<u8>;

/// An image whose pixels follow from their place.
static Bytes drawn(u32 width, u32 height, auto pixel)
{
    Bytes image;
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) image.push_back(u8(pixel(x, y)));
    return image;
}

TEST_F(FilterEdges, SlopesOfKnownImages)
{
    const auto expect = [](auto pixel, s32 x, s32 y, const char* what) {   // the central differences of the middle pixel
        const Bytes image = drawn(side, side, pixel);
        const std::vector<f32> floats(image.begin(), image.end());
        constexpr u32 middle = 3 * side + 3, pair = 2 * (2 * (side - 2) + 2);
        const auto check = [&]<class T, class D>(void (*function)(const T*, u32, u32, u32, D*, D*, u32), f64 scale) {
            D dx[side * side], dy[side * side];
            std::fill_n(dx, side * side, 7), std::fill_n(dy, side * side, 7);
            const auto from = [&] {
                if constexpr (std::is_same_v<T, f32>) return floats.data();
                else return image.data();
            }();
            function(from, side, side, side * sizeof(T), dx, dy, side * sizeof(D));
            EXPECT_EQ(dx[middle], D(std::is_integral_v<D> ? std::floor(x * scale) : x * scale)) << what;
            EXPECT_EQ(dy[middle], D(std::is_integral_v<D> ? std::floor(y * scale) : y * scale)) << what;
            EXPECT_EQ(dx[side - 1], 7);   // at an edge
        };
        check(zelImageGradientPlanars16V, 1);
        check(zelImageGradientPlanarf32V, 1);
        check(zelImageGradientSobelPlanars8V, 0.5);
        check(zelImageGradientSobelPlanars16V, 0.5);
        check(zelImageGradientSobelPlanars16_v3V, 4);
        check(zelImageGradientSobelPlanarf32V, 0.5);
        check(zelImageGradientSobelPlanarf32f32V, 0.5);
        const auto checkPairs = [&]<class D>(void (*function)(const u8*, u32, u32, u32, D*, u32), f64 scale) {
            D pairs[2 * (side - 2) * (side - 2)];
            function(image.data(), side, side, side, pairs, 2 * (side - 2) * sizeof(D));
            EXPECT_EQ(pairs[pair], D(std::is_integral_v<D> ? std::floor(x * scale) : x * scale)) << what;
            EXPECT_EQ(pairs[pair + 1], D(std::is_integral_v<D> ? std::floor(y * scale) : y * scale)) << what;
        };
        checkPairs(zelImageGradientInterleaveds16V, 1);
        checkPairs(zelImageGradientInterleavedf32V, 1);
        checkPairs(zelImageGradientScharrInterleaveds16V, 16);
        checkPairs(zelImageGradientSobelInterleaveds16V, 0.5);
        checkPairs(zelImageGradientSobelInterleaveds16_v3V, 4);
        checkPairs(zelImageGradientSobelInterleavedf32V, 0.5);

        Bytes strength(side * side, 7);
        zelFilterSobel3x3u8V(image.data(), side, side, side, strength.data(), side);
        EXPECT_EQ(strength[middle], std::min(4 * (std::abs(x) + std::abs(y)), 255)) << what;
        EXPECT_EQ(strength[0], 7);
    };
    expect([](u32 x, u32) { return x; }, 2, 0, "ramp to the right");
    expect([](u32 x, u32 y) { return 100 - 3 * y + x; }, 2, -6, "ramp upwards");
    expect([](u32, u32 y) { return y > 3 ? 255 : 0; }, 0, 255, "step down");
    expect([](u32, u32 y) { return y < 3 ? 255 : 0; }, 0, -255, "step up");
}

TEST_F(FilterEdges, SlopesWithABorder)
{
    const Bytes step = drawn(side, 1, [](u32 x, u32) { return x < 3 ? 0 : 255; });
    using Row = std::array<s16, side>;
    const auto derive = [&](auto sobel, zelBorderType border, u8 value) {
        Row dx, dy;
        dx.fill(7), dy.fill(7);
        EXPECT_EQ(sobel(step.data(), side, 1, side, dx.data(), dy.data(), 2 * side, border, value), ZELVI_SUCCESS);
        EXPECT_TRUE(dy == Row{} || border == ZELVI_BORDER_UNDEFINED);
        return dx;
    };
    EXPECT_EQ(derive(zelFilterSobel7x7u8s16V, ZELVI_BORDER_REPLICATE, 0), (Row{16320, 32767, 32767, 32767, 32767, 16320, 0}));
    EXPECT_EQ(derive(zelFilterSobel5x5u8s16V, ZELVI_BORDER_REPLICATE, 0), (Row{0, 4080, 12240, 12240, 4080, 0, 0}));
    EXPECT_EQ(derive(zelFilterSobel3x3u8s16V, ZELVI_BORDER_REPLICATE, 0), (Row{0, 0, 1020, 1020, 0, 0, 0}));
    EXPECT_EQ(derive(zelFilterSobel3x3u8s16V, ZELVI_BORDER_CONSTANT, 255), (Row{-1020 + 510, 0, 510, 510, 0, 0, 0}));
    EXPECT_EQ(derive(zelFilterSobel3x3u8s16V, ZELVI_BORDER_UNDEFINED, 0), (Row{7, 7, 7, 7, 7, 7, 7}));

    const auto refuse = [&](auto sobel, s16* dx, zelBorderType border) {
        return sobel(step.data(), side, 1, side, dx, nullptr, 2 * side, border, 0);
    };
    Row dx;
    EXPECT_EQ(refuse(zelFilterSobel3x3u8s16V, nullptr, ZELVI_BORDER_REPLICATE), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(refuse(zelFilterSobel5x5u8s16V, nullptr, ZELVI_BORDER_REPLICATE), ZELVI_ERROR_FAILURE);
    EXPECT_EQ(refuse(zelFilterSobel7x7u8s16V, dx.data(), zelBorderType(3)), ZELVI_ERROR_BAD_PARAMETER);
}

// ---- Edges -----------------------------------------------------------------------------------

static Bytes canny(const Bytes& image, u32 width, u32 low, u32 high, zelNormType norm = ZELVI_NORM_L1, u8 size = 3)
{
    const u32 height = image.size() / width;
    Bytes edges(image.size(), 7);
    std::vector<s16> dx(image.size()), dy(image.size());
    EXPECT_EQ(zelFilterCannyu8V(image.data(), width, height, width, size, low, high, norm, edges.data(), width, dx.data(),
                                dy.data(), 2 * width),
              ZELVI_SUCCESS);
    return edges;
}

TEST_F(FilterEdges, TheTwoDetectorsMarkAStepAtDifferentColumns)
{
    const Bytes step = drawn(16, 9, [](u32 x, u32) { return x < 8 ? 0 : 255; });
    const Bytes column7 = drawn(16, 9, [](u32 x, u32) { return x == 7 ? 255 : 0; });
    EXPECT_EQ(canny(step, 16, 10, 30), column7);
    EXPECT_EQ(canny(step, 16, 1019, 1019), column7);
    EXPECT_EQ(canny(step, 16, 10, 1020), Bytes(16 * 9));
    EXPECT_EQ(canny(step, 16, 1019, 1019, ZELVI_NORM_L2, 5), column7);

    Bytes edges(16 * 9, 7);
    std::vector<s16> dx(16 * 9, 7), dy = dx;
    zelFilterCanny3x3u8_v3V(step.data(), 16, 9, 16, edges.data(), 16, dx.data(), dy.data(), 32, 0, 255);
    EXPECT_EQ(edges, drawn(16, 9, [](u32 x, u32 y) { return x == 8 && y > 1 && y < 7 ? 255 : 0; }));
    EXPECT_EQ(std::vector(&dx[2 * 16 + 6], &dx[2 * 16 + 11]), (std::vector<s16>{0, 63, 128, 64, 0}));
    EXPECT_EQ(dx[16 + 8], 0);
    EXPECT_EQ(dy, std::vector<s16>(16 * 9));
    zelFilterCanny3x3u8_v3V(step.data(), 16, 9, 16, edges.data(), 16, dx.data(), nullptr, 32, 0, 257);
    EXPECT_EQ(edges, Bytes(16 * 9));
    EXPECT_EQ(dx[2 * 16 + 8], 128);
}

TEST_F(FilterEdges, WeakPixelsContinueStrongOnes)
{
    // A step that fades to the right: strong at the left, weak as far as its height is more than 20.
    const Bytes fading = drawn(40, 11, [](u32 x, u32 y) { return y < 5 ? 100 : 200 - 2 * x; });
    const Bytes edges = canny(fading, 40, 80, 320);
    EXPECT_EQ(edges[5 * 40 + 5] | edges[4 * 40 + 5], 255);
    EXPECT_EQ(edges[5 * 40 + 30] | edges[4 * 40 + 30], 255);
    EXPECT_EQ(canny(fading, 40, 320, 320)[4 * 40 + 30], 0);

    Bytes relative(40 * 11);
    const auto follow = [&](s32 low, s32 high) {
        zelFilterCanny3x3u8C(fading.data(), 40, 11, 40, relative.data(), 40, low, high);
        return std::count(relative.begin(), relative.end(), 255);
    };
    const auto strong = follow(200, 200), all = follow(100, 200);
    EXPECT_GT(strong, 5);
    EXPECT_GT(all, strong + 5);
    EXPECT_LT(all, 36);
}

TEST_F(FilterEdges, CannyNeedsBothPlanes)
{
    Bytes image(9), edges(9, 7);
    s16 dx[9], dy[9];
    const auto detect = [&](u8 size, s16* dx, s16* dy) {
        return zelFilterCannyu8C(image.data(), 3, 3, 3, size, 1, 2, ZELVI_NORM_L1, edges.data(), 3, dx, dy, 6);
    };
    EXPECT_EQ(detect(4, dx, dy), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(detect(5, dx, nullptr), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(detect(3, nullptr, nullptr), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(detect(7, nullptr, nullptr), ZELVI_ERROR_FAILURE);
    EXPECT_EQ(edges, Bytes(9, 7));
}
