#include "framework/base/lent_memory.h"
#include "platform/lasting.h"
#include <algorithm>
#include <map>
#include <mutex>

namespace tvk::openvx {

namespace {

struct LentMemory {
    std::mutex mutex;
    std::map<std::pair<const Buffer*, const u8*>, const u8*> ends; // by the object and the begin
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
    lent.ends.insert_or_assign({&object, begin}, end);
}

bool hasLent(const Buffer& object) noexcept
{
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    const auto entry = lent.ends.lower_bound({&object, nullptr});
    return entry != lent.ends.end() && entry->first.first == &object;
}

void takeBack(const Buffer& object) noexcept
{
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    auto entry = lent.ends.lower_bound({&object, nullptr});
    while (entry != lent.ends.end() && entry->first.first == &object) entry = lent.ends.erase(entry);
}

bool isOfProgram(const void* pointer) noexcept
{
    if (!pointer) return false;
    LentMemory& lent = lentMemory();
    const std::lock_guard lock(lent.mutex);
    return std::ranges::none_of(lent.ends, [=](const auto& entry) {
        const auto& [start, end] = entry;
        return start.second <= pointer && pointer < end;
    });
}

} // namespace tvk::openvx
