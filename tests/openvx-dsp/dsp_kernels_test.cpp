// Kernels on the DSP: what travels, what comes back, and what stays as it is.
#include "VX/vxu.h"
#include "openvx-dsp/descriptor.h"
#include "openvx-dsp/functions.h"
#include "openvx-dsp/module.h"
#include "openvx-dsp/utility.h"
#include "tests/support/fake_dsp.h"
#include "tests/support/kernels.h"
#include "vision/rdsp/domains.h"
#include <array>
#include <gtest/gtest.h>
#include <latch>
#include <numeric>
#include <thread>

using namespace zel::dsp;

// ---- In contexts -----------------------------------------------------------------------------

/// This has to be the process's first context: the channel stays open until the process ends.
TEST(DspKernelsFirst, ContextOpensTheChannelAndPowersTheDsp)
{
    FakeDsp device;
    vx_context first = vxCreateContext(), second = vxCreateContext();
    EXPECT_EQ(device.handles.size(), 1u);
    EXPECT_EQ(openvxModule[ZELVI_RDSP_CDSP].users, 1);
    ASSERT_EQ(device.serviceCalls.size(), 1u);
    EXPECT_EQ(device.serviceCalls[0].words, (std::vector<u32>{4, 8, 1000, 9, 500, 10, 12000, 11, 100}));
    vxReleaseContext(&first);
    EXPECT_EQ(device.serviceCalls.size(), 1u);
    vxReleaseContext(&second);
    ASSERT_EQ(device.serviceCalls.size(), 2u);
    EXPECT_EQ(device.serviceCalls[1].scalars, 0x01000000u);
    openvxModule[ZELVI_RDSP_CDSP].close();
}

struct DspKernelsAtOnce : tvk::openvx::KernelTest {
    /// Runs it on the CPU, on the DSP, and there when the call fails. All give the same picture inside the border.
    void run(FakeDsp& device, vx_status (*function)(vx_context, vx_image, vx_image), u32 border)
    {
        const vx_image source = image(640, 480, VX_DF_IMAGE_U8, u8{0});
        for (u32 y = 0; y < 480; ++y)
            for (u32 x = 0; x < 640; ++x) at<u8>(source, x, y) = u8(x * x + 7 * y);
        std::vector<u8> expected;
        const struct {
            const char* target;
            s32 answer;
        } runs[] = {{"cpu", 0}, {"dsp", 0}, {"dsp", -5}};
        for (const auto& [target, answer] : runs) {
            device.results = {answer};
            vxSetImmediateModeTarget(context, VX_TARGET_STRING, target);
            const vx_image result = image(640, 480, VX_DF_IMAGE_U8, u8{99});
            EXPECT_EQ(function(context, source, result), VX_SUCCESS);
            std::vector<u8> pixels;
            for (u32 y = border; y < 480 - border; ++y)
                pixels.insert(pixels.end(), &at<u8>(result, border, y), &at<u8>(result, 640 - border, y));
            if (expected.empty()) expected = pixels;
            EXPECT_EQ(pixels, expected);
        }
        ASSERT_EQ(device.calls.size(), 2u);
    }
};

TEST_F(DspKernelsAtOnce, SendOneCallAndDoWithoutAnAnswer)
{
    FakeDsp device;
    device.serveKernels();
    openvxModule[ZELVI_RDSP_CDSP].open();
    run(device, [](vx_context c, vx_image src, vx_image dst) { return vxuMax(c, src, src, dst); }, 0);
    EXPECT_EQ(device.calls[0].scalars, 0x05030200u);
    const auto* numbers = reinterpret_cast<const u32*>(device.calls[0].values.data());
    EXPECT_EQ(std::vector(numbers, numbers + 8), (std::vector<u32>{307328, 640, 307328, 640, 640, 480, 307328, 640}));
    openvxModule[ZELVI_RDSP_CDSP].close();
}

TEST_F(DspKernelsAtOnce, ReachVisionFunctionsThere)
{
    FakeDsp device;
    device.serveRows();
    visionModule[ZELVI_RDSP_CDSP].open();
    run(device, vxuGaussian3x3, 1);
    EXPECT_EQ(device.calls[0].method, visionMethod::filterGaussian3x3u8_v3);
    EXPECT_EQ(device.calls[0].scalars, 0x1F030200u);
    visionModule[ZELVI_RDSP_CDSP].close();
}

