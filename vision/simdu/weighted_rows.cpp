// The inner step of products of matrices, 8 columns at a time.
#include "vision/reference/mathematics/weighted_rows.h"
#include <arm_neon.h>

/// Adds two products to each of four sums.
static void addProducts(int32x4_t first, int32x4_t second, s64* sums)
{
    // The products are widened one after the other, because their sum may not fit into 32 bits:
    // twice -32768 * -32768 is 2^31.
    vst1q_s64(sums, vaddw_s32(vaddw_s32(vld1q_s64(sums), vget_low_s32(first)), vget_low_s32(second)));
    vst1q_s64(sums + 2, vaddw_high_s32(vaddw_high_s32(vld1q_s64(sums + 2), first), second));
}

// Adds firstWeight * first[i] + secondWeight * second[i] to sums[i], so the sums must hold values
// on entry.
void zel::addWeightedWordsV(s16 firstWeight, const s16* first, s16 secondWeight, const s16* second, std::size_t count,
                            s64* sums)
{
#pragma GCC unroll 2
    for (; count >= 8; count -= 8, first += 8, second += 8, sums += 8) {
        const int16x8_t a = vld1q_s16(first), b = vld1q_s16(second);
        addProducts(vmull_n_s16(vget_low_s16(a), firstWeight), vmull_n_s16(vget_low_s16(b), secondWeight), sums);
        addProducts(vmull_high_n_s16(a, firstWeight), vmull_high_n_s16(b, secondWeight), sums + 4);
    }
    // Up to 7 columns are left, and the pointers already stand at them.
    if (count) addWeightedWordsC(firstWeight, first, secondWeight, second, count, sums);
}
