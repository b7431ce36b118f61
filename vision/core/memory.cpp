// The memory that applications get for their images: aligned, and shared with the DSP or the GPU where that is possible.
#include "vision/core/remote.h"
#include "vision/core/word.h"
#include "zel/zel_core.h"
#include <bit>
#include <cstdlib>

using namespace zel::core;

// ---- Aligned memory --------------------------------------------------------------------------

void* zelMemAlign(std::size_t bytes, std::size_t alignment)
{
    const std::size_t room = alignment + 1; // in front of the memory, of which the last byte says how much there is
    if (!std::has_single_bit(alignment) || alignment > 128 || bytes > SIZE_MAX - room) return nullptr;
    auto* block = static_cast<u8*>(std::malloc(bytes + room));
    if (!block) return nullptr;
    u8* memory = block + room - reinterpret_cast<std::uintptr_t>(block + room) % alignment;
    memory[-1] = memory - block;
    return memory;
}

void zelMemAlignFree(void* memory)
{
    if (memory) std::free(static_cast<u8*>(memory) - static_cast<u8*>(memory)[-1]);
}

// ---- Memory for images -----------------------------------------------------------------------

void* (*zelSharedMemAlloc_)(u32, u32);
int (*zelSharedMemFree_)(void*);
void* (**ppzelSharedMemAlloc)(u32, u32) = &zelSharedMemAlloc_;
int (**ppzelSharedMemFree)(void*) = &zelSharedMemFree_;

void* zelMemAlloc(u32 bytes, u32 alignment)
{
    const auto allocate = word(*ppzelSharedMemAlloc);
    void* memory = allocate && word(*ppzelSharedMemFree) ? allocate(bytes, alignment) : nullptr;
    return memory ? memory : zelMemAlign(bytes, alignment);
}

void zelMemFree(void* memory)
{
    const auto release = word(*ppzelSharedMemFree);
    const bool shared = memory && release && word(*ppzelSharedMemAlloc) && release(memory) == 0;
    if (!shared) zelMemAlignFree(memory);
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
