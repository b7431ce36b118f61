// Operating modes, without a companion library.
#include "platform/properties.h"
#include "vision/core/dispatch.h"
#include "vision/core/modes.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <thread>

static auto rowsOn(u32 slot) { return std::count(zelImplTable, std::end(zelImplTable), slot); }
static auto internalRowsOn(u32 slot) { return std::count(zelInternalImplTable, std::end(zelInternalImplTable), slot); }

// The rows that have a SIMD implementation.
static constexpr s32 simdRows = 0
#define ZEL_ROW(row, portable, simd, mark, ...) +(#mark[0] != '_')
#include "vision/core/rows.def"
    ;
static constexpr s32 internalSimdRows = 0
#define ZEL_INTERNAL_ROW(row, portable, simd, mark, ...) +(#mark[0] != '_')
#include "vision/core/rows.def"
    ;

TEST(Modes, OneFunctionMayDiffer) // has to be the first test: no mode is set yet
{
    zelSetFunctionApiToCore(ZEL_API_AbsDiffu8, ZEL_IMPL_EXT_SIMDU);
    EXPECT_EQ(zelImplTable[ZEL_API_AbsDiffu8], 0u);

    zelSetOperationMode(zelOperationMode(0x80000002));
    zelSetFunctionApiToCore(ZEL_API_AbsDiffu8, ZEL_IMPL_EXT_SIMDU);
    EXPECT_EQ(zelImplTable[ZEL_API_AbsDiffu8], 1u);
    for (const auto& [function, kind] :
         {std::pair{u32{ZEL_API_FilterMedian3x3u8}, 1u}, {6u, 2u}, {5u, ~0u}, {zel::core::rowCount, 0u}}) {
        EXPECT_EQ(GetApiToCore(ZEL_API_enum(function), ZEL_IMPL_ext(kind)), 0) << function;
        zelSetFunctionApiToCore(ZEL_API_enum(function), ZEL_IMPL_ext(kind));
    }
    EXPECT_EQ(rowsOn(1), 1);
}

TEST(Modes, ChooseForAllFunctions)
{
    const struct {
        u32 mode;
        s32 result, rows, internalRows;
        u32 checks;
    } cases[] = {
        {ZELVI_OP_CPU_PERFORMANCE, 0, simdRows, internalSimdRows, 1},
        {7, 0, 0, 0, 1},
        {0x80000010, -1, simdRows, internalSimdRows, 1},
        {0x80000002, 0, 0, 0, 1},
        {0x80000008, 0, simdRows, internalSimdRows, 0},
        {ZELVI_OP_PERFORMANCE, 0, simdRows, internalSimdRows, 1}, // there is no companion library
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        EXPECT_EQ(zelSetOperationMode(zelOperationMode(c.mode)), c.result);
        EXPECT_EQ(mode_globalVar, c.mode);
        EXPECT_EQ(rowsOn(1), c.rows);
        EXPECT_EQ(rowsOn(0), s32(zel::core::rowCount) - c.rows);
        EXPECT_EQ(internalRowsOn(1), c.internalRows);
        EXPECT_EQ(internalRowsOn(0), s32(zel::core::internalRowCount) - c.internalRows);
        EXPECT_EQ(HW_constraint_checks_enable, c.checks);
    }
}

TEST(Modes, SwitchTheTrace)
{
    for (const char* value : {"1", "0", "2", static_cast<const char*>(nullptr)}) {
        setProperty("vendor.runtime.zelvi.log", value);
        zelSetOperationMode(ZELVI_OP_PERFORMANCE);
        EXPECT_EQ(libLogPrint, value && *value != '0');
    }
}

TEST(Modes, ChangeWhileFunctionsRun)
{
    std::atomic<bool> running = true;
    std::vector<std::thread> callers, changers;
    for (int i = 0; i < 4; ++i)
        callers.emplace_back([&] {
            const u8 a[] = {5, 1}, b[] = {2, 9};
            while (running) {
                u8 difference[2] = {};
                zelAbsDiffu8(a, b, 2, 1, 0, difference, 0);
                ASSERT_EQ(difference[0] + difference[1], 11);
            }
        });
    for (const u32 mode : {u32{ZELVI_OP_CPU_PERFORMANCE}, 7u})
        changers.emplace_back([=] {
            for (int i = 0; i < 300; ++i) zelSetOperationMode(zelOperationMode(mode));
        });
    changers.emplace_back([] {
        for (int i = 0; i < 300; ++i) zel::core::restoreOperationMode();
    });
    for (std::thread& changer : changers) changer.join();
    running = false;
    for (std::thread& caller : callers) caller.join();
    EXPECT_EQ(rowsOn(1), mode_globalVar == 7 ? 0 : simdRows);
}
