// Shows which slot of its row a call reached, and with what arguments.
#pragma once
#include "vision/core/dispatch.h"
#include <algorithm>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

/// Puts a recorder into every slot of a row and chooses one of them. In the end the row is as it was.
///
///     Recorded<zel::core::Row<ZEL_API_FilterMedian3x3u8>> row(ZEL_IMPL_CDSP);
///     zelFilterMedian3x3u8(src, 184, 144, dst);
///     EXPECT_EQ(row.arguments, std::tuple(src, 184, 144, 184, dst, 184));
template <class Row, class = typename Row::Signature> class Recorded;
template <class Row, class Result, class... Arguments> class Recorded<Row, Result(Arguments...)> {
    using Place = zel::core::Place<Row>;
    static constexpr u32 slotCount = zel::core::slotCount, noSlot = ~0u;

public:
    explicit Recorded(u32 slot) : slot_(std::exchange(Place::slot, slot))
    {
        slots.clear();
        failing = noSlot;
        std::copy_n(Place::functions, slotCount, functions_);
        installRecorders(std::make_index_sequence<slotCount>());
    }
    ~Recorded()
    {
        Place::slot = slot_;
        std::copy_n(functions_, slotCount, Place::functions);
    }

    inline static std::vector<u32> slots;             // called so far
    inline static std::tuple<Arguments...> arguments; // of the last call
    inline static u32 failing;                        // the slot that answers ZELVI_ERROR_REMOTE_FAILED

private:
    template <std::size_t... slot> static void installRecorders(std::index_sequence<slot...>)
    {
        ((Place::functions[slot] = reinterpret_cast<zel::core::AnyFunction>(record<slot>)), ...);
    }
    template <std::size_t slot> static Result record(Arguments... given)
    {
        slots.push_back(slot);
        arguments = {given...};
        if constexpr (!std::is_void_v<Result>)
            return Result(std::uintptr_t(slot == failing ? u32{ZELVI_ERROR_REMOTE_FAILED} : 0));
    }
    u32 slot_;
    zel::core::AnyFunction functions_[slotCount];
};

/// An address for recorded calls, which nobody reads: so many bytes after a multiple of 64.
struct Address {
    u32 value;
    template <class T> operator T*() const { return reinterpret_cast<T*>(std::uintptr_t{value}); }
    template <class T> friend bool operator==(T* given, Address expected) { return given == static_cast<T*>(expected); }
};
constexpr Address at(u32 offset = 0) { return {4096 + offset}; }

/// The slots that a call reaches from slots 0 to 6 of its row, a digit each, or - for a call that is refused. The slots are
/// CPU, SIMDU, RDSP, GPU, ADSP, CDSP, MDSP. One that doesn't take the call leaves it to SIMDU.
template <class Row> std::string reached(auto call)
{
    std::string slots;
    for (u32 slot = 0; slot < zel::core::slotCount; ++slot) {
        Recorded<Row> row(slot);
        call();
        slots += row.slots.empty() ? '-' : char('0' + row.slots[0]);
    }
    return slots;
}
// What most calls reach: whichever slot is in use, or only some of them.
inline constexpr char allSlots[] = "0123456", allButDsps[] = "0113111", allButGpu[] = "0121456", cpuOnly[] = "0111111";
inline constexpr char noSlot[] = "-------"; // the call is refused

template <u32 row> std::string reached(auto call) { return reached<zel::core::Row<row>>(call); }

/// The arguments that a call hands on.
template <class Row> auto passed(auto call)
{
    Recorded<Row> row(ZEL_IMPL_SIMDU);
    call();
    return row.arguments;
}
template <u32 row> auto passed(auto call) { return passed<zel::core::Row<row>>(call); }
