// Functions whose arguments the DSP can't take as they are: it works with objects, indexes and sizes of its own.
#include "tests/support/fake_dsp.h"
#include "vision/core/remote.h"
#include "vision/rdsp/domains.h"
#include "vision/rdsp/objects.h"
#include "zel/zel.h"
#include <gtest/gtest.h>

struct DspObjects : testing::Test {
    DspObjects()
    {
        device.serveRows();
        device.serveObjects();
        zel::dsp::visionModule[ZELVI_RDSP_CDSP].open();
        u32 random = 1;
        for (u8& pixel : image) {
            random = random * 1664525 + 1013904223;
            pixel = random >> 30 ? 0 : 200;
        }
        for (u32 y = 0; y < 36; ++y) // a box that gets brighter downwards
            for (u32 x = 0; x < 20; ++x)
                box[(y + 10) * width + x + 10] = u8(50 + (y > 4) + (y > 14 ? std::min(y, 18u) - 14 : 0) + (y > 34));
    }
    ~DspObjects() override { zel::dsp::visionModule[ZELVI_RDSP_CDSP].close(); }

    /// Everything that a search answers with.
    struct Found {
        u32 count = 0;
        std::vector<u32> lengths = std::vector<u32>(2000), holes = lengths, starts = lengths, points = std::vector<u32>(20000);
        std::vector<s32> links = std::vector<s32>(8000);
        bool operator==(const Found&) const = default;
    };

    static constexpr u32 width = 64, height = 48;
    FakeDsp device;
    std::vector<u8> image = std::vector<u8>(width * height), box = std::vector<u8>(width * height, 100);
};

TEST_F(DspObjects, ContoursAreThoseOfTheCpu)
{
    void* const handle = zelFindContoursAllocate(width);
    const auto search = [&](auto find, auto... holes) {
        Found found;
        std::vector<u8> copy = image;
        std::vector<u32*> starts(2000);
        find(copy.data(), width, height, 0, 2000, &found.count, (found.*holes).data()..., found.lengths.data(), starts.data(),
             found.points.data(), 20000, found.links.data(), handle);
        for (u32 i = 0; i < found.count; ++i) found.starts[i] = u32(starts[i] - found.points.data());
        return found;
    };
    const Found outer = search(zelFindContoursExternalu8C);
    EXPECT_GT(outer.count, 20u);
    EXPECT_EQ(search(zelFindContoursExternalu8Qc), outer);
    EXPECT_EQ(search(zelFindContoursTreeu8Qc, &Found::holes), search(zelFindContoursTreeu8C, &Found::holes));
    EXPECT_EQ(search(zelFindContoursCcompu8Qc, &Found::holes), search(zelFindContoursCcompu8C, &Found::holes));
    EXPECT_EQ(device.count(visionMethod::findContoursExternal) + device.count(visionMethod::findContoursCcomp) +
                  device.count(visionMethod::findContoursTree),
              3u);
    const s32* const sent = static_cast<s32*>(handle); // to the neighbors above and below, and again
    EXPECT_EQ(std::tuple(sent[2], sent[6], sent[10]), std::tuple(-64, 64, -64));
    zelFindContoursDelete(handle);
}

TEST_F(DspObjects, DetectorsFindTheSame)
{
    const auto find = [&](auto function, void* detector) {
        Found found;
        function(detector, box.data(), width, height, width, 2000, &found.count, found.lengths.data(), 360, // points
                 found.points.data());
        return found;
    };
    void* detector = nullptr;
    ASSERT_EQ(zelMserInitQc(width, height, 1, 50, 1500, 1, 0.1f, &detector), 1);
    const Found expected = find(zelMseru8FxpSTC, detector);
    EXPECT_GT(expected.count, 0u);
    EXPECT_EQ(find(zelMseru8Qc, detector), expected);
    device.restart();
    EXPECT_EQ(find(zelMseru8Qc, detector), expected);
    zelMserReleaseQc(detector);
    for (auto [number, lost] : device.objects) zelMserReleaseFxpC(lost); // in the restart
}

TEST_F(DspObjects, TreesFindTheSame)
{
    const std::vector<f32> lengths(80, 0.01f);
    const auto* const vectors = reinterpret_cast<const s8*>(image.data());
    void* tree = nullptr;
    ASSERT_EQ(zelKDTreeCreate36s8f32Qc(vectors, lengths.data(), 80, &tree), 0);
    const auto query = [&](auto function) {
        Found found;
        std::vector<f32> distances(5);
        EXPECT_EQ(
            function(tree, vectors + 360, 0.01f, 5, 1000, 80, nullptr, &found.count, found.points.data(), distances.data()), 0);
        return found;
    };
    const Found expected = query(zelKDTreeQuery36s8f32C);
    EXPECT_GT(expected.count, 0u);
    EXPECT_EQ(query(zelKDTreeQuery36s8f32Qc), expected);
    EXPECT_EQ(device.count(visionMethod::kdTreeQuery), 1u);
    EXPECT_EQ(zelKDTreeDestroy36s8f32Qc(tree), 0);
    EXPECT_TRUE(device.objects.empty());
}

/// Otherwise the next object at the same address, or with the same number, would be taken for them.
TEST_F(DspObjects, TwinsEndWithTheirObjects)
{
    const f32 lengths[8] = {};
    void *tree, *detector, *hog;
    u32 featureLength;
    ASSERT_EQ(zelKDTreeCreate36s8f32Qc(reinterpret_cast<const s8*>(image.data()), lengths, 8, &tree), 0);
    ASSERT_EQ(zelMserInitQc(width, height, 1, 50, 1500, 1, 0.1f, &detector), 1);
    ASSERT_EQ(zelHOGInitQc(width, height, 8, 16, 8, 9, zelHOGNormMethod{}, &featureLength, &hog), ZELVI_SUCCESS);
    EXPECT_EQ(device.objects.size(), 3u);
    zelKDTreeDestroy36s8f32C(tree);
    zelMserReleaseFxpC(detector);
    zelHOGDeInitC(hog);
    EXPECT_TRUE(device.objects.empty());
}

