#include "framework/base/lent_memory.h"
#include "framework/base/buffer.h"
#include "platform/lasting.h"
#include <algorithm>
#include <map>
#include <mutex>
#include <ranges>

namespace tvk::openvx {

namespace {

struct Loan {
    const u8* end = nullptr;
    u32 open = 0; // maps and accesses that the program has not ended
};

struct LentMemory {
    std::mutex mutex;
    std::map<std::pair<const Buffer*, const u8*>, Loan> loans; // by the object and the begin

    /// Those of an object. Each of its maps lends the same ones.
    auto of(const Buffer& object)
    {
        return std::ranges::subrange(loans.lower_bound({&object, nullptr}), loans.lower_bound({&object + 1, nullptr}));
    }
};

} // namespace

static LentMemory& lentMemory()
{
    static Lasting<LentMemory> memory;
    return memory.value;
}

void lend(const Buffer& object, const u8* begin, const u8* end)
{
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    Loan& loan = lent.loans[{&object, begin}];
    loan.end = end;
    ++loan.open;
}

void endLoan(const Buffer& object) noexcept
{
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    for (auto& [place, loan] : lent.of(object))
        if (loan.open > 0) --loan.open; // some programs end more than they have begun
}

bool hasOpenLoan(const Buffer& object) noexcept
{
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    return std::ranges::any_of(lent.of(object), [](const auto& entry) { return entry.second.open > 0; });
}

void takeBack(const Buffer& object) noexcept
{
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    const auto loans = lent.of(object);
    lent.loans.erase(loans.begin(), loans.end());
}

bool isOfProgram(const void* pointer, const Buffer& object) noexcept
{
    if (!pointer) return false;
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    const auto hasIt = [=](const auto& entry) {
        const auto& [start, loan] = entry;
        return start.second <= pointer && pointer < loan.end;
    };
    return std::ranges::none_of(lent.of(object), hasIt) && std::ranges::none_of(lent.loans, hasIt);
}

} // namespace tvk::openvx
