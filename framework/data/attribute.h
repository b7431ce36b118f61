// The attributes of objects. Each class has a table of them. It answers queries, describes an object in a meta format, and
// gives a virtual object what a meta format says. Delays and arrays of objects don't copy by the table: a new attribute also
// has to go into the `copy` and `like` of its class.
#pragma once
#include "framework/data/meta_format.h"
#include <cstring>
#include <functional>
#include <span>

namespace tvk::openvx {

/// One row of such a table. Functions that make no sense for the attribute are null.
struct Attribute {
    vx_enum id;
    u32 size, alignment;
    void (*read)(const Reference& object, void* to) = nullptr;             // for a program's query
    void (*write)(MetaFormat& meta, const void* from) = nullptr;           // for a program's validator
    void (*describe)(const Reference& object, MetaFormat& meta) = nullptr; // from the object to a meta format
    void (*adopt)(Reference& object, const MetaFormat& meta) = nullptr;    // and back, to a virtual object
    bool (*set)(Reference& object, const void* from) = nullptr;            // for a program; false for a value without a meaning
};

/// The table of a data class, or of meta formats, by their type; empty for other types.
std::span<const Attribute> attributesOf(u32 type);
/// The row of an attribute, or null.
const Attribute* findAttribute(std::span<const Attribute> table, vx_enum id);

// For classes whose attributes are not data: queries and settings by a table, then by what all objects have in common.
vx_status readAttribute(std::span<const Attribute> table, const Reference& object, vx_enum id, void* to, vx_size size);
vx_status setAttribute(std::span<const Attribute> table, Reference& object, vx_enum id, const void* from, vx_size size);

/// Whether the row takes this memory of a program.
inline bool fits(const Attribute& row, const void* memory, vx_size size)
{
    return memory && size == row.size && reinterpret_cast<std::uintptr_t>(memory) % row.alignment == 0;
}

template <class Member> struct MemberTraits;
template <class Owner, class Type> struct MemberTraits<Type Owner::*> {
    using Class = Owner;
    using Value = std::remove_const_t<Type>;
};
template <class Owner, class Type> struct MemberTraits<Type (Owner::*)() const> {
    using Class = Owner;
    using Value = Type;
};

/// The row for a field, or for a member function that computes the value. `metaField` is where a meta format keeps it.
template <auto member, auto metaField = nullptr> constexpr Attribute attribute(vx_enum id)
{
    using Class = typename MemberTraits<decltype(member)>::Class;
    using Value = typename MemberTraits<decltype(member)>::Value;
    Attribute row{id, sizeof(Value), alignof(Value)};
    row.read = [](const Reference& object, void* to) {
        const Value value = std::invoke(member, static_cast<const Class&>(object));
        std::memcpy(to, &value, sizeof value);
    };
    if constexpr (!std::is_null_pointer_v<decltype(metaField)>) {
        static_assert(sizeof(Value) == sizeof(std::declval<MetaFormat>().*metaField));
        row.write = [](MetaFormat& meta, const void* from) { std::memcpy(&(meta.*metaField), from, sizeof(Value)); };
        row.describe = [](const Reference& object, MetaFormat& meta) {
            meta.*metaField = std::invoke(member, static_cast<const Class&>(object));
        };
        if constexpr (std::is_member_object_pointer_v<decltype(member)>)
            row.adopt = [](Reference& object, const MetaFormat& meta) {
                static_cast<Class&>(object).*member = meta.*metaField;
            };
    }
    return row;
}

/// The same for memory that may lie anywhere.
constexpr Attribute unaligned(Attribute row)
{
    row.alignment = 1;
    return row;
}

/// A row for a value that a program may set: the field itself, or through a member function that returns false for a value
/// without a meaning.
template <auto member, auto metaField = nullptr, auto setter = member> constexpr Attribute setting(vx_enum id)
{
    Attribute row = attribute<member, metaField>(id);
    row.set = [](Reference& object, const void* from) {
        typename MemberTraits<decltype(member)>::Value value;
        std::memcpy(&value, from, sizeof value);
        auto& self = static_cast<typename MemberTraits<decltype(member)>::Class&>(object);
        if constexpr (std::is_member_object_pointer_v<decltype(setter)>) {
            self.*setter = value;
            return true;
        } else {
            return (self.*setter)(value);
        }
    };
    return row;
}

} // namespace tvk::openvx
