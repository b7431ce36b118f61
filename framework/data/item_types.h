// The types of the items of arrays and tensors.
#pragma once
#include "framework/object/reference.h"
#include <mutex>
#include <vector>

namespace tvk::openvx {

/// The structures that a program has registered with a context.
class UserStructs {
public:
    /// Its type. When none is left, that of the first one with the same size; throws if there is no such.
    vx_enum add(vx_size size);
    vx_size sizeOf(u32 type) const; // 0 for a type that it hasn't

private:
    mutable std::mutex mutex_;
    std::vector<vx_size> sizes_;
};

/// Bytes of a value of a type that the API defines. 0 for other types.
vx_size sizeOfType(u32 type);
/// The same, also for structures that the program has registered.
vx_size itemSizeOf(const Context& context, u32 type);

} // namespace tvk::openvx
