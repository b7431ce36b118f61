// Filters of 3 x 3 bytes in NEON, in the two steps of vision/core/window.h, but with the columns in registers.
#pragma once
#include "vision/core/window.h"
#include <arm_neon.h>

namespace zel {

inline void storePixels(u8* out, uint8x16_t pixels) { vst1q_u8(out, pixels); }
inline void storePixels(s8* out, int8x16_t pixels) { vst1q_s8(out, pixels); }
inline void storePixels(s16* out, int16x8x2_t pixels)
{
    vst1q_s16(out, pixels.val[0]);
    vst1q_s16(out + 8, pixels.val[1]);
}

/// As `filter`. The Filter says how:
///     Portable                      the same filter for `filter`
///     columns(above, here, below)   folds 16 columns of three pixels
///     from<n>(a, b)                 the 16 columns that begin n columns after those of `a`, which `b` continues
///     pixels(left, middle, right)   folds the columns of 16 windows
template <class Filter, class D = u8>
void filter3x3(Plane<const u8> src, std::size_t width, std::size_t height, Plane<D> dst, zelBorderType border, u8 value)
{
    using Portable = typename Filter::Portable;
    if (width < 18 || height < 3) return filter<Portable>(src, width, height, dst, border, value);
    const uint8x16_t values = vdupq_n_u8(value);
    const auto beyond = Filter::columns(values, values, values);
    for (std::size_t y = 1; y + 1 < height; ++y) {
        const auto columns = [above = src.row(y - 1), here = src.row(y), below = src.row(y + 1)](std::size_t x) {
            return Filter::columns(vld1q_u8(above + x), vld1q_u8(here + x), vld1q_u8(below + x));
        };
        D* const out = dst.row(y);
        const auto write = [out](std::size_t x, const auto& a, const auto& b) { // 16 pixels from x + 1 on
            storePixels(out + x + 1, Filter::pixels(a, Filter::template from<1>(a, b), Filter::template from<2>(a, b)));
        };
        const auto writeAlone = [&](std::size_t x) {
            storePixels(out + x + 1, Filter::pixels(columns(x), columns(x + 1), columns(x + 2)));
        };
        std::size_t x = 0;
        auto a = columns(0);
#pragma GCC unroll 8
        for (; x + 48 <= width; x += 32) {
            const auto b = columns(x + 16), c = columns(x + 32);
            write(x, a, b);
            write(x + 16, b, c);
            a = c;
        }
        if (x + 32 <= width) {
            write(x, a, columns(x + 16));
            x += 16;
        }
        if (x + 18 < width) writeAlone(x);
        writeAlone(width - 18);

        if (border == ZELVI_BORDER_UNDEFINED) continue;
        const auto first = columns(0), last = columns(width - 16);
        const bool constant = border == ZELVI_BORDER_CONSTANT;
        D pixels[16];
        storePixels(pixels, Filter::pixels(constant ? beyond : first, first, columns(1)));
        out[0] = pixels[0];
        storePixels(pixels, Filter::pixels(columns(width - 17), last, constant ? beyond : last));
        out[width - 1] = pixels[15];
    }
    if (border == ZELVI_BORDER_UNDEFINED) return;
    for (std::size_t y : {std::size_t{0}, height - 1})
        filterArea<Portable>({0, y, width, y + 1}, src, width, height, dst, border, value);
}

} // namespace zel
