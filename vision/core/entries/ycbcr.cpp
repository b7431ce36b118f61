// Conversions between YCbCr layouts, and single channels. Between layouts, the DSP and the GPU take aligned planes with whole
// groups of 8 pixels.
#include "vision/core/dispatch.h"

using namespace zel::core;

#define DEFINE_PLANAR_TO_PLANAR_ENTRY(row, name)                                                                             \
    ZEL_API void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 width, u32 height, u32 srcYStride,               \
                      u32 srcCbStride, u32 srcCrStride, u8* dstY, u8* dstCb, u8* dstCr, u32 dstYStride, u32 dstCbStride,     \
                      u32 dstCrStride)                                                                                       \
    {                                                                                                                        \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCbStride, srcCrStride, dstYStride, dstCbStride, \
                                                       dstCrStride) &&                                                       \
                                           aligned<16>(srcY, srcCb, srcCr, dstY, dstCb, dstCr)))(                            \
            srcY, srcCb, srcCr, width, height, srcYStride, srcCbStride, srcCrStride, dstY, dstCb, dstCr, dstYStride,         \
            dstCbStride, dstCrStride);                                                                                       \
    }
DEFINE_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PlanarToYCbCr422Planaru8, zelColorYCbCr420PlanarToYCbCr422Planaru8)
DEFINE_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PlanarToYCbCr444Planaru8, zelColorYCbCr420PlanarToYCbCr444Planaru8)
DEFINE_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PlanarToYCbCr420Planaru8, zelColorYCbCr422PlanarToYCbCr420Planaru8)
DEFINE_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PlanarToYCbCr444Planaru8, zelColorYCbCr422PlanarToYCbCr444Planaru8)
DEFINE_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PlanarToYCbCr420Planaru8, zelColorYCbCr444PlanarToYCbCr420Planaru8)
DEFINE_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PlanarToYCbCr422Planaru8, zelColorYCbCr444PlanarToYCbCr422Planaru8)

#define DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(row, name)                                                                        \
    ZEL_API void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 width, u32 height, u32 srcYStride,                 \
                      u32 srcCbStride, u32 srcCrStride, u8* dstY, u8* dstC, u32 dstYStride, u32 dstCStride)                    \
    {                                                                                                                          \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCbStride, srcCrStride, dstYStride, dstCStride) && \
                                           aligned<16>(srcY, srcCb, srcCr, dstY, dstC)))(                                      \
            srcY, srcCb, srcCr, width, height, srcYStride, srcCbStride, srcCrStride, dstY, dstC, dstYStride, dstCStride);      \
    }
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PlanarToYCbCr420PseudoPlanaru8,
                                     zelColorYCbCr420PlanarToYCbCr420PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PlanarToYCbCr422PseudoPlanaru8,
                                     zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PlanarToYCbCr444PseudoPlanaru8,
                                     zelColorYCbCr420PlanarToYCbCr444PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PlanarToYCbCr420PseudoPlanaru8,
                                     zelColorYCbCr422PlanarToYCbCr420PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PlanarToYCbCr422PseudoPlanaru8,
                                     zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PlanarToYCbCr444PseudoPlanaru8,
                                     zelColorYCbCr422PlanarToYCbCr444PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PlanarToYCbCr420PseudoPlanaru8,
                                     zelColorYCbCr444PlanarToYCbCr420PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PlanarToYCbCr422PseudoPlanaru8,
                                     zelColorYCbCr444PlanarToYCbCr422PseudoPlanaru8)
DEFINE_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PlanarToYCbCr444PseudoPlanaru8,
                                     zelColorYCbCr444PlanarToYCbCr444PseudoPlanaru8)

