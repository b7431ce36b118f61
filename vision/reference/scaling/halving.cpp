// Images of half and of double size.
#include "vision/reference/scaling/halving.h"

using namespace zel;

// ---- Half, after a Gaussian ------------------------------------------------------------------

void zel::smoothEveryOtherC(const std::array<const u8*, 5>& rows, std::size_t count, u16 rounding, u8* out)
{
    using Filter = Weighted<smooth5, smooth5, u16, same<u16>>;
    // Each result needs five columns and begins two after the one before, so n results need 2n + 3
    // columns: 5 for one, 2051 for a full strip.
    constexpr std::size_t strip = 1024;
    u16 columns[2 * strip + 3];
    for (std::size_t x = 0; x < count; x += strip) {
        // Neighbouring strips share three columns, which are summed again: the first ends with
        // column 2050, the second begins with 2048.
        const std::size_t part = std::min(strip, count - x);
        forEach(2 * part + 3, [&, rows](std::size_t i) { columns[i] = Filter::column(rows, 2 * x + i); });
        // The sum fits 16 bits: 255 * 256 is 65280, which leaves room for a `rounding` of up to
        // 255.
        forEach(part, [&](std::size_t i) { out[x + i] = u8(u16(Filter::pixel(columns, 2 * i) + rounding) >> 8); });
    }
}
namespace zel {
ZEL_NEON(smoothEveryOtherC, smoothEveryOtherV)
}

/// Odd sizes are rounded down.
static void halvePacked(const u8* src, u32 width, u32 height, u8* dst, SmoothEveryOther* inner)
{
    // Rows follow each other without padding on both sides. A width of 5 gives 2 pixels, and a
    // width of 1 gives none.
    halve<smooth5, u16>(Plane{src, width}, {width, height}, Plane{dst, width / 2}, {width / 2, height / 2}, inner);
}
extern "C" void zelScaleDownBy2Gaussian5x5u8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    halvePacked(src, srcWidth, srcHeight, dst, smoothEveryOtherC);
}
extern "C" void zelScaleDownBy2Gaussian5x5u8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    halvePacked(src, srcWidth, srcHeight, dst, smoothEveryOtherV);
}

/// Odd sizes are rounded up. The smallest images are left alone.
static void halveAny(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, SmoothEveryOther* inner)
{
    // Nothing is written then, and the caller isn't told. An image of 2x2 passes and gives one
    // pixel.
    if (height < 2 || (width < 3 && height > 2)) return;
    // Here a width of 5 gives 3 pixels, so `dst` needs more room than with the packed versions.
    halve<smooth5, u16>(src, {width, height}, dst, halfOf(width, height), inner);
}
extern "C" void zelScaleDownBy2Gaussian5x5u8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                 u32 dstStride)
{
    halveAny({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, smoothEveryOtherC);
}
extern "C" void zelScaleDownBy2Gaussian5x5u8_v2V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                 u32 dstStride)
{
    halveAny({src, srcStride}, srcWidth, srcHeight, {dst, dstStride}, smoothEveryOtherV);
}

extern "C" zelStatus zelScaleDownBy2Gaussian3x3u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                   u32 dstStride)
{
    // With 3x3 weights `halve` never calls an inner function, so none is passed. There is no lower
    // limit on the size here: a single pixel gives itself.
    halve<smooth3, u16>(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride}, halfOf(srcWidth, srcHeight));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelScaleDownBy2Gaussian3x3u8C, zelScaleDownBy2Gaussian3x3u8V)

extern "C" void zelScaleDownBy2Gaussian5x5f32_v2C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* dst,
                                                  u32 dstStride)
{
    // Sizes are rounded down, unlike those of the bytes with strides above.
    halve<smooth5, f32>(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride}, {srcWidth / 2, srcHeight / 2});
}
ZEL_SAME(zelScaleDownBy2Gaussian5x5f32_v2C, zelScaleDownBy2Gaussian5x5f32_v2V)

extern "C" void zelScaleDownBy2Gaussian5x5f32C(const f32* src, u32 srcWidth, u32 srcHeight, f32* dst)
{
    // Strides count bytes. The width is halved before it is multiplied: 5 pixels give 2 floats, or
    // 8 bytes, where 4 * 5 / 2 would give 10.
    zelScaleDownBy2Gaussian5x5f32_v2C(src, srcWidth, srcHeight, 4 * srcWidth, dst, srcWidth / 2 * 4);
}
ZEL_SAME(zelScaleDownBy2Gaussian5x5f32C, zelScaleDownBy2Gaussian5x5f32V)

// ---- Double ----------------------------------------------------------------------------------

extern "C" void zelScaleUpBy2Gaussian5x5u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    // `dst` takes twice the width and twice the height. Between a 10 and a 20 in an image of equal
    // rows, the column sums are 80 and 160, and (4 * 240 + 32) >> 6 gives 15.
    enlarge(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride});
}
ZEL_SAME(zelScaleUpBy2Gaussian5x5u8C, zelScaleUpBy2Gaussian5x5u8V)
