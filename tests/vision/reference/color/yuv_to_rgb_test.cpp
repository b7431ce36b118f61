#include "tests/support/versions.h"
#include "vision/reference/color/color_kernels.h"
#include <algorithm>
#include <array>

using YuvToRgb = Versions;

TEST_F(YuvToRgb, SimdEqualsPortable)
{
    const auto halfWidth = [this] { return (w + 1) / 2; };
    const auto halfHeight = [this] { return (h + 1) / 2; };
    SAME(zelColorYCbCr444PlanarToRGB565u8, a, b, c, w, h, stride(a), stride(b), stride(c), d(2 * w, h), stride(d));
    SAME(zelColorYCbCr422PlanarToRGB565u8, a, b(halfWidth(), h), c(halfWidth(), h), w, h, stride(a), stride(b), stride(c),
         d(2 * w, h), stride(d));
    SAME(zelColorYCbCr420PlanarToRGB565u8, a, b(halfWidth(), halfHeight()), c(halfWidth(), halfHeight()), w, h, stride(a),
         stride(b), stride(c), d(2 * w, h), stride(d));
    SAME(zelColorYCbCr444PseudoPlanarToRGB565u8, a, b(2 * w, h), w, h, stride(a), stride(b), d(2 * w, h), stride(d));
    SAME(zelColorYCbCr422PseudoPlanarToRGB565u8, a, b(2 * halfWidth(), h), w, h, stride(a), stride(b), d(2 * w, h), stride(d));
    SAME(zelColorYCbCr420PseudoPlanarToRGB565u8, a, b(2 * halfWidth(), halfHeight()), w, h, stride(a), stride(b), d(2 * w, h),
         stride(d));

    SAME(zelColorYCbCr444PlanarToRGB888u8, a, b, c, w, h, stride(a), stride(b), stride(c), d(3 * w, h), stride(d));
    SAME(zelColorYCbCr422PlanarToRGB888u8, a, b(halfWidth(), h), c(halfWidth(), h), w, h, stride(a), stride(b), stride(c),
         d(3 * w, h), stride(d));
    SAME(zelColorYCbCr420PlanarToRGB888u8, a, b(halfWidth(), halfHeight()), c(halfWidth(), halfHeight()), w, h, stride(a),
         stride(b), stride(c), d(3 * w, h), stride(d));
    SAME(zelColorYCbCr444PseudoPlanarToRGB888u8, a, b(2 * w, h), w, h, stride(a), stride(b), d(3 * w, h), stride(d));
    SAME(zelColorYCbCr422PseudoPlanarToRGB888u8, a, b(2 * halfWidth(), h), w, h, stride(a), stride(b), d(3 * w, h), stride(d));
    SAME(zelColorYCbCr420PseudoPlanarToRGB888u8, a, b(2 * halfWidth(), halfHeight()), w, h, stride(a), stride(b), d(3 * w, h),
         stride(d));

    SAME(zelColorYCbCr444PlanarToRGBA8888u8, a, b, c, w, h, stride(a), stride(b), stride(c), d(4 * w, h), stride(d));
    SAME(zelColorYCbCr422PlanarToRGBA8888u8, a, b(halfWidth(), h), c(halfWidth(), h), w, h, stride(a), stride(b), stride(c),
         d(4 * w, h), stride(d));
    SAME(zelColorYCbCr420PlanarToRGBA8888u8, a, b(halfWidth(), halfHeight()), c(halfWidth(), halfHeight()), w, h, stride(a),
         stride(b), stride(c), d(4 * w, h), stride(d));
    SAME(zelColorYCbCr444PseudoPlanarToRGBA8888u8, a, b(2 * w, h), w, h, stride(a), stride(b), d(4 * w, h), stride(d));
    SAME(zelColorYCbCr422PseudoPlanarToRGBA8888u8, a, b(2 * halfWidth(), h), w, h, stride(a), stride(b), d(4 * w, h),
         stride(d));
    SAME(zelColorYCbCr420PseudoPlanarToRGBA8888u8, a, b(2 * halfWidth(), halfHeight()), w, h, stride(a), stride(b), d(4 * w, h),
         stride(d));

    // Packed rows, which end within a pair of chroma when the width is odd.
    SAME(zelColorYCbCr420PseudoPlanarToRGB888u8, a(w * h, 1), b(w * halfHeight(), 1), w, h, 0, 0, d(3 * w * h, 1), 0);

    // Y and chroma in one image.
    SAME(zelColorYCrCb420PseudoPlanarToRGB8888u8, a(w + w % 2, h + halfHeight()), w, h, stride(a), stride(a), d, stride(d));
    SAME(zelColorYUV420toRGB565u8, a(w * (h + halfHeight()), 1), w, h, d((w * h + 1) / 2, 1));
    SAME(zelColorYUV420toRGB565u8Rotate180, a(w * (h + halfHeight()), 1), w, h, d(2 * w * h, 1));

    // Blocks of 8 x 8 samples.
    const auto units = [this](u32 width, u32 height) { return (w + width - 1) / width * ((h + height - 1) / height); };
    SAME(zelColorYCrCbH1V1toRGB888u8, a(192 * units(8, 8), 1), w, h, d(3 * w * h, 1));
    SAME(zelColorYCrCbH2V1toRGB888u8, a(256 * units(16, 8), 1), w, h, d(3 * w * h, 1));
    SAME(zelColorYCrCbH1V2toRGB888u8, a(256 * units(8, 16), 1), w, h, d(3 * w * h, 1));
    SAME(zelColorYCrCbH2V2toRGB888u8, a(384 * units(16, 16), 1), w, h, d(3 * w * h, 1));
}

