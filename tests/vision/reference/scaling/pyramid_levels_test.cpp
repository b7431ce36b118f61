// The memory, the images and the slopes of pyramids.
#include "platform/log.h"
#include "tests/support/on_dsp.h"
#include "tests/support/recorded.h"
#include <cstring>
#include <gtest/gtest.h>
#include <string_view>

using Levels = std::vector<std::pair<u32, u32>>;
static Levels sizesOf(const auto& pyramid, u32 count)
{
    Levels sizes;
    for (u32 i = 0; i < count; ++i) sizes.push_back({pyramid[i].width, pyramid[i].height});
    return sizes;
}

TEST(PyramidLevels, HaveMemory)
{
    zelPyramidLevel plain[6];
    EXPECT_EQ(zelPyramidAllocateC(plain, 641, 481, 2, 3, 1), 0);
    EXPECT_EQ(sizesOf(plain, 3), (Levels{{641, 481}, {320, 240}, {160, 120}}));
    for (u32 i = 0; i < 3; ++i) std::fill_n(static_cast<u16*>(plain[i].ptr), plain[i].width * plain[i].height, 9);
    void* const base = plain[0].ptr;
    zelPyramidDeleteC(plain, 3, 1);
    EXPECT_EQ(plain[0].ptr, base);
    EXPECT_EQ(plain[2].ptr, nullptr);
    EXPECT_EQ(zelPyramidAllocateC(plain, 64, 48, 1, 2, 0), 0);
    EXPECT_EQ(plain[0].width, 641u);
    zelPyramidDeleteC(plain, 2, 0);

    zelPyramidLevel_v2 levels[6];
    EXPECT_EQ(zelPyramidAllocate_v2C(levels, 64, 48, 80, 4, 2, 0), 0);
    EXPECT_EQ(levels[0].ptr, nullptr);
    EXPECT_EQ(levels[0].stride, 80u);
    EXPECT_EQ(levels[1].stride, 128u);
    zelPyramidDelete_v2C(levels, 2, 0);

    EXPECT_EQ(zelPyramidAllocate_v3C(levels, 101, 75, 101, 1, 8, 4, ZELVI_PYRAMID_SCALE_HALF, 1), ZELVI_SUCCESS);
    EXPECT_EQ(sizesOf(levels, 4), (Levels{{101, 75}, {51, 38}, {26, 19}, {13, 10}}));
    EXPECT_EQ(levels[2].stride, 32u);
    zelPyramidDelete_v2C(levels, 4, 0);
    EXPECT_EQ(zelPyramidAllocate_v3C(levels, 640, 480, 640, 1, 0, 6, ZELVI_PYRAMID_SCALE_ORB, 0), ZELVI_SUCCESS);
    EXPECT_EQ(sizesOf(levels, 6), (Levels{{640, 480}, {539, 404}, {453, 340}, {381, 286}, {320, 240}, {270, 202}}));
    zelPyramidDelete_v2C(levels, 6, 0);
}

TEST(PyramidLevels, KeepNoMemoryAfterAFailure)
{
    static int blocks;
    blocks = 0;
    zelSharedMemAlloc_ = [](u32 bytes, u32) {
        ++blocks;
        return std::malloc(bytes);
    };
    zelSharedMemFree_ = [](void* memory) {
        if (memory) --blocks;
        std::free(memory);
        return 0;
    };
    zelPyramidLevel_v2 levels[2];
    EXPECT_EQ(zelPyramidAllocate_v2C(levels, 4096, 4096, 4096, 1 << 20, 2, 1), -1); // 2 TB for the second level
    EXPECT_EQ(levels[0].ptr, nullptr);
    EXPECT_EQ(zelPyramidAllocate_v3C(levels, 4096, 4096, 4096, 1 << 20, 1, 2, ZELVI_PYRAMID_SCALE_HALF, 0),
              ZELVI_ERROR_NO_MEMORY);
    EXPECT_EQ(levels[1].ptr, nullptr);
    EXPECT_EQ(blocks, 0);
    zelSharedMemAlloc_ = nullptr;
    zelSharedMemFree_ = nullptr;
    for (const u32 count : {0, 33}) EXPECT_EQ(zelPyramidAllocateC(nullptr, 64, 48, 1, count, 1), -1);
}

