// Fourier transforms of images, and their steps.
#include "vision/core/helpers.h"
#include "vision/reference/mathematics/fft_steps.h"
#include "vision/reference/mathematics/image_fft.h"

using namespace zel;

extern "C" s32 zelFFTu8C(const u8* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    return forward<One>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, spareBits<u8>(width, height));
}
ZEL_NEON(zelFFTu8C, zelFFTu8V)

extern "C" s32 zelFFTs16C(const s16* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    return forward<One>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, spareBits<s16>(width, height));
}
ZEL_NEON(zelFFTs16C, zelFFTs16V)

extern "C" s32 transformSparsePlaneC(const s16* src, u32 width, u32 height, u64 sumOfMagnitudes, f32* dst)
{
    // Rows have no gaps: 2 bytes for each sample, 8 for each column of dst. No entry of a spectrum
    // can exceed the sum of the samples' magnitudes, so that sum gives a closer bound than type
    // and size.
    return forward<One>(Plane{src, 2 * width}, width, height, Plane{dst, 8 * width}, spareBits(sumOfMagnitudes));
}
ZEL_NEON(transformSparsePlaneC, transformSparsePlaneV)

extern "C" s32 zelIFFTf32C(const f32* src, u32 srcWidth, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // srcWidth counts f32, two to a complex number, hence the half.
    return inverse<One>(Plane{src, srcStride}, srcWidth / 2, height, Plane{dst, dstStride});
}
ZEL_NEON(zelIFFTf32C, zelIFFTf32V)

extern "C" s32 zelIFFTf32s16C(const f32* src, u32 srcWidth, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    return inverse<One>(Plane{src, srcStride}, srcWidth / 2, height, Plane{dst, dstStride});
}
ZEL_NEON(zelIFFTf32s16C, zelIFFTf32s16V)

// ---- Sequences -------------------------------------------------------------------------------

extern "C" void transformColumnsC(const zelCplx32* in, std::size_t inPitch, s32 n, zelCplx32* out, std::size_t outPitch,
                                  u32 columns)
{
    // The test for n < 2 comes first, so that no negative n reaches the cast. A refused length
    // leaves out as it was.
    if (n < 2 || !isLength(u32(n), 2)) return;
    const u32 count = u32(n);
    const auto order = reversedOrder(count);
    // Each column is read in full before it is written, so in and out may be the same array if
    // their pitches agree too.
    std::array<zelCplx32, longest> sequence;
    for (u32 column = 0; column < columns; ++column) {
        // The transform expects reversed order: of 8 samples, number 3 (011) goes to place 6
        // (110).
        for (u32 i = 0; i < count; ++i) sequence[order[i]] = in[i * inPitch + column];
        transform(sequence.data(), count);
        for (u32 i = 0; i < count; ++i) out[i * outPitch + column] = sequence[i];
    }
}
ZEL_NEON(transformColumnsC, transformColumnsV)

void fft32x16(const zelCplx32* in, s32 n, zelCplx32* out) { transformColumnsC(in, 1, n, out, 1, 1); }
ZEL_NEON(fft32x16, fft32x16V)
void fft32x16Col4V(const zelCplx32* in, u32 inPitch, s32 n, zelCplx32* out, s32 outPitch)
{
    // inPitch counts complex numbers, outPitch halves of them: 1024 puts the entries of a column
    // 512 apart.
    transformColumnsV(in, inPitch, n, out, std::size_t(outPitch) / 2, 4);
}
void fft32x16Col8V(const zelCplx32* in, u32 inPitch, s32 n, zelCplx32* out, s32 outPitch)
{
    transformColumnsV(in, inPitch, n, out, std::size_t(outPitch) / 2, 8);
}

void lastButterfly(zelCplx32* X, s32 n)
{
    if (!isLength(u32(n), 2)) return;
    // This fills entries 0 to n / 2, but X needs room for n because of the loop that follows.
    split(X, u32(n));
    // The spectrum of real samples mirrors itself with the sign of the imaginary part changed. For
    // n = 8, entries 7, 6 and 5 come from 1, 2 and 3.
    for (s32 i = 1; i < n / 2; ++i) X[n - i] = {X[i].re, -X[i].im};
}
ZEL_NEON(lastButterfly, lastButterflyV)

extern "C" void mergeColumnsC(zelCplx32* X, std::size_t pitch, s32 n, u32 columns)
{
    if (!isLength(u32(n), 4)) return;
    std::array<zelCplx32, longest / 2 + 1> sequence;
    for (u32 column = 0; column < columns; ++column) {
        // One entry more is read than written back: for n = 8 five go in and four come out, since
        // merge folds the last into the first.
        for (std::size_t i = 0; i <= u32(n) / 2; ++i) sequence[i] = X[i * pitch + column];
        merge(sequence.data(), u32(n));
        for (std::size_t i = 0; i < u32(n) / 2; ++i) X[i * pitch + column] = sequence[i];
    }
}
ZEL_NEON(mergeColumnsC, mergeColumnsV)

void ifftFirstButterfly(zelCplx32* X, s32 n) { mergeColumnsC(X, 1, n, 1); }
ZEL_NEON(ifftFirstButterfly, ifftFirstButterflyV)
void ifftFirstButterflyCol4V(zelCplx32* X, u32 pitch, s32 n) { mergeColumnsV(X, pitch, n, 4); }
void ifftFirstButterflyCol8V(zelCplx32* X, u32 pitch, s32 n) { mergeColumnsV(X, pitch, n, 8); }

// ---- Numbers ---------------------------------------------------------------------------------

void Radix2BTFLYsc32(zelCplx32* x) { combineTwo(x, 1); }
void Radix4BTFLYsc32(zelCplx32* x) { combineFour(x, 1); }
// Not interchangeable with the one above: entries 1 and 3 come out turned by a quarter, which the
// factors in transform undo.
void Radix4BTFLYqv3sc32(zelCplx32* x) { combineFour<One, true>(x, 1); }

u32 bitrev(u32 v, s32 bits)
{
    // The lowest bit of v moves out first and ends highest: 3 with 4 bits gives 12. Bits of v
    // beyond the count are dropped, and a count of 0 or less gives 0.
    u32 result = 0;
    for (; bits > 0; --bits, v /= 2) result = result * 2 + v % 2;
    return result;
}
// v divided by 2^q: 3 with q = 1 is 1.5. Beyond 24 bits, v is rounded on its way to f32.
f32 fix2float(s32 v, s32 q) { return std::ldexp(1.0f, -q) * f32(v); }
// Values outside the range stop at its ends: 300 gives 255, -5 gives 0.
u8 satu8(s32 v) { return clampTo<u8>(v); }
s16 sats16(s32 v) { return clampTo<s16>(v); }
