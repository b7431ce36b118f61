// Correlations and convolutions with the caller's weights.
#include "tests/support/pictures.h"
#include "tests/support/versions.h"
#include "vision/reference/filters/convolution.h"
#include <algorithm>

using FilterWeights = Versions;

template <ConvolutionRoundingDown* convolve>
static zelStatus roundingDown(const s16* kernel, s8 shift, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst,
                              u32 dstStride)
{
    return convolve(kernel, 5, 5, shift, {src, srcStride}, width, height, {dst, dstStride});
}

TEST_F(FilterWeights, KeepGuardBytesAndAgreeInAllVersions)
{
    const auto anyShift = [this] { return pick(-128, -16, -1, 0, 1, 4, 15, 32, 127); };
    SAME(zelFilterCorr3x3s8_v2, b(9, 1), a, w, h, stride(a), d, stride(d));
    SAME(zelFilterCorrNxNu8, b(25, 1), pick(0, 1, 4, 5), anyShift(), a, w, h, stride(a), d, stride(d));
    SAME(zelFilterCorrNxNu8s16, b(9, 1), pick(2, 3), anyShift(), a, w, h, stride(a), d, stride(d));
    SAME(zelFilterCorrNxNu8f32, b(9, 1), 3, a, w, h, stride(a), d, stride(d));
    SAME(zelFilterCorrSep9x9s16, b(9, 1), a, w, h, stride(a), e.like(a), d, stride(d));
    SAME(zelFilterCorrSep11x11s16, b(11, 1), a, w, h, stride(a), e.like(a), d, stride(d));
    SAME(zelFilterCorrSep13x13s16, b(13, 1), a, w, h, stride(a), e.like(a), d, stride(d));
    SAME(zelFilterCorrSep15x15s16, b(15, 1), a, w, h, stride(a), e.like(a), d, stride(d));
    SAME(zelFilterCorrSep17x17s16, b(17, 1), a, w, h, stride(a), e.like(a), d, stride(d));
    SAME(zelFilterCorrSepNxNs16, b(300, 1), pick(0, 1, 2, 8, 299), a, w, h, stride(a), e.like(a), d, stride(d));
    SAME(zelFilterCorrSepMxNu8, b(300, 1), pick(0, 1, 6, 300), c(9, 1), pick(0, 1, 4, 9), anyShift(), a, w, h, stride(a), d,
         stride(d));
    SAME(zelConvValids16, a, w, h, stride(a), b(3, 2), 3, 2, pick(6, 0), d(std::max(w, 2u) - 2, h - 1), stride(d));

    const auto border = [this] { return pick(0, 1, 2, 7); };
    SAME(zelFilterConvolveMxNu8, b(40, 1), pick(1, 2, 5), pick(1, 8), anyShift(), a, w, h, stride(a), d, stride(d), border(),
         9);
    SAME(zelFilterConvolveMxNu8s16, b(40, 1), pick(1, 2, 5), pick(1, 8), anyShift(), a, w, h, stride(a), d, stride(d), border(),
         9);
    SAME_RESULTS(roundingDown<convolveRoundingDownC>, roundingDown<convolveRoundingDownV>, b(25, 1), pick(1, 17, 31), a, w, h,
                 stride(a), d, stride(d));
    SAME(zelFilterConvSepMxNs16, a, w, h, stride(a), b(9, 1), pick(1, 4, 9), pick(0, 1, 2, 3), c(9, 1), pick(1, 4, 9),
         pick(0, 3, 4, 1), d, stride(d), border(), 9, pick(0, 1, 2, 3));
}

// ---- Results ---------------------------------------------------------------------------------

/// What a separable kernel makes of the pixels around a place, with its centre at size / 2.
template <class T, class Weight>
static s64 convolved(Picture<T>& image, s64 x, s64 y, const std::vector<Weight>& across, const std::vector<Weight>& down,
                     zelBorderType border, T value)
{
    s64 sum = 0;
    for (s64 i = 0; i < s64(down.size()); ++i)
        for (s64 j = 0; j < s64(across.size()); ++j)
            sum += across.rbegin()[j] * down.rbegin()[i] *
                   image.at(x + j - s64(across.size() / 2), y + i - s64(down.size() / 2), border, value);
    return sum;
}

