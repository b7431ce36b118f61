// Which versions of a function a kernel calls.
#include "kernels/kernel_frame.h"
#include "tests/support/objects.h"
#include <gtest/gtest.h>

using namespace tvk::openvx;

static std::vector<contextMode> called;
static u32 failing; // modes, a bit each

static u32 call(contextMode mode)
{
    called.push_back(mode);
    return failing >> mode & 1;
}

TEST(KernelFrame, TriesTheCpuAfterOtherTargets)
{
    const struct {
        contextMode asked;
        u32 failing;
        std::vector<contextMode> called;
        vx_status status;
    } cases[] = {{modeDsp, 0b0010, {modeDsp, modeCpu}, 0},
                 {modeDsp, 0b0011, {modeDsp, modeCpu, modeReference}, 0},
                 {modeCpu, 0b0001, {modeCpu}, 1},
                 {modeReference, 0b1001, {modeReference, modeCpu, modeReference}, 1}};
    for (const auto& c : cases) {
        called.clear();
        failing = c.failing;
        EXPECT_EQ(withFallback(c.asked, call), c.status);
        EXPECT_EQ(called, c.called);
    }
}

TEST(KernelFrame, CallsTheVersionForTheMode)
{
    using Version = u32(int);
    Version* const simd = [](int a) { return u32(a); };
    Version* const dsp = [](int a) { return u32(a + 10); };
    Version* const portable = [](int a) { return u32(a + 20); };
    const auto run = [&](contextMode mode) { return callVersion(mode, simd, dsp, portable, 1); };
    EXPECT_EQ(run(modeCpu), 1u);
    EXPECT_EQ(run(modeDsp), 11u);
    EXPECT_EQ(run(modeGpu), 1u);
    EXPECT_EQ(run(modeReference), 21u);
    EXPECT_EQ(run(contextMode(4)), ZELVI_ERROR_UNSUPPORTED_MODE);
    const u32 domain = std::exchange(defaultDSP, 3); // there is none
    EXPECT_EQ(run(modeDsp), 1u);
    defaultDSP = domain;
}

struct KernelFrameArrays : ObjectsTest {
    static constexpr u32 capacity = 10;
    Array& items = make<Array>(&context, u32{VX_TYPE_UINT32}, std::size_t{capacity});
};

TEST_F(KernelFrameArrays, TryTheCpuAfterAnImpossibleCount)
{
    const auto fill = [](contextMode mode, u32*, u32 room, u32* found) {
        *found = mode == modeDsp ? room + 1 : 3;
        return u32{ZELVI_SUCCESS};
    };
    EXPECT_EQ(fillArray<u32>(modeDsp, items, nullptr, fill), VX_SUCCESS);
    EXPECT_EQ(items.itemCount, 3u);
}

TEST_F(KernelFrameArrays, NeverHoldMoreThanTheyHaveRoomFor)
{
    EXPECT_EQ(publish(VX_SUCCESS, capacity, {nullptr, &items}), VX_SUCCESS);
    EXPECT_EQ(items.itemCount, capacity);
    EXPECT_EQ(publish(VX_SUCCESS, capacity + 1, {nullptr, &items}), VX_FAILURE);
    EXPECT_EQ(items.itemCount, 0u);
}

/// Numbers of the same size would be read without a complaint.
TEST_F(KernelFrameArrays, KeepWholeAndRealNumbersApart)
{
    const auto arrayOf = [&](u32 type) -> Reference& { return make<Array>(&context, type, std::size_t{capacity}); };
    EXPECT_THROW(tvk::openvx::items<f32>(arrayOf(VX_TYPE_UINT32)), Exception);
    EXPECT_THROW(tvk::openvx::items<u32>(arrayOf(VX_TYPE_FLOAT32)), Exception);
    EXPECT_THROW(tvk::openvx::items<vx_coordinates2d_t>(arrayOf(VX_TYPE_COORDINATES2DF)), Exception);
    EXPECT_THROW(tvk::openvx::items<vx_coordinates2df_t>(arrayOf(VX_TYPE_COORDINATES2D)), Exception);
    EXPECT_NE(tvk::openvx::items<s32>(arrayOf(VX_TYPE_UINT32)), nullptr);
    EXPECT_NE(tvk::openvx::items<f32>(arrayOf(u32(context.userStructs.add(sizeof(f32))))), nullptr);
}

TEST_F(KernelFrameArrays, DoNotTakeWordsForBytes)
{
    Image& words = make<Image>(&context, 8u, 4u, S016);
    EXPECT_THROW(view<u8>(words, 8, 4), Exception);
    EXPECT_NE(view<s16>(words, 8, 4).data, nullptr);
}
