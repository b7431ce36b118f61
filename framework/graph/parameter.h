// The slots of kernels and nodes.
#pragma once
#include "framework/graph/kernel_record.h"
#include <vector>

namespace tvk::openvx {

struct Node;

/// Holds the object on which its node works. One that a program has taken lives on without its node.
struct Parameter : Reference {
    static constexpr u32 vxType = VX_TYPE_PARAMETER;

    Parameter(Reference& owner, const KernelParameterSpec& spec);   // of a node, or of the kernel itself
    ~Parameter() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    void unlink() override;

    /// Binds an object, or none. There is no other way, but that an aging delay moves its slots on.
    vx_status bind(Reference* object);
    /// The bound object for a program, which has to release it.
    vx_reference handOut() const;

    const KernelParameterSpec spec;
    Node* node;
    Reference* value = nullptr;

private:
    Reference* container_ = nullptr;   // of the value; stays alive with it
};

/// One for each slot, or none at all when that fails.
std::vector<Parameter*> makeParameters(Reference& owner, std::span<const KernelParameterSpec> specs);

} // namespace tvk::openvx