/// The DSP writes into a source before it answers with a status.
TEST_F(DspKernelsAtOnce, GiveTheResultOfTheCpuInPlace)
{
    FakeDsp device;
    for (u32 method = kernelMethod::first; method <= kernelMethod::last; ++method)
        device.kernelMethods[method] = [](RemoteCall& call) {
            for (const RemoteBuffer& b : call.outputs) std::memset(b.data, 0x55, b.size);
        };
    openvxModule[ZELVI_RDSP_CDSP].open();
    vxSetImmediateModeTarget(context, VX_TARGET_STRING, "dsp");
    const vx_image bytes = image(16, 4, VX_DF_IMAGE_U8, u8{200}), words = image(16, 4, VX_DF_IMAGE_S16, s16{100});
    const auto check = [&](auto function, s16 expected, u32 calls) {
        SCOPED_TRACE(expected);
        const vx_image changed = image(16, 4, VX_DF_IMAGE_S16, s16{51});
        device.calls.clear();
        EXPECT_EQ(function(changed), VX_SUCCESS);
        EXPECT_EQ(device.calls.size(), calls);
        for (u32 i = 0; i < 64; ++i) ASSERT_EQ(at<s16>(changed, i % 16, i / 16), expected);
    };
    check([&](vx_image i) { return vxuMax(context, i, words, i); }, 100, 1);
    check([&](vx_image i) { return vxuSubtract(context, bytes, i, VX_CONVERT_POLICY_WRAP, i); }, 149, 1);
    check([&](vx_image i) { return vxuMultiply(context, words, i, 1, VX_CONVERT_POLICY_WRAP, 0, i); }, 5100, 1);
    check([&](vx_image i) { return vxuMultiply(context, bytes, i, 1 / 255.f, VX_CONVERT_POLICY_WRAP, 0, i); }, 40, 1);
    check([&](vx_image i) { return vxuAbsDiff(context, bytes, i, i); }, 149, 0); // these images would travel as they are
    openvxModule[ZELVI_RDSP_CDSP].close();
}

TEST_F(DspKernelsAtOnce, AddOnceWhenTheDspRestartsInTheMiddle)
{
    FakeDsp device;
    device.serveRows();
    device.writingBeforeFailure = true;
    visionModule[ZELVI_RDSP_CDSP].open();
    vxSetImmediateModeTarget(context, VX_TARGET_STRING, "dsp");
    const vx_image five = image(16, 4, VX_DF_IMAGE_U8, u8{5});
    for (const s32 probe : {0, -1}) { // back at once, or only with a new handle
        const vx_image sum = image(16, 4, VX_DF_IMAGE_S16, s16{10});
        device.results = {0, FakeDsp::restarted, probe}; // the bytes become words first
        EXPECT_EQ(vxuAccumulateImage(context, five, sum), VX_SUCCESS);
        for (u32 i = 0; i < 64; ++i) ASSERT_EQ(at<s16>(sum, i % 16, i / 16), 15);
    }
    EXPECT_EQ(device.count(visionMethod::adds16_v2), 3u);
    visionModule[ZELVI_RDSP_CDSP].close();
}

TEST_F(DspKernelsAtOnce, ManyThreadsMeetARestart)
{
    FakeDsp device;
    device.serveKernels();
    device.recording = false;
    Channel& channel = openvxModule[ZELVI_RDSP_CDSP];
    channel.open();
    const u64 old = channel.handle;
    vxSetImmediateModeTarget(context, VX_TARGET_STRING, "dsp");
    const vx_image low = image(64, 4, VX_DF_IMAGE_U8, u8{7}), high = image(64, 4, VX_DF_IMAGE_U8, u8{9});
    std::latch start(9);
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&] {
            const vx_image result = image(64, 4, VX_DF_IMAGE_U8, u8{});
            start.arrive_and_wait();
            for (int runs = 0; runs < 50 || channel.handle == old; ++runs) {
                at<u8>(result, 63, 3) = 0;
                EXPECT_EQ(vxuMax(context, low, high, result), VX_SUCCESS);
                EXPECT_EQ(at<u8>(result, 63, 3), 9);
            }
        });
    start.arrive_and_wait();
    device.restart();
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(channel.handle, old + 1); // one new channel
    EXPECT_EQ(device.handles.size(), 1u);
    channel.close();
}

