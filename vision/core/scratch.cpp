// The pool behind Scratch. A request never waits for another thread: it takes the free slot that fits it best, which keeps its
// block for the next request.
#include "vision/core/scratch.h"
#include "platform/lasting.h"
#include "vision/core/companion.h"
#include "vision/core/hardware.h"
#include "vision/core/scratch_exit.h"
#include "zel/zel_core.h"
#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <mutex>
#include <utility>

using namespace zel::core;

// ---- Refusals --------------------------------------------------------------------------------

static thread_local unsigned refusals; // a count, so that watches can be nested

void zel::noteNoMemory() noexcept { ++refusals; }
zel::MemoryWatch::MemoryWatch() noexcept : refusalsBefore_(refusals) {}
bool zel::MemoryWatch::sawRefusal() const noexcept { return refusals != refusalsBefore_; }
void zel::MemoryWatch::forgive() const noexcept { refusals = refusalsBefore_; }

// ---- The pool --------------------------------------------------------------------------------

namespace {

/// The kinds of buffers: in the block of a slot, or straight from the heap.
constexpr u64 pooled = 0xCDCDCDCD, plain = 0xABABABAB;

/// Stands in front of every buffer.
struct Header {
    u64 kind;
    void* owner; // a slot for a pooled buffer, the heap block to free for a plain one
};
Header& headerOf(void* buffer) { return static_cast<Header*>(buffer)[-1]; }

void* newPlainBuffer(std::size_t bytes, std::size_t alignment)
{
    const std::size_t extra = sizeof(Header) + alignment - 1;
    void* block = bytes <= SIZE_MAX - extra ? std::malloc(bytes + extra) : nullptr;
    if (!block) return nullptr;
    void* buffer = static_cast<u8*>(block) + extra;
    buffer = static_cast<u8*>(buffer) - reinterpret_cast<std::uintptr_t>(buffer) % alignment;
    headerOf(buffer) = {plain, block};
    return buffer;
}

/// Belongs to whoever turns `busy` from 0 to 1.
struct alignas(64) Slot {
    std::atomic<u32> busy;
    void *block, *buffer;
    u32 smallRequests;                 // in a row that need less than half of the block
    std::atomic<std::size_t> capacity; // bytes; others look at it while they choose a slot

    bool take() { return !busy.load(std::memory_order_relaxed) && !busy.exchange(1); }
    void takeWhenFree()
    {
        while (busy.exchange(1)) busy.wait(1);
    }
    void giveBack()
    {
        busy.store(0);
        busy.notify_one();
    }

    /// How badly the block suits a request. One that is up to 16 times too large is better than one that has to grow. So small
    /// requests leave the large blocks alone, and not every block grows to the largest request of all.
    std::size_t misfit(std::size_t bytes) const
    {
        const std::size_t has = capacity.load(std::memory_order_relaxed);
        return has >= bytes ? has - bytes : 16 * bytes - has;
    }

