// Pixels of one integer type from those of another. Wider ones are shifted left and keep what fits. Narrower ones are shifted
// right, then wrapped or saturated. Shifts go up to 31.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

namespace zel {

template <class S, class D>
using DepthWidening = void(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, D* dst, u32 dstStride);
template <class S, class D>
using DepthNarrowing = void(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, D* dst,
                            u32 dstStride);

} // namespace zel

// All pairs but u8 and s16, which the vision library has.
ZEL_API zel::DepthWidening<u8, u16> zelConvertDepthu8u16V;
ZEL_API zel::DepthWidening<u8, u32> zelConvertDepthu8u32V;
ZEL_API zel::DepthWidening<u8, s32> zelConvertDepthu8s32V;
ZEL_API zel::DepthWidening<u16, u32> zelConvertDepthu16u32V;
ZEL_API zel::DepthWidening<u16, s32> zelConvertDepthu16s32V;
ZEL_API zel::DepthWidening<s16, u32> zelConvertDepths16u32V;
ZEL_API zel::DepthWidening<s16, s32> zelConvertDepths16s32V;

ZEL_API zel::DepthNarrowing<u16, u8> zelConvertDepthu16u8V;
ZEL_API zel::DepthNarrowing<u32, u8> zelConvertDepthu32u8V;
ZEL_API zel::DepthNarrowing<u32, u16> zelConvertDepthu32u16V;
ZEL_API zel::DepthNarrowing<u32, s16> zelConvertDepthu32s16V;
ZEL_API zel::DepthNarrowing<s32, u8> zelConvertDepths32u8V;
ZEL_API zel::DepthNarrowing<s32, u16> zelConvertDepths32u16V;
ZEL_API zel::DepthNarrowing<s32, s16> zelConvertDepths32s16V;
