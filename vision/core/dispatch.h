// What every exported vision function does: take the slot in use for its row, check that the call suits it, and call. A
// function names its row, then the conditions of the slots, then the arguments:
//
//     return ROW(216, DSP(multiple<8>(width)), GPU(aligned<16>(src, dst)))(src, width, height, width, dst, width);
#pragma once
#include "vision/core/rows.h"
#include "vision/core/word.h"
#include "zel/zel.h"
#include <cstdlib>

#define ZEL_INLINE __attribute__((always_inline)) inline

namespace zel::core {

// ---- Conditions ------------------------------------------------------------------------------

/// The largest image that a DSP call does not pay for.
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

// A call that does not meet the condition of its slot runs on the CPU instead. The usual DSP conditions can be switched off.
#define DSP(...) DSP_ALWAYS(!::zel::core::word(HW_constraint_checks_enable) || (__VA_ARGS__))
#define DSP_ALWAYS(...) GATE(::zel::core::dspSlots, ZEL_IMPL_SIMDU, __VA_ARGS__)
#define GPU(...) GATE(::zel::core::gpuSlots, ZEL_IMPL_SIMDU, __VA_ARGS__)
#define ACCEL(...) GATE(::zel::core::dspSlots | ::zel::core::gpuSlots, ZEL_IMPL_SIMDU, __VA_ARGS__)
#define GATE(slots, otherwise, ...) [&](u32 slot) -> u32 { return (slots) >> slot & 1 && !(__VA_ARGS__) ? otherwise : slot; }

inline constexpr u32 simdSlots = 1 << ZEL_IMPL_SIMDU, gpuSlots = 1 << ZEL_IMPL_GPU;
inline constexpr u32 dspSlots = 1 << ZEL_IMPL_RDSP | 1 << ZEL_IMPL_ADSP | 1 << ZEL_IMPL_CDSP | 1 << ZEL_IMPL_MDSP;

/// For arguments that no implementation takes: one line in the log, and no call.
#define REQUIRE(...) \
    if (!(__VA_ARGS__)) return ::zel::core::refused(__func__)

// The lines in the platform's log.
void refused(const char* entry);
void trace(const char* entry, u32 slot);

// ---- Calls -----------------------------------------------------------------------------------

/// Where a row stands in the tables, and how it differs from the others.
template <class Row> struct Place;
template <u32 R> struct Place<Row<R>> {
    static constexpr u32& slot = zelImplTable[R];
    static constexpr AnyFunction* functions = &zelFuncTable[R * slotCount];
    static constexpr bool traced = R != 401;
    static constexpr bool retries = R >= 396 && R != 488;
};
template <u32 R> struct Place<InternalRow<R>> {
    static constexpr u32& slot = zelInternalImplTable[R];
    static constexpr AnyFunction* functions = &zelInternalFuncTable[R * slotCount];
    static constexpr bool traced = R != 10 && R != 11;
    static constexpr bool retries = R == 13 || R == 14;
};

/// A call of a row's function in a slot. Without a trace or a retry it is a jump.
template <class Row> struct Call {
    const char* entry;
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
        for (u32 i = 0; i < call.traceLines; ++i) trace(call.entry, call.slot);
        return run(call.slot, arguments...);
    }
};

template <class Row> ZEL_INLINE Call<Row> choose(const char* entry, const auto&... gates)
{
    u32 slot = word(Place<Row>::slot);
    if (slot >= slotCount) [[unlikely]]
        std::abort();
    ((slot = gates(slot)), ...);
    return {entry, slot};
}

#define ROW(number, ...) ::zel::core::choose<::zel::core::Row<number>>(__func__ __VA_OPT__(, ) __VA_ARGS__)
#define INTERNAL_ROW(number, ...) ::zel::core::choose<::zel::core::InternalRow<number>>(__func__ __VA_OPT__(, ) __VA_ARGS__)
#define FIXED_ROW(number) \
    ::zel::core::Call<::zel::core::Row<number>> { __func__, ZEL_IMPL_SIMDU } // whatever slot is in use

} // namespace zel::core
