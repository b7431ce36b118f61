// Conversions to RGB.
#include "vision/core/entries/color.h"

using namespace zel::core;

CONVERSION(88, zelColorYCbCr420PlanarToRGB565u8, PLANAR, PACKED)
CONVERSION(89, zelColorYCbCr420PlanarToRGB888u8, PLANAR, PACKED)
CONVERSION(90, zelColorYCbCr420PlanarToRGBA8888u8, PLANAR, PACKED)
CONVERSION(104, zelColorYCbCr422PlanarToRGB565u8, PLANAR, PACKED)
CONVERSION(105, zelColorYCbCr422PlanarToRGB888u8, PLANAR, PACKED)
CONVERSION(106, zelColorYCbCr422PlanarToRGBA8888u8, PLANAR, PACKED)
CONVERSION(120, zelColorYCbCr444PlanarToRGB565u8, PLANAR, PACKED)
CONVERSION(121, zelColorYCbCr444PlanarToRGB888u8, PLANAR, PACKED)
CONVERSION(122, zelColorYCbCr444PlanarToRGBA8888u8, PLANAR, PACKED)

CONVERSION(96, zelColorYCbCr420PseudoPlanarToRGB565u8, PSEUDO_PLANAR, PACKED)
CONVERSION(97, zelColorYCbCr420PseudoPlanarToRGB888u8, PSEUDO_PLANAR, PACKED)
CONVERSION(98, zelColorYCbCr420PseudoPlanarToRGBA8888u8, PSEUDO_PLANAR, PACKED)
CONVERSION(112, zelColorYCbCr422PseudoPlanarToRGB565u8, PSEUDO_PLANAR, PACKED)
CONVERSION(113, zelColorYCbCr422PseudoPlanarToRGB888u8, PSEUDO_PLANAR, PACKED)
CONVERSION(114, zelColorYCbCr422PseudoPlanarToRGBA8888u8, PSEUDO_PLANAR, PACKED)
CONVERSION(128, zelColorYCbCr444PseudoPlanarToRGB565u8, PSEUDO_PLANAR, PACKED)
CONVERSION(129, zelColorYCbCr444PseudoPlanarToRGB888u8, PSEUDO_PLANAR, PACKED)
CONVERSION(130, zelColorYCbCr444PseudoPlanarToRGBA8888u8, PSEUDO_PLANAR, PACKED)

// ---- From one buffer, without strides --------------------------------------------------------

// The DSP wants addresses that are multiples of k, the GPU widths that are multiples of gpuWidth.
#define ONE_BUFFER(number, name, D, k, minHeight, gpuWidth)                                                                  \
    ZEL_API void name(const u8* src, u32 width, u32 height, D* dst)                                                          \
    {                                                                                                                        \
        return CALL_ROW(                                                                                                     \
            number, DSP_IF(area(width, height) > qcif && height >= minHeight && multiple<4>(width) && aligned<k>(src, dst)), \
            GPU_IF(multiple<gpuWidth>(width) && aligned<16>(src, dst)))(src, width, height, dst);                            \
    }
ONE_BUFFER(137, zelColorYCrCbH1V1toRGB888u8, u8, 8, 8, 8)
ONE_BUFFER(138, zelColorYCrCbH1V2toRGB888u8, u8, 4, 1, 8)
ONE_BUFFER(139, zelColorYCrCbH2V1toRGB888u8, u8, 4, 1, 8)
ONE_BUFFER(140, zelColorYCrCbH2V2toRGB888u8, u8, 4, 1, 8)
ONE_BUFFER(141, zelColorYUV420toRGB565u8, u32, 4, 1, 4)

ZEL_API void zelColorYUV420toRGB8888u8(const u8* src, u32 width, u32 height, u32* dst)
{
    return CALL_ROW(136, DSP_IF(area(width, height) > qcif && multiple<2>(width) && aligned<4>(src) && aligned<8>(dst)),
                    DSP_OR_GPU_IF(multiple<8>(width) && aligned<16>(src, dst)))(src, width, height, width, width, dst,
                                                                                sizeof(u32) * width);
}

/// The chroma plane follows the other one. The GPU wants rows without gaps.
ZEL_API void zelColorYCrCb420PseudoPlanarToRGB8888u8(const u8* src, u32 width, u32 height, u32 srcYStride, u32 srcCStride,
                                                     u32* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcYStride, srcCStride);
    packedIfZero<u32>(width, dstStride);
    return CALL_ROW(136,
                    DSP_STRICTLY_IF(srcYStride >= width && srcCStride >= width && dstStride >= sizeof(u32) * width &&
                                    multiple<8>(srcYStride, srcCStride) && multiple<32>(dstStride) && aligned<16>(src, dst)),
                    GPU_IF(srcYStride == width && srcCStride == width && dstStride == sizeof(u32) * width))(
        src, width, height, srcYStride, srcCStride, dst, dstStride);
}
