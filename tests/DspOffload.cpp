// Vision functions on the DSP: what they send, what comes back, and when the CPU takes over.
#include "platform/log.h"
#include "tests/fake_dsp.h"
#include "vision/rdsp/offload.h"
#include <gtest/gtest.h>
#include <numeric>

using namespace zel::dsp;
using zel::core::word;

class DspOffload : public testing::Test {
protected:
    FakeDsp device;
    Channel& cdsp = visionModule[1];
    u32 cpuCalls = 0;

    DspOffload()
    {
        instance = this;
        zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
        std::ranges::copy(zelFuncTable, functions), std::ranges::copy(zelInternalFuncTable, internalFunctions);
        cdsp.open();
        receiveLog([](int, const char*, const char* text) { lastLine = text; });
        device.calls.clear();
        cpu<Row<216>>([](const u8*, u32, u32, u32 stride, u8* dst, u32) { ++instance->cpuCalls, dst[0] = u8(stride); });
        cpu<Row<187>>([](const s8* a, const s8* b, u32 n) { return ++instance->cpuCalls, std::inner_product(a, a + n, b, 0); });
    }
    ~DspOffload() override
    {
        receiveLog(nullptr);
        cdsp.close();
        std::ranges::copy(functions, zelFuncTable), std::ranges::copy(internalFunctions, zelInternalFuncTable);
    }

    inline static DspOffload* instance;
    inline static std::string lastLine;            // of the log
    zel::core::AnyFunction functions[std::size(zelFuncTable)], internalFunctions[std::size(zelInternalFuncTable)];
    template <class Row> static void cpu(typename Row::Signature* function)
    {
        zel::core::Place<Row>::functions[ZEL_IMPL_SIMDU] = reinterpret_cast<zel::core::AnyFunction>(function);
    }
    std::vector<u64> sent() const                  // bytes of each array
    {
        std::vector<u64> sizes;
        if (!device.calls.empty())
            for (const RemoteBuffer& b : device.calls.back().inputs) sizes.push_back(b.size);
        return sizes;
    }
    alignas(8) u8 image[64 * 48]{}, other[64 * 48]{};
};
using Sizes = std::vector<u64>;

// ---- The wire --------------------------------------------------------------------------------

TEST_F(DspOffload, SendsAnImageOnce)
{
    zelFilterMedian3x3u8Q(image, 60, 48, 64, other, 0);
    ASSERT_EQ(device.calls.size(), 1u);
    const RemoteCall& call = device.calls[0];
    EXPECT_EQ(call.handle, cdsp.handle);
    EXPECT_EQ(call.scalars, 0x1F030100u);
    const u32 want[] = {279, 64 * 47 + 60, 60, 48, 64, 60 * 48, 60 * 48, 60};
    ASSERT_EQ(call.values.size(), sizeof want);
    EXPECT_EQ(std::memcmp(call.values.data(), want, sizeof want), 0);
    EXPECT_EQ(cpuCalls, 0u);
}

TEST_F(DspOffload, ValuesStandAtTheirAlignment)
{
    zelFilterThresholdRangeu8Q(image, 10, 10, 0, other, 0, 3, 4);
    EXPECT_EQ(device.calls.back().scalars, 0x1F030200u);
    EXPECT_EQ(device.calls.back().values.size(), 36u);
    EXPECT_EQ(device.calls.back().word(32), 0x0403u);

    u32 counts[4];
    zelBitCount32x1u8Q(image);
    EXPECT_EQ(device.calls.back().scalars, 0x1E020100u);
    zelBitCount32x4u8Q(image, image, image, image, counts);
    EXPECT_EQ(device.calls.back().scalars, 0x1F060100u);
}

TEST_F(DspOffload, ValuesComeBackOnlyAfterSuccess)
{
    device.methods[167] = [](RemoteCall& call) {
        const u8 back[20] = {1, 0, 2, 0, 3, 0, 0, 0, 0, 0, 128, 63, 0, 0, 0, 64, 7, 0, 0, 0};
        ASSERT_EQ(call.outputs.at(0).size, sizeof back);
        std::memcpy(call.outputs[0].data, back, sizeof back);
    };
    u16 x = 9, y = 9;
    s32 score;
    f32 subX, subY;
    EXPECT_EQ(zelNCCPatchOnSquare8x8u8Q(image, image, 64, 48, 20, 20, 9, 0, &x, &y, &score, 1, &subX, &subY), 7);
    EXPECT_EQ(std::tuple(x, y, score, subX, subY), std::tuple(1, 2, 3, 1.f, 2.f));

    // Not all of them are wanted, and a failed call leaves them alone.
    const auto search = [&] {
        return zelNCCPatchOnSquare8x8u8Q(image, image, 64, 48, 20, 20, 9, 0, &x, &y, &score, 0, nullptr, nullptr);
    };
    EXPECT_EQ(search(), 7);
    cpu<Row<323>>([](const u8*, const u8*, u16, u16, u16, u16, s16, s32, u16* x, u16*, s32*, s32, f32*, f32*) {
        return s32(*x);
    });
    device.results = {-5};
    x = 9;
    EXPECT_EQ(search(), 9);
}

