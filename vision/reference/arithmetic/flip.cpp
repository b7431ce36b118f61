// Mirrored images, in another place or in their own.
#include "vision/reference/arithmetic/flip.h"
#include "platform/log.h"
#include <array>

using namespace zel;

// Mirrors images of one-, two- or three-byte pixels left to right, upside down or both. The entry
// points wrap their pointers in planes and call flip(), which works in place if source and
// destination start at the same address, and otherwise fills the destination row by row. Either
// way, rows are mirrored through reverse(), which needs separate ranges, so the work in place goes
// through buffers of one strip.
constexpr std::size_t strip = 64; // pixels moved at a time

using Rgb = std::array<u8, 3>;

/// Copies pixels, the last first.
template <class Pixel> static void reverse(const Pixel* __restrict src, std::size_t count, Pixel* __restrict dst)
{
    if constexpr (sizeof(Pixel) == 3) // channel by channel, which compilers can do with vectors
        for (; count >= strip; src += strip, count -= strip) {
            u8 channels[3][strip];
            for (std::size_t i = 0; i < strip; ++i) {
                const std::size_t j = strip - 1 - i;
                for (int c = 0; c < 3; ++c) channels[c][j] = src[i][c];
            }
            // Strips fill dst from its end: of 100 pixels, 0 to 63 land in 36 to 99, and the loop
            // below puts the other 36 in 0 to 35.
            Pixel* const to = dst + count - strip;
            for (std::size_t i = 0; i < strip; ++i) to[i] = {channels[0][i], channels[1][i], channels[2][i]};
        }
    for (std::size_t i = 0; i < count; ++i) dst[count - 1 - i] = src[i];
}

/// Exchanges pixels, the first with the last and so on. The two ranges do not overlap.
template <class Pixel> static void exchangeReversed(Pixel* a, Pixel* b, std::size_t count)
{
    Pixel fromA[strip], fromB[strip];
    for (std::size_t n; count; a += n, count -= n) {
        // With a count of 100, a[0..63] trades places with b[36..99], then a[64..99] with
        // b[0..35]. Both parts must be in the buffers before either is overwritten.
        n = std::min(count, strip);
        reverse(a, n, fromA);
        reverse(b + count - n, n, fromB);
        std::copy_n(fromA, n, b + count - n);
        std::copy_n(fromB, n, a);
    }
}

template <class Pixel, class Element> static void flipInPlace(u32 width, u32 height, Plane<Element> image, zelFlipDir dir)
{
    const auto row = [=](u32 y) { return reinterpret_cast<Pixel*>(image.row(y)); };
    // The middle pixel of an odd width stays: with 5, the halves start at 0 and 3 and have 2
    // pixels each.
    const auto reverseRow = [=](Pixel* pixels) { exchangeReversed(pixels, pixels + (width + 1) / 2, width / 2); };
    if (dir == ZELVI_FLIP_HORIZONTAL)
        for (u32 y = 0; y < height; ++y) reverseRow(row(y));
    if (dir == ZELVI_FLIP_VERTICAL)
        for (u32 y = 0; y < height / 2; ++y) std::swap_ranges(row(y), row(y) + width, row(height - 1 - y));
    if (dir == ZELVI_FLIP_BOTH) {
        for (u32 y = 0; y < height / 2; ++y) exchangeReversed(row(y), row(height - 1 - y), width);
        // The middle row of an odd height is its own partner, and exchangeReversed() can't take
        // one row as both ranges.
        if (height % 2) reverseRow(row(height / 2));
    }
}

/// A direction that does not exist leaves the image as it is.
template <class Pixel, class Element>
static zelStatus flip(const char* name, u32 width, u32 height, Plane<const Element> src, Plane<Element> dst, zelFlipDir dir)
{
    // Only equal starts count as in place. Images that overlap otherwise must not come here,
    // because reverse() takes its pointers as __restrict.
    if (src.data == dst.data) {
        if (src.stride == dst.stride) {
            flipInPlace<Pixel>(width, height, dst, dir);
            return ZELVI_SUCCESS;
        }
        __android_log_print(ANDROID_LOG_ERROR, "zelvi_lib_log", "Error: %s - Try to do in place but srcStride != dstStride\n",
                            name);
        return ZELVI_ERROR_BAD_PARAMETER;
    }
    for (u32 y = 0; y < height; ++y) {
        const bool upsideDown = dir == ZELVI_FLIP_VERTICAL || dir == ZELVI_FLIP_BOTH;
        const auto from = reinterpret_cast<const Pixel*>(src.row(y));
        const auto to = reinterpret_cast<Pixel*>(dst.row(upsideDown ? height - 1 - y : y));
        if (dir == ZELVI_FLIP_HORIZONTAL || dir == ZELVI_FLIP_BOTH) reverse(from, width, to);
        else std::copy_n(from, width, to);
    }
    return ZELVI_SUCCESS;
}

extern "C" void zelFlipu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride, zelFlipDir dir)
{
    // The status is dropped, so a refusal shows only in the log.
    flip<u8, u8>("zelFlipu8", srcWidth, srcHeight, {src, srcStride}, {dst, dstStride}, dir);
}
ZEL_SAME(zelFlipu8C, zelFlipu8V)

extern "C" void zelFlipu16C(const u16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u16* dst, u32 dstStride, zelFlipDir dir)
{
    flip<u16, u16>("zelFlipu16", srcWidth, srcHeight, {src, srcStride}, {dst, dstStride}, dir);
}
ZEL_SAME(zelFlipu16C, zelFlipu16V)

zelStatus zel::flipPairs(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, zelFlipDir dir)
{
    // An array of two bytes is aligned like a single byte, so unlike u16 it allows odd addresses
    // and strides.
    return flip<std::array<u8, 2>>("zelFlipu16", width, height, src, dst, dir);
}

extern "C" zelStatus zelFlipRGB888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                      zelFlipDir dir)
{
    // The product needs 64 bits: in 32, a width of 1431655766 would wrap to a row of 2 bytes and
    // pass.
    if (!src || !dst || !srcWidth || !srcHeight || 3 * u64{srcWidth} > std::min(srcStride, dstStride))
        return ZELVI_ERROR_BAD_PARAMETER;
    return flip<Rgb, u8>("zelFlipRGB888u8", srcWidth, srcHeight, {src, srcStride}, {dst, dstStride}, dir);
}
ZEL_SAME(zelFlipRGB888u8C, zelFlipRGB888u8V)
