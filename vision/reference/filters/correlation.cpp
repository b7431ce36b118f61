// Correlations, and the convolution of two images.
#include "vision/reference/filters/correlation.h"

using namespace zel;

// ---- Square kernels --------------------------------------------------------------------------

extern "C" void zelFilterCorr3x3s8_v2C(const s8* kernel, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst,
                                       u32 dstStride)
{
    // The weights aren't turned, and the outermost pixels of dst stay untouched. A sum of 40
    // becomes 2. Scaling is spelled out because the type of `finish` can't be deduced from a
    // braced list.
    correlateInside<PortableSums>(kernel, 3, {src, srcStride}, width, height, Plane{dst, dstStride},
                                  Scaling(Scaling::roundedDown, 4));
}
ZEL_NEON(zelFilterCorr3x3s8_v2C, zelFilterCorr3x3s8_v2V)

extern "C" zelStatus zelFilterCorrNxNu8C(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height, u32 srcStride,
                                         u8* dst, u32 dstStride)
{
    // A product is at most 32640 in size, so the 32-bit sums suffice up to N = 256: 65536 * 32640
    // = 2139095040.
    correlateInside<PortableSums>(kernel, N, {src, srcStride}, width, height, Plane{dst, dstStride},
                                  Scaling(Scaling::rounded, shift));
    // Also when no window fits, as for a width of 4 with N = 5; dst is then left alone.
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelFilterCorrNxNu8C, zelFilterCorrNxNu8V)

extern "C" zelStatus zelFilterCorrNxNu8s16C(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                            u32 srcStride, s16* dst, u32 dstStride)
{
    // Nine weights of -128 on pixels of 255 sum to -293760: shift 4 stores -18360, but shift 3
    // clamps -36720 to -32768.
    correlateInside<PortableSums>(kernel, N, {src, srcStride}, width, height, Plane{dst, dstStride},
                                  Scaling(Scaling::rounded, shift));
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelFilterCorrNxNu8s16C, zelFilterCorrNxNu8s16V)

struct FloatSums {
    // Fits `correlate` to the interface that correlateInside expects, with f32 for weights, pixels
    // and sums. The order of the additions affects the last digits.
    static void write(auto... arguments) { correlate<f32>(arguments...); }
};

extern "C" zelStatus zelFilterCorrNxNu8f32C(const f32* kernel, u32 N, const u8* src, u32 width, u32 height, u32 srcStride,
                                            f32* dst, u32 dstStride)
{
    correlateInside<FloatSums>(kernel, N, {src, srcStride}, width, height, Plane{dst, dstStride}, [](f32 sum) { return sum; });
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFilterCorrNxNu8f32C, zelFilterCorrNxNu8f32V)

// ---- One kernel for the rows and one for the columns -----------------------------------------

extern "C" void zelFilterCorrSepNxNs16C(const s16* kernel, u32 N, const s16* src, u32 width, u32 height, u32 srcStride,
                                        s16* tmp, s16* dst, u32 dstStride)
{
    // Goes down into tmp and then across into dst, so dst may be src, but tmp must overlap
    // neither. Edges are written too, as if zeros lay outside. Results wrap: three taps of 16384
    // on pixels of 30000 make 45000, stored as -20536. Absolute weights that sum to less than
    // 32768 avoid this.
    correlateWords<PortableSums>(kernel, N, {src, srcStride}, width, height, tmp, {dst, dstStride});
}
ZEL_NEON(zelFilterCorrSepNxNs16C, zelFilterCorrSepNxNs16V)

extern "C" zelStatus zelFilterCorrSepMxNu8C(const s8* kernelX, u32 M, const s8* kernelY, u32 N, s8 shift, const u8* src,
                                            u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // For M = 5 the first pass shifts by 3, so its sums reach at most 5 * 32640 / 8 = 20400 and
    // fit in s16. With shift 7 the second pass then shifts by 14 - 3 = 11.
    return correlateBytes<PortableSums>(kernelX, M, kernelY, N, shift, {src, srcStride}, width, height, {dst, dstStride});
}
ZEL_NEON(zelFilterCorrSepMxNu8C, zelFilterCorrSepMxNu8V)

#define DEFINE_SEPARABLE_CORRELATION(N, name, general)                                                                \
    extern "C" void name(const s16* kernel, const s16* src, u32 width, u32 height, u32 srcStride, s16* tmp, s16* dst, \
                         u32 dstStride)                                                                               \
    {                                                                                                                 \
        general(kernel, N, src, width, height, srcStride, tmp, dst, dstStride);                                       \
    }
DEFINE_SEPARABLE_CORRELATION(9, zelFilterCorrSep9x9s16C, zelFilterCorrSepNxNs16C)
DEFINE_SEPARABLE_CORRELATION(9, zelFilterCorrSep9x9s16V, zelFilterCorrSepNxNs16V)
DEFINE_SEPARABLE_CORRELATION(11, zelFilterCorrSep11x11s16C, zelFilterCorrSepNxNs16C)
DEFINE_SEPARABLE_CORRELATION(11, zelFilterCorrSep11x11s16V, zelFilterCorrSepNxNs16V)
DEFINE_SEPARABLE_CORRELATION(13, zelFilterCorrSep13x13s16C, zelFilterCorrSepNxNs16C)
DEFINE_SEPARABLE_CORRELATION(13, zelFilterCorrSep13x13s16V, zelFilterCorrSepNxNs16V)
DEFINE_SEPARABLE_CORRELATION(15, zelFilterCorrSep15x15s16C, zelFilterCorrSepNxNs16C)
DEFINE_SEPARABLE_CORRELATION(15, zelFilterCorrSep15x15s16V, zelFilterCorrSepNxNs16V)
DEFINE_SEPARABLE_CORRELATION(17, zelFilterCorrSep17x17s16C, zelFilterCorrSepNxNs16C)
DEFINE_SEPARABLE_CORRELATION(17, zelFilterCorrSep17x17s16V, zelFilterCorrSepNxNs16V)

// ---- Two images ------------------------------------------------------------------------------

extern "C" void zelConvValids16C(const s16* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const s16* src2, u32 src2Width,
                                 u32 src2Height, u32 src2Stride, s32* dst, u32 dstStride)
{
    // Images of 8 x 6 and 3 x 3 give 6 x 4 sums. Since a product that doesn't fit is skipped, the
    // order of the additions matters: after -32768 * -32768 = 2^30, a second such product is
    // dropped, yet later negative ones still count.
    convolveInside<CautiousSums>({src1, src1Stride}, src1Width, src1Height, {src2, src2Stride}, src2Width, src2Height,
                                 {dst, dstStride});
}
ZEL_NEON(zelConvValids16C, zelConvValids16V)
