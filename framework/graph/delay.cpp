#include "framework/graph/delay.h"
#include "framework/base/exception.h"
#include "framework/base/report.h"
#include "framework/data/pyramid.h"
#include "framework/graph/parameter.h"
#include <algorithm>
#include <utility>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Delay::itemType>(VX_DELAY_TYPE),
    attribute<&Delay::slotCount>(VX_DELAY_SLOTS),
};

Delay::Delay(Context* context, Reference* exemplar, vx_size count) : Reference(context, vxType)
{
    const auto* original = dynamic_cast<DataObject*>(exemplar);
    if (!original || original->isVirtual)
        throw std::runtime_error("Delay: exemplar is not a data object or a virtual data object");
    if (original->type < VX_TYPE_LUT || original->type > VX_TYPE_REMAP) // no tensor, no array of objects
        throw std::runtime_error("Delay: exemplar is not allowed data object");
    if (!count) throw Exception(VX_ERROR_INVALID_PARAMETERS, "Delay: no slots");
    itemType_ = original->type;
    slots_.reserve(count); // refuses numbers beyond all memory
    std::vector<std::unique_ptr<DataObject>> taps;
    while (taps.size() < count) taps.push_back(original->copy(context));
    for (auto& tap : taps) {
        tap->owner = this;
        slots_.push_back(tap.release());
    }
}

Delay::~Delay()
{
    for (DataObject* tap : slots_) {
        if (tap->count != 1)
            report(ANDROID_LOG_WARN, "Warning: Delay::destroy : user still holds tap (type=%u), to be force deleted",
                   tap->type);
        letGo(*tap);
    }
}

void Delay::unlink()
{
    for (DataObject* tap : slots_) orphan(*tap);
    slots_.clear();
    const auto lock = lockBindings();
    for (const Follower& follower : followers_) follower.parameter->followed = nullptr;
    followers_.clear();
}

vx_status Delay::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    return readAttribute(table, *this, attribute, to, size);
}

Reference* Delay::getTap(s32 index) const
{
    const std::size_t slot = -s64(index);
    const auto lock = lockBindings();
    return slot < slots_.size() ? slots_[slot] : nullptr;
}

void Delay::age() noexcept
{
    const auto lock = lockBindings();
    std::rotate(slots_.begin(), slots_.end() - 1, slots_.end());
    for (const auto& [parameter, slot, level] : followers_) {
        DataObject& tap = *slots_[slot];
        parameter->moveOn(level == none ? tap : *static_cast<Pyramid&>(tap).levelImages[level]);
    }
}

void Delay::follow(Parameter& parameter, const Reference& object)
{
    const auto find = [](const auto& list, const Reference* item) {
        return std::size_t(std::find(list.begin(), list.end(), item) - list.begin());
    };
    const auto* const pyramid = as<Pyramid>(object.owner);
    const std::size_t slot = find(slots_, pyramid ? pyramid : &object);
    followers_.push_back({&parameter, slot, pyramid ? find(pyramid->levelImages, &object) : none});
}

void Delay::unfollow(Parameter& parameter) noexcept
{
    const auto isIt = [&](const Follower& follower) { return follower.parameter == &parameter; };
    const auto found = std::find_if(followers_.begin(), followers_.end(), isIt);
    if (found != followers_.end()) followers_.erase(found);
}

} // namespace tvk::openvx
