// Bytes from anywhere in a stretch of a row, by the instructions for tables.
#pragma once
#include "platform/types.h"
#include <arm_neon.h>
#include <type_traits>

namespace zel {

/// So many vectors of a row, side by side: 1, 2 or 4.
template <int vectors> struct RowWindow;
template <> struct RowWindow<1> {
    explicit RowWindow(const u8* row) : bytes(vld1q_u8(row)) {}
    uint8x16_t at(uint8x16_t places) const { return vqtbl1q_u8(bytes, places); } // 0 for places outside
    uint8x16_t bytes;
};
template <> struct RowWindow<2> {
    explicit RowWindow(const u8* row) : bytes{vld1q_u8(row), vld1q_u8(row + 16)} {}
    uint8x16_t at(uint8x16_t places) const { return vqtbl2q_u8(bytes, places); }
    uint8x16x2_t bytes;
};
template <> struct RowWindow<4> {
    explicit RowWindow(const u8* row) : bytes{vld1q_u8(row), vld1q_u8(row + 16), vld1q_u8(row + 32), vld1q_u8(row + 48)} {}
    uint8x16_t at(uint8x16_t places) const { return vqtbl4q_u8(bytes, places); }
    uint8x16x4_t bytes;
};

/// Calls work(vectors) for the smallest window that holds `size` bytes. False if there is none, or if it would be larger than
/// the `available` bytes.
template <class Work> bool withWindowFor(std::size_t size, std::size_t available, Work work)
{
    if (size <= 16 && available >= 16) work(std::integral_constant<int, 1>());
    else if (size <= 32 && available >= 32) work(std::integral_constant<int, 2>());
    else if (size <= 64 && available >= 64) work(std::integral_constant<int, 4>());
    else return false;
    return true;
}

} // namespace zel
