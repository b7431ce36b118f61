// Correlations, and the convolution of two images.
#include "vision/reference/correlation.h"
#include "vision/core/scratch.h"
#include <bit>

using namespace zel;

// ---- Square kernels --------------------------------------------------------------------------

/// Writes the pixels whose windows lie inside the image.
template <class Sum, class Weight, class D, class Finish>
static void correlateInside(const Weight* kernel, std::size_t N, const u8* src, u32 width, u32 height, u32 srcStride,
                            Plane<D> dst, Finish finish)
{
    const std::size_t margin = N / 2;
    if (width <= 2 * margin || height <= 2 * margin) return;
    correlate<Sum>([=](std::size_t i, std::size_t j) { return kernel[i * N + j]; }, N, N, Plane<const u8>{src, srcStride},
                   width - 2 * margin, height - 2 * margin, Plane<D>{dst.row(margin) + margin, dst.stride}, finish);
}

extern "C" void zelFilterCorr3x3s8_v2C(const s8* kernel, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst,
                                       u32 dstStride)
{
    correlateInside<s32>(kernel, 3, src, width, height, srcStride, Plane{dst, dstStride},
                         [](s32 sum) { return clampTo<u8>(sum >> 4); });
}
ZEL_SAME(zelFilterCorr3x3s8_v2C, zelFilterCorr3x3s8_v2V)

extern "C" zelStatus zelFilterCorrNxNu8C(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height, u32 srcStride,
                                         u8* dst, u32 dstStride)
{
    correlateInside<s32>(kernel, N, src, width, height, srcStride, Plane{dst, dstStride}, scaledBy<u8>(shift));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFilterCorrNxNu8C, zelFilterCorrNxNu8V)

extern "C" zelStatus zelFilterCorrNxNu8s16C(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                            u32 srcStride, s16* dst, u32 dstStride)
{
    correlateInside<s32>(kernel, N, src, width, height, srcStride, Plane{dst, dstStride}, scaledBy<s16>(shift));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFilterCorrNxNu8s16C, zelFilterCorrNxNu8s16V)

extern "C" zelStatus zelFilterCorrNxNu8f32C(const f32* kernel, u32 N, const u8* src, u32 width, u32 height, u32 srcStride,
                                            f32* dst, u32 dstStride)
{
    correlateInside<f32>(kernel, N, src, width, height, srcStride, Plane{dst, dstStride}, [](f32 sum) { return sum; });
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFilterCorrNxNu8f32C, zelFilterCorrNxNu8f32V)

// ---- One kernel for the rows and one for the columns -----------------------------------------

/// Calls f(place, count, first, end) for all places of a line. When the window of a kernel lies there, its taps from `first` on
/// and before `end` meet the image, the same for `count` neighbours.
template <class F> static void forWindows(std::size_t taps, std::size_t length, F f)
{
    const std::size_t half = taps / 2;
    for (std::size_t place = 0, count; place < length; place += count) {
        const std::size_t first = std::max(place, half) - place, end = std::min(taps, length + half - place);
        count = end - first < taps ? 1 : std::min(length - taps + 1, length - place);
        f(place, count, first, end);
    }
}

/// Beyond the image lie zeros.
template <class Weight, class T, class D, class Finish>
static void correlateAcross(const Weight* kernel, std::size_t taps, Plane<const T> src, u32 width, u32 height, Plane<D> dst,
                            Finish finish)
{
    forWindows(taps, width, [&](std::size_t x, std::size_t count, std::size_t first, std::size_t end) {
        correlate<s32>([=](std::size_t, std::size_t j) { return kernel[first + j]; }, end - first, 1,
                       Plane<const T>{src.data + x + first - taps / 2, src.stride}, count, height,
                       Plane<D>{dst.data + x, dst.stride}, finish);
    });
}
template <class Weight, class T, class D, class Finish>
static void correlateDown(const Weight* kernel, std::size_t taps, Plane<const T> src, u32 width, u32 height, Plane<D> dst,
                          Finish finish)
{
    forWindows(taps, height, [&](std::size_t y, std::size_t count, std::size_t first, std::size_t end) {
        correlate<s32>([=](std::size_t i, std::size_t) { return kernel[first + i]; }, 1, end - first,
                       Plane<const T>{src.row(y + first - taps / 2), src.stride}, width, count,
                       Plane<D>{dst.row(y), dst.stride}, finish);
    });
}

