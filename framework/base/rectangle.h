// Rectangles by their first corner and size.
#pragma once
#include "platform/types.h"

namespace tvk {

template <class T> struct rectangle {
    T x = 0, y = 0, width = 0, height = 0;

    bool isEmpty() const { return width == 0 || height == 0; }
    /// Whether the other one lies inside. An empty one lies in none.
    bool contain(const rectangle& other) const
    {
        const auto covers = [](u64 start, u64 size, u64 from, u64 length) {
            return from >= start && from + length <= start + size;
        };
        return !other.isEmpty() && covers(x, width, other.x, other.width) && covers(y, height, other.y, other.height);
    }
    bool operator==(const rectangle&) const = default;
};

} // namespace tvk
