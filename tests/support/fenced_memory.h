// Memory between two pages that nobody may touch, so that a step beyond it ends the program, in every build. The address
// sanitizer would notice it, too, but NEON code hardly ever runs under it.
#pragma once
#include "platform/types.h"
#include <algorithm>
#include <new>
#include <sys/mman.h>
#include <unistd.h>

class FencedMemory {
public:
    FencedMemory() = default;
    ~FencedMemory() { release(); }
    FencedMemory(const FencedMemory&) = delete;
    FencedMemory& operator=(const FencedMemory&) = delete;

    /// So many bytes, which end where the fence behind them begins, or begin where the one before them ends. What was there is
    /// lost.
    u8* place(std::size_t bytes, bool atEnd)
    {
        if (bytes > size_ || !fences_) allocate(bytes);
        return fences_ + page() + (atEnd ? size_ - bytes : 0);
    }

private:
    static std::size_t page() { return std::size_t(sysconf(_SC_PAGESIZE)); }

    void allocate(std::size_t bytes)
    {
        release();
        size_ = (std::max<std::size_t>(bytes, 1) + page() - 1) / page() * page();
        void* const memory = mmap(nullptr, size_ + 2 * page(), PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED) throw std::bad_alloc();
        fences_ = static_cast<u8*>(memory);
        if (mprotect(fences_ + page(), size_, PROT_READ | PROT_WRITE)) throw std::bad_alloc();
    }
    void release()
    {
        if (fences_) munmap(fences_, size_ + 2 * page());
        fences_ = nullptr;
    }

    u8* fences_ = nullptr; // the whole, from the first fence on
    std::size_t size_ = 0; // between the fences
};
