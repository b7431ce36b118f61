// The sizes of the levels of a pyramid.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"
#include <cmath>

namespace zel {

/// Width or height of a level: half of the level before, or a quarter of an octave smaller. Every fourth level is the base of
/// the next four.
template <class Level> u32 sizeOf(const Level* levels, u32 i, zelPyramidScale scale, u32 Level::* side)
{
    constexpr f32 factors[4] = {0.5f, 0.8408964f, 0.7071068f, 0.5946036f};
    if (scale == ZELVI_PYRAMID_SCALE_HALF) return u32((u64{levels[i - 1].*side} + 1) / 2);
    return toInt<u32>(std::ceil(f32(levels[(i - 1) / 4 * 4].*side) * factors[i % 4]));
}

} // namespace zel
