// Sums of absolute differences between square blocks.
#include "vision/simdu/vectors.h"
#include "vision/reference/arithmetic/block_match.h"

using namespace zel;

static uint16x8_t addDifferences(uint16x8_t sum, uint8x8_t a, uint8x8_t b) { return vabal_u8(sum, a, b); }
static uint16x8_t addDifferences(uint16x8_t sum, uint8x16_t a, uint8x16_t b)
{
    return vabal_high_u8(vabal_u8(sum, vget_low_u8(a), vget_low_u8(b)), a, b);
}

template <u32 size> static inline u16 difference(Plane<const u8> a, Plane<const u8> b)
{
    using Row = VectorOf<u8, size>;
    uint16x8_t sum{};
    for (u32 y = 0; y < size; ++y) sum = addDifferences(sum, Row::load(a.row(y)), Row::load(b.row(y)));
    return vaddvq_u16(sum);
}

BLOCK_MATCH(difference, 8)
BLOCK_MATCH(difference, 16)
