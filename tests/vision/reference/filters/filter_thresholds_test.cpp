// Thresholds: given ones, and those that the image gives.
#include "tests/support/pictures.h"
#include "tests/support/versions.h"
#include <array>

using FilterThresholds = Versions;

TEST_F(FilterThresholds, KeepGuardBytesAndAgreeInAllVersions)
{
    const auto level = [this] { return pick(0u, 1u, 100u, 254u, 255u, 256u, ~0u); };
    SAME(zelFilterThresholdu8, a, w, h, stride(a), d, stride(d), level());
    SAME(filterThresholdInvu8, a, w, h, stride(a), d, stride(d), level());
    SAME(zelFilterThresholdu8_v3, a, w, h, stride(a), d, stride(d), level(), 3, 9);
    SAME(zelFilterThresholdRangeu8, a, w, h, stride(a), d, stride(d), 20, 240);
    SAME(zelFilterThresholdRangeu8_v2, a, w, h, stride(a), d, stride(d), pick(20, 100), pick(90, 255), 3, 9);
    SAME_HELPERS(zelFilterThresholdOtsuu8C, a, w, h, stride(a), d, stride(d), pick(0, 1));
    const auto type = [this] { return pick(0, 1); };
    const auto offset = [this] { return pick(0, 5, -5, 255, 256, -256, 1 << 30, -1 << 30); };
    SAME_HELPERS(zelAdaptiveThresholdGaussian3x3u8C, a, w, h, stride(a), 99, type(), offset(), d, stride(d));
    SAME_HELPERS(zelAdaptiveThresholdGaussian5x5u8C, a, w, h, stride(a), 99, type(), offset(), d, stride(d));
    SAME_HELPERS(zelAdaptiveThresholdGaussian11x11u8C, a, w, h, stride(a), 99, type(), offset(), d, stride(d));
    SAME_HELPERS(zelAdaptiveThresholdMean3x3u8C, a, w, h, stride(a), 99, type(), offset(), d, stride(d));
    SAME_HELPERS(zelAdaptiveThresholdMean5x5u8C, a, w, h, stride(a), 99, type(), offset(), d, stride(d));
    SAME_HELPERS(zelAdaptiveThresholdMean11x11u8C, a, w, h, stride(a), 99, type(), offset(), d, stride(d));
}

using Four = std::array<u8, 4>;

template <class... Options> static Four split(auto threshold, Four pixels, Options... options)
{
    Four result{7, 7, 7, 7};
    threshold(pixels.data(), 4, 1, 4, result.data(), 4, options...);
    return result;
}

TEST_F(FilterThresholds, TellPixelsApart)
{
    const Four pixels{0, 100, 101, 255};
    EXPECT_EQ(split(zelFilterThresholdu8C, pixels, 101), (Four{0, 0, 255, 255}));
    EXPECT_EQ(split(zelFilterThresholdu8C, pixels, 0), (Four{255, 255, 255, 255}));
    EXPECT_EQ(split(zelFilterThresholdu8C, pixels, 1000), (Four{0, 0, 0, 255}));
    EXPECT_EQ(split(filterThresholdInvu8C, pixels, 101), (Four{255, 255, 0, 0}));
    EXPECT_EQ(split(zelFilterThresholdu8_v3C, pixels, 100, 3, 9), (Four{9, 9, 3, 3}));
    EXPECT_EQ(split(zelFilterThresholdu8_v3C, pixels, 0, 3, 9), (Four{9, 3, 3, 3}));
    for (const u32 none : {255u, 256u, ~0u}) EXPECT_EQ(split(zelFilterThresholdu8_v3C, pixels, none, 3, 9), (Four{9, 9, 9, 9}));
    EXPECT_EQ(split(zelFilterThresholdRangeu8C, pixels, 100, 101), (Four{0, 255, 255, 0}));
    EXPECT_EQ(split(zelFilterThresholdRangeu8_v2C, pixels, 101, 100, 3, 9), (Four{9, 9, 9, 9}));

    const auto binary = ZELVI_THRESH_BINARY, inverse = ZELVI_THRESH_BINARY_INV;
    EXPECT_EQ(split(zelFilterThresholdOtsuu8C, {10, 200, 10, 200}, binary), (Four{0, 255, 0, 255}));
    EXPECT_EQ(split(zelFilterThresholdOtsuu8C, {10, 12, 90, 200}, inverse), (Four{255, 255, 255, 0}));
    EXPECT_EQ(split(zelFilterThresholdOtsuu8C, {9, 9, 9, 9}, binary), (Four{255, 255, 255, 255}));
    EXPECT_EQ(split(zelFilterThresholdOtsuu8C, {0, 0, 0, 0}, inverse), (Four{255, 255, 255, 255}));
}

