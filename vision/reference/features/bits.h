// Numbers of set bits, and of bits that differ, for four vectors at a time. Each version has its own class Bits:
// Bits::count(length, a) counts the bits of a, and Bits::count(length, a, b) those of a ^ b.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

template <class Bits, std::size_t length> void countBitsOfFour(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)
{
    const u32 result[] = {Bits::count(length, a), Bits::count(length, b), Bits::count(length, c), Bits::count(length, d)};
    std::copy_n(result, 4, counts);
}

/// The distances of the first vector to the others.
template <class Bits, std::size_t length>
void hammingDistancesToFour(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)
{
    const u32 result[] = {Bits::count(length, a, b), Bits::count(length, a, c), Bits::count(length, a, d),
                          Bits::count(length, a, e)};
    std::copy_n(result, 4, distances);
}

} // namespace zel
