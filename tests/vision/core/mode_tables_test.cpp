// What each operating mode moves to the DSP and the GPU.
#include "platform/properties.h"
#include "tests/support/companion/companion.h"
#include "vision/core/mode_tables.h"
#include "vision/core/remote.h"
#include "vision/rdsp/services.h"
#include "zel/zel_core.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

static constexpr u32 dsp = ZELVIHW_DSP, gpu = ZELVIHW_GPU;

struct ModeTables : testing::Test {
    ModeTables() { setProperty("ro.board.platform", "zrd4"); }
    FakeCompanion& fake = fakeCompanion(); // says which hardware there is
};

/// Tables of a companion library, without functions.
struct Choices {
    std::vector<u32> slots, internalSlots;
    ZEL_FUNC_MANAGER manager = {
        slots.data(), u32(slots.size()), nullptr, internalSlots.data(), u32(internalSlots.size()), nullptr, 7};

    explicit Choices(u32 rows = 506, u32 internalRows = 16) : slots(rows), internalSlots(internalRows) {}
    u32 count(u32 slot) const { return std::count(slots.begin(), slots.end(), slot); }
};

TEST_F(ModeTables, ChooseSlots)
{
    const struct {
        s32 (*choose)(ZEL_FUNC_MANAGER*);
        u32 hardware, rows, slots;
        s32 result;
        u32 onDsp, onGpu;
    } cases[] = {
        {uHWLowPowerModeTable, dsp | gpu, 506, 7, 0, 90, 0},
        {uHWLowPowerModeTable, dsp, 200, 7, 0, 33, 0},
        {uHWLowPowerModeTable, dsp, 506, 5, 1, 0, 0},
        {uHWLowPowerModeTable, gpu, 506, 7, 1, 0, 0},
        {uQCpuOffloadModeTable, dsp | gpu, 506, 7, 0, 141, 0},
        {uHWPerformanceModeTable, dsp | gpu, 506, 7, 0, 36, 9}, // two of the 38 functions for the DSP go to the GPU
        {uHWPerformanceModeTable, gpu, 506, 7, 0, 0, 9},
        {uHWPerformanceModeTable, dsp | gpu, 506, 5, 0, 0, 9},
        {uHWPerformanceModeTable, 0, 506, 7, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Choices choices(c.rows);
        choices.manager.numSlots = c.slots;
        fake.hardware = c.hardware;
        EXPECT_EQ(c.choose(&choices.manager), c.result);
        EXPECT_EQ(choices.count(ZEL_IMPL_CDSP), c.onDsp);
        EXPECT_EQ(choices.count(ZEL_IMPL_GPU), c.onGpu);
        EXPECT_EQ(choices.internalSlots[11] == ZEL_IMPL_CDSP, c.onDsp > 0);
    }
    Choices incomplete(506, 11);
    fake.hardware = dsp;
    EXPECT_EQ(uQCpuOffloadModeTable(&incomplete.manager), 0);
    EXPECT_EQ(incomplete.internalSlots[10], ZEL_IMPL_CDSP);
    incomplete.manager.internalImplTable = nullptr;
    EXPECT_EQ(uHWPerformanceModeTable(&incomplete.manager), 1);
    EXPECT_EQ(uHWLowPowerModeTable(nullptr), 1);
}

static zel::core::AnyFunction& implementation(u32 row, u32 slot) { return zelFuncTable[row * zel::core::slotCount + slot]; }

TEST_F(ModeTables, ChooseNoEmptySlot)
{
    ZEL_FUNC_MANAGER manager = {zelImplTable, 506, zelFuncTable, zelInternalImplTable, 16, zelInternalFuncTable, 7};
    fake.hardware = dsp | gpu;
    implementation(ZEL_API_BoxFilter11x11u8, ZEL_IMPL_CDSP) = abort; // one that the companion library has brought
    EXPECT_EQ(uHWLowPowerModeTable(&manager), 0);
    EXPECT_EQ(implementation(ZEL_API_BoxFilter11x11u8, ZEL_IMPL_CDSP), abort);
    for (u32 row = 0; row < 506; ++row) EXPECT_TRUE(!zelImplTable[row] || implementation(row, zelImplTable[row])) << row;
    EXPECT_EQ(implementation(ZEL_API_AbsDiffVc3u8, ZEL_IMPL_CDSP), implementation(ZEL_API_AbsDiffVc3u8, ZEL_IMPL_SIMDU));
    EXPECT_TRUE(zelInternalFuncTable[7 * 10 + ZEL_IMPL_CDSP]);
}

TEST_F(ModeTables, OfferImplementations)
{
    const struct {
        void (*offer)();
        u32 hardware, count;
    } cases[] = {
        {uHWLowPowerMode, dsp | gpu, 49},    {uQCpuOffloadMode, dsp | gpu, 78}, {uQCpuOffloadMode, gpu, 0},
        {uHWPerformanceMode, dsp | gpu, 20}, {uHWPerformanceMode, dsp, 11},     {uHWPerformanceMode, gpu, 9},
    };
    for (const auto& c : cases) {
        uRNull();
        fake.hardware = c.hardware;
        c.offer();
        u32 count = 0;
#define ZEL_REMOTE(row, pointer) count += pointer != nullptr;
#include "vision/core/remotes.def"
        EXPECT_EQ(count, c.count) << &c - cases;
    }
    fake.hardware = dsp | gpu;
    uHWLowPowerMode();
    uHWPerformanceMode();
    const auto same = [](auto pointer, auto function) { return pointer == reinterpret_cast<zel::core::AnyFunction>(function); };
    EXPECT_TRUE(same(zelFilterMedian3x3u8_v2R_, zelFilterMedian3x3u8Q));
    EXPECT_TRUE(same(zelCornerHarrisu8R_, zelCornerHarrisu8G));
    EXPECT_TRUE(same(probeDsxTimeR_, probeDsxTimeQ));
}