class DspKernels : public testing::Test {
protected:
    FakeDsp device;
    Channel& cdsp = openvxModule[ZELVI_RDSP_CDSP];
    alignas(8) u8 bytes[40000], other[40000], result[80000];
    s16 *const words = reinterpret_cast<s16*>(other), *const wordResult = reinterpret_cast<s16*>(result);

    DspKernels()
    {
        cdsp.open();
        for (u32 i = 0; i < sizeof bytes; ++i) {
            bytes[i] = u8(i * 7);
            other[i] = u8(i * 13);
        }
        std::fill(std::begin(result), std::end(result), u8(99));
    }
    ~DspKernels() override
    {
        while (cdsp.users) cdsp.close();
    }

    std::vector<u32> sent() const // the numbers of the last call
    {
        std::vector<u32> numbers(device.calls.back().values.size() / 4);
        std::memcpy(numbers.data(), device.calls.back().values.data(), 4 * numbers.size());
        return numbers;
    }
    void answer(u8 value) // success, and this in all outputs of all methods
    {
        for (u32 method = kernelMethod::first; method <= kernelMethod::last; ++method)
            device.kernelMethods[method] = [value](RemoteCall& call) {
                for (const RemoteBuffer& b : call.outputs) std::memset(b.data, &b == &call.outputs[0] ? 0 : value, b.size);
            };
    }
};
using Numbers = std::vector<u32>;

// ---- What travels ----------------------------------------------------------------------------

TEST_F(DspKernels, SendPaddedImages)
{
    EXPECT_EQ(zelMaxu8Q(bytes, 100, 3, 100, other, 100, result, 100), 0u);
    EXPECT_EQ(device.calls.back().scalars, 0x05030200u);
    EXPECT_EQ(sent(), (Numbers{640, 128, 640, 128, 128, 4, 640, 128}));
    zelSubtractu8s16s16Q(bytes, 100, 3, 100, words, 200, 1, wordResult, 200);
    EXPECT_EQ(device.calls.back().scalars, 0x1F030200u);
    EXPECT_EQ(sent(), (Numbers{84, 384, 128, 3, 128, 768, 256, 1, 768, 256}));
    zelElementMultiplys16Q_sat(words, 100, 3, 200, words, 200, 0xFF, wordResult, 200);
    EXPECT_EQ(sent(), (Numbers{1024, 128, 4, 256, 1024, 256, ~0u, 1024, 256}));
    zelImageHistogramEqualizeFixu8QWVE(bytes, 100, 10, 100, result, 100);
    EXPECT_EQ(sent(), (Numbers{1536, 128, 100, 10, 512, 256, 1536, 128}));
    zelNonMaxSuppressionu8Q(bytes, 100, 10, 100, nullptr, 0, 0, 0, result, 100, 10, 100, 3);
    EXPECT_EQ(sent(), (Numbers{58, 1664, 128, 128, 10, 1664, 128}));
    zelNonMaxSuppressions16Q(words, 100, 10, 100, words, 100, 10, 200, wordResult, 100, 10, 100, 5);
    EXPECT_EQ(sent(), (Numbers{65, 3840, 256, 3840, 256, 128, 10, 3840, 256}));
    zelHoughlineMaskImpQ(bytes, 100, 10, 100, result, 60, 5, 60);
    EXPECT_EQ(sent(), (Numbers{45, 1280, 100, 10, 128, 640, 60, 5, 128}));
    s32 gradients[2][1000];
    zelHarrisCornersQ(bytes, 100, 10, 100, 1, 3, 400, gradients[0], gradients[1]);
    EXPECT_EQ(sent(), (Numbers{82, 2048, 100, 10, 128, 1, 3, 16384, 16384, 100, 10, 1024}));
    u32 counts[2][32];
    zelGetCountQ(bytes, 100, 10, 100, counts[0], counts[1], 128, 10, 200);
    EXPECT_EQ(sent(), (Numbers{81, 1280, 128, 128, 10, 28, 128, 128, 10 | 200 << 8}));
}

