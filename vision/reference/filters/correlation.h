// Filters whose weights come from the caller.
#pragma once
#include "vision/core/scratch.h"
#include "vision/reference/filters/convolution.h"
#include <bit>

namespace zel {

/// Makes each pixel from the `across` x `down` pixels that begin at its place in src, with weight(row, column) for each. The
/// products are added row by row.
template <class Sum, class Weight, class T, class D, class Finish>
void correlate(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width, std::size_t height,
               Plane<D> dst, Finish finish)
{
    constexpr std::size_t block = 64; // sums that fit in registers
    for (std::size_t y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; x += block) {
            const std::size_t count = std::min(block, width - x);
            Sum sums[block] = {};
            const auto addRows = [&](std::size_t n) {
                for (std::size_t i = 0; i < down; ++i)
                    for (std::size_t j = 0; j < across; ++j) {
                        const T* const pixels = src.row(y + i) + x + j;
                        const Sum factor = Sum(weight(i, j));
                        for (std::size_t k = 0; k < n; ++k) sums[k] += factor * Sum(pixels[k]);
                    }
            };
            if (count == block) addRows(block);
            else addRows(count);
            for (std::size_t k = 0; k < count; ++k) dst.row(y)[x + k] = finish(sums[k]);
        }
}

/// How a sum of 32 bits becomes a pixel: divided by 2^shift, and then in the range of the pixel's type.
struct Scaling {
    enum Kind {
        rounded,     // halves up. Any shift does what its number says
        roundedDown, // for shifts from 0 to 31
        wrapped,     // rounded, and then only the lower 16 bits; for shifts from 0 to 32
    };
    Scaling(Kind kind, int shift) : kind(kind), shift(std::clamp(shift, -16, 32)) {}

