// From images of Y, Cb and Cr to RGB. Red comes first in memory, and has the low bits of RGB565.
#include "vision/simdu/yuv_to_rgb.h"
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/yuv_converters.h"

using namespace zel;

// ---- Full range ------------------------------------------------------------------------------

namespace {

/// (256 Y + 359 cr + 128) >> 8 is Y + cr + ((103 cr + 128) >> 8), and so on.
struct FullRange : WholeOffsets {
    // The multiples of 256 are split off the factors so that 16 bits are enough: 359 * 127 would
    // overflow a lane, 103 * 127 = 13081 doesn't. Green's -183 cr becomes -256 cr + 73 cr, and
    // blue's 454 cb becomes 512 cb - 58 cb. The sum for green stays within 20535 either way.
    static ColorOffsets<int16x8_t> offsets(Chroma chroma)
    {
        const int16x8_t u = centered(chroma.cb), v = centered(chroma.cr);
        // The rounding shift adds the 128 without overflow and accumulates onto the whole part, so
        // the results are whole levels, as WholeOffsets::sum expects. For v = 100, red gets 100 +
        // ((10300 + 128) >> 8) = 140.
        return {vrsraq_n_s16(v, v * 103, 8), vrsraq_n_s16(-v, v * 73 - u * 88, 8), vrsraq_n_s16(u + u, u * -58, 8)};
    }
};

} // namespace

// These eighteen definitions share one model and differ only in the layout of the chroma and in
// the pixel format, so a change to FullRange::offsets concerns them all.
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr444PlanarToRGB565u8V, FullRange, chroma444, RedLow565)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr444PseudoPlanarToRGB565u8V, FullRange, chroma444, RedLow565)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr422PlanarToRGB565u8V, FullRange, chroma422, RedLow565)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr422PseudoPlanarToRGB565u8V, FullRange, chroma422, RedLow565)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr420PlanarToRGB565u8V, FullRange, chroma420, RedLow565)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr420PseudoPlanarToRGB565u8V, FullRange, chroma420, RedLow565)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr444PlanarToRGB888u8V, FullRange, chroma444, RedFirst888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr444PseudoPlanarToRGB888u8V, FullRange, chroma444, RedFirst888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr422PlanarToRGB888u8V, FullRange, chroma422, RedFirst888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr422PseudoPlanarToRGB888u8V, FullRange, chroma422, RedFirst888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr420PlanarToRGB888u8V, FullRange, chroma420, RedFirst888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr420PseudoPlanarToRGB888u8V, FullRange, chroma420, RedFirst888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr444PlanarToRGBA8888u8V, FullRange, chroma444, RedFirst8888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr444PseudoPlanarToRGBA8888u8V, FullRange, chroma444, RedFirst8888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr422PlanarToRGBA8888u8V, FullRange, chroma422, RedFirst8888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr422PseudoPlanarToRGBA8888u8V, FullRange, chroma422, RedFirst8888)
DEFINE_PLANAR_YCBCR_TO_RGB(zelColorYCbCr420PlanarToRGBA8888u8V, FullRange, chroma420, RedFirst8888)
DEFINE_PAIRED_YCBCR_TO_RGB(zelColorYCbCr420PseudoPlanarToRGBA8888u8V, FullRange, chroma420, RedFirst8888)

DEFINE_YCBCR_ROWS_TO_RGB(ycbcr444PlanarRowToRGB888V, ycbcrPlanarRowToRGB888V, ycbcr444PseudoPlanarRowToRGB888V,
                         ycbcrPseudoPlanarRowToRGB888V, FullRange, RedFirst888)
DEFINE_YCBCR_ROWS_TO_RGB(ycbcr444PlanarRowToRGBA8888V, ycbcrPlanarRowToRGBA8888V, ycbcr444PseudoPlanarRowToRGBA8888V,
                         ycbcrPseudoPlanarRowToRGBA8888V, FullRange, RedFirst8888)

// ---- The range of video: Y from 16 to 235 ----------------------------------------------------

