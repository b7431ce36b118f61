// Replaces values by entries of a table, which holds some values of their type or all.
#pragma once
#include "platform/types.h"
#include <cstddef>
#include <limits>

namespace zel {

template <class T> struct Table {
    const T* entries;
    u32 count, offset; // the entry with the index `offset` stands for the value 0

    /// Beyond the table also for values below its first one.
    u32 indexOf(T value) const { return offset + u32(value); }
    bool holdsAllValues() const
    {
        constexpr s64 lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
        return offset + lowest >= 0 && offset + highest < count;
    }
};

/// A value without an entry leaves its place as it was. `to` may be `from`.
template <class T> void lookUp(Table<T> table, std::size_t length, T* to, const T* from)
{
    if (table.holdsAllValues()) {
        const T* const entryOf0 = table.entries + table.offset;
#pragma GCC unroll 8
        for (std::size_t i = 0; i < length; ++i) to[i] = entryOf0[from[i]];
        return;
    }
#pragma GCC unroll 8
    for (std::size_t i = 0; i < length; ++i) {
        const u32 index = table.indexOf(from[i]);
        if (index < table.count) to[i] = table.entries[index];
    }
}

} // namespace zel
