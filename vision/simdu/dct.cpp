// The cosine transform of blocks of 8x8 pixels in 16 bits. Its results differ from the portable ones in the last bit.
#include "vision/reference/mathematics/dct.h"
#include <arm_neon.h>
#include <array>
#include <cmath>

using namespace zel;

using Words = std::array<int16x8_t, 8>; // a block

// Each round swaps one bit of an element's vector number with the same bit of its lane number, by
// exchanging units of 16, 32 and then 64 bits. After three rounds the two numbers have changed
// places.
static void transpose(Words& x)
{
    const auto pairs = [&x](std::size_t distance, auto exchange) {
        for (std::size_t i = 0; i < 8; ++i)
            if (!(i & distance)) exchange(x[i], x[i + distance]);
    };
    pairs(1, [](int16x8_t& a, int16x8_t& b) {
        const int16x8_t old = a;
        a = vtrn1q_s16(old, b);
        b = vtrn2q_s16(old, b);
    });
    pairs(2, [](int16x8_t& a, int16x8_t& b) {
        const int32x4_t x = vreinterpretq_s32_s16(a), y = vreinterpretq_s32_s16(b);
        a = vreinterpretq_s16_s32(vtrn1q_s32(x, y));
        b = vreinterpretq_s16_s32(vtrn2q_s32(x, y));
    });
    pairs(4, [](int16x8_t& a, int16x8_t& b) {
        const int64x2_t x = vreinterpretq_s64_s16(a), y = vreinterpretq_s64_s16(b);
        a = vreinterpretq_s16_s64(vtrn1q_s64(x, y));
        b = vreinterpretq_s16_s64(vtrn2q_s64(x, y));
    });
}

// Row k holds 16384 * cos((2n + 1) * k * pi / 16), and row 0 holds 16384 / sqrt(2) = 11585. Four
// columns are enough: column 7 - n equals column n for even k and is its negative for odd k, hence
// the sums and differences in `forwardColumns`.
static const auto cosines = [] {
    std::array<std::array<s16, 4>, 8> all;
    for (int k = 0; k < 8; ++k)
        for (int n = 0; n < 4; ++n) all[k][n] = k ? s16(std::lround(16384 * std::cos((2 * n + 1) * k * M_PI / 16))) : 11585;
    return all;
}();

/// Down the columns, as a product with the matrix of cosines.
template <int bits> [[gnu::always_inline]] static inline void forwardColumns(Words& x)
{
    int16x8_t sums[4], differences[4];
    for (int n = 0; n < 4; ++n) {
        sums[n] = vaddq_s16(x[n], x[7 - n]);
        differences[n] = vsubq_s16(x[n], x[7 - n]);
    }
#pragma GCC unroll 8
    for (std::size_t k = 0; k < 8; ++k) {
        const int16x8_t* const from = k % 2 ? differences : sums;
        const int16x4_t factors = vld1_s16(cosines[k].data());
        int32x4_t low = vmull_lane_s16(vget_low_s16(from[0]), factors, 0), high = vmull_high_lane_s16(from[0], factors, 0);
        low = vmlal_lane_s16(low, vget_low_s16(from[1]), factors, 1);
        high = vmlal_high_lane_s16(high, from[1], factors, 1);
        low = vmlal_lane_s16(low, vget_low_s16(from[2]), factors, 2);
        high = vmlal_high_lane_s16(high, from[2], factors, 2);
        low = vmlal_lane_s16(low, vget_low_s16(from[3]), factors, 3);
        high = vmlal_high_lane_s16(high, from[3], factors, 3);
        // With these factors a pass gives 2 * 2^14 times the orthonormal transform, so two passes
        // need 30 bits taken off: 12 here first, then 18. The first pass thus keeps three extra
        // bits for the second.
        low = vshrq_n_s32(low, bits);
        high = vshrq_n_s32(high, bits);
        // Takes the lower 16 bits without saturation, so the shifted sums must fit. A block of 255
        // gives 4 * 510 * 11585 >> 12 = 5769 in the first pass and 2039 in the second.
        x[k] = vuzp1q_s16(vreinterpretq_s16_s32(low), vreinterpretq_s16_s32(high));
    }
}

