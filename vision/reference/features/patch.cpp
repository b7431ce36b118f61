// Copies of patches: plain ones, and those that are turned to their main direction.
#include "vision/reference/features/patch.h"
#include "vision/core/pixels.h"
#include <cmath>
#include <cstring>
#include <numbers>

const Phasors phasorLUT = [] {
    Phasors table;
    for (int i = 0; i < 256; ++i) {
        const f64 angle = i * std::numbers::pi / 128;
        table[i] = {s16(16384 * std::cos(angle)), s16(16384 * std::sin(angle))};
    }
    return table;
}();

extern "C" s32 zelCopyC(void* dst, const void* src, size_t nBytes)
{
    if (!dst) return 1;
    std::memcpy(dst, src, nBytes);
    return 0;
}
ZEL_SAME(zelCopyC, zelCopyV)

/// Cuts the middle 17 x 17 pixels out of 25 x 25, turned by 1/1024 of a full turn for each step of the orientation.
extern "C" void zelCopyRotated17x17u8C(const u8* src, u8* dst, s32 orientation)
{
    const auto [cosine, sine] = phasorOf(orientation);
    constexpr s32 srcSize = 25, radius = 8, fractionBits = 14;
    const u8* const middle = src + srcSize / 2 * srcSize + srcSize / 2;
    const auto between = [](s32 a, s32 b, s32 place) {
        return a + ((b - a) * (place & ((1 << fractionBits) - 1)) >> fractionBits);
    };
    for (s32 y = -radius; y <= radius; ++y)
        for (s32 x = -radius; x <= radius; ++x) {
            const s32 column = x * cosine - y * sine, row = x * sine + y * cosine;
            const u8* const above = middle + (row >> fractionBits) * srcSize + (column >> fractionBits);
            const u8* const below = above + srcSize;
            *dst++ = between(between(above[0], above[1], column), between(below[0], below[1], column), row);
        }
}
ZEL_NEON(zelCopyRotated17x17u8C, zelCopyRotated17x17u8V)
