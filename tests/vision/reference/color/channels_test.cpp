#include "platform/log.h"
#include "tests/support/versions.h"
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/subsampling.h"
#include <array>

/// Counts the conditions that the SIMD workers find violated.
class Channels : public Versions {
protected:
    Channels()
    {
        violations = 0;
        receiveLog([](int, const char*, const char* text) {
            ++violations;
            lastText = text;
        });
    }
    ~Channels() { receiveLog(nullptr); }
    inline static int violations;
    inline static std::string lastText;
};

TEST_F(Channels, KeepsGuardBytesAndMatchesTheDsp)
{
    SAME(zelChannelCombine3Planesu8, a, w, h, stride(a), b, stride(b), c, stride(c), d(3 * w, h), stride(d));
    SAME(zelChannelCombine4Planesu8, a, w, h, stride(a), b, stride(b), c, stride(c), a, stride(a), d(4 * w, h), stride(d));
    for (const auto channel : {ZELVI_CHANNEL_Y, ZELVI_CHANNEL_U, ZELVI_CHANNEL_V}) {
        const auto output = [&](zel::Subsampling chroma) {
            return channel == ZELVI_CHANNEL_Y ? d : d(w >> chroma.halfWidth, h >> chroma.halfHeight);
        };
        SAME_RESULTS(izelChannelExtractFromNV12_C, izelChannelExtractFromNV12V, a, w, h, stride(a), b(w, h / 2), stride(b),
                     channel, output(zel::chroma420), stride(d));
        SAME_RESULTS(izelChannelExtractFromNV21_C, izelChannelExtractFromNV21V, a, w, h, stride(a), b(w, h / 2), stride(b),
                     channel, output(zel::chroma420), stride(d));
        SAME_RESULTS(izelChannelExtractFromUYVY_C, izelChannelExtractFromUYVYV, a(2 * w, h), w, h, stride(a), channel,
                     output(zel::chroma422), stride(d));
        SAME_RESULTS(izelChannelExtractFromYUYV_C, izelChannelExtractFromYUYVV, a(2 * w, h), w, h, stride(a), channel,
                     output(zel::chroma422), stride(d));
        SAME_HELPERS(izelChannelExtractFromIYUV, a, w, h, stride(a), b(w / 2, h / 2), stride(b), c(w / 2, h / 2), stride(c),
                     channel, output(zel::chroma420), stride(d));
    }
    SAME_HELPERS(zelChannelCombine2Planesu8C, a, w, h, stride(a), b, stride(b), d(2 * w, h), stride(d));
    SAME_HELPERS(izelChannelExtractFromRGB_C, a(3 * w, h), w, h, stride(a), pick(0, 1, 2), d, stride(d));
    SAME_HELPERS(izelChannelExtractFromRGBA_C, a(4 * w, h), w, h, stride(a), pick(0, 1, 2, 3), d, stride(d));
}

TEST_F(Channels, MergesPlanesPixelByPixel)
{
    const u8 first[] = {1, 2}, second[] = {11, 12}, third[] = {21, 22}, fourth[] = {31, 32};
    std::array<u8, 8> result = {};
    EXPECT_EQ(zelChannelCombine2Planesu8C(first, 2, 1, 2, second, 2, result.data(), 4), ZELVI_SUCCESS);
    EXPECT_EQ(result, (std::array<u8, 8>{1, 11, 2, 12}));
    EXPECT_EQ(zelChannelCombine3Planesu8C(first, 2, 1, 2, second, 2, third, 2, result.data(), 6), ZELVI_SUCCESS);
    EXPECT_EQ(result, (std::array<u8, 8>{1, 11, 21, 2, 12, 22}));
    EXPECT_EQ(zelChannelCombine4Planesu8C(first, 2, 1, 2, second, 2, third, 2, fourth, 2, result.data(), 8), ZELVI_SUCCESS);
    EXPECT_EQ(result, (std::array<u8, 8>{1, 11, 21, 31, 2, 12, 22, 32}));
}