/// Absolute differences take packed images, without a copy. The CPU takes the others, and those that the DSP fails with.
TEST_F(DspKernels, SendPackedImagesAsTheyAre)
{
    device.serveKernels();
    const auto difference = [&](u32 stride, u32 calls) {
        SCOPED_TRACE(stride);
        device.calls.clear();
        EXPECT_EQ(absDiffu8s16Q(bytes, words, 100, 3, stride / 2, stride, wordResult, stride), 0u);
        EXPECT_EQ(wordResult[stride + 99], std::abs(bytes[stride + 99] - words[stride + 99]));
        EXPECT_EQ(device.calls.size(), calls);
        std::fill(std::begin(result), std::end(result), u8(99));
    };
    difference(200, 1);
    EXPECT_EQ(sent(), (Numbers{300, 600, 100, 3, 100, 200, 600, 200}));
    difference(208, 0);
    device.results = {-1};
    difference(200, 1);
    EXPECT_EQ(absDiffs16Q(words, words + 300, 100, 3, 200, wordResult, 200), 0u);
    EXPECT_EQ(wordResult[299], std::min(std::abs(words[299] - words[599]), 32767));
    EXPECT_EQ(sent(), (Numbers{600, 600, 100, 3, 200, 600, 200}));
}

TEST_F(DspKernels, SendColourPlanes)
{
    const u8* const src = bytes;
    zelColorConvertRGBX2RGB(src, 130, 3, 4, 520, result, 3, 390);
    EXPECT_EQ(sent(), (Numbers{4096, 1024, 3072, 768, 130, 4}));
    zelColorConvertYUYV2NV12(src, 64, 2, 2, 128, result, result + 9000, 1, 2, 64, 64);
    EXPECT_EQ(sent(), (Numbers{36, 1152, 128, 128, 4, 512, 128, 512, 128}));
    zelColorConvertUYVY2NV12(src, 64, 2, 2, 128, result, result + 9000, 1, 2, 64, 64);
    EXPECT_EQ(sent(), (Numbers{38, 1024, 256, 128, 4, 512, 128, 256, 128}));
    zelColorConvertYUYV2IYUV(src, 64, 2, 2, 128, result, result + 9000, result + 18000, 1, 1, 1, 64, 32, 32);
    EXPECT_EQ(sent(), (Numbers{2048, 512, 512, 4, 1024, 256, 256, 128, 256, 128}));
    EXPECT_EQ(zelColorConvertYUYV2IYUV(src, 64, 2, 4, 256, result, result + 9000, result + 18000, 1, 1, 1, 64, 32, 32),
              ZELVI_ERROR_REMOTE_FAILED);
    zelColorConvertNV122RGB(src, 1, 64, src + 9000, 2, 64, 64, 5, result, 3, 192, 0, 0, 1);
    EXPECT_EQ(sent(), (Numbers{33, 2048, 1, 256, 2048, 2, 512, 6144, 3, 768, 64, 5, 0, 0, 1}));
    EXPECT_EQ(zelColorConvertYUYV2NV12(src, 64, 3, 2, 128, result, result + 9000, 1, 2, 64, 64), ZELVI_ERROR_REMOTE_FAILED);
}

