// Slopes of brightness from 3 x 3 pixels.
#include "vision/reference/filters/filters.h"
#include "vision/simdu/window3x3.h"

using namespace zel;

namespace {

// ---- Columns ---------------------------------------------------------------------------------

/// Of 16 columns.
struct Words {
    // Signed words are wide enough for every step: the weights on each side of a slope add up to
    // 4, so it stays within 4 * 255 = 1020 of 0.
    int16x8_t low, high;
};

template <int n> Words wordsFrom(const Words& a, const Words& b)
{
    // Columns n to n + 15 of a followed by b. With n = 1, the low half has a's columns 1 to 8, and
    // the high half 9 to 15 and b's first.
    return {vextq_s16(a.low, a.high, n), vextq_s16(a.high, b.low, n)};
}

/// a + 2b + c
Words smooth(uint8x16_t a, uint8x16_t b, uint8x16_t c)
{
    const uint8x16_t two = vdupq_n_u8(2);
    // Multiplying by two widens in the same step; doubled as a byte, 200 would wrap around to 144.
    const uint16x8_t low = vmlal_u8(vaddl_u8(vget_low_u8(a), vget_low_u8(c)), vget_low_u8(b), vget_low_u8(two));
    return {vreinterpretq_s16_u16(low), vreinterpretq_s16_u16(vmlal_high_u8(vaddl_high_u8(a, c), b, two))};
}
Words smooth(const Words& a, const Words& b, const Words& c)
{
    return {a.low + b.low + b.low + c.low, a.high + b.high + b.high + c.high};
}

/// c - a
Words rise(uint8x16_t a, uint8x16_t c)
{
    // The unsigned difference wraps around below 0, and reads right as a signed word: 3 - 10 gives
    // 65529, which is -7.
    return {vreinterpretq_s16_u16(vsubl_u8(vget_low_u8(c), vget_low_u8(a))), vreinterpretq_s16_u16(vsubl_high_u8(c, a))};
}
Words rise(const Words& a, const Words& c) { return {c.low - a.low, c.high - a.high}; }

// ---- Results ---------------------------------------------------------------------------------

/// What becomes of the slope of one pixel, and of 16.
struct Whole {
    // The portable kernel gets one() and the vectors use all(), so the two have to agree for every
    // slope.
    static s16 one(s16 slope) { return slope; }
    static int16x8x2_t all(const Words& slopes) { return {slopes.low, slopes.high}; }
};
struct Eighth {
    // The shift rounds down, not towards 0: -1 stays -1, and -1020 becomes -128.
    static s16 one(s16 slope) { return s16(slope >> 3); }
    static int16x8x2_t all(const Words& slopes) { return {slopes.low >> 3, slopes.high >> 3}; }
};
struct EighthAsByte {
    static s8 one(s16 slope) { return s8(slope >> 3); }
    // Slopes from -1020 to 1020 become -128 to 127, so narrowing loses nothing.
    static int8x16_t all(const Words& slopes) { return vshrn_high_n_s16(vshrn_n_s16(slopes.low, 3), slopes.high, 3); }
};

// ---- Filters ---------------------------------------------------------------------------------

template <class Result> struct SlopesRight {
    using Portable = Weighted<smooth3, slope3, s16, Result::one>;
    // Here a, b and c are rows, and each column is smoothed downwards; pixels() then takes the
    // difference of columns two apart. It is positive where the image gets brighter to the right.
    static Words columns(uint8x16_t a, uint8x16_t b, uint8x16_t c) { return smooth(a, b, c); }
    template <int n> static Words from(const Words& a, const Words& b) { return wordsFrom<n>(a, b); }
    static auto pixels(const Words& a, const Words&, const Words& c) { return Result::all(rise(a, c)); }
};

template <class Result> struct SlopesDown {
    using Portable = Weighted<slope3, smooth3, s16, Result::one>;
    // The other way round: first the differences between rows, which don't need the middle one,
    // then smoothing across. They are positive where the image gets brighter downwards.
    static Words columns(uint8x16_t a, uint8x16_t, uint8x16_t c) { return rise(a, c); }
    template <int n> static Words from(const Words& a, const Words& b) { return wordsFrom<n>(a, b); }
    static auto pixels(const Words& a, const Words& b, const Words& c) { return Result::all(smooth(a, b, c)); }
};

/// One of the planes may be null.
template <class Result, class D>
void writeSlopes(Plane<const u8> src, u32 width, u32 height, Plane<D> dx, Plane<D> dy, zelBorderType border, u8 value)
{
    if (dx.data) filter3x3<SlopesRight<Result>>(src, width, height, dx, border, value);
    if (dy.data) filter3x3<SlopesDown<Result>>(src, width, height, dy, border, value);
}

/// Pixels at the edges stay as they are. A source stride of 0 stands for rows without gaps.
template <class Result, class D>
void writeInnerSlopes(const u8* src, u32 width, u32 height, u32 stride, D* dx, D* dy, u32 dxyStride)
{
    writeSlopes<Result>({src, stride ? stride : width}, width, height, Plane{dx, dxyStride}, Plane{dy, dxyStride},
                        ZELVI_BORDER_UNDEFINED, 0);
}

} // namespace

extern "C" zelStatus zelFilterSobel3x3u8s16V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s16* dx, s16* dy,
                                             u32 dxyStride, zelBorderType borderType, u8 borderValue)
{
    // The comparison relies on the order of the enum: types after ZELVI_BORDER_REPLICATE are
    // refused, before anything is written.
    if ((!dx && !dy) || borderType > ZELVI_BORDER_REPLICATE) return ZELVI_ERROR_BAD_PARAMETER;
    // The source stride is passed on as it is, so 0 isn't replaced by the width as in
    // writeInnerSlopes.
    writeSlopes<Whole>({src, srcStride}, srcWidth, srcHeight, Plane{dx, dxyStride}, Plane{dy, dxyStride}, borderType,
                       borderValue);
    return ZELVI_SUCCESS;
}

extern "C" void zelImageGradientSobelPlanars16_v3V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s16* dx, s16* dy,
                                                   u32 dxyStride)
{
    writeInnerSlopes<Whole>(src, srcWidth, srcHeight, srcStride, dx, dy, dxyStride);
}
extern "C" void zelImageGradientSobelPlanars16V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s16* dx, s16* dy,
                                                u32 dxyStride)
{
    writeInnerSlopes<Eighth>(src, srcWidth, srcHeight, srcStride, dx, dy, dxyStride);
}
extern "C" void zelImageGradientSobelPlanars8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s8* dx, s8* dy,
                                               u32 dxyStride)
{
    writeInnerSlopes<EighthAsByte>(src, srcWidth, srcHeight, srcStride, dx, dy, dxyStride);
}
