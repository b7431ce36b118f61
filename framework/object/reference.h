// The root of all objects behind handles, and the rules by which they live and end.
#pragma once
#include "VX/vx_types.h"
#include "platform/types.h"
#include <atomic>
#include <string>
#include <type_traits>

namespace tvk::openvx {

struct Context;

/// An object that a program can hold. Its handle is its address.
///
/// `count` is what a program sees: its own holds, and those of other objects that it may know of. The last one of a child
/// belongs to its owner: a graph, node, pyramid, delay or array. Without counts there are no handles any more.
/// `users` keep the object alive: all counts together are one, the others are objects that need it.
struct Reference {
    static constexpr u32 liveMagic = 0x22788238;

    Reference(Context* context, u32 type) : context(context), type(type) {}
    virtual ~Reference();
    Reference(const Reference&) = delete;
    Reference& operator=(const Reference&) = delete;

    virtual vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const;
    virtual vx_status setAttribute(vx_enum attribute, const void* from, vx_size size);

    /// Asked before the last count is given back. Waits for what still needs the handle, and throws when the
    /// release is a mistake. False: the count stays.
    virtual bool mayEnd() const;
    /// When the whole context ends, and nothing runs any more: calls the program's functions a last time.
    virtual void finish() {}
    /// After that: forgets all other objects without giving anything back. An owner makes its children independent before.
    virtual void unlink() {}

    u32 magic = liveMagic;  // of a handle that may be used
    Context* const context; // its own is itself
    const u32 type;
    std::atomic<u32> count{1}, users{1};
    Reference* owner = nullptr;
    std::string name;

private:
    friend class ObjectStore;
    Reference *previous_ = nullptr, *next_ = nullptr;
    bool isEnrolled_ = false;
};

/// The reference as a T, or null.
template <class T> T* as(Reference* reference)
{
    if constexpr (std::is_same_v<T, Reference>) return reference;
    else return reference && reference->type == T::vxType ? static_cast<T*>(reference) : nullptr;
}
template <class T> const T* as(const Reference* reference) { return as<T>(const_cast<Reference*>(reference)); }

/// The object as the functions of a program get it.
template <class Handle = vx_reference> Handle handleOf(const Reference* object)
{
    return reinterpret_cast<Handle>(const_cast<Reference*>(object));
}

inline const vx_reference* handlesOf(Reference* const* objects) { return reinterpret_cast<const vx_reference*>(objects); }

/// The delay, pyramid or array that an object is in, or null.
Reference* containerOf(const Reference& object);
/// Of nested ones the last.
Reference* outermostContainer(const Reference& object);

/// Gives one count back for a program. Throws when the last one isn't the program's.
void releaseObject(Reference& object);
/// The same where nobody is there to hear of the program's mistake.
void tryRelease(Reference& object) noexcept;

// For objects that hold others: so that the program sees it, or not.
inline void hold(Reference& object) noexcept { ++object.users, ++object.count; }
void giveBack(Reference& object) noexcept;
inline void use(Reference& object) noexcept { ++object.users; }
void unuse(Reference& object) noexcept;

/// Makes a child an object of its own.
void orphan(Reference& child) noexcept;
/// For an owner that goes: gives its count of a child back. What others still hold lives on as an object of its own.
void letGo(Reference& child) noexcept;
/// Ends all handles to an object. It lives on for those that need it.
void revoke(Reference& object) noexcept;

} // namespace tvk::openvx
