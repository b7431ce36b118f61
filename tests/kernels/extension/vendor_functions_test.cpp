// The functions behind the vendor kernels, which programs may also call with plain memory.
#include "VX/vx_ext_orv.h"
#include "framework/data/image_format.h"
#include "framework/graph/kernel_record.h"
#include <gtest/gtest.h>
#include <numeric>

using namespace tvk::openvx;

ZEL_API s32 zelFloodFill(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 variant, u8* dst,
                         u32 dstStride, u32 seedX, u32 seedY, u8 newValue, zelConnectedComponent* component, u8 connectivity);
ZEL_API s32 zelColorConvert(contextMode mode, u32 srcFormat, const u8* src0, const u8* src1, const u8* src2, u32 width,
                            u32 height, u32 srcStride0, u32 srcStride1, u32 srcStride2, u32 dstFormat, u8* dst0, u8* dst1,
                            u8* dst2, u32 dstStride0, u32 dstStride1, u32 dstStride2);
ZEL_API s32 zelFFT(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum direction, void* dst,
                   u32 dstStride);

static constexpr contextMode modes[] = {modeCpu, modeGpu, modeReference};

TEST(VendorFunctions, FillWithoutARecord)
{
    const u8 picture[] = {7, 7, 1, 1, 7, 1};
    for (const contextMode mode : modes) {
        u8 filled[6] = {};
        EXPECT_EQ(zelFloodFill(mode, picture, 3, 2, 3, VX_EXT_ORV_FLOOD_FILL_MERGED, filled, 3, 0, 0, 9, nullptr, 4), 0);
        EXPECT_EQ(std::vector<u8>(filled, filled + 6), (std::vector<u8>{9, 9, 1, 1, 9, 1}));
    }
}

TEST(VendorFunctions, ConvertOddWidthsToRgb)
{
    std::vector<u8> luma(12), chroma(6);
    std::iota(luma.begin(), luma.end(), 90);
    std::iota(chroma.begin(), chroma.end(), 120);
    const auto convert = [&](contextMode mode, u32 width, u32 to, u8* dst) {
        return zelColorConvert(mode, NV12, luma.data(), chroma.data(), nullptr, width, 2, 6, 6, 0, to, dst, dst, dst, 18, 18,
                               18);
    };
    for (const contextMode mode : modes) {
        u8 even[36], odd[36] = {};
        EXPECT_EQ(convert(mode, 6, RGB, even), ZELVI_SUCCESS);
        EXPECT_EQ(convert(mode, 5, RGB, odd), ZELVI_SUCCESS);
        for (u32 i = 0; i < 36; ++i) EXPECT_EQ(odd[i], i % 18 < 15 ? even[i] : 0) << i;
        EXPECT_EQ(convert(mode, 5, YUV4, odd), ZELVI_ERROR_BAD_PARAMETER);
    }
}

TEST(VendorFunctions, TransformTheSmallestImages)
{
    for (const contextMode mode : modes) {
        const auto transform = [&](u32 width, u32 height) {
            const std::vector<u8> picture(width * height, 80);
            std::vector<f32> spectrum(2 * width * height);
            const u32 stride = 8 * width;
            return zelFFT(mode, picture.data(), width, height, width, VX_EXT_ORV_FFT_FORWARD, spectrum.data(), stride)
                       ? 0
                       : spectrum[0];
        };
        EXPECT_EQ(transform(4, 1), 320);
        EXPECT_EQ(transform(4, 2), 640);
        EXPECT_EQ(transform(2, 4), 0);
        EXPECT_EQ(transform(4, 3), 0);

        const auto transformBack = [&](u32 width, u32 height) {
            const std::vector<f32> spectrum = {f32(80 * width * height), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
            std::vector<u8> picture(width * height);
            const u32 stride = 8 * width;
            return zelFFT(mode, spectrum.data(), 2 * width, height, stride, VX_EXT_ORV_FFT_INVERSE, picture.data(), width)
                       ? 0
                       : picture.back();
        };
        EXPECT_EQ(transformBack(4, 1), 80);
        EXPECT_EQ(transformBack(2, 4), 80);
        EXPECT_EQ(transformBack(4, 2), 0);
    }
}
