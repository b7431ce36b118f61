// Conversions from RGB.
#include "vision/core/entries/color.h"

using namespace zel::core;

CONVERSION(52, zelColorRGB565ToBGR565u8, PACKED, PACKED)
CONVERSION(53, zelColorRGB565ToBGR888u8, PACKED, PACKED)
CONVERSION(54, zelColorRGB565ToBGRA8888u8, PACKED, PACKED)
CONVERSION(55, zelColorRGB565ToRGB888u8, PACKED, PACKED)
CONVERSION(56, zelColorRGB565ToRGBA8888u8, PACKED, PACKED)
CONVERSION(63, zelColorRGB888ToBGR565u8, PACKED, PACKED)
CONVERSION(64, zelColorRGB888ToBGR888u8, PACKED, PACKED)
CONVERSION(65, zelColorRGB888ToBGRA8888u8, PACKED, PACKED)
CONVERSION(67, zelColorRGB888ToRGB565u8, PACKED, PACKED)
CONVERSION(68, zelColorRGB888ToRGBA8888u8, PACKED, PACKED)
CONVERSION(76, zelColorRGBA8888ToBGR565u8, PACKED, PACKED)
CONVERSION(77, zelColorRGBA8888ToBGR888u8, PACKED, PACKED)
CONVERSION(78, zelColorRGBA8888ToBGRA8888u8, PACKED, PACKED)
CONVERSION(79, zelColorRGBA8888ToLABu8, PACKED, PACKED)
CONVERSION(80, zelColorRGBA8888ToRGB565u8, PACKED, PACKED)
CONVERSION(81, zelColorRGBA8888ToRGB888u8, PACKED, PACKED)

CONVERSION(57, zelColorRGB565ToYCbCr420Planaru8, PACKED, PLANAR)
CONVERSION(59, zelColorRGB565ToYCbCr422Planaru8, PACKED, PLANAR)
CONVERSION(61, zelColorRGB565ToYCbCr444Planaru8, PACKED, PLANAR)
CONVERSION(69, zelColorRGB888ToYCbCr420Planaru8, PACKED, PLANAR)
CONVERSION(71, zelColorRGB888ToYCbCr422Planaru8, PACKED, PLANAR)
CONVERSION(73, zelColorRGB888ToYCbCr444Planaru8, PACKED, PLANAR)
CONVERSION(82, zelColorRGBA8888ToYCbCr420Planaru8, PACKED, PLANAR)
CONVERSION(84, zelColorRGBA8888ToYCbCr422Planaru8, PACKED, PLANAR)
CONVERSION(86, zelColorRGBA8888ToYCbCr444Planaru8, PACKED, PLANAR)

CONVERSION(58, zelColorRGB565ToYCbCr420PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(60, zelColorRGB565ToYCbCr422PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(62, zelColorRGB565ToYCbCr444PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(70, zelColorRGB888ToYCbCr420PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(72, zelColorRGB888ToYCbCr422PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(74, zelColorRGB888ToYCbCr444PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(83, zelColorRGBA8888ToYCbCr420PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(85, zelColorRGBA8888ToYCbCr422PseudoPlanaru8, PACKED, PSEUDO_PLANAR)
CONVERSION(87, zelColorRGBA8888ToYCbCr444PseudoPlanaru8, PACKED, PSEUDO_PLANAR)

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
