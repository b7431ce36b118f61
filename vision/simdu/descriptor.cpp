// The sums of a descriptor, 8 columns at a time.
#include "vision/reference/features/descriptor.h"
#include <arm_neon.h>

namespace {
/// Of the weighted differences in one direction.
struct Sums {
    void add(const u8* after, const u8* before, int16x8_t weights)
    {
        // The products keep only 16 bits per lane, so a weight times 255 must fit a signed word.
        const int16x8_t terms = weights * vreinterpretq_s16_u16(vsubl_u8(vld1_u8(after), vld1_u8(before)));
        // Saturates after each row, so the order of rows matters: three terms of 11220 stop at
        // 32767, and a following -11220 leaves 21547.
        differences = vqaddq_s16(differences, terms);
        sizes += vreinterpretq_u16_s16(vabsq_s16(terms)); // five of 44 * 255 fit
    }
    void store(s32* toDifferences, s32* toSizes) const
    {
        vst1q_s32(toDifferences, vmovl_s16(vget_low_s16(differences)));
        vst1q_s32(toDifferences + 4, vmovl_high_s16(differences));
        // Widened without sign, because sizes may exceed 32767.
        vst1q_s32(toSizes, vreinterpretq_s32_u32(vmovl_u16(vget_low_u16(sizes))));
        vst1q_s32(toSizes + 4, vreinterpretq_s32_u32(vmovl_high_u16(sizes)));
    }
    int16x8_t differences{};
    uint16x8_t sizes{};
};
} // namespace

void zel::sumBandSaturatedV(const u8* patch, std::size_t band, BandColumns& columns)
{
    for (std::size_t x = 0; x < 16; x += 8) {
        Sums across, down;
        for (std::size_t i = 0; i < 5; ++i) {
            const std::size_t y = 5 * band + i;
            // Patch rows are 17 bytes apart, so p - 17 and p + 17 are the pixels above and below.
            // Row 0 serves only as a neighbour: band 1 has its centres in rows 6 to 10.
            const u8* const p = patch + (y + 1) * 17 + 1 + x;
            const int16x8_t weights = vld1q_s16(&descriptorWeights[y][x]);
            across.add(p + 1, p - 1, weights);
            down.add(p + 17, p - 17, weights);
        }
        across.store(columns[0] + x, columns[2] + x);
        down.store(columns[1] + x, columns[3] + x);
    }
}
