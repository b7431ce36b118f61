// How a vision function reaches the DSP and, when the DSP cannot serve it, the CPU.
#pragma once
#include "vision/rdsp/counts.h"
#include "vision/rdsp/domains.h"
#include "vision/rdsp/elements.h"
#include "vision/rdsp/functions.h"
#include "vision/rdsp/objects.h"
#include <array>

namespace zel::dsp {

using core::InternalRow;
using core::Row;

/// What the CPU runs for a row.
template <class Row> auto* onCpu()
{
    return reinterpret_cast<typename Row::Signature*>(core::word(core::Place<Row>::functions[ZEL_IMPL_SIMDU]));
}

/// A vision function on the DSP behind the handle, or else on the CPU. The attempt answers 0 when the DSP did the work.
template <class Row, class Attempt, class... A> Returned<Row> offload(u64 handle, Attempt attempt, A... arguments)
{
    using R = Returned<Row>;
    std::conditional_t<std::is_void_v<R>, std::nullptr_t, R> returned{};
    const auto judged = [&] {
        const Judgement judgement;
        return attempt(&returned);
    };
    if (withRecovery(handle, judged) != 0) return onCpu<Row>()(arguments...);
    if constexpr (!std::is_void_v<R>) return returned;
}

/// Tells the DSP that it is going to write these levels.
PyramidLevel* invalidated(u64 handle, Levels&& levels, s64 count);

// The client functions that code written by hand calls.
#define DSP_VISION_METHOD(number, function, ...) ZEL_API s32 zelvidsp_##function(u64 handle EACH_ELEMENT(STUB_, __VA_ARGS__));
#include "vision/rdsp/methods.def"

} // namespace zel::dsp
