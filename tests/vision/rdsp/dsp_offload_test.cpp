// Vision functions on the DSP: what they send, what comes back, and when the CPU takes over.
#include "platform/log.h"
#include "tests/support/fake_dsp.h"
#include "vision/rdsp/offload.h"
#include "vision/rdsp/services.h"
#include <cmath>
#include <gtest/gtest.h>
#include <numeric>

using namespace zel::dsp;
using zel::core::word;

class DspOffload : public testing::Test {
protected:
    FakeDsp device;
    Channel& cdsp = visionModule[ZELVI_RDSP_CDSP];
    u32 cpuCalls = 0;

    DspOffload()
    {
        instance = this;
        zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
        std::ranges::copy(zelFuncTable, functions);
        std::ranges::copy(zelInternalFuncTable, internalFunctions);
        cdsp.open();
        receiveLog([](int, const char*, const char* text) { lastLine = text; });
        device.calls.clear();
        cpu<Row<ZEL_API_FilterMedian3x3u8>>([](const u8*, u32, u32, u32 stride, u8* dst, u32) {
            ++instance->cpuCalls;
            dst[0] = u8(stride);
        });
        cpu<Row<ZEL_API_DotProducts8>>([](const s8* a, const s8* b, u32 n) {
            ++instance->cpuCalls;
            return std::inner_product(a, a + n, b, 0);
        });
    }
    ~DspOffload() override
    {
        receiveLog(nullptr);
        cdsp.close();
        std::ranges::copy(functions, zelFuncTable);
        std::ranges::copy(internalFunctions, zelInternalFuncTable);
    }

    inline static DspOffload* instance;
    inline static std::string lastLine; // of the log
    zel::core::AnyFunction functions[std::size(zelFuncTable)], internalFunctions[std::size(zelInternalFuncTable)];
    /// Takes the place of the CPU's function in a row.
    template <class Row> static void cpu(typename Row::Signature* function)
    {
        zel::core::Place<Row>::functions[ZEL_IMPL_SIMDU] = reinterpret_cast<zel::core::AnyFunction>(function);
    }
    std::vector<u64> sent() const // bytes of each array
    {
        std::vector<u64> sizes;
        if (!device.calls.empty())
            for (const RemoteBuffer& b : device.calls.back().inputs) sizes.push_back(b.size);
        return sizes;
    }
    /// A call that the CPU has to serve, beside a similar one for the DSP, if there is any.
    struct Calls {
        std::function<void()> onCpu, onDsp;
    };
    void expectOnlySecondIsSent(const std::vector<Calls>& pairs)
    {
        for (const auto& [onCpu, onDsp] : pairs) {
            SCOPED_TRACE(&onCpu - &pairs[0].onCpu);
            onCpu();
            EXPECT_EQ(device.calls.size(), 0u);
            if (!onDsp) continue;
            onDsp();
            EXPECT_EQ(device.calls.size(), 1u);
            device.calls.clear();
        }
    }
    alignas(8) u8 image[64 * 48]{}, other[64 * 48]{};
};
using Sizes = std::vector<u64>;

/// What the client library gets first: the method, and how many buffers travel to the DSP and back. It is made here on its own,
/// so that a wrong one in the library fails a test.
constexpr u32 wireWord(u32 method, u32 inputs, u32 outputs) { return method << 24 | inputs << 16 | outputs << 8; }
constexpr u32 byNumber = 31; // stands for the methods from 31 on, which send their numbers in a word of their own

/// The results of six attempts, and of the probes between them.
static const std::deque<s32> restartsAlways = {FakeDsp::restarted, 0, FakeDsp::restarted, 0, FakeDsp::restarted, 0,
                                               FakeDsp::restarted, 0, FakeDsp::restarted, 0, FakeDsp::restarted};

/// Voxels that reach from this depth 8 steps towards the camera.
static zelDepthFusionBlockConfig blockAt(f32 depth, u32 dataIndex = 0)
{
    return {1, 1, {0, 0, depth}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, dataIndex};
}

// ---- The wire --------------------------------------------------------------------------------

// The client functions are exported, but no header declares them. The library itself never calls these: their functions are
// kept on the CPU.
extern "C" s32 zelvidsp_zelFindMultipleMaximau8Q(u64 handle, const u8* src, s32 srcCount, u32 width, u32 height, u32 stride,
                                                 const f32* pos, s32 posCount, const f32* dir, s32 dirCount, u32 N,
                                                 u32 maxNumMaxima, s32 threshold, f32 minCos, f32* maxima, s32 maximaCount,
                                                 u32* numMaxima, zelStatus* result);
extern "C" s32 zelvidsp_zelConAdaTracku8Q(u64 handle, const u8* src, s32 srcCount, u32 width, u32 height, u32 stride,
                                          const zelTrackWindow* window, s32 windowCount, zelTrackWindow* windowOut,
                                          s32 windowOutCount, const zelTrackCriteria* criteria, zelTrackBox* box, s32* result);
extern "C" s32 zelvidsp_zelImageMomentsu8Q(u64 handle, const u8* src, s32 srcCount, u32 width, u32 height, u32 stride,
                                           zelMoments* moments, u8 binary);