TEST_F(DspOffload, SendsRecords)
{
    f32 points[40]{}, pose[12]{}, refined[12];
    u16 indices[6]{};
    const zelPointCorrespondenceSet set{points, points, 4, 2, 10, indices, 6};
    device.methods[379] = [](RemoteCall& call) { *static_cast<f32*>(call.outputs[0].data) = 0.25f; };
    EXPECT_EQ(zelGeomPoseRefineGNf32Q(&set, 1, 5, .1f, pose, refined), 0.25f);
    EXPECT_EQ(device.calls[0].scalars, 0x1F070200u);
    EXPECT_EQ(device.calls[0].word(8), 5u << 16 | 1);
    EXPECT_EQ(sent(), (Sizes{28, 160, 80, 12, 48, 48}));

    const zelPyramidLevel source[3]{{image, 32, 16}, {image, 16, 8}, {image, 8, 4}};
    zelPyramidLevel gradient[3]{{other, 32, 16}, {other, 16, 8}, {other, 8, 4}};
    device.calls.clear();
    zelPyramidSobelGradientCreatei8Q(source, gradient, gradient, 3);
    EXPECT_EQ(device.count(485), 6u);
    EXPECT_EQ(device.calls.back().scalars, 0x1F070900u);
}

TEST_F(DspOffload, AListOfVectorsMayBeTooLong)
{
    static u32 computed;
    cpu<Row<373>>([](const u8*, f32, u32, const u8* const*, const f32*, u32 n, f32*) { computed = n; });
    std::vector<const u8*> vectors(251, image);
    std::vector<f32> lengths(251), distances(251);
    zelSumOfSquaredDiffsu8Q(image, 1, 9, vectors.data(), lengths.data(), 250, distances.data());
    EXPECT_EQ(device.calls.back().scalars, 0x1FFF0100u);
    zelSumOfSquaredDiffsu8Q(image, 1, 9, vectors.data(), lengths.data(), 251, distances.data());
    EXPECT_EQ(device.calls.size(), 1u);
    EXPECT_EQ(computed, 251u);
}

// ---- How much is sent ------------------------------------------------------------------------

TEST_F(DspOffload, SendsWhatIsReadAndWritten)
{
    auto* words = reinterpret_cast<u32*>(image);
    auto* shorts = reinterpret_cast<s16*>(image);
    auto* floats = reinterpret_cast<f32*>(image);
    u16 flag;
    f32 sub[9];
    s32 indexes[3] = {0, 4, 2};
    zelPointPolygonTestQ(6, words, 1, 2, floats, &flag);
    EXPECT_EQ(sent(), (Sizes{24, 4}));
    zelFindConvexHullQ(words, 6, words, words, words);
    EXPECT_EQ(sent(), (Sizes{24, 32, 48}));
    zelImageDetectEdgePixelsu8Q(shorts, words, 64, 0, 5, 20, 10, 4, 1, 2, words, words);       // up to column 21 of row 15
    EXPECT_EQ(sent(), (Sizes{4 * (64 * 15 + 22), 4 * (64 * 15 + 22), 16}));
    zelTrackBMOpticalFlow16x16u8Q(image, image, 64, 48, 64, 0, 0, 64, 48, 16, 1, 1, 1, 0, words, words, words, words, words);
    EXPECT_EQ(sent(), (Sizes{3072, 3072, 48, 48, 48, 48}));
    zelDotProduct11x12u8Q(image, image, 64, 48, 4, 4, words);
    EXPECT_EQ(sent(), (Sizes{64, 3072, 528}));
    zelClusterEuclideanNormedf32Q(floats, 0, 3, 16, indexes, 3, 2, floats, 12, floats, words, words, sub);
    EXPECT_EQ(sent(), (Sizes{76, 12, 24, 24, 8, 12, 8}));                                       // point 4 ends at 4 * 16 + 12
    zelCornerFast9Scoreu8_v2Q(image, 64, 48, 0, 1, 2, words, words, 50, words, 0, words);      // without suppression
    EXPECT_EQ(sent(), (Sizes{3072, 400, 200, 0}));
    zelCornerFast9Scoreu8_v2Q(image, 640, 480, 0, 20, 3, words, words, 500, words, 1, words);   // with it
    EXPECT_EQ(sent(), (Sizes{640 * 480, 4000, 2000, 4 * 1981}));
    zelChannelExtractu8Q(image, 61, 47, 64, image, 64, nullptr, 0, ZELVI_CHANNEL_U, ZELVI_FORMAT_NV12, other, 0);
    EXPECT_EQ(sent(), (Sizes{64 * 46 + 61, 64 * 22 + 61, 0, 61 * 22 + 30}));
    zelRotateImageInterleavedu8Q(image, 20, 10, 0, other, 0, ZELVI_ROTATE_90);
    EXPECT_EQ(sent(), (Sizes{400, 400}));
    EXPECT_EQ(device.calls.back().word(28), 20u);                                               // the new pitch
    EXPECT_EQ(device.calls.back().word(32), 0u);                                                // quarters less one
    zelDepthFusionBlockConfig blocks[2]{};
    blocks[1].dataIndex = 2;
    zelDepthFusion8x8x8xNs16Q(blocks, shorts, 2, 0, floats, 4, 4, 0, floats, 1);
    EXPECT_EQ(sent(), (Sizes{120, 3 * 2916, 64, 16}));
    zelFindMultipleMaximau8Q(image, 64, 48, 64, floats, floats, 5, 7, 3, sub, words, 0.5f);
    EXPECT_EQ(device.calls.back().word(36), 3u);
    EXPECT_EQ(device.calls.back().word(40), 0x3F000000u);
}

