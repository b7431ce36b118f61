// Looks up words in a table of 256, for 16 bytes at a time.
#pragma once
#include "vision/core/types.h"
#include <arm_neon.h>

namespace zel {

/// The low and the high bytes stand apart, as the instructions for tables need them.
struct WordTable {
    u8 low[256], high[256];

    constexpr void set(u32 index, u16 word)
    {
        low[index] = u8(word);
        high[index] = u8(word >> 8);
    }

    /// Takes 256 words.
    void setAll(const u16* words)
    {
        for (u32 i = 0; i < 256; i += 16) {
            const uint8x16x2_t bytes = vld2q_u8(reinterpret_cast<const u8*>(words + i));
            vst1q_u8(low + i, bytes.val[0]);
            vst1q_u8(high + i, bytes.val[1]);
        }
    }

    /// The words for the first and the second half of the indices.
    [[gnu::always_inline]] uint16x8x2_t at(uint8x16_t indices) const
    {
        const uint8x16_t lows = bytesAt(low, indices), highs = bytesAt(high, indices);
        return {vreinterpretq_u16_u8(vzip1q_u8(lows, highs)), vreinterpretq_u16_u8(vzip2q_u8(lows, highs))};
    }

private:
    /// Each quarter of the table leaves the lanes alone whose index lies outside it.
    [[gnu::always_inline]] static uint8x16_t bytesAt(const u8* table, uint8x16_t indices)
    {
        uint8x16_t found = vqtbl4q_u8(vld1q_u8_x4(table), indices);
        found = vqtbx4q_u8(found, vld1q_u8_x4(table + 64), indices ^ 64);
        found = vqtbx4q_u8(found, vld1q_u8_x4(table + 128), indices ^ 128);
        return vqtbx4q_u8(found, vld1q_u8_x4(table + 192), indices ^ 192);
    }
};

} // namespace zel
