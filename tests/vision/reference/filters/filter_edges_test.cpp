// Slopes of brightness, and edges.
#include "tests/support/pictures.h"
#include "tests/support/versions.h"
#include <array>
#include <cmath>

using FilterEdges = Versions;

TEST_F(FilterEdges, KeepGuardBytesAndAgreeInAllVersions)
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

    SAME(zelEdgeWeightings16, d, w, h, stride(d), pick(0, 8000), pick(0, 200), 10, 100, 100);

    SAME(zelFilterCannyu8, a, w, h, stride(a), pick(3, 5, 7), pick(0, -300), pick(600, 1 << 31), pick(0, 1), d, stride(d), e,
         f.like(e), stride(e));
    const auto half = [this] { return pick(0, 64, 128, 256); }; // both versions find the same squares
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

/// The weighted differences of the pixels around one, to the right and downwards.
static std::array<s32, 2> slopesAt(const Bytes& image, u32 width, u32 x, u32 y, s32 outer, s32 inner)
{
    const u8* const here = &image[y * width + x];
    const auto weigh = [=](s32 aside, s32 ahead) { // steps through the memory
        const auto difference = [=](s32 i) { return here[i * aside + ahead] - here[i * aside - ahead]; };
        return outer * (difference(-1) + difference(1)) + inner * difference(0);
    };
    return {weigh(s32(width), 1), weigh(1, s32(width))};
}

/// Compares all slopes that functions find in an image.
static void expectSlopes(const Bytes& image, u32 width)
{
    const u32 height = u32(image.size() / width), columns = std::max(width, 2u) - 2, rows = std::max(height, 2u) - 2;
    const std::vector<f32> floats(image.begin(), image.end());
    const auto compare = [&]<class D>(s32 outer, s32 inner, f64 scale, std::vector<D>& dx, std::vector<D>& dy, auto place) {
        for (u32 y = 0; y < rows; ++y)
            for (u32 x = 0; x < columns; ++x) {
                const auto slopes = slopesAt(image, width, x + 1, y + 1, outer, inner);
                for (const u32 down : {0, 1}) {
                    D& found = (down ? dy : dx)[place(x, y, down)];
                    const f64 expected = slopes[down] * scale;
                    ASSERT_EQ(found, D(std::is_integral_v<D> ? std::floor(expected) : expected))
                        << width << " x " << height << ": " << x << ", " << y << ", weights " << outer << ' ' << inner;
                    found = 7;
                }
            }
        EXPECT_EQ(std::ranges::count(dx, 7), dx.size()); // nothing at the edges
        EXPECT_EQ(std::ranges::count(dy, 7), dy.size());
    };
    const auto check = [&]<class T, class D>(void (*function)(const T*, u32, u32, u32, D*, D*, u32), s32 outer, s32 inner,
                                             f64 scale) {
        std::vector<D> dx(image.size(), 7), dy = dx;
        const auto from = [&] {
            if constexpr (std::is_same_v<T, f32>) return floats.data();
            else return image.data();
        }();
        function(from, width, height, width * sizeof(T), dx.data(), dy.data(), width * sizeof(D));
        compare(outer, inner, scale, dx, dy, [=](u32 x, u32 y, u32) { return (y + 1) * width + x + 1; });
    };
    check(zelImageGradientPlanars16V, 0, 1, 1);
    check(zelImageGradientPlanarf32V, 0, 1, 1);
    check(zelImageGradientSobelPlanars8V, 1, 2, 0.125);
    check(zelImageGradientSobelPlanars16V, 1, 2, 0.125);
    check(zelImageGradientSobelPlanars16_v3V, 1, 2, 1);
    check(zelImageGradientSobelPlanarf32V, 1, 2, 0.125);
    check(zelImageGradientSobelPlanarf32f32V, 1, 2, 0.125);
    const auto checkPairs = [&]<class D>(void (*function)(const u8*, u32, u32, u32, D*, u32), s32 outer, s32 inner, f64 scale) {
        std::vector<D> pairs(2 * columns * rows, 7);
        function(image.data(), width, height, 0, pairs.data(), 2 * columns * sizeof(D)); // packed rows
        compare(outer, inner, scale, pairs, pairs, [=](u32 x, u32 y, u32 down) { return 2 * (y * columns + x) + down; });
    };
    checkPairs(zelImageGradientInterleaveds16V, 0, 1, 1);
    checkPairs(zelImageGradientInterleavedf32V, 0, 1, 1);
    checkPairs(zelImageGradientScharrInterleaveds16V, 3, 10, 1);
    checkPairs(zelImageGradientSobelInterleaveds16V, 1, 2, 0.125);
    checkPairs(zelImageGradientSobelInterleaveds16_v3V, 1, 2, 1);
    checkPairs(zelImageGradientSobelInterleavedf32V, 1, 2, 0.125);

    Bytes strength(image.size(), 7), expected = strength;
    zelFilterSobel3x3u8V(image.data(), width, height, width, strength.data(), width);
    for (u32 y = 1; y <= rows; ++y)
        for (u32 x = 1; x <= columns; ++x) {
            const auto [dx, dy] = slopesAt(image, width, x, y, 1, 2);
            expected[y * width + x] = u8(std::min(std::abs(dx) + std::abs(dy), 255));
        }
    EXPECT_EQ(strength, expected);
}

