// Pixels of one integer type from those of another. Wider ones are shifted left and keep what fits. Narrower ones are shifted
// right, then wrapped or saturated. Shifts go up to 31.
#pragma once
#include "framework/graph/kernel_record.h"

/// All pairs but u8 and s16: format and type of source and destination, the loop, and the function that takes a mode.
#define DEPTH_WIDENINGS(X)                                              \
    X(U008, u8, U016, u16, zelConvertDepthu8u16V, convertDepthu8u16)    \
    X(U008, u8, U032, u32, zelConvertDepthu8u32V, convertDepthu8u32)    \
    X(U008, u8, S032, s32, zelConvertDepthu8s32V, convertDepthu8s32)    \
    X(U016, u16, U032, u32, zelConvertDepthu16u32V, convertDepthu16u32) \
    X(U016, u16, S032, s32, zelConvertDepthu16s32V, convertDepthu16s32) \
    X(S016, s16, U032, u32, zelConvertDepths16u32V, convertDepths16u32) \
    X(S016, s16, S032, s32, zelConvertDepths16s32V, convertDepths16s32)
#define DEPTH_NARROWINGS(X)                                             \
    X(U016, u16, U008, u8, zelConvertDepthu16u8V, convertDepthu16u8)    \
    X(U032, u32, U008, u8, zelConvertDepthu32u8V, convertDepthu32u8)    \
    X(U032, u32, U016, u16, zelConvertDepthu32u16V, convertDepthu32u16) \
    X(U032, u32, S016, s16, zelConvertDepthu32s16V, convertDepthu32s16) \
    X(S032, s32, U008, u8, zelConvertDepths32u8V, convertDepths32u8)    \
    X(S032, s32, U016, u16, zelConvertDepths32u16V, convertDepths32u16) \
    X(S032, s32, S016, s16, zelConvertDepths32s16V, convertDepths32s16)

#define X(from, S, to, D, loop, function)                                                                   \
    ZEL_API void loop(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, D* dst, u32 dstStride); \
    ZEL_API u32 function(contextMode mode, const S* src, u32 width, u32 height, u32 srcStride, u8 shift, D* dst, u32 dstStride);
DEPTH_WIDENINGS(X)
#undef X
#define X(from, S, to, D, loop, function)                                                                            \
    ZEL_API void loop(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, D* dst, \
                      u32 dstStride);                                                                                \
    ZEL_API u32 function(contextMode mode, const S* src, u32 width, u32 height, u32 srcStride, u8 shift,             \
                         zelConvertPolicy policy, D* dst, u32 dstStride);
DEPTH_NARROWINGS(X)
#undef X

// This pair saturates in both directions.
ZEL_API u32 convertDepthu8s16(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s16* dst,
                              u32 dstStride);
ZEL_API u32 convertDepths16u8(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u8 shift,
                              zelConvertPolicy policy, u8* dst, u32 dstStride);
