// Plain copies, patches turned to their main direction, and vectors brought to one length.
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
    for (s32 y = -8; y <= 8; ++y)
        for (s32 x = -8; x <= 8; ++x) {
            const s32 column = x * cosine - y * sine, row = x * sine + y * cosine; // in 1/16384 pixels
            const auto between = [](s32 a, s32 b, s32 place) { return a + ((b - a) * (place & 0x3FFF) >> 14); };
            const u8* const p = src + 12 * 25 + 12 + (row >> 14) * 25 + (column >> 14);
            *dst++ = between(between(p[0], p[1], column), between(p[25], p[26], column), row);
        }
}
ZEL_NEON(zelCopyRotated17x17u8C, zelCopyRotated17x17u8V)

/// Another thread may set the flag, to end this early.
extern "C" s32 zelVecNormalize36s8f32C(const s8* src, u32 srcStride, const f32* invLen, u32 numVecs, f32 reqNorm, f32* dst,
                                       s32* stopBuild)
{
    for (u32 i = 0; i < numVecs && !__atomic_load_n(stopBuild, __ATOMIC_RELAXED); ++i, src += srcStride, dst += 36) {
        const f32 factor = invLen[i] * reqNorm;
        ZEL_INDEPENDENT_ITERATIONS
        for (int k = 0; k < 36; ++k) dst[k] = src[k] * factor;
    }
    return 0;
}
ZEL_SAME(zelVecNormalize36s8f32C, zelVecNormalize36s8f32V)