TEST_F(FilterWeights, ConvolveWithAnyBorder)
{
    const struct {
        std::vector<s16> across, down;
        s8 shift;
    } kernels[] = {{{1}, {1}, 0},
                   {{1, 2}, {1}, -1},
                   {{1, 2, 1}, {-1, 0, 1}, 1},
                   {{3, -5, 7, 90}, {1, 2, -4, 8, 30, 5}, 6},
                   {{-129}, {1, 1, 1}, 2}};
    for (const auto [width, height] : pictureSizes)
        for (const zelBorderType border : {ZELVI_BORDER_UNDEFINED, ZELVI_BORDER_CONSTANT, ZELVI_BORDER_REPLICATE})
            for (const auto& [across, down, shift] : kernels) {
                Picture<u8> image = noise<u8>(width, height);
                const u32 M = across.size(), N = down.size();
                std::vector<s16> kernel;
                for (s16 weight : down)
                    for (s16 other : across) kernel.push_back(weight * other);

                Picture<s16> result(width, height), separately(width, height, 7), expected = result, wide = separately;
                for (u32 y = 0; y < height; ++y)
                    for (u32 x = 0; x < width; ++x) {
                        const s64 sum = convolved<u8>(image, x, y, across, down, border, border ? 9 : 0);
                        const f64 scaled = std::floor(std::ldexp(sum, -shift) + 0.5);
                        expected.at(x, y) = std::clamp(scaled, -32768., 32767.);
                        if (border || (std::min(x, width - 1 - x) >= M / 2 && std::min(y, height - 1 - y) >= N / 2))
                            wide.at(x, y) = std::clamp<s64>(sum, -32768, 32767);
                    }
                EXPECT_EQ(zelFilterConvolveMxNu8s16V(kernel.data(), M, N, shift, image.data(), width, height, width,
                                                     result.data(), result.stride(), border, 9),
                          ZELVI_SUCCESS);
                EXPECT_EQ(result, expected) << width << " x " << height << ", border " << border << ", " << M << " x " << N;

                const auto separable = [&](zelFilterRegion region) {
                    return zelFilterConvSepMxNs16V(image.data(), width, height, width, across.data(), M, ZELVI_KERNEL_GENERAL,
                                                   down.data(), N, ZELVI_KERNEL_GENERAL, separately.data(), separately.stride(),
                                                   border, 9, region);
                };
                EXPECT_EQ(separable(ZELVI_FILTER_REGION_ALL), ZELVI_SUCCESS);
                EXPECT_EQ(separately, wide) << width << " x " << height << ", border " << border << ", " << M << " x " << N;
                separately = Picture<s16>(width, height, 7);
                EXPECT_EQ(separable(ZELVI_FILTER_REGION_BORDER), ZELVI_SUCCESS);
                EXPECT_EQ(separable(ZELVI_FILTER_REGION_INTERIOR), ZELVI_SUCCESS);
                EXPECT_EQ(separately, wide) << "in two parts";
            }
}