TEST_F(DspKernels, SendTensorsWithoutGaps)
{
    const u32 sizes[6] = {50, 2, 1, 1, 1, 1}, strides[6] = {2, 128}, one[6] = {1, 1, 1, 1, 1, 1}, bytesOf50[6] = {1, 64};
    EXPECT_EQ(zelTensorMuls16Q(words, words, sizes, one, sizes, strides, strides, 0, 1, 0, wordResult, strides, 0.25f), 0u);
    EXPECT_EQ(sent(), (Numbers{512, 64, 2, 512, 2, 1, 0, 512, 128}));
    EXPECT_EQ(device.calls.back().method, kernelMethod::tensorMuls16);
    zelTensorMuls16Q(words, words, sizes, one, sizes, strides, strides, 0, 1, 0, wordResult, strides, 1 / 255.f);
    EXPECT_EQ(device.calls.back().method, kernelMethod::tensorMuls16Over255);
    EXPECT_EQ(zelTensorMuls16Q(words, words, sizes, one, sizes, strides, strides, 0, 1, 0, wordResult, strides, 0.3f),
              ZELVI_ERROR_REMOTE_FAILED);

    zelTensorConvertu8s16Q(bytes, bytesOf50, sizes, 1, strides, wordResult, 1.5f, -2);
    EXPECT_EQ(sent(), (Numbers{49, 256, 24, 24, 1, 16384, u32(-3), 0, 1, 24, 512}));
    zelTensorConverts16u8Q(words, strides, sizes, 1, bytesOf50, result, 1.5f, -2);
    EXPECT_EQ(sent(), (Numbers{50, 512, 24, 24, 1, 16384, u32(-768), 1, 24, 256}));
    const u32 many[1] = {130};
    zelTensorTableLookupu8Q(bytes, many, 1, one, other, 256, 0, one, result);
    EXPECT_EQ(sent(), (Numbers{46, 256, 2, 128, 128, 256, 0, 256, 128}));
    EXPECT_EQ(zelTensorTableLookupu8Q(bytes, many, 1, one, other, 130817, 0, one, result), ZELVI_ERROR_REMOTE_FAILED);
}

TEST_F(DspKernels, SendTemplates)
{
    matchtempL1u8s16Q(bytes, 100, 50, 100, other, 10, 10, 10, wordResult);
    EXPECT_EQ(sent(), (Numbers{72, 6528, 128, 100, 10, 10, 10, 10240, 128, 40}));
    EXPECT_EQ(matchtempL1u8s16Q(bytes, 9, 50, 100, other, 10, 10, 10, wordResult), ZELVI_ERROR_REMOTE_FAILED);
}

template <class... A> static s32 callWithNothing(s32 (*method)(u64, A...), u64 handle) { return method(handle, A()...); }

TEST_F(DspKernels, DescribeWhatTheySend)
{
    const auto check = [&](s32 called, u32 number, const char* name) {
        SCOPED_TRACE(name);
        const RemoteCall& call = device.calls.back();
        const MethodRecord& method = *openvxdsp_slim.methods[number];
        EXPECT_EQ(called, 0);
        EXPECT_EQ(call.method, number);
        EXPECT_EQ(call.scalars & 0xFFFFFF, method.scalars);
        EXPECT_EQ(call.values.size(), (u32(method.inputSize) + call.firstArgument() + 3) / 4 * 4);
        EXPECT_EQ(call.outputs[0].size, u32(method.outputSize));
        EXPECT_STREQ(openvxdsp_slim.texts + openvxdsp_slim.names[openvxdsp_slim.namesOfMethods[number]], name);
    };
#define DSP_KERNEL_METHOD(number, method, ...) check(callWithNothing(openvxdsp_##method, cdsp.handle), number, #method);
#include "openvx-dsp/methods.def"
}

// ---- What comes back -------------------------------------------------------------------------

