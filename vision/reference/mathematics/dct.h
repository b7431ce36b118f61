// Cosine transforms of images: what the versions share.
#pragma once
#include "vision/core/pixels.h"

/// A block of 8x8 pixels to its frequencies, and back. Strides are in bytes.
ZEL_API void jpege_engine_sw_fdct_u8(const u8* src, s16* dst, u32 srcStride, u32 dstStride);
ZEL_API void jpege_engine_sw_fdct_u8V(const u8* src, s16* dst, u32 srcStride, u32 dstStride);
ZEL_API void jpegd_engine_sw_idct_8x8_s16(const s16* src, u8* dst, u32 srcStride, u32 dstStride);
ZEL_API void jpegd_engine_sw_idct_8x8_s16V(const s16* src, u8* dst, u32 srcStride, u32 dstStride);

/// Calls transformBlock(src, dst) for each block of 8x8 pixels.
namespace zel {
template <class T, class D, class F> void eachBlock(Plane<const T> src, u32 width, u32 height, Plane<D> dst, F transformBlock)
{
    for (std::size_t y = 0; y < height; y += 8)
        for (std::size_t x = 0; x < width; x += 8)
            transformBlock(Plane<const T>{src.row(y) + x, src.stride}, Plane<D>{dst.row(y) + x, dst.stride});
}
} // namespace zel

/// The exported functions, with suffixes for the version of those for blocks and for images. Sizes that are no multiples of 8
/// are rounded up on the way to frequencies, and refused on the way back.
#define BLOCK_TRANSFORMS(blockSuffix, suffix, forward, inverse)                                                            \
    void jpege_engine_sw_fdct_u8##blockSuffix(const u8* src, s16* dst, u32 srcStride, u32 dstStride)                       \
    {                                                                                                                      \
        forward(Plane{src, srcStride}, Plane{dst, dstStride});                                                             \
    }                                                                                                                      \
    void jpegd_engine_sw_idct_8x8_s16##blockSuffix(const s16* src, u8* dst, u32 srcStride, u32 dstStride)                  \
    {                                                                                                                      \
        inverse(Plane{src, srcStride}, Plane{dst, dstStride});                                                             \
    }                                                                                                                      \
    extern "C" void zelDCTu8##suffix(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)         \
    {                                                                                                                      \
        const u64 rowBytes = (u64{width} + 7) / 8 * 16;                                                                    \
        if (dstStride == 0) dstStride = u32(rowBytes);                                                                     \
        if (dstStride < rowBytes) return;                                                                                  \
        eachBlock(Plane{src, srcStride ? srcStride : width}, width, height, Plane{dst, dstStride}, forward);               \
    }                                                                                                                      \
    extern "C" void zelIDCTs16##suffix(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)       \
    {                                                                                                                      \
        if (width % 8 || height % 8) return;                                                                               \
        eachBlock(Plane{src, srcStride ? srcStride : 2 * width}, width, height, Plane{dst, dstStride ? dstStride : width}, \
                  inverse);                                                                                                \
    }
