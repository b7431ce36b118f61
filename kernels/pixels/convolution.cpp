#include "kernels/pixels/convolution.h"
#include "vision/reference/filters/convolution.h"

zelStatus zelFilterConvolve5x5NoRoundingu8V(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                            u32 srcStride, u8* dst, u32 dstStride, zelBorderType border, u8)
{
    if (border != ZELVI_BORDER_REPLICATE || shift < 1 || shift > 31) return ZELVI_ERROR_BAD_PARAMETER;
    return convolveRoundingDownV(kernel, M, N, shift, {src, srcStride}, width, height, {dst, dstStride});
}