TEST_F(FilterEdges, SlopesOfImages)
{
    const auto expect = [](auto pixel, s32 x, s32 y) { // the differences around the middle pixel
        const Bytes image = drawn(side, side, pixel);
        EXPECT_EQ(slopesAt(image, side, 3, 3, 0, 1), (std::array{x, y}));
        expectSlopes(image, side);
    };
    expect([](u32 x, u32) { return x; }, 2, 0);
    expect([](u32 x, u32 y) { return 100 - 3 * y + x; }, 2, -6);
    expect([](u32, u32 y) { return y > 3 ? 255 : 0; }, 0, 255);
    expect([](u32, u32 y) { return y < 3 ? 255 : 0; }, 0, -255);
    for (const auto [width, height] : pictureSizes) expectSlopes(noise<u8>(width, height).pixels, width);
}

TEST_F(FilterEdges, SlopesWithABorder)
{
    const Bytes step = drawn(side, 1, [](u32 x, u32) { return x < 3 ? 0 : 255; });
    using Row = std::array<s16, side>;
    const auto derive = [&](auto sobel, zelBorderType border, u8 value) {
        Row dx, dy;
        dx.fill(7);
        dy.fill(7);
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

TEST_F(FilterEdges, SlopesOfWindows)
{
    const std::vector<s32> smooth[] = {{1, 2, 1}, {1, 4, 6, 4, 1}, {1, 6, 15, 20, 15, 6, 1}};
    const std::vector<s32> slope[] = {{-1, 0, 1}, {-1, -2, 0, 2, 1}, {-1, -4, -5, 0, 5, 4, 1}};
    const decltype(&zelFilterSobel3x3u8s16V) sobels[] = {zelFilterSobel3x3u8s16V, zelFilterSobel5x5u8s16V,
                                                         zelFilterSobel7x7u8s16V};
    for (const auto [width, height] : pictureSizes)
        for (const zelBorderType border : {ZELVI_BORDER_UNDEFINED, ZELVI_BORDER_CONSTANT, ZELVI_BORDER_REPLICATE})
            for (u32 kind = 0; kind < 3; ++kind) {
                Picture<u8> image = noise<u8>(width, height);
                Picture<s16> dx(width, height, 7), dy = dx, expectedX = dx, expectedY = dx;
                sobels[kind](image.data(), width, height, width, dx.data(), dy.data(), dx.stride(), border, 200);
                const s32 radius = s32(kind) + 1;
                for (u32 y = 0; y < height; ++y)
                    for (u32 x = 0; x < width; ++x) {
                        if (border == ZELVI_BORDER_UNDEFINED && !image.surrounds(x, y, u32(radius))) continue;
                        s32 across = 0, down = 0;
                        for (s32 v = -radius; v <= radius; ++v)
                            for (s32 u = -radius; u <= radius; ++u) {
                                const s32 pixel = image.at(s64{x} + u, s64{y} + v, border, 200);
                                across += smooth[kind][v + radius] * slope[kind][u + radius] * pixel;
                                down += slope[kind][v + radius] * smooth[kind][u + radius] * pixel;
                            }
                        expectedX.at(x, y) = s16(std::clamp(across, -32768, 32767));
                        expectedY.at(x, y) = s16(std::clamp(down, -32768, 32767));
                    }
                EXPECT_TRUE(dx == expectedX && dy == expectedY)
                    << width << " x " << height << ", border " << border << ", radius " << radius;
            }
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

/// The slopes of 7 x 7 pixels exceed 16 bits there. The caller gets them cut.
TEST_F(FilterEdges, TheSharpestEdgesAreFoundWithAllKernels)
{
    constexpr u32 side = 24;
    const Bytes diagonal = drawn(side, side, [](u32 x, u32 y) { return x + y < side ? 0 : 255; });
    const Bytes ridge = drawn(side, side, [](u32 x, u32 y) { return x + y == side - 1 || x + y == side ? 255 : 0; });
    for (const u8 size : {3, 5, 7})
        for (const zelNormType norm : {ZELVI_NORM_L1, ZELVI_NORM_L2}) {
            const Bytes edges = canny(diagonal, side, 500, 30000 >> (14 - 2 * size), norm, size);
            for (u32 y = 4; y < side - 4; ++y)
                for (u32 x = 4; x < side - 4; ++x)
                    EXPECT_EQ(edges[y * side + x], ridge[y * side + x])
                        << int(size) << ", norm " << norm << ": " << x << ", " << y;
        }

    Bytes edges(side * side);
    std::vector<s16> dx(side * side), dy = dx, expectedX = dx, expectedY = dx;
    zelFilterCannyu8V(diagonal.data(), side, side, side, 7, 1, 1, ZELVI_NORM_L1, edges.data(), side, dx.data(), dy.data(),
                      2 * side);
    zelFilterSobel7x7u8s16C(diagonal.data(), side, side, side, expectedX.data(), expectedY.data(), 2 * side,
                            ZELVI_BORDER_REPLICATE, 0);
    EXPECT_TRUE(dx == expectedX && dy == expectedY);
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

TEST_F(FilterEdges, DetailAwayFromThemIsDamped)
{
    s16 image[2][16] = {{0, 100, 100, 100, // the small copy, which has an upright edge, and its vertical detail
                         0, 100, -100, 0, 100, 100, 100, 100, // horizontal and diagonal detail
                         100, 100, -100, 100}};
    const s16 damped[] = {0, 100, 75, 40, 0, 100, -75, 0, 40, 40, 64, 25, 40, 40, -64, 25};
    for (int i = 0; i < 16; ++i) image[1][i] = image[0][i % 4 * 4 + i / 4];
    for (auto& turned : image) zelEdgeWeightings16C(turned, 4, 4, 0, 8192, 256, 60, 100, 64);
    for (int i = 0; i < 16; ++i) {
        EXPECT_EQ(image[0][i], damped[i]) << i;
        EXPECT_EQ(image[1][i], damped[i % 4 * 4 + i / 4]) << i;
    }

    std::array<s16, 25> odd{}, last{}; // what belongs to the last row or column of the small copy stays
    for (const int i : {3, 4, 8, 9, 13, 14, 15, 16, 17, 20, 21, 22}) odd[i] = 9;
    for (const int i : {13, 14, 17, 22}) last[i] = 9;
    zelEdgeWeightings16C(odd.data(), 5, 5, 10, 0, 1, 9, 9, 0);
    EXPECT_EQ(odd, last);
    zelEdgeWeightings16C(last.data() + 13, 2, 1, 10, 0, 1, 9, 9, 0); // too small for a gradient
    EXPECT_EQ(odd, last);
}
