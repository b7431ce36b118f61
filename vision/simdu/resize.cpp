// Halving, 256 pixels a step. Everything else is done by the portable versions.
#include "vision/core/pixels.h"
#include <arm_neon.h>

using namespace zel;

/// `rounding` is added to the sum of four pixels.
template <u32 rounding> static void meansOfFour(Plane<const u8> src, Plane<u8> dst, Size to)
{
    const auto halve = [](const u8* above, const u8* below, u8* out) __attribute__((always_inline)) {
        const uint16x8_t left = vpadalq_u8(vpaddlq_u8(vld1q_u8(above)), vld1q_u8(below));
        const uint16x8_t right = vpadalq_u8(vpaddlq_u8(vld1q_u8(above + 16)), vld1q_u8(below + 16));
        if (rounding) vst1q_u8(out, vrshrn_high_n_u16(vrshrn_n_u16(left, 2), right, 2));
        else vst1q_u8(out, vshrn_high_n_u16(vshrn_n_u16(left, 2), right, 2));
    };
    for (std::size_t y = 0; y < to.height; ++y) {
        const u8 *above = src.row(2 * y), *below = src.row(2 * y + 1);
        u8* out = dst.row(y);
        std::size_t left = to.width;
        for (; left >= 64; left -= 64, above += 128, below += 128, out += 64)
            for (std::size_t i = 0; i < 64; i += 16) halve(above + 2 * i, below + 2 * i, out + i);
        for (; left > 0; --left, above += 2, below += 2)
            *out++ = u8((above[0] + above[1] + below[0] + below[1] + rounding) >> 2);
    }
}

extern "C" s32 zelScaleDownBy2u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    if (width % 2 || height % 2) return ZELVI_ERROR_FAILURE;
    meansOfFour<0>(Plane{src, srcStride}, Plane{dst, dstStride}, {width / 2, height / 2});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelScaleu8_v2V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, zelInterpolationType interpolation, zelBorderType border,
                                    u8 value)
{
    const bool blends = interpolation == ZELVI_INTERP_BILINEAR || interpolation == ZELVI_INTERP_AREA;
    const bool halves = srcWidth == u64{2} * dstWidth && srcHeight == u64{2} * dstHeight;
    if (!blends || !halves)
        return zelScaleu8_v2C(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation, border,
                              value);
    meansOfFour<2>(Plane{src, srcStride}, Plane{dst, dstStride}, {dstWidth, dstHeight});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelScaleu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride, zelInterpolationType interpolation)
{
    return zelScaleu8_v2V(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, interpolation,
                          ZELVI_BORDER_UNDEFINED, 0);
}