TEST_F(DspKernels, WriteNothingButTheirPixels)
{
    answer(0x55);
    const u32 width = 24, height = 6, stride = 100;
    const auto rows = [&](u32 first, u32 count, u32 row) {
        SCOPED_TRACE(device.calls.back().method);
        for (u64 i = 0; i < 20 * stride; ++i) {
            const u64 y = i / stride, x = i % stride;
            ASSERT_EQ(result[i], y >= first && y < first + count && x < row ? 0x55 : 99) << x << ' ' << y;
        }
        std::fill(std::begin(result), std::end(result), u8(99));
    };
    EXPECT_EQ(zelMinu8Q(bytes, width, height, stride, other, stride, result, stride), 0u);
    rows(0, height, width);
    EXPECT_EQ(zelMultiply255u8s16Q(bytes, width, height, stride, words, stride, 1, wordResult, stride), 0u);
    rows(0, height, 2 * width);
    EXPECT_EQ(zelLBPStd3x3u8Q(bytes, width, height, stride, result, stride), 0u);
    rows(1, height - 2, width);
    EXPECT_EQ(zelLBPStd5x5u8Q(bytes, width, height, stride, result, stride), 0u);
    rows(2, height - 4, width);
    EXPECT_EQ(
        zelNonMaxSuppressionu8Q(bytes, width, height, stride, other, width, height, stride, result, width, height, stride, 5),
        0u);
    rows(0, height, width);
    EXPECT_EQ(zelColorConvertNV122IYUV(bytes, other, width, height, 1, stride, 2, stride, result, result + 8000, result + 16000,
                                       1, 1, 1, stride, stride, stride),
              0u);
    for (u64 plane : {0, 8000, 16000}) EXPECT_EQ(result[plane + width / 2 - 1], 0x55);
    EXPECT_EQ(result[8000 + width / 2], 99);
    std::fill(std::begin(result), std::end(result), u8(99));
    const u32 sizes[6] = {width, height, 1, 1, 1, 1}, strides[6] = {1, stride}, wide[6] = {2, stride};
    EXPECT_EQ(zelTensorConvertu8s16Q(bytes, strides, sizes, 0, wide, wordResult, 1, 0), 0u);
    rows(0, height, 2 * width);
}

TEST_F(DspKernels, WriteNothingAfterAFailure)
{
    answer(0x55);
    device.results = {5};
    EXPECT_EQ(zelMaxu8Q(bytes, 24, 6, 100, other, 100, result, 100), ZELVI_ERROR_REMOTE_FAILED);
    EXPECT_EQ(zelMaxu8Q(nullptr, 24, 6, 100, other, 100, result, 100), ZELVI_ERROR_REMOTE_FAILED);
    EXPECT_EQ(zelGetMinMaxQ(bytes, 24, 5, 100, result, result, 128), ZELVI_ERROR_REMOTE_FAILED);
    device.kernelMethods[kernelMethod::colorConvertRGB2NV12] = [](RemoteCall& call) {
        std::memset(call.outputs[0].data, 7, 1);
    };
    EXPECT_EQ(zelColorConvertRGB2NV12(bytes, 24, 6, 3, 100, result, 1, 100, result + 9000, 2, 100, 0), 7u);
    defaultDSP = 3; // there is none
    EXPECT_EQ(zelMaxu8Q(bytes, 24, 6, 100, other, 100, result, 100), 1u);
    defaultDSP = ZELVI_RDSP_CDSP;
    for (u8 byte : result) ASSERT_EQ(byte, 99);
}

TEST_F(DspKernels, ARestartReplacesTheirOwnChannel)
{
    answer(0x55);
    visionModule[ZELVI_RDSP_CDSP].open();
    const u64 vision = visionModule[ZELVI_RDSP_CDSP].handle, kernels = cdsp.handle;
    device.results = {FakeDsp::restarted, -1}; // the call, the probe
    EXPECT_EQ(zelMaxu8Q(bytes, 24, 6, 100, other, 100, result, 100), ZELVI_ERROR_REMOTE_FAILED);
    EXPECT_EQ(visionModule[ZELVI_RDSP_CDSP].handle, vision);
    EXPECT_NE(cdsp.handle, kernels);
    EXPECT_EQ(zelMaxu8Q(bytes, 24, 6, 100, other, 100, result, 100), 0u);
    visionModule[ZELVI_RDSP_CDSP].close();
}

TEST_F(DspKernels, NormaliseTemplateScores)
{
    const u32 sums[] = {10, 0, 100, 0}, squares[] = {100, 0, 100, 0};
    device.kernelMethods[kernelMethod::matchCorrelationSums] =
        device.kernelMethods[kernelMethod::matchL2Sums] = [&](RemoteCall& call) {
            std::memcpy(call.outputs[1].data, sums, sizeof sums);
            std::memcpy(call.outputs[2].data, squares, sizeof squares);
        };
    u16 scores[4];
    EXPECT_EQ(zelMatchtempCCORRNORMu8s16Q(bytes, 8, 5, 100, other, 4, 4, 4, scores, 4, 1, 0, 2), 0u);
    EXPECT_EQ(std::to_array(scores), (std::array<u16, 4>{16384, 0, 32767, 0}));
    EXPECT_EQ(zelMatchtempL2NORMu8s16Q(bytes, 8, 5, 100, other, 4, 4, 4, scores, 4, 1, 8, 2), 0u);
    EXPECT_EQ(scores[0], 512);
}