#define DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(row, name)                                                                        \
    ZEL_API void name(const u8* srcY, const u8* srcC, u32 width, u32 height, u32 srcYStride, u32 srcCStride, u8* dstY,         \
                      u8* dstCb, u8* dstCr, u32 dstYStride, u32 dstCbStride, u32 dstCrStride)                                  \
    {                                                                                                                          \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCStride, dstYStride, dstCbStride, dstCrStride) && \
                                           aligned<16>(srcY, srcC, dstY, dstCb, dstCr)))(                                      \
            srcY, srcC, width, height, srcYStride, srcCStride, dstY, dstCb, dstCr, dstYStride, dstCbStride, dstCrStride);      \
    }
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr420Planaru8,
                                     zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr422Planaru8,
                                     zelColorYCbCr420PseudoPlanarToYCbCr422Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr444Planaru8,
                                     zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToYCbCr420Planaru8,
                                     zelColorYCbCr422PseudoPlanarToYCbCr420Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToYCbCr422Planaru8,
                                     zelColorYCbCr422PseudoPlanarToYCbCr422Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToYCbCr444Planaru8,
                                     zelColorYCbCr422PseudoPlanarToYCbCr444Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToYCbCr420Planaru8,
                                     zelColorYCbCr444PseudoPlanarToYCbCr420Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToYCbCr422Planaru8,
                                     zelColorYCbCr444PseudoPlanarToYCbCr422Planaru8)
DEFINE_PSEUDO_PLANAR_TO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToYCbCr444Planaru8,
                                     zelColorYCbCr444PseudoPlanarToYCbCr444Planaru8)

#define DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(row, name)                                                         \
    ZEL_API void name(const u8* srcY, const u8* srcC, u32 width, u32 height, u32 srcYStride, u32 srcCStride, u8* dstY, \
                      u8* dstC, u32 dstYStride, u32 dstCStride)                                                        \
    {                                                                                                                  \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCStride, dstYStride, dstCStride) &&       \
                                           aligned<16>(srcY, srcC, dstY, dstC)))(                                      \
            srcY, srcC, width, height, srcYStride, srcCStride, dstY, dstC, dstYStride, dstCStride);                    \
    }
DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8,
                                            zelColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8)
DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8,
                                            zelColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8)
DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8,
                                            zelColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8)
DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8,
                                            zelColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8)
DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8,
                                            zelColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8)
DEFINE_PSEUDO_PLANAR_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8,
                                            zelColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8)

// ---- Channels --------------------------------------------------------------------------------

ZEL_API void zelColorCbCrSwapu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8[2]>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_ColorCbCrSwapu8,
                    DSP_IF(area(width, height) > qcif && width >= 9 && width % 8 < 4 && height >= 40 &&
                           multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst)))(src, width, height, srcStride, dst,
                                                                                        dstStride);
}

ZEL_API void zelInterleaveu8(const u8* src1, const u8* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, u8* dst,
                             u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride, src2Stride);
    packedIfZero<u8[2]>(width, dstStride);
    return CALL_ROW(ZEL_API_Interleaveu8,
                    DSP_OR_GPU_IF(multiple<8>(src1Stride, src2Stride, dstStride) && aligned<16>(src1, src2, dst)))(
        src1, src2, width, height, src1Stride, src2Stride, dst, dstStride);
}

ZEL_API zelStatus zelChannelCombine2Planesu8(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                             u32 src2Stride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride, src2Stride);
    packedIfZero<u8[2]>(width, dstStride);
    return CALL_ROW(ZEL_API_ChannelCombine2Planesu8)(src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

ZEL_API zelStatus zelChannelCombine3Planesu8(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                             u32 src2Stride, const u8* src3, u32 src3Stride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride, src2Stride, src3Stride);
    packedIfZero<u8[3]>(width, dstStride);
    return CALL_ROW(ZEL_API_ChannelCombine3Planesu8)(src1, width, height, src1Stride, src2, src2Stride, src3, src3Stride, dst,
                                                     dstStride);
}

ZEL_API zelStatus zelChannelCombine4Planesu8(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                             u32 src2Stride, const u8* src3, u32 src3Stride, const u8* src4, u32 src4Stride,
                                             u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, src1Stride, src2Stride, src3Stride, src4Stride);
    packedIfZero<u8[4]>(width, dstStride);
    return CALL_ROW(ZEL_API_ChannelCombine4Planesu8)(src1, width, height, src1Stride, src2, src2Stride, src3, src3Stride, src4,
                                                     src4Stride, dst, dstStride);
}

ZEL_API zelStatus zelChannelExtractu8(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                      const u8* src3, u32 src3Stride, zelChannelType srcChannel, zelImageFormat srcFormat,
                                      u8* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_ChannelExtractu8)(src1, width, height, src1Stride, src2, src2Stride, src3, src3Stride, srcChannel,
                                              srcFormat, dst, dstStride);
}
