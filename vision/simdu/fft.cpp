// Fourier transforms: of images, four rows or columns side by side, and of single sequences, four neighbours at a time.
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
static Four operator*(Four a, Four factors) { return {vqrdmulhq_s32(a.value, factors.value)}; }
/// Adds 1 where the sum is odd and its half is odd too.
static int32x4_t toEven(int32x4_t half, Four a, Four b)
{
    return vaddq_s32(half, vandq_s32(vandq_s32(half, veorq_s32(a.value, b.value)), vdupq_n_s32(1)));
}
static Four halfSum(Four a, Four b) { return {toEven(vhaddq_s32(a.value, b.value), a, b)}; }
static Four halfDifference(Four a, Four b) { return {toEven(vhsubq_s32(a.value, b.value), a, b)}; }
static Four shifted(Four a, s32 bits) { return {vrshlq_s32(a.value, vdupq_n_s32(-bits))}; }
template <class F> Four collect(Four, F f) { return {int32x4_t{f(0), f(1), f(2), f(3)}}; }
static Four raised(Four a, s32 bits) { return {vqshlq_s32(a.value, vdupq_n_s32(bits))}; }
template <> class Extremes<Four> {
public:
    void include(Four numbers)
    {
        lowest_ = vminq_s32(lowest_, numbers.value);
        highest_ = vmaxq_s32(highest_, numbers.value);
    }
    s32 lowest() const { return vminvq_s32(lowest_); }
    s32 highest() const { return vmaxvq_s32(highest_); }

private:
    int32x4_t lowest_{}, highest_{};
};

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
    return forward<Four>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, spareBits<u8>(width, height));
}

extern "C" s32 zelFFTs16V(const s16* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    return forward<Four>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, spareBits<s16>(width, height));
}

extern "C" s32 transformSparsePlaneV(const s16* src, u32 width, u32 height, u64 sumOfMagnitudes, f32* dst)
{
    return forward<Four>(Plane{src, 2 * width}, width, height, Plane{dst, 8 * width}, spareBits(sumOfMagnitudes));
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
    for (u32 column = 0; column < columns; column += Four::lanes) {
        zelCplx32* const x = X + column;
        Complex<Four> first = loadFour(x);
        mergeEnds(first, loadFour(x + half * pitch));
        storeFour(x, first);
        for (u32 k = 1; k <= half / 2; ++k) {
            Complex<Four> low = loadFour(x + k * pitch), high = loadFour(x + (half - k) * pitch);
            mergePair(low, high, halfFactors[k * (longest / u32(n))]);
            storeFour(x + (half - k) * pitch, high);
            storeFour(x + k * pitch, low); // last, because both hold the middle
        }
    }
}

// ---- A single sequence -----------------------------------------------------------------------

/// Shorter sequences don't fill the lanes.
static constexpr u32 shortestForLanes = 4 * Four::lanes;

/// Another factor in each lane. factorOf(lane) points to it.
template <class FactorOf> static Complex<Four> gatherFactors(FactorOf factorOf)
{
    const auto load = [&](u32 lane) { return vld1_s32(&factorOf(lane)->re); };
    const int32x4x2_t parts = vuzpq_s32(vcombine_s32(load(0), load(1)), vcombine_s32(load(2), load(3)));
    return {{parts.val[0]}, {parts.val[1]}};
}

/// Puts the samples into reversed order and does the first stage of `transform`. Each element of `groups` gets the four
/// results of one group. The members of a group lie a quarter of the input apart, so four neighbours start four groups.
static void transformGroups(const zelCplx32* in, u32 quarter, Complex<Four>* groups)
{
    const auto order = reversedOrder(quarter);
    for (std::size_t i = 0; i < quarter; i += Four::lanes) {
        const zelCplx32* const from = in + i;
        const u16* const groupOf = &order[i];
        Complex<Four> x[] = {loadFour(from), loadFour(from + 2 * quarter), loadFour(from + quarter),
                             loadFour(from + 3 * quarter)};
        combineFour<Four, true>(x, 1);
        for (std::size_t k = 0; k < 3; ++k)
            x[k + 1] = x[k + 1] * gatherFactors([&](u32 lane) { return &groupFactors[3 * std::size_t{groupOf[lane]} + k]; });
        transpose(x);
        for (u32 lane = 0; lane < Four::lanes; ++lane) groups[groupOf[lane]] = x[lane];
    }
}

void fft32x16V(const zelCplx32* in, s32 n, zelCplx32* out)
{
    if (!isLength(u32(n), shortestForLanes)) return fft32x16(in, n, out);
    const u32 quarter = u32(n) / 4;
    std::array<Complex<Four>, longest / 4> groups;
    transformGroups(in, quarter, groups.data());
    // The other stages treat the results of a group alike, as if they belonged to four sequences.
    if (quarter == 4) combineFour(groups.data(), 1); // a last stage has no factors, but `transform` would take it for a first
    else transform(groups.data(), quarter);
    for (std::size_t i = 0; i < quarter; ++i) storeFour(out + Four::lanes * i, groups[i]);
}

static Four reversed(Four a)
{
    const int32x4_t pairs = vrev64q_s32(a.value);
    return {vextq_s32(pairs, pairs, 2)};
}
/// The first lane belongs to the address, the others to the three numbers before it.
static Complex<Four> loadBackwards(const zelCplx32* from)
{
    const Complex<Four> x = loadFour(from - (Four::lanes - 1));
    return {reversed(x.re), reversed(x.im)};
}
static void storeBackwards(zelCplx32* to, Complex<Four> x)
{
    storeFour(to - (Four::lanes - 1), {reversed(x.re), reversed(x.im)});
}

/// The loop of `split` and `merge`, four pairs at a time.
template <auto changePair> static void changePairs(zelCplx32* x, std::size_t count)
{
    const std::size_t factorStep = longest / count;
    for (std::size_t k = 1; k <= count / 4; k += Four::lanes) {
        Complex<Four> low = loadFour(x + k), high = loadBackwards(x + count / 2 - k);
        changePair(low, high, gatherFactors([&](u32 lane) { return &halfFactors[(k + lane) * factorStep]; }));
        storeBackwards(x + count / 2 - k, high);
        storeFour(x + k, low); // last, because both hold the middle
    }
}

void lastButterflyV(zelCplx32* X, s32 n)
{
    if (!isLength(u32(n), shortestForLanes)) return lastButterfly(X, n);
    const std::size_t count = u32(n);
    splitEnds(X[0], X[count / 2]);
    changePairs<splitPair<Four, Four>>(X, count);
    // The upper half mirrors the lower one. The last step includes X[n / 2], which is real and so stays as it is.
    for (std::size_t i = 1; i < count / 2; i += Four::lanes) {
        const Complex<Four> x = loadFour(X + i);
        storeBackwards(X + count - i, {x.re, -x.im});
    }
}

void ifftFirstButterflyV(zelCplx32* X, s32 n)
{
    if (!isLength(u32(n), shortestForLanes)) return ifftFirstButterfly(X, n);
    mergeEnds(X[0], X[n / 2]);
    changePairs<mergePair<Four, Four>>(X, u32(n));
}
