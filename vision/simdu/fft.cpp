// Fourier transforms of images, four rows or columns side by side.
#include "vision/core/helpers.h"
#include "vision/reference/mathematics/fft_steps.h"
#include "vision/reference/mathematics/image_fft.h"
#include <arm_neon.h>
#include <cstring>
#include <memory>

namespace zel {

struct Four {
    static constexpr u32 lanes = 4;
    int32x4_t value;
};
static Four operator+(Four a, Four b) { return {vqaddq_s32(a.value, b.value)}; }
static Four operator-(Four a, Four b) { return {vqsubq_s32(a.value, b.value)}; }
static Four operator-(Four a) { return {vqnegq_s32(a.value)}; }
static Four operator*(Four a, s32 factor) { return {vqrdmulhq_n_s32(a.value, factor)}; }
/// Adds 1 where the sum is odd and its half is odd too.
static int32x4_t toEven(int32x4_t half, Four a, Four b)
{
    return vaddq_s32(half, vandq_s32(vandq_s32(half, veorq_s32(a.value, b.value)), vdupq_n_s32(1)));
}
static Four halfSum(Four a, Four b) { return {toEven(vhaddq_s32(a.value, b.value), a, b)}; }
static Four halfDifference(Four a, Four b) { return {toEven(vhsubq_s32(a.value, b.value), a, b)}; }
static Four shifted(Four a, s32 bits) { return {vrshlq_s32(a.value, vdupq_n_s32(-bits))}; }
template <class F> Four collect(Four, F f) { return {int32x4_t{f(0), f(1), f(2), f(3)}}; }

static void transpose(int32x4_t& a, int32x4_t& b, int32x4_t& c, int32x4_t& d)
{
    const int32x4x2_t ab = vtrnq_s32(a, b), cd = vtrnq_s32(c, d);
    a = vcombine_s32(vget_low_s32(ab.val[0]), vget_low_s32(cd.val[0]));
    b = vcombine_s32(vget_low_s32(ab.val[1]), vget_low_s32(cd.val[1]));
    c = vcombine_s32(vget_high_s32(ab.val[0]), vget_high_s32(cd.val[0]));
    d = vcombine_s32(vget_high_s32(ab.val[1]), vget_high_s32(cd.val[1]));
}
static void transpose(Complex<Four> (&x)[4])
{
    transpose(x[0].re.value, x[1].re.value, x[2].re.value, x[3].re.value);
    transpose(x[0].im.value, x[1].im.value, x[2].im.value, x[3].im.value);
}
static void storeSpectrum(f32* to, Complex<Four> x, f32 factor)
{
    const float32x4x2_t parts = {vmulq_n_f32(vcvtq_f32_s32(x.re.value), factor),
                                 vmulq_n_f32(vcvtq_f32_s32(x.im.value), factor)};
    vst2q_f32(to, parts);
}
template <class T> void storePixels(T* to, Four x, u32 count)
{
    const int16x4_t words = vqmovn_s32(x.value);
    T pixels[8];
    if constexpr (sizeof(T) == 1) vst1_u8(pixels, vqmovun_s16(vcombine_s16(words, words)));
    else vst1_s16(pixels, words);
    if (count == 4) std::memcpy(to, pixels, 4 * sizeof(T));
    else std::copy_n(pixels, count, to);
}

} // namespace zel

using namespace zel;

extern "C" s32 zelFFTu8V(const u8* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    return forward<Four>(Plane{src, srcStride}, width, height, Plane{dst, dstStride});
}

extern "C" s32 zelFFTs16V(const s16* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    return forward<Four>(Plane{src, srcStride}, width, height, Plane{dst, dstStride});
}

extern "C" s32 zelIFFTf32V(const f32* src, u32 srcWidth, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return inverse<Four>(Plane{src, srcStride}, srcWidth / 2, height, Plane{dst, dstStride});
}

extern "C" s32 zelIFFTf32s16V(const f32* src, u32 srcWidth, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    return inverse<Four>(Plane{src, srcStride}, srcWidth / 2, height, Plane{dst, dstStride});
}

// ---- Sequences -------------------------------------------------------------------------------

static Complex<Four> loadFour(const zelCplx32* from)
{
    const int32x4x2_t parts = vld2q_s32(&from->re.value);
    return {{parts.val[0]}, {parts.val[1]}};
}
static void storeFour(zelCplx32* to, Complex<Four> x)
{
    const int32x4x2_t parts = {x.re.value, x.im.value};
    vst2q_s32(&to->re.value, parts);
}

/// Null without memory. Four long sequences are too much for the stack, and a refusal of scratch would count as a failure.
static std::unique_ptr<Complex<Four>[]> roomForFour(u32 count)
{
    return std::unique_ptr<Complex<Four>[]>(new (std::nothrow) Complex<Four>[count]);
}

void transformColumnsV(const zelCplx32* in, std::size_t inPitch, s32 n, zelCplx32* out, std::size_t outPitch, u32 columns)
{
    if (n < 2 || !isLength(u32(n), 2)) return;
    const u32 count = u32(n);
    const auto sequences = roomForFour(count);
    if (!sequences) return transformColumnsC(in, inPitch, n, out, outPitch, columns);
    const auto order = reversedOrder(count);
    for (u32 column = 0; column < columns; column += Four::lanes) {
        for (u32 i = 0; i < count; ++i) sequences[order[i]] = loadFour(in + i * inPitch + column);
        transform(sequences.get(), count);
        for (u32 i = 0; i < count; ++i) storeFour(out + i * outPitch + column, sequences[i]);
    }
}

void mergeColumnsV(zelCplx32* X, std::size_t pitch, s32 n, u32 columns)
{
    if (!isLength(u32(n), 4)) return;
    const u32 half = u32(n) / 2;
    const auto sequences = roomForFour(half + 1);
    if (!sequences) return mergeColumnsC(X, pitch, n, columns);
    for (u32 column = 0; column < columns; column += Four::lanes) {
        for (u32 i = 0; i <= half; ++i) sequences[i] = loadFour(X + i * pitch + column);
        merge(sequences.get(), u32(n));
        for (u32 i = 0; i < half; ++i) storeFour(X + i * pitch + column, sequences[i]);
    }
}