TEST_F(DspOffload, GivesTheDspWorkingMemoryOfItsOwn)
{
    std::vector<u8> work(16 * 64 * 48);            // enough for the CPU
    std::vector<u32> labels(64 * 48);
    device.methods[432] = [](RemoteCall& call) {
        std::memset(call.outputs[2].data, 1, call.outputs[2].size);
        *static_cast<u32*>(call.outputs[0].data) = 0;
    };
    zelImageSegmentationRegionGrowQ(image, 64, 48, 0, 1, 5, 1, labels.data(), 0, work.data());
    EXPECT_EQ(sent(), (Sizes{3072, 4 * 3072, 36 * 3072}));
    EXPECT_EQ(work[0], 0);
}

TEST_F(DspOffload, LeavesWhatIsTooLargeToTheCpu)
{
    zelFilterMedian3x3u8Q(image, 65536, 65537, 65536, other, 65536);       // in 32 bits that would be 65536 pixels
    EXPECT_EQ(device.calls.size(), 0u);
    EXPECT_EQ(cpuCalls, 1u);
}

TEST_F(DspOffload, ServedRowsGiveTheCpusResults)
{
    device.serveRows();
    std::iota(std::begin(image), std::end(image), u8{0});
    const auto same = [&](auto* remote, auto* portable, auto... arguments) {
        u8 onTheDsp[64 * 48]{}, expected[64 * 48]{};
        remote(arguments..., onTheDsp, 64);
        portable(arguments..., expected, 64);
        EXPECT_EQ(std::memcmp(onTheDsp, expected, sizeof expected), 0);
    };
    for (const u32 width : {1u, 7u, 20u}) {
        same(zelAbsDiffu8Qc, zelAbsDiffu8C, image, image + 3, 3 * width, 47, 64);
        same(zelColorRGB888ToGrayu8Qc, zelColorRGB888ToGrayu8C, image, width, 48, 64);
        same(zelColorYCbCr420PseudoPlanarToRGB888u8Qc, zelColorYCbCr420PseudoPlanarToRGB888u8C, image, image + 9, width, 15,
             64, 64);
    }
    EXPECT_EQ(device.calls.size(), 9u);
    EXPECT_EQ(cpuCalls, 0u);
}

// ---- Domains and fallback --------------------------------------------------------------------

TEST_F(DspOffload, ChoosesTheDomain)
{
    s8 v[4] = {1, 2, 3, 4};
    device.methods[6] = [](RemoteCall& call) { *static_cast<s32*>(call.outputs[0].data) = 1000; };
    defaultDSP = 7;
    EXPECT_EQ(zelDotProducts8Q(v, v, 4), 6);
    EXPECT_EQ(lastLine, "defaultDSP flag not set for the following function zelDotProducts8Q.");
    EXPECT_EQ(zelDotProductf32Q(nullptr, nullptr, 0), 6.0f);
    EXPECT_EQ(device.calls.size() + cpuCalls, 0u);
    EXPECT_EQ(zelDotProducts8Qc(v, v, 4), 1000);
    EXPECT_EQ(zelDotProducts8Qm(v, v, 4), 30);     // not open: the CPU
    defaultDSP = 1;
}

