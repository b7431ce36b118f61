// The kernels of a context, and the numbers for new ones.
#pragma once
#include "framework/graph/kernel.h"
#include <memory>
#include <mutex>

namespace tvk::openvx {

/// In the order in which they were added. Safe to use from several threads.
class KernelRegistry {
public:
    /// Owns the kernel from now on. Throws for a number or a name that another one has.
    Kernel& add(std::unique_ptr<Kernel> kernel);
    /// Ends the program's handles to one of its own kernels. False for others. Nodes keep theirs.
    bool remove(Kernel& kernel);

    Held<Kernel> find(vx_enum enumeration) const; // null: none
    Held<Kernel> find(std::string_view name) const;
    std::vector<vx_kernel_info_t> list() const;
    u32 size() const;

    // Numbers that no kernel has, from the highest down. VX_ERROR_NO_RESOURCES when none is left.
    vx_status allocateKernelId(vx_enum* id) { return allocate(nextKernelId_, firstKernelId, id); }
    vx_status allocateLibraryId(vx_enum* id) { return allocate(nextLibraryId_, firstLibraryId, id); }

private:
    static constexpr vx_enum firstKernelId = VX_KERNEL_BASE(VX_ID_USER, 0), lastKernelId = firstKernelId + 0xFFF;
    static constexpr vx_enum firstLibraryId = 1, lastLibraryId = 255;

    vx_status allocate(vx_enum& next, vx_enum lowest, vx_enum* id);

    mutable std::mutex mutex_;
    std::vector<Kernel*> kernels_;
    vx_enum nextKernelId_ = lastKernelId, nextLibraryId_ = lastLibraryId;
};

} // namespace tvk::openvx
