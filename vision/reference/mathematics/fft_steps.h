// The steps of Fourier transforms, for programs that build their own. Lengths are powers of two up to 4096.
#pragma once
#include "vision/reference/mathematics/fft.h"

using zelCplx32 = zel::Complex<zel::One>;

/// The transform of a sequence. Nothing is scaled.
ZEL_API void fft32x16(const zelCplx32* in, s32 n, zelCplx32* out), fft32x16V(const zelCplx32* in, s32 n, zelCplx32* out);
/// The same for 4 or 8 sequences side by side. The pitches are the distances between the elements of one: of the input in
/// numbers, of the output in halves.
ZEL_API void fft32x16Col4V(const zelCplx32* in, u32 inPitch, s32 n, zelCplx32* out, s32 outPitch);
ZEL_API void fft32x16Col8V(const zelCplx32* in, u32 inPitch, s32 n, zelCplx32* out, s32 outPitch);

/// A real sequence is transformed as n / 2 complex numbers. This turns the result into the true spectrum, with n numbers.
ZEL_API void lastButterfly(zelCplx32* X, s32 n), lastButterflyV(zelCplx32* X, s32 n);
/// The way back, from the first n / 2 + 1 numbers. Real and imaginary parts are exchanged.
ZEL_API void ifftFirstButterfly(zelCplx32* X, s32 n), ifftFirstButterflyV(zelCplx32* X, s32 n);
ZEL_API void ifftFirstButterflyCol4V(zelCplx32* X, u32 pitch, s32 n);
ZEL_API void ifftFirstButterflyCol8V(zelCplx32* X, u32 pitch, s32 n);

/// The work of the functions above, on sequences that lie side by side. Pitches are the distances between the elements of one,
/// in numbers. The SIMD versions need a multiple of four columns.
using TransformColumns = void(const zelCplx32* in, std::size_t inPitch, s32 n, zelCplx32* out, std::size_t outPitch,
                              u32 columns);
using MergeColumns = void(zelCplx32* X, std::size_t pitch, s32 n, u32 columns);
extern "C" TransformColumns transformColumnsC, transformColumnsV;
extern "C" MergeColumns mergeColumnsC, mergeColumnsV;

/// The spectrum of a plane that is mostly empty, without gaps between its rows. Its numbers get all bits that the sum of their
/// magnitudes leaves free. zelFFTs16 leaves room for a plane full of large ones, and so loses the small ones.
using TransformSparsePlane = s32(const s16* src, u32 width, u32 height, u64 sumOfMagnitudes, f32* dst);
extern "C" TransformSparsePlane transformSparsePlaneC, transformSparsePlaneV;

/// Two or four numbers whose transform begins or ends here. The last function turns the second and the fourth by a quarter.
ZEL_API void Radix2BTFLYsc32(zelCplx32* x);
ZEL_API void Radix4BTFLYsc32(zelCplx32* x);
ZEL_API void Radix4BTFLYqv3sc32(zelCplx32* x);

ZEL_API u32 bitrev(u32 v, s32 bits); // the last bits in reverse order
ZEL_API f32 fix2float(s32 v, s32 q); // v / 2^q
ZEL_API u8 satu8(s32 v);             // in the range of the type
ZEL_API s16 sats16(s32 v);
