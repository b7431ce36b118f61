/*
 * Convolves a byte image with a kernel of M columns and N rows, then shifts each sum and clamps it
 * to a byte. The source is first copied into a larger scratch image whose replicated edges give
 * border pixels a full neighbourhood, and `correlate` runs over that copy.
 */
#include "kernels/neon/convolution.h"
#include "vision/core/scratch.h"
#include "vision/reference/convolution.h"
#include "vision/reference/correlation.h"

using namespace zel;

zelStatus zelFilterConvolve5x5NoRoundingu8V(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                            u32 srcStride, u8* dst, u32 dstStride, zelBorderType border, u8)
{
    if (border != ZELVI_BORDER_REPLICATE || shift < 1 || shift > 31) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t left = M / 2, top = N / 2, framedWidth = width + 2 * left;
    const Scratch<u8> framed(framedWidth * (height + 2 * top));
    if (!framed) return ZELVI_ERROR_NO_MEMORY;
    copyFramed<1>(Plane{src, srcStride}, width, height, framed.data(), left, top, border, u8(0));
    // Convolution is correlation with the kernel turned by 180 degrees: in a 5 by 5 kernel, i = j
    // = 0 reads kernel[24]. The shift rounds down, so a sum of 7 shifted by 1 gives 3.
    correlate<s32>([=](std::size_t i, std::size_t j) { return kernel[(N - 1 - i) * M + M - 1 - j]; }, M, N,
                   Plane<const u8>{framed.data(), u32(framedWidth)}, width, height, Plane{dst, dstStride},
                   [=](s32 sum) { return clampTo<u8>(sum >> shift); });
    return ZELVI_SUCCESS;
}