/// The fake DSP reads calls by the table that has made them. These numbers are the module's, and stand here on their own.
TEST_F(DspOffload, EachKindOfArgumentHasItsForm)
{
    using Words = std::vector<u32>;
    constexpr u32 half = 0x3F000000; // 0.5f
    u32 words[9]{}, count = 7;
    s32 integers[6]{};
    f32 floats[12]{};
    u16 shorts[3]{};
    s8 vector[36]{};
    const s8* const vectors[] = {vector, vector};
    const zelPointCorrespondenceSet pairs{floats, floats, 4, 2, 2, shorts, 3};
    zelPyramidLevel level{image, 8, 4}, dx{other, 8, 4}, dy{other + 32, 8, 4};
    zelTrackWindow windows[3]{};
    const zelTrackCriteria criteria{5, 0.5f};
    zelTrackBox box;
    zelMoments moments;
    zelStatus status;

    const struct {
        const char* kind;
        std::function<void()> call;
        u32 method, scalars;
        Words primary;         // the method from 31 on, then in the order of the arguments the values and the lengths of arrays
        Sizes inputs, outputs; // bytes; the primary input is not among them
        u32 recordsAt = 0;     // the input that has the words of records
        Words records = {};
    } forms[] = {
        {"no input, 64 bits back", [] { zelDsxGetClkQ(); }, 4, wireWord(4, 0, 1), {}, {}, {8}},
        {"16-bit values, arrays",
         [&] { zelDotProduct8x8u8Q(image, image, 20, 15, 3, 4, 2, words); },
         26,
         wireWord(26, 4, 1),
         {64, 300, 15 << 16 | 20, 3, 4, 2, 2, 2},
         {64, 300, 8},
         {8}},
        {"16 bits back",
         [&] { zelPointPolygonTestQ(6, words, 1, 2, floats, shorts); },
         140,
         wireWord(byNumber, 3, 2),
         {140, 6, 6, 1, 2, 1, 1},
         {24, 4},
         {2, 4}},
        {"8-bit values, a status",
         [&] { zelFilterThresholdRangeu8Q(image, 10, 10, 10, other, 10, 3, 4); },
         152,
         wireWord(byNumber, 3, 2),
         {152, 100, 10, 10, 10, 100, 100, 10, 0x0403},
         {100, 100},
         {4, 100}},
        {"a value both ways",
         [&] {
             zelLinearSearch8x36s8Q(words, 1, vector, words, shorts, 1, vector, words, words, 1, nullptr, 0, 9, words, words,
                                    words, 3, &count);
         },
         195,
         wireWord(byNumber, 12, 4),
         {195, 2, 1, 36, 1, 1, 1, 36, 1, 1, 1, 0, 0, 9, 3, 3, 3, 3, 3, 3, 3, 7},
         {8, 36, 4, 2, 36, 4, 4, 0, 12, 12, 12},
         {4, 12, 12, 12}},
        {"a float, an array that only comes back",
         [&] {
             zelvidsp_zelFindMultipleMaximau8Q(cdsp.handle, image, 100, 10, 10, 10, floats, 2, floats, 2, 5, 7, 3, 0.5f,
                                               floats + 2, 7, words, &status);
         },
         219,
         wireWord(byNumber, 4, 2),
         {219, 100, 10, 10, 10, 2, 2, 5, 7, 3, half, 7},
         {100, 8, 8},
         {8, 28}},
        {"an array sent twice, a missing one",
         [&] { zelSetElementss32Q(integers, 3, 2, 12, -1, nullptr, 0); },
         222,
         wireWord(byNumber, 4, 1),
         {222, 6, 6, 6, 3, 2, 12, 0xFFFFFFFF, 0, 0},
         {24, 24, 0},
         {24}},
        {"vectors",
         [&] { zelSumOfSquaredDiffs36xNs8Q(vector, 0.5f, vectors, floats, 2, floats + 2); },
         258,
         wireWord(byNumber, 7, 1),
         {258, 36, half, 2, 2, 2, 2, 2},
         {36, 8, 36, 36, 8, 8},
         {8},
         1,
         {36, 36}},
        {"levels",
         [&] { zelPyramidSobelGradientCreatei8Q(&level, &dx, &dy, 1); },
         310,
         wireWord(byNumber, 5, 5),
         {310, 1, 1, 1, 1},
         {16, 32, 4, 4},
         {4, 12, 32, 12, 32},
         0,
         {32, 8, 4, 8}},
        {"point pairs",
         [&] { zelGeomAffineEvaluatef32Q(&pairs, floats, 0.5f, shorts, words); },
         372,
         wireWord(byNumber, 7, 2),
         {372, 1, 6, half, 3, 3},
         {28, 32, 16, 6, 24, 6},
         {8, 6},
         0,
         {8, 4, 4, 2, 2, 3, 3}},
        {"two lists of windows, criteria",
         [&] {
             zelvidsp_zelConAdaTracku8Q(cdsp.handle, image, 64, 8, 8, 8, windows, 1, windows + 1, 2, &criteria, &box, integers);
         },
         398,
         wireWord(byNumber, 3, 2),
         {398, 64, 8, 8, 8, 1, 2, 5, half},
         {64, 16},
         {24, 32}},
        {"a record back",
         [&] { zelvidsp_zelImageMomentsu8Q(cdsp.handle, image, 64, 8, 8, 8, &moments, 1); },
         416,
         wireWord(byNumber, 2, 1),
         {416, 64, 8, 8, 8, 1},
         {64},
         {72}},
        {"an array that is changed",
         [&] { zelSolveLDLf32Q(floats, floats + 4, floats + 6, 2, floats + 8); },
         421,
         wireWord(byNumber, 5, 4),
         {421, 4, 4, 2, 2, 2, 2, 2, 2},
         {16, 8, 8, 8},
         {4, 16, 8, 8}},
    };
    const auto wordsIn = [](const void* data, u64 bytes) {
        return Words(static_cast<const u32*>(data), static_cast<const u32*>(data) + bytes / 4);
    };
    for (const auto& form : forms) {
        SCOPED_TRACE(form.kind);
        Words records;
        device.methods[form.method] = [&](RemoteCall& call) {
            if (!form.records.empty()) records = wordsIn(call.inputs.at(form.recordsAt).data, call.inputs[form.recordsAt].size);
        };
        form.call();
        const RemoteCall& call = device.calls.back();
        Sizes outputs;
        for (const RemoteBuffer& b : call.outputs) outputs.push_back(b.size);
        EXPECT_EQ(call.scalars, form.scalars);
        EXPECT_EQ(wordsIn(call.values.data(), call.values.size()), form.primary);
        EXPECT_EQ(sent(), form.inputs);
        EXPECT_EQ(outputs, form.outputs);
        EXPECT_EQ(records, form.records);
    }
}

TEST_F(DspOffload, SendsAnImageOnce)
{
    zelFilterMedian3x3u8Q(image, 60, 48, 64, other, 0);
    ASSERT_EQ(device.calls.size(), 1u);
    const RemoteCall& call = device.calls[0];
    EXPECT_EQ(call.handle, cdsp.handle);
    EXPECT_EQ(call.scalars, wireWord(byNumber, 3, 1));
    const u32 want[] = {279, 64 * 47 + 60, 60, 48, 64, 60 * 48, 60 * 48, 60};
    ASSERT_EQ(call.values.size(), sizeof want);
    EXPECT_EQ(std::memcmp(call.values.data(), want, sizeof want), 0);
    EXPECT_EQ(cpuCalls, 0u);
}