TEST_F(Channels, FindsEachChannelInEachFormat)
{
    // An image of 2 x 2 pixels, whose planes hold bytes that count up from 0, 100 and 200.
    u8 planes[3][16];
    for (u8 i = 0; i < 16; ++i)
        for (u8 plane = 0; plane < 3; ++plane) planes[plane][i] = 100 * plane + i;
    using Bytes = std::vector<int>;
    const struct {
        zelImageFormat format;
        std::vector<Bytes> channels;
    } formats[] = {
        {ZELVI_FORMAT_RGB, {{0, 3, 6, 9}, {1, 4, 7, 10}, {2, 5, 8, 11}}},
        {ZELVI_FORMAT_RGBA, {{0, 4, 8, 12}, {1, 5, 9, 13}, {2, 6, 10, 14}, {3, 7, 11, 15}}},
        {ZELVI_FORMAT_NV12, {{0, 1, 2, 3}, {100}, {101}}},
        {ZELVI_FORMAT_NV21, {{0, 1, 2, 3}, {101}, {100}}},
        {ZELVI_FORMAT_UYVY, {{1, 3, 5, 7}, {0, 4}, {2, 6}}},
        {ZELVI_FORMAT_YUYV, {{0, 2, 4, 6}, {1, 5}, {3, 7}}},
        {ZELVI_FORMAT_IYUV, {{0, 1, 2, 3}, {100}, {200}}},
        {ZELVI_FORMAT_YUV4, {{0, 1, 2, 3}, {100, 101, 102, 103}, {200, 201, 202, 203}}},
    };
    for (const auto& [format, channels] : formats) {
        const u32 firstName = format <= ZELVI_FORMAT_RGBA ? ZELVI_CHANNEL_R : ZELVI_CHANNEL_Y;
        for (u32 code = 0; code < 13; ++code) {
            const u32 channel = code >= 4 ? code - firstName : code;
            const Bytes expected = channel < channels.size() ? channels[channel] : Bytes();
            u8 result[5];
            const u32 rowLength = expected.size() == 4 ? 2 : 1;
            hereAndOnDsp(
                [&](auto* extract) {
                    std::ranges::fill(result, 99);
                    const zelStatus status = extract(planes[0], 2, 2, 0, planes[1], 0, planes[2], 0, zelChannelType(code),
                                                     format, result, rowLength);
                    EXPECT_EQ(status, expected.empty() ? ZELVI_ERROR_BAD_PARAMETER : ZELVI_SUCCESS) << format << ' ' << code;
                    EXPECT_EQ(Bytes(result, result + expected.size()), expected) << format << ' ' << code;
                    EXPECT_EQ(result[expected.size()], 99);
                },
                zelChannelExtractu8C);
        }
    }
    EXPECT_EQ(violations, 0);
}

TEST_F(Channels, RefusesMissingPlanesAndUnknownFormats)
{
    const u8 plane[4] = {1, 2, 3, 4};
    u8 result = 99;
    const auto extract = [&](zelImageFormat format, const u8* chroma) {
        return zelChannelExtractu8C(plane, 2, 2, 0, chroma, 0, nullptr, 0, ZELVI_CHANNEL_U, format, &result, 1);
    };
    EXPECT_EQ(extract(ZELVI_FORMAT_NV12, nullptr), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(extract(ZELVI_FORMAT_YUV4, nullptr), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(extract(zelImageFormat(8), plane), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(result, 99);
    EXPECT_EQ(extract(ZELVI_FORMAT_IYUV, plane), ZELVI_SUCCESS);
    EXPECT_EQ(result, 1);
}

#ifdef __aarch64__
TEST_F(Channels, SimdWorkersReportOddSizesAndContinue)
{
    const u8 row[6] = {1, 2, 3, 4, 5, 6};
    u8 result[3] = {};
    izelChannelExtractFromYUYVV(row, 2, 1, 0, ZELVI_CHANNEL_Y, result, 2);
    EXPECT_EQ(violations, 0);
    izelChannelExtractFromYUYVV(row, 3, 1, 0, ZELVI_CHANNEL_Y, result, 3);
    EXPECT_EQ(violations, 1);
    EXPECT_TRUE(
        lastText.starts_with("src/simdu/zelviChannelV@500: ( srcStride >= srcWidth*2) && !(srcWidth & 0x1) && (((srcChannel"))
        << lastText;
    EXPECT_EQ(result[2], 5);
}
#endif
