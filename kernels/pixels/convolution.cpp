/*
 * Convolves images and divides the sums by any divisor, with halves rounded up. convolveAndDivide
 * gives DividedSums to the shared convolve, and its write picks the narrowest arithmetic that
 * holds every possible sum before correlate runs. The exported function is separate: it only
 * checks its arguments and leaves the work to convolveRoundingDownV.
 */
#include "kernels/pixels/convolution.h"
#include "vision/reference/filters/correlation.h"
#include <cmath>
#include <cstdlib>
#include <limits>

namespace zel {

/// The Sums of zel::convolve.
struct DividedSums {
    template <class Weight, class T, class D>
    static void write(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width,
                      std::size_t height, Plane<D> dst, u32 divisor)
    {
        s64 largest = 0;
        for (std::size_t i = 0; i < down; ++i)
            for (std::size_t j = 0; j < across; ++j) largest += std::numeric_limits<T>::max() * std::abs(s64(weight(i, j)));
        // The bound uses absolute weights, so partial sums fit as well, in whatever order they are
        // added. For u8 pixels, weights of 128 in total reach 32640 and fit s16, while 129 reach
        // 32895 and need s32 with f64.
        const bool isSmall = largest <= std::numeric_limits<s16>::max() && divisor <= 65536;
        const auto write = isSmall ? divide<s16, f32, Weight, T, D> : divide<s32, f64, Weight, T, D>;
        write(weight, across, down, src, width, height, dst, divisor);
    }

private:
    template <class Sum, class Real, class Weight, class T, class D>
    static void divide(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width,
                       std::size_t height, Plane<D> dst, u32 divisor)
    {
        // Halves are rounded up. With the quarter no quotient is so near to a whole number that the errors of Real matter.
        const Real part = 1 / Real(divisor), middle = Real(divisor) / 2 + Real(0.25);
        // With a divisor of 4, `middle` is 2.25: a sum of 6 gives 8.25 / 4, floored to 2, and -6
        // gives -3.75 / 4, floored to -1.
        const auto divided = [=](Sum sum) { return clampTo<D>(s32(std::floor((Real(sum) + middle) * part))); };
        correlate<Sum>(weight, across, down, src, width, height, dst, divided);
    }
};

template <class T>
zelStatus convolveAndDivide(const s16* kernel, u32 M, u32 N, u32 divisor, Plane<const u8> src, u32 width, u32 height,
                            Plane<T> dst, zelBorderType border, u8 borderValue)
{
    return convolve<DividedSums>(kernel, M, N, divisor, src, width, height, dst, border, borderValue);
}
template zelStatus convolveAndDivide(const s16*, u32, u32, u32, Plane<const u8>, u32, u32, Plane<u8>, zelBorderType, u8);
template zelStatus convolveAndDivide(const s16*, u32, u32, u32, Plane<const u8>, u32, u32, Plane<s16>, zelBorderType, u8);

} // namespace zel

zelStatus zelFilterConvolve5x5NoRoundingu8V(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                            u32 srcStride, u8* dst, u32 dstStride, zelBorderType border, u8)
{
    // Negative shifts are refused here too, as s8 allows them. The border value is ignored, since
    // a replicated border needs none.
    if (border != ZELVI_BORDER_REPLICATE || shift < 1 || shift > 31) return ZELVI_ERROR_BAD_PARAMETER;
    return convolveRoundingDownV(kernel, M, N, shift, {src, srcStride}, width, height, {dst, dstStride});
}