TEST_F(DspOffload, MethodsFrom31OnNameThemselvesInAWord)
{
    u32 counts[4];
    zelBitCount32x1u8Q(image);
    EXPECT_EQ(device.calls.back().scalars, wireWord(30, 2, 1));
    zelBitCount32x4u8Q(image, image, image, image, counts);
    EXPECT_EQ(device.calls.back().scalars, wireWord(byNumber, 6, 1));
}

TEST_F(DspOffload, ValuesComeBackOnlyAfterSuccess)
{
    device.methods[visionMethod::minMaxLocs16] = [](RemoteCall& call) {
        const u8 back[24] = {1, 0, 2, 0, 3, 0, 0, 0, 4, 0, 0, 0, 5, 0, 0, 0, 6, 0, 0, 0, 7, 0, 0, 0};
        ASSERT_EQ(call.outputs.at(0).size, sizeof back);
        std::memcpy(call.outputs[0].data, back, sizeof back);
    };
    const auto* const words = reinterpret_cast<s16*>(image);
    s16 least = 9, most = 9;
    u32 leastX, leastY, mostX, mostY;
    EXPECT_EQ(zelMinMaxLocs16Q(words, 32, 48, 64, &least, &most, &leastX, &leastY, &mostX, &mostY), 7u);
    EXPECT_EQ(std::tuple(least, most, leastX, leastY, mostX, mostY), std::tuple(1, 2, 3, 4, 5, 6));

    // Not all of them are wanted, and a failed call leaves them alone.
    const auto search = [&] { return zelMinMaxLocs16Q(words, 32, 48, 64, &least, &most, nullptr, nullptr, nullptr, nullptr); };
    EXPECT_EQ(search(), 7u);
    cpu<Row<ZEL_API_MinMaxLocs16>>(
        [](const s16*, u32, u32, u32, s16* least, s16*, u32*, u32*, u32*, u32*) { return zelStatus(*least); });
    device.results = {-5};
    least = 9;
    EXPECT_EQ(search(), 9u);
}

TEST_F(DspOffload, SendsRecords)
{
    f32 points[40]{}, pose[12]{}, refined[12];
    u16 indices[6]{};
    const zelPointCorrespondenceSet set{points, points, 4, 2, 10, indices, 6};
    device.methods[visionMethod::geomPoseRefineGNf32] = [](RemoteCall& call) {
        *static_cast<f32*>(call.outputs[0].data) = 0.25f;
    };
    EXPECT_EQ(zelGeomPoseRefineGNf32Q(&set, 1, 5, .1f, pose, refined), 0.25f);
    EXPECT_EQ(device.calls[0].scalars, wireWord(byNumber, 7, 2));
    EXPECT_EQ(device.calls[0].word(8), 5u << 16 | 1);
    EXPECT_EQ(sent(), (Sizes{28, 160, 80, 12, 48, 48}));

    const zelPyramidLevel source[3]{{image, 32, 16}, {image, 16, 8}, {image, 8, 4}};
    zelPyramidLevel gradient[3]{{other, 32, 16}, {other, 16, 8}, {other, 8, 4}};
    device.calls.clear();
    zelPyramidSobelGradientCreatei8Q(source, gradient, gradient, 3);
    EXPECT_EQ(device.count(visionMethod::invalidateOutputBuffer), 6u);
    EXPECT_EQ(device.calls.back().scalars, wireWord(byNumber, 7, 9));
}

TEST_F(DspOffload, AListOfVectorsMayBeTooLong)
{
    static u32 computed;
    cpu<Row<ZEL_API_SumOfSquaredDiffsu8>>([](const u8*, f32, u32, const u8* const*, const f32*, u32 n, f32*) { computed = n; });
    std::vector<const u8*> vectors(251, image);
    std::vector<f32> lengths(251), distances(251);
    zelSumOfSquaredDiffsu8Q(image, 1, 9, vectors.data(), lengths.data(), 250, distances.data());
    EXPECT_EQ(device.calls.back().scalars, wireWord(byNumber, 255, 1));
    zelSumOfSquaredDiffsu8Q(image, 1, 9, vectors.data(), lengths.data(), 251, distances.data());
    EXPECT_EQ(device.calls.size(), 1u);
    EXPECT_EQ(computed, 251u);
}

// ---- How much is sent ------------------------------------------------------------------------

TEST_F(DspOffload, SendsWhatIsReadAndWritten)
{
    auto* words = reinterpret_cast<u32*>(image);
    auto* floats = reinterpret_cast<f32*>(image);
    u16 flag;
    f32 sub[9];
    s32 indexes[3] = {0, 4, 2};
    zelPointPolygonTestQ(6, words, 1, 2, floats, &flag);
    EXPECT_EQ(sent(), (Sizes{24, 4}));
    zelDotProduct11x12u8Q(image, image, 64, 48, 4, 4, words);
    EXPECT_EQ(sent(), (Sizes{64, 3072, 528}));
    zelClusterEuclideanNormedf32Q(floats, 0, 3, 16, indexes, 3, 2, floats, 12, floats, words, words, sub);
    EXPECT_EQ(sent(), (Sizes{76, 12, 24, 24, 8, 12, 8}));                                 // point 4 ends at 4 * 16 + 12
    zelCornerFast9Scoreu8_v2Q(image, 64, 48, 0, 1, 2, words, words, 50, words, 0, words); // without suppression
    EXPECT_EQ(sent(), (Sizes{3072, 400, 200, 0}));
    zelChannelExtractu8Q(image, 61, 47, 64, image, 64, nullptr, 0, ZELVI_CHANNEL_U, ZELVI_FORMAT_NV12, other, 0);
    EXPECT_EQ(sent(), (Sizes{64 * 46 + 61, 64 * 22 + 61, 0, 61 * 22 + 30}));
    zelRotateImageInterleavedu8Q(image, 20, 10, 0, other, 0, ZELVI_ROTATE_90);
    EXPECT_EQ(sent(), (Sizes{400, 400}));
    EXPECT_EQ(device.calls.back().word(28), 20u); // the new pitch
    EXPECT_EQ(device.calls.back().word(32), 0u);  // quarters less one
    const zelDepthFusionBlockConfig blocks[] = {blockAt(9), blockAt(9, 2)};
    std::vector<s16> voxels(3 * 2916 / sizeof(s16)); // a call keeps a copy of them
    zelDepthFusion8x8x8xNs16Q(blocks, voxels.data(), 2, 0, floats, 4, 4, 0, floats, 1);
    EXPECT_EQ(sent(), (Sizes{120, 3 * 2916, 64, 16}));
}

