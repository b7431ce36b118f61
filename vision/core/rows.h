// The functions of rows.def and the tables through which calls reach them.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

namespace zel::core {

inline constexpr u32 rowCount = 506, internalRowCount = 16, slotCount = ZEL_IMPL_MDSP + 1;

/// Any implementation. To be cast to its row's signature before a call.
using AnyFunction = void (*)();

/// A row of the function table, and one of the internal table. Holds the Signature of its functions.
template <u32 number> struct Row;
template <u32 number> struct InternalRow;

/// Fills a slot of every row with the portable implementations.
void uCTable(AnyFunction* table, AnyFunction* internalTable, u32 slot);
/// Fills a slot with the SIMD implementations, where a row has one.
void uVTable(AnyFunction* table, AnyFunction* internalTable, u32 slot);
/// Chooses the SIMD slot for the rows that have such an implementation.
void uVIndex(u32* slots, u32* internalSlots);
/// Make the inner routines of functions portable, or SIMD code where there is some.
void uCHelper();
void uVHelper();

} // namespace zel::core

// The function tables hold an implementation for each row and slot, the others the slot in use for each row.
ZEL_API zel::core::AnyFunction zelFuncTable[zel::core::rowCount * zel::core::slotCount];
ZEL_API zel::core::AnyFunction zelInternalFuncTable[zel::core::internalRowCount * zel::core::slotCount];
ZEL_API u32 zelImplTable[zel::core::rowCount];
ZEL_API u32 zelInternalImplTable[zel::core::internalRowCount];

ZEL_API u32 zelIsPresentImpl[zel::core::rowCount];           // the implementations that a caller may ask for, a bit each
ZEL_API const char* const zelImplChar[zel::core::slotCount]; // the names of the slots
ZEL_API u32 HW_constraint_checks_enable;                     // 0: DSP slots take every call
ZEL_API u32 Dsx_constraint_checks_enable;                    // the same for the layer below them
ZEL_API u32 mode_globalVar;                                  // the operating mode that was set last
ZEL_API u32 nZelAvailableProc;                               // the number of processors in use

/// The tables, as the companion library gets them to write into.
struct ZEL_FUNC_MANAGER {
    u32* implTable;
    u32 numFunctions;
    zel::core::AnyFunction* funcTable;
    u32* internalImplTable;
    u32 numInternalFunctions;
    zel::core::AnyFunction* internalFuncTable;
    u32 numSlots; // of each row
};

// Not public, but arguments of rows.
enum dsxProfileCommand : u32 {};

// Declares all implementations with the signature of their row, so that a definition with another one does not compile.
#define ZEL_ROW(number, portable, simd, mark, ...) \
    template <> struct zel::core::Row<number> {    \
        using Signature = __VA_ARGS__;             \
    };                                             \
    ZEL_API zel::core::Row<number>::Signature portable, simd;
#define ZEL_INTERNAL_ROW(number, portable, simd, mark, ...) \
    template <> struct zel::core::InternalRow<number> {     \
        using Signature = __VA_ARGS__;                      \
    };                                                      \
    ZEL_API zel::core::InternalRow<number>::Signature portable, simd;
#include "vision/core/rows.def"
