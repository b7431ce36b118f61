// Places in an image.
#pragma once
#include "platform/types.h"

namespace zel {

/// x goes to the right, y down. Points in space are in vision/reference/geometry/vector.h.
template <class Number> struct Point2 {
    Number x, y;
    bool operator==(const Point2&) const = default;
};

} // namespace zel
