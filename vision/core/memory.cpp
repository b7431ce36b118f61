// The memory that applications get for their images: aligned, and shared with the DSP or the GPU where that is possible.
#include "platform/lasting.h"
#include "vision/core/installed_memory.h"
#include "vision/core/remote.h"
#include "vision/core/word.h"
#include "zel/zel_core.h"
#include <bit>
#include <cstdlib>
#include <cstring>
#include <map>
#include <mutex>
#include <new>

using namespace zel::core;

// ---- Aligned memory --------------------------------------------------------------------------

// The byte in front of the memory says how far that is from the start of its block, at least 2. Where a byte may not hold the
// distance, it is `isFar`, and the distance stands in front of it. Programs may free a block by this byte themselves, which
// they couldn't with memory from posix_memalign.
static constexpr u8 isFar = 1;
static constexpr std::size_t farthestForByte = 128; // alignment

void* zelMemAlign(std::size_t bytes, std::size_t alignment)
{
    const bool needsWord = alignment > farthestForByte;
    const std::size_t room = alignment + 1 + (needsWord ? sizeof(std::size_t) : 0);
    if (!std::has_single_bit(alignment) || bytes > SIZE_MAX - room) return nullptr;
    auto* block = static_cast<u8*>(std::malloc(bytes + room));
    if (!block) return nullptr;
    u8* memory = block + room - reinterpret_cast<std::uintptr_t>(block + room) % alignment;
    const std::size_t distance = memory - block;
    memory[-1] = needsWord ? isFar : u8(distance);
    if (needsWord) std::memcpy(memory - 1 - sizeof distance, &distance, sizeof distance);
    return memory;
}

void zelMemAlignFree(void* memory)
{
    if (!memory) return;
    u8* const bytes = static_cast<u8*>(memory);
    std::size_t distance = bytes[-1];
    if (distance == isFar) std::memcpy(&distance, bytes - 1 - sizeof distance, sizeof distance);
    std::free(bytes - distance);
}

// ---- Memory for images -----------------------------------------------------------------------

void* (*zelSharedMemAlloc_)(u32, u32);
int (*zelSharedMemFree_)(void*);
void* (**ppzelSharedMemAlloc)(u32, u32) = &zelSharedMemAlloc_;
int (**ppzelSharedMemFree)(void*) = &zelSharedMemFree_;

using Release = int(void*);

static int releaseAligned(void* memory)
{
    zelMemAlignFree(memory);
    return 0;
}

namespace {

/// Who takes back the memory that is in use. Allocators may come and go meanwhile.
class Owners {
public:
    /// Returns the memory; null, and the memory to its owner, when this can't be noted.
    void* add(void* memory, Release* release) noexcept
    try {
        const std::lock_guard lock(mutex_);
        releases_.insert_or_assign(memory, release);
        return memory;
    } catch (const std::bad_alloc&) {
        release(memory);
        return nullptr;
    }
    /// Null for memory that is unknown here, such as what zelMemAlign has given.
    Release* remove(void* memory) noexcept
    {
        const std::lock_guard lock(mutex_);
        const auto found = releases_.extract(memory);
        return found ? found.mapped() : nullptr;
    }

private:
    std::mutex mutex_;
    std::map<void*, Release*> releases_;
};

} // namespace

static Owners& owners()
{
    static Lasting<Owners> all;
    return all.value;
}

void* zel::core::allocateInstalled(u32 bytes, u32 alignment)
{
    const auto allocate = word(*ppzelSharedMemAlloc);
    Release* const release = word(*ppzelSharedMemFree);
    void* const memory = allocate && release ? allocate(bytes, alignment) : nullptr;
    return memory ? owners().add(memory, release) : nullptr;
}

void* zelMemAlloc(u32 bytes, u32 alignment)
{
    if (void* const memory = allocateInstalled(bytes, alignment)) return memory;
    void* const memory = zelMemAlign(bytes, alignment);
    return memory ? owners().add(memory, releaseAligned) : nullptr;
}

void zelMemFree(void* memory)
{
    if (!memory) return;
    // Unknown memory may come from one of these by another way. The GPU's allocator knows its own addresses.
    Release* const candidates[] = {owners().remove(memory), zelSharedMemFreeG, word(*ppzelSharedMemFree), releaseAligned};
    for (Release* const release : candidates)
        if (release && release(memory) == 0) return;
}

// ---- The GPU's memory ------------------------------------------------------------------------

void* zelSharedMemAllocG(u32 bytes, u32 alignment) { return zelGpuMemAllocPro(bytes, alignment, nullptr); }
int zelSharedMemFreeG(void* memory) { return zelGpuMemFree(memory); }
void* zelGpuMemRegister(void* memory, u32 bytes, s32 descriptor) { return _gpuMemRegister(memory, bytes, descriptor); }

static void setAllocator(decltype(zelSharedMemAlloc_) allocate, decltype(zelSharedMemFree_) release)
{
    store(zelSharedMemAlloc_, allocate);
    store(zelSharedMemFree_, release);
    store(zelSharedMemAllocR_, reinterpret_cast<AnyFunction>(allocate));
    store(zelSharedMemFreeR_, reinterpret_cast<AnyFunction>(release));
}

void zelInitSharedMem(u32 hardware)
{
    if (hardware & ZELVIHW_GPU) setAllocator(zelSharedMemAllocG, zelSharedMemFreeG);
}

void zelDeInitSharedMem() { setAllocator(nullptr, nullptr); }
