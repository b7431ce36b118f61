// The memory of data objects.
#pragma once
#include "platform/types.h"
#include <initializer_list>

namespace tvk::openvx {

/// Memory that is aligned to 16 bytes and freed by itself. Without any, `data` is null; memory of 0 bytes has an address.
class Buffer {
public:
    Buffer() = default;
    ~Buffer() { free(); }
    Buffer(Buffer&& other) noexcept; // takes its memory
    Buffer(const Buffer&) = delete;
    Buffer& operator=(const Buffer&) = delete;

    /// Takes memory for the product of the sizes, filled with zeros. Throws when there is none, and then changes nothing.
    /// Parked memory is used again if it suffices, with the contents that it has.
    void allocate(std::initializer_list<std::size_t> sizes);
    /// Hides the memory until the next `allocate`.
    void park() { isParked_ = true; }

    u8* data() { return isParked_ ? nullptr : memory_; }
    const u8* data() const { return isParked_ ? nullptr : memory_; }
    std::size_t size() const { return isParked_ ? 0 : size_; }
    bool empty() const { return size() == 0; }
    u8* begin() { return data(); }
    u8* end() { return data() + size(); }
    const u8* begin() const { return data(); }
    const u8* end() const { return data() + size(); }
    u8& operator[](std::size_t index) { return data()[index]; }

private:
    void free();

    u8* memory_ = nullptr;
    std::size_t size_ = 0, capacity_ = 0;
    bool isParked_ = true, isShared_ = false; // shared: from the allocator that an application has installed
};

} // namespace tvk::openvx
