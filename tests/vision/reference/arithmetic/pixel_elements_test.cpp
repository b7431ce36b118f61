#include "tests/support/versions.h"
#include <array>

using PixelElements = Versions;

TEST_F(PixelElements, SimdEqualsPortable)
{
    const auto anyShift = [this] { return pick(-128, -31, -17, -16, -15, -8, -1, 0, 1, 2, 8, 15, 16, 17, 30, 31, 127); };
    SAME(zelElementMultiplyu8u16, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelElementMultiplyf32, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelElementMultiplyu8, a, w, h, stride(a), b, stride(b), anyShift(), pick(0, 1, 2), d, stride(d));
    SAME(zelElementMultiplyu8s16, a, w, h, stride(a), b, stride(b), anyShift(), pick(0, 1, 2), d, stride(d));
    SAME(zelElementMultiplys16, a, w, h, stride(a), b, stride(b), anyShift(), pick(0, 1, 2), d, stride(d));
    SAME(zelMultiplyScalarf32, a, w, h, stride(a), pick(0.1f, -1e6f), d, stride(d));
    SAME(zelMultiplyScalars16, a, w, h, stride(a), pick(3, -3, -128), anyShift(), d, stride(d));

    SAME(zelAddWeightedu8, a, w, h, stride(a), b, stride(b), pick(0.3f, -1.f), pick(0.5f, 200.f), d, stride(d));
    SAME(zelAddWeightedu8, a, w, h, stride(a), b, stride(b), 0.5f, pick(128, 129, 130, 256) / 256.f, d, stride(d));
    SAME(zelAddSquaredu8u16, a, w, h, stride(a), b, stride(b), anyShift(), d, stride(d));
    SAME(zelMagnitudes16, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelPhases16, a, w, h, stride(a), b, stride(b), d, stride(d));

    SAME(zelSetElementsu8, d, w, h, stride(d), 7, a, pick(0, int(w)));
    SAME(zelSetElementss32, d, w, h, stride(d), -7, nullptr, 0);
    SAME(zelSetElementsf32, d, w, h, stride(d), 0.7f, a, stride(a));
    SAME(zelSetElementsc3u8, d(3 * w, h), w, h, stride(d), 1, 2, 3, nullptr, 0);
    SAME(zelSetElementsc3u8, d(3 * w, h), w, h, stride(d), 1, 2, 3, a, stride(a));
    SAME(zelSetElementsc3s32, d(3 * w, h), w, h, stride(d), 1, -2, 3, a, stride(a));
    SAME(zelSetElementsc3f32, d(3 * w, h), w, h, stride(d), 0.1f, 0.2f, 3, a, stride(a));
    SAME(zelSetElementsc4u8, d(4 * w, h), w, h, stride(d), 1, 2, 3, 4, a, stride(a));
    SAME(zelSetElementsc4s32, d(4 * w, h), w, h, stride(d), 1, -2, 3, 4, nullptr, 0);
    SAME(zelSetElementsc4f32, d(4 * w, h), w, h, stride(d), 0.1f, 0.2f, 3, 4, a, stride(a));

    SAME(zelConvertDepthu8s16, a, w, h, stride(a), pick(0, 1, 7, 8, 9, 15, 16, 31, 32, 255), d, stride(d));
    SAME(zelConvertDepths16u8, a, w, h, stride(a), pick(0, 1, 7, 8, 15, 16, 31, 32, 255), pick(0, 1, 2), d, stride(d));
    SAME(zelTableLookupu8, a, w, h, stride(a), b(256, 1), d, stride(d));
}

/// What a function makes of two pixels. When it refuses an option, 99 remains.
template <class D> static int pixel(auto function, auto a, auto b, auto... options)
{
    D result = 99;
    function(&a, 1, 1, sizeof a, &b, sizeof b, options..., &result, sizeof result);
    return result;
}

TEST_F(PixelElements, ScalesProductsByPowersOfTwo)
{
    const auto wrap = ZELVI_CONVERT_POLICY_WRAP, saturate = ZELVI_CONVERT_POLICY_SATURATE, unknown = zelConvertPolicy(7);
    EXPECT_EQ(pixel<u8>(zelElementMultiplyu8C, u8(200), u8(200), 8, saturate), 156);
    EXPECT_EQ(pixel<u8>(zelElementMultiplyu8C, u8(200), u8(200), 0, saturate), 255);
    EXPECT_EQ(pixel<u8>(zelElementMultiplyu8C, u8(200), u8(200), 0, wrap), 64);
    EXPECT_EQ(pixel<u8>(zelElementMultiplyu8C, u8(3), u8(5), -1, saturate), 30);
    EXPECT_EQ(pixel<s16>(zelElementMultiplyu8s16C, u8(255), u8(255), 0, wrap), -511);
    EXPECT_EQ(pixel<s16>(zelElementMultiplyu8s16C, u8(1), u8(3), 1, unknown), 2); // every result fits
    EXPECT_EQ(pixel<s16>(zelElementMultiplyu8s16C, u8(1), u8(3), 0, unknown), 99);
    EXPECT_EQ(pixel<s16>(zelElementMultiplys16C, s16(-32768), s16(-32768), -1, saturate), 32767);
    EXPECT_EQ(pixel<s16>(zelElementMultiplys16C, s16(-32768), s16(-32768), 15, wrap), -32768);
    EXPECT_EQ(pixel<s16>(zelElementMultiplys16C, s16(-32768), s16(-32768), 31, saturate), 1);
    EXPECT_EQ(pixel<s16>(zelElementMultiplys16C, s16(-3), s16(1), 1, saturate), -1);
    EXPECT_EQ(pixel<s16>(zelElementMultiplys16C, s16(-1), s16(1), -31, saturate), -32768);

    EXPECT_EQ(pixel<u16>(zelAddSquaredu8u16C, u8(255), u16(65000), 0), 65535);
    EXPECT_EQ(pixel<u16>(zelAddSquaredu8u16C, u8(255), u16(1), 10), 65);
    EXPECT_EQ(pixel<u16>(zelAddSquaredu8u16C, u8(1), u16(5), -2), 9);
    EXPECT_EQ(pixel<u16>(zelAddSquaredu8u16C, u8(255), u16(5), -31), 65535);
}