TEST_F(DspOffload, GivesTheDspWorkingMemoryOfItsOwn)
{
    std::vector<u8> work(16 * 64 * 48); // enough for the CPU
    std::vector<u32> labels(64 * 48);
    device.methods[visionMethod::imageSegmentationRegionGrow] = [](RemoteCall& call) {
        std::memset(call.outputs[2].data, 1, call.outputs[2].size);
        *static_cast<u32*>(call.outputs[0].data) = 0;
    };
    zelImageSegmentationRegionGrowQ(image, 64, 48, 0, 1, 5, 1, labels.data(), 0, work.data());
    EXPECT_EQ(sent(), (Sizes{3072, 4 * 3072, 36 * 3072}));
    EXPECT_EQ(work[0], 0);
}

TEST_F(DspOffload, LeavesWhatIsTooLargeToTheCpu)
{
    zelFilterMedian3x3u8Q(image, 65536, 65537, 65536, other, 65536); // in 32 bits that would be 65536 pixels
    EXPECT_EQ(device.calls.size(), 0u);
    EXPECT_EQ(cpuCalls, 1u);

    // Counts that would wrap, in 32 and in 64 bits.
    cpu<Row<ZEL_API_ColorRGB888ToBGR888u8>>([](const u8*, u32, u32, u32, u8*, u32) {});
    cpu<Row<ZEL_API_ImageSpatialHistogramu8>>([](const u8*, u32, u32, u32, u32, u32, u32, f32*) {});
    zelColorRGB888ToBGR888u8Q(image, 0x55555556, 1, 0, other, 0);
    zelImageSpatialHistogramu8Q(image, 8, 8, 8, 1 << 22, 1 << 21, 1 << 21, reinterpret_cast<f32*>(other));
    EXPECT_EQ(device.calls.size(), 0u);
}

/// Each output comes back as a whole, and the later one would bring old pixels of the other.
TEST_F(DspOffload, LeavesOutputsSideBySideToTheCpu)
{
    const struct {
        std::size_t second;
        u32 stride;
        bool isSent;
    } cases[] = {{8, 32, false}, {64, 16, true}, {0, 16, true}}; // rows in turn; one below the other; the same memory
    s16 gradients[128];
    for (const auto& c : cases) {
        device.calls.clear();
        zelFilterSobel3x3u8s16Q(image, 8, 8, 8, gradients, gradients + c.second, c.stride, ZELVI_BORDER_REPLICATE, 0);
        EXPECT_EQ(device.calls.size(), c.isSent) << c.second;
    }
}

TEST_F(DspOffload, LeavesToTheCpuWhatTheDspDoesWrongly)
{
    device.serveRows();
    const std::vector<u8> src(4 * 8192);
    std::vector<u8> dst(8 * 8192);
    const f32 still[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1}, corners[] = {0, 0, 9, 0, 9, 9, 0, 9};
    f32 transform[9];
    zelTrackWindow window{0, 0, 4, 4};
    const auto scale = [&](u32 width, u32 newWidth) {
        zelScaleu8Q(src.data(), width, 2, width, dst.data(), newWidth, 2, newWidth, ZELVI_INTERP_NEAREST);
    };
    const auto warp = [&](u32 height) { zelWarpPerspectiveu8_v2Q(src.data(), 8, 8, 8, dst.data(), 8, height, 8, still); };
    const auto convert = [&](u32 stride) {
        zelColorYCrCb420PseudoPlanarToRGB8888u8Q(src.data(), 8, 8, 8, 8, reinterpret_cast<u32*>(dst.data()), stride);
    };
    const auto turnPairs = [&](u32 stride) {
        zelRotateImageInterleavedu8Q(src.data(), 8, 8, stride, dst.data(), 16, ZELVI_ROTATE_90);
    };
    const auto shrinkPairs = [&](u32 width) { zelScaleDownMNInterleaveu8Q(src.data(), width, 8, 0, dst.data(), 8, 8, 0); };
    expectOnlySecondIsSent({
        {[&] { scale(5000, 3000); }, [&] { scale(4000, 3000); }},
        {[&] { scale(3000, 5000); }, [&] { scale(3000, 4000); }},
        {[&] { warp(4000); }, [&] { warp(2000); }},
        {[&] { convert(34); }, [&] { convert(36); }},
        {[&] { turnPairs(17); }, [&] { turnPairs(18); }},
        {[&] { shrinkPairs(40); }, [&] { shrinkPairs(32); }},
        {[&] { zelScaleUpPolyInterleaveu8Q(src.data(), 8, 8, 0, dst.data(), 16, 16, 0); }, {}},
        {[&] { zelMeanShiftu8Qc(src.data(), 8, 8, 8, &window, {1, 0}); }, {}},
        {[&] { zelGetPerspectiveTransformf32Q_abstractionLayer(cdsp.handle, corners, corners, transform); }, {}},
    });
}

