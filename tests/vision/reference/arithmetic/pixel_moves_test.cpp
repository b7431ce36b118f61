#include "platform/log.h"
#include "tests/support/versions.h"
#include "vision/core/point.h"
#include "zel/zel_arith.h"
#include <algorithm>
#include <string_view>
#include <vector>

using PixelMoves = Versions;

TEST_F(PixelMoves, KeepsGuardBytesAndMatchesTheDsp)
{
    SAME(zelFlipu8, a, w, h, stride(a), d, stride(d), pick(0, 1, 2, 3));
    SAME(zelFlipu16, a, w, h, stride(a), d, stride(d), pick(0, 1, 2, 3));
    SAME(zelFlipRGB888u8, a(3 * w, h), w, h, stride(a), d(3 * w, h), stride(d), pick(0, 1, 2, 3));
    SAME(zelTransposeu8, a, w, h, stride(a), d(h, w), stride(d));
    SAME(zelTransposeu16, a, w, h, stride(a), d(h, w), stride(d));
    SAME(zelTransposef32, a, w, h, stride(a), d(h, w), stride(d));
    SAME(zelRotateImageu8, a, w, h, stride(a), d(h, w), stride(d), pick(0, 1, 3));
    SAME(zelRotateImageInterleavedu8, a(2 * w, h), w, h, stride(a), d(2 * h, w), stride(d), pick(0, 1, 3));
    forEachSize([&] {
        if (w)
            compare("zelTransposeRGB888u8", zelTransposeRGB888u8C, zelTransposeRGB888u8V, a(3 * w, h), w, h, stride(a),
                    d(3 * h, w), stride(d));
    });
}

using Place = zel::Point2<u32>;

/// Moves images of pixels of so many bytes, and expects each at the place that a formula gives, and nothing else changed.
template <class Function, class... Options>
static void expectMoves(u32 bytes, Function function, Place (*place)(u32 x, u32 y, u32 w, u32 h), Options... options)
{
    for (const u32 w : {1, 2, 3, 4, 9, 15, 16, 17, 33, 64, 65, 130})
        for (const u32 h : {1, 2, 3, 4, 7, 16, 19, 35}) {
            const u32 srcStride = (w + h % 2) * bytes, dstStride = (std::max(w, h) + 2) * bytes;
            std::vector<u8> src(srcStride * h), dst(dstStride * std::max(w, h), 0xEE), expected = dst;
            for (std::size_t i = 0; i < src.size(); ++i) src[i] = u8(i * 7 + i / 251);
            for (u32 y = 0; y < h; ++y)
                for (u32 x = 0; x < w; ++x) {
                    const Place to = place(x, y, w, h);
                    std::copy_n(&src[y * srcStride + x * bytes], bytes, &expected[to.y * dstStride + to.x * bytes]);
                }
            [&]<class R, class T, class... P>(R (*call)(const T*, u32, u32, u32, T*, u32, P...)) {
                const auto from = reinterpret_cast<const T*>(src.data());
                call(from, w, h, srcStride, reinterpret_cast<T*>(dst.data()), dstStride, options...);
            }(function);
            EXPECT_EQ(dst, expected) << bytes << " bytes, " << w << " x " << h;
        }
}

TEST_F(PixelMoves, ExchangeRowsAndColumns)
{
    const auto transposed = [](u32 x, u32 y, u32, u32) { return Place{y, x}; };
    expectMoves(1, zelTransposeu8C, transposed);
    expectMoves(2, zelTransposeu16C, transposed);
    expectMoves(4, zelTransposef32C, transposed);
    expectMoves(3, zelTransposeRGB888u8C, transposed);
}

TEST_F(PixelMoves, Turn)
{
    const auto right = [](u32 x, u32 y, u32, u32 h) { return Place{h - 1 - y, x}; };
    const auto round = [](u32 x, u32 y, u32 w, u32 h) { return Place{w - 1 - x, h - 1 - y}; };
    const auto left = [](u32 x, u32 y, u32 w, u32) { return Place{y, w - 1 - x}; };
    expectMoves(1, zelRotateImageu8C, right, ZELVI_ROTATE_90);
    expectMoves(1, zelRotateImageu8C, round, ZELVI_ROTATE_180);
    expectMoves(1, zelRotateImageu8C, left, ZELVI_ROTATE_270);
    expectMoves(2, zelRotateImageInterleavedu8C, right, ZELVI_ROTATE_90);
    expectMoves(2, zelRotateImageInterleavedu8C, round, ZELVI_ROTATE_180);
    expectMoves(2, zelRotateImageInterleavedu8C, left, ZELVI_ROTATE_270);
    u8 pixel = 1;
    EXPECT_EQ(zelRotateImageu8C(&pixel, 1, 1, 1, &pixel, 1, zelRotateDegree(4)), ZELVI_ERROR_BAD_PARAMETER);
}

