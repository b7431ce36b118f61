// Exported functions for numbers of set bits, and of bits that differ. bits(length, a) counts those of a, bits(length, a, b)
// those of a ^ b; both versions have such a function.
#pragma once
#include "vision/core/elementwise.h"

#define BITS_OF_FIXED_LENGTH(bits, length)                                                                              \
    extern "C" u32 VERSION(zelBitCount##length##x1u8)(const u8* src) { return bits(length, src); }                      \
    OTHER_VERSION(zelBitCount##length##x1u8)                                                                            \
    extern "C" void VERSION(zelBitCount##length##x4u8)(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts) \
    {                                                                                                                   \
        const u32 result[] = {bits(length, a), bits(length, b), bits(length, c), bits(length, d)};                      \
        std::copy_n(result, 4, counts);                                                                                 \
    }                                                                                                                   \
    OTHER_VERSION(zelBitCount##length##x4u8)                                                                            \
    extern "C" u32 VERSION(zelHammingDistance##length##x1u8)(const u8* a, const u8* b) { return bits(length, a, b); }   \
    OTHER_VERSION(zelHammingDistance##length##x1u8)

/// The distances of the first vector to the others.
#define DISTANCES_TO_FOUR(bits, length, name)                                                                      \
    extern "C" void VERSION(name)(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances) \
    {                                                                                                              \
        const u32 result[] = {bits(length, a, b), bits(length, a, c), bits(length, a, d), bits(length, a, e)};     \
        std::copy_n(result, 4, distances);                                                                         \
    }                                                                                                              \
    OTHER_VERSION(name)

#define BIT_FUNCTIONS(bits)                                                                                           \
    extern "C" u32 VERSION(zelBitCountu8)(const u8* src, u32 length) { return bits(length, src); }                    \
    OTHER_VERSION(zelBitCountu8)                                                                                      \
    extern "C" u32 VERSION(zelBitCountu32)(const u32* src, u32 count)                                                 \
    {                                                                                                                 \
        return bits(std::size_t{4} * count, reinterpret_cast<const u8*>(src));                                        \
    }                                                                                                                 \
    OTHER_VERSION(zelBitCountu32)                                                                                     \
    extern "C" u32 VERSION(zelHammingDistanceu8)(const u8* a, const u8* b, u32 length) { return bits(length, a, b); } \
    OTHER_VERSION(zelHammingDistanceu8)                                                                               \
    BITS_OF_FIXED_LENGTH(bits, 32)                                                                                    \
    BITS_OF_FIXED_LENGTH(bits, 64)                                                                                    \
    DISTANCES_TO_FOUR(bits, 32, zelHammingDistance32x4u8a4)                                                           \
    DISTANCES_TO_FOUR(bits, 64, zelHammingDistance64x4u8)
