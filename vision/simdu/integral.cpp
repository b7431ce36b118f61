// Tables of sums, for whole images and for patches, and the sums of lines.
#include "vision/reference/arithmetic/integral_tables.h"
#include <arm_neon.h>

using namespace zel;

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
    vst1q_u64(out, vaddw_u32(first, vget_low_u32(sums)));
    vst1q_u64(out + 2, vaddw_high_u32(second, sums));
}

/// Both do as addTerms for so many runs of 8 or 16 terms, and return the sum of all.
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
template <Summand term> static u32 addBytes(const u8* src, std::size_t runs, const u32* above, u32* out)
{
    uint32x4_t left = vdupq_n_u32(0); // in all lanes
#pragma GCC unroll 2
    for (std::size_t x = 0; x != 16 * runs; x += 16) {
        const uint8x16_t bytes =
            term == Summand::pixels ? vld1q_u8(src + x) : vld2q_u8(src + 2 * x).val[term == Summand::seconds];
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

namespace {

struct Simd {
    template <Summand term, class T> static void addRow(const u8* src, std::size_t count, const T* above, T* out)
    {
        constexpr std::size_t run = term == Summand::squares ? 8 : 16;
        T left; // the sum of all terms so far
        if constexpr (term == Summand::squares) left = addSquares(src, count / run, above, out);
        else left = addBytes<term>(src, count / run, above, out);
        addTerms<term>(src, count / run * run, count, left, above, out);
    }
};
using Tables = IntegralTables<Simd>;

} // namespace

extern "C" void zelIntegrateImageu8_v2V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dst, u32 dstStride)
{
    Tables::behindZeros<Summand::pixels>({src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}

extern "C" void integrateu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dst, u32 dstStride)
{
    Tables::plain<Summand::pixels>({src, srcStride}, srcWidth, srcHeight, Plane{dst, dstStride});
}

extern "C" void zelIntegrateImageu8u64V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dstIntgrl,
                                        u64* dstIntgrlSqrd, u32 dstIntgrlStride, u32 dstIntgrlSqrdStride)
{
    Tables::plain<Summand::pixels>({src, srcStride}, srcWidth, srcHeight, Plane{dstIntgrl, dstIntgrlStride});
    Tables::plain<Summand::squares>({src, srcStride}, srcWidth, srcHeight, Plane{dstIntgrlSqrd, dstIntgrlSqrdStride});
}

extern "C" void zelIntegrateImageYCbCr420PseudoPlanaru8V(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight,
                                                         u32 srcYStride, u32 srcCStride, u32* integralY, u32* integralCb,
                                                         u32* integralCr, u32 integralYStride, u32 integralCbStride,
                                                         u32 integralCrStride)
{
    Tables::ofYCbCr420({srcY, srcYStride}, {srcC, srcCStride}, srcWidth, srcHeight, {integralY, integralYStride},
                       {integralCb, integralCbStride}, {integralCr, integralCrStride});
}

extern "C" zelStatus zelIntegratePatchu8_v3V(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32 patchW,
                                             u32 patchH, u32* intgrl, u32 intgrlStride, u32* intgrlSqrd, u32 intgrlSqrdStride)
{
    Tables::ofPatch(patchAt(src, srcStride, patchX, patchY), patchW, patchH, {intgrl, intgrlStride},
                    {intgrlSqrd, intgrlSqrdStride});
    return ZELVI_SUCCESS;
}

extern "C" void zelIntegratePatchu8V(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32 patchW, u32 patchH,
                                     u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    const u32 stride = 4 * (patchW + 1);
    Tables::ofPatch(patchAt(src, srcStride, patchX, patchY), patchW, patchH, {intgrlImgOut, stride},
                    {intgrlSqrdImgOut, stride});
}

/// Leaves the zeros before the sums to the caller.
template <u32 side> static void integrateSquare(Plane<const u8> patch, u32* sums, u32* squares)
{
    constexpr u32 columns = side + 1, firstSum = columns + 1, stride = columns * sizeof(u32);
    Tables::plain<Summand::pixels>(patch, side, side, Plane{sums + firstSum, stride});
    Tables::plain<Summand::squares>(patch, side, side, Plane{squares + firstSum, stride});
}

extern "C" void zelIntegratePatch12x12u8V(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32* intgrlImgOut,
                                          u32* intgrlSqrdImgOut)
{
    integrateSquare<12>(patchAt(src, srcStride, patchX, patchY), intgrlImgOut, intgrlSqrdImgOut);
}

extern "C" void zelIntegratePatch18x18u8V(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32* intgrlImgOut,
                                          u32* intgrlSqrdImgOut)
{
    integrateSquare<18>(patchAt(src, srcStride, patchX, patchY), intgrlImgOut, intgrlSqrdImgOut);
}

extern "C" void zelIntegrateImageLineu8V(const u8* src, u16 width, u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    if (width && src && intgrlImgOut && intgrlSqrdImgOut) zelIntegrateImageLineu8C(src, width, intgrlImgOut, intgrlSqrdImgOut);
}