/// What a converter for separate Y and Cb, Cr makes of a single pixel.
static std::array<int, 4> pixel(decltype(zelColorYCbCr444PlanarToRGBA8888u8C) convert, u8 y, u8 cb, u8 cr)
{
    u8 result[4] = {};
    convert(&y, &cb, &cr, 1, 1, 0, 0, 0, result, 0);
    return {result[0], result[1], result[2], result[3]};
}

TEST_F(YuvToRgb, ConvertsTheFullRange)
{
    using Pixel = std::array<int, 4>;
    EXPECT_EQ(pixel(zelColorYCbCr444PlanarToRGBA8888u8C, 128, 128, 255), (Pixel{255, 37, 128, 255}));
    EXPECT_EQ(pixel(zelColorYCbCr422PlanarToRGB888u8C, 255, 128, 128), (Pixel{255, 255, 255, 0}));
    EXPECT_EQ(pixel(zelColorYCbCr420PlanarToRGB565u8C, 76, 85, 255), (Pixel{0x1F, 0, 0, 0}));

    // Many colors, and the same in whole numbers of 1/256.
    u8 luma[256], cb[256], cr[256], result[3 * 256];
    for (int i = 0; i < 256; ++i) luma[i] = i;
    for (int u = 0; u < 256; u += 3)
        for (int v = 0; v < 256; v += 3) {
            std::memset(cb, u, 256);
            std::memset(cr, v, 256);
            yuvp2bgr888(luma, cb, cr, result, 256);
            for (int y = 0; y < 256; ++y) {
                const int base = 256 * y + 128, b = u - 128, r = v - 128;
                const int sums[] = {base + 359 * r, base - 88 * b - 183 * r, base + 454 * b};
                for (int i = 0; i < 3; ++i)
                    ASSERT_EQ(result[3 * y + i], std::clamp(sums[i] >> 8, 0, 255)) << y << ", " << u << ", " << v;
            }
        }
}

TEST_F(YuvToRgb, ConvertsTheRangeOfVideo)
{
    const struct {
        u8 y, cb, cr;
        u32 rgba;
        u16 rgb565;
    } colors[] = {
        {16, 128, 128, 0xFF000000, 0x0000}, {235, 128, 128, 0xFFFEFEFE, 0xFFFF}, {0, 128, 128, 0xFF000000, 0x0000},
        {81, 90, 240, 0xFF0000FE, 0x001F},  {145, 54, 34, 0xFF00FF00, 0x07E0},   {41, 240, 110, 0xFFFF0000, 0xF800},
    };
    for (const auto& [y, cb, cr, rgba, rgb565] : colors) {
        const u8 crcb[] = {y, y, cr, cb}, cbcr[] = {y, y, cb, cr}; // 2 x 1 pixels
        u32 pixels[2];
        zelColorYCrCb420PseudoPlanarToRGB8888u8C(crcb, 2, 1, 2, 2, pixels, 8);
        EXPECT_EQ(pixels[1], rgba);
        zelColorYUV420toRGB565u8C(cbcr, 2, 1, pixels);
        EXPECT_EQ(pixels[0], rgb565 << 16 | rgb565);
    }
}

