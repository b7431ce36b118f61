// Loops over the pixels of a row.
#pragma once
#include "vision/core/pixels.h"
#include <bit>
#include <cstring>

namespace zel {

/// Calls f(0) to f(count - 1), most of them in blocks: a loop of fixed length takes the fewest instructions.
template <class F> [[gnu::always_inline]] inline void forEach(std::size_t count, F f)
{
    constexpr std::size_t block = 128;
    std::size_t i = 0;
    for (; i + block <= count; i += block) {
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t k = 0; k < block; ++k) f(i + k);
    }
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t k = 0, rest = count % block; k < rest; ++k) f(i + k);
}

/// Calls f(x) for every x whose mark has any of the bits. Few of them are expected.
template <u8 bits = 255, class F> void forMarked(const u8* marks, std::size_t count, F f)
{
    constexpr u64 low7 = 0x7F7F7F7F7F7F7F7F;
    std::size_t x = 0;
    for (u64 eight; x + 8 <= count; x += 8) {
        std::memcpy(&eight, marks + x, 8);
        eight &= u64{0x0101010101010101} * bits;
        if (eight == 0) continue;
        // The top bit of each byte that is not 0.
        for (u64 top = (((eight & low7) + low7) | eight) & ~low7; top; top &= top - 1)
            f(x + std::size_t(std::countr_zero(top)) / 8);
    }
    for (; x < count; ++x)
        if (marks[x] & bits) f(x);
}

/// The first place from x on whose value differs from the one before.
template <class Byte> std::size_t nextChange(const Byte* row, std::size_t x, std::size_t end)
{
    static_assert(sizeof(Byte) == 1);
    for (u64 here, before; x + 8 <= end; x += 8) {
        std::memcpy(&here, row + x, 8);
        std::memcpy(&before, row + x - 1, 8);
        if (here != before) return x + std::size_t(std::countr_zero(here ^ before)) / 8;
    }
    while (x < end && row[x] == row[x - 1]) ++x;
    return x;
}

} // namespace zel
