// Numbers of set bits, and of bits that differ.
#include "vision/reference/features/bits.h"
#include <arm_neon.h>
#include <bit>

using namespace zel;

// Counts the set bits of one array, or of the exclusive or of two, 16 bytes at a time.
// VectorBits::count cuts the input into pieces of at most this size, and bitsOfFew adds up each
// piece in byte lanes before it widens the sum. A lane gains at most 8 per vector, so 31 vectors
// reach 248, while a 32nd could reach 256 and wrap.
constexpr std::size_t most = 31 * 16; // bytes, so that their counts can be added as bytes

static uint8x16_t load(const u8* from) { return vld1q_u8(from); } // an intrinsic may be a macro, which takes no pack

template <class... Sources> static inline u32 bitsOfFew(std::size_t length, const Sources*... sources)
{
    // The fold over ^ leaves a single source as it is and gives two sources their differing bits.
    uint8x16_t counts{};
    for (std::size_t i = 0; i + 16 <= length; i += 16) counts += vcntq_u8((load(sources + i) ^ ...));
    // The sum across the lanes needs more than a byte: it can reach 16 * 248 = 3968.
    u32 sum = vaddlvq_u8(counts);
    // The bytes behind the last whole vector: for a length of 37 these are 32 to 36. The cast
    // undoes the promotion to int, as std::popcount takes unsigned types only.
    for (std::size_t i = length & ~15; i < length; ++i) sum += std::popcount(u8((sources[i] ^ ...)));
    return sum;
}

namespace {
struct VectorBits {
    template <class... Sources> static u32 count(std::size_t length, const Sources*... sources)
    {
        u32 sum = 0;
        // A length of exactly 496 skips the loop and is left to the last call, which also handles
        // 0.
        for (; length > most; length -= most) {
            sum += bitsOfFew(most, sources...);
            ((sources += most), ...);
        }
        return sum + bitsOfFew(length, sources...);
    }
};
} // namespace

extern "C" u32 zelBitCountu8V(const u8* src, u32 length) { return VectorBits::count(length, src); }
extern "C" u32 zelBitCountu32V(const u32* src, u32 count)
{
    // The order of bytes in a word does not matter to a count.
    return VectorBits::count(sizeof(u32) * count, reinterpret_cast<const u8*>(src));
}
extern "C" u32 zelBitCount32x1u8V(const u8* src) { return VectorBits::count(32, src); }
extern "C" u32 zelBitCount64x1u8V(const u8* src) { return VectorBits::count(64, src); }
extern "C" void zelBitCount32x4u8V(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)
{
    countBitsOfFour<VectorBits, 32>(a, b, c, d, counts);
}
extern "C" void zelBitCount64x4u8V(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)
{
    countBitsOfFour<VectorBits, 64>(a, b, c, d, counts);
}

extern "C" u32 zelHammingDistanceu8V(const u8* a, const u8* b, u32 length) { return VectorBits::count(length, a, b); }
extern "C" u32 zelHammingDistance32x1u8V(const u8* a, const u8* b) { return VectorBits::count(32, a, b); }
extern "C" u32 zelHammingDistance64x1u8V(const u8* a, const u8* b) { return VectorBits::count(64, a, b); }
extern "C" void zelHammingDistance32x4u8a4V(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)
{
    hammingDistancesToFour<VectorBits, 32>(a, b, c, d, e, distances);
}
extern "C" void zelHammingDistance64x4u8V(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)
{
    hammingDistancesToFour<VectorBits, 64>(a, b, c, d, e, distances);
}
