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

ZEL_API zel::Threaded<zel::core::Row<320>::Signature>::Type privateMseru8FxpC;    // 2: some regions are left out
ZEL_API zel::Threaded<zel::core::Row<313>::Signature>::Type privateMserExtu8FxpC; // the same
ZEL_API zel::Threaded<zel::core::Row<321>::Signature>::Type privateMseru8_v2C, privateMserNN8u8C;
ZEL_API zel::Threaded<zel::core::Row<314>::Signature>::Type privateMserExtu8_v2C, privateMserExtNN8u8C;
ZEL_API zel::Threaded<zel::core::Row<315>::Signature>::Type privateMserExtu8_v3C;
ZEL_API zel::Threaded<zel::core::InternalRow<4>::Signature>::Type privateMserExtu8_splitC;
