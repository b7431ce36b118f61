// Kernels that halve, double, split and merge one row of chroma. Where they halve, every second sample is dropped.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"

// n counts source samples and may be odd: 5 keeps samples 0, 2 and 4.
extern "C" void downsample_horizontalC(const u8* __restrict src, u8* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) dst[i] = src[2 * i];
}
ZEL_NEON(downsample_horizontalC, downsample_horizontalV)

extern "C" void downsample_horizontal_iC(const u8* __restrict src, u8* __restrict dst, u32 n)
{
    // n counts source pairs, each of two bytes. The step of 4 bytes skips every second pair, so
    // the kept Cb and Cr come from the same pair.
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) {
        dst[2 * i] = src[4 * i];
        dst[2 * i + 1] = src[4 * i + 1];
    }
}
ZEL_SAME(downsample_horizontal_iC, downsample_horizontal_iV)

extern "C" void downsample_and_interleave_horizontalC(const u8* __restrict cb, const u8* __restrict cr, u8* __restrict dst,
                                                      u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) {
        dst[2 * i] = cb[2 * i];
        dst[2 * i + 1] = cr[2 * i];
    }
}
ZEL_NEON(downsample_and_interleave_horizontalC, downsample_and_interleave_horizontalV)

extern "C" void downsample_and_deinterleave_horizontalC(const u8* __restrict src, u8* __restrict cb, u8* __restrict cr, u32 n)
{
    for (std::size_t i = 0; i < (n + 1) / 2; ++i) {
        cb[i] = src[4 * i];
        cr[i] = src[4 * i + 1];
    }
}
ZEL_NEON(downsample_and_deinterleave_horizontalC, downsample_and_deinterleave_horizontalV)

extern "C" void upsample_and_interleave_horizontalC(const u8* __restrict cb, const u8* __restrict cr, u8* __restrict dst, u32 n)
{
    // n counts the samples of one source plane, so 4 * n bytes are written.
    for (std::size_t i = 0; i < n; ++i) {
        const u8 u = cb[i], v = cr[i];
        dst[4 * i] = u;
        dst[4 * i + 1] = v;
        dst[4 * i + 2] = u;
        dst[4 * i + 3] = v;
    }
}
ZEL_SAME(upsample_and_interleave_horizontalC, upsample_and_interleave_horizontalV)

extern "C" void upsample_and_deinterleave_horizontalC(const u8* __restrict src, u8* __restrict cb, u8* __restrict cr, u32 n)
{
    for (std::size_t i = 0; i < n; ++i) {
        const u8 u = src[2 * i], v = src[2 * i + 1];
        cb[2 * i] = u;
        cb[2 * i + 1] = u;
        cr[2 * i] = v;
        cr[2 * i + 1] = v;
    }
}
ZEL_SAME(upsample_and_deinterleave_horizontalC, upsample_and_deinterleave_horizontalV)

extern "C" void izel_yuv_deinterleave_cbcrC(const u8* __restrict src, u32 n, u8* __restrict cb, u8* __restrict cr, u8*)
{
    for (std::size_t i = 0; i < n; ++i) {
        cb[i] = src[2 * i];
        cr[i] = src[2 * i + 1];
    }
}
ZEL_SAME(izel_yuv_deinterleave_cbcrC, izel_yuv_deinterleave_cbcrV)

template <class T> static void interleave(const T* __restrict a, const T* __restrict b, T* __restrict dst, u32 n)
{
    for (std::size_t i = 0; i < n; ++i) {
        dst[2 * i] = a[i];
        dst[2 * i + 1] = b[i];
    }
}
extern "C" void izel_yuv_interleave_chromaC(u8* dst, u32 n, const u8* cb, const u8* cr) { interleave(cb, cr, dst, n); }
ZEL_SAME(izel_yuv_interleave_chromaC, izel_yuv_interleave_chromaV)
extern "C" void interleaves16C(const s16* a, const s16* b, u32 n, s16* dst) { interleave(a, b, dst, n); }
ZEL_SAME(interleaves16C, interleaves16V)

/// Doubles a row of pixels with so many channels. A result lies a quarter of the way from the nearer pixel to the next one, in
/// a row that lies a quarter of the way from near to far. The outermost results are those of the outermost pixels.
template <u32 channels>
static void doubleRow(const u8* __restrict near, const u8* __restrict far, u8* __restrict dst, u32 pixels)
{
    // With no pixel, pixels - 1 would wrap around to a huge index.
    if (!pixels) return;
    const auto between = [=](std::size_t i) { return 3 * near[i] + far[i]; }; // four times the value
    // The index of the first channel of the last source pixel. With 2 channels and 3 pixels it is
    // 4, and the last of the 6 results starts at 2 * 4 + 2 = 10.
    const std::size_t last = std::size_t{channels} * (pixels - 1);
    for (u32 c = 0; c < channels; ++c) {
        // The outermost results have no neighbour on one side, so they are blended from near to
        // far alone. Adding 2 before the shift rounds to the nearest value.
        dst[c] = (between(c) + 2) >> 2;
        dst[2 * last + channels + c] = (between(last + c) + 2) >> 2;
    }
    // Each gap between neighbouring source pixels gives two results, so with the outermost two
    // there are 2 * pixels.
    for (std::size_t i = 0; i < last; i += channels)
        for (u32 c = 0; c < channels; ++c) {
            const u16 left = between(i + c), right = between(i + channels + c);
            // The sum is 16 times the value, at most 16 * 255 + 8 = 4088 with the rounding, which
            // fits in a u16. Where near and far both hold 10 and 20, left is 40 and right is 80:
            // the results are 208 >> 4 = 13 and 288 >> 4 = 18, between the outermost 10 and 20.
            dst[2 * i + channels + c] = u16(3 * left + right + 8) >> 4;
            dst[2 * i + 2 * channels + c] = u16(left + 3 * right + 8) >> 4;
        }
}
// With the same row as near and far, the vertical blend has no effect and just the horizontal one
// is left.
extern "C" void chroma_up_hori_planarC(const u8* src, u8* dst, u32 n) { doubleRow<1>(src, src, dst, n); }
ZEL_SAME(chroma_up_hori_planarC, chroma_up_hori_planarV)
extern "C" void chroma_up_horiC(const u8* src, u8* dst, u32 n) { doubleRow<2>(src, src, dst, n / 2); }
ZEL_SAME(chroma_up_horiC, chroma_up_horiV)
extern "C" void chroma_up_2d_planarC(const u8* near, const u8* far, u8* dst, u32 n) { doubleRow<1>(near, far, dst, n); }
ZEL_SAME(chroma_up_2d_planarC, chroma_up_2d_planarV)
extern "C" void chroma_up_2dC(const u8* near, const u8* far, u8* dst, u32 n) { doubleRow<2>(near, far, dst, n / 2); }
ZEL_SAME(chroma_up_2dC, chroma_up_2dV)
extern "C" void chroma_up_vertC(const u8* __restrict near, const u8* __restrict far, u8* __restrict dst, u32 n)
{
    // n counts pairs, so 2 * n bytes are blended. Near 10 and far 20 give 52 >> 2 = 13; the number
    // of columns stays the same.
    for (std::size_t i = 0; i < std::size_t{2} * n; ++i) dst[i] = u16(3 * near[i] + far[i] + 2) >> 2;
}
ZEL_SAME(chroma_up_vertC, chroma_up_vertV)
