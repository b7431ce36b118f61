#include "framework/base/buffer.h"
#include "framework/base/exception.h"
#include "framework/base/lent_memory.h"
#include "vision/core/installed_memory.h"
#include "zel/zel_core.h"
#include <cstdlib>
#include <cstring>
#include <utility>

namespace tvk::openvx {

constexpr std::size_t alignment = 16;

static std::size_t productOf(std::initializer_list<std::size_t> sizes)
{
    std::size_t product = 1;
    for (std::size_t size : sizes)
        if (__builtin_mul_overflow(product, size, &product) || product > PTRDIFF_MAX)
            throw Exception(VX_ERROR_NO_MEMORY, "size beyond all memory");
    return product;
}

/// The GPU's allocator has places for few blocks, which belong to images.
constexpr std::size_t smallestShared = 4096; // bytes

/// Memory from the application's allocator, if it has installed one and gets any.
static u8* allocateShared(std::size_t size)
{
    if (size < smallestShared || size > UINT32_MAX) return nullptr;
    void* const memory = zel::core::allocateInstalled(u32(size), alignment);
    if (memory) std::memset(memory, 0, size);
    return static_cast<u8*>(memory);
}

void Buffer::allocate(std::initializer_list<std::size_t> sizes)
{
    const std::size_t size = productOf(sizes), capacity = size ? size : 1;
    if (!isParked_ || capacity > capacity_) {
        u8* memory = allocateShared(capacity);
        const bool isShared = memory;
        if (!memory) memory = static_cast<u8*>(std::calloc(capacity, 1)); // doesn't touch fresh pages
        if (!memory) throw Exception(VX_ERROR_NO_MEMORY, "no memory");
        free();
        memory_ = memory;
        capacity_ = capacity;
        isShared_ = isShared;
    }
    size_ = size;
    isParked_ = false;
}

Buffer::Buffer(Buffer&& other) noexcept
    : memory_(std::exchange(other.memory_, nullptr)), size_(other.size_), capacity_(std::exchange(other.capacity_, 0)),
      isParked_(std::exchange(other.isParked_, true)), isShared_(std::exchange(other.isShared_, false))
{
    takeBack(other);
}

void Buffer::free()
{
    takeBack(*this);
    if (isShared_) zelMemFree(memory_);
    else std::free(memory_);
}

} // namespace tvk::openvx
