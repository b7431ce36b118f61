#include "tests/support/versions.h"
#include <array>

using PixelArithmetic = Versions;

TEST_F(PixelArithmetic, SimdEqualsPortable)
{
    SAME(zelAbsDiffu8, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelAbsDiffs32, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelAbsDifff32, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelAbsDiffVu8, a, pick(0, 7, 255), w, h, stride(a), d, stride(d));
    SAME(zelAbsDiffVs32, a, pick(0, -7, 1 << 30), w, h, stride(a), d, stride(d));
    SAME(zelAbsDiffVf32, a, pick(0.0f, -7.5f, 1e6f), w, h, stride(a), d, stride(d));
    SAME(zelAbsDiffVc3u8, a(3 * w, h), 1, 2, 255, w, h, stride(a), d(3 * w, h), stride(d));
    SAME(zelAbsDiffVc3s32, a(3 * w, h), 1, -2, 3, w, h, stride(a), d(3 * w, h), stride(d));
    SAME(zelAbsDiffVc3f32, a(3 * w, h), 1, -2.5f, 3, w, h, stride(a), d(3 * w, h), stride(d));
    SAME(zelAbsDiffVc4u8, a(4 * w, h), 1, 2, 3, 255, w, h, stride(a), d(4 * w, h), stride(d));
    SAME(zelAbsDiffVc4s32, a(4 * w, h), 1, -2, 3, 4, w, h, stride(a), d(4 * w, h), stride(d));
    SAME(zelAbsDiffVc4f32, a(4 * w, h), 1, -2.5f, 3, 4, w, h, stride(a), d(4 * w, h), stride(d));

    SAME(zelImageDiffu8, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelImageDiffs16, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelImageDifff32, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelImageDiffu8f32, a, b.like(a), w, h, stride(a), d, stride(d));
    SAME(zelImageDiffu8s8, a, b.like(a), w, h, stride(a), d, stride(d));

    SAME(zelSumOfAbsoluteDiff8x8u8, a(8, 8), stride(a), b(8, 8), stride(b));
    SAME(zelSumOfAbsoluteDiff16x16u8, a(16, 16), stride(a), b(16, 16), stride(b));
    SAME(zelSumOfAbsoluteDiffs8x8u8, a(8, 8), stride(a), b(w, h + 6), w, h + 6, stride(b), d(w, h + 6), stride(d));
    SAME(zelSumOfAbsoluteDiffs16x16u8, a(16, 16), stride(a), b(w, h + 14), w, h + 14, stride(b), d(w, h + 14), stride(d));

    SAME(zelAddu8, a, w, h, stride(a), b, stride(b), pick(0, 1, 2), d, stride(d));
    SAME(zelAdds16_v2, a, w, h, stride(a), b, stride(b), pick(0, 1, 2), d, stride(d));
    SAME(zelAddu16u8u16, a, w, h, stride(a), b, stride(b), pick(0, 1, 2), d, stride(d));
    SAME(zelSubtractu8, a, w, h, stride(a), b, stride(b), pick(0, 1, 2), d, stride(d));
    SAME(zelSubtracts16, a, w, h, stride(a), b, stride(b), pick(0, 1, 2), d, stride(d));
    SAME(zelSubtractu8s16, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelAddf32, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelAdds16, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelAddu8u16, a, w, h, stride(a), b, stride(b), d, stride(d));

    SAME(zelAddScalarf32, a, w, h, stride(a), pick(0.1f, -1e6f), d, stride(d));
    SAME(zelAddScalars16, a, w, h, stride(a), pick(1000, -32768), d, stride(d));

    SAME(zelBitwiseAndu8, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelBitwiseXoru8, a, w, h, stride(a), b, stride(b), d, stride(d));
    SAME(zelBitwiseNotu8, a, w, h, stride(a), d, stride(d));
    SAME(zelBitwiseOru8, a, b.like(a), w, h, stride(a), d, stride(d), nullptr, 0);
    SAME(zelBitwiseOru8, a, b.like(a), w, h, stride(a), d, stride(d), c, stride(c));
    SAME(zelBitwiseOrs32, a, b.like(a), w, h, stride(a), d, stride(d), nullptr, 0);
    SAME(zelBitwiseOrs32, a, b.like(a), w, h, stride(a), d, stride(d), c, stride(c));
}