TEST_F(FilterWeights, ConvolveKnownImages)
{
    const s16 x7[] = {1, 4, 5, 0, -5, -4, -1}, y7[] = {1, 6, 15, 20, 15, 6, 1}, weights[] = {1, 128, 129};
    u8 step[7 * 7];
    for (u32 i = 0; i < 49; ++i) step[i] = i % 7 < 3 ? 0 : 255;
    s16 slope[49], one = 7;
    const auto antisymmetric = ZELVI_KERNEL_ANTISYMMETRIC_X;
    EXPECT_EQ(zelFilterConvSepMxNs16V(step, 7, 7, 7, x7, 7, antisymmetric, y7, 7, ZELVI_KERNEL_SYMMETRIC_Y, slope, 14,
                                      ZELVI_BORDER_REPLICATE, 0, ZELVI_FILTER_REGION_ALL),
              ZELVI_SUCCESS);
    for (u32 i = 0; i < 49; ++i) EXPECT_EQ(slope[i], (std::array{16320, 32767, 32767, 32767, 32767, 16320, 0}[i % 7]));

    const auto of255 = [&](const s16* down, u32 border, u32 xForm, u32 yForm, u32 region) {
        return zelFilterConvSepMxNs16V(&step[6], 1, 1, 1, weights, 1, zelKernelSymmetry(xForm), down, 1,
                                       zelKernelSymmetry(yForm), &one, 2, zelBorderType(border), 0, zelFilterRegion(region));
    };
    // What is unknown is refused before anything is written, unless the region does without it.
    EXPECT_EQ(of255(weights + 1, 7, 0, 0, 0), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(of255(weights + 1, 1, 3, 0, 0), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(of255(weights + 1, 1, 0, 1, 2), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(of255(weights + 1, 1, 0, 0, 3), ZELVI_SUCCESS);
    EXPECT_EQ(of255(weights + 1, 0, 3, 9, 1), ZELVI_SUCCESS);
    EXPECT_EQ(one, 7);
    EXPECT_EQ(of255(weights + 1, 7, 0, 0, 2), ZELVI_SUCCESS);
    EXPECT_EQ(one, 32640);
    EXPECT_EQ(of255(weights + 2, 2, 2, 4, 0), ZELVI_SUCCESS);
    EXPECT_EQ(one, 32767);
}

TEST_F(FilterWeights, CorrelateInsideTheImage)
{
    for (const auto [width, height] : pictureSizes)
        for (const u32 N : {1, 2, 3, 5}) {
            Picture<u8> image = noise<u8>(width, height);
            const Picture<s8> kernel = noise<s8>(N, N);
            Picture<s16> result(width, height, 7), expected = result;
            for (u32 y = N / 2; y + N / 2 < height; ++y)
                for (u32 x = N / 2; x + N / 2 < width; ++x) {
                    s32 sum = 0;
                    for (u32 i = 0; i < N * N; ++i) sum += kernel.pixels[i] * image.at(x - N / 2 + i % N, y - N / 2 + i / N);
                    expected.at(x, y) = std::clamp((sum + 2) >> 2, -32768, 32767);
                }
            zelFilterCorrNxNu8s16V(kernel.pixels.data(), N, 2, image.data(), width, height, width, result.data(),
                                   result.stride());
            EXPECT_EQ(result, expected) << width << " x " << height << ", " << N;
        }

    const s8 twos[] = {2, 2, 2, 2, 2, 2, 2, 2, 2};
    Picture<u8> white(3, 3, 255), result(3, 3, 7);
    zelFilterCorr3x3s8_v2V(twos, white.data(), 3, 3, 3, result.data(), 3);
    EXPECT_EQ(result, (Picture<u8>(3, 3, {7, 7, 7, 7, 255, 7, 7, 7, 7})));
}

TEST_F(FilterWeights, CorrelateBetweenZeros)
{
    for (const auto [width, height] : pictureSizes)
        for (const u32 N : {1, 4, 9, 17}) {
            Picture<s16> image = noise<s16>(width, height), kernel = noise<s16>(N, 1), scratch(width, height), result = scratch;
            zelFilterCorrSepNxNs16V(kernel.data(), N, image.data(), width, height, image.stride(), scratch.data(),
                                    result.data(), result.stride());

            const std::vector<s16> turned(kernel.pixels.rbegin(), kernel.pixels.rend());
            const std::vector<s16> single{1};
            Picture<s16> middle = scratch, expected = scratch;
            const auto pass = [](Picture<s16>& from, Picture<s16>& to, auto& across, auto& down) {
                for (u32 y = 0; y < to.height; ++y)
                    for (u32 x = 0; x < to.width; ++x)
                        to.at(x, y) = (s32(convolved<s16>(from, x, y, across, down, ZELVI_BORDER_CONSTANT, 0)) + 16384) >> 15;
            };
            pass(image, middle, single, turned);
            pass(middle, expected, turned, single);
            EXPECT_EQ(result, expected) << width << " x " << height << ", " << N;
        }

    const s8 smooth[] = {1, 2, 1};
    Picture<u8> grey(3, 3, 100), result(3, 3);
    EXPECT_EQ(zelFilterCorrSepMxNu8V(smooth, 3, smooth, 3, 2, grey.data(), 3, 3, 3, result.data(), 3), ZELVI_SUCCESS);
    EXPECT_EQ(result, (Picture<u8>(3, 3, {56, 75, 56, 75, 100, 75, 56, 75, 56})));
}

TEST_F(FilterWeights, ConvolutionOfTwoImagesLeavesOutWhatDoesNotFit)
{
    s16 large[] = {32767, 32767, 32767, 32767}, small[] = {-32768, -32768, -32768, -32768}, image[] = {1, 2, 3, 4, 5, 6};
    const s16 kernel[] = {1, 10};
    s32 sum = 0, row[4] = {};
    zelConvValids16V(large, 2, 2, 0, large, 2, 2, 0, &sum, 0);
    EXPECT_EQ(sum, 2 * 32767 * 32767);
    zelConvValids16V(large, 2, 2, 0, small, 2, 2, 0, &sum, 0);
    EXPECT_EQ(sum, 2 * 32767 * -32768);
    zelConvValids16V(image, 3, 2, 0, kernel, 1, 2, 0, row, 0); // mirrored
    EXPECT_TRUE(std::ranges::equal(row, std::array{14, 25, 36, 0}));
    zelConvValids16V(image, 3, 2, 0, image, 2, 3, 0, row, 0);
    EXPECT_EQ(row[0], 14);
}

/// Where all sums fit, they are added without a look at each. One bright row makes the difference for those around it.
TEST_F(FilterWeights, ConvolutionOfTwoImagesIsTheSameForAnyPixels)
{
    for (const u32 width : {20, 22, 150}) {
        const u32 height = 200, columns = 7, rows = 5;
        Picture<s16> image = noise<s16>(width, height), kernel = noise<s16>(columns, rows);
        for (s16& pixel : image.pixels) pixel >>= 5;
        for (u32 x = 0; x < width; ++x) image.at(x, 100) = x % 3 ? -32768 : 32767;
        Picture<s32> expected(width - columns + 1, height - rows + 1), result = expected;
        zelConvValids16C(image.data(), width, height, 0, kernel.data(), columns, rows, 0, expected.data(), 0);
        zelConvValids16V(image.data(), width, height, 0, kernel.data(), columns, rows, 0, result.data(), 0);
        EXPECT_EQ(result, expected) << width;
    }
}
