// Searches for stable regions that say whether they use threads.
#pragma once
#include "vision/core/helpers.h"
#include "vision/core/rows.h"

namespace zel {

/// The function of a row that takes `threads` last, 0 or 1, and returns a status: 1 for complete results.
template <class Signature> struct Threaded;
template <class Result, class... Arguments> struct Threaded<Result(Arguments...)> {
    using Type = s32(Arguments..., u32 threads);
};

} // namespace zel

ZEL_API zel::Threaded<zel::core::Row<ZEL_API_Mseru8>::Signature>::Type privateMseru8FxpC;       // 2: some regions are left out
ZEL_API zel::Threaded<zel::core::Row<ZEL_API_MserExtu8>::Signature>::Type privateMserExtu8FxpC; // the same
ZEL_API zel::Threaded<zel::core::Row<ZEL_API_Mseru8_v2>::Signature>::Type privateMseru8_v2C, privateMserNN8u8C;
ZEL_API zel::Threaded<zel::core::Row<ZEL_API_MserExtu8_v2>::Signature>::Type privateMserExtu8_v2C, privateMserExtNN8u8C;
ZEL_API zel::Threaded<zel::core::Row<ZEL_API_MserExtu8_v3>::Signature>::Type privateMserExtu8_v3C;
ZEL_API zel::Threaded<zel::core::InternalRow<ZEL_INTERNAL_MserSplitExtu8>::Signature>::Type privateMserExtu8_splitC;
