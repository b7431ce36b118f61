// The root of all objects behind handles, and the rules by which they live and end.
#pragma once
#include "VX/vx_types.h"
#include "platform/types.h"
#include <atomic>
#include <memory>
#include <string>
#include <type_traits>

namespace tvk::openvx {

struct Context;

/// An object that a program can hold. Its handle is its address.
///
/// It has two counters, which only the verbs at the end of this file change:
///  - `count` keeps its handles valid, and is what a program sees. The last count of a child belongs to its owner: a graph,
///    node, kernel, pyramid, delay or array, or for a kernel its context.
///  - `users` keeps its memory. All counts together are one user; the others are objects and calls that need it.
struct Reference {
    static constexpr u32 liveMagic = 0x22788238;

    Reference(Context* context, u32 type) : context(context), type(type) {}
    virtual ~Reference();
    Reference(const Reference&) = delete;
    Reference& operator=(const Reference&) = delete;

    virtual vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const;
    virtual vx_status setAttribute(vx_enum attribute, const void* from, vx_size size);

    // An object ends in one of two ways:
    //  - on its own:        mayEnd, for the last count; then the destructor, with the last user
    //  - with its context:  finish, for all objects; then unlink, for all; then all destructors
    // A graph's last run ends, and its nodes are deinitialized, in `finish` or in the destructor, whichever comes first.

    /// Waits for what still needs the handle, and throws when the release is a mistake. False: the count stays.
    virtual bool mayEnd() const;
    /// Nothing runs any more: calls the program's functions a last time. They may still use all objects.
    virtual void finish() {}
    /// Forgets all other objects without giving anything back, so that the destructors may run in any order. An owner makes its
    /// children independent before.
    virtual void unlink() {}

    u32 magic = liveMagic;  // of a handle that may be used
    Context* const context; // its own is itself
    const u32 type;
    std::atomic<u32> count{1}, users{1};
    Reference* owner = nullptr;
    std::string name;
    bool endsWithGraph = false; // the memory of a virtual object, of what is in one, and of their parts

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

/// The image of which an object is a part, at any depth; the object itself if it is no part.
const Reference& wholeOf(const Reference& object);
/// The delay, pyramid or array that an object is in, also as a part of an image there, or null. Call it under the lock of the
/// bindings, unless something keeps the container alive.
Reference* containerOf(const Reference& object);

// ---- The two counters ------------------------------------------------------------------------
//
// Who needs an object chooses a row, and gives back by the same one:
//
//   who                                      takes         count  users   gives back
//   a program                                retain         +1            releaseObject, or tryRelease
//   the owner of a child                     retain         +1            letGo
//   an object, so that the program sees it   hold           +1     +1     giveBack
//   a call that has found it in a list       held           +1     +1     by itself, or handOut
//   an object or a call, unseen              use, tryUse           +1     unuse
//
// A new object has one count, which is its creator's. With the last count its handles end, and the user that the counts are.
// With the last user it is deleted. `revoke` takes all counts at once; `orphan` changes neither counter.

/// Only for an object that still has a count.
inline void retain(Reference& object) noexcept { ++object.count; }
/// Throws when the last count isn't the program's.
void releaseObject(Reference& object);
/// The same where nobody is there to hear of the program's mistake.
void tryRelease(Reference& object) noexcept;

/// Only for an object that still has a user.
inline void use(Reference& object) noexcept { ++object.users; }
/// The same for one whose end may have begun, and then false.
[[nodiscard]] bool tryUse(Reference& object) noexcept;
void unuse(Reference& object) noexcept;

/// Takes a user beside the count, so that the object stays even if a program releases it once too often.
inline void hold(Reference& object) noexcept
{
    use(object);
    retain(object);
}
void giveBack(Reference& object) noexcept;

/// What a lookup has found: held until the caller is done with it, whatever other threads remove or release meanwhile.
struct GiveBack {
    void operator()(Reference* object) const noexcept { giveBack(*object); }
};
template <class T> using Held = std::unique_ptr<T, GiveBack>;

/// Call it under the lock of the list that the object is in, or that another thread could take it from. Null stays null.
template <class T> Held<T> held(T* object) noexcept
{
    if (object) hold(*object);
    return Held<T>(object);
}

/// Makes a child an object of its own, which its context lists.
void orphan(Reference& child) noexcept;
/// For an owner that goes: orphans the child and gives its count back. What others still hold lives on.
void letGo(Reference& child) noexcept;
/// Ends all handles to an object. It lives on for its other users.
void revoke(Reference& object) noexcept;

} // namespace tvk::openvx