TEST_F(PixelMoves, TurnPairsAtOddAddresses)
{
    alignas(2) u8 src[] = {0, 1, 2, 3, 4, 0, 0, 5, 6, 7, 8}, dst[9] = {};
    EXPECT_EQ(zelRotateImageInterleavedu8C(src + 1, 2, 2, 6, dst + 1, 0, ZELVI_ROTATE_180), ZELVI_SUCCESS);
    EXPECT_EQ(std::vector(dst, dst + 9), (std::vector<u8>{0, 7, 8, 5, 6, 3, 4, 1, 2}));
}

TEST_F(PixelMoves, ReportRefusals)
{
    alignas(2) u8 image[16] = {1, 2, 3, 4, 5, 6};
    const std::vector before(image, image + 16);
    for (const auto rotate : {zelRotateImageu8C, zelRotateImageInterleavedu8C})
        for (u8* const first : {image, image + 1})
            EXPECT_EQ(rotate(first, 2, 2, 4, first, 6, ZELVI_ROTATE_180), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(zelTransposeRGB888u8V(nullptr, 2, 2, 6, image, 6), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(std::vector(image, image + 16), before);
    EXPECT_EQ(zelRotateImageu8C(image, 3, 2, 3, image, 0, ZELVI_ROTATE_180), ZELVI_SUCCESS); // the same stride
    EXPECT_EQ(image[0], 6);
}

TEST_F(PixelMoves, RefuseToTurnPairsInOddRows)
{
    const u8 src[16] = {1, 2, 3, 4, 5, 6};
    std::vector<u8> dst(16);
    for (const auto degree : {ZELVI_ROTATE_90, ZELVI_ROTATE_180, ZELVI_ROTATE_270}) {
        EXPECT_EQ(zelRotateImageInterleavedu8(src, 2, 2, 5, dst.data(), 4, degree), ZELVI_ERROR_BAD_PARAMETER);
        EXPECT_EQ(zelRotateImageInterleavedu8(src, 2, 2, 4, dst.data(), 5, degree), ZELVI_ERROR_BAD_PARAMETER);
    }
    EXPECT_EQ(dst, std::vector<u8>(16));
}

TEST_F(PixelMoves, Flip)
{
    const struct {
        zelFlipDir dir;
        Place (*place)(u32 x, u32 y, u32 w, u32 h);
    } cases[] = {
        {zelFlipDir(0), [](u32 x, u32 y, u32, u32) { return Place{x, y}; }},
        {ZELVI_FLIP_HORIZONTAL, [](u32 x, u32 y, u32 w, u32) { return Place{w - 1 - x, y}; }},
        {ZELVI_FLIP_VERTICAL, [](u32 x, u32 y, u32, u32 h) { return Place{x, h - 1 - y}; }},
        {ZELVI_FLIP_BOTH, [](u32 x, u32 y, u32 w, u32 h) { return Place{w - 1 - x, h - 1 - y}; }},
    };
    for (const auto& [dir, place] : cases) {
        expectMoves(1, zelFlipu8C, place, dir);
        expectMoves(2, zelFlipu16C, place, dir);
        expectMoves(3, zelFlipRGB888u8C, place, dir);
    }
}

template <class Result, class T>
static void expectSameInPlace(u32 bytes, Result (*flip)(const T*, u32, u32, u32, T*, u32, zelFlipDir))
{
    for (const int dir : {1, 2, 3})
        for (const u32 h : {1, 2, 5})
            for (u32 w = 1; w < 140; ++w) {
                const u32 stride = (w + 1) * bytes;
                std::vector<u8> image(stride * h);
                for (std::size_t i = 0; i < image.size(); ++i) image[i] = u8(i * 7 + i / 251);
                std::vector<u8> other = image;
                const auto pixels = reinterpret_cast<T*>(image.data());
                flip(pixels, w, h, stride, reinterpret_cast<T*>(other.data()), stride, zelFlipDir(dir));
                flip(pixels, w, h, stride, pixels, stride, zelFlipDir(dir));
                EXPECT_EQ(image, other) << bytes << " bytes, " << w << " x " << h << ", direction " << dir;
            }
}

TEST_F(PixelMoves, FlipInPlace)
{
    expectSameInPlace(1, zelFlipu8C);
    expectSameInPlace(2, zelFlipu16C);
    expectSameInPlace(3, zelFlipRGB888u8C);

    static int lines;
    lines = 0;
    receiveLog([](int, const char*, const char* text) { lines += std::string_view(text).ends_with(" != dstStride\n"); });
    u8 pixels[] = {1, 2, 3, 4, 5, 6, 7};
    EXPECT_EQ(zelFlipRGB888u8C(pixels, 2, 1, 6, pixels, 7, ZELVI_FLIP_HORIZONTAL), ZELVI_ERROR_BAD_PARAMETER);
    receiveLog(nullptr);
    EXPECT_EQ(lines, 1);
    EXPECT_EQ(pixels[0], 1);
    EXPECT_EQ(zelFlipRGB888u8C(pixels, 2, 1, 5, pixels, 5, ZELVI_FLIP_HORIZONTAL), ZELVI_ERROR_BAD_PARAMETER); // 5 < 2 * 3
}