TEST_F(DspKernels, AddTensorsWithStrides)
{
    device.kernelMethods[kernelMethod::tensorAdds8] = [](RemoteCall& call) {
        for (u64 i = 0; i < 6; ++i)
            static_cast<u8*>(call.outputs[1].data)[i] =
                u8(static_cast<u8*>(call.inputs[0].data)[i] + static_cast<u8*>(call.inputs[1].data)[i]);
    };
    const s8 matrix[] = {1, 2, 3, 0, 4, 5, 6, 0}, column[] = {10, 20};
    const u32 sizes[6] = {3, 2, 1, 1, 1, 1}, ofColumn[6] = {1, 2, 1, 1, 1, 1}, strides[6] = {1, 4}, down[6] = {0, 1};
    s8 sum[8] = {};
    EXPECT_EQ(zelTensorAdds8Q(matrix, column, sizes, ofColumn, sizes, strides, down, 0, 0, sum, strides), 0u);
    EXPECT_EQ(std::to_array(sum), (std::array<s8, 8>{11, 12, 13, 0, 24, 25, 26, 0}));
}

TEST_F(DspKernels, SendNeighboursForHog)
{
    const u8 image[] = {1, 2, 3, 4, 5, 6};
    std::vector<std::array<u8, 6>> neighbours;
    device.kernelMethods[kernelMethod::hogCell] = [&](RemoteCall& call) {
        for (const RemoteBuffer& b : call.inputs) {
            const auto* p = static_cast<u8*>(b.data);
            neighbours.push_back({p[0], p[1], p[2], p[128], p[129], p[130]});
        }
    };
    testing::internal::CaptureStdout();
    EXPECT_EQ(zelHogCellsImpQ(image, 3, 2, 3, wordResult, wordResult + 100), 0u);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "zelHogCellsImpQ_abstractionLayer\n");
    EXPECT_EQ(neighbours,
              (std::vector<std::array<u8, 6>>{{1, 1, 2, 4, 4, 5}, {2, 3, 3, 5, 6, 6}, {1, 2, 3, 1, 2, 3}, {4, 5, 6, 4, 5, 6}}));
}

TEST_F(DspKernels, AddHogFeatures)
{
    const zelHogParams params{8, 8, 16, 16, 8, 9, 64, 128, 8, 3};
    std::vector<s8> bins(8 * 16 * 9, 1);
    std::vector<s16> magnitudes(8 * 16), features(15 * 7 * 9, 1);
    EXPECT_EQ(zelHogFeaturesQ(bins.data(), magnitudes.data(), 64, 128, &params, features.data()), 0u);
    EXPECT_EQ(sent(), (Numbers{83, 15 * 128, 128, 15, 64, 2, 2, 15 * 256, 256}));
    for (s16 feature : features) EXPECT_EQ(feature, 1 + 4 * 3); // sums of 0: all values reach the threshold
}

TEST_F(DspKernels, LeaveTheirSourcesAfterAStatus)
{
    device.serveKernels();
    device.spoiling = true;
    const u32 sizes[] = {8, 4, 1, 1, 1, 1}, strides[] = {1, 8, 32, 32, 32, 32};
    s8* const tensor = reinterpret_cast<s8*>(result);
    const s8* const operand = reinterpret_cast<s8*>(bytes);
    EXPECT_NE(zelTensorAdds8Q(operand, tensor + 31, sizes, sizes, sizes, strides, strides, 0, 0, tensor, strides), 0u);
    EXPECT_NE(zelMaxu8Q(bytes, 8, 4, 8, result, 8, result + 31, 8), 0u);
    EXPECT_EQ(device.calls.size(), 2u);
    EXPECT_EQ(std::ranges::count(result, 0x55), 0);
    EXPECT_NE(zelMaxu8Q(bytes, 8, 4, 8, result, 8, result + 32, 8), 0u); // behind the source
    EXPECT_EQ(std::ranges::count(result, 0x55), 32);
}