TEST(PyramidLevels, HalveExactly)
{
    std::vector<u8> image(48 * 32), half(24 * 16), quarter(12 * 8), expected(24 * 16);
    for (std::size_t i = 0; i < image.size(); ++i) image[i] = u8(i * i >> 3);
    zelScaleDownBy2Gaussian5x5u8C(image.data(), 48, 32, expected.data());
    for (const auto create : {zelPyramidCreateu8_v2C, zelPyramidCreateu8_v2V}) {
        zelPyramidLevel_v2 levels[6] = {{}, {half.data(), 9, 9, 99}, {quarter.data(), 0, 0, 0}};
        half.assign(half.size(), 0);
        EXPECT_EQ(create(image.data(), 48, 32, 48, 3, levels), 0);
        EXPECT_EQ(half, expected);
        EXPECT_EQ(sizesOf(levels, 3), (Levels{{48, 32}, {24, 16}, {12, 8}}));
        EXPECT_EQ(levels[2].stride, 12u);
        EXPECT_EQ(levels[0].ptr, image.data());
        EXPECT_EQ(create(image.data(), 48, 32, 48, 4, levels), -1); // no memory
        EXPECT_EQ(levels[3].width, 6u);
        EXPECT_EQ(create(image.data(), 48, 32, 48, 6, levels), -1); // 48 / 32
        EXPECT_EQ(create(image.data(), 48, 32, 48, 0, levels), -1);
    }
    for (const auto create : {zelPyramidCreateu8C, zelPyramidCreateu8V}) {
        zelPyramidLevel levels[7] = {{}, {half.data(), 9, 9}};
        half.assign(half.size(), 0);
        EXPECT_EQ(create(image.data(), 48, 32, 2, levels), 0);
        EXPECT_EQ(half, expected);
        EXPECT_EQ(create(image.data(), 640, 480, 7, levels), -1);
    }
    const std::vector<f32> floats(48 * 32, 7);
    std::vector<f32> smaller(24 * 16);
    zelPyramidLevel levels[2] = {{}, {smaller.data(), 0, 0}};
    EXPECT_EQ(zelPyramidCreatef32C(floats.data(), 48, 32, 2, levels), 0);
    EXPECT_EQ(smaller, std::vector<f32>(24 * 16, 7));
    zelPyramidLevel_v2 levelsWithStrides[2] = {{}, {smaller.data(), 0, 0, 0}};
    smaller.assign(24 * 16, 0);
    EXPECT_EQ(zelPyramidCreatef32_v2C(floats.data(), 48, 32, 192, 2, levelsWithStrides), 0);
    EXPECT_EQ(smaller, std::vector<f32>(24 * 16, 7));
}

TEST(PyramidLevels, KeepTheirStrides)
{
    std::vector<u8> image(9 * 20 - 13, 50), base(9 * 20 - 13), half(5 * 8, 1), narrow(5); // 7 pixels in 20 bytes
    for (const auto create : {zelPyramidCreateu8_v3C, zelPyramidCreateu8_v3V}) {
        zelPyramidLevel_v2 levels[3] = {{base.data(), 7, 9, 20}, {half.data(), 0, 0, 8}, {}};
        EXPECT_EQ(create(image.data(), 7, 9, 20, 2, ZELVI_PYRAMID_SCALE_HALF, levels), ZELVI_SUCCESS);
        EXPECT_EQ(std::count(base.begin(), base.end(), 50), 7 * 9);
        EXPECT_EQ(std::count(half.begin(), half.end(), 50), 4 * 5);
        EXPECT_EQ(create(image.data(), 7, 9, 20, 3, ZELVI_PYRAMID_SCALE_HALF, levels), ZELVI_ERROR_NO_MEMORY);
        EXPECT_EQ(create(image.data(), 7, 8, 20, 2, ZELVI_PYRAMID_SCALE_HALF, levels), ZELVI_ERROR_FAILURE);
        EXPECT_EQ(create(image.data(), 7, 9, 20, 0, ZELVI_PYRAMID_SCALE_HALF, levels), ZELVI_ERROR_FAILURE);
        for (const u32 stride : {1, 0}) { // 0 stands for rows without gaps
            zelPyramidLevel_v2 thin[2] = {{}, {narrow.data(), 0, 0, stride}};
            EXPECT_EQ(create(image.data(), 2, 9, 20, 2, ZELVI_PYRAMID_SCALE_HALF, thin), ZELVI_SUCCESS);
            EXPECT_EQ(narrow, std::vector<u8>(5, 50));
            narrow.assign(5, 0);
        }
    }
}

TEST(PyramidLevels, ShrinkByQuartersOfAnOctave)
{
    std::vector<u8> image(64 * 48);
    for (std::size_t i = 0; i < image.size(); ++i) image[i] = u8(i * i >> 3);
    for (const auto create : {zelPyramidCreateu8_v3C, zelPyramidCreateu8_v3V}) {
        zelPyramidLevel_v2 levels[6];
        ASSERT_EQ(zelPyramidAllocate_v3C(levels, 64, 48, 64, 1, 16, 6, ZELVI_PYRAMID_SCALE_ORB, 0), ZELVI_SUCCESS);
        EXPECT_EQ(create(image.data(), 64, 48, 64, 6, ZELVI_PYRAMID_SCALE_ORB, levels), ZELVI_SUCCESS);
        for (u32 i = 1; i < 6; ++i) {
            const auto& [pixels, width, height, stride] = levels[i];
            const zelPyramidLevel_v2& before = levels[i - 1];
            std::vector<u8> blurred(before.width * before.height), expected(width * height);
            zelFilterGaussian5x5u8C(static_cast<u8*>(before.ptr), before.width, before.height, before.stride, blurred.data(),
                                    before.width, 1);
            zelScaleu8C(blurred.data(), before.width, before.height, before.width, expected.data(), width, height, width,
                        ZELVI_INTERP_NEAREST);
            for (u32 y = 0; y < height; ++y)
                EXPECT_EQ(std::memcmp(static_cast<u8*>(pixels) + y * stride, &expected[y * width], width), 0) << i << ": " << y;
        }
        zelPyramidDelete_v2C(levels, 6, 1);
    }
}

