// Pixels replaced through a table.
#include "vision/simdu/vectors.h"

using namespace zel;

extern "C" zelStatus zelTableLookupu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* lut, u8* dst,
                                       u32 dstStride)
{
    // An instruction looks into a quarter of the table.
    const uint8x16x4_t first = vld1q_u8_x4(lut), second = vld1q_u8_x4(lut + 64);
    const uint8x16x4_t third = vld1q_u8_x4(lut + 128), fourth = vld1q_u8_x4(lut + 192);
    const uint8x16_t quarter = vdupq_n_u8(64);
    const std::size_t whole = srcWidth / 32 * 32;
    for (u32 y = 0; y < srcHeight; ++y) {
        const u8* const from = Plane<const u8>{src, srcStride}.row(y);
        u8* const to = Plane<u8>{dst, dstStride}.row(y);
        for (std::size_t x = 0; x < whole; x += 32) {
            uint8x16_t found[2];
            for (int i = 0; i < 2; ++i) {
                uint8x16_t index = vld1q_u8(from + x + 16 * i);
                found[i] = vqtbl4q_u8(first, index); // 0 for an index outside the quarter
                index = vsubq_u8(index, quarter);
                found[i] = vqtbx4q_u8(found[i], second, index);
                index = vsubq_u8(index, quarter);
                found[i] = vqtbx4q_u8(found[i], third, index);
                found[i] = vqtbx4q_u8(found[i], fourth, vsubq_u8(index, quarter));
            }
            vst1q_u8(to + x, found[0]);
            vst1q_u8(to + x + 16, found[1]);
        }
    }
    return zelTableLookupu8C(src + whole, srcWidth - whole, srcHeight, srcStride, lut, dst + whole, dstStride);
}
