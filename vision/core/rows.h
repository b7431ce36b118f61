// The functions of rows.def and the tables through which calls reach them.
#pragma once
#include "platform/types.h"
#include "zel/zel.h"

/// The rows of the internal table, in its order. zel_rows.h names those of the function table.
enum ZEL_INTERNAL_enum : u32 {
    ZEL_INTERNAL_ColorRGB888ToRGB565Rotate180u8,
    ZEL_INTERNAL_ColorYUV420toRGB565u8Rotate180,
    ZEL_INTERNAL_Copy,
    ZEL_INTERNAL_ImageGradientScharrInterleaveds16,
    ZEL_INTERNAL_MserSplitExtu8,
    ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32,
    ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32_v2,
    ZEL_INTERNAL_SumOfAbsoluteDiff16x16u8,
    ZEL_INTERNAL_SumOfAbsoluteDiff8x8u8,
    ZEL_INTERNAL_SumOfAbsoluteDiffs16x16u8,
    ZEL_INTERNAL_probeDsxTime,
    ZEL_INTERNAL_RegisterBuf,
    ZEL_INTERNAL_FilterConvSepMxNs16,
    ZEL_INTERNAL_ExtractHOGu16,
    ZEL_INTERNAL_HOGInit,
    ZEL_INTERNAL_HOGDeInit,
};

namespace zel::core {

// How many rows each table has.
inline constexpr u32 rowCount = 0
#define ZEL_ROW(...) +1
#define ZEL_NO_ROW(...) +1
#include "vision/core/rows.def"
    ;
inline constexpr u32 internalRowCount = 0
#define ZEL_INTERNAL_ROW(...) +1
#include "vision/core/rows.def"
    ;
inline constexpr u32 slotCount = ZEL_IMPL_MDSP + 1;

/// Any implementation. To be cast to its row's signature before a call.
using AnyFunction = void (*)();

/// A row of the function table, and one of the internal table. Holds its name and the Signature of its functions.
template <u32 row> struct Row;
template <u32 row> struct InternalRow;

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
#define ZEL_ROW(row, portable, simd, mark, function) \
    template <> struct zel::core::Row<row> {         \
        using Signature = decltype(function);        \
        static constexpr const char* name = #row;    \
    };                                               \
    ZEL_API zel::core::Row<row>::Signature portable, simd;
#define ZEL_INTERNAL_ROW(row, portable, simd, mark, ...) \
    template <> struct zel::core::InternalRow<row> {     \
        using Signature = __VA_ARGS__;                   \
        static constexpr const char* name = #row;        \
    };                                                   \
    ZEL_API zel::core::InternalRow<row>::Signature portable, simd;
#include "vision/core/rows.def"
