#include "tests/support/versions.h"
#include "vision/reference/color/color_kernels.h"
#include <array>

using FromRgb = Versions;
using Bytes = std::vector<int>;

TEST_F(FromRgb, SimdEqualsPortable)
{
    const auto halfWidth = [this] { return w / 2; };
    const auto halfHeight = [this] { return (h + 1) / 2; };
    SAME(rgb5652y, a(2 * w, 1), d(w, 1), w);
    SAME(rgb5652yuvp, a(2 * w, 1), d(w, 1), e(w, 1), f(w, 1), w);
    SAME(rgb5652yyuvp, a(2 * w, 1), d(w, 1), e(w / 2, 1), f(w / 2, 1), w);
    SAME(rgb5652yuv, a(2 * w, 1), d(w, 1), e(2 * w, 1), w);
    SAME(rgb5652yyuv, a(2 * w, 1), d(w, 1), e(w, 1), w);
    SAME_HELPERS(zelColorRGB565ToYCbCr444Planaru8C, a(2 * w, h), w, h, stride(a), d, e, f, stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGB565ToYCbCr422Planaru8C, a(2 * w, h), w, h, stride(a), d, e(halfWidth(), h), f(halfWidth(), h),
                 stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGB565ToYCbCr420Planaru8C, a(2 * w, h), w, h, stride(a), d, e(halfWidth(), halfHeight()),
                 f(halfWidth(), halfHeight()), stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGB565ToYCbCr444PseudoPlanaru8C, a(2 * w, h), w, h, stride(a), d, e(2 * w, h), stride(d), stride(e));
    SAME_HELPERS(zelColorRGB565ToYCbCr422PseudoPlanaru8C, a(2 * w, h), w, h, stride(a), d, e, stride(d), stride(e));
    SAME_HELPERS(zelColorRGB565ToYCbCr420PseudoPlanaru8C, a(2 * w, h), w, h, stride(a), d, e(w, halfHeight()), stride(d),
                 stride(e));

    SAME(rgb8882y, a(3 * w, 1), d(w, 1), w);
    SAME(rgb8882yuvp, a(3 * w, 1), d(w, 1), e(w, 1), f(w, 1), w);
    SAME(rgb8882yyuvp, a(3 * w, 1), d(w, 1), e(w / 2, 1), f(w / 2, 1), w);
    SAME(rgb8882yuv, a(3 * w, 1), d(w, 1), e(2 * w, 1), w);
    SAME(rgb8882yyuv, a(3 * w, 1), d(w, 1), e(w, 1), w);
    SAME_HELPERS(zelColorRGB888ToYCbCr444Planaru8C, a(3 * w, h), w, h, stride(a), d, e, f, stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGB888ToYCbCr422Planaru8C, a(3 * w, h), w, h, stride(a), d, e(halfWidth(), h), f(halfWidth(), h),
                 stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGB888ToYCbCr420Planaru8C, a(3 * w, h), w, h, stride(a), d, e(halfWidth(), halfHeight()),
                 f(halfWidth(), halfHeight()), stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGB888ToYCbCr444PseudoPlanaru8C, a(3 * w, h), w, h, stride(a), d, e(2 * w, h), stride(d), stride(e));
    SAME_HELPERS(zelColorRGB888ToYCbCr422PseudoPlanaru8C, a(3 * w, h), w, h, stride(a), d, e, stride(d), stride(e));
    SAME_HELPERS(zelColorRGB888ToYCbCr420PseudoPlanaru8C, a(3 * w, h), w, h, stride(a), d, e(w, halfHeight()), stride(d),
                 stride(e));

    SAME(rgba88882y, a(4 * w, 1), d(w, 1), w);
    SAME(rgba88882yuvp, a(4 * w, 1), d(w, 1), e(w, 1), f(w, 1), w);
    SAME(rgba88882yyuvp, a(4 * w, 1), d(w, 1), e(w / 2, 1), f(w / 2, 1), w);
    SAME(rgba88882yuv, a(4 * w, 1), d(w, 1), e(2 * w, 1), w);
    SAME(rgba88882yyuv, a(4 * w, 1), d(w, 1), e(w, 1), w);
    SAME_HELPERS(zelColorRGBA8888ToYCbCr444Planaru8C, a(4 * w, h), w, h, stride(a), d, e, f, stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGBA8888ToYCbCr422Planaru8C, a(4 * w, h), w, h, stride(a), d, e(halfWidth(), h), f(halfWidth(), h),
                 stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGBA8888ToYCbCr420Planaru8C, a(4 * w, h), w, h, stride(a), d, e(halfWidth(), halfHeight()),
                 f(halfWidth(), halfHeight()), stride(d), stride(e), stride(f));
    SAME_HELPERS(zelColorRGBA8888ToYCbCr444PseudoPlanaru8C, a(4 * w, h), w, h, stride(a), d, e(2 * w, h), stride(d), stride(e));
    SAME_HELPERS(zelColorRGBA8888ToYCbCr422PseudoPlanaru8C, a(4 * w, h), w, h, stride(a), d, e, stride(d), stride(e));
    SAME_HELPERS(zelColorRGBA8888ToYCbCr420PseudoPlanaru8C, a(4 * w, h), w, h, stride(a), d, e(w, halfHeight()), stride(d),
                 stride(e));

    SAME(rgb565_to_bgr565, a(2 * w, 1), d(2 * w, 1), w);
    SAME_HELPERS(zelColorRGB565ToBGR565u8C, a(2 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
    SAME(rgb565_to_rgb888, a(2 * w, 1), d(3 * w, 1), w);
    SAME_HELPERS(zelColorRGB565ToRGB888u8C, a(2 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(rgb565_to_bgr888, a(2 * w, 1), d(3 * w, 1), w);
    SAME_HELPERS(zelColorRGB565ToBGR888u8C, a(2 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(rgb565_to_rgba8888, a(2 * w, 1), d(4 * w, 1), w);
    SAME_HELPERS(zelColorRGB565ToRGBA8888u8C, a(2 * w, h), w, h, stride(a), d(4 * w, h), stride(d));
    SAME(rgb565_to_bgra8888, a(2 * w, 1), d(4 * w, 1), w);
    SAME_HELPERS(zelColorRGB565ToBGRA8888u8C, a(2 * w, h), w, h, stride(a), d(4 * w, h), stride(d));
    SAME(rgb888_to_rgb565, a(3 * w, 1), d(2 * w, 1), w);
    SAME_HELPERS(zelColorRGB888ToRGB565u8C, a(3 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
    SAME(rgb888_to_bgr565, a(3 * w, 1), d(2 * w, 1), w);
    SAME_HELPERS(zelColorRGB888ToBGR565u8C, a(3 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
    SAME(rgb888_to_bgr888, a(3 * w, 1), d(3 * w, 1), w);
    SAME_HELPERS(zelColorRGB888ToBGR888u8C, a(3 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(rgb888_to_rgba8888, a(3 * w, 1), d(4 * w, 1), w);
    SAME_HELPERS(zelColorRGB888ToRGBA8888u8C, a(3 * w, h), w, h, stride(a), d(4 * w, h), stride(d));
    SAME(rgb888_to_bgra8888, a(3 * w, 1), d(4 * w, 1), w);
    SAME_HELPERS(zelColorRGB888ToBGRA8888u8C, a(3 * w, h), w, h, stride(a), d(4 * w, h), stride(d));
    SAME(rgba8888_to_rgb565, a(4 * w, 1), d(2 * w, 1), w);
    SAME_HELPERS(zelColorRGBA8888ToRGB565u8C, a(4 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
    SAME(rgba8888_to_bgr565, a(4 * w, 1), d(2 * w, 1), w);
    SAME_HELPERS(zelColorRGBA8888ToBGR565u8C, a(4 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
    SAME(rgba8888_to_rgb888, a(4 * w, 1), d(3 * w, 1), w);
    SAME_HELPERS(zelColorRGBA8888ToRGB888u8C, a(4 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(rgba8888_to_bgr888, a(4 * w, 1), d(3 * w, 1), w);
    SAME_HELPERS(zelColorRGBA8888ToBGR888u8C, a(4 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(rgba8888_to_bgra8888, a(4 * w, 1), d(4 * w, 1), w);
    SAME_HELPERS(zelColorRGBA8888ToBGRA8888u8C, a(4 * w, h), w, h, stride(a), d(4 * w, h), stride(d));

    SAME_HELPERS(zelColorRGBA8888ToLABu8C, a(4 * w, h), w, h, stride(a), d(4 * w, h), stride(d));
    SAME(zelColorRGB888ToGrayu8, a(3 * w, h), w, h, stride(a), d, stride(d));
    SAME(zelColorRGB888ToHSV888u8, a(3 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(zelColorRGB888toYCrCbu8, a(3 * w, h), w, h, stride(a), d(3 * w, h), stride(d));
    SAME(zelColorRGB888ToRGB565Rotate180u8, a(3 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
    SAME(zelColorCbCrSwapu8, a(2 * w, h), w, h, stride(a), d(2 * w, h), stride(d));
}

/// Noise seldom has dark colors or nearly gray ones, for which Lab and HSV have cases of their own.
TEST_F(FromRgb, SimdEqualsPortableForDarkAndPaleColors)
{
    std::vector<u8> levels = {127, 128, 129, 253, 254, 255};
    for (u32 level = 0; level < 250; level += level < 28 ? 1 : 37) levels.push_back(u8(level));
    std::vector<u8> three, four;
    for (const u8 first : levels)
        for (const u8 second : levels)
            for (const u8 third : levels) {
                three.insert(three.end(), {first, second, third});
                four.insert(four.end(), {first, second, third, 0});
            }
    const auto converted = [](auto function, const std::vector<u8>& pixels, u32 bytes) {
        std::vector<u8> results(pixels.size());
        function(pixels.data(), u32(pixels.size() / bytes), 1, 0, results.data(), 0);
        return results;
    };
    EXPECT_TRUE(converted(zelColorRGB888ToHSV888u8V, three, 3) == converted(zelColorRGB888ToHSV888u8C, three, 3));
    zel::core::uVHelper();
    const std::vector<u8> simd = converted(zelColorRGBA8888ToLABu8C, four, 4);
    zel::core::uCHelper();
    EXPECT_TRUE(simd == converted(zelColorRGBA8888ToLABu8C, four, 4));
}

/// What a kernel makes of the bytes of a row.
static Bytes row(void (*kernel)(const u8* src, u8* dst, u32 width), std::vector<u8> pixels, u32 width, u32 resultBytes)
{
    u8 result[16] = {};
    kernel(pixels.data(), result, width);
    return {result, result + resultBytes};
}

TEST_F(FromRgb, ReordersChannels)
{
    EXPECT_EQ(row(rgb565_to_rgb888C, {0xFF, 0xFF, 0x00, 0xF8}, 2, 6), (Bytes{248, 252, 248, 0, 0, 248}));
    EXPECT_EQ(row(rgb565_to_bgr888C, {0x00, 0xF8}, 1, 3), (Bytes{248, 0, 0}));
    EXPECT_EQ(row(rgb565_to_bgr565C, {0x00, 0xF8, 0xE0, 0x07}, 2, 4), (Bytes{0x1F, 0x00, 0xE0, 0x07}));
    EXPECT_EQ(row(rgb888_to_rgb565C, {7, 3, 255}, 1, 2), (Bytes{0x00, 0xF8}));
    EXPECT_EQ(row(rgb888_to_bgr565C, {7, 4, 255}, 1, 2), (Bytes{0x3F, 0x00}));
    EXPECT_EQ(row(rgb888_to_rgba8888C, {1, 2, 3}, 1, 4), (Bytes{1, 2, 3, 255}));
    EXPECT_EQ(row(rgb888_to_bgra8888C, {1, 2, 3}, 1, 4), (Bytes{3, 2, 1, 255}));
    EXPECT_EQ(row(rgba8888_to_bgra8888C, {1, 2, 3, 4}, 1, 4), (Bytes{3, 2, 1, 4}));
}

TEST_F(FromRgb, TakesBlueFirstForYCbCr)
{
    const struct {
        std::vector<u8> pixel;
        Bytes yuv;
    } colors[] = {
        {{255, 255, 255}, {255, 128, 128}}, {{0, 0, 0}, {0, 128, 128}},    {{0, 0, 255}, {77, 85, 255}},
        {{0, 255, 0}, {149, 43, 21}},       {{255, 0, 0}, {29, 255, 107}},
    };
    for (const auto& [pixel, yuv] : colors) {
        u8 y, cbcr[2];
        rgb8882yuvC(pixel.data(), &y, cbcr, 1);
        EXPECT_EQ((Bytes{y, cbcr[0], cbcr[1]}), yuv);
    }
    const u8 red565[] = {0x00, 0xF8};
    u8 y, cb, cr;
    rgb5652yuvpC(red565, &y, &cb, &cr, 1);
    EXPECT_EQ((Bytes{y, cb, cr}), (Bytes{75, 86, 252}));
}

TEST_F(FromRgb, SharesTheChromaOfFirstPixels)
{
    const u8 blue[] = {255, 0, 0}, red[] = {0, 0, 255};
    u8 image[3 * 4 * 3], y[12], cb[5] = {9, 9, 9, 9, 9}, cr[4];
    for (u32 i = 0; i < 12; ++i) std::copy_n(i == 0 || i == 2 || i == 10 ? blue : red, 3, &image[3 * i]);
    zelColorRGB888ToYCbCr420Planaru8C(image, 4, 3, 0, y, cb, cr, 0, 0, 0);
    EXPECT_EQ(Bytes(cb, cb + 5), (Bytes{255, 255, 85, 255, 9}));
    EXPECT_EQ(Bytes(y + 8, y + 12), (Bytes{77, 77, 29, 77}));

    u8 untouched = 9;
    rgb8882yyuvC(image, &untouched, &untouched, 5); // an odd width
    EXPECT_EQ(untouched, 9);
}

TEST_F(FromRgb, TakesRedFirstForGrayHsvAndYCrCb)
{
    const struct {
        std::vector<u8> pixel;
        int gray;
        Bytes hsv, ycrcb;
    } colors[] = {
        {{255, 255, 255}, 255, {0, 0, 255}, {255, 128, 128}}, {{0, 0, 0}, 0, {0, 0, 0}, {0, 128, 128}},
        {{255, 0, 0}, 76, {0, 255, 255}, {76, 255, 85}},      {{0, 255, 0}, 150, {85, 255, 255}, {150, 21, 44}},
        {{0, 0, 255}, 29, {170, 255, 255}, {29, 107, 255}},   {{0, 255, 255}, 179, {127, 255, 255}, {179, 1, 171}},
        {{255, 255, 0}, 226, {42, 255, 255}, {226, 149, 1}},  {{255, 0, 1}, 76, {255, 255, 255}, {76, 255, 85}},
        {{10, 20, 30}, 18, {149, 170, 30}, {18, 122, 135}},
    };
    for (const auto& [pixel, gray, hsv, ycrcb] : colors) {
        u8 result[3];
        zelColorRGB888ToGrayu8C(pixel.data(), 1, 1, 0, result, 0);
        EXPECT_EQ(result[0], gray);
        EXPECT_EQ(row(rgb8882hsv, pixel, 1, 3), hsv);
        zelColorRGB888toYCrCbu8C(pixel.data(), 1, 1, 3, result, 3);
        EXPECT_EQ(Bytes(result, result + 3), ycrcb);
    }
    // The weights of gray in full.
    for (int red = 0; red < 256; red += 5)
        for (int green = 0; green < 256; green += 5)
            for (int blue = 0; blue < 256; blue += 5) {
                const u8 pixel[] = {u8(red), u8(green), u8(blue)};
                u8 gray;
                zelColorRGB888ToGrayu8C(pixel, 1, 1, 0, &gray, 0);
                ASSERT_EQ(gray, (19595 * red + 38469 * green + 7471 * blue + 32768) >> 16);
            }
}

TEST_F(FromRgb, MakesLabOfBlueFirst)
{
    const struct {
        std::vector<u8> pixel;
        Bytes lab;
    } colors[] = {
        {{255, 255, 255, 7}, {100, 0, 0, 0}}, {{0, 0, 0, 7}, {0, 0, 0, 0}},        {{128, 128, 128, 7}, {54, 0, 0, 0}},
        {{0, 0, 255, 7}, {53, 80, 67, 0}},    {{0, 255, 0, 7}, {88, 0xAA, 83, 0}}, {{255, 0, 0, 7}, {32, 79, 0x94, 0}},
        {{14, 14, 14, 7}, {4, 0, 0, 0}},      {{15, 15, 15, 7}, {4, 0, 0, 0}},     {{16, 16, 16, 7}, {5, 0, 0, 0}},
        {{17, 17, 17, 7}, {5, 0, 0, 0}},
    };
    for (const auto& [pixel, lab] : colors) {
        u8 result[4];
        zelColorRGBA8888ToLABu8C(pixel.data(), 1, 1, 0, result, 0);
        EXPECT_EQ(Bytes(result, result + 4), lab);
    }
}

TEST_F(FromRgb, TurnsAndSwaps)
{
    const u8 pixels[] = {255, 0, 0, 0, 0, 255}; // red and blue
    u8 turned[4], swapped[4];
    zelColorRGB888ToRGB565Rotate180u8C(pixels, 2, 1, 0, turned, 0);
    EXPECT_EQ(Bytes(turned, turned + 4), (Bytes{0x00, 0xF8, 0x1F, 0x00}));
    rgb888_to_rgb565_srcFromRight_dstFromLeft(pixels + 5, turned, 1);
    EXPECT_EQ(Bytes(turned, turned + 2), (Bytes{0x00, 0xF8}));
    zelColorCbCrSwapu8C(pixels, 1, 2, 0, swapped, 0);
    EXPECT_EQ(Bytes(swapped, swapped + 4), (Bytes{0, 255, 0, 0}));
}
