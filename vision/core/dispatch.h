// What every exported vision function does: take the slot in use for its row, check that the call suits it, and call. A
// function names its row, then the conditions of the slots, then the arguments:
//
//     return CALL_ROW(ZEL_API_FilterMedian3x3u8, DSP_IF(multiple<8>(width)), GPU_IF(aligned<16>(src, dst)))(
//         src, width, height, width, dst, width);
#pragma once
#include "vision/core/row_names.h"
#include "vision/core/rows.h"
#include "vision/core/word.h"
#include "vision/rdsp/kept_on_cpu.h"
#include "zel/zel.h"
#include <cstdlib>

#define ZEL_INLINE __attribute__((always_inline)) inline

namespace zel::core {

// ---- Conditions ------------------------------------------------------------------------------

/// The pixels of the largest image for which a call of the DSP costs more than it saves.
inline constexpr u64 qcif = 176 * 144;

constexpr u64 area(u32 width, u32 height) { return u64{width} * height; }
template <u32 K> constexpr bool multiple(auto... values) { return ((values % K == 0) && ...); }
template <u32 K> bool aligned(const auto*... pointers)
{
    return ((reinterpret_cast<std::uintptr_t>(pointers) % K == 0) && ...);
}
constexpr bool divides(u32 part, u32 whole) { return part ? whole % part == 0 : whole == 0; }

/// Strides of 0 stand for rows without gaps, of so many elements.
template <class T> constexpr void packedIfZero(u32 elements, auto&... strides)
{
    ((strides = strides ? strides : elements * sizeof(T)), ...);
}

// Sets of slots, a bit each.
inline constexpr u32 simdSlots = 1 << ZEL_IMPL_SIMDU, gpuSlots = 1 << ZEL_IMPL_GPU;
inline constexpr u32 dspSlots = 1 << ZEL_IMPL_RDSP | 1 << ZEL_IMPL_ADSP | 1 << ZEL_IMPL_CDSP | 1 << ZEL_IMPL_MDSP;

/// A gate: these slots take the call only if the condition holds, else it goes to the slot `otherwise`. It is a macro so that
/// the condition is only worked out when one of these slots is in use.
#define SLOTS_IF(slots, otherwise, ...) \
    [&](u32 slot) -> u32 { return (slots) >> slot & 1 && !(__VA_ARGS__) ? otherwise : slot; }

// The usual gates, which leave the other calls to the CPU. zelSetHWFlag can switch off the conditions of DSP_IF, but no others.
#define DSP_IF(...) DSP_STRICTLY_IF(!::zel::core::word(HW_constraint_checks_enable) || (__VA_ARGS__))
#define DSP_STRICTLY_IF(...) SLOTS_IF(::zel::core::dspSlots, ZEL_IMPL_SIMDU, __VA_ARGS__)
#define GPU_IF(...) SLOTS_IF(::zel::core::gpuSlots, ZEL_IMPL_SIMDU, __VA_ARGS__)
#define DSP_OR_GPU_IF(...) SLOTS_IF(::zel::core::dspSlots | ::zel::core::gpuSlots, ZEL_IMPL_SIMDU, __VA_ARGS__)

/// For arguments that no implementation takes: one line in the log, and no call.
#define REFUSE_UNLESS(...) \
    if (!(__VA_ARGS__)) return ::zel::core::refused(__func__)

// The lines in the platform's log.
void refused(const char* entry);
void trace(const char* entry, u32 slot);

// ---- Calls -----------------------------------------------------------------------------------

/// Whether functions of a signature return a status, and so can tell that the DSP has failed. Some return it as a plain number.
template <class> inline constexpr bool returnsStatus = false;
template <class... Parameters> inline constexpr bool returnsStatus<zelStatus(Parameters...)> = true;
template <class... Parameters> inline constexpr bool returnsStatus<s32(Parameters...)> = true;

/// Before this row a number may mean something else, and no call is repeated.
inline constexpr u32 firstRowWithRetries = ZEL_API_AddScalarf32;

/// Where a row stands in the tables, and how it differs from the others. `traced`: its calls show in the log while libLogPrint
/// is set. `retries`: when its function answers ZELVI_ERROR_REMOTE_FAILED, the CPU gets the call.
template <class Row> struct Place;
template <u32 R> struct Place<Row<R>> {
    static constexpr u32& slot = zelImplTable[R];
    static constexpr AnyFunction* functions = &zelFuncTable[R * slotCount];
    static constexpr bool traced = R != ZEL_API_CrossProduct3x1f32;
    static constexpr bool retries =
        R >= firstRowWithRetries && returnsStatus<typename Row<R>::Signature> && R != ZEL_API_ImageIntensityStats_v2;
};
template <u32 R> struct Place<InternalRow<R>> {
    static constexpr u32& slot = zelInternalImplTable[R];
    static constexpr AnyFunction* functions = &zelInternalFuncTable[R * slotCount];
    static constexpr bool traced = R != ZEL_INTERNAL_probeDsxTime && R != ZEL_INTERNAL_RegisterBuf;
    static constexpr bool retries = R == ZEL_INTERNAL_ExtractHOGu16 || R == ZEL_INTERNAL_HOGInit;
};

/// A call of a row's function in a slot. Without a trace or a retry it is a jump.
template <class Row> struct Call {
    EntryOf<Row> entry;
    u32 slot;
    u32 traceLines = Place<Row>::traced;

    ZEL_INLINE Call traceTwiceIf(bool condition) const { return {entry, slot, condition ? 2u : 1u}; }

    template <class... Arguments> ZEL_INLINE auto operator()(Arguments... arguments) const
    {
        if (traceLines && word(libLogPrint)) [[unlikely]]
            return traced(*this, arguments...);
        return run(slot, arguments...);
    }

private:
    template <class... Arguments> static ZEL_INLINE auto run(u32 slot, Arguments... arguments)
    {
        using Function = typename Row::Signature*;
        const auto function = [](u32 index) { return reinterpret_cast<Function>(word(Place<Row>::functions[index])); };
        if constexpr (Place<Row>::retries) {
            const auto status = function(slot)(arguments...);
            return u32(status) == ZELVI_ERROR_REMOTE_FAILED ? function(ZEL_IMPL_SIMDU)(arguments...) : status;
        } else {
            return function(slot)(arguments...);
        }
    }
    template <class... Arguments> [[gnu::noinline, gnu::cold]] static auto traced(Call call, Arguments... arguments)
    {
        for (u32 i = 0; i < call.traceLines; ++i) trace(call.entry.name, call.slot);
        return run(call.slot, arguments...);
    }
};

/// The call for the slot in use, after each gate in turn has had its say. What the DSP does wrongly needs no gate.
template <class Row> ZEL_INLINE Call<Row> choose(EntryOf<Row> entry, const auto&... gates)
{
    u32 slot = word(Place<Row>::slot);
    if (slot >= slotCount) [[unlikely]]
        std::abort();
    if (dsp::isKeptOnCpu<Row> && dspSlots >> slot & 1) slot = ZEL_IMPL_SIMDU;
    ((slot = gates(slot)), ...);
    return {entry, slot};
}

// Each takes the name of a row and its gates, and gives what is then called with the arguments. They are macros for the sake of
// __func__, the name of the entry point: it has to suit the row, and stands in the log.
#define CALL_ROW(row, ...) ::zel::core::choose<::zel::core::Row<row>>(__func__ __VA_OPT__(, ) __VA_ARGS__)
#define CALL_INTERNAL_ROW(row, ...) ::zel::core::choose<::zel::core::InternalRow<row>>(__func__ __VA_OPT__(, ) __VA_ARGS__)
/// Whatever slot is in use.
#define CALL_SIMD_OF_ROW(row) \
    ::zel::core::Call<::zel::core::Row<row>> { __func__, ZEL_IMPL_SIMDU }

} // namespace zel::core