TEST_F(DspOffload, SendsOnlyArgumentsThatSuitTheDsp)
{
    constexpr u32 most = 65536; // summands
    const std::vector<f32> ones(most + 1, 1);
    const std::vector<u8> bytes(most + 1);
    const std::vector<s32> indices(most + 1);
    std::vector<u32> bindings(most + 1);
    f32 results[36], distances;
    u32 members, x, y, minCount, maxCount;
    const auto multiply = [&](u32 n) { zelMatrixMultiplyf32Q(ones.data(), n, 1, 0, ones.data(), 1, 0, results, 0); };
    const auto cluster = [&](auto* function, const auto& points, s32 count, auto... dimension) {
        function(points.data(), 1, dimension..., 4, indices.data(), count, 1, ones.data(), 4, results, &members,
                 bindings.data(), &distances);
    };
    const auto clusterBytes = [&](s32 n) {
        zelClusterEuclideanu8Q(bytes.data(), u32(n), 1, 1, n, 1, ones.data(), 4, results, &members, bindings.data(),
                               &distances);
    };

    const f32 startingWithNan[] = {NAN, 1}, endingWithNan[] = {1, NAN};
    const auto search = [&](const f32* pixels) { zelMinMaxLocf32Q(pixels, 2, 1, 0, results, results + 1, &x, &y, &x, &y); };
    const auto searchAll = [&](const f32* pixels) {
        zelMinMaxLocf32_v2Q(pixels, 2, 1, 0, results, results + 1, &x, &y, &x, &y, &minCount, &maxCount, 1, 1);
    };

    const zelPyramidLevel packed[] = {{image, 32, 32}, {other, 16, 16}};
    const zelPyramidLevel_v2 strided[] = {{image, 32, 32, 32}, {other, 16, 16, 16}};
    const f32 point[] = {16, 16};
    s32 status;
    const auto trackPacked = [&](auto* function, s32 levels) {
        function(image, image, 32, 32, packed, packed, nullptr, nullptr, point, results, &status, 1, 7, 7, 5, levels, 0, 0, 0,
                 0);
    };
    const auto track = [&](s32 levels) {
        zelTrackLKOpticalFlowu8_v2Q(image, image, 32, 32, 32, strided, strided, point, results, &status, 1, 7, 7, 5, levels);
    };
    const auto trackFromEstimate = [&](s32 levels) {
        zelTrackLKOpticalFlowu8_v3Q(image, image, 32, 32, 32, strided, strided, point, point, results, &status, 1, 7, 7, levels,
                                    ZELVI_TERM_BOTH, 5, 1, 1);
    };

    const auto predict = [&](zelSVMKernelType type) {
        zelSVMPredict2Classf32Q(type, 2, 1, 1, ones.data(), 4, 1, 0, ones.data(), 0, ones.data(), 1, 0, results);
    };
    std::vector<s16> voxels(2 * 9 * 9 * 9);
    const auto fuse = [&](f32 depth) {
        const zelDepthFusionBlockConfig block = blockAt(depth);
        zelDepthFusion8x8x8xNs16Q(&block, voxels.data(), 1, 0, ones.data(), 4, 4, 0, ones.data(), 5);
    };

    expectOnlySecondIsSent({
        {[&] { zelDotProductf32Q(ones.data(), ones.data(), most + 1); },
         [&] { zelDotProductf32Q(ones.data(), ones.data(), most); }},
        {[&] { zelBlockDotProductf32Q(ones.data(), 1, most + 1, 4, ones.data(), 4); },
         [&] { zelBlockDotProductf32Q(ones.data(), 1, most, 4, ones.data(), 4); }},
        {[&] { multiply(most + 1); }, [&] { multiply(most); }},
        {[&] { cluster(zelClusterEuclideanf32Q, ones, most + 1, 1); },
         [&] { cluster(zelClusterEuclideanf32Q, ones, most, 1); }},
        {[&] { cluster(zelClusterEuclideanNormedf32Q, ones, most + 1, 1); },
         [&] { cluster(zelClusterEuclideanNormedf32Q, ones, most, 1); }},
        {[&] { cluster(zelClusterEuclideanNormed36f32Q, ones, most + 1); },
         [&] { cluster(zelClusterEuclideanNormed36f32Q, ones, most); }},
        {[&] { clusterBytes(most + 1); }, [&] { clusterBytes(most); }},
        {[&] { search(startingWithNan); }, [&] { search(endingWithNan); }},
        {[&] { searchAll(startingWithNan); }, [&] { searchAll(endingWithNan); }},
        {[&] { trackPacked(zelTrackLKOpticalFlowf32Q, 2); }, [&] { trackPacked(zelTrackLKOpticalFlowf32Q, 1); }},
        {[&] { trackPacked(zelTrackLKOpticalFlowu8Q, 2); }, [&] { trackPacked(zelTrackLKOpticalFlowu8Q, 1); }},
        {[&] { track(2); }, [&] { track(1); }},
        {[&] { trackFromEstimate(2); }, [&] { trackFromEstimate(1); }},
        {[&] { predict(ZELVI_SVM_RBF); }, [&] { predict(ZELVI_SVM_LINEAR); }},
        {[&] { predict(ZELVI_SVM_SIGMOID); }, [&] { predict(ZELVI_SVM_POLYNOMIAL); }},
        {[&] { fuse(7); }, [&] { fuse(9); }}, // the first is partly behind the camera
    });
}

/// To these functions a stride of 0 means one row for all, so the caller may have no more than that.
TEST_F(DspOffload, TakesAStrideOf0AsTheCpuDoes)
{
    device.serveRows();
    std::iota(std::begin(image), std::end(image), u8{0});
    std::fill_n(image + 5, 9, 0);
    const auto same = [&](auto* remote, auto* local, auto call) {
        alignas(8) u8 routed[1024]{}, expected[1024]{};
        call(remote, routed);
        call(local, expected);
        EXPECT_EQ(std::memcmp(routed, expected, sizeof expected), 0);
    };
    const auto* const shorts = reinterpret_cast<s16*>(image);
    const auto* const integers = reinterpret_cast<s32*>(image);
    same(zelBitwiseOru8Q, zelBitwiseOru8, [&](auto* f, u8* dst) { f(image + 1, image + 7, 16, 12, 16, dst, 16, image, 0); });
    EXPECT_EQ(sent().back(), 16u);
    same(zelBitwiseOrs32Q, zelBitwiseOrs32,
         [&](auto* f, u8* dst) { f(integers, integers + 1, 16, 12, 64, reinterpret_cast<s32*>(dst), 64, image, 0); });
    EXPECT_EQ(sent().back(), 16u);
    same(zelChannelExtractu8Q, zelChannelExtractu8, [&](auto* f, u8* dst) { // here it means no gaps, on both sides
        f(image, 16, 12, 0, nullptr, 0, nullptr, 0, ZELVI_CHANNEL_1, ZELVI_FORMAT_RGB, dst, 0);
    });
    for (const auto& [from, to] : {std::pair(0u, 32u), {32u, 0u}}) {
        const auto filter = [&, from = from, to = to](auto* f, u8* dst) { f(image, 16, 12, from, dst, to); };
        same(zelBoxFilter3x3u8Q, zelBoxFilter3x3u8, filter);
        same(zelBoxFilter5x5u8Q, zelBoxFilter5x5u8, filter);
        same(zelBoxFilter11x11u8Q, zelBoxFilter11x11u8, filter);
        same(zelBitwiseOru8Q, zelBitwiseOru8,
             [&, from = from, to = to](auto* f, u8* dst) { f(image, image + 7, 16, 12, from, dst, to, nullptr, 0); });
        same(zelFilterMedianMxNs16Q, zelFilterMedianMxNs16,
             [&, from = from, to = to](auto* f, u8* dst) { f(shorts, 16, 12, from, 3, 3, reinterpret_cast<s16*>(dst), to); });
    }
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
        same(zelColorYCbCr420PseudoPlanarToRGB888u8Qc, zelColorYCbCr420PseudoPlanarToRGB888u8C, image, image + 9, width, 15, 64,
             64);
    }
    EXPECT_EQ(device.calls.size(), 9u);
    EXPECT_EQ(cpuCalls, 0u);
}

