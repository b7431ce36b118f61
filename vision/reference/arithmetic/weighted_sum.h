// What the versions of the weighted sum have in common.
#pragma once
#include "platform/types.h"

namespace zel {

/// A factor in 1/256. Too large ones lose their upper bits.
inline s16 fixedWeight(f32 factor)
{
    const f64 scaled = factor * 256;
    return s16(toInt(scaled + (scaled >= 0 ? 0.5 : -0.5)));
}

} // namespace zel