TEST_F(DspObjects, TwinsEndWithTheirSession)
{
    zel::dsp::Channel& channel = zel::dsp::visionModule[ZELVI_RDSP_CDSP];
    const u64 handle = channel.handle;
    const f32 lengths[8] = {};
    void* tree;
    ASSERT_EQ(zelKDTreeCreate36s8f32Qc(reinterpret_cast<const s8*>(image.data()), lengths, 8, &tree), 0);
    EXPECT_NE(zel::dsp::numberOf(tree, handle), 0u);
    channel.close();
    channel.open();
    EXPECT_EQ(zel::dsp::numberOf(tree, handle), 0u); // a client library may give the same handle again
    zelKDTreeDestroy36s8f32Qc(tree);
    EXPECT_EQ(device.count(visionMethod::kdTreeDestroy), 0u);
    for (auto [number, lost] : device.objects) zelKDTreeDestroy36s8f32C(lost);
}

TEST_F(DspObjects, PyramidsTakeAStrideOf0ForPackedRows)
{
    const auto halved = [&]<class T>(T, auto create, auto... scale) {
        const std::vector<T> src(box.begin(), box.end());
        std::vector<T> half(src.size() / 4);
        zelPyramidLevel_v2 levels[] = {{}, {half.data(), width / 2, height / 2, width / 2 * sizeof(T)}};
        EXPECT_EQ(create(src.data(), width, height, 0, 2, scale..., levels), 0);
        EXPECT_EQ(levels[0].stride, width * sizeof(T));
        return half;
    };
    const auto half = ZELVI_PYRAMID_SCALE_HALF;
    for (const bool answering : {true, false}) {
        if (!answering) device.results.assign(9, -1);
        EXPECT_EQ(halved(u8{}, zelPyramidCreateu8_v2Qc), halved(u8{}, zelPyramidCreateu8_v2));
        EXPECT_EQ(halved(f32{}, zelPyramidCreatef32_v2Qc), halved(f32{}, zelPyramidCreatef32_v2));
        EXPECT_EQ(halved(u8{}, zelPyramidCreateu8_v3Qc, half), halved(u8{}, zelPyramidCreateu8_v3, half));
    }
}

/// What a function makes of an image with a gap of 4 pixels behind each row, if it takes strides. All levels have gaps then.
template <class T, class Level> static std::vector<T> pyramidOf(const std::vector<u8>& box, auto create, auto... scale)
{
    constexpr bool strided = requires(Level level) { level.stride; };
    constexpr u32 width = 60, height = 48, gap = strided ? 4 : 0;
    const std::vector<T> image(box.begin(), box.end());
    std::vector<T> memory(image.size());
    Level levels[3] = {};
    for (u32 i = 1; i < 3; ++i) {
        levels[i].width = width >> i;
        levels[i].height = height >> i;
    }
    levels[1].ptr = memory.data();
    levels[2].ptr = &memory[image.size() / 2];
    if constexpr (strided) {
        for (Level& level : levels) level.stride = level.width * sizeof(T);
        EXPECT_EQ(create(image.data(), width, height, (width + gap) * sizeof(T), 3, scale..., levels), 0);
        EXPECT_EQ(levels[2].stride, width / 4 * sizeof(T));
    } else EXPECT_EQ(create(image.data(), width, height, 3, levels), 0);
    EXPECT_EQ(levels[0].ptr, image.data());
    EXPECT_EQ(levels[2].height, height / 4);
    return memory;
}

TEST_F(DspObjects, PyramidsHaveTheSameLevels)
{
    const auto packed = pyramidOf<u8, zelPyramidLevel>(box, zelPyramidCreateu8C);
    EXPECT_EQ((pyramidOf<u8, zelPyramidLevel>(box, zelPyramidCreateu8Qc)), packed);
    EXPECT_EQ((pyramidOf<f32, zelPyramidLevel>(box, zelPyramidCreatef32Qc)),
              (pyramidOf<f32, zelPyramidLevel>(box, zelPyramidCreatef32C)));
    EXPECT_EQ((pyramidOf<u8, zelPyramidLevel_v2>(box, zelPyramidCreateu8_v2Qc)),
              (pyramidOf<u8, zelPyramidLevel_v2>(box, zelPyramidCreateu8_v2C)));
    EXPECT_EQ((pyramidOf<f32, zelPyramidLevel_v2>(box, zelPyramidCreatef32_v2Qc)),
              (pyramidOf<f32, zelPyramidLevel_v2>(box, zelPyramidCreatef32_v2C)));
    const auto half = ZELVI_PYRAMID_SCALE_HALF;
    EXPECT_EQ((pyramidOf<u8, zelPyramidLevel_v2>(box, zelPyramidCreateu8_v3Qc, half)),
              (pyramidOf<u8, zelPyramidLevel_v2>(box, zelPyramidCreateu8_v3C, half)));
    for (const u32 method : {visionMethod::pyramidCreateu8, visionMethod::pyramidCreatef32, visionMethod::pyramidCreateu8_v2,
                             visionMethod::pyramidCreatef32_v2, visionMethod::pyramidCreateu8_v3})
        EXPECT_EQ(device.count(method), 1u) << method;
}