// ---- Domains and fallback --------------------------------------------------------------------

TEST_F(DspOffload, ChoosesTheDomain)
{
    s8 v[4] = {1, 2, 3, 4};
    device.methods[visionMethod::dotProducts8] = [](RemoteCall& call) { *static_cast<s32*>(call.outputs[0].data) = 1000; };
    defaultDSP = 7; // there is none
    EXPECT_EQ(zelDotProducts8Q(v, v, 4), 6);
    EXPECT_EQ(lastLine, "defaultDSP flag not set for the following function zelDotProducts8Q.");
    EXPECT_EQ(zelDotProductf32Q(nullptr, nullptr, 0), 6.0f);
    EXPECT_EQ(device.calls.size() + cpuCalls, 0u);
    EXPECT_EQ(zelDotProducts8Qc(v, v, 4), 1000);
    EXPECT_EQ(zelDotProducts8Qm(v, v, 4), 30); // not open: the CPU
    defaultDSP = ZELVI_RDSP_CDSP;
}

TEST_F(DspOffload, WithoutAMethodTheCpuWorksAfterALineInTheLog)
{
    cpu<InternalRow<ZEL_INTERNAL_Copy>>([](void* dst, const void* src, size_t n) {
        std::memcpy(dst, src, n);
        return 0;
    });
    u8 copy[3]{};
    EXPECT_EQ(zelCopyQa(copy, "ab", 3), 0);
    EXPECT_EQ(copy[1], 'b');
    EXPECT_EQ(lastLine, "zelCopyQa is not yet remoted.");
}

TEST_F(DspOffload, TheCpuGetsPackedRowsAndItsStatusIsTheResult)
{
    cpu<Row<ZEL_API_FilterSobel3x3u8s16>>(
        [](const u8*, u32, u32, u32, s16*, s16*, u32 pitch, zelBorderType, u8) { return zelStatus(pitch); });
    s16 dx[64];
    device.results = {-5};
    EXPECT_EQ(zelFilterSobel3x3u8s16Q(image, 8, 8, 64, dx, nullptr, 0, ZELVI_BORDER_REPLICATE, 9), 16u);
    EXPECT_EQ(sent(), (Sizes{456, 128, 0}));
    EXPECT_EQ(zelFilterSobel3x3u8s16Q(image, 8, 8, 64, nullptr, nullptr, 0, ZELVI_BORDER_REPLICATE, 9), 16u);
    EXPECT_EQ(device.calls.size(), 1u); // nothing to compute: not sent
}

TEST_F(DspOffload, ErodesInPlaceOnceWhenTheDspFails)
{
    using Erode = zel::core::Place<Row<ZEL_API_FilterErodeNxNu8>>;
    Erode::functions[ZEL_IMPL_CDSP] = reinterpret_cast<zel::core::AnyFunction>(zelFilterErodeNxNu8Qc);
    Erode::slot = ZEL_IMPL_CDSP;
    HW_constraint_checks_enable = 0;
    for (u32 y = 10; y < 20; ++y) std::fill_n(&image[64 * y + 10], 10, u8{255});
    device.results = {-5};
    EXPECT_EQ(zelFilterErodeNxNu8(image, 64, 48, 64, 3, image, 64), ZELVI_SUCCESS);
    EXPECT_EQ(device.count(visionMethod::filterErodeNxNu8), 1u);
    EXPECT_EQ(std::ranges::count(image, 255), 8 * 8);
    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
}

TEST_F(DspOffload, TriesAgainAfterARestart)
{
    s8 v[2] = {3, 4};
    u32 during = 9;
    zelSetOperationMode(zelOperationMode(0x80000002)); // portable code
    device.methods[visionMethod::dotProducts8] = [&](RemoteCall& call) {
        during = word(zelImplTable[216]);
        *static_cast<s32*>(call.outputs[0].data) = 9;
    };
    device.results = {FakeDsp::restarted, 0, 0}; // the call, the probe, the call again
    EXPECT_EQ(zelDotProducts8Q(v, v, 2), 9);
    EXPECT_EQ(during, ZEL_IMPL_SIMDU); // meanwhile nothing else goes to the DSP
    EXPECT_EQ(zelImplTable[216], ZEL_IMPL_CPU);
    EXPECT_EQ(cpuCalls, 0u);

    device.calls.clear();
    device.results = restartsAlways;
    EXPECT_EQ(zelDotProducts8Q(v, v, 2), 25);
    EXPECT_EQ(device.count(visionMethod::dotProducts8), 6u);
    EXPECT_EQ(device.count(visionMethod::getClock), 5u);
    EXPECT_EQ(zelImplTable[216], ZEL_IMPL_CPU);
}

