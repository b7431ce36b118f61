// What the exported functions of lookup tables, distributions, matrices and convolutions share: their contents are one block
// of memory.
#pragma once
#include "api/frame.h"
#include "framework/base/buffer.h"
#include "framework/base/lent_memory.h"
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

/// Gives the caller the contents themselves.
inline vx_status mapBlock(Buffer& contents, void** pointer)
{
    if (!pointer) return VX_ERROR_INVALID_PARAMETERS;
    if (!contents.data()) return VX_ERROR_OPTIMIZED_AWAY;
    lend(contents, contents.begin(), contents.end());
    *pointer = contents.data();
    return VX_SUCCESS;
}

/// The same, or a copy in memory of the caller.
inline vx_status accessBlock(Buffer& contents, vx_size elementSize, void** pointer)
{
    if (!pointer || !isOfProgram(*pointer, contents)) return mapBlock(contents, pointer);
    if (!contents.data()) return VX_ERROR_OPTIMIZED_AWAY;
    return isAligned(*pointer, elementSize) ? copyBlock(contents, *pointer, VX_READ_ONLY) : VX_ERROR_INVALID_PARAMETERS;
}

/// Ends a map or an access that leaves nothing to do. An access that has copied into the program's own memory gave no pointer.
template <class Handle> vx_status endAccess(Handle handle, const void* pointer = nullptr)
{
    return with(handle, [=](const auto& object) {
        if (!isOfProgram(pointer, object.storage)) endLoan(object.storage);
        return VX_SUCCESS;
    });
}

} // namespace tvk::openvx
