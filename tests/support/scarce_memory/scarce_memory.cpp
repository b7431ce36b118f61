#include "tests/support/scarce_memory/scarce_memory.h"
#include "vision/core/scratch.h"
#include <atomic>
#include <new>

static std::atomic<long> grantsLeft = -1; // negative: without a limit

// The linker sends the calls of malloc here (--wrap), so that a sanitizer can keep its own.
extern "C" void* __real_malloc(std::size_t bytes);
extern "C" void* __wrap_malloc(std::size_t bytes)
{
    const bool isRefused = grantsLeft >= 0 && grantsLeft-- == 0;
    return isRefused ? nullptr : __real_malloc(bytes);
}

static void* emptyPool(std::size_t, std::size_t) { return nullptr; }

ScarceMemory::ScarceMemory(long granted) : pool_(zel::core::word(zelGetScratchBufferAligned_))
{
    zel::core::store(zelGetScratchBufferAligned_, emptyPool);
    grantsLeft = granted;
}

ScarceMemory::~ScarceMemory()
{
    grantsLeft = -1;
    zel::core::store(zelGetScratchBufferAligned_, pool_);
}

bool ScarceMemory::hasRefused() const { return grantsLeft < 0; }

// ---- Objects ---------------------------------------------------------------------------------

static thread_local bool refusesObjects = false;

// This is operator new.
extern "C" void* __real__Znwm(std::size_t bytes);
extern "C" void* __wrap__Znwm(std::size_t bytes)
{
    if (refusesObjects) throw std::bad_alloc();
    return __real__Znwm(bytes);
}

NoNewObjects::NoNewObjects() { refusesObjects = true; }
NoNewObjects::~NoNewObjects() { refusesObjects = false; }