/// Functions that write what they have read. The DSP has written, too, when the call fails.
TEST_F(DspOffload, EveryAttemptStartsFromTheCallersInput)
{
    device.serveRows();
    device.writingBeforeFailure = true;
    std::iota(std::begin(image), std::end(image), u8{0});
    struct Memory {
        s16 shorts[256];
        s32 history[64];
        u8 canvas[64];
        s16 voxels[2 * 9 * 9 * 9] = {};
        f32 matrix[4] = {4, 1, 1, 3}, solution[2] = {}, pose[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 5};
    } before;
    std::iota(std::begin(before.shorts), std::end(before.shorts), s16{-99});
    std::iota(std::begin(before.history), std::end(before.history), 50);
    std::iota(std::begin(before.canvas), std::end(before.canvas), u8{1});
    const std::vector<s16> fives(256, 5);
    const u8 mask[64] = {1, 0, 0, 1}, white = 255;
    const u32 triangle[] = {1, 1, 5, 1, 3, 4};
    const f32 numbers[] = {.1f, .2f, -.3f, .1f, .4f, -.2f, -.1f, -.4f}, ones[] = {1, 1, 1, 1};
    f32 work[2];

    const std::function<void(Memory&)> calls[] = {
        [&](Memory& m) { zelAdds16_v2Q(m.shorts, 16, 16, 0, fives.data(), 0, ZELVI_CONVERT_POLICY_WRAP, m.shorts, 0); },
        [&](Memory& m) { zelAdds16_v2Q(fives.data(), 8, 8, 0, m.shorts + 8, 0, ZELVI_CONVERT_POLICY_WRAP, m.shorts, 0); },
        [&](Memory& m) { zelFlipu8Q(m.canvas, 8, 8, 8, m.canvas, 8, ZELVI_FLIP_VERTICAL); },
        [&](Memory& m) { zelEdgeWeightings16Q(m.shorts, 16, 16, 32, 3, 50, 4, 4, 2); },
        [&](Memory& m) { zelUpdateMotionHistoryu8s32Q(mask, 8, 8, 8, m.history, 32, 120, 40); },
        [&](Memory& m) { zelSetElementsu8Q(m.canvas, 8, 8, 8, 77, mask, 8); },
        [&](Memory& m) { zelFillConvexPolyu8Q(3, triangle, 1, &white, m.canvas, 8, 8, 8); },
        [&](Memory& m) { zelSolveCholeskyf32Q(m.matrix, ones, work, 2, m.solution); },
        [&](Memory& m) { zelSolveLDLf32Q(m.matrix, ones, work, 2, m.solution); },
        [&](Memory& m) { zelGeomPoseOptimizeGNf32Q(numbers, numbers, ones, ones, 4, m.pose); },
        [&](Memory& m) {
            const u32 range[] = {0, 2}; // both descriptors
            u32* const numbers = reinterpret_cast<u32*>(m.history);
            zelLinearSearchPrepare8x36s8Q(range, 1, reinterpret_cast<s8*>(m.shorts), numbers,
                                          reinterpret_cast<u16*>(m.shorts + 100), numbers + 8, 2);
        },
        [&](Memory& m) {
            const zelDepthFusionBlockConfig block = blockAt(9);
            const f32 depth[16] = {};
            zelDepthFusion8x8x8xNs16Q(&block, m.voxels, 1, 0, depth, 4, 4, 0, ones, 1);
        },
    };
    // The DSP is back at once; it refuses the call; it fails in every attempt.
    const std::deque<s32> failures[] = {{FakeDsp::restarted, 0, 0}, {-5}, restartsAlways};
    for (const auto& call : calls)
        for (const auto& results : failures) {
            SCOPED_TRACE(testing::Message() << "call " << &call - calls << ", failure " << &results - failures);
            Memory expected = before, found = before;
            call(expected);
            device.results = results;
            call(found);
            EXPECT_TRUE(device.results.empty());
            EXPECT_EQ(std::memcmp(&found, &expected, sizeof found), 0);
        }
}

TEST_F(DspOffload, AStatusLeavesTheInputAsItWas)
{
    device.methods[visionMethod::bitwiseNotu8] = [](RemoteCall& call) {
        for (const RemoteBuffer& b : call.outputs) std::memset(b.data, 1, b.size);
    };
    EXPECT_NE(zelBitwiseNotu8Q(image, 8, 8, 8, image, 8), ZELVI_SUCCESS);
    EXPECT_EQ(std::ranges::count(image, 1), 0);
    EXPECT_NE(zelBitwiseNotu8Q(image, 8, 8, 8, image + 64, 8), ZELVI_SUCCESS);
    EXPECT_EQ(std::ranges::count(image, 1), 64); // of other outputs no copy is kept
}

// ---- Wrappers written by hand ----------------------------------------------------------------

TEST_F(DspOffload, ContoursBeginWhereTheDspSays)
{
    cpu<Row<ZEL_API_FindContoursExternalu8>>(
        [](u8*, u32, u32, u32, u32, u32* n, u32*, u32**, u32*, u32, s32*, void*) { *n = 77; });
    u32 n = 0, lengths[10]{}, points[100]{}, *starts[10]{}, index = 95;
    s32 hierarchy[40]{}, offsets[16]{};
    device.methods[visionMethod::findContoursExternal] = [&](RemoteCall& call) {
        const u32 indexes[] = {0, 40, index}, found = 3;
        std::memcpy(call.outputs[0].data, &found, 4);
        std::memcpy(call.outputs[2].data, indexes, 12);
    };
    const auto find = [&] {
        zelFindContoursExternalu8Q(image, 8, 8, 64, 10, &n, lengths, starts, points, 100, hierarchy, offsets);
    };
    find();
    EXPECT_EQ(device.calls[0].scalars, wireWord(byNumber, 3, 5));
    EXPECT_EQ(starts[2], points + 95);
    EXPECT_EQ(starts[3], nullptr);
    index = 100; // behind the points
    find();
    EXPECT_EQ(n, 77u);
}

