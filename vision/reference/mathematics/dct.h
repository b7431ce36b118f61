// Cosine transforms of images: what the versions share.
#pragma once
#include "vision/core/pixels.h"

/// A block of 8x8 pixels to its frequencies, and back. Strides are in bytes.
ZEL_API void jpege_engine_sw_fdct_u8(const u8* src, s16* dst, u32 srcStride, u32 dstStride);
ZEL_API void jpege_engine_sw_fdct_u8V(const u8* src, s16* dst, u32 srcStride, u32 dstStride);
ZEL_API void jpegd_engine_sw_idct_8x8_s16(const s16* src, u8* dst, u32 srcStride, u32 dstStride);
ZEL_API void jpegd_engine_sw_idct_8x8_s16V(const s16* src, u8* dst, u32 srcStride, u32 dstStride);

namespace zel {

/// Pixels count from the middle grey, 128. That lowers a block's first frequency by this much.
inline constexpr s16 blockMeanOffset = 8 * 128;

/// Rows or columns up to the end of the last block of 8.
constexpr u32 wholeBlocks(u32 size) { return (size + 7) / 8 * 8; }

/// Calls transformBlock(src, dst) for each block of 8x8 pixels.
template <class T, class D, class F> void eachBlock(Plane<const T> src, u32 width, u32 height, Plane<D> dst, F transformBlock)
{
    for (std::size_t y = 0; y < height; y += 8)
        for (std::size_t x = 0; x < width; x += 8)
            transformBlock(Plane<const T>{src.row(y) + x, src.stride}, Plane<D>{dst.row(y) + x, dst.stride});
}

/// Sizes that are no multiples of 8 are rounded up. Strides of 0 stand for rows without gaps.
template <auto forwardBlock> void imageToCosines(Plane<const u8> src, u32 width, u32 height, Plane<s16> dst)
{
    const u64 rowBytes = (u64{width} + 7) / 8 * 8 * sizeof(s16);
    if (src.stride == 0) src.stride = width;
    if (dst.stride == 0) dst.stride = u32(rowBytes);
    if (dst.stride < rowBytes) return;
    eachBlock(src, width, height, dst, forwardBlock);
}

/// The way back. Does nothing for sizes that are no multiples of 8.
template <auto inverseBlock> void cosinesToImage(Plane<const s16> src, u32 width, u32 height, Plane<u8> dst)
{
    if (width % 8 || height % 8) return;
    if (src.stride == 0) src.stride = 2 * width;
    if (dst.stride == 0) dst.stride = width;
    eachBlock(src, width, height, dst, inverseBlock);
}

} // namespace zel