TEST_F(DspOffload, WithoutAMethodTheCpuWorksAfterALineInTheLog)
{
    cpu<InternalRow<2>>([](void* dst, const void* src, size_t n) { return std::memcpy(dst, src, n), 0; });
    u8 copy[3]{};
    EXPECT_EQ(zelCopyQa(copy, "ab", 3), 0);
    EXPECT_EQ(copy[1], 'b');
    EXPECT_EQ(lastLine, "zelCopyQa is not yet remoted.");
}

TEST_F(DspOffload, TheCpuGetsPackedRowsAndItsStatusIsTheResult)
{
    cpu<Row<409>>([](const u8*, u32, u32, u32, s16*, s16*, u32 pitch, zelBorderType, u8) { return zelStatus(pitch); });
    s16 dx[64];
    device.results = {-5};
    EXPECT_EQ(zelFilterSobel3x3u8s16Q(image, 8, 8, 64, dx, nullptr, 0, ZELVI_BORDER_REPLICATE, 9), 16u);
    EXPECT_EQ(sent(), (Sizes{456, 128, 0}));
    EXPECT_EQ(zelFilterSobel3x3u8s16Q(image, 8, 8, 64, nullptr, nullptr, 0, ZELVI_BORDER_REPLICATE, 9), 16u);
    EXPECT_EQ(device.calls.size(), 1u);            // nothing to compute: not sent
}

TEST_F(DspOffload, ErodesInPlaceOnceWhenTheDspFails)
{
    using Erode = zel::core::Place<Row<408>>;
    Erode::functions[ZEL_IMPL_CDSP] = reinterpret_cast<zel::core::AnyFunction>(zelFilterErodeNxNu8Qc);
    Erode::slot = ZEL_IMPL_CDSP, HW_constraint_checks_enable = 0;
    for (u32 y = 10; y < 20; ++y) std::fill_n(&image[64 * y + 10], 10, u8{255});
    device.results = {-5};
    EXPECT_EQ(zelFilterErodeNxNu8(image, 64, 48, 64, 3, image, 64), ZELVI_SUCCESS);
    EXPECT_EQ(device.count(292), 1u);
    EXPECT_EQ(std::ranges::count(image, 255), 8 * 8);
    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
}

TEST_F(DspOffload, TriesAgainAfterARestart)
{
    s8 v[2] = {3, 4};
    u32 during = 9;
    zelSetOperationMode(zelOperationMode(0x80000002));         // portable code
    device.methods[6] = [&](RemoteCall& call) {
        during = word(zelImplTable[216]);
        *static_cast<s32*>(call.outputs[0].data) = 9;
    };
    device.results = {104, 0, 0};                  // the call, the probe, the call again
    EXPECT_EQ(zelDotProducts8Q(v, v, 2), 9);
    EXPECT_EQ(during, ZEL_IMPL_SIMDU);             // meanwhile nothing else goes to the DSP
    EXPECT_EQ(zelImplTable[216], ZEL_IMPL_CPU);
    EXPECT_EQ(cpuCalls, 0u);

    device.calls.clear();
    device.results = {104, 0, 104, 0, 104, 0, 104, 0, 104, 0, 104};
    EXPECT_EQ(zelDotProducts8Q(v, v, 2), 25);
    EXPECT_EQ(device.count(6), 6u);
    EXPECT_EQ(device.count(4), 5u);
    EXPECT_EQ(zelImplTable[216], ZEL_IMPL_CPU);
}

// ---- Wrappers written by hand ----------------------------------------------------------------

TEST_F(DspOffload, ContoursBeginWhereTheDspSays)
{
    cpu<Row<223>>([](u8*, u32, u32, u32, u32, u32* n, u32*, u32**, u32*, u32, s32*, void*) { *n = 77; });
    u32 n = 0, lengths[10], points[100], *starts[10]{}, index = 95;
    s32 hierarchy[40], offsets[16]{};
    device.methods[215] = [&](RemoteCall& call) {
        const u32 indexes[] = {0, 40, index}, found = 3;
        std::memcpy(call.outputs[0].data, &found, 4), std::memcpy(call.outputs[2].data, indexes, 12);
    };
    const auto find = [&] {
        zelFindContoursExternalu8Q(image, 8, 8, 64, 10, &n, lengths, starts, points, 100, hierarchy, offsets);
    };
    find();
    EXPECT_EQ(device.calls[0].scalars, 0x1F030500u);
    EXPECT_EQ(starts[2], points + 95);
    EXPECT_EQ(starts[3], nullptr);
    index = 100, find();                           // behind the points
    EXPECT_EQ(n, 77u);
}

