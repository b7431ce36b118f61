// What the exported functions of lookup tables, distributions, matrices and convolutions share: their contents are one block
// of memory.
#pragma once
#include "api/frame.h"
#include <span>

namespace tvk::openvx {

/// Copies the whole contents, in the direction of the usage.
inline vx_status copyBlock(std::span<u8> contents, void* user, vx_enum usage)
{
    if (!user || (usage != VX_READ_ONLY && usage != VX_WRITE_ONLY)) return VX_ERROR_INVALID_PARAMETERS;
    if (!contents.data()) return VX_ERROR_OPTIMIZED_AWAY;
    if (usage == VX_READ_ONLY) std::memcpy(user, contents.data(), contents.size());
    else std::memcpy(contents.data(), user, contents.size());
    return VX_SUCCESS;
}

inline bool isAligned(const void* memory, vx_size elementSize)
{
    return reinterpret_cast<std::uintptr_t>(memory) % elementSize == 0;
}

/// Gives the caller the contents themselves, or a copy in the memory that the caller's pointer names.
inline vx_status lendBlock(std::span<u8> contents, vx_size elementSize, void** pointer)
{
    if (!pointer) return VX_ERROR_INVALID_PARAMETERS;
    if (!contents.data()) return VX_ERROR_OPTIMIZED_AWAY;
    if (!*pointer) {
        *pointer = contents.data();
        return VX_SUCCESS;
    }
    return isAligned(*pointer, elementSize) ? copyBlock(contents, *pointer, VX_READ_ONLY) : VX_ERROR_INVALID_PARAMETERS;
}

/// Ends a map or an access that leaves nothing to do.
template <class Handle> vx_status endAccess(Handle handle) { return object(handle) ? VX_SUCCESS : VX_ERROR_INVALID_REFERENCE; }

} // namespace tvk::openvx