TEST_F(DspOffload, PyramidsTakeTheSizesOfTheDsp)
{
    cpu<Row<ZEL_API_PyramidCreateu8>>([](const u8*, u32, u32, u32, zelPyramidLevel*) { return 5; });
    cpu<Row<ZEL_API_PyramidCreateu8_v3>>(
        [](const u8*, u32, u32, u32, u32, zelPyramidScale, zelPyramidLevel_v2*) { return zelStatus{1}; });
    const auto sizes = [](RemoteCall& call) {
        const u32 words[] = {31, 23, 32, 15, 11, 16};
        *static_cast<u32*>(call.outputs[0].data) = 0;
        std::memcpy(call.outputs[1].data, words, sizeof words);
    };
    device.methods[visionMethod::pyramidCreateu8] = device.methods[visionMethod::pyramidCreateu8_v3] = sizes;
    zelPyramidLevel levels[3] = {{}, {other, 32, 24}, {other + 768, 16, 12}};
    EXPECT_EQ(zelPyramidCreateu8Q(image, 64, 48, 3, levels), 0);
    EXPECT_EQ(device.count(visionMethod::invalidateOutputBuffer), 2u);
    EXPECT_EQ(device.calls.back().scalars, wireWord(byNumber, 3, 4));
    EXPECT_EQ(levels[0].ptr, image);
    EXPECT_EQ(levels[2].height, 11u);
    EXPECT_EQ(zelPyramidCreateu8Q(image, 64, 48, 3, levels), 5); // the table doesn't tell how much memory there is
    levels[1].width = 32;
    levels[1].height = 24;
    levels[2].width = 16;
    levels[2].height = 12;
    device.results = {0, 0, -1};
    EXPECT_EQ(zelPyramidCreateu8Q(image, 64, 48, 3, levels), 5);

    u8 own[64 * 48]{};
    image[5] = image[62] = 5;
    zelPyramidLevel_v2 strided[3] = {{own, 60, 48, 64}, {other, 30, 24, 32}, {other + 768, 15, 12, 16}};
    EXPECT_EQ(zelPyramidCreateu8_v3Q(image, 60, 48, 64, 3, ZELVI_PYRAMID_SCALE_HALF, strided), 0u);
    EXPECT_EQ(strided[0].ptr, own); // a copy
    EXPECT_EQ(own[5], 5);
    EXPECT_EQ(own[62], 0); // beside the image
    strided[0].width = 59;
    EXPECT_EQ(zelPyramidCreateu8_v3Q(image, 60, 48, 64, 3, ZELVI_PYRAMID_SCALE_HALF, strided), 1u);
}

TEST_F(DspOffload, PyramidsTakeNoSizesBeyondTheirMemory)
{
    const u32 sizes[][3] = {{32, 25, 32}, {65536, 65536, 65536}, {1u << 31, 1u << 31, 0}, {0, 9, 1u << 30}};
    for (const auto& size : sizes) {
        device.methods[visionMethod::pyramidCreatef32_v2] = [&](RemoteCall& call) {
            std::memcpy(call.outputs[1].data, size, sizeof size);
        };
        f32 src[16 * 12]{}, half[8 * 6];
        zelPyramidLevel_v2 levels[] = {{}, {half, 8, 6, 32}};
        EXPECT_EQ(zelPyramidCreatef32_v2Q(src, 16, 12, 64, 2, levels), 0);
        EXPECT_EQ(std::tuple(levels[1].width, levels[1].height, levels[1].stride), std::tuple(8, 6, 32)) << size[0];
    }
}

TEST_F(DspOffload, ObjectsLiveOnBothSides)
{
    static int detector;
    static u32 released;
    cpu<Row<ZEL_API_MserInit>>([](u32, u32, u32, u32, u32, f32, f32, void** object) {
        *object = &detector;
        return 1;
    });
    cpu<Row<ZEL_API_MserRelease>>([](void*) { ++released; });
    cpu<Row<ZEL_API_Mseru8>>([](void*, const u8*, u32, u32, u32, u32, u32* n, u32*, u32, u32*) { *n = 5; });
    device.methods[visionMethod::mserInit] = [](RemoteCall& call) {
        const u32 words[] = {7, 1};
        std::memcpy(call.outputs[0].data, words, 8);
    };
    device.methods[visionMethod::mseru8] = [](RemoteCall& call) {
        *static_cast<u32*>(call.outputs[0].data) = call.word(4) - 5;
    };

    void* object;
    u32 n = 0, lengths[4]{}, points[2 * 8];
    EXPECT_EQ(zelMserInitQ(8, 8, 1, 2, 3, .1f, .2f, &object), 1);
    EXPECT_EQ(object, &detector);
    zelMseru8Q(object, image, 8, 8, 0, 4, &n, lengths, 8, points);
    EXPECT_EQ(n, 2u);
    zelMseru8Qa(object, image, 8, 8, 0, 4, &n, lengths, 8, points); // another DSP does not know it
    EXPECT_EQ(n, 5u);
    zelMserReleaseQa(object);
    EXPECT_EQ(device.count(visionMethod::mserRelease), 1u);
    EXPECT_EQ(released, 1u);

    zelMserInitQ(8, 8, 1, 2, 3, .1f, .2f, &object);
    device.results = {FakeDsp::restarted, 0}; // restarted, and answering again, but without its objects
    zelMseru8Q(object, image, 8, 8, 0, 4, &n, lengths, 8, points);
    EXPECT_EQ(n, 5u);
    zelMserReleaseQ(object);
    EXPECT_EQ(device.count(visionMethod::mserRelease), 1u);
}

TEST_F(DspOffload, LeavesToTheCpuWhereTheDspLosesCornersAndEdges)
{
    std::vector<s16> gradients(2 * 64 * 48);
    std::vector<f32> responses(64 * 48);
    std::vector<u32> xy(200), scores(100);
    u32 count = 0;
    const auto canny = [&](u8 size) {
        s16* const dx = gradients.data();
        zelFilterCannyu8Q(image, 64, 48, 64, size, 9, 9, ZELVI_NORM_L1, other, 64, dx, dx + 64 * 48, 128);
    };
    const auto fast = [&](u32 suppress) {
        zelCornerFast9Scoreu8_v2Q(image, 64, 48, 64, 9, 3, xy.data(), scores.data(), 100, &count, suppress, nullptr);
    };
    const auto respond = [&](u32 aperture) {
        zelCornerHarrisScoreu8Q(image, 64, 48, 64, responses.data(), 4 * 64, xy.data(), 100, &count, 9, 0.04f, aperture, 3, 0,
                                3, 0);
    };
    expectOnlySecondIsSent({
        {[&] { canny(7); }, [&] { canny(5); }},
        {[&] { fast(1); }, [&] { fast(0); }},
        {[&] { respond(7); }, [&] { respond(5); }},
        {[&] { zelCornerHarrisu8Q(image, 64, 48, 64, 0, xy.data(), 100, &count, 9); }, {}},
        {[&] { zelGoodFeatureToTracku8Q(image, 64, 48, 64, 5, 0, 9, xy.data(), 100, &count); }, {}},
    });
}