    /// The buffer, after a change of the block if it doesn't suit. Null, and no change, when there is no memory.
    ///
    /// A block shrinks when many requests in a row need less than half of it. Otherwise all would grow in time: small requests
    /// take large blocks while no others are free, and large requests then make more. Without memory for a smaller block, the
    /// large one serves.
    void* fit(std::size_t bytes, std::size_t alignment)
    {
        constexpr u32 requestsToShrink = 16;
        const bool serves = buffer && capacity >= bytes && reinterpret_cast<std::uintptr_t>(buffer) % alignment == 0;
        smallRequests = bytes < capacity / 2 ? smallRequests + 1 : 0;
        if (serves && smallRequests < requestsToShrink) return buffer;
        void* fresh = newPlainBuffer(bytes, alignment);
        if (!fresh) return serves ? buffer : nullptr;
        std::free(block);
        block = headerOf(fresh).owner;
        headerOf(fresh) = {pooled, this};
        capacity = bytes;
        smallRequests = 0;
        return buffer = fresh;
    }
};

Slot slots[32];
std::atomic<bool> active; // while it is not, buffers are plain

/// Null when all are in use.
Slot* takeBestSlot(std::size_t bytes)
{
    for (;;) {
        Slot* best = nullptr;
        std::size_t leastMisfit = SIZE_MAX;
        for (Slot& slot : slots) {
            const std::size_t misfit = slot.misfit(bytes);
            if (slot.busy.load(std::memory_order_relaxed) || misfit >= leastMisfit) continue;
            best = &slot;
            leastMisfit = misfit;
            if (misfit == 0) break; // none fits better
        }
        if (!best || best->take()) return best; // otherwise another thread was faster
    }
}

void* getAligned(std::size_t bytes, std::size_t alignment)
{
    if (!std::has_single_bit(alignment)) alignment = 1;
    if (!active) return newPlainBuffer(bytes, alignment);
    Slot* const slot = takeBestSlot(bytes);
    if (!slot) return nullptr;
    const bool usable = active; // the pool may have stopped just now
    void* buffer = usable ? slot->fit(bytes, alignment) : newPlainBuffer(bytes, alignment);
    if (!usable || !buffer) slot->giveBack();
    return buffer;
}

void* getUnaligned(std::size_t bytes) { return getAligned(bytes, 1); }

void release(void* buffer)
{
    if (!buffer) return;
    const Header header = headerOf(buffer);
    if (header.kind == pooled) static_cast<Slot*>(header.owner)->giveBack();
    if (header.kind == plain) std::free(header.owner);
}

/// What the end of the pool does about buffers that are out.
enum class Lent { await, leave };

void stopPool(Lent lent)
{
    active = false;
    for (Slot& slot : slots) {
        if (lent == Lent::await) slot.takeWhenFree();
        else if (!slot.take()) continue;
        std::free(std::exchange(slot.block, nullptr));
        slot.buffer = nullptr;
        slot.capacity = 0;
        slot.giveBack();
    }
}

// ---- Start and end ---------------------------------------------------------------------------

Lasting<std::mutex> mutex; // for what follows
u32 users;

/// The companion library, from the first start that finds the DSP or the GPU in use until the last end.
struct {
    void* library;
    void (*start)(), (*stop)();
    u32 starts;
} companion;

void useFunctions(decltype(getAligned)* aligned, decltype(getUnaligned)* unaligned, decltype(release)* giveBack)
{
    store(zelGetScratchBufferAligned_, aligned);
    store(zelGetScratchBufferUnaligned_, unaligned);
    store(zelReleaseScratchBuffer_, giveBack);
}

void openCompanion()
{
    void* library = companion.library = dlopen("libzelviopt.so", RTLD_NOW);
    if (!library) return;
    companion.start = find<void()>(library, "zelMemInit");
    companion.stop = find<void()>(library, "zelMemDeInit");

    // A buffer has to return to the library that it came from, so these are taken together, and while no slot is in use.
    const auto aligned = find<decltype(getAligned)*>(library, "zelGetScratchBufferAligned_");
    const auto unaligned = find<decltype(getUnaligned)*>(library, "zelGetScratchBufferUnaligned_");
    const auto giveBack = find<decltype(release)*>(library, "zelReleaseScratchBuffer_");
    if (!aligned || !*aligned || !unaligned || !*unaligned || !giveBack || !*giveBack) return;
    stopPool(Lent::await);
    useFunctions(*aligned, *unaligned, *giveBack);
}

/// The caller holds the mutex.
void removeUser(Lent lent)
{
    if (!users) return;
    if (companion.starts) {
        companion.stop();
        --companion.starts;
    }
    if (--users) return;
    useFunctions(getAligned, getUnaligned, release);
    stopPool(lent);
    if (companion.library) dlclose(companion.library);
    companion = {};
}

} // namespace

void* (*zelGetScratchBufferAligned_)(size_t, size_t) = getAligned;
void* (*zelGetScratchBufferUnaligned_)(size_t) = getUnaligned;
void (*zelReleaseScratchBuffer_)(void*) = release;

void zelMemInit()
{
    const std::lock_guard lock(mutex.value);
    if (word(RDSP_initflag) || word(GPU_initflag)) {
        if (!companion.library) openCompanion();
        if (companion.start && companion.stop) {
            companion.start();
            ++companion.starts;
        }
    }
    active = word(zelGetScratchBufferAligned_) == getAligned;
    ++users;
}

void zelMemDeInit()
{
    const std::lock_guard lock(mutex.value);
    removeUser(Lent::await);
}

void zel::core::leavePoolAtExit()
{
    const std::unique_lock lock(mutex.value, std::try_to_lock);
    if (lock) removeUser(Lent::leave);
}

void zelMemInitPreAlloc(u32 bytes)
{
    zelMemInit();
    if (!bytes) return;
    constexpr u32 largestFrame = 3840 * 2160 * 4;
    bytes = std::min(bytes, largestFrame);
    void* buffer = word(zelGetScratchBufferAligned_)(bytes, 16);
    if (buffer) std::memset(buffer, 0, bytes);
    word(zelReleaseScratchBuffer_)(buffer);
}
