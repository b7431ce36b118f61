// Tables of sums, for whole images and for patches, and the sums of lines.
#define VERSION(name) name##V
#include "vision/reference/arithmetic/integral_tables.h"
#include <arm_neon.h>

/// The running sums of 16 bytes.
static uint16x8x2_t runningSums(uint8x16_t bytes)
{
    const uint16x8_t none = vdupq_n_u16(0);
    uint16x8_t odd = vpaddlq_u8(bytes); // sums of pairs, then their running sums
    odd = vaddq_u16(odd, vextq_u16(none, odd, 7));
    odd = vaddq_u16(odd, vextq_u16(none, odd, 6));
    odd = vaddq_u16(odd, vextq_u16(none, odd, 4));
    const uint16x8_t even = vsubq_u16(odd, vshrq_n_u16(vreinterpretq_u16_u8(bytes), 8));
    return vzipq_u16(even, odd);
}
/// The running sums of 8 squares.
static uint32x4x2_t runningSums(uint16x8_t squares)
{
    const uint32x4_t none = vdupq_n_u32(0);
    uint32x4_t odd = vpaddlq_u16(squares);
    odd = vaddq_u32(odd, vextq_u32(none, odd, 3));
    odd = vaddq_u32(odd, vextq_u32(none, odd, 2));
    const uint32x4_t even = vsubq_u32(odd, vshrq_n_u32(vreinterpretq_u32_u16(squares), 16));
    return vzipq_u32(even, odd);
}

/// out = above + left + sums
static void put(const u32* above, u32 left, uint32x4_t sums, u32* out)
{
    vst1q_u32(out, vaddq_u32(vaddq_u32(vld1q_u32(above), vdupq_n_u32(left)), sums));
}
static void put(const u64* above, u64 left, uint32x4_t sums, u64* out)
{
    const uint64x2_t before = vdupq_n_u64(left), first = vaddq_u64(vld1q_u64(above), before);
    const uint64x2_t second = vaddq_u64(vld1q_u64(above + 2), before);
    vst1q_u64(out, vaddw_u32(first, vget_low_u32(sums))), vst1q_u64(out + 2, vaddw_high_u32(second, sums));
}

/// Both do as addRow for so many runs of 8 or 16 terms, and return the sum of all.
template <class T> static T addSquares(const u8* src, std::size_t runs, const T* above, T* out)
{
    T left = 0;
    for (std::size_t x = 0; x != 8 * runs; x += 8) {
        const uint8x8_t bytes = vld1_u8(src + x);
        const auto [low, high] = runningSums(vmull_u8(bytes, bytes)).val;
        put(above + x, left, low, out + x);
        put(above + x + 4, left, high, out + x + 4);
        left += vgetq_lane_u32(high, 3);
    }
    return left;
}
template <Term term> static u32 addBytes(const u8* src, std::size_t runs, const u32* above, u32* out)
{
    uint32x4_t left = vdupq_n_u32(0); // in all lanes
#pragma GCC unroll 2
    for (std::size_t x = 0; x != 16 * runs; x += 16) {
        const uint8x16_t bytes = term == pixels ? vld1q_u8(src + x) : vld2q_u8(src + 2 * x).val[term == seconds];
        const auto [low, high] = runningSums(bytes).val;
        const uint32x4_t sums[] = {vaddw_u16(left, vget_low_u16(low)), vaddw_high_u16(left, low),
                                   vaddw_u16(left, vget_low_u16(high)), vaddw_high_u16(left, high)};
        uint32x4_t results[4]; // all are read before any is written, so that they move in pairs
        for (int i = 0; i < 4; ++i) results[i] = vaddq_u32(sums[i], vld1q_u32(above + x + 4 * i));
        for (int i = 0; i < 4; ++i) vst1q_u32(out + x + 4 * i, results[i]);
        left = vdupq_laneq_u32(sums[3], 3);
    }
    return vgetq_lane_u32(left, 0);
}

template <Term term, class T> static void addRow(const u8* src, std::size_t count, const T* above, T* out)
{
    constexpr std::size_t run = term == squares ? 8 : 16;
    T left; // the sum of all terms so far
    if constexpr (term == squares) left = addSquares(src, count / run, above, out);
    else left = addBytes<term>(src, count / run, above, out);
    for (std::size_t x = count / run * run; x < count; ++x) out[x] = above[x] + (left += termAt<term>(src, x));
}

/// These leave the zeros before the sums to their callers.
#define PATCH(n)                                                                                                    \
    extern "C" void zelIntegratePatch##n##x##n##u8V(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, \
                                                    u32* intgrlImgOut, u32* intgrlSqrdImgOut)                       \
    {                                                                                                               \
        const Plane<const u8> patch{src + std::ptrdiff_t{patchY} * srcStride + patchX, srcStride};                  \
        integrate<pixels>(patch, n, n, Plane<u32>{intgrlImgOut + n + 2, 4 * (n + 1)});                              \
        integrate<squares>(patch, n, n, Plane<u32>{intgrlSqrdImgOut + n + 2, 4 * (n + 1)});                         \
    }
PATCH(12)
PATCH(18)

extern "C" void zelIntegrateImageLineu8V(const u8* src, u16 width, u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    if (width && src && intgrlImgOut && intgrlSqrdImgOut) zelIntegrateImageLineu8C(src, width, intgrlImgOut, intgrlSqrdImgOut);
}
