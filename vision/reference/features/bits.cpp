// Numbers of set bits, and of bits that differ.
#include "vision/reference/features/bits.h"
#include <bit>

template <class... Sources> static u32 bits(std::size_t length, const Sources*... sources)
{
    u32 sum = 0;
    for (std::size_t i = 0; i < length; ++i) sum += std::popcount(u8((sources[i] ^ ...)));
    return sum;
}

BIT_FUNCTIONS(bits)

// For aligned vectors, which need nothing else.
ZEL_SAME(zelHammingDistance32x1u8C, zelHammingDistance32x1u8a4C)
ZEL_SAME(zelHammingDistance64x1u8C, zelHammingDistance64x1u8a4C)
ZEL_SAME(zelHammingDistance64x4u8C, zelHammingDistance64x4u8a4C)
