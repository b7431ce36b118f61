// Conversions from RGB. Between layouts, the DSP and the GPU take aligned planes with whole groups of 8 pixels.
#include "vision/core/dispatch.h"

using namespace zel::core;

#define DEFINE_PACKED_TO_PACKED_ENTRY(number, name)                                                                \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)                 \
    {                                                                                                              \
        return CALL_ROW(number, DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstStride) && aligned<16>(src, dst)))( \
            src, width, height, srcStride, dst, dstStride);                                                        \
    }
DEFINE_PACKED_TO_PACKED_ENTRY(52, zelColorRGB565ToBGR565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(53, zelColorRGB565ToBGR888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(54, zelColorRGB565ToBGRA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(55, zelColorRGB565ToRGB888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(56, zelColorRGB565ToRGBA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(63, zelColorRGB888ToBGR565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(64, zelColorRGB888ToBGR888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(65, zelColorRGB888ToBGRA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(67, zelColorRGB888ToRGB565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(68, zelColorRGB888ToRGBA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(76, zelColorRGBA8888ToBGR565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(77, zelColorRGBA8888ToBGR888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(78, zelColorRGBA8888ToBGRA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(79, zelColorRGBA8888ToLABu8)
DEFINE_PACKED_TO_PACKED_ENTRY(80, zelColorRGBA8888ToRGB565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(81, zelColorRGBA8888ToRGB888u8)

#define DEFINE_PACKED_TO_PLANAR_ENTRY(number, name)                                                                        \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY, u8* dstCb, u8* dstCr, u32 dstYStride, \
                      u32 dstCbStride, u32 dstCrStride)                                                                    \
    {                                                                                                                      \
        return CALL_ROW(number, DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstYStride, dstCbStride, dstCrStride) &&       \
                                              aligned<16>(src, dstY, dstCb, dstCr)))(                                      \
            src, width, height, srcStride, dstY, dstCb, dstCr, dstYStride, dstCbStride, dstCrStride);                      \
    }
DEFINE_PACKED_TO_PLANAR_ENTRY(57, zelColorRGB565ToYCbCr420Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(59, zelColorRGB565ToYCbCr422Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(61, zelColorRGB565ToYCbCr444Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(69, zelColorRGB888ToYCbCr420Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(71, zelColorRGB888ToYCbCr422Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(73, zelColorRGB888ToYCbCr444Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(82, zelColorRGBA8888ToYCbCr420Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(84, zelColorRGBA8888ToYCbCr422Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(86, zelColorRGBA8888ToYCbCr444Planaru8)

#define DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(number, name)                                                                     \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY, u8* dstC, u32 dstYStride, u32 dstCStride) \
    {                                                                                                                          \
        return CALL_ROW(number,                                                                                                \
                        DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstYStride, dstCStride) && aligned<16>(src, dstY, dstC)))( \
            src, width, height, srcStride, dstY, dstC, dstYStride, dstCStride);                                                \
    }
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(58, zelColorRGB565ToYCbCr420PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(60, zelColorRGB565ToYCbCr422PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(62, zelColorRGB565ToYCbCr444PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(70, zelColorRGB888ToYCbCr420PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(72, zelColorRGB888ToYCbCr422PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(74, zelColorRGB888ToYCbCr444PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(83, zelColorRGBA8888ToYCbCr420PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(85, zelColorRGBA8888ToYCbCr422PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(87, zelColorRGBA8888ToYCbCr444PseudoPlanaru8)

// ---- To three bytes a pixel, and to one ------------------------------------------------------

ZEL_API void zelColorRGB888toYCrCbu8(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_ROW(75, DSP_IF(area(width, height) > qcif && multiple<8>(width) && aligned<8>(src, dst)),
                    GPU_IF(multiple<8>(width) && aligned<16>(src, dst)))(src, width, height, 3 * width, dst, 3 * width);
}

ZEL_API void zelColorRGB888toYCrCbu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8[3]>(width, srcStride, dstStride);
    return CALL_ROW(75,
                    DSP_IF(area(srcStride, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(srcStride >= 3ull * width && dstStride >= 3ull * width && multiple<8>(width) &&
                           aligned<16>(src, dst)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API zelStatus zelColorRGB888ToHSV888u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8[3]>(width, srcStride, dstStride);
    return CALL_ROW(398)(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelColorRGB888ToGrayu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(66,
                    DSP_IF(area(srcStride, height) > qcif && multiple<4>(width, srcStride, dstStride) && aligned<4>(src, dst)),
                    GPU_IF(multiple<4>(width)))(src, width, height, srcStride, dst, dstStride);
}
