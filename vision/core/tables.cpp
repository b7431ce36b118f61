// The tables of functions and slots that rows.h declares, filled from rows.def.
#include "vision/core/row_names.h"
#include "vision/core/rows.h"
#include "vision/core/word.h"
#include "zel/zel_core.h"

#define AS_ANY_FUNCTION(function) reinterpret_cast<zel::core::AnyFunction>(function)

/// A portable implementation's name without its suffix. Some also tell by it that they use fixed-point numbers or one thread.
static constexpr std::string_view withoutSuffix(std::string_view portable)
{
    for (const std::string_view suffix : {"C", "ST", "Fxp"})
        if (portable.ends_with(suffix)) portable.remove_suffix(suffix.size());
    return portable;
}
#define CHECK_NAME(row, function) \
    static_assert(zel::core::isNameOfRow(withoutSuffix(#function), #row), #function " is not the function of " #row);
#define ZEL_ROW(row, portable, simd, mark, function) CHECK_NAME(row, portable) CHECK_NAME(row, function)
#define ZEL_INTERNAL_ROW(row, portable, ...) CHECK_NAME(row, portable)
#include "vision/core/rows.def"

// The tables below list the rows in the order of rows.def, and are read by the rows' numbers.
static constexpr u32 places[] = {
#define ZEL_ROW(row, ...) row,
#define ZEL_NO_ROW(row) row,
#include "vision/core/rows.def"
};
static constexpr u32 internalPlaces[] = {
#define ZEL_INTERNAL_ROW(row, ...) row,
#include "vision/core/rows.def"
};
static constexpr bool areInOrder(const auto& places)
{
    for (u32 i = 0; i < std::size(places); ++i)
        if (places[i] != i) return false;
    return true;
}
static_assert(areInOrder(places) && areInOrder(internalPlaces), "rows.def has to list each number once, in order");

// Until a mode is set, every call runs the portable implementation: it stands in the slots CPU, SIMDU, RDSP and GPU. The slots
// of the three DSPs are empty.
zel::core::AnyFunction zelFuncTable[] = {
#define ZEL_ROW(row, portable, simd, mark, ...)                                                                          \
    AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), AS_ANY_FUNCTION(portable), nullptr, \
        nullptr, nullptr,
#define ZEL_NO_ROW(row) nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
#include "vision/core/rows.def"
};
zel::core::AnyFunction zelInternalFuncTable[] = {
#define ZEL_INTERNAL_ROW(row, portable, simd, mark, ...)                                                                 \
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
#define ZEL_ROW(row, portable, simd, mark, ...) store(table[row * slotCount + slot], AS_ANY_FUNCTION(portable));
#define ZEL_INTERNAL_ROW(row, portable, simd, mark, ...) \
    store(internalTable[row * slotCount + slot], AS_ANY_FUNCTION(portable));
#include "vision/core/rows.def"
}

void uVTable(AnyFunction* table, AnyFunction* internalTable, u32 slot)
{
#define ZEL_ROW(row, portable, simd, mark, ...)                                             \
    if (Simd::mark != Simd::_) store(table[row * slotCount + slot], AS_ANY_FUNCTION(simd)); \
    if (Simd::mark == Simd::N) store(zelIsPresentImpl[row], zelIsPresentImpl[row] | 1 << ZEL_IMPL_EXT_SIMDU);
#define ZEL_INTERNAL_ROW(row, portable, simd, mark, ...) \
    if (Simd::mark != Simd::_) store(internalTable[row * slotCount + slot], AS_ANY_FUNCTION(simd));
#include "vision/core/rows.def"
}

void uVIndex(u32* slots, u32* internalSlots)
{
#define ZEL_ROW(row, portable, simd, mark, ...) \
    if (Simd::mark != Simd::_) store(slots[row], ZEL_IMPL_SIMDU);
#define ZEL_INTERNAL_ROW(row, portable, simd, mark, ...) \
    if (Simd::mark != Simd::_) store(internalSlots[row], ZEL_IMPL_SIMDU);
#include "vision/core/rows.def"
}

} // namespace zel::core
