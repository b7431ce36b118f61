// Slopes of brightness from 3 x 3 pixels.
#include "vision/reference/filters/filters.h"
#include "vision/simdu/window3x3.h"

using namespace zel;

namespace {

/// Words of 16 columns.
struct Words {
    int16x8_t low, high;
};

template <int n> Words wordsFrom(const Words& a, const Words& b)
{
    return {vextq_s16(a.low, a.high, n), vextq_s16(a.high, b.low, n)};
}

/// The last column of a window less its first one, each folded as 1 2 1.
struct SlopesRight {
    using Portable = SobelX3;
    static Words columns(uint8x16_t a, uint8x16_t b, uint8x16_t c)
    {
        const uint8x16_t two = vdupq_n_u8(2);
        const uint16x8_t low = vmlal_u8(vaddl_u8(vget_low_u8(a), vget_low_u8(c)), vget_low_u8(b), vget_low_u8(two));
        return {vreinterpretq_s16_u16(low), vreinterpretq_s16_u16(vmlal_high_u8(vaddl_high_u8(a, c), b, two))};
    }
    template <int n> static Words from(const Words& a, const Words& b) { return wordsFrom<n>(a, b); }
    static int16x8x2_t pixels(const Words& a, const Words&, const Words& c) { return {c.low - a.low, c.high - a.high}; }
};

/// The columns of a window as 1 2 1, each folded as its last pixel less its first one.
struct SlopesDown {
    using Portable = SobelY3;
    static Words columns(uint8x16_t a, uint8x16_t, uint8x16_t c)
    {
        return {vreinterpretq_s16_u16(vsubl_u8(vget_low_u8(c), vget_low_u8(a))), vreinterpretq_s16_u16(vsubl_high_u8(c, a))};
    }
    template <int n> static Words from(const Words& a, const Words& b) { return wordsFrom<n>(a, b); }
    static int16x8x2_t pixels(const Words& a, const Words& b, const Words& c)
    {
        return {a.low + b.low + b.low + c.low, a.high + b.high + b.high + c.high};
    }
};

} // namespace

extern "C" zelStatus zelFilterSobel3x3u8s16V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s16* dx, s16* dy,
                                             u32 dxyStride, zelBorderType borderType, u8 borderValue)
{
    if ((!dx && !dy) || borderType > ZELVI_BORDER_REPLICATE) return ZELVI_ERROR_BAD_PARAMETER;
    const Plane from{src, srcStride};
    if (dx) filter3x3<SlopesRight>(from, srcWidth, srcHeight, Plane{dx, dxyStride}, borderType, borderValue);
    if (dy) filter3x3<SlopesDown>(from, srcWidth, srcHeight, Plane{dy, dxyStride}, borderType, borderValue);
    return ZELVI_SUCCESS;
}