namespace {

// Widens to 32 bits, since a factor such as 2066 times 127 is far beyond 16. Lanes 0 to 3 land in
// val[0] and 4 to 7 in val[1], the order that plusProduct, level and the doubling of chroma rely
// on.
int32x4x2_t product(int16x8_t a, s16 factor) { return {vmull_n_s16(vget_low_s16(a), factor), vmull_high_n_s16(a, factor)}; }

// Both operands must keep the same split into low and high lanes, as the sum is taken lane by
// lane.
int32x4x2_t plusProduct(int32x4x2_t sum, int16x8_t a, s16 factor)
{
    return {vmlal_n_s16(sum.val[0], vget_low_s16(a), factor), vmlal_high_n_s16(sum.val[1], a, factor)};
}

/// (factor * luma + offset) >> bits, within a byte.
template <int bits> uint8x8_t level(int16x8_t luma, s16 factor, int32x4x2_t offset)
{
    // The shift rounds down and turns negative sums into 0 while narrowing to 16 bits; the second
    // narrowing caps at 255. With 8 bits, a factor of 298 and no chroma, Y = 235 gives 298 * 219 =
    // 65262, and 65262 >> 8 = 254.
    const int32x4x2_t sum = plusProduct(offset, luma, factor);
    return vqmovn_u16(vqshrun_high_n_s32(vqshrun_n_s32(sum.val[0], bits), sum.val[1], bits));
}

template <int bits> uint8x16_t levels(uint8x16_t luma, s16 factor, int32x4x2_t left, int32x4x2_t right)
{
    // Black is subtracted before the multiplication, so luma below 16 becomes negative here unless
    // the caller has raised it first.
    const uint8x8_t black = vdup_n_u8(16);
    return vcombine_u8(level<bits>(signedDifference(vget_low_u8(luma), black), factor, left),
                       level<bits>(signedDifference(vget_high_u8(luma), black), factor, right));
}

/// With 10 fractional bits. Y below 16 counts as 16.
struct FineVideoRange {
    using Offset = int32x4x2_t;
    static ColorOffsets<Offset> offsets(Chroma chroma)
    {
        // The factors are in units of 1/1024: 1634 is about 1.596, 833 about 0.813, 400 about
        // 0.391 and 2066 about 2.018. The offsets stay unshifted, so that sum rounds only once,
        // after luma has been added.
        const int16x8_t u = centered(chroma.cb), v = centered(chroma.cr);
        return {product(v, 1634), plusProduct(product(v, -833), u, -400), product(u, 2066)};
    }
    static uint8x16_t sum(uint8x16_t luma, Offset left, Offset right)
    {
        // Raising luma to 16 first keeps very dark samples from cancelling chroma. With Y = 0 and
        // v = 127, red is (1634 * 127) >> 10 = 202. The shift of 10 has to match the scale of the
        // factors in offsets.
        return levels<10>(vmaxq_u8(luma, vdupq_n_u8(16)), 1192, left, right);
    }
};

/// With 8 fractional bits.
struct VideoRange {
    using Offset = int32x4x2_t;
    static ColorOffsets<Offset> offsets(Chroma chroma)
    {
        // Here the factors are in units of 1/256, so they go with the shift of 8 in sum and can't
        // be mixed with those of FineVideoRange.
        const int16x8_t u = centered(chroma.cb), v = centered(chroma.cr);
        return {product(v, 409), plusProduct(product(v, -208), u, -100), product(u, 517)};
    }
    // Luma below 16 keeps its negative share: with Y = 0 and v = 127, red is (409 * 127 - 16 *
    // 298) >> 8 = 184, where FineVideoRange gives 202.
    static uint8x16_t sum(uint8x16_t luma, Offset left, Offset right) { return levels<8>(luma, 298, left, right); }
};

} // namespace

extern "C" void zelColorYCrCb420PseudoPlanarToRGB8888u8V(const u8* srcY, u32 srcWidth, u32 srcHeight, u32 srcYStride,
                                                         u32 srcCStride, u32* dst, u32 dstStride)
{
    // The chroma has no pointer of its own: it must follow directly after srcHeight rows of luma,
    // each srcYStride long, padding included.
    const Plane<const u8> luma{srcY, srcYStride}, crcb{luma.row(srcHeight), srcCStride};
    constexpr bool crFirst = true;
    // The destination is addressed as bytes, so dstStride counts bytes although dst points to u32.
    pairsToRgb<FineVideoRange, RedFirst8888, chroma420, crFirst>(srcWidth, srcHeight, luma, crcb,
                                                                 {reinterpret_cast<u8*>(dst), dstStride});
}

extern "C" void zelColorYUV420toRGB565u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32* dst)
{
    // Without strides, the image must be packed: for 640 x 480 the pairs begin at byte 307200, and
    // each of their rows takes 640 bytes, as much as a row of luma.
    const Plane<const u8> luma{src, srcWidth}, cbcr{luma.row(srcHeight), srcWidth};
    // A pixel of RGB565 takes two bytes, so the rows of the result follow each other without gaps.
    // The 180 degree variant depends on that.
    pairsToRgb<VideoRange, RedLow565, chroma420>(srcWidth, srcHeight, luma, cbcr, {reinterpret_cast<u8*>(dst), 2 * srcWidth});
}

extern "C" void zelColorYUV420toRGB565u8Rotate180V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    zelColorYUV420toRGB565u8V(src, srcWidth, srcHeight, reinterpret_cast<u32*>(dst));
    // Reversing the order of all pixels turns the image by 180 degrees, because the rows are
    // packed: pixel (x, y) at index y * w + x moves to w * h - 1 - index, which is (w - 1 - x, h -
    // 1 - y). The count is in pixels, not bytes, and is widened before the multiplication so that
    // it can't wrap at 32 bits.
    reverseWords(dst, std::size_t{srcWidth} * srcHeight);
}
