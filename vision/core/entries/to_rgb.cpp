// Conversions to RGB. Between layouts, the DSP and the GPU take aligned planes with whole groups of 8 pixels.
#include "vision/core/dispatch.h"

using namespace zel::core;

#define DEFINE_PLANAR_TO_PACKED_ENTRY(number, name)                                                                  \
    ZEL_API void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 width, u32 height, u32 srcYStride,       \
                      u32 srcCbStride, u32 srcCrStride, u8* dst, u32 dstStride)                                      \
    {                                                                                                                \
        return CALL_ROW(number, DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCbStride, srcCrStride, dstStride) && \
                                              aligned<16>(srcY, srcCb, srcCr, dst)))(                                \
            srcY, srcCb, srcCr, width, height, srcYStride, srcCbStride, srcCrStride, dst, dstStride);                \
    }
DEFINE_PLANAR_TO_PACKED_ENTRY(88, zelColorYCbCr420PlanarToRGB565u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(89, zelColorYCbCr420PlanarToRGB888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(90, zelColorYCbCr420PlanarToRGBA8888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(104, zelColorYCbCr422PlanarToRGB565u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(105, zelColorYCbCr422PlanarToRGB888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(106, zelColorYCbCr422PlanarToRGBA8888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(120, zelColorYCbCr444PlanarToRGB565u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(121, zelColorYCbCr444PlanarToRGB888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(122, zelColorYCbCr444PlanarToRGBA8888u8)

#define DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(number, name)                                                                     \
    ZEL_API void name(const u8* srcY, const u8* srcC, u32 width, u32 height, u32 srcYStride, u32 srcCStride, u8* dst,          \
                      u32 dstStride)                                                                                           \
    {                                                                                                                          \
        return CALL_ROW(number,                                                                                                \
                        DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCStride, dstStride) && aligned<16>(srcY, srcC, dst)))( \
            srcY, srcC, width, height, srcYStride, srcCStride, dst, dstStride);                                                \
    }
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(96, zelColorYCbCr420PseudoPlanarToRGB565u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(97, zelColorYCbCr420PseudoPlanarToRGB888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(98, zelColorYCbCr420PseudoPlanarToRGBA8888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(112, zelColorYCbCr422PseudoPlanarToRGB565u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(113, zelColorYCbCr422PseudoPlanarToRGB888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(114, zelColorYCbCr422PseudoPlanarToRGBA8888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(128, zelColorYCbCr444PseudoPlanarToRGB565u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(129, zelColorYCbCr444PseudoPlanarToRGB888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(130, zelColorYCbCr444PseudoPlanarToRGBA8888u8)

// ---- From one buffer, without strides --------------------------------------------------------

// The DSP wants addresses that are multiples of `dspAlignment` and at least `dspHeight` rows, the GPU widths that are
// multiples of `gpuWidth`.
#define DEFINE_ONE_BUFFER_TO_RGB_ENTRY(number, name, D, dspAlignment, dspHeight, gpuWidth)                    \
    ZEL_API void name(const u8* src, u32 width, u32 height, D* dst)                                           \
    {                                                                                                         \
        return CALL_ROW(number,                                                                               \
                        DSP_IF(area(width, height) > qcif && height >= dspHeight && multiple<4>(width) &&     \
                               aligned<dspAlignment>(src, dst)),                                              \
                        GPU_IF(multiple<gpuWidth>(width) && aligned<16>(src, dst)))(src, width, height, dst); \
    }
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(137, zelColorYCrCbH1V1toRGB888u8, u8, 8, 8, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(138, zelColorYCrCbH1V2toRGB888u8, u8, 4, 1, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(139, zelColorYCrCbH2V1toRGB888u8, u8, 4, 1, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(140, zelColorYCrCbH2V2toRGB888u8, u8, 4, 1, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(141, zelColorYUV420toRGB565u8, u32, 4, 1, 4)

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
