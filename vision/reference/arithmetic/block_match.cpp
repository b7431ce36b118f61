// Sums of absolute differences between square blocks.
#include "vision/reference/arithmetic/block_match.h"
#include <cstdlib>

using namespace zel;

template <u32 size> static u16 difference(Plane<const u8> a, Plane<const u8> b)
{
    u16 sum = 0;
    for (u32 y = 0; y < size; ++y)
        for (u32 x = 0; x < size; ++x) sum += std::abs(a.row(y)[x] - b.row(y)[x]);
    return sum;
}

BLOCK_MATCH(difference, 8)
BLOCK_MATCH(difference, 16)
