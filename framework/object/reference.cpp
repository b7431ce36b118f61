/*
 * Leads objects through their two counters to their end. When releaseObject takes the last count,
 * it ends the handles and gives up one user through unuse, which deletes the object once no user
 * is left. The functions giveBack and letGo go through tryRelease, where an exception from
 * releaseObject doesn't reach the caller, while revoke drops all counts without asking mayEnd.
 */
#include "framework/object/reference.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/data/image.h"
#include "framework/graph/parameter.h"
#include <cstring>
#include <optional>

namespace tvk::openvx {

/// A freed object may still be asked for its magic word, so the compiler must not drop the store.
static void endHandles(Reference& object) { *static_cast<volatile u32*>(&object.magic) = 0; }

Reference::~Reference() { endHandles(*this); }

template <class T> static vx_status copyOut(const T& value, void* to, vx_size size)
{
    // The size serves as the alignment too: an 8-byte value for address 12 is refused, as 12 % 8
    // is 4.
    if (!to || size != sizeof value || reinterpret_cast<std::uintptr_t>(to) % sizeof value) return VX_ERROR_INVALID_PARAMETERS;
    std::memcpy(to, &value, sizeof value);
    return VX_SUCCESS;
}

vx_status Reference::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    switch (attribute) {
    case VX_REFERENCE_COUNT: return copyOut(count.load(), to, size);
    case VX_REFERENCE_TYPE: return copyOut(type, to, size);
    // Copies the pointer, not the characters, so the result is good only until the name changes or
    // the object ends.
    case VX_REFERENCE_NAME: return copyOut(name.c_str(), to, size);
    }
    return VX_ERROR_NOT_SUPPORTED;
}

vx_status Reference::setAttribute(vx_enum, const void*, vx_size) { return VX_ERROR_NOT_SUPPORTED; }

bool Reference::mayEnd() const
{
    if (owner) throw Exception(VX_ERROR_INVALID_PARAMETERS, "excessive release");
    return true;
}

const Reference& wholeOf(const Reference& object)
{
    const auto* image = as<Image>(&object);
    if (!image) return object;
    while (image->parent) image = image->parent;
    return *image;
}

Reference* containerOf(const Reference& object)
{
    Reference* const owner = wholeOf(object).owner;
    const bool contains =
        owner && (owner->type == VX_TYPE_DELAY || owner->type == VX_TYPE_PYRAMID || owner->type == VX_TYPE_OBJECT_ARRAY);
    return contains ? owner : nullptr;
}

void releaseObject(Reference& object)
{
    u32 count = object.count;
    // A failed exchange reloads the count, so both checks run again, and mayEnd may be called more
    // than once.
    do {
        if (count == 0) throw Exception(VX_ERROR_INVALID_PARAMETERS, "excessive release");
        if (count == 1 && !object.mayEnd()) return;
    } while (!object.count.compare_exchange_weak(count, count - 1));
    if (count > 1) return;
    endHandles(object);
    unuse(object);
}

void tryRelease(Reference& object) noexcept
{
    statusOf([&] {
        releaseObject(object);
        return VX_SUCCESS;
    });
}

void giveBack(Reference& object) noexcept
{
    // The count goes first: the user taken by hold keeps the memory until the next line.
    tryRelease(object);
    unuse(object);
}

bool tryUse(Reference& object) noexcept
{
    u32 users = object.users;
    // A plain increment could raise zero to one while another thread is already deleting the
    // object.
    do {
        if (users == 0) return false;
    } while (!object.users.compare_exchange_weak(users, users + 1));
    return true;
}

void unuse(Reference& object) noexcept
{
    if (--object.users != 0) return;
    std::optional<ContextCall> call; // the end of a graph calls the program's deinitializers
    if (&object != object.context) call.emplace(*object.context);
    // The store's list runs through the object, so it has to leave before its memory goes.
    object.context->store.dismiss(object);
    delete &object;
}

void orphan(Reference& child) noexcept
{
    child.context->store.enrol(child);
    const auto lock = lockBindings(); // another thread may be on the way from the child to its owner
    child.owner = nullptr;
}

void letGo(Reference& child) noexcept
{
    // Has to come first, because mayEnd throws for the last count while an owner is set.
    orphan(child);
    tryRelease(child);
}

void revoke(Reference& object) noexcept
{
    endHandles(object);
    // All counts are one user: with count 3 and users 2, one user remains. A second call finds
    // zero and takes none.
    if (object.count.exchange(0) != 0) unuse(object);
}

} // namespace tvk::openvx