extern "C" void zelFilterCorrSepNxNs16C(const s16* kernel, u32 N, const s16* src, u32 width, u32 height, u32 srcStride,
                                        s16* tmp, s16* dst, u32 dstStride)
{
    if (!src || !tmp || !dst) return;
    const auto finish = [](s32 sum) { return s16(shiftRight(sum, 15)); };
    correlateDown(kernel, N, Plane<const s16>{src, srcStride}, width, height, Plane{tmp, srcStride}, finish);
    correlateAcross(kernel, N, Plane<const s16>{tmp, srcStride}, width, height, Plane{dst, dstStride}, finish);
}
ZEL_SAME(zelFilterCorrSepNxNs16C, zelFilterCorrSepNxNs16V)

#define CORRELATION(N, portable, simd)                                                                                 \
    extern "C" void portable(const s16* kernel, const s16* src, u32 width, u32 height, u32 srcStride, s16* tmp,        \
                             s16* dst, u32 dstStride)                                                                  \
    {                                                                                                                  \
        zelFilterCorrSepNxNs16C(kernel, N, src, width, height, srcStride, tmp, dst, dstStride);                        \
    }                                                                                                                  \
    ZEL_SAME(portable, simd)
CORRELATION(9, zelFilterCorrSep9x9s16C, zelFilterCorrSep9x9s16V)
CORRELATION(11, zelFilterCorrSep11x11s16C, zelFilterCorrSep11x11s16V)
CORRELATION(13, zelFilterCorrSep13x13s16C, zelFilterCorrSep13x13s16V)
CORRELATION(15, zelFilterCorrSep15x15s16C, zelFilterCorrSep15x15s16V)
CORRELATION(17, zelFilterCorrSep17x17s16C, zelFilterCorrSep17x17s16V)

/// Divides by 4^shift: so much in the first pass that its sums keep the range of the pixels, and the rest in the second.
extern "C" zelStatus zelFilterCorrSepMxNu8C(const s8* kernelX, u32 M, const s8* kernelY, u32 N, s8 shift, const u8* src,
                                            u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const Scratch<s16> across(std::size_t(width) * height);
    if (!across) return ZELVI_ERROR_NO_MEMORY;
    const int firstShift = M ? std::bit_width(M - 1) : 0;
    const Plane middle{across.data(), u32(sizeof(s16)) * width};
    correlateAcross(kernelX, M, Plane<const u8>{src, srcStride}, width, height, middle,
                    [=](s32 sum) { return s16(shiftRight(sum, firstShift)); });
    correlateDown(kernelY, N, Plane<const s16>{middle.data, middle.stride}, width, height, Plane{dst, dstStride},
                  scaledBy<u8>(2 * shift - firstShift));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFilterCorrSepMxNu8C, zelFilterCorrSepMxNu8V)

// ---- Two images ------------------------------------------------------------------------------

/// A sum that leaves out what it cannot hold.
struct CautiousSum {
    s32 value;
    CautiousSum operator*(CautiousSum other) const { return {value * other.value}; }
    void operator+=(CautiousSum other)
    {
        const s32 sum = value + other.value;   // may wrap
        const bool fits = ((value ^ sum) & (other.value ^ sum)) >= 0 && sum != std::numeric_limits<s32>::max();
        value = fits ? sum : value;
    }
};

extern "C" void zelConvValids16C(const s16* src1, u32 src1Width, u32 src1Height, u32 src1Stride,
                                 const s16* src2, u32 src2Width, u32 src2Height, u32 src2Stride, s32* dst, u32 dstStride)
{
    if (!src2Width || !src2Height || src2Width > src1Width || src2Height > src1Height) return;
    const u32 width = src1Width - src2Width + 1, height = src1Height - src2Height + 1;
    const Plane<const s16> kernel{src2, src2Stride ? src2Stride : u32(sizeof(s16)) * src2Width};
    correlate<CautiousSum>(
        [=](std::size_t i, std::size_t j) { return kernel.row(src2Height - 1 - i)[src2Width - 1 - j]; }, src2Width, src2Height,
        Plane<const s16>{src1, src1Stride ? src1Stride : u32(sizeof(s16)) * src1Width}, width, height,
        Plane<s32>{dst, dstStride ? dstStride : u32(sizeof(s32)) * width}, [](CautiousSum sum) { return sum.value; });
}
ZEL_SAME(zelConvValids16C, zelConvValids16V)