TEST_F(DspOffload, PyramidsTakeTheSizesOfTheDsp)
{
    cpu<Row<329>>([](const u8*, u32, u32, u32, zelPyramidLevel*) { return 5; });
    cpu<Row<496>>([](const u8*, u32, u32, u32, u32, zelPyramidScale, zelPyramidLevel_v2*) { return zelStatus{1}; });
    const auto sizes = [](RemoteCall& call) {
        const u32 words[] = {31, 23, 32, 15, 11, 16};
        *static_cast<u32*>(call.outputs[0].data) = 0, std::memcpy(call.outputs[1].data, words, sizeof words);
    };
    device.methods[304] = device.methods[316] = sizes;
    zelPyramidLevel levels[3] = {{}, {other, 32, 24}, {other + 768, 16, 12}};
    EXPECT_EQ(zelPyramidCreateu8Q(image, 64, 48, 3, levels), 0);
    EXPECT_EQ(device.count(485), 2u);
    EXPECT_EQ(device.calls.back().scalars, 0x1F030500u - 0x100);
    EXPECT_EQ(levels[0].ptr, image);
    EXPECT_EQ(levels[2].height, 11u);
    EXPECT_EQ(zelPyramidCreateu8Q(image, 64, 48, 3, levels), 5);           // the table doesn't tell how much memory there is
    levels[1].width = 32, levels[1].height = 24, levels[2].width = 16, levels[2].height = 12;
    device.results = {0, 0, -1};
    EXPECT_EQ(zelPyramidCreateu8Q(image, 64, 48, 3, levels), 5);

    u8 own[64 * 48]{};
    image[5] = image[62] = 5;
    zelPyramidLevel_v2 strided[3] = {{own, 60, 48, 64}, {other, 30, 24, 32}, {other + 768, 15, 12, 16}};
    EXPECT_EQ(zelPyramidCreateu8_v3Q(image, 60, 48, 64, 3, ZELVI_PYRAMID_SCALE_HALF, strided), 0u);
    EXPECT_EQ(strided[0].ptr, own);                // a copy
    EXPECT_EQ(own[5], 5);
    EXPECT_EQ(own[62], 0);                         // beside the image
    strided[0].width = 59;
    EXPECT_EQ(zelPyramidCreateu8_v3Q(image, 60, 48, 64, 3, ZELVI_PYRAMID_SCALE_HALF, strided), 1u);
}

TEST_F(DspOffload, ObjectsLiveOnBothSides)
{
    static int detector;
    static u32 released;
    cpu<Row<316>>([](u32, u32, u32, u32, u32, f32, f32, void** object) { return *object = &detector, 1; });
    cpu<Row<319>>([](void*) { ++released; });
    cpu<Row<320>>([](void*, const u8*, u32, u32, u32, u32, u32* n, u32*, u32, u32*) { *n = 5; });
    device.methods[293] = [](RemoteCall& call) { const u32 words[] = {7, 1}; std::memcpy(call.outputs[0].data, words, 8); };
    device.methods[294] = [](RemoteCall& call) { *static_cast<u32*>(call.outputs[0].data) = call.word(4) - 5; };

    void* object;
    u32 n = 0, lengths[4], points[2 * 8];
    EXPECT_EQ(zelMserInitQ(8, 8, 1, 2, 3, .1f, .2f, &object), 1);
    EXPECT_EQ(object, &detector);
    zelMseru8Q(object, image, 8, 8, 0, 4, &n, lengths, 8, points);
    EXPECT_EQ(n, 2u);
    zelMseru8Qa(object, image, 8, 8, 0, 4, &n, lengths, 8, points);        // another DSP does not know it
    EXPECT_EQ(n, 5u);
    zelMserReleaseQa(object);
    EXPECT_EQ(device.count(295), 1u);
    EXPECT_EQ(released, 1u);

    zelMserInitQ(8, 8, 1, 2, 3, .1f, .2f, &object);
    device.results = {104, 0};                     // restarted, and answering again, but without its objects
    zelMseru8Q(object, image, 8, 8, 0, 4, &n, lengths, 8, points);
    EXPECT_EQ(n, 5u);
    zelMserReleaseQ(object);
    EXPECT_EQ(device.count(295), 1u);
}