    Kind kind;
    int shift;
};

/// `correlate` for whole numbers. The filters below take this as their Sums, or VectorSums from vision/simdu.
struct PortableSums {
    template <class Weight, class T, class D>
    static void write(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width,
                      std::size_t height, Plane<D> dst, Scaling scaling)
    {
        correlate<s32>(weight, across, down, src, width, height, dst, [scaling](s32 sum) {
            if (scaling.kind == Scaling::roundedDown) return clampTo<D>(sum >> scaling.shift);
            if (scaling.kind == Scaling::wrapped) return D(shiftRight(sum, scaling.shift));
            return shiftRightClamped<D>(sum, scaling.shift);
        });
    }
};

// ---- Rectangular kernels ---------------------------------------------------------------------

/// Writes the pixels whose windows lie inside the image.
template <class Sums, class Weight, class D, class Finish>
void correlateInside(const Weight* kernel, std::size_t N, Plane<const u8> src, u32 width, u32 height, Plane<D> dst,
                     Finish finish)
{
    const std::size_t margin = N / 2;
    if (width <= 2 * margin || height <= 2 * margin) return;
    Sums::write([=](std::size_t i, std::size_t j) { return kernel[i * N + j]; }, N, N, src, width - 2 * margin,
                height - 2 * margin, Plane<D>{dst.row(margin) + margin, dst.stride}, finish);
}

/// A correlation with the kernel of M columns and N rows turned by half a turn, for all pixels. dst may be src.
template <class Sums, class D, class Finish = Scaling>
zelStatus convolve(const s16* kernel, std::size_t M, std::size_t N, Finish scaling, Plane<const u8> src, u32 width, u32 height,
                   Plane<D> dst, zelBorderType border, u8 value)
{
    const std::size_t paddedWidth = width + M / 2 * 2, paddedHeight = height + N / 2 * 2;
    const Scratch<u8> padded(paddedWidth * paddedHeight);
    if (!padded) return ZELVI_ERROR_NO_MEMORY;
    PadImageu8(src.data, width, height, src.stride, padded.data(), u32(M), u32(N), border, value);
    Sums::write([=](std::size_t i, std::size_t j) { return kernel[(N - 1 - i) * M + M - 1 - j]; }, M, N,
                Plane<const u8>{padded.data(), u32(paddedWidth)}, width, height, dst, scaling);
    return ZELVI_SUCCESS;
}

/// The convolution of two images, where the second lies inside the first. Strides of 0 stand for rows without gaps.
template <class Sums>
void convolveInside(Plane<const s16> src, u32 srcWidth, u32 srcHeight, Plane<const s16> kernel, u32 columns, u32 rows,
                    Plane<s32> dst)
{
    if (!columns || !rows || columns > srcWidth || rows > srcHeight) return;
    const u32 width = srcWidth - columns + 1, height = srcHeight - rows + 1;
    if (!src.stride) src.stride = u32(sizeof(s16)) * srcWidth;
    if (!kernel.stride) kernel.stride = u32(sizeof(s16)) * columns;
    if (!dst.stride) dst.stride = u32(sizeof(s32)) * width;
    Sums::write([=](std::size_t i, std::size_t j) { return kernel.row(rows - 1 - i)[columns - 1 - j]; }, columns, rows, src,
                width, height, dst);
}

/// The Sums of convolveInside. They leave out each product with which a sum would not fit.
struct CautiousSums {
    template <class Weight>
    static void write(Weight weight, std::size_t across, std::size_t down, Plane<const s16> src, std::size_t width,
                      std::size_t height, Plane<s32> dst)
    {
        correlate<Sum>(weight, across, down, src, width, height, dst, [](Sum sum) { return sum.value; });
    }

private:
    struct Sum {
        s32 value;
        Sum operator*(Sum other) const { return {value * other.value}; }
        void operator+=(Sum other)
        {
            const s32 sum = value + other.value; // may wrap
            const bool fits = ((value ^ sum) & (other.value ^ sum)) >= 0 && sum != std::numeric_limits<s32>::max();
            value = fits ? sum : value;
        }
    };
};

// ---- One kernel for the rows and one for the columns -----------------------------------------

/// Calls f(place, count, first, end) for all places of a line. When the window of a kernel lies there, its taps from `first` on
/// and before `end` meet the image, the same for `count` neighbours.
template <class F> void forWindows(std::size_t taps, std::size_t length, F f)
{
    const std::size_t half = taps / 2;
    for (std::size_t place = 0, count; place < length; place += count) {
        const std::size_t first = std::max(place, half) - place, end = std::min(taps, length + half - place);
        count = end - first < taps ? 1 : std::min(length - taps + 1, length - place);
        f(place, count, first, end);
    }
}

/// Beyond the image lie zeros.
template <class Sums, class Weight, class T, class D>
void correlateAcross(const Weight* kernel, std::size_t taps, Plane<const T> src, u32 width, u32 height, Plane<D> dst,
                     Scaling scaling)
{
    forWindows(taps, width, [&](std::size_t x, std::size_t count, std::size_t first, std::size_t end) {
        Sums::write([=](std::size_t, std::size_t j) { return kernel[first + j]; }, end - first, 1,
                    Plane<const T>{src.data + x + first - taps / 2, src.stride}, count, height,
                    Plane<D>{dst.data + x, dst.stride}, scaling);
    });
}
template <class Sums, class Weight, class T, class D>
void correlateDown(const Weight* kernel, std::size_t taps, Plane<const T> src, u32 width, u32 height, Plane<D> dst,
                   Scaling scaling)
{
    forWindows(taps, height, [&](std::size_t y, std::size_t count, std::size_t first, std::size_t end) {
        Sums::write([=](std::size_t i, std::size_t) { return kernel[first + i]; }, 1, end - first,
                    Plane<const T>{src.row(y + first - taps / 2), src.stride}, width, count, Plane<D>{dst.row(y), dst.stride},
                    scaling);
    });
}

/// Weights are fractions of 2^15. `between` has the stride of src.
template <class Sums>
void correlateWords(const s16* kernel, u32 N, Plane<const s16> src, u32 width, u32 height, s16* between, Plane<s16> dst)
{
    if (!src.data || !between || !dst.data) return;
    const Scaling scaling(Scaling::wrapped, 15);
    correlateDown<Sums>(kernel, N, src, width, height, Plane<s16>{between, src.stride}, scaling);
    correlateAcross<Sums>(kernel, N, Plane<const s16>{between, src.stride}, width, height, dst, scaling);
}

/// Divides by 4^shift: so much in the first pass that its sums keep the range of the pixels, and the rest in the second.
template <class Sums>
zelStatus correlateBytes(const s8* kernelX, u32 M, const s8* kernelY, u32 N, s8 shift, Plane<const u8> src, u32 width,
                         u32 height, Plane<u8> dst)
{
    const Scratch<s16> across(std::size_t(width) * height);
    if (!across) return ZELVI_ERROR_NO_MEMORY;
    const int firstShift = M ? std::bit_width(M - 1) : 0;
    const u32 stride = u32(sizeof(s16)) * width;
    correlateAcross<Sums>(kernelX, M, src, width, height, Plane<s16>{across.data(), stride}, {Scaling::wrapped, firstShift});
    correlateDown<Sums>(kernelY, N, Plane<const s16>{across.data(), stride}, width, height, dst,
                        {Scaling::rounded, 2 * shift - firstShift});
    return ZELVI_SUCCESS;
}

} // namespace zel
