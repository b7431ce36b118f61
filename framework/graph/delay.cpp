#include "framework/graph/delay.h"
#include "framework/base/exception.h"
#include "framework/base/report.h"
#include "framework/context/context.h"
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
    taps_.reserve(count); // refuses numbers beyond all memory
    std::vector<std::unique_ptr<DataObject>> taps;
    while (taps.size() < count) taps.push_back(original->copy(context));
    for (auto& tap : taps) {
        tap->owner = this;
        taps_.push_back(tap.release());
    }
}

Delay::~Delay()
{
    for (DataObject* tap : taps_) {
        if (tap->count != 1)
            report(ANDROID_LOG_WARN, "Warning: Delay::destroy : user still holds tap (type=%u), to be force deleted",
                   tap->type);
        letGo(*tap);
    }
}

void Delay::unlink()
{
    for (DataObject* tap : taps_) orphan(*tap);
    taps_.clear();
    const auto lock = lockBindings();
    for (Follower& follower : followers_) {
        follower.parameter->followed = nullptr;
        for (Held<Image>& part : follower.parts) part.release(); // ends with the context
    }
    followers_.clear();
}

vx_status Delay::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    return readAttribute(table, *this, attribute, to, size);
}

// ---- Slots -----------------------------------------------------------------------------------

Reference* Delay::getTap(s32 index) const
{
    const std::size_t slot = -s64(index);
    const auto lock = lockBindings();
    return slot < taps_.size() ? taps_[tapIn(slot)] : nullptr;
}

void Delay::age() noexcept
{
    const auto lock = lockBindings();
    current_ = tapIn(taps_.size() - 1);
    for (const Follower& follower : followers_) follower.parameter->moveOn(objectFor(follower));
}

// ---- Parameters that follow a slot -----------------------------------------------------------

template <class T> static std::size_t positionOf(const Reference& object, const std::vector<T*>& list)
{
    return std::size_t(std::find(list.begin(), list.end(), &object) - list.begin());
}

/// Which of the taps it is, or is a level or part of.
std::size_t Delay::tapOf(const Reference& object) const
{
    const Reference& whole = wholeOf(object);
    const auto* const pyramid = as<Pyramid>(whole.owner);
    return positionOf(pyramid ? *pyramid : whole, taps_);
}

/// The level of a pyramid that an image is.
static std::size_t levelOf(const Reference& image)
{
    const auto* const pyramid = as<Pyramid>(image.owner);
    return pyramid ? positionOf(image, pyramid->levelImages) : SIZE_MAX; // `none`
}

/// The same part of another tap.
static Held<Image> makeCounterpart(const Image& image, DataObject& tap)
{
    if (!image.parent) {
        auto* const pyramid = as<Pyramid>(&tap);
        return held(pyramid ? pyramid->levelImages[levelOf(image)] : as<Image>(&tap));
    }
    const Held<Image> parent = makeCounterpart(*image.parent, tap);
    const bool isChannel = image.region.isEmpty();
    std::unique_ptr<Image> made = isChannel ? std::make_unique<Image>(parent.get(), VX_CHANNEL_Y + vx_enum(image.parentPlane))
                                            : std::make_unique<Image>(parent.get(), image.region);
    made->colorSpace = image.colorSpace;
    made->channelRange = image.channelRange;
    Reference& part = tap.context->enrol(std::move(made));
    Held<Image> result = held(as<Image>(&part));
    tryRelease(part); // the count that it was made with
    return result;
}

Delay::Parts Delay::makeParts(Reference& object) const
{
    Parts parts;
    auto* const image = as<Image>(&object);
    if (!image || !image->parent) return parts;
    const std::size_t own = tapOf(object);
    for (std::size_t tap = 0; tap < taps_.size(); ++tap)
        parts.push_back(tap == own ? held(image) : makeCounterpart(*image, *taps_[tap]));
    return parts;
}

void Delay::follow(Parameter& parameter, const Reference& object, Parts& parts)
{
    const std::size_t slot = (tapOf(object) + taps_.size() - current_) % taps_.size();
    followers_.reserve(followers_.size() + 1); // the last that can fail
    followers_.push_back({&parameter, slot, levelOf(object), std::move(parts)});
}

Delay::Parts Delay::unfollow(Parameter& parameter) noexcept
{
    const auto isIt = [&](const Follower& follower) { return follower.parameter == &parameter; };
    const auto found = std::find_if(followers_.begin(), followers_.end(), isIt);
    if (found == followers_.end()) return {};
    Parts parts = std::move(found->parts);
    followers_.erase(found);
    return parts;
}

/// What is now in the slot of a parameter.
Reference& Delay::objectFor(const Follower& follower) const
{
    const std::size_t tap = tapIn(follower.slot);
    if (!follower.parts.empty()) return *follower.parts[tap];
    if (follower.level == none) return *taps_[tap];
    return *static_cast<Pyramid*>(taps_[tap])->levelImages[follower.level];
}

} // namespace tvk::openvx