TEST_F(PixelElements, WeighsPixels)
{
    const struct {
        u8 a, b;
        f32 alpha, beta;
        int result;
    } cases[] = {
        {1, 2, 0.5f, 0.5f, 2},     {255, 0, -1, 0, 0},         {100, 0, 0.3f, 0, 30}, // 77 / 256
        {128, 0, 1 / 512.f, 0, 1}, {1, 129, 1, -1 / 512.f, 0},                        // at least 1 / 256
        {255, 0, 200, 0, 0},       {255, 255, 1e30f, 1, 254},                         // lose their upper bits
    };
    for (const auto& [a, b, alpha, beta, result] : cases)
        EXPECT_EQ(pixel<u8>(zelAddWeightedu8C, a, b, alpha, beta), result) << alpha << ", " << beta;
}

TEST_F(PixelElements, MeasuresGradients)
{
    const struct {
        int x, y, length, code;
    } cases[] = {
        {0, 0, 0, 0},
        {1, 0, 0, 0},
        {0, 1, 0, 64},
        {-1, 0, 0, 128},
        {0, -1, 0, 192},
        {1, 1, 1, 32},
        {3, 4, 4, 38},
        {5, 12, 12, 48},
        {300, 400, 499, 38},
        {1000, -1, 999, 0},
        {-32768, -32768, 32767, 160},
    };
    for (const auto& [x, y, length, code] : cases) {
        EXPECT_EQ(pixel<s16>(zelMagnitudes16C, s16(x), s16(y)), length) << x << ", " << y;
        EXPECT_EQ(pixel<u8>(zelPhases16C, s16(x), s16(y)), code) << x << ", " << y;
    }
}

/// Small gradients often have whole lengths, and there the last bit of a float decides.
TEST_F(PixelElements, MeasuresSmallGradientsAlikeInBothVersions)
{
    constexpr u32 side = 300, count = side * side;
    std::vector<s16> x, y;
    for (u32 i = 0; i < count; ++i) {
        x.push_back(s16(i % side - side / 2));
        y.push_back(s16(i / side - side / 2));
    }
    const auto measured = [&]<class T>(auto function, std::vector<T> results) {
        function(x.data(), count, 1, 0, y.data(), 0, results.data(), 0);
        return results;
    };
    EXPECT_TRUE(measured(zelMagnitudes16V, std::vector<s16>(count)) == measured(zelMagnitudes16C, std::vector<s16>(count)));
    EXPECT_TRUE(measured(zelPhases16V, std::vector<u8>(count)) == measured(zelPhases16C, std::vector<u8>(count)));
}

TEST_F(PixelElements, FillsWhereTheMaskAllows)
{
    std::array<u8, 12> image{};
    const u8 mask[] = {0, 1, 255};
    zelSetElementsu8C(image.data(), 3, 2, 6, 7, mask, 0); // the first row for all
    EXPECT_EQ(image, (std::array<u8, 12>{0, 7, 7, 0, 0, 0, 0, 7, 7}));
    zelSetElementsc4u8C(image.data(), 1, 2, 0, 1, 2, 3, 4, nullptr, 0);
    EXPECT_EQ(image, (std::array<u8, 12>{1, 2, 3, 4, 1, 2, 3, 4, 7}));

    const u32 bits[] = {0x80000000, 0x7FA00001, 0x3F800000}; // -0, not a number, 1
    f32 values[3], pixel[3];
    std::memcpy(values, bits, sizeof bits);
    zelSetElementsc3f32C(pixel, 1, 1, 0, values[0], values[1], values[2], nullptr, 0);
    EXPECT_EQ(std::memcmp(pixel, bits, sizeof bits), 0);
}

TEST_F(PixelElements, ChangesTheDepth)
{
    const auto widened = [](u8 p, u8 shift) {
        s16 result;
        zelConvertDepthu8s16C(&p, 1, 1, 1, shift, &result, 2);
        return result;
    };
    EXPECT_EQ(widened(255, 7), 32640);
    EXPECT_EQ(widened(127, 8), 32512);
    for (const u8 shift : {8, 9, 16, 31, 32}) EXPECT_EQ(widened(255, shift), 32767) << int(shift);
    EXPECT_EQ(widened(0, 32), 0);

    const auto narrowed = [](s16 p, u8 shift, int policy) {
        u8 result = 99;
        zelConvertDepths16u8C(&p, 1, 1, 2, shift, zelConvertPolicy(policy), &result, 1);
        return result;
    };
    const struct {
        s16 pixel;
        u8 shift;
        int wrapped, saturated;
    } cases[] = {
        {-1, 0, 255, 0}, {300, 0, 44, 255}, {-8, 2, 254, 0}, {4095, 4, 255, 255}, {-32768, 31, 255, 0},
    };
    for (const auto& [pixel, shift, wrapped, saturated] : cases) {
        EXPECT_EQ(narrowed(pixel, shift, 0), wrapped);
        EXPECT_EQ(narrowed(pixel, shift, 1), saturated);
        EXPECT_EQ(narrowed(pixel, shift, 2), 99);
    }
}
