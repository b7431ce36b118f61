// Looks up words in a table of 256, for 16 bytes at a time.
#pragma once
#include "platform/types.h"
#include <arm_neon.h>
#include <array>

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

    /// For each vector of indices the words of its first and its second half. The table doesn't stay in registers, so it pays
    /// to ask for several at once.
    template <class... Indices> [[gnu::always_inline]] auto at(Indices... indices) const
    {
        constexpr std::size_t count = sizeof...(indices);
        const Bytes<count> lows = bytesAt<count>(low, {indices...}), highs = bytesAt<count>(high, {indices...});
        std::array<uint16x8x2_t, count> words;
        for (std::size_t i = 0; i < count; ++i)
            words[i] = {vreinterpretq_u16_u8(vzip1q_u8(lows[i], highs[i])), vreinterpretq_u16_u8(vzip2q_u8(lows[i], highs[i]))};
        return words;
    }

private:
    template <std::size_t count> using Bytes = std::array<uint8x16_t, count>;

    /// Each quarter of the table leaves the lanes alone whose index lies outside it.
    template <std::size_t count> [[gnu::always_inline]] static Bytes<count> bytesAt(const u8* table, Bytes<count> indices)
    {
        Bytes<count> found;
#pragma GCC unroll 4
        for (u32 start = 0; start < 256; start += 64) {
            const uint8x16x4_t quarter = vld1q_u8_x4(table + start);
            for (std::size_t i = 0; i < count; ++i)
                found[i] = start ? vqtbx4q_u8(found[i], quarter, indices[i] ^ u8(start)) : vqtbl4q_u8(quarter, indices[i]);
        }
        return found;
    }
};

} // namespace zel
