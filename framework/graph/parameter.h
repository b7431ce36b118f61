// The slots of kernels and nodes.
#pragma once
#include "framework/object/reference.h"

namespace tvk::openvx {

struct Delay;
struct Kernel;
struct KernelParameterSpec;
struct Node;

/// Holds the object on which its node works. One that a program has taken lives on without its node.
struct Parameter : Reference {
    static constexpr u32 vxType = VX_TYPE_PARAMETER;

    Parameter(Kernel& kernel, u32 index);   // of the kernel itself
    Parameter(Node& node, u32 index);
    ~Parameter() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    void unlink() override;

    const KernelParameterSpec& spec() const;
    bool accepts(const Reference& object) const;
    /// Binds an object, or none. This is the only way to do it, but that an aging delay moves its slots on.
    vx_status bind(Reference* object);

    Kernel* kernel;
    const u32 index;
    Node* node = nullptr;
    Reference* value = nullptr;

private:
    Reference* container_ = nullptr;   // of the value; it stays alive with it
};

} // namespace tvk::openvx
