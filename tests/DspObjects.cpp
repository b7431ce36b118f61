// Functions whose arguments the DSP can't take as they are: it works with objects, indexes and sizes of its own.
#include "tests/fake_dsp.h"
#include "vision/core/remote.h"
#include "vision/rdsp/domains.h"
#include "zel/zel.h"
#include <gtest/gtest.h>

struct DspObjects : testing::Test {
    DspObjects()
    {
        device.serveRows(), device.serveObjects();
        zel::dsp::visionModule[1].open();
        u32 random = 1;
        for (u8& pixel : image) random = random * 1664525 + 1013904223, pixel = random >> 30 ? 0 : 200;
        for (u32 y = 0; y < 36; ++y)   // a box that gets brighter downwards
            for (u32 x = 0; x < 20; ++x) box[(y + 10) * width + x + 10] = u8(50 + (y > 4) + (y > 14 ? std::min(y, 18u) - 14 : 0) + (y > 34));
    }
    ~DspObjects() override { zel::dsp::visionModule[1].close(); }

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
    EXPECT_EQ(device.count(215) + device.count(218), 2u);
    const s32 *const sent = static_cast<s32*>(handle);   // to the neighbors above and below, and again
    EXPECT_EQ(std::tuple(sent[2], sent[6], sent[10]), std::tuple(-64, 64, -64));
    zelFindContoursDelete(handle);
}

TEST_F(DspObjects, DetectorsFindTheSame)
{
    const auto find = [&](auto function, void* detector) {
        Found found;
        function(detector, box.data(), width, height, width, 2000, &found.count, found.lengths.data(), 360,   // points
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
    for (auto [number, lost] : device.objects) zelMserReleaseFxpC(lost);   // in the restart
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
        EXPECT_EQ(function(tree, vectors + 360, 0.01f, 5, 1000, 80, nullptr, &found.count, found.points.data(), distances.data()), 0);
        return found;
    };
    const Found expected = query(zelKDTreeQuery36s8f32C);
    EXPECT_GT(expected.count, 0u);
    EXPECT_EQ(query(zelKDTreeQuery36s8f32Qc), expected);
    EXPECT_EQ(device.count(492), 1u);
    EXPECT_EQ(zelKDTreeDestroy36s8f32Qc(tree), 0);
    EXPECT_TRUE(device.objects.empty());
}

TEST_F(DspObjects, PyramidsHaveTheSameLevels)
{
    const auto create = [&](auto function) {
        std::vector<u8> memory(width * height / 4 + width * height / 16);
        zelPyramidLevel levels[3] = {{}, {memory.data(), width / 2, height / 2}, {&memory[width * height / 4], width / 4, height / 4}};
        EXPECT_EQ(function(box.data(), width, height, 3, levels), 0);
        EXPECT_EQ(levels[0].ptr, box.data());
        EXPECT_EQ(levels[2].height, height / 4);
        return memory;
    };
    EXPECT_EQ(create(zelPyramidCreateu8Qc), create(zelPyramidCreateu8C));
    EXPECT_EQ(device.count(304), 1u);
}
