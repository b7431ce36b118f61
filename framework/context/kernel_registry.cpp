#include "framework/context/kernel_registry.h"
#include "framework/context/context.h"
#include <algorithm>

namespace tvk::openvx {

Kernel& KernelRegistry::add(std::unique_ptr<Kernel> kernel)
{
    std::lock_guard lock(mutex_);
    for (const Kernel* other : kernels_)
        if (other->stem.enumeration == kernel->stem.enumeration || other->stem.name == kernel->stem.name)
            throw std::runtime_error("kernel conflict");
    kernels_.push_back(kernel.get()); // the last that can fail
    kernel->owner = kernel->context;
    return static_cast<Kernel&>(kernel->context->enrol(std::move(kernel)));
}

bool KernelRegistry::remove(Kernel& kernel)
{
    {
        std::lock_guard lock(mutex_);
        if (!kernel.isUserKernel || std::erase(kernels_, &kernel) == 0) return false;
    }
    kernel.owner = nullptr;
    revoke(kernel);
    return true;
}

/// The first kernel with a property, or null. Call it under the lock.
template <class Property> static Held<Kernel> first(const std::vector<Kernel*>& kernels, Property property)
{
    const auto found = std::find_if(kernels.begin(), kernels.end(), property);
    return held(found == kernels.end() ? nullptr : *found);
}

Held<Kernel> KernelRegistry::find(vx_enum enumeration) const
{
    std::lock_guard lock(mutex_);
    return first(kernels_, [&](const Kernel* kernel) { return kernel->stem.enumeration == enumeration; });
}

Held<Kernel> KernelRegistry::find(std::string_view name) const
{
    std::lock_guard lock(mutex_);
    return first(kernels_, [&](const Kernel* kernel) { return kernel->stem.name == name; });
}

std::vector<vx_kernel_info_t> KernelRegistry::list() const
{
    std::lock_guard lock(mutex_);
    std::vector<vx_kernel_info_t> entries(kernels_.size());
    for (std::size_t i = 0; i < entries.size(); ++i) {
        entries[i].enumeration = kernels_[i]->stem.enumeration;
        kernels_[i]->stem.name.copy(entries[i].name, VX_MAX_KERNEL_NAME - 1);
    }
    return entries;
}

u32 KernelRegistry::size() const
{
    std::lock_guard lock(mutex_);
    return u32(kernels_.size());
}

vx_status KernelRegistry::allocate(vx_enum& next, vx_enum lowest, vx_enum* id)
{
    std::lock_guard lock(mutex_);
    if (!id) return VX_ERROR_INVALID_PARAMETERS;
    if (next < lowest) return VX_ERROR_NO_RESOURCES;
    *id = next--;
    return VX_SUCCESS;
}

} // namespace tvk::openvx