TEST_F(YuvToRgb, LeavesGapsOfAnyWidth)
{
    const u8 image[] = {20, 120, 128, 128}; // a column of two pixels, and their chroma
    for (const u32 stride : {4, 5, 6, 7, 8, 9})
        for (const auto convert : {zelColorYCrCb420PseudoPlanarToRGB8888u8C, zelColorYCrCb420PseudoPlanarToRGB8888u8V}) {
            std::vector<u8> pixels(stride + 4, 7);
            convert(image, 1, 2, 1, 2, reinterpret_cast<u32*>(pixels.data()), stride);
            EXPECT_EQ(pixels[0], 4) << stride;
            EXPECT_EQ(pixels[stride], 121) << stride;
            EXPECT_EQ(std::ranges::count(pixels, 7), stride - 4) << stride;
        }
}

TEST_F(YuvToRgb, PutsTheFirstPixelLastWhenTurned)
{
    const u8 image[] = {235, 16, 16, 16, 16, 16, 16, 16, 128, 128, 128, 128}; // 4 x 2 pixels
    u16 turned[8];
    zelColorYUV420toRGB565u8Rotate180C(image, 4, 2, reinterpret_cast<u8*>(turned));
    for (int i = 0; i < 8; ++i) EXPECT_EQ(turned[i], i == 7 ? 0xFFFF : 0) << i;
}

TEST_F(YuvToRgb, SharesChromaWhereRowsEndWithinAPair)
{
    // Red at the left, blue at the right, in rows of three and five bytes. The last column takes the color beside it.
    for (const u32 width : {1, 3, 5}) {
        const u8 chroma[] = {85, 255, 255, 107, 0}, luma[5] = {};
        const std::vector<u8> row(chroma, chroma + width); // no byte more, for the address sanitizer
        u8 result[15];
        zelColorYCbCr420PseudoPlanarToRGB888u8C(luma, row.data(), width, 1, 0, 0, result, 0);
        const u8 *last = &result[3 * (width - 1)], *expected = width == 1 ? luma : last - 3;
        EXPECT_TRUE(std::equal(last, last + 3, expected)) << width;
    }
}

TEST_F(YuvToRgb, FindsThePixelsInBlocks)
{
    const auto luma = [](u32 x, u32 y) { return u8(40 + 7 * x + 31 * y); };
    const auto cb = [](u32 x, u32 y) { return u8(3 * x + 50 * y); };
    const auto cr = [](u32 x, u32 y) { return u8(90 * x + y); };
    const struct {
        decltype(zelColorYCrCbH1V1toRGB888u8C)* convert;
        u32 across, down;
    } layouts[] = {
        {zelColorYCrCbH1V1toRGB888u8C, 1, 1},
        {zelColorYCrCbH2V1toRGB888u8C, 2, 1},
        {zelColorYCrCbH1V2toRGB888u8C, 1, 2},
        {zelColorYCrCbH2V2toRGB888u8C, 2, 2},
    };
    for (const auto& [convert, across, down] : layouts) {
        constexpr u32 width = 37, height = 27; // of an image that ends within blocks
        std::vector<u8> image;
        const auto append = [&](u32 left, u32 top, auto samples) {
            for (u32 i = 0; i < 64; ++i) image.push_back(samples(left + i % 8, top + i / 8));
        };
        for (u32 top = 0; top < height; top += 8 * down)
            for (u32 left = 0; left < width; left += 8 * across) {
                for (u32 block = 0; block < across * down; ++block)
                    append(left + block % across * 8, top + block / across * 8, luma);
                append(left / across, top / down, cb);
                append(left / across, top / down, cr);
            }
        std::vector<u8> result(3 * width * height);
        convert(image.data(), width, height, result.data());
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                const int u = 2 * cb(x / across, y / down) - 255, v = 2 * cr(x / across, y / down) - 255;
                const int added[] = {22970 * v, -5638 * u - 11700 * v, 29032 * u};
                for (int i = 0; i < 3; ++i)
                    ASSERT_EQ(result[3 * (width * y + x) + i], std::clamp(luma(x, y) + ((added[i] + 16384) >> 15), 0, 255))
                        << x << ", " << y << " of blocks " << across << " x " << down;
            }
    }
}