TEST_F(DspKernels, ReadNothingWithoutADsp)
{
    cdsp.close();
    const u32 width = 8192, height = 8192; // far more than there is
    const LaplacianLevel level{width, height, 2 * width, wordResult};
    EXPECT_EQ(zelImageHistogramEqualizeFixu8QWVE(bytes, width, height, width, result, width), ZELVI_ERROR_REMOTE_FAILED);
    EXPECT_EQ(zelLaplacianPyramidu8Q(bytes, width, height, width, 1, &level, result, width / 2, height / 2, width),
              ZELVI_ERROR_REMOTE_FAILED);
    EXPECT_EQ(zelLaplacianReconstructs16Q(words, width / 2, height / 2, width, 1, &level, wordResult, 2 * width),
              ZELVI_ERROR_REMOTE_FAILED);
}

TEST_F(DspKernels, BuildPyramidsThroughRestarts)
{
    // The first method halves the image, the second one gives the level.
    answer(0x55);
    s16 data[3][100 * 50];
    const LaplacianLevel levels[] = {{100, 50, 200, data[0]}, {50, 25, 100, data[1]}, {25, 13, 50, data[2]}};
    device.results = {0, FakeDsp::restarted, 0, 0, FakeDsp::restarted, 0,
                      0, FakeDsp::restarted, 0, 0}; // each time the probe, then the call again
    EXPECT_EQ(zelLaplacianPyramidu8Q(bytes, 100, 50, 100, 3, levels, result, 13, 7, 13), 0u);
    EXPECT_EQ(device.count(kernelMethod::laplacianPyramidu8) + device.count(kernelMethod::upSampleImageu8), 9u);
    EXPECT_EQ(data[2][25 * 13 - 1], 0x5555);
    EXPECT_EQ(result[13 * 7 - 1], 0x55);
    EXPECT_EQ(zelLaplacianPyramidu8Q(bytes, 100, 50, 100, 3, levels + 1, result, 13, 7, 13), ZELVI_ERROR_REMOTE_FAILED);
    EXPECT_EQ(zelLaplacianPyramidu8Q(bytes, 100, 50, 100, 0, nullptr, result, 13, 7, 13), 1u);
    EXPECT_EQ(result[13 * 7 - 1], 0);
}

TEST_F(DspKernels, RebuildImagesFromPyramids)
{
    answer(0x55);
    s16 data[2][100 * 48] = {};
    const LaplacianLevel levels[] = {{100, 48, 200, data[0]}, {50, 24, 100, data[1]}};
    device.results = {0, 0, FakeDsp::restarted, 0, 0}; // the third call, the probe, the call again
    EXPECT_EQ(zelLaplacianReconstructs16Q(words, 25, 12, 50, 2, levels, wordResult, 220), 0u);
    EXPECT_EQ(device.count(kernelMethod::laplacianReconstructs16) + device.count(kernelMethod::reconstructUpSamples16), 5u);
    EXPECT_EQ(sent(), (Numbers{79, 13440, 128, 48, 256, 13440, 13440, 256, 13440, 256}));
    for (u32 i = 0; i < 50 * 220; ++i) ASSERT_EQ(result[i], i < 48 * 220 && i % 220 < 200 ? 0x55 : 99) << i;
    EXPECT_EQ(zelLaplacianReconstructs16Q(words, 25, 13, 50, 2, levels, wordResult, 220), ZELVI_ERROR_REMOTE_FAILED);
}

// ---- The utility service ---------------------------------------------------------------------

TEST_F(DspKernels, TellTheServiceItsAttributes)
{
    EXPECT_EQ(tvk_dsp_init(), 0);
    EXPECT_EQ(tvk_dsp_deinit(), 0);
    ASSERT_EQ(device.serviceCalls.size(), 2u);
    EXPECT_EQ(device.serviceCalls[0].scalars, 0x02020000u);
    EXPECT_EQ(device.serviceCalls[0].words, (Numbers{4, 8, 1000, 9, 500, 10, 12000, 11, 100}));
    EXPECT_EQ(device.serviceCalls[1].scalars, 0x01000000u);
}
