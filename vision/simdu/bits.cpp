// Numbers of set bits, and of bits that differ.
#include "vision/simdu/vectors.h"
#include "vision/reference/features/bits.h"
#include <bit>

constexpr std::size_t most = 31 * 16; // bytes, so that their counts can be added as bytes

static uint8x16_t load(const u8* from) { return vld1q_u8(from); } // an intrinsic may be a macro, which takes no pack

template <class... Sources> static inline u32 bitsOfFew(std::size_t length, const Sources*... sources)
{
    uint8x16_t counts{};
    for (std::size_t i = 0; i + 16 <= length; i += 16) counts += vcntq_u8((load(sources + i) ^ ...));
    u32 sum = vaddlvq_u8(counts);
    for (std::size_t i = length & ~15; i < length; ++i) sum += std::popcount(u8((sources[i] ^ ...)));
    return sum;
}

template <class... Sources> static inline u32 bits(std::size_t length, const Sources*... sources)
{
    u32 sum = 0;
    for (; length > most; length -= most, ((sources += most), ...)) sum += bitsOfFew(most, sources...);
    return sum + bitsOfFew(length, sources...);
}

BIT_FUNCTIONS(bits)
