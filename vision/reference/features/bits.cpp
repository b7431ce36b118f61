// Numbers of set bits, and of bits that differ.
#include "vision/reference/features/bits.h"
#include <bit>

using namespace zel;

namespace {
// Counts set bits byte by byte, in one array or in the XOR of two, where a set bit marks a place
// in which they differ. The exported functions choose the length and the number of arrays and
// leave the counting to PortableBits::count. Those for four vectors reach it through the templates
// in bits.h, which also fix the order of the results.
struct PortableBits {
    template <class... Sources> static u32 count(std::size_t length, const Sources*... sources)
    {
        u32 sum = 0;
        // With one source the fold is the byte itself; with two, 0xC ^ 0xA = 0x6 counts 2. ^
        // yields an int, and std::popcount takes unsigned types, hence the cast.
        for (std::size_t i = 0; i < length; ++i) sum += std::popcount(u8((sources[i] ^ ...)));
        return sum;
    }
};
} // namespace

extern "C" u32 zelBitCountu8C(const u8* src, u32 length) { return PortableBits::count(length, src); }
extern "C" u32 zelBitCountu32C(const u32* src, u32 count)
{
    // The order of the bytes within a number makes no difference to its set bits, so bytes will
    // do.
    return PortableBits::count(sizeof(u32) * count, reinterpret_cast<const u8*>(src));
}
extern "C" u32 zelBitCount32x1u8C(const u8* src) { return PortableBits::count(32, src); }
extern "C" u32 zelBitCount64x1u8C(const u8* src) { return PortableBits::count(64, src); }
extern "C" void zelBitCount32x4u8C(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)
{
    countBitsOfFour<PortableBits, 32>(a, b, c, d, counts);
}
extern "C" void zelBitCount64x4u8C(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)
{
    countBitsOfFour<PortableBits, 64>(a, b, c, d, counts);
}
ZEL_NEON(zelBitCountu8C, zelBitCountu8V)
ZEL_NEON(zelBitCountu32C, zelBitCountu32V)
ZEL_NEON(zelBitCount32x1u8C, zelBitCount32x1u8V)
ZEL_NEON(zelBitCount64x1u8C, zelBitCount64x1u8V)
ZEL_NEON(zelBitCount32x4u8C, zelBitCount32x4u8V)
ZEL_NEON(zelBitCount64x4u8C, zelBitCount64x4u8V)

extern "C" u32 zelHammingDistanceu8C(const u8* a, const u8* b, u32 length) { return PortableBits::count(length, a, b); }
// The result is 256 when all bits of the 32 bytes differ.
extern "C" u32 zelHammingDistance32x1u8C(const u8* a, const u8* b) { return PortableBits::count(32, a, b); }
extern "C" u32 zelHammingDistance64x1u8C(const u8* a, const u8* b) { return PortableBits::count(64, a, b); }
extern "C" void zelHammingDistance32x4u8a4C(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)
{
    // a is compared with the other four: distances[0] belongs to b, distances[3] to e.
    hammingDistancesToFour<PortableBits, 32>(a, b, c, d, e, distances);
}
extern "C" void zelHammingDistance64x4u8C(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)
{
    hammingDistancesToFour<PortableBits, 64>(a, b, c, d, e, distances);
}
ZEL_NEON(zelHammingDistanceu8C, zelHammingDistanceu8V)
ZEL_NEON(zelHammingDistance32x1u8C, zelHammingDistance32x1u8V)
ZEL_NEON(zelHammingDistance64x1u8C, zelHammingDistance64x1u8V)
ZEL_NEON(zelHammingDistance32x4u8a4C, zelHammingDistance32x4u8a4V)
ZEL_NEON(zelHammingDistance64x4u8C, zelHammingDistance64x4u8V)

// For aligned vectors, which need nothing else.
ZEL_SAME(zelHammingDistance32x1u8C, zelHammingDistance32x1u8a4C)
ZEL_SAME(zelHammingDistance64x1u8C, zelHammingDistance64x1u8a4C)
ZEL_SAME(zelHammingDistance64x4u8C, zelHammingDistance64x4u8a4C)