TEST_F(FilterThresholds, FollowTheSurroundings)
{
    const Four pixels{10, 20, 40, 30}; // means with the weights 1 2 1: 13, 22, 32, 33
    const auto split = [&](zelThreshType type, s32 offset) {
        std::array<u8, 5> result{7, 7, 7, 7, 7};
        zelAdaptiveThresholdGaussian3x3u8C(pixels.data(), 4, 1, 4, 99, type, offset, result.data(), 5);
        return result;
    };
    const auto binary = ZELVI_THRESH_BINARY, inverse = ZELVI_THRESH_BINARY_INV;
    EXPECT_EQ(split(binary, 0), (std::array<u8, 5>{0, 0, 99, 0, 7}));
    EXPECT_EQ(split(inverse, 0), (std::array<u8, 5>{99, 99, 0, 99, 7}));
    EXPECT_EQ(split(binary, 3), (std::array<u8, 5>{0, 99, 99, 0, 7}));
    EXPECT_EQ(split(binary, -8), (std::array<u8, 5>{0, 0, 0, 0, 7}));
    EXPECT_EQ(split(binary, 256), (std::array<u8, 5>{99, 99, 99, 99, 7}));
    EXPECT_EQ(split(inverse, -255), (std::array<u8, 5>{99, 99, 99, 99, 7}));
    EXPECT_EQ(split(zelThreshType(2), 0), (std::array<u8, 5>{0, 0, 0, 0, 7}));
}

/// A box filter for which the pixels at the edges go on beyond them.
template <auto filter> static void meansWithEdges(const u8* src, u32 width, u32 height, u32, u8* dst, u32)
{
    constexpr u32 margin = 5; // of the largest window
    Picture<u8> wide(width + 2 * margin, height + 2 * margin), means = wide;
    const auto nearest = [=](u32 place, u32 size) { return std::clamp(place, margin, margin + size - 1) - margin; };
    for (u32 i = 0; i < wide.pixels.size(); ++i)
        wide.pixels[i] = src[nearest(i / wide.width, height) * width + nearest(i % wide.width, width)];
    filter(wide.data(), wide.width, wide.height, wide.width, means.data(), wide.width);
    for (u32 y = 0; y < height; ++y) std::copy_n(&means.pixels[(y + margin) * wide.width + margin], width, dst + y * width);
}

TEST_F(FilterThresholds, CompareWithMeans)
{
    const auto expect = [](auto threshold, auto smooth, auto... edges) {
        for (const auto [width, height] : pictureSizes) {
            Picture<u8> image = noise<u8>(width, height), result(width, height), expected = result;
            smooth(image.data(), width, height, width, expected.data(), width, edges...);
            for (u32 i = 0; i < width * height; ++i) expected.pixels[i] = image.pixels[i] > expected.pixels[i] - 5 ? 99 : 0;
            threshold(image.data(), width, height, width, 99, ZELVI_THRESH_BINARY, 5, result.data(), width);
            EXPECT_EQ(result, expected) << width << " x " << height;
        }
    };
    expect(zelAdaptiveThresholdGaussian3x3u8C, zelFilterGaussian3x3u8C, 1);
    expect(zelAdaptiveThresholdGaussian5x5u8C, zelFilterGaussian5x5u8C, 1);
    expect(zelAdaptiveThresholdGaussian11x11u8C, zelFilterGaussian11x11u8C, 1);
    expect(zelAdaptiveThresholdMean3x3u8C, meansWithEdges<zelBoxFilter3x3u8C>);
    expect(zelAdaptiveThresholdMean5x5u8C, meansWithEdges<zelBoxFilter5x5u8C>);
    expect(zelAdaptiveThresholdMean11x11u8C, meansWithEdges<zelBoxFilter11x11u8C>);
}
