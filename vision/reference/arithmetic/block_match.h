// Exported functions for sums of absolute differences between square blocks. difference<size>(a, b) is the sum for two blocks;
// both versions have such a function.
#pragma once
#include "vision/core/elementwise.h"

#define BLOCK_MATCH(difference, size)                                                                                         \
    extern "C" u16 VERSION(zelSumOfAbsoluteDiff##size##x##size##u8)(const u8* a, u32 aStride, const u8* b, u32 bStride)       \
    {                                                                                                                         \
        return difference<size>(::zel::Plane<const u8>{a, aStride}, ::zel::Plane<const u8>{b, bStride});                      \
    }                                                                                                                         \
    OTHER_VERSION(zelSumOfAbsoluteDiff##size##x##size##u8)                                                                    \
    /* The patch at every place in an image. Each sum lies behind the middle of its block. */                                 \
    extern "C" void VERSION(zelSumOfAbsoluteDiffs##size##x##size##u8)(                                                        \
        const u8* patch, u32 patchStride, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u16* dst, u32 dstStride) \
    {                                                                                                                         \
        u8 copy[size * size]; /* stays in registers */                                                                        \
        for (u32 y = 0; y < size; ++y) std::copy_n(patch + std::size_t{y} * patchStride, size, copy + size * y);              \
        const ::zel::Plane<const u8> block{copy, size}, image{src, srcStride};                                                \
        for (std::size_t y = 0; y + size <= srcHeight; ++y)                                                                   \
            for (std::size_t x = 0; x + size <= srcWidth; ++x)                                                                \
                ::zel::Plane<u16>{dst, dstStride}.row(y + size / 2)[x + size / 2] =                                           \
                    difference<size>(block, ::zel::Plane<const u8>{image.row(y) + x, srcStride});                             \
    }                                                                                                                         \
    OTHER_VERSION(zelSumOfAbsoluteDiffs##size##x##size##u8)