/// Down the columns, from scaled frequencies.
static void inverseColumns(Words& x)
{
    // Multiplies by factor / 32768, rounded. So 6518, 13573 and 21895 are the tangents of pi/16,
    // pi/8 and 3 * pi/16, and 23170 is 1 / sqrt(2). The cosines belonging to the tangents are
    // already in `scales`.
    const auto times = [](int16x8_t a, s16 factor) { return vqrdmulhq_n_s16(a, factor); };
    const auto plus = [](int16x8_t a, int16x8_t b) { return vqaddq_s16(a, b); };
    const auto minus = [](int16x8_t a, int16x8_t b) { return vqsubq_s16(a, b); };
    const int16x8_t a17 = plus(x[1], times(x[7], 6518)), b17 = minus(times(x[1], 6518), x[7]);
    const int16x8_t a35 = vaddq_s16(x[3], times(x[5], 21895)), b35 = vaddq_s16(x[5], times(x[3], -21895));
    const int16x8_t p = minus(a17, a35), q = minus(b17, b35);
    const int16x8_t odd[4] = {plus(a17, a35), times(plus(p, q), 23170), times(minus(p, q), 23170), plus(b17, b35)};
    const int16x8_t sum = plus(x[0], x[4]), difference = minus(x[0], x[4]);
    const int16x8_t a26 = plus(x[2], times(x[6], 13573)), b26 = minus(times(x[2], 13573), x[6]);
    const int16x8_t even[4] = {plus(sum, a26), plus(difference, b26), minus(difference, b26), minus(sum, a26)};
    // Outputs i and 7 - i share the even part and differ in the sign of the odd part.
    for (std::size_t i = 0; i < 4; ++i) {
        x[i] = plus(even[i], odd[i]);
        x[7 - i] = minus(even[i], odd[i]);
    }
}

static void forwardBlockNeon(Plane<const u8> src, Plane<s16> dst)
{
    Words block;
    for (std::size_t y = 0; y < 8; ++y) block[y] = vreinterpretq_s16_u16(vmovl_u8(vld1_u8(src.row(y))));
    // Both passes run down the columns, so the rows are turned into columns for the first pass and
    // back for the second.
    transpose(block);
    forwardColumns<12>(block);
    transpose(block);
    forwardColumns<18>(block);
    for (std::size_t y = 0; y < 8; ++y) vst1q_s16(dst.row(y), block[y]);
    // A constant level in the pixels reaches this frequency alone, so one subtraction serves the
    // whole block.
    dst.data[0] -= blockMeanOffset;
}

/// What the frequencies are multiplied by first.
static const auto scales = [] {
    const auto scale = [](int k) { return k ? std::sqrt(2.0) * std::cos(std::min(k, 8 - k) * M_PI / 16) : 1; };
    std::array<std::array<s16, 8>, 8> all;
    // The largest entry is 32768 * cos(pi / 16)^2 = 31521, which still fits 16 bits.
    for (int i = 0; i < 8; ++i)
        for (int j = 0; j < 8; ++j) all[i][j] = s16(std::lround(16384 * scale(i) * scale(j)));
    return all;
}();

static void inverseBlockNeon(Plane<const s16> src, Plane<u8> dst)
{
    Words block;
    // Shifted by 4 and halved by a scale of 16384, a first frequency of 8 becomes 128 and then 64:
    // one level in units of 1/64. Input outside -2048 to 2047 saturates.
    for (std::size_t y = 0; y < 8; ++y)
        block[y] = vqrdmulhq_s16(vqshlq_n_s16(vld1q_s16(src.row(y)), 4), vld1q_s16(scales[y].data()));
    transpose(block);
    inverseColumns(block);
    transpose(block);
    constexpr s16 half[8] = {8223, 8224, 8223, 8224, 8223, 8224, 8223, 8224}; // 128.5 levels, in 1/64
    // Added to the lowest frequency of each column, this reaches all eight rows. Exact halves go
    // down in even columns and up in odd ones: 32 gives 8255 >> 6 = 128 or 8256 >> 6 = 129.
    block[0] = vaddq_s16(block[0], vld1q_s16(half));
    inverseColumns(block);
    for (std::size_t y = 0; y < 8; ++y) vst1_u8(dst.row(y), vqshrun_n_s16(block[y], 6));
}

void jpege_engine_sw_fdct_u8V(const u8* src, s16* dst, u32 srcStride, u32 dstStride)
{
    forwardBlockNeon({src, srcStride}, {dst, dstStride});
}

void jpegd_engine_sw_idct_8x8_s16V(const s16* src, u8* dst, u32 srcStride, u32 dstStride)
{
    inverseBlockNeon({src, srcStride}, {dst, dstStride});
}

extern "C" void zelDCTu8V(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    imageToCosines<forwardBlockNeon>({src, srcStride}, width, height, {dst, dstStride});
}

extern "C" void zelIDCTs16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    cosinesToImage<inverseBlockNeon>({src, srcStride}, width, height, {dst, dstStride});
}
