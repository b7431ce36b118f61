// What color conversions have in common: strips of pixels, and the layouts of RGB.
#pragma once
#include "platform/types.h"
#include <type_traits>

namespace zel {

/// Conversions from YCbCr work on so many pixels at a time, with a short loop for each step. The
/// compiler makes SIMD code of such loops.
constexpr u32 strip = 64;

/// Calls convert(x, count) for each strip of a row. The count is a constant, but for the rest of the row.
template <class Convert> [[gnu::always_inline]] inline void forStrips(u32 width, Convert convert)
{
    u32 x = 0;
    for (; x + strip <= width; x += strip) convert(x, std::integral_constant<u32, strip>());
    if (x < width) convert(x, width - x);
}

struct Pixel {
    u8 red, green, blue, alpha = 255;
};

/// A byte for each channel: red, green, blue (and alpha), or with blue first.
template <u32 bytes, bool redFirst> struct Packed {
    static constexpr int size = bytes;
    static Pixel get(const u8* p)
    {
        return {p[redFirst ? 0 : 2], p[1], p[redFirst ? 2 : 0], bytes == 4 ? p[bytes - 1] : u8(255)};
    }
    static void put(u8* p, Pixel c)
    {
        p[redFirst ? 0 : 2] = c.red;
        p[1] = c.green;
        p[redFirst ? 2 : 0] = c.blue;
        if constexpr (bytes == 4) p[3] = c.alpha;
    }
};

/// A little-endian word of 5, 6 and 5 bits, with red or blue in the low ones. The bits that are missing are 0.
template <bool redLow> struct Packed565 {
    static constexpr int size = 2;
    static Pixel get(const u8* p)
    {
        const u8 high = p[1] & 0xF8, green = p[1] << 5 | (p[0] >> 3 & 0x1C), low = p[0] << 3;
        return {redLow ? low : high, green, redLow ? high : low};
    }
    static void put(u8* p, Pixel c)
    {
        const u8 high = redLow ? c.blue : c.red, low = redLow ? c.red : c.blue;
        p[0] = (c.green << 3 & 0xE0) | low >> 3;
        p[1] = (high & 0xF8) | c.green >> 5;
    }
};

// The layouts are named for their order in memory, because "RGB888" and the like in the name of a function mean red first for
// some functions, and blue first for others.
using RedFirst888 = Packed<3, true>;
using BlueFirst888 = Packed<3, false>;
using RedFirst8888 = Packed<4, true>;
using BlueFirst8888 = Packed<4, false>;
using RedLow565 = Packed565<true>;
using RedHigh565 = Packed565<false>;

/// Copies a row from one layout to another.
template <class S, class D> void convertRow(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) D::put(dst + D::size * x, S::get(src + S::size * x));
}

} // namespace zel
