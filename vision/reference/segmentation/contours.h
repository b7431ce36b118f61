// How contours lie in each other.
#pragma once
#include "platform/types.h"

namespace zel {

/// Of a contour, in the order that callers know. -1: none.
struct Link {
    s32 next, previous, child, parent;
};

} // namespace zel
