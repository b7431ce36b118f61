// The library together with a fake companion library.
#include "platform/properties.h"
#include "tests/support/companion/companion.h"
#include "vision/core/dispatch.h"
#include "vision/core/hardware.h"
#include "vision/core/scratch.h"
#include <cstring>
#include <gtest/gtest.h>

struct Companion : testing::Test {
    Companion() { setProperty("ro.board.platform", "zrd4"); } // only on such boards is it asked for hardware
    ~Companion()
    {
        fake = original;
        setDefaultDSPValue(ZELVI_RDSP_CDSP);
    }

    FakeCompanion& fake = fakeCompanion();
    const FakeCompanion original = fake;
};

TEST_F(Companion, ServesTheModesThatUseIt)
{
    const u8 a = 5, b = 2;
    const struct {
        u32 mode, slot, checks, result;
    } cases[] = {
        {0x80000020, ZEL_IMPL_GPU, 1, 99},  {ZELVI_OP_CPU_PERFORMANCE, ZEL_IMPL_SIMDU, 1, 3}, {7, ZEL_IMPL_CPU, 1, 3},
        {0x80000008, ZEL_IMPL_RDSP, 0, 99}, {ZELVI_OP_PERFORMANCE, ZEL_IMPL_RDSP, 1, 3}, // the picture is too small for it
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        EXPECT_EQ(zelSetOperationMode(zelOperationMode(c.mode)), 0);
        EXPECT_EQ(zelImplTable[ZEL_API_AbsDiffu8], c.slot);
        EXPECT_EQ(zelInternalImplTable[2], c.slot);                        // zelCopy
        EXPECT_EQ(zelImplTable[ZEL_API_AbsDiffs32], std::min(c.slot, 1u)); // it announces a function for this row, but has none
        EXPECT_EQ(HW_constraint_checks_enable, c.checks);
        u8 difference = 0;
        zelAbsDiffu8(&a, &b, 1, 1, 1, &difference, 1);
        EXPECT_EQ(difference, c.result);
    }
}

TEST_F(Companion, FillsTheSlotsOfTheHardwareThatItReports)
{
    const struct {
        u32 domain, hardware, slots;
    } cases[] = {
        {ZELVI_RDSP_ADSP, ZELVIHW_DSP, 1 << ZEL_IMPL_ADSP},
        {ZELVI_RDSP_CDSP, ZELVIHW_DSP | ZELVIHW_GPU, 1 << ZEL_IMPL_CDSP | 1 << ZEL_IMPL_GPU},
        {ZELVI_RDSP_MDSP, ZELVIHW_GPU, 1 << ZEL_IMPL_GPU},
        {3, ZELVIHW_DSP, 0},
    };
    for (const auto& c : cases) {
        fake.hardware = c.hardware;
        fake.filled = 0;
        setDefaultDSPValue(ZELVI_RDSP_DOMAINS(c.domain));
        EXPECT_EQ(zelSetOperationMode(ZELVI_OP_PERFORMANCE), 0);
        EXPECT_EQ(fake.domain, c.domain);
        EXPECT_EQ(fake.filled, c.slots);
        EXPECT_EQ(RDSP_initflag, !!(c.hardware & ZELVIHW_DSP));
        EXPECT_EQ(GPU_initflag, !!(c.hardware & ZELVIHW_GPU));
    }
}

TEST_F(Companion, IsAskedOnlyForModesThatMayUseIt)
{
    fake.hardware = ZELVIHW_DSP;
    const u32 all = ZELVIHW_VENDOR_CPU | ZELVIHW_REMOTE_LIB | ZELVIHW_DSP;
    EXPECT_EQ(zelAvailableHardware(ZELVI_OP_LOW_POWER) & all, all);
    EXPECT_EQ(zelAvailableHardware(zelOperationMode(0x80000008)) & all, all);
    EXPECT_EQ(zelAvailableHardware(ZELVI_OP_CPU_PERFORMANCE) & all, ZELVIHW_VENDOR_CPU);
    EXPECT_EQ(zelAvailableHardware(zelOperationMode(0x80000004)) & all, ZELVIHW_VENDOR_CPU);
}

TEST_F(Companion, NeedsTheSameMajorVersion)
{
    const struct {
        char version[9];
        bool fits;
    } cases[] = {{"1.9.0", true}, {"2.0.0", false}, {"1.9", false}, {"1.2.3456", true}};
    for (const auto& c : cases) {
        std::memcpy(fake.version, c.version, 8);
        EXPECT_EQ(zelCheckRemoteLibSupport(), c.fits) << c.version;
    }
}

TEST_F(Companion, BringsAnAllocatorOnlyWithItsRelease)
{
    static u8 memory[16];
    *fake.allocate = [](u32, u32) -> void* { return memory; };
    zelRemoteLibAvailableHWComponent(ZELVI_OP_PERFORMANCE);
    EXPECT_EQ(zelSharedMemAlloc_, nullptr);

    *fake.release = [](void*) { return 0; };
    zelRemoteLibAvailableHWComponent(ZELVI_OP_PERFORMANCE);
    EXPECT_EQ(zelSharedMemAlloc_, *fake.allocate);
    EXPECT_EQ(zelSharedMemFree_, *fake.release);
    zelSharedMemAlloc_ = nullptr;
    zelSharedMemFree_ = nullptr;
}

TEST_F(Companion, CleansUpWhatItStarted)
{
    fake.hardware = ZELVIHW_GPU;
    zelAvailableHardware(ZELVI_OP_PERFORMANCE);
    zelCleanUp();
    zelCleanUp();
    EXPECT_EQ(fake.cleanUps, 1u);
}

TEST_F(Companion, LendsScratchMemoryUntilTheLastUserEnds)
{
    const auto lends = [&] {
        const zel::Scratch<u32> buffer(100);
        return fake.lent == 1;
    };
    zelMemInit();
    EXPECT_FALSE(lends());
    fake.hardware = ZELVIHW_DSP;
    zelAvailableHardware(ZELVI_OP_PERFORMANCE);
    zelMemInit();
    EXPECT_TRUE(lends());
    EXPECT_EQ(fake.lent, 0u);
    zelMemDeInit();
    EXPECT_TRUE(lends());
    EXPECT_EQ(fake.memoryUsers, 0u); // it knows nothing of the first start
    zelMemDeInit();
    EXPECT_FALSE(lends());

    // Buffers return to where they came from.
    {
        const zel::Scratch<u32> before(100);
        zelMemInit();
        const zel::Scratch<u32> during(100);
        EXPECT_EQ(fake.lent, 1u);
        zelMemDeInit();
    }
    EXPECT_EQ(fake.lent, 0u);

    const auto getScratch = std::exchange(*fake.getScratch, nullptr);
    zelMemInit();
    EXPECT_FALSE(lends()); // all three functions or none
    EXPECT_EQ(fake.memoryUsers, 1u);
    zelMemDeInit();
    *fake.getScratch = getScratch;
    zelCleanUp();
}