TEST_F(PixelArithmetic, CutsOrClampsWhatDoesNotFit)
{
    const auto check =
        []<class A, class B, class D>(zelStatus (*function)(const A*, u32, u32, u32, const B*, u32, zelConvertPolicy, D*, u32),
                                      int a, int b, int wrapped, int saturated) {
            const A first = a;
            const B second = b;
            D result = 99;
            EXPECT_EQ(function(&first, 1, 1, 0, &second, 0, zelConvertPolicy(2), &result, 0), ZELVI_ERROR_BAD_PARAMETER);
            EXPECT_EQ(result, 99);
            EXPECT_EQ(function(&first, 1, 1, 0, &second, 0, ZELVI_CONVERT_POLICY_WRAP, &result, 0), ZELVI_SUCCESS);
            EXPECT_EQ(result, wrapped);
            EXPECT_EQ(function(&first, 1, 1, 0, &second, 0, ZELVI_CONVERT_POLICY_SATURATE, &result, 0), ZELVI_SUCCESS);
            EXPECT_EQ(result, saturated);
        };
    check(zelAddu8C, 200, 100, 44, 255);
    check(zelSubtractu8C, 10, 20, 246, 0);
    check(zelAdds16_v2C, 30000, 10000, -25536, 32767);
    check(zelSubtracts16C, -32768, 1, 32767, -32768);
    check(zelAddu16u8u16C, 65535, 1, 0, 65535);
}

/// The last vector of a row overlaps the one before, which must not be added twice.
TEST_F(PixelArithmetic, AddsInPlaceAtEveryWidth)
{
    for (u32 width = 1; width <= 300; ++width) {
        const std::vector<u8> threes(width, 3);
        std::vector<u8> sums(width, 4);
        zelAddu8V(sums.data(), width, 1, width, threes.data(), width, ZELVI_CONVERT_POLICY_WRAP, sums.data(), width);
        ASSERT_EQ(sums, std::vector<u8>(width, 7));
    }
}

TEST_F(PixelArithmetic, TreatsEachChannelAndMaskByteForItself)
{
    const u8 pixels[] = {10, 20, 30, 0, 0, 0}, zeros[6] = {};
    u8 mask[] = {0, 1, 255, 0, 0, 7};
    std::array<u8, 6> result;
    zelAbsDiffVc3u8C(pixels, 1, 2, 33, 2, 1, 6, result.data(), 6);
    EXPECT_EQ(result, (std::array<u8, 6>{9, 18, 3, 1, 2, 33}));
    zelBitwiseOru8C(pixels, zeros, 6, 1, 6, result.data(), 6, mask, 6);
    EXPECT_EQ(result, (std::array<u8, 6>{0, 20, 30, 0, 0, 0}));
}

TEST_F(PixelArithmetic, AddsUpTheDifferencesOfPatches)
{
    const u8 black[256] = {};
    u8 white[256];
    std::fill_n(white, 256, 255);
    EXPECT_EQ(zelSumOfAbsoluteDiff8x8u8C(black, 8, white, 8), 16320);
    EXPECT_EQ(zelSumOfAbsoluteDiff16x16u8V(black, 16, white, 16), 65280);
    u16 map[9][10] = {};
    zelSumOfAbsoluteDiffs8x8u8C(black, 8, white, 10, 9, 10, map[0], 21); // half an element is dropped
    for (u32 y = 0; y < 9; ++y)
        for (u32 x = 0; x < 10; ++x) EXPECT_EQ(map[y][x], (y == 4 || y == 5) && x >= 4 && x <= 6 ? 16320 : 0) << x << ", " << y;
}