TEST(PyramidLevels, HaveSlopesOfTheirOwn)
{
    const zelPyramidLevel images[] = {{at(), 641, 481}, {at(1), 9, 9}, {at(2), 9, 9}};
    zelPyramidLevel dx[] = {{at(), 0, 0}, {at(), 0, 0}, {at(8), 0, 0}}, dy[] = {{at(), 0, 0}, {at(), 0, 0}, {at(9), 0, 0}};
    Recorded<zel::core::Row<ZEL_API_ImageGradientSobelPlanars16>> row(0);
    EXPECT_EQ(zelPyramidSobelGradientCreatei16C(images, dx, dy, 3), 0);
    EXPECT_EQ(row.slots.size(), 3u);
    EXPECT_EQ(row.arguments, std::tuple(at(2), 160, 120, 160, at(8), at(9), 320));
    EXPECT_EQ(sizesOf(dy, 3), (Levels{{641, 481}, {320, 240}, {160, 120}}));
    dy[1] = {};
    EXPECT_EQ(zelPyramidSobelGradientCreatei16C(images, dx, dy, 3), -1);
    EXPECT_EQ(row.slots.size(), 4u);
    EXPECT_EQ(dy[1].width, 320u);
}

template <class T> static void expectSlopes(auto create, auto slopes)
{
    std::vector<u8> image(40 * 30), half(20 * 15);
    for (std::size_t i = 0; i < image.size(); ++i) {
        image[i] = u8(i * i >> 3);
        half[i / 4] = u8(i * i >> 5);
    }
    std::vector<T> dx(20 * 15), dy = dx, unused(40 * 30), expectedX = dx, expectedY = dy;
    const zelPyramidLevel images[] = {{image.data(), 40, 30}, {half.data(), 20, 15}};
    zelPyramidLevel dxLevels[] = {{unused.data(), 40, 30}, {dx.data(), 20, 15}};
    zelPyramidLevel dyLevels[] = {{unused.data(), 40, 30}, {dy.data(), 20, 15}};
    EXPECT_EQ(tested(create)(images, dxLevels, dyLevels, 2), 0);
    slopes(half.data(), 20, 15, 20, expectedX.data(), expectedY.data(), 20 * sizeof(T));
    EXPECT_EQ(dx, expectedX);
    EXPECT_EQ(dy, expectedY);
}
TEST_HERE_AND_ON_DSP(PyramidLevels, HaveSlopesOfAnyType)
{
    for (const auto create : {zelPyramidSobelGradientCreatei16C, zelPyramidSobelGradientCreatei16V})
        expectSlopes<s16>(create, zelImageGradientSobelPlanars16C);
    for (const auto create : {zelPyramidSobelGradientCreatei8C, zelPyramidSobelGradientCreatei8V})
        expectSlopes<s8>(create, zelImageGradientSobelPlanars8C);
    for (const auto create : {zelPyramidSobelGradientCreatef32C, zelPyramidSobelGradientCreatef32V})
        expectSlopes<f32>(create, zelImageGradientSobelPlanarf32C);
}

TEST(PyramidLevels, SayWhatFailed)
{
    static std::string log;
    log.clear();
    receiveLog([](int, const char*, const char* text) { log += std::string_view(text, std::strcspn(text, ":")); });
    libLogPrint = 1;
    zelPyramidLevel_v2 levels[2] = {};
    u8 pixels[4] = {};
    zelPyramidCreateu8_v2C(pixels, 2, 2, 2, 2, levels);
    EXPECT_EQ(log, "");
    zelPyramidCreateu8_v2V(pixels, 2, 2, 2, 2, levels);
    EXPECT_EQ(log, "Null pointer exception in zelPyramidCreateu8_v2V ");
    log.clear();
    zelPyramidCreateu8_v3V(pixels, 2, 1, 2, 2, ZELVI_PYRAMID_SCALE_HALF, levels);
    EXPECT_EQ(log, "Source Width/Height/Stride mismatch with Pyramid base in zelPyramidCreateu8_v3V ");
    libLogPrint = 0;
    receiveLog(nullptr);
}
