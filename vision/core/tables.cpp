// The tables of functions and slots that rows.h declares, filled from rows.def.
#include "vision/core/rows.h"
#include "vision/core/word.h"
#include "zel/zel_core.h"
#include "zel/zel_rows.h"

#define AS_ANY_FUNCTION(function) reinterpret_cast<zel::core::AnyFunction>(function)

// Until a mode is set, every call runs the portable implementation: it stands in the slots CPU, SIMDU, RDSP and GPU. The slots
// of the three DSPs are empty.
zel::core::AnyFunction zelFuncTable[] = {
#define ZEL_ROW(number, portable, simd, mark, ...)                                                                       \
    AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), nullptr, \
        nullptr, nullptr,
#define ZEL_NO_ROW(number) nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
#include "vision/core/rows.def"
};
zel::core::AnyFunction zelInternalFuncTable[] = {
#define ZEL_INTERNAL_ROW(number, portable, simd, mark, ...)                                                              \
    AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), nullptr, \
        nullptr, nullptr,
#include "vision/core/rows.def"
};
u32 zelImplTable[zel::core::rowCount], zelInternalImplTable[zel::core::internalRowCount];
u32 zelIsPresentImpl[zel::core::rowCount];
const char* const zelImplChar[] = {"CPU", "SIMDU", "RDSP", "GPU", "ADSP", "CDSP", "MDSP"};
u32 HW_constraint_checks_enable = 1, Dsx_constraint_checks_enable = 1;
u8 libLogPrint = 0;
u32 mode_globalVar = ZELVI_OP_CPU_PERFORMANCE, nZelAvailableProc;

namespace zel::core {

enum class Simd { _, N, n }; // the marks of the rows, which rows.def explains

void uCTable(AnyFunction* table, AnyFunction* internalTable, u32 slot)
{
#define ZEL_ROW(number, portable, simd, mark, ...) store(table[number * slotCount + slot], AS_ANY_FUNCTION(portable));
#define ZEL_INTERNAL_ROW(number, portable, simd, mark, ...) \
    store(internalTable[number * slotCount + slot], AS_ANY_FUNCTION(portable));
#include "vision/core/rows.def"
}

void uVTable(AnyFunction* table, AnyFunction* internalTable, u32 slot)
{
#define ZEL_ROW(number, portable, simd, mark, ...)                                             \
    if (Simd::mark != Simd::_) store(table[number * slotCount + slot], AS_ANY_FUNCTION(simd)); \
    if (Simd::mark == Simd::N) store(zelIsPresentImpl[number], zelIsPresentImpl[number] | 1 << ZEL_IMPL_EXT_SIMDU);
#define ZEL_INTERNAL_ROW(number, portable, simd, mark, ...) \
    if (Simd::mark != Simd::_) store(internalTable[number * slotCount + slot], AS_ANY_FUNCTION(simd));
#include "vision/core/rows.def"
}

void uVIndex(u32* slots, u32* internalSlots)
{
#define ZEL_ROW(number, portable, simd, mark, ...) \
    if (Simd::mark != Simd::_) store(slots[number], ZEL_IMPL_SIMDU);
#define ZEL_INTERNAL_ROW(number, portable, simd, mark, ...) \
    if (Simd::mark != Simd::_) store(internalSlots[number], ZEL_IMPL_SIMDU);
#include "vision/core/rows.def"
}

} // namespace zel::core
