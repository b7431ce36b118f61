// Working memory for the time of one call.
#pragma once
#include "vision/core/word.h"
#include "zel/zel_types.h"
#include <cstdlib>

// Lend and take back a buffer. Null: there is none. Calls go through these pointers because a companion library may bring
// functions of its own.
ZEL_API void* (*zelGetScratchBufferAligned_)(size_t bytes, size_t alignment);
ZEL_API void* (*zelGetScratchBufferUnaligned_)(size_t bytes);
ZEL_API void (*zelReleaseScratchBuffer_)(void* buffer);

namespace zel {

/// Makes known to the watches of this thread that memory was refused. Scratch does that itself.
void noteNoMemory() noexcept;

/// Tells whether this thread was refused working memory since the watch began. A function without a status can only return
/// then, with its output unwritten or wrong; this is how its caller learns of it.
class MemoryWatch {
public:
    MemoryWatch() noexcept;
    bool sawRefusal() const noexcept;
    /// The work has been done in another way: what this watch has seen, no watch around it sees.
    void forgive() const noexcept;

private:
    unsigned refusalsBefore_;
};

/// Working memory for one call, aligned to 16 bytes and not initialised: from the pool, or from the heap while the pool is
/// busy. False when there is none.
///
///     Scratch<u16> line(width);
///     if (!line) return ZELVI_ERROR_NO_MEMORY;
template <class T> class Scratch {
public:
    explicit Scratch(std::size_t count) noexcept
    {
        if (count <= PTRDIFF_MAX / sizeof(T)) take(count * sizeof(T));
        if (!data_) noteNoMemory();
    }
    ~Scratch() { release_(data_); }
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    explicit operator bool() const { return data_; }
    T* data() const { return data_; }
    T& operator[](std::size_t i) const { return data_[i]; }

private:
    void take(std::size_t bytes)
    {
        data_ = static_cast<T*>(core::word(zelGetScratchBufferAligned_)(bytes, 16));
        if (data_) return;
        data_ = static_cast<T*>(std::malloc(bytes ? bytes : 1));
        release_ = std::free;
    }

    T* data_ = nullptr;
    void (*release_)(void*) = core::word(zelReleaseScratchBuffer_); // it may change before the end
};

} // namespace zel
