// The slots of kernels and nodes.
#pragma once
#include "framework/graph/kernel_record.h"
#include <mutex>
#include <vector>

namespace tvk::openvx {

struct Delay;
struct Node;

/// The lock of the bindings: of what parameters hold, of the ways from a delay to parameters, nodes and graphs, and of the way
/// from an object to its owner. Aging reaches into any graph of any context, so there is one for the process. No object ends
/// under it.
std::unique_lock<std::mutex> lockBindings() noexcept;

/// Holds the object on which its node works. One that a program has taken lives on without its node.
struct Parameter : Reference {
    static constexpr u32 vxType = VX_TYPE_PARAMETER;

    Parameter(Reference& owner, const KernelParameterSpec& spec); // of a node, or of the kernel itself
    ~Parameter() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    void unlink() override;

    /// Binds an object, or none. While the node works with the one before, that stays alive.
    vx_status bind(Reference* object);
    /// For an aging delay, under the lock: binds another one of its objects. Needs no memory.
    void moveOn(Reference& object) noexcept;
    /// The bound object for a program, which has to release it.
    vx_reference handOut() const;
    /// For the node, under the lock: makes the bound object the one that it works with, in place of the one before. True when
    /// they differ.
    bool take(Reference*& taken) noexcept;
    /// After that, without the lock: gives back what the node worked with until then.
    void giveBackOutdated() noexcept;

    const KernelParameterSpec spec;

    // Guarded by the lock of the bindings, as is all below.
    Node* node;
    Reference* value = nullptr;
    Delay* followed = nullptr; // the delay that the value is in

private:
    /// A hold of an object, and a use of its outermost container. Both may be null.
    struct Binding {
        Reference *object = nullptr, *container = nullptr;
        u64 home = 0; // the number of their context, if that isn't the parameter's own
        bool isAlive() const noexcept;
        void giveBack() const noexcept;
    };
    [[nodiscard]] Binding replace(Reference* object, Reference* container) noexcept;

    // An object that is bound while the node works with another one goes this way:
    //
    //   value --> replaced_ --> outdated_ --> given back
    //         |             |             +-- by giveBackOutdated(), without the lock
    //         |             +-- when the node takes what is bound now: after the run, or with the next verification
    //         +-- when another object is bound. One that the node has never taken is given back at once
    Reference* container_ = nullptr; // of the value; stays alive with it
    u64 home_ = 0;                   // of the value
    Binding replaced_;               // what the node still works with, though the value is another one
    Binding outdated_;               // what it no longer works with; for the call that has the turn
};

/// One for each slot, or none at all when that fails.
std::vector<Parameter*> makeParameters(Reference& owner, std::span<const KernelParameterSpec> specs);

} // namespace tvk::openvx
