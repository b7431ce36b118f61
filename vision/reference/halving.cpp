// Images of half and of double size.
#include "vision/reference/halving.h"

using namespace zel;

// ---- Half, after a Gaussian ------------------------------------------------------------------

extern "C" void zelScaleDownBy2Gaussian5x5u8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    // Rows lie without gaps here, so the strides are the widths themselves. Odd sizes round down:
    // 101x51 pixels become 50x25, with rows 50 bytes apart.
    halve<smooth5, u16>(Plane{src, srcWidth}, {srcWidth, srcHeight}, Plane{dst, srcWidth / 2}, {srcWidth / 2, srcHeight / 2});
}
ZEL_SAME(zelScaleDownBy2Gaussian5x5u8C, zelScaleDownBy2Gaussian5x5u8V)

extern "C" void zelScaleDownBy2Gaussian5x5u8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                 u32 dstStride)
{
    // The caller gets no status: for these sizes dst simply keeps its old content. 2x2 pixels
    // pass, 2x4 don't, and neither does a single row of any width.
    if (srcHeight < 2 || (srcWidth < 3 && srcHeight > 2)) return;
    halve<smooth5, u16>(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride}, halfOf(srcWidth, srcHeight));
}
ZEL_SAME(zelScaleDownBy2Gaussian5x5u8_v2C, zelScaleDownBy2Gaussian5x5u8_v2V)

extern "C" zelStatus zelScaleDownBy2Gaussian3x3u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                   u32 dstStride)
{
    // Unlike the 5x5 version with strides, this one has no check of its own before the work, and
    // its status is the same for every input.
    halve<smooth3, u16>(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride}, halfOf(srcWidth, srcHeight));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelScaleDownBy2Gaussian3x3u8C, zelScaleDownBy2Gaussian3x3u8V)

extern "C" void zelScaleDownBy2Gaussian5x5f32_v2C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* dst,
                                                  u32 dstStride)
{
    // The second type is f32 here, where the byte versions pass u16. The size comes from plain
    // division, so an odd last row or column adds no output pixel.
    halve<smooth5, f32>(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride}, {srcWidth / 2, srcHeight / 2});
}
ZEL_SAME(zelScaleDownBy2Gaussian5x5f32_v2C, zelScaleDownBy2Gaussian5x5f32_v2V)

extern "C" void zelScaleDownBy2Gaussian5x5f32C(const f32* src, u32 srcWidth, u32 srcHeight, f32* dst)
{
    // Strides count bytes, four to a pixel. Halving before multiplying keeps the rows aligned: a
    // width of 7 gives 3 * 4 = 12 bytes, while 7 * 4 / 2 would give 14.
    zelScaleDownBy2Gaussian5x5f32_v2C(src, srcWidth, srcHeight, 4 * srcWidth, dst, srcWidth / 2 * 4);
}
ZEL_SAME(zelScaleDownBy2Gaussian5x5f32C, zelScaleDownBy2Gaussian5x5f32V)

// ---- Double ----------------------------------------------------------------------------------

extern "C" void zelScaleUpBy2Gaussian5x5u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    enlarge(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride});
}
ZEL_SAME(zelScaleUpBy2Gaussian5x5u8C, zelScaleUpBy2Gaussian5x5u8V)
