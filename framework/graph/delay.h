// Objects of earlier runs.
#pragma once
#include "framework/data/image.h"
#include <vector>

namespace tvk::openvx {

struct Parameter;

/// A ring of slots with an object each, made like an exemplar. Aging moves every object one slot back, and the parameters that
/// have one follow their slot. The same goes for the levels of pyramids, and for parts of images.
struct Delay : Reference {
    static constexpr u32 vxType = VX_TYPE_DELAY;

    Delay(Context* context, Reference* exemplar, vx_size slots);
    ~Delay() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    void unlink() override;

    /// The object of a slot: 0 is the current one, -1 the one before. Null for others.
    Reference* getTap(s32 index) const;
    void age() noexcept; // needs no memory

    /// Images that are the same part of each slot's object. A program may get their handles from parameters.
    using Parts = std::vector<Held<Image>>;
    /// For a part of an image in one of the slots; none for other objects. In the order in which the objects were made.
    Parts makeParts(Reference& object) const;

    // Under the lock of the bindings. A parameter that changes from one object of this delay to another follows the new one
    // first, and is listed twice for that moment; `unfollow` removes the older entry. It returns the parts that nobody needs
    // any more, to be given back without the lock.
    void follow(Parameter& parameter, const Reference& object, Parts& parts);
    [[nodiscard]] Parts unfollow(Parameter& parameter) noexcept;

    u32 itemType() const { return itemType_; }
    vx_size slotCount() const { return taps_.size(); }

private:
    struct Follower {
        Parameter* parameter;
        std::size_t slot;
        std::size_t level; // of the pyramid in the slot, or `none`
        Parts parts;       // if the parameter has a part of an image
    };
    static constexpr std::size_t none = SIZE_MAX;

    std::size_t tapIn(std::size_t slot) const { return (current_ + slot) % taps_.size(); }
    std::size_t tapOf(const Reference& object) const;
    Reference& objectFor(const Follower& follower) const;

    u32 itemType_;
    std::vector<DataObject*> taps_; // the objects, in the order in which they were made; they never change
    // Guarded by the lock of the bindings.
    std::size_t current_ = 0; // the tap in slot 0. Those in the slots behind it follow, and after the last tap the first
    std::vector<Follower> followers_;
};

} // namespace tvk::openvx
