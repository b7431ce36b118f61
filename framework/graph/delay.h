// Objects of earlier runs.
#pragma once
#include "framework/data/data_object.h"
#include <vector>

namespace tvk::openvx {

struct Parameter;

/// A ring of slots with an object each, made like an exemplar. Aging moves every object one slot back, and the parameters that
/// have one follow their slot. The same goes for the levels of pyramids.
struct Delay : Reference {
    static constexpr u32 vxType = VX_TYPE_DELAY;

    Delay(Context* context, Reference* exemplar, vx_size slots);
    ~Delay() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    void unlink() override;

    /// The object of a slot: 0 is the current one, -1 the one before. Null for others.
    Reference* getTap(s32 index) const;
    void age() noexcept; // needs no memory

    // Under the lock of the bindings. A parameter that changes from one object of this delay to another follows the new one
    // first, and is listed twice for that moment; `unfollow` removes the older entry.
    void follow(Parameter& parameter, const Reference& object);
    void unfollow(Parameter& parameter) noexcept;

    u32 itemType() const { return itemType_; }
    vx_size slotCount() const { return slots_.size(); }

private:
    struct Follower {
        Parameter* parameter;
        std::size_t slot;
        std::size_t level; // of the pyramid in the slot, or `none` for the slot's object itself
    };
    static constexpr std::size_t none = SIZE_MAX;

    u32 itemType_;
    // Guarded by the lock of the bindings, but for the number of slots, which never changes.
    std::vector<DataObject*> slots_; // from the current one back
    std::vector<Follower> followers_;
};

} // namespace tvk::openvx
